#include "model/market/DailyRewardWrapper.h"

#include "model/market/UserDailyRewardData.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

VANTREL_USER_PART(DailyRewardWrapper, DailyRewardData)

const Ref<UserDailyRewardData>& DailyRewardWrapperReadonly::DailyRewardData() const {
    return GameData().DailyRewardData;
}

bool DailyRewardWrapperReadonly::Enabled() const { return Features()->DailyReward->Enabled && HasData(); }

List<DateTime> DailyRewardWrapperReadonly::GetPrizeReceivedDates() const {
    return HasData() ? DailyRewardData()->PrizeReceivedDates : nullptr;
}

int32_t DailyRewardWrapperReadonly::GetCurrentDay() const {
    const auto dates = GetPrizeReceivedDates();
    return dates ? dates.Count() : 0;
}

std::optional<DateTime> DailyRewardWrapperReadonly::GetCurrentProgramStartDate() const {
    return HasData() ? DailyRewardData()->CurrentProgramStartDate : std::nullopt;
}

std::optional<DailyRewardProgramType> DailyRewardWrapperReadonly::GetDailyRewardProgramType() const {
    return HasData() ? std::optional(DailyRewardData()->CurrentProgramType) : std::nullopt;
}

bool DailyRewardWrapperReadonly::IsNoviceProgramActive() const {
    const auto type = GetDailyRewardProgramType();
    return type == DailyRewardProgramType::Novice || type == DailyRewardProgramType::Novice2;
}

bool DailyRewardWrapperReadonly::ShowNotificationForReceivedPrize() const {
    const auto dates = GetPrizeReceivedDates();
    if (IsNoviceProgramActive() || dates.IsNullOrEmpty()) return false;
    const auto& data = *GameData().CommonData;
    return data.LastSignInTimePrev && *data.LastSignInTimePrev != data.LastSignInTime &&
           dates.Last() >= data.LastSignInTime;
}

}
