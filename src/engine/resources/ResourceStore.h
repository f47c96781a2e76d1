#pragma once

#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/EngineAsset.h"
#include "engine/nodes/SceneNode.h"
#include "engine/resources/ResourceFolder.h"

namespace vantrel {

/// The content of a resource's file. `ResourceStore::Read` can read it in the background. `ResourceStore::Finish` then
/// creates the resource from it on the main thread.
class ReadResource : public Object {
public:
    String File;
    Ref<EngineAsset> Made;  // the asset, if the file is for example a picture or a sound; null for YAML files
    Ref<Object> Parsed;     // the parsed text of a YAML file; null for other files
};

/// Loads the templates and assets of one folder, and keeps them in memory. The program has a store for its own
/// resources, and each `ContentBundle` has one for the files in its zip archive.
class ResourceStore final : public Object {
public:
    explicit ResourceStore(const Ref<IResourceFolder>& folder) : _folder(folder) {}

    /// Loads a template or an asset. `path` has no extension. Returns null if there is no such resource of this type.
    /// Mistakes in the file are logged. The store of a bundle also finds resources of the program and of other open
    /// bundles.
    Link<Object> Load(const String& path, const TypeInfo& type);
    /// Loads a template that will be copied into another one. Returns null if `Finish` is still creating this template,
    /// because the copy would be incomplete.
    Link<SceneNode> LoadWhole(const String& path);
    /// Reads the file of a resource. This is the slow part of loading. It is thread-safe, so that it can run in the
    /// background. Returns null if there is no file.
    Ref<ReadResource> Read(const String& path, const TypeInfo& type) const;
    /// Creates the resource from the result of `Read`. Call this only on the main thread. Returns null if this fails,
    /// for example because a template contains a copy of itself.
    Link<Object> Finish(const String& path, const TypeInfo& type, const Ref<ReadResource>& read);
    /// Returns the resource if it is already in memory. Otherwise returns null.
    Link<Object> Find(const String& path, const TypeInfo& type) const;
    /// Creates the root nodes of a scene. Its file contains a list of nodes, which are written as in templates.
    List<Ref<SceneNode>> MakeScene(const ReadResource& read);

    /// Returns the types that the file can be loaded as. Returns an empty list for a scene.
    std::vector<const TypeInfo*> TypesOf(const String& file) const;

    const Ref<IResourceFolder>& Folder() const noexcept { return _folder; }
    /// Removes an asset from the store. The asset is freed when the last link to it is gone. The next `Load` reads its
    /// file again.
    void Release(const Object& resource);
    /// Frees all assets to which no link is left.
    void ReleaseUnused();
    /// Destroys everything that was loaded, even if it is still in use. All links to it become null.
    void Destroy();

private:
    Link<Object> LoadFromThisStore(const String& path, const TypeInfo& type);
    static std::string Key(const String& path, const TypeInfo& type);

    const Ref<IResourceFolder> _folder;
    std::unordered_map<std::string, Ref<Object>> _loaded;
    std::unordered_set<std::string> _beingMade;  // the keys of the resources that `Finish` is creating
};

}
