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
    String AndroidBuckupKey;
    String AppleItunesId;
    BuildEnvironment TrackerEnvironment = BuildEnvironment::Sandbox;
    String TrackerUrlProduction;
    String TrackerUrlTest;
    String GoogleAnalyticsCode;
    String IosDownloadConversionId;
};

/// The settings that differ between builds. They are in data/Config/BuildSettings.json. Environment variables override
/// single values of this class, of the current `BuildConfig` and of the selected login server: VANTREL_CLIENT_VERSION
/// sets `ClientVersion`. VANTREL_LOGIN_SERVER selects a login server by its name.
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
    /// The URL of the service that tells the client where a video is stored. Empty if this build has no such service.
    String VideoServiceUrl;
    /// The client can also ask the game's own server where a video is stored. It must then send this key.
    String VideoLinkKey;
    /// 1 in builds for developers, which can open a popup with tools for tests. Otherwise 0.
    int32_t DeveloperTools = 0;
    /// The secrets for the signatures of requests to the game server and of its responses.
    String RequestSignaturePreSeed;
    String ResponseSignaturePreSeed;

    /// Returns true if the environment variable VANTREL_AUTH_URL sets the login server. Then the client doesn't start a
    /// local server of its own.
    bool IsServerGiven() const;
    /// Returns the configuration with the index `CurrentConfigIndex`. If there is none, prints an error and returns
    /// null.
    Ref<BuildConfig> CurrentConfig() const;

protected:
    void OnLoaded() override;
};

/// Gives access to the build settings. Throws if the file of the settings is missing or invalid.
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
