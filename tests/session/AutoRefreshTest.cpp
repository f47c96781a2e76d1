#include <atomic>
#include <chrono>
#include <thread>

#include "core/EventSubscriber.h"
#include "core/Locator.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketCommands.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserThread.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletionCodes.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/game/GameServerConnectionStatus.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

/// Tests the automatic refresh of the player's state. The client's time stands still between the steps of a test. The
/// server answers in real time.
class AutoRefreshTest : public GameServerFixture {
protected:
    AutoRefreshTest() {
        Locator::Initialize();
        const auto result = SignIn();
        AppModel::Chat().Init(result->ChatUsersPerRadioRoom, result->ChatUsersPerRegionalRoom,
                              result->ChatMaxMessagesPerRoom);
        allianceNotes = result->AllianceNotes;
    }
    ~AutoRefreshTest() override { EndModel(); }

    int Refreshes() const { return Requests("AutoRefresh"); }
    int Requests(const std::string& method) const {
        const std::string log = server.Get("log"), entry = '"' + method + '"';
        int count = 0;
        for (size_t at = log.find(entry); at != std::string::npos; at = log.find(entry, at + 1)) ++count;
        return count;
    }
    /// Advances the clock until `test` returns true. Returns the time that has passed.
    template <class Test>
    TimeSpan AdvanceUntil(Test test) {
        const TimeSpan start = clock->Elapsed();
        for (int i = 0; !test() && i < 500; ++i) {
            clock->AdvanceMilliseconds(UserThread::TickMs);
            // The server doesn't use this clock. Give it time to answer, because the client would repeat late requests.
            int waits = 0;
            do std::this_thread::sleep_for(std::chrono::milliseconds(5));
            while (GameCmdCoordinator::GetRunningCommands().Count() > 0 && ++waits < 2000);
        }
        EXPECT_TRUE(test());
        return clock->Elapsed() - start;
    }

    static void AwaitAnswers() {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        // The pauses give the user thread time to work.
        vantrel::Await([] { return GameCmdCoordinator::GetRunningCommands().Count() == 0; },
                       [] { std::this_thread::sleep_for(std::chrono::milliseconds(50)); });
    }

    List<Ref<AllianceNote>> allianceNotes;  // The client loads an alliance only if it has the alliance's note.
    const Ref<SteppedClock> clock = New<SteppedClock>();
};

TEST_F(AutoRefreshTest, BringsWhatOthersDid) {
    server.Post("give", R"({"GoldMoney": 100})");
    server.Post("chat", R"({"RoomId": "a.501", "UserId": 1002, "Text": "Attack at dawn"})");
    const double before = AppModel::ReadUser().Resources().Raw()->GoldMoney;
    const int32_t level = AppModel::ReadUser().RawGameData()->Account->Level;
    const auto outdatedNote = New<UserNote>();
    outdatedNote->Id = AppModel::UserId();
    outdatedNote->Level = 99;
    AppModel::UserNotes().Update(List<Ref<UserNote>>{outdatedNote});
    AppModel::Start(false);
    // The client rejects an answer without the server's time. This has no further effect.
    server.Post("faults", R"([{"Method": "AutoRefresh", "Lie": "t"}])");
    for (const bool isGood : {false, true}) {
        WaitEvent over;
        bool isOk = false;
        FindHook<MakeAutoRefreshCmd>()([&] { isOk = true; }, [](bool) {}, [&] { over.Set(); })->Execute();
        over.Wait();
        EXPECT_EQ(isOk, isGood);
    }
    EXPECT_EQ(AppModel::ReadUser().Resources().Raw()->GoldMoney, before + 100);
    EXPECT_EQ(AppModel::Chat().GetRoom("a.501")->Messages.Last()->Text, "Attack at dawn");
    EXPECT_EQ(AppModel::UserNotes()[AppModel::UserId()]->Level, level);
}

TEST_F(AutoRefreshTest, TheStateGoesOnEachSecondAndNewsAreAskedForWhenNothingElseIsGoingOn) {
    const Using usingClock(clock);
    AppModel::ServerTime().SetUtcNow(AppModel::ReadUser().Normalization().Time());
    const DateTime start = AppModel::ReadUser().Normalization().Time();
    AppModel::Start(true);
    AdvanceUntil([&] { return Refreshes() >= 2; });

    // No refresh can start during a logout. If the logout fails, the next refresh sends the player's small changes.
    GameCmdCoordinator::SetStartBlocked(true);
    AppModel::EditUser().KnownUsers().MarkFavoriteUser(1002, FavoriteUserTypeId::Help, "Brings titanite");
    const auto logoutEnd = AppModel::ReadUser().Normalization().Time().AddSeconds(5);
    AdvanceUntil([&] { return AppModel::ReadUser().Normalization().Time() > logoutEnd; });
    GameCmdCoordinator::SetStartBlocked(false);
    AdvanceUntil([&] { return server.Get("state").find("Brings titanite") != std::string::npos; });

    AppModel::SetAutoRefreshAllowed(false);
    const int before = Refreshes();
    AdvanceUntil([&] { return AppModel::ReadUser().Normalization().Time() > start.AddSeconds(30); });
    EXPECT_LE(Refreshes(), before + 1);  // One refresh may already have been running.

    // After a failure, the client waits before the next refresh.
    server.Post("faults", R"([{"Method": "AutoRefresh", "Status": 500, "Count": 0}])");
    const int good = Refreshes();
    AppModel::SetAutoRefreshAllowed(true);
    AdvanceUntil([&] { return Refreshes() > good; });
    AwaitAnswers();
    const int count = Refreshes();
    EXPECT_GE(AdvanceUntil([&] { return Refreshes() > count; }), TimeSpan::FromSeconds(40));
    AwaitAnswers();
    AppModel::Suspend();
    AppModel::Resume();
    EXPECT_LT(AdvanceUntil([&] { return Refreshes() > count + 1; }), TimeSpan::FromSeconds(40));
    AppModel::Stop();
    GameServerConnectionStatus::OnHttpOk();
}

TEST_F(AutoRefreshTest, NothingIsBoughtTwiceAfterALostConnection) {
    const Using usingClock(clock);
    AppModel::ServerTime().SetUtcNow(AppModel::ReadUser().Normalization().Time());
    const auto buy = [] {
        const auto cmd = Run(New<BuyBlackMarketItemCmd>(/*typeId=*/306, /*activate=*/false, /*count=*/1));
        return !cmd->Response()->FaultDto;
    };
    const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
    const double before = gold();
    ASSERT_TRUE(buy());
    const double price = before - gold();
    ASSERT_GT(price, 0);
    AppModel::Start(true);
    AdvanceUntil([&] { return Refreshes() > 0; });
    AwaitAnswers();

    std::atomic<int> messages = 0;
    EventSubscriber subscriber;
    subscriber.SubscribeSync<GlobalEventGameCmdError>("test", [&](const auto&) { ++messages; });
    // The server carries out the second purchase, but its answers are lost. After that, it can't be reached.
    server.Post("faults", R"([{"Method": "BlackMarket.BuyItem", "Count": 3, "DropAnswer": true},
                              {"Method": "*", "Count": 0, "Refuse": true}])");
    EXPECT_FALSE(buy());
    const int orders = Requests("BlackMarket.BuyItem");
    AdvanceUntil([&, end = clock->Elapsed() + TimeSpan::FromSeconds(60)] { return clock->Elapsed() > end; });
    EXPECT_EQ(messages, 1);  // The refreshes don't report the break again.
    EXPECT_TRUE(GameServerConnectionStatus::IsReloginRequired());
    EXPECT_FALSE(buy());
    EXPECT_EQ(messages, 2);
    EXPECT_EQ(Requests("BlackMarket.BuyItem"), orders);  // The third purchase wasn't sent.
    EXPECT_EQ(gold(), before - price);
    const auto report = [] { return Do(New<TryCompleteQuestCmd>(QuestCompletionByClientCode::None)->NotCancel()); };
    EXPECT_NE(report(), Done);
    EXPECT_GT(Requests("TryCompleteQuest"), 0);

    server.Post("faults", "[]");
    EXPECT_LE(AdvanceUntil([&] { return gold() < before - price; }), TimeSpan::FromSeconds(20));
    EXPECT_EQ(gold(), before - 2 * price);
    bool isBought = false;
    AdvanceUntil([&] { return isBought = isBought || buy(); });
    EXPECT_EQ(gold(), before - 3 * price);

    // If the player has signed in on another device meanwhile, the next action is sent, and its error says so.
    server.Post("faults", R"([{"Method": "BlackMarket.BuyItem", "Count": 3, "DropAnswer": true},
                              {"Method": "*", "Count": 0, "Code": -100}])");
    EXPECT_FALSE(buy());
    AdvanceUntil([] { return GameCmdCoordinator::IsReplaced(); });
    const int sent = Requests("BlackMarket.BuyItem");
    EXPECT_FALSE(buy());
    EXPECT_EQ(Requests("BlackMarket.BuyItem"), sent + 1);

    // If the game has been updated, the next action is sent too.
    GameCmdCoordinator::AbortCommands();  // begins another session
    server.Post("faults", R"([{"Method": "*", "Count": 0, "Code": -13}])");
    EXPECT_FALSE(buy());
    EXPECT_EQ(Requests("BlackMarket.BuyItem"), sent + 1);
    AdvanceUntil([] { return GameCmdCoordinator::IsOutdated(); });
    EXPECT_FALSE(buy());
    EXPECT_EQ(Requests("BlackMarket.BuyItem"), sent + 2);
    AppModel::Stop();
    GameServerConnectionStatus::OnHttpOk();
}

TEST_F(AutoRefreshTest, ThePlayersAllianceIsLoadedAndKeptUpToDate) {
    const Using usingClock(clock);
    AppModel::ServerTime().SetUtcNow(AppModel::ReadUser().Normalization().Time());
    const auto members = [] { return AppModel::ReadUser().Alliance().Membership().Members().Count(); };
    AppModel::AllianceNotes().Update(allianceNotes);
    AppModel::Start(false);
    AdvanceUntil([&] { return members() > 1; });
    EXPECT_TRUE(AppModel::ReadUser().Alliance().HasAlliance());
    EXPECT_FALSE(AppModel::Chat().AllianceRoomId().IsNull());
    AdvanceUntil([&] { return Requests("Alliance.Refresh") == 1; });
    EXPECT_GE(AdvanceUntil([&] { return Requests("Alliance.Refresh") == 2; }), TimeSpan::FromSeconds(25));
    EXPECT_EQ(Requests("GetAlliance"), 1);

    AppModel::EditUser().RawGameData()->AllianceData->AllianceId = std::nullopt;
    AdvanceUntil([&] { return members() == 0; });
    AppModel::Stop();
}

}
}
