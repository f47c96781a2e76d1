#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ClusterDetails : public Object {
    VANTREL_OBJECT(ClusterDetails)
    int32_t Population = 0;  // 0 is low, 1 medium, 2 high
    String Locale;
    String Name;

    /// Returns a text that describes how full the world is, or an empty text if it isn't known.
    static String GetLocalizedPopulation(const Ref<const ClusterDetails>& details);
};

/// A world of the game. Several servers, called segments, share its players.
class GameCluster : public Object {
    VANTREL_OBJECT(GameCluster)
    int32_t Id = 0;
    String Locale;
    List<String> SegmentAddresses;  // hosts with port numbers
    Ref<ClusterDetails> Details;
};

}
