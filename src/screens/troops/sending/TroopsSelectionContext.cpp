#include "screens/troops/sending/TroopsSelectionContext.h"

#include <cmath>
#include <tuple>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/UnitWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"

namespace vantrel {

VANTREL_TYPE(TroopsSelectionContext, Context, nullptr,
    FIELD(SelectionStateId), FIELD(IsBunkerIncluded), FIELD(IsAllSectorSelected), FIELD(IsAllBunkerSelected),
    METHOD(OnSelectClick), METHOD(ClickSelectSectorTroops), METHOD(ClickSelectBunkerTroops),
    METHOD(ClickIncludeBunkerTroops))

using Counts = TroopsSelectionContext::Counts;
using Helper = TroopsSendingHelper;

namespace {

int64_t Total(const Counts& troops) {
    return troops ? troops.Sum([](const auto& pair) { return pair.Value; }) : 0;
}

double ConsumptionOf(const Counts& troops) {
    double sum = 0;
    for (const auto& [typeId, count] : troops) sum += TroopsWrapperReadOnly::GetPureTroopsConsumption(typeId, count);
    return std::round(sum * 100) / 100;
}

bool IsAllSelected(const Counts& all, const Counts& selected) {
    return Total(all) > 0 &&
           all.All([&](const auto& pair) { return selected.GetValueOrDefault(pair.Key) >= pair.Value; });
}

/// Returns how useful a troop type is for an order.
double GetBattleParameter(TroopsOrderId order, const TroopsTypeInfo& info) {
    const auto level = info.GetLevelInfo(1);
    if (!level || !level->BattleParameters) return 0;
    switch (order) {
        case TroopsOrderId::Attack:
        case TroopsOrderId::Robbery:
        case TroopsOrderId::Occupation:
        case TroopsOrderId::Bunker: return level->BattleParameters->Attack;
        case TroopsOrderId::Reinforcement: return level->BattleParameters->GetTopDefence();
        default: return 0;
    }
}

/// Takes as many troops of each type as fit into the rest of a limit, in the given order.
template <class Weight>
Counts TakeWithin(const Counts& troops, double room, Weight weight) {
    auto taken = Counts::New();
    for (const auto& [typeId, count] : troops) {
        const double each = weight(typeId);
        // Compare rounded values, so that small errors of the calculation don't matter.
        const bool isRoomForAll = std::round(each * static_cast<double>(count) * 100) <= std::round(room * 100);
        const int64_t fits =
            each > 0 && !isRoomForAll ? static_cast<int64_t>(std::floor(std::max(room, 0.0) / each)) : count;
        const int64_t number = std::min(fits, count);
        if (number < 1) continue;
        taken.Add(typeId, number);
        room -= each * static_cast<double>(number);
    }
    return taken;
}

}

/// Sets the troops that the player can select, and their limits. Keeps the earlier selection as far as possible.
void TroopsSelectionContext::Set(const UserReadGuard& user, const Params& params) {
    const auto& state = *params.State;
    const auto& settings = state.FilterSettings;
    if (!settings.TargetId) return;
    const bool isFirst = !_params.State;
    _params = params;
    _limits = {};
    if (!params.IgnoreConsumptionLimit && !Helper::IsWayHome(state)) {
        const bool isPlayer = settings.MapObjTypeId == MapObjectTypeId::UserOrLocation;
        _limitTechnology =
            static_cast<int32_t>(isPlayer ? TechnologyTypeId::TechIdPvpArmySize : TechnologyTypeId::TechIdPveArmySize);
        _limits.Consumption = CooperativeAttacksHelper::GetConsumptionLimit(user, settings);
    }
    if (settings.OrderId == TroopsOrderId::Bunker)
        _limits.Power = TroopsHelper::GetMaxAvailableHideTroopsPower(user);
    if (settings.OrderId == TroopsOrderId::MissileStrike)
        _limits.Capacity = Limit(static_cast<double>(Features()->Unit->MaximumMissileStrikeCapacity));

    const auto sectorBefore = state.SelectedSectorTroopsPayload;
    const auto bunkerBefore = state.SelectedBunkerTroops;
    if (isFirst)
        IsBunkerIncluded.Set(params.AllBunkerTroops &&
                             !Helper::IsBunkerFunctionality(settings.OrderId, state.Filter.CategoryFilter));
    _sector = nullptr;
    _bunker = New<Troops>();
    CreatePayload();
    if (!sectorBefore && !bunkerBefore) {
        Unselect(user, true, true);
        if (params.RequireAutoSelection && !params.IgnoreConsumptionLimit) SelectOptimal(user);
        return;
    }
    const auto restored = [](const Counts& offered, const Ref<Troops>& before) {
        auto counts = Counts::New();
        if (offered)
            for (const auto& [typeId, count] : offered)
                counts.Add(typeId, before ? std::min(before->Get(typeId), count) : 0);
        return counts;
    };
    Apply(user, restored(params.AllSectorTroops, sectorBefore ? sectorBefore->Troops : nullptr),
          restored(params.AllBunkerTroops, bunkerBefore));
}

/// Creates an empty selection with the order that the troops will get.
void TroopsSelectionContext::CreatePayload() {
    const auto& state = *_params.State;
    const auto category = state.Filter.CategoryFilter;
    const bool isAway = state.FilterSettings.OwnerId == AppModel::UserId() &&
                        category != TroopsFilterCategories::ThisUserAll &&
                        category != TroopsFilterCategories::ThisUserMissilesInSector;
    _sector = New<TroopsPayload>();
    _sector->Order = isAway ? TroopsOrderId::Return : state.FilterSettings.OrderId;
    _sector->SlotId = state.FilterSettings.TowerUnitSlotId;
    _sector->Troops = New<Troops>();
    if (state.SelectedSectorTroopsPayload) _sector->GeneralsSquad = state.SelectedSectorTroopsPayload->GeneralsSquad;
}

Counts TroopsSelectionContext::Pool() const {
    const auto pool = Helper::AddTwoDictionaries(_params.AllSectorTroops, nullptr);
    return IsBunkerIncluded ? Helper::AddTwoDictionaries(pool, _params.AllBunkerTroops) : pool;
}

Counts TroopsSelectionContext::Selected() const {
    return Helper::AddTwoDictionaries(_sector->Troops->CountByType, _bunker->CountByType);
}

/// Returns the troops that are useful for this order, the strongest first.
Counts TroopsSelectionContext::GetSuitable(const Counts& troops) const {
    const auto& kinds = _params.SelectionOrder;
    const auto order = _params.State->FilterSettings.OrderId;
    struct Candidate {
        int32_t TypeId;
        int64_t Count;
        std::tuple<double, int32_t, int32_t> Value;
    };
    auto candidates = List<Candidate>::New();
    for (const auto& [typeId, count] : troops) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type || !type->TroopsInfo || count < 1) continue;
        const auto& info = *type->TroopsInfo;
        const bool isWanted = kinds.Contains(TroopsKindId::All) || kinds.Contains(info.KindId) ||
                              (info.IsFutureTroop() && !kinds.Contains(TroopsKindId::Recon));
        if (isWanted)
            candidates.Add(
                {typeId, count, {GetBattleParameter(order, info), static_cast<int32_t>(info.GroupId), typeId}});
    }
    auto suitable = Counts::New();
    for (const auto& candidate : candidates.OrderByDescending(&Candidate::Value))
        suitable.Add(candidate.TypeId, candidate.Count);
    return suitable;
}

/// Returns the troops that can be added to the selection without exceeding a limit.
Counts TroopsSelectionContext::GetAvailable(const Counts& troops) const {
    auto available = GetSuitable(troops);
    const auto selected = Selected();
    if (_limits.Consumption)
        available = TakeWithin(available, *_limits.Consumption - ConsumptionOf(selected), [](int32_t typeId) {
            return TroopsWrapperReadOnly::GetPureTroopsConsumption(typeId, 1);
        });
    if (_limits.Power)
        available = TakeWithin(available, *_limits.Power - TroopsWrapperReadOnly::GetPureTroopsPower(selected),
                               [](int32_t typeId) { return TroopsWrapperReadOnly::GetPureTroopPower(typeId); });
    if (_limits.Capacity)
        available =
            TakeWithin(available, *_limits.Capacity - static_cast<double>(Total(selected)), [](int32_t) { return 1; });
    return available;
}

bool TroopsSelectionContext::IsOverLimit() const {
    const auto selected = Selected();
    return _limits.Consumption.IsExceededBy(ConsumptionOf(selected)) ||
           _limits.Power.IsExceededBy(TroopsWrapperReadOnly::GetPureTroopsPower(selected)) ||
           _limits.Capacity.IsExceededBy(static_cast<double>(Total(selected)));
}

bool TroopsSelectionContext::HasOthers() const {
    const auto selected = Selected();
    return Total(GetSuitable(selected)) < Total(selected);
}

bool TroopsSelectionContext::IsFull() const {
    return Total(GetAvailable(Helper::SubstractDictionaries(Pool(), Selected()))) == 0;
}

/// Tells the player which limit keeps them from selecting more troops.
void TroopsSelectionContext::TellLimit(const UserReadGuard& user) const {
    if (_limits.Consumption)
        Helper::OnConsumptionLimitReached(user, _limitTechnology);
    else if (_limits.Power)
        Helper::OnPowerLimitWasReached(user);
    else
        Helper::OnCapacityLimitWasReached();
}

/// Adds the strongest suitable troops to the selection until a limit is reached.
void TroopsSelectionContext::SelectOptimal(const UserReadGuard& user) {
    const auto pool = Pool();
    if (Total(pool) == 0) return;
    const auto others = Helper::SubstractDictionaries(pool, Selected());
    const auto more = GetAvailable(others);
    if (Total(more) == 0) {
        if (Total(GetSuitable(others)) == 0 && !IsOverLimit()) return;
        return TellLimit(user);
    }
    const auto wanted = Helper::AddTwoDictionaries(Selected(), more);
    auto [sector, bunker] = Helper::MergeDictionary(wanted, _params.AllSectorTroops);
    // Troops that were selected in the bunker may now be selected in the base instead.
    if (_params.AllBunkerTroops)
        bunker = Helper::AddTwoDictionaries(Helper::GetTroopsByKindId(_params.AllBunkerTroops, TroopsKindId::All, true),
                                            bunker);
    Apply(user, sector, bunker);
}

void TroopsSelectionContext::Apply(const UserReadGuard& user, const Counts& sector, const Counts& bunker) {
    _sector->Troops = Helper::UpdateSelectedTroops(_sector->Troops, sector);
    _bunker = Helper::UpdateSelectedTroops(_bunker, bunker);
    if (sector.Count()) _params.OnManualSelection(user, sector, false);
    if (bunker.Count()) _params.OnManualSelection(user, bunker, true);
    Refresh(user);
}

void TroopsSelectionContext::Unselect(const UserReadGuard& user, bool sector, bool bunker) {
    const auto none = [](bool isMeant, const Counts& all) {
        return isMeant && all ? Helper::GetTroopsByKindId(all, TroopsKindId::All, true) : Counts::New();
    };
    Apply(user, none(sector, _params.AllSectorTroops), none(bunker, _params.AllBunkerTroops));
}

void TroopsSelectionContext::UpdateSelection(const UserReadGuard& user, int32_t typeId, int64_t count, bool isBunker) {
    (isBunker ? _bunker : _sector->Troops)->CountByType.Set(typeId, count);
    if (isBunker && count > 0) IsBunkerIncluded.Set(true);
    Refresh(user);
}

/// Updates the totals and the buttons after the selection has changed.
void TroopsSelectionContext::Refresh(const UserReadGuard& user) {
    const auto withoutZeros = [](const Troops& troops) { return New<Troops>(troops); };
    const auto payload = _sector->ShallowCopy();
    payload->Troops = withoutZeros(*_sector->Troops);
    _params.OnParametersRefreshRequired(user, payload, withoutZeros(*_bunker), ConsumptionOf(Selected()));

    const bool isBest = Total(Selected()) > 0 && !HasOthers() && !IsOverLimit() && IsFull();
    SelectionStateId.Set(static_cast<int32_t>(Total(Pool()) == 0 ? SelectionState::Locked
                                              : isBest           ? SelectionState::Selected
                                                                 : SelectionState::Unselected));
    IsAllSectorSelected.Set(IsAllSelected(_params.AllSectorTroops, _sector->Troops->CountByType));
    IsAllBunkerSelected.Set(IsAllSelected(_params.AllBunkerTroops, _bunker->CountByType));
}

/// Selects the best troops, or none if the best are already selected.
void TroopsSelectionContext::OnSelectClick() {
    if (SelectionStateId == static_cast<int32_t>(SelectionState::Locked)) return;
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (SelectionStateId == static_cast<int32_t>(SelectionState::Selected)) return Unselect(user, true, true);
    if (Total(GetSuitable(Pool())) == 0) return ShowMessage("forms-troopsSending-nobodySuits");
    if (IsOverLimit()) {
        // The selection exceeds a limit. Tell the player the reason, and select the best troops again.
        TellLimit(user);
        Unselect(user, true, true);
        if (Total(GetAvailable(Pool())) == 0) return;
    } else if (HasOthers() && IsFull()) {
        Unselect(user, true, true);
    }
    SelectOptimal(user);
}

void TroopsSelectionContext::ClickSelectSectorTroops() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (IsAllSectorSelected) return Unselect(user, true, false);
    Apply(user, _params.AllSectorTroops, Counts::New());
}

void TroopsSelectionContext::ClickSelectBunkerTroops() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (IsAllBunkerSelected) return Unselect(user, false, true);
    Apply(user, Counts::New(), _params.AllBunkerTroops);
}

/// Includes the troops in the bunker in the selection, or excludes them.
void TroopsSelectionContext::ClickIncludeBunkerTroops() {
    IsBunkerIncluded.Set(!IsBunkerIncluded);
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (IsBunkerIncluded)
        Refresh(user);
    else
        Unselect(user, false, true);
}

}
