#include <sstream>

#include "json/JsonMain.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/market/GachaChestCommands.h"
#include "model/market/GiftApplyCodeCmd.h"
#include "model/market/ImprovementCommands.h"
#include "model/market/LoyaltyCommands.h"
#include "model/market/PromotionCommands.h"
#include "model/market/SessionChestCommands.h"
#include "model/market/SkinCommands.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/TroopsTypeId.h"
#include "services/errors/ErrorCode.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

/// Everything on the market, but for items: those are tried one by one elsewhere.
class MarketServerTest : public GameServerFixture {
protected:
    MarketServerTest() {
        server.Post("give", R"({"GoldMoney": 100000, "BlackCrystals": 1000})");
        SignIn();
        // Work ends at whole seconds from the first time on that its speed was reckoned.
        EXPECT_EQ(Do(New<BuyCaravansCapacityBoostCmd>(static_cast<CaravansCapacityBoostTypeId>(1))), Done);
    }

    /// Where the client's player isn't as the server's. That one numbers chests by itself, and keeps empty lists and boxes.
    std::vector<std::string> Differences() const {
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        player->GameData = AppModel::ReadUser().RawGameData();
        std::istringstream answer(server.Post("compare/state", std::string(JsonMain::ToJsonStr(player))));
        std::vector<std::string> differences;
        for (std::string line; std::getline(answer, line);) {
            const auto has = [&](const char* part) { return line.find(part) != line.npos; };
            if (has(".g.") && !has(".g.cp.l ") && !has("lost: []") && !has("lost: {'c': 0,")) differences.push_back(line);
        }
        return differences;
    }

    static Ref<BuyBlackMarketOfferInput> Soldiers(int32_t count) {
        auto offer = New<BuyBlackMarketOfferInput>();
        offer->TypeId = static_cast<int32_t>(TroopsTypeId::InfantryUnit1);
        offer->Number = count;
        return offer;
    }
    static std::vector<std::pair<const char*, std::function<int32_t()>>> Deeds() {
        const auto skins = StaticData::Current()->SectorSkinTypes;
        return {
            {"items", [] { return Do(New<BuyBlackMarketItemCmd>(303, false, 3)); }},
            {"an item used at once", [] { return Do(New<BuyBlackMarketItemCmd>(7000, true, 1)); }},
            {"troops", [] { return Do(New<BuyBlackMarketOfferCmd>(Soldiers(20))); }},
            {"caravans", [] { return Do(New<BuyCaravansCapacityBoostCmd>(static_cast<CaravansCapacityBoostTypeId>(1))); }},
            {"experience", [] { return Do(New<BuyExperienceCmd>()); }},
            {"skill points", [] { return Do(New<BuySkillPointsCmd>(2)); }},
            {"a look", [=] { return Do(New<BuySectorSkinCmd>(skins[0])); }},
            {"wearing it", [=] { return Do(New<SelectSectorSkinCmd>(skins[0]->Id)); }},
            {"a chest", [] { return Do(New<OpenGachaChestCmd>(18003, std::nullopt)); }},
            {"all chests", [] { return Do(New<OpenGachaChestCmd>()); }},
            {"an expired chest", [] { return Do(New<RemoveExpiredGachaChestCmd>(1)); }},
            {"all expired chests", [] { return Do(New<RemoveExpiredGachaChestCmd>()); }},
            {"a free pack", [] { return Do(New<GetFreeOfferCmd>(1)); }},
            {"its first prize", [] { return Do(New<TakeRetentionPackPrizeCmd>(1)); }},
            {"the prize of a day", [] { return Do(New<GiveLoyaltyProgramPrizeCmd>(List<int32_t>{1})); }},
            {"the prizes seen", [] { return Do(New<SetLoyalityViewedDataCmd>()); }},
            {"a prize", [] { return Do(New<CalculateRewardCmd>()); }},
            {"taking it", [] { return Do(New<ClaimSessionChestRewardCmd>()); }},
            {"a short look", [] { return Do(New<ActivateTemporarySkinCmd>(11)); }},
            {"a gift", [] { return Do(New<GiftApplyCodeCmd>("WELCOME")); }},
        };
    }

    const TestFolder folder;
    const Ref<SteppedClock> clock = New<SteppedClock>();  // the server's stands still too
    const Using<SteppedClock> usingClock{clock};
};

TEST_F(MarketServerTest, WhatThePlayerDoesIsAsOnTheServer) {
    for (const auto& [name, deed] : Deeds()) {
        server.Post("faults", R"([{"Code": 5, "Count": 0}])");
        EXPECT_EQ(deed(), 5) << name;
        server.Post("faults", "[]");
        EXPECT_THAT(Differences(), testing::IsEmpty()) << name << " was refused";
        EXPECT_EQ(deed(), Done) << name;
        EXPECT_THAT(Differences(), testing::IsEmpty()) << name;
    }
}

/// Nothing is given twice then.
TEST_F(MarketServerTest, AnswersMayBringTheWholeState) {
    for (const auto& [name, deed] : Deeds()) {
        server.Post("give", R"({"GoldMoney": 1})");
        EXPECT_EQ(deed(), Done) << name;
        EXPECT_THAT(Differences(), testing::IsEmpty()) << name;
    }
}

TEST_F(MarketServerTest, DaysLaterItIsStillTheSame) {
    const auto pass = [this](int hours) {
        server.Post("clock", "{\"Advance\": \"" + std::to_string(hours) + "h\"}");
        clock->Advance(TimeSpan::FromHours(hours));
    };
    constexpr int32_t VipPoints = 606, Pack = 1;
    EXPECT_EQ(Do(New<BuyBlackMarketItemCmd>(VipPoints, true, 1)), Done);
    EXPECT_EQ(Do(New<GetFreeOfferCmd>(Pack)), Done);
    for (int day = 0; day < 3; ++day) {
        EXPECT_EQ(Do(New<TakeRetentionPackPrizeCmd>(Pack)), Done);
        pass(7);  // VIP still lasts
        EXPECT_EQ(Do(New<RemoveAllExpiredItemsCmd>()), Done);
        EXPECT_THAT(Differences(), testing::IsEmpty()) << day;
        pass(17);
        EXPECT_EQ(Do(New<OpenExpiredGachaChestsCmd>()), Done);
        EXPECT_THAT(Differences(), testing::IsEmpty()) << day;
    }
}

TEST_F(MarketServerTest, AWrongGiftCodeIsAnError) {
    EXPECT_EQ(Do(New<GiftApplyCodeCmd>("WELCOMM")), static_cast<int32_t>(ErrorCode::Gift_BadCode));
    EXPECT_EQ(Do(New<GiftApplyCodeCmd>("WELCOME")), Done);
}

}
}
