/*
 * Registers the round data, giving its two fields one-letter keys.
 */
#include "model/quests/TournamentRoundData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TournamentRoundData, Object,
    FIELD(CurrentRound, "c"),
    FIELD(NumberOfRounds, "a"))

}
