#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/binding/families/TextBinding.h"
#include "view/widgets/TextProviders.h"

namespace vantrel {

class CountEffect;
class InputField;
class Text;
class UUIAndroidKeyboardInput;

/// Shows a text in a label or an input field of its node, and stores what the player types there.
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
    Link<CountEffect> _counting;
};

/// Chooses its format by a second property.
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

/// Several values in one text: "{0} / {1}".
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

/// Puts each value into a format of its own first.
class UUITextMultiBindingWithParams : public Implements<UUITextMultiBinding, IMultiTextProvider> {
    VANTREL_OBJECT(UUITextMultiBindingWithParams)
    List<String> StringFormats;
    /// Fills the format with one value after another: "{0}, {{0}}".
    bool UsePathsCyclically = false;
    /// Formats beyond the values count as values.
    bool UseFormatsWithoutValues = false;
    /// A format without "{0}" stands for its value; otherwise the value is shown as it is.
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

/// For other components.
class TextMultiProviderBinding : public Implements<UUITextMultiBinding, KeptText> {
    VANTREL_OBJECT(TextMultiProviderBinding)
protected:
    void Show(const String& text) override { Keep(text); }
};

/// Edits a whole number within bounds.
class UUINumericTextBinding : public PropertyBinding {
    VANTREL_OBJECT(UUINumericTextBinding)
    BindingPath MinPath;
    /// Where it stops before the upper bound, if there is one.
    BindingPath StopPath;
    BindingPath MaxPath;
    /// Takes the text when the player has finished, not while he types.
    bool ValidaeOnSubmitOnly = false;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;
    void WhenCreated() override;

private:
    void Take(String text);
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

class UUIFontSizeBinding : public MultiValueBinding<int32_t> {
    VANTREL_OBJECT(UUIFontSizeBinding)
protected:
    void SetNewValue(const int32_t& size) override;
};

/// One of several texts by their keys, for other components.
class UUIMultiLocalizeProviderBinding : public Implements<MultiValueBinding<String>, KeptText> {
    VANTREL_OBJECT(UUIMultiLocalizeProviderBinding)
    String Format = "{0}";

protected:
    void SetNewValue(const String& key) override;
};
class UUIMultiLocalizeDictionaryProviderBinding : public Implements<DictionaryBinding<int32_t, String>, KeptText> {
    VANTREL_OBJECT(UUIMultiLocalizeDictionaryProviderBinding)
    String Format = "{0}";

protected:
    void SetNewValue(const String& key) override;
};

/// Shows one of several texts by their keys.
class UUIMultiLocalizeBinding : public UUIMultiLocalizeProviderBinding {
    VANTREL_OBJECT(UUIMultiLocalizeBinding)
protected:
    void SetNewValue(const String& key) override;
};
class UUIMultiLocalizeDictionaryBinding : public UUIMultiLocalizeDictionaryProviderBinding {
    VANTREL_OBJECT(UUIMultiLocalizeDictionaryBinding)
protected:
    void SetNewValue(const String& key) override;
};

/// The same with a format for each.
class UUIMultiLocalizeBindingWithMultiFormat : public MultiValueBinding<String> {
    VANTREL_OBJECT(UUIMultiLocalizeBindingWithMultiFormat)
    List<String> Formats = List<String>::New();

protected:
    void SetNewValue(const String& key) override;
};

}
