/*
 * Expands the binding's id ranges into flat lists and offers them as emblem parts to the creation
 * context that `Path` leads to.
 */
#include "screens/alliance/AllianceLogoHelperBinding.h"

#include "base/Register.h"
#include "screens/alliance/EmbassyContext.h"

namespace vantrel {

VANTREL_TYPE(AllianceLogoHelperBinding, Binding, FIELD(Backgrounds), FIELD(Colors), FIELD(Icons))

List<int32_t> AllianceLogoHelperBinding::Expand(const List<int32_t>& ranges) {
    auto ids = List<int32_t>::New();
    // A null list gives no ids, and neither does a pair whose first id exceeds its last, such as
    // [5, 3].
    for (int32_t i = 0; i < (ranges ? ranges.Count() : 0); i += 2)
        for (int32_t id = ranges[i], last = ranges[i + 1 < ranges.Count() ? i + 1 : i]; id <= last; ++id) ids.Add(id);
    return ids;
}

void AllianceLogoHelperBinding::Bind() {
    const auto start = GetContext(Path);
    const auto context = start ? start->FindInnerContext(Path.Steps(), this) : nullptr;
    // A context of another type is left untouched.
    if (const auto creation = context.As<CreateAllianceContext>())
        creation->OfferEmblems({Expand(Backgrounds), Expand(Colors), Expand(Icons)});
}

}
