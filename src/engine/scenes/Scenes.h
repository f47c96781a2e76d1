#pragma once

#include "base/Enum.h"
#include "core/EventNoExcept.h"
#include "engine/nodes/Waits.h"
#include "engine/scenes/LoadedScene.h"

namespace vantrel {

class ReadResource;
class ResourceStore;

/// Whether a scene takes the place of all that are open, or joins them.
VANTREL_ENUM(SceneMode, int32_t, Single = 0, Additive = 1)

/// The loading of a scene.
class SceneLoad final : public AsyncOperation {
public:
    /// Absent until it is open.
    const Link<LoadedScene>& Scene() const noexcept { return _scene; }

private:
    friend class Scenes;

    Link<LoadedScene> _scene;
};

/// Opens and closes scenes: lists of nodes in "data/Resources/Scenes/Name.yaml", or in a content bundle that is open.
/// "Scenes/Order.txt" gives them their numbers, one name a line from 0 on.
class Scenes {
public:
    /// Its nodes are there, with their created and enabled hooks run, when it returns. Absent when there is no such
    /// scene.
    static Link<LoadedScene> Load(const String& name, SceneMode mode = SceneMode::Single);
    static Link<LoadedScene> Load(int32_t index, SceneMode mode = SceneMode::Single);
    /// Reads it on another thread and opens it when a later frame begins. Absent when there is no such scene.
    static Ref<SceneLoad> LoadAsync(const String& name, SceneMode mode = SceneMode::Single);
    static Ref<SceneLoad> LoadAsync(int32_t index, SceneMode mode = SceneMode::Single);
    /// Closes the first of this name when the next frame begins. Absent when none is open.
    static Ref<AsyncOperation> UnloadAsync(const String& name);

    static List<Link<LoadedScene>> Open();
    /// Where new nodes go.
    static Link<LoadedScene> Active();
    static void SetActive(const Link<LoadedScene>& scene);

    /// A scene has been opened.
    static const EventNoExcept<const Link<LoadedScene>&, SceneMode>& Loaded();

private:
    static Link<LoadedScene> Make(ResourceStore& store, const Ref<ReadResource>& read, const String& name,
                                  SceneMode mode);
    static String NameOf(int32_t index);
    static int32_t IndexOf(const String& name);
};

}
