/*
 * Checks the commands that talk to a launcher through a pipe, and the billing built on them. A
 * command writes a JSON request, reads the answer on a worker thread and reports back on the main
 * thread in a frame. A fake launcher supplies the answers and records the requests.
 */
#include "extras/platforms/StandaloneBilling.h"

#include "core/AppModel.h"
#include "extras/platforms/Pipe.h"
#include "extras/platforms/StandaloneCommands.h"
#include "model/market/UserPromotionOffer.h"
#include "net/CmdFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

using namespace standalone;

class LauncherTest : public CmdFixture {
protected:
    // The model and the platform pipe are global, so they are cleared even if a check fails.
    ~LauncherTest() override {
        AppModel::Reset();
        PipeManager::SetPlatformPipe(nullptr);
    }

    const TestFolder folder;
};

/// Simulates the launcher. `answer` is its next answer, and `written` the last request.
class Launcher : public Pipe {
public:
    Launcher() : Pipe("test") {}
    bool IsValid() const override { return true; }
    String Read() override { return answer; }
    void Write(const String& data) override { written = data; }

    String answer, written;
};

TEST_F(LauncherTest, TheLauncherAnswersThroughThePipe) {
    std::string steps;
    const auto run = [&](const Ref<PipeRequestCmd>& cmd) {
        steps.clear();
        cmd->IfOk([&] { steps += "ok "; })
            ->IfError([&] { steps += "error "; })
            ->IfFinished([&] { steps += "finished"; })
            ->Execute();
        // The order matters: the queued thread work has to finish first, and the frame then calls
        // the handlers.
        threads->RunAll();
        Frame();
        return cmd->ResultDto;
    };
    // Nothing listens on this pipe, so the command fails and has no result, but `IfFinished` still
    // runs.
    PipeManager::SetPlatformPipe(New<Pipe>("nowhere"));
    EXPECT_FALSE(run(New<StandaloneShutdownCmd>()));
    EXPECT_EQ(steps, "error finished");

    const auto launcher = New<Launcher>();
    PipeManager::SetPlatformPipe(launcher);
    launcher->answer = R"({"s":{"token":"abc","gameId":"12"}})";
    const auto login = run(New<StandaloneGetLoginCmd>());
    EXPECT_EQ(steps, "ok finished");
    EXPECT_EQ(launcher->written, R"({"method":"login_token","data":{"appId":"qel"}})");
    EXPECT_EQ(login->GetToken(), "abc");
    // The launcher sends the ID as text, "12", and it is read as a number.
    EXPECT_EQ(login->GetGameId(), 12);
    // An answer that isn't JSON counts as an error, just like a missing pipe.
    launcher->answer = "torn";
    EXPECT_FALSE(run(New<StandaloneGetLoginCmd>()));
    EXPECT_EQ(steps, "error finished");

    Billing::Init(New<IdentityDto>());
    const auto package = New<Package>();
    package->CurrencyType = VirtualCurrencyType::Topazes;
    package->UserOfferId = 7;
    package->UserName = "Ann";
    Billing::OpenBank(package)->Execute();
    threads->RunAll();
    EXPECT_TRUE(launcher->written.Contains(R"("userName":"Ann")"));
    // The custom data is JSON inside a JSON string, hence the escaped quotes. The 7 is the
    // package's `UserOfferId`.
    EXPECT_TRUE(launcher->written.Contains(R"("customData":"{\"ct\":2,\"o\":7}")"));
    Billing::Init(nullptr);

    EXPECT_EQ(PipeManager::GetPipeName({"game", "-pipeName:vantrel", "-x"}), "vantrel");
    // Without the `-pipeName:` argument the name is null, not empty.
    EXPECT_TRUE(PipeManager::GetPipeName({"game"}).IsNull());
}

}
}
