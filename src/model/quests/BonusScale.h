#pragma once

#include "model/quests/Scale.h"

namespace vantrel {

class UserPrize;

using PrizesScale = Scale<int64_t, List<Ref<const UserPrize>>>;
/// This template is instantiated in `BonusScale.cpp`, because its type table needs the definition of `UserPrize`.
extern template class Scale<int64_t, List<Ref<const UserPrize>>>;

/// The prizes of a tournament. The key of each entry is a number of points or a place in a rating. The value is the
/// list of prizes for it.
class BonusScale : public PrizesScale {
    VANTREL_OBJECT(BonusScale)
    /// Clone() shares the lists of prizes with the original. CloneBonusScale() copies the lists but shares the prizes
    /// in them.
    Ref<BonusScale> Clone() const { return CloneAs<BonusScale>(); }
    Ref<BonusScale> CloneBonusScale() const;
    /// Returns a copy in which all prizes are multiplied by `factor`. Resources are rounded down. Returns an
    /// unchanged copy if `factor` is 0 or less.
    Ref<BonusScale> ScaleBonuses(double factor) const;
};

/// The prizes of one league in a tournament between alliances. They depend on two things: the alliance's victory points
/// and its place in the league. `PointsToScale` contains a `BonusScale` for each number of victory points. The
/// `BonusScale` contains the prizes for each place.
class RoundVictoryPointsScale : public Object {
    VANTREL_OBJECT(RoundVictoryPointsScale)
    Dictionary<int32_t, Ref<const BonusScale>> PointsToScale;
};

/// In some tournaments, the prizes are multiplied by a factor. This scale contains the factor for each number
/// of points of the alliance. Alliances of different sizes have different scales. This one is for alliances with
/// `AllianceMembersCountMin` to `AllianceMembersCountMax` members.
class AllianceFactorScale : public PointsScale {
    VANTREL_OBJECT(AllianceFactorScale)
    int32_t AllianceMembersCountMin = 0;
    int32_t AllianceMembersCountMax = 0;

    AllianceFactorScale() = default;
    AllianceFactorScale(int32_t min, int32_t max) : AllianceMembersCountMin(min), AllianceMembersCountMax(max) {}
    /// Adds all entries of another scale. Returns this scale.
    AllianceFactorScale& Assign(const PointsScale& source);
    Ref<AllianceFactorScale> Clone() const;
};

}
