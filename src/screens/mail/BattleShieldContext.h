#pragma once

#include "screens/troops/home/ShieldEffectContext.h"

namespace vantrel {

/// Shows a shield in a report. Says whom the shield has protected and how long the player's own shield lasts. Offers
/// another shield. The template `Boosts/Shield` shows this context.
class BattleShieldContext : public ShieldEffectContext {
    VANTREL_OBJECT(BattleShieldContext)
public:
    /// 0: protects against scouts, 1: protects against attacks.
    IntProperty IconIndex;
    StringProperty Title;
    StringProperty ActionText;
    /// "" if there is no button.
    StringProperty ActionBtnText;
    /// True if the player's own shield has ended.
    BoolProperty IsExpired;

    /// `description` is the key of a special text. If null, the text says whom the shield protects.
    void Set(EffectTypeId type, bool isMe, bool hasButton, const char* description = nullptr);
    void SetEmpty() { Visibility.Set(false); }

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isMe = false;
    bool _hasButton = false;
};

}
