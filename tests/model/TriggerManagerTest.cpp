/*
 * Checks how user events are bundled and delayed, by counting the requests in the log of a test
 * server. Events are reported to the manager first and leave only with SendEvents, which holds
 * back a kind that was sent less than a minute ago.
 */
#include "model/quests/TriggerManager.h"

#include <thread>

#include "services/game/GameCmdCoordinator.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

class TriggerManagerTest : public GameServerFixture {
protected:
    TriggerManagerTest() { start = SignIn()->ServerTime; }

    int Requests() const {
        // The log is complete only when no command is running any more.
        vantrel::Await([] { return GameCmdCoordinator::GetRunningCommands().Count() == 0; });
        const std::string log = server.Get("log"), entry = "\"NotifyAboutClientEvent\"";
        int count = 0;
        for (size_t at = log.find(entry); at != std::string::npos; at = log.find(entry, at + 1)) ++count;
        return count;
    }
    /// Returns true if the client sends events at this time, in minutes after the start.
    bool IsSentAfter(double minutes) {
        AppModel::ServerTime().SetUtcNow(start.AddMinutes(minutes));
        const int before = Requests();
        for (int i = 0; i < 3; ++i) {  // The previous request may still be running.
            triggers->SendEvents();
            if (Requests() > before) return true;
        }
        return false;
    }

    DateTime start;
    const Ref<TriggerManager> triggers = New<TriggerManager>();
};

TEST_F(TriggerManagerTest, TellsOfEachKindOnceAMinute) {
    EXPECT_FALSE(IsSentAfter(0));
    triggers->NoPurchaseBankVisit();
    triggers->NoPurchaseBankVisit();
    // Three reports of two kinds are waiting now, and a single request has to carry them.
    triggers->TechTreeOpened();
    EXPECT_TRUE(IsSentAfter(0));
    EXPECT_FALSE(IsSentAfter(0)) << "One request must contain all events";

    triggers->TechTreeOpened();
    EXPECT_FALSE(IsSentAfter(0.5));
    triggers->SkillTreeOpened();
    // A new kind goes out at once, while the tech tree event keeps waiting until its own minute is
    // over at 1.1.
    EXPECT_TRUE(IsSentAfter(0.6));
    EXPECT_TRUE(IsSentAfter(1.1));
    triggers->SkillTreeOpened();
    triggers->Clear();
    // The minute is long over, so only Clear can have stopped the event.
    EXPECT_FALSE(IsSentAfter(5));
}

}
}
