#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/QuantitySliders.h"
#include "screens/forms/MapStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class BaseAddRequestAllianceHelpCmd;

/// How long a request stays open.
class AllianceHelpTimeItemContext : public SimpleContext {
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

/// The player asks his alliance for troops, for resources, or to attack somebody. Without a record it is for an attack
/// whose target he has yet to choose.
class AllianceHelpPopupContext : public PopupContextRefreshable<AllianceHelpPopupState> {
    VANTREL_OBJECT(AllianceHelpPopupContext)
public:
    AllianceHelpPopupContext();

    StringProperty Title, Description{""};
    Child<ContextList<AllianceHelpTimeItemContext>> TimeItems;
    /// A target is chosen, or an amount.
    BoolProperty CanCreateRequest;
    /// The player may still ask for attacks, so that choosing a target makes sense.
    BoolProperty CanCreateUserAttackRequest;
    /// What is asked for decides which of these are shown.
    BoolProperty IsForResources, IsForAttack;
    Child<SliderSimpleContext> Money, Uranium, Titanite;
    BoolProperty TargetSelected;
    Child<AvatarExtendedContext> TargetAvatar;
    StringProperty Name, Position;

    void OnCreateClick();
    void GoOnMapClick();
    /// Among his contacts.
    void ChooseNoteClick();
    void ClearTarget();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void Set() override;

private:
    AllianceHelpRequestTypeId Type() const;
    void SelectTime(int32_t index);
    /// The player looks for a target elsewhere, and goes on then with what he has written and chosen here.
    void KeepForTarget();
    void OnAmountChanged();
    void ShowTarget(const UserReadGuard& user);
    int64_t GetTargetId() const;
    /// "" when nothing speaks against it.
    String GetAlert(const UserReadGuard& user) const;
    void Send(const Ref<BaseAddRequestAllianceHelpCmd>& request);

    int32_t _durationIndex = 0;
    const Action<> _onAmountChanged{this, &AllianceHelpPopupContext::OnAmountChanged};
};

}
