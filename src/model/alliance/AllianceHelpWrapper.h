#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class Ability;
class AllianceHelpData;
class AllianceHelpRequest;
class AllianceHelpRequestType;
class AllianceHelpUpgradableObjectInfo;
class Resources;
class SceneObject;
class UserAllianceHelpData;
class UserAllianceHelpRequest;
class UserEditGuard;
enum class AllianceHelpRequestTypeId : int32_t;
enum class UpgradableObjectKindId : int32_t;

/// What members ask their alliance for: to speed up what they build, resources, troops, attacks. The player's own
/// requests are part of his state, those of all members of the alliance's.
class AllianceHelpWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    using TypeId = AllianceHelpRequestTypeId;

    const UserEvent<> OnChanged{"AllianceHelpWrapper.OnChanged"};

    /// The feature is on, and the alliance loaded.
    bool IsEnabled() const;
    /// Absent where the alliance's members can't help one another.
    Ref<UserAllianceHelpData> UserHelpData() const;

    // The player's own requests.

    /// Absent without an alliance.
    List<Ref<UserAllianceHelpRequest>> GetUserRequests() const;
    // With the completed ones, which only wait for the player to close them, or without.
    List<Ref<UserAllianceHelpRequest>> GetUserRequestsByTypeId(TypeId typeId, bool returnCompleted) const;
    Ref<UserAllianceHelpRequest> GetUserRequest(int64_t requestId, bool returnCompleted) const;
    Ref<UserAllianceHelpRequest> GetUserRequestByPersonalId(int64_t personalRequestId, bool returnCompleted) const;
    /// For an object that is worked on; a technology by its type.
    Ref<UserAllianceHelpRequest> GetUserRequestById(int64_t id, UpgradableObjectKindId kindId) const;
    /// Not completed yet.
    bool HasActiveRequest(int64_t objectId, TypeId typeId, UpgradableObjectKindId kindId) const;

    // Those of the others that are still open.

    List<Ref<AllianceHelpRequest>> GetAllianceRequests() const;
    /// That the player hasn't answered.
    List<Ref<AllianceHelpRequest>> GetAllianceRequestsByTypeId(TypeId typeId) const;

    int32_t GetAllianceRequestsCount(TypeId typeId) const { return GetAllianceRequestsByTypeId(typeId).Count(); }
    int32_t GetUserRequestsCount(TypeId typeId) const;
    int32_t GetRequestsCount(TypeId typeId) const {
        return GetAllianceRequestsCount(typeId) + GetUserRequestsCount(typeId);
    }
    /// Of the others, to speed something up.
    int32_t GetDevelopmentRequestsCount() const;
    /// Of all, to attack that player, or location, whose id is negated.
    int32_t GetAttackRequestsCount(int64_t id) const;
    /// The types that ask for that, which can be answered all at once.
    static const List<TypeId>& AllowedRespondAllRequestTypes();

    // Limits.

    int32_t ResponsesGivenCount() const;
    std::optional<DateTime> ResponsesGivenActualDate() const;
    bool CheckResponsesGivenLimitReached() const;
    /// Today.
    int32_t GetActualRequestsCreatedCount(TypeId typeId) const;
    bool CheckAttackRequestsLimitReached() const;
    /// Null when requests of this type can't be made.
    static Ref<const AllianceHelpRequestType> GetRequestType(TypeId typeId);
    /// How many the player may have open at once.
    int32_t GetRequestLimit(TypeId typeId) const;
    // The target is a player or a location, for requests to attack it.
    bool IsLimitReached(TypeId typeId, std::optional<int64_t> targetId) const;
    bool IsOwnRequest(TypeId typeId, std::optional<int64_t> targetId) const;
    bool HasRequestPermissions(TypeId typeId) const;
    bool CanCreateNewRequest(TypeId typeId, std::optional<int64_t> targetId) const;
    /// How many members may answer one request of the player.
    int32_t GetMaxResponsesCount() const;
    /// The most that can be asked for, of each resource.
    Ref<Resources> GetResourceRequestLimit() const;

    // Objects that can be sped up. Help is given once for each level.

    /// Null when there is none. A technology by its type.
    Ref<SceneObject> FindObject(UpgradableObjectKindId kindId, int64_t id) const;
    /// At which level help was last asked for; null when it never was.
    Ref<AllianceHelpUpgradableObjectInfo> FindRequestedUpgradableObject(int64_t objectId,
                                                                        UpgradableObjectKindId kindId) const;
    // Whether the player may ask. Objects of another kind throw.
    bool IsBuildingHelpAvailable(const Ref<SceneObject>& building) const;
    bool IsTechHelpAvailable(const Ref<SceneObject>& technology) const;
    bool IsInventaryHelpAvailable(const Ref<SceneObject>& item, TypeId requestTypeId) const;
    bool IsDragonAbilityHelpAvailable(const Ref<Ability>& ability) const;

protected:
    /// Answered by the player; the server's state doesn't show it yet. How many refreshes it may take.
    Dictionary<int64_t, int32_t> _temporaryResponses = Dictionary<int64_t, int32_t>::New();

private:
    bool IsAsked(int64_t objectId, UpgradableObjectKindId kindId, int32_t level) const;
};

class AllianceHelpWrapper : public AllianceHelpWrapperReadOnly {
public:
    using AllianceHelpWrapperReadOnly::AllianceHelpWrapperReadOnly;

    void Clear() override;

    // These leave `OnChanged` to the caller.

    /// Made when the player has none. Throws when the feature is off.
    UserAllianceHelpData& GetOrInitUserHelpData();
    void AddUserRequest(const Ref<UserAllianceHelpRequest>& request);
    void UndoAddUserRequest(const Ref<UserAllianceHelpRequest>& request);
    /// Null when there is none.
    Ref<UserAllianceHelpRequest> RemoveUserRequest(int64_t requestId);
    void UndoRemoveUserRequest(const Ref<UserAllianceHelpRequest>& request);
    void RemoveAllianceRequest(int64_t requestId);
    void AddRequestedUpgradableObject(const Ref<AllianceHelpUpgradableObjectInfo>& info);
    void RemoveRequestedUpgradableObject(const Ref<AllianceHelpUpgradableObjectInfo>& info);
    void SetResponsesGiven(int32_t count, std::optional<DateTime> date);

    /// Of today. Gives the undo.
    [[nodiscard]] Action<UserEditGuard&> IncrementRequestsCreatedCount(TypeId typeId);

    void AddTemporaryResponse(int64_t requestId) { _temporaryResponses.TryAdd(requestId, 2); }
    void RemoveTemporaryResponse(int64_t requestId) { _temporaryResponses.Remove(requestId); }
    /// After each refresh of the alliance, failed ones too.
    void ProcessTemporaryResponses();

    // The player's requests follow what they are for.

    void SceneObjectBoosted(const SceneObject& object);
    void DragonAbilityBoosted(const Ability& ability);
    /// A technology or ability has its type for an id.
    void ObjectBuyCanceled(int64_t objectId, int32_t typeId, int32_t level);
};

}
