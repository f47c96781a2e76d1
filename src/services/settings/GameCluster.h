#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ClusterDetails : public Object {
    VANTREL_OBJECT(ClusterDetails)
    int32_t Population = 0;  // 0 low, 1 medium, 2 high
    String Locale;
    String Name;

    /// How full the world is, for the player; "" when that isn't known.
    static String GetLocalizedPopulation(const Ref<const ClusterDetails>& details);
};

/// One world of the game and the servers that share its work.
class GameCluster : public Object {
    VANTREL_OBJECT(GameCluster)
    int32_t Id = 0;
    String Locale;
    List<String> SegmentAddresses;  // host and port
    Ref<ClusterDetails> Details;
};

}
