/*
 * Registers the fields of a program day and of the novice prize lists under short keys, each type
 * with a dotted type name. A key has to stay the same as in the stored data.
 */
#include "model/market/LoyalityProgramDay.h"

#include "base/Register.h"
#include "model/player/UserPrize.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(LoyalityProgramDay, Object, "Assets.Core.Model.Gameplay.LoyalityProgram.Data.LoyalityProgramDay",
    FIELD(Day, "d"),
    FIELD(Prize, "p"),
    FIELD(IsSpecialDay, "s"),
    FIELD(Kind, "k"),
    FIELD(Text, "t"),
    FIELD(PictureUrl, "c"))

VANTREL_TYPE(StaticDailyRewardData, Object, "Assets.Core.Model.Gameplay.DailyRewardProgram.Data.StaticDailyRewardData",
    FIELD(NoviceProgramPrizeByDay, "n"),
    FIELD(NoviceProgramPrizeByDay2, "m"))

}
