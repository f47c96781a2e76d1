#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class AllianceHelpRequestType;
class Resources;
class UserEditGuard;
enum class AllianceHelpRequestTypeId : int32_t;

/// The state of a request for help. A request is `Created` until the server has accepted it, and `Approved` while other
/// members can answer it. A `Completed` request stays in the player's list until the player closes it.
VANTREL_ENUM(AllianceHelpRequestState, int32_t, Created = 1, Approved = 5, Completed = 9)

VANTREL_ENUM(UpgradableObjectKindId, int32_t, Building = 0, Technology = 1, Drawing = 2, Troops = 3, Artifact = 4,
             InventoryItem = 5, ExternalBuilding = 6, DragonAbility = 7)

/// The object that a request for help is about, for example a building under construction. Each member who answers the
/// request shortens the work on this object.
class AllianceHelpObjUpgradableObjectInfo : public Object {
    VANTREL_OBJECT(AllianceHelpObjUpgradableObjectInfo)
    int64_t ObjId = 0;  // the type id for technologies and abilities
    UpgradableObjectKindId KindId{};
    int32_t TypeId = 0;
    int32_t ObjLevel = 0;
    std::optional<bool> IsInventoryItemDestruction;
    int32_t ConsulateLevel = 0;
};

class AllianceHelpObjResourcesInfo : public Object {
    VANTREL_OBJECT(AllianceHelpObjResourcesInfo)
    Ref<Resources> ResourcesRequested;
    Ref<Resources> ResourcesUnconfirmed;
    Ref<Resources> ResourcesConfirmed;
};

class AllianceHelpObjAttackInfo : public Object {
    VANTREL_OBJECT(AllianceHelpObjAttackInfo)
    int64_t EntityId = 0;  // the player to attack, or the negative id of a tower or city
};

class AllianceHelpTypeCountInfo : public Object {
    VANTREL_OBJECT(AllianceHelpTypeCountInfo)
    AllianceHelpRequestTypeId TypeId{};
    int32_t Count = 0;
    DateTime ActualDate;  // the day to which `Count` belongs
};

/// Stores for which level of an object the player has last asked for help. The player can ask only once for each level.
class AllianceHelpUpgradableObjectInfo : public Object {
    VANTREL_OBJECT(AllianceHelpUpgradableObjectInfo)
    int64_t ObjectId = 0;
    UpgradableObjectKindId KindId{};
    int32_t Level = 0;
    std::optional<bool> IsDestruction;

    Ref<AllianceHelpUpgradableObjectInfo> Clone() const { return New<AllianceHelpUpgradableObjectInfo>(*this); }
};

/// A request for help that the signed-in player has created.
class UserAllianceHelpRequest : public Object {
    VANTREL_OBJECT(UserAllianceHelpRequest)
    int64_t Id = 0;  // 0 until the server has approved it
    int64_t AllianceId = 0;
    int64_t PersonalRequestId = 0;
    AllianceHelpRequestTypeId TypeId{};
    bool Important = false;
    String Description;
    AllianceHelpRequestState State{};
    DateTime RequestTime;
    std::optional<DateTime> ValidTill;
    List<int64_t> RespondedUserIds;
    int32_t ResponsesCount = 0;
    Ref<AllianceHelpObjUpgradableObjectInfo> UpgradableObjectInfo;
    Ref<AllianceHelpObjResourcesInfo> ResourcesInfo;
    Ref<AllianceHelpObjAttackInfo> AttackInfo;

    /// Returns the configuration of this type of request, or null if the game has no such requests.
    Ref<const AllianceHelpRequestType> Type() const;
    void Update(UserEditGuard& user, const Ref<UserAllianceHelpRequest>& other);

private:
    mutable Ref<const AllianceHelpRequestType> _type;
};

class UserAllianceHelpData : public Object {
    VANTREL_OBJECT(UserAllianceHelpData)
    int64_t NextPersonalId = 0;
    List<Ref<UserAllianceHelpRequest>> Requests;
    int32_t ResponsesGivenCount = 0;
    std::optional<DateTime> ResponsesGivenCountActualDate;
    List<Ref<AllianceHelpUpgradableObjectInfo>> LastRequestedObjectsLevels;
    List<Ref<AllianceHelpTypeCountInfo>> RequestsCountByTypeByDate;

    void Update(UserEditGuard& user, const Ref<UserAllianceHelpData>& other);
};

/// A request for help that any member of the alliance has created.
class AllianceHelpRequest : public Object {
    VANTREL_OBJECT(AllianceHelpRequest)
    int64_t Id = 0;
    int64_t UserId = 0;
    AllianceHelpRequestTypeId TypeId{};
    bool Important = false;
    String Description;
    DateTime RequestTime;
    std::optional<DateTime> ValidUntil;
    int32_t ResponsesCount = 0;
    List<int64_t> RespondedUserIds;
    Ref<AllianceHelpObjUpgradableObjectInfo> UpgradableObjectInfo;
    Ref<AllianceHelpObjResourcesInfo> ResourcesInfo;
    Ref<AllianceHelpObjAttackInfo> AttackInfo;

    /// Returns the configuration of this type of request, or null if the game has no such requests.
    Ref<const AllianceHelpRequestType> Type() const;

private:
    mutable Ref<const AllianceHelpRequestType> _type;
};

class AllianceHelpData : public Object {
    VANTREL_OBJECT(AllianceHelpData)
    int64_t NextRequestId = 1;
    List<Ref<AllianceHelpRequest>> Requests;
};

}
