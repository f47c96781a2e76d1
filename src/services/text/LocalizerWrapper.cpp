#include "services/text/LocalizerWrapper.h"

#include "base/text/Culture.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/settings/ProgramData.h"
#include "services/errors/ErrorManager.h"
#include "services/settings/SettingsManager.h"
#include "services/text/FormatHelper.h"
#include "system/FileAccess.h"
#include "system/Files.h"

namespace vantrel {

static constinit Logger Log("LocalizerWrapper");

LocalizerWrapper::LocalizerWrapper(const Culture& culture)
    : _culture(culture), _policy(New<LocalizationPolicyEmptyString>()) {}

void LocalizerWrapper::Install(const Dictionary<String, String>& texts) {
    const auto& culture = AppModel::Settings().GetDeviceCulture();
    const auto localizer = New<LocalizerWrapper>(culture);
    localizer->Init(culture.Name.Substring(0, 2));
    // A translation can be incomplete. The texts that it lacks are in English.
    for (const auto& [key, text] : Parse(ReadFile(ProgramDataPath("Strings/en")))) localizer->_texts.TryAdd(key, text);
    if (texts) localizer->AppendStrings(texts);
    Localizer::Init(localizer);
    AppModel::Errors().Clear();
}

/// Skips lines without a key or a text.
Dictionary<String, String> LocalizerWrapper::Parse(std::string_view file) {
    auto texts = Dictionary<String, String>::New();
    while (!file.empty()) {
        const size_t end = file.find('\n');
        auto line = file.substr(0, end);
        file.remove_prefix(end == file.npos ? file.size() : end + 1);
        if (line.ends_with('\r') && end != file.npos) line.remove_suffix(1);
        if (line.starts_with("//")) continue;

        // A line can also separate its key and text by several "=", as in "key==text".
        const size_t keyEnd = line.find('=');
        const size_t textStart = keyEnd == line.npos ? line.npos : line.find_first_not_of('=', keyEnd);
        if (keyEnd == 0 || textStart == line.npos) continue;
        const auto text = String(line.substr(textStart)).Trim().Replace("\\n", "\n");
        texts.Set(String(line.substr(0, keyEnd)).Trim(), text);
    }
    return texts;
}

void LocalizerWrapper::Init(const String& fileName) {
    MainThread::CheckCurrent();
    std::string file;
    try {
        file = ReadFile(ProgramDataPath(String::Concat({"Strings/", fileName})));
    } catch (const FileNotFoundException&) {
        throw InvalidOperationException(
            Format("LocalizerWrapper: Cannot load Text Resource with name \"{0}\". It seems that file does not exist.",
                   fileName),
            ExceptionRef::Current());
    }
    auto texts = Parse(file);
    const std::lock_guard lock(_mutex);
    _locale = fileName;
    _texts = std::move(texts);
}

void LocalizerWrapper::AppendStrings(const Dictionary<String, String>& texts) {
    if (!texts) throw ArgumentNullException("appendDict");
    const std::lock_guard lock(_mutex);
    if (!_texts) throw InvalidOperationException("Localizer is not initialized.");
    for (const auto& [key, text] : texts) _texts.Set(key, text);
}

Ref<ILocalizationPolicy> LocalizerWrapper::NotFoundPolicy() const {
    const std::lock_guard lock(_mutex);
    return _policy;
}

void LocalizerWrapper::SetNotFoundPolicy(Ref<ILocalizationPolicy> policy) {
    if (!policy) throw ArgumentNullException("value");
    const std::lock_guard lock(_mutex);
    _policy.Swap(policy);
}

String LocalizerWrapper::Locale() const {
    const std::lock_guard lock(_mutex);
    return _locale;
}

/// Returns the text for a key. If there is none, the policy decides what the player sees instead.
String LocalizerWrapper::Localize(const String& key) {
    {  // Release the lock before the policy is asked, because that needs the lock too.
        const std::lock_guard lock(_mutex);
        if (!_texts) throw InvalidOperationException("Localizer is not initialized.");
        if (const String* text = _texts.Find(key)) return *text;
    }
    if (AppModel::IsActive()) Log.WarnFormat("Localizer: Cannot find localize key '{0}'", key);
    return NotFoundPolicy()->OnKeyNotFoundHandler(key);
}

/// Returns the text for a key, filled with the arguments. If the text is missing, empty or has an invalid format, the
/// policy decides what the player sees instead.
String LocalizerWrapper::LocalizeAll(const String& key, const FormatArg* args, size_t count) {
    const String format = Localize(key);
    if (!String::IsNullOrEmpty(format)) {
        try {
            return FormatHelper::Fill(_culture, format, args, count);
        } catch (const FormatException&) {
            Log.WarnFormat("Localizer: Invalid format. key: '{0}'", key);
        }
    }
    return NotFoundPolicy()->OnKeyNotFoundHandler(key);
}

}
