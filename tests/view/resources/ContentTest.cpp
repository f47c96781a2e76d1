/*
 * Checks how the content provider turns a type and a name into the path of a sprite.
 */
#include "engine/graphics/Sprite.h"
#include "view/resources/BundlesFixture.h"
#include "view/resources/ContentRecords.h"

namespace vantrel {
namespace {

struct ContentTest : BundlesFixture {
    ContentTest() {
        for (const char* name : {"Icons/Scout", "Icons/Tank", "Flags/Red"})
            folder->files[std::string(name) + ".yaml"] = "Sprite: {Rect: [0, 0, 8, 8]}";
    }
};

TEST_F(ContentTest, RecordsAreFoundByTheirType) {
    // No configuration exists yet, so the path is null. The file added next must still be noticed.
    EXPECT_TRUE(ContentProvider::Instance()->GetPath(ContentType::Troops, "Scout").IsNull());
    folder->files["Config/ContentProvider.yaml"] = "ContentProvider: {Sprites: {Troops: [Icons/Scout, Icons/Tank]}}";
    const auto content = ContentProvider::Instance();
    EXPECT_EQ(content->GetPath(ContentType::Troops, "Tank"), "Icons/Tank");
    // Jeep isn't listed, but gets a path in the folder of the listed troops.
    EXPECT_EQ(content->GetPath(ContentType::Troops, "Jeep"), "Icons/Jeep");
    EXPECT_TRUE(content->GetPath(ContentType::Rank, "Tank").IsNull());
    EXPECT_TRUE(errors.empty());
}

}
}
