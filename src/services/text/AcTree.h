#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// A tree of keywords for the Aho-Corasick algorithm, which finds all keywords in a single pass. Positions and lengths
/// are in characters.
class AcTree {
public:
    /// `keywords` can be null. Then nothing is found.
    explicit AcTree(const List<String>& keywords);

    static constexpr int32_t Root = 0;

    /// Returns the child node for this character, or -1.
    int32_t Find(int32_t node, char32_t c) const noexcept;
    /// Returns the next node for this character. If there is no child node, continues with the longest suffix that
    /// starts a keyword.
    int32_t Transite(int32_t node, char32_t c) const noexcept;
    /// Returns the length of the keyword that ends at this node, or 0 if there is none.
    int32_t KeywordLength(int32_t node) const noexcept { return _nodes[node].keywordLength; }
    /// Returns the length of the longest keyword that is a suffix of this node's text, or 0 if there is none.
    int32_t MaxKeywordLength(int32_t node) const noexcept { return _nodes[node].maxKeywordLength; }
    /// Returns the node of the longest suffix that starts a keyword. For example, "she" can lead to "he". For the root,
    /// returns the root.
    int32_t Failure(int32_t node) const noexcept { return _nodes[node].failure; }

private:
    struct Child {
        char32_t character;
        int32_t node;
    };
    struct Node {
        std::vector<Child> children;  // sorted by character
        int32_t failure = Root;
        int32_t keywordLength = 0;
        int32_t maxKeywordLength = 0;
    };

    void Add(std::string_view keyword);
    void FindFailures();

    std::vector<Node> _nodes;
};

}
