#include "core/settings/BuildSettings.h"

#include <cstdlib>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/EngineConsole.h"

namespace vantrel {

VANTREL_TYPE(BuildConfig, Object,
    FIELD(Name),
    FIELD(BundleIdentifier),
    FIELD(ProductName),
    FIELD(BundleVersion),
    FIELD(ClientVersion),
    FIELD(ApplicationId),
    FIELD(UpdateUrlAndroid),
    FIELD(UpdateUrlIos),
    FIELD(AppleApplicationId),
    FIELD(AndroidBackupKey, "AndroidBuckupKey"),
    FIELD(AppleItunesId),
    FIELD(TrackerEnvironment),
    FIELD(TrackerUrlProduction),
    FIELD(TrackerUrlTest),
    FIELD(GoogleAnalyticsCode),
    FIELD(IosDownloadConversionId))

VANTREL_TYPE(BuildSettings, Object,
    FIELD(Configs),
    FIELD(CurrentConfigIndex),
    FIELD(LoginServers),
    FIELD(SupportUrl),
    FIELD(SupportTicketForm),
    FIELD(SupportCategory),
    FIELD(LegalUrl),
    FIELD(VideoServiceUrl),
    FIELD(VideoLinkKey),
    FIELD(DeveloperTools),
    FIELD(RequestSignaturePreSeed),
    FIELD(ResponseSignaturePreSeed))

namespace {

/// Returns the environment variable for a member, for example VANTREL_CLIENT_VERSION for "ClientVersion". Returns null
/// if it isn't set.
const char* FromEnvironment(std::string_view name) {
    std::string variable = "VANTREL";
    for (const char c : name) {
        const bool isUpper = c >= 'A' && c <= 'Z';
        if (isUpper) variable += '_';
        variable += isUpper ? c : static_cast<char>(c - 'a' + 'A');
    }
    return std::getenv(variable.c_str());
}

/// Overrides members of the settings by environment variables, so that a developer can change a setting without editing
/// its file. Only texts, integers and enums can be overridden.
void OverrideMembers(Object& object) {
    for (const auto& member : object.GetType().members) {
        const auto kind = member.type->kind;
        if (kind != TypeKind::String && kind != TypeKind::Int32 && kind != TypeKind::Enum) continue;
        const char* text = FromEnvironment(member.name);
        if (!text) continue;
        Value::Set(object, member, kind == TypeKind::Int32 ? Value::Of(ParseInt32(text)) : Value::Of(text));
    }
}

}

bool BuildSettings::IsServerGiven() const { return FromEnvironment("AuthUrl"); }

/// Called after the settings were loaded from their file. Environment variables then override them:
/// VANTREL_LOGIN_SERVER selects a login server by its name. VANTREL_AUTH_URL and VANTREL_BUNDLE_SERVICE_URL replace the
/// URLs of this server. Throws if there is no login server with the given name.
void BuildSettings::OnLoaded() {
    OverrideMembers(*this);
    if (Configs && CurrentConfigIndex >= 0 && CurrentConfigIndex < Configs.Count())
        OverrideMembers(*Configs[CurrentConfigIndex]);
    if (const char* name = FromEnvironment("LoginServer")) {
        const int32_t index = LoginServers->ServerNames.IndexOf(name);
        if (index < 0) throw ArgumentException(String("VANTREL_LOGIN_SERVER: there is no login server ") + name);
        LoginServers->CurrentIndex = index;
    }
    if (const char* url = FromEnvironment("AuthUrl")) LoginServers->SetAuthUrl(url);
    if (const char* url = FromEnvironment("BundleServiceUrl")) LoginServers->SetBundleServiceUrl(url);
}

Ref<BuildConfig> BuildSettings::CurrentConfig() const {
    if (Configs.IsNullOrEmpty()) EngineConsole::Write("BuildSettings.Config. No configs were loaded.");
    const auto config = Configs && CurrentConfigIndex >= 0 && CurrentConfigIndex < Configs.Count()
                            ? Configs[CurrentConfigIndex]
                            : nullptr;
    if (!config)
        EngineConsole::Write(Format("BuildSettings.Config. Failed to load config with index {0}", CurrentConfigIndex));
    return config;
}

Ref<BuildConfig> BuildSettingsConfig::CurrentConfig() {
    if (const auto settings = BuildSettings::Instance()) return settings->CurrentConfig();
    EngineConsole::Write("BuildSettings.Config. Attempt to get config without BuildSettings instance.");
    return nullptr;
}

String BuildSettingsConfig::TrackerUrl() {
    const auto config = CurrentConfig();
    return config->TrackerEnvironment == BuildEnvironment::Production ? config->TrackerUrlProduction
                                                                      : config->TrackerUrlTest;
}

}
