#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/binding/families/TextBinding.h"

namespace vantrel {

class InputField;
class Text;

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
    void WhenCreated() override;

private:
    void OnInputTextChange(String text);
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
    void OnChange() override;
    void WhenCreated() override;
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
    void Take(const String& text);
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

/// Shows one of several texts by their keys.
class UUIMultiLocalizeBinding : public MultiValueBinding<String> {
    VANTREL_OBJECT(UUIMultiLocalizeBinding)
    String Format = "{0}";

protected:
    void SetNewValue(const String& key) override;
};

class UUIMultiLocalizeDictionaryBinding : public DictionaryBinding<int32_t, String> {
    VANTREL_OBJECT(UUIMultiLocalizeDictionaryBinding)
    String Format = "{0}";

protected:
    void SetNewValue(const String& key) override;
};

}
