#include "model/market/UserLoyalityProgramData.h"

#include "base/Register.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserLoyalityProgramData, Object,
    FIELD(DaysWithPrize, "p"),
    FIELD(CurrentLoyalityProgramDay, "d"),
    FIELD(ViewedLoyalityData, "v"))

void UserLoyalityProgramData::Update(UserEditGuard& user, const Ref<UserLoyalityProgramData>& other) {
    // Don't copy `ViewedLoyalityData`, which says whether the player has looked at the prizes of the loyalty program.
    // The client changes this value itself, so its own value is newer than the server's.
    DaysWithPrize = other->DaysWithPrize;
    CurrentLoyalityProgramDay = other->CurrentLoyalityProgramDay;
    user.LoyaltyProgram().OnChanged.Enqueue();
}

}
