#include "model/heroes/UserGeneralsData.h"

#include "base/Register.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/UserGeneralInfo.h"

namespace vantrel {

VANTREL_TYPE(GeneralsRaidData, Object, "Assets.Core.Model.Gameplay.Heroes.GeneralsRaidData",
    FIELD(LastTimeItemDroppedOnLocation, "r"))

VANTREL_TYPE(UserGeneralsData, Object, "Assets.Core.Model.Gameplay.Heroes.UserGeneralsData",
    FIELD(LastGeneralId, "l"),
    FIELD(CollectionSize, "s"),
    FIELD(CollectionExtendedTimes, "c"),
    FIELD(GeneralCollection, "g"),
    FIELD(CollectionSorting, "o"),
    FIELD(CurrentActiveGenerals, "a"),
    FIELD(EverAddedGenerals, "t"),
    FIELD(CompletedWizardPrototypes, "w"),
    FIELD(LastUsedGeneralsByUsageType, "u"),
    FIELD(SectorElement, "e"),
    FIELD(GeneralsRaidData, "r"))

}
