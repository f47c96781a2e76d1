#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// A tree of keywords for the Aho-Corasick algorithm, which finds all of them in a single pass over a text. Each node
/// stands for the first characters of a keyword: for "he", the tree has the nodes "h" and "he". Lengths are in
/// characters.
class AcTree {
public:
    /// `keywords` can be null. Then nothing is found.
    explicit AcTree(const List<String>& keywords);

    static constexpr int32_t Root = 0;

    /// Returns the child node for this character, or -1.
    int32_t Find(int32_t node, char32_t c) const noexcept;
    /// Returns the node to which a search moves from `node` when it reads the character `c`. If `node` has no child for
    /// `c`, looks for one at the Failure() node, and so on up to the root.
    int32_t Transit(int32_t node, char32_t c) const noexcept;
    /// Returns the length of the node's text if this text is a whole keyword, or 0 if it is only the start of one.
    int32_t KeywordLength(int32_t node) const noexcept { return _nodes[node].keywordLength; }
    /// Returns the length of the longest keyword at the end of the node's text, or 0 if there is none. For example,
    /// "she" ends with the keyword "he".
    int32_t MaxKeywordLength(int32_t node) const noexcept { return _nodes[node].maxKeywordLength; }
    /// Returns the node at which a search continues if this node has no child for the next character. It is the longest
    /// end of this node's text that also starts a keyword: "she" can lead to "he". Without such an end, it is the root.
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
