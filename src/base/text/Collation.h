#pragma once

#include <cstdint>
#include <string_view>

namespace vantrel {

class Culture;

/// Compares texts in the alphabetical order of a language, for lists that players see: in German, "Änne" is between
/// "Anna" and "Bernd". Creating a Collation is slow, so use one for a whole sort. For everything else, compare texts
/// with `<`.
class Collation {
public:
    enum class Case : uint8_t { Heed, Ignore };

    explicit Collation(const Culture& culture, Case letterCase = Case::Heed);
    ~Collation();
    Collation(const Collation&) = delete;
    Collation& operator=(const Collation&) = delete;

    /// Returns a number below 0 if `a` comes first, a number above 0 if `b` comes first, and 0 if neither does. For
    /// example, `Case::Ignore` returns 0 for "a" and "A".
    int Compare(std::string_view a, std::string_view b) const;

private:
    void* _collator;
};

}
