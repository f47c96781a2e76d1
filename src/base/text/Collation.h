#pragma once

#include <cstdint>
#include <string_view>

namespace vantrel {

class Culture;

/// The order in which a language lists texts, for what the player sees sorted: "Änne" stands between "Anna" and
/// "Bernd". Made once for a sort. Everything else compares texts with `<`.
class Collation {
public:
    enum class Case : uint8_t { Heed, Ignore };

    explicit Collation(const Culture& culture, Case letterCase = Case::Heed);
    ~Collation();
    Collation(const Collation&) = delete;
    Collation& operator=(const Collation&) = delete;

    /// Below, at or above 0.
    int Compare(std::string_view a, std::string_view b) const;

private:
    void* _collator;
};

}
