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
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AutoAcademyInviteContext, RefreshableContext,
    "Assets.Mobile.ViewModel.Vantrel.MainScene.VantrelAutoAcademyInviteContext")
VANTREL_TYPE(JoinAcademyPopupContext, PopupContextBase,
    "Assets.Mobile.ViewModel.Vantrel.Popups.VantrelJoinAcademyPopupContext",
    FIELD(EmblemContext), FIELD(AllianceName), FIELD(MembersCount), METHOD(OnAcceptInvite))

static bool IsForPlayer(const UserReadGuard& user) {
    const auto& common = user.RawGameData()->CommonData;
    return Features()->Alliance->AcademyInviteEnabled && !user.Alliance().UserInAlliance() &&
           !(common && common->JoinAcademyCompleted);
}

void AutoAcademyInviteContext::Initialize(const UserReadGuard&) { _start = AppModel::ServerTime().UtcNow(); }

void AutoAcademyInviteContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

void AutoAcademyInviteContext::Refresh(const UserReadGuard& user) {
    if (IsForPlayer(user)) Subscriber.EnableOnNormalized(user);
}

/// Looks for an academy alliance to offer to a player without an alliance, at most once per cooldown.
void AutoAcademyInviteContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!IsForPlayer(user)) return Subscriber.DisableOnNormalized();
    const auto& features = *Features();
    const auto now = AppModel::ServerTime().UtcNow();
    const auto lastTime = user.Alliance().LastJoinAcademyAskTime();
    if (_isInviteInProcess || !_search->CanSend() || IsAnythingOpen() ||
        user.Experience().Level() < features.AskJoinAcademyUserLevel ||
        now - _start <= TimeSpan::FromSeconds(features.AskJoinAcademyWaitFromSessionStartSeconds) ||
        (lastTime && now - *lastTime <= TimeSpan::FromHours(features.AskJoinAcademyCooldownHours)))
        return;
    AppViewModel::CallOnNextFrame([self = Ref(this), level = user.Experience().Level()] { self->Find(level); },
                                  "AutoAcademyInvite");
}

void AutoAcademyInviteContext::Find(int32_t userLevel) {
    const auto search = New<FindAppropriateAlliancesCmd>(userLevel, AppModel::GetCurrentLanguage(), 0, 1, true);
    _search->Send(search->IfOk(
        [self = Ref(this)](const Ref<FindAppropriateAlliancesCmd>& cmd) { self->Offer(cmd->Response()->Output()); }));
}

/// Sends the player's answer to the server. This starts the cooldown, even if no alliance was found.
static void Answer(bool cancelled, const Action<>& onAnswered) {
    New<AllianceRespondJoinAcademyCmd>(cancelled)->DisableErrorPopup()->IfOver(onAnswered)->Execute();
}

/// Shows the invitation to the alliance that was found, unless the player is busy or has joined one meanwhile.
void AutoAcademyInviteContext::Offer(const Ref<FindAppropriateAlliancesOutput>& found) {
    if (IsAnythingOpen()) return;  // ask again later, because the player has opened something in the meantime
    _isInviteInProcess = true;
    const Action<> onAnswered = [self = Ref(this)] { self->_isInviteInProcess = false; };
    const auto item = found && found->AllianceSearchItems ? found->AllianceSearchItems.FirstOrDefault() : nullptr;
    const auto alliance = item ? AppModel::AllianceNotes()[item->AllianceId] : nullptr;
    if (alliance && IsForPlayer(AppModel::ReadUserOrUseCurrent()))
        PopupQueue::Instance().Enqueue(PopupType::JoinAcademyPopup, PopupQueueLayerId::Alerts,
                                       New<JoinAcademyState>(alliance, onAnswered));
    else
        Answer(true, onAnswered);
}

void JoinAcademyPopupContext::Set() {
    const auto& alliance = *CurrentState()->Alliance;
    AllianceName.SetFormat("{0:[*] }{1}", alliance.ShortName, alliance.Name);
    MembersCount.Set(alliance.MembersCount);
    EmblemContext->Set(alliance.Logo, alliance.Id, alliance.Name);
}

/// Joins the academy alliance.
void JoinAcademyPopupContext::OnAcceptInvite() {
    if (!IsForPlayer(AppModel::ReadUserOrUseCurrent())) return ClosePopup();  // the player has joined one meanwhile
    _isAccepted = true;
    New<AllianceJoinAcademyCmd>(CurrentState()->Alliance)
        ->IfOk([onAnswered = CurrentState()->OnAnswered] { Answer(false, onAnswered); })
        ->IfError([onAnswered = CurrentState()->OnAnswered] { Answer(true, onAnswered); })
        ->Execute();
    ClosePopup();
}

void JoinAcademyPopupContext::OnClosed() {
    if (!_isAccepted) Answer(true, CurrentState()->OnAnswered);
}

}
