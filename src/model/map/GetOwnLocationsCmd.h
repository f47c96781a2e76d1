#pragma once

#include <atomic>
#include <mutex>

#include "base/List.h"
#include "net/WrapperCmd.h"
#include "net/game/GameCmd.h"

namespace vantrel {

class Location;
class LocationGameData;
class UserNote;

class LocationDto : public Object {
    VANTREL_OBJECT(LocationDto)
    int64_t LocationId = 0;
    Ref<LocationGameData> GameData;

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

/// Fetches locations that lie on one segment of the game servers.
class GetOwnLocationsFromSegmentCmd
    : public GameCmd<GetOwnLocationsFromSegmentCmd, GetOwnLocationsInput, GetOwnLocationsOutput> {
public:
    GetOwnLocationsFromSegmentCmd(const List<int64_t>& ids, int32_t segmentId);

protected:
    void OnOk(const Ref<GetOwnLocationsOutput>& output) override;
};

/// Loads locations that the player or his alliance holds into the `LocationWrapper`, whatever segments they lie on.
class GetOwnLocationsCmd : public WrapperCmd<GetOwnLocationsCmd, List<int64_t>, Void> {
public:
    explicit GetOwnLocationsCmd(const List<int64_t>& ids);

    void Execute() override;

private:
    void OnFetched(const GameResponseOf<GetOwnLocationsOutput>& response);
    void Finish();

    List<Ref<Location>> _locations = List<Ref<Location>>::New();
    std::atomic<int32_t> _activeCommands = 0;
    std::mutex _mutex;
};

}
