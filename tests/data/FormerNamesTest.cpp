#include <fstream>
#include <regex>
#include <set>

#include "base/FormerNames.h"
#include "base/Registry.h"
#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/nodes/NodeEvent.h"
#include "model/quests/StaticDiscounts.h"
#include "screens/alliance/AllianceInfoContexts.h"
#include "screens/controls/DiscountViews.h"
#include "screens/controls/InputControls.h"
#include "view/binding/BaseBinding.h"
#include "view/fx/Tweens.h"

namespace vantrel {
namespace {

class FormerNamesTest : public EngineFixture {
protected:
    /// Collects the names of a type, of its members and enumerators, and of all types that it contains.
    void AddNames(const TypeInfo* type) {
        if (!type || !_seen.insert(type).second) return;
        names.insert(type->name);
        if (type->enumTable)
            for (const auto& member : type->enumTable().members) names.insert(member.name.View());
        for (const auto& member : type->members) {
            names.insert(member.name);
            AddNames(member.type);
        }
        AddNames(type->element);
    }

    std::set<std::string_view> names;

private:
    std::set<const TypeInfo*> _seen;
};

/// Templates of other servers can contain names that have been corrected here.
TEST_F(FormerNamesTest, StillWorkInTemplates) {
    const auto folder = New<TextFolder>();
    folder->files["Former.yaml"] = R"(
UUITweenAlfa: {AlfaFrom: 0.25}
UUITabButtonBehavior:
SimpleDiscountView: {DiscountTypes: [MassacreTournamentResurection]})";
    BuiltIn::SetFolder(folder);
    const auto node = BuiltIn::Load<SceneNode>("Former");
    EXPECT_EQ(node->Get<UUITweenAlpha>()->AlphaFrom, 0.25f);
    EXPECT_EQ(node->Get<SimpleDiscountView>()->DiscountTypes[0], StaticDiscountTypeId::MassacreTournamentResurrection);
    EXPECT_TRUE(SendMessage(*node, "OnCliCk"));  // like events that call a method
    BuiltIn::SetFolder(nullptr);

    // Bindings find the members of their context by these functions.
    EXPECT_TRUE(New<DropDownContext>()->FindProperty(BindingPath("CurrValue").Steps(), nullptr));
    EXPECT_TRUE(New<AchieveItemContext>()->FindCommand(BindingPath("OnCliCk").Steps(), nullptr));
}

/// Fails if somebody renames a class, a member or an enumerator again and forgets its former name.
TEST_F(FormerNamesTest, LeadToNamesThatExist) {
    for (const auto* type : Registered<TypeInfo>()) AddNames(type);
    std::ifstream file("src/base/FormerNames.cpp");
    const std::regex entry(R"re(\{"(\w+)", "(\w+)"\})re");
    int count = 0;
    std::smatch match;
    for (std::string line; std::getline(file, line);) {
        if (!std::regex_search(line, match, entry)) continue;
        const auto current = match.str(2);
        EXPECT_TRUE(names.contains(current)) << "Nothing has the current name of " << match[1];
        EXPECT_EQ(CurrentName(current), "") << match[1] << " must lead to the current name, not to another former one";
        ++count;
    }
    EXPECT_GT(count, 100);
}

}
}
