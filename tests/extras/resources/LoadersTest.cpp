/*
 * Checks the components that load modules, sprites and scenes into a view, and those that switch
 * views off. Modules are children of the view and take the place of a placeholder, while a loaded
 * scene is shared by its loaders and stays until the last of them lets go. Content comes from a
 * local folder or from bundles, which need some frames to arrive, so the tests often compare the
 * state before and after `Frames`.
 */
#include "engine/cameras/Camera.h"
#include "engine/scenes/Scenes.h"
#include "engine/widgets/Image.h"
#include "extras/resources/GentlyDisabler.h"
#include "extras/resources/ModuleLoader.h"
#include "extras/resources/SceneLoader.h"
#include "view/resources/BundlesFixture.h"
#include "view/resources/GentlyDisabler.h"

namespace vantrel {
namespace {

struct LoadersTest : BundlesFixture {
    LoadersTest() {
        folder->files["Cave.yaml"] = "children: [{name: Dragon}]";
        folder->files["Scenes/Main.yaml"] = "[{name: Ground}]";
        folder->files["Scenes/Island.yaml"] = "[{name: Palm}, {name: Beach}]";
        // The "Main" scene stays open throughout, so the scene counts below are one higher than
        // the number of loaded scenes.
        Scenes::Load("Main");
        AddBundle("Caves", {{"DragonCave.yaml", "name: DragonCave"}, {"Lair.yaml", "name: Lair"}});
        AddBundle("Isles", {{"Scenes/Atoll.yaml", "[{name: Lagoon}]"}});
        AddBundle("Ann", {{"Ann.yaml", "Sprite: {Rect: [0, 0, 8, 8]}"}})->Assets[0]->Type = Asset::Types::Sprite;
        // Comes after the `AddBundle` calls, so that the bundles are known when the system starts.
        Initialize();
    }

    /// Creates a view with the loader that this text describes, and a placeholder with the name "Stub". If the text
    /// doesn't mention the placeholder, the loader doesn't hide it.
    Link<SceneNode> Make(const std::string& loader) {
        // Each view gets its own path, so that a second one doesn't replace the text of the first.
        const String path = Format("View{0}", ++views);
        folder->files[path + ".yaml"] = loader + "\nchildren: [{name: Stub}]";
        return BuiltIn::Load<SceneNode>(path)->Clone();
    }
    /// Returns the names of the visible nodes in the view.
    static std::string Shown(const Link<SceneNode>& view) {
        std::string shown;
        for (const auto& child : view->Children())
            if (child->IsActive()) shown += std::string(child->Name().View()) + " ";
        return shown;
    }

    int32_t views = 0;
};

TEST_F(LoadersTest, AModuleTakesThePlaceOfItsStub) {
    const auto local = Make("ModuleLoader: {ModuleTemplate: !template Cave, Stub: Stub, DestroyStubAfterLoad: true}");
    Frame();
    EXPECT_EQ(Shown(local), "Cave ");
    // Loading again must not add a second cave. The only child also shows that the stub was
    // destroyed and not just hidden.
    local->Get<ModuleLoader>()->Load();
    EXPECT_EQ(local->ChildCount(), 1);

    const auto remote = Make("ModuleLoader: {LoadSource: RemoteBundle, BundleObjectName: DragonCave, Stub: Stub, "
                             "DisableStubAfterLoad: true, UnloadType: DisableOnly}");
    const auto loader = remote->Get<ModuleLoader>();
    EXPECT_EQ(Shown(remote), "Stub ");
    // The loader has requested its bundle. While it is disabled, it ignores the bundle. When it is enabled, it requests
    // the bundle again.
    loader->SetEnabled(false);
    Frames();
    EXPECT_EQ(Shown(remote), "Stub ");
    loader->SetEnabled(true);
    Frames();
    EXPECT_EQ(Shown(remote), "DragonCave ");
    // With `DisableOnly` the module is hidden, and the stub doesn't come back.
    loader->SetEnabled(false);
    EXPECT_EQ(Shown(remote), "");
    loader->SetEnabled(true);
    loader->Load("Lair");
    Frame();
    loader->Load();  // It is already loaded.
    EXPECT_EQ(Shown(remote), "Lair ");
    // The children are the stub and "Lair", so "DragonCave" was removed and not only hidden.
    EXPECT_EQ(remote->ChildCount(), 2);
    EXPECT_TRUE(errors.empty());

    // A failed load leaves no old module behind: the stub is shown again, and one error is
    // reported.
    loader->Load("Nowhere");
    EXPECT_EQ(Shown(remote), "Stub ");
    EXPECT_EQ(errors.size(), 1u);
}

TEST_F(LoadersTest, ModulesLoadWhenTheyAreTold) {
    const auto delayed = Make("ModuleLoader: {ModuleTemplate: !template Cave, LoadType: Delayed, DelaySeconds: 1}");
    const auto onDemand = Make("ModuleLoader: {LoadSource: LocalResource, BundleObjectName: Cave, LoadType: OnDemand, "
                               "UnloadType: DestroyOnDisable}");
    const auto picture = Make("Image: \nSpriteLoader: {SpriteName: Ann, LoadOn: AlsoOnStart}");
    Frames(10, 90);  // 0.9 seconds
    EXPECT_TRUE(picture->Get<Image>()->Sprite());
    // Neither module is there yet. The stubs stay visible later too, because these loaders don't
    // mention them.
    EXPECT_EQ(Shown(delayed) + Shown(onDemand), "Stub Stub ");
    // 13 frames of 90 ms make 1.17 seconds.
    Frames(3, 90);  // now the delay of one second is over
    EXPECT_EQ(Shown(delayed), "Stub Cave ");
    const auto loader = onDemand->Get<ModuleLoader>();
    loader->LoadOnDemand(true);
    EXPECT_EQ(Shown(onDemand), "Stub Cave ");
    // `DestroyOnDisable` removes the cave. It comes back only after another call of `LoadOnDemand`.
    onDemand->SetActive(false);
    onDemand->SetActive(true);
    EXPECT_EQ(Shown(onDemand), "Stub ");
}

TEST_F(LoadersTest, AScenesNodesAreShownWhileOneOfItsLoadersIs) {
    const std::string text =
        "SceneLoader: {LoadSource: LocalResource, BundleObjectName: Island, UnloadType: DestroyOnDestroy, EnableFog: true}";
    const auto a = Make(text), b = Make(text);
    Frames(3);
    // "Main" and one "Island": the two loaders share a single copy of the scene.
    EXPECT_EQ(Scenes::Open().Count(), 2);
    // The instance is the first node of the scene, "Palm".
    const auto palm = a->Get<SceneLoader>()->Instance;
    ASSERT_EQ(palm, b->Get<SceneLoader>()->Instance);
    EXPECT_TRUE(palm->IsActive());
    EXPECT_TRUE(Scenes::HasFog);
    // The scene is hidden only when both views are, and one returning view is enough to show it
    // again.
    a->SetActive(false);
    EXPECT_TRUE(palm->IsActive());
    b->SetActive(false);
    EXPECT_FALSE(palm->IsActive());
    a->SetActive(true);
    EXPECT_TRUE(palm->IsActive());
    // The scene outlives `b` because `a` still uses it. When `a` goes too, the scene is unloaded
    // and its fog is switched off.
    b->DestroyNow();
    Frame();
    EXPECT_TRUE(palm);
    a->DestroyNow();
    Frame();
    EXPECT_FALSE(palm);
    EXPECT_FALSE(Scenes::HasFog);

    // The views are destroyed or hidden before the scene is loaded.
    const auto leaving = Make(text);
    // Loading has been requested but isn't complete. With no loader left, the scene must not stay
    // open.
    leaving->DestroyNow();
    Frames(3);
    EXPECT_EQ(Scenes::Open().Count(), 1);
    const auto hidden = Make(text);
    hidden->SetActive(false);
    Frames(3);
    ASSERT_EQ(Scenes::Open().Count(), 2);
    // A hidden view still gets its scene, but the scene starts hidden as well.
    EXPECT_FALSE(hidden->Get<SceneLoader>()->Instance->IsActive());
}

TEST_F(LoadersTest, ALoaderIgnoresASceneThatItNoLongerWants) {
    folder->files["Scenes/Hills.yaml"] = "[{name: Cliff}]";
    const std::string text =
        "SceneLoader: {LoadSource: LocalResource, BundleObjectName: Island, UnloadType: DestroyOnDestroy}";
    const auto moving = Make(text), staying = Make(text);
    // The request for "Island" is still pending here. When that scene arrives, it must not replace
    // "Hills" in `moving`.
    moving->Get<SceneLoader>()->Load("Hills");
    Frames(3);
    EXPECT_EQ(moving->Get<SceneLoader>()->Instance->Name(), "Cliff");
    const auto palm = staying->Get<SceneLoader>()->Instance;
    EXPECT_EQ(palm->Name(), "Palm");

    // `moving` uses the scene of `staying` for a while. After that, only `staying` decides whether the scene is
    // visible.
    moving->Get<SceneLoader>()->Load("Island");
    EXPECT_EQ(moving->Get<SceneLoader>()->Instance, palm);
    moving->Get<SceneLoader>()->Load("Hills");
    EXPECT_TRUE(palm->IsActive());
    staying->SetActive(false);
    EXPECT_FALSE(palm->IsActive());
    moving->DestroyNow();
    staying->DestroyNow();
    Frames(3);
    // Both scenes are gone, so `moving` left no claim on "Island" after its short visit.
    EXPECT_EQ(Scenes::Open().Count(), 1);
}

TEST_F(LoadersTest, ScenesComeOutOfBundles) {
    const auto view =
        Make("SceneLoader: {LoadSource: RemoteBundle, BundleObjectName: Atoll, DestroyAfterLoadLvl: true}");
    Frames(20);
    const auto lagoon = SceneNode::Find("Lagoon");
    EXPECT_TRUE(lagoon);
    // `DestroyAfterLoadLvl` removes the view with its loader, yet the scene that it loaded
    // remains.
    EXPECT_FALSE(view);
    // A path that leads out of the folder is reported as an error.
    Make("SceneLoader: {LoadSource: LocalResource, BundleObjectName: ../../Secret}");
    EXPECT_FALSE(errors.empty());
}

TEST_F(LoadersTest, ViewsAreSwitchedOffGently) {
    const auto layer = SceneNode::Create("Layer");
    const auto eye = SceneNode::Create("Eye", layer);
    eye->Add<Camera>();
    eye->Add<CameraGentlyDisabler>();
    const auto map = SceneNode::Create("Map", layer);
    map->Add<NodeGentlyDisabler>();
    // Applies its state to the disablers of its child nodes, each of which decides what to switch
    // off.
    const auto disabler = layer->Add<LayerGentlyDisabler>();
    for (const bool state : {false, true}) {
        disabler->ApplyLayerState(state);
        EXPECT_EQ(eye->Get<Camera>()->IsEnabled(), state);
        EXPECT_EQ(map->IsActive(), state);
        // Only the camera component is switched, so its node stays active, whereas the map's whole
        // node is turned off.
        EXPECT_TRUE(eye->IsActive());
    }
}

}
}
