/*
 * Lets tests load bundles without a network: a server answers from a map, and a manager works on a
 * manifest that the test fills. AddBundle enters a bundle in both the manifest and the server,
 * Initialize passes the manifest to the manager through the settings, and Frames drives the work.
 * The settings refer to the same manifest object, so a test can change it later and restart the
 * manager.
 */
#pragma once

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "engine/EngineFixture.h"
#include "engine/MakeArchive.h"
#include "engine/TextFolder.h"
#include "engine/nodes/SceneNode.h"
#include "model/config/manifest/VersionedManifest.h"
#include "services/settings/BundleSettings.h"
#include "services/settings/SettingsManager.h"
#include "support/HeldThreads.h"
#include "support/TestFolder.h"
#include "system/WebException.h"
#include "system/Web.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

/// A content server within the test. Requests for files that it doesn't have fail.
class ContentServer final : public Implements<Object, IWeb> {
public:
    void Send(const Ref<WebRequest>& request) override {
        const auto name = request->Url.Substring(request->Url.LastIndexOf("/") + 1);
        asked += std::string(name.View().substr(0, name.View().find('.'))) + " ";
        const auto found = files.find(request->Url);
        if (found == files.end()) return request->OnFinished(nullptr, ExceptionRef::Of(WebException("No network")));
        const auto response = New<WebResponse>();
        response->Body = found->second;
        request->OnFinished(response, nullptr);
    }
    void SendHere(const Ref<WebRequest>& request) override { Send(request); }
    // Send has already answered when it returns, so no request is left to abort.
    void Abort(const Ref<WebRequest>&) override {}

    std::map<String, std::string> files;
    std::string asked;  // the names of the requested bundles, in order
};

/// A test with a content server, a manifest, and the manager that loads the bundles.
class BundlesFixture : public EngineFixture {
protected:
    BundlesFixture() {
        BuiltIn::SetFolder(folder);
        manifest->BundlesUrl = "http://content";
        manifest->UrlSuffix = "linux";
    }
    ~BundlesFixture() override {
        // The manager is stopped first, while the server, the threads and the folder still exist.
        // The folder and the settings are shared state that would otherwise reach the next test.
        bundles->Uninitialize();
        BuiltIn::SetFolder(nullptr);
        AppModel::Reset();
    }

    /// Adds a bundle with these files to the manifest and to the server. Without files, it only contains a note.
    Ref<Bundle> AddBundle(const String& name, const std::map<std::string, std::string>& files,
                          const List<String>& parents = nullptr) {
        const auto bundle = New<Bundle>();
        bundle->Name = name;
        bundle->Version = 1;
        bundle->ParentBundles = parents;
        bundle->Assets = List<Ref<Asset>>::New();
        for (const auto& [path, text] : files) {
            const auto asset = New<Asset>();
            // Without a slash, rfind gives npos, and adding 1 wraps to 0. So "Offer.yaml" becomes
            // "Offer", and "Shared/Button.yaml" becomes "Button".
            const size_t start = path.rfind('/') + 1;
            asset->Name = path.substr(start, path.rfind('.') - start);
            if (path.starts_with("Scenes/")) asset->Type = Asset::Types::Scene;
            bundle->Assets.Add(asset);
        }
        manifest->Bundles.Add(bundle);
        // The 1 in the address is the version set above. A test that uses another version must add
        // its own file.
        server->files[Format("http://content/1/{0}.linux.zip", name)] =
            MakeArchive(files.empty() ? std::map<std::string, std::string>{{"Note.yaml", "{}"}} : files);
        return bundle;
    }
    void Initialize() {
        const auto settings = New<BundleSettings>();
        settings->Manifest = manifest;
        AppModel::Settings().SetBundles(settings);
        bundles->Initialize();
    }
    // The defaults make 10 frames of 20 ms, or 200 ms. Held threads run first in each turn.
    void Frames(int32_t count = 10, int64_t milliseconds = 20) {
        for (int32_t i = 0; i < count; ++i) {
            threads->RunAll();
            CoreFixture::Frame();
            Frame(milliseconds);
        }
    }

    const TestFolder files;
    const Ref<TextFolder> folder = New<TextFolder>();
    const Ref<HeldThreads> threads = New<HeldThreads>();
    const Ref<ContentServer> server = New<ContentServer>();
    const Ref<Manifest> manifest = [] {
        const auto made = New<Manifest>();
        made->Bundles = List<Ref<Bundle>>::New();
        return made;
    }();
    const Ref<BundleManager> bundles = New<BundleManager>();

private:
    // Declared last, these two are destroyed first, while the threads and the server they hold
    // still exist.
    const Using<HeldThreads> _usingThreads{threads};
    const Using<ContentServer> _usingServer{server};
};

}
