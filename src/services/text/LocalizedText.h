#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// A text in the player's language, which can be shown as it is. In contrast, a plain String is often only the key of a
/// text, which `Localizer` must look up first.
class LocalizedText : public Object {
    VANTREL_OBJECT(LocalizedText)
    String Value;

    LocalizedText() = default;
    explicit LocalizedText(String value) : Value(std::move(value)) {}

    /// Returns the text, or "" if it is null.
    String ToString() const override { return Value.IsNull() ? String("") : Value; }

    /// Returns the text, or null if the object or its text is null.
    static String TextOf(const Ref<const LocalizedText>& text) { return text ? text->Value : String(); }
    static bool IsNullOrEmpty(const Ref<const LocalizedText>& text) {
        return !text || String::IsNullOrEmpty(text->Value);
    }
};

}
