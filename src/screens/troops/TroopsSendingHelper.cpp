#include "screens/troops/TroopsSendingHelper.h"

#include <cmath>

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/MovingLimit.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/DynamicMinesConfiguration.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapStateId.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormTabs.h"
#include "screens/forms/MarketStates.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/popups/ErrorPopupContext.h"

namespace vantrel {

using Counts = TroopsSendingHelper::Counts;

namespace {

Ref<const TroopsTypeInfo> TroopsOf(int32_t typeId) {
    const auto type = StaticData::GetObjectType(typeId);
    return type ? type->TroopsInfo : nullptr;
}

bool IsAllied(const UserReadGuard& user, const UserNote& note) {
    return user.Alliance().UserInAlliance() && note.AllianceId == user.Alliance().UserAllianceId();
}

}

String TroopsSendingHelper::ChecksInfo::LocalizedText() const { return Localized(LocalizeKey); }

/// Each check looks for a reason not to send the troops:
/// - `UserInAlliance`, `HasAllianceCity`: The player has no alliance, or this alliance has no city.
/// - `IsTrial`: The player is on probation in the alliance.
/// - `IsBeginner`: One of the two cities is new. It is protected, and its alliance can't attack other cities yet.
/// - `IsAllianceDissolving`: The alliance that owns the city is being dissolved.
/// - `IsNotBurnLevel`: An attack can't reduce the city's level now. This is only a warning.
List<TroopsSendingHelper::Checks> TroopsSendingHelper::ChecksFor(const LocationNote& place, TroopsOrderId order) {
    auto checks = List<Checks>::New();
    if (place.IsCity()) {
        checks.Add(Checks::IsTrial);
        if (order != TroopsOrderId::Reinforcement)
            for (const auto check : {Checks::HasAllianceCity, Checks::IsBeginner, Checks::IsAllianceDissolving})
                checks.Add(check);
        if (order == TroopsOrderId::Attack) checks.Add(Checks::IsNotBurnLevel);
    } else if (order != TroopsOrderId::Reinforcement) {
        checks.Add(Checks::UserInAlliance);
        if (order != TroopsOrderId::MissileStrike) checks.Add(Checks::IsTrial);
    }
    return checks;
}

bool TroopsSendingHelper::TryGetAlert(const UserReadGuard& user, ChecksInfo& info) {
    const auto isRequested = [&](Checks check) { return info.CheckList && info.CheckList.Contains(check); };
    const auto fail = [&](const char* messageKey) {
        info.LocalizeKey = messageKey;
        return true;
    };
    const auto& alliance = user.Alliance();
    if ((isRequested(Checks::UserInAlliance) || isRequested(Checks::HasAllianceCity)) && !alliance.HasAlliance())
        return fail("popups-globalMapAllianceSectorMenuContext-alerts-hasntAlliance");
    if (isRequested(Checks::IsTrial) && alliance.UserIsTrial())
        return fail("popups-globalMapAllianceCityMenuContext-alerts-isTrial");
    if (isRequested(Checks::HasAllianceCity) && !alliance.City().HasAllianceCity())
        return fail("popups-globalMapAllianceCityMenuContext-alerts-hasntAllianceCity");
    if (isRequested(Checks::IsBeginner)) {
        const auto ownCityId = alliance.City().Id();
        if (ownCityId && AppModel::LocationNotes().IsAllianceCitiesUnderNoviceProtection({*ownCityId}))
            return fail("popups-globalMapAllianceCityMenuContext-alerts-youBeginner");
        if (LocationNoteManager::IsAllianceCityUnderNoviceProtection(info.CityNote))
            return fail("popups-globalMapAllianceCityMenuContext-alerts-beginner");
    }
    if (isRequested(Checks::IsUserBeginner) && UserNoteManager::IsUserUnderNoviceProtection(info.SectorNote))
        return fail("Generic_UserIsUnderElderProtection");
    // An attack on a city usually reduces its level. `IsBurnLevel` is true if this isn't possible now, for example
    // because the city has just lost a level. The player can still attack the city after a warning.
    if (isRequested(Checks::IsNotBurnLevel) && AllianceCityHelper::IsBurnLevel(info.CityNote)) {
        info.NeedAction = true;
        return fail("popups-globalMapAllianceCityMenuContext-alerts-isNotBurnLevel");
    }
    if (isRequested(Checks::IsAllianceDissolving) && AllianceCityHelper::IsAllianceDissolving(user, info.AllianceId))
        return fail("globalMap-allianceCity-dissolution-actionAlert");
    return false;
}

void TroopsSendingHelper::CheckAndRun(ChecksInfo info, Action<> action) {
    if (!TryGetAlert(AppModel::ReadUser(), info)) return action();
    if (!info.NeedAction) return AppViewModel::Dialogs()->OpenMessageBox(info.LocalizedText());
    Ask(info.LocalizedText(), std::move(action));
}

/// Help for allies is always allowed. For all other orders, these rules apply:
/// - On some servers, a novice can't send troops to a much stronger player.
/// - An experienced player can't attack or spy on a novice, unless the two are already enemies.
/// - A novice who attacks or spies on an experienced player has to confirm a warning first.
void TroopsSendingHelper::CheckAndWarnNewbie(const Ref<const UserNote>& target, TroopsOrderId order, Action<> action) {
    if (!target) return;
    const auto user = AppModel::ReadUser();
    const bool isNovice = user.Experience().IsUserUnderNoviceProtection();
    const bool isEnemy = user.KnownUsers().IsEnemy(target->Id);
    const bool isAlly = IsAllied(user, *target);
    const bool isTooStrong =
        Features()->Unit->NoviceAttackLimitsEnabled &&
        target->Level >= user.Experience().Level() + StaticData::Current()->NoviceMaxLevelDifference;
    const bool isTargetNovice = UserNoteManager::IsUserUnderNoviceProtection(target);
    const bool isHelp = isAlly && order != TroopsOrderId::MissileStrike;
    if (isHelp) return action();
    if (isTooStrong && isNovice) return ShowMessage("popups-attakingOnSkilledUserPopup-cannotAttackSkilledUser");
    // The order `Attack` is missing here, because attacks on a player's base have the order `Robbery`. For an attack on
    // an outpost, the caller passes `Robbery` instead of `Attack`.
    const bool isHostile = order == TroopsOrderId::MissileStrike || order == TroopsOrderId::Robbery ||
                           order == TroopsOrderId::Occupation || order == TroopsOrderId::Intelligence;
    // Players who are already enemies have no protection from each other.
    if (!isHostile || isEnemy || isNovice == isTargetNovice) return action();
    if (isTargetNovice) {
        const auto message = New<ErrorPopupContextState>();
        message->Message = Localized("Generic_UserIsUnderElderProtection");
        message->Buttons = ErrorDialogResult::Ok;
        return AppViewModel::ErrorAlerts()->Open(message);
    }
    // A novice who attacks an experienced player loses the protection from this player, so ask for a confirmation.
    Ask(Warning(Localized("popups-attakingOnSkilledUserPopup-attakingOnSkilledUser")), action);
}

bool TroopsSendingHelper::IfUserOnMap() {
    if (AppModel::ReadUser().MapPos()) return true;
    ShowMessage("message_userIsNotPlacedOnMap");
    return false;
}

/// Returns true if the player may send one more march to a raid location. If the limit is reached, informs the player.
static bool CheckRaidMarches(const MarchLimits& limits, const List<Ref<Unit>>& ownUnits) {
    const auto limit = limits.RaidLocationsCount;
    if (!limit.IsReachedBy(ownUnits.Count(UnitIs::Moving && UnitIs::TargetedToRaidLocation))) return true;
    ShowMessage("forms-troopsSending-raidLimit", ToInt32(*limit));
    return false;
}

/// There are three limits: for raid locations, for reconnaissance, and for all other marches. Joint attacks, missile
/// strikes, and marches home or to the player's own places are always allowed.
bool TroopsSendingHelper::CheckMarches(const State& state) {
    const auto& settings = state.FilterSettings;
    const auto order = settings.OrderId;
    const bool isRaid = settings.MapObjTypeId == MapObjectTypeId::RaidLocation;
    const bool isToOwnPlace = !isRaid && settings.TargetId == AppModel::UserId();
    const bool hasNoLimit = IsWayHome(state) || settings.IsCooperativeAttack ||
                            order == TroopsOrderId::MissileStrike || isToOwnPlace;
    if (hasNoLimit) return true;
    const auto user = AppModel::ReadUser();
    const auto limits = user.Technologies().GetMovingUnitCountLimit();
    const auto units = user.Units().Get().Where(UnitIs::ThisUser && UnitIs::TroopsPayload);
    if (isRaid) return CheckRaidMarches(limits, units);
    const auto countsAsAttack = UnitIs::MayCountAsAttack && !UnitIs::MissileStrike &&
                                !UnitIs::TargetedToRaidLocation && !UnitIs::TargetedToGeneralMonster;
    const bool isRecon = order == TroopsOrderId::Intelligence;
    const auto limit = isRecon ? limits.ReconCount : limits.AttackCount;
    const auto marches = units.Where(UnitIs::MovingForward);
    if (!limit.IsReachedBy(isRecon ? marches.Count(UnitIs::Intelligence) : marches.Count(countsAsAttack))) return true;
    // Show the same message as if the server had refused the march.
    const auto message = New<CmdErrorMessage>();
    message->MainMessage = Localizer::SafeLocalize(isRecon ? "errorCodes-reconLimit" : "errorCodes-attackLimit");
    InsertMovingLimit(*message, isRecon ? ErrorCode::Unit_ReconMovingLimitReached
                                        : ErrorCode::Unit_AttackMovingLimitReached);
    AppViewModel::Dialogs()->OpenMessageBox(message->MainMessage);
    return false;
}

void TroopsSendingHelper::Open(const Ref<State>& state) {
    const bool occupiesDynamicMine =
        state->MineInfo->IsDynamicMine && state->MineInfo->FormState == TroopsSendingFormStates::FirstState;
    if (occupiesDynamicMine && !ValidateDynamicMineHarvestAmount(AppModel::ReadUser(), *state->MineInfo)) return;
    if (CheckMarches(*state)) AppViewModel::Forms()->Open(FormType::TroopsSendingForm, state);
}

bool TroopsSendingHelper::CheckIsUserNoteOnMap(const Ref<const UserNote>& note) {
    if (note && note->MapPos && (!Features()->MapV2Enabled || note->MapV2StateId == MapV2StateId::Active)) return true;
    ShowMessage("forms-sendResourcesForm-targetUserNotPresetOnMapAlert");
    return false;
}

void TroopsSendingHelper::OpenTroopsSending(TroopsOrderId order, const Ref<const UserNote>& target,
                                            const Ref<State>& state) {
    if (IfUserOnMap())
        CheckAndWarnNewbie(target, order, [state] { Open(state); });
}

void TroopsSendingHelper::CheckAndOpenRobbery(const Ref<const UserNote>& target, const Ref<State>& state) {
    if (!CheckIsUserNoteOnMap(target)) return;
    const auto user = AppModel::ReadUser();
    const auto& units = user.Units();
    const char* warning = nullptr;
    if (IsAllied(user, *target))
        warning = "popups-robberiesCountPopup-ally";
    else if (units.RobberyCounter() <= 0 || units.IsResourcesRobbedLimitReached())
        warning = "popups-robberiesCountPopup-robberiesCountZero";
    else if (!units.CanRobResources(target->Id))
        warning = "popups-robberiesCountPopup-resourceLimitReached";
    if (!warning) return OpenTroopsSending(TroopsOrderId::Robbery, target, state);
    Ask(Choice(Localized(warning)), [target, state] { OpenTroopsSending(TroopsOrderId::Robbery, target, state); });
}

void TroopsSendingHelper::CheckAndOpenMissile(const Ref<const UserNote>& target, const Ref<State>& state) {
    if (!CheckIsUserNoteOnMap(target)) return;
    const bool isAlly = IsAllied(AppModel::ReadUser(), *target);
    if (CheckMissileStrikeAvailable(isAlly)) OpenTroopsSending(TroopsOrderId::MissileStrike, target, state);
}

Action<> TroopsSendingHelper::FindMissilesOnSale(const UserReadGuard& user, bool onlyHidden) {
    const auto types =
        TroopsTypeIdExtensions::GetTroopsTypesIdsForGroup(TroopsGroupId::Missile).Where([onlyHidden](int32_t typeId) {
            return !onlyHidden || TroopsTypeIdExtensions::IsHiddenMissileUnit(typeId);
        });
    const auto offer = Features()->PromotionOffers->HideOffers
                           ? nullptr
                           : user.Promotions().GetPromotionIntersectionTroops(types);
    if (offer) return [offer = UserRef(user, offer)] { AppViewModel::Forms()->Open(New<BankState>(offer)); };
    const bool isInMarket = StaticData::Current()->BlackMarketData->AvailableTroopsTypes().Any(
        [&](const Ref<const BlackMarketTroopsType>& each) {
            return types.Contains(static_cast<int32_t>(each->TroopsTypeId));
        });
    if (!isInMarket) return nullptr;
    return [] {
        AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::TechnicTroops));
    };
}

/// Informs the player that no missiles are left. If a shop sells some, offers to open it.
static void OfferMissiles(const UserReadGuard& user, bool onlyHidden) {
    const auto open = TroopsSendingHelper::FindMissilesOnSale(user, onlyHidden);
    if (!open)
        return ShowMessage(onlyHidden ? "controls-globalMapSector-havent-hiddenMissile"
                                      : "controls-globalMapSector-havent-missiles");
    Ask(Choice(Localized(onlyHidden ? "controls-globalMapSector-havent-hiddenMissile"
                                    : "controls-globalMapSector-missile-blackmarket"),
               Localized("forms-battleResultForm-Missile-control-get")),
        open);
}

bool TroopsSendingHelper::CheckMissileStrikeAvailable(bool isAlly) {
    const auto user = AppModel::ReadUser();
    if (user.Units().MissileStrikesCounter() <= 0) {
        AppViewModel::Popups()->Open(PopupType::MissileStrikeLimitReachedPopup);
        return false;
    }
    auto missiles = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserMissilesInSector, {});
    if (isAlly) missiles = TroopsFilterHelper::FilterHiddenMissileTroops(missiles);
    if (missiles.Sum([](const auto& missile) { return missile.Value; }) > 0) return true;
    OfferMissiles(user, isAlly);
    return false;
}

bool TroopsSendingHelper::CheckTroopsSelection(const Ref<TroopsPayload>& payload, const Ref<Troops>& bunkerTroops) {
    if ((payload && payload->Troops && payload->Troops->Capacity() > 0) ||
        (bunkerTroops && bunkerTroops->Capacity() > 0))
        return true;
    const bool isMissileStrike = payload && payload->Order == TroopsOrderId::MissileStrike;
    ShowMessage(isMissileStrike ? "forms-troopsSending-chooseMissiles" : "forms-troopsSending-chooseTroops");
    return false;
}

bool TroopsSendingHelper::CheckReconSelectionForAttack(const Ref<TroopsPayload>& payload,
                                                       const Ref<Troops>& bunkerTroops) {
    const auto all = GetTotalSelection(payload, bunkerTroops)->Troops;
    const bool isRecon = all && !all->IsEmpty() && all->CountByType.All([](const auto& pair) {
        const auto info = TroopsOf(pair.Key);
        return info && info->KindId == TroopsKindId::Recon;
    });
    if (isRecon) ShowMessage("forms-troopsSending-warningMessage-reconTroopsToAttack");
    return !isRecon;
}

/// Opens the next screen after the player has sent troops. Uses the first condition that is true:
/// - The player came from the map or the bunker: returns to it.
/// - The player's level is below `SendTroopsAndGoToMapLevelLimit`, and the troops don't return home: opens the map.
/// - Allied troops leave the player's outpost: opens the outpost.
/// - The troops join the player's own joint attack: opens this attack.
/// - The player has a command centre: opens it.
/// Otherwise the current screen stays open.
void TroopsSendingHelper::OnUnitSent(const SuccessfullySentState& sent) {
    int32_t level;
    UserRef<AllianceCooperativeAttack> ownAttack;
    {  // release the player's state before a screen opens, because this takes long
        const auto user = AppModel::ReadUser();
        level = user.Experience().Level();
        if (sent.CooperativeAttackId)
            ownAttack.Set(user, user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(
                                    user.Id(), *sent.CooperativeAttackId));
    }
    const auto scene = Service<MainSceneManager>();
    const bool isOnTowersMap =
        scene->IsInitialized() && scene->Context()->MapActive() && scene->Context()->GlobalMap->IsTowersMode();
    const auto forms = AppViewModel::Forms();
    const auto& mapLevelLimit = Features()->SendTroopsAndGoToMapLevelLimit;
    const bool showMap = mapLevelLimit && level < *mapLevelLimit && sent.OrderId != TroopsOrderId::Return;
    const bool areOwnTroops = sent.TroopsOwnerId == AppModel::UserId();
    if (sent.FromGlobalMap) {
        forms->Leave();
    } else if (sent.FromBunker) {
        forms->OpenPrevious();
    } else if (showMap) {
        Service<MainSceneManager>()->OpenMap();
        forms->Close();
    } else if (sent.ExternalSlotId && !areOwnTroops) {
        forms->Open(New<ExternalBuildingFormState>(*sent.ExternalSlotId, ExternalBuildingTab::Garrison));
    } else if (!ownAttack.IsNull()) {
        forms->CloseSync();
        forms->OpenSync(New<JointAttackDetailsState>(ownAttack));
    } else if (sent.HasCommandCenter) {
        forms->Open(
            New<CommandCenterState>(areOwnTroops ? CommandCenterTab::MovingUnits : CommandCenterTab::TroopsInSector));
    }
    // The map of towers doesn't show marches, so open the ordinary map.
    if (isOnTowersMap) scene->OpenMap();
}

void TroopsSendingHelper::OnPowerLimitWasReached(const UserReadGuard& user) {
    if (!user.Sector().ValidateBunkerUpgrade())
        return ShowMessage("forms-troopsSendingForm-sendToBunker-troopsPowerValidation-maxBunkerLevel");
    OfferSolution(Localized("forms-troopsSendingForm-sendToBunker-troopsPowerValidation"),
                  "forms-troopsSending-alertButton-upgradeBunker", [] {
                      AppViewModel::Forms()->Open(FormType::BunkerForm, FormNavigation::OpenTab(FormTabs::BunkerInfo));
                  });
}

/// Some technologies raise the limit for the upkeep of an army. Returns the player's technology `typeId`, which is one
/// of them. If `typeId` is missing in the game's configuration, returns any other of these technologies. Returns null
/// if the player hasn't got the technology.
static Ref<SceneObject> FindArmyTechnology(const UserReadGuard& user, int32_t typeId) {
    const auto& own = user.Technologies().Get();
    if (StaticData::GetObjectType(typeId))
        return own.FirstOrDefault([typeId](const Ref<SceneObject>& each) { return each->TypeId == typeId; });
    return own.FirstOrDefault([](const Ref<SceneObject>& each) {
        const auto type = each->Type();
        const auto first = type && type->TechnologyInfo ? type->TechnologyInfo->GetLevelInfo(1) : nullptr;
        return first && first->ArmySizeLimitBonus;
    });
}

/// Informs the player that the upkeep of the selected troops is above the limit. If the technology `typeId` can still
/// raise this limit, offers to research it.
void TroopsSendingHelper::OnConsumptionLimitReached(const UserReadGuard& user, int32_t typeId) {
    const auto technology = FindArmyTechnology(user, typeId);
    if (!technology || technology->Level() >= technology->MaxLevel())
        return ShowMessage("forms-troopsSending-consumptionLimitWasExceeded");
    OfferSolution(Localized("forms-troopsSending-consumptionLimitWasExceeded-upgradeVantrelTech",
                            LocalizedText::TextOf(technology->Type()->Name)),
                  "forms-troopsSending-alertButton-upgradeTechnology", [id = technology->TypeId] {
                      AppViewModel::Forms()->Open(New<TechInfoState>(id, /*openPreviousAfterResearch=*/false));
                  });
}

void TroopsSendingHelper::OnCapacityLimitWasReached() { ShowMessage("forms-troopsSending-capacityLimitWasExceeded"); }

String TroopsSendingHelper::GetCapabilityText(bool isRobberyOfPlayer) {
    return Localized(isRobberyOfPlayer ? "forms-troopsSending-resourceCapacity" : "forms-troopsSending-troopsAmount");
}

double TroopsSendingHelper::GetCapabilityValue(const UserReadGuard& user, bool isRobberyOfPlayer,
                                               const Ref<Troops>& troops) {
    if (!troops) return 0;
    return isRobberyOfPlayer
               ? std::floor(user.Troops().GetTroopsResourcesCapacity(troops->CountByType, TroopsKindId::All))
               : static_cast<double>(troops->Capacity());
}

/// Returns how fast troops work in a dynamic mine, which resource it contains, and how much is left for new troops. If
/// other troops are already mining, everything that they can carry belongs to them, so it is subtracted.
TroopsSendingHelper::MineParameters TroopsSendingHelper::GetDynamicMineParameters(const UserReadGuard& user,
                                                                                  const DynamicMineInfo& mine) {
    if (!mine.IsDynamicMine) return {};
    if (const auto& location = mine.LocationRef.Get(user)) {
        const auto& data = *location->GameData->MineData;
        const double takenAmount = user.Locations().GetDynamicMineMaxCollectedCapacity(*location);
        return {.Speed = data.DynamicMineData->MiningSpeed,
                .ResourceCount = data.DynamicMineData->Resources - takenAmount,
                .ResourceType = data.ResourceTypeId.value_or(ResourceTypeId{})};
    }
    const auto note = AppModel::LocationNotes()[mine.Id];
    if (!note) return {};
    // The screen shows this bonus in a text of its own.
    return {.Speed = user.Technologies().GetDynamicMineMiningSpeed(note, /*withEffectBonus=*/false),
            .ResourceCount = note->MineInfo->Resources.value_or(0),
            .ResourceType = note->MineInfo->ResourceTypeId.value_or(ResourceTypeId{})};
}

int32_t TroopsSendingHelper::GetHarvestCount(const UserReadGuard& user, const DynamicMineInfo& mine) {
    const int32_t limit =
        user.Experience().GetAdditionalOccupiedLocationsBonus() + Features()->DynamicMines->GetOccupiedMinesLimit();
    // Several marches can have the same mine as their target, so count the targets and not the marches.
    const auto marches = user.Units().Get().Where(UnitIs::ThisUser && UnitIs::Occupant &&
                                                  UnitIs::TargetedToDynamicMine && !UnitIs::MovingBack &&
                                                  !UnitIs::WithTarget(LocationNoteManager::TargetIdOf(mine.Id)));
    const auto otherMines = marches.Select([](const auto& march) { return march->TargetUserId; }).Distinct();
    return std::max(limit - otherMines.Count(), 0);
}

bool TroopsSendingHelper::ValidateDynamicMineHarvestAmount(const UserReadGuard& user, const DynamicMineInfo& mine) {
    if (GetHarvestCount(user, mine) != 0) return true;
    ShowMessage("forms-troopsSending-dynamicMine-sendingError");
    return false;
}

Ref<Troops> TroopsSendingHelper::UpdateSelectedTroops(const Ref<Troops>& selected, const Counts& additional) {
    const auto result = New<Troops>();
    if (selected) result->CountByType = selected->CountByType.Clone();
    if (additional)
        for (const auto& [typeId, count] : additional) result->CountByType.Set(typeId, count);
    return result;
}

/// Returns the troops of one kind: for attack, defence or reconnaissance. Troops of the future city can both attack and
/// defend, so both of these kinds include them. If `unselect` is true, the result contains the number 0 for each type.
/// The caller uses this to clear a selection.
Counts TroopsSendingHelper::GetTroopsByKindId(const Counts& troops, TroopsKindId kind, bool unselect) {
    if (!troops) return nullptr;
    auto result = Counts::New();
    for (const auto& [typeId, count] : troops) {
        const auto info = TroopsOf(typeId);
        if (!info) continue;
        const bool isOfKind = kind == TroopsKindId::All || info->KindId == kind ||
                              (kind != TroopsKindId::Recon && info->IsFutureTroop());
        if (isOfKind) result.Add(typeId, unselect ? 0 : count);
    }
    return result;
}

Ref<TroopsPayload> TroopsSendingHelper::GetTotalSelection(const Ref<TroopsPayload>& payload,
                                                          const Ref<Troops>& bunkerTroops) {
    if (!bunkerTroops) return payload ? payload : New<TroopsPayload>();
    const auto all = New<TroopsPayload>();
    all->Troops = New<Troops>(*bunkerTroops);
    if (!payload) return all;
    all->Order = payload->Order;
    all->SlotId = payload->SlotId;
    all->GeneralsSquad = payload->GeneralsSquad;
    if (payload->Troops) all->Troops->AddTroops(*payload->Troops);
    return all;
}

bool TroopsSendingHelper::AreBunkerTroopsNecessaryToShow(TroopsFilterCategories filter, TroopsOrderId order) {
    return (filter == TroopsFilterCategories::AllFriendly || filter == TroopsFilterCategories::ThisUserAll) &&
           order != TroopsOrderId::Return && order != TroopsOrderId::Bunker;
}

bool TroopsSendingHelper::GetDirectionType(TroopsFilterCategories filter) {
    using enum TroopsFilterCategories;
    switch (filter) {
    case AllyUnit:
    case ThisUserInBunker:
    case ThisUserInOtherSector:
    case AllUnitsInTower:
    case AllyUnitInTower:
    case AllUnitsInAllianceCity:
    case AllyUnitInExternalBuilding: return false;
    default: return true;
    }
}

}
