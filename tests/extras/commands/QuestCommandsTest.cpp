/*
 * Checks that a refusal by the server doesn't lose what the client already has: a quest window
 * stays open, and rating prizes that are known are returned without asking again.
 */
#include "extras/commands/QuestCommands.h"

#include "json/JsonMain.h"
#include "model/player/UserGameData.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/RatingManager.h"
#include "model/quests/UserQuestData.h"
#include "session/login/SignInCommands.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

class QuestCommandsTest : public GameServerFixture {
protected:
    template <class TCmd>
    static bool Succeeds(const Ref<TCmd>& cmd) {
        return !Run(cmd->DisableErrorPopup())->Response()->FaultDto;
    }
};

TEST_F(QuestCommandsTest, AQuestStaysOpenIfItWasOpenBefore) {
    const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
    // Quest 7 gets its state on the server before SignIn(), so the client knows it from the start.
    player->GameData->QuestData->OpenedStates = FromNames<List<Ref<QuestState>>>(R"([{"QuestId":7}])");
    server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
    SignIn();
    const auto isOpen = [] { return AppModel::ReadUser().Quests().GetStateByQuestId(7)->IsWindowOpened; };
    EXPECT_TRUE(Succeeds(New<ProcessQuestWindowOpeningCmd>(7)));
    EXPECT_TRUE(isOpen());
    // The window was opened by the command before, so the refused one must not close it when it
    // takes back its own change.
    server.Post("faults", R"([{"Method": "*WindowOpening", "Code": 5, "Count": 0}])");
    Run(New<ProcessQuestWindowOpeningCmd>(7)->DisableErrorPopup());
    EXPECT_TRUE(isOpen());
}

TEST_F(QuestCommandsTest, ThePrizesOfARatingAreAskedForOnce) {
    SignIn();
    // Runs the step after signing in, before the faults are set, so its own requests aren't hit by
    // them.
    Run(New<PostSignInCmd>());
    const auto& ratings = AppModel::Ratings();
    const List<RatingType> types = {RatingType::UserAttacker, RatingType::UserRaids};
    // From here the server refuses the rating methods. The prizes for UserAttacker can then only
    // come from what the client already holds.
    server.Post("faults", R"([{"Method": "Rating.*", "Code": 5, "Count": 0}])");
    const auto known = Run(New<GetRatingPrizesCmd>(RatingType::UserAttacker));
    EXPECT_EQ(known->Response()->Output()->Prizes, ratings.GetPrizes(RatingType::UserAttacker));
    // The list also has UserRaids, whose prizes aren't known yet, so this command does ask and
    // fails. Once the faults are removed, the same list succeeds.
    EXPECT_FALSE(Succeeds(New<GetRatingsPrizesCmd>(types)));
    server.Post("faults", "[]");
    EXPECT_TRUE(Succeeds(New<GetRatingsPrizesCmd>(types)));
    EXPECT_EQ(ratings.GetPrizes(RatingType::UserRaids).Count(), 2);
}

}
}
