/*
 * Runs the commands for free gifts against a sandbox server and checks what the client's state
 * looks like afterwards. Receive puts gifts into the waiting list, Accept turns them into money,
 * and State reads the counts and the money back. A fault posted to the server makes it refuse the
 * next command, after which the client must have undone the change it made in advance. The texts
 * of refusals are compared literally.
 */
#include "base/text/Format.h"
#include "model/map/UserWorldData.h"
#include "model/player/FreeGiftCommands.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/MapSettings.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

class FreeGiftServerTest : public GameServerFixture {
protected:
    /// Receives this number of gifts from friends. Each gift contains 200 money. The requests are named 100_1, 101_1...
    static List<String> Receive(int32_t count) {
        // The ids are returned in the order of the requests, so tests can take the first few of
        // them.
        auto requests = List<Ref<ClientGiftRequest>>::New();
        auto ids = List<String>::New();
        for (int32_t i = 0; i < count; ++i) {
            const auto request = New<ClientGiftRequest>();
            request->RequestId = Format("{0}_1", 100 + i);
            request->FromSocialId = "um1002";
            request->CreatedTime = "2026-01-01T00:00:00+0000";
            requests.Add(request);
            ids.Add(request->RequestId);
        }
        EXPECT_EQ(Message(Run(New<InitializeGiftsCmd>(requests))), "");
        return ids;
    }
    // An empty text means success, since a response without a fault has no message.
    template <class TCmd>
    static String Message(const Ref<TCmd>& cmd) {
        const auto fault = cmd->Response()->FaultDto;
        return fault ? fault->Message : "";
    }
    // The refusals are expected here, so no popup may appear for them.
    static String Accept(const List<String>& ids, const char* token = "token") {
        return Message(Run(New<AcceptFreeGiftsCmd>(ids, token)->DisableErrorPopup()));
    }
    /// Returns the number of waiting gifts, the number of accepted ones, and the money.
    static std::tuple<int32_t, int32_t, double> State() {
        const auto user = AppModel::ReadUser();
        const auto& gifts = *user.Stats().FreeGifts();
        return {gifts.Gifts.Count(), gifts.AcceptedToday, user.Resources().Raw()->Money};
    }

private:
    const Using<IClock> _usingClock{New<SteppedClock>()};  // The money would grow with time.
};

TEST_F(FreeGiftServerTest, TenADayAreAccepted) {
    SignIn();
    const auto ids = Receive(12);
    const double money = std::get<2>(State());
    // Requests with invalid or unknown ids are ignored.
    EXPECT_EQ(Accept({"109_1", "111", "77_1"}), "");
    // One of twelve gifts was taken: 11 wait, 1 is accepted, and the money grows by 200. The two
    // bad ids don't spoil the good one.
    EXPECT_EQ(State(), std::tuple(11, 1, money + 200));

    // The fault is used up by one command, so the same request succeeds when it is repeated below.
    server.Post("faults", R"([{"Code": 5, "Message": "no"}])");
    EXPECT_EQ(Accept(ids), "no");
    EXPECT_EQ(State(), std::tuple(11, 1, money + 200));

    EXPECT_EQ(Accept(ids), "");
    // One gift was accepted before, so nine of the remaining eleven fit under the limit of ten.
    // Two keep waiting, and the money has grown by 10 * 200 in total.
    EXPECT_EQ(State(), std::tuple(2, 10, money + 2000));
    // When not even one gift fits, the command fails instead of accepting none.
    EXPECT_EQ(Accept(ids), "Max limit of accepted gifts reached!");
}

TEST_F(FreeGiftServerTest, RefusesWhatTheServerWould) {
    SignIn();
    Receive(1);
    EXPECT_EQ(Accept({"100_1"}, ""), "Client hasn't passed user access token.");
    EXPECT_EQ(Accept(nullptr), "No requestId specified.");
    // Neither refusal may consume the gift.
    EXPECT_EQ(std::get<0>(State()), 1);
}

TEST_F(FreeGiftServerTest, OnlyWhatFitsUnderTheDailyLimitIsTaken) {
    SignIn({SignInParameter<UnitSettings>(
        "us",
        R"({"DailyIncomingLimitEnabled":1,"DailyIncomingMoneyLimit":300,"DailyIncomingUraniumLimit":200,
            "DailyIncomingTitaniteLimit":200})")});
    const auto ids = Receive(3);
    const double money = std::get<2>(State());
    server.Post("faults", R"([{"Code": 5, "Message": "no"}])");
    // Two gifts hold 400 money, but the daily limit is 300, so the second one has to be cut. The
    // refusal must undo that as well.
    EXPECT_EQ(Accept(ids.Take(2)), "no");
    EXPECT_EQ(State(), std::tuple(3, 0, money));
    // The gifts keep their value.
    for (const auto& gift : AppModel::ReadUser().Stats().FreeGifts()->Gifts) EXPECT_EQ(gift->Resources->Money, 200);

    EXPECT_EQ(Accept(ids.Take(2)), "");
    // The first gift counts in full and the second with the 100 that were left under the limit.
    EXPECT_EQ(AppModel::ReadUser().RawGameData()->WorldData->IncomingResourcesToday->Money, 300);
    // Nothing of a third gift would fit, so it is refused although fewer than ten were accepted.
    EXPECT_EQ(Accept({"102_1"}), "Max limit of accepted gifts reached!");
}

TEST_F(FreeGiftServerTest, NotesWhoGotAGiftToday) {
    SignIn();
    // Runs the initialization without gifts, because the checks below dereference FreeGifts.
    Receive(0);
    const auto sent = [] { return String::Join(" ", AppModel::ReadUser().Stats().FreeGifts()->SentToSocialIdsToday); };
    const auto send = [](const List<String>& receivers) {
        return Message(Run(New<SendFreeGiftsCmd>(receivers, false, "5")->DisableErrorPopup()));
    };
    // The unknown receiver is left out of the list without an error.
    EXPECT_EQ(send({"um1002", "stranger"}), "");
    EXPECT_EQ(sent(), "um1002");
    server.Post("faults", R"([{"Code": 5, "Message": "no"}])");
    EXPECT_EQ(send({"um1002", "um1003"}), "no");
    // The refusal takes back the new name but must keep the one from the earlier, successful
    // command.
    EXPECT_EQ(sent(), "um1002");
    EXPECT_EQ(send({"um1002", "um1003"}), "");
    // A repeated receiver is listed once.
    EXPECT_EQ(sent(), "um1002 um1003");
}

}
}
