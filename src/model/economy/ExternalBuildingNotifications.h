#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

class ExternalBuilding;
class UserPrize;

class ExternalBuildingNotification : public BaseNotification {
public:
    explicit ExternalBuildingNotification(const Ref<ExternalBuilding>& building) : Building(building) {}

    const Ref<ExternalBuilding> Building;
};

class ExternalBuildingCompletedNotification : public ExternalBuildingNotification {
public:
    ExternalBuildingCompletedNotification(const Ref<ExternalBuilding>& building, bool upgraded)
        : ExternalBuildingNotification(building), Upgraded(upgraded) {}

    const bool Upgraded;  // not new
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

class ExternalBuildingPrizeCollectedNotification : public BaseNotification {
public:
    explicit ExternalBuildingPrizeCollectedNotification(const Ref<UserPrize>& prize) : Prize(prize) {}

    const Ref<UserPrize> Prize;
};

}
