/*
 * Checks the boost button of a running job: a tap sends one command, further taps do nothing until
 * it is over, and price and progress follow the job. Work plays the job and hands out LateCmd
 * commands, which stay open until the test calls Answer or Cancel. Show passes a Work to the
 * JobContext and is called again after a change of price or time.
 */
#include "support/PlayerFixture.h"

#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/boosts/JobContext.h"
#include "services/text/LocalizerWrapper.h"

namespace vantrel {
namespace {

/// A command that ends when the test decides.
class LateCmd : public CmdCallbacks<LateCmd, BaseWrapperCmd> {
public:
    LateCmd() : CmdCallbacks("Late") {}
    // The comma operator drops the result of SetOnOver and returns the command itself, so that
    // calls can be chained.
    Ref<LateCmd> IfOver(const CmdCallback<LateCmd>& handler) { return Notifier.SetOnOver(handler), This(); }
    // isStarted stays false both if Execute is never called and if Begin refuses.
    void Execute() override { isStarted = Begin(); }
    // Handlers are told after End has received the result. Cancel leaves End out, so there they
    // hear that the command is over without a result.
    void Answer(bool isOk) {
        End(isOk);
        Notifier.OnOver();
    }
    /// Simulates the failure of an earlier command, which cancels this one.
    void Cancel() { Notifier.OnOver(); }

    bool isStarted = false;
};

// A job whose state the tests set directly through its fields. Each call of Boost adds a command
// to the list, so its count tells how many were requested.
class Work : public BoostState {
public:
    BoostActionType Type() const override { return BoostActionType::Building; }
    void Subscribe(const UserReadGuard&, RefreshableContextSubscriber&) const override {}
    bool IsRunning(const UserReadGuard&) const override { return isRunning; }
    bool BecomesFree() const override { return false; }
    Ref<Resources> GetPrice(const UserReadGuard&) const override { return Resources::FromGoldMoney(gold); }
    std::optional<TimeSpan> GetLeftTime(const UserReadGuard&) const override { return left; }
    Ref<JobCmd> Boost(std::optional<int32_t>) const override {
        sent.Add(New<LateCmd>());
        return By(sent[sent.Count() - 1]);
    }

    bool isRunning = true;
    int64_t id = 1;
    double gold = 0;
    std::optional<TimeSpan> left;
    // Mutable because Boost is const but has to record the command it creates.
    mutable List<Ref<LateCmd>> sent = List<Ref<LateCmd>>::New();

protected:
    int64_t Id() const override { return id; }
};

class JobContextTest : public PlayerFixture {
protected:
    // Show comes last because it reads the signed-in user. The members work and job exist by then,
    // since they are initialized before this body runs.
    JobContextTest() {
        const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
        english->Init("en");
        Localizer::Init(english);
        Configure(R"("SceneObjectTypes":[],"BlackMarketData":{"Items":[]})");
        SignIn(R"({"Revision":1})");
        Show(work);
    }
    ~JobContextTest() override { Localizer::Init(nullptr); }
    void Show(const Ref<Work>& shown) { job->Set(AppModel::ReadUser(), shown); }

    const Ref<Work> work = New<Work>();
    const Ref<JobContext> job = New<JobContext>();
};

TEST_F(JobContextTest, ATapCountsOnceHoweverItEnds) {
    EXPECT_TRUE(job->IsFree);
    const Action<LateCmd&> ends[] = {[](LateCmd& cmd) { cmd.Answer(true); }, [](LateCmd& cmd) { cmd.Answer(false); },
                                     [](LateCmd& cmd) { cmd.Cancel(); }};
    for (const auto& end : ends) {
        work->sent.Clear();
        job->OnBoostClick();
        EXPECT_TRUE(job->IsBusy);
        // The second tap comes while the first command is open and must not request another one.
        job->OnBoostClick();
        ASSERT_EQ(work->sent.Count(), 1);
        end(*work->sent[0]);
        EXPECT_FALSE(job->IsBusy);
    }
    // The player can finish other work before the answer arrives.
    job->OnBoostClick();
    const auto next = New<Work>();
    // The different id makes this another job, so a tap counts again although the first command is
    // still unanswered.
    next->id = 2;
    Show(next);
    job->OnBoostClick();
    ASSERT_EQ(next->sent.Count(), 1);
    // The list still holds the finished command of the last round, so Last picks the open one. Its
    // late answer must not end the waiting for the second job.
    work->sent.Last()->Answer(true);
    EXPECT_TRUE(job->IsBusy);
    next->sent[0]->Answer(true);
    EXPECT_FALSE(job->IsBusy);
}

TEST_F(JobContextTest, NothingIsCalledFreeThatCostsAPartOfAGoldPiece) {
    // The price is rounded up: 0.9 is shown as 1. Cutting off the fraction would show 0 for a job
    // that isn't free.
    work->gold = 0.9;
    Show(work);
    EXPECT_FALSE(job->IsFree);
    EXPECT_EQ(job->BoostCost, 1);
}

TEST_F(JobContextTest, TheBarIsFullOnceNoTimeIsLeft) {
    // An unknown time leaves the bar empty, while a time below zero fills it instead of going past
    // its end.
    const std::pair<std::optional<TimeSpan>, float> cases[] = {
        {std::nullopt, 0.f}, {TimeSpan::FromMinutes(1), 0.f}, {TimeSpan::FromSeconds(-1), 1.f}};
    for (const auto& [left, progress] : cases) {
        work->left = left;
        Show(work);
        EXPECT_EQ(job->Progress, progress);
    }
}

TEST_F(JobContextTest, WhatHasEndedMeanwhileIsLeftAlone) {
    work->isRunning = false;
    // The tap still requests a command from the job, but it must neither start nor leave the
    // button busy.
    job->OnBoostClick();
    EXPECT_FALSE(work->sent[0]->isStarted);
    EXPECT_FALSE(job->IsBusy);
}

}
}
