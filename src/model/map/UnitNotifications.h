#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

/// The player's troops have reached somebody whom they are to help.
class ReinforcementArrivedToTargetNotification : public BaseNotification {};
class TradingUnitReturnedNotification : public BaseNotification {};
class UnitReturnedBackNotification : public BaseNotification {};
/// The player has what one of his mines gave.
class MineResourcesCollectedNotification : public BaseNotification {};

}
