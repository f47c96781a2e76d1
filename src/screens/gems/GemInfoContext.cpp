#include "screens/gems/GemInfoContext.h"

#include "base/Register.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/GemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "screens/forms/FeatureStates.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(GemInfoContext, Context,
    FIELD(TypeId), FIELD(Level), FIELD(IsAttack), FIELD(Name), FIELD(Bonus), FIELD(AffectedTypes))
VANTREL_TYPE(ActivateGemPopupContext, PopupContextBase,
    FIELD(GemInfo), FIELD(AffectedTroops), FIELD(InfoText), FIELD(ButtonText), METHOD(Click))
VANTREL_TYPE(FoundGemContext, GemInfoContext, METHOD(OnClick))
VANTREL_TYPE(OpenGemChestPopupContext, PopupContextBase,
    FIELD(InfoText), FIELD(Summary), FIELD(Gems), METHOD(OpenGemsLab))

/// Returns the bonuses of a gem, one per line. A gem improves the attack of troops, or their defence against certain
/// enemies, such as infantry.
static String GetBonusText(const GemBonus& bonus) {
    const std::pair<double, const char*> kinds[] = {{bonus.AttackBonus, "attackBonus"},
                                                    {bonus.DefenceInfantryBonus, "defenceInfantryBonus"},
                                                    {bonus.DefenceArmouredBonus, "defenceArmouredBonus"},
                                                    {bonus.DefenceArtilleryBonus, "defenceArtilleryBonus"},
                                                    {bonus.DefenceAerospaceBonus, "defenceAerospaceBonus"}};
    auto lines = List<String>::New();
    for (const auto& [value, name] : kinds)
        if (value != 0) lines.Add(Localized(Format("popups-gems-activationGemPopup-gemBonus-{0}", name), value));
    return String::Join("\n", lines);
}

/// Returns the names of the troops groups that a gem improves, for example "Infantry, Artillery". `types` contains the
/// ids of the improved troop types.
static String GetAffectedTypesText(const List<int32_t>& types) {
    auto groups = List<String>::New();
    for (const auto id : types) {
        const auto type = StaticData::GetObjectType(id);
        if (type && type->TroopsInfo)
            groups.Add(TroopsLocalizationHelper::GetTroopsGroupIdTitle(type->TroopsInfo->GroupId));
    }
    return String::Join(", ", groups.Distinct().Select([](const auto& key) { return Localized(key); }));
}

/// Shows a gem at this level: its bonuses, and which troops get them. Does nothing if the gem doesn't have this level.
void GemInfoContext::Set(const SceneObjectType& type, int32_t level) {
    const auto info = type.GemInfo ? type.GemInfo->GetLevelInfo(level) : nullptr;
    if (!info) return;
    TypeId.Set(type.Id);
    Level.Set(level);
    IsAttack.Set(info->Bonus->AttackBonus > 0);
    Name.Set(LocalizedText::TextOf(type.Name));
    Bonus.Set(GetBonusText(*info->Bonus));
    AffectedTypes.Set(GetAffectedTypesText(type.GemInfo->AffectedTypes));
}

static Ref<TrophyItemData> MakeTroopsItem(const SceneObjectType& type) {
    auto data = New<TrophyItemData>();
    data->TrophyType = TrophyTypes::Troops;
    data->TypeId = type.Id;
    data->Picture = Format("{0}", type.Id);
    data->Name = LocalizedText::TextOf(type.Name);
    return data;
}

/// Shows a gem and the troops that it improves. The text and the button come from the caller.
void ActivateGemPopupContext::Set() {
    const auto& gem = *CurrentState()->Gem;
    GemInfo->Set(gem);
    auto troops = List<Ref<TrophyItemData>>::New();
    for (const auto id : gem.Type()->GemInfo->AffectedTypes)
        if (const auto type = StaticData::GetObjectType(id); type && type->TroopsInfo)
            troops.Add(MakeTroopsItem(*type));
    AffectedTroops->Set(troops);
    InfoText.Set(CurrentState()->Info);
    ButtonText.Set(CurrentState()->ButtonText);
}

void ActivateGemPopupContext::Click() {
    CloseImmediately();
    CurrentState()->OnClick.SafeInvoke();
}

void FoundGemContext::Set(const Ref<SceneObject>& gem) {
    _gem = gem;
    GemInfoContext::Set(*gem);
}
void FoundGemContext::OnClick() {
    const auto state = New<ActivateGemState>();
    state->Gem = _gem;
    AppViewModel::Popups()->Open(state);
}

/// Returns how many gems of each kind there are, for example "3 × Ruby (level 1), 2 × Opal (level 2)".
static String Summarize(const List<Ref<SceneObject>>& gems) {
    auto names = List<String>::New();
    // Despite its name, this text also fits gems: "{0} (level {1})".
    for (const auto& gem : gems)
        names.Add(Localized("common-raidLocationNameLevel", LocalizedText::TextOf(gem->Type()->Name), gem->Level()));
    return String::Join(", ", names.Distinct().Select([&](const String& name) {
        return Format("{0} × {1}", names.Count([&](const String& other) { return other == name; }), name);
    }));
}

/// Shows the gems from opened chests. After a single chest, each gem has its own icon. After several chests, there are
/// too many gems for this, so a text counts them.
void OpenGemChestPopupContext::Set() {
    const int32_t chestsCount = CurrentState()->ChestsCount;
    const bool hasManyGems = chestsCount > 1;
    if (hasManyGems)
        InfoText.SetLocalizedValue("popups-gems-openedAllChestsPopup-info", chestsCount);
    else
        InfoText.SetLocalizedValue("popups-gems-openedChestPopup-info");
    const auto& gems = CurrentState()->Gems;
    Gems->Set(hasManyGems ? nullptr : gems);
    Summary.Set(hasManyGems && gems ? Summarize(gems) : String(""));
}

void OpenGemChestPopupContext::OpenGemsLab() {
    CloseImmediately();
    AppViewModel::Forms()->Open(New<GemsFormState>(GemsTab::Activation));
}

}
