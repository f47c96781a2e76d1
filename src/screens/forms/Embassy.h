#pragma once

#include "screens/forms/FeatureStates.h"

namespace vantrel {

/// Opens the tabs of the embassy's screen. If the player hasn't built the embassy yet, shows the requirements for
/// building it.
class Embassy {
public:
    static void Open(EmbassyTab tab, std::optional<int32_t> subtab = {});
    /// Opens the player's alliance. If the player has no alliance, opens the list of alliances to join.
    static void OpenAlliance();
    /// Opens the page of an alliance. For the player's own alliance, this is a tab of the embassy's screen. Other
    /// alliances have a separate screen.
    static void OpenPage(int64_t allianceId);
    /// Opens the tab with the alliance's help requests of this type.
    static void OpenRequests(AllianceHelpRequestTypeId type);
};

}
