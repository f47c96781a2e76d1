/*
 * Buys a permanent builder with one payment that is checked first, taken before the server
 * answers, then settled with the server's price and reported.
 */
#pragma once

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/Resources.h"

namespace vantrel {

class BuyConstructionWorkerOutput : public Object {
    VANTREL_OBJECT(BuyConstructionWorkerOutput)
    Ref<Resources> Price;
};

/// Buys one more permanent builder.
class BuyConstructionWorkerCmd : public UserEditCmd<BuyConstructionWorkerCmd, Void, BuyConstructionWorkerOutput> {
public:
    BuyConstructionWorkerCmd();

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<BuyConstructionWorkerOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<BuyConstructionWorkerOutput>& output) override;

private:
    // Validate() gives it the price that PreEdit() then takes, so Validate() must run first.
    Payment _payment;
};

}
