/*
 * Registers the fields of the player's temporary boosts under short names, copies boosts, and
 * works out their remaining time and whether their source matches.
 */
#include "model/player/ResourceBoosts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/economy/BoostTypeId.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(ResourceMiningBoost, Object,
    FIELD(TypeId, "t"),
    FIELD(BoostPercentage, "p"),
    FIELD(Until, "d"),
    FIELD(BlackMarketItemId, "bi"))

VANTREL_TYPE(ResourceConsumptionBonusBoost, Object,
    FIELD(TypeId, "t"),
    FIELD(Source, "s"),
    FIELD(BehaviourType, "b"),
    FIELD(BoostPercentage, "p"),
    FIELD(Until, "d"))

Ref<ResourceMiningBoost> ResourceMiningBoost::Clone() const { return New<ResourceMiningBoost>(*this); }

TimeSpan ResourceMiningBoost::LeftTime() const { return Until - AppModel::ServerTime().UtcNow(); }

Ref<ResourceConsumptionBonusBoost> ResourceConsumptionBonusBoost::Clone() const {
    return New<ResourceConsumptionBonusBoost>(*this);
}

bool ResourceConsumptionBonusBoost::IsFrom(std::optional<BoostSource> source) const noexcept {
    // The null checks must come first, because an empty optional can't be dereferenced. Sources
    // are flags, so one common bit is enough: 3 & 2 is 2, a match, but 1 & 2 is 0.
    return !Source || !source || (*Source & *source) != BoostSource{};
}

}
