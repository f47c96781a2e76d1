#include "screens/troops/sending/SendingRules.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsCounts.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "screens/troops/TroopsSendingHelper.h"

namespace vantrel {

using Helper = TroopsSendingHelper;
using enum TroopsFilterCategories;

SendingRules::SendingRules(const UserReadGuard& user, TroopsSendingState& state)
    : _user(user),
      _state(state),
      _isBunker(Helper::IsBunkerFunctionality(state.FilterSettings.OrderId, state.Filter.CategoryFilter)) {}

/// Returns the alliance to which a player or a location belongs. Returns null if there is no alliance, or if the
/// target's data isn't loaded.
static std::optional<int64_t> FindAllianceOf(int64_t targetId) {
    if (const auto player = AppModel::UserNotes()[targetId]) return player->AllianceId;
    const auto location = AppModel::LocationNotes().GetByTargetId(targetId);
    if (!location) return {};
    return location->CityInfo ? location->CityInfo->AllianceId : location->OccupantAllianceId;
}

bool SendingRules::IsOnlyHiddenMissilesAllowed() const {
    const auto& settings = _state.FilterSettings;
    if (settings.OrderId != TroopsOrderId::MissileStrike) return false;
    const auto allianceId = FindAllianceOf(*settings.TargetId);
    return allianceId && allianceId == _user.Alliance().UserAllianceId();
}

void SendingRules::FilterFutureTroops(Dictionary<int32_t, int64_t>& troops) const {
    const auto& settings = _state.FilterSettings;
    const auto raid =
        settings.MapObjTypeId == MapObjectTypeId::RaidLocation ? _user.Raids().Get(*settings.TargetId) : nullptr;
    const auto raidType = raid ? raid->Type() : nullptr;
    const bool reinforcesMine =
        _state.MineInfo->IsDynamicMine && settings.OrderId == TroopsOrderId::Reinforcement;
    const auto futureTroops = TroopsFilterHelper::FilterFutureTroops(troops);
    if (raidType && raidType->IsFutureLocation())
        troops = futureTroops;
    else if (raidType || reinforcesMine)
        troops = Difference(troops, futureTroops);
}

std::optional<int64_t> SendingRules::GetBattleTarget() const {
    const auto& settings = _state.FilterSettings;
    const bool joinsAttack = settings.IsCooperativeAttack && settings.CooperativeAttackId && settings.TargetId;
    if (!joinsAttack) return settings.TargetId;
    const auto attack = _user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(
        *settings.TargetId, *settings.CooperativeAttackId);
    return attack ? std::optional(attack->TargetSectorId) : std::nullopt;
}

/// Returns the bonuses that make the selected troops stronger, for example the bonus of their general. Returns no
/// bonuses if the troops go to an outpost, because troops in outposts don't get any.
TroopsPower SendingRules::GetPower() const {
    const auto& settings = _state.FilterSettings;
    const bool isOutpost = settings.ExternalSlotId.has_value();
    if (isOutpost) return {};
    const auto& payload = _state.SelectedSectorTroopsPayload;
    // For the order `Return`, `TargetId` is the base that the troops leave. Allied troops that leave the player's base
    // don't fight, so their generals give no bonus.
    const bool leavesPlayersBase = settings.OrderId == TroopsOrderId::Return && settings.TargetId == _user.Id();
    const auto generals = !leavesPlayersBase && payload && payload->HasNonSupportGenerals()
                              ? _user.Generals().Get(payload->GeneralsSquad->GeneralIds)
                              : nullptr;
    return TroopsParametersHelper::GetPowerParams(_user, settings.OrderId, GetBattleTarget(), settings.MapObjTypeId,
                                                  generals);
}

Limit SendingRules::GetConsumptionLimit() const {
    return Helper::IsWayHome(_state) ? Limit()
                                     : CooperativeAttacksHelper::GetConsumptionLimit(_user, _state.FilterSettings);
}

SpecialAbilityEvent SendingRules::GetAbilityEvent() const {
    using enum SpecialAbilityEvent;
    const auto& settings = _state.FilterSettings;
    const auto order = settings.OrderId;
    const bool isReinforcement = order == TroopsOrderId::Reinforcement;
    if (_isBunker) return Bunker;
    // Troops that return home will defend the player's base. `Reinforcement` usually sends troops away, but it calls
    // them back if they are already at another place.
    const bool returnsHome = order == TroopsOrderId::Return ||
                             (isReinforcement && _state.Filter.CategoryFilter == ThisUserInOtherSector);
    if (returnsHome) return OwnSectorDefence;
    if (settings.MapObjTypeId == MapObjectTypeId::RaidLocation) {
        const auto raid = _user.Raids().Get(*settings.TargetId);
        return raid && raid->Type() && raid->Type()->IsFutureLocation() ? FutureInfestation : SectorRaid;
    }
    const int64_t targetId = GetBattleTarget().value_or(*settings.TargetId);
    const bool isPlayer = targetId > 0;
    if (isPlayer) return isReinforcement ? SectorReinforcement : SectorRaid;
    const auto location = AppModel::LocationNotes().GetByTargetId(targetId);
    const bool isAttack = order == TroopsOrderId::Attack || order == TroopsOrderId::Occupation;
    if (location && location->IsTower() && (isAttack || isReinforcement))
        return isAttack ? TowerOccupation : TowerReinforcement;
    if (location && location->IsCity() && (isAttack || isReinforcement))
        return isAttack ? AllianceCityAttack : AllianceCityReinforcement;
    // All other attacks are attacks on mines. For the remaining orders, for example reconnaissance, return `SectorRaid`
    // as the default.
    if (order == TroopsOrderId::Attack) return DynamicMineAttack;
    return order == TroopsOrderId::Occupation ? DynamicMineOccupation : SectorRaid;
}

/// Returns true if a general may lead these troops:
/// - The player must have completed the tutorial about generals.
/// - At least one type of general must be able to fight at the target, unless the troops return.
/// - Missiles, allied troops, and troops that go to an outpost or the bunker never have a general.
bool SendingRules::MayHaveGeneral() const {
    static constexpr int32_t GeneralsTutorialId = 350000;
    const auto& settings = _state.FilterSettings;
    const auto order = settings.OrderId;
    const auto category = _state.Filter.CategoryFilter;
    if (settings.ExternalSlotId || !_user.Generals().HasCompletedWizard(GeneralsTutorialId)) return false;
    // Generals can't fight at the raid locations of a story.
    if (settings.MapObjTypeId == MapObjectTypeId::RaidLocation) {
        const auto raid = _user.Raids().Get(*settings.TargetId);
        return Features()->Generals->RaidGeneralsEnabled && raid && !raid->IsStoryLocation() &&
               GeneralsHelper::ExistsForTarget(_user, settings);
    }
    if (_isBunker || order == TroopsOrderId::MissileStrike || category == AllyUnit) return false;

    // Troops that return from another place can only bring a general who is already there.
    const bool isReturn = order == TroopsOrderId::Return;
    const bool leavesOtherPlace =
        category == ThisUserInOtherSector && (order == TroopsOrderId::Reinforcement || isReturn);
    const bool leavesAllianceLocation = isReturn && (category == AllyUnitInTower || category == AllyUnitInAllianceCity);
    if (leavesOtherPlace || leavesAllianceLocation)
        return _user.Units().Get().Any(UnitIs::WithGenerals && UnitIs::WithTarget(*settings.TargetId) &&
                                       UnitIs::InTargetSector);
    return isReturn || GeneralsHelper::ExistsForTarget(_user, settings);
}

/// Also offers to research the technology that raises the exceeded limit. Troops that return home or hide in the bunker
/// have no limit.
bool SendingRules::RefuseIfUpkeepTooHigh() const {
    const auto& settings = _state.FilterSettings;
    const auto& payload = _state.SelectedSectorTroopsPayload;
    const auto& bunkerTroops = _state.SelectedBunkerTroops;
    if (_isBunker || Helper::IsWayHome(_state)) return false;
    const auto refuse = [&](TechnologyTypeId technology) {
        Helper::OnConsumptionLimitReached(_user, static_cast<int32_t>(technology));
        return true;
    };
    double upkeep = 0;
    for (const auto& troops : {payload->Troops, bunkerTroops})
        if (troops) upkeep += std::abs(_user.Troops().GetPureTroopsConsumption(*troops)->Money);

    const bool createsJointAttack = settings.IsCooperativeAttack && !settings.CooperativeAttackId;
    if (createsJointAttack) {
        const auto limits = _user.Technologies().GetArmySizeLimit();
        if (limits.SinglePvpLimit.IsExceededBy(upkeep)) return refuse(TechnologyTypeId::TechIdPvpArmySize);
        return limits.CooperativeAttackLimit.IsExceededBy(upkeep) &&
               refuse(TechnologyTypeId::TechIdCooperativeAttackArmySize);
    }

    const bool isAgainstPlayers = settings.MapObjTypeId == MapObjectTypeId::UserOrLocation;
    if (_user.Units().TroopsLimitIsReached(*settings.TargetId, settings.MapObjTypeId, *payload, bunkerTroops))
        return refuse(isAgainstPlayers ? TechnologyTypeId::TechIdPvpArmySize : TechnologyTypeId::TechIdPveArmySize);
    if (!settings.CooperativeAttackId) return false;

    // Check the limit for the troops of all members. Only the player who has started the attack can raise this limit
    // with a technology, so other members just get a message.
    const auto attackLimit =
        CooperativeAttacksHelper::GetLeftConsumption(_user, *settings.TargetId, *settings.CooperativeAttackId);
    if (attackLimit.IsExceededBy(upkeep)) {
        const bool isOwnAttack = settings.TargetId == _user.Id();
        if (isOwnAttack) return refuse(TechnologyTypeId::TechIdCooperativeAttackArmySize);
        ShowMessage("forms-troopsSending-consumptionLimitWasExceeded");
        return true;
    }
    // Each member also has a limit of their own. The troops that the player has already sent to this attack count too.
    return GetConsumptionLimit().IsExceededBy(upkeep) && refuse(TechnologyTypeId::TechIdPvpArmySize);
}

/// Returns how strong these troops are compared with the player's whole army. For example, 0.5 means half as strong.
/// For a robbery, this compares their attack, otherwise their defence. The army includes troops that are on a march,
/// but no missiles.
double SendingRules::GetShareOfArmy(const Dictionary<int32_t, int64_t>& troops) const {
    auto army = Sum(
        TroopsFilterHelper::GetTroops(
            _user.Units().Get().Where(UnitIs::ThisUser && UnitIs::TroopsPayload && !UnitIs::MissileStrike)),
        _user.Troops().Get()->CountByType);
    FilterFutureTroops(army);
    const auto bonuses = GetPower();
    const auto strengthOf = [&](const Dictionary<int32_t, int64_t>& counts) {
        const auto power =
            TroopsPowerInfo::GetTroopsPowerInfo(_user, counts, /*isStrategyBonusIncluded=*/true, bonuses);
        return _state.FilterSettings.OrderId == TroopsOrderId::Robbery ? power.Attack : power.Defence;
    };
    return strengthOf(troops) / std::max(strengthOf(army), 1.0);
}

// The usual strength of the enemies, divided by the strength of the player's whole army. The index is
// `RaidLocation::Strength`.
static constexpr std::array<double, 5> EnemiesPerArmy{0, 0.15, 0.28, 0.65, 1.3};
// Enemies of the lowest strength in the Future City are weaker than elsewhere.
static constexpr double WeakFutureEnemiesPerArmy = 0.05;

bool SendingRules::AreEnemiesKnown(const RaidLocation& raid) {
    return raid.Strength >= 1 && raid.Strength < std::ssize(EnemiesPerArmy);
}

/// The client only knows how strong the enemies are compared with the player's whole army (`RaidLocation::Strength`),
/// so this is an estimate.
int32_t SendingRules::ForecastLosses(const RaidLocation& raid, const Dictionary<int32_t, int64_t>& troops) const {
    const bool areWeakFutureEnemies = raid.Strength == 1 && raid.Type() && raid.Type()->IsFutureLocation();
    const double enemiesPerArmy = areWeakFutureEnemies ? WeakFutureEnemiesPerArmy : EnemiesPerArmy[raid.Strength];
    // The strength of the enemies, divided by the strength of the troops.
    const double enemiesPerTroops = enemiesPerArmy / std::max(GetShareOfArmy(troops), 0.001);
    // The result is 1 for low losses, 2 for more than 10% of the troops, 3 for more than 30%, and 4 for all of them. If
    // both sides are equally strong, the player is defeated.
    constexpr std::array Limits{0.22, 0.45, 1.0};
    return 1 + static_cast<int32_t>(std::ranges::count_if(Limits, [=](double limit) {
        return enemiesPerTroops >= limit;
    }));
}

/// Returns how the troops that the player can send now would do at a raid location. If no troops are away, this is what
/// the server says about the whole army.
RaidOutlook RaidOutlook::Get(const UserReadGuard& user, const RaidLocation& raid) {
    const auto type = raid.Type();
    if (!type || !SendingRules::AreEnemiesKnown(raid)) return {raid.Strength, true};
    const auto order = type->IsAttacking() ? TroopsOrderId::Robbery : TroopsOrderId::Reinforcement;
    const auto state = New<TroopsSendingState>(TroopsFilterSettings::OnRaidLocation(raid.Id, order), ThisUserAll);
    const SendingRules rules(user, *state);
    const auto ownUnits = user.Units().Get().Where(UnitIs::ThisUser && UnitIs::Troops && !UnitIs::MissileStrike);
    auto away = TroopsFilterHelper::GetTroops(ownUnits.Where(!UnitIs::InBunker));
    rules.FilterFutureTroops(away);
    if (away.IsNullOrEmpty()) return {raid.Strength, true};
    auto atBase =
        Sum(TroopsFilterHelper::GetTroops(ownUnits.Where(UnitIs::InBunker)), user.Troops().Get()->CountByType);
    rules.FilterFutureTroops(atBase);
    return {rules.ForecastLosses(raid, atBase), false};
}

}
