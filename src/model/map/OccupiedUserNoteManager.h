#pragma once

#include "model/map/OccupiedUserNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The cache of data about the players whose bases the player occupies.
class OccupiedUserNoteManager : public NoteManager<int64_t, OccupiedUserNote> {
public:
    /// Returns how much the base of a player of this level produces for its occupant per hour. `factor` is the part
    /// that the occupant gets, see GetCollectingFactor().
    static double GetCollectingResourcesPerHour(int32_t level, double factor);
    /// Returns the factor for GetCollectingResourcesPerHour(). It is 1 for an active player, and drops to 0.25 for
    /// players who have been offline for several days.
    static double GetCollectingFactor(DateTime lastVisitTime);
    static double GetRobberyValue(const OccupiedUserNote& note);
};

}
