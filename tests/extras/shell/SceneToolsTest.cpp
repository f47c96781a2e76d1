/*
 * Checks that a chooser with one component per platform keeps only the one for the current
 * platform. The tests run as the editor, so that component survives.
 */
#include "engine/EngineFixture.h"
#include "engine/nodes/SceneNode.h"
#include "extras/shell/SceneTools.h"

namespace vantrel {
namespace {

using SceneToolsTest = EngineFixture;

TEST_F(SceneToolsTest, AFieldKeepsTheComponentOfItsDevice) {
    const auto node = SceneNode::Create("Field");
    const auto chooser = node->Add<PlatformComponentChooser>();
    chooser->IosComponent = node->Add<Component>();
    chooser->AndroidComponent = node->Add<Component>();
    chooser->EditorComponent = node->Add<Component>();
    // The choice takes effect within a frame, after which the references to the other two are
    // empty.
    Frame();
    EXPECT_FALSE(chooser->IosComponent);
    EXPECT_FALSE(chooser->AndroidComponent);
    EXPECT_TRUE(chooser->EditorComponent);
}

}
}
