/*
 * Ties the fields of the player's gift code data to one-letter keys.
 */
#include "model/market/GiftUserData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(GiftUserData, Object,
    FIELD(AppliedGiftIds, "g"),
    FIELD(AppliedGiftIdsByCount, "p"),
    FIELD(BlockedTo, "b"),
    FIELD(WrongAttempts, "w"),
    FIELD(TodayGiftsApplied, "t"))

}
