#pragma once

#include <map>
#include <vector>

#include "base/Dictionary.h"
#include "engine/graphics/Sprite.h"
#include "screens/scene/mapview/ScrollMapController.h"

namespace vantrel {

class Material;
class MapTile;

/// The ground of the world map, as far as the camera sees it. Its pattern is that of the `TilesMapDescriptor`, over and
/// over again; what stands on the map has bare ground below it.
///
///     GlobalMapBuilder: {Controller: ":UUIScrollMapController", Picture: Pictures/Map/Ground, Tiles: [{}, {Place: 4}]}
class GlobalMapBuilder : public Component {
    VANTREL_OBJECT(GlobalMapBuilder)
public:
    Link<UUIScrollMapController> Controller;
    /// Of all tiles, in rows from the top, as many across as there are rows.
    Link<Sprite> Picture;
    int32_t PictureRows = 4;
    /// By the pattern's numbers. The first is bare ground.
    List<Ref<MapTile>> Tiles;
    /// Their numbers for cells beyond the map, and for those in its hole.
    int32_t Outside = 0, Missing = 0;
    /// The first of eight for the cells right beyond the map: above, to the left, below and to the right of it, then
    /// its corners, from the upper right one. 0 for none.
    int32_t Border = 0;
    /// How many cells a tile is wide: more where all is seen from afar, and the ground is only for the eye.
    int32_t CellsPerTile = 1;
    /// Tiles are laid in squares of so many on each side.
    int32_t ChunkSize = 8;
    int32_t SortingOrder = -10;

    // Each call of the first is taken back by one of the second.
    void AddReserved(const MapRectStruct& cells) { Reserve(cells, 1); }
    void RemoveReserved(const MapRectStruct& cells) { Reserve(cells, -1); }
    /// Zeros for what isn't known.
    void SetBounds(const MapRectStruct& map, const MapRectStruct& hole);
    /// What is laid at a cell; null for nothing.
    const MapTile* TileAt(MapPosStruct cell) const;

private:
    struct Chunk {
        Link<SceneNode> node;
        bool isStale = true;
    };

    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    void EachFrame() override;
    void Reserve(const MapRectStruct& cells, int32_t count);
    void Follow();
    Link<SceneNode> TakeNode();
    /// In the texture: left, bottom, right, top.
    Vector4 UvOf(const MapTile& tile, MapPosStruct cell = {}) const;
    bool IsPlain(const MapTile& tile) const;
    int32_t TypeBeyondMap(MapPosStruct cell) const;
    void Fill(SceneNode& node, MapPosStruct corner) const;

    Ref<class TilesMapDescriptor> _pattern;
    Link<Material> _material;
    bool _isBarePlain = false;
    std::map<std::pair<int32_t, int32_t>, Chunk> _chunks;  // by their places among chunks
    std::vector<Link<SceneNode>> _unused;
    Dictionary<MapPosStruct, int32_t> _reserved = Dictionary<MapPosStruct, int32_t>::New();
    MapRectStruct _map, _hole;
    bool _hasMoved = true, _hasStale = false;
    void OnMoved() { _hasMoved = true; }
    const Action<> _onMoved{this, &GlobalMapBuilder::OnMoved};
};

/// How a kind of ground looks.
class MapTile : public Object {
    VANTREL_OBJECT(MapTile)
public:
    VANTREL_NESTED_ENUM(DescriptionType, int32_t, Description = 0, Empty = 1, Immutable = 2)

    /// In the picture.
    int32_t Place = 0;
    /// Those of more that look alike: cells take turns.
    List<int32_t> Others;
    /// A quarter turn for each 90.
    int32_t RotationDegree = 0;
    /// Whether it gives way to what stands there, is never laid, or stays in any case.
    DescriptionType Kind = DescriptionType::Description;
};

}
