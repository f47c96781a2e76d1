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

/// The state of a setting that the player can change, such as the animations. If the player has changed the setting,
/// the state is `TurnOff` or `TurnOn`. Otherwise it is the default for this device: `Disabled` or `Enabled`.
VANTREL_ENUM(LocalSettingState, int32_t, Disabled = 0, Enabled = 1, TurnOff = 2, TurnOn = 3)

/// Contains the settings of the services and of the player. Settings of the services, such as their URLs, are null
/// until the start of the program or a login sets them. Any thread can read them. Settings of the player are stored on
/// this device, and each change is saved at once. Use them only on the main thread.
class SettingsManager : public Object {
public:
    /// The id of a player without an account. Support tickets that were written before the registration are stored
    /// under this id.
    static constexpr int64_t IdOfNotRegisteredUser = 0;

    // Set when the program starts.
    Ref<DeviceData> Device() const noexcept { return _device.Load(); }
    void SetDevice(Ref<DeviceData> device) { _device.Store(std::move(device)); }
    Ref<const LoginSettings> Login() const noexcept { return _login.Load(); }
    void SetLogin(Ref<const LoginSettings> login) { _login.Store(std::move(login)); }
    Ref<GameServerSettings> GameServer() const noexcept { return _gameServer.Load(); }
    void SetGameServer(Ref<GameServerSettings> settings) { _gameServer.Store(std::move(settings)); }

    // Set by the login.
    Ref<const BundleSettings> Bundles() const noexcept { return _bundles.Load(); }
    void SetBundles(Ref<const BundleSettings> bundles) { _bundles.Store(std::move(bundles)); }
    Ref<const IntroScreenData> WelcomeScreenData() const noexcept { return _welcomeScreenData.Load(); }
    void SetWelcomeScreenData(Ref<const IntroScreenData> data) { _welcomeScreenData.Store(std::move(data)); }
    Ref<CommonSocialData> SocialUser() const noexcept { return _socialUser.Load(); }
    void SetSocialUser(Ref<CommonSocialData> user) { _socialUser.Store(std::move(user)); }

    // Set by the sign-in.
    Ref<const FeatureSettings> Features() const noexcept { return _features.Load(); }
    void SetFeatures(Ref<const FeatureSettings> features) { _features.Store(std::move(features)); }
    Ref<const LogServiceSettings> LogService() const noexcept { return _logService.Load(); }
    void SetLogService(Ref<const LogServiceSettings> settings) { _logService.Store(std::move(settings)); }
    Ref<const BillingSettings> Billing() const noexcept { return _billing.Load(); }
    void SetBilling(Ref<const BillingSettings> settings) { _billing.Store(std::move(settings)); }
    /// The locale names of languages that the player can't select. Use this only on the main thread.
    List<String> DisabledLanguages;

    /// Proves to the game server that the player has accepted the terms of use. Null if the player hasn't accepted them
    /// on this device.
    Ref<const vantrel::UserAgreementToken> UserAgreementToken() const noexcept { return _agreementToken.Load(); }
    /// Sets the token at once. The main thread stores it on the device a little later. Thread-safe.
    void SetUserAgreementToken(Ref<const vantrel::UserAgreementToken> token);
    void TrySaveUserAgreementToken();
    /// Called if the game server no longer accepts `token`. Deletes it from the device, unless the player has got a new
    /// one since then. The value of UserAgreementToken() doesn't change.
    void TryDeleteUserAgreementToken(const String& token);
    /// Loads the agreement token that is stored on the device. If none is stored, the current token stays.
    void Refresh();

    /// Returns a text for error reports and the about screen, such as "v150 um12 12 c03:s01:en".
    String ToUserInfoString() const;

    // The language.

    /// Returns the language in which this device shows the game. After the login, this is the player's language, which
    /// is also stored for the next start. Before the login, it is the stored language, or the device's own if none is
    /// stored.
    const Culture& GetDeviceCulture();
    void SaveLocale(const Culture& culture);
    void SaveDeviceLocale(const String& locale);
    /// Returns the languages that the player can select.
    List<Language> GetEnabledLanguages() const;

    // The player's settings on this device.

    SettingState HdModeEnabled() const { return State("HdMode"); }
    void SetHdModeEnabled(SettingState state) { SetState("HdMode", state); }
    SettingState HdModeAllowed() const { return State("HdModeAllowed"); }
    void SetHdModeAllowed(SettingState state) { SetState("HdModeAllowed", state); }
    LocalSettingState GetHdModeLocalState() const;
    /// Returns whether the game shows animations. Until the player changes this setting, it depends on the device's
    /// memory.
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

    // Values that the client remembers.

    int32_t AverageFps() const { return Local.GetInt("AverageFps"); }
    /// Averages `fps` with the stored value. Ignores 0, because it means that nothing was measured.
    void SetAverageFps(int32_t fps);
    /// A number that an older version of the game may have stored, or -1 if there is none. The sign-in sends it to the
    /// game server as `IntroSceneGroup`. This version never changes it.
    int32_t IntroGroup() const;
    void SetIntroGroup(int32_t group) { SetNumber("IntroGroup", group); }
    int32_t KnownAcceptedInvitesCount() const { return Local.GetInt("KnownAcceptedInvitesCount"); }
    void SetKnownAcceptedInvitesCount(int32_t count) { SetNumber("KnownAcceptedInvitesCount", count); }
    int32_t DaySessionCount() const { return Local.GetInt("DaySessionCount"); }
    void SetDaySessionCount(int32_t count) { SetNumber("DaySessionCount", count); }
    String LastTopazShownDate() const { return Local.GetString("TopazBankShown"); }
    void SetLastTopazShownDate(const String& date) { SetText("TopazBankShown", date); }
    /// Returns the device's local time of the first launch. If this is the first launch, returns the current time.
    DateTime GetFirstLaunchDate();
    /// Returns the id of this installation.
    String DeviceGuid();

    // The player's support tickets.

    /// Always returns false. The value is still written, because older versions may read it.
    bool CanUseSupport() const noexcept { return false; }
    void SetCanUseSupport(bool can) { SetNumber("CanUseSupportKey", can); }
    Dictionary<String, int32_t> TicketsReadInformation() const;
    void SetTicketsReadInformation(const Dictionary<String, int32_t>& information);
    Dictionary<String, int64_t> CreatedTicketsType() const;
    void SetCreatedTicketsType(const Dictionary<String, int64_t>& types);
    static String GetUniqueKeyForUser(int64_t userId);
    /// Returns the ids of the player's support tickets, or null if there are none.
    List<String> GetTicketsCreatedByUser() const;
    void AddTicketCreatedByUser(const String& ticketId);
    /// Moves support tickets that were written before the player had an account to the player's account.
    void MigrateTicketsFromNotRegisteredUser();

    mutable LocalSettings Local;

    // Use these fields only on the main thread.
    String AppBundleName;
    String InstallReferredUrl;
    /// True on devices with too little memory for animations. The player can't switch them on there.
    bool AnimationBlocked = false;
    bool DefaultAnimationValue = false;
    /// True if the server separates players of different platforms, such as Android and iOS. Invitations to the game
    /// must then contain the player's platform.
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
