/*
 * Carries events about a player's outposts to whoever listens for notifications. Events that
 * concern one outpost share a base class that holds it, and most subclasses add nothing, because
 * their type alone tells what happened. A collected prize is reported as a reward instead, without
 * the outpost.
 */
#pragma once

#include "model/messages/RewardNotification.h"

namespace vantrel {

class ExternalBuilding;
class UserPrize;

class ExternalBuildingNotification : public BaseNotification {
public:
    explicit ExternalBuildingNotification(const Ref<ExternalBuilding>& building) : Building(building) {}

    // The reference is fixed, but the outpost behind it can still change, so a late reader sees
    // its current state, not its state at the time of the event.
    const Ref<ExternalBuilding> Building;
};

class ExternalBuildingCompletedNotification : public ExternalBuildingNotification {
public:
    ExternalBuildingCompletedNotification(const Ref<ExternalBuilding>& building, bool upgraded)
        : ExternalBuildingNotification(building), Upgraded(upgraded) {}

    const bool Upgraded;  // false if the outpost is new
};

class ExternalBuildingRepairedNotification : public ExternalBuildingNotification {
public:
    using ExternalBuildingNotification::ExternalBuildingNotification;
};

class ExternalBuildingDeployedNotification : public ExternalBuildingNotification {
public:
    using ExternalBuildingNotification::ExternalBuildingNotification;
};

class ExternalBuildingInStorageNotification : public ExternalBuildingNotification {
public:
    using ExternalBuildingNotification::ExternalBuildingNotification;
};

class ExternalBuildingPrizeCollectedNotification : public RewardNotification {
public:
    explicit ExternalBuildingPrizeCollectedNotification(const Ref<const UserPrize>& prize,
                                                        const RewardRoom& room = {})
        : RewardNotification(room), Prize(prize) {}

    const Ref<const UserPrize> Prize;
};

}
