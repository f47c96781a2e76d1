#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/Troops.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/Resources.h"
#include "model/player/UserRef.h"

namespace vantrel {

class TournamentStatistics;

class BuyResurrectionTypeInput : public Object {
    VANTREL_OBJECT(BuyResurrectionTypeInput)
    Ref<vantrel::Troops> Troops;
    bool UseDiscount = false;
    vantrel::LossesType LossesType{};
    std::optional<bool> UseInsurance;
};

class BuyResurrectionTypeOutput : public Object {
    VANTREL_OBJECT(BuyResurrectionTypeOutput)
    Ref<Resources> Price;
    List<Ref<TournamentStatistics>> TournamentUserPointsDiff;
};

/// Brings lost troops back at once. The player pays with gold or with the insurance of a subscription. Some kinds of
/// losses have no price.
class BuyResurrectionTypeCmd
    : public UserEditCmd<BuyResurrectionTypeCmd, BuyResurrectionTypeInput, BuyResurrectionTypeOutput> {
public:
    BuyResurrectionTypeCmd(const Ref<Troops>& troops, LossesType lossesType, bool useDiscount,
                           std::optional<bool> useInsurance);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyResurrectionTypeInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyResurrectionTypeInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<BuyResurrectionTypeInput>& input,
              const Ref<BuyResurrectionTypeOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<BuyResurrectionTypeInput>& input,
                const Ref<BuyResurrectionTypeOutput>& output) override;

private:
    Ref<Resources> _price;  // null if the resurrection is free
};

class StartHealingInput : public Object {
    VANTREL_OBJECT(StartHealingInput)
    Ref<vantrel::Troops> Troops;
    bool Instant = false;
};

class StartHealingOutput : public Object {
    VANTREL_OBJECT(StartHealingOutput)
    Ref<TroopsHealing> StartedHealing;
};

/// Heals lost troops in the hospital. The player pays with resources, and the hospital heals one group of troops after
/// another. If `instant` is true, the player pays with gold and gets the troops at once.
class StartHealingCmd : public UserEditCmd<StartHealingCmd, StartHealingInput, StartHealingOutput> {
public:
    StartHealingCmd(const Ref<Troops>& troops, bool instant);

protected:
    void Validate(const UserReadGuard& user, const Ref<StartHealingInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<StartHealingInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<StartHealingInput>& input, const Ref<StartHealingOutput>& output) override;
    void Finish(UserEditGuard&, const Ref<StartHealingInput>&, const Ref<StartHealingOutput>&) override {
        _payment.Report();
    }

private:
    Payment _payment;
    Ref<TroopsHealing> _startedHealing;
};

class EndHealingInput : public Object {
    VANTREL_OBJECT(EndHealingInput)
    int64_t Id = 0;
};

class EndHealingOutput : public Object {
    VANTREL_OBJECT(EndHealingOutput)
    Ref<TroopsHealing> NextStarted;
};

/// Moves a group of healed troops from the hospital to the army, and starts the healing of the next group.
class EndHealingCmd : public UserEditCmd<EndHealingCmd, EndHealingInput, EndHealingOutput> {
public:
    explicit EndHealingCmd(int64_t id);
    explicit EndHealingCmd(const UserRef<TroopsHealing>& healing);

protected:
    void Validate(const UserReadGuard& user, const Ref<EndHealingInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<EndHealingInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<EndHealingInput>& input, const Ref<EndHealingOutput>& output) override;

private:
    Ref<TroopsHealing> _healing;
    Ref<TroopsHealing> _startedHealing;
};

class RemoveHealingInput : public Object {
    VANTREL_OBJECT(RemoveHealingInput)
    List<int32_t> TroopsTypes;
};

class RemoveHealingOutput : public Object {
    VANTREL_OBJECT(RemoveHealingOutput)
    Ref<Troops> RemovedTroops;
    Ref<ResurrectionKit> PaidKit;
};

/// Removes lost troops from the hospital without healing them. After this, the player can only buy them back.
class RemoveHealingCmd : public UserEditCmd<RemoveHealingCmd, RemoveHealingInput, RemoveHealingOutput> {
public:
    explicit RemoveHealingCmd(const List<int32_t>& troopsTypes);

protected:
    void PreEdit(UserEditGuard& user, const Ref<RemoveHealingInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<RemoveHealingInput>& input,
              const Ref<RemoveHealingOutput>& output) override;

private:
    List<HospitalWrapper::Change> _lossChanges;
    Ref<ResurrectionKit> _paidKit;
};

}
