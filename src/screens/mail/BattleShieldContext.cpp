#include "screens/mail/BattleShieldContext.h"

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"

namespace vantrel {

VANTREL_TYPE(BattleShieldContext, ShieldEffectContext, nullptr,
    FIELD(IconIndex), FIELD(Title), FIELD(ActionText), FIELD(ActionBtnText), FIELD(IsExpired))

/// Shows a shield that has played a role in the battle.
void BattleShieldContext::Set(EffectTypeId type, bool isMe, bool hasButton, const char* description) {
    Type = type;
    _isMe = isMe;
    Visibility.Set(true);
    IconIndex.Set(type == EffectTypeId::UserFullProtection);
    // If a special text is given, the report isn't about a shield, so hide the title.
    if (description)
        Title.Set("");
    else
        Title.SetLocalizedValue(IconIndex == 1 ? "popups-shield-itemTitle" : "popups-shield-itemTitleIntelligence");
    ActionText.SetLocalizedValue(description ? description
                                 : isMe      ? "forms-battleResult-actionTextProtectMe"
                                             : "forms-battleResult-actionTextProtectEnemy");
    _hasButton = hasButton;
    MarkAsDirty();
}

/// Updates the rest of the shield's time and the button that prolongs it.
void BattleShieldContext::Refresh(const UserReadGuard& user) {
    ShowLeft(user);
    IsExpired.Set(_isMe && !IsUnderShield);
    // Show no button if the player is already protected by a shield.
    ActionBtnText.SetLocalizedValue(!_hasButton || IsUnderShield ? ""
                                    : _isMe                     ? "forms-myItems-activeItems-prolong"
                                                                : "forms-battleResult-actionBtnTextWantBonus");
}

}
