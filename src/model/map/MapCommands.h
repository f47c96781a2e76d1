#pragma once

#include "model/map/MapManager.h"
#include "model/map/MapOutput.h"
#include "net/WrapperCmd.h"
#include "services/game/GameCmd.h"

namespace vantrel {

/// Loads the objects in a rectangle of the map, and the names of the players and alliances to which they belong.
/// Requests only data that isn't cached yet or is outdated.
class MapCmd : public WrapperCmd<MapCmd, MapRect, MapOutput> {
public:
    void Execute() override;

protected:
    /// `name` is the name of this command and of the server's method that it calls.
    MapCmd(const String& name, MapCacheTypeId type, const MapRect& rect);

    /// Loads the objects into the caches, and calls OnLoaded() afterwards.
    virtual void Load();
    virtual Ref<MapOutput> FromCaches() const;
    void OnLoaded();
    void OnRequestStart();

private:
    void GetMissingNotes();

    const MapCacheTypeId _type;
};

/// Loads the bases and locations in a rectangle.
class GetMapCmd : public MapCmd {
public:
    explicit GetMapCmd(const MapRect& rect) : MapCmd("GetMap", MapCacheTypeId::Map, rect) {}
};

/// Loads the towers and alliance cities in a rectangle.
class GetTowersMapCmd : public MapCmd {
public:
    explicit GetTowersMapCmd(const MapRect& rect) : MapCmd("GetTowersMap", MapCacheTypeId::TowersMap, rect) {}

protected:
    Ref<MapOutput> FromCaches() const override;
};

/// Loads the bases, locations and units in a rectangle. From then on, the server sends updates for the blocks in the
/// rectangle; see `TrackedMapManager`.
class GetMapBlocksCmd : public MapCmd {
public:
    explicit GetMapBlocksCmd(const MapRect& rect) : MapCmd("GetMapBlocks", MapCacheTypeId::Map, rect) {}

protected:
    void Load() override;
    Ref<MapOutput> FromCaches() const override;
};

class MapSizeOutput : public Object {
    VANTREL_OBJECT(MapSizeOutput)
    Ref<MapRect> MapSize;
    Ref<MapRect> MissingRect;
};
/// Requests the size of the map and stores it in the `MapManager`.
class GetMapSizeCmd : public GameCmd<GetMapSizeCmd, Void, MapSizeOutput> {
public:
    explicit GetMapSizeCmd(MapCacheTypeId type)
        : GameCmd(type == MapCacheTypeId::TowersMap ? "GetTowersMapSize" : "GetMapSize"), _type(type) {}

protected:
    void OnOk(const Ref<MapSizeOutput>& output) override;

private:
    const MapCacheTypeId _type;
};

}
