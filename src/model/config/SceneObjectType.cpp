/*
 * Registers `SceneObjectType`, the record that joins the texts of an object with its optional
 * parts, such as the building or troops data. The header only forward-declares the classes behind
 * its references, so their headers are included here.
 */
#include "model/config/SceneObjectType.h"

#include "base/Register.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GemTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/DefenseCenterTechTypeInfo.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// The keys of the parts decide the kind of an object: data under "bi" fills `BuildingInfo`, which
// makes `IsBuilding()` true. Changing such a key would change how existing data is classified.
VANTREL_TYPE(SceneObjectType, Object,
    FIELD(Id, "i"),
    FIELD(Name, "n"),
    FIELD(Description, "d"),
    FIELD(LongDescription, "e"),
    FIELD(GraphicsInfo, "gi"),
    FIELD(SaleableInfo, "si"),
    FIELD(BuildingInfo, "bi"),
    FIELD(TroopsInfo, "ti"),
    FIELD(TechnologyInfo, "ci"),
    FIELD(DefenseCenterTechInfo, "di"),
    FIELD(DrawingInfo, "dc"),
    FIELD(GemInfo, "mi"),
    FIELD(InventoryItemInfo, "ri"))

}
