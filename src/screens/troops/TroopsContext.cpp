#include "screens/troops/TroopsContext.h"

#include <cmath>
#include <tuple>

#include "base/Register.h"
#include "base/ScopedFlag.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TroopsTypeId.h"
#include "screens/forms/BuildingStates.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/training/TroopsTexts.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TroopItemContext, Context, nullptr,
    FIELD(UnitId), FIELD(Name), FIELD(GroupTitleText), FIELD(CountAndLooses), FIELD(LostPart), FIELD(IsSelectable),
    FIELD(RankInfoContext), FIELD(Slider), FIELD(Power), FIELD(AdditionalPower), FIELD(Speed), FIELD(SupportCapacity),
    FIELD(SupportBonus), FIELD(SingleTroopAntigen), FIELD(RequiredLevel), METHOD(OnOpenUnitInfo))
VANTREL_TYPE(TroopsContext, Context, nullptr, FIELD(TroopsList), FIELD(EmptyText), FIELD(IsEmpty))

TroopItemContext::TroopItemContext() { Slider->OnSelectedValueChanged.Subscribe(_onSelected); }

int32_t TroopItemContext::KeyOf(const Params& params) { return params.Type->Id; }

/// Fills one row of a troops list: name, rank, count, losses and power of one troop type.
void TroopItemContext::Set(const UserReadGuard& user, const Params& params) {
    _params = params;
    const auto& type = *params.Type;
    const auto& info = *type.TroopsInfo;
    UnitId.Set(type.Id);
    // The technology level in the name is that of the player, so it isn't shown for troops of others.
    Name.Set(params.OwnerType == TroopsOwnerType::Own ? TroopsHelper::GetTroopNameString(user, type)
                                                      : LocalizedText::TextOf(type.Name));
    RankInfoContext->Set(params.Type, params.Rank, params.OwnerType);
    GroupTitleText.SetLocalizedValue(params.ShowGroup ? TroopsLocalizationHelper::GetTroopsGroupIdTitle(info.GroupId)
                                                      : String(""));
    CountAndLooses.Set(TroopsItemHelper::GetCountString(params.Count));
    const auto& [lost, total] = params.Count;
    LostPart.Set(lost && total.value_or(0) > 0 ? static_cast<float>(*lost) / static_cast<float>(*total) : 0.0f);
    IsSelectable.Set(params.UsageType == TroopsUsageType::Selectable);
    SupportCapacity.Set("");
    SupportBonus.Set("");
    if (IsSelectable) {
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
    const auto user = AppModel::ReadUserOrUseCurrent();
    ShowPower(user);
    _params.OnChangeCount.SafeInvoke(user, UnitId, count, _params.IsBunker);
}

/// Returns which power of the troops counts for this order. For scouts, it is always reconnaissance.
static TroopsKindId UseOf(TroopsOrderId order, TroopsKindId kind) {
    if (kind == TroopsKindId::Recon) return kind;
    switch (order) {
        case TroopsOrderId::Attack:
        case TroopsOrderId::Robbery:
        case TroopsOrderId::Occupation: return TroopsKindId::Attacking;
        case TroopsOrderId::Reinforcement: return TroopsKindId::Defensive;
        default: return kind;
    }
}

/// Shows the power and the speed of the selected troops, or of all if the player can't select any.
void TroopItemContext::ShowPower(const UserReadGuard& user) {
    const auto& type = *_params.Type;
    const int64_t count = IsSelectable ? SelectedQuantity() : _params.Count.TotalCount.value_or(0);
    auto power = _params.OwnerType == TroopsOwnerType::Own && !_params.IsHiding
                     ? TroopsPowerInfo::GetTroopPowerInfo(user, type, count, _params.Power)
                     : TroopsPowerInfo::GetPureTroopPowerInfo(type, count - _params.Own.Count);
    power += _params.Own;
    const auto text = [](double value) {
        return value == 0 ? String("") : FormatHelper::Amount(std::nearbyint(value));
    };
    const auto use = UseOf(_params.OrderId, type.TroopsInfo->KindId);
    const bool isFutureTroop = type.TroopsInfo->IsFutureTroop();
    Power.Set(text(isFutureTroop || use == TroopsKindId::Attacking ? power.Attack
                   : use == TroopsKindId::Defensive                ? power.Defence
                                                                   : power.Recon));
    AdditionalPower.Set(isFutureTroop ? text(power.Defence) : String(""));
    if (IsSelectable && count > 0 && !_params.IsHiding)
        Speed.Set(TroopsTexts::GetShortSpeed(user, type, _params.OwnerType));
    else
        Speed.Set("");
}

/// Shows how many troops a strategic unit supports, and the bonus that they get from it.
void TroopItemContext::SetSupport(const Dictionary<int32_t, int64_t>& supported) {
    const auto& type = *_params.Type;
    if (!type.TroopsInfo->IsStrategy()) return;
    const int64_t capacity = TroopsWrapperReadOnly::GetStrategyMaxCapacity(type, SelectedQuantity());
    const int64_t count = supported ? supported.Sum([](const auto& pair) { return pair.Value; }) : 0;
    SupportCapacity.SetFormat("{0}/{1}", count, capacity);
    const double bonus = supported ? TroopsWrapperReadOnly::GetStrategyCurrentBonus(type, supported) : 0;
    SupportBonus.Set(std::min(bonus, TroopsWrapperReadOnly::GetStrategyMaxBonus(type, SelectedQuantity())));
}

/// Opens the description of this troop type.
void TroopItemContext::OnOpenUnitInfo() {
    const auto& type = _params.Type;
    if (TroopsTypeId{type->Id} == TroopsTypeId::RobotExtractorRig) {
        // The extractor rig is a building, although it appears among the troops.
        if (_params.OwnerType != TroopsOwnerType::Own) return;
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto rig = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdExtractorRig, 0);
        if (rig) AppViewModel::Forms()->Open(FormType::BuildingInfoForm, New<BuildingInfoState>(UserRef(user, rig)));
        return;
    }
    const auto state = New<UnitInfoState>(type, UnitSource::NonBuyingSource, _params.OwnerType);
    state->AttackParams = _params.Power.AttackParams;
    state->DefenceParams = _params.Power.DefParams;
    state->ReconParams = _params.Power.ReconParams;
    AppViewModel::Forms()->Open(FormType::UnitInfoForm, state);
}

/// Returns the position of a group in lists, or -1 if lists don't show it.
static int32_t RankOf(const TroopsTypeInfo& info) {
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
        default: return -1;
    }
}

void TroopsContext::Set(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts, const Params& params) {
    Fill(user, TroopsFilterHelper::ConvertTroopsList(counts, nullptr, false), params);
}

void TroopsContext::Set(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& total,
                        const Dictionary<int32_t, int64_t>& looses, const Params& params) {
    Fill(user, TroopsFilterHelper::ConvertTroopsList(total, looses, true), params);
}

/// Fills the list with one row for each troop type of the chosen kinds, grouped and sorted by type.
void TroopsContext::Fill(const UserReadGuard& user, const TroopsFilterHelper::TypeCounts& troops,
                         const Params& params) {
    const auto& kinds = params.KindIdTypes;
    const bool isAll = !kinds || kinds.Contains(TroopsKindId::All);
    const bool isHiding =
        params.FilterCategory == TroopsFilterCategories::ThisUserInBunker || params.OrderId == TroopsOrderId::Bunker;
    const Ref<IRankInfoProvider> own = New<UnitRankInfoProvider>(false);
    auto items = List<TroopItemContext::Params>::New();
    if (troops)
        for (const auto& [type, count] : troops) {
            if (!type->TroopsInfo || RankOf(*type->TroopsInfo) < 0) continue;
            const auto& info = *type->TroopsInfo;
            if (!isAll && !kinds.Contains(info.KindId) &&
                !(info.IsFutureTroop() && !kinds.Contains(TroopsKindId::Recon)))
                continue;
            const auto rank = params.Ranks
                                  ? params.Ranks.GetValueOrDefault(StaticData::Current()->GetTroopsTierId(type->Id))
                                  : nullptr;
            items.Add({.Type = type, .Count = count, .UsageType = params.UsageType, .OwnerType = params.OwnerType,
                       .IsBunker = params.TroopsLocationType == TroopsLocationType::Bunker, .IsHiding = isHiding,
                       .OrderId = params.OrderId, .Power = params.Power,
                       .Own = params.Own ? params.Own.GetValueOrDefault(type->Id) : TroopsPowerInfo(),
                       .Rank = rank ? rank : own,
                       .OnChangeCount = params.OnChangeCountAction});
        }
    items = items.OrderBy([](const TroopItemContext::Params& item) {
        const auto& info = *item.Type->TroopsInfo;
        const int32_t byId = info.GroupId == TroopsGroupId::Missile ? -item.Type->Id : 0;  // the heaviest first
        return std::tuple(RankOf(info), info.KindId, !info.IsStrategy(), info.GroupId, byId);
    });
    int32_t previousRank = -1;
    for (auto& item : items) {
        const int32_t rank = RankOf(*item.Type->TroopsInfo);
        item.ShowGroup = rank != previousRank;  // the title stands above the first row of each group
        previousRank = rank;
    }
    TroopsList->Set(user, items);
    IsEmpty.Set(items.Count() == 0);
    EmptyText.SetLocalizedValue(
        params.TroopsLocationType == TroopsLocationType::Bunker
            ? TroopsInfoHelper::GetBunkerTroopslistEmptyText(kinds)
            : TroopsInfoHelper::GetTroopslistEmptyText(params.UsageType == TroopsUsageType::Selectable,
                                                       params.FilterCategory, kinds));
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

/// Distributes the troops that need support among the strategic units. Returns the troops that are left without
/// support.
Dictionary<int32_t, int64_t> TroopsContext::ShareSupport(const Dictionary<int32_t, int64_t>& chosen,
                                                         Dictionary<int32_t, int64_t> free) {
    for (const auto& item : Items()) {
        const auto type = StaticData::GetObjectType(item->TypeId());
        const auto count = chosen.GetValueOrDefault(type->Id);
        const auto supported = count > 0 && type->TroopsInfo->IsStrategy()
                                   ? TroopsWrapperReadOnly::GetStrategyExistingSupportGroup(*type, free, count)
                                   : nullptr;
        if (supported) free = TroopsSendingHelper::SubstractDictionaries(free, supported);
        item->SetSupport(supported);
    }
    return free;
}
}
