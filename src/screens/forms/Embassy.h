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
    /// Opens the page of an alliance. The page of the player's own alliance is a tab of the embassy.
    static void OpenPage(int64_t allianceId);
    /// Opens the tab with the alliance's help requests of this type.
    static void OpenRequests(AllianceHelpRequestTypeId type);
};

}
