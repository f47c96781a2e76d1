#pragma once

#include "model/market/UserPromotionOffer.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class IapProduct;
class UserReadGuard;

/// A pack of gold or topazes, the two currencies that the shop sells for real money.
class BankItem : public RefreshableContext {
    VANTREL_OBJECT(BankItem)
public:
    IntProperty CurrencyType;  // 0: gold, 1: topazes
    IntProperty Tier;          // starts at 0
    LongProperty Amount;
    StringProperty Price, PriceNote;
    /// False if the player has already bought this pack this week and purchases are free on this server. `Price` then
    /// says when the player can buy it again. The button still works, because the server may have another rule.
    BoolProperty CanBuy;
    StringProperty BlueLightPoints;
    /// The advantage of this pack, for example a bonus. "" if there is none.
    StringProperty OfferValue, OfferTitle;

    /// Returns the products that this player can see.
    static List<Ref<IapProduct>> GetProducts(const UserReadGuard& user, VirtualCurrencyType currency);
    /// Shows the product on the tab of this currency. Some products contain both currencies.
    void Set(const UserReadGuard& user, const Ref<IapProduct>& product, VirtualCurrencyType currency);
    void OnClickBuy();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<IapProduct> _product;
};

}
