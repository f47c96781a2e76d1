#include "app/ModelSetUp.h"

#include <sys/utsname.h>
#include <unistd.h>

#include "app/LocalServer.h"
#include "app/Options.h"
#include "base/text/Culture.h"
#include "core/AppModel.h"
#include "core/EngineConsoleLogger.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "core/UserEventQueue.h"
#include "core/settings/BuildSettings.h"
#include "core/settings/ProgramData.h"
#include "services/debug/BuildInfo.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/text/LocalizerWrapper.h"
#include "services/text/StringResourcesManager.h"
#include "session/PlatformServices.h"
#include "system/Files.h"
#include "system/System.h"

namespace vantrel {

std::unique_ptr<LocalServer> SetUpModel(const Options& options) {
    MainThread::InitOnMainThread();
    Locator::Initialize();
    if (options.Verbose)
        EngineConsoleLogger::LogAdded().Subscribe(
            [](const String& record) { std::fprintf(stderr, "%s\n", record.CStr()); });
    std::unique_ptr<LocalServer> own;
    auto server = options.ServerUrl();
    const auto servers = BuildSettingsConfig::LoginServers();
    if (server.IsNull() && servers->IsLocal() && !BuildSettings::Instance()->IsServerGiven()) {
        own = std::make_unique<LocalServer>(
            JoinPath(System::Files().DataFolder(), options.Grown ? "grown.json" : "sandbox.json"), options.Grown);
        server = own->Address();
        servers->SelectLocal(options.Grown ? "grown" : nullptr);
    } else if (!server.IsNull()) {
        servers->SelectLocal(server);
    } else if (servers->IsLocal()) {
        // An environment variable has set the server's URL. The device stores the player's accounts by the server's
        // name. So give this server its own name, or it would get the accounts of another local server.
        servers->SetName("Local " + servers->AuthUrl());
    }
    if (!server.IsNull()) {
        servers->SetAuthUrl(server + "/auth");
        servers->SetBundleServiceUrl(server + "/bundle-service");
    }
    AppModel::Create();
    MainThread::AddSubscriber(Ref(&AppModel::UserEvents()));
    auto& settings = AppModel::Settings();
    settings.SetLogin(New<LoginSettings>(*servers));
    // Support the languages that have a file in data/Strings. Leave out further translations into Chinese and Japanese.
    // Their locale names, such as "el-GR", would lead to the file of another translation.
    LanguageHelper::UpdateSupportedLanguages(LanguageHelper::Languages().Where([](Language language) {
        const auto file = ProgramDataPath("Strings/" + LanguageHelper::ToLocale(language).Substring(0, 2));
        return LanguageHelper::Spoken(language) == language && access(file.CStr(), R_OK) == 0;
    }));
    auto device = New<DeviceData>();
    device->DeviceType = DeviceOSId::WinStandalone;
    // The language of the system, or English if the game doesn't have this language.
    device->DeviceLocale = LanguageHelper::GetCultureInfo(Culture::Device().Name.ViewOrEmpty()).Name;
    device->OperatingSystem = "Linux";
    utsname machine{};
    if (uname(&machine) == 0) {
        device->OsVersion = machine.release;
        device->Device = machine.machine;
    }
    device->ApplicationClientName = BuildSettingsConfig::BundleIdentifier();
    device->BuildVersion = "";  // empty, because the build's version is already sent as the client's version
    device->BuildTag = BuildInfo::BuildTag();
    device->TexturesCompression = BuildInfo::TextureCompressionType();
    device->AppClientVersion = BuildSettingsConfig::BundleVersion();
    settings.SetDevice(device);
    settings.AppBundleName = device->ApplicationClientName;
    constexpr int32_t LeastForAnimation = 1024, EnoughForAnimation = 1536;  // in MB
    const int32_t memory = DeviceSystemInfo::Create(0, 0)->DeviceMemory;
    settings.AnimationBlocked = memory < LeastForAnimation;
    settings.DefaultAnimationValue = memory >= EnoughForAnimation;
    // This is the language that the player has chosen, or that of the system.
    settings.SetGameServer(
        New<GameServerSettings>(BuildSettingsConfig::ClientVersion(), settings.GetDeviceCulture().Name));
    AppModel::StringResources().Load();
    LocalizerWrapper::Install(nullptr);
    AppModel::Init();
    StartPlatformServices();
    return own;
}

}
