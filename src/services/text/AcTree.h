#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// Keywords as a tree of their characters, in which a text finds them all in one pass (Aho and Corasick's). Places and
/// lengths count characters.
class AcTree {
public:
    /// An absent list gives a tree that finds nothing.
    explicit AcTree(const List<String>& keywords);

    static constexpr int32_t Root = 0;

    /// The node that a character leads to, or -1.
    int32_t Find(int32_t node, char32_t c) const noexcept;
    /// The same, going back to the longest end of what was read that begins a keyword.
    int32_t Transite(int32_t node, char32_t c) const noexcept;
    /// Of the keyword that is this node's whole path; 0 for none.
    int32_t KeywordLength(int32_t node) const noexcept { return _nodes[node].keywordLength; }
    /// Of the longest keyword that ends here; 0 for none.
    int32_t MaxKeywordLength(int32_t node) const noexcept { return _nodes[node].maxKeywordLength; }
    /// Where the next shorter keywords that end here are to be found; the root's is itself.
    int32_t Failure(int32_t node) const noexcept { return _nodes[node].failure; }

private:
    struct Child {
        char32_t character;
        int32_t node;
    };
    struct Node {
        std::vector<Child> children;  // by their characters
        int32_t failure = Root;
        int32_t keywordLength = 0;
        int32_t maxKeywordLength = 0;
    };

    void Add(std::string_view keyword);
    void FindFailures();

    std::vector<Node> _nodes;
};

}
