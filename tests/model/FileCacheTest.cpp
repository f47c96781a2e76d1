/*
 * Checks how StaticDataCache and ManifestCache keep downloaded data in a folder between runs. An
 * index file such as static.dat lists the stored files with their hashes and login servers, and
 * the data lies in files of its own. Most tests write with one cache object and then create
 * another, which knows just what is on the disk. A stepped clock decides which entry was used
 * last.
 */
#include "model/config/caches/FileCache.h"

#include "base/Exception.h"
#include "model/config/StaticData.h"
#include "model/config/caches/ManifestCache.h"
#include "model/config/caches/StaticDataCache.h"
#include "model/config/manifest/VersionedManifest.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class FileCacheTest : public testing::Test {
protected:
    List<String> Files() const { return folder.Files->FilesIn(folder.Files->DataFolder()); }
    String PathOf(const char* name) const { return JoinPath(folder.Files->DataFolder(), name); }

    const String server = "Production";
    const Ref<SteppedClock> clock = New<SteppedClock>();
    // Must be declared after the clock, because members are initialized in this order.
    const Using<IClock> usingClock{clock};
    TestFolder folder;
};

TEST_F(FileCacheTest, KeepsTheTenConfigurationsUsedLast) {
    const auto data = New<StaticData>();
    {
        // This cache is destroyed before the next one opens the same folder.
        StaticDataCache cache(server);
        for (const char* hash : {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j"}) {
            cache.Save(hash, data);
            // Without these steps all entries would have the same time of use, and the oldest
            // would be undefined.
            clock->AdvanceMilliseconds(1000);
        }
        // Loading counts as use. It makes "b" the oldest entry, so saving "k" as the eleventh
        // drops "b" and not "a".
        EXPECT_TRUE(cache.Load("a"));
        clock->AdvanceMilliseconds(1000);
        cache.Save("k", data);
    }
    StaticDataCache cache(server);
    // The order isn't simply newest first: "k" was saved last and yet stands at the end.
    EXPECT_EQ(String::Join("", cache.GetKnownHashes()), "ajihgfedck");
    // Ten configurations and the index.
    EXPECT_EQ(Files().Count(), 11);
    EXPECT_THROW(cache.Load("b"), KeyNotFoundException);
}

TEST_F(FileCacheTest, ForgetsWhatItCannotRead) {
    {
        StaticDataCache cache(server);
        cache.Save("a", New<StaticData>());
        cache.Save("b", New<StaticData>());
        folder.Files->Write(JoinPath(folder.Files->DataFolder(), cache.Items()[0]->FileName), "torn");
        // The first attempt fails on the torn file and drops its record. The second attempt
        // therefore reports an unknown hash.
        EXPECT_ANY_THROW(cache.Load("a"));
        EXPECT_THROW(cache.Load("a"), KeyNotFoundException);
    }
    // A new cache sees one entry, so the removal of "a" has reached the index on the disk while
    // "b" was kept.
    EXPECT_EQ(StaticDataCache(server).GetKnownHashes().Count(), 1);

    // An index that breaks off in the middle counts as empty and must not stop the game with an
    // exception.
    folder.Files->Write(PathOf("static.dat"), "{\"l\":[nul");
    EXPECT_EQ(StaticDataCache(server).GetKnownHashes().Count(), 0);
}

TEST_F(FileCacheTest, RemovesFilesThatNobodyLists) {
    // This name has the form that the cache gives its own files, a number after the prefix, so the
    // unlisted file is deleted. The notes below don't have it and stay.
    folder.Files->Write(PathOf("static-637134336000000000.dat"), "lost");
    folder.Files->Write(PathOf("static-notes.dat"), "not the cache's");
    // The null record must be skipped. The second real record has no "s", so it belongs to no
    // login server.
    folder.Files->Write(PathOf("static.dat"),
                        R"({"l":[{"n":"static-5.dat","h":"old","s":"Production","v":0,"c":0,"a":0},null,
                                 {"n":"static-6.dat","h":"new","v":9999,"c":0,"a":0}]})");
    folder.Files->Write(PathOf("static-5.dat"), "of an older build");
    folder.Files->Write(PathOf("static-6.dat"), "of an unknown login server");
    EXPECT_EQ(StaticDataCache(server).Items().Count(), 0);
    EXPECT_EQ(String::Join(",", Files()), "static-notes.dat,static.dat");
}

TEST_F(FileCacheTest, GivesEachLoginServerOnlyItsOwnRecords) {
    const auto dishonest = New<VersionedManifest>();
    dishonest->SetBaseVersion("6.6");
    StaticDataCache("Elsewhere").Save("hash", New<StaticData>());
    ManifestCache("Elsewhere").Save("hash", dishonest);
    StaticDataCache data(server);
    ManifestCache manifests(server);
    EXPECT_EQ(data.GetKnownHashes().Count(), 0);
    EXPECT_THROW(data.Load("hash"), KeyNotFoundException);
    EXPECT_TRUE(manifests.GetHash().IsNull());
    EXPECT_THROW(manifests.Load(), InvalidOperationException);

    manifests.Save("hash", New<VersionedManifest>());
    EXPECT_NE(manifests.Load()->BaseVersion(), "6.6");
    data.Save("hash", New<StaticData>());
    // Both servers use the same hash, so this shows that the later save didn't replace the record
    // of the other server.
    EXPECT_TRUE(StaticDataCache("Elsewhere").Load("hash"));
    // Two configurations with their index make three files. The manifest cache adds two, since it
    // holds one manifest for all servers together.
    EXPECT_EQ(Files().Count(), 5);
}

TEST_F(FileCacheTest, HoldsOneManifest) {
    ManifestCache cache(server);
    EXPECT_TRUE(cache.GetHash().IsNull());
    // Load requires a saved manifest, so callers have to check GetHash for null first.
    EXPECT_THROW(cache.Load(), InvalidOperationException);
    auto manifest = New<VersionedManifest>();
    manifest->SetBaseVersion("1.2");
    cache.Save("first", New<VersionedManifest>());
    cache.Save("second", manifest);
    EXPECT_EQ(cache.GetHash(), "second");
    // There are still just two files after the second save, so nothing of the first manifest is
    // left over.
    EXPECT_EQ(Files().Count(), 2);
    EXPECT_EQ(ManifestCache(server).Load()->BaseVersion(), "1.2");
}

}
}
