#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class PromotionContentManager;
class TriggerManager;

/// Manages the texts and images of promotion offers, and reports moments at which an offer could interest the player.
/// The offers themselves are in the player's state.
class PromotionOfferManager : public Object {
public:
    PromotionOfferManager();
    ~PromotionOfferManager() override;

    const Ref<TriggerManager> Triggers;
    const Ref<PromotionContentManager> Content;

    static bool Enabled();
    /// Sends the collected events of `Triggers` to the server. Call this every second.
    void Process();
    void Clear();
};

}
