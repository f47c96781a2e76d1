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

}
}
