/*
 * Wraps a collator of ICU, which is opened once for a culture and then used for each comparison.
 * Errors of ICU become exceptions.
 */
#include "base/text/Collation.h"

#include <unicode/ucol.h>

#include "base/Exception.h"
#include "base/text/Culture.h"

namespace vantrel {

namespace {

void Check(UErrorCode error) {
    if (U_FAILURE(error))
        throw InvalidOperationException(String::Concat({"Comparing texts failed: ", u_errorName(error)}));
}

}

Collation::Collation(const Culture& culture, Case letterCase) {
    auto error = U_ZERO_ERROR;
    auto* collator = ucol_open(culture.Name.CStr(), &error);
    // If this throws, the destructor doesn't run, but there is no collator to close either.
    Check(error);
    // Secondary strength ignores case but still tells accents apart; tertiary strength also
    // compares case.
    ucol_setStrength(collator, letterCase == Case::Ignore ? UCOL_SECONDARY : UCOL_TERTIARY);
    _collator = collator;
}

Collation::~Collation() { ucol_close(static_cast<UCollator*>(_collator)); }

int Collation::Compare(std::string_view a, std::string_view b) const {
    auto error = U_ZERO_ERROR;
    const auto result =
        ucol_strcollUTF8(static_cast<const UCollator*>(_collator), a.data(), static_cast<int32_t>(a.size()), b.data(),
                         static_cast<int32_t>(b.size()), &error);
    Check(error);
    return result;
}

}
