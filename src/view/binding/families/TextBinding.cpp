#include "view/binding/families/TextBinding.h"

#include "base/Register.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(TextBinding, PropertyBinding, "Assets.Core.Views.Binding.TextBinding", FIELD(Format), FIELD(Escape))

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

}
