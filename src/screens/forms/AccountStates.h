#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

/// \file
/// Parameters for opening popups about the player's accounts.

namespace vantrel {

class AskQuestionParams;
class GameCluster;
class QuestionOption;
class UserNote;
enum class Language : int32_t;

/// Parameters for opening `PopupType::AuthQuestionPopup`, where the player answers a question of the sign-in server.
class AuthQuestionState : public Object {
public:
    Ref<AskQuestionParams> QuestionParams;
    Action<const Ref<QuestionOption>&> OnOptionSelected;
};

/// Parameters for opening `PopupType::AccountSelectionPopup`, where the player selects one of several game accounts.
class AccountSelectionState : public Object {
public:
    int32_t ClusterId = 0;
    Ref<AskQuestionParams> QuestionParams;
    /// Called with the selected option, which can be null, and with true if others may see the player's profile.
    Action<const Ref<QuestionOption>&, bool> OnOptionSelected;
    /// Called if the accounts for the question couldn't be loaded.
    Action<> OnErrorCallback;
    bool ShowIncognitoMode = false;
    bool IncognitoModeEnabled = false;
};

VANTREL_ENUM(AccountType, int32_t, Facebook = 0, Viber = 1, Apple = 2)

/// Parameters for opening `PopupType::ConfirmAccountPopup`. It asks the player to confirm that a social network is
/// connected to a game account, or that the player switches to another game account.
class ConfirmAccountState : public Object {
public:
    AccountType Type = AccountType::Facebook;
    /// The id of the game account that the player has chosen.
    String SocialUserId;
    /// If the player keeps the current game account, this is the id of the other game account, to which the social
    /// network is still connected. Otherwise "".
    String KnownSocialId;
    bool AllowShowProfile = true;
};

/// Parameters for opening `PopupType::ServerSwitchingPopup`. It asks the player whether to switch to another game
/// world.
class ServerSwitchingState : public Object {
public:
    Ref<GameCluster> Server;
    /// The player's public information on `Server`. Null if it is unknown.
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
    Action<vantrel::Language> OnLanguageChoosen;
    ChooseLanguageState(vantrel::Language language, Action<vantrel::Language> onChosen)
        : Language(language), OnLanguageChoosen(std::move(onChosen)) {}
};

}
