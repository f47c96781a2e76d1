#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class PromotionContentManager;
class TriggerManager;

/// Stores the texts and images of promotion offers. Also reports to the server when the player does something for which
/// an offer could be useful, for example opens the technology tree. The offers themselves are in the player's state.
class PromotionOfferManager : public Object {
public:
    PromotionOfferManager();
    ~PromotionOfferManager() override;

    const Ref<TriggerManager> Triggers;
    const Ref<PromotionContentManager> Content;

    static bool Enabled();
    /// Sends the events that `Triggers` has collected to the server, for example that the player has opened the
    /// technology tree. Call this every second.
    void Process();
    void Clear();
};

}
