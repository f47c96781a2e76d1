#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening popups about the player's accounts.

namespace vantrel {

class AskQuestionParams;
class GameCluster;
class QuestionOption;
class UserNote;
enum class Language : int32_t;

/// Opens the popup where the player answers a question of the sign-in server.
class AuthQuestionState : public StateFor<PopupType::AuthQuestionPopup> {
public:
    Ref<AskQuestionParams> QuestionParams;
    Action<const Ref<QuestionOption>&> OnOptionSelected;
};

/// Opens the popup where the player selects one of several game accounts.
class AccountSelectionState : public StateFor<PopupType::AccountSelectionPopup> {
public:
    int32_t ClusterId = 0;
    Ref<AskQuestionParams> QuestionParams;
    /// Called with the option that the player has selected, and with true if other players may see the player's
    /// profile. The option can be null if the player has cancelled.
    Action<const Ref<QuestionOption>&, bool> OnOptionSelected;
    /// Called instead of `OnOptionSelected` if the popup can't show the accounts, for example after a network error.
    Action<> OnErrorCallback;
    bool ShowIncognitoMode = false;
    bool IncognitoModeEnabled = false;
};

VANTREL_ENUM(AccountType, int32_t, Facebook = 0, Viber = 1, Apple = 2)

/// Opens the popup where the player confirms which of two game accounts to keep. It opens if the player wants to
/// connect Facebook or Viber to the current game account, but it is already connected to another one.
class ConfirmAccountState : public StateFor<PopupType::ConfirmAccountPopup> {
public:
    AccountType Type = AccountType::Facebook;
    /// The id of the chosen game account.
    String SocialUserId;
    /// The id of the other game account if the player has chosen the current one, and "" otherwise. The server needs
    /// this id to connect Facebook or Viber to the current game account instead.
    String KnownSocialId;
    bool AllowShowProfile = true;
};

/// Opens the popup that asks the player whether to switch to another game world.
class ServerSwitchingState : public StateFor<PopupType::ServerSwitchingPopup> {
public:
    Ref<GameCluster> Server;
    /// The player's name and other public data in the game world `Server`. Null if they couldn't be loaded.
    Ref<const UserNote> Note;
    /// The player's ways to sign in on `Server`, for example "E-mail, Facebook". "" if the player has never played
    /// there.
    String SignedInBy;
};

/// Parameters for opening `PopupType::ChooseLanguagePopup` and `PopupType::ChatLanguagePopup`. In these popups, the
/// player selects a language for the game or for the chat.
class ChooseLanguageState : public Object {
public:
    vantrel::Language Language;
    Action<vantrel::Language> OnLanguageChosen;
    ChooseLanguageState(vantrel::Language language, Action<vantrel::Language> onChosen)
        : Language(language), OnLanguageChosen(std::move(onChosen)) {}
};

}
