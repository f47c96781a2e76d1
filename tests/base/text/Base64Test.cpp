/*
 * Tests that Base64 turns bytes into padded text and back, and refuses anything malformed.
 */
#include <gtest/gtest.h>

#include "base/Exception.h"
#include "base/text/Base64.h"

namespace vantrel {
namespace {

TEST(Base64, WritesAndReadsBytes) {
    // The explicit length keeps the zero byte, which would otherwise end the string.
    const std::pair<std::string, const char*> cases[] = {
        {"", ""},        {"f", "Zg=="},        {"fo", "Zm8="},
        {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {{"\x00\xFF\xFE\xFB", 4}, "AP/++w=="},
    };
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(Base64::Encode(bytes), text);
        EXPECT_EQ(Base64::Decode(text), bytes);
    }
}

TEST(Base64, RefusesOtherTexts) {
    // Padding must be complete and at the end, and line breaks are not skipped.
    for (const char* text : {"Zg=", "Zg", "Z===", "====", "Zg==Zg==", "Zm9v\n", "Zm9-", "Zm=v", "Zm8=    ", "Zmé="})
        EXPECT_THROW(Base64::Decode(text), FormatException) << text;
}

}
}
