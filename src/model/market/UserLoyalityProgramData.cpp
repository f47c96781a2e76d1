#include "model/market/UserLoyalityProgramData.h"

#include "base/Register.h"
#include "model/market/LoyalityProgramWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserLoyalityProgramData, Object, "Assets.Core.Model.Gameplay.LoyalityProgram.Data.UserLoyalityProgramData",
    FIELD(DaysWithPrize, "p"),
    FIELD(CurrentLoyalityProgramDay, "d"),
    FIELD(ViewedLoyalityData, "v"))

void UserLoyalityProgramData::Update(UserEditGuard& user, const Ref<UserLoyalityProgramData>& other) {
    // Keep `ViewedLoyalityData`. The client knows better than the server whether the player has looked at the prizes.
    DaysWithPrize = other->DaysWithPrize;
    CurrentLoyalityProgramDay = other->CurrentLoyalityProgramDay;
    user.LoyalityProgram().OnChanged.Enqueue();
}

}
