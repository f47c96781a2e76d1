/*
 * Plays random commands against the simulated server and checks that client and server agree in
 * the end. In the first test a seed picks the actions and faults, so a failing seed can be
 * repeated. Its commands are collected, everything still open is drained, and the steps each
 * command noted are compared with the server's count for its id. The second test lets a player, a
 * normalizing thread and a thread pool work at the same time, so it checks only counts and final
 * totals.
 */
#include <random>
#include <semaphore>
#include <thread>

#include "core/LogManager.h"
#include "model/commands/ActionFixture.h"
#include "system/Usual.h"

namespace vantrel {
namespace {

/// Simulates a thousand players. Each of them does random actions in several sessions, with random faults. At the end,
/// the client and the server must have the same state. Each action must be done once or not at all, and the next action
/// must be possible.
class RandomActionsTest : public ActionFixture {
protected:
    RandomActionsTest() { LogManager::Disable(); }  // Logging so many exceptions with their stacks would take too long.
    ~RandomActionsTest() override { LogManager::Enable(); }

    // The result is from 0 to count - 1, so the count must be positive. The unsigned remainder
    // keeps it from becoming negative.
    int Random(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    // Repeated items raise the odds: {None, None, Validate} gives Validate one time in three.
    template <class T>
    T OneOf(std::initializer_list<T> items) {
        return items.begin()[Random(static_cast<int>(items.size()))];
    }

    void EarnSomething() {
        // In a kind run a command may fail only in its validation, before the server has executed
        // anything.
        const auto failure = isKind ? OneOf({Step::None, Step::None, Step::Validate})
                                    : OneOf({Step::None, Step::None, Step::None, Step::None, Step::Validate,
                                             Step::PreEdit, Step::Edit, Step::Undo});
        // Each command gets a new id, because the server counts executions by id.
        const auto cmd = New<EarnCmd>(Input(++lastId, 1 + Random(1000), Random(3)), failure);
        if (Random(4) == 0) cmd->NotCancel();
        // This starts a command from within the cancellation of another, while the queue is still
        // dealing with the failure.
        if (Random(4) == 0) cmd->OnCancelled = [this] { EarnSomething(); };
        cmds.push_back(cmd);
        cmd->Noting()->Execute();
    }

    void DoSomething() {
        // The new plan replaces a fate that no request has used. Kind runs leave out the fates in
        // which the server executes a command but the client gets no usable answer.
        server->Plan({isKind ? OneOf({Fate::Accept, Fate::Accept, Fate::Refuse, Fate::LoseRequest, Fate::HoldAnswer})
                             : OneOf({Fate::Accept, Fate::Accept, Fate::Accept, Fate::Refuse, Fate::LoseRequest,
                                      Fate::LoseAnswer, Fate::SpoilAnswer, Fate::UnreadableAnswer, Fate::HoldAnswer})});
        // Kind runs draw 0 to 10, so they never reach the timeouts, retries and session changes.
        // The other runs draw up to 15, and only 15 reaches the default, so a session changes
        // about once in 64 actions.
        switch (Random(isKind ? 11 : 16)) {
        case 0:
        case 1:
        case 2: return EarnSomething();
        case 3:
        case 4:
        case 5: return (void)threads->RunNext();
        case 6: return (void)Frame();
        case 7: return (void)server->Release(static_cast<size_t>(Random(5)));
        case 8: return clock->AdvanceMilliseconds(Random(500));
        case 9:
        case 10: {
            // The hook starts a command in the middle of a normalization.
            if (Random(2) == 0) normalizer->OnEvent = [this] { EarnSomething(); };
            auto user = AppModel::EditUser();
            Normalizer::Normalize(user);
            return;
        }
        case 11:
        case 12: return Look();
        case 13: return clock->AdvanceMilliseconds(31'000);  // This lets requests time out.
        case 14: return SetRetries(Random(3));
        default:
            if (Random(4) == 0) ChangeSession();
        }
    }

    // The server keeps its held answers, so an answer to the old session may arrive in the new
    // one.
    void ChangeSession() {
        threads->RunAll();
        AppModel::Stop();
        SignIn();
    }

    void Finish() {
        // The plan and the hook are cleared first, so that draining meets no new faults and no
        // commands from normalizations.
        server->Plan({});
        normalizer->OnEvent = nullptr;
        // A released answer can start further work, and that work can leave another answer held.
        // So this repeats until neither is left.
        do Go();
        while (server->Release() || threads->RunNext());
        Frame();
    }

    void ExpectEachOnce() {
        for (const auto& cmd : cmds) {
            const std::string_view steps = cmd->steps;
            const auto has = [&](const char* step) { return steps.find(step) != std::string_view::npos; };
            // The first OVER must also be the end of the text, so a command ends once and notes
            // nothing afterwards.
            EXPECT_EQ(steps.find("OVER"), steps.size() - 4) << steps;
            EXPECT_FALSE(has("OK") && (has("ERROR") || has("undo"))) << steps;
            const int done = server->Done(cmd->Request()->Value->Id);
            // The flags count as 0 or 1. OK demands at least one execution, and without preedit
            // none is allowed. A command that failed after preedit may have 0 or 1, because the
            // client can't always know.
            EXPECT_GE(done, has("OK")) << steps;
            EXPECT_LE(done, has("preedit")) << steps;
        }
        cmds.clear();
    }

    std::mt19937 random;
    std::vector<Ref<EarnCmd>> cmds;
    bool isKind = false;  // true if the client always learns the results of its requests
};

TEST_F(RandomActionsTest, NoneIsLostOrDoneTwice) {
    // The loop stops at the first failing seed, and the trace names it.
    for (unsigned seed = 0; seed < 1000 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        isKind = seed % 3 == 0;
        // An earlier seed may have left other retries behind.
        SetRetries(0);
        for (int i = 10 + Random(60); i > 0; --i) DoSomething();
        Finish();
        ExpectEachOnce();
        if (isKind) {
            EXPECT_EQ(Goods(), server->Goods());
        }
        ExpectTruth();
        // One more command must take all its steps, which shows that nothing still blocks the
        // queue.
        const auto last = Earn();
        Go();
        EXPECT_EQ(last->steps, "validate preedit STARTING edit finish OK FINISHED OVER");
        ExpectTruth();
    }
}

/// The player continues while answers arrive and the state is normalized. Each of these runs on its own thread.
TEST_F(RandomActionsTest, NorWhenManyThreadsWork) {
    static const auto& pool = *new Ref(UsualThreads());  // never destroyed, because that would take half a minute
    const Using<IThreads> usingPool(pool);
    std::counting_semaphore<> steps(0);
    std::atomic<bool> isEnding = false;
    std::thread other([&] {
        // Each permit allows one round, so this thread keeps pace with the player. The flag is
        // read after the wait, so the last permit ends the loop instead of starting another round.
        while (steps.acquire(), !isEnding) {
            {
                // The guard ends with the inner block, before the clock moves and an answer is
                // delivered.
                auto user = AppModel::EditUser();
                Normalizer::Normalize(user);
            }
            clock->AdvanceMilliseconds(1);
            server->Release();
        }
    });
    int executed = 0, over = 0;
    std::vector<int32_t> succeeded;
    for (int round = 0; round < 100; ++round) {
        for (int i = 0; i < 20; ++i) {
            server->Plan({OneOf({Fate::Accept, Fate::Accept, Fate::Refuse, Fate::LoseAnswer, Fate::HoldAnswer})});
            if (Random(5) == 0) Look();
            ++executed;
            // The id is copied into the callback, because lastId has moved on when the answer
            // arrives.
            New<EarnCmd>(Input(++lastId, 1 + Random(1000)))
                ->IfOk([&, id = lastId] { succeeded.push_back(id); })
                ->IfOver([&] { ++over; })
                ->Execute();
            steps.release();
            Frame();
        }
        server->Plan({});
        // Held answers must be released here, or their commands would never be over. The next
        // round starts only when all 20 are.
        vantrel::Await([&] { return over == executed; }, [&] {
            server->Release();
            Frame();
        });
    }
    // The flag must be set before the permit is given, or the thread could go back to waiting and
    // join() would hang.
    isEnding = true;
    steps.release();
    other.join();

    EXPECT_EQ(over, executed);
    // More than 100 of the 2000 commands must succeed, or the checks below would prove little.
    EXPECT_GT(succeeded.size(), 100u);
    for (int32_t id = 1; id <= lastId; ++id) EXPECT_LE(server->Done(id), 1);
    for (const int32_t id : succeeded) EXPECT_EQ(server->Done(id), 1);
    // A lost answer can leave the client behind. This request brings the state if the revisions
    // differ.
    New<LookCmd>()->IfOver([&] { ++over; })->Execute();
    Await([&] { return over > executed; });
    auto user = AppModel::EditUser();
    Normalizer::Normalize(user);
    EXPECT_EQ(GoodsOf(user), server->Goods());
    EXPECT_EQ(ProducedOf(user), server->Produced(clock->UtcNow()));
}

}
}
