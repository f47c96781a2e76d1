/*
 * Checks how a command goes through its hooks and tells its callbacks: their order for each kind
 * of end, their thread, their lifetime and what a throw does. The hooks write small letters and
 * the callbacks of Noting capitals into the same string, so one comparison shows how they
 * interleave. If a command is made on the main thread and answered there, its callbacks run in
 * place; if the answer comes on another thread, they wait for Frame.
 */
#include <thread>

#include "net/CmdFixture.h"
#include "net/NotifyingCmd.h"

namespace vantrel {
namespace {

using NotifyingCmdTest = CmdFixture;

TEST_F(NotifyingCmdTest, EveryEndTakesItsStepsAndTellsOfThem) {
    struct Case {
        const char* ThrowsIn;
        bool IsDoneOnStarting, IsFault;
        const char* Steps;
        // Null means that nothing may be reported in `errors`.
        const char* Error = nullptr;
    };
    // A throw in "starting", "read" or "ok" leads through "fault" to the error path, while a false
    // from InitJsonOnOk skips "fault". A throw in "error" or "finished" comes too late to change
    // the result: it is reported, and the callbacks still run.
    for (const auto& [throwsIn, isDone, isFault, steps, error] : {
             Case{"", false, false, "starting STARTING read ok OK finished FINISHED OVER"},
             {"", true, false, "starting STARTING ok OK finished FINISHED OVER"},
             {"", false, true, "starting STARTING read error ERROR finished FINISHED OVER"},
             {"starting", false, false, "starting STARTING fault error ERROR finished FINISHED OVER",
              "Steps: ERROR, POST - from starting\n0ms"},
             {"read", false, false, "starting STARTING read fault error ERROR finished FINISHED OVER",
              "Steps: ERROR, POST - from read\n0ms"},
             {"ok", false, false, "starting STARTING read ok fault error ERROR finished FINISHED OVER",
              "Steps: ERROR, POST - from ok\n0ms"},
             {"ok", true, false, "starting STARTING ok fault error ERROR finished FINISHED OVER",
              "Steps: ERROR, POST - from ok\n0ms"},
             {"error", false, true, "starting STARTING read error ERROR finished FINISHED OVER",
              "Steps: OnError() exception"},
             {"finished", false, false, "starting STARTING read ok OK finished FINISHED OVER",
              "Steps: OnFinished() exception"},
         }) {
        errors.clear();
        web->sent.clear();
        const auto cmd = New<StepsCmd>();
        cmd->throwsIn = throwsIn;
        cmd->isDoneOnStarting = isDone;
        cmd->isFault = isFault;
        cmd->Noting()->Execute();
        threads->RunAll();
        // No request goes out if OnStarting completes the command or throws.
        EXPECT_EQ(web->sent.size(), isDone || throwsIn == std::string("starting") ? 0u : 1u);
        if (!web->sent.empty()) web->Answer(200, "{}");
        EXPECT_EQ(cmd->steps, steps) << throwsIn;
        EXPECT_EQ(errors, error ? std::vector<std::string>{error} : std::vector<std::string>());
    }
}

TEST_F(NotifyingCmdTest, CallsBackWhereItWasMade) {
    // A command from the main thread runs its callbacks there, after the answer has arrived on another thread.
    const auto cmd = New<StepsCmd>();
    cmd->Noting()->Execute();
    EXPECT_EQ(cmd->steps, "starting STARTING ");
    threads->RunAll();
    std::thread([&] { web->Answer(200); }).join();
    // All hooks have run on the answering thread before the first callback, so OK comes after
    // "finished" here. In the direct case below it follows "ok".
    EXPECT_EQ(cmd->steps, "starting STARTING read ok finished ");
    Frame();
    EXPECT_EQ(cmd->steps, "starting STARTING read ok finished OK FINISHED OVER");

    // Commands from other threads, or in sync mode, run their callbacks at once.
    Ref<StepsCmd> other;
    // The thread that makes the command decides, not the one that executes it: Execute is called
    // on the main thread for both.
    std::thread([&] { other = New<StepsCmd>(); }).join();
    for (const auto& direct : {other, New<StepsCmd>()->SwitchNotifierToSyncMode()}) {
        direct->Noting()->Execute();
        threads->RunAll();
        std::thread([&] { web->Answer(200); }).join();
        EXPECT_EQ(direct->steps, "starting STARTING read ok OK finished FINISHED OVER");
    }
}

TEST_F(NotifyingCmdTest, OnlyTheLastCallbackOutlivesTheSession) {
    const auto cmd = New<StepsCmd>();
    // The hooks still run, but of the callbacks just OVER does; even STARTING is dropped.
    cmd->isCurrentSession = false;
    cmd->Noting()->Execute();
    threads->RunAll();
    web->Answer(200);
    EXPECT_EQ(cmd->steps, "starting read ok finished OVER");

    // A command that is released without being executed reports this.
    const auto waiting = New<StepsCmd>();
    waiting->Noting();
    waiting->Notifier.SetOnCancelled([&](const auto&) { waiting->steps += "CANCELLED "; });
    waiting->Notifier.OnCancelled();
    waiting->Notifier.OnOver();
    // The second call has no effect, so OVER appears once.
    waiting->Notifier.OnOver();
    EXPECT_EQ(waiting->steps, "CANCELLED OVER");
}

TEST_F(NotifyingCmdTest, LivesUntilItIsOverAndLetsItsCallbacksGo) {
    Weak<StepsCmd> cmd;
    const auto held = New<Object>();
    const Weak<Object> screen = held;
    {
        auto made = New<StepsCmd>();
        cmd = made;
        // The callbacks hold the command that holds them. This cycle ends only if the command lets
        // its callbacks go when it is over, including the error callback that never ran.
        made->IfError([made, held] { FAIL(); })->IfFinished([made] {})->Execute();
    }
    threads->RunAll();
    EXPECT_TRUE(cmd.IsAlive());
    // Taken before the answer, to show that the answering thread releases nothing.
    const int32_t before = held->Counts().strong;
    std::thread([&] { web->Answer(200); }).join();
    // The request might otherwise keep the command alive through its handlers.
    web->sent.clear();
    // The objects of callbacks are released on the main thread.
    EXPECT_EQ(held->Counts().strong, before);
    Frame();
    EXPECT_FALSE(cmd.IsAlive());
    // Just the local `held` is left.
    EXPECT_EQ(held->Counts().strong, 1);
}

TEST_F(NotifyingCmdTest, CallbacksThatFailDontStopTheNext) {
    const auto cmd = New<StepsCmd>();
    cmd->IfOk([] { throw FormatException("bad"); })->IfFinished([&] { cmd->steps += "FINISHED"; })->Execute();
    threads->RunAll();
    web->Answer(200);
    // The exception in the OK callback neither stops the next callback nor turns the command into
    // a failed one.
    EXPECT_EQ(cmd->steps, "starting read ok finished FINISHED");
    EXPECT_EQ(errors, std::vector<std::string>{"Steps: notification error - bad"});
}

TEST_F(NotifyingCmdTest, TakesEachCallbackOnceAndInOneOrder) {
    const auto cmd = New<StepsCmd>();
    cmd->IfOk([](const Ref<StepsCmd>& ended) { ended->steps += "first"; });
    try {
        // Refused without replacing the first action, which still runs below.
        cmd->IfOk([] {});
        FAIL();
    } catch (const InvalidOperationException& e) {
        EXPECT_EQ(e.Message(), "OnOk action is already set");
    }
    EXPECT_THROW(cmd->IfError(nullptr), ArgumentNullException);
    // An empty Action is accepted, unlike a plain nullptr.
    EXPECT_NO_THROW(cmd->IfError(Action<>()));

    auto& notifier = cmd->Notifier;
    // A call in the wrong state is reported and changes nothing. OnStarting leads from Inactive to
    // Active and the second OnOk to Finishing, so the first OnOk, OnFinished and OnError are
    // refused.
    notifier.OnOk();
    notifier.OnStarting();
    notifier.OnFinished();
    notifier.OnOk();
    notifier.OnError();
    EXPECT_EQ(cmd->steps, "first");
    EXPECT_EQ(errors, (std::vector<std::string>{"Steps: invalid command state Inactive, OnOk() expected Active",
                                                "Steps: invalid command state Active, OnFinished() expected Finishing",
                                                "Steps: invalid command state Finishing, OnError() expected Active"}));
}

TEST_F(NotifyingCmdTest, TellsWhoeverExecutesItBesidesWhoeverMadeIt) {
    const auto cmd =
        New<StepsCmd>()->IfOk([] { throw FormatException("bad"); })->IfOver([] { throw FormatException("bad"); });
    for (const char* name : {"first ", "second "}) {
        // A plain pointer is enough, as `cmd` outlives the callbacks, and the command doesn't come
        // to hold itself.
        const auto note = [cmd = cmd.Get(), name] { cmd->steps += name; };
        cmd->Follow(CmdEvent::Ok, note)->FollowToEnd(note);
    }
    cmd->Execute();
    threads->RunAll();
    web->Answer(200);
    // Followers run in the order they were added, even though the maker's own callbacks throw.
    EXPECT_EQ(cmd->steps, "starting read ok first second finished first second ");
    // One from IfOk and one from IfOver.
    EXPECT_EQ(errors.size(), 2u);
}

class Screen : public Object {
public:
    void OnSent() { ++sent; }
    void OnAnswer(const Ref<StepsCmd>& cmd) { answer = cmd->Response()->HttpData; }
    int sent = 0;
    String answer;
};

// Methods can be bound with or without the command as a parameter, from a plain pointer or a Ref.
TEST_F(NotifyingCmdTest, BindsMethods) {
    const auto screen = New<Screen>();
    New<StepsCmd>()
        ->IfStarting({screen.Get(), &Screen::OnSent})
        ->IfOk({screen.Get(), &Screen::OnAnswer})
        ->IfFinished(Action<>(screen, &Screen::OnSent))
        ->Execute();
    threads->RunAll();
    web->Answer(200, "body");
    // OnSent is bound to both the start and the finish.
    EXPECT_EQ(screen->sent, 2);
    EXPECT_EQ(screen->answer, "body");
}

}
}
