#include "screens/vip/DailyLoyaltyContext.h"

#include "base/Register.h"
#include "model/config/StaticBonusData.h"
#include "model/config/StaticData.h"
#include "model/heroes/GemWrapper.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/LoyaltyProgramDay.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/LoyaltyCommands.h"
#include "model/player/UserReadGuard.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

VANTREL_TYPE(DailyLoyaltyItemContext, Context,
    FIELD(Day), FIELD(IsReached), FIELD(CanClaim), FIELD(IsClaimed), FIELD(IsJustClaimed), FIELD(Rewards),
    METHOD(Click))
VANTREL_TYPE(DailyLoyaltyControlContext, RefreshableContext, FIELD(Days), FIELD(CurrentDayIndex))

/// Returns the current day in the calendar. Depending on the server, its rewards belong to the loyalty program, where
/// the player collects them, or are daily rewards, which the player gets automatically.
static int32_t GetCurrentDay(const UserReadGuard& user) {
    return user.LoyaltyProgram().Enabled() ? user.LoyaltyProgram().CurrentDay() : user.DailyReward().GetCurrentDay();
}

/// A key opens a slot for a gem. Returns true for such a key if the player already has enough keys, or if all slots are
/// open. The calendar then doesn't show the key.
static bool IsUseless(const UserReadGuard& user, TrophyTypes type) {
    return type == TrophyTypes::GemSlotKey &&
           (user.BlackMarket().GetItemsCount(static_cast<int32_t>(BlackMarketItemId::SlotActivator)) > 1 ||
            user.Gem().GetUnlockedSlotsCount() >= GemWrapper::MaxSlotsCount);
}

/// Shows the reward for a day in the calendar, and whether the player can collect it or already has it. Only the
/// loyalty program has rewards to collect. Daily rewards come automatically, so the player has those of all days until
/// today.
void DailyLoyaltyItemContext::Set(const UserReadGuard& user, const Ref<const LoyaltyProgramDay>& day) {
    Day.Set(day->Day);
    _prize = day->Prize;
    Rewards->Set(TrophyDataFactory::Get(
        user, day->Prize, {.Excludes = [&](TrophyTypes type, auto&&...) { return IsUseless(user, type); }}));
    IsReached.Set(Day <= GetCurrentDay(user));
    CanClaim.Set(IsReached && user.LoyaltyProgram().Enabled() && user.LoyaltyProgram().DayWithPrize(Day));
    IsClaimed.Set(IsReached && !CanClaim);
    if (CanClaim) IsJustClaimed.Set(false);  // the server may have refused the claim
}

void DailyLoyaltyItemContext::Click() {
    if (!CanClaim || IsBusy) return;
    ResourcesCapacityHelper::TakeReward(_prize, [self = Ref(this)] {
        if (self->Do(New<GiveLoyaltyProgramPrizeCmd>(List<int32_t>{self->Day}))) self->IsJustClaimed.Set(true);
    });
}

void DailyLoyaltyControlContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.DailyReward().OnChanged);
    Subscriber.Enable(user.LoyaltyProgram().OnChanged);
}

void DailyLoyaltyControlContext::Refresh(const UserReadGuard& user) {
    const auto& program = StaticData::Current()->LoyaltyProgramData;
    Days->Set(user, program ? program->LoyaltyProgramDays : nullptr);
    CurrentDayIndex.Set(GetCurrentDay(user) - 1);
}

}
