/*
 * Tests the reader at its edges: the messages and positions for broken texts, what it tolerates,
 * escapes, number accuracy and depth. It is reached through JsonMain, mostly with NodeDto, whose
 * member "n" nests the type in itself. Failure turns the outcome into a string, the word "read"
 * standing for success, so that errors can be compared in tables.
 */
#include "json/JsonReaderStr.h"

#include <cstdlib>
#include <random>

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Number.h"
#include "base/Register.h"
#include "json/JsonException.h"
#include "json/JsonMain.h"

namespace vantrel {
namespace {

class NodeDto : public Object {
    VANTREL_OBJECT(NodeDto)
    int32_t A = 0;
    String Text;
    Ref<NodeDto> Node;
};
VANTREL_TYPE(NodeDto, Object, FIELD(A, "a"), FIELD(Text, "t"), FIELD(Node, "n"))

template <class T>
String Failure(const String& json) {
    try {
        JsonMain::FromJsonStr<T>(json);
        return "read";
    } catch (const JsonException& e) {
        return e.Message();
    } catch (const Exception& e) {
        return e.TypeName();
    }
}

TEST(JsonReaderStr, TellsWhereTheTextIsWrong) {
    // Positions count UTF-16 units, so the emoji takes two, and the x after it is at 7. A token
    // that can't be found is reported at its start, but an unexpected one at the place behind it:
    // in {"x":[} the last brace is at 6 and the message says 7.
    const std::pair<const char*, const char*> cases[] = {
        {"nul", "Could not find JSON token at index 0"},
        {" 'a'", "Could not find JSON token at index 1"},
        {"// no", "Could not find JSON token at index 0"},
        {"{\"a\":tru}", "Could not find JSON token at index 5"},
        {"{\"é😀\":x}", "Could not find JSON token at index 7"},
        {"{\"x\":[}", "Unrecognized JSON token at index 7"},
        {"{\"n\":}", "Unrecognized JSON token at index 6"},
        {"{\"a\":,", "Unrecognized JSON token at index 6"},
        {"{\"a\" 1}", "Expected colon at index 6"},
        {"{\"a\" true}", "Expected colon at index 9"},
        {"{\"a\" x}", "Could not find JSON token at index 5"},
        {"{", "Reached end of JSON text unexpectedly"},
        {"{\"x\":[1", "Reached end of JSON text unexpectedly"},
        {"{\"a\":", "Reached end of JSON text unexpectedly"},
        {"{\"a\"", "Reached end of JSON text unexpectedly"},
        {"{\"a\":1", "Reached end of JSON text unexpectedly"},
        {"{\"a", "Unexpectedly reached end of JSON text"},
        {"{\"t\":\"a\\", "Unexpectedly reached end of JSON text"},
        {"{\"t\":\"a\\\"", "Unexpectedly reached end of JSON text"},
        {"[]", "System.InvalidCastException"},
        {"5", "System.InvalidCastException"},
        {"{\"a\":1}}", "read"},
    };
    for (const auto& [json, failure] : cases) EXPECT_EQ(Failure<NodeDto>(json), failure) << json;
}

TEST(JsonReaderStr, IsLenientAboutCommasAndNames) {
    // Commas may be missing or repeated. A 5 or true in place of a name's opening quote is
    // accepted too, and the name begins right after it.
    const char* texts[] = {"{,\"a\":1,,\"t\":\"x\",}", "{\"a\":1 \"t\":\"x\"}", "\r\n\t {\"a\"\n:\n1\n,\"t\" :\"x\"\t}",
                           "{\"a\":1,5t\":\"x\"}", "{\"a\":1,truet\":\"x\"}"};
    for (const char* text : texts) {
        const auto read = JsonMain::FromJsonStr<NodeDto>(text);
        EXPECT_EQ(read->A, 1) << text;
        EXPECT_EQ(read->Text, "x") << text;
    }
}

TEST(JsonReaderStr, DecodesEscapes) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {R"("\"\\\/\a\b\f\n\r\t\v")", "\"\\/\a\b\f\n\r\t\v"},
        {R"("a\0b")", {"a\0b", 3}},
        {R"("\u0041\u00e9\u00E9x")", "Aééx"},
        {R"("\ud83d\ude00 \uD83D\uDE00")", "😀 😀"},          // two halves make one character
        {R"("\ud83d \ude00\ud83d")", "\uFFFD \uFFFD\uFFFD"},  // alone they are none
        {R"("\q1\é2")", "12"},                                  // unknown ones are dropped
        {R"("\u004","x":"y")", "@,"},                     // always reads four characters
        {R"("\u0")", "0"},                                      // unless the text ends before
        {R"("\u😀41x")", "Ax"},                                 // an emoji is two of them
        {"\"line\nbreak\"", "line\nbreak"},
        {"\"\xC3\xA9\xFF\xC3\"", "é\uFFFD\uFFFD"},            // invalid UTF-8 becomes U+FFFD
        {"1\xFF", "1\uFFFD"},
        {"\"\xED\xA0\x80\\n\"", "\uFFFD\uFFFD\uFFFD\n"},
    };
    // The expected text is compared with its length, since one of them contains a zero character.
    for (const auto& [json, text] : cases) EXPECT_EQ(JsonMain::FromJsonStr<String>(json), text) << json;
}

TEST(JsonReaderStr, NumbersOfAnyLengthGoThereAndBack) {
    // The reader uses another method near the end of a text. So each number is tested at both positions.
    std::mt19937_64 random(1);
    for (int i = 0; i < 20'000; ++i) {
        // Shifting by 0 to 63 bits gives numbers of all lengths, negative ones too. Without it
        // nearly all would have about nineteen digits.
        const auto whole = static_cast<int64_t>(random()) >> random() % 64;
        char text[64];
        // Up to eleven decimals are printed, so the texts vary in length on both sides of the
        // point.
        std::snprintf(text, sizeof text, "%.*f", static_cast<int>(random() % 12),
                      static_cast<double>(whole % 10'000'000'000) / 1024);
        const String wholes = String::Concat({"[", ToString(whole), ",", ToString(whole), "]"});
        const auto readWholes = JsonMain::FromJsonStr<List<int64_t>>(wholes);
        ASSERT_TRUE(readWholes[0] == whole && readWholes[1] == whole) << wholes.CStr();
        ASSERT_EQ(JsonMain::ToJsonStr(readWholes), wholes);
        const String reals = String::Concat({"[", text, ",", text, "]"});
        const auto readReals = JsonMain::FromJsonStr<List<double>>(reals);
        // The standard library's conversion is the measure, and the reader has to match it
        // exactly.
        const double real = std::strtod(text, nullptr);
        ASSERT_TRUE(readReals[0] == real && readReals[1] == real) << reals.CStr();
        std::snprintf(text, sizeof text, "%.15g", real);
        // The writer is compared only where fifteen digits are enough and its form is the same as
        // that of printf. Zero is left out because printf may give -0, and exponents because they
        // are written differently.
        if (real != 0 && std::strtod(text, nullptr) == real && !std::strchr(text, 'e')) {
            ASSERT_EQ(JsonMain::ToJsonStr(real), text);
        }
    }
}

TEST(JsonReaderStr, BoundsTheDepth) {
    // Leaving close empty gives a text that only opens. The reader must then stop because of the
    // depth, before it reaches the missing end.
    const auto nested = [](std::string_view open, std::string_view inner, std::string_view close, int depth) {
        std::string text;
        for (int i = 0; i < depth; ++i) text += open;
        text += inner;
        for (int i = 0; i < depth; ++i) text += close;
        return String(text);
    };
    // Depth within the limit still has to work. The next three go far beyond it through known
    // members, skipped objects and skipped arrays, and each must end in an exception instead of
    // using up the stack.
    EXPECT_EQ(Failure<NodeDto>(nested("{\"n\":", "{}", "}", 900)), "read");
    EXPECT_TRUE(Failure<NodeDto>(nested("{\"n\":", "", "", 100'000)).StartsWith("Nested too deeply at index "));
    EXPECT_TRUE(Failure<NodeDto>(nested("{\"x\":", "", "", 100'000)).StartsWith("Nested too deeply at index "));
    EXPECT_TRUE(Failure<NodeDto>("{\"x\":" + nested("[", "", "", 100'000)).StartsWith("Nested too deeply at index "));

    auto node = New<NodeDto>();
    // A node that contains itself has no end, so the writer needs a limit as well.
    node->Node = node;
    EXPECT_THROW(JsonMain::ToJsonStr(node), JsonException);
    // Breaks the cycle, so that the node doesn't go on holding itself.
    node->Node = nullptr;
}

TEST(JsonReaderStr, EveryBeginningOfATextFailsCleanly) {
    const String whole = R"({"a":-12,"t":"x\u00e9\n","x":[1,{"b":true},null],"n":{"a":3,"t":null,"n":{"t":"é"}}})";
    // Starts at 1, because an empty text is read as null without an error. Each longer beginning
    // lacks at least the last brace and has to fail, wherever it is cut: in a number, an escape, a
    // name or a literal.
    for (int32_t size = 1; size < whole.Size(); ++size)
        EXPECT_NE(Failure<NodeDto>(whole.Substring(0, size)), "read") << size;
    EXPECT_EQ(Failure<NodeDto>(whole), "read");
}

}
}
