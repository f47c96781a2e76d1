#pragma once

#include "base/DateTime.h"
#include "net/QuietRequest.h"
#include "screens/controls/AllianceEmblemContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class AllianceNote;
class FindAppropriateAlliancesOutput;

/// Invites a player without an alliance to an academy, which is the part of an alliance that helps new players. The
/// invitation appears after some time in the game.
class AutoAcademyInviteContext : public RefreshableContext {
    VANTREL_OBJECT(AutoAcademyInviteContext)
protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Find(int32_t userLevel);
    void Offer(const Ref<FindAppropriateAlliancesOutput>& found);

    DateTime _sessionStart;
    bool _isAwaitingAnswer = false;  // true until the server has received the player's answer
    const Ref<QuietRequest> _quietSearch = New<QuietRequest>(QuietRequest::LongPause);
};

/// Parameters of the popup that invites the player to the academy of an alliance.
class JoinAcademyState : public StateFor<PopupType::JoinAcademyPopup> {
public:
    const Ref<const AllianceNote> Alliance;
    const Action<> OnAnswered;  // called after the server has received the answer

    JoinAcademyState(Ref<const AllianceNote> alliance, Action<> onAnswered)
        : Alliance(std::move(alliance)), OnAnswered(std::move(onAnswered)) {}
};

/// The popup with the invitation to an academy.
class JoinAcademyPopupContext : public PopupContext<JoinAcademyState> {
    VANTREL_OBJECT(JoinAcademyPopupContext)
    Child<AllianceEmblemContext> EmblemContext;
    StringProperty AllianceName;
    LongProperty MembersCount;

    void OnAcceptInvite();
    void OnClosed() override;

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    bool _isAccepted = false;
};

}
