/*
 * Checks what the settings manager knows about the session, the languages, the device and the
 * player, and what it stores in the preferences. Some values come from a login in two steps: the
 * auth state gives the cluster and player, then the result of the sign-in adds the session. Others
 * are kept as text or JSON in the local preferences, where the tests also read them directly or
 * break them on purpose. The manager belongs to the shared AppModel, and the fixture makes a new
 * one for each test.
 */
#include "base/Dictionary.h"
#include "base/text/Culture.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "services/ServicesFixture.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/UserAgreementToken.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameCluster.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {
namespace {

class SettingsManagerTest : public ServicesFixture {
protected:
    // The client has version 150. The sign-in result below names 151 as the last one, so this
    // client is outdated.
    SettingsManagerTest() {
        settings.SetGameServer(New<GameServerSettings>("150", "en-US"));
        settings.SetDevice(New<DeviceData>());
    }

    // Builds a login state by hand with one cluster and its guest account. The block must be
    // stored under the same id that is set as current, as this id leads to the account.
    static void EnterCluster(int32_t id, int64_t userId) {
        const auto block = New<ClusterBlock>();
        block->Cluster = New<GameCluster>();
        block->Cluster->Id = id;
        block->Cluster->Locale = "en";
        // Two addresses mean two segments, numbered 0 and 1.
        block->Cluster->SegmentAddresses = {"host:1", "host:2"};
        block->Guest = New<DeviceUser>();
        block->Guest->Credentials = New<PrimaryCredentials>();
        block->Guest->Credentials->Id = userId;
        const auto state = New<DeviceAuthState>();
        state->ClusterIdToBlock.Add(id, block);
        state->CurrentClusterId = id;
        AppModel::Auth().SetState(state);
    }
    // Makes an answer to a sign-in. Its segment, language and parameters differ from what the
    // cluster tells, so the tests can see which source a value comes from.
    static Ref<SignInResultDto> SignInResult() {
        auto result = New<SignInResultDto>();
        result->SessionId = "session";
        result->LocaleName = "de-DE";
        result->SegmentId = 1;
        result->User = New<User>();
        result->User->Id = 12;
        result->LastClientVersion = 151;
        result->SignInParameters = {"disabled_languages:ru-RU"};
        return result;
    }

    SettingsManager& settings = AppModel::Settings();
};

TEST_F(SettingsManagerTest, KnowTheSessionFromTheTwoStepsOfALogin) {
    const auto server = settings.GameServer();
    // Without a login state there is no account to take the id from. The same object works after
    // the next step.
    EXPECT_THROW(server->Update("key", "seed", true), NullReferenceException);

    EnterCluster(3, 12);
    server->Update("key", "seed", true);
    EXPECT_EQ(server->Credentials()->UserSocialId, "um12");
    EXPECT_EQ(server->Credentials()->AuthKey, "key");
    EXPECT_EQ(server->Credentials()->ClientVersion, "150");
    EXPECT_TRUE(server->UseSecureConnection());
    // Before the sign-in either of the two segments may be chosen. The result then sets segment 1.
    EXPECT_TRUE(server->SegmentId() == 0 || server->SegmentId() == 1);
    // The text shows what is known so far. The sign-in adds the number of the player and the
    // segment: "um12 c03:en" becomes "um12 12 c03:s01:en".
    EXPECT_EQ(settings.ToUserInfoString(), "v150 um12 c03:en");

    SignInResult()->UpdateSettings();
    EXPECT_EQ(server->Credentials()->SessionId, "session");
    // The seed is from the first step, so the second one must not overwrite what it doesn't
    // contain.
    EXPECT_EQ(server->Credentials()->AuthSeed, "seed");
    EXPECT_FALSE(server->Credentials()->ClientVersionIsLatest());
    EXPECT_EQ(settings.ToUserInfoString(), "v150 um12 12 c03:s01:en");
}

TEST_F(SettingsManagerTest, OfferTheLanguagesOfTheBuildUntilTheServerTells) {
    // Only two languages are in the build here. English comes first in the result although it is
    // given last.
    LanguageHelper::UpdateSupportedLanguages({Language::German, Language::English});
    const auto supported = settings.GetEnabledLanguages();
    EXPECT_EQ(supported.Count(), 2);
    EXPECT_EQ(supported.First(), Language::English);
    EXPECT_EQ(supported.Last(), Language::German);
    SignInResult()->UpdateSettings();
    // After the sign-in the two languages of the build no longer limit the list. It has 12
    // languages, and the one that the server disabled is missing.
    EXPECT_EQ(settings.GetEnabledLanguages().Count(), 12);
    EXPECT_FALSE(settings.GetEnabledLanguages().Contains(Language::Russian));
}

TEST_F(SettingsManagerTest, TakeTheLanguageOfTheDeviceUntilOneIsChosen) {
    // The device writes its locale with an underscore and a country that has no culture of its own
    // here. The language alone decides, so de_CH gives de-DE.
    settings.Device()->DeviceLocale = "de_CH";
    EXPECT_EQ(settings.GetDeviceCulture().Name, "de-DE");
    // The choice is stored as the short "fr", but the current culture has the full name. It takes
    // effect at once.
    settings.SaveDeviceLocale("fr-FR");
    EXPECT_EQ(settings.Local.GetString("GameCultureKey"), "fr");
    EXPECT_EQ(AppModel::GetCurrentCulture().Name, "fr-FR");
    EXPECT_EQ(AppModel::GetCurrentLanguage(), Language::French);
}

TEST_F(SettingsManagerTest, KeepAnAgreementAndStartWithoutABrokenOne) {
    EnterCluster(3, 12);
    const auto token = New<UserAgreementToken>();
    token->Token = "agreed";
    token->ClusterId = 3;
    token->UserId = "um12";
    settings.SetUserAgreementToken(token);
    // The token is written to the preferences with the next frame, not by the setter.
    Frame();
    const String stored = settings.Local.GetString("UserAgreementTokenKey");
    EXPECT_EQ(stored, R"({"Token":"agreed","ClusterId":3,"UserId":"um12"})");

    // The caller names the token it wants to delete. A late request with an older token therefore
    // can't remove the current one.
    settings.TryDeleteUserAgreementToken("older");
    EXPECT_EQ(settings.Local.GetString("UserAgreementTokenKey"), stored);

    // The stored JSON is broken here. Refresh removes it and keeps the token that is in memory, so
    // one bad entry doesn't stop the game.
    settings.Local.SetString("UserAgreementTokenKey", "{");
    settings.Refresh();
    EXPECT_EQ(settings.UserAgreementToken()->Token, "agreed");
    EXPECT_FALSE(settings.Local.IsExist("UserAgreementTokenKey"));
}

// The screen has three states. Disabled means that the player can't use the option, and TurnOff
// that the player has switched it off.
TEST_F(SettingsManagerTest, TellWhatTheOptionsScreenShows) {
    EXPECT_EQ(settings.GetHdModeLocalState(), LocalSettingState::Disabled);
    // HD mode has two settings. It must be allowed first, and only then does the choice of the
    // player count.
    settings.SetHdModeAllowed(SettingState::Enabled);
    EXPECT_EQ(settings.GetHdModeLocalState(), LocalSettingState::Enabled);
    settings.SetHdModeEnabled(SettingState::Disabled);
    EXPECT_EQ(settings.GetHdModeLocalState(), LocalSettingState::TurnOff);

    // The default is used as long as the player has chosen nothing.
    settings.DefaultAnimationValue = true;
    EXPECT_EQ(settings.AnimationEnabled(), SettingState::Enabled);
    EXPECT_EQ(settings.GetAnimationLocalState(), LocalSettingState::Enabled);
    settings.SetAnimationEnabled(SettingState::Disabled);
    EXPECT_EQ(settings.GetAnimationLocalState(), LocalSettingState::TurnOff);
    // A block is stronger than the choice: the option changes from TurnOff to Disabled.
    settings.AnimationBlocked = true;
    EXPECT_EQ(settings.GetAnimationLocalState(), LocalSettingState::Disabled);
}

TEST_F(SettingsManagerTest, CountAndRemember) {
    // The 0 is ignored: (40 + 61) / 2 is 50.5, which becomes 50. With the 0 the average would be
    // 33.
    settings.SetAverageFps(0);
    settings.SetAverageFps(40);
    settings.SetAverageFps(61);
    EXPECT_EQ(settings.AverageFps(), 50);

    // Group 0 is a real group, so a missing one is -1.
    EXPECT_EQ(settings.IntroGroup(), -1);
    settings.SetIntroGroup(0);
    EXPECT_EQ(settings.IntroGroup(), 0);

    // A GUID has 32 digits and 4 hyphens. It is created once, and later calls must return the same
    // one.
    EXPECT_EQ(settings.DeviceGuid().Size(), 36);
    EXPECT_EQ(settings.DeviceGuid(), settings.DeviceGuid());

    // The first request for the launch date sets this date and starts the count again at 0. Later
    // requests change neither, so the second 5 stays.
    settings.SetDaySessionCount(5);
    const DateTime first = settings.GetFirstLaunchDate();
    EXPECT_EQ(settings.DaySessionCount(), 0);
    settings.SetDaySessionCount(5);
    EXPECT_EQ(settings.GetFirstLaunchDate(), first);
    EXPECT_EQ(settings.DaySessionCount(), 5);
}

TEST_F(SettingsManagerTest, KeepTicketsByPlayer) {
    // Null means that there is no list at all. Tickets made before a login are kept apart from
    // those of a player.
    EXPECT_TRUE(settings.GetTicketsCreatedByUser().IsNull());
    settings.AddTicketCreatedByUser("a");
    settings.AddTicketCreatedByUser("b");
    EXPECT_EQ(String::Join(" ", settings.GetTicketsCreatedByUser()), "a b");
    EXPECT_EQ(SettingsManager::GetUniqueKeyForUser(5), "5_");

    const auto user = New<User>();
    user->Id = 5;
    user->GameData = New<UserGameData>();
    AppModel::InitUser(user, List<int64_t>::New());
    settings.AddTicketCreatedByUser("c");
    // The earlier tickets go behind those that the player already has. The stored JSON then has
    // only the key "5_", so the tickets can't be moved a second time.
    settings.MigrateTicketsFromNotRegisteredUser();
    EXPECT_EQ(String::Join(" ", settings.GetTicketsCreatedByUser()), "c a b");
    EXPECT_EQ(settings.Local.GetString("CreatedTicketsIds"), R"({"5_":["c","a","b"]})");

    // A broken entry reads like a missing one and doesn't throw.
    settings.Local.SetString("CreatedTicketsIds", "[");
    EXPECT_TRUE(settings.GetTicketsCreatedByUser().IsNull());
}

TEST_F(SettingsManagerTest, LanguagesGoByTheirFirstTwoLetters) {
    // Upper and lower case don't matter, and the country is ignored: DE-at gives de-DE and zh-TW
    // gives zh-CN. A name that is too short or unknown gives en-US.
    for (const auto& [name, culture] :
         {std::pair("DE-at", "de-DE"), {"zh-TW", "zh-CN"}, {"x", "en-US"}, {"xx", "en-US"}})
        EXPECT_EQ(LanguageHelper::GetCultureInfo(name).Name, culture) << name;
    EXPECT_EQ(LanguageHelper::GetLanguage("vi-VN"), Language::Japanese2);
    EXPECT_EQ(LanguageHelper::GetLanguage("en-us"), Language::None);
    EXPECT_EQ(LanguageHelper::GetCultureInfo("ko").Dates.ShortTime, "h:mm tt");

    // The supported languages decide between variants with the same two letters. With only
    // ChineseTw, even zh-CN gives zh-TW.
    LanguageHelper::UpdateSupportedLanguages({Language::ChineseTw});
    EXPECT_EQ(LanguageHelper::GetCultureInfo("zh-CN").Name, "zh-TW");
}

}
}
