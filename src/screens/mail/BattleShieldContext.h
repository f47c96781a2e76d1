#pragma once

#include "screens/troops/home/ShieldEffectContext.h"

namespace vantrel {

/// One of the two shields in a report: what it did for somebody, how long the player's own holds, and the way to
/// another one. `Boosts/Shield` shows it.
class BattleShieldContext : public ShieldEffectContext {
    VANTREL_OBJECT(BattleShieldContext)
public:
    /// 0: against scouts, 1: against attacks
    IntProperty IconIndex;
    StringProperty Title;
    StringProperty ActionText;
    /// "" where there is no button.
    StringProperty ActionBtnText;
    /// The player's own doesn't hold any more.
    BoolProperty IsExpired;

    /// `description` is the key of a text; without one the text tells whom the shield protects.
    void Set(EffectTypeId type, bool isMe, bool hasButton, const char* description = nullptr);
    void SetEmpty() { Visibility.Set(false); }

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isMe = false;
    bool _hasButton = false;
};

}
