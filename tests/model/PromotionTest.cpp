/*
 * Checks the offers made to a player: the daily prizes of a pack already bought, the search for
 * offers by state, type or item, and the marks that move an offer from one state to another. The
 * constructor sets the server's time, the configuration and six offers, and the tests work on
 * these through the user's promotions. The prizes depend on the calendar day, so that test moves
 * the server's clock between them. The last test also asks the command for free offers why it
 * would refuse one.
 */
#include "base/text/Format.h"
#include "model/market/PromotionCommands.h"
#include "model/market/PromotionContentManager.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferData.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

/// The time is 22:00. Offer 1 was bought, and gives a reward on each of three days. Offer 4 is closed. The other offers
/// are for sale, and offer 5 is free.
class PromotionTest : public PlayerFixture {
protected:
    PromotionTest() {
        AppModel::ServerTime().SetUtcNow(DateTime(2026, 3, 1, 22));
        Configure(R"("SceneObjectTypes":[],"BlackMarketData":{"Items":[{"Id":7},{"Id":8}]})");
        SignIn(
            R"({"Account":{"Resources":{}},"CommonData":{},"TroopsData":{"Troops":{}},"Sector":{"SectorScene":{}},
                "WorldData":{},"ConstructionData":{},
                "UserPromotionOfferData":{"PromotionOffers":[
                    {"OfferId":1,"TypeId":5,"StateId":9,"PriceId":1,"RetentionData":{"RetentionPackageId":44},
                     "Prizes":[
                         {"PrimaryPrize":{"Resources":{"GoldMoney":1}}},{"PrimaryPrize":{"Resources":{"GoldMoney":2}}},
                         {"SecondaryPrize":{"Resources":{"GoldMoney":3}}}]},
                    {"OfferId":2,"TypeId":4,"PriceId":1,"Prize":{"SecondaryPrize":{"BlackMarketItems":{"7":1}}},
                     "_interfaceSettingsJson":"{\"b\":3}"},
                    {"OfferId":3,"TypeId":1,"PriceId":1,"Prize":{"PrimaryPrize":{"BlackMarketItems":{"8":1,"7":2}}},
                     "_interfaceSettingsJson":"{\"b\":2,\"p\":4}","VirtualCurrencyType":1,"GoldMoneyPrice":10},
                    {"OfferId":4,"TypeId":2,"StateId":8,"PriceId":1,
                     "Prize":{"PrimaryPrize":{"BlackMarketItems":{"7":1}}}},
                    {"OfferId":5,"TypeId":7,"Prize":{"PrimaryPrize":{"BlackMarketItems":{"7":1}}}},
                    {"OfferId":6,"TypeId":1,"Prize":{"PrimaryPrize":{"BlackMarketItems":{"8":1}}},
                     "_interfaceSettingsJson":"{\"b\":1,\"p\":4}","VirtualCurrencyType":1,"GoldMoneyPrice":20}]}})");
        // The sign-in data has no NormalizationTime, so it is set here to the same moment as the
        // server's time.
        AppModel::EditUser().Normalization().SetTime(DateTime(2026, 3, 1, 22));
    }

    static String Ids(const List<Ref<UserPromotionOffer>>& offers) {
        return String::Join(" ", offers.Select([](const auto& offer) { return Format("{0}", offer->OfferId); }));
    }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    // This is initialized from clock, so it must stay declared after it. Members are initialized
    // before the constructor's body, so both exist when the player signs in.
    const Using<SteppedClock> usingClock{clock};
};

TEST_F(PromotionTest, APackGivesAPrizeEachDay) {
    for (int32_t day = 0; day < 3; ++day) {
        {
            // The inner block ends the life of this user before the clock moves to the next day.
            auto user = AppModel::EditUser();
            const auto offer = user.Promotions().GetOffer(1);
            const auto prize = user.Promotions().GetRetentionPackCurrentDayPrize(*offer);
            ASSERT_TRUE(prize) << day;
            // The prizes hold 1, 2 and 3 gold, which makes the total of 6 checked at the end. The
            // third one is a SecondaryPrize, so the prize of the day must be found in either part.
            EXPECT_EQ(prize->Resources->GoldMoney, day + 1);
            EXPECT_TRUE(user.Promotions().HasActiveRetentionPackPrize());
            user.Promotions().GiveRetentionPackPrize(1, *prize);
            EXPECT_FALSE(user.Promotions().HasActiveRetentionPackPrize());
            const auto wait = [&](int32_t of) {
                const auto time = user.Promotions().GetPrizeAvailabilityTime(offer->RetentionData, of);
                return time ? time->TotalHours() : -1;
            };
            if (day == 0) {
                // At 22:00 the first prize has just been taken and has no time, shown as -1. The
                // second comes at midnight, in 2 hours, and the third a day later, in 26.
                EXPECT_EQ(Format("{0} {1} {2}", wait(0), wait(1), wait(2)), "-1 2 26");
            }
        }
        // The first move is from 22:00 to 01:00, only three hours, which shows that a new date is
        // enough and a full day need not pass.
        AppModel::ServerTime().SetUtcNow(DateTime(2026, 3, 2 + day, 1));
    }
    const auto user = AppModel::ReadUser();
    EXPECT_EQ(user.Resources().Raw()->GoldMoney, 6);
    EXPECT_EQ(user.Promotions().GetOffer(1)->StateId, PromotionOfferStateId::Closed);
    // The finished pack is recorded under its TypeId, 5, by its RetentionPackageId, 44, and not by
    // its OfferId.
    EXPECT_EQ(user.RawGameData()->Get<UserPromotionOfferData>()->CompletedOffersByTypeId[5].First(), 44);
}

TEST_F(PromotionTest, OffersAreFoundByWhatTheyGive) {
    const auto user = AppModel::ReadUser();
    const auto& promotions = user.Promotions();
    EXPECT_EQ(Ids(promotions.GetActivePromotions()), "2 3 6");
    EXPECT_EQ(Ids(promotions.GetActivePromotions(PromotionOfferTypeId::FreeGift)), "5");
    EXPECT_EQ(promotions.GetOfferWithBmi(7)->OfferId, 3);  // Offer 3 comes before offer 2.
    EXPECT_EQ(promotions.GetOfferWithBmi(8)->OfferId, 3);  // Offer 6 has no price.
    std::optional<int32_t> item;
    // Offer 2 is chosen for item 7, although 8 stands first in the argument and offer 3 gives
    // both. The second argument tells which item matched.
    EXPECT_EQ(promotions.GetOfferWithBmi({8, 7}, item)->OfferId, 2);
    EXPECT_EQ(item, 7);
    EXPECT_EQ(promotions.GetPromotionIntersectionItem({7, 8}), 8);
    EXPECT_FALSE(promotions.GetOfferWithBmi(9));
    EXPECT_EQ(Ids(UserPromotionOfferExtensions::GetOrdered(promotions.GetActivePromotions())), "6 3 2");
}

TEST_F(PromotionTest, MarksNeverBringAnOfferBack) {
    auto user = AppModel::EditUser();
    auto& promotions = user.Promotions();
    using State = PromotionOfferStateId;
    // The steps build on each other: offer 2 keeps the state left by the step before, so Bought
    // and New must both leave it at IsRead.
    const struct {
        int64_t Offer;
        State Mark, Result;
    } steps[] = {{2, State::ClickedBuy, State::ClickedBuy}, {2, State::IsRead, State::IsRead},
                 {2, State::Bought, State::IsRead}, {2, State::New, State::IsRead}, {4, State::IsRead, State::Closed}};
    for (const auto& [offer, mark, result] : steps) {
        promotions.MarkOffer(offer, mark);
        EXPECT_EQ(promotions.GetOffer(offer)->StateId, result);
    }
    EXPECT_EQ(New<ActionSteps<GetFreeOfferCmd>>(2)->Refusal(), "Offer with id 2 is not free.");
    EXPECT_EQ(New<ActionSteps<GetFreeOfferCmd>>(42)->Refusal(), "No offer found with id 42.");
    EXPECT_EQ(New<ActionSteps<GetFreeOfferCmd>>(6)->Refusal(), "");
}

}
}
