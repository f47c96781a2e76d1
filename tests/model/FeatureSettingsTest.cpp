/*
 * Turns lists of sign-in parameter strings into a FeatureSettings object and checks the typed
 * values it exposes. A string is either a bare key that works as a switch or a key, a colon and a
 * value, which may be a number, a separated list or JSON. The tests go through Read, except the
 * one that also needs referral data. A value that can't be read either falls back to a default,
 * with a message in `errors`, or throws and so stops the sign-in, depending on the key. The last
 * test takes its list from a sandbox server instead of literals.
 */
#include "model/config/StaticData.h"
#include "model/map/DynamicMinesConfiguration.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/player/Resources.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "model/settings/SignInResultDto.h"
#include "services/ServicesFixture.h"
#include "support/FromNames.h"
#include "support/SandboxServer.h"

namespace vantrel {
namespace {

class FeatureSettingsTest : public ServicesFixture {
protected:
    // Sets nothing but SignInParameters, so the other fields of the result keep their initial
    // values. A null list is passed on as it is, and one test below depends on that.
    static Ref<FeatureSettings> Read(List<String> parameters) {
        SignInResultDto result;
        result.SignInParameters = std::move(parameters);
        return New<FeatureSettings>(result);
    }
};

// The list holds two entries for global_events_range_level, and the 7 wins because it stands
// before the 9.
TEST_F(FeatureSettingsTest, AreReadByTheFirstEntryThatBeginsWithTheirKey) {
    const auto settings = Read({
        "vip",
        "unit_speed_coefficient:1.5",
        "global_events_range_level:7",
        "global_events_range_level:9",
        "cross_promo_url:http://host:80/a",
        "hospital_HealingTimePercentsInfantry:50",
        "hospital_HealingTimePercents:30",
        "clans_enabled:1",
        "disable_kayako",
        "old disabled_languages:de-DE;fr-FR",
        "Use_Old_Tower_Reinforcements_Visible_For_Min_Alliance_Rank: FALSE",
    });
    // The bare entry "vip" has to set both the flag on the settings and the one in the nested
    // record.
    EXPECT_TRUE(settings->VipEnabled && settings->Vip->Enabled);
    EXPECT_EQ(settings->UnitSpeedFactor, 1.5);
    EXPECT_EQ(settings->GlobalEventsRangeLevel, 7);
    // The address contains colons itself. Its port and path must survive, so the value can't end
    // at the second colon.
    EXPECT_EQ(settings->CrossPromoUrl, "http://host:80/a");
    // The Infantry entry stands before the exact key, so its 50 is taken and the 30 is never
    // reached. The order of the list matters here.
    EXPECT_EQ(settings->Hospital->HealingTimePercents, 50);  // The key also matches longer names.
    EXPECT_FALSE(settings->AllianceEnabled);                 // A switch must be the whole entry.
    // This switch works in reverse: its presence turns support off, and without it support is
    // available.
    EXPECT_FALSE(settings->CanUseSupport);
    // The key isn't at the start of this entry, since "old " precedes it, and yet the languages
    // are found. They are separated by semicolons.
    EXPECT_EQ(String::Join(" ", settings->DisabledLanguages), "de-DE fr-FR");
    // The value has a space in front and is in capitals. It must still come out as false and leave
    // no error.
    EXPECT_FALSE(settings->Alliance->UseOldTowerReinforcementsVisibleForMinAllianceRank);
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(FeatureSettingsTest, HaveDefaultsForWhatIsMissingOrUnreadable) {
    const auto settings = Read({
        "unit_speed_coefficient:fast",
        "saleable_experience_crystal_price:2.5:more",
        "saleable_experience_min_price:cheap",
        "cvc_settings:{broken",
        "sub:{broken",
        "fcs:[]",
        "future_losses_resurrection_percents:5",
    });
    // "fast" isn't a number, so the factor becomes the neutral 1 and not 0, which would stop the
    // units.
    EXPECT_EQ(settings->UnitSpeedFactor, 1);
    // For this number the text after the second colon is dropped: "2.5:more" gives 2.5.
    EXPECT_EQ(settings->BlackMarket->SaleableExperienceCrystalPrice, 2.5);
    EXPECT_EQ(settings->BlackMarket->SaleableExperienceMinPrice, 0);
    EXPECT_FALSE(settings->CvCTournamentSettings->Enabled);
    // The separate entry says 5, but it has no effect next to "fcs:[]", and the value stays 0.
    EXPECT_EQ(settings->FutureCity->FutureLossesResurrectionPercents, 0);
    // Broken JSON still leaves a record here, not a null reference.
    EXPECT_TRUE(settings->Subscriptions);
    // Seven entries lead to four errors, so a value can be cut or replaced by a default without a
    // message.
    EXPECT_EQ(errors.size(), 4u);

    // From here on the checks concern keys that the list doesn't contain. Some switches are on by
    // default, so a test for false would not fit them all.
    EXPECT_TRUE(settings->CanUseSupport && settings->ViberLoginEnabled && settings->InventoryChestsDisabled);
    EXPECT_TRUE(settings->Trading->Enabled && !settings->Trading->TradingOfferLimitEnabled());
    // Without a "us" entry the period is zero. An entry that merely leaves the period out gives
    // one minute, as the next test shows, so the two kinds of default differ.
    EXPECT_EQ(settings->Unit->CancellationPeriod, TimeSpan::Zero());
    EXPECT_EQ(settings->Unit->ReconMovingBoost(), 1);
    EXPECT_FALSE(settings->Occupation->Enabled);
    EXPECT_EQ(settings->AllianceHelp->ResourcesHelpLimit->ConstructionItems, 0);
    // The limit for money is close to the largest double, about 1.8e308, which amounts to no
    // limit. The limit for construction items is 0.
    EXPECT_GT(settings->AllianceHelp->ResourcesHelpLimit->Money, 1e308);
    EXPECT_EQ(settings->DynamicMines->GetMiningDelayHours(), -1);
    EXPECT_EQ(settings->PromotionOffers->DetailedViewItemsCount, 2);
    // The first half accepts null as well as empty. The second half rules out null, so callers can
    // iterate over the list.
    EXPECT_TRUE(settings->DisabledLanguages.IsNullOrEmpty() && settings->DisabledLanguages);
    EXPECT_FALSE(settings->LocalStorage->Enabled);
}

TEST_F(FeatureSettingsTest, FillRecordsWithWhatTheirJsonLeavesOut) {
    const auto settings = Read({
        SignInParameter<DragonSettings>("ds", R"({"Enabled":1})"),
        SignInParameter<UnitSettings>("us", R"({"_reconMovingBoost":3})"),
        "occ:{}",
        SignInParameter<ExternalSlotsSettings>(
            "external_slots_settings", R"({"Enabled":1,"SlotUnlockLevels":[5,10],"AdditionalSlotsCountLimit":2})"),
        SignInParameter<AllianceEventSettings>("aec", R"({"ChallengeDurationHours":72})"),
        "local_storage:1.5;30",
        "min_rate_level:7",
        "disabled_virality_achievements:[30,29]",
        "generals_raid_reward_start_time:1000",
    });
    EXPECT_TRUE(settings->Dragon->Enabled);
    EXPECT_EQ(settings->Dragon->MaxHits, 6);
    EXPECT_EQ(settings->Unit->ReconMovingBoost(), 3);
    EXPECT_EQ(settings->Unit->CancellationPeriod, TimeSpan::FromMinutes(1));
    // An empty JSON object is enough to turn this feature on, whereas without the entry it is off.
    EXPECT_TRUE(settings->Occupation->Enabled);
    EXPECT_EQ(settings->ExternalSlots->BaseSlotsCountLimit(), 2);
    EXPECT_FALSE(settings->ExternalSlots->BuildingsEnabled());
    EXPECT_EQ(settings->AllianceEvent->ChallengeDurationHours, 72);
    EXPECT_EQ(settings->AllianceEvent->RaidedResourcesFactor, 0.001);
    // The entry "1.5;30" holds two numbers in a fixed order: the factor and then the interval in
    // minutes.
    EXPECT_EQ(settings->LocalStorage->LocalStorageFactor, 1.5);
    EXPECT_EQ(settings->LocalStorage->MinimumCollectionIntervalMinutes, 30);
    EXPECT_EQ(settings->Rate->RateLevel, 7);
    EXPECT_TRUE(settings->Achievement->AllViralityAchievementsDisabled());
    // The number counts milliseconds since the Unix epoch, so 1000 is one second after the start
    // of 1970.
    EXPECT_EQ(settings->Generals->RaidRewardStartTime, DateTime(1970, 1, 1, 0, 0, 1));
}

TEST_F(FeatureSettingsTest, StopTheSignInWhenTheGameCantDoWithoutAValue) {
    // Each parameter is read alone, so that one exception can't hide the lack of another. Compare
    // "us:{" with "cvc_settings:{broken" above: the same kind of damage stops the sign-in for one
    // key and gives a default for the other.
    for (const char* parameter : {"us:{", "st:1", "local_storage:1.5", "disabled_languages",
                                  "generals_raid_reward_start_time:soon", "autohide_settings:[{]"})
        EXPECT_THROW(Read({parameter}), Exception) << parameter;
    // A null list isn't treated as an empty one.
    EXPECT_THROW(Read(nullptr), NullReferenceException);
}

// The first interval that contains the time decides, even if a later one would say yes. At 2500
// both intervals match, and the first is limited to a test group, which includes player 2 but not
// player 3.
TEST_F(FeatureSettingsTest, HideTroopsOfPlayersWhoRegisteredInTime) {
    const auto shop =
        Read(
            {SignInParameter<List<Ref<AutoHideTroopsSettingInterval>>>(
                "autohide_settings",
                R"([{"Enabled":0,"AbTestEnabled":1,"StartDate":1000,"EndDate":3000},
                    {"Enabled":1,"StartDate":2000,"EndDate":9000}])")})
            ->Shop;
    const auto at = [](int64_t time) { return DateTime::FromUnixMilliseconds(time); };
    EXPECT_TRUE(shop->IsAutohideTroopsEnabled(2, at(2500)));
    EXPECT_FALSE(shop->IsAutohideTroopsEnabled(3, at(2500)));
    // The start of an interval doesn't belong to it: player 2 is in the test group, but gets false
    // at exactly 1000.
    EXPECT_FALSE(shop->IsAutohideTroopsEnabled(2, at(1000)));
    // The end doesn't belong to it either. At 3000 the first interval is over, so the second
    // decides, and it is enabled for player 3 too.
    EXPECT_TRUE(shop->IsAutohideTroopsEnabled(3, at(3000)));
}

TEST_F(FeatureSettingsTest, ShareALinkInThePlayersLanguage) {
    SignInResultDto result;
    result.ReferralData = "?from=5";
    result.SignInParameters = {SignInParameter<ShareSettings>(
        "swe", R"({"_link":"http://one","_links":{"en-us":"http://en","de-de":"http://de"},"_windowsEnabled":[3]})")};
    const auto share = New<FeatureSettings>(result)->Share;
    // The keys in the JSON are in lower case, so the language is compared without regard to case.
    // The referral data isn't appended to the link.
    EXPECT_EQ(share->GetLink("de-DE"), "http://de");
    // A language without its own link gives null and doesn't fall back to "_link".
    EXPECT_TRUE(share->GetLink("fr-FR").IsNull());
    EXPECT_EQ(share->Link(), "http://en");  // No player has signed in yet, so the link is English.
    EXPECT_TRUE(share->IsWindowEnabled(3) && !share->IsWindowEnabled(4));
}

TEST_F(FeatureSettingsTest, AreWhatTheGameServerSends) {
    const SandboxServer server;
    // The expected numbers below come from the server's own list, so a change to that list can
    // require a change here.
    const auto settings = Read(JsonMain::FromJsonStr<List<String>>(server.Get("parameters")));
    EXPECT_TRUE(settings->AllowTroopsStarvation && settings->AllianceEnabled && settings->ChatRoomsEnabled);
    EXPECT_EQ(settings->Gift->MaxWrongAttempts, 5);
    EXPECT_EQ(settings->UserContact->MaxCellsLimit, 40);
    EXPECT_TRUE(settings->ForStaticData().Skills);
    // The client has to understand the whole list of the server, not just the entries checked
    // above.
    EXPECT_EQ(errors, std::vector<std::string>());
}

}
}
