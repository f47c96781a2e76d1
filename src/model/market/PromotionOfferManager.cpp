/*
 * Owns the event collector and the content store of offers, sends collected events while the
 * feature is enabled, and empties both when the manager stops.
 */
#include "model/market/PromotionOfferManager.h"

#include "core/ModelManager.h"
#include "model/market/PromotionContentManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/quests/TriggerManager.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

VANTREL_MANAGER(Promotions, PromotionOfferManager, .OnStop = &PromotionOfferManager::Clear)

PromotionOfferManager::PromotionOfferManager()
    : Triggers(New<TriggerManager>()), Content(New<PromotionContentManager>()) {}
// Defined here because the header only forward-declares the types that the two references point
// to.
PromotionOfferManager::~PromotionOfferManager() = default;

bool PromotionOfferManager::Enabled() { return Features()->PromotionOffers->Enabled; }

void PromotionOfferManager::Process() {
    if (Enabled()) Triggers->SendEvents();
}

void PromotionOfferManager::Clear() {
    Triggers->Clear();
    Content->Clear();
}

}
