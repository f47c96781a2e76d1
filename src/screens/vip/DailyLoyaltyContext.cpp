#include "screens/vip/DailyLoyaltyContext.h"

#include "base/Register.h"
#include "model/config/StaticBonusData.h"
#include "model/config/StaticData.h"
#include "model/heroes/GemWrapper.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/LoyalityProgramDay.h"
#include "model/market/LoyalityProgramWrapper.h"
#include "model/market/LoyaltyCommands.h"
#include "model/player/UserReadGuard.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

VANTREL_TYPE(DailyLoyaltyItemContext, SimpleContext, nullptr,
    FIELD(Day), FIELD(IsReached), FIELD(CanClaim), FIELD(IsClaimed), FIELD(Rewards), METHOD(Click))
VANTREL_TYPE(DailyLoyaltyControlContext, RefreshableContext, nullptr, FIELD(Days), FIELD(CurrentDayIndex))

/// Returns the current day of the player's reward programme.
static int32_t GetCurrentDay(const UserReadGuard& user) {
    return user.LoyalityProgram().Enabled() ? user.LoyalityProgram().CurrentDay() : user.DailyReward().GetCurrentDay();
}

/// Returns true for keys of gem slots if the player doesn't need any more of them.
static bool IsUseless(const UserReadGuard& user, TrophyTypes type) {
    return type == TrophyTypes::GemSlotKey &&
           (user.BlackMarket().GetItemsCount(static_cast<int32_t>(BlackMarketItemId::SlotActivator)) > 1 ||
            user.Gem().ActiveGemsCount() >= GemWrapperReadOnly::ActiveGemsCountLimit);
}

/// Shows the reward for a day of the daily programme, and whether the player has collected it or can collect it now.
/// Leaves out parts that are useless for the player.
void DailyLoyaltyItemContext::Set(const UserReadGuard& user, const Ref<const LoyalityProgramDay>& day) {
    Day.Set(day->Day);
    _prize = day->Prize;
    Rewards->Set(TrophyDataFactory::Get(
        user, day->Prize, {.Excludes = [&](TrophyTypes type, auto&&...) { return IsUseless(user, type); }}));
    IsReached.Set(Day <= GetCurrentDay(user));
    CanClaim.Set(IsReached && user.LoyalityProgram().Enabled() && user.LoyalityProgram().DayWithPrize(Day));
    IsClaimed.Set(IsReached && !CanClaim);
}

void DailyLoyaltyItemContext::Click() {
    if (!CanClaim || IsBusy) return;
    const auto claim = DoLater(New<GiveLoyaltyProgramPrizeCmd>(List<int32_t>{Day}));
    ResourcesCapacityHelper::TakeReward(_prize, claim);
}

void DailyLoyaltyControlContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.DailyReward().OnChanged);
    Subscriber.Enable(user.LoyalityProgram().OnChanged);
}

void DailyLoyaltyControlContext::Refresh(const UserReadGuard& user) {
    const auto& program = StaticData::Current()->LoyaltyProgramData;
    Days->Set(user, program ? program->LoyalityProgramDays : nullptr);
    CurrentDayIndex.Set(GetCurrentDay(user) - 1);
}

}
