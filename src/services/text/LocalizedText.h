#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// A text in the player's language already, not to be looked up again.
class LocalizedText : public Object {
    VANTREL_OBJECT(LocalizedText)
    String Value;

    LocalizedText() = default;
    explicit LocalizedText(String value) : Value(std::move(value)) {}

    /// "" when there is no text.
    String ToString() const override { return Value.IsNull() ? String("") : Value; }

    /// Its text, absent where either is.
    static String TextOf(const Ref<const LocalizedText>& text) { return text ? text->Value : String(); }
    static bool IsNullOrEmpty(const Ref<const LocalizedText>& text) {
        return !text || String::IsNullOrEmpty(text->Value);
    }
};

}
