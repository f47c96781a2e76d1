/*
 * Loads small scene texts, binds them to one TroopContext and checks what conditions, texts,
 * lists, choices, clicks and triggers make of its properties. Show clones the text and sets the
 * context on the way; a test then changes a property and looks at the nodes. No frame is run in
 * between, so the tests count on bindings that react at once. Label and Answer stand for the
 * visible end of a binding and keep the last value they were given.
 */
#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/widgets/Selectable.h"
#include "services/text/Localizer.h"
#include "view/binding/ActivityBindings.h"
#include "view/binding/CommandBindings.h"
#include "view/binding/ContextListBinding.h"
#include "view/binding/NumericBindings.h"
#include "view/binding/TextBindings.h"

namespace vantrel {
namespace {

// Angry is 6, binary 110, and shares just one bit with the reference 3, binary 011. That is enough
// for the partial flag check but not for the strict one.
VANTREL_ENUM(Mood, int32_t, Calm = 0, Angry = 6)

class TroopContext : public Context {
    VANTREL_OBJECT(TroopContext)
    StringProperty Name;
    // Count, Big and Share let the same conditions be tried on three kinds of numbers. The
    // expected results below are worked out from these starting values.
    IntProperty Count{5};
    LongProperty Big{5};
    DoubleProperty Share{2.5};
    BoolProperty IsHome{true};
    Property<vantrel::Mood> Mood{vantrel::Mood::Angry};
    TriggerProperty Fired;
    Child<ContextList<TroopContext>> Rows;
    int32_t Sent = 0;
    void Set(const char* name) { Name.Set(name); }
    // Adds up instead of storing, so that a second call, or one too many, shows in the sum.
    void Send(int32_t count) { Sent += count; }
};
VANTREL_TYPE(TroopContext, Context,
    FIELD(Name), FIELD(Count), FIELD(Big), FIELD(Share), FIELD(IsHome), FIELD(Mood), FIELD(Fired), FIELD(Rows),
    METHOD(Send))

class Label : public TextBinding {
    VANTREL_OBJECT(Label)
    std::string shown;

protected:
    void ApplyNewValue(const String& text) override { shown = text.View(); }
};
VANTREL_TYPE(Label, TextBinding)

class Answer : public BooleanBinding {
    VANTREL_OBJECT(Answer)
    bool isTrue = false;

protected:
    void ApplyNewValue(bool newValue) override { isTrue = newValue; }
};
VANTREL_TYPE(Answer, BooleanBinding)

struct BindingKindsTest : EngineFixture {
    // BuiltIn is shared by all tests, so the destructor has to take the folder out again.
    BindingKindsTest() { BuiltIn::SetFolder(folder); }
    ~BindingKindsTest() override { BuiltIn::SetFolder(nullptr); }

    /// Adds a node with these components below the context.
    Link<SceneNode> Show(const std::string& text) {
        // The number of files so far serves as the name: 0.yaml for the first text, or 1.yaml if
        // Row.yaml was put in before. Several calls in one test therefore don't overwrite each
        // other.
        const auto name = std::to_string(folder->files.size());
        folder->files[name + ".yaml"] = text;
        return BuiltIn::Load<SceneNode>(name)->CloneStarted(nullptr, [this](const Link<SceneNode>& node) {
            // Setting the context inside the callback means that the returned node is already
            // bound to the troop.
            node->GetOrAdd<VariableDataContext>()->SetContext(troop);
        });
    }

    const Ref<TextFolder> folder = New<TextFolder>();
    const Ref<TroopContext> troop = New<TroopContext>();
};

TEST_F(BindingKindsTest, ConditionsCompareEachKindByItsRules) {
    // The whole Count of 5 equals the reference 5.9, so the fraction of a reference doesn't matter
    // to an integer. For the double 2.5 a small difference such as 0.00005 is still equal, while
    // 0.1 is not. Greater is strict: 5 is not greater than 5. Where a check can't be made, as with
    // flags of a double or a path that leads nowhere, DefaultValue is the answer.
    const struct {
        const char* question;
        bool answer;
    } cases[] = {
        {"Path: IsHome", true},
        {"Path: IsHome, Invert: true", false},
        {"Path: Count, CheckType: EqualToReference, Reference: 5.9", true},
        {"Path: Share, CheckType: EqualToReference, Reference: 2.50005", true},
        {"Path: Share, CheckType: EqualToReference, Reference: 2.6", false},
        {"Path: Big, CheckType: GreaterThanReference, Reference: 5", false},
        {"Path: Count, CheckType: LessThanReference, Reference: 6", true},
        {"Path: Mood, CheckType: FlagsContainsReferenceStrict, Reference: 3", false},
        {"Path: Mood, CheckType: FlagsContainsReferencePartly, Reference: 3", true},
        {"Path: Share, CheckType: FlagsContainsReferencePartly, Reference: 3, DefaultValue: true", true},
        {"Path: Name, CheckType: Empty", true},
        {"Path: Rows, CheckType: EmptyList", true},
        {"Path: Missing, DefaultValue: true", true},
        {"Path: Name", false},
    };
    for (const auto& [question, answer] : cases)
        EXPECT_EQ(Show("Answer: {" + std::string(question) + "}")->Get<Answer>()->isTrue, answer) << question;
}

TEST_F(BindingKindsTest, QuestionsAreCombined) {
    // ChildNodes are indexes into Nodes, with node 0 as the root. Node 2 joins its children with
    // "or", node 0 with "and", so the question is: IsHome and (Rows has items or Count is greater
    // than 9). A target is active when the result differs from its entry in States, so On follows
    // the result and Off is its opposite.
    const auto node = Show(R"(
ActivityTreeBooleanBinding:
  Targets: [On, Off]
  States: [false, true]
  Nodes:
    - {ChildNodes: [1, 2]}
    - {IsComplexNode: false, Path: IsHome}
    - {OrOperation: true, ChildNodes: [3, 4]}
    - {IsComplexNode: false, Path: Rows, CheckType: EmptyList, Invert: true}
    - {IsComplexNode: false, Path: Count, CheckType: GreaterThanReference, Reference: 9}
children: [{name: On}, {name: Off}]
)");
    EXPECT_FALSE(node->FindChild("On")->IsActive());
    // Count stays 5, so the row alone makes the "or" true.
    troop->Rows->Set(std::array{"a"});
    EXPECT_TRUE(node->FindChild("On")->IsActive());
    EXPECT_FALSE(node->FindChild("Off")->IsActive());
    // The row is still there, but the "and" at the root now fails.
    troop->IsHome.Set(false);
    EXPECT_FALSE(node->FindChild("On")->IsActive());
}

TEST_F(BindingKindsTest, ANodeThatIsOffComesBack) {
    const auto node = Show("children: [{name: Sign, active: false, ActivityBinding: {Path: IsHome}}]");
    const auto sign = node->FindChild("Sign");
    // The binding sits on the node that it switches, and this node starts inactive. It must be
    // bound and keep listening all the same, or nothing could ever switch the node on.
    EXPECT_TRUE(sign->IsActive());
    troop->IsHome.Set(false);
    EXPECT_FALSE(sign->IsActive());
    troop->IsHome.Set(true);
    EXPECT_TRUE(sign->IsActive());
}

TEST_F(BindingKindsTest, TextsArePutIntoTheirFormat) {
    // "$$" stands for one dollar sign, and {0,3} fills the value up to three characters, so 5 gets
    // two spaces in front. A single "$" ends the text: of "a$open" only "a" is left.
    const struct {
        const char* format;
        const char* text;
    } cases[] = {{"{0}", "5"}, {"100$$ of {0,3}", "100$ of   5"}, {"a$open", "a"}, {"", ""}};
    for (const auto& [format, text] : cases)
        EXPECT_EQ(Show("Label: {Path: Count, Format: '" + std::string(format) + "'}")->Get<Label>()->shown, text);
    // A bracket that already has its backslash is left alone; the other two get one.
    EXPECT_EQ(TextBinding::EscapeString("a[b\\[c["), "a\\[b\\[c\\[");

    const auto label = Show("Label: {Path: Count, Format: '<{0}>'}")->Get<Label>();
    label->SetValue("typed");  // The property isn't a text, so only the label changes.
    EXPECT_EQ(label->shown, "<typed>");
    EXPECT_EQ(troop->Count, 5);
    // A change of the property replaces the typed text, again put into the format.
    troop->Count.Set(6);
    EXPECT_EQ(label->shown, "<6>");
    // Name is a text, so here the typed value goes back into the context.
    Show("Label: {Path: Name}")->Get<Label>()->SetValue("Ivan");
    EXPECT_EQ(troop->Name.Value(), "Ivan");
}

TEST_F(BindingKindsTest, ListsHaveAViewForEachItem) {
    folder->files["Row.yaml"] = "Label: {Path: Name}";
    const auto node = Show("ContextListBinding: {Path: Rows, Template: !template Row}");
    const auto& views = node->Get<ContextListBinding>()->Views();
    // Joins the name of each existing view, which is its index, with the text of its label: "0a 1b
    // " for the rows a and b.
    const auto shown = [&] {
        std::string all;
        for (const auto& view : views.GetExistingObjects())
            all += std::string(view->Name().View()) + view->Get<Label>()->shown + " ";
        return all;
    };
    troop->Rows->Set(std::array{"a", "b", "c"});
    EXPECT_EQ(shown(), "0a 1b 2c ");
    // Held on to so that the test can see what becomes of a view whose row is gone: it is switched
    // off, not destroyed.
    const auto second = views.GetItemByIndex(1);
    troop->Rows->Set(std::array{"d"});
    EXPECT_EQ(shown(), "0d ");
    EXPECT_FALSE(second->IsActive());
    troop->Rows->Set(std::array{"d", "e"});
    EXPECT_EQ(shown(), "0d 1e ");
    // The longest list had three rows, and "e" took one of the idle views instead of a fourth
    // node.
    EXPECT_EQ(node->ChildCount(), 3);

    node->Get<VariableDataContext>()->SetContext(nullptr);
    EXPECT_EQ(shown(), "");
    node->Get<VariableDataContext>()->SetContext(troop);
    EXPECT_EQ(shown(), "0d 1e ");
    // Losing the context empties the list, but the nodes stay and are used again when it returns.
    EXPECT_EQ(node->ChildCount(), 3);
}

TEST_F(BindingKindsTest, AListThatIsHiddenWhileItIsEmptyShowsEachItemOnce) {
    folder->files["Row.yaml"] = "Label: {Path: Name}";
    troop->Rows->Set(std::array{"a"});
    const auto node = Show(R"(
ActivityBinding: {Path: Rows.CountProperty, CheckType: GreaterThanReference}
children: [{name: Rows, ContextListBinding: {Path: Rows, Template: !template Row}}]
)");
    const auto next = New<TroopContext>();  // The screen opens again with a new context.
    node->Get<VariableDataContext>()->SetContext(next);
    EXPECT_FALSE(node->IsActive());
    // This one call both wakes the node and changes the list below it. If each of the two added
    // views, there would be four instead of two.
    next->Rows->Set(std::array{"a", "b"});
    EXPECT_TRUE(node->IsActive());
    EXPECT_EQ(node->FindChild("Rows")->Get<ContextListBinding>()->Views().Count(), 2);
}

TEST_F(BindingKindsTest, RowsThatAreUsedAgainAreSeenOnlyWhereTheyWantToBe) {
    folder->files["Row.yaml"] = "ActivityBinding: {Path: IsHome}";
    const auto node = Show("ContextListBinding: {Path: Rows, Template: !template Row}");
    // Goes through the child nodes and not through Views, so it would also notice an idle row that
    // has become visible.
    const auto seen = [&] {
        std::string all;
        for (const auto& row : node->Children())
            if (row->IsActive()) all += std::string(row->Name().View());
        return all;
    };
    troop->Rows->Set(std::array{"a", "b", "c"});
    // Keeps the second row's context alive after its removal, to change it later.
    const auto second = (*troop->Rows)[1];
    troop->Rows->Set(std::array{"a"});
    EXPECT_EQ(seen(), "0");
    // IsHome is already true, so it has to go through false for the second call to be a change.
    // That change must not wake the view that once showed this row.
    second->IsHome.Set(false);
    second->IsHome.Set(true);
    EXPECT_EQ(seen(), "0") << "A removed row must stay hidden";
    // The idle second view is needed again, but its row says that it isn't home. Being used again
    // must not override the view's own ActivityBinding.
    troop->Rows->Fill<TroopContext>(std::array{"a", "b"}, [](TroopContext& row, const char* name) {
        row.Name.Set(name);
        row.IsHome.Set(std::string_view(name) == "a");
    });
    EXPECT_EQ(seen(), "0") << "The second row must be hidden";
}

TEST_F(BindingKindsTest, ChoicesOutsideTheirValuesFallBack) {
    troop->Count.Set(1);
    const auto node = Show(R"(
MultiPositionBinding: {Path: Count, Values: [[1, 0], [2, 0]], OutOfRangeCaseIndex: 0}
children: [{name: A}, {name: B}]
ActivityManagerBinding: {Path: Count, Targets: [A, B]}
)");
    // Count is an index from 0: 1 picks the position [2, 0] and the target B.
    EXPECT_EQ(node->Transform()->LocalPosition().x, 2);
    EXPECT_FALSE(node->FindChild("A")->IsActive());
    // 7 is past both lists. The position falls back to entry 0, which OutOfRangeCaseIndex names,
    // and B is switched off.
    troop->Count.Set(7);
    EXPECT_EQ(node->Transform()->LocalPosition().x, 1);
    EXPECT_FALSE(node->FindChild("B")->IsActive());
}

TEST_F(BindingKindsTest, ClicksCallTheContext) {
    const auto node = Show(R"(
IntArgOnClickBinding: {Path: Send, Argument: 3}
PropertyArgOnClickBinding: {Path: Send, ArgPath: Count}
)");
    PointerEvent event;
    node->Get<IntArgOnClickBinding>()->OnPointerClick(event);
    node->Get<PropertyArgOnClickBinding>()->OnPointerClick(event);
    node->Get<PropertyArgOnClickBinding>()->OnPointerDown(event);
    // 3 from the fixed argument and 5 from Count. The press without a click adds nothing.
    EXPECT_EQ(troop->Sent, 8);
}

TEST_F(BindingKindsTest, WhatWasClickedIsGreyUntilItsCommandIsOver) {
    const auto node = Show(R"(
Button:
IntArgOnClickBinding: {Path: Send, Argument: 3}
)");
    const auto button = node->Get<Selectable>();
    troop->IsBusy.Set(true);
    // The context is busy, but this button wasn't clicked, so it stays usable.
    EXPECT_TRUE(button->CanBeUsed()) << "The player has clicked another button";
    troop->IsBusy.Set(false);
    PointerEvent event;
    node->Get<IntArgOnClickBinding>()->OnPointerClick(event);
    troop->IsBusy.Set(true);
    EXPECT_FALSE(button->CanBeUsed());
    // Calls the binding directly, so the binding itself has to refuse the click while its button
    // is disabled.
    node->Get<IntArgOnClickBinding>()->OnPointerClick(event);
    EXPECT_EQ(troop->Sent, 3) << "A disabled button must not react";
    troop->IsBusy.Set(false);
    EXPECT_TRUE(button->CanBeUsed());
}

TEST_F(BindingKindsTest, TriggersFireOnChangesOnly) {
    const auto node = Show(R"(
ActivationTriggerBinding: {Path: Fired, Target: Sign}
children: [{name: Sign, active: false}]
)");
    // Binding to the trigger doesn't count as firing; only the Set below does.
    EXPECT_FALSE(node->FindChild("Sign")->IsActive());
    troop->Fired.Set();
    EXPECT_TRUE(node->FindChild("Sign")->IsActive());
}

}
}
