#pragma once

#include "model/commands/UserEditCmd.h"

namespace vantrel {

class GiftApplyCodeInput : public Object {
    VANTREL_OBJECT(GiftApplyCodeInput)
    String Code;
};

class GiftApplyCodeOutput : public Object {
    VANTREL_OBJECT(GiftApplyCodeOutput)
    bool Applied = false;
};

/// Redeems a gift code. The gift comes with the player's state. The command fails if the code is wrong. After several
/// wrong codes in a row, the player can't enter codes for a while.
class GiftApplyCodeCmd : public UserEditCmd<GiftApplyCodeCmd, GiftApplyCodeInput, GiftApplyCodeOutput> {
public:
    explicit GiftApplyCodeCmd(const String& code);

protected:
    void Validate(const UserReadGuard& user, const Ref<GiftApplyCodeInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<GiftApplyCodeInput>& input,
              const Ref<GiftApplyCodeOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<GiftApplyCodeInput>& input,
                const Ref<GiftApplyCodeOutput>& output) override;
};

}
