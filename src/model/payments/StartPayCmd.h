#pragma once

#include <optional>

#include "model/payments/StoreCmd.h"

namespace vantrel {

class IapProduct;
class StartPaymentCmd;
class UserPromotionOffer;
enum class PromotionOfferTypeId : int32_t;
enum class VirtualCurrencyType : int32_t;

/// Describes what the player buys for real money. For a pack of gold or topazes in the bank, only `CurrencyType` is
/// set. The other fields describe a promotion offer.
struct StartPaymentInfo {
    std::optional<int32_t> PromotionId;
    std::optional<int32_t> PackageId;
    std::optional<int32_t> PromotionRunId;
    std::optional<PromotionOfferTypeId> OfferTypeId;
    VirtualCurrencyType CurrencyType{};

    static StartPaymentInfo FromCurrency(VirtualCurrencyType type);
    static StartPaymentInfo FromOffer(const UserPromotionOffer& offer);
};

/// Starts a purchase. First opens a transaction at the billing service, then asks the store to sell the product. After
/// the player has paid, the `PaymentsManager` lets the billing service check the purchase.
class StartPayCmd : public StoreCmd<StartPayCmd> {
public:
    StartPayCmd(const Ref<IapProduct>& product, const StartPaymentInfo& info);
    ~StartPayCmd() override;

    /// Suppresses the popup that shows errors, because the caller shows them itself.
    Ref<StartPayCmd> DisableErrorPopup();
    void Execute() override;

private:
    Ref<StartPaymentCmd> _startPaymentCmd;
};

}
