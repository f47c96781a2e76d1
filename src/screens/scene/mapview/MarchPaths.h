#pragma once

#include <map>
#include <vector>

#include "engine/math/Vector2.h"
#include "model/map/MapPos.h"

namespace vantrel {

/// Lets marches to one place run side by side: each takes a slot of a square around the place, beside the middle of its
/// way if there is room, otherwise farther out.
class GlobalMapUnitPathGrid {
public:
    /// Of a slot, in units of the scene, and how many there are on a side.
    GlobalMapUnitPathGrid(float cellSize, int32_t size)
        : _cellSize(cellSize), _size(size), _isTaken(static_cast<size_t>(size * size)) {}

    /// For a way that comes from `direction`. Its id, -1 when all are taken; `shift` is where it lies from the middle.
    int32_t GrabCell(Vector2 direction, Vector2& shift);
    void DropCell(int32_t id);
    bool IsEmpty() const;

private:
    struct Cell {
        int32_t x, y;
        friend Cell operator+(Cell a, Cell b) { return {a.x + b.x, a.y + b.y}; }
        friend Cell operator-(Cell a, Cell b) { return {a.x - b.x, a.y - b.y}; }
    };
    bool IsInside(Cell cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < _size && cell.y < _size; }
    int32_t IdOf(Cell cell) const { return cell.y + cell.x * _size; }
    Cell CellAt(Vector2 point) const;
    int32_t FindOnLine(Cell start, Cell step) const;
    int32_t FindFree(Cell forward, Cell back) const;

    float _cellSize;
    int32_t _size;
    std::vector<bool> _isTaken;
};

/// Those of all places to which somebody marches.
class GlobalMapUnitPathGrids {
public:
    struct Slot {
        MapPosStruct place;
        int32_t id = -1;
        Vector2 shift;
    };
    GlobalMapUnitPathGrids(float cellSize, int32_t size) : _cellSize(cellSize), _size(size) {}

    Slot Take(MapPosStruct from, MapPosStruct to);
    /// Leaves an empty slot behind.
    void Release(Slot& slot);

private:
    float _cellSize;
    int32_t _size;
    std::map<std::pair<int32_t, int32_t>, GlobalMapUnitPathGrid> _grids;
};

}
