#pragma once

#include "view/binding/BaseBinding.h"

namespace vantrel {

/// Sets which parts the player can choose for an emblem in a `CreateAllianceContext`. Each pair of numbers is a range
/// of ids. For example, `Icons` allows the ids 1 to 5 and 8 to 12:
///
///     AllianceLogoHelperBinding: {Backgrounds: [1, 6], Colors: [1, 8], Icons: [1, 5, 8, 12]}
class AllianceLogoHelperBinding : public Binding {
    VANTREL_OBJECT(AllianceLogoHelperBinding)
    List<int32_t> Backgrounds, Colors, Icons;

    /// Converts ranges to a list of all ids. For example, [1, 3, 8, 9] becomes [1, 2, 3, 8, 9]. If the number of
    /// elements is odd, the last element is a single id: [1, 3, 8] becomes [1, 2, 3, 8].
    static List<int32_t> Expand(const List<int32_t>& ranges);

protected:
    void Bind() override;
};

}
