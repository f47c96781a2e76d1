/*
 * Checks the client side of spending on alliance towers, their fortifications, paid troop places,
 * upgrade boosts and base moves, with no server taking part. The fixture sets up the
 * configuration, the time, the signed-in player and one cached tower, and each test then builds
 * commands around that state. Try returns either the refusal text or the state after the local
 * change, and leaves the player as before, so successive tries don't add up. Give and the direct
 * Accept calls play the server's answer instead, and their effects stay for the following lines.
 */
#include "base/text/Format.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/MapStateId.h"
#include "model/map/MapWrapper.h"
#include "model/map/TeleportCommands.h"
#include "model/map/TowerCommands.h"
#include "model/map/TowerUpgradeCommands.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBmiData.h"
#include "model/player/ResourceWrapper.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

constexpr auto Booster = static_cast<BlackMarketItemId>(300);
constexpr auto Artillery = TowerFortificationTypeId::Artillery;

/// The player is a member of alliance 50, which holds the tower 7. The next level of the tower costs 10 of each
/// resource and takes 100 seconds, like the next level of its artillery. The time is 10,000 seconds after the epoch.
class TowerCommandsTest : public PlayerFixture {
protected:
    TowerCommandsTest() {
        // UpgradePrice and UpgradeSeconds are lists by level, so a tower of level 1 pays their
        // first entry: 10 of each and 100 seconds. The key "1" under FortificationLevelInfos is
        // the artillery. Of the two places only 2 has a price, and of the two items only 300 has
        // boost data.
        Configure(R"("SceneObjectTypes":[],"AllianceData":{"MaximumTowerUpdatesBelow50Level":2},
            "TowerData":{
                "UpgradePrice":[{"Titanite":10,"Uranium":10,"Money":10},{"Titanite":20,"Uranium":20,"Money":20}],
                "UpgradeSeconds":[100,200],"TowerUnitSlotsByLevel":[[{"Id":1},{"Id":2,"Price":{"GoldMoney":50}}]],
                "FortificationLevelInfos":{"1":[
                    {"Price":{"Titanite":10,"Uranium":10,"Money":10},"ConstructionSeconds":100},
                    {"Price":{"Money":1},"ConstructionSeconds":100}]}},
            "BlackMarketData":{"Items":[
                {"Id":300,"BoostTowerUpgradeData":{"IsFactor":1,"BoostValue":0.5}},{"Id":301}]})");
        SetFeatures({"towers_delay_upgrade_enabled", "towers_fortification_enabled", "defender_limit_enabled",
                     SignInParameter<SectorTeleportationSettings>(
                         "st", R"({"RegularTeleportationDelayDays":3,"RandomTeleportationDelayDays":1})")});
        // This is the same instant as NormalizationTime in StateOf, 10,000,000 ms, so finish times
        // can be written as an offset from second 10,000.
        AppModel::ServerTime().SetUtcNow(Second(10'000));
        SignIn(StateOf(R"({"AllianceId":50,"RankId":100,"TowerUpdatesToday":1})").c_str());
        // The tower goes straight into the cache of locations, under the id 7 that the commands
        // and Tower() use to find it.
        AppModel::EditUser().Locations().CachedLocations = FromNames<List<Ref<Location>>>(
            R"([{"Id":7,
                 "GameData":{
                     "OccupantAllianceId":50,
                     "TowerData":{"Level":1,"UnitSlots":[{"SlotId":1,"Bought":1},{"SlotId":2,"Bought":0}]}}}])");
    }
    // `membership` must be a complete JSON object, because it becomes the value of AllianceData as
    // it stands. An empty object gives a player without an alliance.
    static std::string StateOf(const std::string& membership) {
        return R"({"NormalizationTime":10000000,
            "Account":{"Resources":{"Titanite":100,"Uranium":100,"Money":100,"GoldMoney":100}},
            "BlackMarketData":{"BoxesItems":{"300":{"Count":1},"1700":{"Count":1}}},"AllianceData":)" +
               membership + "}";
    }
    static DateTime Second(int64_t second) { return DateTime::FromUnixMilliseconds(second * 1000); }
    static Ref<Resources> Each(double amount) { return Resources::FromTUM(amount, amount, amount); }
    static Ref<LocationTowerData> Tower() { return AppModel::ReadUser().Locations()[7]->GameData->TowerData; }

    // Puts everything that a contribution can cost the player into one string: money, gold and the
    // number of tower updates counted today.
    static String State() {
        const auto user = AppModel::ReadUser();
        const auto& resources = *user.Resources().Raw();
        return Format("{0} money, {1} gold, {2} today", resources.Money, resources.GoldMoney,
                      user.Alliance().TowerUpdatesToday());
    }
    /// Offers resources for the tower. The server takes only `taken`. Returns the state after that.
    template <class TCmd, class... Args>
    static String Give(const Resources& offer, const Ref<Resources>& taken, Args... args) {
        const auto cmd = New<ActionSteps<TCmd>>(int64_t{7}, offer, args...);
        // A refused command returns here, before anything has been edited.
        if (const auto refusal = cmd->Refusal(); refusal != "") return refusal;
        auto user = AppModel::EditUser();
        // PreEdit runs ahead of the answer and Accept then settles on `taken`. With 15 offered and
        // 10 taken, the player ends at 90 of 100, not at 85.
        cmd->PreEdit(user, cmd->Request()->Value);
        cmd->Accept(user, cmd->Request()->Value, taken);
        return State();
    }

    // Must be declared before `usingClock`, which is initialized from it. Both members exist
    // before the constructor body runs, so the setup there already works with the stepped clock.
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
};

TEST_F(TowerCommandsTest, OnlyEqualPartsOrGoldAloneCanBeGiven) {
    // Every call starts again from 100 of each resource, because Try takes its change back.
    const auto tryGive = [](const Ref<Resources>& offer, bool start = false) {
        return New<ActionSteps<ContributeResourcesCmd>>(7, *offer, start)->Try(&State, false);
    };
    // Equal parts count as one of today's updates, from 1 to 2, while gold in the next line leaves
    // the count at 1.
    EXPECT_EQ(tryGive(Each(10)), "90 money, 100 gold, 2 today");
    EXPECT_EQ(tryGive(Resources::FromGoldMoney(30)), "100 money, 70 gold, 1 today");
    EXPECT_EQ(tryGive(Resources::FromTUM(10, 10, 9)), "Wrong resources");
    EXPECT_EQ(tryGive(Resources::FromGoldMoney(30)->Add(*Each(1))), "Wrong resources");
    // A negative offer fails as wrong resources, even though its three parts are equal. Only
    // well-formed offers such as 101 of each get as far as the check against the player's stock.
    EXPECT_EQ(tryGive(Each(-1)), "Wrong resources");
    EXPECT_EQ(tryGive(Each(101)), "Not enough resources");
    // With 2 of 2 updates used, a contribution is refused. An offer of nothing that only starts
    // the upgrade still passes, and raises the count to 3.
    Refresh(StateOf(R"({"AllianceId":50,"RankId":100,"TowerUpdatesToday":2})").c_str());
    EXPECT_EQ(tryGive(Each(10)), "Tower upgrade limit exceeded");
    EXPECT_EQ(tryGive(Each(0), true), "100 money, 100 gold, 3 today");
    // The alliance id is still 50 here, so it is the rank 1000 that makes the player count as an
    // outsider.
    Refresh(StateOf(R"({"AllianceId":50,"RankId":1000})").c_str());
    EXPECT_EQ(tryGive(Each(10)), "User is not in alliance");
    // The trial ends at second 20,000, which is 10,000 seconds ahead of the current time.
    Refresh(StateOf(R"({"AllianceId":50,"RankId":100,"TrialFinishExpectedDate":20000000})").c_str());
    EXPECT_EQ(tryGive(Each(10)), "User is not enough time in alliance");
    Refresh(StateOf(R"({})").c_str());
    EXPECT_EQ(tryGive(Each(10)), "User is not in alliance");
}

TEST_F(TowerCommandsTest, ATowerRisesWithWhatTheServerTook) {
    EXPECT_EQ(Give<ContributeResourcesCmd>(*Each(15), Each(10), true), "90 money, 100 gold, 2 today");
    // The 10 taken of each resource cover the whole price, so the upgrade starts at second 10,000
    // and lasts 100 seconds.
    EXPECT_EQ(Tower()->UpgradeFinishTime, Second(10'100));
    // The history records what the server took, not the 15 that were offered.
    EXPECT_EQ(Tower()->ResourceTransferHistory[0]->Resources->Money, 10);
    // The price has risen, so the server took nothing.
    EXPECT_EQ(Give<ContributeResourcesCmd>(*Resources::FromGoldMoney(30), New<Resources>(), false),
              "90 money, 100 gold, 2 today");
    EXPECT_EQ(Tower()->Level, 1);
    // Gold completes the running upgrade at once: the level rises and the finish time is cleared.
    // Of the 30 offered only 20 are paid, and the count of today's updates stays.
    EXPECT_EQ(Give<ContributeResourcesCmd>(*Resources::FromGoldMoney(30), Resources::FromGoldMoney(20), false),
              "90 money, 80 gold, 2 today");
    EXPECT_EQ(Tower()->Level, 2);
    EXPECT_FALSE(Tower()->UpgradeFinishTime);
}

TEST_F(TowerCommandsTest, FortificationsRiseOneByOne) {
    EXPECT_EQ(Give<ContributeFortificationResourcesCmd>(*Each(15), Each(10), Artillery, true),
              "90 money, 100 gold, 2 today");
    // This refers to the tower's own fortification object, so the later change by the boost is
    // visible through it.
    const auto artillery = Tower()->GetFortification(Artillery);
    EXPECT_EQ(artillery->FinishUpgradeTime, Second(10'100));

    const auto boost = New<ActionSteps<BoostTowerUpgradeCmd>>(7, Artillery, Booster);
    // The single item 300 is used up as soon as the boost is applied locally.
    EXPECT_EQ(boost->Try([] { return Format("{0}", AppModel::ReadUser().BlackMarket().GetItemsCount(300)); }), "0");
    {
        auto user = AppModel::EditUser();
        boost->Accept(user, boost->Request()->Value);
        // The factor 0.5 halves the 100 seconds that are left, which moves the end from 10,100 to
        // 10,050.
        EXPECT_EQ(artillery->FinishUpgradeTime, Second(10'050));
    }
    // Without a fortification the command is for the tower itself. Item 301 has no boost data and
    // the player owns none, so any refusal text will do.
    EXPECT_NE(New<ActionSteps<BoostTowerUpgradeCmd>>(7, static_cast<BlackMarketItemId>(301))->Refusal(), "");
}

TEST_F(TowerCommandsTest, PlacesForTroopsAreBoughtOnce) {
    // The reported state is that of place 2, whichever place is asked for, so for place 1 only the
    // refusal is meaningful.
    const auto buy = [](int32_t slotId) {
        return New<ActionSteps<BuyTowerUnitSlotCmd>>(*AppModel::ReadUser().Locations()[7], slotId)->Try([] {
            return Format("{0} gold, {1}", AppModel::ReadUser().Resources().Raw()->GoldMoney,
                          Tower()->GetUnitSlot(2)->Bought);
        });
    };
    EXPECT_EQ(buy(2), "50 gold, True");
    // Place 1 has no price in the configuration, so it can't be bought and counts as not found.
    EXPECT_EQ(buy(1), "Requested slot not found");
    // Try has taken the purchase back, so the place has to be marked as bought by hand.
    Tower()->GetUnitSlot(2)->Bought = true;
    EXPECT_EQ(buy(2), "Slot is already bought");
    // Place 2 is still bought at this point, so the expected text shows that the occupant is
    // checked before the place.
    AppModel::ReadUser().Locations()[7]->GameData->OccupantAllianceId = 51;
    EXPECT_EQ(buy(2), "Tower is not occupied.");
}

TEST_F(TowerCommandsTest, ABaseMovesWhenItsRestIsOver) {
    const auto state = [] {
        const auto user = AppModel::ReadUser();
        return Format("{0} to {1}, {2} items", user.Map().StateId(), MapPosStruct(user.Map().ChangingToMapPos()).X,
                      user.BlackMarket().GetItemsCount(1700));
    };
    const auto move = [&] { return New<ActionSteps<TeleportCmd>>(9, New<MapPos>(4, 5))->Try(state); };
    // Until the server answers, the base is only on its way and the item 1700 is still there.
    EXPECT_EQ(move(), "ActiveMoving to 4, 1 items");
    // Item 1700, which serves the other moves, doesn't serve this form of the command.
    EXPECT_EQ(New<ActionSteps<TeleportCmd>>(true)->Refusal(), "Teleport item was not found");
    // Three days are 259,200,000 ms, so the delay after 740,800,000 ends at exactly 1,000,000,000.
    // That instant still belongs to the delay, and one millisecond later the move is allowed. The
    // random move made at the same instant doesn't hold back a regular one.
    Refresh(
        R"({"NormalizationTime":1000000000,"BlackMarketData":{"BoxesItems":{"1700":{"Count":1}}},
            "MapData":{"LastTeleportationTime":740800000,"LastRandomTeleportationTime":1000000000}})");
    EXPECT_EQ(move(), "Teleportation delay period is not over");
    Refresh(
        R"({"NormalizationTime":1000000001,"BlackMarketData":{"BoxesItems":{"1700":{"Count":1}}},
            "MapData":{"LastTeleportationTime":740800000,"LastRandomTeleportationTime":1000000000}})");
    EXPECT_EQ(move(), "ActiveMoving to 4, 1 items");

    const auto cmd = New<ActionSteps<TeleportCmd>>(9, New<MapPos>(4, 5));
    const auto answer = New<TeleportOutput>();
    answer->Item = New<UserBmiData>(1700, std::nullopt);
    // The answer names another place than the requested 4, 5. The player must end up at the
    // server's place, and only now is the item used.
    answer->NewMapPos = New<MapPos>(6, 5);
    auto user = AppModel::EditUser();
    cmd->Accept(user, cmd->Request()->Value, answer);
    EXPECT_EQ(state(), "Active to 6, 0 items");
}

TEST_F(TowerCommandsTest, AMoveUsesUpAnItemThatExpiresMeanwhile) {
    // The only item expired at 1,000 ms and the time is already 2,000.
    Refresh(R"({"NormalizationTime":2000,"BlackMarketData":{"BoxesItems":{"1700":{"Count":1,"ExpiryDates":[1000]}}}})");
    const auto cmd = New<ActionSteps<TeleportV2Cmd>>(New<MapPos>(4, 5), /*isRandom=*/false);
    const auto answer = New<TeleportV2Output>();
    // The expiry date tells which item of the box was used, so it has to match the one in the
    // state.
    answer->Item = New<UserBmiData>(1700, DateTime::FromUnixMilliseconds(1000));
    auto user = AppModel::EditUser();
    cmd->Accept(user, cmd->Request()->Value, answer);
    // The box disappears together with its last item instead of staying with a count of 0.
    EXPECT_FALSE(user.BlackMarket().GetBmiBox(1700));
}

}
}
