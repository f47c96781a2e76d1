#pragma once

#include <cstdint>

#include "model/army/Unit.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

/// Buys a full refill of the energy for attacks on monsters.
class RefillEnergyCmd : public UserEditCmd<RefillEnergyCmd, Void, Void> {
public:
    RefillEnergyCmd() : UserEditCmd("RefillEnergy") {}

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Finish(UserEditGuard& user) override;

private:
    Payment _payment;
};

class SendGeneralToMonsterInput : public Object {
    VANTREL_OBJECT(SendGeneralToMonsterInput)
    int64_t GeneralId = 0;
    int64_t MonsterId = 0;
};

/// Sends a general to attack a monster on the map.
class SendGeneralToMonsterCmd : public UserEditCmd<SendGeneralToMonsterCmd, SendGeneralToMonsterInput, Unit> {
public:
    SendGeneralToMonsterCmd(int64_t generalId, int64_t monsterId);

protected:
    void Validate(const UserReadGuard& user, const Ref<SendGeneralToMonsterInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<SendGeneralToMonsterInput>& input, const Ref<Unit>& unit) override;
};

}
