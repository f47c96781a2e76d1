/*
 * Picks the plan that fits the type, the direction and the current name mode, and runs a writer or
 * reader made for this one call.
 */
#include "json/JsonMain.h"

#include "json/Json2WriterStrT.h"
#include "json/JsonReaderStr.h"

namespace vantrel {

constinit thread_local bool JsonMain::IgnoreNames = false;

namespace {

Action<String>& WarningOccurred() {
    static auto& callback = *new Action<String>();
    return callback;
}

}

void JsonMain::SetWarningOccurred(Action<String> warningOccurred) { WarningOccurred() = std::move(warningOccurred); }

void JsonMain::RaiseWarningOccurred(const String& message) { WarningOccurred().SafeInvoke(message); }

String JsonCore::SerializeStr(const Object* object) {
    // The writer expects the address of a variable, and a variable of a class type holds a
    // pointer, so pass the address of the pointer.
    return object ? SerializeStr(object->GetType(), &object) : "null";
}

String JsonCore::SerializeStr(const TypeInfo& type, const void* value) {
    return Json2WriterStrT().Serialize(JsonPlan::Of(type, JsonPlan::Writing, JsonMain::IgnoreNames), value);
}

void JsonCore::DeserializeStr(const String& json, const TypeInfo& type, void* to) {
    JsonReaderStr(json).Read(JsonPlan::Of(type, JsonPlan::Reading, JsonMain::IgnoreNames), to);
}

}
