#include "screens/troops/TroopsLocalizationHelper.h"

#include "base/Number.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

static constinit Logger Log("TroopsInfoHelper");

namespace {

using enum TroopsFilterCategories;

/// Returns the text with the key `forms-commandCenter-` plus `name`, or "" if `name` is empty.
String MarchText(const char* name) { return *name ? Localized(Format("forms-commandCenter-{0}", name)) : String(""); }

bool IsReconOnly(const List<TroopsKindId>& kinds) {
    return kinds && kinds.Count() == 1 && kinds[0] == TroopsKindId::Recon;
}
}

/// Returns the key of the name of an order, such as "Attack". Returns "" if the order has no name.
String TroopsLocalizationHelper::GetOrderIdTitle(TroopsOrderId order) {
    switch (order) {
    case TroopsOrderId::Attack: return "forms-common-troopsOrderIdAttack";
    case TroopsOrderId::Robbery: return "forms-common-troopsOrderIdRobbery";
    case TroopsOrderId::Occupation: return "forms-common-troopsOrderIdOccupation";
    case TroopsOrderId::Intelligence: return "forms-common-troopsOrderIdIntelligence";
    case TroopsOrderId::Reinforcement: return "forms-common-troopsOrderIdReinforcement";
    case TroopsOrderId::MissileStrike: return "forms-common-troopsOrderIdMissileStrike";
    case TroopsOrderId::Bunker: return "forms-common-troopsOrderIdBunker";
    case TroopsOrderId::Return: return "forms-common-troopsOrderIdReturn";
    default: return "";
    }
}

String TroopsLocalizationHelper::GetOrderIdTitle(TroopsOrderId order, MapObjectTypeId target) {
    if (target != MapObjectTypeId::RaidLocation) return GetOrderIdTitle(order);
    if (order == TroopsOrderId::Reinforcement) return "forms-radar-defend";
    return GetOrderIdTitle(order == TroopsOrderId::Robbery ? TroopsOrderId::Attack : order);
}

String TroopsLocalizationHelper::GetOrderIdTitle(TroopsOrderId order, MapObjectTypeId target, bool isOwner,
                                                 bool isCooperativeAttack, bool isForward,
                                                 TroopsSendingFormStates state) {
    if (isCooperativeAttack) return "forms-createJointAttack-title";
    if (!isOwner) return "forms-common-troopsOrderIdReturn";
    return state == TroopsSendingFormStates::Usual && !isForward ? "forms-common-buttonReturnTroops"
                                                                 : GetOrderIdTitle(order, target);
}

/// Returns the key of the title of a march:
/// - Caravans have the title "Caravan" or "Caravan returning".
/// - Troops on their way to a target have their order as the title, for example "Attack".
/// - Troops that move back have the title "Return". Troops that move back but have no target are reinforcements for the
///   player, and their title says so.
String TroopsLocalizationHelper::GetMovingUnitOrderIdTitle(const Unit& unit) {
    if (unit.TradingPayload)
        return unit.StateMovingBack ? "forms-commandCenter-movingUnits-caravanReturns"
                                    : "forms-commandCenter-movingUnits-caravan";
    if (!unit.StateMovingBack) {
        const auto order = unit.TroopsPayload->Order;
        // Troops that join a joint attack have the order `Reinforcement`, but the player sees the title of a joint
        // attack.
        if (unit.CooperativeAttackId && order == TroopsOrderId::Reinforcement) return "forms-createJointAttack-title";
        // A general who attacks a monster has the order `GeneralMonsterAttack`, but the player sees the title "Attack".
        const bool isMonsterAttack = order == TroopsOrderId::GeneralMonsterAttack;
        return GetOrderIdTitle(isMonsterAttack ? TroopsOrderId::Attack : order, unit.TargetTypeId);
    }
    return unit.TargetUserId ? "forms-common-troopsOrderIdReturn" : "forms-common-troopsOrderIdReinforcement";
}

/// Returns the key of the title of the screen that shows troops of this category. `isDynamicMine` is true if an ally's
/// troops are in a dynamic mine. For the player's own troops, the function itself finds out where they are, and ignores
/// `isDynamicMine`.
String TroopsLocalizationHelper::GetTroopsInfoTitle(TroopsFilterCategories filter, const Ref<Unit>& unit,
                                                    std::optional<int64_t> targetId, bool isDynamicMine) {
    const bool isLocation = targetId && *targetId < 0;  // locations have negative ids
    const auto inMine = [](bool isDynamic) {
        return isDynamic ? "forms-troopsInfo-title-troopsInDynamicLocation" : "forms-troopsInfo-title-troopsInLocation";
    };
    switch (filter) {
    case AllyUnit:
        if (isLocation) return inMine(isDynamicMine);
        [[fallthrough]];
    case AllFriendly:
    case ThisUserAll:
    case AllyUnitsAll: return "forms-commandCenter-inSectorFriendlyTroops";
    case ThisUserInBunker: return "forms-commandCenter-inSectorTroopsInBunker";
    case ThisUserInOtherSector: {
        if (!isLocation) return "forms-troopsInfo-title-atSector";
        const auto note = AppModel::LocationNotes().GetByTargetId(*targetId);
        // If the location isn't loaded yet, use the title for mines.
        if (!note || note->IsMine()) return inMine(note && note->IsDynamicMine());
        if (note->IsTower()) return "forms-troopsInfo-troopsInEmitter";
        return note->IsCity() ? "forms-troopsInfo-troopsInAllianceCity" : "forms-troopsInfo-title-troopsInDominion";
    }
    case Moving: return unit ? GetMovingUnitOrderIdTitle(*unit) : String("");
    case AllUnitsInTower: return "forms-troopsInfo-troopsInEmitter";
    case AllyUnitInTower: return "forms-emitter-unitsTab-reinforcementUnit";
    case AllUnitsInAllianceCity: return "forms-troopsInfo-troopsInAllianceCity";
    case AllyUnitInAllianceCity: return "forms-allianceCity-unitsTab-reinforcementUnit";
    case AllyUnitInExternalBuilding: return "forms-commandCenter-troopsInExternalBuilding";
    case ThisUserMissilesInSector: return "forms-commandCenter-inSectorMissile";
    case AlienTroops: return "";
    default: return "forms-troopsInfo-title-cooperativeAttack";
    }
}

/// Returns the key of the name of a group of troops. Returns "" if the group has no name.
String TroopsLocalizationHelper::GetTroopsGroupIdTitle(TroopsGroupId group) {
    switch (group) {
    case TroopsGroupId::Infantry:
    case TroopsGroupId::Infantry2: return "forms-common-troopsGroupIdInfantry";
    case TroopsGroupId::Artillery:
    case TroopsGroupId::Artillery2: return "forms-common-troopsOrderIdArtillery";
    case TroopsGroupId::Armoured:
    case TroopsGroupId::Armoured2: return "forms-common-troopsOrderIdArmoured";
    case TroopsGroupId::Aerospace:
    case TroopsGroupId::Aerospace2: return "forms-common-troopsOrderIdAerospace";
    case TroopsGroupId::Robots:
    case TroopsGroupId::FutureRobots: return "forms-common-troopsOrderIdRobots";
    case TroopsGroupId::Missile: return "forms-common-troopsGroupIdMissile";
    case TroopsGroupId::FutureInfantry:
    case TroopsGroupId::FutureArmoured:
    case TroopsGroupId::FutureArtillery:
    case TroopsGroupId::FutureAerospace: return "forms-common-futureUnits";
    default: return "";
    }
}

String TroopsLocalizationHelper::GetEmptyListText(std::optional<TroopsFilterCategories> filter) {
    if (filter == AllFriendly) return "forms-troopsInfo-allFriendlyTroopsInSector-empty";
    if (filter == ThisUserAll) return "forms-troopsInfo-thisUserAllTroops-empty";
    if (filter == AllyUnitsAll) return "forms-commandCenter-tabTroopsInSector-emptyAllyUnitsList";
    return filter == ThisUserInBunker ? "forms-troopsSending-noTroopsInBunkerToSend" : "forms-commandCenter-NoTroops";
}

/// Returns the text for a march between players, for example "Attack on {0}". The target is a base or an outpost. If
/// the troops are on their way home, they come from the target. `target` contains four conditions:
/// - `isOwner`: the player owns the troops.
/// - `isTarget`: the player owns the target.
/// - `isSlot`: the target is an outpost.
/// - `isJoint`: the troops take part in a joint attack.
String TroopsLocalizationHelper::GetUserOrderText(UnitOrderId order, const UserTarget& target) {
    const auto [isOwner, isTarget, isSlot, isJoint] = target;
    switch (order) {
    case UnitOrderId::Robbery:
    case UnitOrderId::Occupation:
        if (isSlot) return MarchText(isTarget ? "movingUnitsAttackFromOtherUser" : "movingUnitsAttackToUser");
        return MarchText(isTarget ? "movingUnitsRaidFromUser" : "movingUnitsRaidToUser");
    case UnitOrderId::Reinforcement:
        if (isTarget && isSlot)
            return MarchText(isOwner ? "movingUnitsSentToAnnex" : "movingUnitsReinforcementsFromUserToYourAnnex");
        if (isJoint && isOwner) return MarchText("movingUnitsReinforcementsToUserJointAttack");
        return MarchText(isTarget ? "movingUnitsReinforcementsFromUser" : "movingUnitsReinforcementsToUser");
    case UnitOrderId::Intelligence: return MarchText("movingUnitsEspionageToUser");
    case UnitOrderId::Return:
        if (isOwner && isJoint)
            return MarchText(isTarget ? "userUnitMovingFromHisJointAttack"
                                      : "movingUnitsReinforcementsFromUserJointAttack");
        if (!isTarget) return MarchText("movingUnitsRecallFromUser");
        // The player's own troops come home from one of the player's outposts or from the bunker.
        if (isOwner) return MarchText(isSlot ? "movingUnitsReturningFormAnnex" : "movingUnitsFromBunker");
        // An ally's troops leave the player's outpost or base. The first text is "Troops leaving {0}".
        return MarchText(isSlot ? "movingUnitsAttackFromUser" : "movingUnitsHomeToUser");
    case UnitOrderId::Bunker: return MarchText("movingUnitsToBunker");
    case UnitOrderId::Missile: return MarchText("movingMissileStrikeToUser");
    default: return "";
    }
}

/// Returns the text for a march to or from a mine. `order` is `Attack` if the troops return after the fight and don't
/// occupy the mine.
String TroopsLocalizationHelper::GetMineLocationOrderText(UnitOrderId shownOrder, bool isDynamicMine,
                                                          TroopsOrderId order) {
    switch (shownOrder) {
    case UnitOrderId::Robbery:
    case UnitOrderId::Occupation:
        if (order == TroopsOrderId::Attack) return MarchText("movingUnitsRaidToDeposit-dynamicMine-attack");
        return MarchText(isDynamicMine ? "movingUnitsRaidToDeposit-dynamicMine" : "movingUnitsRaidToDeposit");
    case UnitOrderId::Reinforcement:
        return MarchText(isDynamicMine ? "movingUnitsReinforcementsToDeposit-dynamicMine"
                                       : "movingUnitsReinforcementsToDeposit");
    case UnitOrderId::Intelligence:
        return MarchText(isDynamicMine ? "movingUnitsEspionageToDeposit-dynamicMine"
                                       : "movingUnitsEspionageToDeposit");
    case UnitOrderId::Return:
        return MarchText(isDynamicMine ? "movingUnitsRecallFromDeposit-dynamicMine"
                                       : "movingUnitsRecallFromDeposit");
    default: return "";
    }
}

/// Returns the text for a march to or from a raid location. `isFuture` is true if only troops of the future city can
/// fight there.
String TroopsLocalizationHelper::GetRaidLocationOrderText(UnitOrderId order, bool isFuture) {
    switch (order) {
    case UnitOrderId::Robbery:
    case UnitOrderId::Occupation:
        return MarchText(isFuture ? "movingUnitsFutureRaidToLocation" : "movingUnitsRaidToLocation");
    case UnitOrderId::Reinforcement:
        return MarchText(isFuture ? "movingUnitsFutureReinforcementsToLocation"
                                  : "movingUnitsReinforcementsToLocation");
    case UnitOrderId::Intelligence: return MarchText("movingUnitsEspionageToDeposit");
    case UnitOrderId::Return:
        return MarchText(isFuture ? "movingUnitsFutureRecallFromLocation" : "movingUnitsRecallFromLocation");
    default: return "";
    }
}

/// Returns the text for a march to or from a tower.
String TroopsLocalizationHelper::GetTowerLocationOrderText(UnitOrderId order, bool isCooperativeAttack) {
    switch (order) {
    case UnitOrderId::Robbery:
    case UnitOrderId::Occupation:
        return MarchText(isCooperativeAttack ? "movingUnitsJointAttackToEmitter" : "movingUnitsRaidToEmitter");
    case UnitOrderId::Reinforcement: return MarchText("movingUnitsReinforcementsToEmitter");
    case UnitOrderId::Intelligence: return MarchText("movingUnitsEspionageToEmitter");
    case UnitOrderId::Return: return MarchText("movingUnitsRecallFromEmitter");
    case UnitOrderId::Missile: return MarchText("movingMissileStrikeToUser");
    default: return "";
    }
}

/// Returns the text for a march to or from an alliance city.
String TroopsLocalizationHelper::GetAllianceCityOrderText(UnitOrderId order, bool isCooperativeAttack) {
    switch (order) {
    case UnitOrderId::Robbery:
    case UnitOrderId::Occupation:
        return MarchText(isCooperativeAttack ? "movingUnitsJointAttackToAllianceCity"
                                             : "movingUnitsRaidToAllianceCity");
    case UnitOrderId::Reinforcement: return MarchText("movingUnitsReinforcementsToAllianceCity");
    case UnitOrderId::Intelligence: return MarchText("movingUnitsEspionageToAllianceCity");
    case UnitOrderId::Return: return MarchText("movingUnitsRecallFromAllianceCity");
    case UnitOrderId::Missile: return MarchText("movingMissileStrikeToUser");
    default: return "";
    }
}

String TroopsLocalizationHelper::GetGeneralToMonsterOrderText(UnitOrderId order) {
    if (order == UnitOrderId::Return) return MarchText("movingGeneralFromMonster");
    return MarchText(order == UnitOrderId::GeneralMonster ? "movingGeneralToMonster" : "");
}

String TroopsLocalizationHelper::GetTradingUnitInfoText(const Unit& unit, bool isOwner) {
    if (unit.StateMovingBack) return MarchText("movingCaravansReturning-from");
    return MarchText(isOwner ? "movingCaravans-to" : "movingCaravans-from");
}

String TroopsInfoHelper::GetTroopsListEmptyText(bool isSelectable, TroopsFilterCategories filter,
                                                const List<TroopsKindId>& kinds) {
    if (!isSelectable) return TroopsLocalizationHelper::GetEmptyListText(filter);
    if (filter == ThisUserInOtherSector) return "forms-troopsSending-empty-but-general";
    if (filter == ThisUserInBunker) return GetBunkerTroopsListEmptyText(kinds);
    return IsReconOnly(kinds) ? "forms-troopsSending-empty-scouts" : "forms-troopsSending-empty";
}

String TroopsInfoHelper::GetBunkerTroopsListEmptyText(const List<TroopsKindId>& kinds) {
    return IsReconOnly(kinds) ? "forms-troopsSending-noIntelligenceTroopsInBunkerToSend"
                              : "forms-troopsSending-noTroopsInBunkerToSend";
}

bool TroopsInfoHelper::CheckIfUnitCompoundCanBeChanged(TroopsFilterCategories filter, std::optional<int64_t> ownerId) {
    if (filter == AllFriendly || filter == ThisUserAll || filter == Moving || filter == ThisUserMissilesInSector)
        return false;
    const int64_t owner = ownerId.value_or(0);
    return owner != 0 && (owner == AppModel::UserId() || filter == AllyUnit);
}

bool TroopsInfoHelper::GetTroopsInfoHeaderVisibility(TroopsFilterCategories filter) {
    return filter == AllyUnit || filter == ThisUserInBunker || filter == ThisUserInOtherSector || filter == Moving ||
           filter == AllyUnitInTower;
}

TroopsKindId TroopsInfoHelper::GetKindIdFilterIndex(int32_t index) {
    return index == 0 ? TroopsKindId::All : static_cast<TroopsKindId>(index - 1);
}

bool TroopsInfoHelper::CheckIfBunkerIsEmpty(const UserReadGuard& user) {
    return !user.Units().Get().Any(UnitIs::InBunker);
}

bool TroopsInfoHelper::CheckTroopsBelongsToGroups(const Ref<Troops>& troops, const List<TroopsGroupId>& groups) {
    if (!troops || troops->IsEmpty()) return false;
    for (const auto& [typeId, count] : troops->CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type) Log.Warn("Incorrect troop type id!");
        if (type && type->TroopsInfo && !groups.Contains(type->TroopsInfo->GroupId)) return false;
    }
    return true;
}

Ref<const MapPos> TroopsInfoHelper::GetMapPos(const UserReadGuard& user, MapObjectTypeId type, int64_t id) {
    if (type == MapObjectTypeId::RaidLocation) {
        const auto raid = user.Raids().Get(id);
        return raid ? raid->MapPos : nullptr;
    }
    if (type != MapObjectTypeId::UserOrLocation) return nullptr;
    if (id < 0) {
        const auto note = AppModel::LocationNotes().GetByTargetId(id);
        return note ? note->MapPos : nullptr;
    }
    const auto note = AppModel::UserNotes()[id];
    return note ? note->MapPos : nullptr;
}

TroopCategory TroopsItemHelper::GetTroopType(int32_t typeId) {
    if (TroopsTypeIdExtensions::IsStrategyUnit(typeId)) return TroopCategory::Strategy;
    if (TroopsTypeIdExtensions::IsMutant(typeId)) return TroopCategory::Mutant;
    return TroopsHelper::IsRed(typeId) ? TroopCategory::Red : TroopCategory::Regular;
}

TroopsFilterHelper::TypeCounts TroopsItemHelper::GetTroopsInTower(const UserReadGuard& user, int64_t towerId) {
    const auto settings = TroopsFilterSettings::ThisUserOnSectorOrLocation(LocationNoteManager::TargetIdOf(towerId), {},
                                                                           TroopsOrderId::None);
    return TroopsFilterHelper::GetAvailableForMutationTroops(
        TroopsFilterHelper::GetFilteredTroops(user, AllyUnitInTower, settings));
}

}
