/*
 * Checks the life of scene nodes: when links go dead, which hooks run on activation, copying and
 * destruction, and how transforms and searches follow the tree. Witness components write a label
 * and the hook's name to a shared string, and can run an action inside a hook to disturb the tree
 * at that moment. Heard returns the string and empties it, so each expectation covers the calls
 * since the last one. Errors that the engine logs are read from the fixture.
 */
#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {
namespace {

std::string heard;  // the names of all calls, in their order

/// Records the calls of its hooks. The test can define an action for one of them.
class Witness : public Component {
    VANTREL_OBJECT(Witness)
    String Label = "w";
    int32_t Order = 0;
    Link<SceneNode> Other;
    List<Link<Witness>> Friends;
    // Registered as hidden, unlike the other listed fields, so a copy starts with 0 instead of the
    // original's value.
    int32_t Runtime = 0;
    Action<const std::string&> Act;

    int32_t HookOrder() const noexcept override { return Order; }

private:
    // Writes the call down before it runs the action, so a hook is recorded even if its action
    // throws.
    void Hear(const char* hook) {
        heard += Label.View();
        heard += hook;
        heard += ' ';
        // The action may destroy this component. Calling it through a local copy keeps it
        // independent of the field while it runs.
        if (const auto act = Act) act(hook);
    }
    void WhenCreated() override { Hear("+created"); }
    void WhenEnabled() override { Hear("+on"); }
    void WhenStarted() override { Hear("+started"); }
    void EachFrame() override { Hear("+frame"); }
    void WhenDisabled() override { Hear("-off"); }
    void WhenDestroyed() override { Hear("-destroyed"); }
};
VANTREL_TYPE(Witness, Component,
    FIELD(Label),
    FIELD(Other),
    FIELD(Friends),
    HIDDEN(Runtime))

class Quiet : public Component {
    VANTREL_OBJECT(Quiet)
};
VANTREL_TYPE(Quiet, Component)

class NodeTest : public EngineFixture {
protected:
    NodeTest() { heard.clear(); }

    static std::string Heard() { return std::exchange(heard, {}); }
    // The first hooks run inside the call that adds the component, before the label is set. On an
    // active node they are therefore heard with the default label, as "w+created w+on".
    static Link<Witness> Add(const Link<SceneNode>& node, const char* label) {
        const auto witness = node->Add<Witness>();
        witness->Label = label;
        return witness;
    }
};

TEST_F(NodeTest, LinksReadAsAbsentOnceTheirTargetIsDestroyed) {
    const auto node = SceneNode::Create("Screen");
    const auto child = SceneNode::Create("Title", node);
    const auto quiet = child->Add<Quiet>();
    EXPECT_EQ(child->Path(), "Screen/Title");
    node->Destroy();
    // Destroy only marks the node. Its parts stay reachable until the frame has been played.
    EXPECT_TRUE(quiet);
    Frame();
    EXPECT_FALSE(node);
    EXPECT_FALSE(child);
    EXPECT_FALSE(quiet);
    EXPECT_THROW(child->Path(), NullReferenceException);
    // A link to something destroyed equals an empty one, so code can compare it with null.
    EXPECT_EQ(quiet, Link<Quiet>());
}

TEST_F(NodeTest, HooksFollowActivityInsideTheCall) {
    const auto node = SceneNode::Create("a");
    const auto child = SceneNode::Create("b", node);
    Add(node, "A");
    Add(child, "B");
    EXPECT_EQ(Heard(), "w+created w+on w+created w+on ");
    Frame();
    // All components are started before the first of them gets its frame.
    EXPECT_EQ(Heard(), "A+started B+started A+frame B+frame ");
    node->SetActive(false);
    EXPECT_EQ(Heard(), "A-off B-off ");
    // B is already off through its parent, so switching off its own node calls no hook. It does
    // keep B off when the parent comes back, which is why only A is heard.
    child->SetActive(false);
    node->SetActive(true);
    EXPECT_EQ(Heard(), "A+on ");
    Frame();
    EXPECT_EQ(Heard(), "A+frame ");
    child->SetActive(true);
    child->Get<Witness>()->SetEnabled(false);
    EXPECT_EQ(Heard(), "B+on B-off ");
    // B was disabled before, so it gets no second "-off", but it is still told of its destruction.
    node->DestroyNow();
    EXPECT_EQ(Heard(), "A-off A-destroyed B-destroyed ");
    Frame();
    EXPECT_EQ(Heard(), "");
}

TEST_F(NodeTest, AHookMaySwitchOffOrDestroyItsOwnNode) {
    for (const bool destroys : {false, true}) {
        const auto node = SceneNode::Create("a");
        // While the node is inactive, adding the components doesn't enable them, so the action can
        // be set before the first "+on".
        node->SetActive(false);
        const auto first = Add(node, "A");
        Add(node, "B");
        Heard();
        first->Act = [&, destroys](const std::string& hook) {
            if (hook != "+on") return;
            if (destroys)
                node->DestroyNow();
            else
                node->SetActive(false);
            first->Label = "after";  // The component still exists.
        };
        // This action replaces the one above when the node is destroyed. After DestroyNow the link
        // reads as absent and couldn't be written through, so the action holds what Get returns.
        if (destroys) first->Act = [held = first.Get(), node](const std::string& hook) {
            if (hook != "+on") return;
            node->DestroyNow();
            held->Label = "after";
        };
        node->SetActive(true);
        // A's hook ends the activity before B's turn, so B is neither enabled nor disabled. When
        // the node is destroyed, B still hears "-destroyed".
        EXPECT_EQ(Heard(), destroys ? "A+on A-off A-destroyed B-destroyed " : "A+on A-off ");
        Frame();
        EXPECT_EQ(Heard(), "");
    }
    EXPECT_TRUE(errors.empty());
}

TEST_F(NodeTest, WhatAHookThrowsIsLoggedAndTheOthersGoOn) {
    const auto node = SceneNode::Create("a");
    Add(node, "A")->Act = [](const std::string& hook) {
        if (hook == "+frame") throw Exception("no luck");
    };
    Add(node, "B");
    Frame();
    Heard();
    Frame();
    EXPECT_EQ(Heard(), "A+frame B+frame ");
    // One error for each of the two frames: the first frame's calls were thrown away by Heard, its
    // error wasn't.
    ASSERT_EQ(errors.size(), 2u);
    EXPECT_NE(errors[0].find("EachFrame of Witness of a"), std::string::npos) << errors[0];
}

TEST_F(NodeTest, ACopysReferencesLeadToItsOwnParts) {
    const auto outside = SceneNode::Create("outside");
    const auto original = SceneNode::Create("original");
    const auto child = SceneNode::Create("child", original);
    // The inactive child shows that a copy keeps this state: its component is created but not
    // enabled.
    child->SetActive(false);
    const auto parentWitness = Add(original, "P");
    const auto childWitness = Add(child, "C");
    parentWitness->Other = child;
    // The list holds a link to a child, one to the component itself and an empty one, so that each
    // kind passes through the copy.
    parentWitness->Friends = {childWitness, parentWitness, nullptr};
    parentWitness->Runtime = 5;
    childWitness->Other = outside;
    original->Transform()->SetLocalPosition({1, 2, 3});
    Heard();

    const auto copy = original->Clone(outside);
    // The labels are already those of the original, so fields are filled before the first hook
    // runs. All parts are created before one is enabled.
    EXPECT_EQ(Heard(), "P+created C+created P+on ");
    const auto witness = copy->Get<Witness>();
    EXPECT_EQ(copy->Parent(), outside);
    EXPECT_EQ(witness->Other, copy->Child(0));
    EXPECT_EQ(witness->Friends[0], copy->Child(0)->Get<Witness>());
    EXPECT_EQ(witness->Friends[1], witness);
    EXPECT_EQ(witness->Runtime, 0);
    // The target isn't part of what was copied, so the link still leads to the same node, even
    // though that node is now the copy's parent.
    EXPECT_EQ(copy->Child(0)->Get<Witness>()->Other, outside);
    EXPECT_EQ(copy->Transform()->LocalPosition(), (Vector3{1, 2, 3}));
    EXPECT_EQ(parentWitness->Friends[0], childWitness);

    const auto started = original->CloneStarted(nullptr, [](const Link<SceneNode>& node) {
        node->Get<Witness>()->Label = "S";
    });
    // No frame is played here: the copy is started inside the call. The action runs after "+on"
    // and before "+started", so only the last hook has the new label.
    EXPECT_EQ(Heard(), "P+created C+created P+on S+started ");
}

TEST_F(NodeTest, APlacementFollowsItsParents) {
    const auto parent = SceneNode::Create("parent");
    const auto child = SceneNode::Create("child", parent);
    parent->Transform()->SetLocalPosition({10, 0, 0});
    parent->Transform()->SetLocalAngles({0, 90, 0});
    parent->Transform()->SetLocalScale({2, 2, 2});
    // The parent doubles this 1 to 2, its yaw turns it from +z to +x, and its position adds 10, so
    // the child stands at x = 12.
    child->Transform()->SetLocalPosition({0, 0, 1});
    const auto isNear = [](Vector3 a, Vector3 b) { return (a - b).Length() < 1e-4f; };
    // Positive yaw turns +z towards +x.
    EXPECT_TRUE(isNear(child->Transform()->Position(), {12, 0, 0}));
    EXPECT_TRUE(isNear(child->Transform()->Forward(), {1, 0, 0}));

    EXPECT_TRUE(child->Transform()->HasChanged());
    child->Transform()->ClearChanged();
    EXPECT_FALSE(child->Transform()->HasChanged());
    parent->Transform()->SetLocalPosition({0, 5, 0});
    // A move of the parent counts as a change of the child, whose own local values stayed the
    // same.
    EXPECT_TRUE(child->Transform()->HasChanged());

    // Leaving a parent keeps the place in the world. The parent is now at y = 5, so the child's
    // offset of 2 in x gives {2, 5, 0}, and the parent's turn and scale pass into its local
    // values.
    child->SetParent(nullptr);
    EXPECT_TRUE(isNear(child->Transform()->LocalPosition(), {2, 5, 0}));
    EXPECT_TRUE(isNear(child->Transform()->LocalAngles(), {0, 90, 0}));
    EXPECT_TRUE(isNear(child->Transform()->LocalScale(), {2, 2, 2}));
    // With false the local values stay instead, so the scale counts twice in the world: 2 * 2 = 4.
    child->SetParent(parent, false);
    EXPECT_TRUE(isNear(child->Transform()->LocalScale(), {2, 2, 2}));
    EXPECT_TRUE(isNear(child->Transform()->Scale(), {4, 4, 4}));
    // A node can't go below its own child, as the tree would then have a circle.
    EXPECT_THROW(parent->SetParent(child), InvalidOperationException);

    // The angles must come back between 0 and 360, so 350 may not turn into -10.
    for (const auto angles : {Vector3{30, 200, 350}, Vector3{300, 10, 90}, Vector3{90, 40, 0}, Vector3{0, 0, 180}})
        EXPECT_TRUE(isNear(Quaternion::Euler(angles).EulerAngles(), angles))
            << Quaternion::Euler(angles).EulerAngles().x << ' ' << Quaternion::Euler(angles).EulerAngles().y << ' '
            << Quaternion::Euler(angles).EulerAngles().z;
}

TEST_F(NodeTest, NodesAndComponentsAreFoundFromWhereOneStands) {
    const auto screen = SceneNode::Create("Screen");
    const auto header = SceneNode::Create("Header", screen);
    const auto title = SceneNode::Create("Title", header);
    const auto footer = SceneNode::Create("Footer", screen);
    const auto quiet = title->Add<Quiet>();
    EXPECT_EQ(SceneNode::Find("Header/Title"), title);
    EXPECT_EQ(screen->FindChild("Header/Title"), title);
    EXPECT_EQ(screen->GetBelow<Quiet>(), quiet);
    // Each of the four nodes has its transform, and the title has Quiet as well, which makes 5.
    EXPECT_EQ(screen->GetAllBelow<Component>().Count(), 5);
    header->SetActive(false);
    EXPECT_FALSE(SceneNode::Find("Title"));
    EXPECT_FALSE(screen->GetBelow<Quiet>());
    EXPECT_EQ(screen->GetBelow<Quiet>(true), quiet);
    // The search upwards begins at the node itself, but the title is inactive through its header
    // and so its Quiet isn't found.
    EXPECT_FALSE(title->GetInParents<Quiet>());

    footer->SetFirstSibling();
    // The footer moved to the front and pushed the header from 0 to 1.
    EXPECT_EQ(header->SiblingIndex(), 1);
    EXPECT_EQ(screen->Child(0), footer);
}

}
}
