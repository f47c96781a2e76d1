#pragma once

#include "view/binding/common/BaseBinding.h"

namespace vantrel {

/// Tells the `CreateAllianceContext` at its path what emblems can be made of: ids in pairs of the first and the last.
///
///     AllianceLogoHelperBinding: {Backgrounds: [1, 6], Colors: [1, 8], Icons: [1, 5, 8, 12]}
class AllianceLogoHelperBinding : public Binding {
    VANTREL_OBJECT(AllianceLogoHelperBinding)
    List<int32_t> Backgrounds, Colors, Icons;

    /// A last one without a partner stands for itself.
    static List<int32_t> Expand(const List<int32_t>& ranges);

protected:
    void Bind() override;
};

}
