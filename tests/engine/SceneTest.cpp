/*
 * Checks how scenes, downloaded bundles and built-in resources are loaded, shared and closed. The
 * fixture serves small YAML scenes from memory, and the Guest components in them write their
 * creation and destruction into one shared log. The tests compare this log with the expected order
 * and empty it between steps. Where loading is asynchronous, a test first lets the held threads
 * work and then plays a frame, because results appear only in a frame. The bundle test instead
 * uses a real archive and a local web server, and plays frames until the download is done.
 */
#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/nodes/SceneNode.h"
#include "engine/resources/BundleCache.h"
#include "engine/resources/TextAsset.h"
#include "engine/scenes/Scenes.h"
#include "support/Await.h"
#include "support/HeldThreads.h"
#include "support/TestFolder.h"
#include "support/WebServer.h"
#include "system/FileAccess.h"

namespace vantrel {
namespace {

// Global, because guests are made from templates and get no reference to the test.
std::string heard;

class Guest : public Component {
    VANTREL_OBJECT(Guest)
    String Label;
    Link<Guest> Friend;

private:
    // The label is already set when this runs, so a guest labelled M adds "M+ " here and "M- " at
    // its end.
    void WhenCreated() override { heard += std::string(Label.View()) + "+ "; }
    void WhenDestroyed() override { heard += std::string(Label.View()) + "- "; }
};
VANTREL_TYPE(Guest, Component, FIELD(Label), FIELD(Friend))

class SceneTest : public EngineFixture {
protected:
    // The log outlives a single test, so what earlier guests wrote must be cleared first.
    SceneTest() {
        heard.clear();
        // Order.txt gives scenes their index by line: Loading is 0 and Main is 1. Part isn't
        // listed and is loaded by name.
        folder->files = {
            {"Scenes/Order.txt", "Loading\nMain\n"},
            {"Scenes/Loading.yaml", "- name: Logo\n  Guest: {Label: L}"},
            {"Scenes/Main.yaml", "- name: Map\n  Guest: {Label: M}\n- name: Interface\n  Guest: {Label: I}"},
            {"Scenes/Part.yaml", "- name: Part\n  Guest: {Label: P}"},
        };
        BuiltIn::SetFolder(folder);
    }
    // Returns the log and empties it, so each check sees only what happened since the last one.
    static std::string Heard() { return std::exchange(heard, {}); }

    const Ref<TextFolder> folder = New<TextFolder>();
    const Ref<HeldThreads> threads = New<HeldThreads>();
};

TEST_F(SceneTest, ASingleSceneReplacesAllButWhatIsKept) {
    const auto loading = Scenes::Load(0);
    EXPECT_EQ(loading->Name(), "Loading");
    // The kept node starts below a root of the scene that is about to close, so it must survive
    // the end of its parent too.
    const auto kept = SceneNode::Create("Application", loading->Roots()[0]);
    kept->KeepAcrossScenes();
    Heard();

    std::string notices;
    // Held in a variable because the same action must be given to Unsubscribe.
    const Action<const Link<LoadedScene>&, SceneMode> note = [&](const Link<LoadedScene>& scene, SceneMode) {
        notices += scene->Name().View();
    };
    Scenes::Loaded().Subscribe(note);
    const auto main = Scenes::Load("Main");
    Scenes::Loaded().Unsubscribe(note);
    // The old scene is destroyed before the objects of the new one are created.
    EXPECT_EQ(Heard(), "L- M+ I+ ");
    EXPECT_EQ(notices, "Main");
    EXPECT_EQ(main->Index(), 1);
    EXPECT_EQ(main->Roots().Count(), 2);
    EXPECT_FALSE(loading);
    EXPECT_TRUE(kept->IsActive());
    EXPECT_EQ(SceneNode::Find("Application"), kept);
    EXPECT_EQ(SceneNode::Create("New")->Scene(), main);
    // An unknown name and an index past the end (2, with two listed scenes) give an empty result
    // and leave the open scene alone.
    EXPECT_FALSE(Scenes::Load("Missing"));
    EXPECT_FALSE(Scenes::Load(2));
    EXPECT_FALSE(Scenes::LoadAsync("Missing"));
}

TEST_F(SceneTest, AnAdditiveOneJoinsInALaterFrameAndCanBeClosed) {
    const Using<HeldThreads> usingThreads(threads);
    Scenes::Load("Main");
    Heard();
    const auto load = Scenes::LoadAsync("Part", SceneMode::Additive);
    // The threads finish their part here, yet the scene may join only in the next frame. Otherwise
    // nodes could appear in the middle of one.
    threads->RunAll();
    EXPECT_FALSE(load->IsDone());
    Frame();
    ASSERT_TRUE(load->IsDone());
    EXPECT_EQ(Heard(), "P+ ");
    EXPECT_EQ(Scenes::Open().Count(), 2);
    EXPECT_EQ(Scenes::Active()->Name(), "Main");

    const auto closing = Scenes::UnloadAsync("Part");
    // Closing also waits for the next frame. Afterwards the link held by the finished load is
    // empty, and a second request finds nothing to close.
    EXPECT_FALSE(closing->IsDone());
    Frame();
    EXPECT_TRUE(closing->IsDone());
    EXPECT_EQ(Heard(), "P- ");
    EXPECT_FALSE(load->Scene());
    EXPECT_FALSE(Scenes::UnloadAsync("Part"));
}

TEST_F(SceneTest, LoadingEndsEvenIfTheSceneCantBeMade) {
    const Using<HeldThreads> usingThreads(threads);
    std::string deep = "{}";  // A template can have at most 200 levels.
    // The innermost node and 200 wrappers make 201 levels, one more than allowed.
    for (int level = 0; level < 200; ++level) deep = "{children: [" + deep + "]}";
    folder->files["Scenes/Deep.yaml"] = "[" + deep + "]";
    const auto load = Scenes::LoadAsync("Deep");
    threads->RunAll();
    Frame();
    // A failed load must still count as done, or code that waits for it would wait forever. The
    // failure shows in the empty scene and the reported error.
    EXPECT_TRUE(load->IsDone());
    EXPECT_FALSE(load->Scene());
    EXPECT_FALSE(errors.empty());
}

/// A zip archive with Scenes/Island.yaml, Offer.yaml ("Guest: {Label: O}") and Notes/Help.txt.
std::string MakeBundle(const String& folder) {
    const std::string at(folder.View());
    // The archive is made from within the folder b, so its entries are named "Scenes/Island.yaml"
    // and not after the temporary folder. This needs a shell and python3.
    const auto command =
        "mkdir -p " + at + "/b/Scenes " + at + "/b/Notes && cd " + at +
        "/b && printf -- '- name: Island' > Scenes/Island.yaml && printf 'Guest: {Label: O}' > Offer.yaml"
        " && printf help > Notes/Help.txt && python3 -m zipfile -c ../b.zip Scenes Offer.yaml Notes";
    EXPECT_EQ(std::system(command.c_str()), 0);
    return ReadFile(folder + "/b.zip");
}

TEST_F(SceneTest, ABundleIsDownloadedOnceAndGivesScenesAndObjects) {
    const TestFolder files;
    const auto archive = MakeBundle(files.Path());
    auto damaged = archive;
    // The name has 14 characters, so an offset of 16 lies just behind it, in the contents of the
    // entry. One flipped bit leaves the length and the directory of the archive intact, so only a
    // check of the contents can notice it.
    damaged[damaged.find("Notes/Help.txt") + 16] ^= 0x10;
    std::atomic<int> requests = 0;
    const WebServer server([&](const WebServer::Request& request, const WebServer::Connection& connection) {
        ++requests;
        // Three of the faulty answers arrive with a successful status: a page that is no archive,
        // an archive without its second half, where the directory of a zip file lies, and the one
        // with the flipped bit.
        return connection.Send(request.Path == "/good" ? WebServer::Answer(archive)
                               : request.Path == "/bad" ? WebServer::Answer("<html>")
                               : request.Path == "/cut" ? WebServer::Answer(archive.substr(0, archive.size() / 2))
                               : request.Path == "/damaged" ? WebServer::Answer(damaged)
                                                        : WebServer::Answer("", "404 Not Found"));
    });
    const auto load = [&](const char* path, int32_t version = 1) {
        const auto download = BundleCache::Load({server.Url(path), version});
        // Frames must go on while the test waits, as they would in a running program.
        vantrel::Await([&] { return download->IsDone(); }, [&] { Frame(); });
        return download;
    };
    for (const auto* path : {"/bad", "/cut", "/damaged", "/missing"}) {
        const auto failed = load(path);
        EXPECT_FALSE(failed->Bundle());
        EXPECT_FALSE(String::IsNullOrEmpty(failed->Error()));
        // A failed download mustn't stay in the cache, or later attempts would get the same broken
        // data.
        EXPECT_FALSE(BundleCache::IsCached({server.Url(path), 1}));
    }
    requests = 0;
    // The bundle is closed before it is loaded again, so the second load has to be served by the
    // cache and not by a bundle that is still open.
    load("/good")->Bundle()->Unload(true);
    EXPECT_TRUE(BundleCache::IsCached({server.Url("/good"), 1}));
    // The version belongs to the key of the cache: the same address with version 2 counts as not
    // yet downloaded.
    EXPECT_FALSE(BundleCache::IsCached({server.Url("/good"), 2}));
    const auto bundle = load("/good")->Bundle();
    EXPECT_EQ(requests, 1);

    EXPECT_TRUE(bundle->HasScenes());
    EXPECT_TRUE(Scenes::Load("Island", SceneMode::Additive));
    const auto objects = bundle->LoadAll();
    vantrel::Await([&] { return objects->IsDone(); }, [&] { Frame(); });
    // The scene isn't among the objects. Help comes before Offer, although Offer.yaml was packed
    // first.
    ASSERT_EQ(objects->Objects().Count(), 2);
    const auto help = objects->Objects()[0].Object.As<TextAsset>();
    const auto offer = objects->Objects()[1].Object.As<SceneNode>();
    EXPECT_EQ(help->Name(), "Help");
    EXPECT_EQ(offer->Name(), "Offer");
    EXPECT_EQ(offer->Get<Guest>()->Label, "O");
    // With true, the objects made from the bundle are destroyed as well, so links to them become
    // empty, and its scene can no longer be loaded.
    bundle->Unload(true);
    EXPECT_FALSE(help);
    EXPECT_FALSE(offer);
    EXPECT_FALSE(Scenes::Load("Island"));
    EXPECT_TRUE(errors.empty());
}

TEST_F(SceneTest, ResourcesLoadAsideAndAreSharedUntilNobodyUsesThem) {
    const Using<HeldThreads> usingThreads(threads);
    folder->files["Notes/A.txt"] = "a";
    folder->files["Notes/B.json"] = "b";
    folder->files["Row.yaml"] = "Guest: {Label: R}";
    const auto load = BuiltIn::LoadAsync<TextAsset>("Notes/A");
    // A name without a resource doesn't keep the preloading from finishing.
    const auto preloading = BuiltIn::Preload({"Row", "Missing"});
    EXPECT_FALSE(load->IsDone());
    for (int i = 0; i < 2; ++i) {
        threads->RunAll();
        Frame();
    }
    EXPECT_TRUE(preloading->IsDone());
    EXPECT_TRUE(BuiltIn::Store()->Find("Row", SceneNode::ThisType));
    auto text = load->Result().As<TextAsset>();
    EXPECT_EQ(text, BuiltIn::Load<TextAsset>("Notes/A"));
    // Loads B too. Both files count as texts, whatever their extension.
    EXPECT_EQ(BuiltIn::LoadAll<TextAsset>("Notes").Count(), 2);

    // A stays because the test still has a link to it. B was only in the list above, which is
    // gone, so it is released.
    BuiltIn::ReleaseUnused();
    EXPECT_TRUE(BuiltIn::Store()->Find("Notes/A", TextAsset::ThisType));
    EXPECT_FALSE(BuiltIn::Store()->Find("Notes/B", TextAsset::ThisType));
    // Destroying ends a resource even while it is in use, and the link becomes empty.
    text->Destroy();
    EXPECT_FALSE(text);
}

}
}
