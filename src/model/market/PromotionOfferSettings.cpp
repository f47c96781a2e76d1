/*
 * Reads three groups of offer settings from the sign-in parameters, each as JSON under its own
 * name. The display and tab settings use GetJsonOrNew(), which supplies a new object if there is
 * no value. The auto-open settings use another function, so don't assume the same for them.
 */
#include "model/market/PromotionOfferSettings.h"

#include "base/Register.h"

namespace vantrel {

// Short keys are separate for each type: `p` means price IDs here, but the order of promotions in
// the display settings.
VANTREL_TYPE(PromotionDisplayInfo, Object,
    FIELD(PriceIds, "p"))

VANTREL_TYPE(DefaultPaymentsDisableInfo, Object,
    FIELD(PriceIds, "b"),
    FIELD(HideTimeoutHours, "t"))

VANTREL_TYPE(PromotionOfferDisplaySettings, Object,
    FIELD(EarlyPromoEnabled, "b"),
    FIELD(FilterDefaultPaymentsEnabled, "c"),
    FIELD(DisplayInfos, "d"),
    FIELD(DefaultPayments, "f"),
    FIELD(PromotionIdsOrder, "p"))

VANTREL_TYPE(PromotionOfferAutoOpenSettings, Object,
    FIELD(FirstOpenPriorityByType, "f"),
    FIELD(DelayedOpenPriorityByType, "d"),
    FIELD(InstantOpenPriorityType, "n"),
    FIELD(FirstOpenedCountLimit, "l"))

VANTREL_TYPE(PromotionOfferTabSettings, Object,
    FIELD(MainSceneIcons, "m"),
    FIELD(MainSceneIconsLimit, "l"),
    FIELD(DefaultTabIndexByPromotionTypeId, "d"))

PromotionOfferSettings::PromotionOfferSettings(const SignInParameters& parameters)
    : SignInRecord(parameters),
      Display(GetJsonOrNew<PromotionOfferDisplaySettings>("promotion_offer_display_settings:")),
      AutoOpen(GetValueJson<PromotionOfferAutoOpenSettings>("promotion_offer_auto_open_settings:")),
      Tab(GetJsonOrNew<PromotionOfferTabSettings>("promotion_offer_tab_settings:")) {}

}
