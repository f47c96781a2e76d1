/*
 * Checks what becomes of actions that wait for the next request when that request is lost while
 * newer state arrives. The fixture gives the signed-in player known numbers and puts the same
 * numbers into the server's answer. The test acts, packs the actions into a request, processes the
 * answer, and then undoes the request. The affected values are compared as one line of text after
 * each stage.
 */
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/commands/RequestDto.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/ResponseDto.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/TreasureWrapper.h"
#include "model/sector/UserTreasureData.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

constexpr int64_t Friend = 1002;

/// Tests actions that have no request of their own. The client sends them with the next request.
class PendingActionsTest : public GameServerFixture {
protected:
    PendingActionsTest() : GameServerFixture({"--rate", "0"}) {
        SignIn();
        Prepare(*AppModel::EditUser().RawGameData());
    }

    // Runs on the player's live data and again on the answer's data. Both start with the same
    // numbers, so a difference in Shown() comes from the actions.
    static void Prepare(UserGameData& data) {
        data.Account->Resources = Resources::FromMoney(50);
        data.Get<UserTreasureData>() = FromNames<UserTreasureData>(
            R"({"LastBoxId":7,"UserBoxesQuantity":{"Money":2},"BoxesValues":{"Money":100}})");
        data.DragonData = FromNames<UserDragonData>(
            R"({"HitsCount":2,"MonsterHitsList":[{"Damage":10},{"Damage":30},{"Damage":9}]})");
    }
    static String Shown() {
        const auto user = AppModel::ReadUser();
        return Format("{0} money, {1} boxes, {2} hits, {3} favorites", user.RawGameData()->Account->Resources->Money,
                      user.Treasure().UserBoxesQuantity()->Money, user.Dragon().Data().HitsCount,
                      user.KnownUsers().GetFavoriteUser(Friend) ? 1 : 0);
    }

    // Members are constructed before the constructor's body runs, so the clock exists before
    // SignIn().
    const Using<SteppedClock> clock{New<SteppedClock>()};
};

TEST_F(PendingActionsTest, AFailedRequestLeavesTheStateRightThatCameMeanwhile) {
    auto& manager = AppModel::ServerRequestResponse();
    const auto answer = New<ResponseDto>();
    answer->UserGameData = JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData;
    Prepare(*answer->UserGameData);
    {
        // The edit ends with this block, before the state is read and the request is filled.
        const auto user = AppModel::EditUser();
        EXPECT_TRUE(user.Treasure().TryOpenBox(AppModel::UserId(), *Resources::FromMoney(1)));
        EXPECT_TRUE(user.Dragon().TryMakeHit());
        user.KnownUsers().MarkFavoriteUser(Friend, {}, "");
    }
    // The box pays its value, 50 + 100 = 150, and one of the two boxes is used up.
    EXPECT_EQ(Shown(), "150 money, 1 boxes, 1 hits, 1 favorites");
    const auto lost = New<RequestDto>();
    manager.InitRequestDto(*lost);

    answer->ServerTime = lost->KnownServerTime;
    answer->UserRevision = lost->KnownUserRevision + 1;
    manager.ProcessResponseDto(answer, true);
    // The answer contains none of the three actions, so the prepared numbers are back.
    EXPECT_EQ(Shown(), "50 money, 2 boxes, 2 hits, 0 favorites");
    manager.ConfirmRequestDto(*lost, answer);  // This is the answer to `lost` itself.
    const auto next = New<RequestDto>();
    manager.InitRequestDto(*next);
    EXPECT_FALSE(next->IsForceRefresh);
    manager.UndoRequestDto(lost);
    // The hit and the favorite are applied again to the new state, which leaves 2 - 1 = 1 hits.
    // The box stays unopened and its 100 money isn't paid.
    EXPECT_EQ(Shown(), "50 money, 2 boxes, 1 hits, 1 favorites");
}

}
}
