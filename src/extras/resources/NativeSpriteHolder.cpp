#include "extras/resources/NativeSpriteHolder.h"

#include "base/Register.h"
#include "core/Guarded.h"
#include "engine/graphics/Sprite.h"
#include "engine/nodes/SceneNode.h"
#include "engine/resources/BuiltIn.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

VANTREL_TYPE(NativeSpriteHolder, Component,
    FIELD(Sprites), FIELD(PreLoadedAtlases), FIELD(AllowLoadLocalResources), FIELD(RiseLoadPriority))

static constinit Logger Log("NativeSpriteHolder");

/// Adds the sprites of the list `Sprites` and loads the folders and atlases of `PreLoadedAtlases`. Only the first call
/// has an effect. It usually comes from `WhenCreated`, but another component can call `GetSprite` earlier.
void NativeSpriteHolder::Initialize() {
    if (_isInitialized) return;
    _isInitialized = true;
    if (Sprites) Add(Sprites);
    if (!PreLoadedAtlases) return;
    for (const auto& path : PreLoadedAtlases)
        // `path` is a folder of the program's resources or, if this folder contains no sprites, the name of an atlas.
        if (!AllowLoadLocalResources || !LoadFolder(path)) LoadAtlas(path);
}

void NativeSpriteHolder::WhenDestroyed() {
    const auto bundles = BundleManager::Current();
    for (const auto& name : _atlases)
        if (bundles) bundles->UnsubscribeLoading<SceneNode>(name, {this, &NativeSpriteHolder::OnLoadedSpritesAtlas});
}

/// Adds sprites and passes each of them to the callbacks that wait for its name.
void NativeSpriteHolder::Add(const List<Link<Sprite>>& sprites) {
    for (const auto& sprite : sprites) {
        if (!sprite) continue;
        _sprites.Set(sprite->Name(), sprite);
        const auto callback = _waiting.GetValueOrDefault(sprite->Name());
        _waiting.Remove(sprite->Name());
        Guarded(Log, "Sprite", [&] { callback.SafeInvoke(sprite); });
    }
}

/// Loads the sprites of a folder. Returns false if the folder is empty or was loaded before.
bool NativeSpriteHolder::LoadFolder(const String& folder) {
    if (!_folders.Add(folder)) return false;
    auto sprites = List<Link<Sprite>>::New();
    Guarded(Log, "Sprites", [&] { sprites = BuiltIn::LoadAll<Sprite>(folder); });
    Add(sprites);
    return sprites.Count() > 0;
}

/// Begins to load an atlas. An atlas is a template in a bundle, and its `NativeSpriteHolder` lists the sprites.
void NativeSpriteHolder::LoadAtlas(const String& name) {
    const auto bundles = BundleManager::Current();
    if (!bundles || !bundles->CanGetBundleFor<SceneNode>(name))
        return Log.ErrorFormat("Bundle for object {0} does not exist: {1}", name, Node()->Path());
    if (_atlases.Contains(name)) return;
    _atlases.Add(name);
    bundles->GetOrWait<SceneNode>(name, RiseLoadPriority, {this, &NativeSpriteHolder::OnLoadedSpritesAtlas});
}

/// Adds the sprites of a loaded atlas. After the last atlas, logs the names of requested sprites that weren't found.
void NativeSpriteHolder::OnLoadedSpritesAtlas(const Link<SceneNode>& atlas) {
    // Remove the atlas from the list of those that are being loaded. The list contains the requested name, whose upper
    // and lower case can differ from the name of the node.
    _atlases.RemoveAll([&](const String& name) { return String::EqualsIgnoreCase(name, atlas->Name()); });
    if (const auto holder = atlas->Get<NativeSpriteHolder>(); holder && holder->Sprites) Add(holder->Sprites);
    if (_atlases.Count() == 0 && _waiting.Count() > 0)
        Log.ErrorFormat("Sprites - {0} not found!", String::Join(",", _waiting.Keys()));
}

static String NameOf(const String& path) { return path.Substring(path.LastIndexOf("/") + 1); }

/// If the name contains a folder, also looks for the sprite in this folder of the program's resources.
Link<Sprite> NativeSpriteHolder::GetSprite(const String& spriteName) {
    Initialize();
    const auto name = NameOf(spriteName);
    if (const auto* sprite = _sprites.Find(name)) return *sprite;
    const int32_t end = spriteName.LastIndexOf("/");
    if (!AllowLoadLocalResources || end <= 0 || !LoadFolder(spriteName.Remove(end))) return nullptr;
    return _sprites.GetValueOrDefault(name);
}

Link<Sprite> NativeSpriteHolder::GetSpriteOrWait(const String& spriteName,
                                                 const Action<const Link<Sprite>&>& onLoaded) {
    const auto sprite = GetSprite(spriteName);
    // One of the atlases that are still being loaded may contain the sprite.
    if (!sprite && _atlases.Count() > 0) _waiting.GetOrAdd(NameOf(spriteName)) += onLoaded;
    return sprite;
}

}
