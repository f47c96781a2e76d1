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

/// It is 22:00. Offer 1 is a pack of three days that was bought; the others are for sale, 5 is free.
class PromotionTest : public PlayerFixture {
protected:
    PromotionTest() {
        AppModel::ServerTime().SetUtcNow(DateTime(2026, 3, 1, 22));
        Configure(R"("sot":[],"bk":{"i":[{"i":7},{"i":8}]})");
        SignIn(R"({"a":{"r":{}},"cd":{},"td":{"r":{}},"sd":{"s":{}},"wd":{},"ad":{},"po":{"e":[
            {"i":1,"t":5,"s":9,"z":1,"a":{"p":44},"l":[{"p":{"r":{"g":1}}},{"p":{"r":{"g":2}}},{"s":{"r":{"g":3}}}]},
            {"i":2,"t":4,"z":1,"p":{"s":{"b":{"7":1}}},"isj":"{\"b\":3}"},
            {"i":3,"t":1,"z":1,"p":{"p":{"b":{"8":1,"7":2}}},"isj":"{\"b\":2,\"p\":4}","vc":1,"gp":10},
            {"i":4,"t":2,"s":8,"z":1,"p":{"p":{"b":{"7":1}}}},
            {"i":5,"t":7,"p":{"p":{"b":{"7":1}}}},
            {"i":6,"t":1,"p":{"p":{"b":{"8":1}}},"isj":"{\"b\":1,\"p\":4}","vc":1,"gp":20}]}})");
        AppModel::EditUser().Normalization().SetTime(DateTime(2026, 3, 1, 22));
    }

    static String Ids(const List<Ref<UserPromotionOffer>>& offers) {
        return String::Join(" ", offers.Select([](const auto& offer) { return Format("{0}", offer->OfferId); }));
    }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
};

TEST_F(PromotionTest, APackGivesAPrizeEachDay) {
    for (int32_t day = 0; day < 3; ++day) {
        {
            auto user = AppModel::EditUser();
            const auto offer = user.Promotions().GetOffer(1);
            const auto prize = user.Promotions().GetRetentionPackCurrentDayPrize(*offer);
            ASSERT_TRUE(prize) << day;
            EXPECT_EQ(prize->Resources->GoldMoney, day + 1);
            EXPECT_TRUE(user.Promotions().HasActiveRetentionPackPrize());
            user.Promotions().GiveRetentionPackPrize(1, *prize);
            EXPECT_FALSE(user.Promotions().HasActiveRetentionPackPrize());
            const auto wait = [&](int32_t of) {
                const auto time = user.Promotions().GetPrizeAvailabilityTime(offer->RetentionData, of);
                return time ? time->TotalHours() : -1;
            };
            if (day == 0) {
                EXPECT_EQ(Format("{0} {1} {2}", wait(0), wait(1), wait(2)), "-1 2 26");
            }
        }
        AppModel::ServerTime().SetUtcNow(DateTime(2026, 3, 2 + day, 1));
    }
    const auto user = AppModel::ReadUser();
    EXPECT_EQ(user.Resources().Raw()->GoldMoney, 6);
    EXPECT_EQ(user.Promotions().GetOffer(1)->StateId, PromotionOfferStateId::Closed);
    EXPECT_EQ(user.RawGameData()->Get<UserPromotionOfferData>()->CompletedOffersByTypeId[5].First(), 44);
}

TEST_F(PromotionTest, OffersAreFoundByWhatTheyGive) {
    const auto user = AppModel::ReadUser();
    const auto& promotions = user.Promotions();
    EXPECT_EQ(Ids(promotions.GetActivePromotions()), "2 3 6");
    EXPECT_EQ(Ids(promotions.GetActivePromotions(PromotionOfferTypeId::FreeGift)), "5");
    EXPECT_EQ(promotions.GetOfferWithBmi(7)->OfferId, 3);  // its tab comes first
    EXPECT_EQ(promotions.GetOfferWithBmi(8)->OfferId, 3);  // the other one costs nothing
    std::optional<int32_t> item;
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
