#pragma once

#include "base/Action.h"
#include "engine/scenes/Scenes.h"

namespace vantrel {

/// Scenes that several views may use at once: each is opened once, and closed when the last has let it go.
class SceneLoadManager {
public:
    using LoadedAction = Action<const Link<LoadedScene>&>;

    /// Calls back with the scene, at once if it is open; with an absent one if it can't be had, which is no use then.
    static void LoadSceneAsync(const String& name, SceneMode mode, const LoadedAction& onLoaded);
    /// One use less, also of a scene that is still on its way.
    static void UnloadScene(const String& name);
    static bool IsSceneLoaded(const String& name);

    // Its nodes are active as long as one of its users shows it.
    static void Show(const Link<LoadedScene>& scene) { CountShown(scene, 1); }
    static void Hide(const Link<LoadedScene>& scene) { CountShown(scene, -1); }

private:
    static void CountShown(const Link<LoadedScene>& scene, int32_t change);
};

}
