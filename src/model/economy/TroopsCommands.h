#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/BuyCommands.h"

namespace vantrel {

class TroopsAddUndoState;
class TroopsOrder;

/// Orders troops, or has them at once.
class BuyTroopsCmd : public BuyCmd {
public:
    /// The object has their type and how many; anything but troops throws.
    BuyTroopsCmd(const Ref<SceneObject>& sceneObject, bool instantBuy);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;

private:
    int64_t Count() const;
    void BuyNow(UserEditGuard& user);
    void Order(UserEditGuard& user);

    bool _firstOrderAdded = false;  // training began with it
    std::optional<DateTime> _lastFinish;  // of what was in training before
};

/// What the boosts of training have in common.
class BuyTrainingBoostCmd : public BuyBoostCmd {
protected:
    using BuyBoostCmd::BuyBoostCmd;

    /// Throws when the player lives beyond his means.
    static void RequireMoneyBalance(const UserReadGuard& user);
    void ValidateItem(const BlackMarketItem& item) const override;
};

/// One order of troops.
class BuyTroopsOrderBoostCmd : public BuyTrainingBoostCmd {
public:
    explicit BuyTroopsOrderBoostCmd(const UserRef<TroopsOrder>& orderRef, bool sendNotification = false,
                                    BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    void Boost(UserEditGuard& user) override;
    void OnBoosted(UserEditGuard& user) override;

private:
    const Ref<TroopsOrder> _order;
    const bool _sendNotification;
};

/// All orders of a queue, one after the other as far as items go.
class BuyTroopsQueueBoostCmd : public BuyTrainingBoostCmd {
public:
    explicit BuyTroopsQueueBoostCmd(int32_t troopsGroupId, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    /// The orders change when the server has agreed: only then it is known which are left.
    void Boost(UserEditGuard&) override {}
    void Edit(UserEditGuard& user, const Ref<BuyBoostInput>& input, const Ref<BuyBoostOutput>& output) override;

private:
    const int32_t _troopsGroupId;
};

class ClaimTroopsPackInput : public Object {
    VANTREL_OBJECT(ClaimTroopsPackInput)
    int64_t TroopsOrderId = 0;
};

class ClaimTroopsPackOutput : public Object {
    VANTREL_OBJECT(ClaimTroopsPackOutput)
    Ref<TroopsOrder> ChangedOrder;
    Ref<TroopsOrder> StartedOrder;
};

/// Takes the trained troops of an order home, where they wait for that. The queue goes on when none is left in it.
class ClaimTroopsPackCmd : public UserEditCmd<ClaimTroopsPackCmd, ClaimTroopsPackInput, ClaimTroopsPackOutput> {
    using Input = ClaimTroopsPackInput;
    using Output = ClaimTroopsPackOutput;

public:
    explicit ClaimTroopsPackCmd(const UserRef<TroopsOrder>& orderRef);

protected:
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;

private:
    const Ref<TroopsOrder> _order;
    Ref<TroopsOrder> _startedOrder;
    int64_t _addedTroopsCount = 0;
};

}
