#pragma once

#include "base/Object.h"

namespace vantrel {

/// An action of the player, as the queue sees it. All of this is called under the player's edit guard, except for
/// `DropImpl`.
class IUserEditCmdQueueable : public Interface {
public:
    /// The player waits for it.
    virtual bool IsUiBlocker() const noexcept = 0;
    /// The player doesn't know of it.
    virtual bool IsHidden() const noexcept = 0;
    /// Whether it may be dropped while it waits.
    virtual bool IsCancellable() const noexcept = 0;

    /// Whether both ask the server for the same.
    virtual bool IsSame(const IUserEditCmdQueueable& other) const { return false; }

    /// Its turn has come. It ends the turn itself, with `ExecutePendingCommand` or `UndoCommands`.
    virtual void ExecuteImpl() = 0;
    /// Takes back what it changed.
    virtual void UndoImpl() = 0;
    /// An action before it failed. Told to those that stay in the queue as well.
    virtual void CancelImpl() = 0;
    /// It has left the queue for good without having had its turn, or in the middle of it.
    virtual void DropImpl() = 0;
};

}
