/*
 * Compares the text files in data/Strings with the places that use their keys and with each other.
 * Keys are gathered in two ways: string literals with known beginnings from the files in src, and
 * fields and marked passages from the YAML templates in data/Resources. Other tests keep the files
 * sorted, the translations in step with English, and old names out. All paths are relative to the
 * working directory, and each test parses the files anew, so the tests share no state and can run
 * in any order.
 */
#include <yaml-cpp/yaml.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

#include "services/text/LocalizerWrapper.h"
#include "system/FileAccess.h"

namespace vantrel {
namespace {

/// The keys of texts in a template, each with its line.
class TemplateKeys {
public:
    // The root has neither a component nor a member, so a scalar there can only yield keys between
    // dollar signs.
    explicit TemplateKeys(const std::filesystem::path& file) { Visit(YAML::LoadFile(file), "", ""); }

    std::vector<std::pair<std::string, int>> all;

private:
    // Walks down the tree and remembers the nearest key that holds a map as the component, and the
    // last key that holds something else as the member. A suffix from '#' on is dropped: below
    // "UUILocalize#2", the entry "Key: forms-ok" is read with the component "UUILocalize" and the
    // member "Key". Items of a sequence keep the names of the sequence, so maps in a list still
    // belong to the component around them.
    void Visit(const YAML::Node& node, const std::string& component, const std::string& member) {
        if (node.IsScalar()) return Read(node, component, member);
        if (node.IsSequence())
            for (const auto& item : node) Visit(item, component, member);
        if (node.IsMap())
            for (const auto& entry : node) {
                const auto name = entry.first.Scalar();
                // A nested map replaces the component and clears the member, so a "Key" deeper
                // inside another map isn't taken for a key of the outer component.
                if (entry.second.IsMap())
                    Visit(entry.second, name.substr(0, name.find('#')), "");
                else
                    Visit(entry.second, component, name);
            }
    }
    // Takes the whole scalar as a key if its place says so, and otherwise collects what stands
    // between pairs of dollar signs.
    void Read(const YAML::Node& node, const std::string& component, const std::string& member) {
        const auto& text = node.Scalar();
        // The parser counts lines from 0, editors from 1.
        const auto add = [&](const std::string& key) { all.emplace_back(key, node.Mark().line + 1); };
        const bool isKey = (component == "UUILocalize" && member == "Key") || member == "LocalizeKey" ||
                           (component.starts_with("UUIMultiLocalize") && member == "Values") ||
                           // The steps of the tutorial and the help of screens.
                           ((component == "State" || component == "WizardFormHelper") && member == "Text");
        // An empty field means that no text is chosen. It isn't reported as a missing key.
        if (isKey && !text.empty()) return add(text);
        // "Left: $forms-common-level$": see `TextBinding::LocalizeFormat`.
        for (size_t open = text.find('$'); open != text.npos;) {
            // In "Left: $forms-common-level$", the signs are at 6 and 25, so the key has 25 - 6 -
            // 1 = 18 characters from position 7. A sign without a partner ends the search, because
            // it is plain text such as a price.
            const auto close = text.find('$', open + 1);
            if (close == text.npos) return;
            // Two signs side by side enclose nothing and give no key.
            if (close > open + 1) add(text.substr(open + 1, close - open - 1));
            // The search goes on behind the closing sign. Otherwise that sign would open a pair
            // with the next one, and the plain text between two keys would count as a key.
            open = text.find('$', close + 1);
        }
    }
};

TEST(TextsTest, ThereIsOneForEachKeyInTheProgram) {
    const auto texts = LocalizerWrapper::Parse(ReadFile("data/Strings/en"));
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        const std::string code = ReadFile(String(entry.path().string()));
        // The quote in front belongs to each pattern, so only literals that begin with such an
        // area match, not ones that have it in the middle. A key with a new beginning must be
        // added here to be checked.
        for (const std::string_view area : {"\"forms-", "\"model-", "\"common-", "\"notification-", "\"noification-",
                                            "\"command-", "\"controls-", "\"popups-", "\"popup-", "\"alerts-"})
            for (size_t at = code.find(area); at != code.npos; at = code.find(area, at + 1)) {
                // The key runs from behind the opening quote up to the next quote.
                const String key = code.substr(at + 1, code.find('"', at + 1) - at - 1);
                // The code adds the end of the key.
                if (key.EndsWith("-") || key.EndsWith("-{0}")) continue;
                EXPECT_TRUE(texts.ContainsKey(key)) << key.View() << " in " << entry.path();
            }
    }
}

TEST(TextsTest, ThereIsOneForEachKeyInTheTemplates) {
    const auto texts = LocalizerWrapper::Parse(ReadFile("data/Strings/en"));
    size_t count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("data/Resources")) {
        if (entry.path().extension() != ".yaml") continue;
        for (const auto& [key, line] : TemplateKeys(entry.path()).all) {
            EXPECT_TRUE(texts.ContainsKey(String(key))) << entry.path().string() << ":" << line << ": " << key;
            ++count;
        }
    }
    // A change to the templates' form that makes the reader overlook most keys would otherwise let
    // the test pass.
    EXPECT_GT(count, 1000u);
}

/// The languages in data/Strings, such as "en".
static std::vector<std::string> Languages() {
    // Files with an extension, such as README.md, aren't languages.
    std::vector<std::string> languages;
    for (const auto& entry : std::filesystem::directory_iterator("data/Strings"))
        if (!entry.path().has_extension()) languages.push_back(entry.path().filename());
    return languages;
}

TEST(TextsTest, KeysAreInAlphabeticalOrderAndUnique) {
    for (const auto& language : Languages()) {
        std::ifstream file("data/Strings/" + language);
        // The empty string sorts before any key, so the first key passes.
        std::string previous;
        int number = 0;
        for (std::string line; std::getline(file, line);) {
            ++number;
            if (line.empty() || line.starts_with("//")) continue;
            const String key = line.substr(0, line.find('='));
            // The order ignores case, so keys that differ only in case count as duplicates too.
            const std::string current(key.ToLower().View());
            // Strictly less covers both rules at once: an equal key is a duplicate, a smaller one
            // is out of order.
            EXPECT_LT(previous, current) << "data/Strings/" << language << ":" << number << ": " << key.View();
            previous = current;
        }
        // A file that can't be opened gives no lines and would otherwise pass.
        EXPECT_GT(number, 0) << language;
    }
}

/// The places of the values in a text, such as "{0}".
static std::set<std::string> PlaceholdersOf(const String& text) {
    // The closing brace isn't part of the match, so "{0}" and "{0:N1}" both give "{0" and a
    // translation may choose another format.
    static const std::regex Placeholder(R"(\{\d+)");
    // The iterators point into this copy, so it must live until the set is built. As a set, the
    // result ignores order and repetition: "{1} of {0}" fits "{0} of {1}".
    const std::string all(text.View());
    return {std::sregex_token_iterator(all.begin(), all.end(), Placeholder), {}};
}

TEST(TextsTest, TranslationsFitTheEnglishTexts) {
    const auto english = LocalizerWrapper::Parse(ReadFile("data/Strings/en"));
    for (const auto& language : Languages()) {
        const auto file = "data/Strings/" + language;
        const auto texts = LocalizerWrapper::Parse(ReadFile(String(file)));
        for (const auto& [key, text] : texts) {
            const auto place = file + ": " + std::string(key.View());
            // Uneven braces are an error even where the placeholders agree, as in "{0} of {1",
            // whose numbers are both found.
            EXPECT_EQ(std::ranges::count(text.View(), '{'), std::ranges::count(text.View(), '}')) << place;
            if (const auto* original = english.Find(key))
                EXPECT_EQ(PlaceholdersOf(text), PlaceholdersOf(*original)) << place;
            else
                ADD_FAILURE() << place << ": There is no English text.";
        }
        if (language != "de") continue;  // Other translations can be incomplete.
        for (const auto& [key, text] : english) EXPECT_TRUE(texts.ContainsKey(key)) << file << ": " << key.View();
    }
}

/// Finds old names in the texts. The glossary in data/Strings/README.md has the current names.
TEST(TextsTest, OldNamesDontComeBack) {
    const auto read = [](const char* file) { return LocalizerWrapper::Parse(ReadFile(file)); };
    const auto check = [](String text, std::initializer_list<const char*> names) {
        // The text is lowered but the names aren't, so a name in these lists must be in lower case
        // to be found. It is also found inside longer words.
        for (const char* name : names) EXPECT_FALSE(text.ToLower().Contains(name)) << text.View() << ": " << name;
    };
    const auto checkEnglish = [&](String text) {
        check(text,
              {"outer place", "annex", "robber", "spoils", "recon", "prize", "curse", "city of the future", "anew",
               "future troops", "topazes", "dismantler", "e-mail"});
    };
    const auto checkGerman = [&](String text) {
        check(text,
              {"spähtrupp", "entsatz", "ressource", "außenplatz", "zeichnung", "abonnement", "prämie", "baumeister",
               "raubz", "befallsherd"});
    };
    for (const auto& [key, text] : read("data/Strings/en")) checkEnglish(text);
    for (const auto& [key, text] : read("data/Strings/de")) checkGerman(text);
    // Here the key is itself the English text and the value is the German one, so both sides are
    // checked.
    for (const auto& [english, german] : read("sandbox/texts/de")) checkEnglish(english), checkGerman(german);
}

}
}
