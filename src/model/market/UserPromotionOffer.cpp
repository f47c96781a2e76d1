/*
 * Keeps a promotion offer up to date and decides whether it is still active. The interface
 * settings come as JSON text inside the offer, and InterfaceSettings() parses them on demand and
 * caches the result until Update() brings new text. IsActive() combines the state of the offer
 * with the end time from ValidTillClient(), which is shifted from `ValidTill` by a feature
 * setting.
 */
#include "model/market/UserPromotionOffer.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "json/JsonMain.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPrizeOrder.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/quests/TriggerEventType.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(UserPromotionOfferTriggerData, Object,
    FIELD(TriggerEventType, "t"))

VANTREL_TYPE(UserPromotionOfferRetentionData, Object,
    FIELD(RetentionPackageId, "p"),
    FIELD(PrizeReceivedDates, "d"),
    FIELD(Closed, "c"),
    FIELD(PrizeMerged, "m"))

VANTREL_TYPE(UserPromotionOfferBankPackageData, Object,
    FIELD(Revision, "r"),
    FIELD(SegmentGroupId, "g"),
    FIELD(SegmentId, "s"),
    FIELD(AbTestGroup, "a"),
    FIELD(OfferGroupIndex, "o"),
    FIELD(ShowOnSignIn, "ss"),
    FIELD(Order, "or"))

VANTREL_TYPE(UserPromotionOfferFreeGiftData, Object,
    FIELD(IgnoreDuration, "i"),
    FIELD(FreeGiftType, "t"))

static constinit Logger Log("UserPromotionOffer");

// These settings are parsed from `_interfaceSettingsJson` separately from the offer, so invalid
// settings don't make the offer itself unreadable.
VANTREL_TYPE(PromotionOfferInterfaceSettings, Object,
    FIELD(LayoutId, "l"),
    FIELD(TitleId, "t"),
    FIELD(CtaId, "c"),
    FIELD(ImageId, "i"),
    FIELD(ClientDiscount, "d"),
    FIELD(IsHiddenDuration, "h"),
    FIELD(HasSpecialIndicator, "n"),
    FIELD(HasCounter, "hs"),
    FIELD(SpecialIndicatorDuration, "nd"),
    FIELD(Tab, "b"),
    FIELD(Position, "p"),
    FIELD(IconId, "ii"))

VANTREL_TYPE(UserPromotionOffer, Object,
    FIELD(OfferId, "i"),
    FIELD(TypeId, "t"),
    FIELD(GivenTime, "g"),
    FIELD(ValidTill, "v"),
    FIELD(Prize, "p"),
    FIELD(Prizes, "l"),
    FIELD(StateId, "s"),
    FIELD(ShowPurchaseDetails, "n"),
    FIELD(PromotionExposureId, "e"),
    FIELD(VirtualCurrencyType, "vc"),
    FIELD(PackageId, "h"),
    FIELD(PromotionId, "y"),
    FIELD(PromotionRunId, "d"),
    FIELD(UsageCount, "u"),
    FIELD(BoughtCount, "b"),
    FIELD(PriceId, "z"),
    FIELD(TriggerData, "r"),
    FIELD(RetentionData, "a"),
    FIELD(BankPackageData, "q"),
    FIELD(FreeGiftData, "x"),
    FIELD(SubtractedPrize, "sp"),
    FIELD(GivenPrize, "np"),
    FIELD(TotalPrimaryPrizeOrder, "po"),
    FIELD(TotalSecondaryPrizeOrder, "so"),
    FIELD(_interfaceSettingsJson, "isj"),
    FIELD(GoldMoneyPrice, "gp"),
    FIELD(TopazesPrice, "tz"),
    FIELD(BonusPercents, "bp"))

/// The first call reads the settings from their JSON text.
const Ref<const PromotionOfferInterfaceSettings>& UserPromotionOffer::InterfaceSettings() const {
    // If the text is null, the offer has no settings and the result stays null, so callers must
    // expect that.
    if (!_interfaceSettings && !_interfaceSettingsJson.IsNull()) {
        try {
            _interfaceSettings = JsonMain::FromJsonStr<PromotionOfferInterfaceSettings>(_interfaceSettingsJson);
        } catch (...) {
            // An offer with invalid settings must not prevent other offers from being shown. So it gets default
            // settings.
            Log.Error(Format("The settings of offer {0} can't be read", OfferId), ExceptionRef::Current());
            // The default settings are cached like valid ones, so later calls neither parse the
            // same text again nor log the error again.
            _interfaceSettings = New<PromotionOfferInterfaceSettings>();
        }
    }
    // This refers to the cache member itself, which Update() sets to null. Callers that need the
    // settings for longer must copy the `Ref`.
    return _interfaceSettings;
}

/// Replaces the data of the offer by a newer version from the server. Objects like `TriggerData` stay and only get new
/// contents, because other code may refer to them.
void UserPromotionOffer::Update(UserEditGuard& user, const Ref<UserPromotionOffer>& other) {
    // These local references keep hold of the current objects while CopyMembers() overwrites the
    // members. Another object that has to stay the same needs all three steps: store it here,
    // update it, and put it back.
    auto trigger = TriggerData;
    auto retention = RetentionData;
    auto bankPackage = BankPackageData;
    auto freeGift = FreeGiftData;
    UpdatableUtils::Update(user, trigger, other->TriggerData);
    UpdatableUtils::Update(user, retention, other->RetentionData);
    UpdatableUtils::Update(user, bankPackage, other->BankPackageData);
    UpdatableUtils::Update(user, freeGift, other->FreeGiftData);
    // CopyMembers() also replaces the objects that were just updated, so put them back.
    UpdatableUtils::CopyMembers(*this, *other);
    TriggerData = trigger;
    RetentionData = retention;
    BankPackageData = bankPackage;
    FreeGiftData = freeGift;
    _interfaceSettings = nullptr;  // InterfaceSettings() reads them again from the new JSON text
}

// Returns the end of the offer for the client, or nothing if the offer has no end.
std::optional<DateTime> UserPromotionOffer::ValidTillClient() const {
    if (!ValidTill) return std::nullopt;
    // With 10 additional minutes, an offer that is valid till 12:00 ends for the client at 11:50.
    return ValidTill->AddMinutes(-Features()->PromotionOffers->AdditionalPaymentMinutes);
}

bool UserPromotionOffer::IsActive() const {
    // Depends on the numeric order of the states: `Closed` and all states with a higher value
    // count as inactive.
    if (StateId >= PromotionOfferStateId::Closed) return false;
    const auto end = ValidTillClient();
    // An offer without an end stays active until its state changes. The end itself is excluded: an
    // offer that ends at 11:50 is no longer active at exactly 11:50 server time.
    return !end || *end > AppModel::ServerTime().UtcNow();
}

}
