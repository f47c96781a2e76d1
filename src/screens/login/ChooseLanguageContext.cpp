#include "screens/login/ChooseLanguageContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(LanguageListItemContext, SimpleContext, "Assets.Mobile.ViewModel.Base.Controls.LanguageListItemContext",
             FIELD(Name), FIELD(ItemSelected), METHOD(OnClick))
VANTREL_TYPE(ChooseLanguageContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.ChooseLanguageContext",
             FIELD(LanguageListItems), METHOD(OnApplyClick), METHOD(ClosePopup))

void LanguageListItemContext::Set(const State& state) {
    _state = state;
    Name.Set(LanguageHelper::LocalizedName(state.Language));
    ItemSelected.Set(state.Selected);
}

List<Language> ChooseLanguageContext::GetLanguages() {
    return AppModel::Settings().GetEnabledLanguages().Where([](Language each) { return !LanguageHelper::IsDisabled(each); });
}

void ChooseLanguageContext::Set() {
    const Action<Language> onClick(this, &ChooseLanguageContext::OnClick);
    LanguageListItems->Set(GetLanguages().Select([&](Language language) {
        return LanguageListItemContext::State{language, language == CurrentState()->Language, onClick};
    }));
}

void ChooseLanguageContext::OnClick(Language language) {
    CurrentState()->Language = language;
    for (int32_t i = 0; i < LanguageListItems->Count(); ++i)
        (*LanguageListItems)[i]->ItemSelected.Set((*LanguageListItems)[i]->Language() == language);
}

void ChooseLanguageContext::OnApplyClick() {
    const auto state = CurrentState();
    ClosePopup();
    state->OnLanguageChoosen.SafeInvoke(state->Language);
}

}
