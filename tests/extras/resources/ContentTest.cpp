/*
 * Checks content that is looked up by name: single configuration records, and sprites from folders
 * or atlases in bundles. The fixture's folder stands for the built-in resources. A sprite in a
 * folder is returned at once, while one from an atlas arrives through a callback after its bundle
 * has loaded.
 */
#include "engine/graphics/Sprite.h"
#include "extras/resources/ContentRecords.h"
#include "extras/resources/NativeSpriteHolder.h"
#include "view/resources/BundlesFixture.h"

namespace vantrel {
namespace {

struct ContentTest : BundlesFixture {
    ContentTest() {
        for (const char* name : {"Icons/Scout", "Icons/Tank", "Flags/Red"})
            folder->files[std::string(name) + ".yaml"] = "Sprite: {Rect: [0, 0, 8, 8]}";
    }
    static std::string NameOf(const Link<Sprite>& sprite) {
        return sprite ? std::string(sprite->Name().View()) : "none";
    }
};

TEST_F(ContentTest, RecordsAreFoundByTheirType) {
    folder->files["Config/NotificationsMapper.yaml"] = "NotificationsMapper: {Map: {Attack: !template Panel}}";
    folder->files["Config/OptionsStorage.yaml"] =
        "OptionsStorage: {HslPresets: [{Name: Calm, Hsl: [0.1, 0.2, 0.3]}, {Name: Wild, Hsl: [1, 0, 0]}]}";
    folder->files["Panel.yaml"] = "{}";
    EXPECT_TRUE(NotificationsMapper::Instance()->GetByType("Attack"));
    EXPECT_FALSE(NotificationsMapper::Instance()->GetByType("Rest"));
    const auto options = OptionsStorage::Instance();
    // Names are compared without regard to case.
    EXPECT_EQ(options->GetPresetIndexByName("wild"), 1);
    // Colors are compared with a tolerance, since 0.3000001f is a different float from 0.3f.
    EXPECT_EQ(options->GetPresetByHsl(0.1f, 0.2f, 0.3000001f)->Name, "Calm");
    // Looking for a missing preset is allowed and reports no error.
    EXPECT_FALSE(options->GetPresetByName("None"));
    EXPECT_TRUE(errors.empty());
}

TEST_F(ContentTest, SpritesComeFromFoldersAndAtlases) {
    const auto first = AddBundle("First", {{"Icons1.yaml", "NativeSpriteHolder: {Sprites: [Icons/Scout]}"}});
    const auto second = AddBundle("Second", {{"Icons2.yaml", "NativeSpriteHolder: {Sprites: [Icons/Tank]}"}});
    Initialize();
    folder->files["View.yaml"] = "NativeSpriteHolder: {PreLoadedAtlases: [Icons1, Icons2]}";
    const auto holder = BuiltIn::Load<SceneNode>("View")->Clone()->Get<NativeSpriteHolder>();
    std::string heard;
    const auto wait = [&](const char* name) {
        return holder->GetSpriteOrWait(name, [&](const Link<Sprite>& sprite) { heard += NameOf(sprite) + " "; });
    };
    EXPECT_EQ(NameOf(wait("Flags/Red")), "Red");
    EXPECT_EQ(NameOf(wait("Flags/Blue")), "none");
    EXPECT_EQ(NameOf(wait("../../Secret")), "none");
    // Drops what has been reported so far, so that the last check sees only the delayed message.
    errors.clear();
    wait("Tank");
    Frames(20);
    // Only "Tank" came through the callback. "Red" was returned directly, and the two missing
    // sprites never call back.
    EXPECT_EQ(heard, "Tank ");
    // Atlases are searched by the last part of the path, so the unknown folder "Some" does no
    // harm.
    EXPECT_EQ(NameOf(holder->GetSprite("Some/Scout")), "Scout");
    // The missing names are gathered into one message, and the path outside the folder is treated
    // as just another missing sprite.
    EXPECT_EQ(errors, std::vector<std::string>{"Sprites - Blue,Secret not found!"});
}

}
}
