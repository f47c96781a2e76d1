#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/drawing/Png.h"

namespace vantrel {

/// Compares a picture with "tests/engine/pictures/NAME.png", which somebody has looked at. Where it differs it is
/// written to "build/pictures": look at it, and if it is right, let it take the place of the other.
inline void ExpectLooksLike(const Texture& picture, const std::string& name) {
    constexpr int Tolerance = 24;     // of 255: another version of the letters' library may round edges otherwise
    constexpr int AllowedPart = 500;  // one pixel in so many may differ by more
    std::ifstream file("tests/engine/pictures/" + name + ".png", std::ios::binary);
    std::stringstream data;
    data << file.rdbuf();
    std::string difference = "there is no picture to compare with";
    if (file) {
        const auto expected = Png::Read(data.str());
        difference = "it has another size";
        if (expected->Width() == picture.Width() && expected->Height() == picture.Height()) {
            int different = 0;
            for (size_t i = 0; i < picture.Pixels().size(); ++i) {
                const auto a = picture.Pixels()[i], b = expected->Pixels()[i];
                different += std::abs(a.r - b.r) > Tolerance || std::abs(a.g - b.g) > Tolerance ||
                             std::abs(a.b - b.b) > Tolerance || std::abs(a.a - b.a) > Tolerance;
            }
            if (different * AllowedPart <= picture.Width() * picture.Height()) return;
            difference = std::to_string(different) + " pixels differ";
        }
    }
    std::filesystem::create_directories("build/pictures");
    const auto actual = "build/pictures/" + name + ".png";
    std::ofstream(actual, std::ios::binary) << Png::Write(picture);
    ADD_FAILURE() << name << ": " << difference << "; see " << actual;
}

}
