#pragma once

#include "model/quests/Scale.h"

namespace vantrel {

class UserPrize;

using PrizesScale = Scale<int64_t, List<Ref<const UserPrize>>>;
/// This template is instantiated in `BonusScale.cpp`, because its type table needs the definition of `UserPrize`.
extern template class Scale<int64_t, List<Ref<const UserPrize>>>;

/// Maps a number of points or a place in a rating to prizes.
class BonusScale : public PrizesScale {
    VANTREL_OBJECT(BonusScale)
    /// Clone() shares the lists of prizes with the original. CloneBonusScale() copies the lists but shares the prizes
    /// in them.
    Ref<BonusScale> Clone() const { return CloneAs<BonusScale>(); }
    Ref<BonusScale> CloneBonusScale() const;
    /// Returns a copy in which all prizes are multiplied by `coefficient`. Resources are rounded down. Returns an
    /// unchanged copy if `coefficient` is 0 or less.
    Ref<BonusScale> ScaleBonuses(double coefficient) const;
};

/// The prizes of one league in a tournament between alliances. They depend on the alliance's victory points and on its
/// place in the league. `PointsToScale` maps the victory points to a `BonusScale`, which maps the place to the prizes.
class RoundVictoryPointsScale : public Object {
    VANTREL_OBJECT(RoundVictoryPointsScale)
    Dictionary<int32_t, Ref<const BonusScale>> PointsToScale;
};

/// The prizes of a tournament can be multiplied by a coefficient that depends on the alliance's points. Maps the points
/// to the coefficient. Small and large alliances have different scales. This one is for alliances with
/// `AllianceMembersCountMin` to `AllianceMembersCountMax` members.
class AllianceCoeffScale : public PointsScale {
    VANTREL_OBJECT(AllianceCoeffScale)
    int32_t AllianceMembersCountMin = 0;
    int32_t AllianceMembersCountMax = 0;

    AllianceCoeffScale() = default;
    AllianceCoeffScale(int32_t min, int32_t max) : AllianceMembersCountMin(min), AllianceMembersCountMax(max) {}
    /// Adds all entries of another scale. Returns this scale.
    AllianceCoeffScale& Assign(const PointsScale& source);
    Ref<AllianceCoeffScale> Clone() const;
};

}
