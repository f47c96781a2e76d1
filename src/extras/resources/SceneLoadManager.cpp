#include "extras/resources/SceneLoadManager.h"

#include "base/Dictionary.h"
#include "core/Guarded.h"
#include "engine/FrameStep.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

static constinit Logger Log("SceneLoadManager");

namespace {

/// A scene that views have opened with `SceneLoadManager`. `Scene` is null while the scene is being loaded. It becomes
/// null again if a scene with `SceneMode::Single` is opened, because this closes all other scenes.
struct UsedScene : Object {
    Link<LoadedScene> Scene;
    bool IsLoading = true;
    int32_t Users = 1;  // begins with the caller that opens the scene
    int32_t UsersThatShow = 0;
    bool IsHidden = false;
    List<SceneLoadManager::LoadedAction> Waiting = List<SceneLoadManager::LoadedAction>::New();
};

Dictionary<String, Ref<UsedScene>>& UsedScenes() {
    static auto& used = *new auto(Dictionary<String, Ref<UsedScene>>::New());
    return used;
}

/// Finds a scene that is open or being loaded. Returns null if there is none with this name.
Ref<UsedScene> Find(const String& name) {
    const auto used = UsedScenes().GetValueOrDefault(name);
    return used && (used->IsLoading || used->Scene) ? used : nullptr;
}

void Close(const String& name) {
    UsedScenes().Remove(name);
    Scenes::UnloadAsync(name);
}

}

VANTREL_FRAME_STEP(Reset, [] { UsedScenes().Clear(); })

/// Opens a scene. If the scene is already open or being loaded, only counts the caller as one more user. Calls
/// `onLoaded` with null if the scene can't be opened.
void SceneLoadManager::LoadSceneAsync(const String& name, SceneMode mode, const LoadedAction& onLoaded) {
    if (const auto used = Find(name)) {
        ++used->Users;
        if (used->IsLoading)
            used->Waiting.Add(onLoaded);
        else
            onLoaded.SafeInvoke(used->Scene);
        return;
    }
    Ref<SceneLoad> load;
    Guarded(Log, "Scene", [&] { load = Scenes::LoadAsync(name, mode); });
    if (!load) {
        Log.ErrorFormat("Scene can't be loaded: {0}", name);
        return onLoaded.SafeInvoke(nullptr);
    }
    const auto used = New<UsedScene>();  // already counts this caller in `Users`
    used->Waiting.Add(onLoaded);
    UsedScenes().Set(name, used);
    load->Then([name, used, loaded = load.Get()] {
        used->IsLoading = false;
        used->Scene = loaded->Scene();
        if (!used->Scene) Log.ErrorFormat("Scene {0} not loaded", name);
        // Close the scene if all users have released it while it was being loaded.
        if (used->Users == 0) return Close(name);
        for (const auto& callback : std::exchange(used->Waiting, nullptr))
            Guarded(Log, "Scene", [&] { callback.SafeInvoke(used->Scene); });
    });
}

void SceneLoadManager::UnloadScene(const String& name) {
    const auto used = Find(name);
    // If the scene is still being loaded, `LoadSceneAsync` closes it when loading has finished.
    if (used && --used->Users == 0 && !used->IsLoading) Close(name);
}

bool SceneLoadManager::IsSceneLoaded(const String& name) {
    const auto used = Find(name);
    return used && !used->IsLoading;
}

/// Adds `change` to the number of users that show the scene. The nodes of the scene are active only while this number
/// is positive.
void SceneLoadManager::CountShown(const Link<LoadedScene>& scene, int32_t change) {
    const auto used = Find(scene->Name());
    if (!used) return;
    used->UsersThatShow += change;
    const bool isHidden = used->UsersThatShow <= 0;
    if (used->IsHidden == isHidden) return;
    used->IsHidden = isHidden;
    for (const auto& root : scene->Roots()) root->SetActive(!isHidden);
}

}
