/*
 * Pairs the settings of cooperative attacks with short string keys; each key is used once, so a
 * new member needs a key of its own.
 */
#include "model/config/StaticCooperativeAttackData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(StaticCooperativeAttackData, Object,
    FIELD(MaxOpenedSlots, "x"),
    FIELD(MinOpenedSlotsByDefault, "n"),
    FIELD(SlotsPrices, "p"),
    FIELD(CooperativeAttackLimitTechnology, "t"),
    FIELD(InstantSendAttackTechnologyLevel, "s"),
    FIELD(AttackSchedulingIntervals, "i"),
    FIELD(DailyCooperativeAttacks, "d"),
    FIELD(CooperativeAttackRecoveryMinutes, "r"),
    FIELD(MaxAttackCommentLength, "l"))

}
