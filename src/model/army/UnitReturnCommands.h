#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Unit;

class UnitReturnAllInput : public Object {
    VANTREL_OBJECT(UnitReturnAllInput)
    List<int64_t> UnitIds;
};

class UnitReturnAllOutput : public Object {
    VANTREL_OBJECT(UnitReturnAllOutput)
    List<Ref<Unit>> ReturningUnits;
};

/// Recalls troops that reinforce or occupy the bases of other players.
class UnitReturnAllCmd : public UserEditCmd<UnitReturnAllCmd, UnitReturnAllInput, UnitReturnAllOutput> {
public:
    explicit UnitReturnAllCmd(const List<int64_t>& unitIds);

protected:
    void Validate(const UserReadGuard& user, const Ref<UnitReturnAllInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UnitReturnAllInput>& input,
              const Ref<UnitReturnAllOutput>& output) override;
};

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

/// Pays gold to bring all returning units home at once.
class UnitReturnAllInstantlyCmd : public UserEditCmd<UnitReturnAllInstantlyCmd, Void, UnitReturnOutput> {
public:
    UnitReturnAllInstantlyCmd();

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<UnitReturnOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<UnitReturnOutput>& output) override;

private:
    List<Ref<Unit>> _units;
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

}
