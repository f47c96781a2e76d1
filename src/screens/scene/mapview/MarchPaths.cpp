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

/// Returns the id of a free slot for the line of a march, or -1 if all slots are taken. The target of the march is in
/// the centre of the grid. The parameters are the slots on two opposite sides of the centre: the march comes from the
/// side of `towardsStart`. A row of slots lies across the route, so marches in one row run side by side.
int32_t GlobalMapUnitPathGrid::FindFree(SlotPos towardsStart, SlotPos beyondTarget) const {
    // Steps from a slot to the next one. `backward` leads toward the start of the march. `left` and `right` lead to the
    // other slots of a row.
    const SlotPos backward = towardsStart - beyondTarget, forward = beyondTarget - towardsStart;
    const SlotPos left{-backward.y, backward.x}, right{backward.y, -backward.x};
    // First try the row that contains `towardsStart`.
    if (const int32_t id = FindOnLine(towardsStart + left, left); id >= 0) return id;
    if (const int32_t id = FindOnLine(towardsStart, right); id >= 0) return id;
    // If this row is full, try the rows farther from the start of the march, and then the rows nearer to it.
    for (const SlotPos step : {forward, backward})
        for (SlotPos slot = towardsStart + step; IsInside(slot); slot = slot + step)
            for (const SlotPos side : {left, right})
                if (const int32_t id = FindOnLine(slot, side); id >= 0) return id;
    return -1;
}

int32_t GlobalMapUnitPathGrid::TakeSlot(Vector2 direction, Vector2& shift) {
    // Find the two slots next to the centre: one toward the start of the march, and one on the opposite side. The
    // centre can lie exactly on the border between two slots, so measure from a point beside it.
    const Vector2 halfSlot = direction * (0.5f * _slotSize / std::max(direction.Length(), 1e-3f)),
                  besideCentre{0.25f * _slotSize, 0};
    const int32_t id = FindFree(SlotAt(besideCentre + halfSlot), SlotAt(besideCentre - halfSlot));
    if (id < 0) {
        shift = {};
        return id;
    }
    _isTaken[static_cast<size_t>(id)] = true;
    const float center = static_cast<float>(_size) / 2;
    const int32_t x = id / _size, y = id % _size;  // the reverse of `IdOf`
    shift = Vector2{static_cast<float>(x) - center, static_cast<float>(y) - center} * _slotSize;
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
    // `TakeSlot` also sets `slot.shift`. The line of the march must be moved by this vector.
    slot.id = grid.TakeSlot({static_cast<float>(way.X), static_cast<float>(way.Y)}, slot.shift);
    return slot;
}

void GlobalMapUnitPathGrids::Release(Slot& slot) {
    const auto grid = slot.id < 0 ? _grids.end() : _grids.find({slot.place.X, slot.place.Y});
    if (grid != _grids.end()) {
        grid->second.ReleaseSlot(slot.id);
        if (grid->second.IsEmpty()) _grids.erase(grid);
    }
    slot = {};
}

}
