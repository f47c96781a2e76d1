/*
 * Checks the components that fetch a picture for a node from a bundle, from the program's own
 * folder or from the web, and what the image shows meanwhile. The constructor offers five bundles
 * with one sprite each. A test describes a node as text, clones it with a FaceContext, and changes
 * Face to make the component ask for another picture. Frames then lets the answer arrive.
 */
#include "base/Register.h"
#include "engine/drawing/Png.h"
#include "engine/widgets/Image.h"
#include "view/binding/DataContext.h"
#include "view/resources/BundlesFixture.h"
#include "view/resources/NodeInstantiateExtension.h"

namespace vantrel {
namespace {

// Holds the value that the nodes read through the path Face. It starts with "Ann", so a test that
// wants something else at first must set it before cloning.
class FaceContext : public Context {
    VANTREL_OBJECT(FaceContext)
    StringProperty Face{"Ann"};
};
VANTREL_TYPE(FaceContext, Context, FIELD(Face))

struct LoadersTest : BundlesFixture {
    LoadersTest() {
        // AddBundle recognises scenes alone, so the sprite type is set afterwards.
        for (const char* face : {"Ann", "Bob"})
            AddBundle(face, {{Format("{0}.yaml", face).CStr(), "Sprite: {Rect: [0, 0, 8, 8]}"}})->Assets[0]->Type =
                Asset::Types::Sprite;
        for (const char* pet : {"Cat", "Dog", "Fox"}) {
            const auto asset =
                AddBundle(pet, {{Format("Pets/{0}.yaml", pet).CStr(), "Sprite: {Rect: [0, 0, 8, 8]}"}})->Assets[0];
            // AddBundle cuts the folder off and would leave "Cat". The tests ask for "Pets/Cat",
            // so the full path is put back.
            asset->Name = Format("Pets/{0}", pet);
            asset->Type = Asset::Types::Sprite;
        }
        Initialize();
    }
};

TEST_F(LoadersTest, NobodyHasTheFaceOfSomebodyElseMeanwhile) {
    const auto context = New<FaceContext>();
    folder->files["Face.yaml"] = "Image: \nSpriteLoaderBinding: {Path: Face}";
    // The callback attaches the context to the new node, so the view has it when CloneStarted
    // returns.
    const auto view = BuiltIn::Load<SceneNode>("Face")->CloneStarted(nullptr, [&](const Link<SceneNode>& node) {
        node->Add<VariableDataContext>()->SetContext(context);
    });
    const auto shown = [image = view->Get<Image>()] {
        // A disabled image counts as "none", whichever sprite it may still hold.
        return image->IsEnabled() ? image->Sprite()->Name() : String("none");
    };
    for (const char* face : {"Ann", "Bob"}) {
        context->Face.Set(face);
        // In the second turn Ann's picture is showing. It must vanish as soon as Face changes, not
        // when Bob's arrives.
        EXPECT_EQ(shown(), "none");
        Frames();
        EXPECT_EQ(shown(), face);
    }
    // Ann's bundle has been loaded before, so the picture is back without a frame.
    context->Face.Set("Ann");
    EXPECT_EQ(shown(), "Ann");
    // The message is evaluated just when the check fails, so errors[0] isn't read from an empty
    // list.
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LoadersTest, AnIconThatNobodyNeedsAnyMoreStaysHidden) {
    // The configuration leads from "Cat" to "Pets/Cat", which is also the name of the asset in its
    // bundle.
    folder->files["Config/ContentProvider.yaml"] = "ContentProvider: {Sprites: {Troops: [Pets/Cat]}}";
    folder->files["Icon.yaml"] = "Image: \nUUIContentIconBinding: {Path: Face}";
    const auto context = New<FaceContext>();
    context->Face.Set("Cat");
    const auto view = BuiltIn::Load<SceneNode>("Icon")->CloneStarted(nullptr, [&](const Link<SceneNode>& node) {
        node->Add<VariableDataContext>()->SetContext(context);
    });
    // Cat was wanted when the view was cloned, and no frame has run since. Whatever arrives later
    // must not bring the image back.
    context->Face.Set("");
    Frames();
    EXPECT_FALSE(view->Get<Image>()->IsEnabled());
    context->Face.Set("Cat");
    Frames();
    EXPECT_TRUE(view->Get<Image>()->IsEnabled());
}

TEST_F(LoadersTest, WhatABundleFailsToBringMayComeWithTheProgram) {
    const char* const sprite = "Sprite: {Rect: [0, 0, 8, 8]}";
    // The program has its own Dog and the default Nobody, but no Fox.
    for (const char* name : {"Pets/Dog.yaml", "Nobody.yaml"}) folder->files[name] = sprite;
    // The bundles stay in the manifest, so they are still asked for, but their downloads fail.
    for (const char* lost : {"Dog", "Fox"}) server->files.erase(Format("http://content/1/{0}.linux.zip", lost));
    const auto context = New<FaceContext>();
    folder->files["Pet.yaml"] =
        "Image: \nSpriteLoaderBinding: {Path: Face, Format: 'Pets/{0}', DefaultSpriteName: Nobody}";
    const auto view = BuiltIn::Load<SceneNode>("Pet")->CloneStarted(nullptr, [&](const Link<SceneNode>& node) {
        node->Add<VariableDataContext>()->SetContext(context);
    });
    // Cat comes from its bundle, Dog from the program after its bundle fails, and Fox from
    // neither, so the default appears. Dog is repeated to check the case where the failure is
    // already known.
    const std::pair<const char*, const char*> cases[] = {
        {"Cat", "Cat"}, {"Dog", "Dog"}, {"Fox", "Nobody"}, {"Dog", "Dog"}};
    for (const auto& [wanted, shown] : cases) {
        context->Face.Set(wanted);
        // A hundred frames of one second leave ample time for the downloads to fail.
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
    // No frame has run: for such a name the default is there right after cloning.
    EXPECT_EQ(view->Get<Image>()->Sprite()->Name(), "Nobody");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LoadersTest, PicturesOfTheWebComeInTheirOwnColours) {
    const auto context = New<FaceContext>();
    // The dark colour belongs to the empty image. It would tint a picture, so it must give way to
    // white while one is shown.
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
    // Without a picture the image must not stay white.
    EXPECT_NE(image->Color(), Color::White());
}

TEST_F(LoadersTest, CopiesTakeTheLayerOfTheirParentWhereTheyMay) {
    // Own keeps its layer just for itself, so its child Below still takes 5 from the parent. All
    // keeps the layer for everything under it, so its child stays at 0.
    folder->files["Row.yaml"] = "children: [{name: Own, SetLayerIgnoreModifier: {Recursively: false}, "
                                "children: [{name: Below}]}, {name: All, SetLayerIgnoreModifier: {}, "
                                "children: [{name: Below}]}]";
    const auto parent = SceneNode::Create("Parent");
    parent->SetLayer(5);
    // The row must keep its own local scale of 1 and not compensate for the scale of its parent.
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
