#include "model/market/LoyaltyProgramWrapper.h"

#include "model/market/UserLoyalityProgramData.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

VANTREL_USER_PART(LoyaltyProgramWrapper, UserLoyalityProgramData, "lp")

const Ref<UserLoyalityProgramData>& LoyaltyProgramWrapper::LoyalityProgramData() const {
    return GameData().Get<UserLoyalityProgramData>();
}

bool LoyaltyProgramWrapper::Enabled() const { return Features()->LoyaltyProgramEnabled && HasData(); }

int32_t LoyaltyProgramWrapper::LoyaltyDaysCount() const {
    if (!HasData()) return -1;
    const auto& days = LoyalityProgramData()->DaysWithPrize;
    return days ? days.Count() : 0;
}

int32_t LoyaltyProgramWrapper::CurrentDay() const {
    return HasData() ? LoyalityProgramData()->CurrentLoyalityProgramDay : -1;
}

bool LoyaltyProgramWrapper::DayWithPrize(int32_t day) const {
    return day > 0 && day <= LoyaltyDaysCount() && LoyalityProgramData()->DaysWithPrize[day - 1];
}

int32_t LoyaltyProgramWrapper::GetUnclaimedPrizesCount() const {
    int32_t count = 0;
    for (int32_t day = 1; Enabled() && day <= CurrentDay(); ++day) count += DayWithPrize(day);
    return count;
}

std::optional<bool> LoyaltyProgramWrapper::IsLoyaltyViewed() const {
    return HasData() ? LoyalityProgramData()->ViewedLoyalityData : std::nullopt;
}

bool LoyaltyProgramWrapper::NewPrizeReceivedOnSignIn() const {
    const auto& data = *GameData().CommonData;
    return Features()->LoyaltyProgramEnabled && data.LastSignInTimePrev &&
           data.LastSignInTimePrev->Date() != data.LastSignInTime.Date();
}

void LoyaltyProgramWrapper::SetDayPrize(int32_t day, bool isThere) {
    LoyalityProgramData()->DaysWithPrize[day - 1] = isThere;
    OnChanged.Enqueue();
}

void LoyaltyProgramWrapper::SetLoyaltyViewed(std::optional<bool> isViewed) {
    if (HasData()) LoyalityProgramData()->ViewedLoyalityData = isViewed;
}

}
