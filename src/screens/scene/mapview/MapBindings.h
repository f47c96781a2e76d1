#pragma once

#include "view/binding/common/ChoiceBindings.h"

namespace vantrel {

/// Puts its node on a cell of the map.
class UUIMapPosPropertyBinding : public PropertyBinding {
    VANTREL_OBJECT(UUIMapPosPropertyBinding)
    /// In units of the scene.
    int32_t CellSize = 10;

protected:
    void OnChange() override;
};

}
