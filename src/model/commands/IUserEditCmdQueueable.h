#pragma once

#include "base/Object.h"

namespace vantrel {

/// An action of the player in the `UserEditCmdQueue`. All functions except DropImpl() are called while the player's
/// state is locked for editing.
class IUserEditCmdQueueable : public Interface {
public:
    /// Returns true if the screen is blocked until the action has finished.
    virtual bool IsUiBlocker() const noexcept = 0;
    /// Returns true if the player doesn't notice the action.
    virtual bool IsHidden() const noexcept = 0;
    /// Returns true if the action can be removed from the queue before it has started.
    virtual bool IsCancellable() const noexcept = 0;

    /// Returns true if both actions have an equal request.
    virtual bool IsSame(const IUserEditCmdQueueable& other) const { return false; }

    /// Starts the action. When it has finished, the action must call `ExecutePendingCommand` or `UndoCommands` of the
    /// queue.
    virtual void ExecuteImpl() = 0;
    /// Undoes the changes of the action.
    virtual void UndoImpl() = 0;
    /// Called if an action before this one has failed. This is also called for actions that can't be cancelled and stay
    /// in the queue.
    virtual void CancelImpl() = 0;
    /// Called if the action is removed from the queue before it has finished.
    virtual void DropImpl() = 0;
};

}
