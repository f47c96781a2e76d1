#pragma once

#include "view/binding/families/TextBinding.h"

namespace vantrel {

class Text;

/// Provides a text for other components.
class ITextProvider : public Interface {
public:
    virtual String GetText() const = 0;
    virtual Notice<>& TextChanged() = 0;
};
class IMultiTextProvider : public Interface {
public:
    virtual List<String> GetTexts() const = 0;
    virtual Notice<>& TextChanged() = 0;
};

/// The base class of text providers that store their text and report its changes.
class KeptText : public ITextProvider {
public:
    String GetText() const override { return _text; }
    Notice<>& TextChanged() override { return _changed; }

protected:
    void Keep(const String& text) {
        if (text == _text) return;
        _text = text;
        _changed.Raise();
    }

private:
    String _text = "";
    Notice<> _changed;
};

/// Provides a translated text.
class LocalizeComponent : public Implements<Component, ITextProvider> {
    VANTREL_OBJECT(LocalizeComponent)
    String Key;
    String Format = "{0}";

    String GetText() const override;
    Notice<>& TextChanged() override { return _changed; }
    /// Raises `TextChanged`.
    void Invoke() { _changed.Raise(); }

private:
    Notice<> _changed;
};

/// Shows the translated text in the text component of its node. If `Key` is empty, the component's own text is the key.
class UUILocalize : public LocalizeComponent {
    VANTREL_OBJECT(UUILocalize)
protected:
    void WhenEnabled() override;
};

class MultiLocalizeComponent : public Implements<Component, IMultiTextProvider> {
    VANTREL_OBJECT(MultiLocalizeComponent)
    List<String> Keys;

    List<String> GetTexts() const override;
    Notice<>& TextChanged() override { return _changed; }
    /// Raises `TextChanged`.
    void Invoke() { _changed.Raise(); }

private:
    Notice<> _changed;
};

/// Shows several texts in one. The format is for example "{0}: {1}".
class UUIMultiLocalize : public Component {
    VANTREL_OBJECT(UUIMultiLocalize)
    List<String> Values;
    String Format = "";

protected:
    void WhenEnabled() override;
};

/// Provides a property as text for other components.
class TextProviderBinding : public Implements<TextBinding, KeptText> {
    VANTREL_OBJECT(TextProviderBinding)
protected:
    void ApplyNewValue(const String& newValue) override { Keep(newValue); }
};

}
