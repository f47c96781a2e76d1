/*
 * Describes one day of a reward program, with its prize and its look, and groups such days into
 * two lists for novices.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class LocalizedText;
class UserPrize;

VANTREL_ENUM(DailyRewardKind, int32_t, Wooden = 1, Silver = 2, Golden = 3, Final = 4, Copper = 5)

class LoyaltyProgramDay : public Object {
    VANTREL_OBJECT(LoyaltyProgramDay)
    int32_t Day = 0;
    /* Can be null. The command that claims prizes refuses a day without one. */
    Ref<const UserPrize> Prize;
    bool IsSpecialDay = false;
    DailyRewardKind Kind{};
    Ref<const LocalizedText> Text;
    String PictureUrl;
};

class StaticDailyRewardData : public Object {
    VANTREL_OBJECT(StaticDailyRewardData)
    List<Ref<const LoyaltyProgramDay>> NoviceProgramPrizeByDay;
    List<Ref<const LoyaltyProgramDay>> NoviceProgramPrizeByDay2;
};

}
