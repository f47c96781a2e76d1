#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class UserEditGuard;
enum class ResourceTypeId : int32_t;

VANTREL_ENUM(OccupationState, int32_t, Starting = 0, CollectionDelay = 1, Collecting = 2)

/// The occupation of a player's base by another player, who collects resources there.
class UserOccupationInfo : public Object {
    VANTREL_OBJECT(UserOccupationInfo)
    int64_t UserId = 0;
    DateTime OccupationStartTime;
    double CollectionFactor = 0;  // the part of the hourly production that the player collects
    std::optional<DateTime> LastCollectionTime;
    vantrel::ResourceTypeId ResourceTypeId{};  // uranium or titanite
    OccupationState State{};
    bool CanBeCollected = false;
    Ref<Resources> ResourcesCollected;  // what the player would collect now

    void Update(UserEditGuard& user, const Ref<UserOccupationInfo>& other);
};

class UserOccupationData : public Object {
    VANTREL_OBJECT(UserOccupationData)
    List<Ref<UserOccupationInfo>> UserOccupationInfos;  // the bases that this player occupies
    Ref<UserOccupationInfo> OwnOccupationInfo;  // null if nobody occupies this player's base

    void Update(UserEditGuard& user, const Ref<UserOccupationData>& other);
};

}
