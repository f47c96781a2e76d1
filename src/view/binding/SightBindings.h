#pragma once

#include "view/binding/BaseBinding.h"

namespace vantrel {

/// Calls a method of the context when the player has seen the node, for example to mark an offer as read. The player
/// has seen the node if all of it was on the screen for `InViewTimeOut` seconds. The method is called only once. For
/// another call, the node must first be deactivated and activated, and then leave the screen and come back.
class UUICameraOnSightBinding : public CommandBinding {
    VANTREL_OBJECT(UUICameraOnSightBinding)
    float InViewTimeOut = 1;
    /// When a node that the player has seen leaves the screen, the binding ignores it for this many seconds. So quickly
    /// scrolling away and back doesn't call the method again.
    float ResetSelfSeenTimeOut = 2;
    /// When this property changes, the binding forgets that the player has already seen the node. For example, the
    /// property can be the index of the selected tab, because the node shows something else on each tab.
    BindingPath ResetPath;

protected:
    void RegisterPaths() override;
    void Bind() override;
    bool CallOnChangeOnUpdateContext() const override { return false; }
    void OnChange() override { Reset(); }
    void WhenEnabled() override;
    void EachFrame() override;

private:
    bool OnSight() const;
    void Reset();

    float _seenSince = -1;
    float _ignoredUntil = 0;
    bool _wasMethodCalled = false;  // true if the method was called since the node became visible
    bool _isDisabled = false;
};

}
