#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/map/Location.h"
#include "model/map/LocationWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class AllianceCityBuyingTest : public PlayerFixture {
protected:
    /// The next level of the city takes `level`. The alliance has 100 of each resource and two towers, at 3 and 5.
    static void Start(const std::string& level, const std::string& city, const std::string& user = "") {
        AppModel::Reset();
        Configure(R"("sot":[],"acd":{"c":[)" + level +
                  R"(],"t":[{"i":1,"c":[{"t":50},{"t":500}]},{"i":2,"c":[{"t":50,"r":[{"i":1,"l":1}]}]}]})");
        SetFeatures({"alliance_city_enabled"});
        SignIn((R"({"t":1000,"aa":{"i":7,"r":10)" + user + "}}").c_str());
        auto edit = AppModel::EditUser();
        auto& alliance = edit.Alliance();
        alliance.Initialize(JsonMain::FromJsonStr<Alliance>(
            String(R"({"i":7,"p":4,"d":{"t":{"t":[11,12]},"i":{"i":9,"s":{"c":100,"p":100})" + city + "}}}")));
        const auto location = JsonMain::FromJsonStr<Location>(R"({"i":9,"g":{"cd":{"l":0,"e":0,"td":{"t":[]}}}})");
        alliance.City().UpdateCity(location);
        edit.Locations().CachedLocations =
            JsonMain::FromJsonStr<List<Ref<Location>>>(R"([{"i":11,"g":{"td":{"l":3}}},{"i":12,"g":{"td":{"l":5}}}])");
        edit.Buying().UpdateCityBuyables();
    }
    static const AllianceObjBuyable& City() { return *AppModel::ReadUserOrUseCurrent().Alliance().City().Buyable; }
    static std::string Downgrades() {
        std::string text;
        if (const auto missing = City().MissingDowngrades)
            for (const auto& each : missing) text += std::to_string(each.Key) + ":" + std::to_string(each.Value) + " ";
        return text;
    }
};

TEST_F(AllianceCityBuyingTest, TheCityLacksWhatTheFirstRuleSays) {
    const struct {
        const char* Level;
        const char* City;
        const char* User;
        BuyableStatus Status;
    } cases[] = {
        {R"({"c":100,"e":2})", "", "", BuyableStatus::CanBeBought},
        {R"({"c":101})", "", "", BuyableStatus::NotEnoughResources},
        {R"({"c":100,"e":2,"l":4})", "", "", BuyableStatus::RequiredObjectsMissing},
        {R"({"r":5})", "", "", BuyableStatus::CanBeBought},
        {R"({"r":4})", "", "", BuyableStatus::AllianceRankIsTooLow},
        {"", "", "", BuyableStatus::MaximumLevelReached},
        // To somebody on trial it looks free, and his purchase is refused.
        {R"({"c":101})", "", R"(,"tf":2000)", BuyableStatus::CanBeBought},
    };
    for (const auto& each : cases) {
        Start(each.Level, each.City, each.User);
        EXPECT_EQ(City().Status, each.Status) << each.Level << each.User;
    }
}

TEST_F(AllianceCityBuyingTest, ADowngradeCountsForTheHighestLevelStillOpen) {
    const char* const required = R"({"d":{"3":2,"5":1}})";
    Start(required, "");
    EXPECT_EQ(Downgrades(), "3:2 5:1 ");
    Start(required, R"(,"d":{"6":1,"7":1})");
    EXPECT_EQ(Downgrades(), "3:1 ");
    Start(required, R"(,"d":{"4":3})");
    EXPECT_EQ(Downgrades(), "5:1 ");
    Start(required, R"(,"d":{"2":9})");
    EXPECT_EQ(Downgrades(), "3:2 5:1 ");
}

TEST_F(AllianceCityBuyingTest, TechnologiesBuildOnEachOther) {
    Start("{}", "");
    auto user = AppModel::EditUser();
    const auto types = StaticData::Current()->AllianceCityData->TechnologyTypes;
    const auto first = user.Buying().GetBuyingCityTechnology(types[0]);
    const auto second = user.Buying().GetBuyingCityTechnology(types[1]);
    EXPECT_EQ(first->Buyable().Status, BuyableStatus::CanBeBought);
    EXPECT_EQ(second->Buyable().Status, BuyableStatus::RequiredObjectsMissing);

    const auto learned = JsonMain::FromJsonStr<AllianceCityTechnology>(R"({"i":1,"c":{"l":1}})");
    user.Alliance().City().Technology().Technologies().Add(learned);
    user.Buying().UpdateCityBuyables();
    EXPECT_EQ(first->Buyable().Status, BuyableStatus::ObjectsLimitReached);
    EXPECT_EQ(second->Buyable().Status, BuyableStatus::CanBeBought);
    EXPECT_EQ(learned->Buyable().Status, BuyableStatus::NotEnoughResources);
    EXPECT_EQ(learned->Buyable().MissingResources->TechPoints, 400);
}

}
}
