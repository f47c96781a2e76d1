#pragma once

#include "screens/controls/InputControls.h"
#include "screens/forms/AccountStates.h"
#include "screens/settings/ServerContexts.h"
#include "viewmodel/popups/AlertPopupContext.h"

namespace vantrel {

/// Asks a question from the authentication service. The player can close the popup only by answering.
class AuthQuestionContext : public AlertBaseContext<AuthQuestionState> {
    VANTREL_OBJECT(AuthQuestionContext)
    void CancelAlert() override {}

protected:
    void Set() override;
    void OnButton(int32_t button) override;

private:
    /// Returns the option at this index, or null if there are fewer options.
    Ref<QuestionOption> GetOption(int32_t index) const;
};

/// A row for a game account that the player can select.
class AccountSelectionItemContext : public Context {
    VANTREL_OBJECT(AccountSelectionItemContext)
public:
    struct Params {
        Ref<QuestionOption> Option;
        /// The public data of the account's player, such as the name. Null if it couldn't be loaded.
        Ref<const UserNote> Note;
        int32_t ClusterId;
        Action<const Ref<QuestionOption>&> OnSelection;
    };
    BoolProperty IsSelected;
    /// True if the account's player is known. `User` then shows the player's name.
    BoolProperty IsUserExist;
    Child<UserNoteContext> User;
    /// Shown instead of `User` if the account is new or its player is unknown.
    StringProperty NewUserText;
    BoolProperty UserHasFacebook, UserHasOrvandiId, UserHasViber;

    void Set(const Params& params);
    const Ref<QuestionOption>& Option() const noexcept { return _params.Option; }
    void OnClick() { _params.OnSelection(_params.Option); }

private:
    Params _params{};
};

/// A popup where the player selects one of several game accounts.
class AccountSelectionContext : public PopupContext<AccountSelectionState> {
    VANTREL_OBJECT(AccountSelectionContext)
public:
    StringProperty Title, Description, AdditionalActionText;
    BoolProperty HasServerInfo;
    Child<ServerInfoContext> ServerInfo;
    BoolProperty IncognitoIsSupported;
    Child<SwitchButtonContext> IncognitoOn;
    /// True while the names of the players are being loaded.
    BoolProperty IsLoading;
    Child<ContextList<AccountSelectionItemContext>> Accounts;

    void OnMainAction();
    void OnAdditionalAction();

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    /// Fills the list of accounts. `notes` contains the names of their players. It is null if the names are unknown.
    void Fill(const List<Ref<UserNote>>& notes);
    void CloseWithError();
    void Select(const Ref<QuestionOption>& option);
    void Answer(const Ref<QuestionOption>& option);

    Ref<QuestionOption> _selectedOption, _additionalOption;
    bool _resultSelected = false;
};

/// Opens if the player's Facebook or Viber account is already connected to another game account. The player has chosen
/// one of the two game accounts, and confirms this choice here.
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
    void CloseNow() { CloseInNextFrame(); }

    /// True until the player has confirmed. Closing the popup before then also signs the player out of the social
    /// network.
    bool _needLogout = true;
};

}
