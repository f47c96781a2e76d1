#pragma once

#include "base/Object.h"

namespace vantrel {

/// A command in the `UserEditCmdQueue`. Each one is an action of the player. All functions except DropImpl() are called
/// while the player's state is locked for editing.
class IUserEditCmdQueueable : public Interface {
public:
    /// Returns true if the screen is blocked until the command has finished.
    virtual bool IsUiBlocker() const noexcept = 0;
    /// Returns true if the command runs in the background, without any sign on the screen.
    virtual bool IsHidden() const noexcept = 0;
    /// Returns true if the command can be removed from the queue before it has started.
    virtual bool IsCancellable() const noexcept = 0;

    /// Returns true if both commands have an equal request.
    virtual bool IsSame(const IUserEditCmdQueueable& other) const { return false; }

    /// Starts the command. When the command has ended, it must call `ExecutePendingCommand` of the queue after a
    /// success, or `UndoCommands` after a failure.
    virtual void ExecuteImpl() = 0;
    virtual void UndoImpl() = 0;
    /// Called if an earlier command has failed while this one was waiting. Commands that can't be cancelled still run
    /// afterwards.
    virtual void CancelImpl() = 0;
    /// Called if the command is removed from the queue before it has finished.
    virtual void DropImpl() = 0;
};

}
