/*
 * Checks a manifest that stores a base version in full and later versions as differences.
 * GetVersion picks the newest version that the client has reached and applies the differences up
 * to it, in version order, to the base. The second test changes the set of versions: AddDiff takes
 * a full manifest as a new or changed version, and further calls rename, remove or fold versions.
 */
#include "model/config/manifest/VersionedManifest.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "json/JsonMain.h"
#include "model/config/manifest/Bundle.h"

namespace vantrel {
namespace {

Ref<Bundle> MakeBundle(const char* name, int32_t version = 1) {
    auto bundle = New<Bundle>();
    bundle->Name = name;
    bundle->Version = version;
    return bundle;
}

String Names(const Ref<Manifest>& manifest) {
    return String::Join(",", manifest->Bundles.Select([](const auto& b) { return b->Name + ToString(b->Version); }));
}

Ref<VersionedManifest> Published() {
    // 1.10 stands before 1.2 here, and as text it would also sort first. Versions compare by
    // number, so 1.2 must be applied before 1.10.
    return JsonMain::FromJsonStr<VersionedManifest>(R"({"v":"1.0.0","u":"http://a/","f":1,
        "b":[{"n":"A","v":1},{"n":"B","v":1}],"p":["A","B"],"r":[],
        "d":{"1.10":{"f":0,"u":"http://b/","b":[{"n":"C","v":1}],"arb":["C"]},
             "1.2":{"f":1,"b":[{"n":"B","v":2}],"d":["A"],"dob":["A","B"],"aob":["B"]}}})");
}

TEST(VersionedManifest, GivesEachClientItsVersion) {
    const auto all = Published();
    EXPECT_EQ(String::Join(",", all->OrderedVersions()), "1.0.0,1.2,1.10");
    const struct {
        const char* client;
        const char* version;
        const char* bundles;
        const char* optional;
    } cases[] = {
        {"0.9", "1.0.0", "A1,B1", "A,B"},
        {"1.5", "1.2", "B2", "B"},
        {"1.10.1", "1.10", "B2,C1", "B"},
    };
    // For the client 1.5 the difference 1.2 raises B to 2 and deletes A, which leaves B2. The
    // client 1.10.1 also gets C1 from 1.10. The client 0.9 is older than the base and still gets
    // the base.
    for (const auto& c : cases) {
        const auto manifest = all->GetVersion(String(c.client));
        EXPECT_EQ(manifest->Version, c.version);
        EXPECT_EQ(Names(manifest), c.bundles);
        EXPECT_EQ(String::Join(",", manifest->OptionalBundles), c.optional);
    }
    EXPECT_EQ(all->GetVersion("1.0"), all);
    EXPECT_FALSE(all->GetVersion("new"));
    EXPECT_EQ(Names(all), "A1,B1");
    EXPECT_ANY_THROW(JsonMain::FromJsonStr<VersionedManifest>(R"({"v":"one"})"));
}

TEST(VersionedManifest, TakesNewVersionsAndChangesOfOldOnes) {
    const auto all = Published();
    auto next = all->GetVersion("1.10")->Copy();
    next->Version = "1.11";
    next->Bundles.RemoveAt(0);
    next->Bundles.Add(MakeBundle("D"));
    all->AddDiff(next);
    EXPECT_EQ(Names(all->GetVersion("1.11")), "C1,D1");

    // This is the same version again, but without the bundle D.
    next = next->Copy();
    next->Bundles = {MakeBundle("C", 2)};
    all->AddDiff(next);
    EXPECT_EQ(Names(all->GetVersion("1.11")), "C2");
    EXPECT_EQ(Names(all->GetVersion("1.10")), "B2,C1");

    // C exists in the previous version. This version has changed C, and now deletes it.
    next = next->Copy();
    next->Bundles = {MakeBundle("E")};
    all->AddDiff(next);
    EXPECT_EQ(Names(all->GetVersion("1.11")), "E1");

    // 1.12 would jump over 1.10 and 1.11 and is refused, while 1.3 keeps the order.
    EXPECT_TRUE(all->ChangeVersion("1.2", "1.12").IsNull());
    EXPECT_EQ(all->ChangeVersion("1.2", "1.3"), "1.3.0");
    EXPECT_FALSE(all->RemoveVersion("1.10"));
    EXPECT_TRUE(all->RemoveVersion("1.11"));
    // Raising the base folds the difference 1.3 into it: A1,B1 becomes B2, and 1.0.0 leaves the
    // list.
    EXPECT_TRUE(all->RaiseBaseVersion("1.3"));
    EXPECT_EQ(Names(all), "B2");
    EXPECT_EQ(String::Join(",", all->OrderedVersions()), "1.3,1.10");
}

}
}
