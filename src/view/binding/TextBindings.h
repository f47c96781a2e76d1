#pragma once

#include "view/binding/ChoiceBindings.h"
#include "view/widgets/TextProviders.h"

namespace vantrel {

class CountEffect;
class InputField;
class Text;
class UUIAndroidKeyboardInput;

/// Shows a property as text. The format can contain keys of translated texts between dollar signs, such as
/// "$forms-mine-level$: {0}". For a dollar sign, write two.
class TextBinding : public PropertyBinding {
    VANTREL_OBJECT(TextBinding)
    String Format = "{0}";
    /// If true, square brackets in the value aren't read as markup.
    bool Escape = false;

    /// Replaces each `$key$` in the format by its text in the player's language. If the second dollar sign of a key is
    /// missing, the result ends before the first one. "$$" stands for a dollar sign. Without a format, returns "{0}",
    /// which shows only the value.
    static String LocalizeFormat(const String& format);
    /// Translates the text with this key and inserts it into the format.
    static String LocalizedInto(const String& format, const String& key);
    static String EscapeString(const String& text);
    /// Replaces "{0}", "{1}" and so on in the format by the values.
    static String Fill(const String& format, const List<String>& values);

    /// Call this when the player has entered a text. Sets the property if it is a text. Otherwise only the view
    /// changes.
    void SetValue(const String& newValue);

protected:
    virtual void ApplyNewValue(const String& newValue) = 0;
    virtual String LocalizedFormat() const { return LocalizeFormat(Format); }
    /// If this returns false, an empty value is shown without the format. For example, the format `icon_{0}` would turn
    /// an empty value into `icon_`, which isn't the name of a picture.
    virtual bool ApplyFormatForEmptyStrings() const { return true; }
    /// The value of the property without the format.
    virtual String ReadText() const;
    String GetValue() const;

    /// True while the binding writes the view's text to the property. This change of the property doesn't update the
    /// view.
    bool IgnoreChanges = false;

    void OnChange() override;

private:
    String _unstoredText;  // a text that the player has entered but the property can't store; null if there is none
};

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
    bool ValidateOnSubmitOnly = false;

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

}
