/*
 * Holds the limits, prices and intervals of cooperative attacks as plain members without any
 * logic; the single numbers are 0 until they are filled in.
 */
#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class StaticCooperativeAttackData : public Object {
    VANTREL_OBJECT(StaticCooperativeAttackData)
    int32_t MaxOpenedSlots = 0;
    int32_t MinOpenedSlotsByDefault = 0;
    List<int32_t> SlotsPrices;
    int32_t CooperativeAttackLimitTechnology = 0;
    int32_t InstantSendAttackTechnologyLevel = 0;
    List<int32_t> AttackSchedulingIntervals;
    int32_t DailyCooperativeAttacks = 0;
    int32_t CooperativeAttackRecoveryMinutes = 0;
    int32_t MaxAttackCommentLength = 0;
};

}
