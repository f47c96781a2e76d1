#include "engine/resources/BuiltIn.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "engine/FrameQueue.h"
#include "engine/FrameStep.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

static constinit Logger Log("BuiltIn");

namespace {

Ref<ResourceStore>& Current() {
    static auto& store = *new Ref<ResourceStore>();
    return store;
}

}

const Ref<ResourceStore>& BuiltIn::Store() {
    auto& store = Current();
    if (!store) store = New<ResourceStore>(OpenDataFolder("Resources"));
    return store;
}

void BuiltIn::SetFolder(const Ref<IResourceFolder>& folder) {
    if (const auto before = std::exchange(Current(), nullptr)) before->Destroy();
    // If `folder` is null, `Current` stays null. Then the next call of `Store` opens "data/Resources" again.
    if (folder) Current() = New<ResourceStore>(folder);
}

/// Returns the paths of all resources in a folder. Paths have no extension, so the files "Icons/Coin.png" and
/// "Icons/Coin.yaml" both have the path "Icons/Coin". The result contains each path only once.
List<String> BuiltIn::PathsIn(const String& folder) {
    auto paths = List<String>::New();
    for (const auto& file : Store()->Folder()->FilesIn(folder)) {
        const auto path = String::Concat({folder, "/", file.View().substr(0, file.View().rfind('.'))});
        if (!paths.Contains(path)) paths.Add(path);
    }
    return paths;
}

/// Reads the file on another thread, so that the game doesn't stop meanwhile. Then creates the resource on the main
/// thread, because nodes must only be used there. If this fails, the result is null.
Ref<ResourceLoad> BuiltIn::LoadAsync(const String& path, const TypeInfo& type) {
    const auto load = New<ResourceLoad>();
    const auto store = Store();
    load->_result = store->Find(path, type);
    // Finish immediately if the resource is already in memory.
    if (load->_result) {
        load->Finish();
        return load;
    }
    System::Threads().Run([=, &type] {
        Ref<ReadResource> read;
        try {
            read = store->Read(path, type);
        } catch (...) {
            Log.Error(Format("Loading {0}", path), ExceptionRef::Current());
        }
        FrameQueue::Add([=, &type] {
            load->_result = store->Finish(path, type, read);
            load->Finish();
        });
    });
    return load;
}

namespace {

/// Loads a list of templates in the background. Starts the next template when the previous one is finished.
class Preloading final : public AsyncOperation {
public:
    explicit Preloading(const List<String>& paths) : _paths(paths) {}

    void LoadNext() {
        if (_next == _paths.Count()) return Finish();
        SetProgress(static_cast<float>(_next) / static_cast<float>(_paths.Count()));
        BuiltIn::LoadAsync<SceneNode>(_paths[_next++])->Then([self = Ref(this)] { self->LoadNext(); });
    }

private:
    const List<String> _paths;
    int32_t _next = 0;
};

}

Ref<AsyncOperation> BuiltIn::Preload(const List<String>& paths) {
    const auto preloading = New<Preloading>(paths.Clone());
    preloading->LoadNext();
    return preloading;
}

void BuiltIn::Release(const Link<EngineAsset>& asset) {
    if (asset) Store()->Release(*asset);
}

VANTREL_FRAME_STEP(Reset, [] { BuiltIn::SetFolder(nullptr); }, INT32_MAX)

}
