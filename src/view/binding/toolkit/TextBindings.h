#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/binding/families/TextBinding.h"
#include "view/widgets/TextProviders.h"

namespace vantrel {

class CountEffect;
class InputField;
class Text;
class UUIAndroidKeyboardInput;

/// Shows a text in a label or an input field. If the player edits the input field, the property changes too.
///
///     Text: {FontSize: 30}
///     UUITextBinding: {Path: TitleText}
class UUITextBinding : public TextBinding {
    VANTREL_OBJECT(UUITextBinding)
    Link<Text> TextReceiver;
    Link<InputField> InputReceiver;

protected:
    void ApplyNewValue(const String& text) override;
    String ReadText() const override;
    void WhenCreated() override;

private:
    void OnInputTextChange(String text);
    void OnKeyboardInputChange();

    Link<UUIAndroidKeyboardInput> _keyboardInput;
    Link<CountEffect> _countEffect;
};

/// Like `UUITextBinding`, but with several formats. The property at `FormatIndex` contains the index of the format to
/// use.
class UUIMultiFormatTextBinding : public UUITextBinding {
    VANTREL_OBJECT(UUIMultiFormatTextBinding)
    BindingPath FormatIndex;
    List<String> Formats;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    String LocalizedFormat() const override;

private:
    FoundProperty _index;
};

/// Shows several properties in one text, for example with the format "{0} / {1}".
class UUITextMultiBinding : public MultiPropertiesBinding {
    VANTREL_OBJECT(UUITextMultiBinding)
    String Format = "";
    bool Escape = false;
    Link<Text> TextReceiver;

protected:
    virtual String Compose(const List<String>& values);
    virtual void Show(const String& text);
    void OnChange() override;
    void WhenCreated() override;
};

/// Lets the player edit a whole number in an input field. The bounds can come from other properties.
class UUINumericTextBinding : public PropertyBinding {
    VANTREL_OBJECT(UUINumericTextBinding)
    BindingPath MinPath;
    /// The path of a second upper limit. For example, `MaxPath` leads to the number of available units, and `StopPath`
    /// to the number of units that the player can afford. Without `MaxPath`, this limit is ignored.
    BindingPath StopPath;
    BindingPath MaxPath;
    /// If true, changes the property only when the player has finished typing.
    bool ValidaeOnSubmitOnly = false;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;
    void WhenCreated() override;

private:
    void OnTyped(String text);
    void Finish(String text);
    void Show(int32_t value);

    FoundProperty _min, _stop, _max;
    Link<InputField> _input;
    Link<Text> _label;
};

class UUITextInputLimitBinding : public PropertyBinding {
    VANTREL_OBJECT(UUITextInputLimitBinding)
protected:
    void OnChange() override;
};

/// Chooses one of several translated texts and stores it for other components.
class UUIMultiLocalizeProviderBinding : public Implements<MultiValueBinding<String>, KeptText> {
    VANTREL_OBJECT(UUIMultiLocalizeProviderBinding)
    String Format = "{0}";

protected:
    void SetNewValue(const String& key) override;
};

/// Shows one of several translated texts.
class UUIMultiLocalizeBinding : public UUIMultiLocalizeProviderBinding {
    VANTREL_OBJECT(UUIMultiLocalizeBinding)
protected:
    void SetNewValue(const String& key) override;
};

// The game doesn't use the classes below.

/// Like `UUITextMultiBinding`, but each value also has its own format.
class UUITextMultiBindingWithParams : public Implements<UUITextMultiBinding, IMultiTextProvider> {
    VANTREL_OBJECT(UUITextMultiBindingWithParams)
    List<String> StringFormats;
    /// If true, the placeholders in `Format` are {0}, {{0}} and so on instead of {0}, {1} and so on. The values are
    /// inserted one after the other: "{0}, {{0}}" first becomes "A, {0}" and then "A, B".
    bool UsePathsCyclically = false;
    /// `StringFormats` can contain more formats than there are values. If this is true, `Format` can show the
    /// additional ones as fixed texts. Otherwise they are ignored.
    bool UseFormatsWithoutValues = false;
    /// A format in `StringFormats` may lack the placeholder {0}. If this is true, the format is shown without the
    /// value. Otherwise the value is shown without the format.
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
