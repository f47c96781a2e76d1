#pragma once

#include <cstdint>

#include "model/map/MapManager.h"
#include "model/map/MapOutput.h"
#include "net/WrapperCmd.h"
#include "services/game/GameCmd.h"

namespace vantrel {

/// Loads what the map shows in a rectangle: from the server what isn't in the caches, or is there for too long, and
/// with it the notes of all that it names.
class MapCmd : public WrapperCmd<MapCmd, MapRect, MapOutput> {
public:
    void Execute() override;

protected:
    /// The name is the server's method, too.
    MapCmd(const String& name, MapCacheTypeId type, const MapRect& rect);

    /// Brings the notes into the caches; then comes `OnLoaded`.
    virtual void Load();
    virtual Ref<MapOutput> FromCaches() const;
    void OnLoaded();
    void OnRequestStart();

private:
    void GetMissingNotes();

    const MapCacheTypeId _type;
};

/// Bases and locations.
class GetMapCmd : public MapCmd {
public:
    explicit GetMapCmd(const MapRect& rect) : MapCmd("GetMap", MapCacheTypeId::Map, rect) {}
};

/// Towers and alliances' cities.
class GetTowersMapCmd : public MapCmd {
public:
    explicit GetTowersMapCmd(const MapRect& rect) : MapCmd("GetTowersMap", MapCacheTypeId::TowersMap, rect) {}

protected:
    Ref<MapOutput> FromCaches() const override;
};

/// Bases, locations and marches, of blocks that the server keeps up to date from then on; see `TrackedMapManager`.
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
/// Asks how large the map is, for the `MapManager`.
class GetMapSizeCmd : public GameCmd<GetMapSizeCmd, Void, MapSizeOutput> {
public:
    explicit GetMapSizeCmd(MapCacheTypeId type)
        : GameCmd(type == MapCacheTypeId::TowersMap ? "GetTowersMapSize" : "GetMapSize"), _type(type) {}

protected:
    void OnOk(const Ref<MapSizeOutput>& output) override;

private:
    const MapCacheTypeId _type;
};

class GetFreeUsersMapInput : public Object {
    VANTREL_OBJECT(GetFreeUsersMapInput)
    Ref<MapPos> Position;
    int32_t Radius = 0;
};
/// Fetches the notes of players around a cell whose places are free to be taken.
class GetFreeUsersMapCmd : public GameCmd<GetFreeUsersMapCmd, GetFreeUsersMapInput, MapNotes> {
public:
    GetFreeUsersMapCmd(const MapPos& position, int32_t radius);

protected:
    void OnOk(const Ref<MapNotes>& output) override;
};

}
