#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/army/Unit.h"
#include "model/army/UnitReturnCommands.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/UserEditGuard.h"

/// \file
/// Requests about troops that no screen sends.

namespace vantrel {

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

}
