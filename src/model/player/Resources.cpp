/*
 * Does arithmetic, comparisons and conversions on nine amounts without writing out the nine fields
 * in each function. The table `All` holds pointers to the fields, and two helpers walk through it:
 * Each() changes an object in place and returns it for chaining, while AnyOf() tests it. A second
 * table, `Kinds`, links the fields to resource ids for the functions that take or return an id. A
 * new field must be added to both tables, or the functions built on them will skip it.
 */
#include "model/player/Resources.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/LogManager.h"

namespace vantrel {

VANTREL_TYPE(Resources, Object,
    FIELD(GoldMoney, "g"),
    FIELD(Money, "m"),
    FIELD(Uranium, "u"),
    FIELD(Titanite, "t"),
    FIELD(Biochips, "c"),
    FIELD(BlackCrystals, "b"),
    FIELD(ConstructionItems, "i"),
    FIELD(Topazes, "p"),
    FIELD(FuturePlasma, "fp"))

namespace {

constinit Logger Log("Resources");

using Amount = double Resources::*;

/// All amounts of a `Resources` object, in the order of its fields. Don't change the order: ToResourcesType() returns
/// the first resource that it finds, and sums of floating-point numbers depend slightly on the order.
constexpr Amount All[] = {&Resources::GoldMoney,     &Resources::Money,         &Resources::Uranium,
                          &Resources::Titanite,      &Resources::Biochips,      &Resources::BlackCrystals,
                          &Resources::ConstructionItems, &Resources::Topazes,   &Resources::FuturePlasma};

struct Kind {
    ResourceTypeId id;
    Amount amount;
};
/// The resources with their ids, sorted by id.
constexpr Kind Kinds[] = {{ResourceTypeId::Money, &Resources::Money},
                          {ResourceTypeId::Uranium, &Resources::Uranium},
                          {ResourceTypeId::Titanite, &Resources::Titanite},
                          {ResourceTypeId::GoldMoney, &Resources::GoldMoney},
                          {ResourceTypeId::Biochips, &Resources::Biochips},
                          {ResourceTypeId::BlackCrystals, &Resources::BlackCrystals},
                          {ResourceTypeId::ConstructionItems, &Resources::ConstructionItems},
                          {ResourceTypeId::Topazes, &Resources::Topazes},
                          {ResourceTypeId::FuturePlasma, &Resources::FuturePlasma}};

// The result is null for an unknown id. A null member pointer must not be dereferenced, so callers
// test it first.
Amount AmountOf(ResourceTypeId id) {
    for (const auto& kind : Kinds)
        if (kind.id == id) return kind.amount;
    Log.Error(Format("Invalid typeId: {0}", static_cast<int32_t>(id)));
    return nullptr;
}

// Stores each result before going on to the next field. The operand may therefore be the changed
// object itself, as long as `change` reads only the field that it was called for: adding an object
// to itself doubles each amount.
template <class Change>
Ref<Resources> Each(Resources& resources, Change change) {
    for (const Amount amount : All) resources.*amount = change(resources.*amount, amount);
    return &resources;
}

template <class Test>
bool AnyOf(Test test) {
    return std::any_of(std::begin(All), std::end(All), test);
}

/// Returns equal hashes for equal numbers. Positive and negative zero have one hash, and so have all NaN values.
int32_t HashOfAmount(double amount) {
    // 0.0 and -0.0 compare as equal but differ in their sign bit, so they must not reach the bit
    // operations below.
    if (amount == 0) return 0;
    // NaN has many bit patterns. One of them stands for all, because Equals() treats them as
    // equal.
    if (std::isnan(amount)) amount = std::numeric_limits<double>::quiet_NaN();
    const auto bits = std::bit_cast<uint64_t>(amount);
    // Mixes the upper half into the lower one. Small whole numbers differ only in the upper half:
    // the lower 32 bits of 1.0 and 2.0 are all 0, so both would otherwise have the hash 0.
    return static_cast<int32_t>(bits ^ (bits >> 32));
}

}

Resources::Resources(double goldMoney, double money, double uranium, double titanite, double biochips,
                     double blackCrystals, double constructionItems, double topazes, double futurePlasma) noexcept
    : GoldMoney(goldMoney),
      Money(money),
      Uranium(uranium),
      Titanite(titanite),
      Biochips(biochips),
      BlackCrystals(blackCrystals),
      ConstructionItems(constructionItems),
      Topazes(topazes),
      FuturePlasma(futurePlasma) {}

const Ref<const Resources>& Resources::Empty() {
    // The reference is allocated with `new` and never deleted, so it stays valid even for
    // destructors that run at program exit.
    static const auto& empty = *new Ref<const Resources>(New<Resources>());
    return empty;
}

// IsHuge() returns true for this object, but only because of its gold. The other amounts,
// 900,000,000 each, are below `HugeImpl`.
const Ref<const Resources>& Resources::HugeExceptGoldMoney() {
    static const auto& huge = *new Ref<const Resources>(New<Resources>(
        std::numeric_limits<double>::max(), Huge, Huge, Huge, Huge, Huge, Huge, Huge, Huge));
    return huge;
}

Ref<Resources> Resources::GetMaxValue() {
    return Each(*New<Resources>(), [](double, Amount) { return std::numeric_limits<double>::max(); });
}

Ref<Resources> Resources::Only(Amount resource, double amount) {
    auto only = New<Resources>();
    (*only).*resource = amount;
    return only;
}

// Sorts the arguments into the different order of the constructor. Gold, biochips and black
// crystals have no parameter here and become 0.
Ref<Resources> Resources::FromTUMPTzI(double titanite, double uranium, double money, double futurePlasma,
                                      double topazes, double constructionItems) {
    return New<Resources>(0.0, money, uranium, titanite, 0.0, 0.0, constructionItems, topazes, futurePlasma);
}

Ref<Resources> Resources::FromTUM(double titanite, double uranium, double money) {
    return FromTUMPTzI(titanite, uranium, money, 0, 0, 0);
}

Ref<Resources> Resources::FromType(ResourceTypeId typeId, double amount) {
    const Amount resource = AmountOf(typeId);
    // An unknown id gives a new object and not the shared Empty(), so the caller can change the
    // result.
    return resource ? Only(resource, amount) : New<Resources>();
}

double Resources::FromType(ResourceTypeId typeId) const {
    const Amount resource = AmountOf(typeId);
    return resource ? this->*resource : 0;
}

// Negative and NaN amounts count as missing. With gold 5 and money 3 the result is 3, the id of
// gold, while GetResourceTypeId() returns money.
int32_t Resources::ToResourcesType() const noexcept {
    for (const Amount amount : All)
        if (this->*amount > 0)
            for (const auto& kind : Kinds)
                if (kind.amount == amount) return static_cast<int32_t>(kind.id);
    return -1;
}

ResourceTypeId Resources::GetResourceTypeId() const {
    if (Money > 0) return ResourceTypeId::Money;
    if (Titanite > 0) return ResourceTypeId::Titanite;
    for (const auto& kind : Kinds)
        if (this->*kind.amount > 0) return kind.id;
    throw ArgumentException("Resources are empty");
}

// Searches by id, unlike GetResourceTypeId(), which prefers titanite to uranium. With uranium 10
// and titanite 20 this returns 10, but GetResourceTypeId() returns titanite. Combine the two only
// if a single amount is positive.
double Resources::GetAny() const noexcept {
    for (const auto& kind : Kinds)
        if (this->*kind.amount > 0) return this->*kind.amount;
    return 0;
}

// Only a strictly larger amount replaces the current one, so the lower id wins a tie. If money is
// -5 and the rest 0, the result is uranium.
ResourceTypeId Resources::GetHighestValueType() const noexcept {
    const Kind* highest = Kinds;
    for (const auto& kind : Kinds)
        if (this->*kind.amount > this->*highest->amount) highest = &kind;
    return highest->id;
}

bool Resources::ContainsAnyOfType(const List<ResourceTypeId>& typeIds) const {
    return typeIds.Any([&](ResourceTypeId id) { return FromType(id) > 0; });
}

Ref<Resources> Resources::Clone() const { return New<Resources>()->Set(*this); }

Ref<Resources> Resources::Set(const Resources& from) noexcept {
    return Each(*this, [&](double, Amount amount) { return from.*amount; });
}

String Resources::ToString() const {
    return Format("[ G {0}, M {1}, U {2}, T {3}, B{4}, C {5}, I {6}, TZ {7}, FP {8}]", GoldMoney, Money, Uranium,
                  Titanite, Biochips, BlackCrystals, ConstructionItems, Topazes, FuturePlasma);
}

String Resources::ToShortString() const {
    return Format("[ G {0}, M {1}, U {2}, T {3}, B {4}, C {5}, I {6}, TZ {7}, FP {8}]", ToShortValueStr(GoldMoney),
                  ToShortValueStr(Money), ToShortValueStr(Uranium), ToShortValueStr(Titanite),
                  ToShortValueStr(Biochips), ToShortValueStr(BlackCrystals), ToShortValueStr(ConstructionItems),
                  ToShortValueStr(Topazes), ToShortValueStr(FuturePlasma));
}

// The largest unit must be tested first, because 2e9 also passes the two tests after it. Negative
// values pass none of them and are written without a unit.
String Resources::ToShortValueStr(double value) {
    if (value >= 1e9) return vantrel::ToString(value / 1e9, "#0.#b");
    if (value >= 1e6) return vantrel::ToString(value / 1e6, "#0.#m");
    if (value >= 1e3) return vantrel::ToString(value / 1e3, "#0.#k");
    return vantrel::ToString(value, "0.#");
}

/// Returns true if all amounts are equal. Two amounts that aren't a number (NaN) are treated as equal.
bool Resources::Equals(const Object& other) const {
    if (this == &other) return true;
    if (&other.GetType() != &ThisType) return false;
    const auto& resources = static_cast<const Resources&>(other);
    return !AnyOf([&](Amount amount) {
        const double a = this->*amount, b = resources.*amount;
        // `a != b` is also true if both are NaN, so that case needs its own test.
        return a != b && !(std::isnan(a) && std::isnan(b));
    });
}

int32_t Resources::GetHashCode() const {
    int32_t hash = 0;
    for (const Amount amount : All) hash = hash * 397 ^ HashOfAmount(this->*amount);
    return hash;
}

// `!(a >= b)` is also true for NaN, unlike `a < b`, so NaN on either side fails the check. Two
// objects can each fail against the other: gold 5 with money 0, and gold 0 with money 5.
bool Resources::GreaterOrEquals(const Resources& other) const noexcept {
    return !AnyOf([&](Amount amount) { return !(this->*amount >= other.*amount); });
}

bool Resources::GreaterOrEqualsWithout(const Resources& other, const Resources& mask) const noexcept {
    return !AnyOf([&](Amount amount) { return mask.*amount != 0 && !(this->*amount >= other.*amount); });
}

bool Resources::GreaterAny(const Resources& other) const noexcept {
    return AnyOf([&](Amount amount) { return this->*amount > other.*amount; });
}

bool Resources::GreaterAny(double value) const noexcept {
    return AnyOf([&](Amount amount) { return this->*amount > value; });
}

bool Resources::LessAny(const Resources& other) const noexcept {
    return AnyOf([&](Amount amount) { return this->*amount < other.*amount; });
}

// A null price can't be paid, and neither can one that contains NaN. Amounts of 0 in the price are
// skipped, so money of -50 doesn't prevent a payment of 10 uranium.
bool Resources::CanSubtract(const Ref<const Resources>& price) const noexcept {
    return price && !AnyOf([&](Amount amount) {
        const double asked = (*price).*amount;
        return !(std::fabs(asked) <= std::numeric_limits<double>::denorm_min()) && !(this->*amount >= asked);
    });
}

Ref<Resources> Resources::Change(const Resources& by, int32_t sign) noexcept {
    return Each(*this, [&](double value, Amount amount) { return value + by.*amount * sign; });
}

Ref<Resources> Resources::Add(const List<Ref<Resources>>& others) {
    for (const auto& other : others) Add(*other);
    return this;
}

Ref<Resources> Resources::Subtract(const List<Ref<Resources>>& others) {
    for (const auto& other : others) Subtract(*other);
    return this;
}

// Withholding 50 from 30 leaves -20 for gold but 0 for money. Any other amount that was already
// negative is raised to 0, even if `other` contains nothing of it.
Ref<Resources> Resources::Withhold(const Resources& other) noexcept {
    return Each(*this, [&](double value, Amount amount) {
        const double left = value - other.*amount;
        return amount == &Resources::GoldMoney ? left : std::max(left, 0.0);
    });
}

// A resource that is missing in `factors` has the factor 0 and loses its whole positive amount.
// Pass 1 for resources that must stay the same.
Ref<Resources> Resources::Accelerate(const Resources& factors) noexcept {
    return Each(*this, [&](double value, Amount amount) { return value > 0 ? value * factors.*amount : value; });
}

Ref<Resources> Resources::Scale(double factor) noexcept {
    return Each(*this, [&](double value, Amount) { return value * factor; });
}

Ref<Resources> Resources::ScaleToPercent(double percent) noexcept {
    return Each(*this, [&](double value, Amount amount) {
        return amount == &Resources::FuturePlasma ? value : value * percent / 100;
    });
}

Ref<Resources> Resources::ScaleByMask(double factor, const Resources& mask) noexcept {
    return Each(*this, [&](double value, Amount amount) { return mask.*amount > 0 ? value * factor : value; });
}

Ref<Resources> Resources::Invert() const {
    return New<Resources>(-GoldMoney, -Money, -Uranium, -Titanite, 0.0, 0.0, 0.0, 0.0, 0.0);
}

Ref<Resources> Resources::Round() noexcept {
    return Each(*this, [](double value, Amount) { return std::round(value); });
}

Ref<Resources> Resources::Ceiling() noexcept {
    constexpr double Inexact = 1e-6;  // tolerance for rounding errors in sums and percentages
    // 3.0000000001 becomes 3, but 3.1 becomes 4. An amount of 0 gives ceil(-0.000001), which is
    // -0.0, and adding 0.0 turns that into a plain 0.0.
    return Each(*this, [](double value, Amount) { return std::ceil(value - Inexact) + 0.0; });
}

Ref<Resources> Resources::Floor() noexcept {
    return Each(*this, [](double value, Amount) { return std::floor(value); });
}

// Raises amounts to a lower limit. NaN stays NaN, because std::max() returns its first argument if
// the comparison is false.
Ref<Resources> Resources::ThresholdMin(const Resources& min) noexcept {
    return Each(*this, [&](double value, Amount amount) { return std::max(value, min.*amount); });
}

Ref<Resources> Resources::ThresholdMax(const Resources& max) noexcept {
    return Each(*this, [&](double value, Amount amount) { return std::min(value, max.*amount); });
}

// The upper limit is applied last, so it wins if the limits contradict each other: 5 with `min` 10
// and `max` 8 becomes 10 and then 8.
Ref<Resources> Resources::Threshold(const Resources& min, const Resources& max) noexcept {
    return ThresholdMin(min)->ThresholdMax(max);
}

// Negative amounts reduce the sum. With gold -100 and money 50 it is -50, so IsEmpty() returns
// true despite the money.
double Resources::Capacity() const noexcept {
    double sum = 0;
    for (const Amount amount : All) sum += this->*amount;
    return sum;
}

bool Resources::IsNaN() const noexcept {
    return AnyOf([&](Amount amount) { return std::isnan(this->*amount); });
}

bool Resources::IsNegative() const noexcept {
    return AnyOf([&](Amount amount) {
        return amount != &Resources::GoldMoney && amount != &Resources::Money && this->*amount < 0;
    });
}

bool Resources::IsAnyPositive() const noexcept {
    return AnyOf([&](Amount amount) { return amount != &Resources::FuturePlasma && this->*amount > 0; });
}

// Negative amounts don't count: gold -5 and money 10 are one resource.
bool Resources::MoreThenOneResource() const noexcept {
    return std::count_if(std::begin(All), std::end(All), [&](Amount amount) { return this->*amount > 0; }) > 1;
}

}
