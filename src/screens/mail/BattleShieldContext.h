#pragma once

#include "screens/troops/home/ShieldEffectContext.h"

namespace vantrel {

/// The part of a battle report about the shield that has stopped the attackers. It can also offer a shield to the
/// player. Used by the template `Boosts/Shield`.
class BattleShieldContext : public ShieldEffectContext {
    VANTREL_OBJECT(BattleShieldContext)
public:
    /// The picture of the shield: 0 for a shield against scouts, 1 for a shield against all attacks.
    IntProperty IconIndex;
    StringProperty Title;
    StringProperty ActionText;
    /// Label of the button that offers a shield. "" if there is no button.
    StringProperty ActionBtnText;
    /// True if the player's own shield has ended.
    BoolProperty IsExpired;

    /// `isPlayerProtected` is true if it was the player's own shield. Set `description` only if something else than a
    /// shield has stopped the attackers. It is the key of a text about the reason.
    void Set(EffectTypeId type, bool isPlayerProtected, bool hasButton, const char* description = nullptr);
    void SetEmpty() { Visibility.Set(false); }

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isPlayerProtected = false;
    bool _hasButton = false;
};

}
