#pragma once

#include "model/market/UserPromotionOffer.h"
#include "viewmodel/Context.h"

namespace vantrel {

class IapProduct;
class UserReadGuard;

/// A pack of gold or topazes that the store sells to everybody.
class BankItem : public SimpleContext {
    VANTREL_OBJECT(BankItem)
public:
    IntProperty CurrencyType;  // 0: gold, 1: topazes
    IntProperty Tier;          // from 0
    LongProperty Amount;
    StringProperty Price, PriceNote;
    StringProperty BlueLightPoints;
    /// Why it is a good one; "" where there is nothing special about it.
    StringProperty OfferValue, OfferTitle;

    /// Those that this player gets to see.
    static List<Ref<IapProduct>> GetProducts(const UserReadGuard& user, VirtualCurrencyType currency);
    /// As the page of that currency shows it. Some packs have both.
    void Set(const UserReadGuard& user, const Ref<IapProduct>& product, VirtualCurrencyType currency);
    void OnClickBuy();

private:
    Ref<IapProduct> _product;
};

}
