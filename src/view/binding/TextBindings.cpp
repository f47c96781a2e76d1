#include "view/binding/TextBindings.h"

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

VANTREL_TYPE(TextBinding, PropertyBinding, FIELD(Format), FIELD(Escape))
VANTREL_TYPE(UUITextBinding, TextBinding, FIELD(TextReceiver), FIELD(InputReceiver))
VANTREL_TYPE(UUIMultiFormatTextBinding, UUITextBinding, FIELD(FormatIndex), FIELD(Formats))
VANTREL_TYPE(UUITextMultiBinding, MultiPropertiesBinding, FIELD(Format), FIELD(Escape), FIELD(TextReceiver))
VANTREL_TYPE(UUINumericTextBinding, PropertyBinding,
    FIELD(MinPath), FIELD(StopPath), FIELD(MaxPath), FIELD(ValidateOnSubmitOnly))
VANTREL_TYPE(UUITextInputLimitBinding, PropertyBinding)
VANTREL_TYPE(UUIMultiLocalizeProviderBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Format))
VANTREL_TYPE(UUIMultiLocalizeBinding, UUIMultiLocalizeProviderBinding)

String TextBinding::LocalizeFormat(const String& format) {
    if (format.IsNull()) return "{0}";
    const auto text = format.View();
    std::string result;
    for (size_t position = 0;;) {
        const auto open = text.find('$', position);
        result += text.substr(position, open - position);
        const auto close = open == text.npos ? open : text.find('$', open + 1);
        // A key is written `$key$`. If the second dollar sign is missing, leave out the rest of the text. If there is
        // no dollar sign at all, `result` already contains the whole text.
        if (close == text.npos) return result;
        // `$$` stands for a dollar sign.
        if (close == open + 1)
            result += '$';
        else
            result += Localized(text.substr(open + 1, close - open - 1)).ViewOrEmpty();
        position = close + 1;
    }
}

/// Adds a backslash before each "[", which would otherwise begin a tag.
String TextBinding::EscapeString(const String& text) {
    if (text.IsNull()) return text;
    std::string result;
    for (const char letter : text.View()) {
        // A bracket that already has a backslash stays as it is.
        if (letter == '[' && (result.empty() || result.back() != '\\')) result += '\\';
        result += letter;
    }
    return result;
}

String TextBinding::Fill(const String& format, const List<String>& values) {
    const std::vector<FormatArg> args(values.begin(), values.end());
    return FormatAll(Culture::Invariant(), format.View(), args.data(), args.size());
}

void TextBinding::SetValue(const String& newValue) {
    if (PropertiesHelper::IsText(Found())) {
        _unstoredText = nullptr;
        Found()->SetRawValue(Value::Of(newValue));
    } else if (!IgnoreChanges) {  // if it is true, the view already shows the text
        _unstoredText = newValue;
        OnChange();
    }
}

String TextBinding::ReadText() const { return PropertiesHelper::GetText(Found()); }

String TextBinding::GetValue() const {
    // If the player has entered a text and the property can't store texts, show the entered text. `OnChange` then
    // forgets this text, so the next change of the property is shown again.
    auto value = _unstoredText.IsNull() ? ReadText() : _unstoredText;
    if (Escape) value = EscapeString(value);
    if (!ApplyFormatForEmptyStrings() && String::IsNullOrEmpty(value)) return value;
    return vantrel::Format(LocalizedFormat(), value);
}

void TextBinding::OnChange() {
    if (!Found() || IgnoreChanges) return;
    const auto text = GetValue();
    _unstoredText = nullptr;
    ApplyNewValue(text);
    PropertyBinding::OnChange();
}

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
/// the node also has a `CountEffect`, a number in the label counts up or down to its new value. If the label begins to
/// show another context, for example another row of a list, it shows the new number immediately.
void UUITextBinding::ApplyNewValue(const String& text) {
    if (InputReceiver) InputReceiver->SetText(text);
    if (_keyboardInput) _keyboardInput->SetText(text);
    if (TextReceiver && (!_countEffect || ContextUpdating())) TextReceiver->SetText(text);
    if (_countEffect) _countEffect->Show(TextReceiver, text);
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
    if (!ValidateOnSubmitOnly) _input->OnValueChanged.Subscribe({this, &UUINumericTextBinding::OnTyped});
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

String TextBinding::LocalizedInto(const String& format, const String& key) {
    const auto text = String::IsNullOrEmpty(key) ? String("") : Localized(key);
    return vantrel::Format(LocalizeFormat(format), text);
}
void UUIMultiLocalizeProviderBinding::SetNewValue(const String& key) { Keep(TextBinding::LocalizedInto(Format, key)); }
void UUIMultiLocalizeBinding::SetNewValue(const String& key) {
    UUIMultiLocalizeProviderBinding::SetNewValue(key);
    Node()->Get<Text>()->SetText(GetText());
}

}
