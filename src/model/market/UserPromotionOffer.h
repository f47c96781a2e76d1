#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Guid.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class UnitedPrize;
class UserEditGuard;
class UserPrize;
class UserPrizeOrder;
enum class TriggerEventType : int32_t;

VANTREL_ENUM(PromotionOfferTypeId, int32_t, Trigger = 1, BankPackages = 2, AggressiveDiscounts = 3, SpecialSales = 4,
             RetentionPack = 5, SeasonOffer = 6, FreeGift = 7)

VANTREL_ENUM(PromotionOfferStateId, int32_t, New = 0, IsRead = 5, ClickedBuy = 6, Closed = 8, Bought = 9)

VANTREL_ENUM(VirtualCurrencyType, int32_t, GoldMoney = 1, Topazes = 2)

VANTREL_ENUM(BankTabType, int32_t, SpecialOffers = 1, Buffs = 2, Packages = 3, Topazes = 4, Subscriptions = 5)

VANTREL_ENUM(FreeGiftType, int32_t, Regular = 1, Priority = 2, LiveOps = 3)

class UserPromotionOfferTriggerData : public Object {
    VANTREL_OBJECT(UserPromotionOfferTriggerData)
    vantrel::TriggerEventType TriggerEventType{};
};

class UserPromotionOfferRetentionData : public Object {
    VANTREL_OBJECT(UserPromotionOfferRetentionData)
    int32_t RetentionPackageId = 0;
    List<DateTime> PrizeReceivedDates;  // one date for each prize that the player has taken
    bool Closed = false;
    std::optional<bool> PrizeMerged;
};

class UserPromotionOfferBankPackageData : public Object {
    VANTREL_OBJECT(UserPromotionOfferBankPackageData)
    int32_t Revision = 0;
    int32_t SegmentGroupId = 0;
    int32_t SegmentId = 0;
    int32_t AbTestGroup = 0;
    int32_t OfferGroupIndex = 0;
    bool ShowOnSignIn = false;
    int32_t Order = 0;
};

class UserPromotionOfferFreeGiftData : public Object {
    VANTREL_OBJECT(UserPromotionOfferFreeGiftData)
    bool IgnoreDuration = false;
    vantrel::FreeGiftType FreeGiftType{};
};

/// The settings that describe how an offer is shown. The ids refer to texts and images in the
/// `PromotionContentManager`.
class PromotionOfferInterfaceSettings : public Object {
    VANTREL_OBJECT(PromotionOfferInterfaceSettings)
    std::optional<int32_t> LayoutId;
    std::optional<int32_t> TitleId;
    std::optional<int32_t> CtaId;
    std::optional<int32_t> ImageId;
    std::optional<int32_t> ClientDiscount;
    bool IsHiddenDuration = false;
    bool HasSpecialIndicator = false;
    bool HasCounter = false;
    std::optional<double> SpecialIndicatorDuration;  // in hours
    std::optional<int32_t> Tab;
    std::optional<int32_t> Position = 10;
    std::optional<int32_t> IconId;
};

class UserPromotionOffer : public Object {
    VANTREL_OBJECT(UserPromotionOffer)
    int64_t OfferId = 0;
    PromotionOfferTypeId TypeId{};
    DateTime GivenTime;
    std::optional<DateTime> ValidTill;
    Ref<UnitedPrize> Prize;
    List<Ref<UnitedPrize>> Prizes;  // one prize for each day
    PromotionOfferStateId StateId{};
    bool ShowPurchaseDetails = false;
    Guid PromotionExposureId;
    vantrel::VirtualCurrencyType VirtualCurrencyType{};
    int32_t PackageId = 0;
    int32_t PromotionId = 0;
    std::optional<int32_t> PromotionRunId;
    int32_t UsageCount = 1;  // how many times the player can buy the offer
    int32_t BoughtCount = 0;
    std::optional<int32_t> PriceId;  // empty if the offer is free
    Ref<UserPromotionOfferTriggerData> TriggerData;
    Ref<UserPromotionOfferRetentionData> RetentionData;
    Ref<UserPromotionOfferBankPackageData> BankPackageData;
    Ref<UserPromotionOfferFreeGiftData> FreeGiftData;
    Ref<UserPrize> SubtractedPrize;
    Ref<UserPrize> GivenPrize;
    Ref<UserPrizeOrder> TotalPrimaryPrizeOrder;
    Ref<UserPrizeOrder> TotalSecondaryPrizeOrder;
    int64_t GoldMoneyPrice = 0;
    int64_t TopazesPrice = 0;
    double BonusPercents = 0;

    /// Returns when the client hides the offer, or an empty value if the offer never ends. The server can end the offer
    /// some minutes later. This leaves time to finish a payment.
    std::optional<DateTime> ValidTillClient() const;
    bool IsActive() const;
    /// Returns the settings that describe how the offer is shown, or null if the server has sent none.
    const Ref<const PromotionOfferInterfaceSettings>& InterfaceSettings() const;

    void Update(UserEditGuard& user, const Ref<UserPromotionOffer>& other);

private:
    String _interfaceSettingsJson;
    mutable Ref<const PromotionOfferInterfaceSettings> _interfaceSettings;
};

}
