#pragma once

#include "screens/forms/FeatureStates.h"

namespace vantrel {

/// The ways into the embassy. Who hasn't built it sees what he needs for it.
class Embassy {
public:
    static void Open(EmbassyTab tab, std::optional<int32_t> subtab = {});
    /// The player's alliance, or those that he may join.
    static void OpenAlliance();
    /// Where the alliance's requests for help of that kind stand.
    static void OpenRequests(AllianceHelpRequestTypeId type);
};

}
