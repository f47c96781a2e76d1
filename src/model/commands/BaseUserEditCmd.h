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

/// An action of the player. It changes his state at once, waits for the server, and then adds what the server told or
/// takes its change back. `UserEditCmdQueue` lets one run at a time. See `UserEditCmd`, which has its types and steps.
///
/// Who taps again before the answer may ask for what he then has already. When the rules refuse that, it was one tap
/// too many: he isn't told, and what else he has done meanwhile goes on.
class BaseUserEditCmd : public Implements<BaseUserCmd, IUserEditCmdQueueable> {
public:
    /// Starts the action, or lets it wait for its turn. Its first steps are done when this returns, or come when those
    /// before it are through.
    void Execute() final;

protected:
    /// Notes how to take a change back, right after it was made. If the action fails, what was noted last comes first.
    void OnUndo(Action<UserEditGuard&> step);

    /// Its turn has come: starts it. An override may hold the request back, and with it all actions behind this one.
    void ExecuteImpl() override;
    /// Reacts to the failure, when all is taken back. The base opens the error popup.
    virtual void HandleError(const Ref<FaultDto>& faultDto);

    void BlockUi();
    void Hide();
    void NotCancel() noexcept { _isCancellable = false; }

    // The steps with their records.
    /// What it asks for. While the same is under way already, this is a tap too many. All that is sent, unless some of
    /// that changes on the way, as a price does.
    virtual String Subject() const = 0;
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
    /// From now on there is something to take back.
    void NoteChange();
    /// Whether the whole state has been replaced since, and not by this command's answer: nobody knows then whether it
    /// has the change.
    bool IsStateReplaced() const;

    bool _isUiBlocker = false;
    bool _isHidden = false;
    bool _isCancellable = true;
    std::atomic<bool> _isExecuted = false;
    bool _isItsTurn = false;
    bool _isRepeated = false;                     // the same was under way when this was asked for
    bool _isTooMany = false;                      // and has brought all there was
    bool _isPreEditing = false;                   // still, when that step has failed
    std::optional<int64_t> _userRefreshesBefore;  // before its first change; absent as long as there is none
    List<Action<UserEditGuard&>> _undo;           // absent for none
};

}
