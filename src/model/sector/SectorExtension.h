#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
enum class SceneLayer : int32_t;

class SectorExtension : public Object {
    VANTREL_OBJECT(SectorExtension)
    int32_t SideLength = 0;
    Ref<const Resources> Price;
    int32_t RequiredFriends = 0;  // pays with friends in place of resources
    SceneLayer Layer{};

    SectorExtension() = default;
    SectorExtension(int32_t sideLength, Ref<const Resources> price, int32_t requiredFriends);
    /// The layer doesn't count.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

class SectorSlotExtension : public Object {
    VANTREL_OBJECT(SectorSlotExtension)
    List<int32_t> SlotIds;
    bool IsForFriends = false;

    SectorSlotExtension() = default;
    explicit SectorSlotExtension(List<int32_t> slotIds, bool isForFriends = false);
    /// As many ids, and each of them here too.
    bool SlotsAreSame(const List<int32_t>& slotIds) const;
    /// By its slots.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
