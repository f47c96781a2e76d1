/*
 * Recognises reinforcements by the order of their troops; a unit without troops, such as a
 * caravan, isn't one.
 */
#include "model/map/UnitNotifications.h"

#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"

namespace vantrel {

bool UnitAddedNotification::IsReinforcement() const {
    return Unit->TroopsPayload && Unit->TroopsPayload->Order == TroopsOrderId::Reinforcement;
}

}
