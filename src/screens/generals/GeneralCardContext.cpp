#include "screens/generals/GeneralCardContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralExtensions.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/GeneralsStates.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(GeneralSkillContext, Context, FIELD(Level), FIELD(LevelProgress), FIELD(Name), FIELD(Power))
VANTREL_TYPE(GeneralItemContext, Context,
    FIELD(Name), FIELD(Specialization), FIELD(RarenessText), FIELD(Rank), FIELD(Stars), FIELD(AwakeningLevel),
    FIELD(LevelProgress), FIELD(ExperienceProgress), FIELD(ExperienceValue), FIELD(GeneralType), FIELD(Element),
    FIELD(Attack), FIELD(CriticalHit), FIELD(StateText), FIELD(TimeLeft), FIELD(IsDead), FIELD(IsMaxAwakeningLevel),
    FIELD(IsMaxLevelSkills), FIELD(StrongestSkill), FIELD(AwakeningRewardLevels), FIELD(IsAvailable), FIELD(IsLastUsed),
    FIELD(IsEmpty), FIELD(SelectionTypeIndex), FIELD(Skills), METHOD(OnClick), METHOD(OnRevive))

/// Shows a skill with its level and power. For generals who produce resources, the power is an amount. For all other
/// generals, it is a percentage.
void GeneralSkillContext::Set(const Params& params) {
    Level.Set(params.SkillLevel);
    LevelProgress.SetFormat("{0}/{1}", params.SkillLevel,
                            StaticData::Current()->GeneralsData->MaxSkillPointsCanBeDistributed);
    Name.SetLocalizedValue(Format("forms-generalsCenter-skill-{0}", GeneralSkillTypeId{params.SkillType}));
    const auto roundedPower = static_cast<int64_t>(params.Power + 0.5);
    if (GeneralExtensions::IsResourcesGeneral(params.GeneralType))
        Power.SetFormat("{0}", roundedPower);
    else
        Power.SetLocalizedValue("forms-global-variableWithPercentage",
                                Format(Localizer::Instance()->CurrentCulture(), "{0:F1}", params.Power));
}

List<GeneralSkillContext::Params> GeneralSkillContext::GetParams(const UserReadGuard& user,
                                                                 const UserVantrelDataGeneral& general) {
    const auto type = StaticData::Current()->GeneralsData->GetType(static_cast<int32_t>(general.TypeId));
    return type->SkillTypes.Select([&](int32_t skill) {
        return Params{general.TypeId, skill, general.SkillLevels ? general.SkillLevels.GetValueOrDefault(skill) : 0,
                      user.Generals().GetGeneralPower(general, GeneralSkillTypeId{skill})};
    });
}

/// Returns the skill with the greatest power, or null if there is none. Leaves out skills that increase the capacity of
/// stores, because their numbers are much larger than those of other skills.
static std::optional<GeneralSkillContext::Params> FindStrongest(const List<GeneralSkillContext::Params>& skills) {
    using enum GeneralSkillTypeId;
    std::optional<GeneralSkillContext::Params> strongest;
    for (const auto& skill : skills) {
        const GeneralSkillTypeId type{skill.SkillType};
        const bool isCapacity = type == MoneyCapacity || type == TitaniumCapacity || type == UraniumCapacity;
        if (!isCapacity && (!strongest || skill.Power > strongest->Power)) strongest = skill;
    }
    return strongest;
}

void GeneralItemContext::ShowLooks(const UserReadGuard& user, const UserVantrelDataGeneral& general) {
    const auto& data = *StaticData::Current()->GeneralsData;
    const auto level = data.GetLevel(static_cast<int32_t>(general.TypeId), general.Rarity, general.Rank, general.Level);
    GeneralId.Set(general.Id);
    Name.Set(GeneralsHelper::GetGeneralName(general.TypeId));
    Specialization.Set(GeneralsHelper::GetGeneralSpecializationName(general.TypeId));
    RarenessText.Set(GeneralsHelper::GetGeneralRarenessText(general.Rarity));
    const auto stars = GeneralsHelper::GetStars(general.Rank);
    Rank.Set(general.AwakeningLevel > 0 ? Format("{0} +{1}", stars, general.AwakeningLevel) : stars);
    Stars.Set(stars);
    AwakeningLevel.Set(general.AwakeningLevel);
    GeneralType.Set(general.TypeId);
    Element.Set(general.Element);
    LevelProgress.SetFormat("{0}/{1}", general.Level, GeneralsWrapper::GetMaxLevel(general));
    Attack.Set(static_cast<int32_t>(level->AttackPower));
    CriticalHit.Set(static_cast<int32_t>(level->CritChance));
    const auto skills = GeneralSkillContext::GetParams(user, general);
    Skills->Set(skills);
    if (const auto strongest = FindStrongest(skills)) {
        const auto skill = New<GeneralSkillContext>();  // formats the name and the power
        skill->Set(*strongest);
        StrongestSkill.SetFormat("{0} {1}", skill->Name, skill->Power);
    } else {
        StrongestSkill.Set("");
    }
    IsEmpty.Set(false);
}

/// If the player is choosing a general to improve, the card also says if the general already has the maximum.
void GeneralItemContext::Set(const UserReadGuard& user, const Ref<UserGeneralInfo>& general,
                             GeneralImprovingParam improving) {
    if (!general) {
        IsEmpty.Set(true);
        GeneralId.Set(0);
        Name.Set("");
        Skills->Clear();
        return;
    }
    ShowLooks(user, *general);
    _improving = improving;
    const auto state = GeneralsHelper::GetState(user, *general, improving);
    StateIndex.Set(state);
    StateText.SetLocalizedValue(Format("controls-generalState-{0}", state));
    IsDead.Set(state == GeneralState::Dead);
    IsMaxLevel.Set(GeneralsHelper::IsAtMaxLevel(*general));
    const auto& data = *StaticData::Current()->GeneralsData;
    IsMaxAwakeningLevel.Set(general->AwakeningLevel >= data.MaxAwakeningLevel);
    IsMaxLevelSkills.Set(GeneralsHelper::IsAllSkillsMaxLevel(*general));

    const auto& levels = data.GetPowerByLevels(static_cast<int32_t>(general->TypeId), general->Rarity, general->Rank);
    // Generals can reach the last levels only after an awakening. `addedLevels` is the number of these levels, or 0 if
    // the general has already been awakened.
    const auto addedLevels =
        general->AwakeningLevel > 0 ? 0 : levels.Count([](const auto& level) { return level.Value->NeedsAwakening; });
    AwakeningRewardLevels.Set(
        addedLevels > 0 ? Localized("controls-generals-skill-awakening-reward-level", addedLevels) : String(""));
    ShowExperience(general->Experience, levels[general->Level]->GeneralExperienceNeededForNextLevel);
    ShowTime(user);
}

/// Shows how much experience the general has collected for the next level. At the highest level, the bar is full.
void GeneralItemContext::ShowExperience(double experience, double neededExperience) {
    ExperienceValue.Set(IsMaxLevel || neededExperience <= 0 ? 1 : experience / neededExperience);
    if (IsMaxLevel)
        ExperienceProgress.SetLocalizedValue("controls-generalState-maxLevel");
    else
        ExperienceProgress.Set(Localized("controls-generals-xp-format", static_cast<int64_t>(experience),
                                         static_cast<int64_t>(neededExperience)));
}

bool GeneralItemContext::ShowTimes(const UserReadGuard& user, const ContextList<GeneralItemContext>& cards) {
    bool areStatesCurrent = true;
    for (int32_t i = 0; i < cards.Count(); ++i) areStatesCurrent &= cards[i]->ShowTime(user);
    return areStatesCurrent;
}

/// Updates the time until a dead general is alive again, or until a marching general arrives. Returns false if the
/// general's state has changed since the list was filled. The caller must then fill the list again.
bool GeneralItemContext::ShowTime(const UserReadGuard& user) {
    const auto general = user.Generals().Get(GeneralId);
    if (!general) return true;  // the card is empty, or shows a general of another player
    const auto unit = user.Units().Get().FirstOrDefault(UnitIs::WithGeneral(general->Id));
    std::optional<DateTime> returnTime = general->DeadUntil;
    if (!returnTime && unit) returnTime = unit->ArrivalTime();
    const auto remainingTime = returnTime ? *returnTime - user.Normalization().Time() : TimeSpan();
    TimeLeft.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::Short));
    return StateIndex == GeneralsHelper::GetState(user, *general, _improving);
}

void GeneralItemContext::OnRevive() { AppViewModel::Popups()->Open(New<GeneralBusyState>(GeneralId, nullptr)); }

}
