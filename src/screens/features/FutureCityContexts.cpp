#include "screens/features/FutureCityContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/SpecialAbilityBattleInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/BuildingStates.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/sending/FutureAbilitiesContext.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(FutureCityRequirementContext, Context,
    FIELD(RequirementType), FIELD(IsReached), FIELD(Name), FIELD(AdditionalText), FIELD(TimeLeft),
    FIELD(ButtonLabel), METHOD(OnButtonClick))
VANTREL_TYPE(FutureCityRequirementsPopupContext, PopupContextRefreshableBase,
    FIELD(EnableToOpen), FIELD(Requirements), METHOD(OnOpenClick))
VANTREL_TYPE(FutureCityAbilityItemContext, Context,
    FIELD(IconIndex), FIELD(Value), FIELD(HideTravelTime), FIELD(LeftTravelTime), FIELD(HiddenFor),
    FIELD(ArrivesIn), FIELD(AlreadyVisible))
VANTREL_TYPE(FutureCityAbilityPopupContext, PopupContextRefreshableBase,
    FIELD(SectorName), FIELD(MapPos), FIELD(Avatar), FIELD(Abilities), METHOD(ClosePopup))
VANTREL_TYPE(FutureCityWelcomeContext, PopupContextBase, FIELD(Rewards), METHOD(ClosePopup))

using Type = FutureCityRequirementType;

List<FutureCityRequirement> FutureCityRequirement::All() {
    List<FutureCityRequirement> all{{Type::UserLevel}, {Type::BattleLevel}};
    const auto& technologies = StaticData::Current()->FutureCityRequiredTechnologies;
    if (technologies)
        for (const auto id : technologies.OrderBy([](int32_t id) { return id; })) all.Add({Type::Technology, id});
    return all;
}

bool FutureCityRequirement::AreAllReached(const UserReadGuard& user) {
    return All().All([&](const FutureCityRequirement& requirement) {
        FutureCityRequirementContext context;
        context.Set(user, requirement);
        return context.IsReached.Value();
    });
}

/// Shows a requirement for the city of the future: a technology, a player level, or a won raid of a certain level.
void FutureCityRequirementContext::Set(const UserReadGuard& user, const FutureCityRequirement& requirement) {
    RequirementType.Set(requirement.Type);
    _technologyId = requirement.TechnologyId;
    if (requirement.Type == Type::Technology) return SetTechnology(user);
    const auto settings = Features()->FutureCity;
    const bool isLevel = requirement.Type == Type::UserLevel;
    const auto requiredLevel = isLevel ? settings->RequiredUserLevel : settings->RequiredRaidLocationMaxWonLevel;
    const auto reachedLevel = isLevel ? user.Experience().Level() : user.Raids().MaxWonLevel();
    IsReached.Set(reachedLevel >= requiredLevel);
    Name.Set(Localized(isLevel ? "popups-futureCity-requirements-level" : "popups-futureCity-requirements-battleground",
                       requiredLevel));
    ButtonLabel.SetLocalizedValue("forms-questInfo-startQuest");
}

/// Shows a technology that the player must research, with the remaining time if the research is running.
void FutureCityRequirementContext::SetTechnology(const UserReadGuard& user) {
    IsReached.Set(user.Technologies().HasActiveTechnology(_technologyId));
    const auto type = StaticData::GetObjectType(_technologyId);  // null if the server's data is newer than the client's
    Name.Set(Localized("popups-futureCity-requirements-technology",
                       type ? LocalizedText::TextOf(type->Name) : Format("{0}", _technologyId)));
    const auto researchedNow = user.Technologies().DiscoveringTechnology();
    const bool isInProgress = researchedNow && researchedNow->TypeId == _technologyId;
    const auto remainingTime = isInProgress ? researchedNow->ConstructionInfo->LeftTime() : std::nullopt;
    SetTimeTexts(AdditionalText, TimeLeft, remainingTime, DateFormatModes::Short);
    ButtonLabel.SetLocalizedValue("forms-techInfo-research");
}

/// Opens the screen where the player can fulfil the requirement.
void FutureCityRequirementContext::OnButtonClick() {
    if (IsReached) return;
    AppViewModel::ModalPopups()->CloseAllPopups();
    switch (Type{RequirementType.Value()}) {
    case Type::UserLevel: return LocationsHelper::OpenRaids();  // battles bring experience
    case Type::BattleLevel:
        return LocationsHelper::OpenRaids(Features()->FutureCity->RequiredRaidLocationMaxWonLevel);
    case Type::Technology:
        return AppViewModel::Forms()->Open(New<TechInfoState>(_technologyId, /*openPreviousAfterResearch=*/true));
    }
}

/// Lists the requirements for the city of the future. The player can open it when all are fulfilled.
void FutureCityRequirementsPopupContext::Refresh(const UserReadGuard& user) {
    Requirements->Set(user, FutureCityRequirement::All());
    EnableToOpen.Set(FutureCityRequirement::AreAllReached(user));
}

/// Opens the city of the future, and shows a welcome popup with the reward for it.
void FutureCityRequirementsPopupContext::OnOpenClick() {
    CloseImmediately();
    New<OpenFutureCityCmd>()
        ->IfOk([state = CurrentState](const Ref<OpenFutureCityCmd>& cmd) {
            if (state) state->OnUnlock.SafeInvoke();
            const auto& answer = cmd->Response()->Value;
            AppViewModel::ModalPopups()->Open(New<FutureCityWelcomeState>(answer ? answer->UserPrize : nullptr));
        })
        ->Execute();
}

static List<Ref<SpecialAbilityBattleInfo>> GetActiveAbilities(const Unit& unit) {
    const auto& all = unit.SpecialAbilities;
    return all ? all.Where([](const auto& ability) { return ability->AbilityActive; })
               : List<Ref<SpecialAbilityBattleInfo>>::New();
}

void FutureCityAbilityState::Open(const Unit& unit) {
    if (GetActiveAbilities(unit).Count() > 0) AppViewModel::Popups()->Open(New<FutureCityAbilityState>(unit.UnitId));
}

/// Shows a special ability of marching troops. The ability `InfantryOffSuddenAttack` hides the march from the enemy for
/// a part of the way. So for this ability, also shows how long the march stays hidden and when it arrives.
void FutureCityAbilityItemContext::Set(const Unit& unit, const SpecialAbilityBattleInfo& ability) {
    IconIndex.Set(ability.SpecialAbilityTypeId);
    const bool isHiddenMarch = ability.SpecialAbilityTypeId == SpecialAbilityTypeId::InfantryOffSuddenAttack;
    const auto hiddenTime = isHiddenMarch ? unit.HideTravelTime() : std::nullopt;
    const auto travelTime = isHiddenMarch ? unit.LeftTime() : std::nullopt;
    SetTimeTexts(HideTravelTime, HiddenFor, hiddenTime, DateFormatModes::Full);
    SetTimeTexts(LeftTravelTime, ArrivesIn, travelTime, DateFormatModes::Full);
    AlreadyVisible.Set(isHiddenMarch && !unit.HideTravelTime());
    Value.SetLocalizedValue(
        Format("popups-futureCityPopupAbilities-{0}", ability.SpecialAbilityTypeId),
        FutureUnitAbilityContext::GetFormattedAbilityValue(ability.SpecialAbilityTypeId, ability.AbilityPower));
}

/// Shows the target of marching troops, and the special abilities of these troops. Closes the popup when the march is
/// over.
void FutureCityAbilityPopupContext::Refresh(const UserReadGuard& user) {
    const auto unit = user.Units().GetUnit(CurrentState->UnitId, user.Id());
    if (!unit) return ClosePopup();
    // `TargetUserId` contains the id of a raid location, of a player, or of another location, such as a mine. Only the
    // ids of these other locations are stored as negative numbers.
    if (unit->TargetTypeId == MapObjectTypeId::RaidLocation) {
        if (const auto raid = user.Raids().Get(unit->TargetUserId)) {
            Avatar->SetRaidLocation(user, raid->Id);
            SectorName.Set(raid->Type() ? LocalizedText::TextOf(raid->Type()->Name) : String(""));
            MapPos.Set(LocationsHelper::GetMapPosString(raid->MapPos));
        }
    } else if (const auto player = AppModel::UserNotes()[unit->TargetUserId]) {
        Avatar->Set(user, player);
        SectorName.Set(player->SectorName);
        MapPos.Set(LocationsHelper::GetMapPosString(player->MapPos));
    } else if (const auto place = AppModel::LocationNotes()[std::abs(unit->TargetUserId)]) {
        Avatar->Set(user, place);
        SectorName.Set(LocationsHelper::GetLocationName(place));
        MapPos.Set(LocationsHelper::GetMapPosString(place->MapPos));
    }
    Abilities->Fill<FutureCityAbilityItemContext>(
        GetActiveAbilities(*unit),
        [&](FutureCityAbilityItemContext& row, const auto& ability) { row.Set(*unit, *ability); });
}

void FutureCityWelcomeContext::Set() {
    Rewards->Set(TrophyDataFactory::Get(AppModel::ReadUser(), CurrentState()->Prize));
}

}
