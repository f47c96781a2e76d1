#pragma once

#include "base/List.h"
#include "net/WrapperCmd.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class GeneralsResultDto;
class Location;
class LocationGameData;
class UserNote;

class LocationDto : public Object {
    VANTREL_OBJECT(LocationDto)
    int64_t LocationId = 0;
    Ref<LocationGameData> GameData;
    List<Ref<GeneralsResultDto>> Generals;  // the generals of the units at this location

    Ref<Location> ToLocation() const;
};

class GetOwnLocationsInput : public Object {
    VANTREL_OBJECT(GetOwnLocationsInput)
    List<int64_t> LocationIds;
};

class GetOwnLocationsOutput : public Object {
    VANTREL_OBJECT(GetOwnLocationsOutput)
    List<Ref<LocationDto>> Locations;
    List<Ref<UserNote>> UserNotes;
};

/// Loads locations that are stored on one segment of the game server.
class GetOwnLocationsFromSegmentCmd
    : public GameCmd<GetOwnLocationsFromSegmentCmd, GetOwnLocationsInput, GetOwnLocationsOutput> {
public:
    GetOwnLocationsFromSegmentCmd(const List<int64_t>& ids, int32_t segmentId);

protected:
    void OnOk(const Ref<GetOwnLocationsOutput>& output) override;
};

/// Loads the locations of the player and the alliance, and stores them in the `LocationWrapper`. The locations can be
/// on different segments of the game server.
class GetOwnLocationsCmd : public WrapperCmd<GetOwnLocationsCmd, List<int64_t>, Void> {
public:
    explicit GetOwnLocationsCmd(const List<int64_t>& ids);

    void Execute() override;

private:
    void OnFetched();

    List<Ref<LocationDto>> _loadedLocations;
};

class GetLocationPositionInput : public Object {
    VANTREL_OBJECT(GetLocationPositionInput)
    int32_t TowerNumber = 0;
};
class GetLocationPositionOutput : public Object {
    VANTREL_OBJECT(GetLocationPositionOutput)
    double X = 0;
    double Y = 0;
};
/// Requests the position of the tower with this number. Players use tower numbers to tell each other about a tower.
class GetLocationPositionCmd
    : public GameCmd<GetLocationPositionCmd, GetLocationPositionInput, GetLocationPositionOutput> {
public:
    explicit GetLocationPositionCmd(int32_t towerNumber);
};

}
