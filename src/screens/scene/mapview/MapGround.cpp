#include "screens/scene/mapview/MapGround.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(MapTile, Object, "Assets.Mobile.View.MainScene.Map.MapTile", FIELD(Place), FIELD(Others),
             FIELD(Joined), FIELD(Around), FIELD(RotationDegree), FIELD(Greenness), FIELD(Kind))
VANTREL_TYPE(GlobalMapBuilder, Component, "Assets.Mobile.View.MainScene.Map.GlobalMapBuilder",
    FIELD(Controller), FIELD(Picture), FIELD(PictureRows), FIELD(Tiles), FIELD(Outside), FIELD(Missing), FIELD(Border),
    FIELD(CellsPerTile), FIELD(ChunkSize), FIELD(SortingOrder), FIELD(Green), FIELD(Dry), FIELD(Shade))

void GlobalMapBuilder::WhenCreated() {
    _pattern = TilesMapDescriptor::Instance();
    _material = New<Material>();
    _material->SetMainTexture(Picture->Texture);
    _isBarePlain = IsPlain(*Tiles[0]);
    FindGreenLand();
}

void GlobalMapBuilder::WhenEnabled() {
    Controller->RectChanged.Subscribe(_onMoved);
    _hasMoved = true;
}

void GlobalMapBuilder::WhenDisabled() { Controller->RectChanged.Unsubscribe(_onMoved); }

/// Adds `change` to the number of objects on each of these cells. Cells with objects have no decorations, so the ground
/// is rebuilt where a cell gets its first object or loses its last one.
void GlobalMapBuilder::ChangeObjectCount(const MapRectStruct& cells, int32_t change) {
    for (int32_t x = cells.X1; x <= cells.X2; ++x)
        for (int32_t y = cells.Y1; y <= cells.Y2; ++y) {
            const int32_t count = _objectCounts.GetValueOrDefault({x, y}) + change;
            if (count > 0)
                _objectCounts.Set({x, y}, count);
            else
                _objectCounts.Remove({x, y});
            const bool isFirstAdded = change > 0 && count == 1, isLastRemoved = change < 0 && count == 0;
            if (!isFirstAdded && !isLastRemoved) continue;
            Rebuild({x, y});
            // Pictures of equal neighbours are joined, so also rebuild the neighbours.
            for (const auto way : Neighbours) Rebuild(MapPosStruct(x, y) + way);
        }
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

/// Returns the type of ground on a cell, or null if nothing is drawn there. The ground repeats a pattern. Below objects
/// on the map, bare ground replaces decorations.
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
    const auto* bareGround = Tiles[0].Get();
    const bool isDecoration = tile->Kind == MapTile::DescriptionType::Description;
    if (isDecoration && _objectCounts.ContainsKey(cell)) tile = bareGround;
    return tile->Kind == MapTile::DescriptionType::Empty ? nullptr : tile;
}

bool GlobalMapBuilder::IsRoad(MapPosStruct cell) const {
    const auto* tile = TileAt(cell);
    return tile && tile->Around > 0;  // only roads lead around objects
}

/// Returns a node for a chunk of the ground. Uses a hidden node again if there is one, otherwise creates one.
Link<SceneNode> GlobalMapBuilder::TakeNode() {
    if (!_unused.empty()) {
        const auto node = _unused.back();
        _unused.pop_back();
        node->SetActive(true);
        return node;
    }
    const auto node = SceneNode::Create("Chunk", Node());
    node->SetLayer(Node()->Layer());
    node->Add<MeshFilter>()->Mesh = New<Mesh>();
    const auto renderer = node->Add<MeshRenderer>();
    renderer->SetSharedMaterial(_material);
    renderer->SortingOrder = SortingOrder;
    return node;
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
        Fill(*chunk.node, {place.first * ChunkSize, place.second * ChunkSize});
    }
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
        // `Joined` is the index of the first of 15 pictures, one for each combination of joined neighbours. Cells with
        // objects use 15 other pictures, which start at `Around`. For example, they show a road that leads around the
        // object.
        const int32_t first = tile.Around > 0 && _objectCounts.ContainsKey(cell) ? tile.Around : tile.Joined;
        if (joinedNeighbours > 0) return first + joinedNeighbours - 1;
    }
    // The tile has its own picture, `Place`, and can have similar ones in `Others`.
    const int32_t othersCount = tile.Others ? tile.Others.Count() : 0;
    // Choose a picture by the cell's position. The choice looks random, but a cell always gets the same picture.
    const auto mixed = (static_cast<uint32_t>(cell.X) * 73'856'093u) ^ (static_cast<uint32_t>(cell.Y) * 19'349'663u);
    const auto choice = static_cast<int32_t>((mixed >> 8) % static_cast<uint32_t>(othersCount + 1));
    return choice == othersCount ? tile.Place : tile.Others[choice];
}

/// Returns the part of the texture that contains the picture with this index: left, bottom, right, top. The texture
/// contains `PictureRows` rows with `PictureRows` pictures each, starting at the upper left.
Vector4 GlobalMapBuilder::UvOf(int32_t index) const {
    const auto uv = Picture->OuterUv();
    const float width = (uv.z - uv.x) / static_cast<float>(PictureRows),
                height = (uv.w - uv.y) / static_cast<float>(PictureRows);
    const float left = uv.x + width * static_cast<float>(index % PictureRows);
    const float bottom = uv.w - height * static_cast<float>(index / PictureRows + 1);
    // Leave out the edge of the picture. Otherwise the neighbouring pictures in the texture would be visible from a
    // distance.
    const float inset = 4 / static_cast<float>(Picture->Texture->Width());
    return {left + inset, bottom + inset, left + width - inset, bottom + height - inset};
}

/// Returns true if all pixels of a tile have the same colour. A chunk of such tiles can be drawn as one large square.
bool GlobalMapBuilder::IsPlain(const MapTile& tile) const {
    const auto& texture = *Picture->Texture;
    const auto width = static_cast<float>(texture.Width()), height = static_cast<float>(texture.Height());
    const auto uv = UvOf(tile.Place);
    const auto left = static_cast<int32_t>(uv.x * width), right = static_cast<int32_t>(uv.z * width);
    const auto low = static_cast<int32_t>(uv.y * height), high = static_cast<int32_t>(uv.w * height);
    for (int32_t y = low; y < high; ++y)
        for (int32_t x = left; x < right; ++x)
            if (texture.At(x, y) != texture.At(left, low)) return false;
    return true;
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

/// Returns the colour by which the ground is multiplied at the lower left corner of a cell. The colours change evenly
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
    // Shorter waves form the shades of clouds. Between them, the sun makes green land look brighter and warmer.
    const float clouds = std::cos(1.1f * x + 0.45f * y + 4.0f) + std::cos(0.5f * x - 0.95f * y + 0.5f);
    const float sun = std::clamp(-0.8f * clouds, 0.0f, 0.6f);
    return Lerp(Green, Dry, std::max(dryness, sun)) * Lerp(Color::White(), Shade, std::clamp(clouds, 0.0f, 1.0f));
}

/// Adds a square to the mesh of the ground. `left`, `near` and `size` are in units of the scene. `uv` is the part of
/// the texture on the square. `turns` is the number of rotations by 90 degrees.
static void AddSquare(MeshData& data, float left, float near, float size, const Vector4& uv, int32_t turns) {
    const auto first = static_cast<uint32_t>(data.Vertices.size());
    for (const auto at : {Vector3{left, 0, near}, Vector3{left, 0, near + size}, Vector3{left + size, 0, near + size},
                          Vector3{left + size, 0, near}})
        data.Vertices.push_back(at);
    const std::array<Vector2, 4> corners{Vector2{uv.x, uv.y}, {uv.x, uv.w}, {uv.z, uv.w}, {uv.z, uv.y}};
    for (int32_t i = 0; i < 4; ++i) data.Uvs.push_back(corners[static_cast<size_t>((i + turns) % 4)]);
    for (const uint32_t i : {0, 1, 2, 2, 3, 0}) data.Triangles.push_back(first + i);
}

/// Builds the mesh for one chunk of the ground. `corner` is the tile at its lower left corner.
void GlobalMapBuilder::Fill(SceneNode& node, MapPosStruct corner) const {
    const auto scale = static_cast<float>(Controller->Scale * CellsPerTile);
    MeshData data;
    // Adds a square that is `width` tiles wide. The position of a tile is its centre, so the square starts half a tile
    // before it.
    const auto addTiles = [&](int32_t x, int32_t y, int32_t width, const Vector4& uv, int32_t turns) {
        AddSquare(data, (static_cast<float>(x) - 0.5f) * scale, (static_cast<float>(y) - 0.5f) * scale,
                  static_cast<float>(width) * scale, uv, turns);
        const auto from = corner + MapPosStruct(x, y);
        for (const auto step :
             {MapPosStruct(0, 0), MapPosStruct(0, width), MapPosStruct(width, width), MapPosStruct(width, 0)})
            data.Colors.push_back(ColorAt(from + step));
    };
    std::vector<const MapTile*> tiles;
    for (int32_t x = 0; x < ChunkSize; ++x)
        for (int32_t y = 0; y < ChunkSize; ++y) tiles.push_back(TileAt(corner + MapPosStruct(x, y)));
    // Most of the ground is bare. If bare ground has only one colour, draw it as one large square below the other
    // tiles. But a tile that is null must stay empty, so a chunk with such a tile gets no large square.
    const bool drawsLargeSquare = _isBarePlain && std::ranges::find(tiles, nullptr) == tiles.end();
    const auto* bare = drawsLargeSquare ? Tiles[0].Get() : nullptr;
    if (bare) {
        const auto uv = UvOf(bare->Place);  // a single point of the picture is enough for one colour
        constexpr int32_t NoTurn = 0;
        addTiles(0, 0, ChunkSize, {uv.x, uv.y, uv.x, uv.y}, NoTurn);
    }
    for (int32_t i = 0; i < ChunkSize * ChunkSize; ++i) {
        const int32_t x = i / ChunkSize, y = i % ChunkSize;
        // The large square already shows the bare tiles.
        if (const auto* tile = tiles[static_cast<size_t>(i)]; tile && tile != bare)
            addTiles(x, y, 1, UvOf(ChoosePicture(*tile, corner + MapPosStruct(x, y))), tile->RotationDegree / 90);
    }
    node.Transform()->SetLocalPosition({static_cast<float>(corner.X) * scale, 0, static_cast<float>(corner.Y) * scale});
    node.Get<MeshFilter>()->Mesh->SetData(std::move(data));
}

}
