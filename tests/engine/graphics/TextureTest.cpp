/*
 * Checks when textures from files give up their pixels and when they read them again. The fixture
 * puts ten pictures into a folder in memory, and Show() loads one of them and draws it. The tests
 * free pixels, then replace, remove or restore files and look at the screen and at the reported
 * errors. FreeUnusedPixels() takes the bytes that may stay and returns how many are left.
 */
#include "engine/graphics/Texture.h"

#include <algorithm>

#include "base/text/Format.h"
#include "engine/ScreenFixture.h"
#include "engine/TextFolder.h"
#include "engine/drawing/Png.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/widgets/Image.h"

namespace vantrel {
namespace {

/// Shows pictures from files. All of them together need more memory than `Budget`.
class TextureTest : public ScreenFixture {
protected:
    static constexpr int Count = 10, Side = 1024;
    // Half of what all pictures need, so there is room for the pixels of five of them.
    static constexpr size_t Budget = Count * Side * Side * sizeof(Color32) / 2;

    TextureTest() {
        Drawing::Use(drawing);
        for (int i = 0; i < Count; ++i) {
            const auto picture = New<Texture>(Side, Side);
            // Blue is different in each picture, from 0 to 180, so a mix-up is noticed. Alpha runs
            // from 0 to 255 twice in a row, because x / 2 wraps at x = 512.
            for (int32_t y = 0; y < Side; ++y)
                for (int32_t x = 0; x < Side; ++x)
                    picture->Row(y)[x] = Color32(static_cast<uint8_t>(x / 4), static_cast<uint8_t>(y / 4),
                                                 static_cast<uint8_t>(i * 20), static_cast<uint8_t>(x / 2));
            folder->files[PathOf(i) + ".png"] = Png::Write(*picture);
        }
        BuiltIn::SetFolder(folder);
    }
    static String PathOf(int picture) { return Format("Pictures/{0}", picture); }
    /// Shows only this picture and returns the screen.
    std::vector<Color32> Show(int picture) {
        image->SetSprite(BuiltIn::Load<Sprite>(PathOf(picture)));
        Frame();
        return drawing->Screen().Pixels();
    }

    const Ref<SoftwareDrawing> drawing = New<SoftwareDrawing>();
    const Ref<TextFolder> folder = New<TextFolder>();
    const Link<Image> image = AddWidget<Image>("Picture", {10, 10, 150, 200});
};

TEST_F(TextureTest, PicturesLookTheSameAfterTheirMemoryWasFreed) {
    std::vector<std::vector<Color32>> screens;
    for (int i = 0; i < Count; ++i) screens.push_back(Show(i));
    for (const int again : {0, 5, 9, 1, 0}) {
        EXPECT_EQ(Show(again), screens[again]) << again;
        EXPECT_LE(Texture::FreeUnusedPixels(Budget), Budget);
    }
}

TEST_F(TextureTest, AReplacedFileOfAnotherSizeIsTransparent) {
    const auto picture = [](int32_t side) {
        const auto opaque = New<Texture>(side, side);
        std::fill_n(opaque->Row(0), side * side, Color32(255, 0, 0));
        return Png::Write(*opaque);
    };
    folder->files["Replaced.png"] = picture(2);
    const auto texture = BuiltIn::Load<Texture>("Replaced");
    EXPECT_TRUE(texture->IsOpaque());
    PlayFrames(2);
    Texture::FreeUnusedPixels(0);
    folder->files["Replaced.png"] = picture(3);
    // The texture keeps its 2 * 2 = 4 pixels, although the file now has 9. It must also stop
    // calling itself opaque, or what lies behind it might not be drawn.
    EXPECT_EQ(texture->Pixels().size(), 4);
    EXPECT_FALSE(texture->IsOpaque());
}

TEST_F(TextureTest, APictureIsVisibleAgainWhenItsFileIsBack) {
    const auto translucent = New<Texture>(2, 2);
    std::fill_n(translucent->Row(0), 4, Color32(255, 0, 0, 128));
    const auto file = folder->files["Small.png"] = Png::Write(*translucent);
    image->SetSprite(BuiltIn::Load<Sprite>("Small"));
    // The sprite is loaded while the file exists, but its pixels are first needed in the frame
    // below. That is where the error comes from.
    folder->files.clear();
    Frame();
    const auto without = drawing->Screen().Pixels();
    EXPECT_EQ(errors.size(), 1);
    folder->files["Small.png"] = file;
    // Nothing tells the texture that the file is back, so it must try again by itself within these
    // frames.
    PlayFrames(60);
    EXPECT_NE(drawing->Screen().Pixels(), without);
}

TEST_F(TextureTest, FindsOutWhetherAFileIsOpaque) {
    const auto opaque = New<Texture>(2, 2);
    std::fill_n(opaque->Row(0), 4, Color32(255, 0, 0));
    folder->files["Opaque.png"] = Png::Write(*opaque);
    EXPECT_TRUE(BuiltIn::Load<Texture>("Opaque")->IsOpaque());
    EXPECT_FALSE(BuiltIn::Load<Texture>(PathOf(0))->IsOpaque());
}

TEST_F(TextureTest, VisiblePicturesAreNeverReadAgain) {
    const auto before = Show(0);
    folder->files.clear();
    // Each move makes the drawing paint the picture again, right after everything unused was freed
    // and with no file to read. So the pixels of a visible picture must survive even a budget of
    // 0.
    for (int i = 0; i < 5; ++i) {
        Texture::FreeUnusedPixels(0);
        image->Rectangle().SetPosition({static_cast<float>(i), 0, 0});
        Frame();
    }
    EXPECT_NE(drawing->Screen().Pixels(), before);
    image->Node()->SetActive(false);
    // After two frames out of sight the picture counts as unused, and nothing is left in memory.
    // That alone must not cause an error.
    PlayFrames(2);
    EXPECT_EQ(Texture::FreeUnusedPixels(0), 0);
    EXPECT_TRUE(errors.empty());
    // The picture now needs its file, which is gone.
    image->Node()->SetActive(true);
    Frame();
    EXPECT_EQ(errors.size(), 1);
}

}
}
