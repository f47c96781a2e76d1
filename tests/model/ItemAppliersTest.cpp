#include "base/text/Format.h"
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
#include "model/sector/TroopsLevelWrapper.h"
#include "model/sector/UserCitySkinData.h"
#include "net/ClientLogicException.h"
#include "net/ServerTimeManager.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// It is the second 1000. A worker is there until 2000, and there can be one more. Titanite has a boost until 4600.
/// There is room for 10 screws, and the player has 4.
class ItemAppliersTest : public PlayerFixture {
protected:
    ItemAppliersTest() {
        AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(1'000'000));
        SetFeatures({"separated_construction_workers", "temp_worker_prolongation", "vip",
                     R"(external_slots_settings:{"e":1,"u":[1],"a":3,"s":{"e":1,"m":[10]}})"});
        Configure(R"("sot":[{"i":110,"b":{}},{"i":850,"b":{"g":1},"si":{"lc":[{"b":60},{"b":40}]}}],
            "blhs":48,"sc":{"a":2,"r":1,"d":1},"sgmd":{"e":40},"vd":{"l":[{"l":1,"p":10,"o":20},{"l":2,"p":500}]},
            "bk":{"i":[],"fp":{"2600":{"r":{"g":5},"s":2}}})");
        SignIn(
            R"({"t":1000000,"a":{"l":7,"r":{"g":50},"v":1},"td":{"r":{}},"sd":{"s":{"o":[{"i":1,"t":110,"c":{"l":1},"b":{}}]}},"wd":{},"cd":{},"ra":{},"vn":{},
            "umd":{"e":15},"id":{"c":70},"ebd":{"b":{"s":4}},"vd":{"l":1,"p":10},
            "ad":{"aw":[2000000],"m":[{"t":3,"p":25,"d":4600000}]}})");
    }

    /// Everything that items change.
    static List<String> State(const UserReadGuard& user) {
        const auto now = user.Normalization().Time();
        const auto& construction = *user.ConstructionData();
        const auto times = [&](const List<DateTime>& dates) {
            return !dates ? String() : String::Join(",", dates.Select([&](DateTime date) {
                return Format("{0}", (date - now).TotalSeconds());
            }));
        };
        const auto boosts = [&](const auto& list) {
            return !list ? String() : String::Join(",", list.Select([&](const auto& boost) {
                return Format("{0}%{1}", boost->BoostPercentage, (boost->Until - now).TotalSeconds());
            }));
        };
        const auto& account = *user.Resources().Raw();
        const auto vip = user.Vip().ActiveState();
        const auto skins = user.Sector().GetTemporarySkinBoxes();
        return {Format("gold {0}", account.GoldMoney),
                Format("blocks {0}", user.Invitation().ConstructionBlocks()),
                "workers " + times(construction.AdditionalWorkersExpireDateTimes),
                "researchers " + times(construction.AdditionalResearchersExpireDateTimes),
                "destroyers " + times(construction.AdditionalInvenoryDestroyerExpireDateTimes),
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

    /// What using so many copies of an item changes, or what forbids it. Checks that it can be taken back.
    static String Use(const char* json, int32_t count = 1) {
        const auto item = JsonMain::FromJsonStr<BlackMarketItem>(String(json));
        auto user = AppModel::EditUser();
        try {
            user.BlackMarket().ValidateItem(*item, count);
        } catch (const ClientLogicException& e) {
            return e.Message();
        }
        const auto before = State(user);
        const auto undo = user.BlackMarket().ActivateItem(*item, count);
        if (!undo) return "the server knows";
        const auto after = State(user);
        undo(user);
        const auto back = State(user);
        auto changes = List<String>::New();
        for (int32_t i = 0; i < before.Count(); ++i) {
            EXPECT_EQ(back[i], before[i]) << json;
            if (after[i] != before[i]) changes.Add(after[i]);
        }
        return String::Join("; ", changes);
    }
};

TEST_F(ItemAppliersTest, EachItemDoesWhatItsPartSays) {
    const struct {
        const char* Item;
        int32_t Count;
        const char* Changes;
    } cases[] = {
        {R"({"q":{"a":10}})", 3, "blocks 100"},
        {R"({"q":{"a":11}})", 3, ""},  // more than there can be
        {R"({"w":{"a":864000000000}})", 2, "workers 1000,172800"},
        {R"({"ar":{"d":600000000}})", 1, "researchers 60"},
        {R"({"ad":{"d":600000000}})", 2, "destroyers 60"},
        {R"({"r":{"r":{"g":5}},"v":{"p":20}})", 4, "gold 70"},  // only the first part works
        {R"({"n":{"r":{"t":25.9,"m":10},"d":60}})", 3, "mining 25%3660,10%60"},
        {R"({"n":{"r":{"t":25},"d":172800}})", 1, "Resource boost limit reached"},
        {R"({"z":{"r":{"m":24.9},"d":60}})", 1, "upkeep 24%60"},
        {R"({"z":{"r":{"u":5},"d":60}})", 1, "Unknown item type"},
        {R"({"i":2600,"f":{}})", 3, "gold 65"},
        {R"({"i":2601,"f":{}})", 1, "No such fixed bonus pack"},
        {R"({"a":{"d":90}})", 3, "vip 10 90; caravans 20%"},
        {R"({"v":{"p":20}})", 5, "vip 110 0"},
        {R"({"bb":{"p":{"r":{"g":7}}}})", 2, "gold 57"},
        {R"({"rl":[{"k":2}]})", 3, "raids 1"},
        {R"({"rl":[]})", 1, "Cannot activate boost with no context"},
        {R"({"ep":{"s":5}})", 2, "screws 10"},
        {R"({"es":{"c":2}})", 1, "slots 2"},
        {R"({"es":{"c":2}})", 2, "Additional external slots count limit reached"},
        {R"({"lu":{"p":5}})", 3, "points 6"},
        {R"({"dp":{"d":2.5}})", 2, "dust 5"},
        {R"({"ts":{"a":4,"i":3}})", 2, "skins 2"},
        {R"({"ge":{}})", 1, "energy 40"},
        {R"({"i":24100,"sb":{}})", 1, "User has no items of type 24100."},
        {R"({"c":{}})", 1, "the server knows"},
    };
    for (const auto& each : cases) EXPECT_EQ(Use(each.Item, each.Count), each.Changes) << each.Item;
}

TEST_F(ItemAppliersTest, OnceThereAreAllWorkersTheLastOneStaysLonger) {
    AppModel::EditUser().ConstructionData()->AdditionalWorkersExpireDateTimes.Add(
        DateTime::FromUnixMilliseconds(3'000'000));
    EXPECT_EQ(Use(R"({"w":{"a":600000000}})", 2), "workers 1000,2120");
    SetFeatures({"separated_construction_workers"});
    EXPECT_EQ(Use(R"({"w":{"a":600000000}})"), "Construction workers count limit reached");
}

}
}
