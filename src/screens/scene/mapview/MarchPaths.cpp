#include "screens/scene/mapview/MarchPaths.h"

#include <algorithm>

namespace vantrel {

GlobalMapUnitPathGrid::SlotPos GlobalMapUnitPathGrid::SlotAt(Vector2 point) const {
    const float half = static_cast<float>(_size) / 2;
    return {static_cast<int32_t>(point.x / _slotSize + half), static_cast<int32_t>(point.y / _slotSize + half)};
}

/// Returns the id of the first free slot from `start` on. `step` leads from each slot to the next one. Returns -1 if
/// all slots up to the edge of the grid are taken.
int32_t GlobalMapUnitPathGrid::FindOnLine(SlotPos start, SlotPos step) const {
    for (SlotPos slot = start; IsInside(slot); slot = slot + step)
        if (!_isTaken[static_cast<size_t>(IdOf(slot))]) return IdOf(slot);
    return -1;
}

/// Returns the id of a free slot for the line of a march, or -1 if all slots are taken. Prefers slots beside the route,
/// so that the lines of several marches run side by side. The search starts at the two slots next to the centre:
/// `towardsStart` lies on the side where the march comes from, and `beyondTarget` on the other side.
int32_t GlobalMapUnitPathGrid::FindFree(SlotPos towardsStart, SlotPos beyondTarget) const {
    // `along` has the direction of the route. `left` and `right` are at a right angle to it.
    const SlotPos along = towardsStart - beyondTarget, left{-along.y, along.x}, right{along.y, -along.x};
    // First try the row of slots that crosses the route at `towardsStart`.
    if (const int32_t id = FindOnLine(towardsStart + left, left); id >= 0) return id;
    if (const int32_t id = FindOnLine(towardsStart, right); id >= 0) return id;
    // If no slot in the first row is free, try the rows farther from the start of the march, then those nearer to it.
    for (const SlotPos step : {beyondTarget - towardsStart, along})
        for (SlotPos slot = towardsStart + step; IsInside(slot); slot = slot + step)
            for (const SlotPos side : {left, right})
                if (const int32_t id = FindOnLine(slot, side); id >= 0) return id;
    return -1;
}

/// Reserves a slot for a march and returns its id. `shift` receives the vector from the centre of the grid to the slot.
/// The line of the march must be moved by this vector. If no slot is free, returns -1 and sets `shift` to 0.
int32_t GlobalMapUnitPathGrid::TakeSlot(Vector2 direction, Vector2& shift) {
    // Find the two slots before and behind the centre, in the direction of the march. The centre itself lies on the
    // border between slots, so measure from a point beside the centre.
    const Vector2 halfSlot = direction * (0.5f * _slotSize / std::max(direction.Length(), 1e-3f)),
                  besideCentre{0.25f * _slotSize, 0};
    const int32_t id = FindFree(SlotAt(besideCentre + halfSlot), SlotAt(besideCentre - halfSlot));
    if (id < 0) {
        shift = {};
        return id;
    }
    _isTaken[static_cast<size_t>(id)] = true;
    const float center = static_cast<float>(_size) / 2;
    shift = Vector2{static_cast<float>(id / _size) - center, static_cast<float>(id % _size) - center} * _slotSize;
    return id;
}

void GlobalMapUnitPathGrid::ReleaseSlot(int32_t id) { _isTaken.at(static_cast<size_t>(id)) = false; }
bool GlobalMapUnitPathGrid::IsEmpty() const { return std::ranges::find(_isTaken, true) == _isTaken.end(); }

/// Reserves a slot for the line of a march, so that the line runs beside the lines of other marches to the same target.
/// A march without a route needs no slot.
GlobalMapUnitPathGrids::Slot GlobalMapUnitPathGrids::Take(MapPosStruct from, MapPosStruct to) {
    if (from == to) return {};
    auto& grid = _grids.try_emplace({to.X, to.Y}, _slotSize, _size).first->second;
    Slot slot{.place = to};
    const auto way = from - to;
    // TakeSlot() also sets `slot.shift`, the position of the slot beside the target's centre.
    slot.id = grid.TakeSlot({static_cast<float>(way.X), static_cast<float>(way.Y)}, slot.shift);
    return slot;
}

/// Frees the line of a march that has ended.
void GlobalMapUnitPathGrids::Release(Slot& slot) {
    const auto grid = slot.id < 0 ? _grids.end() : _grids.find({slot.place.X, slot.place.Y});
    if (grid != _grids.end()) {
        grid->second.ReleaseSlot(slot.id);
        if (grid->second.IsEmpty()) _grids.erase(grid);
    }
    slot = {};
}

}
