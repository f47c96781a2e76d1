#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

class UserLoyalityProgramData : public Object {
    VANTREL_OBJECT(UserLoyalityProgramData)
    List<bool> DaysWithPrize;  // true for each day whose prize can be claimed; index 0 is day 1
    int32_t CurrentLoyalityProgramDay = 0;
    std::optional<bool> ViewedLoyalityData;

    void Update(UserEditGuard& user, const Ref<UserLoyalityProgramData>& other);
};

}
