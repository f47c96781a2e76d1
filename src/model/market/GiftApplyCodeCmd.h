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

/// Enters a code that stands for a gift. The gift comes with the player's state; a wrong code fails, and too many of
/// them in a row close the feature for a while.
class GiftApplyCodeCmd : public UserEditCmd<GiftApplyCodeCmd, GiftApplyCodeInput, GiftApplyCodeOutput> {
public:
    explicit GiftApplyCodeCmd(const String& code);

protected:
    void Validate(const UserReadGuard& user, const Ref<GiftApplyCodeInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<GiftApplyCodeInput>& input,
              const Ref<GiftApplyCodeOutput>& output) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<GiftApplyCodeInput>& input,
                               const Ref<GiftApplyCodeOutput>& output) override;
};

}
