#include "base/Register.h"
#include "engine/Layers.h"
#include "engine/cameras/Camera.h"
#include "engine/drawing/Png.h"
#include "engine/scenes/Scenes.h"
#include "engine/widgets/Image.h"
#include "view/binding/common/DataContext.h"
#include "view/resources/BundlesFixture.h"
#include "view/resources/GentlyDisabler.h"
#include "view/resources/ModuleLoader.h"
#include "view/resources/NodeInstantiateExtension.h"
#include "view/resources/SceneLoader.h"

namespace vantrel {
namespace {

class FaceContext : public Context {
    VANTREL_OBJECT(FaceContext)
    StringProperty Face{"Ann"};
};
VANTREL_TYPE(FaceContext, Context, nullptr, FIELD(Face))

struct LoadersTest : BundlesFixture {
    LoadersTest() {
        folder->files["Cave.yaml"] = "children: [{name: Dragon}]";
        folder->files["Scenes/Main.yaml"] = "[{name: Ground}]";
        folder->files["Scenes/Island.yaml"] = "[{name: Palm}, {name: Beach}]";
        Scenes::Load("Main");
        AddBundle("Caves", {{"DragonCave.yaml", "name: DragonCave"}, {"Lair.yaml", "name: Lair"}});
        AddBundle("Isles", {{"Scenes/Atoll.yaml", "[{name: Lagoon}]"}});
        for (const char* face : {"Ann", "Bob"})
            AddBundle(face, {{Format("{0}.yaml", face).CStr(), "Sprite: {Rect: [0, 0, 8, 8]}"}})->Assets[0]->Type =
                Asset::Types::Sprite;
        for (const char* pet : {"Cat", "Dog", "Fox"}) {
            const auto asset =
                AddBundle(pet, {{Format("Pets/{0}.yaml", pet).CStr(), "Sprite: {Rect: [0, 0, 8, 8]}"}})->Assets[0];
            asset->Name = Format("Pets/{0}", pet);
            asset->Type = Asset::Types::Sprite;
        }
        Initialize();
    }

    /// Creates a view with the loader that this text describes, and a placeholder.
    Link<SceneNode> Make(const std::string& loader) {
        const String path = Format("View{0}", ++views);
        folder->files[path + ".yaml"] = loader + "\nchildren: [{name: Stub}]";
        return BuiltIn::Load<SceneNode>(path)->Clone();
    }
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
    local->Get<ModuleLoader>()->Load();
    EXPECT_EQ(local->ChildCount(), 1);

    const auto remote = Make("ModuleLoader: {LoadSource: RemoteBundle, BundleObjectName: DragonCave, Stub: Stub, "
                             "DisableStubAfterLoad: true, UnloadType: DisableOnly}");
    const auto loader = remote->Get<ModuleLoader>();
    EXPECT_EQ(Shown(remote), "Stub ");
    // A disabled loader ignores the answer. It asks again when it is enabled.
    loader->SetEnabled(false);
    Frames();
    EXPECT_EQ(Shown(remote), "Stub ");
    loader->SetEnabled(true);
    Frames();
    EXPECT_EQ(Shown(remote), "DragonCave ");
    loader->SetEnabled(false);
    EXPECT_EQ(Shown(remote), "");
    loader->SetEnabled(true);
    loader->Load("Lair");
    Frame();
    loader->Load();  // It is already loaded.
    EXPECT_EQ(Shown(remote), "Lair ");
    EXPECT_EQ(remote->ChildCount(), 2);
    EXPECT_TRUE(errors.empty());

    loader->Load("Nowhere");
    EXPECT_EQ(Shown(remote), "Stub ");
    EXPECT_EQ(errors.size(), 1u);
}

TEST_F(LoadersTest, NobodyHasTheFaceOfSomebodyElseMeanwhile) {
    const auto context = New<FaceContext>();
    folder->files["Face.yaml"] = "Image: \nSpriteLoaderBinding: {Path: Face}";
    const auto view = BuiltIn::Load<SceneNode>("Face")->CloneStarted(nullptr, [&](const Link<SceneNode>& node) {
        node->Add<VariableDataContext>()->SetContext(context);
    });
    const auto shown = [image = view->Get<Image>()] {
        return image->IsEnabled() ? image->Sprite()->Name() : String("none");
    };
    for (const char* face : {"Ann", "Bob"}) {
        context->Face.Set(face);
        EXPECT_EQ(shown(), "none");
        Frames();
        EXPECT_EQ(shown(), face);
    }
    context->Face.Set("Ann");
    EXPECT_EQ(shown(), "Ann");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LoadersTest, AnIconThatNobodyNeedsAnyMoreStaysHidden) {
    folder->files["Config/ContentProvider.yaml"] = "ContentProvider: {Sprites: {Troops: [Pets/Cat]}}";
    folder->files["Icon.yaml"] = "Image: \nUUIContentIconBinding: {Path: Face}";
    const auto context = New<FaceContext>();
    context->Face.Set("Cat");
    const auto view = BuiltIn::Load<SceneNode>("Icon")->CloneStarted(nullptr, [&](const Link<SceneNode>& node) {
        node->Add<VariableDataContext>()->SetContext(context);
    });
    context->Face.Set("");
    Frames();
    EXPECT_FALSE(view->Get<Image>()->IsEnabled());
    context->Face.Set("Cat");
    Frames();
    EXPECT_TRUE(view->Get<Image>()->IsEnabled());
}

TEST_F(LoadersTest, WhatABundleFailsToBringMayComeWithTheProgram) {
    const char* const sprite = "Sprite: {Rect: [0, 0, 8, 8]}";
    for (const char* name : {"Pets/Dog.yaml", "Nobody.yaml"}) folder->files[name] = sprite;
    for (const char* lost : {"Dog", "Fox"}) server->files.erase(Format("http://content/1/{0}.linux.zip", lost));
    const auto context = New<FaceContext>();
    folder->files["Pet.yaml"] =
        "Image: \nSpriteLoaderBinding: {Path: Face, Format: 'Pets/{0}', DefaultSpriteName: Nobody}";
    const auto view = BuiltIn::Load<SceneNode>("Pet")->CloneStarted(nullptr, [&](const Link<SceneNode>& node) {
        node->Add<VariableDataContext>()->SetContext(context);
    });
    const std::pair<const char*, const char*> cases[] = {
        {"Cat", "Cat"}, {"Dog", "Dog"}, {"Fox", "Nobody"}, {"Dog", "Dog"}};
    for (const auto& [wanted, shown] : cases) {
        context->Face.Set(wanted);
        Frames(100, 1000);
        ASSERT_TRUE(view->Get<Image>()->IsEnabled()) << wanted;
        EXPECT_EQ(view->Get<Image>()->Sprite()->Name(), shown);
    }
}

TEST_F(LoadersTest, AFaceWithAnInvalidNameIsReplacedWithoutAnError) {
    folder->files["Nobody.yaml"] = "Sprite: {Rect: [0, 0, 8, 8]}";
    folder->files["Face.yaml"] = "Image: \nSpriteLoaderBinding: {Path: Face, DefaultSpriteName: Nobody}";
    const auto context = New<FaceContext>();
    context->Face.Set("..");
    const auto view = BuiltIn::Load<SceneNode>("Face")->CloneStarted(nullptr, [&](const Link<SceneNode>& node) {
        node->Add<VariableDataContext>()->SetContext(context);
    });
    EXPECT_EQ(view->Get<Image>()->Sprite()->Name(), "Nobody");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LoadersTest, PicturesOfTheWebComeInTheirOwnColours) {
    const auto context = New<FaceContext>();
    folder->files["News.yaml"] = "Image: {Color: '#202020'}\nImageLoader: {Path: Face}";
    server->files["http://content/Cat.png"] = Png::Write(*New<Texture>(30, 20));
    context->Face.Set("http://content/Cat.png");
    const auto view = BuiltIn::Load<SceneNode>("News")->CloneStarted(nullptr, [&](const Link<SceneNode>& node) {
        node->Add<VariableDataContext>()->SetContext(context);
    });
    const auto image = view->Get<Image>();
    EXPECT_FALSE(image->Sprite());
    Frames();
    ASSERT_TRUE(image->Sprite());
    EXPECT_EQ(image->Color(), Color::White());
    context->Face.Set("http://content/Missing.png");
    Frames();
    EXPECT_FALSE(image->Sprite()) << "The previous picture must disappear";
    EXPECT_NE(image->Color(), Color::White());
}

TEST_F(LoadersTest, ModulesLoadWhenTheyAreTold) {
    const auto delayed = Make("ModuleLoader: {ModuleTemplate: !template Cave, LoadType: Delayed, DelaySeconds: 1}");
    const auto onDemand = Make("ModuleLoader: {LoadSource: LocalResource, BundleObjectName: Cave, LoadType: OnDemand, "
                               "UnloadType: DestroyOnDisable}");
    const auto picture = Make("Image: \nSpriteLoader: {SpriteName: Ann, LoadOn: 4}");
    Frames(10, 90);
    EXPECT_TRUE(picture->Get<Image>()->Sprite());
    EXPECT_EQ(Shown(delayed) + Shown(onDemand), "Stub Stub ");
    Frames(3, 90);
    EXPECT_EQ(Shown(delayed), "Stub Cave ");
    const auto loader = onDemand->Get<ModuleLoader>();
    loader->LoadOnDemand(true);
    EXPECT_EQ(Shown(onDemand), "Stub Cave ");
    onDemand->SetActive(false);
    onDemand->SetActive(true);
    EXPECT_EQ(Shown(onDemand), "Stub ");
}

TEST_F(LoadersTest, AScenesNodesAreShownWhileOneOfItsLoadersIs) {
    const std::string text =
        "SceneLoader: {LoadSource: LocalResource, BundleObjectName: Island, UnloadType: DestroyOnDestroy, EnableFog: true}";
    const auto a = Make(text), b = Make(text);
    Frames(3);
    EXPECT_EQ(Scenes::Open().Count(), 2);
    const auto palm = a->Get<SceneLoader>()->Instance;
    ASSERT_EQ(palm, b->Get<SceneLoader>()->Instance);
    EXPECT_TRUE(palm->IsActive());
    EXPECT_TRUE(Scenes::HasFog);
    a->SetActive(false);
    EXPECT_TRUE(palm->IsActive());
    b->SetActive(false);
    EXPECT_FALSE(palm->IsActive());
    a->SetActive(true);
    EXPECT_TRUE(palm->IsActive());
    b->DestroyNow();
    Frame();
    EXPECT_TRUE(palm);
    a->DestroyNow();
    Frame();
    EXPECT_FALSE(palm);
    EXPECT_FALSE(Scenes::HasFog);

    // The views are destroyed or hidden before the scene is loaded.
    const auto leaving = Make(text);
    leaving->DestroyNow();
    Frames(3);
    EXPECT_EQ(Scenes::Open().Count(), 1);
    const auto hidden = Make(text);
    hidden->SetActive(false);
    Frames(3);
    ASSERT_EQ(Scenes::Open().Count(), 2);
    EXPECT_FALSE(hidden->Get<SceneLoader>()->Instance->IsActive());
}

TEST_F(LoadersTest, ALoaderIgnoresASceneThatItNoLongerWants) {
    folder->files["Scenes/Hills.yaml"] = "[{name: Cliff}]";
    const std::string text =
        "SceneLoader: {LoadSource: LocalResource, BundleObjectName: Island, UnloadType: DestroyOnDestroy}";
    const auto moving = Make(text), staying = Make(text);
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
    EXPECT_EQ(Scenes::Open().Count(), 1);
}

TEST_F(LoadersTest, ScenesComeOutOfBundles) {
    const auto view =
        Make("SceneLoader: {LoadSource: RemoteBundle, BundleObjectName: Atoll, DestroyAfterLoadLvl: true}");
    Frames(20);
    const auto lagoon = SceneNode::Find("Lagoon");
    EXPECT_TRUE(lagoon);
    EXPECT_FALSE(view);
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
    const auto disabler = layer->Add<LayerGentlyDisabler>();
    for (const bool state : {false, true}) {
        disabler->ApplyLayerState(state);
        EXPECT_EQ(eye->Get<Camera>()->IsEnabled(), state);
        EXPECT_EQ(map->IsActive(), state);
        EXPECT_TRUE(eye->IsActive());
    }
}

TEST_F(LoadersTest, CopiesTakeTheLayerOfTheirParentWhereTheyMay) {
    folder->files["Row.yaml"] = "children: [{name: Own, SetLayerIgnoreModifier: {Recursively: false}, "
                                "children: [{name: Below}]}, {name: All, SetLayerIgnoreModifier: {}, "
                                "children: [{name: Below}]}]";
    const auto parent = SceneNode::Create("Parent");
    parent->SetLayer(5);
    parent->Transform()->SetLocalScale({2, 2, 2});
    const auto row = NodeInstantiateExtension::AddChildWithInit(parent, *BuiltIn::Load<SceneNode>("Row"));
    EXPECT_EQ(row->Layer(), 5);
    EXPECT_EQ(row->FindChild("Own")->Layer(), 0);
    EXPECT_EQ(row->FindChild("Own/Below")->Layer(), 5);
    EXPECT_EQ(row->FindChild("All/Below")->Layer(), 0);
    EXPECT_EQ(row->Transform()->LocalScale(), Vector3(1, 1, 1));
}

}
}
