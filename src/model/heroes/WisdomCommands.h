#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class WisdomSkillInput : public Object {
    VANTREL_OBJECT(WisdomSkillInput)
    int32_t SkillId = 0;
};

/// Activates a skill of a wisdom level that the player has reached. The skill replaces the active skill of that level.
class ActivateWisdomSkillCmd : public UserEditCmd<ActivateWisdomSkillCmd, WisdomSkillInput, Void> {
public:
    explicit ActivateWisdomSkillCmd(int32_t id);

protected:
    void Validate(const UserReadGuard& user, const Ref<WisdomSkillInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) override;
};

/// Buys a skill of a wisdom level that the player hasn't reached yet, which also raises the wisdom level. If the
/// settings allow it, the player can also buy a second skill of one level.
class BuyWisdomSkillCmd : public UserEditCmd<BuyWisdomSkillCmd, WisdomSkillInput, Void> {
public:
    explicit BuyWisdomSkillCmd(int32_t id);
    /// The player can reach a wisdom level early by buying one of its skills. This isn't possible for level
    /// `LastLevelNotForSale` and lower levels. Skills of higher levels also have a condition: a skill of the previous
    /// level must be active.
    static constexpr int32_t LastLevelNotForSale = 2;

protected:
    void Validate(const UserReadGuard& user, const Ref<WisdomSkillInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) override;
    void Finish(UserEditGuard&, const Ref<WisdomSkillInput>&) override { _payment.Report(); }

private:
    Payment _payment;
};

}
