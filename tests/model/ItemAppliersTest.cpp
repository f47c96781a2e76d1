/*
 * Runs market items against one prepared player and compares the effect of each with a short text.
 * The fixture builds the player; Use validates an item, activates it, undoes it and reports the
 * difference between two snapshots taken by State. The table test therefore only pairs the JSON of
 * an item with an expected text, and the last test covers a player who has no place for another
 * worker. An item that was undone leaves the player as before, so the cases can share one sign-in.
 */
#include "base/text/Format.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/map/RaidWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/UserCitySkinData.h"
#include "model/settings/SectorSettings.h"
#include "net/ClientLogicException.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The time is 1000 seconds after the epoch. The player has a temporary worker until 2000, and can have one more. A
/// boost for titanite lasts until 4600. The player has 4 screws and can have 10.
class ItemAppliersTest : public PlayerFixture {
protected:
    // The clock and NormalizationTime are the same instant, so the remaining times are easy to
    // follow: the worker until 2000000 ms has 1000 seconds left, and the boost until 4600000 ms
    // has 3600. Change the two together.
    ItemAppliersTest() {
        AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(1'000'000));
        // The table runs into both limits: 3 additional slots admit one item of 2 but not two of
        // them, and a maximum of 10 cuts 4 + 2 * 5 = 14 screws down to 10.
        SetFeatures(
            {"separated_construction_workers", "temp_worker_prolongation", "vip",
             SignInParameter<ExternalSlotsSettings>(
                 "external_slots_settings",
                 R"({"Enabled":1,"SlotUnlockLevels":[1],"AdditionalSlotsCountLimit":3,
                     "BuildingsSettings":{"Enabled":1,"MaxScrewsByCommandCenterLevel":[10]}})")});
        // The two block prices add up to 100, and the player starts with 70 blocks, so 30 more are
        // accepted and 33 are not. The 48 hours are 172800 seconds: a boost of that length is
        // refused because titanite still has 3600 seconds left.
        Configure(
            R"("SceneObjectTypes":[
                   {"Id":110},
                   {"Id":850,
                    "SaleableInfo":{"LevelInfos":[{"ConstructionBlockPrice":60},{"ConstructionBlockPrice":40}]}}],
               "BoostLimitHours":48,
               "ConstructionData":{
                   "MaxAdditionalWorkersCount":2,"MaxAdditionalResearchersCount":1,
                   "MaxAdditionalInventoryDestroyersCount":1},
               "MonsterData":{"MaxEnergyPoints":40},
               "VipData":{"VipLevels":[
                   {"Level":1,"PointsToGet":10,"CaravanCapacityBonus":20},{"Level":2,"PointsToGet":500}]},
               "BlackMarketData":{
                   "Items":[],"StaticBonusPacks":{"2600":{"Resources":{"GoldMoney":5},"SkillPoints":2}}})");
        SignIn(
            R"({"NormalizationTime":1000000,"Account":{"Level":7,"Resources":{"GoldMoney":50},"LevelUpPoints":1},
                "TroopsData":{"Troops":{}},
                "Sector":{"SectorScene":{"SceneObjects":[{"Id":1,"TypeId":110,"ConstructionInfo":{"Level":1}}]}},
                "WorldData":{},"CommonData":{},"RaidData":{},"InventoryData":{},"MonstersData":{"EnergyPoints":15},
                "InvitationData":{"ConstructionBlockCount":70},"ExternalSlotsData":{"BuildingsData":{"Screws":4}},
                "VipData":{"VipLevel":1,"VipPoints":10},
                "ConstructionData":{
                    "AdditionalWorkersExpireDateTimes":[2000000],
                    "ResourceMiningBoosts":[{"TypeId":3,"BoostPercentage":25,"Until":4600000}]}})");
    }

    /// Returns all values that items can change.
    static List<String> State(const UserReadGuard& user) {
        // Dates are written as seconds from this time, so the expected texts contain remaining
        // times instead of dates.
        const auto now = user.Normalization().Time();
        const auto& construction = *user.ConstructionData();
        // A list that is null becomes an empty text, so only the label remains. The player starts
        // without lists of researchers and destroyers.
        const auto times = [&](const List<DateTime>& dates) {
            return !dates ? String() : String::Join(",", dates.Select([&](DateTime date) {
                return Format("{0}", (date - now).TotalSeconds());
            }));
        };
        // An entry reads as percentage and seconds left, so the boost from the sign-in is
        // "25%3600". The parameter is generic because the same code formats both the mining and
        // the upkeep boosts.
        const auto boosts = [&](const auto& list) {
            return !list ? String() : String::Join(",", list.Select([&](const auto& boost) {
                return Format("{0}%{1}", boost->BoostPercentage, (boost->Until - now).TotalSeconds());
            }));
        };
        const auto& account = *user.Resources().Raw();
        // This is null while no VIP time is running, and the seconds are then written as 0, as in
        // "vip 110 0".
        const auto vip = user.Vip().ActiveState();
        const auto skins = user.Sector().GetTemporarySkinBoxes();
        // Use compares the snapshots index by index, so each call must return the same number of
        // entries in the same order. A value without an entry here can change without the table
        // noticing.
        return {Format("gold {0}", account.GoldMoney),
                Format("blocks {0}", user.Invitation().ConstructionBlocks()),
                "workers " + times(construction.AdditionalWorkersExpireDateTimes),
                "researchers " + times(construction.AdditionalResearchersExpireDateTimes),
                "destroyers " + times(construction.AdditionalInventoryDestroyerExpireDateTimes),
                "mining " + boosts(construction.ResourceMiningBoosts),
                "upkeep " + boosts(construction.ResourceConsumptionBonusBoosts),
                Format("vip {0} {1}", user.Vip().VipPoints(), vip ? (vip->EndTime - now).TotalSeconds() : 0),
                Format("caravans {0}%", construction.CaravanCapacityPercent),
                Format("raids {0}", user.Raids().TodayBonusRefreshesCount()),
                Format("screws {0}", user.ExternalBuildings().GetScrews()),
                Format("slots {0}", user.ExternalBuildings().GetItemAdditionalSlotsCount()),
                Format("points {0}", user.TroopsLevels().LevelUpPoints()),
                Format("dust {0}", user.Inventory().DustAmount()),
                Format("energy {0}", user.Generals().Monsters().EnergyPoints()),
                Format("skins {0}", skins.IsNullOrEmpty() ? 0 : skins.First()->Count)};
    }

    /// Uses this number of copies of an item. Returns the changes, or the reason why the item can't be used. Checks
    /// that undoing restores everything.
    static String Use(const char* json, int32_t count = 1) {
        const auto item = FromNames<BlackMarketItem>(json);
        auto user = AppModel::EditUser();
        try {
            // Validation throws for an item that can't be used. Its message is returned as the
            // result, and the item is never activated.
            user.BlackMarket().ValidateItem(*item, count);
        } catch (const ClientLogicException& e) {
            return e.Message();
        }
        const auto before = State(user);
        const auto undo = user.BlackMarket().ActivateItem(*item, count);
        // Without an undo action there is nothing to roll back, so whatever the activation changed
        // would stay for later cases. The one item of this sort, ChestData, stands last in the
        // table.
        if (!undo) return "the server knows";
        const auto after = State(user);
        undo(user);
        const auto back = State(user);
        auto changes = List<String>::New();
        // Only the new value of a changed entry is reported, in the order of State. An item
        // without effect gives an empty text.
        for (int32_t i = 0; i < before.Count(); ++i) {
            EXPECT_EQ(back[i], before[i]) << json;
            if (after[i] != before[i]) changes.Add(after[i]);
        }
        return String::Join("; ", changes);
    }
};

// The count multiplies some items and not others. 3 * 10 blocks take 70 to 100, 4 * 5 gold takes
// 50 to 70, 5 * 20 VIP points take 10 to 110, and two worker items of a day give one worker for
// 172800 seconds. Destroyers, boosts, VIP time, raids and level-up points are given once: three
// items of 5 points take 1 to 6.
TEST_F(ItemAppliersTest, EachItemDoesWhatItsPartSays) {
    // Durations are in ticks of 100 nanoseconds, so 600000000 is a minute, but DurationSeconds is
    // in seconds. Percentages lose their fraction: 25.9 becomes 25, which extends the running
    // titanite boost from 3600 to 3660 seconds.
    const struct {
        const char* Item;
        int32_t Count;
        // Holds either the changed entries or the message of the refusal, since Use returns both
        // as plain text.
        const char* Changes;
    } cases[] = {
        {R"({"ConstructionPointsData":{"ConstructionPoints":10}})", 3, "blocks 100"},
        {R"({"ConstructionPointsData":{"ConstructionPoints":11}})", 3, ""},  // This would exceed the limit.
        {R"({"ConstructionWorkersData":{"Duration":864000000000}})", 2, "workers 1000,172800"},
        {R"({"ResearcherData":{"Duration":600000000}})", 1, "researchers 60"},
        {R"({"InventoryItemDestroyerData":{"Duration":600000000}})", 2, "destroyers 60"},
        {R"({"ResourcesData":{"Resources":{"GoldMoney":5}},"VipPointsData":{"Points":20}})", 4,
         "gold 70"},  // Only the resources count.
        {R"({"ResourcesBoostData":{"Resources":{"Titanite":25.9,"Money":10},"DurationSeconds":60}})", 3,
         "mining 25%3660,10%60"},
        {R"({"ResourcesBoostData":{"Resources":{"Titanite":25},"DurationSeconds":172800}})", 1,
         "Resource boost limit reached"},
        {R"({"ResourceConsumptionData":{"Resources":{"Money":24.9},"DurationSeconds":60}})", 1, "upkeep 24%60"},
        {R"({"ResourceConsumptionData":{"Resources":{"Uranium":5},"DurationSeconds":60}})", 1, "Unknown item type"},
        {R"({"Id":2600,"StaticBonusPackData":{}})", 3, "gold 65"},
        {R"({"Id":2601,"StaticBonusPackData":{}})", 1, "No such fixed bonus pack"},
        {R"({"VipActivatorData":{"DurationSeconds":90}})", 3, "vip 10 90; caravans 20%"},
        {R"({"VipPointsData":{"Points":20}})", 5, "vip 110 0"},
        {R"({"BluelightBonusData":{"Prize":{"Resources":{"GoldMoney":7}}}})", 2, "gold 57"},
        {R"({"RaidLocationsBonusData":[{"KindId":2}]})", 3, "raids 1"},
        {R"({"RaidLocationsBonusData":[]})", 1, "Cannot activate boost with no context"},
        {R"({"ExternalBuildingPrizeData":{"Screws":5}})", 2, "screws 10"},
        {R"({"AdditionalExternalSlotsData":{"Count":2}})", 1, "slots 2"},
        {R"({"AdditionalExternalSlotsData":{"Count":2}})", 2, "Additional external slots count limit reached"},
        {R"({"LevelUpPointsData":{"LevelUpPoints":5}})", 3, "points 6"},
        {R"({"DustBonusData":{"Amount":2.5}})", 2, "dust 5"},
        {R"({"TemporarySkinData":{"SkinTemplateId":4,"SkinTypeId":3}})", 2, "skins 2"},
        {R"({"GeneralsEnergyRefillData":{}})", 1, "energy 40"},
        {R"({"Id":24100,"SubscriptionBonusData":{}})", 1, "User has no items of type 24100."},
        {R"({"ChestData":{}})", 1, "the server knows"},
    };
    for (const auto& each : cases) EXPECT_EQ(Use(each.Item, each.Count), each.Changes) << each.Item;
}

TEST_F(ItemAppliersTest, OnceThereAreAllWorkersTheLastOneStaysLonger) {
    // The second worker reaches the maximum of 2. The temporary guard ends with this statement,
    // before Use asks for its own.
    AppModel::EditUser().ConstructionData()->AdditionalWorkersExpireDateTimes.Add(
        DateTime::FromUnixMilliseconds(3'000'000));
    // The time of both items goes to the worker who stays longest: 2000 + 2 * 60 = 2120. The other
    // one keeps 1000.
    EXPECT_EQ(Use(R"({"ConstructionWorkersData":{"Duration":600000000}})", 2), "workers 1000,2120");
    // The new list leaves out temp_worker_prolongation, so a full list of workers is now an error.
    // Use has already undone the longer time.
    SetFeatures({"separated_construction_workers"});
    EXPECT_EQ(Use(R"({"ConstructionWorkersData":{"Duration":600000000}})"), "Construction workers count limit reached");
}

}
}
