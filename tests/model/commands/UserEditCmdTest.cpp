#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "model/commands/ActionFixture.h"

namespace vantrel {
namespace {

using UserEditCmdTest = ActionFixture;

/// A command that can succeed only once.
class ClaimCmd : public EarnCmd {
public:
    ClaimCmd(const Ref<EarnInput>& input, int64_t before) : EarnCmd(input), _before(before) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<EarnInput>&) override {
        if (GoodsOf(user) > _before) throw ClientLogicException("It is taken");
    }

private:
    const int64_t _before;
};

TEST_F(UserEditCmdTest, TakesItsStepsWhateverComesOfIt) {
    struct Case {
        Step Failure;
        std::initializer_list<Fate> Fates;
        const char* Steps;
        bool IsDone;
    };
    for (const auto& [failure, fates, steps, isDone] : {
             Case{Step::None, {}, "validate preedit STARTING edit finish OK FINISHED OVER", true},
             {Step::None, {Fate::Refuse}, "validate preedit STARTING undo ERROR FINISHED OVER", false},
             {Step::None, {Fate::LoseRequest}, "validate preedit STARTING undo ERROR FINISHED OVER", false},
             {Step::Validate, {}, "validate STARTING ERROR FINISHED OVER", false},
             {Step::PreEdit, {}, "validate preedit STARTING undo ERROR FINISHED OVER", false},
             {Step::Undo, {Fate::Refuse}, "validate preedit STARTING undo ERROR FINISHED OVER", false},
             // After the server has executed the command, the client never repeats or undoes it.
             {Step::Edit, {}, "validate preedit STARTING edit ERROR FINISHED OVER", true},
             {Step::None, {Fate::UnreadableAnswer}, "validate preedit STARTING ERROR FINISHED OVER", true},
         }) {
        server->Plan(fates);
        const auto cmd = Earn(failure);
        Go();
        EXPECT_EQ(cmd->steps, steps);
        EXPECT_EQ(server->Done(lastId), isDone) << steps;
        ExpectTruth();
        EXPECT_EQ(Earn()->steps, "validate preedit STARTING ");
        Go();
    }
}

/// For example, the player enters the code of a gift that is already used. The command fails, although the request was
/// successful.
TEST_F(UserEditCmdTest, MayRefuseWhatTheServerTells) {
    const auto cmd = Earn(Step::None, 0);
    const auto next = Earn();
    Go();
    EXPECT_EQ(cmd->steps, "validate preedit STARTING edit ERROR FINISHED OVER");
    EXPECT_EQ(cmd->Response()->FaultDto->Code, 77);
    EXPECT_EQ(next->steps, "validate preedit STARTING edit finish OK FINISHED OVER");
    EXPECT_FALSE(next->Response()->FullUserRefresh);
    EXPECT_EQ(Goods(), server->Goods());
}

/// The player taps twice before the first answer, and then does something else.
TEST_F(UserEditCmdTest, OneTapTooManyGoesUnnoticed) {
    int32_t errors = 0;
    EventSubscriber subscriber;
    subscriber.Subscribe<GlobalEventGameCmdError>("test", [&](const GlobalEventGameCmdError&) { ++errors; });
    const auto claim = [&, before = Goods()](int32_t id) {
        const auto cmd = New<ClaimCmd>(Input(id), before);
        cmd->Noting()->Execute();
        return cmd;
    };
    const auto first = claim(++lastId), second = claim(lastId);
    const auto next = Earn();
    Go();
    EXPECT_EQ(first->steps, "preedit STARTING edit finish OK FINISHED OVER");
    EXPECT_EQ(second->steps, "STARTING ERROR FINISHED OVER");
    EXPECT_EQ(next->steps, "validate preedit STARTING edit finish OK FINISHED OVER");
    EXPECT_EQ(errors, 0);
    claim(lastId + 5);  // This is a real mistake, so it is reported.
    Go();
    EXPECT_EQ(errors, 1);
}

TEST_F(UserEditCmdTest, IsDoneOnceHoweverOftenItIsSent) {
    SetRetries(2);
    server->Plan({Fate::LoseAnswer, Fate::LoseRequest});
    server->OnLost = [this] { clock->AdvanceMilliseconds(30'000); };
    EXPECT_EQ((Earn(), Go(), server->Done(lastId)), 1);
    EXPECT_EQ(Goods(), server->Goods());
    EXPECT_EQ(AppModel::ServerTime().UtcNow(), clock->UtcNow());  // although the stored answer has an older time
    // If the client has received a complete answer, it doesn't send the request again.
    server->Plan({Fate::UnreadableAnswer, Fate::Refuse});
    const auto cmd = Earn();
    Go();
    EXPECT_EQ(cmd->steps, "validate preedit STARTING ERROR FINISHED OVER");
    Earn();
    Go();
    ExpectTruth();
}

/// While the command is running, another request loads the whole state. The server has created this state before or
/// after it executed the command.
TEST_F(UserEditCmdTest, SurvivesAStateThatComesBeside) {
    for (const bool isRefused : {false, true}) {
        AppModel::ServerRequestResponse().SetFullRefresh();
        server->Plan({Fate::HoldAnswer, isRefused ? Fate::Refuse : Fate::HoldAnswer});
        Look();
        threads->RunNext();
        const auto cmd = Earn();
        const auto next = Earn();
        server->Release();
        if (!isRefused) threads->RunNext();
        clock->AdvanceMilliseconds(1000);
        Go();
        server->Release();
        Go();
        EXPECT_EQ(cmd->steps, isRefused ? "validate preedit STARTING ERROR FINISHED OVER"
                                        : "validate preedit STARTING finish OK FINISHED OVER");
        EXPECT_EQ(next->steps.substr(0, 9), isRefused ? "CANCELLED" : "validate ");
        ExpectTruth();
    }
}

/// The server accepts the command, but its answer contains no changes.
TEST_F(UserEditCmdTest, LeavesNoEstimateBehind) {
    class RestCmd : public UserEditCmd<RestCmd, Void, Void> {
    public:
        RestCmd() : UserEditCmd("Rest") { SetAddress("game"); }
    };
    server->Plan({Fate::HoldAnswer});
    New<RestCmd>()->Execute();
    Go();
    clock->AdvanceMilliseconds(1000);
    {
        auto user = AppModel::EditUser();
        Normalizer::Normalize(user);
    }
    server->Release();
    Go();
    ExpectTruth();
}

/// Some commands remove an item in Edit(), after the server has used it. It must not expire while the player waits for
/// the answer. So Edit() sees the time at which the command was started.
TEST_F(UserEditCmdTest, EditSeesTheTimeOfTheStart) {
    class TimedCmd : public EarnCmd {
    public:
        using EarnCmd::EarnCmd;
        DateTime TimeInValidate, TimeInEdit;

    protected:
        void Validate(const UserReadGuard& user, const Ref<EarnInput>&) override {
            TimeInValidate = user.RawGameData()->NormalizationTime;
        }
        void Edit(UserEditGuard& user, const Ref<EarnInput>&, const int64_t&) override {
            TimeInEdit = user.RawGameData()->NormalizationTime;
        }
    };
    const auto cmd = New<TimedCmd>(Input(++lastId));
    cmd->Execute();
    clock->AdvanceMilliseconds(5000);
    {
        auto user = AppModel::EditUser();
        EXPECT_GT(Normalizer::Normalize(user), cmd->TimeInValidate);
    }
    Go();
    EXPECT_EQ(cmd->TimeInEdit, cmd->TimeInValidate);
}

/// If the answer arrives during a normalization, the later changes of this normalization must not be lost.
TEST_F(UserEditCmdTest, WaitsForTheEndOfANormalization) {
    Ref<EarnCmd> cmd;
    normalizer->OnEvent = [&] {
        cmd = Earn();
        EXPECT_EQ(cmd->steps, "");
    };
    clock->AdvanceMilliseconds(500);
    {
        auto user = AppModel::EditUser();
        Normalizer::Normalize(user);
        EXPECT_EQ(cmd->steps, "validate preedit STARTING ");
    }
    Go();
    ExpectTruth();
}

TEST_F(UserEditCmdTest, SendsItsOwnCopyOfTheInput) {
    const auto input = Input(++lastId);
    const auto cmd = New<EarnCmd>(input);
    cmd->Execute();
    input->Amount = 1'000'000;
    Go();
    EXPECT_EQ(Goods(), 111);
    ExpectTruth();
    EXPECT_THROW(cmd->Execute(), InvalidOperationException);
}

TEST_F(UserEditCmdTest, EndsInSilenceWithTheSession) {
    server->Plan({Fate::HoldAnswer});
    const auto cmd = Earn();
    const auto next = Earn();
    Go();
    AppModel::Stop();
    Go();
    EXPECT_EQ(cmd->steps, "validate preedit STARTING OVER");
    EXPECT_EQ(next->steps, "OVER");
    SignIn();
    Earn();
    Go();
    ExpectTruth();
}

TEST_F(UserEditCmdTest, HiddenOnesDoNotBlockTheScreen) {
    EXPECT_THROW(New<EarnCmd>(Input(1))->Hide()->BlockUi(), InvalidOperationException);
    EXPECT_THROW(New<EarnCmd>(Input(1))->BlockUi()->Hide(), InvalidOperationException);
    EXPECT_THROW(New<EarnCmd>(Input(1))->IfError([] {})->IfCancelledOrError([] {}), InvalidOperationException);
}

}
}
