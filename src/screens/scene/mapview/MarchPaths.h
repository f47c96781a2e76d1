#pragma once

#include <map>
#include <vector>

#include "engine/math/Vector2.h"
#include "model/map/MapPos.h"

namespace vantrel {

/// Separates the lines of marches that have the same target. The area around the target is a square grid of slots. Each
/// march takes one slot, and its whole line is moved by the distance between the slot and the centre. Marches from the
/// same direction get neighbouring slots, so that their lines run side by side.
class GlobalMapUnitPathGrid {
public:
    /// `slotSize` is the size of a slot in units of the scene. `size` is the number of slots on each side of the grid.
    GlobalMapUnitPathGrid(float slotSize, int32_t size)
        : _slotSize(slotSize), _size(size), _isTaken(static_cast<size_t>(size * size)) {}

    /// Takes a slot for a march that comes from `direction`. Returns its id, or -1 if all slots are taken. `shift`
    /// receives the vector from the centre of the grid to the slot. The line of the march must be moved by this vector.
    int32_t TakeSlot(Vector2 direction, Vector2& shift);
    void ReleaseSlot(int32_t id);
    bool IsEmpty() const;

private:
    struct SlotPos {
        int32_t x, y;
        friend SlotPos operator+(SlotPos a, SlotPos b) { return {a.x + b.x, a.y + b.y}; }
        friend SlotPos operator-(SlotPos a, SlotPos b) { return {a.x - b.x, a.y - b.y}; }
    };
    bool IsInside(SlotPos slot) const { return slot.x >= 0 && slot.y >= 0 && slot.x < _size && slot.y < _size; }
    int32_t IdOf(SlotPos slot) const { return slot.y + slot.x * _size; }
    SlotPos SlotAt(Vector2 point) const;
    int32_t FindOnLine(SlotPos start, SlotPos step) const;
    int32_t FindFree(SlotPos towardsStart, SlotPos beyondTarget) const;

    float _slotSize;
    int32_t _size;
    std::vector<bool> _isTaken;
};

/// Contains one grid for each place that is the target of a march.
class GlobalMapUnitPathGrids {
public:
    struct Slot {
        MapPosStruct place;
        int32_t id = -1;
        Vector2 shift;
    };
    GlobalMapUnitPathGrids(float slotSize, int32_t size) : _slotSize(slotSize), _size(size) {}

    Slot Take(MapPosStruct from, MapPosStruct to);
    /// Frees the slot and resets `slot`.
    void Release(Slot& slot);

private:
    float _slotSize;
    int32_t _size;
    std::map<std::pair<int32_t, int32_t>, GlobalMapUnitPathGrid> _grids;
};

}
