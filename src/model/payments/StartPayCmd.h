#pragma once

#include <optional>

#include "model/payments/StoreCmd.h"

namespace vantrel {

class IapProduct;
class StartPaymentCmd;
class UserPromotionOffer;
enum class PromotionOfferTypeId : int32_t;
enum class VirtualCurrencyType : int32_t;

/// What a purchase is for: a pack of a currency, or an offer to the player.
struct StartPaymentInfo {
    std::optional<int32_t> PromotionId;
    std::optional<int32_t> PackageId;
    std::optional<int32_t> PromotionRunId;
    std::optional<PromotionOfferTypeId> OfferTypeId;
    VirtualCurrencyType CurrencyType{};

    static StartPaymentInfo FromCurrency(VirtualCurrencyType type);
    static StartPaymentInfo FromOffer(const UserPromotionOffer& offer);
};

/// Begins a purchase: opens a transaction at the billing service and, once that has given its id, asks the store to
/// sell. What follows comes from the `PaymentsManager`.
class StartPayCmd : public StoreCmd<StartPayCmd> {
public:
    StartPayCmd(const Ref<IapProduct>& product, const StartPaymentInfo& info);
    ~StartPayCmd() override;

    /// The caller shows errors himself.
    Ref<StartPayCmd> DisableErrorPopup();
    void Execute() override;

private:
    Ref<StartPaymentCmd> _startPaymentCmd;
};

}
