#pragma once

#include "engine/nodes/Component.h"
#include "engine/widgets/Text.h"
#include "services/settings/LanguageHelper.h"
#include "view/binding/TextBindings.h"
#include "view/widgets/UUIText.h"

namespace vantrel {

/// Changes the look of a text for certain languages. For example, a language with long words can get a smaller font.
/// `Settings` contains the size, the line spacing and the wrapping for each of these languages.
class LanguageTextConfigurator : public Component {
    VANTREL_OBJECT(LanguageTextConfigurator)
    class FontSettings : public Object {
        VANTREL_OBJECT(FontSettings)
        Language Id = Language::None;
        int32_t Size = 14;
        float LineSpacing = 1;
        bool Wraps = true;
        bool OverflowsDown = false;
    };
    Link<Text> TextComponent;
    List<Ref<FontSettings>> Settings = List<Ref<FontSettings>>::New();

protected:
    void WhenStarted() override;
};

/// Like `ITextProvider`, but with several texts.
class IMultiTextProvider : public Interface {
public:
    virtual List<String> GetTexts() const = 0;
    virtual Notice<>& TextChanged() = 0;
};

class MultiLocalizeComponent : public Implements<Component, IMultiTextProvider> {
    VANTREL_OBJECT(MultiLocalizeComponent)
    List<String> Keys;

    List<String> GetTexts() const override;
    Notice<>& TextChanged() override { return _changed; }
    /// Raises `TextChanged`, so that other components read the text again.
    void Invoke() { _changed.Raise(); }

private:
    Notice<> _changed;
};

/// Translates the keys in `Values` and shows them as one text. With the `Format` "{0}: {1}", for example, the first two
/// translations are separated by a colon.
class UUIMultiLocalize : public Component {
    VANTREL_OBJECT(UUIMultiLocalize)
    List<String> Values;
    String Format = "";

protected:
    void WhenEnabled() override;
};

/// Provides the value of a property as a text, which other components can read (`ITextProvider`).
class TextProviderBinding : public Implements<TextBinding, KeptText> {
    VANTREL_OBJECT(TextProviderBinding)
protected:
    void ApplyNewValue(const String& newValue) override { Keep(newValue); }
};

/// A text that grows with its content, but only up to the size of the rectangle `MaxSizeRect`.
class UUITextExtended : public UUIText {
    VANTREL_OBJECT(UUITextExtended)
public:
    Link<RectTransform> MaxSizeRect;
    LayoutSize SizeOn(int32_t axis) const override;
};

}
