/*
 * Runs the registered concrete component types in a small scene and expects that nothing throws.
 * For one type and one path, `Live` builds a page with a data context, lets `SetUp` fill the
 * component's fields by type information, and then alternates between switching the node and
 * changing the context. The context is shared by the runs of the test, so `Live` empties the rows
 * at the end, while the other values carry over.
 */
#include "base/Number.h"
#include "base/Registry.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class AnyContext : public Context {
    VANTREL_OBJECT(AnyContext)
    BoolProperty IsOn;
    IntProperty Count;
    DoubleProperty Part;
    StringProperty Title;
    TriggerProperty Done;
    Child<ContextList<AnyContext>> Rows;
    void Set(int32_t count) { Count.Set(count); }
    void Act() {}
};
VANTREL_TYPE(AnyContext, Context,
    FIELD(IsOn), FIELD(Count), FIELD(Part), FIELD(Title), FIELD(Done), FIELD(Rows), METHOD(Act))

/// Tests all registered components, including those that no template uses.
struct ComponentsTest : WidgetsFixture<AnyContext> {
    static Link<SceneNode> AddFurnished(const char* name, const Link<SceneNode>& parent) {
        const auto node = SceneNode::Create(name, parent);
        // Each name must be registered, because the result of `Find` is dereferenced at once.
        for (const char* type :
             {"RectTransform", "UUIImage", "Animator", "AudioSource", "Button", "Camera", "CanvasGroup",
              "LayoutElement", "MeshFilter", "ScrollView", "Slider", "SpriteRenderer"})
            node->Add(*Types::Find(type));
        return node;
    }

    /// Sets all paths of the component to `path`. Sets each link to a component on or below the target, if one fits.
    static void SetUp(Component& component, const char* path, const SceneNode& target) {
        // Goes up the chain of base types too, so inherited paths and links are filled as well.
        for (const auto* type = &component.GetType(); type; type = type->base)
            for (const auto& member : type->members) {
                if (!member.IsStored()) continue;
                auto* at = reinterpret_cast<char*>(&component) + member.offset;
                if (member.type == TypeOf<BindingPath>) *reinterpret_cast<BindingPath*>(at) = path;
                // Skips members that aren't links, and links that already lead somewhere.
                if (!member.type->refer || member.type->access(at)) continue;
                for (const auto& each : target.GetAllBelow<Component>())
                    if (member.type->refer(at, each.Get())) break;
            }
    }

    void Change() {
        context->IsOn.Set(!context->IsOn);
        context->Count.Set(context->Count + 1);
        context->Part.Set(context->Part + 0.25);
        // Reads the count after its increase: if it was 4, the title becomes "5" and the new row
        // is made from 5.
        context->Title.Set(ToString(int32_t{context->Count}));
        context->Done.Set();
        context->Rows->Add(List<int32_t>{context->Count});
        Frame();
    }

    void Live(const TypeInfo& type, const char* path, bool isFurnished) {
        const auto page = SceneNode::Create("Page", canvas->Node());
        page->Add<VariableDataContext>()->SetContext(context);
        const auto target = AddFurnished("Target", page);
        const auto node = isFurnished ? AddFurnished("Node", page) : SceneNode::Create("Node", page);
        // The node is off before the component is added, so the component first becomes active
        // with its fields already set.
        node->SetActive(false);
        SetUp(*node->Add(type), path, *target);
        for (const bool isActive : {true, false, true}) {
            if (node) node->SetActive(isActive);  // Some components destroy their node.
            Frame();
            Change();
        }
        page->Destroy();
        Frame();
        // The three passes add a row each, so the rows would pile up from run to run without this.
        context->Rows->Set(List<int32_t>());
    }
};

TEST_F(ComponentsTest, EachLivesWhateverItsTemplateLeavesOut) {
    for (const auto* type : Registered<TypeInfo>()) {
        if (type->isAbstract || !type->Is(Component::ThisType)) continue;
        for (const char* path : {"", "IsOn", "Count", "Part", "Title", "Done", "Rows", "Act"})
            for (const bool isFurnished : {false, true})
                EXPECT_NO_THROW(Live(*type, path, isFurnished)) << type->name << " of " << path;
    }
}

}
}
