#include "screens/troops/TroopsContext.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "base/ScopedFlag.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/TroopsCounts.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "screens/troops/training/TroopsTexts.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(TroopItemContext, Context,
    FIELD(UnitId), FIELD(Name), FIELD(TypeName), FIELD(GroupTitleText), FIELD(Count), FIELD(Losses),
    FIELD(IsSelectable), FIELD(RankInfoContext), FIELD(Slider), FIELD(Power), FIELD(AdditionalPower), FIELD(Speed),
    FIELD(SupportCapacity), FIELD(SupportBonus), FIELD(SingleTroopAntigen), FIELD(RequiredLevel),
    METHOD(OnOpenUnitInfo))
VANTREL_TYPE(TroopsContext, Context, FIELD(TroopsList), FIELD(EmptyText), FIELD(IsEmpty))

TroopItemContext::TroopItemContext() { Slider->OnSelectedValueChanged.Subscribe(_onSelected); }

int32_t TroopItemContext::KeyOf(const Params& params) { return params.Type->Id; }

/// Returns a short text, because reports show the troops of both sides next to each other.
static String GetShortText(int64_t count) { return FormatHelper::FormatNumber(static_cast<double>(count), 10'000); }

/// Returns the number of troops without those that were lost.
static String GetCountText(const TroopsCount& count) {
    const auto& [lost, total] = count;
    if (!lost) return total ? Format(AppModel::GetCurrentCulture(), "{0:N0}", *total) : String("???");
    return total ? GetShortText(std::max<int64_t>(*total - *lost, 0)) : String("");
}

/// Fills one row of a troops list: name, rank, count, losses and power of one troop type.
void TroopItemContext::Set(const UserReadGuard& user, const Params& params) {
    _params = params;
    const auto& type = *params.Type;
    const auto& info = *type.TroopsInfo;
    UnitId.Set(type.Id);
    TypeName.Set(LocalizedText::TextOf(type.Name));
    // `GetTroopNameString` adds the player's technology level, which doesn't apply to troops of other players.
    Name.Set(params.OwnerType == TroopsOwnerType::Own ? TroopsHelper::GetTroopNameString(user, type)
                                                      : TypeName.Value());
    RankInfoContext->Set(params.Type, params.Rank, params.OwnerType);
    GroupTitleText.SetLocalizedValue(params.ShowGroup ? TroopsLocalizationHelper::GetTroopsGroupIdTitle(info.GroupId)
                                                      : String(""));
    Count.Set(GetCountText(params.Count));
    const auto lost = params.Count.LostCount.value_or(0);
    Losses.Set(lost > 0 ? GetShortText(lost) : String(""));
    IsSelectable.Set(params.UsageType == TroopsUsageType::Selectable);
    SupportCapacity.Set("");
    SupportBonus.Set("");
    if (IsSelectable) {
        // The player hasn't selected anything yet, so `OnSelected` must ignore the new position of the slider.
        const ScopedFlag selecting(_isSelecting);
        Restrict(params.Count.TotalCount.value_or(0));
    }
    ShowPower(user);
}

void TroopItemContext::Restrict(int64_t maxQuantity) {
    Slider->Set(static_cast<int32_t>(std::clamp<int64_t>(maxQuantity, 0, std::numeric_limits<int32_t>::max())));
}

void TroopItemContext::Select(const UserReadGuard& user, int64_t count) {
    {
        const ScopedFlag selecting(_isSelecting);
        Slider->SetValue(static_cast<int32_t>(std::min<int64_t>(count, Slider->MaxValue())));
    }
    ShowPower(user);
}

void TroopItemContext::OnSelected(int32_t count) {
    if (_isSelecting || !AppModel::IsActive()) return;
    const auto user = AppModel::ReadUser();
    ShowPower(user);
    _params.OnChangeCount.SafeInvoke(user, UnitId, count, _params.IsBunker);
}

/// Returns the kind of power that troops use for this order: attack, defence or reconnaissance. Scouts always use
/// reconnaissance. For orders without a battle, returns `kind`, which is the main power of the troops.
static TroopsKindId GetRelevantPower(TroopsOrderId order, TroopsKindId kind) {
    if (kind == TroopsKindId::Recon) return kind;
    switch (order) {
    case TroopsOrderId::Attack:
    case TroopsOrderId::Robbery:
    case TroopsOrderId::Occupation: return TroopsKindId::Attacking;
    case TroopsOrderId::Reinforcement: return TroopsKindId::Defensive;
    default: return kind;
    }
}

/// Shows the power of the selected troops, or of all troops if the player can't select any here. Usually this is a
/// single value, for example the attack. Troops of the future city (future troops) can both attack and defend, so shows
/// two values for them.
void TroopItemContext::ShowPower(const UserReadGuard& user) {
    const auto& type = *_params.Type;
    const int64_t count = IsSelectable ? SelectedQuantity() : _params.Count.TotalCount.value_or(0);
    // Include bonuses only for the player's own troops, because the client doesn't know the bonuses of other players.
    // Also leave them out for troops that hide in the bunker: its capacity limits their power without bonuses.
    const bool hasBonuses = _params.OwnerType == TroopsOwnerType::Own && !_params.IsHiding;
    // The row can contain troops of several players. Then `Own` already contains the power of the player's own troops,
    // so calculate only the power of the others here.
    auto power = hasBonuses ? TroopsPowerInfo::GetTroopPowerInfo(user, type, count, _params.Power)
                            : TroopsPowerInfo::GetPureTroopPowerInfo(type, count - _params.Own.Count);
    power += _params.Own;
    // While the player selects troops, 0 is shown too, so that the row keeps its height.
    const auto format = [this](double value) {
        return value == 0 && !IsSelectable ? String("") : FormatHelper::Amount(std::nearbyint(value));
    };
    const auto relevantPower = GetRelevantPower(_params.OrderId, type.TroopsInfo->KindId);
    const bool isFutureTroop = type.TroopsInfo->IsFutureTroop();
    double shownPower = power.Recon;
    if (relevantPower == TroopsKindId::Defensive) shownPower = power.Defence;
    if (relevantPower == TroopsKindId::Attacking || isFutureTroop) shownPower = power.Attack;
    Power.Set(format(shownPower));
    AdditionalPower.Set(isFutureTroop ? format(power.Defence) : String(""));
    if (IsSelectable && count > 0 && !_params.IsHiding)
        Speed.Set(TroopsTexts::GetShortSpeed(user, type, _params.OwnerType));
    else
        Speed.Set("");
}

/// Also shows the highest possible number and the bonus.
void TroopItemContext::SetSupport(const Dictionary<int32_t, int64_t>& supported) {
    const auto& type = *_params.Type;
    if (!type.TroopsInfo->IsStrategy()) return;
    const int64_t capacity = TroopsWrapper::GetStrategyMaxCapacity(type, SelectedQuantity());
    const int64_t count = supported ? supported.Sum([](const auto& pair) { return pair.Value; }) : 0;
    SupportCapacity.SetFormat("{0}/{1}", count, capacity);
    const double bonus = supported ? TroopsWrapper::GetStrategyCurrentBonus(type, supported) : 0;
    SupportBonus.Set(std::min(bonus, TroopsWrapper::GetStrategyMaxBonus(type, SelectedQuantity())));
}

/// Opens the description of this troop type. The extractor rig also appears among the troops, but it is a building, so
/// its own screen opens.
void TroopItemContext::OnOpenUnitInfo() {
    const auto& type = _params.Type;
    if (TroopsTypeId{type->Id} == TroopsTypeId::RobotExtractorRig) {
        if (_params.OwnerType != TroopsOwnerType::Own) return;
        const auto user = AppModel::ReadUser();
        const auto rig = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdExtractorRig);
        if (rig) AppViewModel::Forms()->Open(New<BuildingInfoState>(UserRef(user, rig)));
        return;
    }
    const auto state = New<UnitInfoState>(type, UnitSource::NonBuyingSource, _params.OwnerType);
    state->AttackParams = _params.Power.AttackParams;
    state->DefenceParams = _params.Power.DefParams;
    state->ReconParams = _params.Power.ReconParams;
    AppViewModel::Forms()->Open(state);
}

static constexpr int32_t NotShown = -1;

/// Lists of troops are divided into groups, for example infantry and missiles. Returns the position of the group to
/// which these troops belong, or `NotShown` if lists leave them out.
static int32_t GetGroupPosition(const TroopsTypeInfo& info) {
    if (info.IsFutureTroop()) return 2;
    switch (info.GroupId) {
    case TroopsGroupId::Traps: return 0;
    case TroopsGroupId::Robots:
    case TroopsGroupId::FutureRobots: return 1;
    case TroopsGroupId::Missile: return 3;
    case TroopsGroupId::Aerospace:
    case TroopsGroupId::Aerospace2: return 4;
    case TroopsGroupId::Artillery:
    case TroopsGroupId::Artillery2: return 5;
    case TroopsGroupId::Armoured:
    case TroopsGroupId::Armoured2: return 6;
    case TroopsGroupId::Infantry:
    case TroopsGroupId::Infantry2: return 7;
    default: return NotShown;
    }
}

/// Returns true if a list of these kinds shows this type of troops. Troops of the future city can both attack and
/// defend, so only a list for reconnaissance leaves them out.
static bool IsOfKind(const TroopsTypeInfo& info, const List<TroopsKindId>& kinds) {
    if (!kinds || kinds.Contains(TroopsKindId::All) || kinds.Contains(info.KindId)) return true;
    return info.IsFutureTroop() && !kinds.Contains(TroopsKindId::Recon);
}

void TroopsContext::Set(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts, const Params& params) {
    Fill(user, TroopsFilterHelper::ConvertTroopsList(counts, /*losses=*/nullptr, /*usedInBattleReport=*/false), params);
}

void TroopsContext::Set(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& total,
                        const Dictionary<int32_t, int64_t>& losses, const Params& params) {
    Fill(user, TroopsFilterHelper::ConvertTroopsList(total, losses, /*usedInBattleReport=*/true), params);
}

/// Returns the value by which the rows are sorted. Rows are sorted by group and then by kind. Within a kind, strategic
/// troops come first. Missiles are sorted from heavy to light. The heaviest missiles have the highest ids.
static auto GetSortKey(const TroopItemContext::Params& row) {
    const auto& info = *row.Type->TroopsInfo;
    const int32_t missileOrder = info.GroupId == TroopsGroupId::Missile ? -row.Type->Id : 0;
    return std::tuple(GetGroupPosition(info), info.KindId, !info.IsStrategy(), info.GroupId, missileOrder);
}

/// Fills the list with one row for each troop type of the selected kinds. The first row of each group has a title.
void TroopsContext::Fill(const UserReadGuard& user, const TroopsFilterHelper::TypeCounts& troops,
                         const Params& params) {
    const bool isBunkerList = params.TroopsLocationType == TroopsLocationType::Bunker;
    const bool isHiding =
        params.FilterCategory == TroopsFilterCategories::ThisUserInBunker || params.OrderId == TroopsOrderId::Bunker;
    const Ref<IRankInfoProvider> currentRank = New<UnitRankInfoProvider>(/*showBattleExp=*/false);
    auto rows = List<TroopItemContext::Params>::New();
    if (troops)
        for (const auto& [type, count] : troops) {
            if (!type->TroopsInfo || GetGroupPosition(*type->TroopsInfo) == NotShown) continue;
            if (!IsOfKind(*type->TroopsInfo, params.KindIdTypes)) continue;
            const auto rank = params.Ranks
                                  ? params.Ranks.GetValueOrDefault(StaticData::Current()->GetTroopsTierId(type->Id))
                                  : nullptr;
            rows.Add({.Type = type,
                      .Count = count,
                      .UsageType = params.UsageType,
                      .OwnerType = params.OwnerType,
                      .IsBunker = isBunkerList,
                      .IsHiding = isHiding,
                      .OrderId = params.OrderId,
                      .Power = params.Power,
                      .Own = params.Own ? params.Own.GetValueOrDefault(type->Id) : TroopsPowerInfo(),
                      .Rank = rank ? rank : currentRank,
                      .OnChangeCount = params.OnChangeCountAction});
        }
    rows = rows.OrderBy(&GetSortKey);
    // The heading above a list of missiles already says what they are, so the rows need no titles for groups.
    const bool hasGroups = params.FilterCategory != TroopsFilterCategories::ThisUserMissilesInSector;
    int32_t previousGroup = NotShown;
    for (auto& row : rows) {
        const int32_t group = GetGroupPosition(*row.Type->TroopsInfo);
        row.ShowGroup = hasGroups && group != previousGroup;
        previousGroup = group;
    }
    TroopsList->Set(user, rows);
    IsEmpty.Set(rows.Count() == 0);
    const bool isSelectable = params.UsageType == TroopsUsageType::Selectable;
    EmptyText.SetLocalizedValue(
        isBunkerList
            ? TroopsInfoHelper::GetBunkerTroopsListEmptyText(params.KindIdTypes)
            : TroopsInfoHelper::GetTroopsListEmptyText(isSelectable, params.FilterCategory, params.KindIdTypes));
}

List<Ref<TroopItemContext>> TroopsContext::Items() const {
    return TroopsList->GetContexts().Select([](const Ref<Context>& item) { return item.Cast<TroopItemContext>(); });
}

Dictionary<int32_t, int64_t> TroopsContext::GetAllSelectedTroops() const {
    auto selected = Dictionary<int32_t, int64_t>::New();
    for (const auto& item : Items())
        if (item->SelectedQuantity() > 0) selected.Set(item->TypeId(), item->SelectedQuantity());
    return selected;
}

void TroopsContext::SelectCustomTroops(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts) {
    for (const auto& item : Items())
        if (const auto* count = counts.Find(item->TypeId())) item->Select(user, *count);
}

Dictionary<int32_t, int64_t> TroopsContext::ShareSupport(const Dictionary<int32_t, int64_t>& chosen,
                                                         Dictionary<int32_t, int64_t> unsupported) {
    for (const auto& row : Items()) {
        const auto type = StaticData::GetObjectType(row->TypeId());
        const auto count = chosen.GetValueOrDefault(type->Id);
        const bool givesSupport = count > 0 && type->TroopsInfo->IsStrategy();
        const auto supported =
            givesSupport ? TroopsWrapper::GetStrategyExistingSupportGroup(*type, unsupported, count) : nullptr;
        if (supported) unsupported = Difference(unsupported, supported);
        row->SetSupport(supported);
    }
    return unsupported;
}
}
