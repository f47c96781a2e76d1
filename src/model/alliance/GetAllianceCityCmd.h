#pragma once

#include "model/map/GetOwnLocationsCmd.h"

namespace vantrel {

class GetAllianceCityInput : public Object {
    VANTREL_OBJECT(GetAllianceCityInput)
    int64_t AllianceId = 0;
    int64_t KnownRevision = 0;
};

/// Loads the city of the player's alliance. `segmentId` is the segment of the game server that stores the city.
class GetAllianceCityCmd : public GameCmd<GetAllianceCityCmd, GetAllianceCityInput, LocationDto> {
public:
    GetAllianceCityCmd(int64_t allianceId, int64_t knownRevision, int32_t segmentId);

protected:
    void OnOk(const Ref<LocationDto>& city) override;
};

}
