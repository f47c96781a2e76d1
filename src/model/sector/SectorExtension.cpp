/*
 * Registers larger sizes of the base and packs of slots, and defines when two of them count as
 * equal. Each hash uses only values that Equals() compares, so that equal objects get the same
 * hash.
 */
#include "model/sector/SectorExtension.h"

#include "base/Equality.h"
#include "base/Register.h"
#include "model/economy/FutureCityIds.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(SectorExtension, Object,
    FIELD(SideLength, "x"),
    FIELD(Price, "p"),
    FIELD(RequiredFriends, "f"),
    FIELD(Layer, "z"))

VANTREL_TYPE(SectorSlotExtension, Object,
    FIELD(SlotIds, "s"),
    FIELD(IsForFriends, "f"))

SectorExtension::SectorExtension(int32_t sideLength, Ref<const Resources> price, int32_t requiredFriends)
    : SideLength(sideLength), Price(std::move(price)), RequiredFriends(requiredFriends) {}

bool SectorExtension::Equals(const Object& other) const {
    // The types must match exactly, which makes the cast below valid.
    if (&other.GetType() != &ThisType) return false;
    const auto& extension = static_cast<const SectorExtension&>(other);
    return SideLength == extension.SideLength && AreEqual(Price, extension.Price) &&
           RequiredFriends == extension.RequiredFriends;
}

// Sizes that differ only in `Price` share a hash, and Equals() tells them apart. A side length of
// 20 and 3 friends give 7940 ^ 3 = 7943.
int32_t SectorExtension::GetHashCode() const { return SideLength * 397 ^ RequiredFriends; }

SectorSlotExtension::SectorSlotExtension(List<int32_t> slotIds, bool isForFriends)
    : SlotIds(std::move(slotIds)), IsForFriends(isForFriends) {}

bool SectorSlotExtension::SlotsAreSame(const List<int32_t>& slotIds) const {
    // Equal counts and a check in one direction are enough as long as neither list contains a slot
    // twice.
    return slotIds.Count() == SlotIds.Count() && slotIds.All([this](int32_t id) { return SlotIds.Contains(id); });
}

bool SectorSlotExtension::Equals(const Object& other) const {
    return this == &other ||
           (&other.GetType() == &ThisType && SlotsAreSame(static_cast<const SectorSlotExtension&>(other).SlotIds));
}

/// The hash doesn't depend on the order of the slots, because Equals() ignores it too.
int32_t SectorSlotExtension::GetHashCode() const {
    // Different packs can collide: {4, 9} and {6, 7} both give 13, and Equals() separates them.
    return SlotIds.Sum([](int32_t id) { return id; });
}

}
