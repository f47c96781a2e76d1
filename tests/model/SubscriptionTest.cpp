/*
 * Plays a subscription through its events and compares a short text of the state after each one.
 * Sell prepares the settings and the store, Start signs in a player with losses and sets the
 * resurrection prices, and Story then processes events in order of time until there are none
 * before its end. What insurance is left at the end of a period is spent on bringing back troops,
 * so the prices and the unused part of the limit explain the expected texts.
 */
#include "base/text/Format.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserHospitalData.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/SubscriptionSettings.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/UserSubscriptionData.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/NormalizationWrapper.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The subscription gives 3 items per period. The player has lost 5 tanks, 4 soldiers and a spy, which belongs to the
/// strategic troops.
class SubscriptionTest : public PlayerFixture {
protected:
    SubscriptionTest() {
        Configure(
            R"("SceneObjectTypes":[
                   {"Id":1,"TroopsInfo":{"GroupId":0},"GraphicsInfo":{}},
                   {"Id":2,"TroopsInfo":{"GroupId":0,"SupportParameters":{}},"GraphicsInfo":{}},
                   {"Id":35,"TroopsInfo":{"GroupId":4},"GraphicsInfo":{}}],
               "BlackMarketData":{"Items":[{"Id":1}]})");
        Sell(SignInParameter<SubscriptionSettings>("sub", R"({"Enabled":1,"PeriodInDays":2})"));
    }
    // Starts from a reset model, so a test can call it again with another discount. It has to run
    // before Start, which signs in to the model prepared here.
    static void Sell(const String& settings, const String& discount = "") {
        AppModel::Reset();
        SetFeatures({settings, discount});
        AppModel::Payments().LoadStore(nullptr, FromNames<Dictionary<int32_t, Ref<SubscriptionDto>>>(
            R"({"7":{"Id":7,"BundleId":"gold","Prize":{"UserPrize":{"BlackMarketItems":{"1":3}}}}})"));
    }
    /// Starts a game with this subscription. The time is 1000 seconds after the epoch.
    static void Start(const char* subscription) {
        // Doubled braces are literal braces for Format, and {0} takes the subscription's own
        // fields. Of the four kits, the first two can be brought back. The third is not from PvP,
        // and the last expired at second 900, before the game begins. The item in BoxesItems is
        // not part of the item count in the story.
        SignIn(
            Format(
                R"({{"NormalizationTime":1000000,"Account":{{"Resources":{{}}}},"ConstructionData":{{}},
                     "CommonData":{{}},"TroopsData":{{"Troops":{{}},"NextHealingTroopsId":1}},
                     "Sector":{{"SectorScene":{{}}}},"WorldData":{{}},
                     "SubscriptionData":{{"CurrentSubscription":{{"SubscriptionId":7,{0}}}}},
                     "BlackMarketData":{{"BoxesItems":{{"1":{{"Count":1}}}}}},
                     "HospitalData":{{"ResurrectionKits":[
                         {{"LossesType":0,"IsPvP":true,"ExpirationDate":9000000,
                           "Losses":{{"CountByType":{{"1":4,"35":5}}}}}},
                         {{"LossesType":0,"IsPvP":true,"ExpirationDate":5000000,"Losses":{{"CountByType":{{"2":1}}}}}},
                         {{"LossesType":0,"ExpirationDate":9000000,"Losses":{{"CountByType":{{"35":9}}}}}},
                         {{"LossesType":0,"IsPvP":true,"ExpirationDate":900000,
                           "Losses":{{"CountByType":{{"35":9}}}}}}]}}}})",
                subscription)
                .View()
                .data());
        // At these prices the spy costs 5, the five tanks 15 and the four soldiers 8, so all of
        // the PvP losses cost 28.
        AppModel::EditUser().Shop().SetResurrectionPrices(
            FromNames<Dictionary<int32_t, double>>(R"({"1":2,"2":5,"35":3})"));
    }

    /// Returns the events until second 3000, and the state after them.
    static List<String> Story() {
        auto story = List<String>::New();
        auto user = AppModel::EditUser();
        const auto end = DateTime::FromUnixMilliseconds(3'000'000);
        // The subscription is read again after every event, because processing one changes what
        // comes next.
        while (const auto event = user.Subscriptions().GetNextEvent(user, end)) {
            event->Process(user, user.Normalization().Time());
            // Current must still return the subscription after it has been suspended. An inactive
            // one needs a reason, since value() is called on it.
            const auto& now = *user.Subscriptions().Current();
            story.Add(Format("{0}: {1}, {2} items, insured {3}/{4}, back {5}",
                             (event->Time() - DateTime::FromUnixMilliseconds(0)).TotalSeconds(),
                             now.IsActive ? "active" : ToString(now.SuspensionReason.value()),
                             user.BlackMarket().GetAllItemsCount(), now.InsuranceUsed, now.InsuranceLimit,
                             user.Troops().Get()->ToString()));
            // Ends the story after ten entries, so an event that keeps coming back fails the
            // comparison instead of hanging the test.
            if (story.Count() > 9) break;
        }
        return story;
    }
};

TEST_F(SubscriptionTest, APeriodEndsWithTroopsForTheRestOfTheInsurance) {
    Start(
        R"("IsActive":1,"SubscriptionType":2,"ExpirationDate":99000000,"InsuranceLimit":20,"InsuranceUsed":1,
           "BonusesExpirationTime":2000000)");
    // Of the limit of 20, 19 are left. The spy takes 5, four tanks take 12 and one soldier takes
    // the last 2. The new period then starts with nothing used.
    EXPECT_EQ(String::Join("\n", Story()), "2000: active, 3 items, insured 0/20, back [2:1][35:4][1:1]");
    const auto user = AppModel::ReadUser();
    // The next period runs from the game time, second 1000, and not from the event at second 2000.
    // It ends far beyond the story, which therefore has one entry.
    EXPECT_EQ(user.Subscriptions().Current()->BonusesExpirationTime,
              DateTime::FromUnixMilliseconds(1'000'000).AddDays(2));
    // Three soldiers remain. The tanks are the one that was not paid for and the nine from the kit
    // without PvP, which the insurance leaves alone but this list includes.
    EXPECT_EQ(user.Hospital().GetSubscriptionLosses()->ToString(), "[1:3][35:10]");
}

// Half price lowers the cost from 28 to 14, which fits into the 19 that are left. A discount of
// 100 percent or more must bring back the same troops and not reach for the nine tanks outside
// PvP.
TEST_F(SubscriptionTest, TheInsuranceBringsBackMoreWithADiscount) {
    for (const char* discount : {"50", "100", "150"}) {
        Sell(SignInParameter<SubscriptionSettings>("sub", R"({"Enabled":1,"PeriodInDays":2})"),
             Format("insurance_discount_percent:{0}", discount));
        Start(
            R"("IsActive":1,"SubscriptionType":2,"ExpirationDate":99000000,"InsuranceLimit":20,"InsuranceUsed":1,
               "BonusesExpirationTime":2000000)");
        EXPECT_EQ(String::Join("\n", Story()), "2000: active, 3 items, insured 0/20, back [2:1][35:5][1:4]")
            << discount;
    }
}

TEST_F(SubscriptionTest, APeriodWithoutALengthPaysOnlyOnce) {
    // Replaces the settings from the constructor with some that lack PeriodInDays. The rest of the
    // insurance is still paid out, 1 + 19 = 20, but no items come and the limit drops to 0, so
    // nothing is left to pay later.
    SetFeatures({SignInParameter<SubscriptionSettings>("sub", R"({"Enabled":1})")});
    Start(
        R"("IsActive":1,"SubscriptionType":2,"ExpirationDate":99000000,"InsuranceLimit":20,"InsuranceUsed":1,
           "BonusesExpirationTime":2000000)");
    EXPECT_EQ(String::Join("\n", Story()), "2000: active, 0 items, insured 20/0, back [2:1][35:4][1:1]");
}

TEST_F(SubscriptionTest, TheLastPeriodGoesOnAfterThePaidTime) {
    Start(
        R"("IsActive":1,"SubscriptionType":2,"ExpirationDate":1500000,"InsuranceLimit":20,"InsuranceUsed":18,
           "BonusesExpirationTime":2000000)");
    // The paid time ends at second 1500, which suspends the subscription but keeps its insurance.
    // At second 2000 the remaining 2 are spent. The spy at 5 and a tank at 3 are too dear and are
    // passed over for a soldier at 2.
    EXPECT_EQ(String::Join("\n", Story()), "1500: WaitingForExtend, 0 items, insured 18/20, back \n"
                                           "2000: WaitingForExtend, 0 items, insured 20/0, back [1:1]");
}

TEST_F(SubscriptionTest, ARefundEndsIt) {
    Start(R"("IsActive":0,"SubscriptionType":2,"ExpirationDate":99000000,"RefundTime":1700000)");
    // The event comes at the time of the refund and not at the expiration date. No insurance is
    // left over, so no troops return.
    EXPECT_EQ(String::Join("\n", Story()), "1700: Refund, 0 items, insured 0/0, back ");
}

}
}
