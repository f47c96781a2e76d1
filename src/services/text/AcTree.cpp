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

int32_t AcTree::Transite(int32_t node, char32_t c) const noexcept {
    for (;; node = _nodes[node].failure) {
        if (const int32_t next = Find(node, c); next >= 0) return next;
        if (node == Root) return Root;
    }
}

void AcTree::Add(std::string_view keyword) {
    int32_t node = Root;
    int32_t length = 0;
    for (const char32_t c : Utf8::Characters(keyword)) {
        ++length;
        int32_t next = Find(node, c);
        if (next < 0) {
            next = static_cast<int32_t>(_nodes.size());
            _nodes.emplace_back();
            auto& children = _nodes[node].children;
            children.insert(std::ranges::lower_bound(children, c, {}, &Child::character), {c, next});
        }
        node = next;
    }
    _nodes[node].keywordLength = _nodes[node].maxKeywordLength = length;
}

void AcTree::FindFailures() {
    // Process the nodes level by level, because the failure node is always on a higher level.
    std::vector<int32_t> level = {Root};
    for (size_t i = 0; i < level.size(); ++i) {
        const int32_t parent = level[i];
        for (const auto [character, child] : _nodes[parent].children) {
            level.push_back(child);
            if (parent == Root) continue;
            const int32_t failure = Transite(_nodes[parent].failure, character);
            _nodes[child].failure = failure;
            _nodes[child].maxKeywordLength = std::max(_nodes[child].keywordLength, _nodes[failure].maxKeywordLength);
        }
    }
}

}
