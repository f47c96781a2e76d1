/*
 * Checks how a player's construction data takes in server refreshes, picks the next thing to
 * expire, and activates, renews and limits resource boosts. Start signs a player in and hands out
 * the live construction data, so a test sees the result of an event or a refresh by reading the
 * same reference again. Expiry takes two steps: Next asks for the event that is due by a given
 * hour, and Apply carries out its change. Times are hours since the Unix epoch, so 3600000
 * milliseconds in the JSON equals At(1). The last test covers the limits of the player's resources
 * instead.
 */
#include "model/player/ConstructionData.h"

#include "base/Exception.h"
#include "model/economy/BoostTypeId.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/ConstructionDataEvents.h"
#include "model/player/ConstructionWrapper.h"
#include "model/player/ResourceBoostTypes.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "net/ClientLogicException.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

// Titanite is a mining boost and Upkeep a consumption boost. The two kinds are kept in separate
// lists, which is why the tests need one of each.
constexpr auto Titanite = BoostTypeId::ResourcesTitanite;
constexpr auto Upkeep = BoostTypeId::ResourcesConsumptionMoney;

class ConstructionDataTest : public PlayerFixture {
protected:
    // The expected results below are computed from these numbers: a limit of 48 hours, a Titanite
    // bonus of 0.05, and boost type 5 with 25% for 24 hours at a price of 10 GoldMoney.
    ConstructionDataTest() {
        Configure(
            R"("SceneObjectTypes":[],"BoostLimitHours":48,
               "FreeTechnologiesResearchedMiningBonusPercent":{"Titanite":0.05},
               "ResourceMiningBoostTypes":[{"BoostTypeId":5,"Percentage":25,"Price":{"GoldMoney":10},"Period":24}])");
    }
    // The 15 GoldMoney pay for one renewal at 10 but not for a second. The argument is the JSON
    // object of the construction data, and "{}" gives a player without boosts.
    static ConstructionData& Start(const std::string& data) {
        SignIn((R"({"Account":{"Resources":{"GoldMoney":15}},"ConstructionData":)" + data + "}").c_str());
        return *AppModel::ReadUser().ConstructionData();
    }
    static DateTime At(double hours) { return DateTime::FromUnixMilliseconds(0).AddHours(hours); }
    static TimeSpan Hours(double hours) { return TimeSpan::FromHours(hours); }

    /// Applies the change of an event, without the resources that were produced before it.
    template <class Event>
    static void Apply(const Ref<INEvent>& event) {
        // The using declaration makes PostProcess reachable even where Event declares it
        // protected. A member pointer taken through Opened still belongs to Event, so it can be
        // called on an object that is not an Opened.
        struct Opened : Event {
            using Event::PostProcess;
        };
        auto user = AppModel::EditUser();
        auto* own = dynamic_cast<Event*>(event.Get());
        // A null event or one of another type ends up here as a null pointer. The assertion leaves
        // only this function, so the calling test still runs on after the failure.
        ASSERT_TRUE(own);
        (own->*&Opened::PostProcess)(user, own->Time());
    }
    // Returns null if nothing ends by the given hour. The event carries the time at which the
    // thing ended, not the hour that was asked for.
    static Ref<INEvent> Next(double hours) {
        auto user = AppModel::EditUser();
        return user.ConstructionData()->GetNextEvent(user, At(hours));
    }
};

TEST_F(ConstructionDataTest, ARefreshKeepsThePlayersOwnChoices) {
    // The reference is taken before the refresh and read after it, so the refresh has to update
    // this object in place rather than replace it.
    const auto& data = Start(
        R"({"ResourceMiningBoostAutoRenewalMoney":true,"BuildRobotWithDiscount":true,"TroopsConsumptionBonuses":{"1":5},
            "BuildingAcceleration":10})");
    Watch("boosts", AppModel::ReadUser().Construction().ResourceMiningBoostsChanged);
    Watch("effects", AppModel::ReadUser().Effect().OnEffectsChanged);
    Refresh(
        R"({"ConstructionData":{
                "ResourceMiningBoostAutoRenewalTitanite":true,"TroopsConsumptionBonuses":{},
                "BuildingAcceleration":20}})");
    EXPECT_TRUE(data.ResourceMiningBoostAutoRenewalMoney && data.BuildRobotWithDiscount);
    // The refresh sends true for this flag, but the auto-renewal flags are the player's own
    // choices, and the local false wins.
    EXPECT_FALSE(data.ResourceMiningBoostAutoRenewalTitanite);
    // The empty dictionary from the server doesn't wipe the bonus that was loaded at sign-in.
    // BuildingAcceleration is no choice of the player, so it does change, from 10 to 20.
    EXPECT_EQ(data.TroopsConsumptionBonuses.Count(), 1);
    EXPECT_EQ(data.BuildingAcceleration, 20);
    EXPECT_THAT(Raised(), ElementsAre("boosts", "effects"));
}

// The refreshed construction data brings no bonuses at all. The 8 can only come from the
// technology, whose level 2 reads the second entry of LevelInfos, while level 1 read the 5 of the
// first.
TEST_F(ConstructionDataTest, ATechnologyThatARefreshBringsLowersTheUpkeep) {
    Configure(
        R"("SceneObjectTypes":[
               {"Id":300,
                "TechnologyInfo":{"LevelInfos":[
                    {"TroopsCreditsConsumptionBonus":{"1":5}},{"TroopsCreditsConsumptionBonus":{"1":8}}]}}])");
    SignIn(
        R"({"TechnologyCenter":{"ResearchedTechnologies":[
                {"TypeId":300,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]},
            "ConstructionData":{"TroopsConsumptionBonuses":{"1":5}}})");
    Refresh(
        R"({"TechnologyCenter":{"ResearchedTechnologies":[
                {"TypeId":300,"TechnologyInfo":{},"ConstructionInfo":{"Level":2}}]},
            "ConstructionData":{}})");
    EXPECT_EQ(AppModel::ReadUser().ConstructionData()->TroopsConsumptionBonuses[1], 8);
}

TEST_F(ConstructionDataTest, WhatEndsFirstIsTheNextEvent) {
    constexpr const char* Hour9 = "32400000";
    constexpr const char* Hour10 = "36000000";
    const auto boost = [](const char* end) { return R"([{"TypeId":3,"Until":)" + std::string(end) + "}]"; };
    const auto dates = [](std::string list) { return "[" + list + "]"; };
    // Each case asks at hour 11, so an end at hour 12 (43200000) is not due yet. Within one list
    // the first date that is due wins: for the list 10, 9 the event is at hour 10. Between lists
    // the earlier end wins, as with the researcher at 9 against the upkeep boost at 10. If the
    // ends are equal, upkeep boosts go before mining boosts, mining boosts before workers, and
    // workers before destroyers.
    const struct {
        const char* what;
        std::string json;
        const std::type_info* type;
        double hour;
    } cases[] = {
        {"nothing", R"({"ResourceMiningBoosts":[],"AdditionalWorkersExpireDateTimes":[]})", nullptr, 0},
        {"only later", R"({"AdditionalWorkersExpireDateTimes":[43200000]})", nullptr, 0},
        {"the first earlier date, not the earliest",
         R"({"AdditionalWorkersExpireDateTimes":)" + dates(std::string(Hour10) + "," + Hour9) + "}",
         &typeid(NEventAdditionalWorkerExpired), 10},
        {"boosts go before workers",
         R"({"ResourceMiningBoosts":)" + boost(Hour10) + R"(,"AdditionalWorkersExpireDateTimes":)" + dates(Hour10) +
             "}",
         &typeid(NEventBoostFinished), 10},
        {"upkeep goes before mining",
         R"({"ResourceMiningBoosts":)" + boost(Hour10) + R"(,"ResourceConsumptionBonusBoosts":)" + boost(Hour10) + "}",
         &typeid(NEventConsumptionBonusBoostFinished), 10},
        {"a researcher before",
         R"({"ResourceConsumptionBonusBoosts":)" + boost(Hour10) + R"(,"AdditionalResearchersExpireDateTimes":)" +
             dates(Hour9) + "}",
         &typeid(NEventAdditionalResearcherExpired), 9},
        {"workers before destroyers",
         R"({"AdditionalWorkersExpireDateTimes":)" + dates(Hour9) +
             R"(,"AdditionalInventoryDestroyerExpireDateTimes":)" + dates(Hour9) + "}",
         &typeid(NEventAdditionalWorkerExpired), 9},
    };
    Start("{}");
    auto user = AppModel::EditUser();
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        const auto event = FromNames<ConstructionData>(each.json)->GetNextEvent(user, At(11));
        // Null stands for no event, and such a case has the hour 0 to match the fallback At(0)
        // below.
        EXPECT_EQ(event ? &typeid(*event) : nullptr, each.type);
        EXPECT_EQ(event ? event->Time() : At(0), At(each.hour));
    }
}

TEST_F(ConstructionDataTest, AWorkerThatExpiredLongAgoGoesAllTheSame) {
    const auto& data = Start(R"({"AdditionalWorkersExpireDateTimes":[36000000,32400000]})");
    // The list holds the hours 10 and 9, and the event is for the first of them, hour 10.
    const auto event = Next(11);
    dynamic_cast<NEventBase&>(*event).SetTime(At(10.5));  // This makes the event late.
    Apply<NEventAdditionalWorkerExpired>(event);
    // No entry equals 10.5, so the worker can't be found by an exact match with the event's time.
    // The entry for hour 10 has to go regardless, and the one for hour 9 has to stay.
    EXPECT_EQ(data.AdditionalWorkersExpireDateTimes.Count(), 1);
    EXPECT_EQ(data.AdditionalWorkersExpireDateTimes[0], At(9));
}

TEST_F(ConstructionDataTest, AnEndingBoostIsRenewedAsLongAsItCanBePaid) {
    const auto& data = Start(
        R"({"ResourceMiningBoostAutoRenewalMoney":true,
            "ResourceMiningBoosts":[{"TypeId":5,"BoostPercentage":25,"Until":3600000}]})");
    // The boost ended at hour 1. The renewal runs 24 hours from that end and not from hour 2, when
    // the event is handled, so it lasts until hour 25 and costs 10 of the 15 GoldMoney.
    Apply<NEventBoostFinished>(Next(2));
    EXPECT_EQ(data.ResourceMiningBoosts[0]->Until, At(25));
    EXPECT_EQ(AppModel::ReadUser().Resources().Raw()->GoldMoney, 5);
    // The remaining 5 GoldMoney don't cover the price of 10, so the boost is removed and nothing
    // is charged.
    Apply<NEventBoostFinished>(Next(26));
    EXPECT_EQ(data.ResourceMiningBoosts.Count(), 0);
    EXPECT_EQ(AppModel::ReadUser().Resources().Raw()->GoldMoney, 5);
}

TEST_F(ConstructionDataTest, BoostsAreProlongedRestartedOrAdded) {
    auto& data = Start("{}");
    const auto activate = [&](BoostTypeId id, int32_t percentage, std::optional<BoostBehaviourType> behaviour = {}) {
        return data.AddOrProlongBoost(At(12), id, percentage, Hours(2), BoostSource::BlackMarketItem, behaviour);
    };
    // The same percentage adds its 2 hours to the current end, from 14 to 16. Another percentage
    // starts afresh at hour 12 and ends at 14, in the same entry and not in a second one.
    EXPECT_EQ(activate(Titanite, 20), At(14));
    EXPECT_EQ(activate(Titanite, 20), At(16));
    EXPECT_EQ(activate(Titanite, 30), At(14));
    EXPECT_EQ(data.ResourceMiningBoosts.Count(), 1);
    // With Add, an equal boost becomes an entry of its own instead of prolonging the first.
    activate(Upkeep, 10, BoostBehaviourType::Add);
    activate(Upkeep, 10, BoostBehaviourType::Add);
    EXPECT_EQ(data.GetActiveConsumptionBonusBoosts(BoostSource::All).Count(), 2);
    EXPECT_EQ(data.GetActiveConsumptionBonusBoosts(BoostSource::GiftPointsProgram).Count(), 0);
    EXPECT_THROW(activate(BoostTypeId::DailyQuest, 10), ClientLogicException);

    ResourceMiningBoostType type;
    type.BoostTypeId = Titanite;
    // The refusal has to leave the auto-renewal flag as it was, so the flag must not be set before
    // the boost is accepted.
    EXPECT_THROW(data.AddMiningBoost(At(12), type, true), ClientLogicException);
    EXPECT_FALSE(data.ResourceMiningBoostAutoRenewal);

    data.FreeTechnologiesResearched = true;
    // The active boost of 30% and the free technologies' 0.05 add up to 0.35. The second getter
    // returns the technology part alone.
    EXPECT_DOUBLE_EQ(data.GetResourceMiningBoost()->Titanite, 0.35);
    EXPECT_DOUBLE_EQ(data.GetTechResourceMiningBoostBonus()->Titanite, 0.05);
}

TEST_F(ConstructionDataTest, ABoostsTimeHasALimit) {
    auto& data = Start("{}");
    data.AddOrProlongBoost(At(0), Titanite, 20, Hours(40), {}, {});
    const auto valid = [&](int32_t percentage) {
        return data.ValidateBoostActivation(At(0), Titanite, percentage, Hours(10), {}, BoostBehaviourType::Prolong);
    };
    // 40 running hours plus 10 make 50, which is above the limit of 48.
    EXPECT_FALSE(valid(20));
    EXPECT_TRUE(valid(30));  // A boost with another percentage replaces the old one.
    // A type that is no resource boost is reported as invalid here, whereas AddOrProlongBoost
    // throws for it.
    EXPECT_FALSE(data.ValidateBoostActivation(At(0), BoostTypeId::DailyQuest, 1, Hours(1), {}, {}));
}

TEST_F(ConstructionDataTest, TheAccountIsKeptWithinItsLimits) {
    SignIn(R"({"Account":{"Resources":{"Money":-50,"Uranium":500,"GoldMoney":-3}}})");
    const auto user = AppModel::EditUser();
    const auto max = Resources::GetMaxValue();
    max->Uranium = 100;
    // The returned resources still show the 500 from before the cut, while the account itself is
    // lowered to 100.
    EXPECT_EQ(user.Resources().Threshold(*max)->Uranium, 500);
    const auto& account = *user.Resources().Raw();
    EXPECT_EQ(account.Money, 0);
    EXPECT_EQ(account.Uranium, 100);
    // Negative Money is raised to 0, but a negative GoldMoney balance is kept.
    EXPECT_EQ(account.GoldMoney, -3);
    // An amount equal to the balance is enough, and a missing price counts as not affordable.
    EXPECT_TRUE(user.Resources().IsEnough(Resources::FromUranium(100)));
    EXPECT_FALSE(user.Resources().IsEnough(nullptr));
}

}
}
