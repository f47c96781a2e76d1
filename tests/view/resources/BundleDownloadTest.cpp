/*
 * Starts from bare settings, gets the manifest through the login flow and ends with a node taken
 * out of a downloaded bundle. The constructor's order matters: the locator comes first, then the
 * settings with the server's addresses, then the manifest, which GetsWelcome builds on. Nothing
 * here blocks; Await runs frames until a callback has set its flag.
 */
#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Locator.h"
#include "engine/EngineFixture.h"
#include "engine/nodes/SceneNode.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "session/login/LoginFlow.h"
#include "support/EndModel.h"
#include "support/SandboxServer.h"
#include "support/TestFolder.h"
#include "view/resources/BundleManager.h"

namespace vantrel {
namespace {

/// Tests the whole download, from the server's manifest to an object in a bundle.
struct BundleDownloadTest : EngineFixture {
    BundleDownloadTest() {
        Locator::Initialize();
        const auto device = New<DeviceData>();
        device->AppClientVersion = "1.0";
        auto& settings = AppModel::Settings();
        settings.SetDevice(device);
        settings.SetLogin(New<LoginSettings>(server.AuthUrl(), server.BundleServiceUrl()));
        settings.SetGameServer(New<GameServerSettings>("1", "en-US"));
        bool isThere = false;
        const auto flow = New<LoginFlow>(LoginParams::Default());
        flow->LoadManifest([&](const ExceptionRef& error) { isThere = !error; });
        // The callback writes to a local variable, so the constructor has to wait for it. An error
        // leaves the flag false, and the wait goes on.
        Await([&] { return isThere; });
    }
    ~BundleDownloadTest() override {
        EndModel();
        Locator::Reset();
    }

    void Await(const std::function<bool()>& isSo) {
        // The namespace is needed, as the method's own name hides the function. Each round runs
        // the frame of CoreFixture and that of the engine.
        vantrel::Await(isSo, [this] {
            CoreFixture::Frame();
            Frame();
        });
    }
    bool GetsWelcome() {
        // A new manager each time, so the second call can't use objects that the first one still
        // held.
        const auto bundles = New<BundleManager>();
        bundles->Initialize();
        bool isThere = false;
        bundles->GetOrWait<SceneNode>("Welcome", false, [&](const Link<SceneNode>& welcome) {
            isThere = static_cast<bool>(welcome->FindChild("Title"));
        });
        Await([&] { return isThere; });
        bundles->Uninitialize();
        return isThere;
    }

    const TestFolder folder;
    SandboxServer server;
};

TEST_F(BundleDownloadTest, GetsThroughTornAndSpoiltDownloadsAndThenNeedsNoServer) {
    server.Post("faults", R"([{"Method": "bundles.*", "CutAfter": 100}, {"Method": "bundles.*", "Corrupt": "Body"},
                              {"Method": "bundles.*", "Refuse": true}])");
    EXPECT_TRUE(GetsWelcome());
    // A fault is used up when it strikes. The empty list proves that the download met all three
    // and still succeeded.
    EXPECT_EQ(server.Get("faults"), "[]\n");
    server.Stop();
    // With the server stopped, the bundle can only come from what the first call left on the
    // device.
    EXPECT_TRUE(GetsWelcome());
}

}
}
