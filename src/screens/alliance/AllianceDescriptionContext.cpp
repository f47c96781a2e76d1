#include "screens/alliance/AllianceDescriptionContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MailStates.h"
#include "screens/scene/MainSceneManager.h"
#include "viewmodel/BlockScreenDuring.h"

namespace vantrel {

VANTREL_TYPE(AllianceDescriptionContext, FormContextBase,
    FIELD(AllianceInfoControl), FIELD(ShowRequestButton), FIELD(ShowJoinAllianceButton), METHOD(OnJoinAlliance),
    METHOD(OnSendRequest), METHOD(WriteToAllianceLead))

void AllianceDescriptionContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

/// Shows the alliance, with a button to join it immediately or to send a request for membership.
void AllianceDescriptionContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-allianceDescriptionForm-formTitle");
    const int64_t id = CurrentState->AllianceId;
    const auto& alliance = user.Alliance();
    if (AllianceInfoHelper::IsOwn(user, id)) {  // the player has just joined this alliance
        AppViewModel::Forms()->Close();
        return Embassy::Open(EmbassyTab::AllianceInfo);
    }
    const auto note = AppModel::AllianceNotes()[id];
    // Joining immediately needs only the minimum level. For requests, an alliance can demand a higher level.
    const int32_t minimumLevel = StaticData::Current()->AllianceData->MinimumMemberLevel;
    const int32_t levelForRequest = (note ? note->RequiredMemberLevel : std::nullopt).value_or(minimumLevel);
    const int32_t level = user.Experience().Level();
    _leaderId = note ? note->OwnerUserId : -1;
    _isLevelEnoughToJoin = level >= minimumLevel;
    // New members start in the academy of the alliance. While the academy has free places, players can join without
    // being accepted.
    const bool canJoinImmediately = note && note->AcademyData && note->AcademyData->IsOpen();
    const bool hasSentRequest =
        alliance.UserAllianceRequests().Any([&](const auto& request) { return request->AllianceId == id; });
    // This button doesn't depend on the player's level. If the level is too low, OnJoinAlliance() shows a message.
    ShowJoinAllianceButton.Set(!_hasJoined && !alliance.UserInAlliance() && canJoinImmediately);
    // The leader of an alliance can't send a request to another alliance, but its ordinary members can.
    ShowRequestButton.Set(!canJoinImmediately && !hasSentRequest && !alliance.IsAllianceLead() &&
                          level >= levelForRequest);
    AllianceInfoControl->Set(user, id, /*canSeeStatistics=*/false, /*canSeeDiplomacy=*/false);
}

/// Joins the academy of the alliance, in which new members start, and then hides the button for joining. If the
/// player's level is too low, only shows a message.
void AllianceDescriptionContext::OnJoinAlliance() {
    const auto note = AppModel::AllianceNotes()[CurrentState->AllianceId];
    if (!note) return;
    if (!_isLevelEnoughToJoin) return ShowMessage("Alliance_IncorrectLevelToJoinAcademy");
    Do(BlockScreenDuring(New<AllianceJoinAcademyCmd>(note)), [this] {
        _hasJoined = true;
        MarkAsDirty();
    });
}

/// Asks the alliance for membership. If it has already invited the player, a request changes nothing while the player
/// is in another alliance. Then only shows a message that says what to do.
void AllianceDescriptionContext::OnSendRequest() {
    const auto isFromHere = [&](const auto& invitation) { return invitation->AllianceId == CurrentState->AllianceId; };
    if (const auto user = AppModel::ReadUser();
        user.Alliance().UserInAlliance() && user.Alliance().UserAllianceInvitations().Any(isFromHere))
        return ShowMessage("forms-embassy-alliance-joinNewAllianceOfOld");
    Do(New<AddAllianceRequestCmd>(CurrentState->AllianceId), [this] {
        AllianceInfoHelper::TellAsked(CurrentState->AllianceId);
        ShowRequestButton.Set(false);
    });
}

void AllianceDescriptionContext::WriteToAllianceLead() { AppViewModel::Forms()->Open(New<MailDialogState>(_leaderId)); }

}
