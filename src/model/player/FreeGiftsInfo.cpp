/*
 * Registers the fields of gifts and of the player's gift state under short keys. A key such as "t"
 * or "b" stands for different fields in the two types.
 */
#include "model/player/FreeGiftsInfo.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(FreeGift, Object,
    FIELD(FromSocialId, "f"),
    FIELD(Resources, "r"),
    FIELD(SocialRequestId, "i"),
    FIELD(DateCreated, "t"),
    FIELD(Bonus, "b"),
    FIELD(DateCreatedRaw, "dt"))

VANTREL_TYPE(FreeGiftsInfo, Object,
    FIELD(Gifts, "g"),
    FIELD(SentToSocialIdsToday, "s"),
    FIELD(AcceptedToday, "t"),
    FIELD(BaseProductionRate, "b"))

}
