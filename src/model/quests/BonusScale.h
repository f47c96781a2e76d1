#pragma once

#include "model/quests/Scale.h"

namespace vantrel {

class UserPrize;

using PrizesScale = Scale<int64_t, List<Ref<const UserPrize>>>;
extern template class Scale<int64_t, List<Ref<const UserPrize>>>;  // its table needs the whole `UserPrize`

/// The prizes from a number of points or a place on.
class BonusScale : public PrizesScale {
    VANTREL_OBJECT(BonusScale)
    /// Shares the lists of prizes; the next one has its own, of the same prizes.
    Ref<BonusScale> Clone() const { return CloneAs<BonusScale>(); }
    Ref<BonusScale> CloneBonusScale() const;
    /// A copy with all prizes times a coefficient, their resources rounded down. One of 0 or less changes nothing.
    Ref<BonusScale> ScaleBonuses(double coefficient) const;
};

/// The prizes by victory points.
class RoundVictoryPointsScale : public Object {
    VANTREL_OBJECT(RoundVictoryPointsScale)
    Dictionary<int32_t, Ref<const BonusScale>> PointsToScale;
};

/// A coefficient by points, for alliances of a size.
class AllianceCoeffScale : public PointsScale {
    VANTREL_OBJECT(AllianceCoeffScale)
    int32_t AllianceMembersCountMin = 0;
    int32_t AllianceMembersCountMax = 0;

    AllianceCoeffScale() = default;
    AllianceCoeffScale(int32_t min, int32_t max) : AllianceMembersCountMin(min), AllianceMembersCountMax(max) {}
    /// Adds all of another scale; gives itself.
    AllianceCoeffScale& Assign(const PointsScale& source);
    Ref<AllianceCoeffScale> Clone() const;
};

}
