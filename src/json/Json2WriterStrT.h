#pragma once

#include "base/text/TextBuffer.h"
#include "json/JsonPlan.h"

namespace vantrel {

/// Writes values as JSON, without white space. If a member of an object is null, it is left out. If an element of a
/// list or dictionary is null, it is written as `null`.
class Json2WriterStrT {
public:
    /// Returns the JSON of a variable. `plan` must be made for the type of this variable.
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
    /// Puts brackets around the elements that were written since `start`. Each element begins with a comma, and the
    /// first comma becomes the opening bracket.
    void Enclose(size_t start, char open, char close);

    TextBuffer _json;
    int _depth = 0;
};

}
