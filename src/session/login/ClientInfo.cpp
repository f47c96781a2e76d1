/*
 * Builds a snapshot of the device, the build and the settings for the game server. The constructor
 * first copies the stored device data, then lets AskDevice() add the plugin's answers, and finally
 * reads the settings and the build. The order matters for the locale, which the first two steps
 * both set. Nothing is updated later, so current values need a new object.
 */
#include "session/login/ClientInfo.h"

#include "base/Dictionary.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/settings/BuildSettings.h"
#include "services/accounts/AuthManager.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "session/launch/LaunchManager.h"

namespace vantrel {

static constinit Logger Log("ClientInfo");

// Keys are separate for each type: "c" is the world in a `UserInfo`, but the client version in
// ClientInfo.
VANTREL_TYPE(ClientInfo::UserInfo, Object,
    FIELD(ClusterId, "c"),
    FIELD(UserSocialId, "u"))
VANTREL_TYPE(ClientInfo, Object,
    FIELD(PlatformId, "i"),
    FIELD(PlatformVersion, "v"),
    FIELD(DeviceName, "n"),
    FIELD(DeviceCodeName, "cn"),
    FIELD(DeviceAdvertisingId, "a"),
    FIELD(DeviceLocale, "l"),
    FIELD(CoresCount, "cc"),
    FIELD(CpuName, "pn"),
    FIELD(GpuName, "gn"),
    FIELD(GpuMemory, "gm"),
    FIELD(DeviceMemory, "dm"),
    FIELD(AnimationEnabled, "ab"),
    FIELD(HdEnabled, "hde"),
    FIELD(Fps, "fps"),
    FIELD(UserInfos, "ui"),
    FIELD(DeviceUniqueIdentifier, "dui"),
    FIELD(ClientVersion, "c"),
    FIELD(ClientRevision, "r"),
    FIELD(IntroSceneGroup, "wsg"),
    FIELD(InputUrl, "url"),
    FIELD(NotificationTurnedOn, "nt"),
    FIELD(ApplicationClientName, "b"),
    FIELD(ScreenPixelsX, "x"),
    FIELD(ScreenPixelsY, "y"),
    FIELD(DPIX, "dx"),
    FIELD(DPIY, "dy"),
    FIELD(UserAgent, "ua"))

namespace {

// Device types without a case of their own, such as `None`, become `Unknown`.
vantrel::PlatformId PlatformOf(DeviceOSId device) {
    switch (device) {
    case DeviceOSId::iOs: return PlatformId::iOS;
    case DeviceOSId::Android: return PlatformId::Android;
    case DeviceOSId::WinStandalone: return PlatformId::Standalone;
    default: return PlatformId::Unknown;
    }
}

/// Returns all accounts on this device, with the worlds (clusters) that they play in.
List<Ref<ClientInfo::UserInfo>> AccountsOfDevice() {
    // Creates one entry for each pair of world and account. If accounts 7 and 8 play in world 1
    // and account 7 also plays in world 2, the list has three entries. Without stored accounts it
    // is empty, not null.
    auto infos = List<Ref<ClientInfo::UserInfo>>::New();
    if (const auto all = AppModel::Auth().GetUserIdsByClusters())
        for (const auto& [clusterId, socialIds] : all)
            for (const auto& socialId : socialIds) {
                auto info = New<ClientInfo::UserInfo>();
                info->ClusterId = clusterId;
                info->UserSocialId = socialId;
                infos.Add(info);
            }
    return infos;
}

}

ClientInfo::ClientInfo() = default;

/// Collects the data about the device, the build and the player's settings that the client sends to the game server.
/// `device` can be null.
ClientInfo::ClientInfo(const Ref<DeviceData>& device, const String& advertisingId)
    : DeviceAdvertisingId(advertisingId), UserInfos(AccountsOfDevice()) {
    // Without device data these fields keep their defaults, but the rest of the object is still
    // filled.
    if (device) {
        PlatformId = PlatformOf(device->DeviceType);
        PlatformVersion = device->OsVersion;
        DeviceName = device->Device;
        DeviceCodeName = device->DeviceCodeName;
        DeviceLocale = device->DeviceLocale;
    }
    // Must come after the block above, because the plugin's locale takes precedence over the
    // stored one. AskDevice() assigns its fields one by one, so if it stops halfway, the earlier
    // ones keep their new values. The settings below don't depend on it.
    Guarded(Log, "Failed to ask the device", [&] { AskDevice(device); });
    auto& settings = AppModel::Settings();
    AnimationEnabled = settings.GetAnimationLocalState();
    HdEnabled = settings.GetHdModeLocalState();
    Fps = settings.AverageFps();
    IntroSceneGroup = settings.IntroGroup();
    // The envelope of the authentication service has a field of the same name, but fills it from
    // ClientVersion() instead of BundleVersion().
    ClientVersion = BuildSettingsConfig::BundleVersion();
    InputUrl = AppModel::Launch().InputUrl();
    ApplicationClientName = BuildSettingsConfig::BundleIdentifier();
}

/// Adds the data that only the device's plugin can provide.
void ClientInfo::AskDevice(const Ref<DeviceData>& device) {
    const auto provider = DeviceManager::DataProvider();
    const auto data = provider->DeviceData();
    // An empty locale from the plugin must not erase the stored one: with "en" stored and "" from
    // the plugin, "en" remains.
    if (!String::IsNullOrEmpty(data->DeviceLocale)) DeviceLocale = data->DeviceLocale;
    DeviceUniqueIdentifier = data->DeviceUniqueIdentifier;
    UserAgent = data->UserAgent;
    // The plugin is asked only if there is a push token, so without one the value is false
    // whatever the system setting is. Only null counts as no token here, whereas AuthenticateCmd
    // also rules out an empty one.
    NotificationTurnedOn = device && !device->PushNotificationsToken.IsNull() && provider->NotificationsAreTurnedOn();
    const auto& system = *data->DeviceSystemInfo;
    CoresCount = system.CoresCount;
    CpuName = system.CpuName;
    GpuName = system.GpuName;
    GpuMemory = system.GpuMemory;
    DeviceMemory = system.DeviceMemory;
    // The game server expects the height in pixels as X and the width as Y. Only these two values are swapped.
    ScreenPixelsX = system.ScreenHeight;
    // For example, a screen 1080 wide and 1920 high is sent as X = 1920 and Y = 1080.
    ScreenPixelsY = system.ScreenWidth;
    DPIX = system.Xdpi;
    DPIY = system.Ydpi;
}

}
