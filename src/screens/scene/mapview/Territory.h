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

/// Calculates which alliance holds which part of the world. The world is divided into hexagons. Each tower sends a
/// signal that becomes weaker with the distance. A hexagon belongs to the owner of the tower in it, or otherwise to the
/// alliance with the strongest total signal.
struct TerritoryGrid {
    struct Rules {
        /// The width of a hexagon in cells of the map. The distance between two rows of hexagons is half the width, so
        /// the hexagons are flatter than regular ones.
        float cellWidth = 20;
        /// The signal of a tower at a distance of one cell, for each level of the tower.
        float signalPerLevel = 28;
        int32_t maxLevel = 5;
        /// Each level above the first increases the signal by this factor: 0.25 stands for 25 percent.
        float levelBonus = 0.25f;
    };
    static constexpr int64_t Nobody = -1;

    // The column and the row of the first hexagon, counted from the centre of the world. Every second row is shifted to
    // the right by half a hexagon, starting with the first row.
    int32_t x = 0, y = 0;
    int32_t width = 0, height = 0;
    std::vector<int64_t> owners;  // sorted by columns

    TerritoryGrid(const MapRectStruct& area, const std::vector<TerritoryTower>& towers, const Rules& rules);
    bool Contains(int32_t column, int32_t row) const {
        return 0 <= column && column < width && 0 <= row && row < height;
    }
    int64_t OwnerAt(int32_t column, int32_t row) const { return owners[static_cast<size_t>(column * height + row)]; }

    static int64_t OwnerOf(int32_t x, int32_t y, const std::vector<TerritoryTower>& towers, const Rules& rules);
};

/// Selects the colours of alliances on the map. The player's own alliance and its allies are green, and its enemies are
/// red. The colour of an alliance is the same on all devices and doesn't change while the game is running.
class TerritoryColors {
public:
    int64_t ownAllianceId = -1;
    /// The relations of the player's alliance to others. Null until they are known.
    Dictionary<int64_t, DiplomaticStatusTypeId> statuses;

    Color Of(int64_t allianceId);

private:
    std::unordered_map<int64_t, Color> _known;
};

/// Builds the triangles for displaying a `TerritoryGrid` on the ground. The first hexagon is at the origin.
class TerritoryMesh {
public:
    using ColorOf = std::unordered_map<int64_t, Color32>;

    /// `cellWidth` and `lineWidth` are in units of the scene. If `oneLine` is true, one white line separates two
    /// owners. Otherwise each owner has a line of their own colour.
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
    void CloseGap(MeshData& data, const TerritoryGrid& grid, Cell cell, int32_t direction, Color32 color) const;

    float _width, _rowHeight, _lineWidth;
    bool _oneLine;
};

}
