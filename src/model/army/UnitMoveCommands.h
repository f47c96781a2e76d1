#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Unit;

class UnitCancelInput : public Object {
    VANTREL_OBJECT(UnitCancelInput)
    int64_t UnitId = 0;
    std::optional<int32_t> BlackMarketItemId;
};

/// Recalls a unit that is on its way to its target. This is free shortly after the departure, and needs an item later.
/// Units on their way to a raid location, a monster or a place of the player are home at once. All others travel home.
class UnitCancelCmd : public UserEditCmd<UnitCancelCmd, UnitCancelInput, Void> {
public:
    explicit UnitCancelCmd(const UserRef<Unit>& unit, std::optional<int32_t> blackMarketItemId = {});

protected:
    void Validate(const UserReadGuard& user, const Ref<UnitCancelInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UnitCancelInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UnitCancelInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<UnitCancelInput>& input) override;

private:
    void ComeHome(UserEditGuard& user);

    Ref<Unit> _unit;
};

class MovementBoostInput : public Object {
    VANTREL_OBJECT(MovementBoostInput)
    int64_t UnitId = 0;
    int32_t BoostId = 0;  // the id of the item
};

class MovementBoostOutput : public Object {
    VANTREL_OBJECT(MovementBoostOutput)
    DateTime ArrivalTime;
};

/// Uses an item so that troops reach their target earlier.
class ApplyMovementBoostCmd : public UserEditCmd<ApplyMovementBoostCmd, MovementBoostInput, MovementBoostOutput> {
public:
    ApplyMovementBoostCmd(const UserRef<Unit>& unit, int32_t itemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<MovementBoostInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<MovementBoostInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<MovementBoostInput>& input,
              const Ref<MovementBoostOutput>& output) override;

private:
    Ref<Unit> _unit;
};

}
