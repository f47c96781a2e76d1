#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

/// \file
/// What the popups about the player's accounts are opened with.

namespace vantrel {

class AskQuestionParams;
class GameCluster;
class QuestionOption;
class UserNote;
enum class Language : int32_t;

/// `PopupType::AuthQuestionPopup`
class AuthQuestionState : public Object {
public:
    Ref<AskQuestionParams> QuestionParams;
    Action<const Ref<QuestionOption>&> OnOptionSelected;
};

/// `PopupType::AccountSelectionPopup`
class AccountSelectionState : public Object {
public:
    int32_t ClusterId = 0;
    Ref<AskQuestionParams> QuestionParams;
    /// Gets the chosen option, which may be absent, and whether others may see the player's profile.
    Action<const Ref<QuestionOption>&, bool> OnOptionSelected;
    /// The player couldn't be asked.
    Action<> OnErrorCallback;
    bool ShowIncognitoMode = false;
    bool IncognitoModeEnabled = false;
};

VANTREL_ENUM(AccountType, int32_t, Facebook = 0, Viber = 1, Apple = 2)

/// `PopupType::ConfirmAccountPopup`
class ConfirmAccountState : public Object {
public:
    AccountType Type = AccountType::Facebook;
    /// The game's account that the player chose.
    String SocialUserId;
    /// The other one, when he chose that which he plays with.
    String KnownSocialId;
    bool AllowShowProfile = true;
};

/// `PopupType::ServerSwitchingPopup`
class ServerSwitchingState : public Object {
public:
    Ref<GameCluster> Server;
    /// Who the player is there; may be absent.
    Ref<const UserNote> Note;
    /// How he signs in there; "" where he never was.
    String SignedInBy;
};

/// `PopupType::ChooseLanguagePopup` and `PopupType::ChatLanguagePopup`
class ChooseLanguageState : public Object {
public:
    vantrel::Language Language;
    Action<vantrel::Language> OnLanguageChoosen;
    ChooseLanguageState(vantrel::Language language, Action<vantrel::Language> onChosen)
        : Language(language), OnLanguageChoosen(std::move(onChosen)) {}
};

}
