#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

class UserLoyaltyProgramData : public Object {
    VANTREL_OBJECT(UserLoyaltyProgramData)
    List<bool> DaysWithPrize;  // true for each day whose prize can be claimed; index 0 is day 1
    int32_t CurrentLoyaltyProgramDay = 0;
    std::optional<bool> ViewedLoyaltyData;

    void Update(UserEditGuard& user, const Ref<UserLoyaltyProgramData>& other);
};

}
