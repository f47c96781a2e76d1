#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserPrize;

/// The prize of an offer has two parts: the shop shows the items in `PrimaryPrize` in large, and those in
/// `SecondaryPrize` in small. If the offer gives a prize on each of several days, each day has its own `UnitedPrize`.
class UnitedPrize : public Object {
    VANTREL_OBJECT(UnitedPrize)
    Ref<UserPrize> PrimaryPrize;
    Ref<UserPrize> SecondaryPrize;

    Ref<UnitedPrize> Clone() const;
    /// Returns the sum of `PrimaryPrize` and `SecondaryPrize` as a new prize, with the positions at which screens show
    /// its parts. The `Order` of the result is null if neither prize has one.
    Ref<UserPrize> ToUserPrize() const;
    /// Returns the sum of both prizes. If one of them is null, returns the other one.
    static Ref<UnitedPrize> Merge(const Ref<UnitedPrize>& prize, const Ref<UnitedPrize>& otherPrize);
};

}
