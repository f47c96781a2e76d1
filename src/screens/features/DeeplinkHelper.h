#pragma once

#include "core/EventSubscriber.h"
#include "core/Locator.h"

namespace vantrel {

class DeepLinkData;

/// Opens what a link into the game asks for: at once, or when the player has entered the game.
class DeeplinkHelper : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;

private:
    void ProcessForm(const Ref<DeepLinkData>& link);
    /// Asks the player to which of his worlds he wants to go, as a link is for another one. False when he is there.
    static bool OfferServer(int32_t serverId);
    void OpenPending();
    /// What waited for the game stands in the place of all that opens by itself then.
    void OnSceneLoaded();

    int32_t _pending = 0;  // a `DeepLinkFormTarget`; 0 for none
    EventSubscriber _subscriber;
    const Action<> _onSceneLoaded{this, &DeeplinkHelper::OnSceneLoaded};
    void OnDropped() { _pending = 0; }
    const Action<> _onDropped{this, &DeeplinkHelper::OnDropped};
    const Action<int32_t> _onServerChanged{[](int32_t serverId) { OfferServer(serverId); }};
};

}
