#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/drawing/Png.h"

namespace vantrel {

/// Compares a picture with "tests/engine/pictures/NAME.png". If they differ, writes the new picture to
/// "build/pictures". Look at it. If it is right, replace the old picture.
inline void ExpectLooksLike(const Texture& picture, const std::string& name) {
    constexpr int Tolerance = 24;     // out of 255. Font libraries draw slightly different edges.
    constexpr int AllowedPart = 500;  // At most one of 500 pixels may differ more.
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
