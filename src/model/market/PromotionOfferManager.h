#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class PromotionContentManager;
class TriggerManager;

/// Manages the triggers and the content of promotion offers. The offers themselves are in the player's state.
class PromotionOfferManager : public Object {
public:
    PromotionOfferManager();
    ~PromotionOfferManager() override;

    const Ref<TriggerManager> Triggers;
    const Ref<PromotionContentManager> Content;

    static bool Enabled();
    /// Called every second.
    void Process();
    void Clear();
};

}
