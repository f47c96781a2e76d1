/*
 * Tests the authoring tools on scene nodes and on real files: walks through trees of `IUri`,
 * pipeline steps that copy, move and remove, and the renewal of a template's copy. The file tests
 * work below the fixture's own folder. In the last test, the differences of a copy are recorded as
 * overrides, then the source changes, and a `Replicator` builds a new copy that has both.
 */
#include <filesystem>

#include "engine/ScreenFixture.h"
#include "engine/TextFolder.h"
#include "engine/layout/LayoutElement.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/Text.h"
#include "extras/authoring/Pipeline.h"
#include "extras/authoring/Replicator.h"
#include "extras/authoring/Uri.h"
#include "support/TestFolder.h"
#include "system/FileAccess.h"
#include "view/binding/TextBindings.h"
#include "view/fx/Tweens.h"

namespace vantrel {
namespace {

// Adds a space after every name, including the last, so the expected texts end with a space. The
// order of the list is kept, which lets the tests check the order of a walk.
std::string NamesOf(const List<Ref<IUri>>& uris) {
    std::string names;
    for (const auto& uri : uris) names += std::string(uri->Name().View()) + " ";
    return names;
}

struct AuthoringTest : ScreenFixture {
    // The folder of `BuiltIn` is not part of the fixture and would outlive the test that sets it,
    // so it is reset here.
    ~AuthoringTest() override { BuiltIn::SetFolder(nullptr); }

    void Write(const char* path) const { WriteFile(At(path), path, Keeping::Replace); }
    String At(const char* path) const { return files.Path() + "/" + path; }
    bool Has(const char* path) const { return std::filesystem::exists(std::string(At(path).View())); }

    const TestFolder files;
};

TEST_F(AuthoringTest, NodesAndFoldersAreWalkedAlike) {
    const auto top = SceneNode::Create("R");
    for (const char* name : {"A", "B"}) SceneNode::Create(name, top);
    for (const char* name : {"A1", "A2"}) SceneNode::Create(name, top->Child(0));
    const auto deepest = SceneNode::Create("B1", top->Child(1));
    // Deeper nodes come first: the children of A and B, then A and B. R itself is left out here,
    // but its Transform is among the six files below.
    EXPECT_EQ(NamesOf(Recursive(AsUri(top))->Directories()), "A1 A2 B1 A B ");
    EXPECT_EQ(NamesOf(Recursive(AsUri(top))->Files()), "Transform Transform Transform Transform Transform Transform ");
    EXPECT_EQ(NamesOf(Parents(AsUri(deepest))), "B R ");

    MakeFolder(At("art/icons"));
    for (const char* path : {"art/a.png", "art/b.PNG", "art/icons/c.png", "art/icons/d.txt"}) Write(path);
    // The extension is compared with its case, so `b.PNG` is left out like `d.txt`.
    EXPECT_EQ(NamesOf(WithExtension(Recursive(AsDirectory(At("art"))), {".png"})->Files()), "a.png c.png ");
    EXPECT_EQ(AsFile(At("art/a.png"))->Parent()->Name(), "art");
    EXPECT_THROW(AsDirectory(At("none"))->Files(), IOException);
}

TEST_F(AuthoringTest, StepsReplaceFoldersButLoseNothing) {
    MakeFolder(At("from/empty"));
    MakeFolder(At("to"));
    Write("from/a");
    Write("to/old");
    // The target becomes a copy of the source, not a mix of both: `old` goes, and even the empty
    // folder is copied.
    CopyDirectory(At("from"), At("to"))->Perform();
    EXPECT_TRUE(Has("to/a") && Has("to/empty") && Has("from/a"));
    EXPECT_FALSE(Has("to/old"));
    // A step that can't succeed must fail before it clears its target. Otherwise `to/a` would be
    // lost by a missing source, a move into the folder itself or a copy onto itself.
    EXPECT_THROW(CopyDirectory(At("missing"), At("to"))->Perform(), IOException);
    EXPECT_THROW(MoveDirectory(At("to"), At("to/empty/deeper"))->Perform(), ArgumentException);
    EXPECT_THROW(CopyDirectory(At("to"), At("to"))->Perform(), ArgumentException);
    EXPECT_TRUE(Has("to/a"));

    // The order matters, because `new/moved/a` exists only after the first step. Copying a missing
    // file and removing a missing folder must pass without an exception, and missing parents such
    // as `made` are created.
    PipelineStepSequence({MoveDirectory(At("from"), At("new/moved")), CopyFile(At("missing"), At("nowhere/x")),
                          MoveFiles({At("new/moved/a")}, {At("made/a")}), RemoveDirectory(At("missing"))})
        ->Perform();
    EXPECT_TRUE(Has("made/a") && Has("new/moved/empty"));
    EXPECT_FALSE(Has("from") || Has("new/moved/a"));
    // Moving a file never replaces an existing one, and the source stays where it is.
    EXPECT_THROW(MoveFile(At("to/a"), At("made/a"))->Perform(), IOException);
    EXPECT_TRUE(Has("to/a"));
}

TEST_F(AuthoringTest, ACopyIsBroughtUpToDateWithItsDifferences) {
    const auto folder = New<TextFolder>();
    BuiltIn::SetFolder(folder);
    folder->files["Row.yaml"] =
        "RectTransform: {}\nLayoutElement: {MinWidth: 5}\nchildren:\n"
        "- {name: Title, Text: {Text: Old, FontSize: 20}}\n- {name: Icon, Image: {}, UUITweenAlpha: {}}";
    folder->files["Screen.yaml"] = "RectTransform: {}\nSlider: {HandleRect: 'Row:RectTransform'}\nchildren:\n"
                                   "- {name: First, RectTransform: {}, UUITextMultiBinding: {Paths: [Name]}}\n"
                                   "- {name: Row, from: Row}\n"
                                   "- {name: Last, RectTransform: {}}";
    const auto view = BuiltIn::Load<SceneNode>("Screen")->Clone(canvas->Node());
    const auto row = view->Child(1);
    const auto source = BuiltIn::Load<SceneNode>("Row");
    EXPECT_EQ(FindOverrides(source, row).Count(), 0);
    EXPECT_EQ(SignatureOf(*source), SignatureOf(*row));
    row->FindChild("Title")->Get<Text>()->SetText("Mine");
    row->FindChild("Icon")->Get<Image>()->SetColor({1, 0, 0, 1});
    row->FindChild("Icon")->SetActive(false);
    row->FindChild("Icon")->Get<UUITweenAlpha>()->To = {1, 2.5f, 3};
    RectTransform::Of(row.Get())->SetSizeDelta({70, 30});

    const auto replication = New<Replication>();
    replication->Source = source;
    replication->Target = row;
    replication->Overrides = FindOverrides(source, row);
    ASSERT_EQ(replication->Overrides.Count(), 4);
    // The source changes only after the overrides were taken. Otherwise the row's old size 20
    // would differ from 33, count as an override and win over the new size.
    source->FindChild("Title")->Get<Text>()->SetFontSize(33);
    const auto replicator = view->Add<Replicator>();
    replicator->Replications = {replication};
    Frame();
    // One frame is enough: the replicator has removed itself, the old row is gone and the new one
    // has its index 1.
    EXPECT_FALSE(replicator);
    EXPECT_FALSE(row);
    const auto copy = view->Child(1);
    EXPECT_EQ(copy->FindChild("Title")->Get<Text>()->GetText(), "Mine");
    EXPECT_EQ(copy->FindChild("Title")->Get<Text>()->FontSize(), 33);
    EXPECT_EQ(copy->FindChild("Icon")->Get<Image>()->Color(), Color(1, 0, 0, 1));
    EXPECT_FALSE(copy->FindChild("Icon")->IsActive());
    EXPECT_EQ(copy->FindChild("Icon")->Get<UUITweenAlpha>()->To, Vector3(1, 2.5f, 3));
    EXPECT_EQ(RectTransform::Of(copy.Get())->SizeDelta(), Vector2(70, 30));
    // The slider is outside the row, so its link must be moved from the old row to the new copy.
    EXPECT_EQ(view->Get<Slider>()->HandleRect, RectTransform::Of(copy.Get()));
    view->Child(0)->Get<UUITextMultiBinding>()->UpdateContext();  // It still knows its paths.
    EXPECT_TRUE(errors.empty()) << errors[0];

    // If one change can't be applied, none is.
    replication->Target = copy;
    replication->Overrides[0]->Component = "Slider";
    EXPECT_THROW(replication->Apply(), InvalidOperationException);
    replication->Overrides[0]->Component = "";
    replication->Overrides[0]->Values = {{"Active", "maybe"}};
    EXPECT_THROW(replication->Apply(), InvalidOperationException);
    // Neither failure may leave a trace: no unfinished copy is added as a fourth child, and the
    // target isn't removed.
    EXPECT_EQ(view->ChildCount(), 3);
    EXPECT_TRUE(copy);
}

}
}
