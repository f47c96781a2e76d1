#pragma once

#include "model/map/OccupiedUserNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The players whose bases the player occupies.
class OccupiedUserNoteManager : public NoteManager<int64_t, OccupiedUserNote> {
public:
    /// What somebody of that level brings in.
    static double GetCollectingResourcesPerHour(int32_t level, double factor);
    /// From 1 down to a quarter for one who stays away.
    static double GetCollectingFactor(DateTime lastVisitTime);
    static double GetRobberyValue(const OccupiedUserNote& note);
};

}
