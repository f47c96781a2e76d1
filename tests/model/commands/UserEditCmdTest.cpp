#include "model/commands/ActionFixture.h"

namespace vantrel {
namespace {

using UserEditCmdTest = ActionFixture;

TEST_F(UserEditCmdTest, TakesItsStepsWhateverComesOfIt) {
    struct Case {
        Step Failure;
        std::initializer_list<Fate> Fates;
        const char* Steps;
        bool IsDone;
    };
    for (const auto& [failure, fates, steps, isDone] : {
             Case{Step::None, {}, "validate preedit STARTING edit OK FINISHED OVER", true},
             {Step::None, {Fate::Refuse}, "validate preedit STARTING undo ERROR FINISHED OVER", false},
             {Step::None, {Fate::LoseRequest}, "validate preedit STARTING undo ERROR FINISHED OVER", false},
             {Step::Validate, {}, "validate STARTING ERROR FINISHED OVER", false},
             {Step::PreEdit, {}, "validate preedit STARTING undo ERROR FINISHED OVER", false},
             {Step::Undo, {Fate::Refuse}, "validate preedit STARTING undo ERROR FINISHED OVER", false},
             // Done is done: never sent again, and never taken back.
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

/// The player typed in the code of a gift that is used up. Nothing has gone wrong.
TEST_F(UserEditCmdTest, MayRefuseWhatTheServerTells) {
    const auto cmd = Earn(Step::None, 0);
    const auto next = Earn();
    Go();
    EXPECT_EQ(cmd->steps, "validate preedit STARTING edit ERROR FINISHED OVER");
    EXPECT_EQ(cmd->Response()->FaultDto->Code, 77);
    EXPECT_EQ(next->steps, "validate preedit STARTING edit OK FINISHED OVER");
    EXPECT_FALSE(next->Response()->FullUserRefresh);
    EXPECT_EQ(Goods(), server->Goods());
}

TEST_F(UserEditCmdTest, IsDoneOnceHoweverOftenItIsSent) {
    SetRetries(2);
    server->Plan({Fate::LoseAnswer, Fate::LoseRequest});
    EXPECT_EQ((Earn(), Go(), server->Done(lastId)), 1);
    EXPECT_EQ(Goods(), server->Goods());
    // An answer that was read to its end isn't asked for again.
    server->Plan({Fate::UnreadableAnswer, Fate::Refuse});
    const auto cmd = Earn();
    Go();
    EXPECT_EQ(cmd->steps, "validate preedit STARTING ERROR FINISHED OVER");
    Earn();
    Go();
    ExpectTruth();
}

/// A look at the radar brought the whole state while the action was on its way: before the server did it, or after.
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
                                        : "validate preedit STARTING refreshed OK FINISHED OVER");
        EXPECT_EQ(next->steps.substr(0, 9), isRefused ? "CANCELLED" : "validate ");
        ExpectTruth();
    }
}

/// The server accepts it, and has nothing to tell.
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

/// What the rest of a normalization still changes must not be lost with the answer.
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
