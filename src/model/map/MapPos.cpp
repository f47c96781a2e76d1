/*
 * Implements comparison, distance, text and scaling for map positions. `MapPos` converts itself to
 * the plain `MapPosStruct` for distance and equality, so both types give the same results.
 */
#include "model/map/MapPos.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(MapPos, Object,
    FIELD(X, "x"),
    FIELD(Y, "y"))

double MapPos::DistanceTo(const MapPos& target) const noexcept { return MapPosStruct(*this).DistanceTo(target); }

bool MapPos::Equals(const Object& other) const {
    // The type check must come first, because the cast is only valid for a `MapPos`.
    return &other.GetType() == &ThisType && MapPosStruct(*this) == MapPosStruct(static_cast<const MapPos&>(other));
}

String MapPos::ToString() const {
    return Localized("forms-anotherUser-mapPos", vantrel::ToString(X), vantrel::ToString(Y));
}

double MapPosStruct::DistanceTo(MapPosStruct target) const noexcept {
    const auto delta = target - *this;
    // The squares are computed as doubles, since 50000 * 50000 would already overflow an
    // `int32_t`.
    const double x = delta.X, y = delta.Y;
    return std::sqrt(x * x + y * y);
}

String MapPosStruct::ToString() const { return Format("X: {0}, Y: {1}", X, Y); }

MapPosStruct operator*(MapPosStruct a, float by) noexcept {
    // For example, (-3, 5) * 0.5 is (-1, 2). Coordinates beyond 16777216 can lose precision in the
    // conversion to float.
    return {ToInt32(static_cast<float>(a.X) * by), ToInt32(static_cast<float>(a.Y) * by)};
}
MapPosStruct operator/(MapPosStruct a, float by) noexcept {
    return {ToInt32(static_cast<float>(a.X) / by), ToInt32(static_cast<float>(a.Y) / by)};
}

bool MapPosStructFloat::Equals(MapPosStructFloat other) const noexcept {
    return std::abs(static_cast<double>(X - other.X)) < 1e-06 && std::abs(static_cast<double>(Y - other.Y)) < 1e-06;
}

String MapPosStructFloat::ToString() const { return Format("X: {0}, Y: {1}", X, Y); }

MapPosStructFloat operator*(MapPosStructFloat a, float by) noexcept {
    return {std::trunc(a.X * by), std::trunc(a.Y * by)};
}

}
