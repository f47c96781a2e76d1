#pragma once

#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/EngineAsset.h"
#include "engine/nodes/SceneNode.h"
#include "engine/resources/ResourceFolder.h"

namespace vantrel {

/// The content of a file that was read but isn't stored in the `ResourceStore` yet.
class ReadResource : public Object {
public:
    String File;
    Ref<EngineAsset> Made;     // a finished asset; or null
    Ref<Object> Parsed;  // if `Made` is null, the parsed text of a template or asset
};

/// Loads the templates and assets of one folder. Each is loaded only once. The resources of a bundle can also refer to
/// those of the program and of other open bundles. If a name exists several times, the bundle's own resource is used
/// first, and then that of the program.
class ResourceStore final : public Object {
public:
    explicit ResourceStore(const Ref<IResourceFolder>& folder) : _folder(folder) {}

    /// Loads a template or an asset. `path` has no extension. Returns null if there is no such resource of this type.
    /// Mistakes in the file are logged.
    Link<Object> Load(const String& path, const TypeInfo& type);
    /// Loads a template that will be copied into another one. Returns null if the template is still being created,
    /// because it can't contain itself.
    Link<SceneNode> LoadWhole(const String& path);
    /// Reads the file. This is the first part of loading and is thread-safe. Returns null if there is no file.
    Ref<ReadResource> Read(const String& path, const TypeInfo& type) const;
    /// Creates the resource. This is the second part of loading. Call it only on the main thread.
    Link<Object> Finish(const String& path, const TypeInfo& type, const Ref<ReadResource>& read);
    Link<Object> Find(const String& path, const TypeInfo& type) const;
    /// Creates the root nodes of a scene. Its file contains a list of nodes, which are written as in templates.
    List<Ref<SceneNode>> MakeScene(const ReadResource& read);

    /// Returns the types that the file can be loaded as. Returns an empty list for a scene.
    std::vector<const TypeInfo*> TypesOf(const String& file) const;

    const Ref<IResourceFolder>& Folder() const noexcept { return _folder; }
    /// Removes the resource from the store. It exists as long as somebody uses it.
    void Release(const Object& resource);
    /// Removes the assets that nobody uses.
    void ReleaseUnused();
    /// Destroys everything that was loaded.
    void Destroy();

private:
    Link<Object> LoadFromThisStore(const String& path, const TypeInfo& type);
    static std::string Key(const String& path, const TypeInfo& type);

    const Ref<IResourceFolder> _folder;
    std::unordered_map<std::string, Ref<Object>> _loaded;
    std::unordered_set<std::string> _beingMade;
};

}
