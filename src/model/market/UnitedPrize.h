#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserPrize;

/// The prize of an offer, or of one of its days.
class UnitedPrize : public Object {
    VANTREL_OBJECT(UnitedPrize)
    Ref<UserPrize> PrimaryPrize;
    Ref<UserPrize> SecondaryPrize;

    Ref<UnitedPrize> Clone() const;
    /// Both parts in one prize, with the order of both. Its own record down to the order.
    Ref<UserPrize> ToUserPrize() const;
    /// A sum of both; the other one itself when one is absent.
    static Ref<UnitedPrize> Merge(const Ref<UnitedPrize>& prize, const Ref<UnitedPrize>& otherPrize);
};

}
