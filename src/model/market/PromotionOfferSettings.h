#pragma once

#include "base/Dictionary.h"
#include "services/settings/SignInParameters.h"

namespace vantrel {

class PromotionDisplayInfo : public Object {
    VANTREL_OBJECT(PromotionDisplayInfo)
    List<int32_t> PriceIds;
};

/// The products that the store hides from new players.
class DefaultPaymentsDisableInfo : public Object {
    VANTREL_OBJECT(DefaultPaymentsDisableInfo)
    List<int32_t> PriceIds;
    /// Hours after the registration during which the products are hidden.
    double HideTimeoutHours = 0;
};

class PromotionOfferDisplaySettings : public Object {
    VANTREL_OBJECT(PromotionOfferDisplaySettings)
    bool EarlyPromoEnabled = false;
    bool FilterDefaultPaymentsEnabled = false;
    Dictionary<int32_t, Ref<PromotionDisplayInfo>> DisplayInfos;
    Ref<DefaultPaymentsDisableInfo> DefaultPayments;
    List<int32_t> PromotionIdsOrder;
};

/// Decides which popups open automatically after the start of the game. The keys of the dictionaries and the numbers in
/// the list are values of `AutoOpenItemType`. Popups with a lower priority number open first.
class PromotionOfferAutoOpenSettings : public Object {
    VANTREL_OBJECT(PromotionOfferAutoOpenSettings)
    Dictionary<int32_t, int32_t> FirstOpenPriorityByType;
    Dictionary<int32_t, int32_t> DelayedOpenPriorityByType;
    /// Popups of these types don't count towards `FirstOpenedCountLimit`.
    List<int32_t> InstantOpenPriorityType;
    int32_t FirstOpenedCountLimit = 0;
};

/// The bank is the shop in which the player pays with real money. These settings decide which of its tabs have a button
/// on the main screen, and which tab shows an offer. Tabs are identified by the numbers of `BankTabType`.
class PromotionOfferTabSettings : public Object {
    VANTREL_OBJECT(PromotionOfferTabSettings)
    List<int32_t> MainSceneIcons;
    int32_t MainSceneIconsLimit = 0;
    Dictionary<int32_t, int32_t> DefaultTabIndexByPromotionTypeId;
};

class PromotionOfferSettings : public SignInRecord {
public:
    explicit PromotionOfferSettings(const SignInParameters& parameters);

    bool Enabled = Has("promotion_offers_enabled");
    bool RetentionPackOffersEnabled = Has("retention_packs_enabled");
    bool HideOffers = Has("promotion_hide_offers");
    /// The address from which the client loads the texts and images of offers. It contains placeholders: {0} for the id
    /// of the app, {1} for the language, {2} for the ids of the texts, and {3} for the ids of the images.
    String ContentUrl = GetValue("promotion_content_url");
    int32_t DetailedViewItemsCount = GetValue("detailed_view_items_count:", 2);
    // The server can leave out these settings. Then `AutoOpen` is null, but `Display` and `Tab` are objects with
    // default values.
    Ref<const PromotionOfferDisplaySettings> Display;
    Ref<const PromotionOfferAutoOpenSettings> AutoOpen;
    Ref<const PromotionOfferTabSettings> Tab;
    int32_t SignInDelayMinutes = GetValue("aggressive_packages_signin_delay_minutes:", 0);
    /// The client hides an offer this many minutes before the server ends it. This leaves time to finish a payment.
    int32_t AdditionalPaymentMinutes = GetValue("additional_payment_minutes:", 0);
};

}
