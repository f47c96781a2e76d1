#pragma once

#include <cstdint>
#include <initializer_list>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_ENUM(ResourceTypeId, int32_t, Money = 0, Uranium = 1, Titanite = 2, GoldMoney = 3, Biochips = 4,
             BlackCrystals = 6, ConstructionItems = 11, Topazes = 16, FuturePlasma = 17)

/// Amounts of the game's nine resources: an account, a price, a reward, a rate, a limit. What changes a record gives it
/// back, so that calls chain; the static forms leave their operands alone. Who keeps a record that isn't its own clones
/// it first.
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

    /// Shared; nothing of everything.
    static const Ref<const Resources>& Empty();
    /// Shared; the limit where there is none: gold without bounds, `Huge` of the rest.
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
    /// An id that isn't a resource is logged and gives nothing, here and below.
    static Ref<Resources> FromType(ResourceTypeId typeId, double amount);
    double FromType(ResourceTypeId typeId) const;

    // The first resource above 0, each in an order of its own.
    /// Gold first; -1 for none.
    int32_t ToResourcesType() const noexcept;
    /// Money, titanite and uranium first; throws for none.
    ResourceTypeId GetResourceTypeId() const;
    double GetAny() const noexcept;
    /// The one there is most of; money when nothing is above it.
    ResourceTypeId GetHighestValueType() const noexcept;
    bool ContainsAnyOfType(const List<ResourceTypeId>& typeIds) const;

    Ref<Resources> Clone() const;
    Ref<Resources> Set(const Resources& from) noexcept;

    String ToString() const override;
    /// With the amounts of `ToShortValueStr`, for logs.
    String ToShortString() const;
    /// "1.5k", "2m", "3b".
    static String ToShortValueStr(double value);
    String ToGoldMoneyString() const { return ToShortValueStr(GoldMoney); }

    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
    bool Equals(const Ref<const Resources>& other) const { return other && Equals(*other); }
    bool NotEquals(const Ref<const Resources>& other) const { return !Equals(other); }

    bool GreaterOrEquals(const Resources& other) const noexcept;
    bool Greater(const Resources& other) const { return GreaterOrEquals(other) && !Equals(other); }
    /// Looks only at what `mask` has.
    bool GreaterOrEqualsWithout(const Resources& other, const Resources& mask) const noexcept;
    bool GreaterAny(const Resources& other) const noexcept;
    bool GreaterAny(double value) const noexcept;
    bool LessAny(const Resources& other) const noexcept;
    /// Whether that can be paid. What costs nothing can, even out of a debt.
    bool CanSubstract(const Ref<const Resources>& price) const noexcept;

    Ref<Resources> Change(const Resources& by, int32_t sign) noexcept;
    Ref<Resources> Add(const Resources& other) noexcept { return Change(other, 1); }
    Ref<Resources> Substract(const Resources& other) noexcept { return Change(other, -1); }
    Ref<Resources> Add(const List<Ref<Resources>>& others);
    Ref<Resources> Substract(const List<Ref<Resources>>& others);
    static Ref<Resources> Add(const Resources& a, const Resources& b) { return a.Clone()->Add(b); }
    static Ref<Resources> Substract(const Resources& a, const Resources& b) { return a.Clone()->Substract(b); }
    /// An absent operand counts as nothing.
    friend Ref<Resources> operator-(const Ref<const Resources>& a, const Ref<const Resources>& b) {
        return Substract(a ? *a : *Empty(), b ? *b : *Empty());
    }
    friend Ref<Resources> operator*(const Ref<const Resources>& a, double coef) { return Scale(*a, coef); }

    /// Gold may fall below 0, the rest stops there.
    Ref<Resources> Withhold(const Resources& other) noexcept;
    /// Multiplies what is above 0.
    Ref<Resources> Accelerate(const Resources& coefs) noexcept;
    static Ref<Resources> Accelerate(const Resources& a, const Resources& coefs) {
        return a.Clone()->Accelerate(coefs);
    }
    Ref<Resources> Scale(double coef) noexcept;
    static Ref<Resources> Scale(const Resources& a, double coef) { return a.Clone()->Scale(coef); }
    /// Future plasma stays: discounts don't touch it.
    Ref<Resources> ScaleToPercent(double percent) noexcept;
    /// Scales what `mask` has.
    Ref<Resources> ScaleByMask(double coef, const Resources& mask) noexcept;
    /// The opposite of gold, money, uranium and titanite, and nothing else.
    Ref<Resources> Invert() const;
    /// Halves go away from zero.
    Ref<Resources> Round() noexcept;
    Ref<Resources> RoundAll() noexcept { return Round(); }
    static Ref<Resources> Round(const Resources& a) { return a.Clone()->Round(); }
    Ref<Resources> Ceiling() noexcept;
    Ref<Resources> Floor() noexcept;
    Ref<Resources> ThresholdMin(const Resources& min) noexcept;
    Ref<Resources> ThresholdMax(const Resources& max) noexcept;
    Ref<Resources> Threshold(const Resources& min, const Resources& max) noexcept;

    /// All amounts together.
    double Capacity() const noexcept;
    bool IsEmpty() const noexcept { return Capacity() <= 0; }
    bool IsNaN() const noexcept;
    bool IsHuge() const noexcept { return GreaterAny(HugeImpl); }
    /// Gold and money don't count: rates carry the upkeep as negative money.
    bool IsNegative() const noexcept;
    bool IsInvalid() const noexcept { return IsNaN() || IsHuge() || IsNegative(); }
    /// Future plasma doesn't count.
    bool IsAnyPositive() const noexcept;
    bool MoreThenOneResource() const noexcept;

private:
    static Ref<Resources> Only(double Resources::* resource, double amount);
};

}
