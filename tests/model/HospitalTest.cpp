/*
 * Tests the hospital's commands and queries against one signed-in player whose lost troops lie in
 * four kits with different expiry times. A command is built from troops and options, asked for a
 * refusal, applied to the shared AppModel, and in some tests handed the server's answer through
 * Accept. Many expectations compare the line of text that State builds, so one comparison also
 * catches side effects on the other parts. Try gives that text or the refusal and leaves the model
 * as it was, whereas Change stays in effect for the steps after it, which makes their order
 * matter.
 */
#include "base/text/Format.h"
#include "model/army/HospitalCommands.h"
#include "model/army/LossesType.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserHospitalData.h"
#include "model/army/UserTroopsData.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/UserSubscriptionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/SceneObject.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

// These ids must match the types in the configuration and the keys of CountByType in the player's
// data.
constexpr int32_t Soldier = 1, Tank = 35;

/// The time is 1000 seconds after the epoch. Soldiers and tanks are trained in 60 seconds. Soldiers are healed in half
/// of this time, and tanks in the full time.
class HospitalTest : public PlayerFixture {
protected:
    HospitalTest() {
        // Only type 35 sets a Layer, which lets the tests tell the two types apart when they ask
        // by SceneLayer.
        Configure(
            R"("SceneObjectTypes":[
                   {"Id":1,"TroopsInfo":{"GroupId":0},
                    "SaleableInfo":{"LevelInfos":[
                        {"ConstructionSeconds":60,"Price":{"Money":10},"InstantPrice":{"GoldMoney":4}}]},
                    "GraphicsInfo":{}},
                   {"Id":35,"TroopsInfo":{"GroupId":4},
                    "SaleableInfo":{"LevelInfos":[
                        {"ConstructionSeconds":60,"Price":{"Money":10},"InstantPrice":{"GoldMoney":4}}]},
                    "GraphicsInfo":{"Layer":1}}],
               "HospitalData":{"TroopsResurrectionDaysLimit":2,"HospitalHealingQueueHours":1})");
        // The percentages scale the configured values: a soldier heals in 60 * 50% = 30 seconds, a
        // unit of either type costs 10 * 50% = 5 money to heal, and healing at once costs the full
        // 4 gold.
        SetFeatures({"hospital_enabled", "hospital_healing_enabled", "hospital_HealingTimePercents:100",
                     "hospital_HealingTimePercentsInfantry:50", "hospital_HealingPricePercents:50",
                     "hospital_HealingInstantPricePercents:100", "hospital_MaxHealingQueueSize:2"});
        // By expiry the kits read 4/0, 10/5, 0/3 and 20/0, which is how State shows them before
        // any change. They are stored in another order, so a command that took them as stored
        // would give other results.
        SignIn(
            R"({"NormalizationTime":1000000,"Account":{"Resources":{"Money":1000,"GoldMoney":100}},
                "ConstructionData":{},"TroopsData":{"Troops":{},"NextHealingTroopsId":1},"Sector":{"SectorScene":{}},
                "SubscriptionData":{"CurrentSubscription":{"InsuranceLimit":20}},
                "HospitalData":{"ResurrectionKits":[
                    {"LossesType":0,"IsPvP":true,"ExpirationDate":9000000,"Losses":{"CountByType":{"1":20}}},
                    {"LossesType":0,"IsPvP":true,"ExpirationDate":5000000,"Losses":{"CountByType":{"1":4}}},
                    {"LossesType":1,"ExpirationDate":7000000,"Losses":{"CountByType":{"1":10,"35":5}}},
                    {"LossesType":4,"IsPvP":true,"ExpirationDate":8000000,"Losses":{"CountByType":{"35":3}}}]}})");
        // The prices are set in the shop of the signed-in user, so this has to follow SignIn.
        // Bringing back a soldier costs 2 gold and a tank 3.
        AppModel::EditUser().Shop().SetResurrectionPrices(
            FromNames<Dictionary<int32_t, double>>(R"({"1":2,"35":3})"));
    }

    // A type that is absent from the troops counts as 0, so five tanks alone give "0/5".
    static String Text(const Troops& troops) { return Format("{0}/{1}", troops.Get(Soldier), troops.Get(Tank)); }
    /// Returns the lost troops, the troops that are being healed, the army, and the resources of the player.
    static String State() {
        const auto user = AppModel::ReadUser();
        const auto& queue = user.Troops().Healing();
        // Sorting keeps the text independent of the order in which kits are stored or added. In
        // the expected texts a kit that has been emptied no longer appears.
        const auto kits = user.Hospital().Kits().OrderBy(&ResurrectionKit::ExpirationDate);
        return Format("{0} | {1}| {2} | {3} money, {4} gold, {5} insured",
                      String::Join(" ", kits.Select([](const auto& kit) { return Text(*kit->Losses); })),
                      queue ? String::Join("", queue.Select([](const auto& each) {
                          // The exclamation mark shows that the group has a ConstructionInfo. Each
                          // group ends with a space, so an empty queue leaves "| |" in the text.
                          return Format("{0}{1} ", Text(*each->Troops), each->ConstructionInfo ? "!" : "");
                      }))
                            : "",
                      Text(*user.Troops().Get()), user.Resources().Raw()->Money, user.Resources().Raw()->GoldMoney,
                      user.Subscriptions().Current()->InsuranceUsed);
    }
    // Paid losses cost gold unless useInsurance is set, in which case the price counts against the
    // insurance limit and the gold stays untouched.
    static String Buy(int32_t typeId, int64_t count, LossesType lossesType, bool useInsurance = false) {
        return New<ActionSteps<BuyResurrectionTypeCmd>>(Troops::From(typeId, count), lossesType, false, useInsurance)
            ->Try(&State);
    }
    // Healing over time is paid in money. Instant healing is paid in gold and brings the troops
    // into the army without passing through the queue.
    static String Heal(int32_t typeId, int64_t count, bool instant = false) {
        return New<ActionSteps<StartHealingCmd>>(Troops::From(typeId, count), instant)->Try(&State);
    }
    static DateTime Second(int64_t second) { return DateTime::FromUnixMilliseconds(second * 1000); }
};

TEST_F(HospitalTest, KnowsItsLosses) {
    const auto user = AppModel::ReadUser();
    const auto& hospital = user.Hospital();
    EXPECT_EQ(hospital.GetLossesByType(LossesType::Paid)->ToString(), "[1:24]");
    // The three kits marked IsPvP count here, 20 + 4 + 3. The 15 troops of the free kit do not.
    EXPECT_EQ(hospital.GetSubscriptionLosses()->GetAllTroopsCount(), 27);
    EXPECT_TRUE(hospital.IsEmpty(LossesType::Massacre));
    // With false the earliest paid kit decides. With true that kit is passed over, and the free
    // one gives 7000.
    EXPECT_EQ(hospital.GetMinExpirationTime(false, SceneLayer::All), Second(5000));
    EXPECT_EQ(hospital.GetMinExpirationTime(true, SceneLayer::All), Second(7000));
    EXPECT_EQ(hospital.GetMinExpirationTime(true, SceneLayer::Future), Second(7000));
    // The paid kits hold only soldiers, and the tanks that expire at 8000 seconds do not count
    // here, so there is no time to return.
    EXPECT_FALSE(hospital.GetMinExpirationTime(false, SceneLayer::Future));
    // Ten soldiers take 10 * 60 * 50% = 300 seconds, and two tanks take 2 * 60 * 100% = 120.
    EXPECT_EQ(hospital.GetHealingTime(*Troops::From(Soldier, 10)).TotalSeconds(), 300);
    EXPECT_EQ(hospital.GetHealingTime(*Troops::From(Tank, 2)).TotalSeconds(), 120);
}

TEST_F(HospitalTest, BringsBackFirstWhatExpiresFirst) {
    // The kit expiring at 5000 gives its 4 soldiers and disappears, then the one expiring at 9000
    // gives the other 6 and keeps 14. The price is 10 * 2 = 20 gold.
    EXPECT_EQ(Buy(Soldier, 10, LossesType::Paid), "10/5 0/3 14/0 | | 10/0 | 1000 money, 80 gold, 0 insured");
    // The soldiers are back in their kits because Try has undone the purchase above. Free losses
    // cost no gold.
    EXPECT_EQ(Buy(Tank, 5, LossesType::Free), "4/0 10/0 0/3 20/0 | | 0/5 | 1000 money, 100 gold, 0 insured");
    EXPECT_EQ(Buy(Tank, 3, LossesType::PvPSubscription), "Subscription losses can be bought only for insurance.");
    EXPECT_EQ(Buy(Soldier, 10, LossesType::Paid, true), "Cannot use insurance without active subscription.");
    // This edits the model directly, so it holds for the rest of the test. The refusal above has
    // to be checked before it.
    AppModel::EditUser().Subscriptions().Current()->IsActive = true;
    // The price of 20 uses up InsuranceLimit exactly. Eleven soldiers would need 22 and are
    // refused.
    EXPECT_EQ(Buy(Soldier, 10, LossesType::Paid, true), "10/5 0/3 14/0 | | 10/0 | 1000 money, 100 gold, 20 insured");
    EXPECT_EQ(Buy(Soldier, 11, LossesType::Paid, true), "Not enough insurance crystals to resurrect troops.");
    // Sixty soldiers would cost 120 gold. Only 24 are lost, yet the refusal names the resources.
    EXPECT_EQ(Buy(Soldier, 60, LossesType::Paid), "Not enough resources to resurrect troops.");
    EXPECT_EQ(Buy(Soldier, 0, LossesType::Paid), "Empty troops passed.");
    EXPECT_EQ(Buy(77, 1, LossesType::Paid), "There are no price for troops resurrection. TypeId: 77");
}

TEST_F(HospitalTest, ThePlayerPaysWhatTheServerCharged) {
    const auto buy =
        New<ActionSteps<BuyResurrectionTypeCmd>>(Troops::From(Soldier, 10), LossesType::Paid, false, false);
    EXPECT_EQ(buy->Refusal(), "");
    // Change charges the price computed locally, 20 gold. Accept then puts the server's price in
    // its place, so the player ends with 100 - 15 = 85 and does not pay twice.
    buy->Change();
    const auto output = New<BuyResurrectionTypeOutput>();
    output->Price = Resources::FromGoldMoney(15);
    auto user = AppModel::EditUser();
    buy->Accept(user, buy->Request()->Value, output);
    EXPECT_EQ(user.Resources().Raw()->GoldMoney, 85);
    buy->Accept(user, buy->Request()->Value, nullptr);  // The server's answer can be empty.
    EXPECT_EQ(user.Resources().Raw()->GoldMoney, 85);
}

TEST_F(HospitalTest, HealsOneGroupAfterTheOther) {
    // Ten soldiers at 4 gold each cost 40 gold.
    EXPECT_EQ(Heal(Soldier, 10, true), "4/0 0/5 0/3 20/0 | | 10/0 | 1000 money, 60 gold, 0 insured");
    // Healing draws on the free kit alone. It holds 10 soldiers, so 11 are refused although the
    // paid kits hold 24 more.
    EXPECT_EQ(Heal(Soldier, 11), "Wrong troops count passed");
    EXPECT_EQ(Heal(Soldier, 10), "4/0 0/5 0/3 20/0 | 10/0! | 0/0 | 950 money, 100 gold, 0 insured");
    // These changes stay. They fill both places in the queue, get the ids 1 and 2 counted from
    // NextHealingTroopsId, and cost 50 + 10 = 60 money.
    for (const auto& troops : {Troops::From(Soldier, 10), Troops::From(Tank, 2)}) {
        const auto heal = New<ActionSteps<StartHealingCmd>>(troops, false);
        EXPECT_EQ(heal->Refusal(), "");
        heal->Change();
    }
    // The free kit still has 3 tanks, so it is the queue size of 2 that stops this.
    EXPECT_EQ(Heal(Tank, 1), "Healing queue limit reached (count)");
    const auto end = [](int64_t id) { return New<ActionSteps<EndHealingCmd>>(id)->Try(&State); };
    EXPECT_EQ(end(1), "Troops not healed yet");
    EXPECT_EQ(end(2), "Troops not healed yet");
    EXPECT_EQ(end(3), "Healing troops not found");
    // A finish time equal to the current time already counts as healed. Setting it here spares the
    // test the wait of 300 seconds.
    AppModel::EditUser().Troops().Healing()[0]->ConstructionInfo->ConstructionFinishTime = Second(1000);
    const auto next = New<ActionSteps<EndHealingCmd>>(1);
    EXPECT_EQ(next->Refusal(), "");
    next->Change();
    // Ending the first group sends its soldiers to the army, and the tanks are now the group being
    // healed.
    EXPECT_EQ(State(), "4/0 0/3 0/3 20/0 | 0/2! | 10/0 | 940 money, 100 gold, 0 insured");
}

TEST_F(HospitalTest, TheQueueHasItsLength) {
    // The features set in the constructor stay in force, so a soldier now needs 800 * 50% = 400
    // seconds.
    Configure(
        R"("SceneObjectTypes":[
               {"Id":1,"TroopsInfo":{"GroupId":0},
                "SaleableInfo":{"LevelInfos":[{"ConstructionSeconds":800,"Price":{"Money":10}}]}}],
           "HospitalData":{"HospitalHealingQueueHours":1})");
    // Nine soldiers take 3600 seconds, exactly the hour allowed, and still fit. Ten take 4000 and
    // do not.
    EXPECT_NE(Heal(Soldier, 9), "Healing queue limit reached (time)");
    EXPECT_EQ(Heal(Soldier, 10), "Healing queue limit reached (time)");

    Configure(
        R"("SceneObjectTypes":[
               {"Id":1,"TroopsInfo":{"GroupId":0},
                "SaleableInfo":{"LevelInfos":[{"ConstructionSeconds":800,"Price":{"Money":10}}]}},
               {"Id":1216,"TechnologyInfo":{"LevelInfos":[{"HospitalHealingQueueHours":2}]},
                "SaleableInfo":{"LevelInfos":[{}]}}],
           "HospitalData":{"HospitalHealingQueueHours":1})");
    // The configuration only defines the technology; here the player receives it. With its two
    // hours the 4000 seconds fit.
    AppModel::EditUser().Technologies().Add(
        FromNames<SceneObject>(R"({"TypeId":1216,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}})"));
    EXPECT_NE(Heal(Soldier, 10), "Healing queue limit reached (time)");
}

TEST_F(HospitalTest, HealingAtOnceCostsAtLeastOneGold) {
    SetFeatures({"hospital_enabled", "hospital_healing_enabled", "hospital_HealingInstantPricePercents:10"});
    // One soldier would cost 4 * 10% = 0.4 gold, which is charged as 1 and not as 0.
    EXPECT_EQ(Heal(Soldier, 1, true), "4/0 9/5 0/3 20/0 | | 1/0 | 1000 money, 99 gold, 0 insured");
}

TEST_F(HospitalTest, WhatIsNotHealedMustBePaid) {
    // No kit holds type 77, and it is passed over without a refusal.
    const auto remove = New<ActionSteps<RemoveHealingCmd>>(List<int32_t>{Tank, 77});
    // The five tanks move from the free kit to a new one, which comes last because it expires
    // after the others.
    EXPECT_EQ(remove->Try(&State), "4/0 10/0 0/3 20/0 0/5 | | 0/0 | 1000 money, 100 gold, 0 insured");
    remove->Change();
    const auto again = New<ActionSteps<RemoveHealingCmd>>(List<int32_t>{Soldier});
    // The soldiers join the kit made by the first removal, and the emptied free kit disappears.
    // Try undoes this, so the soldiers are in the free kit again below.
    EXPECT_EQ(again->Try(&State), "4/0 0/3 20/0 10/5 | | 0/0 | 1000 money, 100 gold, 0 insured");

    const auto output = FromNames<RemoveHealingOutput>(
        R"({"RemovedTroops":{"CountByType":{"35":4}},
            "PaidKit":{"LossesType":0,"ExpirationDate":9900000,"Losses":{"CountByType":{"35":4}}}})");
    auto user = AppModel::EditUser();
    // The server has removed only 4 of the 5 tanks. Accept returns the fifth to the free kit,
    // giving 10/1, and the server's PaidKit takes the place of the kit made locally.
    remove->Accept(user, remove->Request()->Value, output);
    EXPECT_EQ(State(), "4/0 10/1 0/3 20/0 0/4 | | 0/0 | 1000 money, 100 gold, 0 insured");
}

}
}
