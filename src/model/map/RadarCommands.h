#pragma once

#include "base/List.h"
#include "model/commands/UserCmd.h"
#include "model/map/MapOutput.h"
#include "net/WrapperCmd.h"

namespace vantrel {

/// Asks what the player's radar finds, unless the last answer is still good. Either way the `LocationWrapper` knows it
/// then.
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

/// The locations that the radar finds, with present notes of all that they name; those of the player are loaded.
class GetLocationsCmd : public WrapperCmd<GetLocationsCmd, Void, List<Ref<const LocationNote>>> {
public:
    GetLocationsCmd() : WrapperCmd("GetLocationsCmd") {}

    void Execute() override;

private:
    void GetFreshNotes(const GetRadarLocationsCmd& radar);
    void GetHolders();
    void GetAlliances(const List<int64_t>& holderIds);
    void GetOwnLocations();
};

}
