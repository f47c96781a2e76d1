#include "services/text/AcTree.h"

#include <algorithm>

#include "base/text/Utf8.h"

namespace vantrel {

AcTree::AcTree(const List<String>& keywords) : _nodes(1) {
    if (!keywords) return;
    for (const String& keyword : keywords) Add(keyword);
    FindFailures();
}

int32_t AcTree::Find(int32_t node, char32_t c) const noexcept {
    const auto& children = _nodes[node].children;
    const auto child = std::ranges::lower_bound(children, c, {}, &Child::character);
    return child != children.end() && child->character == c ? child->node : -1;
}

int32_t AcTree::Transit(int32_t node, char32_t c) const noexcept {
    for (;; node = _nodes[node].failure) {
        if (const int32_t next = Find(node, c); next >= 0) return next;
        if (node == Root) return Root;
    }
}

/// Adds a keyword to the tree, with one node for each character. Keywords with the same start share the nodes of this
/// start.
void AcTree::Add(std::string_view keyword) {
    int32_t node = Root;
    int32_t length = 0;
    for (const char32_t c : Utf8::Characters(keyword)) {
        ++length;
        int32_t next = Find(node, c);
        if (next < 0) {
            next = static_cast<int32_t>(_nodes.size());
            _nodes.emplace_back();
            // Keep the children sorted by their character, so that Find() can use a binary search.
            auto& children = _nodes[node].children;
            children.insert(std::ranges::lower_bound(children, c, {}, &Child::character), {c, next});
        }
        node = next;
    }
    _nodes[node].keywordLength = _nodes[node].maxKeywordLength = length;
}

/// Sets the failure node of each node. A search continues there if the next character doesn't fit. For example, the
/// keywords are "she" and "hers", and the text is "shers". After "she", the next character "r" doesn't fit. The failure
/// node of "she" is "he", and from there the search finds "hers". A failure node is always the longest end of the
/// node's text that also starts a keyword.
void AcTree::FindFailures() {
    // The failure node of a node is always closer to the root. So process the nodes level by level, starting with the
    // root. Then the failure nodes that are needed are already known.
    std::vector<int32_t> queue = {Root};
    for (size_t i = 0; i < queue.size(); ++i) {
        const int32_t parent = queue[i];
        for (const auto [character, child] : _nodes[parent].children) {
            queue.push_back(child);
            if (parent == Root) continue;  // the failure node of a single character is the root
            const int32_t failure = Transit(_nodes[parent].failure, character);
            _nodes[child].failure = failure;
            _nodes[child].maxKeywordLength = std::max(_nodes[child].keywordLength, _nodes[failure].maxKeywordLength);
        }
    }
}

}
