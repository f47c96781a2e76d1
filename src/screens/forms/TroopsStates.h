#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"

/// \file
/// What the screens of troops are opened with.

namespace vantrel {

class SceneObjectType;

VANTREL_ENUM(TroopsOwnerType, int32_t, Own = 0, Foreign = 1)

/// Why a kind of troops is looked at: it can be trained, or bought on the black market, a quest asks for it, or just so.
VANTREL_ENUM(UnitSource, int32_t, Default = 0, BlackMarket = 1, Quest = 2, NonBuyingSource = 3)

/// `FormType::UnitInfoForm`
class UnitInfoState : public Object {
public:
    UnitSource Source = UnitSource::Default;
    TroopsOwnerType OwnerType = TroopsOwnerType::Own;
    Ref<const SceneObjectType> UnitType;

    UnitInfoState() = default;
    UnitInfoState(Ref<const SceneObjectType> unitType, UnitSource source, TroopsOwnerType ownerType)
        : Source(source), OwnerType(ownerType), UnitType(std::move(unitType)) {}
};

}
