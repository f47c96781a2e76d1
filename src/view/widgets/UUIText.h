#pragma once

#include "engine/widgets/Text.h"

namespace vantrel {

/// A component that supports its own markup in the text of its node. `Parse` returns the text without this markup.
class IUITextModifier : public Interface {
public:
    virtual String Parse(const String& text) = 0;
    virtual bool IsActive() const = 0;
};

/// A text that can end with "…" if it doesn't fit.
class UUIText : public Text {
    VANTREL_OBJECT(UUIText)
public:
    bool Ellipsis = false;

    /// Returns the text without markup.
    String GetText() const override;
    void SetText(const String& text) override;
    /// The maximum number of characters. `SetText` cuts longer texts. 0 means no limit.
    int32_t MaxChars() const noexcept { return _maxChars; }
    void SetMaxChars(int32_t characters);

protected:
    String DrawnText(const TextSettings& settings) override;

private:
    int32_t _maxChars = 0;
};

}
