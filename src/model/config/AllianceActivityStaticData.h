#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceActivityDayHistory;
class UserPrize;

class AllianceActivityBonusInfo : public Object {
    VANTREL_OBJECT(AllianceActivityBonusInfo)
    int32_t RequiredActivityPercent = 0;
    int32_t RequiredAllianceSize = 0;
    Ref<const UserPrize> Prize;
};

class AllianceActivityStaticData : public Object {
    VANTREL_OBJECT(AllianceActivityStaticData)
    List<Ref<const AllianceActivityBonusInfo>> BonusInfos;

    /// Returns the best bonus for this day's activity, or null if the activity was too low.
    Ref<const AllianceActivityBonusInfo> GetBonusInfo(const AllianceActivityDayHistory& day) const;
};

}
