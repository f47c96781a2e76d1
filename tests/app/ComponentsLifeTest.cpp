#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "base/Registry.h"
#include "engine/Engine.h"
#include "engine/layout/RectTransform.h"
#include "screens/controls/ResourcesContext.h"
#include "view/binding/BaseBinding.h"
#include "view/shell/BaseView.h"

namespace vantrel {
namespace {

/// Templates can add any component to any node. A component that lacks something it needs may log an error, but must
/// not stop the game.
TEST(ComponentsLifeTest, TheGameBearsEachOfThemOnANodeOfItsOwn) {
    ScreenPlayer player;
    player.Enter();
    const auto parent = SceneNode::Find("Navigation/Resources");
    const auto context = parent->Get<BaseView>()->Context().Cast<HeaderResourcesContext>();
    for (const auto* property : {"ScrewsCount", "IsExtended", "UraniumProduction"}) {
        auto nodes = List<Link<SceneNode>>::New();
        const auto frames = [&](bool isActive) {
            for (const auto& node : nodes)
                if (node) node->SetActive(isActive);
            Engine::Frame();
            context->OnExtend();
            context->ScrewsCount.Set(context->ScrewsCount + 1);
            context->UraniumProduction.SetFormat("{0}", context->ScrewsCount);
            Engine::Frame();
        };
        for (const auto* type : Registered<TypeInfo>()) {
            if (type->isAbstract || !type->create || !type->Is(Component::ThisType) || type->Is(Transform::ThisType))
                continue;
            const auto node = SceneNode::Create(type->name, parent);
            nodes.Add(node);
            node->SetActive(false);
            node->Add<RectTransform>();
            try {
                const auto component = node->Add(*type);
                if (const auto binding = component.As<Binding>()) binding->Path = property;
            } catch (const Exception&) {
                // The component needs something that this node doesn't have.
            }
        }
        for (const bool isActive : {true, false, true}) frames(isActive);
        for (const auto& node : nodes)
            if (node) node->Destroy();
        Engine::Frame();
    }
    if (context->IsExtended) context->OnExtend();  // the open panel covers the buttons
    player.Tap("Buttons/Mail");
    player.Await("MailForm");
    player.TakeErrors();  // Each component logs what it lacks.
}

}
}
