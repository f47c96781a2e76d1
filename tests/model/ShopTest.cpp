/*
 * Checks the client's price rules and the time limit for cancelling, without a server. The
 * constructor loads a small configuration, and Start then signs in a player whose base and
 * features are chosen by the test. Prices are asked from the user's shop, so a test that calls
 * Start again sees the same question answered for another player.
 */
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/ShopWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "net/ServerTimeManager.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

constexpr int32_t Turret = BuildingTypeId::BuildingIdGunTurrets;
constexpr int32_t Bank = BuildingTypeId::BuildingIdBank;

/// Finishing work at once is free in its last 5 minutes. An hour costs 30 gold.
class ShopTest : public PlayerFixture {
protected:
    ShopTest() {
        // The type ids 122 and 109 must equal Turret and Bank, by which Price and MakeBank find
        // them. The bank has two levels, so one of level 2 is complete.
        Configure(
            R"("InstantObjectHours":[1,10],"InstantObjectPricePerHour":[30,20],"InstantObjectMinPrice":10,
               "InstantObjectMaxPrice":1000,"FreeBoostMinutes":5,"BankAndWarehousePriceAndTimeFactor":3,
               "ConstructionData":{"ExtraWorkerPrices":[]},"HospitalData":{},
               "TowerData":{"UpgradePrice":[{"GoldMoney":9000,"Money":10000}],"UpgradeSeconds":[119]},
               "SceneObjectTypes":[
                   {"Id":122,"GraphicsInfo":{},"BuildingInfo":{},
                    "SaleableInfo":{"LevelInfos":[{"Price":{"GoldMoney":25}}]}},
                   {"Id":109,"GraphicsInfo":{},"BuildingInfo":{},
                    "SaleableInfo":{"LevelInfos":[
                        {"Price":{"Money":100},"ConstructionSeconds":600},
                        {"Price":{"Money":200},"ConstructionSeconds":600}]}}])");
    }
    /// `buildings` is the JSON of the objects in the base.
    static void Start(const std::string& buildings = "", const char* feature = "") {
        // Reset drops the player of an earlier Start, so a test can call this repeatedly. Features
        // and time are set before signing in, so they already hold when the state is loaded.
        AppModel::Reset();
        SetFeatures({feature});
        AppModel::ServerTime().SetUtcNow(Now);
        SignIn(
            (R"({"NormalizationTime":0,"ConstructionData":{},"Account":{"Level":5,"Resources":{}},
                "Sector":{"SectorScene":{"SceneObjects":[)" +
             buildings + "]}}}")
                .c_str());
    }
    static double Price(int32_t typeId, double Resources::*resource) {
        // The member pointer picks the resource to compare, since turrets cost gold and banks cost
        // money.
        return (*AppModel::ReadUser().Shop().GetPrice(*StaticData::GetObjectType(typeId), 1, true)).*resource;
    }
    // The bank is only an object with times around Now and isn't placed in the base.
    static Ref<SceneObject> MakeBank(TimeSpan passed, TimeSpan left) {
        const auto bank = SceneObjectFactory::MakeBuyingBuilding(StaticData::GetObjectType(Bank));
        bank->ConstructionInfo->ConstructionStartTime = Now - passed;
        bank->ConstructionInfo->ConstructionFinishTime = Now + left;
        return bank;
    }

    static inline const DateTime Now{2020, 1, 1, 12, 0, 0, 0, DateTimeKind::Utc};
    // Some limits are tested to a tenth of a second, which a clock running on by itself could
    // upset.
    const Using<SteppedClock> clock{New<SteppedClock>()};
};

TEST_F(ShopTest, PricesOfTimeAreWholeFivesWithinTheirLimits) {
    // Prices are rounded up to fives, so 12 becomes 15, and then kept between 10 and 1000.
    for (const auto& [price, expected] : {std::pair(7, 10), {12, 15}, {15, 15}, {999, 1000}, {1001, 1000}})
        EXPECT_EQ(ShopWrapper::NormalizePrice(price, false), expected) << price;
    // With true, the upper limit of 1000 doesn't apply, but the rounding does.
    EXPECT_EQ(ShopWrapper::NormalizePrice(5003, true), 5005);
}

TEST_F(ShopTest, TheEndOfAWaitIsFree) {
    Start();
    const auto user = AppModel::ReadUser();
    // The free 5 minutes are taken off first: 65 minutes leave an hour, which costs 30. For 6
    // minutes, the one that is left would cost half a gold coin, so the minimum of 10 applies.
    for (const auto& [minutes, gold] : {std::pair(5, 0), {6, 10}, {65, 30}, {125, 60}})
        EXPECT_EQ(user.Shop().GetInstantObjectBoostPrice(MakeBank({}, TimeSpan(0, minutes, 0)))->GoldMoney, gold)
            << minutes;
}

TEST_F(ShopTest, AConstructionCanBeCancelledInItsFirstMinute) {
    Start();
    const TimeSpan hour(1, 0, 0);
    // The limit itself is excluded: 59.9 seconds are still in time, 60 are not.
    EXPECT_TRUE(ShopWrapper::CanStillCancel(*MakeBank(TimeSpan::FromSeconds(59.9), hour)));
    EXPECT_FALSE(ShopWrapper::CanStillCancel(*MakeBank(TimeSpan::FromSeconds(60), hour)));
}

TEST_F(ShopTest, WhatThePlayerHasChangesThePrice) {
    const std::string bank =
        R"({"Id":1,"TypeId":109,"BuildingInfo":{},"GraphicsInfo":{},"ConstructionInfo":{"Level":1}})";
    const std::string fullBank =
        R"({"Id":1,"TypeId":109,"BuildingInfo":{},"GraphicsInfo":{},"ConstructionInfo":{"Level":2}})";
    Start(bank);
    // The first turret costs 5 and not the configured 25. The player's bank isn't complete, so a
    // bank has its plain price.
    EXPECT_EQ(Price(Turret, &Resources::GoldMoney), 5);
    EXPECT_EQ(Price(Bank, &Resources::Money), 100);
    Start(fullBank + R"(,{"Id":2,"TypeId":122,"BuildingInfo":{},"GraphicsInfo":{},"ConstructionInfo":{"Level":1}})");
    // With a turret in the base the full price applies. The bank is at its highest level now, so
    // another costs 100 times the factor 3.
    EXPECT_EQ(Price(Turret, &Resources::GoldMoney), 25);
    EXPECT_EQ(Price(Bank, &Resources::Money), 300);
}

TEST_F(ShopTest, TroopsComeBackForTheirPriceOrThatOfTheInsurance) {
    Start("", "insurance_discount_percent:50");
    auto user = AppModel::EditUser();
    auto prices = Dictionary<int32_t, double>::New();
    prices.Set(1, 0.4);
    user.Shop().SetResurrectionPrices(prices);
    const auto price = [&](int64_t count, bool isInsured) {
        return user.Shop().GetResurrectionPrice(*Troops::From(1, count), LossesType::Paid, isInsured)->GoldMoney;
    };
    // 100 troops at 0.4 gold make 40, and the insurance halves that. A single insured one would
    // cost 0.2, which is rounded up to 1.
    EXPECT_EQ(price(100, false), 40);
    EXPECT_EQ(price(100, true), 20);
    EXPECT_EQ(price(1, true), 1);
}

TEST_F(ShopTest, ATowerCostsWhatIsMissing) {
    // The location isn't part of the user's state, so it survives the second Start below.
    const auto location = New<Location>();
    location->GameData = New<LocationGameData>();
    auto& tower = location->GameData->TowerData;
    tower = New<LocationTowerData>();
    tower->Level = 1;
    tower->Resources = Resources::FromMoney(2500);
    const auto price = [&] { return AppModel::ReadUser().Shop().GetTowerBoostUpgradePrice(*location)->GoldMoney; };
    Start();
    // 7500 of 10000 are missing, and three quarters of 9000 gold are 6750.
    EXPECT_EQ(price(), 6750);  // Three quarters of the resources are missing.
    tower->Resources = Resources::FromMoney(9000);
    // The missing tenth would come to 900 gold, yet the price stays at 5000.
    EXPECT_EQ(price(), 5000);

    Start("", "towers_delay_upgrade_enabled");
    EXPECT_EQ(price(), 23);  // This pays for a minute, plus 0.0018 gold per resource.
    // The finish time counts from the user's NormalizationTime, which Start sets to 0, and not
    // from Now.
    tower->UpgradeFinishTime = AppModel::ReadUser().RawGameData()->NormalizationTime + TimeSpan(0, 0, 90);
    EXPECT_EQ(price(), 8);
}

}
}
