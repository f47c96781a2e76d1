#include "engine/scenes/Scenes.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "engine/FrameQueue.h"
#include "engine/nodes/NodeTree.h"
#include "engine/resources/BuiltIn.h"
#include "engine/resources/ContentBundle.h"
#include "engine/resources/TextAsset.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

static constinit Logger Log("Scenes");

namespace {

String PathOf(const String& name) { return "Scenes/" + name; }

/// Returns the store that contains the file of the scene: that of the program, or that of an open content bundle.
/// Returns null if there is no such file.
Ref<ResourceStore> FindStore(const String& name) {
    if (String::IsNullOrEmpty(name)) return nullptr;
    const auto file = PathOf(name) + ".yaml";
    if (BuiltIn::Store()->Folder()->Exists(file)) return BuiltIn::Store();
    for (const auto& bundle : ContentBundle::AllOpen())
        if (bundle->Store()->Folder()->Exists(file)) return bundle->Store();
    return nullptr;
}

/// Reads the file of a scene. Returns null and logs the error if this fails.
Ref<ReadResource> Read(const ResourceStore& store, const String& name) {
    try {
        return store.Read(PathOf(name), SceneNode::ThisType);
    } catch (...) {
        Log.Error(Format("Loading scene {0}", name), ExceptionRef::Current());
        return nullptr;
    }
}

/// Returns the names of the scenes in "Scenes/Order.txt".
List<String> Order() {
    const auto order = BuiltIn::Load<TextAsset>("Scenes/Order");
    return order ? order->Text.Replace("\r", "").Split('\n', /*dropEmpty=*/true) : List<String>::New();
}

}

String Scenes::NameOf(int32_t index) {
    const auto order = Order();
    return index >= 0 && index < order.Count() ? order[index] : String();
}

int32_t Scenes::IndexOf(const String& name) { return Order().IndexOf(name); }

const EventNoExcept<const Link<LoadedScene>&, SceneMode>& Scenes::Loaded() {
    static const auto& loaded = *new EventNoExcept<const Link<LoadedScene>&, SceneMode>("Scenes.Loaded");
    return loaded;
}

/// Opens a scene with the nodes from its file. In the mode `Single`, closes all other scenes.
Link<LoadedScene> Scenes::Make(ResourceStore& store, const Ref<ReadResource>& read, const String& name,
                               SceneMode mode) {
    if (!read) return nullptr;
    // Create the nodes before the old scenes are closed. If this fails, the old scenes stay open.
    const auto nodes = store.MakeScene(*read);
    if (mode == SceneMode::Single) {
        const auto oldScenes = NodeTree::OpenScenes();
        for (const auto& scene : oldScenes) NodeTree::Close(*scene);
    }
    const auto scene = New<LoadedScene>(name, IndexOf(name));
    NodeTree::Open(scene, mode == SceneMode::Single);
    SceneNode* const noParent = nullptr;
    NodeTree::AddNodes({nodes.begin(), nodes.end()}, noParent, scene.Get());
    Loaded().Dispatch(scene, mode);
    return scene;
}

Link<LoadedScene> Scenes::Load(const String& name, SceneMode mode) {
    const auto store = FindStore(name);
    return store ? Make(*store, Read(*store, name), name, mode) : nullptr;
}
Link<LoadedScene> Scenes::Load(int32_t index, SceneMode mode) { return Load(NameOf(index), mode); }

Ref<SceneLoad> Scenes::LoadAsync(const String& name, SceneMode mode) {
    const auto store = FindStore(name);
    if (!store) return nullptr;
    const auto load = New<SceneLoad>();
    // Reading the file is slow, so `Read` runs on a background thread. `FrameQueue` then runs `Make` on the main
    // thread, because only this thread may change nodes.
    System::Threads().Run([=] {
        FrameQueue::Add([=, read = Read(*store, name)] {
            try {
                load->_scene = Make(*store, read, name, mode);
            } catch (...) {
                Log.Error(Format("Opening scene {0}", name), ExceptionRef::Current());
            }
            load->Finish();
        });
    });
    return load;
}
Ref<SceneLoad> Scenes::LoadAsync(int32_t index, SceneMode mode) { return LoadAsync(NameOf(index), mode); }

namespace {

class Closing final : public AsyncOperation {
public:
    explicit Closing(const Link<LoadedScene>& scene) : _scene(scene) {}
    void Close() {
        if (_scene) NodeTree::Close(*_scene);
        Finish();
    }

private:
    const Link<LoadedScene> _scene;
};

}

Ref<AsyncOperation> Scenes::UnloadAsync(const String& name) {
    for (const auto& scene : NodeTree::OpenScenes()) {
        if (scene->Name() != name) continue;
        const auto closing = New<Closing>(scene);
        FrameQueue::Add([closing] { closing->Close(); });
        return closing;
    }
    return nullptr;
}

List<Link<LoadedScene>> Scenes::Open() {
    auto open = List<Link<LoadedScene>>::New();
    for (const auto& scene : NodeTree::OpenScenes()) open.Add(scene);
    return open;
}

Link<LoadedScene> Scenes::Active() { return &NodeTree::ActiveScene(); }

void Scenes::SetActive(const Link<LoadedScene>& scene) { NodeTree::SetActive(*scene); }

}
