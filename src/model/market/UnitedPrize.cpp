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
void AddMissingPositions(UserPrizeOrder& order, const UserPrizeOrder& more) {
    for (const auto position : {&UserPrizeOrder::ResourcesGoldOrder, &UserPrizeOrder::ResourcesBlackCrystalsOrder,
                                &UserPrizeOrder::DragonResourcesJadeOrder, &UserPrizeOrder::DragonResourcesRubyOrder,
                                &UserPrizeOrder::DragonResourcesOpalOrder, &UserPrizeOrder::ConstructionWorkersOrder,
                                &UserPrizeOrder::SkillPointsOrder, &UserPrizeOrder::VipPointsOrder,
                                &UserPrizeOrder::TempSkinOrder, &UserPrizeOrder::ResourcesTopazesOrder})
        if (!(order.*position)) order.*position = more.*position;
    for (const auto positions : {&UserPrizeOrder::BlackMarketItemsOrder, &UserPrizeOrder::TroopsOrder,
                                 &UserPrizeOrder::EffectsOrder, &UserPrizeOrder::InventoryItemsOrder}) {
        if (!(more.*positions)) continue;
        if (!(order.*positions)) order.*positions = Dictionary<int32_t, int32_t>::New();
        for (const auto& position : more.*positions)
            if (!(order.*positions).ContainsKey(position.Key)) (order.*positions).Add(position.Key, position.Value);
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

/// Returns both parts of the prize as one. Its order says at which position each reward is shown.
Ref<UserPrize> UnitedPrize::ToUserPrize() const {
    auto totalPrize = New<UserPrize>();
    Ref<UserPrizeOrder> order;
    for (const auto& part : {PrimaryPrize, SecondaryPrize}) {
        if (!part) continue;
        totalPrize = totalPrize->Merge(part);
        if (!part->Order) continue;
        if (order)
            AddMissingPositions(*order, *part->Order);
        else
            order = vantrel::Clone(part->Order);
    }
    totalPrize->Order = order;
    return totalPrize;
}

Ref<UnitedPrize> UnitedPrize::Merge(const Ref<UnitedPrize>& prize, const Ref<UnitedPrize>& otherPrize) {
    if (!prize || !otherPrize) return prize ? prize : otherPrize;
    auto sum = New<UnitedPrize>();
    sum->PrimaryPrize = Sum(prize->PrimaryPrize, otherPrize->PrimaryPrize);
    sum->SecondaryPrize = Sum(prize->SecondaryPrize, otherPrize->SecondaryPrize);
    return sum;
}

}
