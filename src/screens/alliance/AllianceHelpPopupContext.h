#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/QuantitySliders.h"
#include "screens/forms/MapStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class BaseAddRequestAllianceHelpCmd;

/// An option for how long the help request stays open.
class AllianceHelpTimeItemContext : public Context {
    VANTREL_OBJECT(AllianceHelpTimeItemContext)
public:
    struct State {
        int32_t Index;
        double Hours;
        bool Selected;
        Action<int32_t> SelectAction;
    };
    StringProperty Time;
    BoolProperty Selected;

    void Set(const State& state);
    void OnClick() { _state.SelectAction(_state.Index); }

private:
    State _state{};
};

/// Lets the player ask the alliance for troops, for resources or for an attack. If the popup is opened without an
/// `AllianceHelpPopupState`, the request is for an attack, and the player must choose the target first.
class AllianceHelpPopupContext : public PopupContextRefreshable<AllianceHelpPopupState> {
    VANTREL_OBJECT(AllianceHelpPopupContext)
public:
    AllianceHelpPopupContext();

    StringProperty Title, Description{""};
    Child<ContextList<AllianceHelpTimeItemContext>> TimeItems;
    /// True if the request is complete: a request for an attack needs a target, and a request for resources needs an
    /// amount. A request for troops is always complete.
    BoolProperty CanCreateRequest;
    /// True if the player may still request attacks. Otherwise the button for choosing a target from the contacts is
    /// disabled.
    BoolProperty CanCreateUserAttackRequest;
    /// `IsForResources` shows the sliders for resources, and `IsForAttack` shows the target. Both are false for a
    /// request for troops.
    BoolProperty IsForResources, IsForAttack;
    Child<SliderSimpleContext> Money, Uranium, Titanite;
    BoolProperty TargetSelected;
    Child<AvatarExtendedContext> TargetAvatar;
    StringProperty Name, Position;

    void OnCreateClick();
    void GoOnMapClick();
    /// Lets the player choose the target from the contacts.
    void ChooseNoteClick();
    void ClearTarget();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void Set() override;

private:
    AllianceHelpRequestTypeId Type() const;
    void SelectTime(int32_t index);
    /// Saves the text and the duration of a request for an attack, so that the popup shows them again when it opens the
    /// next time. The popup closes while the player chooses a target elsewhere, and when the request is sent.
    void KeepInput();
    void OnAmountChanged();
    void ShowTarget(const UserReadGuard& user);
    int64_t GetTargetId() const;
    /// Returns the key of a text that explains why the player can't send the request. Returns "" if the player can send
    /// it.
    String GetAlert(const UserReadGuard& user) const;
    void Send(const Ref<BaseAddRequestAllianceHelpCmd>& request);

    int32_t _durationIndex = 0;
    const Action<> _onAmountChanged{this, &AllianceHelpPopupContext::OnAmountChanged};
};

}
