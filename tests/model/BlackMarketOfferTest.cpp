#include "base/text/Format.h"
#include "model/economy/DrawingWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/sector/Troops.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

constexpr int32_t Infantry = 1, Tanks = 17, Technology = 300, Drawing = 400, Turret = 122;

class BlackMarketOfferTest : public PlayerFixture {
protected:
    BlackMarketOfferTest() {
        Configure(R"("sot":[{"i":1,"ti":{"g":0,"k":0,"lc":[{"c":50}]}},{"i":17,"ti":{"g":1,"k":0,"lc":[{"c":1}]}},
            {"i":300,"ci":{},"si":{"lc":[{}]}},{"i":400,"dc":{"p":4,"c":{"g":7}}},
            {"i":122,"gi":{},"bi":{"g":3,"k":0,"lc":[{}]},"si":{"l":9,"lc":[{"p":{"g":25}}]}}],
            "mdo":9,"ld":{"p":[]},"bk":{"lt":5,"tc":2,"dc":1,"bc":1,"t":{"300":7},"l":{"122":1},"b":[[122]],
            "a":[{"t":1,"m":10,"c":100,"p":{"g":1}}]})");
    }
    static void Start(int32_t level = 7) {
        AppModel::Reset();
        SetFeatures(List<String>::New());
        SignIn(
            (R"({"t":60000500,"td":{"r":{}},"hd":{"tl":[{"t":300}]},"ad":{},"cp":{},"sd":{"s":{"o":[]}},"cd":{},"wd":{},
            "bm":{},"pd":{},"a":{"r":{"g":50},"l":)" +
             std::to_string(level) + "}}")
                .c_str());
    }
    static String Buy(int32_t typeId, int32_t number, std::optional<int32_t> position = 4) {
        const auto input = New<BuyBlackMarketOfferInput>();
        input->TypeId = typeId;
        input->Number = number;
        input->XPos = input->YPos = position;
        input->SlotId = 0;
        return New<ActionSteps<BuyBlackMarketOfferCmd>>(input)->Try([] {
            const auto user = AppModel::ReadUserOrUseCurrent();
            return Format("{0} gold, {1} men, {2} drawings, {3} turrets", user.Resources().Raw()->GoldMoney,
                          user.Troops().TroopsCount(), user.BlackMarket().DrawingsPurchasesCount(),
                          user.BlackMarket().GetPurchasedSceneObjectsCount(Turret));
        });
    }
};

TEST_F(BlackMarketOfferTest, GivesWhatIsBought) {
    Start();
    EXPECT_EQ(Buy(Infantry, 20), "30 gold, 20 men, 0 drawings, 0 turrets");
    EXPECT_EQ(Buy(Drawing, 3), "43 gold, 0 men, 1 drawings, 0 turrets");
    EXPECT_EQ(Buy(Turret, 1), "25 gold, 0 men, 0 drawings, 1 turrets");
}

TEST_F(BlackMarketOfferTest, SellsOnlySoMuch) {
    Start();
    EXPECT_EQ(Buy(Infantry, 5), "Invalid troops count set");
    EXPECT_EQ(Buy(Infantry, 60), "Not enought resources");
    EXPECT_EQ(Buy(Tanks, 1), "Not for sale");
    EXPECT_EQ(Buy(Drawing, 4), "Wrong part number");
    EXPECT_EQ(Buy(Turret, 1, std::nullopt), "Building position should be set");
    EXPECT_EQ(Buy(Technology, 1), "Can buy only troops or drawings or buildings.");
    Start(4);
    EXPECT_EQ(Buy(Infantry, 20), "Too low user level to buy offer");
}

}
}
