/*
 * Cuts the answers of a server into JSON and signature and checks the one against the other. A
 * table of short bodies fixes where the cut falls. One signed text is then read in several
 * encodings, and with a wrong secret, a changed signature or none at all, to show what makes it
 * invalid.
 */
#include "net/ResponseReader.h"

#include <gtest/gtest.h>

#include "base/Exception.h"
#include "net/SignatureUtils.h"

namespace vantrel {
namespace {

TEST(ResponseReader, SplitsAtTheLastSeparatorBehindTheJson) {
    // Only a separator behind the end of the JSON counts, so the "!" within "Hi!" stays text and
    // the signature is empty. A byte order mark is dropped.
    constexpr struct {
        std::string_view body, json, signature;
    } Cases[] = {
        {R"({"a":1}!0a1b)", R"({"a":1})", "0a1b"},
        {R"({"a":"Hi! You!"}!0a1b)", R"({"a":"Hi! You!"})", "0a1b"},
        {R"({"a":"Hi!"})", R"({"a":"Hi!"})", ""},
        {"12!ab", "12", "ab"},
        {"\xEF\xBB\xBF{}!ab", "{}", "ab"},
        {"", "", ""},
    };
    for (const auto& [body, json, signature] : Cases) {
        const ResponseReader reader(body, nullptr);
        EXPECT_EQ(reader.Json(), json) << body;
        EXPECT_EQ(reader.Signature(), signature) << body;
    }
}

/// The signature covers the secret, the JSON and the seed of the request. The JSON is signed as UTF-8, even if the
/// answer has another encoding.
TEST(ResponseReader, ChecksTheSignature) {
    const std::string json = "{\"name\":\"J\u00fcrgen\"}";
    const auto signature = std::string(SignatureUtils::GetMd5Hash("pre" + json + "post"));
    std::string wide = "\xFF\xFE";
    // The literal's closing null is part of the loop, and the condition leaves it out. The low
    // byte goes first, as the mark FF FE announces.
    for (const char16_t unit : u"{\"name\":\"J\u00fcrgen\"}!")
        if (unit) wide.append({static_cast<char>(unit & 0xFF), static_cast<char>(unit >> 8)});
    for (const char c : signature) wide.append({c, '\0'});

    EXPECT_TRUE(ResponseReader(json + "!" + signature, nullptr).IsValid("pre", "post"));
    EXPECT_TRUE(ResponseReader("\xEF\xBB\xBF" + json + "!" + signature, "utf-8").IsValid("pre", "post"));
    EXPECT_TRUE(ResponseReader(wide, "utf-16").IsValid("pre", "post"));
    EXPECT_FALSE(ResponseReader(json + "!" + signature, nullptr).IsValid("pre", "other"));
    // The comparison respects case, so the same hash in capitals fails.
    EXPECT_FALSE(ResponseReader(json + "!" + std::string(String(signature).ToUpper()), nullptr).IsValid("pre", "post"));
    EXPECT_FALSE(ResponseReader(json, nullptr).IsValid("pre", "post"));
    EXPECT_THROW(ResponseReader(json, "klingon"), ArgumentException);
}

}
}
