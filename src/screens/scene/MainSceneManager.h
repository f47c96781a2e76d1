#pragma once

#include "core/Locator.h"
#include "screens/scene/MainSceneContext.h"

namespace vantrel {

/// Opens the main scene with the player's base or the world map:
///
///     Service<MainSceneManager>()->OpenSector();
class MainSceneManager : public Implements<Object, ISubscribable> {
public:
    /// Returns the context of the main scene, or null if the scene isn't loaded yet.
    static Ref<MainSceneContext> Scene();
    static GlobalMapContext& Map();

    /// Returns the context of the main scene, or null if the scene isn't loaded yet.
    const Ref<MainSceneContext>& Context() const noexcept { return _context; }
    bool IsInitialized() const noexcept { return _context != nullptr; }
    /// Returns the context of the main scene. If the scene isn't loaded yet, returns null and calls `onLoaded` later.
    Ref<MainSceneContext> TryGetContext(Action<> onLoaded);
    void SetMainSceneContext(const Ref<MainSceneContext>& context);
    void Reset() noexcept;

    /// Shows the player's base after a transition.
    void OpenSector(SceneLayer layer = SceneLayer::Default);
    /// Switches between the map of bases and the map of towers, which also shows the territory of the alliances. Does
    /// nothing during a transition, so that a double tap doesn't switch the map back.
    void SwitchMap();
    /// Shows a position on the map. If the player's base isn't on the map yet, shows a message instead.
    void OpenMap(MapPosStruct pos, GlobalMapStates mode = GlobalMapStates::Normal);
    /// Shows the player's own base on the map.
    void OpenMap();
    /// Shows the player's own base on the map and lets the player select a new place for it.
    void OpenMapWithTeleport();
    /// Shows another player's base on the map. The base may have moved, so the camera moves again when the server has
    /// sent the current position.
    void OpenMap(const Ref<const UserNote>& note);
    /// Asks the player whether to go to a position on the map. If the answer is yes, closes the current screen.
    /// `question` is the key of a text.
    static void OfferToGo(const char* question, MapPosStruct pos);
    /// Returns true if this is another player whose base has a place on the map.
    static bool CanGo(const Ref<const UserNote>& player);
    /// Asks the player whether to go to another player's base on the map. Does nothing if `CanGo` returns false. Shows
    /// a message if the other player doesn't play any more.
    static void OfferToGo(const char* question, const Ref<const UserNote>& player);

    void Subscribe() override;

private:
    void SwitchTo(Action<> open);

    Ref<MainSceneContext> _context;
    Action<> _waitingForContext;
    EventSubscriber _subscriber;
};

}
