#include "screens/mail/BattleShieldContext.h"

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"

namespace vantrel {

VANTREL_TYPE(BattleShieldContext, ShieldEffectContext, nullptr,
    FIELD(IconIndex), FIELD(Title), FIELD(ActionText), FIELD(ActionBtnText), FIELD(IsExpired))

/// Shows a shield that has stopped attackers or scouts, and whom it has protected. If `description` is set, shows only
/// this text and the button.
void BattleShieldContext::Set(EffectTypeId type, bool isMe, bool hasButton, const char* description) {
    Type = type;
    _isMe = isMe;
    _hasButton = hasButton;
    Visibility.Set(true);
    const bool stopsAttacks = type == EffectTypeId::UserFullProtection;
    IconIndex.Set(stopsAttacks);
    if (description) {
        // The target had new player protection, which isn't a shield, so there is no title with a shield's name.
        Title.Set("");
        ActionText.SetLocalizedValue(description);
    } else {
        Title.SetLocalizedValue(stopsAttacks ? "popups-shield-itemTitle" : "popups-shield-itemTitleIntelligence");
        ActionText.SetLocalizedValue(isMe ? "forms-battleResult-actionTextProtectMe"
                                          : "forms-battleResult-actionTextProtectEnemy");
    }
    MarkAsDirty();
}

/// Updates the remaining time of the player's shield, and the button that starts or prolongs a shield.
void BattleShieldContext::Refresh(const UserReadGuard& user) {
    ShowLeft(user);
    IsExpired.Set(_isMe && !IsUnderShield);
    const char* buttonKey = "";
    // Offer a shield only if none is active now. If the report is about the player's own shield, the button says that
    // it prolongs this shield. Otherwise it invites the player to get one, too.
    if (_hasButton && !IsUnderShield)
        buttonKey = _isMe ? "forms-myItems-activeItems-prolong" : "forms-battleResult-actionBtnTextWantBonus";
    ActionBtnText.SetLocalizedValue(buttonKey);
}

}
