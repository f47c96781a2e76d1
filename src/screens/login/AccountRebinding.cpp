#include "screens/login/AccountRebinding.h"

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/settings/FeatureSettings.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/SettingsManager.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

static constinit Logger Log("AccountRebinding");

static Ref<LocalizedText> TextOf(const char* key) { return New<LocalizedText>(Localizer::SafeLocalize(key)); }

/// Creates an option for a game account. The last three arguments say how the player can sign in to this account: with
/// an e-mail address (`hasGlobal`, called "Orvandi ID" in the game), with Facebook, and with Viber.
static Ref<QuestionOption> Account(int64_t userId, bool hasGlobal, bool hasFacebook, bool hasViber) {
    const auto option = New<QuestionOption>();
    option->SelectAccountData = New<QuestionOptionSelectAccount>();
    option->SelectAccountData->UserId = userId;
    option->SelectAccountData->GlobalAccount = hasGlobal;
    option->SelectAccountData->FacebookAccount = hasFacebook;
    option->SelectAccountData->ViberAccount = hasViber;
    return option;
}

/// Asks the player to confirm the choice between two game accounts. `own` is the id of the current game account.
/// `other` is the id of the game account that is connected to the social network now.
static void Confirm(AccountType type, const Ref<QuestionOption>& option, int64_t own, int64_t other,
                    bool showsProfile) {
    if (!option || !option->SelectAccountData) return;
    const auto chosen = option->SelectAccountData->UserId;
    const auto state = New<ConfirmAccountState>();
    state->Type = type;
    state->SocialUserId = AuthManager::CreateSocialId(chosen);
    // The social network is still connected to the other game account. To connect it to the current game account
    // instead, the server needs the id of the other game account.
    if (chosen == own) state->KnownSocialId = AuthManager::CreateSocialId(other);
    state->AllowShowProfile = showsProfile;
    AppViewModel::Popups()->Open(state);
}

/// Creates a question that asks which game account the player wants to keep: the current one (`own`) or `other`. The
/// player can also cancel.
static Ref<AskQuestionParams> MakeQuestion(int32_t clusterId, const DeviceUser& own, const AccountRebinding& other) {
    const bool isFacebook = other.Type == AccountType::Facebook;
    const auto question = New<AskQuestionParams>();
    question->SelectAccountData = New<AskQuestionSelectAccount>();
    question->SelectAccountData->ClusterId = clusterId;
    question->SelectAccountData->Title =
        TextOf(isFacebook ? "popups-FBConnection-title" : "popups-viberConnection-title");
    question->SelectAccountData->Description =
        TextOf(isFacebook ? "popups-FBConnection-attentionText" : "popups-viberConnection-attentionText");
    const auto cancel = New<QuestionOption>();
    constexpr int32_t CancelOptionId = 2;  // nobody reads this id, because the answer isn't sent to a server
    cancel->OptionId = CancelOptionId;
    cancel->TextData = New<QuestionOptionText>();
    cancel->TextData->Text = TextOf("global-app_cancel");
    question->Options = {Account(own.Credentials->Id, own.GlobalCredentials != nullptr,
                                 own.FacebookCredentials != nullptr, own.ViberCredentials != nullptr),
                         Account(other.UserId, other.HasGlobal, other.HasFacebook, other.HasViber), cancel};
    return question;
}

/// Asks the player which of the two game accounts to keep using, and then for a confirmation.
void AccountRebinding::Ask() const {
    const auto cluster = AppModel::Auth().GetCurrentClusterId();
    const auto user = AppModel::Auth().GetCurrent();
    if (!cluster || !user || !user->Credentials) return Log.Error("Nobody is signed in");
    const auto state = New<AccountSelectionState>();
    state->ClusterId = *cluster;
    state->QuestionParams = MakeQuestion(*cluster, *user, *this);
    state->OnOptionSelected = [type = Type, own = user->Credentials->Id, other = UserId](
                                  const Ref<QuestionOption>& option, bool showsProfile) {
        Confirm(type, option, own, other, showsProfile);
    };
    const auto player = AppModel::Settings().SocialUser();
    // Players with a Facebook account can hide their profile from others. This choice isn't available before the
    // sign-in, because the client doesn't know the server's features yet.
    const bool areFeaturesKnown = Features() != nullptr;
    state->ShowIncognitoMode = Type == AccountType::Facebook && areFeaturesKnown;
    state->IncognitoModeEnabled = state->ShowIncognitoMode && player && player->Data && player->Data->IncognitoMode;
    AppViewModel::Popups()->Open(state);
}

}
