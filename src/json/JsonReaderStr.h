#pragma once

#include "base/text/TextBuffer.h"
#include "json/JsonPlan.h"

namespace vantrel {

/// Reads JSON text straight into variables, in one pass. Strict about tokens, lenient about commas. Each type reads
/// numbers and texts its own way; what follows the first complete value is not looked at.
class JsonReaderStr {
public:
    /// The text must outlive the reader.
    explicit JsonReaderStr(const String& json);

    /// Replaces the value of a variable that the plan was made for; an empty text counts as null. When this throws,
    /// the variable is half filled.
    void Read(const JsonPlan& plan, void* to);

private:
    char Next();
    void SkipSpace();
    /// Takes the member's name and colon when it is one of those expected here; null when it isn't.
    const JsonMember* NextMember(const JsonPlan& plan, const JsonMember* next);
    void ReadValue(const JsonPlan& plan, char token, void* to);
    void ReadNull(const JsonPlan& plan, void* to);
    void ReadObject(const JsonPlan& plan, void* to);
    void ReadList(const JsonPlan& plan, void* to);
    void ReadBytes(const JsonPlan& plan, char token, void* to);
    void ReadDictionary(const JsonPlan& plan, void* to);
    // Numbers in their usual form; false for any other, and near the end of the text.
    bool TryWhole(char token, int64_t& value) noexcept;
    bool TryReal(char token, double& value) noexcept;
    int64_t ReadLenient(const JsonPlan& plan, char token);
    /// Fills a value that has a text form.
    void Convert(const JsonPlan& plan, std::string_view text, void* to);

    // Texts stay good until the next one is read.
    std::string_view ReadText(const JsonPlan& plan, char token);  // of a string or a number
    std::string_view ReadNumber();
    std::string_view ReadString();
    std::string_view ReadEscapedString(const char* start);
    int32_t ReadUnicode();
    /// The next quote, backslash or end.
    const char* PlainEnd(const char* at) const noexcept;
    /// What isn't UTF-8 becomes U+FFFD.
    std::string_view Repaired(std::string_view text);
    std::string_view RepairedUtf8(std::string_view text);
    std::string_view ReadName(char token);
    void ReadColon();
    void Skip(char token);
    void Enter();

    /// Takes the rest of a token, whatever it is; throws when this character begins none.
    void TakeToken(char token);
    /// The same where a value is expected.
    void TakeValueToken(char token);
    /// Throws for a value that the type can't take.
    [[noreturn]] void Refuse(const JsonPlan& plan, char token);
    [[noreturn]] void Fail(std::string_view message, const char* at) const;
    [[noreturn]] void FailAtEnd() const;

    const char* _start;
    const char* _at;
    const char* _end;
    int _depth = 0;
    TextBuffer _text;      // of a string with escapes
    TextBuffer _repaired;  // of one that isn't UTF-8
};

}
