#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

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
};

}
