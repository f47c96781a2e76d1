#pragma once

#include <atomic>
#include <optional>

#include "base/Action.h"
#include "base/List.h"
#include "model/commands/BaseUserCmd.h"
#include "model/commands/IUserEditCmdQueueable.h"

namespace vantrel {

class UserEditGuard;
class UserReadGuard;

/// An action of the player. It changes the player's state at once and sends a request to the server. When the response
/// arrives, it either completes the change or undoes it. `UserEditCmdQueue` runs one action at a time. Derive commands
/// from `UserEditCmd`, which adds the types of input and output.
///
/// If the player taps twice before the server has answered, the second action may no longer be possible. It is ignored
/// then. The player sees no error, and the following actions are executed.
class BaseUserEditCmd : public Implements<BaseUserCmd, IUserEditCmdQueueable> {
public:
    /// Starts the action, or adds it to the queue if another action is running. If it can start now, Validate() and
    /// PreEdit() have been called when this function returns.
    void Execute() final;

protected:
    /// Adds a step that undoes a change. Call this right after the change was made. If the action fails, the steps are
    /// executed in reverse order.
    void OnUndo(Action<UserEditGuard&> step);

    /// Starts the action when it reaches the front of the queue. A derived class can delay the request, which also
    /// delays all following actions.
    void ExecuteImpl() override;
    /// Handles a failure after all changes were undone. The default implementation shows an error popup.
    virtual void HandleError(const Ref<FaultDto>& faultDto);

    void BlockUi();
    void Hide();
    void NotCancel() noexcept { _isCancellable = false; }

    /// Returns what the action is about. If an action with an equal subject is still running, the new one counts as a
    /// repeated tap. The default is the complete input. Override this if a part of the input, such as a price, can
    /// differ between two taps.
    virtual String Subject() const = 0;

    // The following functions call the functions of the derived command, for example Validate(), with their input and
    // output.
    virtual void RunValidate(const UserReadGuard& user) = 0;
    virtual void RunPreEdit(UserEditGuard& user) = 0;
    virtual void RunEdit(UserEditGuard& user, bool isFullUserRefresh) = 0;
    virtual bool RunUndo(UserEditGuard& user) = 0;

private:
    bool IsUiBlocker() const noexcept override { return _isUiBlocker; }
    bool IsHidden() const noexcept override { return _isHidden; }
    bool IsCancellable() const noexcept override { return _isCancellable; }
    bool IsSame(const IUserEditCmdQueueable& other) const override;
    void UndoImpl() override;
    void CancelImpl() override { Notifier.OnCancelled(); }
    void DropImpl() override { BaseUserCmd::OnOver(); }

    bool OnStarting() final;
    void OnOkFull() final { Reconcile(true); }
    void OnOkPartial() final { Reconcile(false); }
    void OnError(const Ref<FaultDto>& faultDto) final;
    void OnOver() final;

    void Reconcile(bool isFullUserRefresh);
    void EndTurn(UserEditGuard& user);
    /// Remembers that the action starts to change the player's state now. IsStateReplaced() needs this.
    void NoteChange();
    /// Returns true if the response to another request has replaced the complete state since the action's first change.
    /// Then it is unknown if the new state contains the change.
    bool IsStateReplaced() const;

    bool _isUiBlocker = false;
    bool _isHidden = false;
    bool _isCancellable = true;
    std::atomic<bool> _isExecuted = false;
    bool _isItsTurn = false;
    bool _isRepeated = false;                     // an equal action was running when this one was requested
    bool _isTooMany = false;                      // the action isn't possible any more because of an equal one before
    bool _isPreEditing = false;                   // remains true if PreEdit() has thrown an exception
    // How often the server had replaced the complete state before the action's first change. Null if nothing was
    // changed.
    std::optional<int64_t> _userRefreshesBefore;
    List<Action<UserEditGuard&>> _undo;           // null if there is nothing to undo
};

}
