#include "engine/resources/ResourceStore.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "engine/resources/AssetKind.h"
#include "engine/resources/BuiltIn.h"
#include "engine/resources/ContentBundle.h"
#include "engine/resources/TemplateReader.h"

namespace vantrel {

static constinit Logger Log("Resources");

static void LogMistakes(const TemplateReader& reader) {
    for (const auto& mistake : reader.Mistakes()) Log.Error(mistake);
}

std::string ResourceStore::Key(const String& path, const TypeInfo& type) {
    return std::string(type.name) + ' ' + std::string(path.View());
}

Link<Object> ResourceStore::Find(const String& path, const TypeInfo& type) const {
    const auto found = _loaded.find(Key(path, type));
    return found == _loaded.end() ? nullptr : Link<Object>(found->second);
}

Ref<ReadResource> ResourceStore::Read(const String& path, const TypeInfo& type) const {
    CheckResourcePath(path);
    const auto resource = New<ReadResource>();
    resource->File = path + ".yaml";
    if (_folder->Exists(resource->File)) {
        resource->Parsed = TemplateReader::Parse(resource->File, _folder->Read(resource->File));
        return resource;
    }
    // Without a YAML file, try the extensions that belong to the type, for example "png" for a sprite.
    for (const auto* kind : Registered<AssetKind>()) {
        if (!kind->Type->Is(type)) continue;
        resource->File = String::Concat({path, ".", kind->Extension});
        if (!_folder->Exists(resource->File)) continue;
        resource->Made = kind->Make({_folder, resource->File});
        return resource;
    }
    return nullptr;
}

std::vector<const TypeInfo*> ResourceStore::TypesOf(const String& file) const {
    std::vector<const TypeInfo*> types;
    // Scenes aren't resources. The class `Scenes` loads them.
    if (file.StartsWith("Scenes/")) return types;
    if (file.EndsWith(".yaml")) {
        const auto* type = TemplateReader::AssetClass(*TemplateReader::Parse(file, _folder->Read(file)));
        types.push_back(type ? type : &SceneNode::ThisType);
    }
    for (const auto* kind : Registered<AssetKind>())
        if (file.EndsWith(String::Concat({".", kind->Extension}))) types.push_back(kind->Type);
    return types;
}

Link<Object> ResourceStore::Finish(const String& path, const TypeInfo& type, const Ref<ReadResource>& read) {
    if (auto found = Find(path, type)) return found;
    const auto key = Key(path, type);
    if (!read) return nullptr;
    // A resource can need others, for example the template that it copies. Then `Finish` also runs for them. If a
    // resource needs itself in this way, `_beingMade` already contains its key. Return null, because creating it would
    // never end.
    const bool containsItself = !_beingMade.insert(key).second;
    if (containsItself) return nullptr;
    // Removes the key when this function ends, even after an exception.
    struct RemoveKey {
        std::unordered_set<std::string>& set;
        const std::string& key;
        ~RemoveKey() { set.erase(key); }
    } const removeKey{_beingMade, key};
    // `Read` has already created assets such as pictures and sounds. Only YAML files need the steps below.
    if (read->Made) {
        read->Made->SetName(path.Substring(path.LastIndexOf("/") + 1));
        _loaded[key] = read->Made;
        return read->Made;
    }
    TemplateReader reader(read->File, *this);
    Ref<Object> created;
    // A field of a template can refer to another template, which is then loaded too. Its fields can refer back to the
    // first one. So add a template to `_loaded` as soon as its nodes exist, before its fields are set.
    if (&type == &SceneNode::ThisType) {
        created = reader.ReadNode(*read->Parsed, [&](const Ref<SceneNode>& node) { _loaded[key] = node; });
    } else {
        created = reader.ReadAsset(*read->Parsed, type);
        if (created) _loaded[key] = created;
    }
    LogMistakes(reader);
    return created;
}

/// Loads a resource that this store contains. Logs errors and returns null if it can't be loaded.
Link<Object> ResourceStore::LoadFromThisStore(const String& path, const TypeInfo& type) {
    try {
        if (auto found = Find(path, type)) return found;
        if (const auto read = Read(path, type)) return Finish(path, type, read);
    } catch (...) {
        Log.Error(Format("Loading {0}", path), ExceptionRef::Current());
    }
    return nullptr;
}

/// Searches this store first. If it belongs to a bundle, then searches the program's store, and at last the stores of
/// the other open bundles. So a resource of a bundle can use resources of all of them.
Link<Object> ResourceStore::Load(const String& path, const TypeInfo& type) {
    auto found = LoadFromThisStore(path, type);
    const auto& builtIn = BuiltIn::Store();
    if (found || builtIn == this) return found;
    found = builtIn->LoadFromThisStore(path, type);
    for (const auto& bundle : ContentBundle::AllOpen()) {
        if (found) break;
        if (bundle->Store() != this) found = bundle->Store()->LoadFromThisStore(path, type);
    }
    return found;
}

Link<SceneNode> ResourceStore::LoadWhole(const String& path) {
    if (_beingMade.contains(Key(path, SceneNode::ThisType))) return nullptr;
    return Load(path, SceneNode::ThisType).As<SceneNode>();
}

List<Ref<SceneNode>> ResourceStore::MakeScene(const ReadResource& read) {
    TemplateReader reader(read.File, *this);
    auto nodes = reader.ReadNodes(*read.Parsed);
    LogMistakes(reader);
    return nodes;
}

void ResourceStore::Release(const Object& resource) {
    std::erase_if(_loaded, [&](const auto& entry) { return entry.second.Get() == &resource; });
}

void ResourceStore::ReleaseUnused() {
    // An asset is unused if `_loaded` has the only reference to it. Removing it can make others unused, for example the
    // texture of a sprite. So repeat this until nothing is removed.
    while (std::erase_if(_loaded, [](const auto& entry) {
        return entry.second.template Is<EngineAsset>() && entry.second->Counts().strong == 1;
    })) {
    }
}

void ResourceStore::Destroy() {
    // `_loaded` is empty from now on, so `Load` can't return a destroyed resource.
    const auto loaded = std::exchange(_loaded, {});
    for (const auto& [key, resource] : loaded) {
        if (const auto asset = resource.As<EngineAsset>())
            asset->Destroy();
        else if (const auto node = resource.As<SceneNode>())
            node->DestroyNow();
    }
}

}
