#include <random>
#include <sstream>
#include <thread>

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
#include "model/player/Normalizer.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/TroopsTypeId.h"
#include "net/ErrorCode.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

/// What the player does on the market; items are tried one by one elsewhere.
class MarketServerTest : public GameServerFixture {
protected:
    MarketServerTest() {
        server.Post("give", R"({"GoldMoney": 100000, "BlackCrystals": 1000})");
        SignIn();
        // Work ends at whole seconds from the first time on that its speed was reckoned.
        EXPECT_EQ(Do(New<BuyCaravansCapacityBoostCmd>(static_cast<CaravansCapacityBoostTypeId>(1))), Done);
    }

    /// Where the client's player isn't as the server's. That one numbers chests by itself, and keeps empty lists and
    /// boxes.
    std::vector<std::string> Differences() const {
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        player->GameData = AppModel::ReadUser().RawGameData();
        std::istringstream answer(server.Post("compare/state", std::string(JsonMain::ToJsonStr(player))));
        std::vector<std::string> differences;
        for (std::string line; std::getline(answer, line);) {
            const auto has = [&](const char* part) { return line.find(part) != line.npos; };
            if (has(".g.") && !has(".g.cp.l ") && !has("lost: []") && !has("lost: {'c': 0,"))
                differences.push_back(line);
        }
        return differences;
    }

    static Ref<BuyBlackMarketOfferInput> Soldiers(int32_t count) {
        auto offer = New<BuyBlackMarketOfferInput>();
        offer->TypeId = static_cast<int32_t>(TroopsTypeId::InfantryUnit1);
        offer->Number = count;
        return offer;
    }
    /// Gives the code that it is refused with, or `Done`; that at once while deeds queue up.
    template <class TCmd>
    int32_t Perform(const Ref<TCmd>& cmd) {
        if (!queues) return Do(cmd);
        ++open;
        cmd->DisableErrorPopup()->SwitchNotifierToSyncMode()->IfOver([this] { --open; })->Execute();
        return Done;
    }
    std::vector<std::pair<const char*, std::function<int32_t()>>> Deeds() {
        const auto skins = StaticData::Current()->SectorSkinTypes;
        return {
            {"items", [this] { return Perform(New<BuyBlackMarketItemCmd>(303, false, 3)); }},
            {"an item used at once", [this] { return Perform(New<BuyBlackMarketItemCmd>(7000, true, 1)); }},
            {"VIP", [this] { return Perform(New<BuyBlackMarketItemCmd>(606, true, 1)); }},
            {"more titanite", [this] { return Perform(New<BuyBlackMarketItemCmd>(204, true, 1)); }},
            {"uranium", [this] { return Perform(New<BuyBlackMarketItemCmd>(2020, false, 2)); }},
            {"using it", [this] { return Perform(New<ActivateBlackMarketItemCmd>(2020, 1)); }},
            {"troops", [this] { return Perform(New<BuyBlackMarketOfferCmd>(Soldiers(20))); }},
            {"caravans",
             [this] { return Perform(New<BuyCaravansCapacityBoostCmd>(static_cast<CaravansCapacityBoostTypeId>(1))); }},
            {"experience", [this] { return Perform(New<BuyExperienceCmd>()); }},
            {"skill points", [this] { return Perform(New<BuySkillPointsCmd>(2)); }},
            {"a look", [=, this] { return Perform(New<BuySectorSkinCmd>(skins[0])); }},
            {"wearing it", [=, this] { return Perform(New<SelectSectorSkinCmd>(skins[0]->Id)); }},
            {"a chest", [this] { return Perform(New<OpenGachaChestCmd>(18003, std::nullopt)); }},
            {"all chests", [this] { return Perform(New<OpenGachaChestCmd>()); }},
            {"an expired chest", [this] { return Perform(New<RemoveExpiredGachaChestCmd>(1)); }},
            {"all expired chests", [this] { return Perform(New<RemoveExpiredGachaChestCmd>()); }},
            {"what is over", [this] { return Perform(New<RemoveAllExpiredItemsCmd>()); }},
            {"chests that are", [this] { return Perform(New<OpenExpiredGachaChestsCmd>()); }},
            {"a free pack", [this] { return Perform(New<GetFreeOfferCmd>(1)); }},
            {"its first prize", [this] { return Perform(New<TakeRetentionPackPrizeCmd>(1)); }},
            {"the prize of a day", [this] { return Perform(New<GiveLoyaltyProgramPrizeCmd>(List<int32_t>{1})); }},
            {"the prizes seen", [this] { return Perform(New<SetLoyalityViewedDataCmd>()); }},
            {"a prize", [this] { return Perform(New<CalculateRewardCmd>()); }},
            {"taking it", [this] { return Perform(New<ClaimSessionChestRewardCmd>()); }},
            {"a short look", [this] { return Perform(New<ActivateTemporarySkinCmd>(11)); }},
            {"a gift", [this] { return Perform(New<GiftApplyCodeCmd>("WELCOME")); }},
        };
    }

    bool queues = false;
    std::atomic<int32_t> open = 0;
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

/// Some are refused, with those behind them; some answers bring the whole state; and hours pass.
TEST_F(MarketServerTest, AnyOrderComesToTheSame) {
    const auto deeds = Deeds();
    queues = true;
    std::minstd_rand random(7);
    for (int32_t round = 0; round < 40; ++round) {
        std::string names = std::to_string(round);
        if (const auto minutes = random() % 900; minutes < 300) {
            server.Post("clock", R"({"Advance": ")" + std::to_string(minutes) + R"(m"})");
            clock->Advance(TimeSpan::FromMinutes(static_cast<double>(minutes)));
            auto user = AppModel::EditUser();
            Normalizer::Normalize(user);
        }
        if (random() % 3) server.Post("faults", R"([{"Code": 5, "Skip": )" + std::to_string(random() % 4) + "}]");
        if (random() % 3 == 0) server.Post("give", R"({"GoldMoney": 1})");
        for (int32_t i = 0; i < 5; ++i) {
            const auto& [name, deed] = deeds[random() % deeds.size()];
            names += std::string(", ") + name;
            deed();
        }
        while (open) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        server.Post("faults", "[]");
        Do(New<SetLoyalityViewedDataCmd>());  // a refusal may leave the whole state to be fetched
        ASSERT_THAT(Differences(), testing::IsEmpty()) << names;
    }
}

TEST_F(MarketServerTest, AWrongGiftCodeIsAnError) {
    EXPECT_EQ(Do(New<GiftApplyCodeCmd>("WELCOMM")), static_cast<int32_t>(ErrorCode::Gift_BadCode));
    EXPECT_EQ(Do(New<GiftApplyCodeCmd>("WELCOME")), Done);
}

}
}
