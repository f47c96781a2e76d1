#include "extras/binding/GameBindings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/nodes/Transform.h"
#include "engine/widgets/Text.h"
#include "model/army/TroopsTypeIdExtensions.h"

namespace vantrel {

VANTREL_TYPE(BindingTextValueReplacer::AlternativeValuePair, Object, FIELD(RealValues), FIELD(AlternativeValue))
VANTREL_TYPE(BindingTextValueReplacer, Component, FIELD(AlternativeValuePairs))
VANTREL_TYPE(VantrelTextureLoader, UUITextureLoaderBinding)
VANTREL_TYPE(VantrelTroopsIconBinding, SpriteLoaderBinding, FIELD(IconStyle))
VANTREL_TYPE(VantrelAllianceAchievementIconNameHelper, EngineAsset, FIELD(Levels))
VANTREL_TYPE(VantrelAllianceAchievementSpriteLoader, SpriteLoaderBinding, FIELD(Level))
VANTREL_TYPE(TowerSkinNameHelper, EngineAsset, FIELD(SkinNames), FIELD(DefaultSkinName))
VANTREL_TYPE(UUITowerSkinLoadingBinding, UUIMapSkinLoadingBinding)
VANTREL_TYPE(UUITrophyLoaderBinding, TextBinding, FIELD(ModuleLoader))
VANTREL_TYPE(UUITextColorBinding, BooleanBinding, FIELD(FirstColor), FIELD(SecondColor))
VANTREL_TYPE(UUILayoutLimit, Component, FIELD(Count), METHOD(UpdateLayout))
VANTREL_TYPE(UUIItemLimitable, Component)
VANTREL_TYPE(EmblemElementBinding, NumericBinding, FIELD(DiscreteScroll))
VANTREL_TYPE(TroopIconHelperBinding, NumericBinding, FIELD(Mode), FIELD(TroopTypes), FIELD(Positions))
VANTREL_TYPE(CustomScrollRect, ScrollView)

String BindingTextValueReplacer::Replace(const SceneNode& node, const String& value) {
    const auto replacer = node.Get<BindingTextValueReplacer>();
    if (!replacer || !replacer->AlternativeValuePairs) return value;
    for (const auto& pair : replacer->AlternativeValuePairs)
        if (pair->RealValues.Contains(value)) return pair->AlternativeValue;
    return value;
}

static const char* IconNameFormat(TroopsIconStyle style) {
    switch (style) {
    case TroopsIconStyle::Normal: return "unitIcon_{0}";
    case TroopsIconStyle::MiniSize: return "unitIconMini_{0}";
    case TroopsIconStyle::Reward: return "unitReward_{0}";
    }
    return "";
}

/// Shows the icon of a type of troops. Other forms of these troops, for example the gold form, have the icon of the
/// regular form.
void VantrelTroopsIconBinding::ApplyNewValue(const String& typeId) {
    int32_t type = 0;
    if (!TryParse(typeId.ViewOrEmpty(), type)) return;
    const auto regularId = vantrel::ToString(TroopsTypeIdExtensions::ToRegular(type));
    // A `BindingTextValueReplacer` in the template can choose the icon of another type.
    const auto iconId = BindingTextValueReplacer::Replace(*Node(), regularId);
    SpriteLoaderBinding::ApplyNewValue(vantrel::Format(IconNameFormat(IconStyle), iconId));
}

/// `Levels` lists the levels at which the icon changes, in ascending order. For example, if it lists 1, 5 and 10,
/// levels 5 to 9 have the icon of level 5. Returns an empty text below the first listed level.
String VantrelAllianceAchievementIconNameHelper::GetSpriteName(int32_t typeId, int32_t level) const {
    const auto iconLevels = Levels ? Levels.GetValueOrDefault(typeId) : nullptr;
    int32_t reachedLevel = -1;
    if (iconLevels)
        for (const int32_t iconLevel : iconLevels)
            if (iconLevel <= level) reachedLevel = iconLevel;
    return reachedLevel < 0 ? String("") : vantrel::Format("Achiv_{0}_{1}", typeId, reachedLevel);
}

void VantrelAllianceAchievementSpriteLoader::RegisterPaths() {
    SpriteLoaderBinding::RegisterPaths();
    RegisterPath(Level);
}
void VantrelAllianceAchievementSpriteLoader::Bind() {
    SpriteLoaderBinding::Bind();
    _level = Follow(Level);
}
void VantrelAllianceAchievementSpriteLoader::Unbind() {
    SpriteLoaderBinding::Unbind();
    _level = {};
}
/// Shows the picture of an achievement. The name of the picture depends on the type and the level of the achievement,
/// so this function reads both properties. It doesn't need the parameter, which contains only the type.
void VantrelAllianceAchievementSpriteLoader::ApplyNewValue(const String&) {
    if (!_level) return;
    const auto name = VantrelAllianceAchievementIconNameHelper::Instance()->GetSpriteName(
        PropertiesHelper::GetInt(Found()), PropertiesHelper::GetInt(_level));
    if (!String::IsNullOrEmpty(name)) SpriteLoaderBinding::ApplyNewValue(name);
}

String TowerSkinNameHelper::GetSpriteName(const String& id) const {
    int32_t index = -1;
    const bool isKnown = SkinNames && TryParse(id.ViewOrEmpty(), index) && index >= 0 && index < SkinNames.Count();
    return isKnown ? SkinNames[index] : DefaultSkinName;
}

/// Shows a reward. `kind` is the type of the reward.
void UUITrophyLoaderBinding::ApplyNewValue(const String& kind) {
    if (!ModuleLoader) ModuleLoader = Node()->Get<UUITrophyModuleLoader>();
    if (ModuleLoader && !String::IsNullOrEmpty(kind))
        ModuleLoader->ApplyNewAndLoad(kind, /*destroyInstanceOnUnload=*/true);
}

void UUITextColorBinding::ApplyNewValue(bool newValue) {
    if (const auto text = Node()->Get<Text>()) text->SetColor(newValue ? FirstColor : SecondColor);
}

/// Shows only the first `Count` items.
void UUILayoutLimit::UpdateLayout() const {
    int32_t remaining = Count;
    for (const auto& item : Node()->GetAllBelow<UUIItemLimitable>()) {
        const auto group = item->Node()->Get<CanvasGroup>();
        if (!group) continue;
        const bool isShown = remaining-- > 0;
        group->Alpha = isShown ? 1 : 0;
        group->BlocksRaycasts = isShown;
        group->SetInteractable(isShown);
    }
}

void EmblemElementBinding::Bind() {
    NumericBinding::Bind();
    if (!DiscreteScroll) DiscreteScroll = Node()->Get<UUIDiscreteScroll>();
    if (DiscreteScroll) DiscreteScroll->OnDragFinished.Subscribe({this, &EmblemElementBinding::ApplyValue});
}
void EmblemElementBinding::Unbind() {
    NumericBinding::Unbind();
    if (DiscreteScroll) DiscreteScroll->OnDragFinished.Unsubscribe({this, &EmblemElementBinding::ApplyValue});
}
void EmblemElementBinding::ApplyNewValue(double value) {
    // The first item of the wheel has the index 0, but the property is 1 for it.
    if (DiscreteScroll) DiscreteScroll->SetIndex(static_cast<int32_t>(value) - 1);
}

void TroopIconHelperBinding::ApplyNewValue(double value) {
    const int32_t index = TroopTypes ? TroopTypes.IndexOf(static_cast<int32_t>(value)) : -1;
    if (index < 0 || !Positions || index >= Positions.Count()) return;
    auto& place = *Node()->Transform();
    place.SetLocalPosition(Mode == Modes::SetPosition ? Positions[index] : place.LocalPosition() + Positions[index]);
}

}
