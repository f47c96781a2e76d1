#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/UndoStep.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Unit;
class UserEditGuard;

class UnitReturnInput : public Object {
    VANTREL_OBJECT(UnitReturnInput)
    int64_t UnitId = 0;
    std::optional<int64_t> TargetUserId;

    UnitReturnInput() = default;
    explicit UnitReturnInput(const UserRef<Unit>& unit);
};

class UnitReturnOutput : public Object {
    VANTREL_OBJECT(UnitReturnOutput)
    Ref<Resources> Price;
    DateTime ArrivalTime;
};

/// Pays gold to bring a returning unit home at once.
class UnitReturnInstantlyCmd : public UserEditCmd<UnitReturnInstantlyCmd, UnitReturnInput, UnitReturnOutput> {
public:
    explicit UnitReturnInstantlyCmd(const UserRef<Unit>& unit);

protected:
    void Validate(const UserReadGuard& user, const Ref<UnitReturnInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UnitReturnInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UnitReturnInput>& input, const Ref<UnitReturnOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<UnitReturnInput>& input, const Ref<UnitReturnOutput>& output) override;

private:
    Ref<Unit> _unit;
    Payment _payment;
};

class UnitReturnBoostInput : public UnitReturnInput {
    VANTREL_OBJECT(UnitReturnBoostInput)
    int32_t BlackMarketItemId = 0;
    std::optional<int32_t> BlackMarketItemCount;  // null means one item

    using UnitReturnInput::UnitReturnInput;
};

/// Uses items to bring a unit home earlier.
class UnitReturnBoostCmd : public UserEditCmd<UnitReturnBoostCmd, UnitReturnBoostInput, UnitReturnOutput> {
public:
    UnitReturnBoostCmd(const UserRef<Unit>& unit, int32_t blackMarketItemId,
                       std::optional<int32_t> blackMarketItemCount = {});

protected:
    void Validate(const UserReadGuard& user, const Ref<UnitReturnBoostInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UnitReturnBoostInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UnitReturnBoostInput>& input,
              const Ref<UnitReturnOutput>& output) override;

private:
    Ref<Unit> _unit;
};

/// Sets when a returning unit arrives at home. Does nothing if the unit isn't returning.
void SetArrival(UserEditGuard& user, const Ref<Unit>& unit, DateTime time);

/// Sets an earlier arrival time for a returning unit, and returns the undo step.
UndoStep SetEarlierArrival(UserEditGuard& user, const Ref<Unit>& unit, DateTime time);

}
