#pragma once

#include "core/EventSubscriber.h"
#include "core/Locator.h"

namespace vantrel {

class DeepLinkData;

/// Opens the screen that a link into the game asks for. If the game is still loading, the screen opens afterwards.
class DeeplinkHelper : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;

private:
    void ProcessForm(const Ref<DeepLinkData>& link);
    /// Offers to switch to another game world, because a link leads there. Returns false if the player is already in
    /// this world.
    static bool OfferServer(int32_t serverId);
    void OpenPending();
    /// Opens the screen of a link that has arrived before the game was ready. It replaces the screens that open
    /// automatically at the start.
    void OnSceneLoaded();

    int32_t _pending = 0;  // contains a `DeepLinkFormTarget`, or 0
    EventSubscriber _subscriber;
    const Action<> _onSceneLoaded{this, &DeeplinkHelper::OnSceneLoaded};
    void OnDropped() { _pending = 0; }
    const Action<> _onDropped{this, &DeeplinkHelper::OnDropped};
    const Action<int32_t> _onServerChanged{[](int32_t serverId) { OfferServer(serverId); }};
};

}
