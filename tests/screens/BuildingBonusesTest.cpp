/*
 * Checks which bonuses a building level lists, in which order and with what text, and which
 * existing buildings let the hospital screen open. A bonus test changes one otherwise empty level
 * through a lambda, and Of turns the resulting list into a single string, so one comparison covers
 * selection, order and format. Configuration and sign-in have to come before Of, because it reads
 * the user from AppModel. The localizer is global, so the constructor sets it and the destructor
 * clears it again.
 */
#include "base/text/Format.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/player/Resources.h"
#include "screens/buildings/BuildingBonuses.h"
#include "screens/forms/FormsHelper.h"
#include "services/text/LocalizerWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using Id = BuildingTypeId;

class BuildingBonusesTest : public PlayerFixture {
protected:
    BuildingBonusesTest() {
        Configure(R"("SceneObjectTypes":[])");
        SignIn(R"({"Account":{"Resources":{}}})");
        Localizer::Init(New<LocalizerWrapper>(Culture::Of("en-US")));
    }
    ~BuildingBonusesTest() override { Localizer::Init(nullptr); }

    // Builds a type with a single level and returns its bonuses as "Type Value" pairs joined by
    // commas. Fields that the lambda doesn't touch keep their defaults, so the string tells what
    // the changed ones alone bring about.
    template <class Change>
    static String Of(int32_t typeId, Change change) {
        const auto level = New<BuildingLevelInfo>();
        // The change has to go through this reference, since LevelInfos holds the level as const.
        change(*level);
        SceneObjectType type;
        type.Id = typeId;
        const auto building = New<BuildingTypeInfo>();
        building->LevelInfos = List<Ref<const BuildingLevelInfo>>{level};
        type.BuildingInfo = building;
        return String::Join(", ",
                            GetBuildingBonuses(AppModel::ReadUser(), type, 1).Select([](const BuildingBonus& bonus) {
                                return Format("{0} {1}", bonus.Type, bonus.Value);
                            }));
    }
};

TEST_F(BuildingBonusesTest, ALevelTellsOnlyWhatItGives) {
    EXPECT_EQ(Of(Id::BuildingIdBarracks, [](auto& level) { level.Resources = Resources::FromMoney(-5); }), "");
    // An acceleration of 0 is listed with a dash, but the 0 among the three storage amounts gets
    // no entry. The other two become separate entries, 20 ahead of 150.
    EXPECT_EQ(Of(Id::BuildingIdBank, [](auto& level) {
        level.BuildingAcceleration = 0;
        level.StorageLimit = Resources::FromTUM(150, 0, 20);
    }), "ResourceStorageLimit 20, ResourceStorageLimit 150, BuildingAcceleration -");
    // The text contains the full amount, so that players can compare levels.
    EXPECT_EQ(Of(Id::BuildingIdBank, [](auto& level) { level.StorageLimit = Resources::FromMoney(120'000); }),
              "ResourceStorageLimit 120,000");
    // Only the Financial Corporation shows this bonus if it is 0.
    const auto consumption = [](auto& level) { level.ConsumptionBonusPercent = 0; };
    EXPECT_EQ(Of(Id::BuildingIdBank, consumption), "");
    EXPECT_EQ(Of(Id::BuildingIdFinancialCorporation, consumption), "ConsumptionBonusPercent -");
    // The values -3 and 0 together give one entry, -3%, so the 0 adds no dash of its own.
    EXPECT_EQ(Of(Id::BuildingIdBank,
                 [](auto& level) {
                     level.ConsumptionBonusPercents = Dictionary<int32_t, double>{{1, -3}, {2, 0}};
                 }),
              "ConsumptionBonusPercent -3%");
    // Resources that exist but hold nothing still count as a bonus and show a dash.
    EXPECT_EQ(Of(Id::BuildingIdBank, [](auto& level) { level.ProtectedResources = New<Resources>(); }),
              "ResourceProtection -");
}

TEST_F(BuildingBonusesTest, AttackAndDefenceStandTogether) {
    const auto power = [](auto& level) {
        level.TroopsAttackBonus = Dictionary<int32_t, int32_t>{{1, 5}};
        level.TroopsDefBonus = Dictionary<int32_t, int32_t>{{1, 0}};
    };
    // The same two values share one entry in the barracks, where the 0 keeps its place as a dash,
    // and stay separate for a wall.
    EXPECT_EQ(Of(Id::BuildingIdBarracks, power), "TroopsOffAndDefBonus 5% / -");
    EXPECT_EQ(Of(Id::BuildingIdsWalls[0], power), "TroopsAttackBonus 5%, TroopsDefBonus -");
    const auto healing = [](std::optional<double> attack, std::optional<double> defence) {
        return Of(Id::BuildingIdHospital, [=](auto& level) {
            level.FreeLossesResurrectionPercentAttack = attack;
            level.FreeLossesResurrectionPercentDefence = defence;
        });
    };
    // Two different values share one entry, 10 / 20%. Without an attack value, the defence value
    // gets an entry of its own type.
    EXPECT_EQ(healing(10, 20), "FreeResurrection 10 / 20%");
    EXPECT_EQ(healing(10, 10), "");
    EXPECT_EQ(healing({}, 20), "FreeDefenseResurrection 20%");
}

TEST_F(BuildingBonusesTest, OneOfTheTwoHospitalsIsEnoughForTheirScreen) {
    struct Case {
        const char* building;
        bool canOpen;
    };
    // The first element names Case so that the compiler can deduce the type of the list; the
    // others can then be plain braces.
    for (const auto& [building, canOpen] : {Case{"152", true}, {"156", true}, {"151", false}}) {
        // The object has Id 1 in each round, so the last case can only be false if the building of
        // the round before is gone.
        Refresh((R"({"Account":{},"Sector":{"SectorScene":{"SceneObjects":[
            {"Id":1,"ConstructionInfo":{"Level":1},"TypeId":)" + std::string(building) + "}]}}}").c_str());
        EXPECT_EQ(FormsHelper::ValidateBuildingExistence(Id::BuildingIdHospital), canOpen) << building;
    }
}

}
}
