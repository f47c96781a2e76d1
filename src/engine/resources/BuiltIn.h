#pragma once

#include "engine/nodes/Waits.h"
#include "engine/resources/ResourceStore.h"

namespace vantrel {

/// A resource that is being loaded.
class ResourceLoad final : public AsyncOperation {
public:
    /// Null while the resource is being loaded or if it doesn't exist.
    const Link<Object>& Result() const noexcept { return _result; }

private:
    friend class BuiltIn;

    Link<Object> _result;
};

/// Loads the resources that come with the program. These are templates of nodes and assets in the folder
/// "data/Resources". Paths have no extension. A loaded resource is kept in memory:
///
///     const auto offer = BuiltIn::Load<SceneNode>("Shop/Offer")->Clone(list);
///     const auto coin = BuiltIn::Load<Sprite>("Icons/Coin");
class BuiltIn {
public:
    /// Loads a resource. Returns null if there is no resource of the type `T` at this path.
    template <class T>
    static Link<T> Load(const String& path) {
        return Store()->Load(path, *TypeOf<T>).template As<T>();
    }
    /// Loads all resources of this type in a folder, sorted by name.
    template <class T>
    static List<Link<T>> LoadAll(const String& folder) {
        auto all = List<Link<T>>::New();
        for (const auto& path : PathsIn(folder))
            if (const auto resource = Load<T>(path)) all.Add(resource);
        return all;
    }
    /// Loads a resource like `Load`, but reads the file on another thread. So the game doesn't stop while a large file
    /// is read.
    template <class T>
    static Ref<ResourceLoad> LoadAsync(const String& path) {
        return LoadAsync(path, *TypeOf<T>);
    }
    static Ref<ResourceLoad> LoadAsync(const String& path, const TypeInfo& type);
    /// Loads templates in the background, one by one. A later `Load` of these templates then returns without a delay.
    static Ref<AsyncOperation> Preload(const List<String>& paths);

    /// Removes the asset from the loaded resources. The asset is then freed when the last link to it is gone. The next
    /// `Load` reads its file again.
    static void Release(const Link<EngineAsset>& asset);
    /// Frees all assets to which no link is left.
    static void ReleaseUnused() { Store()->ReleaseUnused(); }

    static const Ref<ResourceStore>& Store();
    /// Uses another folder instead of "data/Resources". With null, uses the usual folder again. Only for tests.
    static void SetFolder(const Ref<IResourceFolder>& folder);

private:
    static List<String> PathsIn(const String& folder);
};

}
