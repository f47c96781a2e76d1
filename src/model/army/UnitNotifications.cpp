/*
 * Classifies an added unit by the order its troops carry.
 */
#include "model/army/UnitNotifications.h"

#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"

namespace vantrel {

// `Unit` must not be null; without a troops payload the result is false.
bool UnitAddedNotification::IsReinforcement() const {
    return Unit->TroopsPayload && Unit->TroopsPayload->Order == TroopsOrderId::Reinforcement;
}

}
