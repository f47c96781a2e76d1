#include "session/messenger/ViberCommands.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/StaticEvent.h"
#include "core/settings/BuildSettings.h"
#include "model/messages/SetUserInviterCmd.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "net/ErrorCode.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/errors/ErrorManager.h"
#include "session/messenger/ViberConfig.h"
#include "session/messenger/ViberManager.h"
#include "session/social/SocialManager.h"

namespace vantrel {

VANTREL_TYPE(ViberTokenInput, Object,
    FIELD(Token, "token"))
VANTREL_TYPE(ViberContactData, Object,
    FIELD(Name, "Name"),
    FIELD(PhotoId, "Photo"),
    FIELD(Has, "Has"))
VANTREL_TYPE(ViberContacts, ViberDto,
    FIELD(Contacts, "AppAddressBook"))
VANTREL_TYPE(ViberProfile, ViberDto,
    FIELD(Photo, "Photo"),
    FIELD(Name, "Name"),
    FIELD(Id, "Id"))
VANTREL_TYPE(ViberOnActiveUserInput, Object,
    FIELD(Token, "token"),
    FIELD(UserId, "user_id"),
    FIELD(AppId, "app_id"))
VANTREL_TYPE(CheckViberOutput, Object,
    FIELD(IsViberUser, "v"),
    FIELD(State, "s"))
VANTREL_TYPE(ViberInvitation, Object,
    FIELD(InviterUserId, "i"),
    FIELD(InviterViberId, "v"),
    FIELD(ClusterId, "c"),
    FIELD(SentTime, "t"))
VANTREL_TYPE(GetViberInvitationsInput, Object,
    FIELD(AppId, "a"),
    FIELD(ViberId, "v"))
VANTREL_TYPE(GetViberInvitationsOutput, Object,
    FIELD(Invitations, "i"))
VANTREL_TYPE(AddViberInvitationInput, Object,
    FIELD(ViberUserIdToInvite, "i"))
VANTREL_TYPE(AddViberInvitationOutput, Object,
    FIELD(NextInvitationAvailableTime, "n"))
VANTREL_TYPE(ConnectViberAccountError, Object,
    FIELD(UserId, "i"),
    FIELD(BoundToGlobalId, "e"),
    FIELD(BoundToFacebookId, "f"),
    FIELD(Code, "c"))
VANTREL_TYPE(ViberAccountReconnectDto, Object,
    FIELD(KnownUserId, "k"))
VANTREL_TYPE(ConnectToViberInput, Object,
    FIELD(AllowShowProfile, "p"),
    FIELD(ReconnectData, "r"))
VANTREL_TYPE(ConnectToViberOutput, Object,
    FIELD(InviterSocialId, "i"),
    FIELD(Error, "e"))

static Ref<ViberTokenInput> Token(const String& token) {
    auto input = New<ViberTokenInput>();
    input->Token = token;
    return input;
}

GetViberContactsCmd::GetViberContactsCmd(const String& token) : ViberCmd("get_contacts", Token(token)) {}
GetViberProfileCmd::GetViberProfileCmd(const String& token) : ViberCmd("get_profile", Token(token)) {}

/// Describes the player for Viber. Without a login, the description contains only the game's id.
static Ref<ViberOnActiveUserInput> ActiveUser() {
    auto input = New<ViberOnActiveUserInput>();
    input->AppId = ParseInt32(ViberConfig::Instance()->ViberAppId);
    if (const auto credentials = AppModel::Social().Viber->CreateCredentials()) {
        input->Token = credentials->AccessToken;
        input->UserId = credentials->UserId;
    }
    return input;
}

ViberOnActiveUserCmd::ViberOnActiveUserCmd() : ViberCmd("on_active_user", ActiveUser()) {}

CheckViberCmd::CheckViberCmd() { Request()->Aid = DeviceManager::AdvertisingId(); }

GetViberInvitationsCmd::GetViberInvitationsCmd(const String& viberId) : AuthCmd("GetViberInvitations", [&] {
    auto input = New<GetViberInvitationsInput>();
    input->AppId = BuildSettingsConfig::ApplicationId();
    input->ViberId = viberId;
    return input;
}()) {}

AddViberInvitationCmd::AddViberInvitationCmd(const String& viberId)
    : BaseAuthExtCmd("AddViberInvitation", /*allowErrorPopup=*/false) {
    Input = New<AddViberInvitationInput>();
    Input->ViberUserIdToInvite = viberId;
}

/// Stores when the player can invite this contact again, and completes the quest for invitations.
void AddViberInvitationCmd::OnOk() {
    if (!ResultDto) return;
    AppModel::Social().Viber->Notes->Update(Input->ViberUserIdToInvite, [this](ViberNote& note) {
        note.NextInvitationAvailable = ResultDto->NextInvitationAvailableTime;
    });
    if (AppModel::IsActive())  // invitations through Facebook and Viber complete the same quest
        QuestCompletionByClient::TryComplete(AppModel::ReadUser(), QuestCompletionByClientCode::SendFbInvitation,
                                             /*param=*/0);
}

/// Shows why the invitation failed.
void AddViberInvitationCmd::OnError(const Ref<vantrel::FaultDto>& fault) {
    const auto code = fault->ErrorCode();
    // Errors of the authentication service usually have the source `Auth`, so their message begins with "Login failed".
    // A refused invitation isn't a failed login, so it gets the source `GameCommand`.
    const bool isRefusal = code == ErrorCode::ViberInvitationToBannedUser || code == ErrorCode::ViberAppBlocked;
    GlobalEventHttpCmdError error;
    error.Tag = Tag();
    error.FaultDto = fault;
    error.Message = AppModel::Errors().GetMessage(*fault, isRefusal ? ErrorSource::GameCommand : ErrorSource::Auth);
    StaticEvent::DispatchEnqueue(error);
}

/// Links the player's game account to the player's Viber account. A Viber account can only be linked to one game
/// account. To take the link away from another game account, pass the id of that account as `knownSocialId`. Otherwise
/// pass null.
ConnectToViberCmd::ConnectToViberCmd(const String& knownSocialId, bool allowShowProfile)
    : BaseAuthExtCmd("ConnectToViber", /*allowErrorPopup=*/true) {
    Input = New<ConnectToViberInput>();
    Input->AllowShowProfile = allowShowProfile;
    if (const auto known = AuthManager::TryGetSocialId(knownSocialId)) {
        Input->ReconnectData = New<ViberAccountReconnectDto>();
        Input->ReconnectData->KnownUserId = *known;
    }
}

void ConnectToViberCmd::OnOk() {
    if (!ResultDto || !ResultDto->InviterSocialId || !AppModel::IsActive()) return;
    if (!String::IsNullOrEmpty(AppModel::ReadUser().RawGameData()->CommonData->InviterSocialId)) return;
    New<SetUserInviterCmd>(AuthManager::CreateSocialId(*ResultDto->InviterSocialId), SocialInvitationNetworkId::Viber)
        ->Execute();
}

}
