#include "screens/scene/mapview/MapGround.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(MapPiece, Object, FIELD(Part), FIELD(Middle))
VANTREL_TYPE(MapTile, Object,
    FIELD(Place), FIELD(Others), FIELD(Size), FIELD(Joined), FIELD(IsRoad), FIELD(IsWater), FIELD(IsHigh), FIELD(Shift),
    FIELD(RotationDegree), FIELD(Greenness), FIELD(Kind))
VANTREL_TYPE(GlobalMapBuilder, Component,
    FIELD(Controller), FIELD(Grass), FIELD(Picture), FIELD(Pieces), FIELD(Tiles),
    FIELD(Outside), FIELD(Missing), FIELD(Border), FIELD(CellsPerTile), FIELD(ChunkSize), FIELD(SortingOrder),
    FIELD(Green), FIELD(Dry), FIELD(Shade))

void GlobalMapBuilder::WhenCreated() {
    _pattern = TilesMapDescriptor::Instance();
    _tiles = CreateNode(Picture, SortingOrder + 1);
    FindGreenLand();
}

void GlobalMapBuilder::WhenEnabled() {
    Controller->RectChanged.Subscribe(_onMoved);
    _hasMoved = true;
}

void GlobalMapBuilder::WhenDisabled() { Controller->RectChanged.Unsubscribe(_onMoved); }

/// Adds `change` to the number of objects on each of these cells. Cells with objects have no decorations.
void GlobalMapBuilder::ChangeObjectCount(const MapRectStruct& cells, int32_t change) {
    for (int32_t x = cells.X1; x <= cells.X2; ++x)
        for (int32_t y = cells.Y1; y <= cells.Y2; ++y) ChangeCount(_objectCounts, {x, y}, change);
}

/// Adds `change` to the number of routes on each cell of a straight route. Mountains are higher than a cell, so the
/// cells below the route belong to it, too.
void GlobalMapBuilder::ChangeRouteCount(MapPosStruct from, MapPosStruct to, int32_t change) {
    const auto way = to - from;
    const int32_t length = std::max(std::abs(way.X), std::abs(way.Y));
    for (int32_t i = 0; i <= length; ++i) {
        const float part = length > 0 ? static_cast<float>(i) / static_cast<float>(length) : 0;
        const MapPosStruct cell(from.X + static_cast<int32_t>(std::lround(static_cast<float>(way.X) * part)),
                                from.Y + static_cast<int32_t>(std::lround(static_cast<float>(way.Y) * part)));
        ChangeCount(_routeCounts, cell, change);
        ChangeCount(_routeCounts, cell + MapPosStruct(0, -1), change);
    }
}

/// Adds `change` to the number of a cell. Rebuilds the ground if the cell gets its first object or route or loses its
/// last one.
void GlobalMapBuilder::ChangeCount(Dictionary<MapPosStruct, int32_t>& counts, MapPosStruct cell, int32_t change) {
    const int32_t count = counts.GetValueOrDefault(cell) + change;
    if (count > 0)
        counts.Set(cell, count);
    else
        counts.Remove(cell);
    const bool isFirstAdded = change > 0 && count == 1, isLastRemoved = change < 0 && count == 0;
    if (!isFirstAdded && !isLastRemoved) return;
    Rebuild(cell);
    // Pictures of equal neighbours are joined, so also rebuild the neighbours.
    for (const auto way : Neighbours) Rebuild(cell + way);
}

/// Rebuilds the chunk of the ground that contains this cell, if it is visible.
void GlobalMapBuilder::Rebuild(MapPosStruct cell) {
    const auto chunk = _chunks.find({FloorDivide(cell.X, ChunkSize), FloorDivide(cell.Y, ChunkSize)});
    if (chunk == _chunks.end()) return;
    chunk->second.isStale = true;
    _hasStale = true;
}

void GlobalMapBuilder::SetBounds(const MapRectStruct& map, const MapRectStruct& hole) {
    if (map == _map && hole == _hole) return;
    _map = map;
    _hole = hole;
    for (auto& [place, chunk] : _chunks) chunk.isStale = true;
    _hasStale = true;
}

/// Returns the index of the tile for a cell outside the map. Cells next to the map show its border, with a tile for
/// each side and corner. All other cells show the tile `Outside`.
int32_t GlobalMapBuilder::TypeBeyondMap(MapPosStruct cell) const {
    // The distance from the map to the cell. `x` is negative on the left of the map, positive on the right, and 0 above
    // and below the map. `y` is positive above the map.
    const int32_t x = cell.X - std::max(_map.X1, std::min(cell.X, _map.X2));
    const int32_t y = cell.Y - std::max(_map.Y1, std::min(cell.Y, _map.Y2));
    const bool hasBorder = Border != 0, isNextToMap = std::max(std::abs(x), std::abs(y)) <= 1;
    if (!hasBorder || !isNextToMap) return Outside;
    // `Border` is the index of the first of eight tiles. This array contains `x` and `y` for each of them: above, left,
    // below, right, and then the four corners.
    static constexpr std::pair<int32_t, int32_t> Sides[] = {{0, 1}, {-1, 0}, {0, -1},  {1, 0},
                                                            {1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    return Border + static_cast<int32_t>(std::ranges::find(Sides, std::pair(x, y)) - std::begin(Sides));
}

/// Returns false if an object or a route is on one of the cells of this tile and the tile must not be drawn there.
bool GlobalMapBuilder::HasRoomFor(const MapTile& tile, MapPosStruct cell) const {
    const bool isDecoration = tile.Kind == MapTile::DescriptionType::Description;
    for (int32_t x = 0; x < tile.Size; ++x)
        for (int32_t y = 0; y < tile.Size; ++y) {
            const auto covered = cell + MapPosStruct(x, y);
            if (isDecoration && _objectCounts.ContainsKey(covered)) return false;
            if (tile.IsHigh && _routeCounts.ContainsKey(covered)) return false;
        }
    return true;
}

/// The ground repeats a pattern. Below objects on the map, there are no decorations.
const MapTile* GlobalMapBuilder::TileAt(MapPosStruct cell) const {
    int32_t type = 0;
    if (_map != MapRectStruct() && !_map.Contains(cell)) {
        type = TypeBeyondMap(cell);
    } else if (_hole != MapRectStruct() && _hole.Contains(cell)) {
        type = Missing;
    } else if (_pattern && _pattern->Width > 0) {
        const auto inPattern = MapHelper::RestrictOnMap(cell, _pattern->Width);
        type = _pattern->GetTileType(inPattern.X, inPattern.Y);
    }
    const auto* tile = Tiles[type < Tiles.Count() ? type : 0].Get();
    if (!HasRoomFor(*tile, cell)) tile = Tiles[0].Get();  // only grass
    return tile->Kind == MapTile::DescriptionType::Empty ? nullptr : tile;
}

bool GlobalMapBuilder::IsRoad(MapPosStruct cell) const {
    const auto* tile = TileAt(cell);
    return tile && tile->IsRoad;
}

bool GlobalMapBuilder::IsWater(MapPosStruct cell) const {
    const auto* tile = TileAt(cell);
    return tile && tile->IsWater;
}

/// Returns a new node with an empty mesh that shows parts of a picture.
Link<SceneNode> GlobalMapBuilder::CreateNode(const Link<Sprite>& picture, int32_t sortingOrder) const {
    const auto node = SceneNode::Create("Ground", Node());
    node->SetLayer(Node()->Layer());
    node->Add<MeshFilter>()->Mesh = New<Mesh>();
    const auto renderer = node->Add<MeshRenderer>();
    const auto material = New<Material>();
    material->SetMainTexture(picture->Texture);
    renderer->SetSharedMaterial(material);
    renderer->SortingOrder = sortingOrder;
    return node;
}

/// Returns a node for a chunk of the ground. Uses a hidden node again if there is one, otherwise creates one.
Link<SceneNode> GlobalMapBuilder::TakeNode() {
    if (!_unused.empty()) {
        const auto node = _unused.back();
        _unused.pop_back();
        node->SetActive(true);
        return node;
    }
    return CreateNode(Grass, SortingOrder);
}

/// Adds the chunks of the ground that the camera now sees, and hides those that it doesn't see any more.
void GlobalMapBuilder::UpdateVisibleChunks() {
    const auto& seen = Controller->CurrentRect();
    const int32_t width = ChunkSize * CellsPerTile;
    const MapRectStruct visibleChunks(FloorDivide(seen.X1, width), FloorDivide(seen.X2, width),
                                      FloorDivide(seen.Y1, width), FloorDivide(seen.Y2, width));
    std::erase_if(_chunks, [&](auto& entry) {
        if (visibleChunks.Contains({entry.first.first, entry.first.second})) return false;
        entry.second.node->SetActive(false);
        _unused.push_back(entry.second.node);
        return true;
    });
    for (int32_t x = visibleChunks.X1; x <= visibleChunks.X2; ++x)
        for (int32_t y = visibleChunks.Y1; y <= visibleChunks.Y2; ++y)
            if (auto& chunk = _chunks[{x, y}]; !chunk.node) {  // `[]` has just created the chunk
                chunk.node = TakeNode();
                _hasStale = true;  // `EachFrame` then builds the content of the chunk
            }
}

/// Updates the visible chunks after the camera has moved, and rebuilds the chunks whose content has changed.
void GlobalMapBuilder::EachFrame() {
    const bool hasCameraMoved = std::exchange(_hasMoved, false);
    if (hasCameraMoved) UpdateVisibleChunks();
    const bool hasStaleChunks = std::exchange(_hasStale, false);
    if (!hasStaleChunks) return;
    for (auto& [place, chunk] : _chunks) {
        if (!chunk.isStale) continue;
        chunk.isStale = false;
        FillGrass(*chunk.node, {place.first * ChunkSize, place.second * ChunkSize});
    }
    BuildTiles();
}

/// Returns the index of the picture for a tile on this cell. Some tiles, for example forests, have pictures that join
/// neighbours of the same type. All other tiles can have several similar pictures. The choice between these looks
/// random, so that the ground looks less regular.
int32_t GlobalMapBuilder::ChoosePicture(const MapTile& tile, MapPosStruct cell) const {
    if (tile.Joined > 0) {
        int32_t joinedNeighbours = 0;  // a bit mask of the four neighbours
        for (size_t i = 0; i < Neighbours.size(); ++i)
            if (TileAt(cell + Neighbours[i]) == &tile)
                joinedNeighbours |= 1 << i;
        // `Joined` is the index of the first of 15 pictures, one for each combination of joined neighbours.
        if (joinedNeighbours > 0) return tile.Joined + joinedNeighbours - 1;
    }
    // The tile has its own picture, `Place`, and can have similar ones in `Others`.
    const int32_t othersCount = tile.Others ? tile.Others.Count() : 0;
    // Choose a picture by the cell's position. The choice looks random, but a cell always gets the same picture.
    const auto mixed = (static_cast<uint32_t>(cell.X) * 73'856'093u) ^ (static_cast<uint32_t>(cell.Y) * 19'349'663u);
    const auto choice = static_cast<int32_t>((mixed >> 8) % static_cast<uint32_t>(othersCount + 1));
    return choice == othersCount ? tile.Place : tile.Others[choice];
}

/// Fills `_usedParts`, so that transparent parts of the pictures needn't be drawn. Divides each picture into strips,
/// because many things are narrow at the top.
void GlobalMapBuilder::FindUsedParts() {
    const auto& texture = *Picture->Texture;
    constexpr int32_t StripHeight = 24;
    const auto isVisible = [](Color32 pixel) { return pixel.a > 8; };
    for (const auto& piece : Pieces) {
        auto& strips = _usedParts.emplace_back();
        const auto start = static_cast<int32_t>(piece->Part.x), width = static_cast<int32_t>(piece->Part.width);
        const auto end = static_cast<int32_t>(piece->Part.Max().y);
        for (auto bottom = static_cast<int32_t>(piece->Part.y); bottom < end; bottom += StripHeight) {
            const int32_t top = std::min(bottom + StripHeight, end);
            int32_t left = width, right = 0;
            for (int32_t y = bottom; y < top; ++y) {
                const auto* row = texture.Pixels().data() + y * texture.Width() + start;
                for (int32_t x = width; x > right; --x)
                    if (isVisible(row[x - 1])) right = x;
                left = std::min(left, static_cast<int32_t>(std::find_if(row, row + width, isVisible) - row));
            }
            if (left < right)
                strips.push_back({static_cast<float>(start + left), static_cast<float>(bottom),
                                  static_cast<float>(right - left), static_cast<float>(top - bottom)});
        }
    }
}

/// Fills `_greenLand`. The land next to rivers and woods is green. One cell farther away, it is less green.
void GlobalMapBuilder::FindGreenLand() {
    const int32_t width = _pattern ? _pattern->Width : 0;
    for (int32_t i = 0; i < width * width; ++i) {
        float greenness = 0;
        // The four cells around the corner are at -1 and 0. The cells at -2 and 1 are farther away.
        for (int32_t x = -2; x <= 1; ++x)
            for (int32_t y = -2; y <= 1; ++y) {
                const auto cell = MapHelper::RestrictOnMap({i / width + x, i % width + y}, width);
                const int32_t type = _pattern->GetTileType(cell.X, cell.Y);
                const bool isNext = x != -2 && x != 1 && y != -2 && y != 1;
                if (type < Tiles.Count()) greenness = std::max(greenness, Tiles[type]->Greenness * (isNext ? 1 : 0.3f));
            }
        _greenLand.push_back(greenness);
    }
}

/// Returns how cloudy it is at the lower left corner of a cell. The values from 0 to 1 are the shades of clouds. In
/// sunny areas, the value is negative.
float GlobalMapBuilder::CloudsAt(MapPosStruct corner) const {
    const auto x = static_cast<float>(corner.X), y = static_cast<float>(corner.Y);
    return std::cos(1.1f * x + 0.45f * y + 4.0f) + std::cos(0.5f * x - 0.95f * y + 0.5f);
}

/// Returns the colour by which the grass is multiplied at the lower left corner of a cell. The colours change evenly
/// between the corners, so that regions have soft borders.
Color32 GlobalMapBuilder::ColorAt(MapPosStruct corner) const {
    if (_greenLand.empty()) return Green;
    // The clouds at the edge of the map have no regions.
    for (const auto step : {MapPosStruct(0, 0), MapPosStruct(-1, 0), MapPosStruct(0, -1), MapPosStruct(-1, -1)}) {
        const auto cell = corner + step;
        const bool isOutside = _map != MapRectStruct() && !_map.Contains(cell);
        if (isOutside || (_hole != MapRectStruct() && _hole.Contains(cell))) return Green;
    }
    // Three waves in different directions form regions that don't look regular.
    const auto x = static_cast<float>(corner.X), y = static_cast<float>(corner.Y);
    const float waves = 0.4f * std::cos(0.42f * x + 0.2f * y + 2.2f) + 0.35f * std::cos(0.2f * x - 0.4f * y + 1.5f) +
                        0.2f * std::cos(0.63f * x + 0.61f * y + 1.5f);
    const auto inPattern = MapHelper::RestrictOnMap(corner, _pattern->Width);
    const float greenness = _greenLand[static_cast<size_t>(inPattern.X * _pattern->Width + inPattern.Y)];
    const float dryness = std::clamp(0.75f + 1.7f * waves, 0.0f, 1.0f) * (1 - greenness);
    // Between the shades of clouds, the sun makes green land look brighter and warmer.
    const float clouds = CloudsAt(corner), sun = std::clamp(-0.8f * clouds, 0.0f, 0.6f);
    return Lerp(Green, Dry, std::max(dryness, sun)) * Lerp(Color::White(), Shade, std::clamp(clouds, 0.0f, 1.0f));
}

/// Adds a rectangle to a mesh. `place` is in units of the scene, and `uv` is the part of the texture on the rectangle:
/// left, bottom, right, top. `turns` is the number of rotations by 90 degrees.
static void AddRectangle(MeshData& data, const Vector4& place, const Vector4& uv, int32_t turns = 0) {
    const auto first = static_cast<uint32_t>(data.Vertices.size());
    for (const auto at : {Vector3{place.x, 0, place.y}, Vector3{place.x, 0, place.w}, Vector3{place.z, 0, place.w},
                          Vector3{place.z, 0, place.y}})
        data.Vertices.push_back(at);
    const std::array<Vector2, 4> corners{Vector2{uv.x, uv.y}, {uv.x, uv.w}, {uv.z, uv.w}, {uv.z, uv.y}};
    for (int32_t i = 0; i < 4; ++i) data.Uvs.push_back(corners[static_cast<size_t>((i + turns) % 4)]);
    for (const uint32_t i : {0, 1, 2, 2, 3, 0}) data.Triangles.push_back(first + i);
}

/// Builds the mesh with the grass of one chunk. `corner` is the tile at its lower left corner.
void GlobalMapBuilder::FillGrass(SceneNode& node, MapPosStruct corner) const {
    const auto scale = static_cast<float>(Controller->Scale * CellsPerTile);
    constexpr int32_t Step = 4;  // the colour is computed at every fourth corner
    MeshData data;
    const auto uv = Grass->OuterUv();
    const auto part = [this](float from, float to, int32_t at) {
        return from + (to - from) * static_cast<float>(at) / static_cast<float>(ChunkSize);
    };
    for (int32_t x = 0; x < ChunkSize; x += Step)
        for (int32_t y = 0; y < ChunkSize; y += Step) {
            // The position of a tile is its centre, so the square starts half a tile before it.
            const float left = (static_cast<float>(x) - 0.5f) * scale, near = (static_cast<float>(y) - 0.5f) * scale;
            AddRectangle(
                data, {left, near, left + static_cast<float>(Step) * scale, near + static_cast<float>(Step) * scale},
                {part(uv.x, uv.z, x), part(uv.y, uv.w, y), part(uv.x, uv.z, x + Step), part(uv.y, uv.w, y + Step)});
            for (const auto step :
                 {MapPosStruct(0, 0), MapPosStruct(0, Step), MapPosStruct(Step, Step), MapPosStruct(Step, 0)})
                data.Colors.push_back(ColorAt(corner + MapPosStruct(x, y) + step));
        }
    node.Transform()->SetLocalPosition({static_cast<float>(corner.X) * scale, 0, static_cast<float>(corner.Y) * scale});
    node.Get<MeshFilter>()->Mesh->SetData(std::move(data));
}

/// Adds the picture of a tile to the mesh of all tiles.
void GlobalMapBuilder::AddTile(MeshData& data, const MapTile& tile, MapPosStruct cell) const {
    const int32_t index = ChoosePicture(tile, cell);
    if (index < 0) return;
    const auto scale = static_cast<float>(Controller->Scale * CellsPerTile);
    // Choose a size and a shift that look random, but are always equal for the same cell.
    const auto chance = [cell](uint32_t factor) {
        const auto mixed =
            (static_cast<uint32_t>(cell.X) * 83'492'791u + static_cast<uint32_t>(cell.Y) * factor) * 2'654'435'761u;
        return static_cast<float>(mixed >> 16) / 32'768 - 1;  // from -1 to 1
    };
    const float toMiddle = static_cast<float>(tile.Size - 1) / 2;  // from the first cell to the middle of all cells
    const float x = static_cast<float>(cell.X) + toMiddle + tile.Shift * chance(19'349'663u),
                y = static_cast<float>(cell.Y) + toMiddle + tile.Shift * chance(50'331'653u);
    const float cellsPerPixel = (tile.Shift > 0 ? 1 + 0.12f * chance(12'582'917u) : 1) / Picture->PixelsPerUnit;
    const auto& piece = *Pieces[index];
    const auto middle = piece.Part.Min() + piece.Middle;
    const Vector2 whole(static_cast<float>(Picture->Texture->Width()), static_cast<float>(Picture->Texture->Height()));
    const auto add = [&](const Rect& used) {
        const auto low = used.Min(), high = used.Max();
        const auto from = (low - middle) * cellsPerPixel, to = (high - middle) * cellsPerPixel;
        AddRectangle(data, {(x + from.x) * scale, (y + from.y) * scale, (x + to.x) * scale, (y + to.y) * scale},
                     {low.x / whole.x, low.y / whole.y, high.x / whole.x, high.y / whole.y}, tile.RotationDegree / 90);
    };
    // The used parts of a rotated picture are at other sides, so draw all of it.
    if (tile.RotationDegree != 0)
        add(piece.Part);
    else
        for (const auto& used : _usedParts[static_cast<size_t>(index)]) add(used);
}

/// Builds the mesh with everything on the grass. Near things cover those behind them, so the farthest row comes first.
void GlobalMapBuilder::BuildTiles() {
    // This loads a large picture, so do it when the map is shown for the first time, and not when the game starts.
    if (_usedParts.empty()) FindUsedParts();
    MeshData data;
    if (!_chunks.empty()) {
        MapPosStruct from(INT_MAX, INT_MAX), to(INT_MIN, INT_MIN);
        for (const auto& [place, chunk] : _chunks) {
            from = {std::min(from.X, place.first * ChunkSize), std::min(from.Y, place.second * ChunkSize)};
            to = {std::max(to.X, (place.first + 1) * ChunkSize), std::max(to.Y, (place.second + 1) * ChunkSize)};
        }
        for (const bool isFlat : {true, false})  // trees and mountains cover roads and rivers
            for (int32_t y = to.Y - 1; y >= from.Y; --y)
                for (int32_t x = from.X; x < to.X; ++x)
                    if (const auto* tile = TileAt({x, y}); tile && (tile->Joined > 0) == isFlat)
                        AddTile(data, *tile, {x, y});
    }
    _tiles->Get<MeshFilter>()->Mesh->SetData(std::move(data));
}

}
