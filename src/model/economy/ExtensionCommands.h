/*
 * Declares two commands that change the player's data before the server has answered. Validate()
 * throws if the action isn't possible, and PreEdit() makes the change and records undo steps for
 * it. Buying a builder also has a price, which Edit() settles with the amount from the server's
 * output.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/Resources.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;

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
    // Carries the purchase through all steps: Validate() requires the price, PreEdit() pays,
    // Edit() settles and Finish() reports.
    Payment _payment;
};

class ActivateCompletePeriodicQuestItemInput : public Object {
    VANTREL_OBJECT(ActivateCompletePeriodicQuestItemInput)
    BlackMarketItemId TypeId{};
    // Validate() rejects a null value.
    std::optional<int32_t> QuestId;
};

/// Uses an item to complete an active daily or weekly quest.
class ActivateCompletePeriodicQuestItemCmd
    : public UserEditCmd<ActivateCompletePeriodicQuestItemCmd, ActivateCompletePeriodicQuestItemInput, Void> {
    using Input = ActivateCompletePeriodicQuestItemInput;

public:
    ActivateCompletePeriodicQuestItemCmd(BlackMarketItemId typeId, std::optional<int32_t> questId);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
};

}
