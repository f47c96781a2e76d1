#pragma once

#include <optional>

#include "core/EventNoExcept.h"
#include "engine/nodes/Link.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

enum class FormType : int32_t;
/// An open screen.
class IFormState : public Interface {
public:
    virtual FormType Type() const = 0;
    virtual bool IsOpened() const = 0;
    virtual Ref<Object> CurrentContextState() const = 0;
    virtual Ref<vantrel::TabNavigation> TabNavigation() const = 0;
};

/// Opens and closes the screens. They lie on top of one another, and going back shows the one below as it was.
///
///     AppViewModel::Forms()->Open(FormType::UnitInfoForm, New<UnitInfoContext::State>(unit));
///
/// The popups from which a screen is opened close: they would lie over it. Only questions stay until they are answered.
///
/// All but the `...Sync` ones happen in the next frame, in the order asked for.
class IFormManager : public Interface {
public:
    virtual const ReadProperty<bool>& FormsChainOpened() const = 0;
    virtual int32_t FormsCount() const = 0;
    /// The lowest first.
    virtual List<Link<IFormState>> CurrentChain() const = 0;
    /// Absent when there is none.
    virtual Link<IFormState> CurrentForm() const = 0;
    virtual Link<IFormState> PreviousForm() const = 0;
    virtual const EventNoExcept<Link<IFormState>>& OnFormStateChanged() const = 0;
    virtual const EventNoExcept<FormType>& OnFormClosed() const = 0;

    virtual void Open(FormType type, const Ref<FormNavigationState>& state) = 0;
    /// `state` may be a `FormNavigationState` as well, for those who only pass it on.
    void Open(FormType type, const Ref<Object>& state = nullptr) {
        const auto navigation = state.As<FormNavigationState>();
        Open(type, navigation ? navigation : FormNavigation::OpenWithState(state));
    }
    /// Closes the screen under the topmost one: going back skips it.
    virtual void RemovePrevious() = 0;
    /// From the one that is on top now: another one that is opened in the same frame stays.
    virtual void OpenPrevious() = 0;
    /// All of them.
    virtual void Close() = 0;
    /// All that are open now, for one that is over by itself: what the player opens in the same frame stays.
    virtual void Leave() = 0;
    virtual void CloseForm(FormType type) = 0;
    /// Closes the popups that are open now, as the player goes from them to the base or the map.
    virtual void LeavePopups() = 0;

    virtual void OpenSync(FormType type, const Ref<FormNavigationState>& state) = 0;
    virtual void RemovePreviousSync() = 0;
    virtual void OpenPreviousSync() = 0;
    virtual void CloseSync() = 0;
    virtual void CloseFormSync(FormType type) = 0;
};

}
