/*
 * Reads the daily reward progress from the player's state and derives the current day and whether
 * to announce a prize. Nothing is changed here, and missing data yields null, zero, false or an
 * empty optional.
 */
#include "model/market/DailyRewardWrapper.h"

#include "model/market/UserDailyRewardData.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

VANTREL_USER_PART(DailyRewardWrapper, DailyRewardData)

const Ref<UserDailyRewardData>& DailyRewardWrapper::DailyRewardData() const { return GameData().DailyRewardData; }

bool DailyRewardWrapper::Enabled() const { return Features()->DailyReward->Enabled && HasData(); }

List<DateTime> DailyRewardWrapper::GetPrizeReceivedDates() const {
    return HasData() ? DailyRewardData()->PrizeReceivedDates : nullptr;
}

int32_t DailyRewardWrapper::GetCurrentDay() const {
    const auto dates = GetPrizeReceivedDates();
    return dates ? dates.Count() : 0;
}

std::optional<DateTime> DailyRewardWrapper::GetCurrentProgramStartDate() const {
    return HasData() ? DailyRewardData()->CurrentProgramStartDate : std::nullopt;
}

std::optional<DailyRewardProgramType> DailyRewardWrapper::GetDailyRewardProgramType() const {
    return HasData() ? std::optional(DailyRewardData()->CurrentProgramType) : std::nullopt;
}

bool DailyRewardWrapper::IsNoviceProgramActive() const {
    const auto type = GetDailyRewardProgramType();
    // An empty optional equals neither value, so missing data gives false.
    return type == DailyRewardProgramType::Novice || type == DailyRewardProgramType::Novice2;
}

bool DailyRewardWrapper::ShowNotificationForReceivedPrize() const {
    const auto dates = GetPrizeReceivedDates();
    if (IsNoviceProgramActive() || dates.IsNullOrEmpty()) return false;
    const auto& data = *GameData().CommonData;
    // An absent previous sign-in time, or one equal to the last, gives false. With sign-ins at
    // 9:00 and then 12:00, a newest prize dated 12:00 gives true, but one dated 11:59 belongs to
    // an earlier sign-in and gives false.
    return data.LastSignInTimePrev && *data.LastSignInTimePrev != data.LastSignInTime &&
           dates.Last() >= data.LastSignInTime;
}

}
