#include "screens/scene/mapview/MarchPaths.h"

#include <algorithm>

namespace vantrel {

GlobalMapUnitPathGrid::Cell GlobalMapUnitPathGrid::CellAt(Vector2 point) const {
    const float half = static_cast<float>(_size) / 2;
    return {static_cast<int32_t>(point.x / _cellSize + half), static_cast<int32_t>(point.y / _cellSize + half)};
}

int32_t GlobalMapUnitPathGrid::FindOnLine(Cell start, Cell step) const {
    for (Cell cell = start; IsInside(cell); cell = cell + step)
        if (!_isTaken[static_cast<size_t>(IdOf(cell))]) return IdOf(cell);
    return -1;
}

/// Finds a free cell for a march's line, beside the lines that already lead to the same target.
int32_t GlobalMapUnitPathGrid::FindFree(Cell forward, Cell back) const {
    // Directions at a right angle to the way.
    const Cell along = forward - back, aside{-along.y, along.x}, other{along.y, -along.x};
    if (const int32_t id = FindOnLine(forward + aside, aside); id >= 0) return id;
    if (const int32_t id = FindOnLine(forward, other); id >= 0) return id;
    for (const Cell step : {back - forward, along})
        for (Cell cell = forward + step; IsInside(cell); cell = cell + step)
            for (const Cell side : {aside, other})
                if (const int32_t id = FindOnLine(cell, side); id >= 0) return id;
    return -1;
}

/// Reserves a cell for a march and sets how far its line is shifted. Returns -1 if no cell is free.
int32_t GlobalMapUnitPathGrid::GrabCell(Vector2 direction, Vector2& shift) {
    const Vector2 half = direction * (0.5f * _cellSize / std::max(direction.Length(), 1e-3f)),
                  middle{0.25f * _cellSize, 0};
    const int32_t id = FindFree(CellAt(middle + half), CellAt(middle - half));
    if (id < 0) {
        shift = {};
        return id;
    }
    _isTaken[static_cast<size_t>(id)] = true;
    const float center = static_cast<float>(_size) / 2;
    shift = Vector2{static_cast<float>(id / _size) - center, static_cast<float>(id % _size) - center} * _cellSize;
    return id;
}

void GlobalMapUnitPathGrid::DropCell(int32_t id) { _isTaken.at(static_cast<size_t>(id)) = false; }
bool GlobalMapUnitPathGrid::IsEmpty() const { return std::ranges::find(_isTaken, true) == _isTaken.end(); }

/// Reserves a line to the target that doesn't cover those of other marches.
GlobalMapUnitPathGrids::Slot GlobalMapUnitPathGrids::Take(MapPosStruct from, MapPosStruct to) {
    if (from == to) return {};
    auto& grid = _grids.try_emplace({to.X, to.Y}, _cellSize, _size).first->second;
    Slot slot{.place = to};
    const auto way = from - to;
    slot.id = grid.GrabCell({static_cast<float>(way.X), static_cast<float>(way.Y)}, slot.shift);
    return slot;
}

/// Frees the line of a march that has ended.
void GlobalMapUnitPathGrids::Release(Slot& slot) {
    const auto grid = slot.id < 0 ? _grids.end() : _grids.find({slot.place.X, slot.place.Y});
    if (grid != _grids.end()) {
        grid->second.DropCell(slot.id);
        if (grid->second.IsEmpty()) _grids.erase(grid);
    }
    slot = {};
}

}
