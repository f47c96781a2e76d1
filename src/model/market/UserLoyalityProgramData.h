#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

class UserLoyalityProgramData : public Object {
    VANTREL_OBJECT(UserLoyalityProgramData)
    List<bool> DaysWithPrize;  // to be claimed; the first is that of day 1
    int32_t CurrentLoyalityProgramDay = 0;
    std::optional<bool> ViewedLoyalityData;

    void Update(UserEditGuard& user, const Ref<UserLoyalityProgramData>& other);
};

}
