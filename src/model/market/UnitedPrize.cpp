/*
 * Adds up prizes that consist of a primary and a secondary part. Merge() adds two of them part by
 * part, while ToUserPrize() turns both parts into a single prize and combines their display
 * positions. A null part counts as empty.
 */
#include "model/market/UnitedPrize.h"

#include "base/Clone.h"
#include "base/Register.h"
#include "model/market/UserPrizeOrder.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(UnitedPrize, Object,
    FIELD(PrimaryPrize, "p"),
    FIELD(SecondaryPrize, "s"))

namespace {

/// Screens show the parts of a prize in a fixed order, and `order` contains the position of each part. If a part has no
/// position in `order`, copies its position from `other`.
void AddMissingPositions(UserPrizeOrder& order, const UserPrizeOrder& other) {
    // A new position in `UserPrizeOrder` must also be added to one of these two lists. Otherwise
    // it gets lost if both parts have an order and only the secondary one contains it.
    for (const auto position : {&UserPrizeOrder::ResourcesGoldOrder, &UserPrizeOrder::ResourcesBlackCrystalsOrder,
                                &UserPrizeOrder::DragonResourcesJadeOrder, &UserPrizeOrder::DragonResourcesRubyOrder,
                                &UserPrizeOrder::DragonResourcesOpalOrder, &UserPrizeOrder::ConstructionWorkersOrder,
                                &UserPrizeOrder::SkillPointsOrder, &UserPrizeOrder::VipPointsOrder,
                                &UserPrizeOrder::TempSkinOrder, &UserPrizeOrder::ResourcesTopazesOrder})
        if (!(order.*position)) order.*position = other.*position;
    for (const auto positions : {&UserPrizeOrder::BlackMarketItemsOrder, &UserPrizeOrder::TroopsOrder,
                                 &UserPrizeOrder::EffectsOrder, &UserPrizeOrder::InventoryItemsOrder}) {
        if (!(other.*positions)) continue;
        if (!(order.*positions)) order.*positions = Dictionary<int32_t, int32_t>::New();
        // Existing positions win: {5: 1} and {5: 3, 7: 2} give {5: 1, 7: 2}.
        for (const auto& position : other.*positions)
            if (!(order.*positions).ContainsKey(position.Key)) (order.*positions).Add(position.Key, position.Value);
    }
}

// If one prize is null, returns the other object itself, not a copy.
Ref<UserPrize> Sum(const Ref<UserPrize>& first, const Ref<UserPrize>& second) {
    if (!first) return second;
    return second ? first->Merge(second) : first;
}

}

Ref<UnitedPrize> UnitedPrize::Clone() const {
    auto clone = New<UnitedPrize>();
    if (PrimaryPrize) clone->PrimaryPrize = PrimaryPrize->Clone();
    if (SecondaryPrize) clone->SecondaryPrize = SecondaryPrize->Clone();
    return clone;
}

Ref<UserPrize> UnitedPrize::ToUserPrize() const {
    // Starts with an empty prize, so the result isn't null even if both parts are.
    auto totalPrize = New<UserPrize>();
    Ref<UserPrizeOrder> order;
    // The primary part comes first, so its positions take precedence over those of the secondary
    // part.
    for (const auto& part : {PrimaryPrize, SecondaryPrize}) {
        if (!part) continue;
        totalPrize = totalPrize->Merge(part);
        if (!part->Order) continue;
        // The first order found is cloned, because adding positions to it directly would change
        // the part that it belongs to.
        if (order)
            AddMissingPositions(*order, *part->Order);
        else
            order = vantrel::Clone(part->Order);
    }
    totalPrize->Order = order;
    return totalPrize;
}

Ref<UnitedPrize> UnitedPrize::Merge(const Ref<UnitedPrize>& prize, const Ref<UnitedPrize>& otherPrize) {
    // The result is then the argument itself, so a change to it also changes the argument.
    if (!prize || !otherPrize) return prize ? prize : otherPrize;
    auto sum = New<UnitedPrize>();
    sum->PrimaryPrize = Sum(prize->PrimaryPrize, otherPrize->PrimaryPrize);
    sum->SecondaryPrize = Sum(prize->SecondaryPrize, otherPrize->SecondaryPrize);
    return sum;
}

}
