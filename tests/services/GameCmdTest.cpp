/*
 * Runs game commands against a test server and checks what reaches their callers. The server is
 * told in advance which faults to produce, then a command sends its signed request, and the answer
 * ends up in the response as data or as a fault. Failed requests also change a global count of
 * errors in a row, which decides when the dialog offers more than usual. The last test aborts the
 * session while requests are still open, so it needs a server that never answers.
 */
#include "services/game/GameCmd.h"

#include "base/DateTime.h"
#include "core/EventSubscriber.h"
#include "net/ErrorCode.h"
#include "net/WrapperCmd.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/game/GameServerConnectionStatus.h"
#include "support/GameServerFixture.h"
#include "support/WebServer.h"

namespace vantrel {
namespace {

class TouchCmd : public GameCmd<TouchCmd, Void, Void> {
public:
    TouchCmd() : GameCmd("Touch") {}
};

/// Requests the time when one of these players was last active.
class GetTouchCmd : public GameCmd<GetTouchCmd, List<String>, DateTime> {
public:
    explicit GetTouchCmd(const List<String>& socialIds) : GameCmd("GetTouch", socialIds) {}

    DateTime lastActivity;

protected:
    // Runs only for a good answer. After a fault the date stays unset, so the test can tell the
    // two cases apart.
    void OnOk(const DateTime& output) override { lastActivity = output; }
};

class GameCmdTest : public GameServerFixture {
protected:
    // The count of errors is static and outlives a test. A good answer sets it to 0, so the tests
    // can expect exact numbers.
    GameCmdTest() { GameServerConnectionStatus::OnHttpOk(); }

    /// Executes a command while the server has these faults. Returns the resulting fault.
    Ref<FaultDto> FaultOf(const std::string& faults) {
        // The fault must be posted before the command runs. The popup is turned off because these
        // tests look only at the fault itself.
        server.Post("faults", faults);
        return Run(New<TouchCmd>()->DisableErrorPopup())->Response()->FaultDto;
    }
};

TEST_F(GameCmdTest, SignsWhatItSendsAndKeepsItsOwnInput) {
    // The list changes after the command is made, but before it is sent. The request must still
    // contain "um1001", so it can't share the list of the caller.
    auto ids = List<String>{"um1001"};
    const auto cmd = New<GetTouchCmd>(ids);
    ids[0] = "um5";
    Run(cmd);
    // The text after << is evaluated only if the check fails, so the missing fault is not accessed
    // otherwise.
    ASSERT_FALSE(cmd->Response()->FaultDto) << cmd->Response()->FaultDto->ToString().View();
    EXPECT_TRUE(cmd->lastActivity.IsSet());
    EXPECT_EQ(cmd->Request()->Dto[0], "um1001");
}

TEST_F(GameCmdTest, RefusesAnswersThatTheServerDidNotSign) {
    // Damage to either part makes the signature wrong, and the answer is refused with the same
    // message.
    for (const char* part : {"Body", "Signature"}) {
        const auto fault = FaultOf(std::string(R"([{"Corrupt": ")") + part + "\"}]");
        ASSERT_TRUE(fault) << part;
        EXPECT_EQ(fault->Message, "Invalid response signature") << part;
    }
    // The server did answer, so a wrong signature doesn't count as a failure in a row.
    EXPECT_EQ(GameServerConnectionStatus::ErrorsInARow(), 0);
}

TEST_F(GameCmdTest, TellsTheServersFault) {
    const auto fault = FaultOf(R"([{"Code": 1501, "Message": "gone"}])");
    EXPECT_EQ(fault->ErrorCode(), ErrorCode::Unit_UnitNotFound);
    EXPECT_EQ(fault->Message, "gone");
    // The fault comes from the answer of the server, not from a failed request, so it has no
    // exception.
    EXPECT_FALSE(fault->Exception);
}

TEST_F(GameCmdTest, OffersANewLoginAfterThreeFailuresInARow) {
    Ref<BaseGameCmd> failed;
    ErrorDialogResult buttons = {};
    EventSubscriber subscriber;
    // The handler runs synchronously, so both variables are set when Run returns. They keep the
    // values of the latest error.
    subscriber.SubscribeSync<GlobalEventGameCmdError>("test", [&](const GlobalEventGameCmdError& error) {
        failed = error.Command;
        buttons = error.Buttons;
    });
    for (int i = 1; i <= 3; ++i) {
        // Each posted fault is used up by one request, so it is posted again in each round.
        server.Post("faults", R"([{"Status": 500}])");
        const auto cmd = Run(New<TouchCmd>());
        EXPECT_EQ(failed, cmd);
        EXPECT_EQ(GameServerConnectionStatus::ErrorsInARow(), i);
        // The first two failures don't offer Support, the third one does.
        EXPECT_EQ(HasFlag(buttons, ErrorDialogResult::Support), i == 3);
    }
    // No fault is left for this command. Its success ends the row, so a new login is no longer
    // required.
    Run(New<TouchCmd>());
    EXPECT_FALSE(GameServerConnectionStatus::IsReloginRequired());
}

/// A command that consists of several requests.
class TouchAllCmd : public WrapperCmd<TouchAllCmd, List<String>, Void> {
public:
    explicit TouchAllCmd(const List<String>& addresses) : WrapperCmd("TouchAll") { Dto = addresses; }
    // Sends one TouchCmd to each address. The first callback counts each success, and the second
    // one finishes the wrapper when all are done.
    void Execute() override {
        Begin();
        AwaitAll(
            Dto.Select([](const String& address) { return New<TouchCmd>()->SetAddress(address); }),
            [this](const auto&) { ++touched; }, [this] { Finish(); });
    }
    int touched = 0;
};

/// The answer would reach the wrong player after a new login, so the command must end without callbacks.
TEST_F(GameCmdTest, EndsInSilenceWithItsSession) {
    // Accepts the connection and holds it until the client closes it, so the commands are surely
    // still running when the session ends.
    const WebServer silent([](const auto&, const auto& connection) {
        connection.AwaitClose();
        return false;
    });
    int reports = 0;
    WaitEvent over;
    const auto cmd = New<TouchCmd>();
    // The wait below blocks this thread, so the callbacks can't depend on it. IfOver is the only
    // one that may run here. The other two would raise the count.
    cmd->SetAddress(Format("127.0.0.1:{0}", silent.Port()))
        ->SwitchNotifierToSyncMode()
        ->IfError([&] { ++reports; })
        ->IfFinished([&] { ++reports; })
        ->IfOver([&] { over.Set(); })
        ->Execute();
    // A command with several requests can continue after the end of the session. It must end too.
    const auto address = Format("127.0.0.1:{0}", silent.Port());
    WaitEvent allOver;
    const auto all = New<TouchAllCmd>(List<String>{address, address});
    all->SwitchNotifierToSyncMode()->IfFinished([&] { allOver.Set(); })->Execute();
    // One single command and the two requests of the wrapper make 3. The wrapper itself is not
    // counted.
    EXPECT_EQ(GameCmdCoordinator::GetRunningCommands().Count(), 3);

    GameCmdCoordinator::AbortCommands();
    over.Wait();
    allOver.Wait();
    // The wrapper gets a fault and still finishes, so code that waits for it doesn't hang. None of
    // its requests counts as a success.
    EXPECT_TRUE(all->FaultDto);
    EXPECT_EQ(all->touched, 0);
    EXPECT_EQ(reports, 0);
    EXPECT_FALSE(cmd->IsCurrentSession());
    EXPECT_EQ(GameCmdCoordinator::GetRunningCommands().Count(), 0);
    // Aborted requests are not failures of the server, so they don't bring the player closer to
    // the offer of a new login.
    EXPECT_EQ(GameServerConnectionStatus::ErrorsInARow(), 0);
    // The abort ends only the old session. A new command works again.
    EXPECT_FALSE(Run(New<TouchCmd>())->Response()->FaultDto);
}

}
}
