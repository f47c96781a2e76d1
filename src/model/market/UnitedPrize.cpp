#include "model/market/UnitedPrize.h"

#include "base/Clone.h"
#include "base/Register.h"
#include "model/market/UserPrizeOrder.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(UnitedPrize, Object, "Assets.Core.Model.Gameplay.PromotionOffers.Data.UnitedPrize",
    FIELD(PrimaryPrize, "p"),
    FIELD(SecondaryPrize, "s"))

namespace {

/// Fills the positions that are missing in `order` with those from `more`.
void Complete(UserPrizeOrder& order, const UserPrizeOrder& more) {
    for (const auto place : {&UserPrizeOrder::ResourcesGoldOrder, &UserPrizeOrder::ResourcesBlackCrystalsOrder,
                             &UserPrizeOrder::DragonResourcesJadeOrder, &UserPrizeOrder::DragonResourcesRubyOrder,
                             &UserPrizeOrder::DragonResourcesOpalOrder, &UserPrizeOrder::ConstructionWorkersOrder,
                             &UserPrizeOrder::SkillPointsOrder, &UserPrizeOrder::VipPointsOrder,
                             &UserPrizeOrder::TempSkinOrder, &UserPrizeOrder::ResourcesTopazesOrder})
        if (!(order.*place)) order.*place = more.*place;
    for (const auto places : {&UserPrizeOrder::BlackMarketItemsOrder, &UserPrizeOrder::TroopsOrder,
                              &UserPrizeOrder::EffectsOrder, &UserPrizeOrder::InventoryItemsOrder}) {
        if (!(more.*places)) continue;
        if (!(order.*places)) order.*places = Dictionary<int32_t, int32_t>::New();
        for (const auto& place : more.*places)
            if (!(order.*places).ContainsKey(place.Key)) (order.*places).Add(place.Key, place.Value);
    }
}

Ref<UserPrize> Sum(const Ref<UserPrize>& a, const Ref<UserPrize>& b) { return a && b ? a->Merge(b) : a ? a : b; }

}

Ref<UnitedPrize> UnitedPrize::Clone() const {
    auto clone = New<UnitedPrize>();
    if (PrimaryPrize) clone->PrimaryPrize = PrimaryPrize->Clone();
    if (SecondaryPrize) clone->SecondaryPrize = SecondaryPrize->Clone();
    return clone;
}

Ref<UserPrize> UnitedPrize::ToUserPrize() const {
    auto sum = New<UserPrize>();
    Ref<UserPrizeOrder> order;
    for (const auto& part : {PrimaryPrize, SecondaryPrize}) {
        if (!part) continue;
        sum = sum->Merge(part);
        if (!part->Order) continue;
        if (order)
            Complete(*order, *part->Order);
        else
            order = vantrel::Clone(part->Order);
    }
    sum->Order = order;
    return sum;
}

Ref<UnitedPrize> UnitedPrize::Merge(const Ref<UnitedPrize>& prize, const Ref<UnitedPrize>& otherPrize) {
    if (!prize || !otherPrize) return prize ? prize : otherPrize;
    auto sum = New<UnitedPrize>();
    sum->PrimaryPrize = Sum(prize->PrimaryPrize, otherPrize->PrimaryPrize);
    sum->SecondaryPrize = Sum(prize->SecondaryPrize, otherPrize->SecondaryPrize);
    return sum;
}

}
