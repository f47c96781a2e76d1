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

    /// The best bonus that a day's activity earned; null for none.
    Ref<const AllianceActivityBonusInfo> GetBonusInfo(const AllianceActivityDayHistory& day) const;
};

}
