#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
enum class SceneLayer : int32_t;

/// A larger size of the base that the player can buy.
class SectorExtension : public Object {
    VANTREL_OBJECT(SectorExtension)
    int32_t SideLength = 0;
    Ref<const Resources> Price;
    int32_t RequiredFriends = 0;  // number of friends that the player needs instead of resources
    SceneLayer Layer{};

    SectorExtension() = default;
    SectorExtension(int32_t sideLength, Ref<const Resources> price, int32_t requiredFriends);
    /// Compares all members except for `Layer`, which the client never uses.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// A pack of slots for buildings that the player can buy.
class SectorSlotExtension : public Object {
    VANTREL_OBJECT(SectorSlotExtension)
    List<int32_t> SlotIds;
    bool IsForFriends = false;  // true if the pack costs nothing, but requires a number of friends

    SectorSlotExtension() = default;
    explicit SectorSlotExtension(List<int32_t> slotIds, bool isForFriends = false);
    /// Returns true if this pack contains exactly the slots in `slotIds`. The order doesn't matter.
    bool SlotsAreSame(const List<int32_t>& slotIds) const;
    /// Returns true if both packs contain the same slots. Ignores `IsForFriends`, because the slots are enough to
    /// identify a pack.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
