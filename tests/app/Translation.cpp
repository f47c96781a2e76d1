/*
 * Translates English interface text by trying ever looser ways of matching it against string
 * tables. `Translations` picks a `Language` by the first two letters of the locale and keeps both
 * the language and each answer for later calls. `Language` sorts its texts into whole texts and
 * templates when it is built; `Find` then looks for the exact text, a list of names, matching
 * templates and finally known fragments. Template values and single sentences go back through
 * `Find`, so translations can nest. `Find` always yields at least one entry, which its recursive
 * calls rely on.
 */
#include "app/Translation.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <map>

#include "base/text/Culture.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

namespace {

/// Reads a file with lines "key=text".
std::map<std::string, std::string> ReadTable(const std::string& file) {
    std::map<std::string, std::string> table;
    // A file that can't be opened gives an empty table, because the first `getline` fails. A line
    // is split at its first '=', so the text may contain more of them. Lines without '=' are
    // skipped, and a repeated key keeps its last text.
    std::ifstream lines(VANTREL_SOURCE_DIR "/" + file);
    for (std::string line; std::getline(lines, line);)
        if (const auto end = line.find('='); end != line.npos) table[line.substr(0, end)] = line.substr(end + 1);
    return table;
}

// Bytes from 128 up count as letters, so the UTF-8 bytes of a letter such as "ä" stay together.
// The cast keeps negative `char` values away from `isalnum`, which isn't defined for them.
bool IsInWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || static_cast<unsigned char>(c) >= 128; }
bool IsInNumber(char c) { return std::isdigit(static_cast<unsigned char>(c)) || c == ',' || c == '.'; }

/// A text with placeholders, such as "{0} of {1}". `fixed` contains the words around the placeholders, and `places` the
/// numbers of the placeholders.
struct Template {
    std::vector<std::string> fixed;
    std::vector<size_t> places;
    String own;

    Template(std::string_view english, const std::string& own) : own(own) {
        // There is one more fixed part than there are placeholders: "{0} of {1}" gives "", " of "
        // and "". The `<=` allows the last, empty part after a closing brace, and `Match` relies
        // on it when it reads `fixed[i + 1]`.
        for (size_t at = 0; at <= english.size();) {
            const size_t open = std::min(english.find('{', at), english.size());
            fixed.emplace_back(english.substr(at, open - at));
            if (open == english.size()) break;
            // Placeholders for words, such as {0:point|points}, are ignored.
            places.push_back(english[open + 2] == '}' ? static_cast<size_t>(english[open + 1] - '0') : Nothing);
            at = english.find('}', open) + 1;
        }
    }
    static constexpr size_t Nothing = 10;

    /// Returns the values of the placeholders in a text. Returns an empty list if the text doesn't match.
    std::vector<std::string> Match(std::string_view text) const {
        size_t letters = 0;
        for (const auto& each : fixed) letters += static_cast<size_t>(std::ranges::count_if(each, IsInWord));
        // Without two letters or digits in its fixed parts, a template such as "{0}: {1}" would
        // match almost any text. The rule also makes each value shorter than the text, so the
        // recursion through `Find` ends.
        if (letters < 2 || !text.starts_with(fixed.front()) || !text.ends_with(fixed.back())) return {};
        std::vector<std::string> found;
        size_t start = fixed.front().size();
        for (size_t i = 0; i < places.size(); ++i) {
            const bool isLast = i + 1 == places.size();
            // The last value reaches back from the end of the text, while the others stop where
            // their following fixed part occurs next. The search begins at `start + 1`, so no
            // value is empty. For "{0} of {1}" and "3 of 10", `found` becomes "3" and "10".
            const size_t end = isLast ? text.size() - fixed.back().size() : text.find(fixed[i + 1], start + 1);
            if (end == text.npos || end <= start) return {};
            if (places[i] != Nothing) {
                found.resize(std::max(found.size(), places[i] + 1));
                found[places[i]] = text.substr(start, end - start);
            }
            start = end + fixed[i + 1].size();
        }
        return found;
    }
};

class Language {
public:
    explicit Language(const std::string& name) {
        const auto own = ReadTable("data/Strings/" + name);
        // Pairs the two languages by key. The table read after this loop needs no pairing, as its
        // keys are the English texts themselves.
        for (const auto& [key, english] : ReadTable("data/Strings/en")) {
            if (const auto text = own.find(key); text != own.end()) Add(english, text->second);
        }
        for (const auto& [english, text] : ReadTable("sandbox/texts/" + name)) Add(english, text);
    }

    std::vector<std::string> Find(const std::string& english) const {
        std::vector<std::string> all;
        const auto [first, last] = _whole.equal_range(english);
        for (auto each = first; each != last; ++each) all.push_back(each->second);
        if (!all.empty()) return all;
        if (const auto names = ByNames(english); !names.empty()) return {names};
        for (const auto& each : _templates) {
            const auto found = each.Match(english);
            if (found.empty()) continue;
            all.push_back(Fill(each.own, found, [this](const auto& text) { return Find(text).front(); }));
            all.push_back(Fill(each.own, found, [this](const auto& text) { return ByParts(text); }));
        }
        // Translates the sentences one by one, and an unknown sentence by its parts.
        const size_t end = english.find(". ");
        all.push_back(end == english.npos
                          ? ByParts(english)
                          : Find(english.substr(0, end + 1)).front() + " " + Find(english.substr(end + 2)).front());
        return all;
    }

private:
    void Add(const std::string& english, const std::string& own) {
        // A text such as "{0}{1:, defence *}" has an optional part. It is added with and without this part.
        for (size_t star = english.find('*'); star != english.npos; star = english.find('*', star + 1)) {
            const size_t open = english.rfind('{', star);
            if (open == english.npos || english.find('}', open) < star) continue;
            // The item is the brace with its digit, such as "{1". The same choice is made in both
            // languages, and the recursion goes on until no optional part is left.
            const auto item = english.substr(open, 2);
            Add(Resolve(english, item, true), Resolve(own, item, true));
            return Add(Resolve(english, item, false), Resolve(own, item, false));
        }
        if (english.find('{') == english.npos)
            _whole.emplace(english, own);
        else
            _templates.emplace_back(english, own);
    }

    /// Replaces the optional part "{1:, defence *}" of a text by ", defence {1}", or removes it.
    static std::string Resolve(std::string text, const std::string& item, bool isThere) {
        const size_t open = text.find(item + ":"), star = text.find('*', open), end = text.find('}', open);
        if (open == text.npos || star > end) return text;
        const auto before = text.substr(open + 3, star - open - 3), after = text.substr(star + 1, end - star - 1);
        return text.replace(open, end + 1 - open, isThere ? before + item + "}" + after : "");
    }

    static std::string Fill(const String& own, const std::vector<std::string>& found, auto translate) {
        std::vector<std::string> texts;
        for (const auto& each : found) texts.push_back(translate(each));
        std::vector<FormatArg> arguments;
        for (size_t i = 0; i < found.size(); ++i) {
            auto digits = found[i];
            std::erase(digits, ',');
            // A plain whole number is passed as a number, so that the culture formats it: "1,000"
            // becomes 1000. "2.5" keeps its point and is passed as translated text.
            const bool isNumber = !digits.empty() && digits.find_first_not_of("0123456789") == digits.npos;
            arguments.push_back(isNumber ? FormatArg(std::stoll(digits)) : FormatArg(texts[i]));
        }
        const auto& culture = Localizer::Instance()->CurrentCulture();
        return std::string(FormatHelper::Fill(culture, own, arguments.data(), arguments.size()).View());
    }

    /// Translates a list of names, such as "Uranium, Titanite". Returns "" if a name is unknown.
    std::string ByNames(const std::string& english) const {
        std::string names;
        for (size_t at = 0; at < english.size();) {
            const size_t end = std::min(english.find(", ", at), english.size());
            const auto name = _whole.find(english.substr(at, end - at));
            if (name == _whole.end()) return {};
            names += (at > 0 ? ", " : "") + name->second;
            at = end + 2;
        }
        return names;
    }

    /// Replaces the longest known parts of a text by their translations, and writes numbers as in the player's
    /// language.
    std::string ByParts(const std::string& english) const {
        const auto& signs = Localizer::Instance()->CurrentCulture().Numbers;
        std::string text;
        for (size_t at = 0; at < english.size();) {
            size_t end = english.size();
            // A part may not end inside a word, or "Raid" would be replaced within "Raids". The
            // search starts with the longest part, so a known phrase wins over its first word.
            const auto isWhole = [&] {
                return end == english.size() || !IsInWord(english[end]) || !IsInWord(english[end - 1]);
            };
            while (end > at && !(isWhole() && _whole.contains(english.substr(at, end - at)))) --end;
            if (end > at) {
                text += _whole.find(english.substr(at, end - at))->second;
                at = end;
                continue;
            }
            if (english[at] == '%') {
                text += Localized("forms-global-variableWithPercentage", "").View();
                ++at;
                continue;
            }
            // An unknown word or number is copied as one run, so the next search never starts
            // inside it. A separator is only exchanged if another character of a number follows:
            // in "1,000." the comma changes and the final point stays.
            const auto belongs = IsInNumber(english[at]) ? &IsInNumber : &IsInWord;
            do {
                const char c = english[at++];
                const bool isSign = belongs == &IsInNumber && at < english.size() && IsInNumber(english[at]);
                if (isSign && c == ',')
                    text += signs.GroupSeparator.View();
                else if (isSign && c == '.')
                    text += signs.DecimalSeparator.View();
                else
                    text += c;
            } while (at < english.size() && belongs(english[at - 1]) && belongs(english[at]));
        }
        return text;
    }

    std::multimap<std::string, std::string> _whole;
    std::vector<Template> _templates;
};

}

std::vector<std::string> Translations(std::string_view english) {
    const std::string name(Localizer::Instance()->Locale().View().substr(0, 2));
    if (name == "en") return {std::string(english)};
    static std::map<std::string, Language> languages;
    const auto language = languages.try_emplace(name, name).first;
    static std::map<std::pair<std::string, std::string>, std::vector<std::string>> known;
    // An empty list marks a text that hasn't been looked up yet. The English text added below
    // keeps a finished list from being empty.
    auto& found = known[{name, std::string(english)}];
    if (found.empty()) {
        found = language->second.Find(std::string(english));
        found.emplace_back(english);  // names of players and alliances aren't translated
    }
    return found;
}

}
