#pragma once

#include <string>
#include <vector>

#include "engine/nodes/Waits.h"
#include "engine/resources/ResourceStore.h"

namespace vantrel {

class BundleObjects;

/// A zip archive with templates, assets and scenes. Its folders are arranged like "data/Resources". After `Open`, its
/// scenes can be loaded by name until `Unload` is called.
class ContentBundle final : public Object {
public:
    /// Reads a bundle. Throws `FormatException` if `archive` isn't a zip archive or contains no files. Thread-safe.
    static Ref<ContentBundle> Read(std::string archive);
    /// Checks all files of the bundle. Throws if one of them is damaged. Thread-safe.
    void Check() const;
    static const std::vector<Ref<ContentBundle>>& AllOpen();

    /// After this call, the class `Scenes` can load the scenes of this bundle, and other bundles can use its resources.
    void Open();
    int32_t Id() const noexcept { return _id; }
    bool HasScenes() const;
    const Ref<ResourceStore>& Store() const noexcept { return _store; }
    /// Loads all templates and assets. This can take several frames.
    Ref<BundleObjects> LoadAll();
    /// Closes the bundle. If `withObjects` is true, destroys its templates and assets, even if they are still in use.
    /// Otherwise, the caller can keep each of them with a `Ref`. For an asset, a `Link` is enough.
    void Unload(bool withObjects);

private:
    template <class T, class... Args>
    friend class Maker;

    ContentBundle(const Ref<ResourceStore>& store, const List<String>& files);

    const int32_t _id;
    const Ref<ResourceStore> _store;
    const List<String> _files;
};

/// The objects of a bundle that are being loaded.
class BundleObjects final : public AsyncOperation {
public:
    struct Loaded {
        static constexpr bool IsPlainMemory = true;

        String Path;  // path in the bundle without extension
        Link<vantrel::Object> Object;
    };
    /// The loaded templates (`SceneNode`) and assets.
    const List<Loaded>& Objects() const noexcept { return _objects; }

private:
    friend class ContentBundle;

    struct Part {
        String path;
        const TypeInfo* type;
        Ref<ReadResource> read;
    };
    void FinishNextObjects(const Ref<ResourceStore>& store);

    List<Loaded> _objects = List<Loaded>::New();
    std::vector<Part> _parts;
    size_t _next = 0;
};

}
