#include "extras/binding/TextBindings.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"

namespace vantrel {

VANTREL_TYPE(UUITextMultiBindingWithParams, UUITextMultiBinding,
    FIELD(StringFormats), FIELD(UsePathsCyclically), FIELD(UseFormatsWithoutValues), FIELD(AllowFormatWithoutVariable))
VANTREL_TYPE(TextMultiProviderBinding, UUITextMultiBinding)
VANTREL_TYPE(UUIFontSizeBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex))
VANTREL_TYPE(UUIMultiLocalizeDictionaryProviderBinding, PropertyBinding,
    FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Format))
VANTREL_TYPE(UUIMultiLocalizeDictionaryBinding, UUIMultiLocalizeDictionaryProviderBinding)
VANTREL_TYPE(UUIMultiLocalizeBindingWithMultiFormat, PropertyBinding,
    FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Formats))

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
    const int32_t formatCount = StringFormats ? StringFormats.Count() : 0;
    // `StringFormats` can contain more formats than there are values.
    const int32_t count = UseFormatsWithoutValues ? std::max(values.Count(), formatCount) : values.Count();
    for (int32_t i = 0; i < count; ++i) {
        const auto format = i < formatCount ? TextBinding::LocalizeFormat(StringFormats[i]) : String("");
        // No value is left for this format, so insert the format itself as a text.
        if (i >= values.Count())
            formatted.Add(format);
        // A format without {0} would hide the value, so use it only if `AllowFormatWithoutVariable` is true.
        else if (format.Contains("{0}") || AllowFormatWithoutVariable)
            formatted.Add(vantrel::Format(format, values[i]));
        else
            formatted.Add(values[i]);
    }
    const auto text = TextBinding::LocalizeFormat(Format);
    // The placeholders for two values are usually {0} and {1}. With `UsePathsCyclically`, they are {0} and {{0}}.
    return UsePathsCyclically ? InsertOneByOne(text, formatted) : TextBinding::Fill(text, formatted);
}
void UUITextMultiBindingWithParams::Show(const String& text) {
    UUITextMultiBinding::Show(text);
    _changed.Raise();
}

void UUIFontSizeBinding::SetNewValue(const int32_t& size) { Node()->Get<Text>()->SetFontSize(size); }

void UUIMultiLocalizeDictionaryProviderBinding::SetNewValue(const String& key) {
    Keep(TextBinding::LocalizedInto(Format, key));
}
void UUIMultiLocalizeDictionaryBinding::SetNewValue(const String& key) {
    UUIMultiLocalizeDictionaryProviderBinding::SetNewValue(key);
    Node()->Get<Text>()->SetText(GetText());
}
void UUIMultiLocalizeBindingWithMultiFormat::SetNewValue(const String& key) {
    int32_t index = PropertiesHelper::GetInt(Found());
    if (index < 0 || index >= Formats.Count()) index = OutOfRangeCaseIndex;
    Node()->Get<Text>()->SetText(TextBinding::LocalizedInto(Formats[index], key));
}

}
