#include "screens/troops/sending/SendingRules.h"

#include <cmath>

#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/UnitLimits.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "screens/troops/TroopsSendingHelper.h"

namespace vantrel {

using Helper = TroopsSendingHelper;
using enum TroopsFilterCategories;

SendingRules::SendingRules(const UserReadGuard& user, TroopsSendingState& state)
    : _user(user),
      _state(state),
      _isBunker(Helper::IsBunkerFunctionality(state.FilterSettings.OrderId, state.Filter.CategoryFilter)) {}

/// Returns true if missiles are aimed at the player's own alliance. Only hidden missiles may hit allies.
bool SendingRules::IsOnlyHiddenMissilesAllowed() const {
    const auto& settings = _state.FilterSettings;
    if (settings.OrderId != TroopsOrderId::MissileStrike) return false;
    const auto player = AppModel::UserNotes()[*settings.TargetId];
    const auto place = *settings.TargetId < 0 ? AppModel::LocationNotes()[-*settings.TargetId] : nullptr;
    const auto alliance = player                     ? player->AllianceId
                          : place && place->CityInfo ? place->CityInfo->AllianceId
                          : place                    ? place->OccupantAllianceId
                                                     : std::nullopt;
    return alliance && alliance == _user.Alliance().UserAllianceId();
}

/// Keeps only future troops for future locations. Removes them for other raid locations and for reinforcements of a
/// dynamic mine.
void SendingRules::FilterFutureTroops(Dictionary<int32_t, int64_t>& troops) const {
    const auto& settings = _state.FilterSettings;
    const auto raid =
        settings.MapObjTypeId == MapObjectTypeId::RaidLocation ? _user.Raids().Get(*settings.TargetId) : nullptr;
    const auto type = raid ? raid->Type() : nullptr;
    const auto future = TroopsFilterHelper::FilterFutureTroops(troops);
    if (type && type->IsFutureLocation())
        troops = future;
    else if (type || (_state.MineInfo->IsDynamicMine && settings.OrderId == TroopsOrderId::Reinforcement))
        troops = Helper::SubstractDictionaries(troops, future);
}

std::optional<int64_t> SendingRules::GetBattleTarget() const {
    const auto& settings = _state.FilterSettings;
    if (!settings.IsCooperativeAttack || !settings.CooperativeAttackId || !settings.TargetId) return settings.TargetId;
    const auto attack = _user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(
        *settings.TargetId, *settings.CooperativeAttackId);
    return attack ? std::optional(attack->TargetSectorId) : std::nullopt;
}

/// Returns the bonuses that strengthen the selected troops.
TroopsPower SendingRules::GetPower() const {
    const auto& settings = _state.FilterSettings;
    if (settings.ExternalSlotId) return {};
    const auto& payload = _state.SelectedSectorTroopsPayload;
    // Generals don't strengthen troops that return home.
    const bool comesHome = settings.OrderId == TroopsOrderId::Return && settings.TargetId == _user.Id();
    const auto generals = !comesHome && payload && payload->HasNonSupportGenerals()
                              ? _user.Generals().Get(payload->GeneralsSquad->GeneralIds)
                              : nullptr;
    return TroopsParametersHelper::GetPowerParams(_user, settings.OrderId, GetBattleTarget(), settings.MapObjTypeId,
                                                  generals);
}

Limit SendingRules::GetConsumptionLimit() const {
    return Helper::IsWayHome(_state) ? Limit()
                                     : CooperativeAttacksHelper::GetConsumptionLimit(_user, _state.FilterSettings);
}

/// Returns which event decides about the special abilities of the selected troops.
SpecialAbilityEvent SendingRules::GetAbilityEvent() const {
    using enum SpecialAbilityEvent;
    const auto& settings = _state.FilterSettings;
    const auto order = settings.OrderId;
    const bool isReinforcement = order == TroopsOrderId::Reinforcement;
    if (_isBunker) return Bunker;
    if (order == TroopsOrderId::Return || (isReinforcement && _state.Filter.CategoryFilter == ThisUserInOtherSector))
        return OwnSectorDefence;
    if (settings.MapObjTypeId == MapObjectTypeId::RaidLocation) {
        const auto raid = _user.Raids().Get(*settings.TargetId);
        return raid && raid->Type() && raid->Type()->IsFutureLocation() ? FutureInfestation : SectorRaid;
    }
    const int64_t target = GetBattleTarget().value_or(*settings.TargetId);
    if (target > 0) return isReinforcement ? SectorReinforcement : SectorRaid;
    const auto note = AppModel::LocationNotes()[std::abs(target)];
    const bool isAttack = order == TroopsOrderId::Attack || order == TroopsOrderId::Occupation;
    if (note && note->IsTower() && (isAttack || isReinforcement))
        return isAttack ? TowerOccupation : TowerReinforcement;
    if (note && note->IsCity() && (isAttack || isReinforcement))
        return isAttack ? AllianceCityAttack : AllianceCityReinforcement;
    if (order == TroopsOrderId::Attack) return DynamicMineAttack;
    return order == TroopsOrderId::Occupation ? DynamicMineOccupation : SectorRaid;
}

/// Returns true if a general may go with these troops.
bool SendingRules::MayHaveGeneral() const {
    static constexpr int32_t GeneralsIntroduction = 350000;
    const auto& settings = _state.FilterSettings;
    const auto order = settings.OrderId;
    if (settings.ExternalSlotId || !_user.Generals().HasCompletedWizard(GeneralsIntroduction)) return false;
    if (settings.MapObjTypeId == MapObjectTypeId::RaidLocation) {
        const auto raid = _user.Raids().Get(*settings.TargetId);
        return Features()->Generals->RaidGeneralsEnabled && raid && !raid->IsStoryLocation() &&
               GeneralsHelper::IsAnyMeantFor(_user, settings);
    }
    if (_isBunker || order == TroopsOrderId::MissileStrike || _state.Filter.CategoryFilter == AllyUnit) return false;
    // A general can return only from a place where one is.
    const bool isRecall = (_state.Filter.CategoryFilter == ThisUserInOtherSector &&
                           (order == TroopsOrderId::Reinforcement || order == TroopsOrderId::Return)) ||
                          (order == TroopsOrderId::Return && (_state.Filter.CategoryFilter == AllyUnitInEmitter ||
                                                              _state.Filter.CategoryFilter == AllyUnitInAllianceCity));
    if (isRecall)
        return _user.Units().Get().Any(UnitIs::WithGenerals && UnitIs::WithTarget(*settings.TargetId) &&
                                       UnitIs::InTargetSector);
    return order == TroopsOrderId::Return || GeneralsHelper::IsAnyMeantFor(_user, settings);
}

/// Returns true if the selected troops need more upkeep than allowed, and tells the player so.
bool SendingRules::IsConsumptionExceeded() const {
    const auto& settings = _state.FilterSettings;
    const auto& payload = _state.SelectedSectorTroopsPayload;
    const auto& bunker = _state.SelectedBunkerTroops;
    if (_isBunker || Helper::IsWayHome(_state)) return false;
    const auto exceeded = [&](TechnologyTypeId technology) {
        Helper::OnConsumptionLimitReached(_user, static_cast<int32_t>(technology));
        return true;
    };
    double money = 0;
    for (const auto& troops : {payload->Troops, bunker})
        if (troops) money += std::abs(_user.Troops().GetPureTroopsConsumption(*troops)->Money);
    if (settings.IsCooperativeAttack && !settings.CooperativeAttackId) {
        const auto limits = _user.Technologies().GetArmySizeLimit();
        if (limits.SinglePvpLimit.IsExceededBy(money)) return exceeded(TechnologyTypeId::TechIdPvpArmySize);
        return limits.CooperativeAttackLimit.IsExceededBy(money) &&
               exceeded(TechnologyTypeId::TechIdCooperativeAttackArmySize);
    }
    const bool isPlayer = settings.MapObjTypeId == MapObjectTypeId::UserOrLocation;
    if (_user.Units().TroopsLimitIsReached(*settings.TargetId, settings.MapObjTypeId, *payload, bunker))
        return exceeded(isPlayer ? TechnologyTypeId::TechIdPvpArmySize : TechnologyTypeId::TechIdPveArmySize);
    if (!settings.CooperativeAttackId) return false;
    if (CooperativeAttacksHelper::GetLeftConsumption(_user, *settings.TargetId, *settings.CooperativeAttackId)
            .IsExceededBy(money)) {
        if (settings.TargetId == _user.Id()) return exceeded(TechnologyTypeId::TechIdCooperativeAttackArmySize);
        ShowMessage("forms-troopsSending-consumptionLimitWasExceeded");
        return true;
    }
    return GetConsumptionLimit().IsExceededBy(money) && exceeded(TechnologyTypeId::TechIdPvpArmySize);
}

}
