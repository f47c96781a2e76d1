#include "view/binding/toolkit/TextBindings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "base/ScopedFlag.h"
#include "core/AppModel.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/Text.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "view/fx/Movement.h"
#include "view/input/AndroidKeyboardInput.h"

namespace vantrel {

VANTREL_TYPE(UUITextBinding, TextBinding, "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUITextBinding",
    FIELD(TextReceiver), FIELD(InputReceiver))
VANTREL_TYPE(UUIMultiFormatTextBinding, UUITextBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUIMultiFormatTextBinding", FIELD(FormatIndex), FIELD(Formats))
VANTREL_TYPE(UUITextMultiBinding, MultiPropertiesBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUITextMultiBinding",
    FIELD(Format), FIELD(Escape), FIELD(TextReceiver))
VANTREL_TYPE(UUITextMultiBindingWithParams, UUITextMultiBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUITextMultiBindingWithParams",
    FIELD(StringFormats), FIELD(UsePathsCyclically), FIELD(UseFormatsWithoutValues), FIELD(AllowFormatWithoutVariable))
VANTREL_TYPE(TextMultiProviderBinding, UUITextMultiBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.TextMultiProviderBinding")
VANTREL_TYPE(UUINumericTextBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUINumericTextBinding",
    FIELD(MinPath), FIELD(StopPath), FIELD(MaxPath), FIELD(ValidaeOnSubmitOnly))
VANTREL_TYPE(UUITextInputLimitBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUITextInputLimitBinding")
VANTREL_TYPE(UUIFontSizeBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUIFontSizeBinding",
    FIELD(Values), FIELD(OutOfRangeCaseIndex))
VANTREL_TYPE(UUIMultiLocalizeProviderBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUIMultiLocalizeProviderBinding",
    FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Format))
VANTREL_TYPE(UUIMultiLocalizeDictionaryProviderBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUIMultiLocalizeDictionaryProviderBinding",
    FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Format))
VANTREL_TYPE(UUIMultiLocalizeBinding, UUIMultiLocalizeProviderBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUIMultiLocalizeBinding")
VANTREL_TYPE(UUIMultiLocalizeDictionaryBinding, UUIMultiLocalizeDictionaryProviderBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUIMultiLocalizeDictionaryBinding")
VANTREL_TYPE(UUIMultiLocalizeBindingWithMultiFormat, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.TextBindings.UUIMultiLocalizeBindingWithMultiFormat",
    FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Formats))

/// Formats numbers in the player's language, for example "12,004", "2.5" or "2,5".
static String ReadableText(const FoundProperty& property) {
    const auto text = PropertiesHelper::GetText(property);
    // Numbers with less than three characters have neither thousands nor a fraction, so they need no separators.
    if (text.ViewOrEmpty().size() < 3 || !PropertiesHelper::IsNumeric(property)) return text;
    const auto& culture = AppModel::GetCurrentCulture();
    // `Grouped` returns null for fractions and short numbers. These only get the player's decimal separator.
    const auto grouped = FormatHelper::Grouped(PropertiesHelper::GetNumber(property), culture);
    return grouped.IsNull() ? text.Replace(".", culture.Numbers.DecimalSeparator) : grouped;
}

String UUITextBinding::ReadText() const {
    // In an input field, the player edits the number without separators.
    return InputReceiver ? TextBinding::ReadText() : ReadableText(Found());
}

void UUITextBinding::WhenCreated() {
    if (!TextReceiver) TextReceiver = Node()->Get<Text>();
    if (!InputReceiver) InputReceiver = Node()->Get<InputField>();
    if (InputReceiver) InputReceiver->OnValueChanged.Subscribe({this, &UUITextBinding::OnInputTextChange});
    _countEffect = Node()->Get<CountEffect>();
    _keyboardInput = Node()->Get<UUIAndroidKeyboardInput>();
    if (_keyboardInput) _keyboardInput->OnChange.Subscribe({this, &UUITextBinding::OnKeyboardInputChange});
}

void UUITextBinding::OnKeyboardInputChange() { OnInputTextChange(_keyboardInput->Text()); }
void UUITextBinding::OnInputTextChange(String text) {
    // The input field already shows the text. With `IgnoreChanges`, the change of the property doesn't set it again.
    const ScopedFlag ignoring(IgnoreChanges);
    SetValue(text);
}

/// Shows the text in each of these components that the node has: an input field, an Android input box and a label. If
/// the node also has a `CountEffect`, a number in the label counts up or down to its new value.
void UUITextBinding::ApplyNewValue(const String& text) {
    if (InputReceiver) InputReceiver->SetText(text);
    if (_keyboardInput) _keyboardInput->SetText(text);
    if (_countEffect)
        _countEffect->Show(TextReceiver, text);
    else if (TextReceiver)
        TextReceiver->SetText(text);
}

void UUIMultiFormatTextBinding::RegisterPaths() {
    UUITextBinding::RegisterPaths();
    RegisterPath(FormatIndex);
}
void UUIMultiFormatTextBinding::Bind() {
    _index = Follow(FormatIndex);
    // Without an index, there is no format to show the text with.
    if (_index) UUITextBinding::Bind();
}
void UUIMultiFormatTextBinding::Unbind() {
    UUITextBinding::Unbind();
    _index = {};
}
String UUIMultiFormatTextBinding::LocalizedFormat() const {
    const int32_t index = PropertiesHelper::GetInt(_index);
    if (index < 0 || index >= Formats.Count())
        throw IndexOutOfRangeException("UUITextBindingWithMultiFormat. Index is out of range.");
    // `Format` applies to every index, and the chosen format is inserted into it. For example, "({0})" and "{0} gold"
    // result in "({0} gold)".
    return Fill(UUITextBinding::LocalizedFormat(), {LocalizeFormat(Formats[index])});
}

void UUITextMultiBinding::WhenCreated() {
    if (!TextReceiver) TextReceiver = Node()->Get<Text>();
}
/// Shows the values of several properties in one text.
void UUITextMultiBinding::OnChange() {
    if (Found().empty()) return;
    auto values = List<String>::New();
    for (const auto& property : Found()) {
        const auto value = ReadableText(property);
        values.Add(Escape ? TextBinding::EscapeString(value) : value);
    }
    Show(Compose(values));
    MultiPropertiesBinding::OnChange();
}
String UUITextMultiBinding::Compose(const List<String>& values) {
    return TextBinding::Fill(TextBinding::LocalizeFormat(Format), values);
}
void UUITextMultiBinding::Show(const String& text) {
    if (TextReceiver) TextReceiver->SetText(text);
}

/// Inserts the values one after the other into a format such as "{0}, {{0}}". The first pass replaces {0} by the first
/// value and turns {{0}} into {0}. The second pass replaces this {0} by the second value.
static String InsertOneByOne(String format, const List<String>& values) {
    for (int32_t i = 0; i < values.Count(); ++i) {
        // A value can contain braces. For example, a player can have the name "{0}". The next pass would replace this
        // by its own value. "{{0}}" prevents this, because the next pass only turns it back into "{0}". So double the
        // braces once for each pass that follows.
        auto value = values[i];
        for (int32_t pass = i + 1; pass < values.Count(); ++pass)
            value = value.Replace("{", "{{").Replace("}", "}}");
        format = Format(format, value);
    }
    return format;
}

/// Formats each value with its own format from `StringFormats`. Then inserts the results into `Format`.
String UUITextMultiBindingWithParams::Compose(const List<String>& values) {
    _values = values;
    auto formatted = List<String>::New();
    const int32_t formats = StringFormats ? StringFormats.Count() : 0;
    for (int32_t i = 0; i < std::max(values.Count(), UseFormatsWithoutValues ? formats : 0); ++i) {
        const auto format = i < formats ? TextBinding::LocalizeFormat(StringFormats[i]) : String("");
        // No value is left for this format, so insert the format itself as a text.
        if (i >= values.Count())
            formatted.Add(format);
        // A format without {0} would hide the value, so it is used only if the template allows this.
        else if (format.Contains("{0}") || AllowFormatWithoutVariable)
            formatted.Add(vantrel::Format(format, values[i]));
        else
            formatted.Add(values[i]);
    }
    const auto text = TextBinding::LocalizeFormat(Format);
    // Usually, the placeholders in `Format` are {0} for the first value and {1} for the second one. With
    // `UsePathsCyclically`, they are {0} and {{0}}, which need a function of their own.
    if (!UsePathsCyclically) return TextBinding::Fill(text, formatted);
    return InsertOneByOne(text, formatted);
}
void UUITextMultiBindingWithParams::Show(const String& text) {
    UUITextMultiBinding::Show(text);
    _changed.Raise();
}

void UUINumericTextBinding::RegisterPaths() {
    PropertyBinding::RegisterPaths();
    for (auto* path : {&MinPath, &StopPath, &MaxPath}) RegisterNotEmptyPath(*path);
}
void UUINumericTextBinding::Bind() {
    PropertyBinding::Bind();
    const auto find = [this](const BindingPath& path) { return path.Empty() ? FoundProperty() : FindProperty(path); };
    _min = find(MinPath);
    _stop = find(StopPath);
    _max = find(MaxPath);
}
void UUINumericTextBinding::Unbind() {
    PropertyBinding::Unbind();
    _min = _stop = _max = {};
}
/// Finds the label and the input field, and subscribes to what the player types.
void UUINumericTextBinding::WhenCreated() {
    _label = Node()->Get<Text>();
    _input = Node()->Get<InputField>();
    if (!_input) return;
    if (!ValidaeOnSubmitOnly) _input->OnValueChanged.Subscribe({this, &UUINumericTextBinding::OnTyped});
    _input->OnEndEdit.Subscribe({this, &UUINumericTextBinding::Finish});
    if (MinPath.Empty())  // without a lower bound, the number is an amount and can't be negative
        _input->AddValidator([](const String&, int32_t, char16_t added) { return added == '-' ? char16_t{} : added; });
}
void UUINumericTextBinding::Finish(String text) {
    OnTyped(text);
    if (Found()) Show(PropertiesHelper::GetInt(Found()));
}
/// Sets the property to the number that the player has typed. Limits it to the allowed range.
void UUINumericTextBinding::OnTyped(String text) {
    double typed = 0;
    // If the text isn't a number, `typed` stays 0.
    TryParse(text.Replace(AppModel::GetCurrentCulture().Numbers.DecimalSeparator, ".").View(), typed);
    double value = std::trunc(typed);
    if (_max) value = std::min(value, PropertiesHelper::GetNumber(_max));
    // `_stop` can be lower than `_max`, for example if the player can't afford all available units. It is only a limit
    // within `_max`, so it is ignored if there is no `_max`.
    if (_max && _stop) value = std::min(value, PropertiesHelper::GetNumber(_stop));
    if (_min) value = std::max(value, PropertiesHelper::GetNumber(_min));
    PropertiesHelper::SetNumber(Found(), value);
    // If the typed number is allowed, the input field already shows the right text. Otherwise it must be corrected.
    if (value == typed || !Found()) return;
    const int32_t accepted = PropertiesHelper::GetInt(Found());
    // If the number is too large, correct the input field immediately. If it is too small, the player may still add
    // digits. Then `Show` only corrects the label, and `Finish` corrects the input field later.
    if (value < typed) _input->SetText(vantrel::ToString(accepted));
    Show(accepted);
}
void UUINumericTextBinding::Show(int32_t value) {
    const auto text = vantrel::ToString(value);
    // Don't change the input field while the player is typing. The text may be empty or incomplete for a moment.
    if (_input && !_input->IsFocused()) _input->SetText(text);
    if (_label) _label->SetText(text);
}
void UUINumericTextBinding::OnChange() {
    if (!Found()) return;
    Show(PropertiesHelper::GetInt(Found()));
    PropertyBinding::OnChange();
}

void UUITextInputLimitBinding::OnChange() {
    const auto input = Node()->Get<InputField>();
    if (input && Found()) input->SetCharacterLimit(PropertiesHelper::GetInt(Found()));
    PropertyBinding::OnChange();
}

void UUIFontSizeBinding::SetNewValue(const int32_t& size) { Node()->Get<Text>()->SetFontSize(size); }

/// Translates the text with this key and inserts it into the format.
static String LocalizedInto(const String& format, const String& key) {
    const auto text = String::IsNullOrEmpty(key) ? String("") : Localized(key);
    return Format(TextBinding::LocalizeFormat(format), text);
}
void UUIMultiLocalizeProviderBinding::SetNewValue(const String& key) { Keep(LocalizedInto(Format, key)); }
void UUIMultiLocalizeDictionaryProviderBinding::SetNewValue(const String& key) { Keep(LocalizedInto(Format, key)); }
void UUIMultiLocalizeBinding::SetNewValue(const String& key) {
    UUIMultiLocalizeProviderBinding::SetNewValue(key);
    Node()->Get<Text>()->SetText(GetText());
}
void UUIMultiLocalizeDictionaryBinding::SetNewValue(const String& key) {
    UUIMultiLocalizeDictionaryProviderBinding::SetNewValue(key);
    Node()->Get<Text>()->SetText(GetText());
}
void UUIMultiLocalizeBindingWithMultiFormat::SetNewValue(const String& key) {
    int32_t index = PropertiesHelper::GetInt(Found());
    if (index < 0 || index >= Formats.Count()) index = OutOfRangeCaseIndex;
    Node()->Get<Text>()->SetText(LocalizedInto(Formats[index], key));
}

}
