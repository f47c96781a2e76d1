#pragma once

#include "base/text/TextBuffer.h"
#include "json/JsonPlan.h"

namespace vantrel {

/// Parses JSON directly into variables, in one pass. Invalid tokens are errors, but missing or additional commas are
/// ignored. Text after the first complete value is ignored too.
class JsonReaderStr {
public:
    /// `json` must exist longer than the reader.
    explicit JsonReaderStr(const String& json);

    /// Replaces the value of a variable. `plan` must be made for its type. An empty text is read as null. If this
    /// throws, the variable may be filled in part.
    void Read(const JsonPlan& plan, void* to);

private:
    char Next();
    void SkipSpace();
    /// Reads the name of a member and the colon after it, if the member is `next` or follows soon after `next` in the
    /// plan. Otherwise returns null and reads nothing. Then the caller looks for the name in a table, which is slower.
    const JsonMember* NextMember(const JsonPlan& plan, const JsonMember* next);
    void ReadValue(const JsonPlan& plan, char token, void* to);
    void ReadNull(const JsonPlan& plan, void* to);
    void ReadObject(const JsonPlan& plan, void* to);
    void ReadList(const JsonPlan& plan, void* to);
    void ReadBytes(const JsonPlan& plan, char token, void* to);
    void ReadDictionary(const JsonPlan& plan, void* to);
    // TryWhole() and TryReal() are fast, but only read numbers in their usual form, such as -120 or 12.75. For any
    // other form, they return false and read nothing. TryReal() also does this near the end of the text.
    bool TryWhole(char token, int64_t& value) noexcept;
    bool TryReal(char token, double& value) noexcept;
    int64_t ReadLenient(const JsonPlan& plan, char token);
    /// Converts a text to a value, for example to a date.
    void Convert(const JsonPlan& plan, std::string_view text, void* to);

    // Each returned `string_view` is valid until the next text is read.
    std::string_view ReadText(const JsonPlan& plan, char token);  // reads a string or a number
    std::string_view ReadNumber();
    std::string_view ReadString();
    std::string_view ReadEscapedString(const char* start);
    int32_t ReadUnicode();
    /// Returns the position of the next quote, backslash, or the end of the text.
    const char* PlainEnd(const char* at) const noexcept;
    /// Replaces invalid UTF-8 by U+FFFD.
    std::string_view Repaired(std::string_view text);
    std::string_view RepairedUtf8(std::string_view text);
    std::string_view ReadName(char token);
    void ReadColon();
    void Skip(char token);
    void Enter();

    /// Throws if no JSON token begins with `token`, the character that was just read. If it begins `true`, `false` or
    /// `null`, this also reads the rest of the word. Otherwise this reads nothing, because other functions read
    /// numbers, texts, objects and arrays.
    void TakeToken(char token);
    /// Like TakeToken(), but also throws if `token` is a comma, a colon or a closing bracket, because no value begins
    /// with them.
    void TakeValueToken(char token);
    /// Throws an exception because the value doesn't fit the type.
    [[noreturn]] void Refuse(const JsonPlan& plan, char token);
    [[noreturn]] void Fail(std::string_view message, const char* at) const;
    [[noreturn]] void FailAtEnd() const;

    const char* _start;
    const char* _at;
    const char* _end;
    int _depth = 0;
    TextBuffer _text;      // a string with escape sequences
    TextBuffer _repaired;  // a string that had invalid UTF-8
};

}
