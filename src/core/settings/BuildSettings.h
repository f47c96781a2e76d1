#pragma once

#include "base/Enum.h"
#include "base/List.h"
#include "core/settings/LoginServers.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

VANTREL_ENUM(BuildEnvironment, int32_t, Sandbox = 0, Production = 1)

/// One flavour of the client.
class BuildConfig : public Object {
    VANTREL_OBJECT(BuildConfig)
    String Name;
    String BundleIdentifier;
    String ProductName;
    String BundleVersion;  // shown to the player
    String ClientVersion;  // told to the servers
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

/// What differs between builds: data/Config/BuildSettings.json. A text or number of it, of its current `BuildConfig` or
/// of the selected login server can be set by an environment variable instead, named like VANTREL_CLIENT_VERSION for
/// `ClientVersion`. VANTREL_LOGIN_SERVER selects a login server by name.
class BuildSettings : public ProjectConfigurationObject<BuildSettings> {
    VANTREL_OBJECT(BuildSettings)
    List<Ref<BuildConfig>> Configs;
    int32_t CurrentConfigIndex = 0;
    Ref<vantrel::LoginServers> LoginServers = New<vantrel::LoginServers>();
    /// The maker's support centre, "https://..."; empty where there is none.
    String SupportUrl;
    /// The form there for questions about this game, and the category with its answers: "360001-Vantrel".
    String SupportTicketForm, SupportCategory;
    /// The maker's site with the terms of use.
    String LegalUrl;
    /// Where videos are, "https://..."; empty where there are none.
    String VideoServiceUrl;
    /// What the game's own server wants to see before it tells where a video is.
    String VideoLinkKey;
    /// 1 in the builds that developers try things out with.
    int32_t DeveloperTools = 0;
    /// The secrets that requests to the game server and its answers are signed with.
    String RequestSignaturePreSeed;
    String ResponseSignaturePreSeed;

    /// Whether the environment names the selected login server's address.
    bool IsServerGiven() const;
    /// Absent, with a warning on the console, when there is none.
    Ref<BuildConfig> CurrentConfig() const;

protected:
    void OnLoaded() override;
};

/// The build settings as everybody reads them. Texts of a missing configuration throw.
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
