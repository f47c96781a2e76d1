#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

class Unit;

/// The player's troops have reached somebody whom they are to help.
class ReinforcementArrivedToTargetNotification : public BaseNotification {};
class TradingUnitSentNotification : public BaseNotification {};
class TradingUnitReturnedNotification : public BaseNotification {};
class UnitReturnedBackNotification : public BaseNotification {};
class UnitArrivedToBunkerNotification : public BaseNotification {};
class UnitReturnedFromBunkerNotification : public BaseNotification {};
/// Called back with an item.
class UnitCanceledNotification : public BaseNotification {};
/// The player has what one of his mines gave.
class MineResourcesCollectedNotification : public BaseNotification {};
/// Troops are on their way to the player.
class UnitAddedNotification : public BaseNotification {
public:
    explicit UnitAddedNotification(Ref<vantrel::Unit> unit) noexcept : Unit(std::move(unit)) {}
    /// They are to help him.
    bool IsReinforcement() const;

    const Ref<vantrel::Unit> Unit;
};
/// Antigen has left for another tower.
class AntigenSentNotification : public BaseNotification {};

}
