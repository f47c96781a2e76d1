#pragma once

#include "base/Dictionary.h"
#include "core/EventNoExcept.h"
#include "core/settings/ProjectConfigurationObject.h"
#include "engine/resources/BuiltIn.h"

namespace vantrel {

/// Templates and assets that come with the program, by path. Of a template it can keep one hidden copy, which
/// `Instantiate` hands out and `Destroy` takes back, so that showing it again costs nothing.
class ResourceManager : public Object {
public:
    // With the path, when it wasn't there yet.
    const EventNoExcept<const String&> LoadingStarted{"ResourceManager.LoadingStarted"};
    const EventNoExcept<const String&> LoadingFinished{"ResourceManager.LoadingFinished"};

    ~ResourceManager() override;

    /// Throws when there is none. With `isSingletone` it gets its hidden copy.
    template <class T>
    Link<T> GetResource(const String& path, bool toCache, bool isSingletone = false) {
        return Load(path, *TypeOf<T>, toCache, isSingletone).template As<T>();
    }
    /// Reads it on another thread. A missing one is logged, and gives nothing.
    template <class T>
    Ref<ResourceLoad> GetResourceAsync(const String& path, bool toCache, bool isSingletone = false) {
        return LoadAsync(path, *TypeOf<T>, toCache, isSingletone);
    }
    bool IsCached(const String& path) const { return _cache.ContainsKey(path); }
    void Cache(const String& path, const Link<Object>& resource, bool isSingletone);
    /// Forgets a resource, or the one that a hidden copy was made of. An asset's memory goes with the last who uses it.
    void ReleaseResource(const Link<Object>& resource);
    void ReleaseAllResources();

    /// Absent while the hidden copy is in use.
    Link<SceneNode> Instantiate(const Link<SceneNode>& prefab);
    /// False for a template, which stays.
    bool Destroy(const Link<SceneNode>& node);

private:
    struct Cached {
        Link<Object> Resource;
        Link<SceneNode> Instance;
        bool IsInUse = false;
    };

    Link<Object> Load(const String& path, const TypeInfo& type, bool toCache, bool isSingletone);
    Ref<ResourceLoad> LoadAsync(const String& path, const TypeInfo& type, bool toCache, bool isSingletone);
    Link<SceneNode> CreateSingletone(const String& path, const Link<Object>& resource);
    void TakeBack(Cached& cached);
    template <class Test>
    Cached* Find(const Test& test);

    Dictionary<String, Cached> _cache = Dictionary<String, Cached>::New();
    Link<SceneNode> _hidden;  // above the copies that aren't in use
};

class ResourceSettings : public Object {
    VANTREL_OBJECT(ResourceSettings)
    String Path;
    bool IsSingletone = false;
    bool IsToCahe = false;
};

/// What is loaded before it is needed.
class PreloadTemplateSettings : public ProjectConfigurationObject<PreloadTemplateSettings> {
    VANTREL_OBJECT(PreloadTemplateSettings)
    List<Ref<ResourceSettings>> Settings;
};

/// Loads templates one after the other, so that no frame waits for them:
///
///     RoutineLauncher::Start(PreloadResources(resources, PreloadTemplateSettings::Instance()->Settings));
Routine PreloadResources(Ref<ResourceManager> resources, List<Ref<ResourceSettings>> settings);

}
