#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BlackMarketItem;
class UserBmiData;
class UserEditGuard;
class VipUndoState;
enum class BlackMarketItemId : int32_t;

/// What became of an item that the player received, to take it back.
class ApplyItemUndoState : public Object {
public:
    Ref<UserBmiData> AddedItemState;           // it was stored
    Ref<const BlackMarketItem> ActivatedItem;  // it worked at once
    Ref<VipUndoState> VipState;
};

class BlackMarketWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ItemsChanged{"BlackMarketWrapper.ItemsChanged"};
    const UserEvent<> ResourcePacksLimitChanged{"BlackMarketWrapper.ResourcePacksLimitChanged"};

    /// How many of what packs hold there are, by `BlackMarketPackType`.
    int32_t GetPackItemsCount(int32_t packType) const;
    bool HasPackItems(int32_t packType, int32_t count) const { return GetPackItemsCount(packType) >= count; }
    /// Counts by type. Absent ones are always there.
    bool HasPackItems(const Dictionary<int32_t, int32_t>& packsItems) const;

    /// Copies of an item that can be used now.
    int32_t GetItemsCount(int32_t typeId) const;
    bool HasItems(int32_t typeId) const { return GetItemsCount(typeId) > 0; }
    /// Of today.
    int32_t TroopsPurchasesCount() const;
};

class BlackMarketWrapper : public BlackMarketWrapperReadOnly {
public:
    using BlackMarketWrapperReadOnly::BlackMarketWrapperReadOnly;

    /// The player receives an item. Some work at once.
    Ref<ApplyItemUndoState> ApplyItem(const Ref<const BlackMarketItem>& item);
    void UndoApplyItem(const ApplyItemUndoState& state);

    /// Uses up copies of an item, those that expire first; throws when there are too few. Gives how to take it back.
    Action<UserEditGuard&> UseItem(int32_t typeId, int32_t count = 1);
    Action<UserEditGuard&> UseItem(BlackMarketItemId typeId) { return UseItem(static_cast<int32_t>(typeId)); }
    /// The same, and gives the copies for the undo.
    List<Ref<UserBmiData>> RemoveActiveItem(int32_t typeId, int32_t count);
    void UndoRemoveItem(const List<Ref<UserBmiData>>& items);
    /// This very one, as the server told. Does nothing when it has expired.
    void RemoveActiveItem(const UserBmiData& item);

    /// False, and nothing is taken, when there are too few.
    bool TryRemovePackItems(const Dictionary<int32_t, int32_t>& packsItems);
    void AddPackItems(const Dictionary<int32_t, int32_t>& packsItems) { ChangePackItems(packsItems, 1); }
    void SetTroopsPurchasesCount(int32_t count);

private:
    void ChangePackItems(const Dictionary<int32_t, int32_t>& packsItems, int32_t sign);
    void Store(const UserBmiData& item);
    void Activate(ApplyItemUndoState& state);
};

}
