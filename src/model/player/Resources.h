#pragma once

#include <cstdint>
#include <initializer_list>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_ENUM(ResourceTypeId, int32_t, Money = 0, Uranium = 1, Titanite = 2, GoldMoney = 3, Biochips = 4,
             BlackCrystals = 6, ConstructionItems = 11, Topazes = 16, FuturePlasma = 17)

/// Amounts of the game's nine resources. Used for accounts, prices, rewards, rates and limits. Member functions that
/// change the object return it, so that calls can be chained. The static functions return a new object and don't change
/// their arguments. If you store amounts that belong to another object, clone them first. Otherwise a change would
/// affect both places.
class Resources : public Object {
    VANTREL_OBJECT(Resources)
    static constexpr double Huge = 900'000'000.0;
    static constexpr double HugeImpl = 999'999'999.0;

    double GoldMoney = 0;
    double Money = 0;
    double Uranium = 0;
    double Titanite = 0;
    double Biochips = 0;
    double BlackCrystals = 0;
    double ConstructionItems = 0;
    double Topazes = 0;
    double FuturePlasma = 0;

    Resources() noexcept = default;
    Resources(double goldMoney, double money, double uranium, double titanite, double biochips, double blackCrystals,
              double constructionItems, double topazes, double futurePlasma) noexcept;

    /// Returns a shared object with all amounts 0.
    static const Ref<const Resources>& Empty();
    /// Returns a shared object for use as a storage limit that no player reaches. Each amount is `Huge`. Only gold has
    /// the highest possible number, because the amount of gold is never limited.
    static const Ref<const Resources>& HugeExceptGoldMoney();
    static Ref<Resources> GetMaxValue();

    static Ref<Resources> FromGoldMoney(double amount) { return Only(&Resources::GoldMoney, amount); }
    static Ref<Resources> FromMoney(double amount) { return Only(&Resources::Money, amount); }
    static Ref<Resources> FromUranium(double amount) { return Only(&Resources::Uranium, amount); }
    static Ref<Resources> FromTitanite(double amount) { return Only(&Resources::Titanite, amount); }
    static Ref<Resources> FromBiochips(double amount) { return Only(&Resources::Biochips, amount); }
    static Ref<Resources> FromBlackCrystals(double amount) { return Only(&Resources::BlackCrystals, amount); }
    static Ref<Resources> FromConstructionItems(double amount) { return Only(&Resources::ConstructionItems, amount); }
    static Ref<Resources> FromTopazes(double amount) { return Only(&Resources::Topazes, amount); }
    static Ref<Resources> FromFuturePlasma(double amount) { return Only(&Resources::FuturePlasma, amount); }
    static Ref<Resources> FromTUMPTzI(double titanite, double uranium, double money, double futurePlasma,
                                      double topazes, double constructionItems);
    static Ref<Resources> FromTUM(double titanite, double uranium, double money);
    /// Creates an object with an amount of one resource. Logs an error and returns an empty object if there is no
    /// resource with this id.
    static Ref<Resources> FromType(ResourceTypeId typeId, double amount);
    /// Returns the amount of one resource. Logs an error and returns 0 if there is no resource with this id.
    double FromType(ResourceTypeId typeId) const;

    /// Returns the id of the first resource with an amount above 0, in the order of the fields. So gold comes first.
    /// Returns -1 if there is none.
    int32_t ToResourcesType() const noexcept;
    /// Like ToResourcesType(), but money comes first, then titanite. Throws if no amount is above 0.
    ResourceTypeId GetResourceTypeId() const;
    /// Returns an amount above 0, or 0 if there is none. Use this if there is only one resource, but you don't know
    /// which.
    double GetAny() const noexcept;
    /// Returns the resource with the largest amount, or money if all amounts are 0.
    ResourceTypeId GetHighestValueType() const noexcept;
    bool ContainsAnyOfType(const List<ResourceTypeId>& typeIds) const;

    Ref<Resources> Clone() const;
    Ref<Resources> Set(const Resources& from) noexcept;

    String ToString() const override;
    /// Returns a text for logs, with amounts as in ToShortValueStr().
    String ToShortString() const;
    /// Returns texts like "1.5k", "2m" or "3b".
    static String ToShortValueStr(double value);
    String ToGoldMoneyString() const { return ToShortValueStr(GoldMoney); }

    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
    bool Equals(const Ref<const Resources>& other) const { return other && Equals(*other); }
    bool NotEquals(const Ref<const Resources>& other) const { return !Equals(other); }

    bool GreaterOrEquals(const Resources& other) const noexcept;
    bool Greater(const Resources& other) const { return GreaterOrEquals(other) && !Equals(other); }
    /// Like GreaterOrEquals(), but ignores the resources whose amount in `mask` is 0.
    bool GreaterOrEqualsWithout(const Resources& other, const Resources& mask) const noexcept;
    bool GreaterAny(const Resources& other) const noexcept;
    bool GreaterAny(double value) const noexcept;
    bool LessAny(const Resources& other) const noexcept;
    /// Returns true if the resources are enough to pay the price. Resources that the price doesn't contain can be
    /// negative.
    bool CanSubtract(const Ref<const Resources>& price) const noexcept;

    Ref<Resources> Change(const Resources& by, int32_t sign) noexcept;
    Ref<Resources> Add(const Resources& other) noexcept { return Change(other, 1); }
    Ref<Resources> Subtract(const Resources& other) noexcept { return Change(other, -1); }
    Ref<Resources> Add(const List<Ref<Resources>>& others);
    Ref<Resources> Subtract(const List<Ref<Resources>>& others);
    static Ref<Resources> Add(const Resources& a, const Resources& b) { return a.Clone()->Add(b); }
    static Ref<Resources> Subtract(const Resources& a, const Resources& b) { return a.Clone()->Subtract(b); }
    /// A null operand is treated as 0.
    friend Ref<Resources> operator-(const Ref<const Resources>& a, const Ref<const Resources>& b) {
        return Subtract(a ? *a : *Empty(), b ? *b : *Empty());
    }
    friend Ref<Resources> operator*(const Ref<const Resources>& a, double factor) { return Scale(*a, factor); }

    /// Subtracts the amounts, but stops at 0. Only gold can become negative, because the player can have a debt of
    /// gold.
    Ref<Resources> Withhold(const Resources& other) noexcept;
    /// Multiplies each positive amount by the amount of the same resource in `factors`. Negative amounts stay
    /// unchanged.
    Ref<Resources> Accelerate(const Resources& factors) noexcept;
    static Ref<Resources> Accelerate(const Resources& a, const Resources& factors) {
        return a.Clone()->Accelerate(factors);
    }
    Ref<Resources> Scale(double factor) noexcept;
    static Ref<Resources> Scale(const Resources& a, double factor) { return a.Clone()->Scale(factor); }
    /// Reduces or raises the amounts to `percent` of their value. Future plasma stays unchanged, because discounts
    /// don't apply to it.
    Ref<Resources> ScaleToPercent(double percent) noexcept;
    /// Multiplies only the resources whose amount in `mask` is above 0.
    Ref<Resources> ScaleByMask(double factor, const Resources& mask) noexcept;
    /// Returns gold, money, uranium and titanite with the opposite sign. Careful: the other amounts are 0 in the
    /// result.
    Ref<Resources> Invert() const;
    /// Rounds to integers. Halves are rounded away from zero.
    Ref<Resources> Round() noexcept;
    Ref<Resources> RoundAll() noexcept { return Round(); }
    static Ref<Resources> Round(const Resources& a) { return a.Clone()->Round(); }
    Ref<Resources> Ceiling() noexcept;
    Ref<Resources> Floor() noexcept;
    Ref<Resources> ThresholdMin(const Resources& min) noexcept;
    Ref<Resources> ThresholdMax(const Resources& max) noexcept;
    Ref<Resources> Threshold(const Resources& min, const Resources& max) noexcept;

    /// Returns the sum of all amounts.
    double Capacity() const noexcept;
    bool IsEmpty() const noexcept { return Capacity() <= 0; }
    bool IsNaN() const noexcept;
    bool IsHuge() const noexcept { return GreaterAny(HugeImpl); }
    /// Returns true if an amount other than gold and money is negative. The player can have a debt of gold. Money can
    /// be negative because this class also contains amounts per hour, which include the upkeep.
    bool IsNegative() const noexcept;
    bool IsInvalid() const noexcept { return IsNaN() || IsHuge() || IsNegative(); }
    /// Returns true if an amount other than that of future plasma is above 0.
    bool IsAnyPositive() const noexcept;
    bool MoreThenOneResource() const noexcept;

private:
    static Ref<Resources> Only(double Resources::* resource, double amount);
};

}
