#include <gtest/gtest.h>

#include <cctype>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <string>
#include <string_view>

namespace vantrel {
namespace {

const char* const ListFile = "tests/data/questions.txt";

/// The functions and members that ask the player a question, and get what follows the answer. `Ask` and `Buy` of a
/// context aren't listed. Their types accept only commands and values that exist before the question. The others accept
/// any action.
constexpr std::string_view Questions[] = {"vantrel::Ask(",
                                          "Confirm(",
                                          "ConfirmJointAttack(",
                                          "ConfirmReplacement(",
                                          "ValidatePurchase(",
                                          "ValidateAttack(",
                                          "MissingResourcesPopup(",
                                          "CheckConsumption(",
                                          "CheckConstruction(",
                                          "ValidateGeneralState(",
                                          "OnOkCallback = ",
                                          "->Use = ",
                                          "ValidateSlotsAndExecute("};

std::string Read(const std::filesystem::path& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

/// Returns the text up to the end of the statement or of the brackets around it.
std::string_view RestOf(std::string_view text, size_t from) {
    int depth = 0;
    for (size_t at = from; at < text.size(); ++at) {
        const char c = text[at];
        if (c == '(' || c == '[' || c == '{') ++depth;
        const bool closes = c == ')' || c == ']' || c == '}';
        if (depth == 0 && (closes || c == ';')) return text.substr(from, at - from);
        if (closes) --depth;
    }
    return text.substr(from);
}

/// Returns the arguments that a function passes to questions, and the lambdas of the function that they name.
std::string WhatFollows(std::string_view function) {
    std::string follows;
    for (const auto question : Questions)
        for (size_t at = 0; (at = function.find(question, at)) != function.npos;)
            follows.append(RestOf(function, at += question.size())) += '\n';
    // Begin with the last lambda, because it can name the ones before it.
    static constexpr std::string_view Definition = " = [";
    for (size_t at = function.size(); !follows.empty() && (at = function.rfind(Definition, at)) != function.npos;
         --at) {
        size_t start = at;
        while (start > 0 && (std::isalnum(function[start - 1]) || function[start - 1] == '_')) --start;
        const std::regex named("\\b" + std::string(function.substr(start, at - start)) + "\\b");
        if (start < at && std::regex_search(follows, named))
            follows.append(RestOf(function, at + Definition.size() - 1)) += '\n';
        if (at == 0) break;
    }
    return follows;
}

/// Returns the reasons of the list by place, for example "screens/mail/ReportTabs.cpp SetEditMode".
std::map<std::string, std::string> ReadList() {
    std::map<std::string, std::string> list;
    std::ifstream file(ListFile);
    for (std::string line; std::getline(file, line);)
        if (const auto colon = line.find(": "); colon != line.npos && line[0] != '#')
            list[line.substr(0, colon)] = line.substr(colon + 2);
    return list;
}

TEST(Questions, WhatFollowsThemReadsNoScreen) {
    // The `Harmless` functions send a command that was made before the question, or they refresh or close the screen.
    static const std::regex Harmless("Do|Execute|Ask|Buy|Close|ClosePopup|MarkAsDirty|Reset");
    static const std::regex Use("(?:self->|(?:this|self\\.Get\\(\\)), &\\w+::|\\[(?:=, )?(?=this))(\\w+)");
    auto unused = ReadList();
    const auto listed = unused;
    std::set<std::string_view> unknown(std::begin(Questions), std::end(Questions));
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src/screens")) {
        if (entry.path().extension() != ".cpp") continue;
        const auto text = Read(entry.path());
        std::erase_if(unknown, [&](std::string_view question) { return text.find(question) != text.npos; });
        for (size_t start = 0, end = 0; end != text.npos; start = end + 3) {
            end = text.find("\n}\n", start);
            const auto follows = WhatFollows(std::string_view(text).substr(start, end - start));
            for (std::sregex_iterator use(follows.begin(), follows.end(), Use), none; use != none; ++use) {
                const auto member = (*use)[1].str();
                if (std::regex_match(member, Harmless)) continue;
                const auto place = entry.path().lexically_relative("src").string() + " " + member;
                unused.erase(place);
                EXPECT_TRUE(listed.contains(place))
                    << place
                    << " is used after a question, when the screen may show something else. Create the command "
                    << "before the question, or copy the selected values. If this is impossible, write the reason into "
                    << ListFile;
            }
        }
    }
    for (const auto& [place, reason] : unused)
        ADD_FAILURE() << "Remove this line from " << ListFile << ", because nothing needs it: " << place;
    for (const auto question : unknown)
        ADD_FAILURE() << "Nothing in src/screens is called \"" << question << "\" any more. Correct `Questions` above.";
}

}
}
