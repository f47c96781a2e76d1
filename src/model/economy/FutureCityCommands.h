#pragma once

#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class Resources;
class UserPrize;

class OpenFutureCityOutput : public Object {
    VANTREL_OBJECT(OpenFutureCityOutput)
    Ref<vantrel::UserPrize> UserPrize;
};

/// Opens the future city. The player gets its first buildings and one upgraded builder.
class OpenFutureCityCmd : public UserEditCmd<OpenFutureCityCmd, Void, OpenFutureCityOutput> {
public:
    OpenFutureCityCmd() : UserEditCmd("FutureCity.Open") {}

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<OpenFutureCityOutput>& output) override;
};

class UpgradeConstructionWorkerOutput : public Object {
    VANTREL_OBJECT(UpgradeConstructionWorkerOutput)
    Ref<Resources> Price;
};

/// Upgrades a builder, who can then also construct buildings in the future city.
class UpgradeConstructionWorkerCmd
    : public UserEditCmd<UpgradeConstructionWorkerCmd, Void, UpgradeConstructionWorkerOutput> {
public:
    UpgradeConstructionWorkerCmd();

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<UpgradeConstructionWorkerOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<UpgradeConstructionWorkerOutput>& output) override;

private:
    Payment _payment;
};

}
