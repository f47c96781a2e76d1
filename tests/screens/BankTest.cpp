/*
 * Signs in a player with four offers and checks what the bank makes of them: which are listed,
 * with which picture, prizes and prices. The constructor sets up the language, the features and
 * the configuration before the sign-in, and the tests then read the offers from the signed-in
 * player. Language and view model are shared by the whole process, so the destructor clears them
 * for the next test.
 */
#include "base/text/Format.h"
#include "model/market/PromotionContentManager.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOffer.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/UserPrize.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "screens/bank/OfferButtons.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/bank/OfferTexts.h"
#include "screens/bank/PromotionPackContext.h"
#include "services/text/LocalizerWrapper.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"
#include "system/Device.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/RefreshableContextQueue.h"

namespace vantrel {
namespace {

/// Offer 1 sells a skin. Offer 2 was bought and gives prizes on two days. Offer 3 is free.
class BankTest : public PlayerFixture {
protected:
    BankTest() {
        const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
        english->Init("en");
        Localizer::Init(english);
        SetFeatures({"bmi_limit_additional_worker_in_rewards"});
        // Item 9000 builds three buildings of level 2. The levels are a list that starts with an
        // empty entry for level 1, so each building brings 250 points.
        Configure(
            R"("SceneObjectTypes":[{"Id":202,"BuildingInfo":{"LevelInfos":[{},{"DefenceBonusPoints":250}]}}],
               "BlackMarketData":{"Items":[
                   {"Id":5102},{"Id":9000,"FortificationPackData":{"NewLevel":2,"BuildingsToBuild":{"1":3}}}]},
               "ConstructionData":{
                   "ExtraWorkerPrices":[],"MaxAdditionalWorkersCount":2,"MaxAdditionalResearchersCount":2,
                   "MaxAdditionalInventoryDestroyersCount":2})");
        SignIn(
            R"({"NormalizationTime":60000500,"Account":{"Resources":{}},"CommonData":{},"TroopsData":{"Troops":{}},
                "Sector":{"SectorScene":{}},"WorldData":{},"ConstructionData":{},"CitySkinsData":{},
                "BlackMarketData":{"BoxesItems":{"7001":{"Count":1}}},
                "UserPromotionOfferData":{"PromotionOffers":[
                    {"OfferId":1,"TypeId":2,"GivenTime":100,"PriceId":1,"_interfaceSettingsJson":"{\"b\":3,\"ii\":9}",
                     "Prize":{"PrimaryPrize":{"TemporarySkins":[{"SkinTemplateId":3,"SkinTypeId":30}]}}},
                    {"OfferId":2,"TypeId":5,"GivenTime":200,"StateId":9,"PriceId":1,"RetentionData":{},
                     "Prizes":[
                         {"PrimaryPrize":{"BlackMarketItems":{"7":50}},
                          "SecondaryPrize":{"BlackMarketItems":{"7":100,"8":1}}},
                         {"PrimaryPrize":{"BlackMarketItems":{"7":50}},
                          "SecondaryPrize":{"BlackMarketItems":{"7":100}}}]},
                    {"OfferId":3,"TypeId":5,"GivenTime":300,"RetentionData":{},
                     "Prizes":[{"PrimaryPrize":{"Resources":{"GoldMoney":1}}}]},
                    {"OfferId":4,"TypeId":1,"GivenTime":400,"PriceId":2,"TriggerData":{"TriggerEventType":21},
                     "Prize":{
                         "PrimaryPrize":{"Resources":{"GoldMoney":1}},
                         "SecondaryPrize":{"BlackMarketItems":{"9000":1}}}}]}})");
    }
    ~BankTest() override {
        AppViewModel::Reset();
        Localizer::Init(nullptr);
    }

    // Gives the ids in the order in which the bank lists the offers, so the tests check both the
    // choice and the sequence.
    static String Offered() {
        const auto offers = OfferPacksHelper::GetFilteredPromotions(AppModel::ReadUser());
        return String::Join(" ", offers.Select([](const auto& offer) { return Format("{0}", offer->OfferId); }));
    }

    const Using<Device> device{New<Device>()};  // This device has no store.
};

TEST_F(BankTest, NobodyIsOfferedWhatHeHas) {
    // Offer 3 has no price and is not listed. The order is not that of the data, where offer 4
    // comes last.
    EXPECT_EQ(Offered(), "4 1 2");
    const auto skin = New<TemporarySkin>();
    skin->SkinTypeId = 30;
    skin->SkinTemplateId = 3;
    // Type 30 and template 3 are what offer 1 sells, so that offer disappears and the others keep
    // their order.
    AppModel::EditUser().Sector().AddTemporarySkin(skin, 1);
    EXPECT_EQ(Offered(), "4 2");
}

TEST_F(BankTest, AnOfferIsShownWithItsOwnIconOnceThatIsKnown) {
    SetFeatures({SignInParameter<PromotionOfferTabSettings>("promotion_offer_tab_settings",
                                                            R"({"MainSceneIcons":[3],"MainSceneIconsLimit":1})")});
    // Builds the buttons anew at each call, so that a later call sees content that has arrived in
    // between.
    const auto picture = [] {
        auto buttons = List<SideButton>::New();
        OfferButtons::AddTo(buttons, AppModel::ReadUser());
        return buttons.Last().Picture;
    };
    // No content has arrived yet, so the button has the general price tag. The update below gives
    // image 9 its name, and the offer's own icon appears.
    EXPECT_EQ(picture(), "Pictures/Places/PriceTag");
    AppModel::Promotions().Content->Update(
        *FromNames<PromotionContent>(R"({"Images":[{"Id":9,"Name":"SaleIcon"}]})"));
    EXPECT_EQ(picture(), "SaleIcon");
}

TEST_F(BankTest, AllDaysOfAPackAreOnePrize) {
    const auto prize = OfferPacksHelper::MergeUnitedPrizes(*AppModel::ReadUser().Promotions().GetOffer(2));
    // Item 7 is in both parts on both days: 50 + 100 + 50 + 100 = 300. The sum stands in the
    // primary prize alone, and only item 8 remains in the secondary one.
    EXPECT_EQ(ToNames(prize->PrimaryPrize->BlackMarketItems), R"({"7":300})");
    EXPECT_EQ(ToNames(prize->SecondaryPrize->BlackMarketItems), R"({"8":1})");
}

TEST_F(BankTest, WhatThePlayerCouldNotUseIsNotShown) {
    const auto user = AppModel::ReadUser();
    const auto skips = [&](TrophyTypes type) { return OfferPacksHelper::ShopHides(user, type, nullptr, 1); };
    EXPECT_TRUE(skips(TrophyTypes::TemporaryResearcher));  // The player already has such an item.
    EXPECT_TRUE(skips(TrophyTypes::UpgradedWorker));       // The city of the future is closed.
    EXPECT_TRUE(skips(TrophyTypes::SubscriptionBonus));
    // The configuration allows two additional workers and the player's construction data is empty,
    // so one more is still of use.
    EXPECT_FALSE(skips(TrophyTypes::Worker));
    EXPECT_FALSE(skips(TrophyTypes::TimeBoost));
}

TEST_F(BankTest, AnOfferOfFortificationsTellsHowMuchTheyDefend) {
    const auto pack = New<PromotionPackContext>();
    {
        const auto user = AppModel::ReadUser();
        pack->Set(New<OfferData>(user, user.Promotions().GetOffer(4)));
    }
    pack->Enable();
    // Runs the waiting refresh by hand, for at most ten seconds, because the values below are
    // filled in by it.
    AppViewModel::RefreshQueue()->TryRefresh(TimeSpan::FromSeconds(10));
    EXPECT_EQ(pack->FortificationLevel.Value(), "2");
    EXPECT_EQ(pack->ItemsDefence.Value(), "0");
    // Three buildings with 250 points each make 750, and 100 points are one percent.
    EXPECT_EQ(pack->ItemsDefenceBonus.Value(), "+7.5%");
    // The offer contains gold and item 9000, but only one entry is listed.
    EXPECT_EQ(pack->Items->Count(), 1);
    EXPECT_EQ(pack->SpecialItems->Count(), 0);
}

TEST_F(BankTest, TheOldPriceIsInTheStoresCurrency) {
    const auto product = New<IapProduct>();
    product->ProductId = "pack";
    product->Amount = 1.99;
    product->AmountOld = 3.99;
    AppModel::Payments().LoadStore({product}, nullptr);
    // The product has no price text from a store yet, so its own amount is shown in dollars.
    EXPECT_EQ(OfferTexts::GetPrice(product), "1.99 USD");
    EXPECT_EQ(OfferTexts::GetOldPrice(product), "3.99 USD");
    product->Price = "149.00 RUB";
    // The old price is the store's price times 2. The exact ratio of 3.99 to 1.99 is about 2.005
    // and would give 298.75.
    EXPECT_EQ(OfferTexts::GetOldPrice(product), "298.00 RUB");
    product->Price = "$1.49";
    // Here the currency stands in front of the number. Such a price is not converted, and the
    // product's own old amount in dollars is shown.
    EXPECT_EQ(OfferTexts::GetOldPrice(product), "3.99 USD");
    EXPECT_EQ(OfferTexts::GetPrice(nullptr), "");

    // Numbers use the format of the game's language, not of the device.
    const auto german = New<LocalizerWrapper>(Culture::Of("de-DE"));
    german->Init("de");
    Localizer::Init(german);
    // In German the point groups the thousands and the comma starts the decimals, so this is
    // 1490.50, and twice that is 2981.00. Read the English way, the amount would be wrong.
    product->Price = "1.490,50 RUB";
    EXPECT_EQ(OfferTexts::GetOldPrice(product), "2.981,00 RUB");
}

}
}
