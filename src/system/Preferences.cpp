#include "system/Preferences.h"

#include <charconv>
#include <mutex>

#include "base/Dictionary.h"
#include "base/Number.h"
#include "system/FileAccess.h"
#include "system/Files.h"
#include "system/Threads.h"

namespace vantrel {

namespace {

// Each value has one line: its type (s, f, i), the key, a tab, and the value. Tabs, line breaks and backslashes in
// texts are escaped with a backslash.

/// Appends a text. Replaces characters that have a meaning in the file: a tab becomes "\t", a line break "\n".
void WriteEscaped(std::string& to, std::string_view text) {
    for (const char c : text) {
        if (c == '\\')
            to += "\\\\";
        else if (c == '\t')
            to += "\\t";
        else if (c == '\n')
            to += "\\n";
        else
            to += c;
    }
}

/// Restores a text that WriteEscaped() has written.
std::string ReadEscaped(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            result += text[i];
            continue;
        }
        const char escaped = text[++i];
        if (escaped == 't')
            result += '\t';
        else if (escaped == 'n')
            result += '\n';
        else
            result += escaped;
    }
    return result;
}

struct Preference {
    static constexpr bool IsPlainMemory = true;

    char Kind = 's';
    int32_t Int = 0;
    float Float = 0;
    String Text;

    bool operator==(const Preference&) const = default;
};

using Values = Dictionary<String, Preference>;

/// Returns the content of the file with these preferences. Each value has one line: its type (s, f or i for text, float
/// and integer), the key, a tab, and the value.
std::string ToText(const Values& values) {
    std::string data;
    for (const auto& [key, value] : values) {
        data += value.Kind;
        WriteEscaped(data, key);
        data += '\t';
        if (value.Kind == 's')
            WriteEscaped(data, value.Text.ViewOrEmpty());
        else
            data += (value.Kind == 'f' ? ToRoundTripString(value.Float) : vantrel::ToString(value.Int)).View();
        data += '\n';
    }
    return data;
}

/// Reads a line that ToText() has written, and adds its value to `to`. Returns false if the line is damaged.
bool ReadLine(std::string_view line, Values& to) {
    const size_t tab = line.find('\t');
    if (tab == line.npos || tab == 0) return false;
    const auto text = line.substr(tab + 1);
    Preference value{.Kind = line[0]};
    const auto tryReadNumber = [&](auto& number) {
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        return error == std::errc() && end == text.data() + text.size();
    };
    if (value.Kind == 's') {
        value.Text = ReadEscaped(text);
    } else {
        const bool isNumber =
            (value.Kind == 'f' && tryReadNumber(value.Float)) || (value.Kind == 'i' && tryReadNumber(value.Int));
        if (!isNumber) return false;
    }
    to.Set(ReadEscaped(line.substr(1, tab - 1)), value);
    return true;
}

class FilePreferences : public Implements<Object, IPreferences> {
public:
    explicit FilePreferences(const String& path) : _path(path) {
        DeleteUnfinished(path);
        std::string data;
        try {
            data = ReadFile(path);
        } catch (const FileNotFoundException&) {
            return;  // nothing was saved yet
        }
        for (std::string_view rest = data; !rest.empty();) {
            const auto line = rest.substr(0, rest.find('\n'));
            rest.remove_prefix(std::min(rest.size(), line.size() + 1));
            if (!ReadLine(line, _values) && _damagedFile.empty()) _damagedFile = data;
        }
    }
    ~FilePreferences() override { RunGuarded([this] { Save(); }); }

    bool Contains(const String& key) const override {
        const std::lock_guard lock(_mutex);
        return _values.ContainsKey(key);
    }
    String GetString(const String& key) const override {
        const auto value = Find(key, 's');
        return value.Text.IsNull() ? "" : value.Text;
    }
    float GetFloat(const String& key) const override { return Find(key, 'f').Float; }
    int32_t GetInt(const String& key) const override { return Find(key, 'i').Int; }
    void SetString(const String& key, const String& value) override { Set(key, {.Kind = 's', .Text = value}); }
    void SetFloat(const String& key, float value) override { Set(key, {.Kind = 'f', .Float = value}); }
    void SetInt(const String& key, int32_t value) override { Set(key, {.Kind = 'i', .Int = value}); }

    void Delete(const String& key) override {
        const std::lock_guard lock(_mutex);
        if (_values.Remove(key)) _isChanged = true;
    }
    void DeleteAll() override {
        const std::lock_guard lock(_mutex);
        if (_values.Count() == 0) return;
        _values.Clear();
        _isChanged = true;
    }

    void Save() override {
        const std::lock_guard saving(_saving);  // prevents that an older state replaces a newer one
        std::string data;
        {
            const std::lock_guard lock(_mutex);
            if (!_isChanged) return;
            data = ToText(_values);
            _isChanged = false;
        }
        try {
            if (!_damagedFile.empty()) WriteFile(_path + ".damaged", _damagedFile, Keeping::Replace);
            _damagedFile.clear();
            WriteFile(_path, data, Keeping::ReplaceForGood);
        } catch (...) {
            const std::lock_guard lock(_mutex);
            _isChanged = true;
            throw;
        }
    }

private:
    Preference Find(const String& key, char kind) const {
        const std::lock_guard lock(_mutex);
        const auto value = _values.GetValueOrDefault(key);
        return value.Kind == kind ? value : Preference();
    }
    void Set(const String& key, Preference value) {
        if (key.IsNull()) throw ArgumentNullException("key");
        const std::lock_guard lock(_mutex);
        if (const auto* held = _values.Find(key); held && *held == value) return;
        _values.Set(key, std::move(value));
        _isChanged = true;
    }

    const String _path;
    std::mutex _saving;
    std::string _damagedFile;  // the content of a damaged file, until Save() has stored a copy of it
    mutable std::mutex _mutex;
    Values _values = Values::New();
    bool _isChanged = false;  // true if there are changes that aren't saved yet
};

}

Ref<IPreferences> OpenPreferences(const String& path) { return New<FilePreferences>(path); }

}
