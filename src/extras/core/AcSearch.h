#pragma once

#include "services/text/AcTree.h"

namespace vantrel {

struct AcSearchResult {
    int32_t Index = -1;  // in characters; -1 if nothing was found
    String Keyword = "";
};

/// Finds many keywords in a text at the same time. Also finds overlapping keywords.
class AcSearch {
public:
    explicit AcSearch(const List<String>& keywords) : _tree(keywords) {}

    /// Returns the results sorted by their end. If several keywords end at the same position, the longest comes first.
    std::vector<AcSearchResult> FindAll(std::string_view text) const { return Find(text, /*onlyFirst=*/false); }
    AcSearchResult FindFirst(std::string_view text) const {
        const auto found = Find(text, /*onlyFirst=*/true);
        return found.empty() ? AcSearchResult() : found.front();
    }
    bool ContainsAny(std::string_view text) const { return !Find(text, /*onlyFirst=*/true).empty(); }

private:
    std::vector<AcSearchResult> Find(std::string_view text, bool onlyFirst) const;

    AcTree _tree;
};

}
