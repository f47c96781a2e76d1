#include "screens/mail/BattleShieldContext.h"

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"

namespace vantrel {

VANTREL_TYPE(BattleShieldContext, ShieldEffectContext,
    FIELD(IconIndex), FIELD(Title), FIELD(ActionText), FIELD(ActionBtnText), FIELD(IsExpired))

/// Shows which shield has stopped the attackers or scouts, and whether it was the player's own shield.
void BattleShieldContext::Set(EffectTypeId type, bool isPlayerProtected, bool hasButton, const char* description) {
    Type = type;
    _isPlayerProtected = isPlayerProtected;
    _hasButton = hasButton;
    Visibility.Set(true);
    const bool stopsAttacks = type == EffectTypeId::UserFullProtection;
    constexpr int32_t ShieldAgainstScouts = 0, ShieldAgainstAttacks = 1;
    IconIndex.Set(stopsAttacks ? ShieldAgainstAttacks : ShieldAgainstScouts);
    if (description) {
        // The attackers were stopped by the protection of new players. This isn't a shield, so there is no title with
        // the name of a shield.
        Title.Set("");
        ActionText.SetLocalizedValue(description);
    } else {
        Title.SetLocalizedValue(stopsAttacks ? "popups-shield-itemTitle" : "popups-shield-itemTitleIntelligence");
        ActionText.SetLocalizedValue(isPlayerProtected ? "forms-battleResult-actionTextProtectMe"
                                          : "forms-battleResult-actionTextProtectEnemy");
    }
    MarkAsDirty();
}

/// Updates the remaining time of the player's shield, and the button that starts a new shield.
void BattleShieldContext::Refresh(const UserReadGuard& user) {
    ShowLeft(user);
    IsExpired.Set(_isPlayerProtected && !IsUnderShield);
    const char* buttonKey = "";
    // Offer a shield only if none is active now. The label depends on whether the shield in the report was the player's
    // own.
    if (_hasButton && !IsUnderShield)
        buttonKey =
            _isPlayerProtected ? "forms-myItems-activeItems-prolong" : "forms-battleResult-actionBtnTextWantBonus";
    ActionBtnText.SetLocalizedValue(buttonKey);
}

}
