#include "model/market/BlackMarketWrapper.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserBmiData.h"
#include "model/market/VipWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "net/user/RequestResponseManager.h"

namespace vantrel {

int32_t BlackMarketWrapperReadOnly::GetPackItemsCount(int32_t packType) const {
    const auto& data = GameData().BlackMarketData;
    return data && data->CountByBlackMarketPackType ? data->CountByBlackMarketPackType.GetValueOrDefault(packType) : 0;
}

bool BlackMarketWrapperReadOnly::HasPackItems(const Dictionary<int32_t, int32_t>& packsItems) const {
    return !packsItems || packsItems.All([this](const auto& pack) { return HasPackItems(pack.Key, pack.Value); });
}

int32_t BlackMarketWrapperReadOnly::GetItemsCount(int32_t typeId) const {
    const auto& data = GameData().BlackMarketData;
    const auto box = data && data->BoxesItems ? data->BoxesItems.GetValueOrDefault(typeId) : nullptr;
    return box ? box->GetActiveCount(GameData().NormalizationTime) : 0;
}

int32_t BlackMarketWrapperReadOnly::TroopsPurchasesCount() const {
    const auto& data = GameData().BlackMarketData;
    return data ? data->TroopsPurchasesCount : 0;
}

/// Made when there is none.
static UserBlackMarketData& DataOf(UserGameData& data) {
    if (!data.BlackMarketData) data.BlackMarketData = New<UserBlackMarketData>();
    return *data.BlackMarketData;
}

static Dictionary<int32_t, Ref<BmiBox>>& BoxesOf(UserGameData& data) {
    auto& boxes = DataOf(data).BoxesItems;
    if (!boxes) boxes = Dictionary<int32_t, Ref<BmiBox>>::New();
    return boxes;
}

Ref<ApplyItemUndoState> BlackMarketWrapper::ApplyItem(const Ref<const BlackMarketItem>& item) {
    const auto state = New<ApplyItemUndoState>();
    if (item->ActivateImmediately == true) {
        state->ActivatedItem = item;
        Activate(*state);
        return state;
    }
    std::optional<DateTime> expiry;
    if (item->LifeTime) {
        const DateTime end = GameData().NormalizationTime + *item->LifeTime;
        expiry = end - TimeSpan(end.Ticks() % TimeSpan::TicksPerSecond);
    }
    state->AddedItemState = New<UserBmiData>(item->Id, expiry);
    Store(*state->AddedItemState);
    return state;
}

void BlackMarketWrapper::UndoApplyItem(const ApplyItemUndoState& state) {
    if (state.AddedItemState) return RemoveActiveItem(*state.AddedItemState);
    const auto& item = *state.ActivatedItem;
    if (item.ResourcesData) Owner().Resources->Substract(*item.ResourcesData->Resources);
    if (state.VipState && item.VipActivatorData)
        Owner().Vip->UndoActivateOrProlongVipStateItem(*state.VipState, item);
    else if (state.VipState)
        Owner().Vip->UndoAddPoints(*state.VipState, item.VipPointsData->Points);
}

void BlackMarketWrapper::Activate(ApplyItemUndoState& state) {
    const auto& item = *state.ActivatedItem;
    if (item.ResourcesData)
        Owner().Resources->Add(*item.ResourcesData->Resources);
    else if (item.VipActivatorData)
        state.VipState = Owner().Vip->ActivateOrProlongVipStateItem(item);
    else if (item.VipPointsData)
        state.VipState = Owner().Vip->AddPoints(item.VipPointsData->Points);
    else
        AppModel::ServerRequestResponse().SetFullRefresh();  // the server knows what it did
}

Action<UserEditGuard&> BlackMarketWrapper::UseItem(int32_t typeId, int32_t count) {
    return [items = RemoveActiveItem(typeId, count)](UserEditGuard& user) {
        user.BlackMarket().UndoRemoveItem(items);
    };
}

List<Ref<UserBmiData>> BlackMarketWrapper::RemoveActiveItem(int32_t typeId, int32_t count) {
    if (GetItemsCount(typeId) < count) throw ArgumentException("Not found");
    auto removed = List<Ref<UserBmiData>>::New();
    for (int32_t i = 0; i < count; ++i) {
        const auto expiries = BoxesOf(GameData())[typeId]->GetActiveExpiryDates(GameData().NormalizationTime);
        std::optional<DateTime> first;
        if (!expiries.IsNullOrEmpty()) first = expiries.Min([](DateTime expiry) { return expiry; });
        removed.Add(New<UserBmiData>(typeId, first));
        RemoveActiveItem(*removed.Last());
    }
    return removed;
}

void BlackMarketWrapper::UndoRemoveItem(const List<Ref<UserBmiData>>& items) {
    for (const auto& item : items) Store(*item);
}

bool BlackMarketWrapper::TryRemovePackItems(const Dictionary<int32_t, int32_t>& packsItems) {
    if (!HasPackItems(packsItems)) return false;
    ChangePackItems(packsItems, -1);
    return true;
}

void BlackMarketWrapper::ChangePackItems(const Dictionary<int32_t, int32_t>& packsItems, int32_t sign) {
    if (!packsItems) return;
    auto& counts = DataOf(GameData()).CountByBlackMarketPackType;
    if (!counts) counts = Dictionary<int32_t, int32_t>::New();
    for (const auto& [packType, count] : packsItems) counts.GetOrAdd(packType) += sign * count;
}

void BlackMarketWrapper::SetTroopsPurchasesCount(int32_t count) { DataOf(GameData()).TroopsPurchasesCount = count; }

void BlackMarketWrapper::Store(const UserBmiData& item) {
    auto& box = BoxesOf(GameData()).GetOrAdd(item.TypeId);
    if (!box) box = New<BmiBox>();
    if (item.ExpiryDate) {
        if (!box->ExpiryDates) box->ExpiryDates = List<DateTime>::New();
        box->ExpiryDates.Add(*item.ExpiryDate);
    }
    ++box->Count;
    ItemsChanged.Enqueue();
}

void BlackMarketWrapper::RemoveActiveItem(const UserBmiData& item) {
    auto& boxes = BoxesOf(GameData());
    const auto box = boxes.GetValueOrDefault(item.TypeId);
    if (!box) return;
    const DateTime now = GameData().NormalizationTime;
    // One that has expired meanwhile isn't the player's any more.
    if (item.ExpiryDate ? *item.ExpiryDate > now && box->ExpiryDates && box->ExpiryDates.Remove(*item.ExpiryDate)
                        : box->GetActiveCount(now) > 0)
        --box->Count;
    if (box->Count < 1) boxes.Remove(item.TypeId);
    ItemsChanged.Enqueue();
}

}
