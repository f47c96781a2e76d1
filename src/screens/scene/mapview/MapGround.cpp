#include "screens/scene/mapview/MapGround.h"

#include <algorithm>
#include <array>

#include "base/Number.h"
#include "base/Register.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/nodes/SceneNode.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(MapTile, Object, "Assets.Mobile.View.MainScene.Map.MapTile", FIELD(Place), FIELD(Others),
             FIELD(RotationDegree), FIELD(Kind))
VANTREL_TYPE(GlobalMapBuilder, Component, "Assets.Mobile.View.MainScene.Map.GlobalMapBuilder",
    FIELD(Controller), FIELD(Picture), FIELD(PictureRows), FIELD(Tiles), FIELD(Outside), FIELD(Missing), FIELD(Border),
    FIELD(CellsPerTile), FIELD(ChunkSize), FIELD(SortingOrder))

void GlobalMapBuilder::WhenCreated() {
    _pattern = TilesMapDescriptor::Instance();
    _material = New<Material>();
    _material->SetMainTexture(Picture->Texture);
    _isBarePlain = IsPlain(*Tiles[0]);
}

void GlobalMapBuilder::WhenEnabled() {
    Controller->RectChanged.Subscribe(_onMoved);
    _hasMoved = true;
}

void GlobalMapBuilder::WhenDisabled() { Controller->RectChanged.Unsubscribe(_onMoved); }

/// Keeps decorations off cells on which something stands. A negative count frees the cells again.
void GlobalMapBuilder::Reserve(const MapRectStruct& cells, int32_t count) {
    for (int32_t x = cells.X1; x <= cells.X2; ++x)
        for (int32_t y = cells.Y1; y <= cells.Y2; ++y) {
            const int32_t sum = _reserved.GetValueOrDefault({x, y}) + count;
            if (sum > 0)
                _reserved.Set({x, y}, sum);
            else
                _reserved.Remove({x, y});
            const auto chunk = _chunks.find({FloorDivide(x, ChunkSize), FloorDivide(y, ChunkSize)});
            const bool isFirstOrLast = sum == (count > 0 ? 1 : 0);
            if (chunk == _chunks.end() || !isFirstOrLast) continue;
            chunk->second.isStale = true;
            _hasStale = true;
        }
}

void GlobalMapBuilder::SetBounds(const MapRectStruct& map, const MapRectStruct& hole) {
    if (map == _map && hole == _hole) return;
    _map = map;
    _hole = hole;
    for (auto& [place, chunk] : _chunks) chunk.isStale = true;
    _hasStale = true;
}

/// Returns the tile for a cell outside the map: its border or the ground beyond.
int32_t GlobalMapBuilder::TypeBeyondMap(MapPosStruct cell) const {
    const int32_t x = cell.X - std::max(_map.X1, std::min(cell.X, _map.X2));
    const int32_t y = cell.Y - std::max(_map.Y1, std::min(cell.Y, _map.Y2));
    if (Border == 0 || std::max(std::abs(x), std::abs(y)) > 1) return Outside;
    static constexpr std::pair<int32_t, int32_t> Sides[] = {{0, 1}, {-1, 0}, {0, -1},  {1, 0},
                                                            {1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    return Border + static_cast<int32_t>(std::ranges::find(Sides, std::pair(x, y)) - std::begin(Sides));
}

/// Returns the tile that covers a cell, or null for an empty one.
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
    if (tile->Kind == MapTile::DescriptionType::Description && _reserved.ContainsKey(cell)) tile = Tiles[0].Get();
    return tile->Kind == MapTile::DescriptionType::Empty ? nullptr : tile;
}

/// Returns a node for a square of the ground. Unused nodes are used again.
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

/// Creates the squares of the ground that the camera now sees, and hides the others.
void GlobalMapBuilder::Follow() {
    const auto& seen = Controller->CurrentRect();
    const int32_t width = ChunkSize * CellsPerTile;
    const MapRectStruct wanted(FloorDivide(seen.X1, width), FloorDivide(seen.X2, width), FloorDivide(seen.Y1, width),
                               FloorDivide(seen.Y2, width));
    std::erase_if(_chunks, [&](auto& entry) {
        if (wanted.Contains({entry.first.first, entry.first.second})) return false;
        entry.second.node->SetActive(false);
        _unused.push_back(entry.second.node);
        return true;
    });
    for (int32_t x = wanted.X1; x <= wanted.X2; ++x)
        for (int32_t y = wanted.Y1; y <= wanted.Y2; ++y)
            if (auto& chunk = _chunks[{x, y}]; !chunk.node) {
                chunk.node = TakeNode();
                _hasStale = true;
            }
}

void GlobalMapBuilder::EachFrame() {
    const bool hasCameraMoved = std::exchange(_hasMoved, false);
    if (hasCameraMoved) Follow();
    const bool hasStaleChunks = std::exchange(_hasStale, false);
    if (!hasStaleChunks) return;
    for (auto& [place, chunk] : _chunks)
        if (std::exchange(chunk.isStale, false)) Fill(*chunk.node, {place.first * ChunkSize, place.second * ChunkSize});
}

/// Chooses one of the tile's pictures for this cell, so that no pattern is visible.
static int32_t PlaceOf(const MapTile& tile, MapPosStruct cell) {
    const int32_t count = tile.Others ? tile.Others.Count() : 0;
    const auto mixed = (static_cast<uint32_t>(cell.X) * 73'856'093u) ^ (static_cast<uint32_t>(cell.Y) * 19'349'663u);
    const auto turn = static_cast<int32_t>((mixed >> 8) % static_cast<uint32_t>(count + 1));
    return turn == count ? tile.Place : tile.Others[turn];
}

/// Returns which part of the picture a tile shows.
Vector4 GlobalMapBuilder::UvOf(const MapTile& tile, MapPosStruct cell) const {
    const int32_t place = PlaceOf(tile, cell);
    const auto uv = Picture->OuterUv();
    const float width = (uv.z - uv.x) / static_cast<float>(PictureRows),
                height = (uv.w - uv.y) / static_cast<float>(PictureRows);
    const float left = uv.x + width * static_cast<float>(place % PictureRows);
    const float low = uv.w - height * static_cast<float>(place / PictureRows + 1);
    // Leave out the edge of the picture. Otherwise its neighbours would be visible there from a distance.
    const float inset = 4 / static_cast<float>(Picture->Texture->Width());
    return {left + inset, low + inset, left + width - inset, low + height - inset};
}

/// Returns true if a tile has a single colour.
bool GlobalMapBuilder::IsPlain(const MapTile& tile) const {
    const auto& texture = *Picture->Texture;
    const auto width = static_cast<float>(texture.Width()), height = static_cast<float>(texture.Height());
    const auto uv = UvOf(tile);
    const auto left = static_cast<int32_t>(uv.x * width), right = static_cast<int32_t>(uv.z * width);
    const auto low = static_cast<int32_t>(uv.y * height), high = static_cast<int32_t>(uv.w * height);
    for (int32_t y = low; y < high; ++y)
        for (int32_t x = left; x < right; ++x)
            if (texture.At(x, y) != texture.At(left, low)) return false;
    return true;
}

/// Builds the mesh for one square of the ground.
void GlobalMapBuilder::Fill(SceneNode& node, MapPosStruct corner) const {
    const auto scale = static_cast<float>(Controller->Scale * CellsPerTile);
    MeshData data;
    const auto add = [&](int32_t x, int32_t y, int32_t cells, const Vector4& uv, int32_t turns) {
        const auto first = static_cast<uint32_t>(data.Vertices.size());
        const float left = (static_cast<float>(x) - 0.5f) * scale, near = (static_cast<float>(y) - 0.5f) * scale;
        const float size = static_cast<float>(cells) * scale;
        for (const auto at : {Vector3{left, 0, near}, Vector3{left, 0, near + size},
                              Vector3{left + size, 0, near + size}, Vector3{left + size, 0, near}})
            data.Vertices.push_back(at);
        const std::array<Vector2, 4> corners{Vector2{uv.x, uv.y}, {uv.x, uv.w}, {uv.z, uv.w}, {uv.z, uv.y}};
        for (int32_t i = 0; i < 4; ++i) data.Uvs.push_back(corners[static_cast<size_t>((i + turns) % 4)]);
        for (const uint32_t i : {0, 1, 2, 2, 3, 0}) data.Triangles.push_back(first + i);
    };
    std::vector<const MapTile*> tiles;
    for (int32_t x = 0; x < ChunkSize; ++x)
        for (int32_t y = 0; y < ChunkSize; ++y) tiles.push_back(TileAt(corner + MapPosStruct(x, y)));
    // Most of the ground is bare and has one colour. Draw it as one large square below the other tiles.
    const auto* bare = _isBarePlain && std::ranges::find(tiles, nullptr) == tiles.end() ? Tiles[0].Get() : nullptr;
    if (bare) {
        const auto uv = UvOf(*bare);
        add(0, 0, ChunkSize, {uv.x, uv.y, uv.x, uv.y}, 0);
    }
    for (int32_t i = 0; i < ChunkSize * ChunkSize; ++i) {
        const int32_t x = i / ChunkSize, y = i % ChunkSize;
        if (const auto* tile = tiles[static_cast<size_t>(i)]; tile && tile != bare)
            add(x, y, 1, UvOf(*tile, corner + MapPosStruct(x, y)), tile->RotationDegree / 90);
    }
    node.Transform()->SetLocalPosition({static_cast<float>(corner.X) * scale, 0, static_cast<float>(corner.Y) * scale});
    node.Get<MeshFilter>()->Mesh->SetData(std::move(data));
}

}
