#pragma once

#include <array>
#include <map>
#include <vector>

#include "base/Dictionary.h"
#include "engine/graphics/Sprite.h"
#include "screens/scene/mapview/ScrollMapController.h"

namespace vantrel {

class Material;
class MapPiece;
class MapTile;
struct MeshData;

/// Draws the ground of the world map in the visible area: grass, and over it roads, rivers, woods and mountains.
/// `TilesMapDescriptor` contains the pattern of the ground, which is repeated over the whole map. Below objects on the
/// map, there is only grass.
///
/// The pictures are larger than a cell, so that the trees of neighbouring cells overlap and form one wood.
///
///     from: Map/Pieces
///     GlobalMapBuilder: {Grass: Pictures/Map/Grass, Tiles: [{}, {Place: 4}]}
class GlobalMapBuilder : public Component {
    VANTREL_OBJECT(GlobalMapBuilder)
public:
    /// The steps from a cell to its four neighbours: above, right, below, left.
    static constexpr std::array<MapPosStruct, 4> Neighbours{{{0, 1}, {1, 0}, {0, -1}, {-1, 0}}};

    Link<UUIScrollMapController> Controller;
    /// Covers a chunk.
    Link<Sprite> Grass;
    /// The picture with all pieces. Its `PixelsPerUnit` is the width of a cell in pixels.
    Link<Sprite> Picture;
    /// The pictures of the tiles. `tools/art/land.py` writes them into the template `Map/Pieces`.
    List<Ref<MapPiece>> Pieces;
    /// The types of ground. `TilesMapDescriptor` contains indices in this list. The first type is only grass.
    List<Ref<MapTile>> Tiles;
    /// Indices in `Tiles`. `Outside`: the ground outside the map. `Missing`: the ground in the hole within the map (see
    /// `SetBounds`).
    int32_t Outside = 0, Missing = 0;
    /// The index of the first of eight types of ground for the border of the map. Their order is: above, left, below,
    /// right, and then the corners, starting with the upper right one. 0 if there is no border.
    int32_t Border = 0;
    /// The width of a tile in cells. It is larger on maps that show a large area.
    int32_t CellsPerTile = 1;
    /// The number of tiles on each side of a chunk. The ground is built in such square chunks.
    int32_t ChunkSize = 8;
    int32_t SortingOrder = -10;
    /// The grass is multiplied by these colours: by `Green` near water and woods, and by `Dry` in dry regions. In the
    /// shade of clouds, it is also multiplied by `Shade`.
    Color Green = Color::White(), Dry = Color::White(), Shade = Color::White();

    // Call `AddReserved` when an object appears on these cells. The ground below it then stays bare until
    // `RemoveReserved` is called with the same cells.
    void AddReserved(const MapRectStruct& cells) { ChangeObjectCount(cells, 1); }
    void RemoveReserved(const MapRectStruct& cells) { ChangeObjectCount(cells, -1); }
    // Call `AddRoute` when troops start to march from one cell to the other. There are no mountains on their route
    // until `RemoveRoute` is called with the same cells.
    void AddRoute(MapPosStruct from, MapPosStruct to) { ChangeRouteCount(from, to, 1); }
    void RemoveRoute(MapPosStruct from, MapPosStruct to) { ChangeRouteCount(from, to, -1); }
    /// `map` is the area of the map, and `hole` is an area without land inside it. Pass `MapRectStruct()` for an area
    /// that isn't known yet.
    void SetBounds(const MapRectStruct& map, const MapRectStruct& hole);
    /// Returns the type of ground on a cell, or null if nothing is drawn there.
    const MapTile* TileAt(MapPosStruct cell) const;
    bool IsRoad(MapPosStruct cell) const;
    bool IsWater(MapPosStruct cell) const;
    bool HasObject(MapPosStruct cell) const { return _objectCounts.ContainsKey(cell); }

private:
    struct Chunk {
        Link<SceneNode> node;
        bool isStale = true;
    };

    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    void EachFrame() override;
    void ChangeObjectCount(const MapRectStruct& cells, int32_t change);
    void ChangeRouteCount(MapPosStruct from, MapPosStruct to, int32_t change);
    void ChangeCount(Dictionary<MapPosStruct, int32_t>& counts, MapPosStruct cell, int32_t change);
    void Rebuild(MapPosStruct cell);
    void UpdateVisibleChunks();
    Link<SceneNode> CreateNode(const Link<Sprite>& picture, int32_t sortingOrder) const;
    Link<SceneNode> TakeNode();
    int32_t ChoosePicture(const MapTile& tile, MapPosStruct cell) const;
    bool HasRoomFor(const MapTile& tile, MapPosStruct cell) const;
    int32_t TypeBeyondMap(MapPosStruct cell) const;
    void FindGreenLand();
    void FindUsedParts();
    float CloudsAt(MapPosStruct corner) const;
    Color32 ColorAt(MapPosStruct corner) const;
    void FillGrass(SceneNode& node, MapPosStruct corner) const;
    void AddTile(MeshData& data, const MapTile& tile, MapPosStruct cell) const;
    void BuildTiles();

    Ref<class TilesMapDescriptor> _pattern;
    /// Shows all visible tiles over the grass.
    Link<SceneNode> _tiles;
    /// The parts of each piece that aren't transparent, in pixels of `Picture`.
    std::vector<std::vector<Rect>> _usedParts;
    /// How green the land is at the lower left corner of each cell of the pattern, from 0 to 1.
    std::vector<float> _greenLand;
    std::map<std::pair<int32_t, int32_t>, Chunk> _chunks;  // the key is the position in the grid of chunks
    std::vector<Link<SceneNode>> _unused;
    Dictionary<MapPosStruct, int32_t> _objectCounts = Dictionary<MapPosStruct, int32_t>::New();
    Dictionary<MapPosStruct, int32_t> _routeCounts = Dictionary<MapPosStruct, int32_t>::New();
    MapRectStruct _map, _hole;
    bool _hasMoved = true, _hasStale = false;
    void OnMoved() { _hasMoved = true; }
    const Action<> _onMoved{this, &GlobalMapBuilder::OnMoved};
};

/// A part of the picture with all tiles.
class MapPiece : public Object {
    VANTREL_OBJECT(MapPiece)
public:
    /// The position in the picture, in pixels.
    Rect Part;
    /// The point that is in the middle of the cells, in pixels from the lower left corner of `Part`.
    Vector2 Middle;
};

/// A type of ground.
class MapTile : public Object {
    VANTREL_OBJECT(MapTile)
public:
    VANTREL_NESTED_ENUM(DescriptionType, int32_t, Description = 0, Empty = 1, Immutable = 2)

    /// The index in `GlobalMapBuilder::Pieces`. -1 if there is only grass.
    int32_t Place = -1;
    /// Indices of similar tiles. They are used alternately, so that the ground looks less regular.
    List<int32_t> Others;
    /// The number of cells that the tile covers in each direction. The cell in the pattern is the lower left one.
    int32_t Size = 1;
    /// The index of the first of 15 tiles for ground that continues on neighbouring cells, for example a river. 0 if
    /// there are none. Each tile fits other neighbours of the same type. Its number is the sum of these neighbours: 1
    /// for the upper, 2 for the right, 4 for the lower and 8 for the left one. For example, tile 5 (1 + 4) continues
    /// above and below.
    int32_t Joined = 0;
    /// Vehicles drive on roads.
    bool IsRoad = false;
    /// There are waves on water.
    bool IsWater = false;
    /// True if troops can't cross this ground, for example mountains. It isn't drawn on the routes of marches.
    bool IsHigh = false;
    /// How far the picture can be away from the middle of its cell, in cells. With a value above 0, the size also
    /// varies a little, so that the map doesn't look like a grid.
    float Shift = 0;
    /// The rotation in degrees. It is a multiple of 90.
    int32_t RotationDegree = 0;
    /// How green the land around this ground is: from 0, if it can be dry, to 1, for example at a river.
    float Greenness = 0;
    /// Says where this ground is drawn. `Description`: only on cells without objects. `Immutable`: on all cells.
    /// `Empty`: nowhere.
    DescriptionType Kind = DescriptionType::Description;
};

}
