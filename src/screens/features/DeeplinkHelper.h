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
    /// this world or hasn't signed in yet.
    static bool OfferServer(int32_t serverId);
    void OpenPending();
    /// A link can arrive before the game is ready. Opens the screen of this link when the game has loaded. The popups
    /// that usually open at the start of the game stay closed in this case.
    void OnSceneLoaded();

    int32_t _pending = 0;  // contains a `DeepLinkFormTarget`, or 0
    EventSubscriber _subscriber;
    const Action<> _onSceneLoaded{this, &DeeplinkHelper::OnSceneLoaded};
    void OnDropped() { _pending = 0; }
    const Action<> _onDropped{this, &DeeplinkHelper::OnDropped};
    const Action<int32_t> _onServerChanged{[](int32_t serverId) { OfferServer(serverId); }};
};

}
