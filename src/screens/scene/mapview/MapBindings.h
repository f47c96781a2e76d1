#pragma once

#include "view/binding/toolkit/PictureBindings.h"

namespace vantrel {

/// Places its node on a cell of the map.
class UUIMapPosPropertyBinding : public PropertyBinding {
    VANTREL_OBJECT(UUIMapPosPropertyBinding)
    /// The size of a cell in units of the scene.
    int32_t CellSize = 10;

protected:
    void OnChange() override;
};

/// Shows what a base looks like, by `GlobalMapSectorsHelper::GetSectorFullSkinId`. Whatever no bundle brings has one of
/// the program's few looks.
class BaseLookBinding : public SpriteLoaderBinding {
    VANTREL_OBJECT(BaseLookBinding)
protected:
    List<String> NamesOf(const String& skinTypeId) const override;
};

}
