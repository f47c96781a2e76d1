#pragma once

#include "base/text/TextBuffer.h"
#include "json/JsonPlan.h"

namespace vantrel {

/// Writes values as JSON text, without any white space. An absent member is left out, an absent element is `null`.
class Json2WriterStrT {
public:
    /// The text for the value of a variable that the plan was made for.
    String Serialize(const JsonPlan& plan, const void* value);

private:
    void Write(const JsonPlan& plan, const void* value);
    void WriteObject(const JsonPlan& plan, const Object& object);
    void WriteMember(const JsonMember& member, const void* value);
    void WriteList(const JsonPlan& plan, const void* value);
    void WriteSet(const JsonPlan& plan, const void* value);
    void WriteDictionary(const JsonPlan& plan, const void* value);
    void WriteBytes(const void* value);
    void WriteText(std::string_view text);
    template <class Number>
    void WriteNumber(Number value);
    /// Joins what was added since `start`, each part after a comma, into a whole.
    void Enclose(size_t start, char open, char close);

    TextBuffer _json;
    int _depth = 0;
};

}
