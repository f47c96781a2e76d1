/*
 * Checks that a value opens the tab it belongs to, and the group within that tab, and that choices
 * made in the tabs are reported as changes by the user.
 */
#include "extras/core/CategoryTabs.h"

#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

// Group 0 holds 10 and 11, group 1 holds 20 and 21. The value 21 therefore opens group 1.
struct GoodsTab : MultiTabContext<int32_t> {
    GoodsTab() : MultiTabContext({{10, 11}, {20, 21}}) {}
    using MultiTabContext::SetGroupIndex;
};
struct OtherTab : ConstantTabContext<int32_t> {
    int32_t Data() const override { return 5; }
};
// The order in SetTabs gives the indexes: OtherTab is 0 and goods is 1.
struct Market : RootTabsContext<int32_t> {
    const Ref<GoodsTab> goods = New<GoodsTab>();
    void SetUp() override { SetTabs({New<OtherTab>(), goods}); }
};

using CategoryTabsTest = PlayerFixture;

TEST_F(CategoryTabsTest, CategoriesChooseTheirTab) {
    const auto market = New<Market>();
    std::vector<int32_t> byUser;
    market->DataChangedByUser().Subscribe([&](int32_t data) { byUser.push_back(data); });
    market->Tabs->Enable();
    EXPECT_TRUE(market->TrySetData(5));
    EXPECT_EQ(market->Tabs->Index(), 0);
    EXPECT_TRUE(market->TrySetData(21));
    EXPECT_EQ(market->Tabs->Index(), 1);
    EXPECT_EQ(market->goods->VisibleGroup, 1);
    // No tab has 99, so it is refused.
    EXPECT_FALSE(market->TrySetData(99));

    byUser.clear();
    market->goods->SetGroupIndex(0);
    // Choosing the open group again closes it, which leaves VisibleGroup at -1.
    market->goods->SetGroupIndex(0);
    EXPECT_EQ(market->goods->VisibleGroup, -1);
    market->Tabs->TabIndex.Set(0);
    EXPECT_EQ(byUser, (std::vector{20, 5}));
}

}
}
