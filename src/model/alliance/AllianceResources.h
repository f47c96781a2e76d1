#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// Amounts of the two currencies of an alliance.
class AllianceResources : public Object {
    VANTREL_OBJECT(AllianceResources)
    double Cash = 0;
    double TechPoints = 0;

    AllianceResources() = default;
    AllianceResources(double cash, double techPoints) : Cash(cash), TechPoints(techPoints) {}
    static Ref<AllianceResources> FromCash(double amount) { return New<AllianceResources>(amount, 0.0); }
    static Ref<AllianceResources> FromTechPoints(double amount) { return New<AllianceResources>(0.0, amount); }

    Ref<AllianceResources> Clone() const { return New<AllianceResources>(Cash, TechPoints); }
    /// Returns a copy whose amounts are multiplied by `sign`, which is 1 or -1.
    Ref<AllianceResources> Sign(int32_t sign) const { return New<AllianceResources>(Cash * sign, TechPoints * sign); }
    friend Ref<AllianceResources> operator+(const AllianceResources& a, const AllianceResources& b) {
        return New<AllianceResources>(a.Cash + b.Cash, a.TechPoints + b.TechPoints);
    }

    // Unlike Sign() and the operators, the following functions change this object.
    Ref<AllianceResources> Change(const AllianceResources& by, int32_t sign);
    Ref<AllianceResources> Subtract(const AllianceResources& other) { return Change(other, -1); }
    void Add(const Ref<const AllianceResources>& other) {
        if (other) Change(*other, 1);
    }
    /// Multiplies the amounts and rounds down.
    void Scale(double factor);

    bool IsEmpty() const noexcept { return Cash == 0 && TechPoints == 0; }
    bool IsNegative() const noexcept { return Cash < 0 || TechPoints < 0; }
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
