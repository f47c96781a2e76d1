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
    /// Returns true if the queue removes this waiting command when an earlier command fails. This is usual, because the
    /// command may depend on the earlier one. Returns false if the command must run anyway, for example to claim a
    /// reward.
    virtual bool IsCancellable() const noexcept = 0;

    /// Returns true if both commands do the same. If one is added while the other is in the queue, the player has
    /// probably tapped twice.
    virtual bool IsSame(const IUserEditCmdQueueable& other) const { return false; }

    /// Starts the command. When the command has ended, it must call `ExecutePendingCommand` of the queue after a
    /// success, or `UndoCommands` after a failure.
    virtual void ExecuteImpl() = 0;
    virtual void UndoImpl() = 0;
    /// Notifies the callers of this waiting command that an earlier command has failed. If IsCancellable() is true, the
    /// queue then removes this command and calls DropImpl(). Otherwise the command stays in the queue.
    virtual void CancelImpl() = 0;
    /// Called if the command is removed from the queue before it has finished, for example because the player has
    /// signed out. Must notify the callers that the command has ended.
    virtual void DropImpl() = 0;
};

}
