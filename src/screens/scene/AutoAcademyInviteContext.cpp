#include "screens/scene/AutoAcademyInviteContext.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceVisitCommands.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/controls/PopupQueue.h"
#include "screens/controls/ShowMessage.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IsPopupOpen.h"

namespace vantrel {

VANTREL_TYPE(AutoAcademyInviteContext, RefreshableContext)
VANTREL_TYPE(JoinAcademyPopupContext, PopupContextBase,
    FIELD(EmblemContext), FIELD(AllianceName), FIELD(MembersCount), METHOD(OnAcceptInvite))

/// Returns true if the player has no alliance and has never joined an academy.
static bool CanBeInvited(const UserReadGuard& user) {
    const auto& common = user.RawGameData()->CommonData;
    return Features()->Alliance->AcademyInviteEnabled && !user.Alliance().UserInAlliance() &&
           !(common && common->JoinAcademyCompleted);
}

void AutoAcademyInviteContext::Initialize(const UserReadGuard&) { _sessionStart = AppModel::ServerTime().UtcNow(); }

void AutoAcademyInviteContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

void AutoAcademyInviteContext::Refresh(const UserReadGuard& user) {
    if (CanBeInvited(user)) Subscriber.EnableOnNormalized(user);
}

/// Searches for an academy to which the player can be invited. An academy is the part of an alliance that helps new
/// players. The search starts only if the session has lasted some time, the player has reached a certain level, and the
/// player's last answer is some hours old.
void AutoAcademyInviteContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!CanBeInvited(user)) return Subscriber.DisableOnNormalized();
    const auto& features = *Features();
    const auto now = AppModel::ServerTime().UtcNow();
    const auto lastTime = user.Alliance().LastJoinAcademyAskTime();
    // Don't disturb the player, and don't search while the last search or invitation isn't over.
    if (_isAwaitingAnswer || !_quietSearch->CanSend() || IsAnythingOpen()) return;
    const bool isExperienced = user.Experience().Level() >= features.AskJoinAcademyUserLevel;
    const bool hasSessionJustStarted =
        now - _sessionStart <= TimeSpan::FromSeconds(features.AskJoinAcademyWaitFromSessionStartSeconds);
    const bool wasRecentlyAsked =
        lastTime && now - *lastTime <= TimeSpan::FromHours(features.AskJoinAcademyCooldownHours);
    if (isExperienced && !hasSessionJustStarted && !wasRecentlyAsked) Find(user.Experience().Level());
}

/// Asks the server for one alliance that suits the player's level and language, and then offers it to the player.
void AutoAcademyInviteContext::Find(int32_t userLevel) {
    constexpr int32_t FirstPosition = 0, Count = 1;
    // `strictSearch` is only false for the screen that lists many alliances.
    const auto search = New<FindAppropriateAlliancesCmd>(userLevel, AppModel::GetCurrentLanguage(), FirstPosition,
                                                         Count, /*strictSearch=*/true);
    _quietSearch->Send(search->IfOk(
        [self = Ref(this)](const Ref<FindAppropriateAlliancesCmd>& cmd) { self->Offer(cmd->Response()->Output()); }));
}

enum class InvitationAnswer { Accepted, Declined };

/// Sends the player's answer to the server. The server stores the time of the answer, so that the player isn't invited
/// again during the next hours.
static void SendAnswer(InvitationAnswer answer, const Action<>& onAnswered) {
    New<AllianceRespondJoinAcademyCmd>(answer == InvitationAnswer::Declined)
        ->DisableErrorPopup()
        ->IfOver(onAnswered)
        ->Execute();
}

/// Invites the player to the alliance that the search has found. Sends the answer `Declined` if the search has found no
/// alliance, or if the player has joined one in the meantime. This answer delays the next search by some hours.
void AutoAcademyInviteContext::Offer(const Ref<FindAppropriateAlliancesOutput>& found) {
    // If the player has opened a screen or a popup during the search, don't disturb them. The search starts again after
    // it is closed.
    if (IsAnythingOpen()) return;
    _isAwaitingAnswer = true;
    const Action<> onAnswered = [self = Ref(this)] { self->_isAwaitingAnswer = false; };
    const auto item = found && found->AllianceSearchItems ? found->AllianceSearchItems.FirstOrDefault() : nullptr;
    const auto alliance = item ? AppModel::AllianceNotes()[item->AllianceId] : nullptr;
    if (alliance && CanBeInvited(AppModel::ReadUser()))
        PopupQueue::Instance().Enqueue(New<JoinAcademyState>(alliance, onAnswered), PopupQueueLayerId::Alerts);
    else
        SendAnswer(InvitationAnswer::Declined, onAnswered);
}

void JoinAcademyPopupContext::Set() {
    const auto& alliance = *CurrentState()->Alliance;
    AllianceName.SetFormat("{0:[*] }{1}", alliance.ShortName, alliance.Name);
    MembersCount.Set(alliance.MembersCount);
    EmblemContext->Set(alliance.Logo, alliance.Id, alliance.Name);
}

/// Joins the academy, unless the player has joined an alliance in the meantime. Then sends the answer `Accepted` to the
/// server, or `Declined` if joining has failed.
void JoinAcademyPopupContext::OnAcceptInvite() {
    if (!CanBeInvited(AppModel::ReadUser())) return ClosePopup();  // the player has joined an alliance meanwhile
    _isAccepted = true;  // otherwise closing the popup declines the invitation
    New<AllianceJoinAcademyCmd>(CurrentState()->Alliance)
        ->IfOk([onAnswered = CurrentState()->OnAnswered] {
            SendAnswer(InvitationAnswer::Accepted, onAnswered);
            ShowMessage("forms-bank-trigger-JoinedAlliance");
        })
        ->IfError([onAnswered = CurrentState()->OnAnswered] { SendAnswer(InvitationAnswer::Declined, onAnswered); })
        ->Execute();
    ClosePopup();
}

void JoinAcademyPopupContext::OnClosed() {
    if (!_isAccepted) SendAnswer(InvitationAnswer::Declined, CurrentState()->OnAnswered);
}

}
