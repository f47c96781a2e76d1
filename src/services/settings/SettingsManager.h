#pragma once

#include <atomic>

#include "base/AtomicRef.h"
#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "core/settings/LocalSettings.h"
#include "services/settings/SortOrder.h"

namespace vantrel {

class BillingSettings;
class BundleSettings;
class CommonSocialData;
class Culture;
class DeviceData;
class FeatureSettings;
class GameServerSettings;
class IntroScreenData;
class LogServiceSettings;
class LoginSettings;
class UserAgreementToken;
enum class Language : int32_t;
template <class K, class V>
class Dictionary;

VANTREL_ENUM(SettingState, int32_t, Undefined = 0, Disabled = 1, Enabled = 2)

/// What the options screen shows: whether the player may switch, or has switched.
VANTREL_ENUM(LocalSettingState, int32_t, Disabled = 0, Enabled = 1, TurnOff = 2, TurnOn = 3)

/// All settings: those of the services, as start and logins bring them, and those that the player makes on this device.
/// The first may be read on any thread and are absent until they are known; the second are for the main thread, and
/// each is kept for good as soon as it is set.
class SettingsManager : public Object {
public:
    /// Of a player who isn't registered yet.
    static constexpr int64_t IdOfNotRegisteredUser = 0;

    // From the start.
    Ref<DeviceData> Device() const noexcept { return _device.Load(); }
    void SetDevice(Ref<DeviceData> device) { _device.Store(std::move(device)); }
    Ref<const LoginSettings> Login() const noexcept { return _login.Load(); }
    void SetLogin(Ref<const LoginSettings> login) { _login.Store(std::move(login)); }
    Ref<GameServerSettings> GameServer() const noexcept { return _gameServer.Load(); }
    void SetGameServer(Ref<GameServerSettings> settings) { _gameServer.Store(std::move(settings)); }

    // From the login.
    Ref<const BundleSettings> Bundles() const noexcept { return _bundles.Load(); }
    void SetBundles(Ref<const BundleSettings> bundles) { _bundles.Store(std::move(bundles)); }
    Ref<const IntroScreenData> WelcomeScreenData() const noexcept { return _welcomeScreenData.Load(); }
    void SetWelcomeScreenData(Ref<const IntroScreenData> data) { _welcomeScreenData.Store(std::move(data)); }
    Ref<CommonSocialData> SocialUser() const noexcept { return _socialUser.Load(); }
    void SetSocialUser(Ref<CommonSocialData> user) { _socialUser.Store(std::move(user)); }

    // From the sign-in.
    Ref<const FeatureSettings> Features() const noexcept { return _features.Load(); }
    void SetFeatures(Ref<const FeatureSettings> features) { _features.Store(std::move(features)); }
    Ref<const LogServiceSettings> LogService() const noexcept { return _logService.Load(); }
    void SetLogService(Ref<const LogServiceSettings> settings) { _logService.Store(std::move(settings)); }
    Ref<const BillingSettings> Billing() const noexcept { return _billing.Load(); }
    void SetBilling(Ref<const BillingSettings> settings) { _billing.Store(std::move(settings)); }
    /// Locale names that the player can't choose; for the main thread.
    List<String> DisabledLanguages;

    /// Shows the game server that the player agreed to its terms; absent when he hasn't.
    Ref<const vantrel::UserAgreementToken> UserAgreementToken() const noexcept { return _agreementToken.Load(); }
    /// From any thread; it is stored a little later.
    void SetUserAgreementToken(Ref<const vantrel::UserAgreementToken> token);
    void TrySaveUserAgreementToken();
    /// Forgets the stored one if it is that of the current player.
    void TryDeleteUserAgreementToken();
    /// Reads the stored agreement anew.
    void Refresh();

    /// For error reports and the about screen: "v150 um12 12 c03:s01:en".
    String ToUserInfoString() const;

    // The language.

    /// That of the player; before the login the one chosen last, or the device's.
    const Culture& GetDeviceCulture();
    void SaveLocale(const Culture& culture);
    void SaveDeviceLocale(const String& locale);
    /// What the player can choose from.
    List<Language> GetEnabledLanguages() const;

    // The player's choices on this device.

    SettingState HdModeEnabled() const { return State("HdMode"); }
    void SetHdModeEnabled(SettingState state) { SetState("HdMode", state); }
    SettingState HdModeAllowed() const { return State("HdModeAllowed"); }
    void SetHdModeAllowed(SettingState state) { SetState("HdModeAllowed", state); }
    LocalSettingState GetHdModeLocalState() const;
    /// Decides by the device's memory when the player hasn't.
    SettingState AnimationEnabled();
    void SetAnimationEnabled(SettingState state);
    bool AnimationStateWasChanged() const { return Local.GetInt("AnimationStateWasChangedKey") != 0; }
    LocalSettingState GetAnimationLocalState();
    SettingState NotificationsEnabled() const { return State("NotificationEnabled"); }
    void SetNotificationsEnabled(SettingState state) { SetState("NotificationEnabled", state); }
    SettingState SoundEnabledLocal() const { return State("SoundEnabled"); }
    void SetSoundEnabledLocal(SettingState state) { SetState("SoundEnabled", state); }
    SettingState MusicEnabledLocal() const { return State("MusicEnabled"); }
    void SetMusicEnabledLocal(SettingState state) { SetState("MusicEnabled", state); }
    SortOrder RadarSortOrder() const { return static_cast<SortOrder>(Local.GetInt("RadarSortOrder")); }
    void SetRadarSortOrder(SortOrder order) { SetNumber("RadarSortOrder", static_cast<int32_t>(order)); }

    // What the client counts and remembers.

    int32_t AverageFps() const { return Local.GetInt("AverageFps"); }
    /// Goes half into the average; 0 is no measurement.
    void SetAverageFps(int32_t fps);
    /// -1 when there is none.
    int32_t IntroGroup() const;
    void SetIntroGroup(int32_t group) { SetNumber("IntroGroup", group); }
    int32_t KnownAcceptedInvitesCount() const { return Local.GetInt("KnownAcceptedInvitesCount"); }
    void SetKnownAcceptedInvitesCount(int32_t count) { SetNumber("KnownAcceptedInvitesCount", count); }
    int32_t DaySessionCount() const { return Local.GetInt("DaySessionCount"); }
    void SetDaySessionCount(int32_t count) { SetNumber("DaySessionCount", count); }
    String LastTopazShownDate() const { return Local.GetString("TopazBankShown"); }
    void SetLastTopazShownDate(const String& date) { SetText("TopazBankShown", date); }
    /// By the device's clock and zone. Now, if this is the first launch.
    DateTime GetFirstLaunchDate();
    /// Names this installation.
    String DeviceGuid();

    // The player's tickets at the support.

    /// Stored for older versions, which may still read it; never true here.
    bool CanUseSupport() const noexcept { return false; }
    void SetCanUseSupport(bool can) { SetNumber("CanUseSupportKey", can); }
    Dictionary<String, int32_t> TicketsReadInformation() const;
    void SetTicketsReadInformation(const Dictionary<String, int32_t>& information);
    Dictionary<String, int64_t> CreatedTicketsType() const;
    void SetCreatedTicketsType(const Dictionary<String, int64_t>& types);
    static String GetUniqueKeyForUser(int64_t userId);
    /// Absent when there are none.
    List<String> GetTicketsCreatedByUser() const;
    void AddTicketCreatedByUser(const String& ticketId);
    /// Gives the current player those written before there was an account.
    void MigrateTicketsFromNotRegisteredUser();

    mutable LocalSettings Local;

    // For the main thread.
    String AppBundleName;
    String InstallReferredUrl;
    /// On devices with too little memory.
    bool AnimationBlocked = false;
    bool DefaultAnimationValue = false;
    /// Whether the servers keep the players of different platforms apart.
    bool DivisionByPlatformEnabled = false;

private:
    SettingState State(const String& key) const { return static_cast<SettingState>(Local.GetInt(key)); }
    void SetState(const String& key, SettingState state) { SetNumber(key, static_cast<int32_t>(state)); }
    void SetNumber(const String& key, int32_t value);
    void SetText(const String& key, const String& value);

    AtomicRef<DeviceData> _device;
    AtomicRef<const LoginSettings> _login;
    AtomicRef<GameServerSettings> _gameServer;
    AtomicRef<const BundleSettings> _bundles;
    AtomicRef<const IntroScreenData> _welcomeScreenData;
    AtomicRef<CommonSocialData> _socialUser;
    AtomicRef<const FeatureSettings> _features;
    AtomicRef<const LogServiceSettings> _logService;
    AtomicRef<const BillingSettings> _billing;
    AtomicRef<const vantrel::UserAgreementToken> _agreementToken;
};

}
