#pragma once

#include "services/text/AcTree.h"

namespace vantrel {

struct AcSearchResult {
    int32_t Index = -1;  // in characters; -1: nothing found
    String Keyword = "";
};

/// Finds many keywords in a text at once, overlapping ones too.
class AcSearch {
public:
    explicit AcSearch(const List<String>& keywords) : _tree(keywords) {}

    /// By where they end, longer ones first.
    std::vector<AcSearchResult> FindAll(std::string_view text) const { return Find(text, false); }
    AcSearchResult FindFirst(std::string_view text) const {
        const auto found = Find(text, true);
        return found.empty() ? AcSearchResult() : found.front();
    }
    bool ContainsAny(std::string_view text) const { return !Find(text, true).empty(); }

private:
    std::vector<AcSearchResult> Find(std::string_view text, bool onlyFirst) const;

    AcTree _tree;
};

}
