#include "screens/troops/TroopsInfoContexts.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/BattleResult.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/Message.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/mail/MailHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "screens/troops/UnitHelper.h"
#include "screens/troops/sending/SendingRules.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(TroopsInfoHeaderContext, Context,
    FIELD(Name), FIELD(MapPos), FIELD(OwnerText), FIELD(IsUserOwner), FIELD(AvatarContext), FIELD(TroopsOrderIdIndex),
    FIELD(Danger))
VANTREL_TYPE(TroopsInfoParametersContext, Context,
    FIELD(TroopsAmount), FIELD(AttackString), FIELD(DefenceString),
    FIELD(IntelligenceString), FIELD(TotalPower))
VANTREL_TYPE(GeneralsElementsContext, Context, FIELD(IsAny), FIELD(Rocks), FIELD(Papers), FIELD(Scissors))
VANTREL_TYPE(TroopsCommonInformationContext, Context, FIELD(Count), FIELD(Attack), FIELD(Defence), FIELD(Intelligence))

/// Formats a number. Returns "" for 0.
static String ShortNumber(double value) { return value == 0 ? String("") : FormatHelper::Amount(value); }

/// Shows the order of the troops. For an ally's troops, also shows the ally. For all other troops, also shows their
/// place.
void TroopsInfoHeaderContext::Set(const UserReadGuard& user, const TroopsFilterSettings& settings,
                                  TroopsFilterCategories category, const Action<>& loadLocations) {
    if (!settings.TargetId) return;
    const bool isKnown = UnitHelper::IsAllyTroopsCategory(category)
                             ? settings.OwnerId && ShowPlayer(user, *settings.OwnerId)
                             : ShowPlace(user, settings, loadLocations);
    if (isKnown) {
        IsUserOwner.Set(settings.OwnerId == user.Id());
        OwnerText.Set(settings.OwnerId ? UnitHelper::GetUnitOwnerText(*settings.OwnerId) : String(""));
    }
    // Before the troops are sent, there is no unit yet, so show the selected order.
    const auto unit = settings.UnitId ? user.Units().GetUnit(*settings.UnitId, settings.OwnerId) : nullptr;
    TroopsOrderIdIndex.Set(unit ? UnitHelper::GetShownOrder(*unit) : UnitHelper::GetOrderIdIndex(settings.OrderId));
}

/// Returns how many troops the player last saw at a target, and how long ago: "78 troops, seen 2m ago". The target is
/// the base of another player or a location. The number comes from the last reconnaissance or a recent battle.
/// `heldSince` is the time when the enemy took the location. Older reports show other troops.
static String GetKnownTroops(const UserReadGuard& user, int64_t targetId, DateTime heldSince = {}) {
    const auto report = MailHelper::FindReportOfTroops(user, targetId);
    if (!report || report->Body->Time <= heldSince) return Localized("forms-troopsSending-noReport");
    const auto countOf = [](const Ref<Troops>& troops) { return troops ? troops->Capacity() : 0; };
    const auto& battle = *report->Body->BattleResult;
    const auto age = std::max(user.Normalization().Time() - report->Body->Time, TimeSpan::FromSeconds(1));
    // The enemy replaces the fallen troops little by little, so the number soon becomes wrong after a battle.
    if (!battle.IntelligenceResult && age > TimeSpan::FromHours(1))
        return Localized("forms-troopsSending-noReportSinceBattle");
    const auto count = battle.IntelligenceResult
                           ? countOf(battle.IntelligenceResult->Troops)
                           : countOf(battle.OpponentTroopsInitial) - countOf(battle.OpponentTroopsLosses);
    return Localized("forms-troopsSending-report", count,
                     FormatHelper::GetDateTimeString(age, DateFormatModes::Single, {.IgnoreWeeks = true}));
}

void TroopsInfoHeaderContext::SetForecast(const RaidLocation& raid, int32_t strength) {
    Danger.Set(strength);
    MapPos.SetFormat("{0} · {1}", LocationsHelper::GetMapPosString(raid.MapPos),
                     Localized(Format("forms-troopsSending-forecast-{0}", strength)));
}

void TroopsInfoHeaderContext::SetGarrison(const RaidLocation& raid) {
    Danger.Set(0);
    MapPos.SetFormat("{0} · {1}", LocationsHelper::GetMapPosString(raid.MapPos),
                     LocationsHelper::GetGarrisonText(raid, RaidOutlook::Get(AppModel::ReadUser(), raid)));
}

/// Shows the place of the troops: a raid location, another location, an outpost, or a player's base. For a planned
/// attack on enemies, also shows how many troops the player last saw there. Returns false if the place isn't known yet.
bool TroopsInfoHeaderContext::ShowPlace(const UserReadGuard& user, const TroopsFilterSettings& settings,
                                        const Action<>& loadLocations) {
    const int64_t targetId = *settings.TargetId;
    Danger.Set(0);
    if (settings.MapObjTypeId == MapObjectTypeId::RaidLocation) return ShowRaid(user, targetId);
    if (settings.MapObjTypeId != MapObjectTypeId::UserOrLocation) return true;  // the header doesn't show monsters
    const bool isPlanned = !settings.UnitId;
    const bool isPlannedAttack = isPlanned && ShieldHelper::IsAggressiveOrder(settings.OrderId);
    const bool isLocation = targetId < 0;
    if (isLocation) {
        if (!ShowLocation(user, targetId, loadLocations)) return false;
        const auto location = AppModel::LocationNotes().GetByTargetId(targetId);
        const bool isHeld = location->OccupantUserId || location->OccupantAllianceId;
        if (isPlannedAttack && isHeld && location->OccupantUserId != user.Id())
            MapPos.SetFormat("{0} · {1}", MapPos,
                             GetKnownTroops(user, targetId, location->OccupationStartTime.value_or(DateTime())));
        return true;
    }
    if (settings.ExternalSlotId && settings.OwnerId) return ShowExternalSlot(user, settings);

    // The player's base and a joint attack can contain troops of several players, so show the owner of the troops
    // instead of their place.
    const bool showOwner = settings.OwnerId && (targetId == user.Id() || settings.IsCooperativeAttack);
    if (!ShowPlayer(user, showOwner ? *settings.OwnerId : targetId)) return false;
    // Troops that join a joint attack go to the ally who has started it, so their target isn't an enemy.
    const bool isEnemy = !showOwner && !settings.CooperativeAttackId;
    if (isPlannedAttack && isEnemy) MapPos.SetFormat("{0} · {1}", MapPos, GetKnownTroops(user, targetId));
    return true;
}

/// The player's own outposts are in the player's state. For the outposts of other players, the client only has their
/// public data (`ExternalSlotNote`).
std::optional<Outpost> Outpost::Find(const UserReadGuard& user, int64_t ownerId, int32_t slotId) {
    if (ownerId == user.Id()) {
        const auto building = user.ExternalBuildings().GetBuildingBySlotId(slotId);
        if (!building) return {};
        return Outpost{building->TypeId, building->ConstructionInfo->Level};
    }
    Ref<const ExternalSlotNote> slot;
    if (!AppModel::UserNotes().TryGet(MapId(ownerId, slotId), slot) || !slot->BuildingInfo) return {};
    return Outpost{slot->BuildingInfo->BuildingTypeId, slot->BuildingInfo->Level};
}

/// Fills the header for troops in an outpost:
/// - For the player's own troops, shows the outpost.
/// - For an ally's troops in the player's outpost, shows the ally.
/// - For all other troops, or if the client doesn't know the outpost, shows the player who owns the outpost.
/// Returns false if the data of the ally or owner isn't loaded yet.
bool TroopsInfoHeaderContext::ShowExternalSlot(const UserReadGuard& user, const TroopsFilterSettings& settings) {
    const int64_t slotOwnerId = *settings.TargetId, troopsOwnerId = *settings.OwnerId;
    const bool isOwnSlot = slotOwnerId == user.Id();
    const bool areOwnTroops = troopsOwnerId == user.Id();
    std::optional<Outpost> outpost;
    if (areOwnTroops) outpost = Outpost::Find(user, slotOwnerId, *settings.ExternalSlotId);
    const auto type =
        outpost ? StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(outpost->TypeId) : nullptr;
    if (!type) {
        const bool isKnown = ShowPlayer(user, isOwnSlot ? troopsOwnerId : slotOwnerId);
        MapPos.Set("");
        return isKnown;
    }
    const auto typeName = LocalizedText::TextOf(type->Name);
    if (isOwnSlot)
        Name.SetLocalizedValue("forms-commandCenter-movingUnits-externalBuildingTroops-yourBuildingName", typeName);
    else
        Name.SetLocalizedValue("forms-commandCenter-movingUnits-externalBuildingTroops-buildingNameAndSectorName",
                               typeName, AppModel::UserNotes()[slotOwnerId]->SectorName);
    MapPos.Set("");
    AvatarContext->Set(static_cast<int32_t>(outpost->TypeId), outpost->Level, slotOwnerId);
    return true;
}

/// Shows a raid location with the strength of its defenders. Returns false if the location doesn't exist any more.
bool TroopsInfoHeaderContext::ShowRaid(const UserReadGuard& user, int64_t raidId) {
    const auto raid = user.Raids().Get(raidId);
    if (!raid) return false;
    Name.Set(raid->Type() ? LocalizedText::TextOf(raid->Type()->Name) : String(""));
    SetGarrison(*raid);
    AvatarContext->SetRaidLocation(user, raidId);
    return true;
}

/// Shows a mine, a tower or an alliance city. If its data isn't loaded yet, calls `loadLocations` and returns false.
bool TroopsInfoHeaderContext::ShowLocation(const UserReadGuard& user, int64_t targetId,
                                           const Action<>& loadLocations) {
    const auto location = AppModel::LocationNotes().GetByTargetId(targetId);
    if (!location) {
        loadLocations.SafeInvoke();
        return false;
    }
    Name.Set(LocationsHelper::GetLocationName(location));
    MapPos.Set(LocationsHelper::GetMapPosString(location->MapPos));
    AvatarContext->Set(user, location);
    return true;
}

/// Shows the name, position and avatar of a player. Returns false if the player isn't known yet.
bool TroopsInfoHeaderContext::ShowPlayer(const UserReadGuard& user, int64_t userId) {
    const auto note = AppModel::UserNotes()[userId];
    if (!note) return false;
    Name.Set(note->SectorName);
    MapPos.Set(LocationsHelper::GetMapPosString(note->MapPos));
    AvatarContext->Set(user, note);
    return true;
}

/// For troops in the bunker, also shows how much of its capacity is used.
void TroopsInfoParametersContext::Set(const UserReadGuard& user, const State& state,
                                      std::optional<CooperativeAttacksHelper::Power> known) {
    // Strategic troops strengthen only troops of the same player, so ignore them if the troops belong to several
    // players.
    const bool withStrategy = !UnitHelper::IsCommonCategory(state.TroopsPlaceType);
    // Ignore bonuses in the bunker, because its capacity is measured without them. Also ignore the bonuses of other
    // players, because they aren't known.
    const bool isBunker = state.TroopsPlaceType == TroopsFilterCategories::ThisUserInBunker;
    const bool isWithoutBonuses = isBunker || state.OwnerType == TroopsOwnerType::Foreign;
    auto power = isWithoutBonuses
                     ? TroopsPowerInfo::GetPureTroopsPowerInfo(user, state.Troops, withStrategy)
                     : TroopsPowerInfo::GetTroopsPowerInfo(user, state.Troops, withStrategy, state.Power);
    power += state.Own;
    TroopsAmount.Set(power.Count);
    AttackString.Set(ShortNumber(std::nearbyint(known ? known->Attack : power.Attack)));
    DefenceString.Set(ShortNumber(std::nearbyint(known ? known->Defence : power.Defence)));
    IntelligenceString.Set(ShortNumber(std::nearbyint(power.Recon)));
    const auto limit = isBunker ? user.Sector().GetBunkerMaxHidePower() : Limit();
    TotalPower.Set("");
    if (!limit || *limit == 0) return;
    // All troops in the bunker count toward its capacity, even if `state` contains only troops of one kind.
    const auto hiddenTroops = TroopsFilterHelper::GetFilteredTroops(user, state.TroopsPlaceType, {});
    TotalPower.Set(FormatHelper::AmountWithin(std::ceil(TroopsWrapper::GetPureTroopsPower(hiddenTroops)), limit));
}

void TroopsInfoParametersContext::Set(const UserReadGuard& user, const List<Ref<Unit>>& units,
                                      TroopsFilterCategories place) {
    const auto isOwn = [&](const Ref<Unit>& unit) { return unit->OwnerUserId == user.Id(); };
    TroopsPowerInfo own;
    for (const auto& unit : units.Where(isOwn)) own += TroopsParametersHelper::GetOwnPower(user, *unit);
    const auto others = units.Where([&](const Ref<Unit>& unit) { return !isOwn(unit); });
    Set(user, {.Troops = TroopsFilterHelper::GetTroops(others),
               .TroopsPlaceType = place,
               .OwnerType = TroopsOwnerType::Foreign,
               .Own = own});
}

void TroopsInfoParametersContext::ResetParams() {
    TroopsAmount.Set(0);
    for (auto* text : {&AttackString, &DefenceString, &IntelligenceString, &TotalPower}) text->Set("");
}

void GeneralsElementsContext::Set(const GeneralsElementsPresence& presence) {
    Rocks.Set(presence.Rocks);
    Papers.Set(presence.Papers);
    Scissors.Set(presence.Scissors);
    IsAny.Set(Rocks + Papers + Scissors > 0);
}

/// Shows the number of marches that contain the player's own troops, and the total power of these troops. Joint attacks
/// of other players are included if the player's troops take part.
void TroopsCommonInformationContext::Set(const UserReadGuard& user, const List<Ref<Unit>>& units) {
    int32_t count = 0;
    double attack = 0, defence = 0, recon = 0;
    for (const auto& unit : units) {
        if (unit->OwnerUserId != user.Id() && !(unit->TroopsPayload && unit->TroopsPayload->IsSupportedBy(user.Id())))
            continue;
        ++count;
        const auto power = TroopsParametersHelper::GetOwnPower(user, *unit);
        attack += std::nearbyint(power.Attack);
        defence += std::nearbyint(power.Defence);
        recon += std::nearbyint(power.Recon);
    }
    Count.Set(ShortNumber(count));
    Attack.Set(ShortNumber(attack));
    Defence.Set(ShortNumber(defence));
    Intelligence.Set(ShortNumber(recon));
}

}
