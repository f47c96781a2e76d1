#include "screens/mail/BattleShieldContext.h"

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"

namespace vantrel {

VANTREL_TYPE(BattleShieldContext, ShieldEffectContext, nullptr,
    FIELD(IconIndex), FIELD(Title), FIELD(ActionText), FIELD(ActionBtnText), FIELD(IsExpired))

void BattleShieldContext::Set(EffectTypeId type, bool isMe, bool hasButton, const char* description) {
    Type = type;
    _isMe = isMe;
    Visibility.Set(true);
    IconIndex.Set(type == EffectTypeId::UserFullProtection);
    // A text of its own is about something else, as newcomers are protected without one.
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

void BattleShieldContext::Refresh(const UserReadGuard& user) {
    ShowLeft(user);
    IsExpired.Set(_isMe && !IsUnderShield);
    // There is no second one beside it.
    ActionBtnText.SetLocalizedValue(!_hasButton || IsUnderShield ? ""
                                    : _isMe                     ? "forms-myItems-activeItems-prolong"
                                                                : "forms-battleResult-actionBtnTextWantBonus");
}

}
