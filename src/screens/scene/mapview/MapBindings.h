#pragma once

#include "view/binding/BooleanBinding.h"
#include "view/binding/PictureBindings.h"

namespace vantrel {

/// Places its node on a cell of the map.
class UUIMapPosPropertyBinding : public PropertyBinding {
    VANTREL_OBJECT(UUIMapPosPropertyBinding)
    /// The size of a cell in units of the scene.
    int32_t CellSize = 10;

protected:
    void OnChange() override;
};

/// Shows the look of a base. Its property contains a number from `GlobalMapSectorsHelper::GetSectorFullSkinId`. A
/// `MapRelation` can follow, for example "3Enemy". It selects the colour of the roofs. If the picture of a look isn't
/// installed, a similar one is shown.
class BaseLookBinding : public SpriteLoaderBinding {
    VANTREL_OBJECT(BaseLookBinding)
protected:
    List<String> NamesOf(const String& look) const override;
};

/// Scales its node, for example to make the player's own base larger than all others.
///
///     SizeBinding: {Path: Relation, CheckType: EqualToReference, Reference: 1, "True": 1.5, "False": 1}
class SizeBinding : public BooleanBinding {
    VANTREL_OBJECT(SizeBinding)
    float True = 1, False = 1;

protected:
    void ApplyNewValue(bool newValue) override;
};

}
