/*
 * Checks trade offers against the local server: what an offer takes from the player, how he gets
 * it back and which offers are refused. Own() and OnServer() pass the client's and the server's
 * data through the same Describe(), so equal strings mean that both agree on titanite and offers.
 * Do() runs a command to its end and turns the outcome into a number to compare with an error
 * code.
 */
#include "base/text/Format.h"
#include "extras/commands/TradingCommands.h"
#include "json/JsonMain.h"
#include "model/economy/TradingWrapper.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserWorldData.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/ShopSettings.h"
#include "net/ErrorCode.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

class TradingServerTest : public GameServerFixture {
protected:
    TradingServerTest() {
        // The limits come with the sign-in. Two offers and a capacity of 5000 leave room for the
        // single offers of 900 or 1000 below, so these limits aren't what refuses them.
        SignIn({SignInParameter<TradingOfferSettings>(
            "stto", R"({"Enabled":1,"TradingOfferLimit":2,"TradingCapacityLimit":5000})")});
    }

    // Either side may be null. Its payload is still made but has no resources, which is how a test
    // offers something for nothing in particular.
    static Ref<TradingOffer> Offer(const Ref<Resources>& given, const Ref<Resources>& wanted) {
        const auto payload = [](const Ref<Resources>& resources) {
            const auto payload = New<TradingPayload>();
            payload->Resources = resources;
            return payload;
        };
        const auto offer = New<TradingOffer>();
        offer->OfferInfo = payload(given);
        offer->SearchInfo = payload(wanted);
        return offer;
    }
    /// Returns the player's titanite and trade offers.
    static String Describe(const UserGameData& data) {
        // Gives, for example, "5000; 12: 900 for 600, 1 caravans", where 12 is the offer's id.
        // Only offered titanite and wanted uranium are shown. The player's titanite is rounded, so
        // small fractions don't make two descriptions differ.
        auto parts = List<String>::New();
        for (const auto& offer : data.TradingCenter->Offers)
            parts.Add(Format("; {0}: {1} for {2}, {3} caravans", offer->Id, offer->OfferInfo->Resources->Titanite,
                             offer->SearchInfo->Resources->Uranium, offer->OfferInfo->NumberOfCaravans));
        return Format("{0}{1}", std::round(data.Account->Resources->Titanite), String::Join("", parts));
    }
    static String Own() { return Describe(*AppModel::ReadUser().RawGameData()); }
    // Fetches and parses the server's state at each call, so it shows what the commands before it
    // have changed there.
    String OnServer() const { return Describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData); }
    /// Executes a command. Returns the error code if the server refuses it, or -1.
    template <class TCmd>
    static int32_t Do(const Ref<TCmd>& cmd) {
        cmd->DisableErrorPopup();
        const auto fault = Run(cmd)->Response()->FaultDto;
        // Using -1 for success keeps it apart from every code in ErrorCode that is zero or more.
        return fault ? fault->Code : -1;
    }

    const Using<SteppedClock> clock{New<SteppedClock>()};  // The server's clock stands still too.
};

TEST_F(TradingServerTest, WhatIsOfferedLeavesThePlayerUntilHeTakesItBack) {
    const auto before = Own();
    const auto add = [] {
        return Do(New<OfferAddCmd>(Offer(Resources::FromTitanite(900), Resources::FromUranium(600))));
    };
    // This fault hits one call: the first offer is refused with 5, and the same offer succeeds
    // below.
    server.Post("faults", R"([{"Code": 5}])");
    EXPECT_EQ(add(), 5);
    EXPECT_EQ(Own(), before);
    // The daily count must be taken back along with the titanite, or refused offers would use up
    // the limit.
    EXPECT_EQ(AppModel::ReadUser().RawGameData()->WorldData->TradingOffersToday, 0);

    EXPECT_EQ(add(), -1);
    // The descriptions include the offer's id and caravans, so they are equal only if the client's
    // offer has the same ones as the server's.
    EXPECT_EQ(Own(), OnServer());
    EXPECT_THAT(std::string(Own()), testing::HasSubstr("900 for 600, 1 caravans"));
    // The capacity counts the 900 that are offered and not the 600 that are wanted.
    EXPECT_EQ(AppModel::ReadUser().RawGameData()->WorldData->TradingCapacityToday, 900);
    const auto id = AppModel::ReadUser().Trading().Offers().First()->Id;
    EXPECT_EQ(Do(New<OfferRemoveCmd>(id)), -1);
    EXPECT_EQ(Own(), before);
    EXPECT_EQ(OnServer(), before);
}

TEST_F(TradingServerTest, AFailedOfferIsGivenBackWithoutATradingCenterToo) {
    AppModel::EditUser().RawGameData()->TradingCenter = nullptr;
    // Reads the titanite alone, because Describe() would go through the TradingCenter that has
    // just been set to null.
    const auto titanite = [] {
        return Format("{0}", AppModel::ReadUser().RawGameData()->Account->Resources->Titanite);
    };
    const auto before = titanite();
    const auto offer = Offer(Resources::FromTitanite(900), Resources::FromUranium(600));
    EXPECT_NE(New<ActionSteps<OfferAddCmd>>(offer)->Try(titanite), before);
}

TEST_F(TradingServerTest, RefusesWhatTheRulesForbid) {
    using R = Resources;
    // Each case breaks a rule of its own: 2001 for 1000 is just over twice as much, the same
    // resource stands on both sides, two resources are offered at once, amounts are negative,
    // nothing is wanted, or the player lacks what he offers.
    const struct {
        Ref<R> Given, Wanted;
        ErrorCode Code;
    } cases[] = {
        {R::FromTitanite(1000), R::FromUranium(2001), ErrorCode::Trading_InvalidExchangeRate},
        {R::FromTitanite(1000), R::FromTitanite(1000), ErrorCode::Trading_SameResourcesOffered},
        {R::FromTUM(500, 500, 0), R::FromMoney(1000), ErrorCode::Trading_InvalidOffer},
        {R::FromTitanite(-1000), R::FromUranium(-1000), ErrorCode::Trading_InvalidOffer},
        {R::FromTitanite(1000), nullptr, ErrorCode::Trading_InvalidOffer},
        {R::FromBiochips(1000), R::FromUranium(1000), ErrorCode::Generic_NotEnoughResources},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Do(New<OfferAddCmd>(Offer(each.Given, each.Wanted))), static_cast<int32_t>(each.Code));

    // This offer was built here and never added, so there is nothing to accept and it counts as
    // obsolete.
    const auto others = Offer(R::FromTitanite(1000), R::FromUranium(1000));
    EXPECT_EQ(Do(New<OfferAcceptCmd>(others)), static_cast<int32_t>(ErrorCode::Trading_OfferIsObsolete));
}

}
}
