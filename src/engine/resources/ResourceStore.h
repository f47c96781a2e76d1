#pragma once

#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/EngineAsset.h"
#include "engine/nodes/SceneNode.h"
#include "engine/resources/ResourceFolder.h"

namespace vantrel {

/// What was read of a file, not yet known to anybody.
class ReadResource : public Object {
public:
    String File;
    Ref<EngineAsset> Made;     // a finished asset,
    Ref<Object> Parsed;  // or one or a template that is told by a text
};

/// The templates and assets of one folder, each loaded once. What refers to another resource looks here first, then
/// among the built-in ones, and what is in a bundle at last in the other open bundles.
class ResourceStore final : public Object {
public:
    explicit ResourceStore(const Ref<IResourceFolder>& folder) : _folder(folder) {}

    /// A node's template or an asset, by its path without extension. Absent when there is none of this kind. Mistakes
    /// in it are logged.
    Link<Object> Load(const String& path, const TypeInfo& type);
    /// A template that isn't still being made, to copy it into another.
    Link<SceneNode> LoadWhole(const String& path);
    /// The first half, on any thread. Absent when there is nothing to read.
    Ref<ReadResource> Read(const String& path, const TypeInfo& type) const;
    /// The second half, on the main thread.
    Link<Object> Finish(const String& path, const TypeInfo& type, const Ref<ReadResource>& read);
    Link<Object> Find(const String& path, const TypeInfo& type) const;
    /// The nodes at the top of a scene that is told like a template; each is new.
    List<Ref<SceneNode>> MakeScene(const ReadResource& read);

    /// As what a file can be loaded: a template, an asset that a text tells, or the kinds of its extension. None for a
    /// scene.
    std::vector<const TypeInfo*> TypesOf(const String& file) const;

    const Ref<IResourceFolder>& Folder() const noexcept { return _folder; }
    /// Forgets it: it goes with the last who uses it.
    void Release(const Object& resource);
    /// Forgets the assets that nobody uses.
    void ReleaseUnused();
    /// Destroys all that was loaded.
    void Destroy();

private:
    Link<Object> LoadOwn(const String& path, const TypeInfo& type);
    static std::string Key(const String& path, const TypeInfo& type);

    const Ref<IResourceFolder> _folder;
    std::unordered_map<std::string, Ref<Object>> _loaded;
    std::unordered_set<std::string> _beingMade;
};

}
