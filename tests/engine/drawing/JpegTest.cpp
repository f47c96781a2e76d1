/*
 * Compresses a small picture with TurboJPEG and reads it back through the engine, which counts
 * rows from the bottom. Compression changes colours slightly, so the checks allow a margin.
 */
#include "engine/drawing/Jpeg.h"

#include <gtest/gtest.h>
#include <turbojpeg.h>

#include "base/Exception.h"

namespace vantrel {
namespace {

TEST(JpegTest, PicturesStandUprightAndDamagedOnesAreRefused) {
    std::vector<unsigned char> pixels(16 * 16 * 3, 255);
    for (size_t i = 0; i < pixels.size() / 2; i += 3) pixels[i + 1] = pixels[i + 2] = 0;  // the upper half is red
    for (size_t i = pixels.size() / 2; i < pixels.size(); ++i)
        if (i / 3 % 16 < 8) pixels[i] = 0;  // the lower half is black on the left and white on the right
    const auto writer = tjInitCompress();
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    ASSERT_EQ(tjCompress2(writer, pixels.data(), 16, 0, 16, TJPF_RGB, &bytes, &size, TJSAMP_444, 95, 0), 0);
    const std::string file(reinterpret_cast<char*>(bytes), size);
    tjFree(bytes);
    tjDestroy(writer);

    ASSERT_TRUE(Jpeg::IsJpeg(file));
    const auto picture = Jpeg::Read(file);
    EXPECT_LT(picture->At(8, 12).g, 20);
    EXPECT_GT(picture->At(12, 4).g, 235);
    EXPECT_EQ(picture->At(12, 4).a, 255);
    const auto partlyTransparent = Jpeg::ReadWithOpacity(file);
    // The lower half serves as the opacity of the upper one, so half of the 16 rows remain. Black
    // on the left becomes 0 and white on the right 255.
    EXPECT_EQ(partlyTransparent->Height(), 8);
    EXPECT_GT(partlyTransparent->At(12, 4).r, 235);
    EXPECT_EQ(partlyTransparent->At(12, 4).a, 255);
    EXPECT_EQ(partlyTransparent->At(4, 4).a, 0);
    // Without the two bytes of its end marker, the picture is still complete. A start marker alone
    // isn't.
    EXPECT_LT(Jpeg::Read(file.substr(0, file.size() - 2))->At(8, 12).g, 20);
    EXPECT_THROW(Jpeg::Read("\xFF\xD8"), FormatException);
}

}
}
