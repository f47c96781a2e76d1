#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class PromotionContentManager;
class TriggerManager;

/// What belongs to the offers that the server makes at the right moment, beside the offers themselves.
class PromotionOfferManager : public Object {
public:
    PromotionOfferManager();
    ~PromotionOfferManager() override;

    const Ref<TriggerManager> Triggers;
    const Ref<PromotionContentManager> Content;

    static bool Enabled();
    /// Each second.
    void Process();
    void Clear();
};

}
