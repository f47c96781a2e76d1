#pragma once

#include "base/Enum.h"
#include "core/EventNoExcept.h"
#include "engine/nodes/Waits.h"
#include "engine/scenes/LoadedScene.h"

namespace vantrel {

class ReadResource;
class ResourceStore;

/// `Single`: a new scene replaces all open scenes. `Additive`: the new scene is opened in addition.
VANTREL_ENUM(SceneMode, int32_t, Single = 0, Additive = 1)

/// A scene that is being loaded.
class SceneLoad final : public AsyncOperation {
public:
    /// Null until the scene is open.
    const Link<LoadedScene>& Scene() const noexcept { return _scene; }

private:
    friend class Scenes;

    Link<LoadedScene> _scene;
};

/// Opens and closes scenes. A scene is a list of nodes in "data/Resources/Scenes/Name.yaml" or in an open content
/// bundle. The file "Scenes/Order.txt" contains one scene name per line. The index of a scene is its line, starting at
/// 0.
class Scenes {
public:
    /// Opens a scene immediately. `WhenCreated` and `WhenEnabled` of its components were already called when this
    /// function returns. Returns null if there is no such scene.
    static Link<LoadedScene> Load(const String& name, SceneMode mode = SceneMode::Single);
    static Link<LoadedScene> Load(int32_t index, SceneMode mode = SceneMode::Single);
    /// Reads the scene on another thread and opens it at the beginning of a later frame. Returns null if there is no
    /// such scene.
    static Ref<SceneLoad> LoadAsync(const String& name, SceneMode mode = SceneMode::Single);
    static Ref<SceneLoad> LoadAsync(int32_t index, SceneMode mode = SceneMode::Single);
    /// Closes a scene at the beginning of the next frame. If several open scenes have this name, closes only the first
    /// one. Returns null if no open scene has it.
    static Ref<AsyncOperation> UnloadAsync(const String& name);

    static List<Link<LoadedScene>> Open();
    /// Returns the scene to which new nodes without a parent are added.
    static Link<LoadedScene> Active();
    static void SetActive(const Link<LoadedScene>& scene);
    /// True while a scene with `SceneLoader::EnableFog` is open. The engine draws no fog.
    static inline bool HasFog = false;

    /// Raised after a scene was opened.
    static const EventNoExcept<const Link<LoadedScene>&, SceneMode>& Loaded();

private:
    static Link<LoadedScene> Make(ResourceStore& store, const Ref<ReadResource>& read, const String& name,
                                  SceneMode mode);
    static String NameOf(int32_t index);
    static int32_t IndexOf(const String& name);
};

}
