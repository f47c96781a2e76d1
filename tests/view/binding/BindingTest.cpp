/*
 * Checks how a path is taken apart and how bindings find, follow and let go of the property it
 * leads to. NameView writes down a word for each change it is told of, and Shown empties this
 * record as it reads it. Most expectations therefore cover only what has happened since the last
 * look, including changes reported too often. NameEdit goes the other way and sends a text to a
 * method of the context.
 */
#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/nodes/SceneNode.h"
#include "view/binding/BaseBinding.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {
namespace {

class ItemContext : public Context {
    VANTREL_OBJECT(ItemContext)
    StringProperty Name;
    // Holds nothing at first, so a path such as Next.Name can be followed before there is anything
    // at its end.
    Property<Ref<ItemContext>> Next;
    Child<ContextList<ItemContext>> Items;
    explicit ItemContext(const char* name = "") { Name.Set(name); }
    void Set(const char* name) { Name.Set(name); }
    void Rename(const String& name) { Name.Set(name); }
};
VANTREL_TYPE(ItemContext, Context, FIELD(Name), HIDDEN(Next), FIELD(Items), METHOD(Rename))

class NameView : public Binding {
    VANTREL_OBJECT(NameView)
    std::string shown;

protected:
    void Bind() override { _name = Follow(Path); }
    void Unbind() override { _name = {}; }
    void OnChange() override {
        // Lets a view fail on demand. It throws before anything is written down, so a failed
        // change leaves no word in shown.
        if (_name && _name->GetRawValue().ToString() == "fail") throw Exception("view");
        // Adds "-" when the path leads to no property. A view that starts without a context and
        // then gets the name a has "- a ".
        shown += (_name ? std::string(_name->GetRawValue().ToString().View()) : "-") + " ";
    }

private:
    FoundProperty _name;
};
VANTREL_TYPE(NameView, Binding)

class NameEdit : public CommandBinding {
    VANTREL_OBJECT(NameEdit)
    void Enter(const char* text) { InvokeCommandWithArgs({Value::Of(text)}); }
};
VANTREL_TYPE(NameEdit, CommandBinding)

struct BindingTest : EngineFixture {
    BindingTest() { BuiltIn::SetFolder(folder); }
    ~BindingTest() override { BuiltIn::SetFolder(nullptr); }

    Link<SceneNode> Show(const std::string& text) {
        folder->files["Screen.yaml"] = text;
        return BuiltIn::Load<SceneNode>("Screen")->CloneStarted(nullptr, nullptr);
    }
    static std::string Shown(const Link<SceneNode>& node) { return std::exchange(node->Get<NameView>()->shown, {}); }

    const Ref<TextFolder> folder = New<TextFolder>();
};

TEST_F(BindingTest, PathsTellWhereToStartAndWhereToGo) {
    // Without "#" the depth is -1. Digits after it give the depth, "##" the greatest one, and "#x"
    // without a number counts as 0. Empty steps, as in "A..B.", are dropped. "#0" has no steps
    // either but isn't empty, as it names a context.
    struct {
        const char* text;
        int32_t depth;
        std::vector<std::string> names;
        bool isEmpty;
    } cases[] = {
        {nullptr, -1, {}, true},
        {".", -1, {}, true},
        {"#0", 0, {}, false},
        {"#2.Items.[3].Name", 2, {"Items", "[3]", "Name"}, false},
        {"##.Name", BindingPath::MaxDepth, {"Name"}, false},
        {"#x.Name", 0, {"Name"}, false},
        {"A..B.", -1, {"A", "B"}, false},
    };
    for (const auto& [text, depth, names, isEmpty] : cases) {
        const BindingPath path(text);
        std::vector<std::string> found;
        for (const auto& step : path.Steps()) found.emplace_back(step.Name.View());
        EXPECT_EQ(path.Depth(), depth) << text;
        EXPECT_EQ(found, names) << text;
        EXPECT_EQ(path.Empty(), isEmpty) << text;
    }
    EXPECT_EQ(BindingPath("Items.[3]").Steps()[1].Index, 3);
    // Without its closing bracket the step is no index.
    EXPECT_EQ(BindingPath("[3").Steps()[0].Index, -1);
}

TEST_F(BindingTest, BindingsFollowWhatTheirPathLeadsTo) {
    const auto screen = Show(R"(
VariableDataContext: {}
children:
  - {name: Own, NameView: {Path: Name}}
  - {name: Next, active: false, NameView: {Path: Next.Name}}
  - {name: Edit, NameEdit: {Path: Rename}}
  - name: Row
    BindingMasterPath: {MasterPath: "Items.[1]"}
    children:
      - {name: Inner, NameView: {Path: Name}}
      - {name: Outer, NameView: {Path: Name}, IgnoreMasterPath: {}}
)");
    const auto own = screen->FindChild("Own"), next = screen->FindChild("Next");
    const auto inner = screen->FindChild("Row/Inner"), outer = screen->FindChild("Row/Outer");
    EXPECT_EQ(Shown(own), "- ");

    const auto context = New<ItemContext>("a");
    screen->Get<VariableDataContext>()->SetContext(context);
    EXPECT_EQ(Shown(own), "a ");
    // Outer ignores the master path of its parent and finds the name of the screen's context,
    // while Inner looks for an item 1 that doesn't exist yet.
    EXPECT_EQ(Shown(outer), "- a ");
    EXPECT_EQ(Shown(inner), "- - ");
    context->Items->Set(std::array{"x", "y"});
    EXPECT_EQ(Shown(inner), "y ");

    screen->FindChild("Edit")->Get<NameEdit>()->Enter("b");
    EXPECT_EQ(Shown(own), "b ");
    context->Name.Set("fail");
    // Both Own and Outer show this name, so two views throw. Each error is collected by itself,
    // and the property still keeps its new value.
    EXPECT_EQ(errors.size(), 2u);
    EXPECT_EQ(context->Name.Value(), "fail");

    // An inactive view isn't even told that nothing was found; it starts when its node is switched
    // on.
    EXPECT_EQ(Shown(next), "");
    next->SetActive(true);
    Frame();
    EXPECT_EQ(Shown(next), "- ");
    context->Next.Set(New<ItemContext>("c"));
    EXPECT_EQ(Shown(next), "c ");
    next->SetActive(false);
    context->Next.Set(New<ItemContext>("d"));
    // Changes are not reported to a view that is switched off. It catches up with the latest value
    // once it is active again.
    EXPECT_EQ(Shown(next), "");
    next->SetActive(true);
    EXPECT_EQ(Shown(next), "d ");

    screen->DestroyNow();
    // The context outlives the screen, so this change must not reach the destroyed bindings.
    context->Name.Set("nobody");
}

TEST_F(BindingTest, DepthsChooseTheDataContext) {
    const auto top = Show(R"(
VariableDataContext: {}
children:
  - name: Middle
    VariableDataContext: {}
    children:
      - name: Own
        VariableDataContext: {}
        NameView: {Path: Name}
        children:
          - {name: One, NameView: {Path: "#1.Name"}}
          - {name: Top, NameView: {Path: "##.Name"}}
          - {name: Beyond, NameView: {Path: "#3.Name"}}
)");
    const auto own = top->FindChild("Middle/Own");
    top->Get<VariableDataContext>()->SetContext(New<ItemContext>("top"));
    top->FindChild("Middle")->Get<VariableDataContext>()->SetContext(New<ItemContext>("middle"));
    own->Get<VariableDataContext>()->SetContext(New<ItemContext>("own"));
    // Takes only the last word, as the contexts are set one after another and the views may record
    // steps in between. The search starts before the closing space: in "- own " it finds the space
    // at 1 and returns "own ". For a single word nothing is found, and npos + 1 is 0, which
    // returns the whole text.
    const auto last = [](const Link<SceneNode>& node) {
        auto& shown = node->Get<NameView>()->shown;
        return shown.substr(shown.rfind(' ', shown.size() - 2) + 1);
    };
    EXPECT_EQ(last(own), "own ");
    EXPECT_EQ(last(own->FindChild("One")), "middle ");
    EXPECT_EQ(last(own->FindChild("Top")), "top ");
    // Depth 0 is the node's own context, 1 the middle and 2 the top. 3 is beyond them and finds
    // nothing, whereas "##" stops at the top.
    EXPECT_EQ(last(own->FindChild("Beyond")), "- ");
}

}
}
