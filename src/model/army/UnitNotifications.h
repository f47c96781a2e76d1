#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

class Unit;

/// The player's troops have arrived as reinforcements at another player's base.
class ReinforcementArrivedToTargetNotification : public BaseNotification {};
class TradingUnitSentNotification : public BaseNotification {};
class TradingUnitReturnedNotification : public BaseNotification {};
class UnitReturnedBackNotification : public BaseNotification {};
class UnitArrivedToBunkerNotification : public BaseNotification {};
class UnitReturnedFromBunkerNotification : public BaseNotification {};
/// A unit was recalled with an item.
class UnitCancelledNotification : public BaseNotification {};
class MineResourcesCollectedNotification : public BaseNotification {};
/// A unit is on its way to the player.
class UnitAddedNotification : public BaseNotification {
public:
    explicit UnitAddedNotification(Ref<vantrel::Unit> unit) noexcept : Unit(std::move(unit)) {}
    bool IsReinforcement() const;

    const Ref<vantrel::Unit> Unit;
};
class AntigenSentNotification : public BaseNotification {};

}
