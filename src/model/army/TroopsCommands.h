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

/// Trains troops, or buys them with gold at once.
class BuyTroopsCmd : public BuyCmd {
public:
    /// `sceneObject` contains the type and the number of the troops. Throws if it isn't an object for troops.
    BuyTroopsCmd(const Ref<SceneObject>& sceneObject, bool instantBuy);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;

private:
    int64_t Count() const;
    void BuyNow(UserEditGuard& user);
    void Order(UserEditGuard& user);

    bool _hasTrainingStarted = false;  // true if the queue was empty, so that the training has started at once
    std::optional<DateTime> _previousOrderEnd;  // when the order that was already in training will end
};

/// Base class of the commands that speed up training.
class BuyTrainingBoostCmd : public BuyBoostCmd {
protected:
    using BuyBoostCmd::BuyBoostCmd;

    /// Trained troops cost money every hour. So a player with a low income can't speed up training. Throws if the
    /// player earns too little money per hour.
    static void RequireMoneyBalance(const UserReadGuard& user);
    void ValidateItem(const BlackMarketItem& item) const override;
};

/// Speeds up one training order.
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

/// Speeds up all orders of a training queue. The time of the items is used for one order after the other.
class BuyTroopsQueueBoostCmd : public BuyTrainingBoostCmd {
public:
    explicit BuyTroopsQueueBoostCmd(int32_t troopsGroupId, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    /// Does nothing. Edit() changes the orders after the server has answered, because some may be finished by then.
    void Boost(UserEditGuard&) override {}
    void Edit(UserEditGuard& user, const Ref<BuyBoostInput>& input, const Ref<BuyBoostOutput>& output) override;

private:
    const int32_t _queueId;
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

/// Trained troops can wait in their order until the player claims them. This command moves them to the player's army.
/// If the order has no untrained troops left, the next order in the queue starts.
class ClaimTroopsPackCmd : public UserEditCmd<ClaimTroopsPackCmd, ClaimTroopsPackInput, ClaimTroopsPackOutput> {
    using Input = ClaimTroopsPackInput;
    using Output = ClaimTroopsPackOutput;

public:
    explicit ClaimTroopsPackCmd(const UserRef<TroopsOrder>& orderRef);

protected:
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;
    void Finish(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;

private:
    const Ref<TroopsOrder> _order;
    Ref<TroopsOrder> _startedOrder;
    int64_t _addedTroopsCount = 0;
};

}
