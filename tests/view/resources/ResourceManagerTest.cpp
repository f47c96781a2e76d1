/*
 * Checks the cache of resources, the single copy that is kept ready for a resource, and
 * preloading. The events write "+" and the path when loading starts and "-" when it ends, so the
 * text shows what was loaded, how often and in what order.
 */
#include "view/resources/ResourceManager.h"

#include "core/routines/RoutineLauncher.h"
#include "engine/resources/TextAsset.h"
#include "view/resources/BundlesFixture.h"

namespace vantrel {
namespace {

struct ResourceManagerTest : BundlesFixture {
    ResourceManagerTest() {
        folder->files = {{"Row.yaml", "children: [{name: Label}]"}, {"Note.txt", "text"}};
        resources->LoadingStarted.Subscribe([this](const String& path) { heard += "+" + std::string(path.View()); });
        resources->LoadingFinished.Subscribe([this](const String& path) { heard += "-" + std::string(path.View()); });
    }

    const Ref<ResourceManager> resources = New<ResourceManager>();
    std::string heard;
};

TEST_F(ResourceManagerTest, LoadsOnceAndTellsOfWhatIsMissing) {
    const auto row = resources->GetResource<SceneNode>("Row", true);
    // The second request returns the same object and raises no events, so "+Row-Row" is heard
    // once.
    EXPECT_EQ(resources->GetResource<SceneNode>("Row", true), row);
    EXPECT_EQ(heard, "+Row-Row");
    EXPECT_THROW(resources->GetResource<SceneNode>("Missing", true), InvalidOperationException);
    EXPECT_FALSE(resources->IsCached("Missing"));
    // With false as the last argument the resource is loaded but not kept.
    resources->GetResource<TextAsset>("Note", false);
    EXPECT_FALSE(resources->IsCached("Note"));
    resources->ReleaseResource(row);
    EXPECT_FALSE(resources->IsCached("Row"));
}

TEST_F(ResourceManagerTest, AHiddenCopyIsHandedOutAndTakenBack) {
    // The third argument makes the manager prepare a hidden copy along with the resource.
    const auto row = resources->GetResource<SceneNode>("Row", true, true);
    const auto shown = resources->Instantiate(row);
    ASSERT_TRUE(shown);
    // There is one copy, and it is in use. Destroy doesn't delete it but hides it, and the next
    // Instantiate returns it again.
    EXPECT_FALSE(resources->Instantiate(row));
    shown->SetParent(nullptr);
    shown->SetActive(true);
    EXPECT_TRUE(resources->Destroy(shown));
    EXPECT_FALSE(shown->IsActive());
    EXPECT_EQ(resources->Instantiate(row), shown);

    // The resource itself is no copy, so Destroy refuses it. A foreign node is accepted and gone
    // after the frame.
    EXPECT_FALSE(resources->Destroy(row));
    const auto other = SceneNode::Create("Other");
    EXPECT_TRUE(resources->Destroy(other));
    resources->ReleaseAllResources();
    Frame();
    EXPECT_FALSE(shown);
    EXPECT_FALSE(other);
    EXPECT_TRUE(row);
}

TEST_F(ResourceManagerTest, PreloadsOneAfterTheOther) {
    folder->files["Second.yaml"] = "{}";
    auto settings = List<Ref<ResourceSettings>>::New();
    for (const char* path : {"Row", "Missing", "Second", "Never"}) {
        settings.Add(New<ResourceSettings>());
        settings.Last()->Path = path;
        // The fourth entry isn't to be cached, so preloading skips it and "+Never" isn't heard.
        settings.Last()->IsToCache = settings.Count() != 4;
    }
    RoutineLauncher::Start(PreloadResources(resources, settings));
    EXPECT_EQ(heard, "+Row");
    Frames();
    // Each path ends before the next begins, and the missing one doesn't stop the rest.
    EXPECT_EQ(heard, "+Row-Row+Missing-Missing+Second-Second");
    EXPECT_TRUE(resources->IsCached("Second"));
    EXPECT_EQ(errors.size(), 2u);
}

}
}
