/*
 * Checks how YAML templates become nodes, components and fields, and how mistakes in them are
 * reported. The Shop component has a field of nearly each supported kind, among them links, lists,
 * dictionaries and events. A test puts text into a folder in memory, loads it as a template and
 * inspects the template itself or a clone of it. Loading goes on after most mistakes, so tests
 * look both at the result and at the errors that the fixture collects.
 */
#include "base/Dictionary.h"
#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/Layers.h"
#include "engine/TextFolder.h"
#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/resources/TextAsset.h"

namespace vantrel {
namespace {

// The values are separate bits, so "Left, Right" in a template gives 1 | 2 = 3.
VANTREL_ENUM(Edge, int32_t, None = 0, Left = 1, Right = 2)

class Step : public Object {
    VANTREL_OBJECT(Step)
    int32_t Price = 0;
    // A link inside a plain object, which is itself no part of the node tree. It must still lead
    // to the node in the same clone.
    Link<SceneNode> Mark;
};
VANTREL_TYPE(Step, Object, FIELD(Price), FIELD(Mark))

class BigStep : public Step {
    VANTREL_OBJECT(BigStep)
    String Title;
};
// Only the new field is listed. Price comes from the registration of Step.
VANTREL_TYPE(BigStep, Step, FIELD(Title))

class Shop : public Component {
    // Keeps its 3 if a template doesn't mention it.
    VANTREL_OBJECT(Shop)
    int32_t Count = 3;
    float Share = 0;
    // Has three states, so a derived template can take a value back with null.
    std::optional<bool> IsOpen;
    // The namespace is needed here and for Color, because the members have the same names as their
    // types.
    vantrel::Edge Edge = Edge::None;
    vantrel::Color Color;
    Vector2 Size;
    List<Ref<Step>> Steps;
    Dictionary<String, int32_t> Prices;
    Link<SceneNode> Row;
    Link<Shop> Next;
    // Linked by its base type, so the path has to say which component is meant.
    Link<Component> Second;
    Link<TextAsset> Terms;
    NodeEvent<> OnBuy{"Shop.OnBuy"};
    NodeEvent<float> OnScroll{"Shop.OnScroll"};
    // Registered as hidden: a template can't set it, and a clone starts with 0 whatever the
    // template holds.
    int32_t Runtime = 0;
    std::string heard;

    void SetTitle(const String& title) {
        // Shows that an exception from a setter ends up as a message about the field. "far too
        // long for it" has 19 characters.
        if (title.Size() > 14) throw ArgumentException("it is too long");
        _title = title;
    }
    String Title() const { return _title; }

    void Buy(int32_t count) { heard += "Buy " + std::to_string(count) + "; "; }
    void Say(const String& text) { heard += "Say " + std::string(text.View()) + "; "; }
    // std::to_string gives "0.500000", of which the first three characters are kept.
    void Scroll(float to) { heard += "Scroll " + std::to_string(to).substr(0, 3) + "; "; }
    void Close() {
        // Written before the exception, so the log proves that the call was made although it
        // failed.
        heard += "Close; ";
        throw Exception("no luck");
    }

private:
    String _title;
};
// The names here are those that templates use. Title has no public field: it is read and written
// through Title and SetTitle.
VANTREL_TYPE(Shop, Component,
    FIELD(Count), FIELD(Share), FIELD(IsOpen), FIELD(Edge), FIELD(Color), FIELD(Size), FIELD(Steps), FIELD(Prices),
    FIELD(Row), FIELD(Next), FIELD(Second), FIELD(Terms), FIELD(OnBuy), FIELD(OnScroll), COMPUTED(Title),
    HIDDEN(Runtime), METHOD(Buy), METHOD(Say), METHOD(Scroll), METHOD(Close))

class TemplateTest : public EngineFixture {
protected:
    TemplateTest() { BuiltIn::SetFolder(folder); }

    Link<SceneNode> Load(const char* path, const std::string& text) {
        // Replaces a file of the same name. The result is the template itself, not a clone, and is
        // empty if loading failed.
        folder->files[String(path) + ".yaml"] = text;
        return BuiltIn::Load<SceneNode>(path);
    }

    const Ref<TextFolder> folder = New<TextFolder>();
};

TEST_F(TemplateTest, AFewLinesCantFillTheMemory) {
    // The list contains itself through its anchor and would never end.
    EXPECT_FALSE(Load("Circle", "name: a\nchildren: &a [{name: b, children: *a}]"));
    // Within plain text, & and * have no special meaning and must not be taken for anchors.
    EXPECT_TRUE(Load("Text", "name: R&D *"));
    // Each "Wide" template contains the previous one eight times. Each "Deep" template adds a hundred levels.
    Load("Wide0", "{}");
    // The start of both series: a single node, one level deep.
    Load("Deep0", "{}");
    for (int i = 1; i <= 8; ++i) {
        std::string wide = "children: [", deep = "{from: Deep" + std::to_string(i - 1) + "}";
        for (int part = 0; part < 8; ++part) wide += "{from: Wide" + std::to_string(i - 1) + "}, ";
        for (int level = 0; level < 100; ++level) deep = "{children: [" + deep + "]}";
        // Loaded in ascending order, so each template finds the previous one.
        Load(("Wide" + std::to_string(i)).c_str(), wide + "]");
        Load(("Deep" + std::to_string(i)).c_str(), deep);
    }
    // Each step has 1 + 8 times the nodes of the last: 9, 73, 585, 4681 for Wide4, then 37449 and
    // 299593 for Wide6. The files stay tiny, so the limit must count nodes and not text.
    EXPECT_TRUE(BuiltIn::Load<SceneNode>("Wide4"));
    EXPECT_FALSE(BuiltIn::Load<SceneNode>("Wide6"));
    // Deep1 has 100 + 1 = 101 levels. Deep2 has 201, one more than the 200 allowed, although each
    // file alone has only about a hundred.
    EXPECT_TRUE(BuiltIn::Load<SceneNode>("Deep1"));
    EXPECT_FALSE(BuiltIn::Load<SceneNode>("Deep2"));
}

TEST_F(TemplateTest, ItTellsNodesComponentsAndTheirFields) {
    folder->files["Texts/Terms.txt"] = "Pay first.";
    Load("Shop/Row", "Shop: {Count: 7}");
    const auto made = Load("Shop/Screen", R"(
layer: Interface
Transform: {Position: [1, 2, 3], Angles: [0, 90, 0]}
Shop:
  Share: 0.25
  IsOpen: true
  Edge: Left, Right
  Color: "#ff000080"
  Size: {x: 3, y: 4}
  Steps:
    - {Price: 5, Mark: Title}
    - !BigStep {Price: 6, Title: Больше}
  Prices: {gold: 3, iron: 4}
  Row: !template Shop/Row
  Next: Title
  Second: :Shop#2
  Terms: Texts/Terms
  Title: Магазин
  OnBuy:
    - {call: "Title:Shop.Buy", with: 12}
    - {call: "Title:Shop.Say", with: ты}
    - Title:Shop.Close
    - Title:Shop.Close
  OnScroll: Title:Shop.Scroll
Shop#2: {Count: 2}
children:
  - name: Title
    active: false
    tag: header
    Shop: {Next: "..", Row: /Title}
)");
    // Comparing with an empty list, rather than asking whether it is empty, prints the messages if
    // there are some.
    EXPECT_EQ(errors, std::vector<std::string>());
    // The template gives no name, so the last part of its path is used.
    EXPECT_EQ(made->Name(), "Screen");
    EXPECT_FALSE(made->IsActive());
    // Changed in the template only, to show below that cloning leaves hidden fields out.
    made->Get<Shop>()->Runtime = 1;
    const auto node = made->Clone();
    const auto shop = node->Get<Shop>();
    const auto title = node->FindChild("Title");
    const auto titleShop = title->Get<Shop>();
    EXPECT_EQ(node->Transform()->LocalPosition(), (Vector3{1, 2, 3}));
    // A turn by 90 degrees about the y axis points forward along x.
    EXPECT_NEAR(node->Transform()->Forward().x, 1, 1e-5);
    EXPECT_EQ(shop->Count, 3);
    EXPECT_EQ(shop->Share, 0.25f);
    EXPECT_EQ(shop->IsOpen, true);
    EXPECT_EQ(static_cast<int>(shop->Edge), 3);
    EXPECT_EQ(shop->Color.r, 1);
    // The last two digits are the opacity: 0x80 is 128 of 255, about 0.502.
    EXPECT_NEAR(shop->Color.a, 0.5, 0.01);
    EXPECT_EQ(shop->Size, (Vector2{3, 4}));
    EXPECT_EQ(shop->Steps[0]->Mark, title);
    // Objects in a list are copied with the clone. If they were shared, a change in one clone
    // would show in the others.
    EXPECT_NE(shop->Steps[0], made->Get<Shop>()->Steps[0]);
    EXPECT_EQ(shop->Steps[1].Cast<BigStep>()->Title, "Больше");
    EXPECT_EQ(shop->Prices["iron"], 4);
    // A reference marked !template leads to the template itself and isn't cloned along.
    EXPECT_TRUE(shop->Row->IsTemplate());
    EXPECT_EQ(shop->Row->Get<Shop>()->Count, 7);
    EXPECT_EQ(shop->Next, titleShop);
    // "#2" picks the second Shop on the node, in the order in which the template names them.
    EXPECT_EQ(shop->Second, node->GetAll<Shop>()[1]);
    EXPECT_EQ(shop->Terms->Text, "Pay first.");
    EXPECT_EQ(shop->Runtime, 0);
    EXPECT_EQ(titleShop->Next, shop);
    // A path with a leading slash starts at the root of the template, even from a node further
    // down.
    EXPECT_EQ(titleShop->Row, title);
    // Only the root names a layer, and its child takes it over.
    EXPECT_EQ(title->Layer(), Layers::Number("Interface"));
    EXPECT_FALSE(title->IsActive());
    EXPECT_EQ(title->Tag(), "header");

    shop->OnBuy.Dispatch();
    shop->OnScroll.Dispatch(0.5f);
    // The listeners run in the order of the template. The first Close throws, yet the second is
    // still called, and each adds one error.
    EXPECT_EQ(titleShop->heard, "Buy 12; Say ты; Close; Close; Scroll 0.5; ");
    EXPECT_EQ(errors.size(), 2u);
    // The events of the clone call its own Title, not the one in the template.
    EXPECT_EQ(made->Child(0)->Get<Shop>()->heard, "");
}

TEST_F(TemplateTest, OneIsMadeOfAnotherAndChangesIt) {
    Load("Base", R"(
Shop: {Count: 5, Share: 1, IsOpen: true, Next: Inner}
children:
  - name: Inner
    Shop: {Count: 6}
)");
    // Left changes what it takes from Base. A child with a known name, Inner, is changed in place,
    // while More is added, so there are two children and not three. The null clears IsOpen, and
    // Share keeps its 1.
    const auto made = Load("Derived", R"(
children:
  - from: Base
    name: Left
    Shop: {Count: 50, IsOpen: null}
    children:
      - name: Inner
        Shop: {Count: 60}
      - name: More
  - from: Base
)");
    const auto left = made->FindChild("Left");
    EXPECT_EQ(left->Get<Shop>()->Count, 50);
    EXPECT_EQ(left->Get<Shop>()->Share, 1);
    EXPECT_EQ(left->Get<Shop>()->IsOpen, std::nullopt);
    // The second use has no name of its own and is called Base. The changes to Left must not reach
    // it.
    EXPECT_EQ(made->FindChild("Base")->Get<Shop>()->IsOpen, true);
    // The link set in Base leads to the Inner of this copy, with the changed count.
    EXPECT_EQ(left->Get<Shop>()->Next, left->FindChild("Inner")->Get<Shop>());
    EXPECT_EQ(left->Get<Shop>()->Next->Count, 60);
    EXPECT_EQ(left->ChildCount(), 2);
    EXPECT_EQ(made->FindChild("Base/Inner")->Get<Shop>()->Count, 6);
    EXPECT_TRUE(errors.empty());
}

TEST_F(TemplateTest, ClassesMayHaveANamespace) {
    // Only the part after the last dot or plus sign counts, so these names find Shop and BigStep.
    const auto made = Load("T", "Any.Views.Shop: {Count: 5, Steps: [!Any.Views.Shop+BigStep {Title: Big}]}");
    EXPECT_EQ(made->Get<Shop>()->Count, 5);
    EXPECT_TRUE(made->Get<Shop>()->Steps[0].Is<BigStep>());
    EXPECT_TRUE(errors.empty());
}

TEST_F(TemplateTest, TemplatesMayReferToOneAnotherButNotBeMadeOfThemselves) {
    folder->files["B.yaml"] = "Shop: {Row: !template A}";
    const auto a = Load("A", "Shop: {Row: !template B}");
    // The way through B leads back to the same object. A reference to a template may form a
    // circle, because nothing is copied into it.
    EXPECT_EQ(a->Get<Shop>()->Row->Get<Shop>()->Row, a);
    EXPECT_TRUE(errors.empty());
    // Here each would have to contain the other. The template still loads, but an error is
    // reported.
    folder->files["D.yaml"] = "from: C";
    EXPECT_TRUE(Load("C", "from: D"));
    EXPECT_FALSE(errors.empty());
}

TEST_F(TemplateTest, AMistakeIsToldWithFileNodeAndField) {
    // Each pair holds a template and a part of the one message it must cause. The message gives
    // file, line, node and field. A node without a name is called Node, as in the last case, and
    // the name of the root replaces T where it is given.
    const std::pair<const char*, const char*> cases[] = {
        {"Shop: {Cuont: 5}", "T.yaml:1: T:Shop.Cuont: there is no such field"},
        {"Shop: {Runtime: 5}", "T.yaml:1: T:Shop.Runtime: there is no such field"},
        {"name: Menu\nShop:\n  Count: many", "T.yaml:3: Menu:Shop.Count: 'many' isn't a valid Int32"},
        {"Shop: {Color: red}", "T.yaml:1: T:Shop.Color: 'red' isn't a valid Color"},
        {"Shop: {Edge: Top}", "T.yaml:1: T:Shop.Edge: 'Top' isn't a valid Edge"},
        {"Shop: {Next: Title}", "T.yaml:1: T:Shop.Next: there is no Shop at 'Title'"},
        {"Shop: {Row: Title}", "T.yaml:1: T:Shop.Row: there is no node at 'Title'"},
        {"Shop: {Row: !template X}", "T.yaml:1: T:Shop.Row: there is no template X"},
        {"Shop: {Terms: X}", "T.yaml:1: T:Shop.Terms: there is no TextAsset X"},
        {"Shop: {Title: far too long for it}", "T.yaml:1: T:Shop.Title: it is too long"},
        {"Shop: {Steps: [{Cost: 1}]}", "T.yaml:1: T:Shop.Steps: a Step has no Cost"},
        {"Shop: {OnBuy: :Shop.Sell}", "T.yaml:1: T:Shop.OnBuy: Shop has no method Sell"},
        {"Shap: {Count: 5}", "T.yaml:1: T: there is no component Shap, or several have this name"},
        {"Step: {Price: 5}", "T.yaml:1: T: there is no component Step, or several have this name"},
        {"childs: []", "T.yaml:1: T: 'childs' isn't a setting of a node, or its value is invalid"},
        {"size: 5", "T.yaml:1: T: 'size' isn't a setting of a node, or its value is invalid"},
        {"children:\n  - name: A\n    children:\n      - active: maybe",
         "T.yaml:4: T/A/Node: 'active' isn't a setting of a node, or its value is invalid"},
    };
    for (const auto& [text, expected] : cases) {
        errors.clear();
        // Setting the folder again makes T be read anew. Otherwise the template of the previous
        // case could be returned.
        BuiltIn::SetFolder(folder);
        // A mistake costs only the setting it is in. The rest of the template is still made.
        EXPECT_TRUE(Load("T", text));
        ASSERT_EQ(errors.size(), 1u) << text;
        EXPECT_NE(errors[0].find(expected), std::string::npos) << errors[0];
    }
    errors.clear();
    EXPECT_FALSE(Load("Broken", "a: b\n c: [}"));
    EXPECT_FALSE(BuiltIn::Load<SceneNode>("../Shop"));
    EXPECT_FALSE(BuiltIn::Load<SceneNode>("/etc/passwd"));
    // Broken YAML and the two paths that lead out of the folder give one error each. A template
    // that simply doesn't exist, as below, adds none.
    EXPECT_EQ(errors.size(), 3u);
    EXPECT_FALSE(BuiltIn::Load<SceneNode>("Missing"));
    EXPECT_EQ(errors.size(), 3u);
}

}
}
