#include "screens/mail/BattleShieldContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/UserReadGuard.h"
#include "net/game/ServerTimeManager.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(BattleShieldContext, RefreshableContext, nullptr, FIELD(Visibility), FIELD(Title), FIELD(ActionText),
             FIELD(ActionBtnText), FIELD(LeftTime), METHOD(OnAction))

void BattleShieldContext::Set(EffectTypeId type, bool isMe, bool hasButton, const char* description) {
    _type = type;
    Visibility.Set(true);
    Title.SetLocalizedValue(type == EffectTypeId::UserFullProtection ? "popups-shield-itemTitle"
                                                                     : "popups-shield-itemTitleIntelligence");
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

void BattleShieldContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.EnableOnNormalized(user);
}

void BattleShieldContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto effect = Visibility ? user.Effect().GetActiveEffectForCurrentUser(_type) : nullptr;
    const auto left = effect && effect->ActiveState ? effect->ActiveState->Until - AppModel::ServerTime().UtcNow() : TimeSpan();
    LeftTime.Set(left > TimeSpan() ? FormatHelper::GetDateTimeString(left, DateFormatModes::ThreeValues) : String(""));
}

void BattleShieldContext::OnAction() {
    if (const auto state = BuyAndUseItemParamsBuilder::Build(_type))
        AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state);
}

}
