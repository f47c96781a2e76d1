#pragma once

#include "engine/nodes/Waits.h"
#include "engine/resources/ResourceStore.h"

namespace vantrel {

/// The loading of a resource.
class ResourceLoad final : public AsyncOperation {
public:
    /// Absent while it is under way, and when there is no such resource.
    const Link<Object>& Result() const noexcept { return _result; }

private:
    friend class BuiltIn;

    Link<Object> _result;
};

/// What comes with the program in "data/Resources": templates of nodes, and assets. By path without extension, kept
/// once loaded:
///
///     const auto offer = BuiltIn::Load<SceneNode>("Shop/Offer")->Clone(list);
///     const auto coin = BuiltIn::Load<Sprite>("Icons/Coin");
class BuiltIn {
public:
    /// Absent when there is none of this kind.
    template <class T>
    static Link<T> Load(const String& path) {
        return Store()->Load(path, *TypeOf<T>).template As<T>();
    }
    /// All of a kind in a folder, by name.
    template <class T>
    static List<Link<T>> LoadAll(const String& folder) {
        auto all = List<Link<T>>::New();
        for (const auto& path : PathsIn(folder))
            if (const auto resource = Load<T>(path)) all.Add(resource);
        return all;
    }
    /// Reads it on another thread.
    template <class T>
    static Ref<ResourceLoad> LoadAsync(const String& path) {
        return LoadAsync(path, *TypeOf<T>);
    }
    static Ref<ResourceLoad> LoadAsync(const String& path, const TypeInfo& type);
    /// Loads templates one after another, so that they are there when they are needed.
    static Ref<AsyncOperation> Preload(const List<String>& paths);

    /// Forgets an asset: its memory goes with the last who uses it.
    static void Release(const Link<EngineAsset>& asset);
    static void ReleaseUnused() { Store()->ReleaseUnused(); }

    static const Ref<ResourceStore>& Store();
    /// Another folder in place of the program's own; absent for that. For tests.
    static void SetFolder(const Ref<IResourceFolder>& folder);

private:
    static List<String> PathsIn(const String& folder);
};

}
