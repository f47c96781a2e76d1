#include "model/quests/TournamentRoundData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TournamentRoundData, Object, "Assets.Core.Model.Gameplay.Quests.TournamentRoundData",
    FIELD(CurrentRound, "c"),
    FIELD(NumberOfRounds, "a"))

}
