#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Identifies a unit. `UnitId` alone isn't enough, because the units of each player are numbered separately.
struct UnitNoteId {
    static constexpr bool IsPlainMemory = true;

    int64_t UnitId = 0;
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;

    int32_t GetHashCode() const noexcept;
    friend constexpr bool operator==(const UnitNoteId& a, const UnitNoteId& b) noexcept = default;
};

/// Identifies any object on the map: a base, a location, a monster, a player's outpost or a unit.
class MapId {
public:
    static constexpr bool IsPlainMemory = true;

    MapId() noexcept = default;
    explicit MapId(int64_t entityId) noexcept : _entityId(entityId) {}
    /// Identifies an outpost. A player has several slots for outposts on the map, and `slotId` is one of them.
    MapId(int64_t userId, int32_t slotId) noexcept : _entityId(userId), _slotId(slotId) {}
    explicit MapId(const vantrel::UnitNoteId& unitNoteId) noexcept : _unitNoteId(unitNoteId) {}

    /// Returns the id of the object, or the id of the owner if the object is an outpost. Throws if the object is a
    /// unit, because units are identified by a `UnitNoteId` instead.
    int64_t EntityId() const;
    /// Returns the id of a unit, or null if the object isn't a unit.
    const std::optional<vantrel::UnitNoteId>& UnitNoteId() const noexcept { return _unitNoteId; }

    int32_t GetHashCode() const noexcept;
    /// Returns EntityId() as a text. Returns an empty text for a unit, because units have no EntityId().
    String ToString() const;
    friend bool operator==(const MapId& a, const MapId& b) noexcept = default;

private:
    std::optional<int64_t> _entityId;
    std::optional<int32_t> _slotId;
    std::optional<vantrel::UnitNoteId> _unitNoteId;
};

/// An object that the map can show.
class IMapObject : public Interface {
public:
    virtual MapId GetMapId() const = 0;
};

/// A cache that finds the current data of a map object by its id.
template <class TNote>
class IMapObjectRepository : public Interface {
public:
    virtual bool TryGet(const MapId& id, Ref<const TNote>& note) const = 0;
};

}
