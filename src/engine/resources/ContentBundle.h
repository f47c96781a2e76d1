#pragma once

#include <string>
#include <vector>

#include "engine/nodes/Waits.h"
#include "engine/resources/ResourceStore.h"

namespace vantrel {

class BundleObjects;

/// An opened content bundle: a zip archive with templates, assets and scenes, laid out like "data/Resources". It stays
/// open, and its scenes can be loaded by name, until `Unload`.
class ContentBundle final : public Object {
public:
    /// For any thread. Throws `FormatException` for what is no archive.
    static Ref<ContentBundle> Read(std::string archive);
    /// Throws when one of its files is damaged. On any thread.
    void Check() const;
    /// All bundles that are open.
    static const std::vector<Ref<ContentBundle>>& AllOpen();

    /// Lists it among the open ones.
    void Open();
    int32_t Id() const noexcept { return _id; }
    bool HasScenes() const;
    const Ref<ResourceStore>& Store() const noexcept { return _store; }
    /// Loads all its templates and assets, in as many frames as it takes.
    Ref<BundleObjects> LoadAll();
    /// Closes it. With its objects, these are destroyed too, wherever they are in use; otherwise they stay as long as
    /// they are.
    void Unload(bool withObjects);

private:
    template <class T, class... Args>
    friend class Maker;

    ContentBundle(const Ref<ResourceStore>& store, const List<String>& files);

    const int32_t _id;
    const Ref<ResourceStore> _store;
    const List<String> _files;
};

/// The loading of a bundle's objects.
class BundleObjects final : public AsyncOperation {
public:
    struct Loaded {
        static constexpr bool IsPlainMemory = true;

        String Path;  // within the bundle, without the extension
        Link<vantrel::Object> Object;
    };
    /// Templates (`SceneNode`) and assets.
    const List<Loaded>& Objects() const noexcept { return _objects; }

private:
    friend class ContentBundle;

    struct Part {
        String path;
        const TypeInfo* type;
        Ref<ReadResource> read;
    };
    void FinishSome(const Ref<ResourceStore>& store);

    List<Loaded> _objects = List<Loaded>::New();
    std::vector<Part> _parts;
    size_t _next = 0;
};

}
