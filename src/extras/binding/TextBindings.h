#pragma once

#include "extras/widgets/Texts.h"

namespace vantrel {

/// Like `UUITextMultiBinding`, but each value also has its own format.
class UUITextMultiBindingWithParams : public Implements<UUITextMultiBinding, IMultiTextProvider> {
    VANTREL_OBJECT(UUITextMultiBindingWithParams)
    List<String> StringFormats;
    /// If true, the placeholders in `Format` are {0}, {{0}} and so on instead of {0}, {1} and so on. The values are
    /// inserted one after the other: "{0}, {{0}}" first becomes "A, {0}" and then "A, B".
    bool UsePathsCyclically = false;
    /// If true, `StringFormats` can contain more formats than there are values, and `Format` can show the additional
    /// ones as fixed texts. Otherwise they are ignored.
    bool UseFormatsWithoutValues = false;
    /// If true, a format without the placeholder {0} is shown without the value. Otherwise the value is shown without
    /// the format.
    bool AllowFormatWithoutVariable = false;

    List<String> GetTexts() const override { return _values; }
    Notice<>& TextChanged() override { return _changed; }

protected:
    String Compose(const List<String>& values) override;
    void Show(const String& text) override;

private:
    List<String> _values = List<String>::New();
    Notice<> _changed;
};

/// Combines the values of several properties into one text, like `UUITextMultiBinding`. Doesn't show the text, but
/// stores it, so that other components can use it.
class TextMultiProviderBinding : public Implements<UUITextMultiBinding, KeptText> {
    VANTREL_OBJECT(TextMultiProviderBinding)
protected:
    void Show(const String& text) override { Keep(text); }
};

class UUIFontSizeBinding : public MultiValueBinding<int32_t> {
    VANTREL_OBJECT(UUIFontSizeBinding)
protected:
    void SetNewValue(const int32_t& size) override;
};

/// Chooses one of several translated texts and stores it for other components.
class UUIMultiLocalizeDictionaryProviderBinding : public Implements<DictionaryBinding<int32_t, String>, KeptText> {
    VANTREL_OBJECT(UUIMultiLocalizeDictionaryProviderBinding)
    String Format = "{0}";

protected:
    void SetNewValue(const String& key) override;
};

/// Shows one of several translated texts.
class UUIMultiLocalizeDictionaryBinding : public UUIMultiLocalizeDictionaryProviderBinding {
    VANTREL_OBJECT(UUIMultiLocalizeDictionaryBinding)
protected:
    void SetNewValue(const String& key) override;
};

/// Shows one of several translated texts. Each text has its own format.
class UUIMultiLocalizeBindingWithMultiFormat : public MultiValueBinding<String> {
    VANTREL_OBJECT(UUIMultiLocalizeBindingWithMultiFormat)
    List<String> Formats = List<String>::New();

protected:
    void SetNewValue(const String& key) override;
};

}
