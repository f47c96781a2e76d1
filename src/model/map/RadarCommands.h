#pragma once

#include "base/List.h"
#include "model/commands/UserCmd.h"
#include "model/map/MapOutput.h"
#include "net/WrapperCmd.h"

namespace vantrel {

/// Requests the locations that the player's radar finds, and stores them in the `LocationWrapper`. Sends no request if
/// the last result is still valid.
class GetRadarLocationsCmd : public UserCmd<GetRadarLocationsCmd, Void, MapNotes> {
public:
    GetRadarLocationsCmd() : UserCmd("GetRadarLocations") {}

    bool ResponseFromCache() const noexcept { return _responseFromCache; }

protected:
    bool OnStarting() override;
    void OnOkFull(const Ref<MapNotes>& found) override { Take(found); }
    void OnOkPartial(const Ref<MapNotes>& found) override { Take(found); }

private:
    void Take(const Ref<MapNotes>& found);

    int32_t _radarLevel = 0;
    bool _responseFromCache = false;
};

/// Loads the locations that the player's radar finds, with current data. Also loads the public data of their owners,
/// and the full data of the player's own locations.
class GetLocationsCmd : public WrapperCmd<GetLocationsCmd, Void, List<Ref<const LocationNote>>> {
public:
    GetLocationsCmd() : WrapperCmd("GetLocationsCmd") {}

    void Execute() override;

private:
    void LoadFreshNotes(const GetRadarLocationsCmd& radar);
    void LoadOccupants();
    void LoadAlliances(const List<int64_t>& occupantIds);
    void LoadOwnLocations();
};

}
