#include "view/resources/ResourceManager.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "view/resources/GentlyDisabler.h"

namespace vantrel {

VANTREL_TYPE(ResourceSettings, Object, FIELD(Path), FIELD(IsSingleton, "IsSingletone"), FIELD(IsToCache, "IsToCahe"))
VANTREL_TYPE(PreloadTemplateSettings, Object, FIELD(Settings))

static constinit Logger Log("ResourceManager");

ResourceManager::~ResourceManager() {
    if (_hidden) _hidden->Destroy();
}

/// Loads a resource, or returns it from the cache. If the resource is a new template and `isSingleton` is true, also
/// creates a hidden copy of it, which `Instantiate` returns later.
Link<Object> ResourceManager::Load(const String& path, const TypeInfo& type, bool toCache, bool isSingleton) {
    if (const auto* cached = _cache.Find(path); cached && cached->Resource) return cached->Resource;
    LoadingStarted.Dispatch(path);
    const auto resource = BuiltIn::Store()->Load(path, type);
    if (!resource) throw InvalidOperationException(Format("Cannot load template: {0}", path));
    if (toCache || isSingleton) Cache(path, resource, isSingleton);
    LoadingFinished.Dispatch(path);
    return resource;
}

/// Like `Load`, but reads the file on another thread.
Ref<ResourceLoad> ResourceManager::LoadAsync(const String& path, const TypeInfo& type, bool toCache,
                                             bool isSingleton) {
    const bool isNew = !IsCached(path);
    if (isNew) LoadingStarted.Dispatch(path);
    const auto load = BuiltIn::LoadAsync(path, type);
    load->Then([=, weakSelf = Weak(this), loaded = load.Get()] {
        const auto self = weakSelf.Lock();
        // The manager may no longer exist. If the resource was already in the cache, there is nothing to add or report.
        if (!self || !isNew) return;
        if (!loaded->Result())
            Log.ErrorFormat("Loaded object is NULL! Path: {0}", path);
        else if (toCache || isSingleton)
            self->Cache(path, loaded->Result(), isSingleton);
        self->LoadingFinished.Dispatch(path);
    });
    return load;
}

/// Adds a resource to the cache. If `isSingleton` is true, also creates a hidden copy of the template, which
/// `Instantiate` returns later.
void ResourceManager::Cache(const String& path, const Link<Object>& resource, bool isSingleton) {
    const auto existing = _cache.GetValueOrDefault(path);
    if (existing.Resource && existing.Resource != resource)
        return Log.ErrorFormat("Attempt to cache diferent object from the same path! Path: {0}", path);
    if (existing.Instance) {
        if (isSingleton)
            Log.WarnFormat("Attempt to create new singletone instance for singletone object! Path: {0}", path);
        return;
    }
    _cache.Set(path, {resource, isSingleton ? CreateSingleton(path, resource) : nullptr});
}

/// Creates a hidden copy of a template in advance. `Instantiate` returns this copy later instead of creating a new one.
Link<SceneNode> ResourceManager::CreateSingleton(const String& path, const Link<Object>& resource) {
    const auto prefab = resource.As<SceneNode>();
    if (!prefab) {
        Log.ErrorFormat("Only a template can have an instance! Path: {0}", path);
        return nullptr;
    }
    // The hidden copies of all templates lie below one inactive node. This node stays when another scene opens.
    if (!_hidden) {
        _hidden = SceneNode::Create("ResourceManager");
        _hidden->KeepAcrossScenes();
        _hidden->SetActive(false);
    }
    const auto instance = prefab->Clone(_hidden);
    // The caller of `Instantiate` moves the copy to a visible parent. Deactivate the copy itself too, so that it
    // appears only when the caller activates it.
    instance->SetActive(false);
    return instance;
}

template <class Test>
ResourceManager::Cached* ResourceManager::Find(const Test& test) {
    for (auto& [path, cached] : _cache)
        if (test(cached)) return &cached;
    return nullptr;
}

Link<SceneNode> ResourceManager::Instantiate(const Link<SceneNode>& prefab) {
    auto* cached = Find([&](const Cached& each) { return each.Resource == prefab.Get(); });
    if (!cached || !cached->Instance) return prefab->Clone();
    // A template has only one hidden copy, and somebody is already using it.
    if (cached->IsInUse) {
        Log.WarnFormat("Current object is using now! Path: {0}.", cached->Instance->Path());
        return nullptr;
    }
    cached->IsInUse = true;
    return cached->Instance;
}

bool ResourceManager::Destroy(const Link<SceneNode>& node) {
    if (auto* cached = Find([&](const Cached& each) { return each.Instance == node; })) {
        TakeBack(*cached);
        return true;
    }
    if (node->IsTemplate()) {
        Log.Error("Attempt to destroy an asset!");
        return false;
    }
    node->Destroy();
    return true;
}

/// Hides the copy of a template again, so that `Instantiate` can return it to the next user.
void ResourceManager::TakeBack(Cached& cached) {
    const auto node = cached.Instance;
    if (!cached.IsInUse) return Log.WarnFormat("Current object is already released! Path: {0}.", node->Path());
    cached.IsInUse = false;
    // An `IGentlyDisabler` disables expensive parts of the node, such as a camera.
    if (const auto disabler = node->Get<IGentlyDisabler>()) disabler->DisableGently();
    node->SetActive(false);
    node->SetParent(_hidden, /*keepWorldPlacement=*/false);
}

void ResourceManager::ReleaseResource(const Link<Object>& resource) {
    for (const auto& [path, cached] : _cache.ToList()) {
        // `resource` can also be the hidden copy of the cached template.
        if (cached.Resource != resource && (!cached.Instance || cached.Instance.Get() != resource.Get())) continue;
        if (cached.Instance) cached.Instance->Destroy();
        _cache.Remove(path);
    }
    if (const auto asset = resource.As<EngineAsset>()) BuiltIn::Release(asset);
}

void ResourceManager::ReleaseAllResources() {
    for (const auto& [path, cached] : _cache.ToList()) ReleaseResource(cached.Resource);
}

Routine PreloadResources(Ref<ResourceManager> resources, List<Ref<ResourceSettings>> settings) {
    for (const auto& each : settings) {
        // One of these settings must be true. Otherwise the template wouldn't stay in the cache, and loading it now
        // would be useless.
        if (!each->IsToCache && !each->IsSingleton)
            Log.ErrorFormat("Incorrect load settings! Path: {0}", each->Path);
        else if (!resources->IsCached(each->Path))
            co_yield resources->GetResourceAsync<SceneNode>(each->Path, /*toCache=*/true, each->IsSingleton);
    }
}

}
