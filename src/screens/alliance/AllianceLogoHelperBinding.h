#pragma once

#include "view/binding/common/BaseBinding.h"

namespace vantrel {

/// Tells a `CreateAllianceContext` which parts an emblem can have. The numbers are pairs of the first and the last id
/// of a range.
///
///     AllianceLogoHelperBinding: {Backgrounds: [1, 6], Colors: [1, 8], Icons: [1, 5, 8, 12]}
class AllianceLogoHelperBinding : public Binding {
    VANTREL_OBJECT(AllianceLogoHelperBinding)
    List<int32_t> Backgrounds, Colors, Icons;

    /// Converts the ranges to a list of all ids. If the number of elements is odd, the last one is a single id.
    static List<int32_t> Expand(const List<int32_t>& ranges);

protected:
    void Bind() override;
};

}
