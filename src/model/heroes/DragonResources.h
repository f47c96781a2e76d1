#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(DragonResourceTypeId, int32_t, None = -1, Jade = 0, Ruby = 1, Opal = 2)

class DragonResources : public Object {
    VANTREL_OBJECT(DragonResources)
    double Jade = 0;
    double Ruby = 0;
    double Opal = 0;

    DragonResources() = default;
    DragonResources(double jade, double ruby, double opal) : Jade(jade), Ruby(ruby), Opal(opal) {}
    // Zero() contains no resources, and MaxValue() contains the highest possible amounts. Both always return the same
    // object.
    static const Ref<const DragonResources>& Zero();
    static const Ref<const DragonResources>& MaxValue();
    static Ref<DragonResources> FromJade(double amount) { return FromJro(amount, 0, 0); }
    static Ref<DragonResources> FromRuby(double amount) { return FromJro(0, amount, 0); }
    static Ref<DragonResources> FromOpal(double amount) { return FromJro(0, 0, amount); }
    static Ref<DragonResources> FromJro(double jade, double ruby, double opal) {
        return New<DragonResources>(jade, ruby, opal);
    }
    // The first function creates an object that contains only this amount of one resource. The second function returns
    // the amount of one resource. Both throw if the type isn't `Jade`, `Ruby` or `Opal`.
    static Ref<DragonResources> FromType(DragonResourceTypeId typeId, double amount);
    double FromType(DragonResourceTypeId typeId) const;
    /// Returns the type of the first resource whose amount is above 0. Throws if there is none.
    DragonResourceTypeId ToDragonResourcesType() const;
    double GetAny() const noexcept;

    Ref<DragonResources> Clone() const { return FromJro(Jade, Ruby, Opal); }
    // Change(), Add(), Subtract() and Scale() change this object and return it. Change() adds the amounts of `by` if
    // `sign` is 1, and subtracts them if `sign` is -1.
    Ref<DragonResources> Change(const DragonResources& by, int32_t sign);
    Ref<DragonResources> Add(const DragonResources& other) { return Change(other, 1); }
    Ref<DragonResources> Subtract(const DragonResources& other) { return Change(other, -1); }
    Ref<DragonResources> Scale(double factor);

    bool CanSubtract(const DragonResources& price) const noexcept;
    bool IsNegative() const noexcept { return Jade < 0 || Ruby < 0 || Opal < 0; }
    String ToString() const override;
};

}
