/*
 * Checks when an alliance may upgrade its city or buy city technologies, and what it still lacks.
 * Each test puts the next level's requirements, the alliance's state and the player's state into
 * JSON, lets the model work out the buyables and then reads their status. The buyables are a
 * computed result: after a direct change to the model, they must be updated before they are read.
 */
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
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class AllianceCityBuyingTest : public PlayerFixture {
protected:
    /// `level` is the JSON of the city's next level. The alliance has 100 of each resource, and towers of the levels 3
    /// and 5.
    static void Start(const std::string& level, const std::string& city, const std::string& user = "") {
        // One test starts several games, so the state of the previous one must go first.
        AppModel::Reset();
        Configure(
            R"("SceneObjectTypes":[],"AllianceCityData":{"CityLevelInfos":[)" + level +
            R"(],
               "TechnologyTypes":[
                   {"Id":1,"LevelInfos":[{"AllianceTechPointsPrice":50},{"AllianceTechPointsPrice":500}]},
                   {"Id":2,
                    "LevelInfos":[
                        {"AllianceTechPointsPrice":50,"RequiredCityTechnologies":[{"TypeId":1,"Level":1}]}]}]})");
        SetFeatures({"alliance_city_enabled"});
        // `user` is spliced into the AllianceData object, so a fragment that isn't empty must
        // begin with a comma. The same holds for `city` below.
        SignIn((R"({"NormalizationTime":1000,"AllianceData":{"AllianceId":7,"RankId":10)" + user + "}}").c_str());
        auto edit = AppModel::EditUser();
        auto& alliance = edit.Alliance();
        alliance.Initialize(FromNames<Alliance>(String(
            R"({"Id":7,"RatingLevelPos":4,
                "GameData":{
                    "TowerData":{"OccupiedTowerIds":[11,12]},
                    "AllianceCityData":{"AllianceCityId":9,"Resources":{"Cash":100,"TechPoints":100})" +
            city + "}}}")));
        // The ID must be the AllianceCityId given above, as this location stands for the
        // alliance's own city.
        const auto location = FromNames<Location>(
            R"({"Id":9,
                "GameData":{"AllianceCityData":{"Level":0,"HighestLevel":0,"TechnologyData":{"Technologies":[]}}}})");
        alliance.City().UpdateCity(location);
        edit.Locations().CachedLocations = FromNames<List<Ref<Location>>>(
            R"([{"Id":11,"GameData":{"TowerData":{"Level":3}}},{"Id":12,"GameData":{"TowerData":{"Level":5}}}])");
        // This comes last because the requirements depend on the resources, the city and the tower
        // levels set before.
        edit.Buying().UpdateCityBuyables();
    }
    // Don't keep the reference across a call of Start, which resets the model.
    static const AllianceObjBuyable& City() { return *AppModel::ReadUser().Alliance().City().Buyable; }
    // Lists the missing downgrades as "level:count ", with a space after each entry. The text is
    // empty if there is no list.
    static std::string Downgrades() {
        std::string text;
        if (const auto missing = City().MissingDowngrades)
            for (const auto& each : missing) text += std::to_string(each.Key) + ":" + std::to_string(each.Value) + " ";
        return text;
    }
};

TEST_F(AllianceCityBuyingTest, TheCityLacksWhatTheFirstRuleSays) {
    // The cases lie on both sides of a limit. A price of 100 is just covered, 101 isn't. Two
    // towers are enough until level 4 is required, which only the tower of level 5 reaches. The
    // rating position 4 counts as rank 5, so a required rank of 5 is met and 4 isn't. An empty
    // level leaves no next level at all. The trial ends at 2000, after the player's time of 1000.
    const struct {
        const char* Level;
        const char* City;
        const char* User;
        BuyableStatus Status;
    } cases[] = {
        {R"({"UpgradePriceCash":100,"RequiredTowersCount":2})", "", "", BuyableStatus::CanBeBought},
        {R"({"UpgradePriceCash":101})", "", "", BuyableStatus::NotEnoughResources},
        {R"({"UpgradePriceCash":100,"RequiredTowersCount":2,"RequiredTowersMinLevel":4})", "", "",
         BuyableStatus::RequiredObjectsMissing},
        {R"({"RequiredAllianceRank":5})", "", "", BuyableStatus::CanBeBought},
        {R"({"RequiredAllianceRank":4})", "", "", BuyableStatus::AllianceRankIsTooLow},
        {"", "", "", BuyableStatus::MaximumLevelReached},
        // For members on trial, the status ignores the price. The command refuses their purchase.
        {R"({"UpgradePriceCash":101})", "", R"(,"TrialFinishExpectedDate":2000)", BuyableStatus::CanBeBought},
    };
    for (const auto& each : cases) {
        Start(each.Level, each.City, each.User);
        EXPECT_EQ(City().Status, each.Status) << each.Level << each.User;
    }
}

TEST_F(AllianceCityBuyingTest, ADowngradeCountsForTheHighestLevelStillOpen) {
    const char* const required = R"({"RequiredDowngrades":{"3":2,"5":1}})";
    Start(required, "");
    EXPECT_EQ(Downgrades(), "3:2 5:1 ");
    // The first downgrade fills the only place of level 5. The other one is then left for level 3,
    // where one of two remains missing.
    Start(required, R"(,"EnemyDowngrades":{"6":1,"7":1})");
    EXPECT_EQ(Downgrades(), "3:1 ");
    // Level 4 is too low for the place of level 5. Two of the three fill level 3, and the third is
    // surplus.
    Start(required, R"(,"EnemyDowngrades":{"4":3})");
    EXPECT_EQ(Downgrades(), "5:1 ");
    // Level 2 is below both requirements, so even nine of them count for nothing.
    Start(required, R"(,"EnemyDowngrades":{"2":9})");
    EXPECT_EQ(Downgrades(), "3:2 5:1 ");
}

TEST_F(AllianceCityBuyingTest, TechnologiesBuildOnEachOther) {
    Start("{}", "");
    auto user = AppModel::EditUser();
    const auto types = StaticData::Current()->AllianceCityData->TechnologyTypes;
    // The same two objects are read again after the update below, so the update must reach objects
    // that were handed out earlier.
    const auto first = user.Buying().GetBuyingCityTechnology(types[0]);
    const auto second = user.Buying().GetBuyingCityTechnology(types[1]);
    EXPECT_EQ(first->Buyable().Status, BuyableStatus::CanBeBought);
    EXPECT_EQ(second->Buyable().Status, BuyableStatus::RequiredObjectsMissing);

    const auto learned = FromNames<AllianceCityTechnology>(R"({"TypeId":1,"ConstructionObjInfo":{"Level":1}})");
    // The technology is added without a purchase, so the alliance still has all its 100 points.
    user.Alliance().City().Technology().Technologies().Add(learned);
    user.Buying().UpdateCityBuyables();
    // `first` offers the technology as a new one, which is no longer possible. Its next level is
    // bought through `learned`.
    EXPECT_EQ(first->Buyable().Status, BuyableStatus::ObjectsLimitReached);
    EXPECT_EQ(second->Buyable().Status, BuyableStatus::CanBeBought);
    EXPECT_EQ(learned->Buyable().Status, BuyableStatus::NotEnoughResources);
    // The second level costs 500 points, and the alliance has 100.
    EXPECT_EQ(learned->Buyable().MissingResources->TechPoints, 400);
}

}
}
