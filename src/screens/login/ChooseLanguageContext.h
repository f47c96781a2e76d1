#pragma once

#include "screens/forms/AccountStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class LanguageListItemContext : public Context {
    VANTREL_OBJECT(LanguageListItemContext)
public:
    struct State {
        vantrel::Language Language;
        bool Selected;
        /// True if the player is temporarily banned from the chat in this language.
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

/// A popup where the player selects a language of the game.
class ChooseLanguageContext : public PopupContext<ChooseLanguageState> {
    VANTREL_OBJECT(ChooseLanguageContext)
public:
    Child<ContextList<LanguageListItemContext>> LanguageListItems;

    void OnApplyClick();

    /// Returns the languages that this build contains and that the servers support.
    static List<Language> GetLanguages();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
    virtual bool IsBanned(Language) const { return false; }

private:
    void OnClick(Language language);
};

/// A popup where the player selects a language for the regional chat. Each language has its own chat room.
class ChatLanguagePopupContext : public ChooseLanguageContext {
    VANTREL_OBJECT(ChatLanguagePopupContext)
protected:
    bool IsBanned(Language language) const override;
};

}
