/*
 * Checks the bundle manager from the outside: which archives it requests and in what order, when
 * callbacks hear of an object, and what stays on the device after a restart. A test fills the
 * manifest and the server through the fixture, calls Initialize, asks for objects or calls Load,
 * and runs Frames so that held work can proceed. The outcome is compared as text: callbacks append
 * to one string and the server to another, so both content and order are tested.
 */
#include "base/text/Culture.h"
#include "engine/resources/BundleCache.h"
#include "engine/scenes/Scenes.h"
#include "view/resources/BundlesFixture.h"

namespace vantrel {
namespace {

struct BundleManagerTest : BundlesFixture {
    BundleManagerTest() {
        // These events and the object callbacks below share one string, so a comparison also shows
        // how they are ordered among each other.
        bundles->RequiredDownloadingStarted().Subscribe([this] { heard += "download "; });
        // A null exception means success and is written as "loaded "; otherwise the message takes
        // its place, as in "Cannot load required bundles ".
        bundles->RequiredLoaded().Subscribe(
            [this](const ExceptionRef& e) { heard += e ? std::string(e->Message().View()) + " " : "loaded "; });
    }

    void Load(bool loadExtraBundles = false) {
        bundles->Load(GlobalEventGameLoadingProgress::BundlesLoading, loadExtraBundles);
    }
    // Being a field, the same action can be passed to GetOrWait and later to UnsubscribeLoading.
    BundleManager::LoadedAction<SceneNode> note = [this](const Link<SceneNode>& node) {
        heard += std::string(node->Name().View()) + " ";
    };
    BundleManager::ErrorAction noteError = [this](const String& name) {
        heard += "no" + std::string(name.View()) + " ";
    };
    // Reading empties the string, so a check sees just what happened since the previous one. A
    // bare call drops what has gathered.
    std::string Heard() { return std::exchange(heard, {}); }
    std::string Asked() { return std::exchange(server->asked, {}); }

    std::string heard;
};

TEST_F(BundleManagerTest, RequiredBundlesComeInOrderAndThenTheOthers) {
    AddBundle("Extra", {});
    AddBundle("Urgent", {})->Priority = 1;
    AddBundle("C", {});
    AddBundle("B", {});
    AddBundle("A", {}, {"P", "Unknown"});
    AddBundle("P", {});
    // "Missing" is in no bundle of the manifest, and A names an unknown parent. Neither may hold
    // up the rest. A is also in both lists, but is requested once.
    manifest->RequiredBundles = {"A", "B", "Missing", "C"};
    manifest->OptionalBundles = {"Extra", "Urgent", "A"};
    Initialize();
    Load(true);
    EXPECT_EQ(Heard(), "download ");
    Frames(30);
    // P is in neither list and comes first as the parent of A. A, B and C follow the required
    // list, not the order in which they were added. Urgent overtakes Extra through its priority.
    EXPECT_EQ(Asked(), "P A B C Urgent Extra ");
    EXPECT_EQ(Heard(), "loaded ");
    EXPECT_EQ(bundles->Progress(), 1);
    EXPECT_EQ(errors.size(), 1u);  // One bundle is missing.

    // The next start finds the bundles on the device.
    bundles->Uninitialize();
    bundles->Initialize();
    Load();
    Frames(20);
    // Joining both strings shows in one comparison that nothing was requested and that no
    // "download " was announced.
    EXPECT_EQ(Asked() + Heard(), "loaded ");
    EXPECT_TRUE(BundleCache::IsCached({"http://content/1/Extra.linux.zip", 1}));
    // Loading again when everything is there still reports "loaded ", but in a later frame and not
    // within the call.
    Load();
    EXPECT_EQ(Heard(), "");
    Frames(2);
    EXPECT_EQ(Heard(), "loaded ");

    // Bundles that are missing in a new manifest are deleted.
    manifest->Bundles.RemoveAll([](const Ref<Bundle>& bundle) { return bundle->Name == "Extra"; });
    bundles->Uninitialize();
    bundles->Initialize();
    // No frame runs after the restart, so the deletion must be finished by the time Initialize
    // returns.
    EXPECT_FALSE(BundleCache::IsCached({"http://content/1/Extra.linux.zip", 1}));
    EXPECT_TRUE(BundleCache::IsCached({"http://content/1/A.linux.zip", 1}));
}

TEST_F(BundleManagerTest, ObjectsComeToWhoeverWaits) {
    AddBundle("Offers", {{"Offer.yaml", "name: Offer"}, {"Other.yaml", "{}"}, {"Scenes/Island.yaml", "- name: Palm"}});
    AddBundle("Later", {{"Late.yaml", "name: Late"}});
    AddBundle("Lacking", {{"Renamed.yaml", "name: Else"}});
    Initialize();
    // The case of a name doesn't matter, but the type does: Offer isn't listed as a scene, so no
    // bundle can give a LoadedScene of that name.
    EXPECT_TRUE(bundles->CanGetBundleFor<SceneNode>("offer"));
    EXPECT_FALSE(bundles->CanGetBundleFor<LoadedScene>("Offer"));

    bundles->GetOrWait<SceneNode>("OFFER", false, note);
    bundles->GetOrWait<SceneNode>("Other", false, note);
    // The bundle is still loaded for Offer, but "Other " must be absent from what is heard.
    bundles->UnsubscribeLoading<SceneNode>("Other", note);
    bundles->GetOrWait<SceneNode>("Late", false, note);
    // The manifest promises Renamed, but the node in that file is called Else, so the error action
    // is called.
    bundles->GetOrWait<SceneNode>("Renamed", false, note, noteError);
    bundles->GetOrWait<SceneNode>("Offer", true, nullptr);
    Frames(20);
    EXPECT_EQ(Asked(), "Offers Lacking Later ");
    EXPECT_EQ(Heard(), "Offer noRenamed Late ");

    // The bundle is open by now, so the action is called before GetOrWait returns, without a
    // frame.
    bundles->GetOrWait<SceneNode>("Other", false, note);
    EXPECT_EQ(Heard(), "Other ");
    Link<SceneNode> offer;
    bundles->GetOrWait<SceneNode>("Offer", false, [&](const Link<SceneNode>& node) { offer = node; });
    EXPECT_TRUE(offer->Clone());
    bundles->GetOrWait<LoadedScene>("Island", false, [&](const Link<LoadedScene>&) { heard = "scene"; });
    EXPECT_EQ(Heard(), "scene");
    EXPECT_TRUE(Scenes::Load("Island", SceneMode::Additive));

    // No bundle lists this name. Neither action has been called when GetOrWait returns.
    bundles->GetOrWait<SceneNode>("Nothing", false, note, noteError);
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(errors.size(), 1u);
    bundles->Uninitialize();
    // Uninitialize takes the objects of the bundles away: the link becomes empty, and the scene
    // that could be loaded before is unknown again.
    EXPECT_FALSE(offer);
    EXPECT_FALSE(Scenes::Load("Island"));
}

TEST_F(BundleManagerTest, WhatNobodyAsksForStaysClosedUntilSomebodyDoes) {
    AddBundle("Offers", {{"Offer.yaml", "name: Offer"}});
    manifest->RequiredBundles = {"Offers"};
    Initialize();
    Load();
    Frames();
    // Load brings the archive to the device and reports "loaded ", but doesn't load the objects in
    // it.
    EXPECT_FALSE(bundles->IsResourceLoaded<SceneNode>("Offer"));
    bundles->GetOrWait<SceneNode>("Offer", false, note);
    // The request for Offer isn't answered within the call, because its bundle must be opened
    // first. The answer comes during the next frames.
    EXPECT_EQ(Heard(), "download loaded ");
    Frames();
    EXPECT_EQ(Heard(), "Offer ");
    EXPECT_TRUE(bundles->IsResourceLoaded<SceneNode>("Offer"));
}

TEST_F(BundleManagerTest, ABundleUsesWhatItsParentHas) {
    AddBundle("Shared", {{"Shared/Button.yaml", "children: [{name: Label}]"}});
    AddBundle("Offers", {{"Offer.yaml", "children: [{name: Buy, from: Shared/Button}]"}}, {"Shared"});
    Initialize();
    // The dependent bundle is loaded first, because it is already on the device.
    const auto stored = BundleCache::Load({"http://content/1/Offers.linux.zip", 1});
    Frames(2);
    // Loading through the cache has stored the archive, but also opened it. It is closed here so
    // that the manager can open it itself, and the request is dropped from the record.
    stored->Bundle()->Unload(true);
    Asked();
    Link<SceneNode> offer;
    bundles->GetOrWait<SceneNode>("Offer", false, [&](const Link<SceneNode>& node) { offer = node; });
    // Three frames aren't enough: Offers is at hand, but must wait until Shared has been
    // downloaded.
    Frames(3);
    EXPECT_FALSE(offer);
    Frames();
    ASSERT_TRUE(offer);
    // Label exists just in Shared/Button, so finding it proves that the parent was open when Offer
    // was built.
    EXPECT_TRUE(offer->FindChild("Buy/Label"));
    EXPECT_EQ(Asked(), "Shared ");
}

TEST_F(BundleManagerTest, ABundleAlsoWaitsForWhatItsParentNeeds) {
    AddBundle("Offers", {{"Offer.yaml", "children: [{name: Buy, from: Shared/Button}]"}}, {"Shared"});
    AddBundle("Shared", {{"Shared/Button.yaml", "children: [{name: Frame, from: Basic/Frame}]"}}, {"Basic"});
    AddBundle("Basic", {{"Basic/Frame.yaml", "children: [{name: Line}]"}});
    Initialize();
    // The reference points into the server's map and stays valid, so assigning to it later repairs
    // the server.
    auto& file = server->files["http://content/1/Basic.linux.zip"];
    const auto whole = std::exchange(file, "");
    Link<SceneNode> offer;
    bundles->GetOrWait<SceneNode>("Offer", false, [&](const Link<SceneNode>& node) { offer = node; });
    Frames(10);
    // The request for Offers goes down to the deepest parent first: Offers needs Shared, and
    // Shared needs Basic.
    EXPECT_EQ(Asked(), "Basic Shared Offers ");
    EXPECT_FALSE(offer);
    file = whole;
    // Fifty frames of 100 ms make five seconds, which leaves time for another attempt to fetch
    // Basic.
    Frames(50, 100);
    ASSERT_TRUE(offer);
    EXPECT_TRUE(offer->FindChild("Buy/Frame/Line"));
}

TEST_F(BundleManagerTest, AFailedBundleIsTriedAgainMoreAndMoreRarely) {
    AddBundle("Good", {});
    AddBundle("Child", {{"Offer.yaml", "name: Offer"}}, {"Bad"});
    AddBundle("Bad", {});
    auto& file = server->files["http://content/1/Bad.linux.zip"];
    const auto whole = std::exchange(file, "<html>");
    manifest->RequiredBundles = {"Child", "Good"};
    Initialize();
    bundles->GetOrWait<SceneNode>("Offer", false, note, noteError);
    Load();
    Frames(10);
    // Good doesn't depend on Bad, so it is fetched in spite of the failure.
    EXPECT_EQ(Asked(), "Bad Child Good ");
    std::string seconds;
    for (int32_t second = 1; second <= 60; ++second) {
        // Ten frames of 100 ms make one second, so each turn of the loop notes whether a request
        // came in that second.
        Frames(10, 100);
        if (!Asked().empty()) seconds += std::to_string(second) + " ";
    }
    // The gaps between the attempts are 6, 9, 12 and 15 seconds, each 3 longer than the one
    // before. The next gap of 18 would end at 64, after the loop.
    EXPECT_EQ(seconds, "4 10 19 31 46 ");
    EXPECT_EQ(Heard(), "download noOffer Cannot load required bundles ");
    // The failure is known already, so the error action is called at once.
    bundles->GetOrWait<SceneNode>("Offer", false, nullptr, noteError);
    EXPECT_EQ(Heard(), "noOffer ");

    // The player tries again.
    file = whole;
    // Load doesn't wait for the next planned attempt: ten frames of 20 ms suffice. The action that
    // was told "noOffer " is still subscribed and now gets its object.
    Load();
    Frames();
    EXPECT_EQ(Heard(), "download loaded Offer ");
}

TEST_F(BundleManagerTest, LocalizedBundlesWaitForTheLanguage) {
    const auto bundle = AddBundle("News", {});
    const auto french = New<LocaleInfo>();
    french->Locale = "FR";
    french->Version = 7;
    bundle->Locales = {french};
    AddBundle("Dance", {{"Dancer.yaml", "{}"}})->Group = Bundle::Groups::Animation;
    manifest->RequiredBundles = {"News", "Dance"};
    // Dance belongs to the animation group. With animation switched off it isn't requested, even
    // though it is a required bundle.
    AppModel::Settings().SetAnimationEnabled(SettingState::Disabled);
    Initialize();
    Load();
    Frames();
    // News has a locale but no language is set yet, so there is nothing to download and loading
    // succeeds at once.
    EXPECT_EQ(Asked() + Heard(), "loaded ");
    bundles->SetLocale(Culture::Of("fr-CA"));
    // The address uses the version of the locale, 7, and not that of the bundle, 1. The culture
    // fr-CA leads to the locale FR, which is added to the name.
    server->files["http://content/7/News_FR.linux.zip"] = MakeArchive({{"Note.yaml", "{}"}});
    Load();
    Frames();
    EXPECT_EQ(Asked() + Heard(), "News_FR download loaded ");
}

TEST_F(BundleManagerTest, NoNameOfTheServerLeadsOutOfItsPlace) {
    // The name of this bundle and the file within the next one both contain steps to a parent
    // folder. The first must still work, the second must fail.
    AddBundle("../../../outside", {{"Good.yaml", "name: Good"}});
    AddBundle("Trap", {{"../../outside.yaml", "{}"}});
    Initialize();
    bundles->GetOrWait<SceneNode>("Good", false, note, noteError);
    bundles->GetOrWait<SceneNode>("outside", false, note, noteError);
    Frames(60, 1000);
    EXPECT_EQ(Heard(), "Good nooutside ");
    // One file in the bundles folder shows that the first archive was stored there in spite of its
    // name.
    EXPECT_EQ(System::Files().FilesIn(System::Files().CacheFolder() + "/bundles").Count(), 1);
}

}
}
