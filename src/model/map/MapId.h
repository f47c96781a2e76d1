#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Names a unit: only the three together do.
struct UnitNoteId {
    static constexpr bool IsPlainMemory = true;

    int64_t UnitId = 0;
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;

    int32_t GetHashCode() const noexcept;
    friend constexpr bool operator==(const UnitNoteId& a, const UnitNoteId& b) noexcept = default;
};

/// Names anything on the map, whatever it is: a base, a place, a monster, an external slot or a unit.
class MapId {
public:
    static constexpr bool IsPlainMemory = true;

    MapId() noexcept = default;
    explicit MapId(int64_t entityId) noexcept : _entityId(entityId) {}
    /// An external slot of a player.
    MapId(int64_t userId, int32_t slotId) noexcept : _entityId(userId), _slotId(slotId) {}
    explicit MapId(const vantrel::UnitNoteId& unitNoteId) noexcept : _unitNoteId(unitNoteId) {}

    /// Throws for a unit.
    int64_t EntityId() const;
    /// Only of a unit.
    const std::optional<vantrel::UnitNoteId>& UnitNoteId() const noexcept { return _unitNoteId; }

    int32_t GetHashCode() const noexcept;
    /// The entity's id; "" for a unit.
    String ToString() const;
    friend bool operator==(const MapId& a, const MapId& b) noexcept = default;

private:
    std::optional<int64_t> _entityId;
    std::optional<int32_t> _slotId;
    std::optional<vantrel::UnitNoteId> _unitNoteId;
};

/// Something that the map shows.
class IMapObject : public Interface {
public:
    virtual MapId GetMapId() const = 0;
};

/// Where the present copy of such an object is found.
template <class TNote>
class IMapObjectRepository : public Interface {
public:
    /// False when there is none.
    virtual bool TryGet(const MapId& id, Ref<const TNote>& note) const = 0;
};

}
