/*
 * Drives the queue of player commands with scripted actions that note each call in one shared
 * string, so the tests can compare the exact order. ExecuteCommand starts an action or lets it
 * wait. ExecutePendingCommand reports that the running one has finished and starts the next, while
 * UndoCommands reports that it failed and cancels those that wait. The tests also watch whether
 * automatic refreshes are allowed and which state the screens are told.
 */
#include "model/commands/UserEditCmdQueue.h"

#include "base/Exception.h"
#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"
#include "system/System.h"

namespace vantrel {
namespace {

std::string happened;

// The signs in the notes are + for execute, - for undo, x for cancel and a dot for drop.
class ScriptedAction : public Implements<Object, IUserEditCmdQueueable> {
public:
    explicit ScriptedAction(std::string name) : name(std::move(name)) {}

    std::string name;
    bool isUiBlocker = false;
    bool isHidden = false;
    bool isCancellable = true;
    std::function<void()> onExecute, onUndo, onCancel;

    bool IsUiBlocker() const noexcept override { return isUiBlocker; }
    bool IsHidden() const noexcept override { return isHidden; }
    bool IsCancellable() const noexcept override { return isCancellable; }
    void ExecuteImpl() override { Note("+", onExecute); }
    void UndoImpl() override { Note("-", onUndo); }
    void CancelImpl() override { Note("x", onCancel); }
    void DropImpl() override { Note("."); }

private:
    void Note(const char* what, const std::function<void()>& then = {}) const {
        // The note is written before the callback runs, so it is there even if the callback
        // throws, and it precedes the notes of actions started inside.
        happened += what + name + ' ';
        if (then) then();
    }
};

class UserEditCmdQueueTest : public PlayerFixture {
protected:
    UserEditCmdQueueTest() {
        happened.clear();
        // The subscription comes last, so the events of the sign-in and the start don't set the
        // state.
        SignIn(R"({"Revision": 1})");
        AppModel::Start(false);
        _subscriber.SubscribeSync<GlobalEventUserEditStateChanged>(
            "test", [this](const GlobalEventUserEditStateChanged& changed) { state = changed.State; });
    }
    ~UserEditCmdQueueTest() override { AppModel::Stop(); }

    // Empties the notes as well, so each check sees only what happened since the one before.
    static std::string Happened() { return std::exchange(happened, ""); }

    UserEditCmdQueue& queue = AppModel::UserEditCmdQueue();
    std::optional<UserEditState> state;
    const Ref<ScriptedAction> a = New<ScriptedAction>("a"), b = New<ScriptedAction>("b"), c = New<ScriptedAction>("c"),
                              d = New<ScriptedAction>("d");

private:
    const TestFolder _folder;
    const Ref<SteppedClock> _clock = New<SteppedClock>();
    const Using<IClock> _usingClock{_clock};
    EventSubscriber _subscriber;
};

TEST_F(UserEditCmdQueueTest, OneRunsAtATimeInOrder) {
    queue.ExecuteCommand(a);
    queue.ExecuteCommand(b);
    queue.ExecuteCommand(c);
    EXPECT_EQ(Happened(), "+a ");
    EXPECT_FALSE(AppModel::AutoRefreshAllowed());
    // Finishing one action starts the next within the same call. Refreshes stay forbidden until
    // the last one is finished.
    queue.ExecutePendingCommand(*a);
    EXPECT_EQ(Happened(), "+b ");
    queue.ExecutePendingCommand(*b);
    EXPECT_FALSE(AppModel::AutoRefreshAllowed());
    queue.ExecutePendingCommand(*c);
    EXPECT_EQ(Happened(), "+c ");
    EXPECT_TRUE(AppModel::AutoRefreshAllowed());
}

TEST_F(UserEditCmdQueueTest, AFailureCancelsThoseThatWaitUnlessTheyMustRun) {
    c->isCancellable = false;
    for (const auto& action : {a, b, c, d}) queue.ExecuteCommand(action);
    queue.UndoCommands(*a);
    // All three waiting actions are told of the failure, but only b and d are dropped. c can't be
    // cancelled, so it stays and starts once the others are dealt with.
    EXPECT_EQ(Happened(), "+a -a xb .b xc xd .d +c ");
    EXPECT_FALSE(AppModel::AutoRefreshAllowed());
    queue.UndoCommands(*c);
    EXPECT_EQ(Happened(), "-c ");
    EXPECT_TRUE(AppModel::AutoRefreshAllowed());
    EXPECT_EQ(state, UserEditState::Unblocked);
}

/// `a` is finished, and `b` is running. A late failure of `a` must not affect `b`.
TEST_F(UserEditCmdQueueTest, OnlyWhoseTurnItIsEndsIt) {
    queue.ExecuteCommand(a);
    queue.ExecuteCommand(b);
    queue.ExecutePendingCommand(*a);
    Happened();
    // It is no longer the turn of a, so both calls are ignored. If the second one counted, b would
    // end early and c would start beside it.
    queue.UndoCommands(*a);
    queue.ExecutePendingCommand(*a);
    queue.ExecuteCommand(c);
    EXPECT_EQ(Happened(), "");
    queue.ExecutePendingCommand(*b);
    EXPECT_EQ(Happened(), "+c ");
}

TEST_F(UserEditCmdQueueTest, WhatFailsInAFailureDoesNotStopTheOthers) {
    const auto fail = [] { throw InvalidOperationException("on purpose"); };
    a->onUndo = fail;
    b->isCancellable = c->isCancellable = false;
    b->onExecute = fail;
    for (const auto& action : {a, b, c}) queue.ExecuteCommand(action);
    queue.UndoCommands(*a);
    // The undo of a throws, yet b and c are still told. Both must run, so b starts, throws and is
    // undone as well. That failure reaches c a second time, and c still runs.
    EXPECT_EQ(Happened(), "+a -a xb xc +b -b xc +c .b ");
    queue.ExecutePendingCommand(*c);
    EXPECT_TRUE(AppModel::AutoRefreshAllowed());
}

/// The new action must neither be forgotten nor run at the same time as another one.
TEST_F(UserEditCmdQueueTest, ACancelledActionMayExecuteAnother) {
    b->onCancel = [&] { queue.ExecuteCommand(d); };
    queue.ExecuteCommand(a);
    queue.ExecuteCommand(b);
    queue.UndoCommands(*a);
    // Nothing else waits, so d starts within the cancellation of b, even before b is dropped.
    EXPECT_EQ(Happened(), "+a -a xb +d .b ");
    queue.ExecutePendingCommand(*d);
    EXPECT_TRUE(AppModel::AutoRefreshAllowed());

    c->isCancellable = false;
    for (const auto& action : {a, b, c}) queue.ExecuteCommand(action);
    queue.UndoCommands(*a);
    // This time c still waits and must run, so d lines up behind it and starts only when c is
    // finished.
    EXPECT_EQ(Happened(), "+a -a xb .b xc +c ");
    queue.ExecutePendingCommand(*c);
    EXPECT_EQ(Happened(), "+d ");
}

TEST_F(UserEditCmdQueueTest, TheScreensHearWhetherThePlayerMayAct) {
    struct Case {
        bool IsUiBlocker, IsHidden, IsSecondHidden;
        UserEditState Alone, WithSecond;
    };
    using enum UserEditState;
    // Alone is the state while a runs, and WithSecond the state once b waits behind it. A visible
    // waiting action blocks the screen even if the running one is hidden, as the last row shows.
    // Two hidden actions block only the clickers.
    for (const auto& [isUiBlocker, isHidden, isSecondHidden, alone, withSecond] : {
             Case{false, false, false, ClickersBlocked, Blocked},
             {true, false, true, Blocked, Blocked},
             {false, true, true, ClickersBlocked, ClickersBlocked},
             {false, true, false, ClickersBlocked, Blocked},
         }) {
        a->isUiBlocker = isUiBlocker;
        a->isHidden = isHidden;
        b->isHidden = isSecondHidden;
        queue.ExecuteCommand(a);
        EXPECT_EQ(state, alone);
        queue.ExecuteCommand(b);
        EXPECT_EQ(state, withSecond);
        queue.ExecutePendingCommand(*a);
        // Now b runs alone. It is no UI blocker, so the state is the same in each row.
        EXPECT_EQ(state, ClickersBlocked);
        queue.ExecutePendingCommand(*b);
        EXPECT_EQ(state, Unblocked);
    }
}

TEST_F(UserEditCmdQueueTest, TheEndOfTheSessionLeavesNothingBehind) {
    queue.ExecuteCommand(a);
    queue.ExecuteCommand(b);
    // Without this reset, the check below could pass on an older event instead of one that Clear()
    // sent.
    state.reset();
    queue.Clear();
    // Both are dropped without being undone or cancelled.
    EXPECT_EQ(Happened(), "+a .a .b ");
    EXPECT_EQ(state, UserEditState::Unblocked);
    queue.ExecuteCommand(c);
    queue.UndoCommands(*a);  // This answer arrives after the end of the session.
    EXPECT_EQ(Happened(), "+c ");
}

}
}
