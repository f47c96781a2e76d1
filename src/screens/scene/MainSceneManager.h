#pragma once

#include "core/Locator.h"
#include "screens/scene/MainSceneContext.h"

namespace vantrel {

/// Leads to the main scene, and on it to the sector or the world map:
///
///     AppViewModelOf<MainSceneManager>::Impl()->OpenSector();
class MainSceneManager : public Implements<Object, ISubscribable> {
public:
    /// What the running game shows; null before it is there.
    static Ref<MainSceneContext> Scene();
    static GlobalMapContext& Map();

    /// Null before the scene is there.
    const Ref<MainSceneContext>& Context() const noexcept { return _context; }
    bool IsInitialized() const noexcept { return _context != nullptr; }
    /// The context, or null, and then `onLoaded` is called once it is there.
    Ref<MainSceneContext> TryGetContext(Action<> onLoaded);
    void SetMainSceneContext(const Ref<MainSceneContext>& context);
    void Reset() noexcept;

    /// Behind the transition that covers the change, as all below.
    void OpenSector(SceneLayer layer = SceneLayer::Default);
    /// From the map of bases to that of the alliances' territory, or back.
    void SwitchMap();
    // Where the player has no place on the map yet, he is told so and nothing happens.
    void OpenMap(MapPosStruct pos, GlobalMapStates mode = GlobalMapStates::Normal);
    /// On the player's own base.
    void OpenMap();
    /// There, and lets him look for another place for it.
    void OpenMapWithTeleport();
    /// On another one. His place may have changed: the map goes there once the server has told.
    void OpenMap(const Ref<const UserNote>& note);
    // From any screen, which closes then, and after a question, by its key.
    static void OfferToGo(const char* question, MapPosStruct pos);
    /// Another player has a base that can be seen.
    static bool CanGo(const Ref<const UserNote>& player);
    static void OfferToGo(const char* question, const Ref<const UserNote>& player);

    void Subscribe() override;

private:
    void SwitchTo(Action<> open);

    Ref<MainSceneContext> _context;
    Action<> _waitingForContext;
    EventSubscriber _subscriber;
};

}
