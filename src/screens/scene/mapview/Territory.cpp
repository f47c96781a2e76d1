#include "screens/scene/mapview/Territory.h"

#include <array>
#include <cmath>

#include "base/Number.h"
#include "model/alliance/KnownAllianceData.h"

namespace vantrel {

// The owners of the hexagons.

/// Divides the area into hexagons and finds the alliance that owns each one.
TerritoryGrid::TerritoryGrid(const MapRectStruct& area, const std::vector<TerritoryTower>& towers, const Rules& rules) {
    const auto hexagonAt = [](int32_t place, float size) {
        return static_cast<int32_t>(std::floor(static_cast<float>(place) / size));
    };
    const float rowHeight = rules.cellWidth / 2;
    x = hexagonAt(area.X1, rules.cellWidth);
    y = hexagonAt(area.Y1, rowHeight);
    // The hexagons are arranged like bricks: every second row is shifted to the right by half a hexagon. On the map,
    // the odd rows are shifted. `TerritoryMesh` always shifts the first row of the grid, so the grid must begin with an
    // odd row.
    if (y % 2 == 0) ++y;
    // A hexagon that is only partly in the area counts too. Otherwise there would be a gap at the edge.
    width = hexagonAt(area.X2, rules.cellWidth) - x + 1;
    height = std::max(hexagonAt(area.Y2, rowHeight) - y + 1, 0);
    owners.reserve(static_cast<size_t>(width * height));
    for (int32_t column = 0; column < width; ++column)
        for (int32_t row = 0; row < height; ++row) owners.push_back(OwnerOf(x + column, y + row, towers, rules));
}

/// Returns the alliance whose towers together have the strongest signal in a hexagon, or `Nobody` if no signal reaches
/// it. If there is a tower in the hexagon, returns the owner of the tower.
int64_t TerritoryGrid::OwnerOf(int32_t x, int32_t y, const std::vector<TerritoryTower>& towers, const Rules& rules) {
    const double size = rules.cellWidth;
    // The signal is `signalPerLevel` * level / distance. Even at the highest level, it is less than 1 beyond this
    // distance, which is too weak to count.
    const double maxDistance = rules.signalPerLevel * static_cast<float>(rules.maxLevel);
    const double centerX = size * x + (y % 2 != 0 ? size / 2 : 0), centerY = size / 2 * y;  // odd rows are shifted
    // A tower counts as being in the hexagon if it is in a rectangle around the centre.
    const double halfWidth = size * 0.5, halfHeight = size * 0.375;
    std::unordered_map<int64_t, double> signals;
    double best = 0;
    int64_t owner = Nobody;
    for (const auto& tower : towers) {
        const double byX = centerX - tower.place.X, byY = centerY - tower.place.Y;
        const bool isTowerInside = std::abs(byX) < halfWidth && std::abs(byY) < halfHeight;
        if (isTowerInside) return tower.allianceId;
        // Signals reach less far to the north and south, so distances in these directions count more.
        constexpr double VerticalFactor = 1.5;
        const double distance = std::sqrt(byX * byX + VerticalFactor * byY * byY);
        if (distance > maxDistance) continue;
        const double signal = static_cast<double>(rules.signalPerLevel) * tower.level / std::max(distance, 1.0);
        constexpr double MinSignal = 1;
        if (signal < MinSignal) continue;
        double& sum = signals[tower.allianceId];
        sum += signal * (1 + static_cast<double>(rules.levelBonus) * (tower.level - 1));
        if (sum < best) continue;
        best = sum;
        owner = tower.allianceId;
    }
    return owner;
}

// The colours of the alliances.

namespace {

/// Values for the parameter `sequence` of `TerritoryRandom`. The hue of a colour uses the first one, its saturation and
/// brightness use the second one. Don't change these numbers, because that would change the colours.
constexpr int32_t HueSequence = 360, ToneSequence = 10;

/// Generates numbers that look random but are the same on all devices, so that all players see the same colours. Don't
/// change the calculation, because that would change the colours.
class TerritoryRandom {
public:
    /// The numbers are at least `min` and less than `max`. They depend on `seed` and `sequence`.
    TerritoryRandom(uint32_t seed, int32_t min, int32_t max, int32_t sequence)
        : _next(seed),
          _first(min + std::abs(min - sequence)),
          _end(max + std::abs(min - sequence)),
          _modulus(std::abs(min - sequence) + max + sequence),
          _shift(std::abs(min - sequence)) {}

    /// Returns the next number from `min` to `max` - 1. For this, draws numbers from a larger range until one is from
    /// `_first` to `_end` - 1, which is the range of the results plus `_shift`.
    int32_t Next() {
        for (int32_t rejected = 0;;) {
            if (const int32_t drawn = Draw(); _first <= drawn && drawn < _end) return drawn - _shift;
            // The generator's numbers repeat at some point. Without this change of its state, the loop could run
            // forever.
            if (++rejected % 100 == 0) _next <<= 1;
        }
    }

private:
    /// Returns a number from 0 to `_modulus` - 1, and changes `_next`, from which the following number is calculated.
    int32_t Draw() {
        // This must be calculated with floating-point numbers, because the colours depend on the rounding.
        const auto product = static_cast<int64_t>(static_cast<double>(_next) * 1103515245.0 + 12345.0);
        _next = static_cast<uint32_t>(product);
        return static_cast<int32_t>(product >> 16 & 0xFFFF) % _modulus;
    }

    uint32_t _next;
    int32_t _first, _end, _modulus, _shift;
};

}

/// Converts a colour from hue, saturation and brightness. The hue is in degrees, the other values are in percent.
static Color ColorOfHsb(int32_t hue, int32_t saturation, int32_t brightness) {
    const float v = static_cast<float>(brightness) / 100, s = static_cast<float>(saturation) / 100,
                h = static_cast<float>(hue) / 60;
    const float f = h - std::floor(h), p = v * (1 - s), q = v * (1 - s * f), t = v * (1 - s * (1 - f));
    switch (static_cast<int32_t>(h) % 6) {
    case 0: return {v, t, p, 1};
    case 1: return {q, v, p, 1};
    case 2: return {p, v, t, 1};
    case 3: return {p, q, v, 1};
    case 4: return {t, p, v, 1};
    default: return {v, p, q, 1};
    }
}

/// Returns the colour of an alliance that is neither an ally nor an enemy. The colour looks random, but the same seed
/// always leads to the same colour.
static Color NeutralColor(uint32_t seed) {
    // Neutral territories must not look like enemies, which are red, or allies, which are green. The hues from 20 to
    // 320 contain no red. Skip green, and also blue, which isn't used for neutral territories.
    const auto isGreen = [](int32_t hue) { return 95 <= hue && hue <= 135; };
    const auto isBlue = [](int32_t hue) { return 215 <= hue && hue <= 255; };
    TerritoryRandom hues(seed, 20, 320, HueSequence);
    int32_t hue = hues.Next();
    while (isGreen(hue) || isBlue(hue)) hue = hues.Next();
    // The saturation and the brightness are random numbers from 40 to 59. They have different seeds, so that they
    // differ.
    const int32_t saturation = TerritoryRandom(seed, 40, 60, ToneSequence).Next();
    const int32_t brightness = TerritoryRandom(seed + 1, 40, 60, ToneSequence).Next();
    return ColorOfHsb(hue, saturation, brightness);
}

/// Returns the colour of an alliance's territory. The player's own alliance and its allies are green, and its enemies
/// are red. All others have a random colour. The area without an owner is transparent.
Color TerritoryColors::Of(int64_t allianceId) {
    if (allianceId == TerritoryGrid::Nobody) return {0, 0, 0, 0};
    if (const auto known = _known.find(allianceId); known != _known.end()) return known->second;
    if (allianceId == ownAllianceId) return ColorOfHsb(120, 100, 50);
    const auto seed = static_cast<uint32_t>(allianceId);
    const auto status = statuses ? statuses.GetValueOrDefault(allianceId) : DiplomaticStatusTypeId{};
    const auto getColor = [&] {
        if (status == DiplomaticStatusTypeId::Enemy)
            return ColorOfHsb(TerritoryRandom(seed, 320, 360, HueSequence).Next(), 75, 65);
        if (status == DiplomaticStatusTypeId::Ally)
            return ColorOfHsb(TerritoryRandom(seed, 95, 135, HueSequence).Next(), 80, 80);
        return NeutralColor(seed);
    };
    const Color color = getColor();
    // Keep the final colour, so that it doesn't change during the game. The colour is final when the relations of the
    // player's alliance are loaded. A player without an alliance (-1) has no relations, so the colour is final at once.
    const bool areRelationsKnown = statuses || ownAllianceId == -1;
    if (areRelationsKnown) _known.emplace(allianceId, color);
    return color;
}

// The meshes of the areas and their borders.

/// Returns the position of a corner relative to the centre of its hexagon. Corner 0 is the upper one on the right side.
/// The others follow counter-clockwise. If `scale` is less than 1, the corner is nearer to the centre.
Vector3 TerritoryMesh::Corner(int32_t number, float scale) const {
    const float angle = static_cast<float>(60 * number + 30) * 0.01745329f;
    return Vector3{_width / 1.7320508f * std::cos(angle), 0, _rowHeight / 1.5f * std::sin(angle)} * scale;
}

Vector3 TerritoryMesh::PlaceOf(Cell cell) const {
    return {_width * (static_cast<float>(cell.column) + (cell.row % 2 == 0 ? 0.5f : 0)), 0,
            _rowHeight * static_cast<float>(cell.row)};
}

/// Returns the neighbour of a hexagon. Direction 0 is the upper right, and the others follow counter-clockwise. In a
/// `TerritoryGrid`, the rows 0, 2, 4 and so on are shifted to the right by half a hexagon, so their upper and lower
/// neighbours are in other columns than those of the other rows.
TerritoryMesh::Cell TerritoryMesh::Neighbour(Cell cell, int32_t direction) {
    static constexpr std::array<Cell, 6> FromShiftedRow{{{1, 1}, {0, 1}, {-1, 0}, {0, -1}, {1, -1}, {1, 0}}};
    static constexpr std::array<Cell, 6> FromOtherRow{{{0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, 0}}};
    const auto step = (cell.row % 2 == 0 ? FromShiftedRow : FromOtherRow)[static_cast<size_t>(direction)];
    return {cell.column + step.column, cell.row + step.row};
}

/// Builds the coloured hexagons of all territories.
MeshData TerritoryMesh::Cells(const TerritoryGrid& grid, const ColorOf& colors) const {
    MeshData data;
    for (int32_t column = 0; column < grid.width; ++column)
        for (int32_t row = 0; row < grid.height; ++row) {
            const int64_t owner = grid.OwnerAt(column, row);
            if (owner == TerritoryGrid::Nobody) continue;
            const auto first = static_cast<uint32_t>(data.Vertices.size());
            for (int32_t i = 0; i < 6; ++i) data.Vertices.push_back(PlaceOf({column, row}) + Corner(i, 1));
            data.Colors.insert(data.Colors.end(), 6, colors.at(owner));
            // Four triangles between the six corners fill the hexagon.
            for (const uint32_t i : {2, 1, 0, 5, 4, 3, 0, 3, 2, 3, 0, 5}) data.Triangles.push_back(first + i);
        }
    return data;
}

/// The distance of a border line from the centre of its hexagon. At 1, the line would be on the edge.
static constexpr float LineDistance = 0.9f;

/// Adds a straight line to the mesh. The line is a thin rectangle, which consists of two triangles.
void TerritoryMesh::AddLine(MeshData& data, Vector3 from, Vector3 to, Color32 color) const {
    const auto along = to - from;
    const auto aside = Vector3{-along.z, 0, along.x} * (_lineWidth / 2 / std::max(along.Length(), 1e-3f));
    const auto first = static_cast<uint32_t>(data.Vertices.size());
    for (const auto corner : {from + aside, from - aside, to + aside, to - aside}) data.Vertices.push_back(corner);
    data.Colors.insert(data.Colors.end(), 4, color);
    for (const uint32_t i : {0, 1, 2, 1, 3, 2}) data.Triangles.push_back(first + i);
}

/// Connects the border lines of two neighbouring hexagons with the same owner: `cell` and its neighbour in `direction`.
/// Each line runs inside its own hexagon. So there is a gap between the two lines at the corner where both hexagons
/// touch a third one, which has another owner.
void TerritoryMesh::CloseGap(MeshData& data, const TerritoryGrid& grid, Cell cell, int32_t direction,
                             Color32 color) const {
    const auto next = Neighbour(cell, direction);
    // Example: `next` is at the upper right of `cell` (0). Then the third hexagon is at the right of `cell`, which is
    // the lower right of `next` (4).
    const int32_t towardsThird = (direction - 2 + 6) % 6;
    const auto third = Neighbour(next, towardsThird);
    const int64_t owner = grid.OwnerAt(cell.column, cell.row);
    if (grid.Contains(third.column, third.row) && grid.OwnerAt(third.column, third.row) == owner) return;  // no border
    AddLine(data, PlaceOf(cell) + Corner(direction, LineDistance), PlaceOf(next) + Corner(towardsThird, LineDistance),
            color);
}

/// Builds the lines between the territories. Either one white line separates two owners, or each owner has a line of
/// their own colour, which runs inside their hexagons.
MeshData TerritoryMesh::Borders(const TerritoryGrid& grid, const ColorOf& colors) const {
    MeshData data;
    for (int32_t column = 0; column < grid.width; ++column)
        for (int32_t row = 0; row < grid.height; ++row) {
            const Cell cell{column, row};
            const int64_t owner = grid.OwnerAt(column, row);
            if (!_oneLine && owner == TerritoryGrid::Nobody) continue;
            const Color32 color = _oneLine ? Color32(255, 255, 255) : colors.at(owner);
            // If `_oneLine` is true, neighbouring hexagons share a line. Then each hexagon draws only three of its
            // sides, and its neighbours draw the others. Otherwise each hexagon draws all six sides.
            const int32_t directions = _oneLine ? 3 : 6;
            for (int32_t direction = 0; direction < directions; ++direction) {
                const auto next = Neighbour(cell, direction);
                if (!grid.Contains(next.column, next.row)) continue;
                if (grid.OwnerAt(next.column, next.row) != owner)
                    AddLine(data, PlaceOf(cell) + Corner(direction, LineDistance),
                            PlaceOf(cell) + Corner((direction + 1) % 6, LineDistance), color);
                else if (!_oneLine)
                    CloseGap(data, grid, cell, direction, color);
            }
        }
    return data;
}

}
