#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "model/quests/StaticDiscounts.h"
#include "screens/alliance/AllianceInfoContexts.h"
#include "screens/controls/DiscountViews.h"
#include "screens/controls/InputControls.h"
#include "view/binding/BaseBinding.h"
#include "view/fx/Tweens.h"

namespace vantrel {
namespace {

class FormerNamesTest : public EngineFixture {};

/// Templates of other servers can contain names that have been corrected here.
TEST_F(FormerNamesTest, StillWorkInTemplates) {
    const auto folder = New<TextFolder>();
    folder->files["Former.yaml"] = R"(
UUITweenAlfa: {AlfaFrom: 0.25}
SimpleDiscountView: {DiscountTypes: [MassacreTournamentResurection]})";
    BuiltIn::SetFolder(folder);
    const auto node = BuiltIn::Load<SceneNode>("Former");
    EXPECT_EQ(node->Get<UUITweenAlpha>()->AlphaFrom, 0.25f);
    EXPECT_EQ(node->Get<SimpleDiscountView>()->DiscountTypes[0], StaticDiscountTypeId::MassacreTournamentResurrection);
    BuiltIn::SetFolder(nullptr);

    // Bindings find the members of their context by these functions.
    EXPECT_TRUE(New<DropDownContext>()->FindProperty(BindingPath("CurrValue").Steps(), nullptr));
    EXPECT_TRUE(New<AchieveItemContext>()->FindCommand(BindingPath("OnCliCk").Steps(), nullptr));
}

}
}
