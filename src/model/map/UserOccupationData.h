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

/// Resources that one player collects from another, whose sector troops keep occupied.
class UserOccupationInfo : public Object {
    VANTREL_OBJECT(UserOccupationInfo)
    int64_t UserId = 0;
    DateTime OccupationStartTime;
    double CollectionCoeff = 0;  // of the hourly rate
    std::optional<DateTime> LastCollectionTime;
    vantrel::ResourceTypeId ResourceTypeId{};  // uranium or titanite
    OccupationState State{};
    bool CanBeCollected = false;
    Ref<Resources> ResourcesCollected;  // what collecting would give now

    void Update(UserEditGuard& user, const Ref<UserOccupationInfo>& other);
};

class UserOccupationData : public Object {
    VANTREL_OBJECT(UserOccupationData)
    List<Ref<UserOccupationInfo>> UserOccupationInfos;  // the players whom this one occupies
    Ref<UserOccupationInfo> OwnOccupationInfo;  // this player's own sector is occupied

    void Update(UserEditGuard& user, const Ref<UserOccupationData>& other);
};

}
