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

/// A command that is an action of the player. It changes the player's state at once and sends a request to the server.
/// If the server refuses the command, the change is undone. `UserEditCmdQueue` runs one command at a time. Derive
/// commands from `UserEditCmd`, which adds the types of input and output.
///
/// If the player taps twice, the second command often isn't possible any more. It is then skipped without an error
/// message.
class BaseUserEditCmd : public Implements<BaseUserCmd, IUserEditCmdQueueable> {
public:
    /// Starts the command, or adds it to the queue if another command is running. If the command starts at once,
    /// Validate() and PreEdit() run before this function returns. So the screens can show the change without waiting
    /// for the server.
    void Execute() final;

protected:
    /// Adds a step that undoes a change. If the command fails, all steps are executed, beginning with the last one.
    /// Functions such as Payment::Pay() make a change at once and return the step that undoes it. So write
    /// `AddUndo(Payment::Pay(user, price))`.
    void AddUndo(Action<UserEditGuard&> step);

    /// Called when the command reaches the front of the queue. The default implementation starts the command. An
    /// override can do this later, for example to wait until the player has claimed more rewards, and then to claim
    /// them all with one request. The commands behind it in the queue wait until then.
    void ExecuteImpl() override;
    /// Handles a failure after all changes were undone. The default implementation shows an error popup.
    virtual void HandleError(const Ref<FaultDto>& faultDto);

    void BlockUi();
    void Hide();
    void NotCancel() noexcept { _isCancellable = false; }

    /// Returns a text that identifies the command. If a command with an equal text is still running, the new command
    /// counts as a repeated tap. The default is the complete input. Override this if the input contains something that
    /// can change between two taps, such as a price.
    virtual String Subject() const = 0;

    // This class doesn't know the types of the command's input and output. So `UserEditCmd` implements the following
    // functions. They call Validate(), PreEdit() and the other functions of the command with its input and output.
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
    void OnOkFull() final { Reconcile(/*isFullUserRefresh=*/true); }
    void OnOkPartial() final { Reconcile(/*isFullUserRefresh=*/false); }
    void OnError(const Ref<FaultDto>& faultDto) final;
    void OnOver() final;

    void Reconcile(bool isFullUserRefresh);
    void EndTurn(UserEditGuard& user);
    /// Stores how often the server has replaced the player's complete state until now. IsStateReplaced() needs this
    /// number. Call this before the command changes the state.
    void RememberUserRefreshes();
    /// Returns true if the response to another request has replaced the player's state since this command first changed
    /// it. Then the command's change may be lost.
    bool IsStateReplaced() const;

    bool _isUiBlocker = false;
    bool _isHidden = false;
    bool _isCancellable = true;
    std::atomic<bool> _isExecuted = false;
    bool _isItsTurn = false;
    bool _isRepeated = false;                     // an equal command was running when this one was requested
    bool _isRefusedRepetition = false;            // the command isn't possible any more because of an equal one before
    bool _isPreEditing = false;                   // remains true if PreEdit() has thrown an exception
    // How often the server had replaced the player's complete state before this command changed it. Null if the command
    // has changed nothing. If the current number is higher, the command's change may be lost.
    std::optional<int64_t> _userRefreshesBefore;
    List<Action<UserEditGuard&>> _undo;           // null if there is nothing to undo
};

}
