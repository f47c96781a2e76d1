#include "model/market/UserLoyaltyProgramData.h"

#include "base/Register.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserLoyaltyProgramData, Object,
    FIELD(DaysWithPrize, "p"),
    FIELD(CurrentLoyaltyProgramDay, "d"),
    FIELD(ViewedLoyaltyData, "v"))

void UserLoyaltyProgramData::Update(UserEditGuard& user, const Ref<UserLoyaltyProgramData>& other) {
    // Don't copy `ViewedLoyaltyData`, which says whether the player has looked at the prizes of the loyalty program.
    // The client changes this value itself, so its own value is newer than the server's.
    DaysWithPrize = other->DaysWithPrize;
    CurrentLoyaltyProgramDay = other->CurrentLoyaltyProgramDay;
    user.LoyaltyProgram().OnChanged.Enqueue();
}

}
