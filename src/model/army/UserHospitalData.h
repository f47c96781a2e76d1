#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Troops;
class UserEditGuard;
enum class LossesType : int32_t;
enum class TargetObjectTypeId : int32_t;

/// Troops that were lost in one battle and can still be brought back.
class ResurrectionKit : public Object {
    VANTREL_OBJECT(ResurrectionKit)
    TargetObjectTypeId LossesLocation{};
    DateTime LossesDate;
    DateTime ExpirationDate;
    Ref<Troops> Losses;
    vantrel::LossesType LossesType{};
    bool IsPvP = false;
};

/// The troops that the player has lost and can still bring back.
class UserHospitalData : public Object {
    VANTREL_OBJECT(UserHospitalData)
    List<Ref<ResurrectionKit>> ResurrectionKits;

    void Update(UserEditGuard& user, const Ref<UserHospitalData>& other);
};

}
