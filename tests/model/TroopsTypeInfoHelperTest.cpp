/*
 * Checks which text key the helper picks for a group or a kind of troops. A localizer that returns
 * the keys themselves is installed, so the expected strings don't depend on any translation. The
 * localizer is global, which makes the order inside the test matter: before it is installed, after
 * it, and its removal at the end.
 */
#include "model/army/TroopsTypeInfoHelper.h"

#include "model/army/TroopsTypeInfo.h"
#include "services/text/Localizer.h"

namespace vantrel {
namespace {

/// Returns the key of a text instead of its translation.
class Keys final : public Implements<Object, ILocalizer> {
public:
    Ref<ILocalizationPolicy> NotFoundPolicy() const override { return nullptr; }
    void SetNotFoundPolicy(Ref<ILocalizationPolicy>) override {}
    // IsEnglish turns true with this locale.
    String Locale() const override { return "en_US"; }
    String Localize(const String& key) override { return key; }
    const Culture& CurrentCulture() const override { return Culture::Invariant(); }

protected:
    // The arguments of the text are dropped, so formatted texts give their bare key too.
    String LocalizeAll(const String& key, const FormatArg*, size_t) override { return key; }
};

TEST(TroopsTypeInfoHelper, NamesTroops) {
    // Without a localizer the key itself comes back, and the language doesn't count as English.
    EXPECT_EQ(Localizer::SafeLocalize("key"), "key");
    EXPECT_FALSE(Localizer::IsEnglish());
    Localizer::Init(New<Keys>());
    EXPECT_TRUE(Localizer::IsEnglish());

    using Helper = TroopsTypeInfoHelper;
    using Group = TroopsGroupId;
    EXPECT_EQ(Helper::GetUnitGroupString(TroopsKindId::Recon, Group::Armoured), "forms-unitInfo-troopsGroupInfantry2");
    EXPECT_EQ(Helper::GetUnitGroupString({}, Group::Armoured2), "forms-unitInfo-troopsGroupCavalery");
    EXPECT_EQ(Helper::GetUnitGroupString({}, Group::FutureRobots), "forms-unitInfo-unitKindRobots");
    // A group without a text key falls back to its own name.
    EXPECT_EQ(Helper::GetUnitGroupString({}, Group::Bugs), "Bugs");
    EXPECT_EQ(Helper::GetUnitGroupString({}, Group::Traps), "forms-unitInfo-troopsGroupTraps");

    const auto info = New<TroopsTypeInfo>();
    info->KindId = TroopsKindId::Defensive;
    EXPECT_EQ(Helper::GetUnitKind(*info), "forms-unitInfo-troopsKindDefensice");
    info->KindId = TroopsKindId::All;
    // This kind has no text of its own. The group decides here: with FutureArmoured the same kind
    // becomes universal.
    EXPECT_EQ(Helper::GetUnitKind(*info), "");
    info->GroupId = Group::FutureArmoured;
    EXPECT_EQ(Helper::GetUnitKind(*info), "forms-unitInfo-troopsKindUniversal");
    // Other tests must find no localizer, as the first two checks here do.
    Localizer::Init(nullptr);
}

}
}
