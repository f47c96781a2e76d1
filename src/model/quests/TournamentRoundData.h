/*
 * Holds a tournament's progress in rounds, with 0 until values are set.
 */
#pragma once

#include <cstdint>

#include "base/Object.h"

namespace vantrel {

class TournamentRoundData : public Object {
    VANTREL_OBJECT(TournamentRoundData)
    int32_t CurrentRound = 0;  // starts at 1
    int32_t NumberOfRounds = 0;
};

}
