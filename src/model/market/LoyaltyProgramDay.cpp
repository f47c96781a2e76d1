/*
 * Connects the fields of a program day and of the novice prize lists with the short keys that
 * stand for them in serialized data.
 */
#include "model/market/LoyaltyProgramDay.h"

#include "base/Register.h"
#include "model/player/UserPrize.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(LoyaltyProgramDay, Object,
    FIELD(Day, "d"),
    FIELD(Prize, "p"),
    FIELD(IsSpecialDay, "s"),
    FIELD(Kind, "k"),
    FIELD(Text, "t"),
    FIELD(PictureUrl, "c"))

VANTREL_TYPE(StaticDailyRewardData, Object,
    FIELD(NoviceProgramPrizeByDay, "n"),
    FIELD(NoviceProgramPrizeByDay2, "m"))

}
