#pragma once

#include "screens/controls/InputControls.h"
#include "screens/forms/AccountStates.h"
#include "screens/settings/ServerContexts.h"
#include "viewmodel/popups/AlertPopupContext.h"

namespace vantrel {

/// A question of the authentication service, which only its buttons answer.
class AuthQuestionContext : public AlertBaseContext<AuthQuestionState> {
    VANTREL_OBJECT(AuthQuestionContext)
    void CancelAlert() override {}

protected:
    void Set() override;
    void OnButton(int32_t button) override;

private:
    /// Absent where there are fewer.
    Ref<QuestionOption> GetOption(int32_t index) const;
};

/// An account of the game that the player may choose.
class AccountSelectionItemContext : public SimpleContext {
    VANTREL_OBJECT(AccountSelectionItemContext)
public:
    struct Params {
        Ref<QuestionOption> Option;
        /// Who that is; may be absent.
        Ref<const UserNote> Note;
        int32_t ClusterId;
        Action<const Ref<QuestionOption>&> OnSelection;
    };
    BoolProperty IsSelected;
    /// There is a player to show.
    BoolProperty IsUserExist;
    Child<UserNoteContext> User;
    /// In place of the player, for a new account or one that nothing is known of.
    StringProperty NewUserText;
    BoolProperty UserHasFacebook, UserHasOrvandiId, UserHasViber;

    void Set(const Params& params);
    const Ref<QuestionOption>& Option() const noexcept { return _params.Option; }
    void OnClick() { _params.OnSelection(_params.Option); }

private:
    Params _params{};
};

/// Has the player choose one of several accounts of the game.
class AccountSelectionContext : public PopupContext<AccountSelectionState> {
    VANTREL_OBJECT(AccountSelectionContext)
public:
    StringProperty Title, Description, AdditionalActionText;
    BoolProperty HasServerInfo;
    Child<ServerInfoContext> ServerInfo;
    BoolProperty IncognitoIsSupported;
    Child<SwitchButtonContext> IncognitoOn;
    /// The players are being looked up.
    BoolProperty IsLoading;
    Child<ContextList<AccountSelectionItemContext>> Accounts;

    void OnMainAction();
    void OnAdditionalAction();

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    /// Without notes the accounts are shown by what they are bound to.
    void Fill(const List<Ref<UserNote>>& notes);
    void OnNotesFailed();
    void Select(const Ref<QuestionOption>& option);
    void Answer(const Ref<QuestionOption>& option);

    Ref<QuestionOption> _selectedOption, _additionalOption;
    bool _resultSelected = false;
};

/// The last question before an account of a network goes to another account of the game, or the player to that one.
class ConfirmAccountPopupContext : public PopupContext<ConfirmAccountState> {
    VANTREL_OBJECT(ConfirmAccountPopupContext)
public:
    Child<UserNoteContext> UserNote;
    StringProperty PopupTitle, ConfirmationText;

    void OnConnect();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
    void OnEnabled() override { _needLogout = true; }
    void OnDisabled() override;

private:
    void ConnectFacebook();
    void ConnectViber();
    void CloseNow() { Close(false); }

    /// Who gives up isn't left logged in to the network.
    bool _needLogout = true;
};

}
