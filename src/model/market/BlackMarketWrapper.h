#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BlackMarketItem;
class UserBmiData;
class VipUndoState;

/// What became of an item that the player received, to take it back.
class ApplyItemUndoState : public Object {
public:
    Ref<UserBmiData> AddedItemState;          // it was stored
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
};

class BlackMarketWrapper : public BlackMarketWrapperReadOnly {
public:
    using BlackMarketWrapperReadOnly::BlackMarketWrapperReadOnly;

    /// The player receives an item. Some work at once.
    Ref<ApplyItemUndoState> ApplyItem(const Ref<const BlackMarketItem>& item);
    void UndoApplyItem(const ApplyItemUndoState& state);

private:
    void Store(const UserBmiData& item);
    void RemoveActiveItem(const UserBmiData& item);
    void Activate(ApplyItemUndoState& state);
};

}
