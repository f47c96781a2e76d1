#pragma once

#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class Sprite;

/// Finds sprites by name. They come from the list `Sprites`, from folders of the program's resources and from atlases.
/// An atlas is a template in a bundle. This template has a `NativeSpriteHolder` too, and its list contains the sprites
/// of the atlas.
class NativeSpriteHolder : public Component {
    VANTREL_OBJECT(NativeSpriteHolder)
    List<Link<Sprite>> Sprites;
    /// The folders and atlases whose sprites are loaded at the start.
    List<String> PreLoadedAtlases;
    bool AllowLoadLocalResources = true;
    bool RiseLoadPriority = false;

    /// Returns the sprite with this name, for example "Red" or "Flags/Red". Returns null if there is no such sprite.
    Link<Sprite> GetSprite(const String& spriteName);
    /// Like `GetSprite`, but also waits for atlases that are still being loaded. If one of them contains the sprite,
    /// this function returns null and passes the sprite to `onLoaded` later.
    Link<Sprite> GetSpriteOrWait(const String& spriteName, const Action<const Link<Sprite>&>& onLoaded);

protected:
    void WhenCreated() override { Initialize(); }
    void WhenDestroyed() override;

private:
    void Initialize();
    void Add(const List<Link<Sprite>>& sprites);
    bool LoadFolder(const String& folder);
    void LoadAtlas(const String& name);
    void OnLoadedSpritesAtlas(const Link<SceneNode>& atlas);

    bool _isInitialized = false;
    Dictionary<String, Link<Sprite>> _sprites = Dictionary<String, Link<Sprite>>::New();
    HashSet<String> _folders = HashSet<String>::New();  // folders that were already searched
    List<String> _atlases = List<String>::New();        // atlases that are being loaded
    Dictionary<String, Action<const Link<Sprite>&>> _waiting = Dictionary<String, Action<const Link<Sprite>&>>::New();
};

}
