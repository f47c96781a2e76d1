/*
 * Runs a command whose work is done on another thread and records the order of its callbacks. The
 * start is reported within Execute, while the result and the end wait for the next frame of the
 * main thread.
 */
#include "net/WrapperCmd.h"

#include "core/CoreFixture.h"
#include "system/System.h"
#include "system/Threads.h"
#include "system/WaitEvent.h"

namespace vantrel {
namespace {

/// A command that doubles a number on another thread. It fails for negative numbers.
class DoubleCmd : public WrapperCmd<DoubleCmd, int32_t, int32_t> {
public:
    explicit DoubleCmd(int32_t number) : WrapperCmd("Double") { Dto = number; }

    // Waits for the thread before it returns, so the references to this command and to the local
    // event stay valid while the work runs.
    void Execute() override {
        Notifier.OnStarting();
        WaitEvent done;
        System::Threads().Run([&] {
            if (Dto < 0) {
                // The namespace is needed because the member of the same name hides the type.
                FaultDto = New<vantrel::FaultDto>(5);
                Notifier.OnError();
            } else {
                ResultDto = Dto * 2;
                Notifier.OnOk();
            }
            Notifier.OnFinished();
            // Comes last, so that every notification has been given when Execute returns.
            done.Set();
        });
        done.Wait();
    }
};

class WrapperCmdTest : public CoreFixture {};

TEST_F(WrapperCmdTest, ReportsLikeACommandOnTheMainThread) {
    std::string steps;
    const auto tell = [&](int32_t number) {
        New<DoubleCmd>(number)
            ->IfStarting([&] { steps += "starting "; })
            ->IfOk([&](const Ref<DoubleCmd>& cmd) { steps += ToString(cmd->ResultDto, "").CStr(); })
            ->IfError([&](const Ref<DoubleCmd>& cmd) { steps += cmd->FaultDto->ToString().CStr(); })
            ->IfFinished([&] { steps += " finished"; })
            ->Execute();
    };
    tell(21);
    EXPECT_EQ(steps, "starting ");
    Frame();
    EXPECT_EQ(steps, "starting 42 finished");
    steps.clear();
    tell(-1);
    Frame();
    EXPECT_EQ(steps, "starting Code 5:  finished");
}

}
}
