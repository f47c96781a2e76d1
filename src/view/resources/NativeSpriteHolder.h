#pragma once

#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class Sprite;

/// Sprites by name for the views around it: its own, those in folders of the built-in resources, and those of atlases.
/// An atlas is a template in a bundle that has such a holder itself.
class NativeSpriteHolder : public Component {
    VANTREL_OBJECT(NativeSpriteHolder)
    List<Link<Sprite>> Sprites;
    /// Folders or atlases.
    List<String> PreLoadedAtlases;
    bool AllowLoadLocalResources = true;
    bool RiseLoadPriority = false;

    /// By its name, with the folder to look in before it if there is one. Absent when it isn't there.
    Link<Sprite> GetSprite(const String& spriteName);
    /// Calls back later if it comes with an atlas that is on its way.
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
    HashSet<String> _folders = HashSet<String>::New();  // that were looked into
    List<String> _atlases = List<String>::New();        // that are on their way
    Dictionary<String, Action<const Link<Sprite>&>> _waiting = Dictionary<String, Action<const Link<Sprite>&>>::New();
};

}
