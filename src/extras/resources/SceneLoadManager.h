#pragma once

#include "base/Action.h"
#include "engine/scenes/Scenes.h"

namespace vantrel {

/// Opens scenes that several views can use together. A scene is closed when the last view has released it.
class SceneLoadManager {
public:
    using LoadedAction = Action<const Link<LoadedScene>&>;

    /// Opens a scene and passes it to `onLoaded`. If the scene is already open, passes it immediately. Call
    /// `UnloadScene` when you no longer need the scene.
    ///
    /// If the scene can't be opened, `onLoaded` gets null. Then don't call `UnloadScene`. Another view may have opened
    /// the scene in the meantime, and the call could close it.
    static void LoadSceneAsync(const String& name, SceneMode mode, const LoadedAction& onLoaded);
    /// Releases the scene. Works even while the scene is still being loaded.
    static void UnloadScene(const String& name);
    static bool IsSceneLoaded(const String& name);

    // The nodes of the scene are active as long as at least one of its users shows it.
    static void Show(const Link<LoadedScene>& scene) { CountShown(scene, 1); }
    static void Hide(const Link<LoadedScene>& scene) { CountShown(scene, -1); }

private:
    static void CountShown(const Link<LoadedScene>& scene, int32_t change);
};

}
