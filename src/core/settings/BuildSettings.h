#pragma once

#include "base/Enum.h"
#include "base/List.h"
#include "core/settings/LoginServers.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

VANTREL_ENUM(BuildEnvironment, int32_t, Sandbox = 0, Production = 1)

/// The settings of one variant of the client, such as its name and version. `BuildSettings` contains all variants, and
/// selects the one that this build uses.
class BuildConfig : public Object {
    VANTREL_OBJECT(BuildConfig)
    String Name;
    String BundleIdentifier;
    String ProductName;
    String BundleVersion;  // shown to the player
    String ClientVersion;  // sent to the servers
    int32_t ApplicationId = 25;
    String UpdateUrlAndroid;
    String UpdateUrlIos;
    String AppleApplicationId;
    String AndroidBackupKey;
    String AppleItunesId;
    BuildEnvironment TrackerEnvironment = BuildEnvironment::Sandbox;
    String TrackerUrlProduction;
    String TrackerUrlTest;
    String GoogleAnalyticsCode;
    String IosDownloadConversionId;
};

/// The settings that differ between builds. They are in data/Config/BuildSettings.json. An environment variable can
/// override a setting: VANTREL_LEGAL_URL overrides `LegalUrl`, and VANTREL_CLIENT_VERSION overrides `ClientVersion` of
/// the current `BuildConfig`. VANTREL_LOGIN_SERVER selects a login server by its name.
class BuildSettings : public ProjectConfigurationObject<BuildSettings> {
    VANTREL_OBJECT(BuildSettings)
    List<Ref<BuildConfig>> Configs;
    int32_t CurrentConfigIndex = 0;
    Ref<vantrel::LoginServers> LoginServers = New<vantrel::LoginServers>();
    /// The URL of the support centre, or empty if this build has no support centre.
    String SupportUrl;
    /// Ids on the support website. `SupportTicketForm` is the form for questions about this game. `SupportCategory` is
    /// the category with answers about this game, such as "360001-Vantrel".
    String SupportTicketForm, SupportCategory;
    /// The website with the terms of use.
    String LegalUrl;
    /// The URL of a video service. The client asks this service for the address of a video. Empty if this build has no
    /// such service.
    String VideoServiceUrl;
    /// A feature setting of the game can replace the video service by a server of the game. The client sends this key
    /// when it asks that server for the address of a video.
    String VideoLinkKey;
    /// 1 in builds for developers, which can open a popup with tools for tests. Otherwise 0.
    int32_t DeveloperTools = 0;
    /// Secrets that the client shares with the game server. A signature is a hash of the secret, the content of the
    /// request or response, and a value that is new for each request.
    String RequestSignaturePreSeed;
    String ResponseSignaturePreSeed;

    /// Returns true if the environment variable VANTREL_AUTH_URL is set. The client then uses the login server with
    /// this URL, and doesn't start a server on this machine.
    bool IsServerGiven() const;
    /// Returns the configuration with the index `CurrentConfigIndex`. If there is none, prints an error and returns
    /// null.
    Ref<BuildConfig> CurrentConfig() const;

protected:
    void OnLoaded() override;
};

/// Short ways to read single build settings. They throw if the file of the settings is invalid.
class BuildSettingsConfig {
public:
    static Ref<vantrel::LoginServers> LoginServers() { return BuildSettings::Instance()->LoginServers; }
    static String LegalUrl() { return BuildSettings::Instance()->LegalUrl; }
    static String SupportUrl() { return BuildSettings::Instance()->SupportUrl; }
    static String SupportTicketForm() { return BuildSettings::Instance()->SupportTicketForm; }
    static String SupportCategory() { return BuildSettings::Instance()->SupportCategory; }
    static String VideoServiceUrl() { return BuildSettings::Instance()->VideoServiceUrl; }
    static String VideoLinkKey() { return BuildSettings::Instance()->VideoLinkKey; }
    static bool HasDeveloperTools() { return BuildSettings::Instance()->DeveloperTools != 0; }
    static String RequestSignaturePreSeed() { return BuildSettings::Instance()->RequestSignaturePreSeed; }
    static String ResponseSignaturePreSeed() { return BuildSettings::Instance()->ResponseSignaturePreSeed; }

    /// Returns null if there are no settings, or no configuration with the index `CurrentConfigIndex`.
    static Ref<BuildConfig> CurrentConfig();
    static int32_t ApplicationId() { return CurrentConfig()->ApplicationId; }
    static String BundleIdentifier() { return CurrentConfig()->BundleIdentifier; }
    static String ProductName() { return CurrentConfig()->ProductName; }
    static String BundleVersion() { return CurrentConfig()->BundleVersion; }
    static String ClientVersion() { return CurrentConfig()->ClientVersion; }
    static void SetClientVersion(String version) { CurrentConfig()->ClientVersion = std::move(version); }
    static String UpdateUrl() { return CurrentConfig()->UpdateUrlAndroid; }
    static String AppleApplicationId() { return CurrentConfig()->AppleApplicationId; }
    static String TrackerUrl();
};

}
