/*
 * Copies and scales tables of prizes and points. Scaling works on a clone, so the source table
 * stays as it was and can be scaled again with another factor.
 */
#include "model/quests/BonusScale.h"

#include "model/player/Resources.h"
#include "model/player/UserPrize.h"

namespace vantrel {

template class Scale<int64_t, List<Ref<const UserPrize>>>;

VANTREL_TYPE(BonusScale, PrizesScale)

VANTREL_TYPE(RoundVictoryPointsScale, Object,
    FIELD(PointsToScale, "p"))

VANTREL_TYPE(AllianceFactorScale, PointsScale,
    FIELD(AllianceMembersCountMin, "x"),
    FIELD(AllianceMembersCountMax, "y"))

Ref<BonusScale> BonusScale::CloneBonusScale() const {
    auto clone = New<BonusScale>();
    // The list is cloned because ScaleBonuses() replaces its entries.
    for (const auto& item : Items) clone->Add(item.Key, item.Value.Clone());
    return clone;
}

Ref<BonusScale> BonusScale::ScaleBonuses(double factor) const {
    auto scaled = CloneBonusScale();
    // Written this way, the test also catches NaN. Such factors, zero and negatives give an
    // unscaled copy.
    if (!(factor > 0)) return scaled;
    for (auto& item : scaled->Items)
        for (auto& prize : item.Value) {
            const auto scaledPrize = prize->Scale(factor);
            // Resources are rounded down after scaling: 15 times 1.5 gives 22, not 22.5.
            if (scaledPrize->Resources) scaledPrize->Resources->Floor();
            prize = scaledPrize;
        }
    return scaled;
}

AllianceFactorScale& AllianceFactorScale::Assign(const PointsScale& source) {
    // Entries already in this scale aren't cleared first, and the member limits stay unchanged.
    for (const auto& item : source.Items) Add(item.Key, item.Value);
    return *this;
}

Ref<AllianceFactorScale> AllianceFactorScale::Clone() const {
    auto clone = CloneAs<AllianceFactorScale>();
    // The limits are copied by hand, so a new field needs a line here.
    clone->AllianceMembersCountMin = AllianceMembersCountMin;
    clone->AllianceMembersCountMax = AllianceMembersCountMax;
    return clone;
}

}
