#pragma once

#include "engine/widgets/Text.h"

namespace vantrel {

/// Takes markup out of the text of its node, and shows what that tells.
class IUITextModifier : public Interface {
public:
    virtual String Parse(const String& text) = 0;
    virtual bool IsActive() const = 0;
};

/// A text that ends with "…" where it doesn't fit.
class UUIText : public Text {
    VANTREL_OBJECT(UUIText)
public:
    bool Ellipsis = false;

    /// Without markup.
    String GetText() const override;
    void SetText(const String& text) override;
    /// What is longer is cut; 0 for no limit.
    int32_t MaxChars() const noexcept { return _maxChars; }
    void SetMaxChars(int32_t characters);

protected:
    String DrawnText(const TextSettings& settings) override;

private:
    int32_t _maxChars = 0;
};

/// No larger than another rectangle.
class UUITextExtended : public UUIText {
    VANTREL_OBJECT(UUITextExtended)
public:
    Link<RectTransform> MaxSizeRect;
    LayoutSize SizeOn(int32_t axis) const override;
};

}
