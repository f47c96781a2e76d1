#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/messages/BaseNotification.h"

namespace vantrel {

/// The player has earned points in a Blue Light event with a payment.
class BluelightAddedNotification : public BaseNotification {
public:
    BluelightAddedNotification(int32_t goldMoney, double points) : GoldMoney(goldMoney), Points(points) {}

    const int32_t GoldMoney;
    const double Points;
};

class RemoveBlueLightBonusInput : public Object {
    VANTREL_OBJECT(RemoveBlueLightBonusInput)
    int64_t Id = 0;  // id of the event
    int32_t BonusId = 0;
};

/// Marks a bonus of a Blue Light event as seen, after the player has received it.
class RemoveBlueLightBonusCmd : public UserEditCmd<RemoveBlueLightBonusCmd, RemoveBlueLightBonusInput, Void> {
public:
    RemoveBlueLightBonusCmd(int64_t eventId, int32_t bonusId);

protected:
    void Validate(const UserReadGuard& user, const Ref<RemoveBlueLightBonusInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RemoveBlueLightBonusInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<RemoveBlueLightBonusInput>& input) override;

private:
    bool _isRemoved = false;
};

}
