/*
 * Holds amounts of three dragon resources and does the arithmetic on them. The factories build new
 * objects, while the changing functions work in place and return the same object, so calls can be
 * chained. Callers test a price with CanSubtract() before they subtract it, because the
 * subtraction itself has no check.
 */
#include "model/heroes/DragonResources.h"

#include <algorithm>
#include <limits>

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"

namespace vantrel {

VANTREL_TYPE(DragonResources, Object,
    FIELD(Jade, "j"),
    FIELD(Ruby, "r"),
    FIELD(Opal, "o"))

const Ref<const DragonResources>& DragonResources::Zero() {
    // The allocated reference is never deleted, so it stays valid even while other static objects
    // are destroyed at exit.
    static const auto& zero = *new Ref<const DragonResources>(New<DragonResources>());
    return zero;
}

const Ref<const DragonResources>& DragonResources::MaxValue() {
    constexpr double Most = std::numeric_limits<double>::max();
    static const auto& max = *new Ref<const DragonResources>(FromJro(Most, Most, Most));
    return max;
}

Ref<DragonResources> DragonResources::FromType(DragonResourceTypeId typeId, double amount) {
    switch (typeId) {
    case DragonResourceTypeId::Jade: return FromJade(amount);
    case DragonResourceTypeId::Ruby: return FromRuby(amount);
    case DragonResourceTypeId::Opal: return FromOpal(amount);
    default: throw ArgumentOutOfRangeException("typeId");
    }
}

double DragonResources::FromType(DragonResourceTypeId typeId) const {
    switch (typeId) {
    case DragonResourceTypeId::Jade: return Jade;
    case DragonResourceTypeId::Ruby: return Ruby;
    case DragonResourceTypeId::Opal: return Opal;
    default: throw ArgumentOutOfRangeException("typeId");
    }
}

// The order Jade, Ruby, Opal decides if several amounts are above 0.
DragonResourceTypeId DragonResources::ToDragonResourcesType() const {
    if (Jade > 0) return DragonResourceTypeId::Jade;
    if (Ruby > 0) return DragonResourceTypeId::Ruby;
    if (Opal > 0) return DragonResourceTypeId::Opal;
    throw ArgumentOutOfRangeException("typeId");
}

// Uses the same order as ToDragonResourcesType(), but returns 0 instead of throwing if nothing is
// above 0. Jade 0, Ruby 5, Opal 7 gives 5.
double DragonResources::GetAny() const noexcept { return Jade > 0 ? Jade : Ruby > 0 ? Ruby : std::max(Opal, 0.0); }

// Amounts can fall below 0 here: 3 Jade minus 5 leaves -2, and IsNegative() then returns true.
Ref<DragonResources> DragonResources::Change(const DragonResources& by, int32_t sign) {
    Jade += by.Jade * sign;
    Ruby += by.Ruby * sign;
    Opal += by.Opal * sign;
    return this;
}

Ref<DragonResources> DragonResources::Scale(double factor) {
    Jade *= factor;
    Ruby *= factor;
    Opal *= factor;
    return this;
}

bool DragonResources::CanSubtract(const DragonResources& price) const noexcept {
    // A resource that the price doesn't ask for must not block the purchase, even if its held
    // amount is negative. Held -2 covers asked 0, but held 3 doesn't cover asked 5.
    const auto covers = [](double held, double asked) { return asked <= 0 || asked <= held; };
    return covers(Jade, price.Jade) && covers(Ruby, price.Ruby) && covers(Opal, price.Opal);
}

String DragonResources::ToString() const { return Format("[ J {0}, R {1}, O {2} ]", Jade, Ruby, Opal); }

}
