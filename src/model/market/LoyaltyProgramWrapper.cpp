/*
 * Reads and changes the player's loyalty data, which is one part of the game state and can be
 * null. The getters that need this data handle its absence with -1, false or an empty optional.
 * SetDayPrize() relies on its caller to have checked the day first.
 */
#include "model/market/LoyaltyProgramWrapper.h"

#include "model/market/UserLoyaltyProgramData.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

VANTREL_USER_PART(LoyaltyProgramWrapper, UserLoyaltyProgramData, "lp")

const Ref<UserLoyaltyProgramData>& LoyaltyProgramWrapper::LoyaltyProgramData() const {
    return GameData().Get<UserLoyaltyProgramData>();
}

bool LoyaltyProgramWrapper::Enabled() const { return Features()->LoyaltyProgramEnabled && HasData(); }

int32_t LoyaltyProgramWrapper::LoyaltyDaysCount() const {
    if (!HasData()) return -1;
    const auto& days = LoyaltyProgramData()->DaysWithPrize;
    return days ? days.Count() : 0;
}

int32_t LoyaltyProgramWrapper::CurrentDay() const {
    return HasData() ? LoyaltyProgramData()->CurrentLoyaltyProgramDay : -1;
}

// Days count from 1 and the list from 0, so day 3 reads index 2. Without data LoyaltyDaysCount()
// is -1, so the range check fails before the null data is used.
bool LoyaltyProgramWrapper::DayWithPrize(int32_t day) const {
    return day > 0 && day <= LoyaltyDaysCount() && LoyaltyProgramData()->DaysWithPrize[day - 1];
}

// Later days aren't counted. If the current day is 3 and the flags are true, false, true, true,
// the result is 2.
int32_t LoyaltyProgramWrapper::GetUnclaimedPrizesCount() const {
    int32_t count = 0;
    for (int32_t day = 1; Enabled() && day <= CurrentDay(); ++day) count += DayWithPrize(day);
    return count;
}

std::optional<bool> LoyaltyProgramWrapper::IsLoyaltyViewed() const {
    return HasData() ? LoyaltyProgramData()->ViewedLoyaltyData : std::nullopt;
}

// Compares only the dates of the last two sign-ins, so a second sign-in on the same date gives
// false, and so does the very first one.
bool LoyaltyProgramWrapper::NewPrizeReceivedOnSignIn() const {
    const auto& data = *GameData().CommonData;
    return Features()->LoyaltyProgramEnabled && data.LastSignInTimePrev &&
           data.LastSignInTimePrev->Date() != data.LastSignInTime.Date();
}

void LoyaltyProgramWrapper::SetDayPrize(int32_t day, bool isThere) {
    LoyaltyProgramData()->DaysWithPrize[day - 1] = isThere;
    OnChanged.Enqueue();
}

void LoyaltyProgramWrapper::SetLoyaltyViewed(std::optional<bool> isViewed) {
    if (HasData()) LoyaltyProgramData()->ViewedLoyaltyData = isViewed;
}

}
