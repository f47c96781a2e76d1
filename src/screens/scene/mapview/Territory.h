#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/Dictionary.h"
#include "engine/graphics/Mesh.h"
#include "engine/math/Color.h"
#include "model/map/MapRect.h"

namespace vantrel {

enum class DiplomaticStatusTypeId : int32_t;

/// A tower that an alliance holds.
struct TerritoryTower {
    int64_t allianceId;
    int32_t level;
    MapPosStruct place;
};

/// Who holds which part of the world: hexagons in rows, of which every second one is moved by half a hexagon. Towers
/// send out a signal that fades with the distance, and whose signals add up to most has the cell; or who has a tower in
/// it.
struct TerritoryGrid {
    struct Rules {
        /// Cells of the map from one hexagon to the next; rows are half as far apart.
        float cellWidth = 20;
        float signalPerLevel = 28;
        int32_t maxLevel = 5;
        /// For each level above the first.
        float levelBonus = 0.25f;
    };
    static constexpr int64_t Nobody = -1;

    // The place of the first one. Its row is always one that is moved.
    int32_t x = 0, y = 0;
    int32_t width = 0, height = 0;
    std::vector<int64_t> owners;  // column by column

    TerritoryGrid(const MapRectStruct& area, const std::vector<TerritoryTower>& towers, const Rules& rules);
    int64_t OwnerAt(int32_t column, int32_t row) const { return owners[static_cast<size_t>(column * height + row)]; }

    static int64_t OwnerOf(int32_t x, int32_t y, const std::vector<TerritoryTower>& towers, const Rules& rules);
};

/// The same colour for an alliance on every device: one for the player's own, green for its friends, red for its
/// enemies. An alliance keeps the colour that it had first.
class TerritoryColors {
public:
    int64_t ownAllianceId = -1;
    /// Of the player's alliance; absent as long as that isn't known.
    Dictionary<int64_t, DiplomaticStatusTypeId> statuses;

    Color Of(int64_t allianceId);

private:
    std::unordered_map<int64_t, Color> _known;
};

/// The triangles of that map, on the ground, with the first hexagon at the origin.
class TerritoryMesh {
public:
    using ColorOf = std::unordered_map<int64_t, Color32>;

    /// `cellWidth` and `lineWidth` in units of the scene. With `oneLine` there is one white line between two owners,
    /// otherwise each has one of his own colour on his side.
    TerritoryMesh(float cellWidth, float lineWidth, bool oneLine) noexcept
        : _width(cellWidth), _rowHeight(cellWidth / 2), _lineWidth(lineWidth), _oneLine(oneLine) {}

    MeshData Cells(const TerritoryGrid& grid, const ColorOf& colors) const;
    MeshData Borders(const TerritoryGrid& grid, const ColorOf& colors) const;

private:
    struct Cell {
        int32_t column, row;
    };
    Vector3 Corner(int32_t number, float scale) const;
    Vector3 PlaceOf(Cell cell) const;
    static Cell Neighbour(Cell cell, int32_t direction);
    void AddLine(MeshData& data, Vector3 from, Vector3 to, Color32 color) const;

    float _width, _rowHeight, _lineWidth;
    bool _oneLine;
};

}
