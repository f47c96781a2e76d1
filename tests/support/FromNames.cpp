#include "support/FromNames.h"

#include <stdexcept>
#include <vector>

namespace vantrel {

/// Returns the member that has this name in the code. Throws if there is none, or if it isn't part of the JSON.
static const MemberInfo& FindMember(const TypeInfo& type, const std::string& name) {
    const auto* member = type.FindMember(name);
    if (member && !member->json.empty()) return *member;
    std::string message = std::string(type.Name()) + " has no member \"" + name + "\" in JSON.";
    for (const auto* owner = &type; owner; owner = owner->base)
        for (const auto& other : owner->members)
            if (other.json == name) message += std::string(" Write \"") + other.name + "\".";
    throw std::invalid_argument(message);
}

std::string NamesToJson(std::string_view text, const TypeInfo& type) {
    std::string json;
    std::vector<const TypeInfo*> parents = {&type};  // the types of the records and lists around the current position
    const auto* next = &type;                        // the type of the next value; null before the name of a member
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] == '"') {
            const size_t start = ++at;
            while (at < text.size() && text[at] != '"') at += text[at] == '\\' ? 2 : 1;
            std::string word(text.substr(start, at - start));
            if (!next) {
                const auto& member = FindMember(*parents.back(), word);
                word = member.json;
                next = member.type;
            }
            json += '"' + word + '"';
            continue;
        }
        json += text[at];
        switch (text[at]) {
        case '{':
        case '[':
            while (next && next->kind == TypeKind::Optional) next = next->element;
            if (!next) throw std::invalid_argument("A record begins in place of a name: " + json);
            parents.push_back(next);
            next = next->element;
            break;
        case '}':
        case ']':
            if (parents.size() > 1) parents.pop_back();
            break;
        case ',': next = parents.back()->element; break;
        default: break;
        }
    }
    return json;
}

}
