/*
 * A command that raises a technology of the defence centre to a requested level. Validate() adds
 * up the prices, PreEdit() pays and sets the level before the server answers, and Edit() settles
 * the payment with the price from the server.
 */
#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class Resources;
class SceneObject;

class BuyDefenseCenterTechInput : public Object {
    VANTREL_OBJECT(BuyDefenseCenterTechInput)
    int32_t TechTypeId = 0;
    // The level to reach, not the number of levels to buy. From level 2, a value of 5 costs the
    // prices of levels 3, 4 and 5.
    int32_t Level = 0;
};

class BuyDefenseCenterTechOutput : public Object {
    VANTREL_OBJECT(BuyDefenseCenterTechOutput)
    Ref<Resources> Price;
    Ref<SceneObject> TechSceneObject;
};

/// Buys all levels of a technology of the defence centre up to `level`.
class BuyDefenseCenterTechCmd
    : public UserEditCmd<BuyDefenseCenterTechCmd, BuyDefenseCenterTechInput, BuyDefenseCenterTechOutput> {
    using Input = BuyDefenseCenterTechInput;
    using Output = BuyDefenseCenterTechOutput;

public:
    BuyDefenseCenterTechCmd(int32_t techTypeId, int32_t level);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    // Undo restores the old level, or removes the technology if the old level was 0.
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;
    void Finish(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;

private:
    Payment _payment;
};

}
