/*
 * Checks how the client collects ratings and their prizes, and when it asks the server for them
 * again. The local tests feed answers written as JSON into the shared ratings model and read the
 * merged result back. The server tests run the real commands and use faults to tell an answer from
 * memory from one that needs a request. Time matters in both, so the tests move a clock or the
 * server's time forward to let known data grow old.
 */
#include "base/text/Format.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/RatingCommands.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingOutput.h"
#include "model/quests/RatingWinners.h"
#include "model/quests/TournamentRatingCommands.h"
#include "model/settings/SectorSettings.h"
#include "net/QuietRequest.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

class RatingTest : public PlayerFixture {
protected:
    static void Add(const char* top) {
        AppModel::Ratings().Update(RatingPeriod::ThisWeek, RatingType::UserRaids,
                                   FromNames<RatingTop>(top));
    }
    /// Returns the entries as "id: points at position".
    static String Describe(const RatingTop& top) {
        // Position is dereferenced, so this suits only lists in which each entry has been given
        // one.
        return String::Join(", ", top.Items.Select([](const auto& item) {
            return Format("{0}: {1} at {2}", item->EntityId, item->Points, *item->Position);
        }));
    }
    static Ref<const RatingTop> Known() {
        return AppModel::Ratings().GetRatingTop(RatingPeriod::ThisWeek, RatingType::UserRaids);
    }
};

TEST_F(RatingTest, GrowsPageByPage) {
    EXPECT_FALSE(Known());
    Add(R"({"StartPosition":1,"Items":[{"EntityId":7,"Points":100,"Time":5000},{"EntityId":8,"Points":90}]})");
    // This list is kept while more pages arrive. An update must therefore build a new list and not
    // change the one already handed out.
    const auto firstPage = Known();
    Add(R"({"StartPosition":3,"Items":[{"EntityId":9,"Points":80}]})");
    // ItemPositions gives each item its own place instead of counting on from a start. Entry 7
    // moves from 1 to 2 with 95 points, and 10 joins at 40. Entry 8 isn't mentioned and keeps
    // place 2, so two entries share it.
    Add(R"({"ItemPositions":[2,40],"Items":[{"EntityId":7,"Points":95},{"EntityId":10,"Points":3}]})");
    // A page without items must leave the list as it is.
    Add(R"({"StartPosition":1})");
    EXPECT_EQ(Describe(*Known()), "7: 95 at 2, 8: 90 at 2, 9: 80 at 3, 10: 3 at 40");
    // Only the first page sent a time for entry 7, so the later update must not have erased it.
    EXPECT_TRUE(Known()->Items.First()->Time);
    EXPECT_EQ(Describe(*firstPage), "7: 100 at 1, 8: 90 at 2") << "A screen may still use the old list";

    const auto& ratings = AppModel::Ratings();
    EXPECT_EQ(ratings.GetPosition(RatingPeriod::ThisWeek, RatingType::UserRaids, 10), 40);
    EXPECT_FALSE(ratings.GetPoints(RatingPeriod::ThisWeek, RatingType::UserRaids, 11));
    EXPECT_FALSE(ratings.GetPoints(RatingPeriod::AllTime, RatingType::UserRaids, 10));
}

TEST_F(RatingTest, PlacesInTournamentsHaveTheirPrizes) {
    const char* prize =
        R"({"UserRatingToBonuses":[{"Items":{"1":[{"Resources":{"GoldMoney":5}}]}}],
            "AllianceRatingToBonuses":[{"Items":{"1":[]}},{"Items":{"2":[]}}],"GroupRatingBonuses":[{}]})";
    auto& ratings = AppModel::Ratings();
    ratings.UpdateTournamentPrizes(3, FromNames<TournamentPrize>(prize));
    EXPECT_TRUE(ratings.GetTournamentUserPrize(3, 1));
    EXPECT_FALSE(ratings.GetTournamentUserPrize(3, 0));
    EXPECT_FALSE(ratings.GetTournamentUserPrize(4, 1));
    EXPECT_FALSE(ratings.GetTournamentGroupPrize(3, 1));
    EXPECT_FALSE(ratings.GetTournamentAlliancePrize(3, 3, false));
    // Place 3 has no prize of its own. With the last argument set, it gets the prize of the
    // nearest better place that has one, here place 2. Place 0 has none before it and gets
    // nothing.
    EXPECT_EQ(ratings.GetTournamentAlliancePrize(3, 3, true), ratings.GetTournamentAlliancePrize(3, 2, false));
    EXPECT_FALSE(ratings.GetTournamentAlliancePrize(3, 0, true));

    const auto quest = FromNames<Quest>(
        R"({"TournamentUserRatingToBonuses":[
                {"Items":{}},{"Items":{"1":[{"Resources":{"GoldMoney":9}}],"10":[{"Resources":{"GoldMoney":4}}]}}]})");
    // The league counts from 1 and the position from 0, while the keys are the last places that a
    // prize covers. In league 2, position 0 is place 1 and earns 9. Positions 1 to 9 are places 2
    // to 10 and earn 4, and position 10 is past the last key. League 1 has no prizes, and leagues
    // 0 and 3 aren't in the list.
    const auto earned = [&](int32_t league, int32_t position) {
        const auto completion = New<QuestCompletionTournament>();
        completion->UserLeague = league;
        completion->UserRatingPosition = position;
        const auto prizes = RatingManager::GetTournamentRatingBonuses(quest, completion);
        return prizes ? prizes.First()->Resources->GoldMoney : 0;
    };
    EXPECT_EQ(earned(2, 0), 9);
    EXPECT_EQ(earned(2, 1), 4);
    EXPECT_EQ(earned(2, 9), 4);
    EXPECT_EQ(earned(2, 10), 0);
    EXPECT_EQ(earned(2, -1), 0);
    EXPECT_EQ(earned(1, 0), 0);
    EXPECT_EQ(earned(0, 0), 0);
    EXPECT_EQ(earned(3, 0), 0);
}

TEST_F(RatingTest, MembersOfAnAllianceAreAskedForEveryFiveMinutes) {
    // A command that needs no server: it offers just the calls that the request makes and ends as
    // soon as it is executed. FollowToEnd has to come before Execute, which calls the stored
    // action without checking it.
    class AnswerCmd : public Object {
    public:
        Ref<AnswerCmd> Follow(CmdEvent, const Action<>&) { return Ref(this); }
        Ref<AnswerCmd> FollowToEnd(Action<> onOver) {
            _onOver = std::move(onOver);
            return Ref(this);
        }
        void Execute() { _onOver(); }

    private:
        Action<> _onOver;
    };
    const auto clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
    const DateTime firstRound(2026, 3, 1);
    const auto ask = [](int64_t allianceId, DateTime round) {
        // The request is null when it is too early to ask, so the result is true only if something
        // was really sent.
        const auto request = AppModel::Ratings().CheckIfRatingUpdatePossible(allianceId, 3, round);
        return request && request->Send(New<AnswerCmd>());
    };
    EXPECT_TRUE(ask(501, firstRound));
    EXPECT_TRUE(ask(502, firstRound));
    // Alliance 501 was asked for at minute 0. Minute 4 is too early and minute 6 is late enough,
    // which starts the five minutes anew. A different round doesn't have to wait for them.
    clock->Advance(TimeSpan::FromMinutes(4));
    EXPECT_FALSE(ask(501, firstRound));
    clock->Advance(TimeSpan::FromMinutes(2));
    EXPECT_TRUE(ask(501, firstRound));
    EXPECT_FALSE(ask(501, firstRound));
    EXPECT_TRUE(ask(501, firstRound.AddMinutes(6))) << "Another round has begun";
}

TEST_F(RatingTest, OfTheLastTournamentNothingIsLeftInTheNextOne) {
    const auto take = [](const char* answer) {
        AppModel::Ratings().Update(RatingPeriod::AllTime, *FromNames<RatingOutput>(answer), true);
        // The top itself must exist even after an answer without items, as it is dereferenced
        // here. Only its list may be missing.
        return AppModel::Ratings().GetRatingTop(RatingPeriod::AllTime, RatingType(20000102))->Items;
    };
    EXPECT_EQ(
        take(R"({"Tops":{"20000102":{"Items":[{"EntityId":7,"Points":900},{"EntityId":8,"Points":50}]}}})").Count(), 2);
    // Here an update replaces the list instead of adding to it: entry 7 is gone, and an answer
    // without items leaves no list at all.
    EXPECT_EQ(take(R"({"Tops":{"20000102":{"Items":[{"EntityId":8,"Points":3}]}}})").Count(), 1);
    EXPECT_FALSE(take(R"({"Tops":{"20000102":{}}})"));
}

class RatingServerTest : public GameServerFixture {
protected:
    RatingServerTest() { SignIn({SignInParameter<FutureCitySettings>("fcs", R"({"Enabled":0})")}); }
    template <class TCmd>
    static bool Succeeds(const Ref<TCmd>& cmd) {
        return !Run(cmd->DisableErrorPopup())->Response()->FaultDto;
    }
};

TEST_F(RatingServerTest, ArePagedThrough) {
    const auto page = [](int64_t from) {
        Run(New<GetRatingTopCmd>(RatingType::UserAttacker, RatingPeriod::AllTime, from, 0, 1, 2));
        return AppModel::Ratings().GetRatingTop(RatingPeriod::AllTime, RatingType::UserAttacker)->Items;
    };
    const auto first = page(0);
    ASSERT_EQ(first.Count(), 2);
    // The next page starts from the last entry known, and its items are added to the same list, so
    // the result holds both pages.
    const auto both = page(first.Last()->EntityId);
    ASSERT_GT(both.Count(), 2);
    // Positions from the server count from 0 here, so the third entry has position 2. Its points
    // show that the order holds across the border between the pages.
    EXPECT_EQ(both[2]->Position, 2);
    EXPECT_LE(both[2]->Points, both[1]->Points);
    EXPECT_TRUE(AppModel::UserNotes().Contains(first.First()->EntityId));
}

TEST_F(RatingServerTest, AreAskedForOnce) {
    // This loads the player's own ratings and the prizes, on which all the checks below rely.
    Run(New<PostSignInCmd>());
    const auto& ratings = AppModel::Ratings();
    const auto own = ratings.GetUserRating(AppModel::UserId(), RatingPeriod::AllTime);
    ASSERT_TRUE(own);
    EXPECT_GT(own->AttackerRating.Place, 0);
    EXPECT_EQ(own->FutureRaidsRating.Place, 0) << "The player has no city of the future";
    EXPECT_EQ(ratings.GetPrize(RatingType::UserAttacker, 1)->Resources->GoldMoney, 10);
    EXPECT_FALSE(ratings.GetPrize(RatingType::UserAttacker, 2));
    EXPECT_FALSE(ratings.GetPrize(RatingType::UserAttacker, -1));

    // From here on each rating request is refused, so a command can succeed only with what the
    // client already knows. That holds for the player's own ratings, but not for player 1002.
    server.Post("faults", R"([{"Method": "Rating.*", "Code": 5, "Count": 0}])");
    EXPECT_TRUE(Succeeds(New<GetUserRatingsCmd>(AppModel::UserId())));
    EXPECT_FALSE(Succeeds(New<GetUserRatingsCmd>(1002)));
    EXPECT_FALSE(Succeeds(New<GetUserRatingsCmd>(AppModel::UserId(), AppModel::ServerTime().UtcNow())))
        << "The player has fought since the last request";
    // Eleven minutes make the player's own ratings too old to be reused, so the command has to ask
    // and meets the fault.
    AppModel::ServerTime().SetUtcNow(AppModel::ServerTime().UtcNow().AddMinutes(11));
    EXPECT_FALSE(Succeeds(New<GetUserRatingsCmd>(AppModel::UserId())));

    server.Post("faults", "[]");
    // The earlier refusal must not have marked player 1002 as known, or this command would end
    // without loading the ratings checked next.
    EXPECT_TRUE(Succeeds(New<GetUserRatingsCmd>(1002)));
    EXPECT_TRUE(ratings.GetUserRating(1002, RatingPeriod::AllTime));
}

}
}
