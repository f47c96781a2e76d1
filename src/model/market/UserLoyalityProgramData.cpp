#include "model/market/UserLoyalityProgramData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserLoyalityProgramData, Object, "Assets.Core.Model.Gameplay.LoyalityProgram.Data.UserLoyalityProgramData",
    FIELD(DaysWithPrize, "p"),
    FIELD(CurrentLoyalityProgramDay, "d"),
    FIELD(ViewedLoyalityData, "v"))

}
