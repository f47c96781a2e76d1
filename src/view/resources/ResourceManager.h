#pragma once

#include "base/Dictionary.h"
#include "core/EventNoExcept.h"
#include "core/settings/ProjectConfigurationObject.h"
#include "engine/resources/BuiltIn.h"

namespace vantrel {

/// Loads templates and other resources that come with the program. For a template, it can keep one hidden copy.
/// `Instantiate` returns this copy and `Destroy` hides it again, which is faster than creating a new copy each time.
class ResourceManager : public Object {
public:
    // Both events contain the path of the resource. They aren't raised if the resource is already in the cache.
    const EventNoExcept<const String&> LoadingStarted{"ResourceManager.LoadingStarted"};
    const EventNoExcept<const String&> LoadingFinished{"ResourceManager.LoadingFinished"};

    ~ResourceManager() override;

    /// Loads a resource, or returns it from the cache. Throws if the resource doesn't exist. With `isSingleton`, also
    /// creates the hidden copy of a template, which `Instantiate` returns later.
    template <class T>
    Link<T> GetResource(const String& path, bool toCache, bool isSingleton = false) {
        return Load(path, *TypeOf<T>, toCache, isSingleton).template As<T>();
    }
    /// Loads the resource on another thread. If the resource doesn't exist, logs an error and the result is null.
    template <class T>
    Ref<ResourceLoad> GetResourceAsync(const String& path, bool toCache, bool isSingleton = false) {
        return LoadAsync(path, *TypeOf<T>, toCache, isSingleton);
    }
    bool IsCached(const String& path) const { return _cache.ContainsKey(path); }
    void Cache(const String& path, const Link<Object>& resource, bool isSingleton);
    /// Removes a resource from the cache. For a template, also destroys the hidden copy that `isSingleton` has
    /// created. You can pass the template or this copy. The memory of an asset, such as a texture, is freed when nobody
    /// uses it any more. Templates stay in memory.
    void ReleaseResource(const Link<Object>& resource);
    void ReleaseAllResources();

    /// Returns a copy of a template. If the template was loaded with `isSingleton`, this is always the same copy. In
    /// this case, returns null while somebody else is using the copy.
    Link<SceneNode> Instantiate(const Link<SceneNode>& prefab);
    /// Destroys a node. If `isSingleton` has created this node, only hides it, so that `Instantiate` can return it
    /// again. Returns false for a template itself, which can't be destroyed.
    bool Destroy(const Link<SceneNode>& node);

private:
    struct Cached {
        Link<Object> Resource;
        Link<SceneNode> Instance;
        bool IsInUse = false;
    };

    Link<Object> Load(const String& path, const TypeInfo& type, bool toCache, bool isSingleton);
    Ref<ResourceLoad> LoadAsync(const String& path, const TypeInfo& type, bool toCache, bool isSingleton);
    Link<SceneNode> CreateSingleton(const String& path, const Link<Object>& resource);
    void TakeBack(Cached& cached);
    template <class Test>
    Cached* Find(const Test& test);

    Dictionary<String, Cached> _cache = Dictionary<String, Cached>::New();
    Link<SceneNode> _hidden;  // the parent of all unused copies
};

class ResourceSettings : public Object {
    VANTREL_OBJECT(ResourceSettings)
    String Path;
    bool IsSingleton = false;
    bool IsToCache = false;
};

/// The resources that are loaded before they are needed.
class PreloadTemplateSettings : public ProjectConfigurationObject<PreloadTemplateSettings> {
    VANTREL_OBJECT(PreloadTemplateSettings)
    List<Ref<ResourceSettings>> Settings;
};

/// Loads resources one by one, so that no frame takes too long:
///
///     RoutineLauncher::Start(PreloadResources(resources, PreloadTemplateSettings::Instance()->Settings));
Routine PreloadResources(Ref<ResourceManager> resources, List<Ref<ResourceSettings>> settings);

}
