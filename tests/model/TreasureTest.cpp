/*
 * Opens treasure boxes at the player and at friends, and follows their content into the player's
 * account. Opened boxes are remembered until they are handed over for sending, so they can be
 * added again to a state that lacks them. If sending fails, the handover can be undone, which may
 * also take the content back.
 */
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/sector/OpenedBoxInfo.h"
#include "model/sector/TreasureWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

constexpr int64_t Player = 5, Friend = 6;
// BoxesValues gives the content of one box by resource. The player has three boxes, and the five
// titanite boxes are shared by all friends. Newly opened boxes get the ids from 8 on.
constexpr auto State =
    R"({"Account":{"Resources":{}},"StatsData":{},
        "UserTreasureData":{
            "LastBoxId":7,"UserBoxesQuantity":{"Money":2,"Uranium":1},"FriendsBoxesQuantity":{"Titanite":5},
            "BoxesValues":{"Money":100,"Titanite":30,"Uranium":20}}})";

class TreasureTest : public PlayerFixture {
protected:
    TreasureTest() { SignIn(State, Player); }

    /// Opens the first box at this player. Returns its content, or 0 if there is no box.
    static double Open(int64_t userId) {
        auto user = AppModel::EditUser();
        const auto boxes = user.Treasure().GetBoxes(userId);
        return !boxes.IsNullOrEmpty() && user.Treasure().TryOpenBox(userId, *boxes.First()) ? boxes.First()->Capacity()
                                                                                             : 0;
    }
    static double Account() { return AppModel::ReadUser().RawGameData()->Account->Resources->Capacity(); }
    static int32_t BoxesAt(int64_t userId) { return AppModel::ReadUser().Treasure().GetBoxes(userId).Count(); }
};

TEST_F(TreasureTest, AFriendHasThreeBoxesForThePlayer) {
    for (const double content : {100, 100, 20, 0}) EXPECT_EQ(Open(Player), content);
    for (const int32_t left : {2, 1, 0}) {
        EXPECT_EQ(Open(Friend), 30);
        EXPECT_EQ(BoxesAt(Friend), left);
    }
    EXPECT_EQ(Open(Friend), 0);
    EXPECT_EQ(BoxesAt(8), 2);  // All friends together have only two boxes left.
    // The player's own boxes give 100 + 100 + 20 and the friend's three give 90.
    EXPECT_EQ(Account(), 310);
    EXPECT_FALSE(AppModel::EditUser().Treasure().TryOpenBox(Player, *Resources::FromMoney(100)));
}

TEST_F(TreasureTest, ABoxIsTheServersUntilItKnows) {
    Open(Player);
    Open(Friend);
    Refresh(State);  // This state doesn't contain the opened boxes.
    auto user = AppModel::EditUser();
    auto& treasure = user.Treasure();
    // Empties the account, so that afterwards it holds just what ApplyOpenedBoxes adds: 100 from
    // the player's box and 30 from the friend's.
    user.RawGameData()->Account->Resources = New<Resources>();
    treasure.ApplyOpenedBoxes();
    EXPECT_EQ(Account(), 130);
    EXPECT_TRUE(treasure.TryOpenBox(Player, *treasure.GetBoxes(Player).First()));
    // Hands over all three opened boxes and forgets them, so a second call has nothing to return.
    const auto sent = treasure.PurgeOpenedBoxes();
    EXPECT_EQ(sent.Select([](const auto& box) { return *box->LastBoxId; }).Sum([](int64_t id) { return id; }),
              8 + 9 + 10);
    EXPECT_FALSE(treasure.PurgeOpenedBoxes());
    for (const auto& box : sent) --box->UserRefreshes;  // The client has received another state meanwhile.
    treasure.UndoPurgeOpenedBoxes(sent);
    // The refresh counts differ, so the account is left alone. Once they match again, the same
    // call takes the 230 back and the boxes can be opened again.
    EXPECT_EQ(Account(), 230);
    for (const auto& box : sent) ++box->UserRefreshes;
    treasure.UndoPurgeOpenedBoxes(sent);
    EXPECT_EQ(Account(), 0);
    EXPECT_EQ(treasure.GetBoxes(Player).Count(), 3);
    EXPECT_EQ(treasure.GetOpenedBoxes(Friend), 0);
}

}
}
