#include "extras/core/AcSearch.h"

#include "base/text/Utf8.h"

namespace vantrel {

/// Finds the keywords in the text, or only the first one if `onlyFirst` is true. Uses the Aho-Corasick algorithm, which
/// reads the text only once.
std::vector<AcSearchResult> AcSearch::Find(std::string_view text, bool onlyFirst) const {
    std::vector<AcSearchResult> found;
    std::vector<size_t> places;  // positions of the characters in bytes
    // Each node of the tree stands for the start of a keyword. For example, the keyword "she" has the nodes "s", "sh"
    // and "she". `node` shows which start of a keyword was just read: after the text "push", it is "sh". If several
    // nodes fit, it is the longest one.
    int32_t node = AcTree::Root;
    const Utf8::Characters characters(text);
    for (auto each = characters.begin(); each != characters.end(); ++each) {
        places.push_back(each.Place());
        node = _tree.Transit(node, *each);
        size_t end = each.Place();
        Utf8::Next(text, end);
        // Several keywords can end at this character. For example, the text "she" ends with the keywords "she" and
        // "he". So begin with the longest node, "she". Failure() then returns the next shorter one, "he". Stop when no
        // further keyword ends here, which means that MaxKeywordLength() is 0.
        for (int32_t match = node; _tree.MaxKeywordLength(match) > 0; match = _tree.Failure(match)) {
            const int32_t length = _tree.KeywordLength(match);
            if (!length) continue;  // this node is only the start of a keyword
            const auto start = places.size() - static_cast<size_t>(length);
            found.push_back({static_cast<int32_t>(start), text.substr(places[start], end - places[start])});
            if (onlyFirst) return found;
        }
    }
    return found;
}

}
