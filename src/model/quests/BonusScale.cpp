#include "model/quests/BonusScale.h"

#include "model/player/Resources.h"
#include "model/player/UserPrize.h"

namespace vantrel {

template class Scale<int64_t, List<Ref<const UserPrize>>>;

VANTREL_TYPE(BonusScale, PrizesScale)

VANTREL_TYPE(RoundVictoryPointsScale, Object,
    FIELD(PointsToScale, "p"))

VANTREL_TYPE(AllianceCoeffScale, PointsScale,
    FIELD(AllianceMembersCountMin, "x"),
    FIELD(AllianceMembersCountMax, "y"))

Ref<BonusScale> BonusScale::CloneBonusScale() const {
    auto clone = New<BonusScale>();
    for (const auto& item : Items) clone->Add(item.Key, item.Value.Clone());
    return clone;
}

Ref<BonusScale> BonusScale::ScaleBonuses(double coefficient) const {
    auto scaled = CloneBonusScale();
    if (!(coefficient > 0)) return scaled;
    for (auto& item : scaled->Items)
        for (auto& prize : item.Value) {
            const auto scaledPrize = prize->Scale(coefficient);
            if (scaledPrize->Resources) scaledPrize->Resources->Floor();
            prize = scaledPrize;
        }
    return scaled;
}

AllianceCoeffScale& AllianceCoeffScale::Assign(const PointsScale& source) {
    for (const auto& item : source.Items) Add(item.Key, item.Value);
    return *this;
}

Ref<AllianceCoeffScale> AllianceCoeffScale::Clone() const {
    auto clone = CloneAs<AllianceCoeffScale>();
    clone->AllianceMembersCountMin = AllianceMembersCountMin;
    clone->AllianceMembersCountMax = AllianceMembersCountMax;
    return clone;
}

}
