/*
 * Lets the player pick one language from a list and hands it to the callback in the popup's state.
 * Set() builds the items, and a click only changes `Language` in the state and the selection
 * marks. The callback runs in OnApplyClick(). The chat popup shares all of this and differs only
 * in how it marks banned languages.
 */
#include "screens/login/ChooseLanguageContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatRefresh.h"
#include "net/ServerTimeManager.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(LanguageListItemContext, Context, FIELD(Name), FIELD(ItemSelected), FIELD(ItemBanned), METHOD(OnClick))
VANTREL_TYPE(ChooseLanguageContext, PopupContextBase,
             FIELD(LanguageListItems), METHOD(OnApplyClick), METHOD(ClosePopup))
VANTREL_TYPE(ChatLanguagePopupContext, ChooseLanguageContext)

void LanguageListItemContext::Set(const State& state) {
    _state = state;
    Name.Set(LanguageHelper::LocalizedName(state.Language));
    ItemSelected.Set(state.Selected);
    ItemBanned.Set(state.Banned);
}

List<Language> ChooseLanguageContext::GetLanguages() {
    return AppModel::Settings().GetEnabledLanguages().Where(
        [](Language each) { return !LanguageHelper::IsDisabled(each); });
}

void ChooseLanguageContext::Set() {
    const Action<Language> onClick(this, &ChooseLanguageContext::OnClick);
    LanguageListItems->Set(GetLanguages().Select([&](Language language) {
        return LanguageListItemContext::State{language, language == CurrentState()->Language, IsBanned(language),
                                              onClick};
    }));
}

void ChooseLanguageContext::OnClick(Language language) {
    CurrentState()->Language = language;
    // The items aren't rebuilt. Comparing each one with the clicked language also clears the old
    // mark.
    for (int32_t i = 0; i < LanguageListItems->Count(); ++i)
        (*LanguageListItems)[i]->ItemSelected.Set((*LanguageListItems)[i]->Language() == language);
}

bool ChatLanguagePopupContext::IsBanned(Language language) const {
    const auto& chat = AppModel::Chat();
    const auto ban = chat.GetBanInfo(chat.GetRegionalRoomId(language));
    // A ban with an end time counts until that moment on the server's clock: one that ends at
    // 12:00 no longer counts at 12:00. Without an end time, `UserBanned` decides.
    return ban && (ban->BannedUntil ? *ban->BannedUntil > AppModel::ServerTime().UtcNow() : ban->UserBanned);
}

void ChooseLanguageContext::OnApplyClick() {
    // Keep the state in a local variable, because it is still needed after the popup is closed.
    const auto state = CurrentState();
    ClosePopup();
    state->OnLanguageChosen.SafeInvoke(state->Language);
}

}
