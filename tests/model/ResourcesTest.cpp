/*
 * Checks how amounts of resources are compared, changed, named and shortened. Each test builds its
 * own amounts and needs neither a player nor a server.
 */
#include "model/player/Resources.h"

#include <cmath>

#include "base/Exception.h"

namespace vantrel {
namespace {

TEST(Resources, PaysWhatCostsNothingEvenInDebt) {
    // The arguments come in the order in which ToString prints the kinds, so this is 10 gold, -5
    // money and 3 uranium. The debt in money doesn't matter to a price in uranium.
    const auto account = New<Resources>(10.0, -5.0, 3.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0);
    EXPECT_TRUE(account->CanSubtract(Resources::FromUranium(3)));
    EXPECT_FALSE(account->CanSubtract(Resources::FromUranium(3.1)));
    EXPECT_FALSE(account->CanSubtract(Resources::FromMoney(1)));
    EXPECT_FALSE(account->CanSubtract(Resources::FromUranium(NAN)));
    EXPECT_FALSE(account->CanSubtract(nullptr));
}

TEST(Resources, ChangesInPlaceAndCopiesOtherwise) {
    auto account = Resources::FromTUM(1, 2, 3);
    const auto before = account->Clone();
    EXPECT_EQ(Resources::Scale(*account, 2)->Money, 6);
    EXPECT_TRUE(account->Equals(before));
    // The account is its own argument here, and 2 + 2 uranium must still give 4.
    EXPECT_EQ(account->Add(*account)->Uranium, 4);
    EXPECT_TRUE(account->Subtract(*account)->Equals(Resources::Empty()));
    // A null reference counts as empty, so the result is 0 - 1.
    EXPECT_EQ((Ref<Resources>() - before)->Titanite, -1);
    const auto left =
        Resources::FromGoldMoney(1)->Withhold(*New<Resources>(3.0, 3.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0));
    // Gold may fall below zero, here 1 - 3, while money stops at 0.
    EXPECT_EQ(left->GoldMoney, -2);
    EXPECT_EQ(left->Money, 0);
    const auto half = New<Resources>(1.0, 1.0, 1.0, 1.0, 1.0, 1.0, 1.0, 1.0, 1.0)->ScaleToPercent(50);
    EXPECT_EQ(half->Topazes, 0.5);
    EXPECT_EQ(half->FuturePlasma, 1);
}

TEST(Resources, NamesTheKindItHolds) {
    const auto mixed = New<Resources>(1.0, 0.0, 5.0, 5.0, 0.0, 0.0, 0.0, 0.0, 7.0);
    // Titanite is neither the first nor the largest amount here: gold comes before it, and there
    // is more future plasma.
    EXPECT_EQ(mixed->ToResourcesType(), 3);
    EXPECT_EQ(mixed->GetResourceTypeId(), ResourceTypeId::Titanite);
    EXPECT_EQ(mixed->GetHighestValueType(), ResourceTypeId::FuturePlasma);
    EXPECT_EQ(mixed->GetAny(), 5);
    EXPECT_EQ(New<Resources>()->ToResourcesType(), -1);
    EXPECT_EQ(New<Resources>()->GetHighestValueType(), ResourceTypeId::Money);
    EXPECT_THROW(New<Resources>()->GetResourceTypeId(), ArgumentException);
    EXPECT_EQ(Resources::FromType(ResourceTypeId::Topazes, 4)->Topazes, 4);
    EXPECT_TRUE(Resources::FromType(ResourceTypeId(5), 4)->IsEmpty());
}

TEST(Resources, EqualAmountsAreEqualKeys) {
    // The two zeros differ in their bits, so a hash of the raw bits would give equal keys
    // different hashes.
    const auto a = Resources::FromMoney(-0.0), b = Resources::FromMoney(0.0);
    EXPECT_TRUE(a->Equals(b));
    EXPECT_EQ(a->GetHashCode(), b->GetHashCode());
    EXPECT_TRUE(Resources::FromMoney(NAN)->Equals(Resources::FromMoney(NAN)));
    // A debt in money doesn't count as negative, but one in uranium does.
    EXPECT_TRUE(Resources::FromMoney(-1)->IsNegative() == false && Resources::FromUranium(-1)->IsNegative());
}

TEST(Resources, ShortensAmounts) {
    // The unit is chosen before rounding, so 999.96 becomes 1000 and not 1k. Halves are rounded
    // up, as 3.25 to 3.3.
    const std::pair<double, const char*> cases[] = {
        {0, "0"}, {999.96, "1000"}, {1500, "1.5k"}, {2'000'000, "2m"}, {3'250'000'000, "3.3b"}, {0.05, "0.1"}};
    for (const auto& [value, text] : cases) EXPECT_EQ(Resources::ToShortValueStr(value), text);
    EXPECT_EQ(Resources::FromBiochips(2)->ToString(), "[ G 0, M 0, U 0, T 0, B2, C 0, I 0, TZ 0, FP 0]");
}

}
}
