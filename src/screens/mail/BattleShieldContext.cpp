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
    if (hasButton)
        ActionBtnText.SetLocalizedValue(isMe ? "forms-myItems-activeItems-prolong"
                                             : "forms-battleResult-actionBtnTextWantBonus");
    else
        ActionBtnText.Set("");
    MarkAsDirty();
}

}
