#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class WisdomSkillInput : public Object {
    VANTREL_OBJECT(WisdomSkillInput)
    int32_t SkillId = 0;
};

/// Chooses one of the skills of a wisdom level that the player has reached, in place of the one before.
class ActivateWisdomSkillCmd : public UserEditCmd<ActivateWisdomSkillCmd, WisdomSkillInput, Void> {
public:
    explicit ActivateWisdomSkillCmd(int32_t id);

protected:
    void Validate(const UserReadGuard& user, const Ref<WisdomSkillInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) override;
};

/// Buys a skill of a wisdom level still to come, which is reached with it, or a second one where that is allowed.
class BuyWisdomSkillCmd : public UserEditCmd<BuyWisdomSkillCmd, WisdomSkillInput, Void> {
public:
    explicit BuyWisdomSkillCmd(int32_t id);
    /// The first levels need none before them, and can't be bought before they are reached.
    static constexpr int32_t LastFreeLevel = 2;

protected:
    void Validate(const UserReadGuard& user, const Ref<WisdomSkillInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) override;
    void EditOnFullUserRefresh(UserEditGuard&, const Ref<WisdomSkillInput>&) override { _payment.Report(); }

private:
    Payment _payment;
};

}
