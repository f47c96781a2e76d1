/*
 * Writes textures as PNG data, reads them back and compares the pixels. Another test loads such
 * data from a folder, both as a sprite and as a texture. Data that is cut or no picture at all
 * must throw when its pixels are read, but asking for its scale just gives the usual 100.
 */
#include "base/Exception.h"
#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/drawing/Png.h"
#include "engine/graphics/Sprite.h"

namespace vantrel {
namespace {

TEST(Png, KeepsEachPixelInItsPlace) {
    const auto picture = New<Texture>(3, 2);
    const Color32 colors[] = {{255, 0, 0}, {0, 255, 0, 1}, {0, 0, 255, 128}, {1, 2, 3}, {}, {255, 255, 255}};
    // One copy fills both rows, as they follow each other in memory.
    std::copy(std::begin(colors), std::end(colors), picture->Row(0));
    const auto data = Png::Write(*picture);
    const auto read = Png::Read(data);
    EXPECT_EQ(read->Width(), 3);
    EXPECT_EQ(read->Pixels(), picture->Pixels());

    EXPECT_THROW(Png::Read(""), FormatException);
    EXPECT_THROW(Png::Read("no picture at all"), FormatException);
    EXPECT_THROW(Png::Read(data.substr(0, data.size() / 2)), FormatException);
}

TEST_F(EngineFixture, SpritesComeFromPngFiles) {
    const auto folder = New<TextFolder>();
    folder->files = {{"Icons/Coin.png", Png::Write(*New<Texture>(30, 20))}};
    BuiltIn::SetFolder(folder);
    const auto coin = BuiltIn::Load<Sprite>("Icons/Coin");
    ASSERT_TRUE(coin);
    EXPECT_EQ(coin->Size(), (Vector2{30, 20}));
    EXPECT_EQ(coin->Texture->Width(), 30);
    EXPECT_EQ(BuiltIn::Load<Texture>("Icons/Coin")->Height(), 20);
    BuiltIn::SetFolder(nullptr);
}

TEST(Png, TellsHowLargeItIsInTheWorld) {
    const auto usual = Png::Write(*New<Texture>(3, 2));
    EXPECT_EQ(Png::PixelsPerUnit(usual), 100);
    // Adds a chunk behind the header. It says that the picture has 133 pixels per metre in both directions.
    auto finer = usual;
    // The signature has 8 bytes and the header chunk 4 + 4 + 13 + 4 = 25, so the next chunk starts
    // at 33. The text contains zero bytes, so it needs its length.
    finer.insert(33, std::string("\0\0\0\x09pHYs\0\0\0\x85\0\0\0\x85\x01\x54\x9f\xeb\x30", 21));
    EXPECT_EQ(Png::PixelsPerUnit(finer), 133);
    // The added chunk ends at 33 + 21 = 54, so each of these cuts removes at least a part of it.
    for (const size_t cut : {0, 8, 30, 40, 50}) EXPECT_EQ(Png::PixelsPerUnit(finer.substr(0, cut)), 100);
}

}
}
