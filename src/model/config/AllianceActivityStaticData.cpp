#include "model/config/AllianceActivityStaticData.h"

#include <utility>

#include "base/Register.h"
#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(AllianceActivityBonusInfo, Object,
    FIELD(RequiredActivityPercent, "a"),
    FIELD(RequiredAllianceSize, "s"),
    FIELD(Prize, "p"))

VANTREL_TYPE(AllianceActivityStaticData, Object,
    FIELD(BonusInfos, "b"))

/// The best bonus is the one that requires the highest activity. If several bonuses require the same activity, it is
/// the one that requires the most members.
Ref<const AllianceActivityBonusInfo> AllianceActivityStaticData::GetBonusInfo(
    const AllianceActivityDayHistory& day) const {
    return BonusInfos
        .Where([&](const auto& bonus) {
            return bonus->RequiredActivityPercent <= day.ActivityPercent &&
                   bonus->RequiredAllianceSize <= day.AllianceSize;
        })
        .FindMax([](const auto& bonus) {
            return std::pair(bonus->RequiredActivityPercent, bonus->RequiredAllianceSize);
        });
}

}
