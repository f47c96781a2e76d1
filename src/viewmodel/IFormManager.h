#pragma once

#include <optional>

#include "core/EventNoExcept.h"
#include "engine/nodes/Link.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/ToOpen.h"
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

/// Opens and closes screens. The open screens form a stack. Going back shows the screen below as the player left it.
///
///     AppViewModel::Forms()->Open(New<UnitInfoState>(unit));
///
/// Opening a screen closes the popups that are open, except questions that the player must answer.
///
/// Functions ending in `Sync` work immediately. All others work in the next frame, in the order of the calls.
class IFormManager : public Interface {
public:
    virtual const ReadProperty<bool>& FormsChainOpened() const = 0;
    virtual int32_t FormsCount() const = 0;
    /// Returns the open screens. The lowest one comes first.
    virtual List<Link<IFormState>> CurrentChain() const = 0;
    /// The topmost screen. Null if no screen is open.
    virtual Link<IFormState> CurrentForm() const = 0;
    virtual Link<IFormState> PreviousForm() const = 0;
    virtual const EventNoExcept<Link<IFormState>>& OnFormStateChanged() const = 0;
    virtual const EventNoExcept<FormType>& OnFormClosed() const = 0;

    virtual void Open(const ToOpen<FormType>& screen) = 0;
    /// Use this for a state that several screens share. To choose the tabs, pass a `FormNavigationState`, for example
    /// `FormNavigation::OpenTab(2)`.
    void Open(FormType type, const auto& state) { Open({type, state}); }
    /// Closes the screen below the topmost one, so that the player doesn't return to it.
    virtual void RemovePrevious() = 0;
    /// Closes the topmost screen and shows the one below. A screen for which `Open` was called in the same frame isn't
    /// open yet, so this call doesn't affect it.
    virtual void OpenPrevious() = 0;
    /// Closes all screens, including one for which `Open` was called earlier in the same frame.
    virtual void Close() = 0;
    /// Closes the screens that are already open. Unlike `Close`, this doesn't affect a screen for which `Open` was
    /// called in the same frame. So use `Leave` if the player may just be going to another screen.
    virtual void Leave() = 0;
    virtual void CloseForm(FormType type) = 0;
    /// Closes the popups that are open now. Call this when the player goes from a popup to the base or the map.
    virtual void LeavePopups() = 0;

    virtual void OpenSync(const ToOpen<FormType>& screen) = 0;
    virtual void RemovePreviousSync() = 0;
    virtual void OpenPreviousSync() = 0;
    virtual void CloseSync() = 0;
    virtual void CloseFormSync(FormType type) = 0;
};

}
