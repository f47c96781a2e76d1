#include "screens/troops/sending/TroopsSelectionContext.h"

#include <cmath>
#include <tuple>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsCounts.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"

namespace vantrel {

VANTREL_TYPE(TroopsSelectionContext, Context,
    FIELD(SelectionStateId), FIELD(IsBunkerIncluded), FIELD(IsAllSectorSelected), FIELD(IsAllBunkerSelected),
    METHOD(OnSelectClick), METHOD(ClickSelectSectorTroops), METHOD(ClickSelectBunkerTroops),
    METHOD(ClickIncludeBunkerTroops))

using Counts = TroopsSelectionContext::Counts;
using Helper = TroopsSendingHelper;

namespace {

/// Returns the number of all troops together. `troops` can be null.
int64_t Total(const Counts& troops) {
    return troops ? troops.Sum([](const auto& pair) { return pair.Value; }) : 0;
}

/// Returns the upkeep of the troops in money per hour, rounded to two decimal places.
double UpkeepOf(const Counts& troops) {
    double sum = 0;
    for (const auto& [typeId, count] : troops) sum += TroopsWrapper::GetPureTroopsConsumption(typeId, count);
    return std::round(sum * 100) / 100;
}

bool IsAllSelected(const Counts& all, const Counts& selected) {
    return Total(all) > 0 &&
           all.All([&](const auto& pair) { return selected.GetValueOrDefault(pair.Key) >= pair.Value; });
}

/// Returns how useful a troop type is for an order: its attack or its defence. Returns 0 if the order needs neither.
/// For the bunker, returns the attack, so that strong attackers hide first.
double GetUsefulness(TroopsOrderId order, const TroopsTypeInfo& info) {
    constexpr int32_t FirstLevel = 1;
    const auto level = info.GetLevelInfo(FirstLevel);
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

/// Returns as many troops as possible whose total cost doesn't exceed `budget`. The first types in `troops` are taken
/// first. `getCost` returns the cost of one troop, for example its upkeep.
template <class GetCost>
Counts TakeWithinBudget(const Counts& troops, double budget, GetCost getCost) {
    auto taken = Counts::New();
    for (const auto& [typeId, count] : troops) {
        const double cost = getCost(typeId);
        // Compare rounded values, so that small errors of the calculation don't matter.
        const bool canTakeAll = std::round(cost * static_cast<double>(count) * 100) <= std::round(budget * 100);
        const int64_t affordable =
            cost > 0 && !canTakeAll ? static_cast<int64_t>(std::floor(std::max(budget, 0.0) / cost)) : count;
        const int64_t takenCount = std::min(affordable, count);
        if (takenCount < 1) continue;
        taken.Add(typeId, takenCount);
        budget -= cost * static_cast<double>(takenCount);
    }
    return taken;
}

/// Returns a selection that lists all types of `troops`, but selects none of them: each type has the number 0. Returns
/// an empty dictionary if `troops` is null.
Counts NoneOf(const Counts& troops) {
    return troops ? Helper::GetTroopsByKindId(troops, TroopsKindId::All, /*unselect=*/true) : Counts::New();
}

/// Returns the previous selection, but not more troops than are still available. Both arguments can be null.
Counts RestoreSelection(const Counts& availableTroops, const Ref<Troops>& previousSelection) {
    auto counts = Counts::New();
    if (availableTroops)
        for (const auto& [typeId, count] : availableTroops)
            counts.Add(typeId, previousSelection ? std::min(previousSelection->Get(typeId), count) : 0);
    return counts;
}

}

/// Keeps the previous selection as far as possible.
void TroopsSelectionContext::Set(const UserReadGuard& user, const Params& params) {
    const auto& state = *params.State;
    const auto& settings = state.FilterSettings;
    if (!settings.TargetId) return;
    const bool isFirstCall = !_params.State;
    _params = params;
    SetLimits(user);

    const auto previousPayload = state.SelectedSectorTroopsPayload;
    const auto previousBunkerTroops = state.SelectedBunkerTroops;
    // When the screen opens, also allow troops from the bunker, unless the player moves troops into the bunker or out
    // of it.
    if (isFirstCall)
        IsBunkerIncluded.Set(params.AllBunkerTroops &&
                             !Helper::IsBunkerFunctionality(settings.OrderId, state.Filter.CategoryFilter));
    _selection = nullptr;
    _bunkerSelection = New<Troops>();
    CreatePayload();
    if (previousPayload || previousBunkerTroops)
        return Apply(user,
                     RestoreSelection(params.AllSectorTroops, previousPayload ? previousPayload->Troops : nullptr),
                     RestoreSelection(params.AllBunkerTroops, previousBunkerTroops));
    UnselectAll(user);
    // `IgnoreConsumptionLimit` is true if the troops move into the bunker or out of it. Don't select them
    // automatically.
    if (params.RequireAutoSelection && !params.IgnoreConsumptionLimit) SelectOptimal(user);
}

/// Sets the limits for the selection: the upkeep of troops that leave, the power of troops that hide in the bunker, and
/// the number of missiles. Also stores the technology that raises the limit for the upkeep.
void TroopsSelectionContext::SetLimits(const UserReadGuard& user) {
    const auto& state = *_params.State;
    const auto& settings = state.FilterSettings;
    _limits = {};
    if (!_params.IgnoreConsumptionLimit && !Helper::IsWayHome(state)) {
        const bool isAgainstPlayers = settings.MapObjTypeId == MapObjectTypeId::UserOrLocation;
        _limitTechnology = static_cast<int32_t>(isAgainstPlayers ? TechnologyTypeId::TechIdPvpArmySize
                                                                 : TechnologyTypeId::TechIdPveArmySize);
        _limits.Consumption = CooperativeAttacksHelper::GetConsumptionLimit(user, settings);
    }
    if (settings.OrderId == TroopsOrderId::Bunker)
        _limits.Power = TroopsHelper::GetMaxAvailableHideTroopsPower(user);
    if (settings.OrderId == TroopsOrderId::MissileStrike)
        _limits.Capacity = Limit(static_cast<double>(Features()->Unit->MaximumMissileStrikeCapacity));
}

/// Creates a selection without troops. It contains the order that the troops will get, and keeps the generals from the
/// previous selection. If the player's own troops aren't at home, the player can only call them back, so their order is
/// `Return`.
void TroopsSelectionContext::CreatePayload() {
    const auto& state = *_params.State;
    const auto category = state.Filter.CategoryFilter;
    const bool areAtHome = category == TroopsFilterCategories::ThisUserAll ||
                           category == TroopsFilterCategories::ThisUserMissilesInSector;
    const bool canOnlyReturn = state.FilterSettings.OwnerId == AppModel::UserId() && !areAtHome;
    _selection = New<TroopsPayload>();
    _selection->Order = canOnlyReturn ? TroopsOrderId::Return : state.FilterSettings.OrderId;
    _selection->SlotId = state.FilterSettings.TowerUnitSlotId;
    _selection->Troops = New<Troops>();
    if (state.SelectedSectorTroopsPayload) _selection->GeneralsSquad = state.SelectedSectorTroopsPayload->GeneralsSquad;
}

Counts TroopsSelectionContext::Pool() const {
    return Sum(_params.AllSectorTroops, IsBunkerIncluded ? _params.AllBunkerTroops : nullptr);
}

Counts TroopsSelectionContext::Selected() const {
    return Sum(_selection->Troops->CountByType, _bunkerSelection->CountByType);
}

/// Troops of the future city can attack and defend, so they suit every order except reconnaissance.
Counts TroopsSelectionContext::GetSuitable(const Counts& troops) const {
    const auto& kinds = _params.SelectionOrder;
    const auto order = _params.State->FilterSettings.OrderId;
    struct Candidate {
        int32_t TypeId;
        int64_t Count;
        std::tuple<double, int32_t, int32_t> SortKey;  // usefulness, group, type
    };
    auto candidates = List<Candidate>::New();
    for (const auto& [typeId, count] : troops) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type || !type->TroopsInfo || count < 1) continue;
        const auto& info = *type->TroopsInfo;
        const bool isSuitable = kinds.Contains(TroopsKindId::All) || kinds.Contains(info.KindId) ||
                                (info.IsFutureTroop() && !kinds.Contains(TroopsKindId::Recon));
        if (isSuitable)
            candidates.Add({typeId, count, {GetUsefulness(order, info), static_cast<int32_t>(info.GroupId), typeId}});
    }
    auto suitable = Counts::New();
    for (const auto& candidate : candidates.OrderByDescending(&Candidate::SortKey))
        suitable.Add(candidate.TypeId, candidate.Count);
    return suitable;
}

Counts TroopsSelectionContext::GetAvailable(const Counts& troops) const {
    const auto getUpkeep = [](int32_t typeId) { return TroopsWrapper::GetPureTroopsConsumption(typeId, 1); };
    const auto getPower = [](int32_t typeId) { return TroopsWrapper::GetPureTroopPower(typeId); };
    const auto countOne = [](int32_t) { return 1; };
    auto available = GetSuitable(troops);
    const auto selected = Selected();
    if (_limits.Consumption)
        available = TakeWithinBudget(available, *_limits.Consumption - UpkeepOf(selected), getUpkeep);
    if (_limits.Power)
        available = TakeWithinBudget(available, *_limits.Power - TroopsWrapper::GetPureTroopsPower(selected), getPower);
    if (_limits.Capacity)
        available =
            TakeWithinBudget(available, *_limits.Capacity - static_cast<double>(Total(selected)), countOne);
    return available;
}

bool TroopsSelectionContext::IsOverLimit() const {
    const auto selected = Selected();
    return _limits.Consumption.IsExceededBy(UpkeepOf(selected)) ||
           _limits.Power.IsExceededBy(TroopsWrapper::GetPureTroopsPower(selected)) ||
           _limits.Capacity.IsExceededBy(static_cast<double>(Total(selected)));
}

bool TroopsSelectionContext::HasUnsuitable() const {
    const auto selected = Selected();
    return Total(GetSuitable(selected)) < Total(selected);
}

bool TroopsSelectionContext::IsFull() const {
    return Total(GetAvailable(Difference(Pool(), Selected()))) == 0;
}

void TroopsSelectionContext::ExplainLimit(const UserReadGuard& user) const {
    if (_limits.Consumption)
        Helper::OnConsumptionLimitReached(user, _limitTechnology);
    else if (_limits.Power)
        Helper::OnPowerLimitWasReached(user);
    else
        Helper::OnCapacityLimitWasReached();
}

/// Adds the strongest suitable troops to the selection until a limit is reached. If a limit allows none of them,
/// informs the player. This function never removes troops, so the caller must first clear a selection that exceeds a
/// limit.
void TroopsSelectionContext::SelectOptimal(const UserReadGuard& user) {
    const auto pool = Pool();
    if (Total(pool) == 0) return;
    const auto unselected = Difference(pool, Selected());
    const auto added = GetAvailable(unselected);
    if (Total(added) == 0) {
        if (Total(GetSuitable(unselected)) > 0) ExplainLimit(user);
        return;
    }
    // Take as many troops as possible from the base, and only the rest from the bunker.
    const auto selection = Sum(Selected(), added);
    auto inBunker = Difference(selection, _params.AllSectorTroops);
    const auto inBase = Difference(selection, inBunker);
    // `inBunker` contains only types of which the base has too few troops. Add all other types in the bunker with the
    // number 0, so that their sliders move to 0.
    if (_params.AllBunkerTroops) inBunker = Sum(NoneOf(_params.AllBunkerTroops), inBunker);
    Apply(user, inBase, inBunker);
}

/// Changes the selection to the given numbers of troops in the base and in the bunker, and moves the sliders. If a type
/// is missing in `inBase` or `inBunker`, its number doesn't change there.
void TroopsSelectionContext::Apply(const UserReadGuard& user, const Counts& inBase, const Counts& inBunker) {
    _selection->Troops = Helper::UpdateSelectedTroops(_selection->Troops, inBase);
    _bunkerSelection = Helper::UpdateSelectedTroops(_bunkerSelection, inBunker);
    if (inBase.Count()) _params.OnManualSelection(user, inBase, /*isBunker=*/false);
    if (inBunker.Count()) _params.OnManualSelection(user, inBunker, /*isBunker=*/true);
    Refresh(user);
}

void TroopsSelectionContext::UnselectAll(const UserReadGuard& user) {
    Apply(user, NoneOf(_params.AllSectorTroops), NoneOf(_params.AllBunkerTroops));
}

/// If the slider selects troops in the bunker, also sets `IsBunkerIncluded`.
void TroopsSelectionContext::UpdateSelection(const UserReadGuard& user, int32_t typeId, int64_t count, bool isBunker) {
    (isBunker ? _bunkerSelection : _selection->Troops)->CountByType.Set(typeId, count);
    if (isBunker && count > 0) IsBunkerIncluded.Set(true);
    Refresh(user);
}

/// Updates the totals and the buttons after the selection has changed.
void TroopsSelectionContext::Refresh(const UserReadGuard& user) {
    // The selection contains the number 0 for types that aren't selected. The constructor of `Troops` leaves them out.
    const auto copyWithoutZeros = [](const Troops& troops) { return New<Troops>(troops); };
    const auto payload = _selection->ShallowCopy();
    payload->Troops = copyWithoutZeros(*_selection->Troops);
    _params.OnParametersRefreshRequired(user, payload, copyWithoutZeros(*_bunkerSelection), UpkeepOf(Selected()));

    const bool hasLimit = _limits.Consumption || _limits.Power || _limits.Capacity;
    const bool isStrongestArmy = hasLimit && Total(Selected()) > 0 && !HasUnsuitable() && !IsOverLimit() && IsFull();
    auto state = isStrongestArmy ? SelectionState::Selected : SelectionState::Unselected;
    if (Total(Pool()) == 0) state = SelectionState::Locked;
    SelectionStateId.Set(state);
    IsAllSectorSelected.Set(IsAllSelected(_params.AllSectorTroops, _selection->Troops->CountByType));
    IsAllBunkerSelected.Set(IsAllSelected(_params.AllBunkerTroops, _bunkerSelection->CountByType));
}

void TroopsSelectionContext::OnSelectClick() {
    if (SelectionStateId == SelectionState::Locked) return;
    const auto user = AppModel::ReadUser();
    if (SelectionStateId == SelectionState::Selected) return UnselectAll(user);
    if (Total(GetSuitable(Pool())) == 0) return ShowMessage("forms-troopsSending-nobodySuits");
    // `SelectOptimal` only adds troops. So first clear the selection if it exceeds a limit, or if unsuitable troops
    // take the place of suitable ones.
    if (IsOverLimit() || (HasUnsuitable() && IsFull())) UnselectAll(user);
    SelectOptimal(user);
}

/// Selects all troops in the base. If all are selected, unselects them.
void TroopsSelectionContext::ClickSelectSectorTroops() {
    const auto selection = IsAllSectorSelected ? NoneOf(_params.AllSectorTroops) : _params.AllSectorTroops;
    Apply(AppModel::ReadUser(), selection, Counts::New());
}

/// Selects all troops in the bunker. If all are selected, unselects them.
void TroopsSelectionContext::ClickSelectBunkerTroops() {
    const auto selection = IsAllBunkerSelected ? NoneOf(_params.AllBunkerTroops) : _params.AllBunkerTroops;
    IsBunkerIncluded.Set(true);
    Apply(AppModel::ReadUser(), Counts::New(), selection);
}

/// Allows the player to select troops in the bunker for this march, or clears their selection and excludes them.
void TroopsSelectionContext::ClickIncludeBunkerTroops() {
    IsBunkerIncluded.Set(!IsBunkerIncluded);
    const auto user = AppModel::ReadUser();
    if (IsBunkerIncluded) return Refresh(user);
    const auto unchanged = Counts::New();  // the troops in the base stay selected
    Apply(user, unchanged, NoneOf(_params.AllBunkerTroops));
}

}
