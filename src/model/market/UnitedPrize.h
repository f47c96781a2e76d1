#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserPrize;

/// The prize of an offer. If the offer gives a prize on each of several days, this is the prize of one day.
/// `PrimaryPrize` contains the special items, which the shop shows in large.
class UnitedPrize : public Object {
    VANTREL_OBJECT(UnitedPrize)
    Ref<UserPrize> PrimaryPrize;
    Ref<UserPrize> SecondaryPrize;

    Ref<UnitedPrize> Clone() const;
    /// Returns the sum of `PrimaryPrize` and `SecondaryPrize` as a new prize, with the positions at which screens show
    /// its parts.
    Ref<UserPrize> ToUserPrize() const;
    /// Returns the sum of both prizes. If one of them is null, returns the other one.
    static Ref<UnitedPrize> Merge(const Ref<UnitedPrize>& prize, const Ref<UnitedPrize>& otherPrize);
};

}
