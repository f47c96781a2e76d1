#pragma once

#include "screens/forms/AccountStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A language to choose.
class LanguageListItemContext : public SimpleContext {
    VANTREL_OBJECT(LanguageListItemContext)
public:
    struct State {
        vantrel::Language Language;
        bool Selected;
        /// The player may not write in it for a while.
        bool Banned;
        Action<vantrel::Language> OnItemClick;
    };
    StringProperty Name;
    BoolProperty ItemSelected, ItemBanned;

    void Set(const State& state);
    vantrel::Language Language() const noexcept { return _state.Language; }
    void OnClick() { _state.OnItemClick(_state.Language); }

private:
    State _state{};
};

/// Has the player choose one of the game's languages.
class ChooseLanguageContext : public PopupContext<ChooseLanguageState> {
    VANTREL_OBJECT(ChooseLanguageContext)
public:
    Child<ContextList<LanguageListItemContext>> LanguageListItems;

    void OnApplyClick();

    /// Those that this build has and the servers allow.
    static List<Language> GetLanguages();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
    virtual bool IsBanned(Language) const { return false; }

private:
    void OnClick(Language language);
};

/// That of the chat's regional room.
class ChatLanguagePopupContext : public ChooseLanguageContext {
    VANTREL_OBJECT(ChatLanguagePopupContext)
protected:
    bool IsBanned(Language language) const override;
};

}
