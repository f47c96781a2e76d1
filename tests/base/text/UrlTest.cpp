/*
 * Checks escaping for URLs, the reading of damaged UTF-8 and the hiding of private parts of
 * addresses inside longer texts. These functions are lenient: what they can't parse stays as it is
 * or becomes U+FFFD, and no error is thrown.
 */
#include <gtest/gtest.h>

#include "base/text/Url.h"
#include "base/text/Utf8.h"

namespace vantrel {
namespace {

TEST(Url, EscapesAPart) {
    EXPECT_EQ(EscapeUrl("a-Z_0.~ &=+/%é"), "a-Z_0.~%20%26%3D%2B%2F%25%C3%A9");
    EXPECT_EQ(UnescapeUrl(EscapeUrl("a-Z_0.~ &=+/%é😀")), "a-Z_0.~ &=+/%é😀");
}

TEST(Url, UnescapesWhatItCan) {
    EXPECT_EQ(UnescapeUrl("a+b%41%4a%C3%A9"), "a+bAJé");
    EXPECT_EQ(UnescapeUrl("a+b", PlusSign::IsSpace), "a b");
    // Malformed escapes stay as they are. In "%%41" the first percent sign stands alone, and the
    // rest is still decoded to A.
    EXPECT_EQ(UnescapeUrl("%4 %zz %u0041 %%41 %"), "%4 %zz %u0041 %A %");
    // The decoded bytes are repaired afterwards: C3 lacks its second byte and FF is never valid,
    // so each becomes U+FFFD.
    EXPECT_EQ(UnescapeUrl("%C3x%FF"), "\uFFFDx\uFFFD");
}

TEST(Utf8, WalksCharactersAndRepairsTexts) {
    std::u32string seen;
    std::vector<size_t> places;
    // The text holds an invalid byte in the middle and a three-byte character cut off at the end.
    // The byte FF takes one place, and the two last bytes count as one character at place 11.
    const Utf8::Characters characters("aé\xFF漢😀\xE6\xBC");
    for (auto it = characters.begin(); it != characters.end(); ++it) {
        seen += *it;
        places.push_back(it.Place());
    }
    EXPECT_EQ(seen, U"aé\uFFFD漢😀\uFFFD");
    EXPECT_EQ(places, (std::vector<size_t>{0, 1, 3, 4, 7, 11}));
    for (const char32_t c : Utf8::Characters("")) ADD_FAILURE() << static_cast<uint32_t>(c);

    EXPECT_EQ(Utf8::Repaired("aé\uFFFD"), "aé\uFFFD");
    // A cut-off but valid beginning gives one U+FFFD for its three bytes. The overlong C0 AF and
    // the encoded surrogate ED A0 80 give one for each byte, five in all.
    EXPECT_EQ(Utf8::Repaired("\xF0\x9F\x98x\xC0\xAF\xED\xA0\x80"), "\uFFFDx\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD");
    std::string text;
    // The loop also meets the zero that ends the literal, so it is skipped. The lone surrogate is
    // added as U+FFFD.
    for (const char32_t c : U"ж😀\xD800")
        if (c) Utf8::Add(text, c);
    EXPECT_EQ(text, "ж😀\uFFFD");
}

TEST(Url, HidesTheValuesOfQueries) {
    // Names stay visible and empty values stay empty. The slashes and signs may be escaped as in
    // JSON. Ids in the path are hidden with or without dashes, and so is the login before the
    // host, but an @ later in the path is left alone.
    const struct {
        const char* text;
        const char* shown;
    } cases[] = {
        {"http://a/b?c=1&d=&e#f=%20g", "http://a/b?c=...&d=&e#f=..."},
        {"Opened 'vb25://x?token=X' by http://b/?t=1, late", "Opened 'vb25://x?token=...' by http://b/?t=... late"},
        {R"({"url":"vb25:\/\/x?ok\u003d1\u0026token\u003dX"})", R"({"url":"vb25:\/\/x?ok\u003d..."})"},
        {"'http://127.0.0.1:80/0f8FAD5B-d9cb-469f-a165-70867728950e/auth/1', http:\\/\\/a\\/0f8fad5bd9cb469fa16570867728950e?b=c",
         "'http://127.0.0.1:80/.../auth/1', http:\\/\\/a\\/...?b=..."},
        {"'http://ann:se@c&r=et@b:80/c@d', //b/@ann", "'http://...@b:80/c@d', //b/@ann"},
        {R"("http:\/\/ann:secret@b\/c@d")", R"("http:\/\/...@b\/c@d")"},
        {"Ready? a = b & c = d", "Ready? a = b & c = d"},
        {"", ""},
        {nullptr, nullptr},
    };
    for (const auto& c : cases) EXPECT_EQ(HideQueryValues(c.text), c.shown) << c.text;
}

}
}
