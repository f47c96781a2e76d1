/*
 * Requests the alliance's city from the segment that stores it and writes the reply into the
 * player's state. The constructor fills the input and picks the segment, and OnOk() makes all its
 * updates under one lock of that state.
 */
#include "model/alliance/GetAllianceCityCmd.h"

#include "base/Register.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/commands/WaitForUser.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/Location.h"
#include "model/player/BuyingWrapper.h"

namespace vantrel {

VANTREL_TYPE(GetAllianceCityInput, Object,
    FIELD(AllianceId, "c"),
    FIELD(KnownRevision, "r"))

GetAllianceCityCmd::GetAllianceCityCmd(int64_t allianceId, int64_t knownRevision, int32_t segmentId)
    : GameCmd("GetAllianceCity", MakeInput<GetAllianceCityInput>([&](auto& input) {
                  input.AllianceId = allianceId;
                  input.KnownRevision = knownRevision;
              })) {
    Request()->SetSegment(segmentId);
}

/// Stores the city and the generals who are in it. Also updates which upgrades and technologies of the city can be
/// bought.
void GetAllianceCityCmd::OnOk(const Ref<LocationDto>& city) {
    // A reply without a city or its game data changes nothing and takes no lock.
    if (!city || !city->GameData) return;
    auto user = WaitForUser();
    if (city->Generals) {
        user.Generals().UpdateGenerals(city->Generals);
        user.Generals().OnChanged.Enqueue();
    }
    user.Alliance().City().UpdateCity(city->ToLocation());
    // Comes after UpdateCity(), so that it works with the new city.
    user.Buying().UpdateCityBuyables();
}

}
