#pragma once

#include "screens/controls/QuantitySliders.h"
#include "screens/forms/MapStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Location;

/// A row for a tower that can receive antigen.
class AntigenTargetItemContext : public Context {
    VANTREL_OBJECT(AntigenTargetItemContext)
public:
    struct State {
        int64_t TargetId = 0;
        UserRef<Location> Source, Target;
        Action<const Ref<AntigenTargetItemContext>&> OnItemClick;
    };
    StringProperty Name;
    StringProperty Range;
    /// The percentage of antigen that is lost during the transport.
    IntProperty LossPercent;
    BoolProperty Selected;

    static int64_t KeyOf(const State& state) { return state.TargetId; }
    void Set(const UserReadGuard& user, const State& state);
    int64_t Id() const noexcept { return _state.TargetId; }
    const UserRef<Location>& LocationRef() const noexcept { return _state.Target; }
    void OnClick() { _state.OnItemClick(Ref(this)); }

private:
    State _state;
};

/// The tab where the player sends antigen from one tower to another. The loss during the transport increases with the
/// distance.
class SendAntigenContext : public FormContext<SendAntigenState> {
    VANTREL_OBJECT(SendAntigenContext)
public:
    SendAntigenContext();

    Child<ContextList<AntigenTargetItemContext>> Towers;
    StringProperty TargetName;
    Child<SliderControlBaseContext> Amount;
    /// The amount that will arrive.
    IntProperty TotalAntigen;
    /// A message if the target has no room for all of the antigen. Otherwise "".
    StringProperty Obstacle;
    BoolProperty EnableSend;
    BoolProperty HasPermissions;

    void OnSend();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowStored(const UserReadGuard& user);
    void Select(const Ref<AntigenTargetItemContext>& tower);
    void ShowArrival();

    Ref<AntigenTargetItemContext> _selected;
    const Action<int32_t> _onAmount{[this](int32_t) { ShowArrival(); }};
};

}
