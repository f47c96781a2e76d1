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

/// Requests for help between the members of an alliance. Members can ask for faster construction, resources, troops and
/// attacks. The player's own requests are stored in the player's state. The requests of all members are stored in the
/// alliance's state.
class AllianceHelpWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    using TypeId = AllianceHelpRequestTypeId;

    const UserEvent<> OnChanged{"AllianceHelpWrapper.OnChanged"};

    /// Returns true if players can ask for help in this game, and the player's alliance is loaded.
    bool IsEnabled() const;
    /// Returns the player's own requests for help, and how often the player has asked and helped. Returns null if the
    /// game has no requests for help, or if the player has no alliance.
    Ref<UserAllianceHelpData> UserHelpData() const;

    // The player's own requests.

    /// Returns the player's own requests for help, or null if the player has no alliance.
    List<Ref<UserAllianceHelpRequest>> GetUserRequests() const;
    // Returns the player's requests of this type. A completed request stays in the list until the player closes it. It
    // is only returned if `returnCompleted` is true.
    List<Ref<UserAllianceHelpRequest>> GetUserRequestsByTypeId(TypeId typeId, bool returnCompleted) const;
    Ref<UserAllianceHelpRequest> GetUserRequest(int64_t requestId, bool returnCompleted) const;
    Ref<UserAllianceHelpRequest> GetUserRequestByPersonalId(int64_t personalRequestId, bool returnCompleted) const;
    /// Returns the request for help with this object, or null if there is none. For a technology, `id` is its type id.
    /// For all other objects, `id` is the object's own id.
    Ref<UserAllianceHelpRequest> GetUserRequestById(int64_t id, UpgradableObjectKindId kindId) const;
    /// Returns true if the player has asked for help with this object and the request isn't completed yet.
    bool HasActiveRequest(int64_t objectId, TypeId typeId, UpgradableObjectKindId kindId) const;

    // The open requests of the other members.

    List<Ref<AllianceHelpRequest>> GetAllianceRequests() const;
    /// Returns the alliance's requests of this type that the player hasn't answered yet.
    List<Ref<AllianceHelpRequest>> GetAllianceRequestsByTypeId(TypeId typeId) const;

    int32_t GetAllianceRequestsCount(TypeId typeId) const { return GetAllianceRequestsByTypeId(typeId).Count(); }
    int32_t GetUserRequestsCount(TypeId typeId) const;
    int32_t GetRequestsCount(TypeId typeId) const {
        return GetAllianceRequestsCount(typeId) + GetUserRequestsCount(typeId);
    }
    /// Returns how many open requests of other members ask to speed up a construction, a research or other work.
    /// Requests that the player has already answered don't count.
    int32_t GetDevelopmentRequestsCount() const;
    /// Returns the number of requests to attack this target, including the player's own requests. `id` is the id of a
    /// player, or the negative id of a tower or city.
    int32_t GetAttackRequestsCount(int64_t id) const;
    /// Returns the request types that ask to speed up work. The player can answer all requests of these types with one
    /// tap.
    static const List<TypeId>& AllowedRespondAllRequestTypes();

    // Limits for requests and answers.

    int32_t ResponsesGivenCount() const;
    std::optional<DateTime> ResponsesGivenActualDate() const;
    bool CheckResponsesGivenLimitReached() const;
    /// Returns how many requests of this type the player has created today.
    int32_t GetActualRequestsCreatedCount(TypeId typeId) const;
    bool CheckAttackRequestsLimitReached() const;
    /// Returns the configuration of this type of request, or null if the game has no such requests.
    static Ref<const AllianceHelpRequestType> GetRequestType(TypeId typeId);
    /// Returns how many requests of this type the player can have open at the same time.
    int32_t GetRequestLimit(TypeId typeId) const;
    // The following functions check the conditions for a new request of this type. For an attack, `targetId` is the id
    // of the player, tower or city to attack. For other requests, it is null.
    bool IsLimitReached(TypeId typeId, std::optional<int64_t> targetId) const;
    /// The player can't ask for an attack on a target in the player's own alliance.
    bool IsTargetInOwnAlliance(TypeId typeId, std::optional<int64_t> targetId) const;
    bool HasRequestPermissions(TypeId typeId) const;
    bool CanCreateNewRequest(TypeId typeId, std::optional<int64_t> targetId) const;
    /// Returns how many members can answer one request of the player.
    int32_t GetMaxResponsesCount() const;
    /// Returns the maximum amount of each resource in one request.
    Ref<Resources> GetResourceRequestLimit() const;

    // Objects whose construction or research members can speed up. The player can ask for help once for each level.

    /// Returns the player's building, technology or item with this id, or null if it doesn't exist. For a technology,
    /// `id` is its type id. For all other objects, `id` is the object's own id.
    Ref<SceneObject> FindObject(UpgradableObjectKindId kindId, int64_t id) const;
    /// Returns for which level of this object the player has last asked for help, or null if the player has never
    /// asked.
    Ref<AllianceHelpUpgradableObjectInfo> FindRequestedUpgradableObject(int64_t objectId,
                                                                        UpgradableObjectKindId kindId) const;
    /// Returns true if the player has already asked for help with this level of the object.
    bool WasLevelRequested(int64_t objectId, UpgradableObjectKindId kindId, int32_t level) const;
    // The following functions return true if the player can ask for help with this object. They throw if the object
    // isn't of the kind that the function's name says.
    bool IsBuildingHelpAvailable(const Ref<SceneObject>& building) const;
    bool IsTechHelpAvailable(const Ref<SceneObject>& technology) const;
    bool IsInventoryHelpAvailable(const Ref<SceneObject>& item, TypeId requestTypeId) const;
    bool IsDragonAbilityHelpAvailable(const Ref<Ability>& ability) const;

    void Clear() override;

    // The following functions don't raise `OnChanged`. The caller must do this.

    /// Like UserHelpData(), but creates the data if it doesn't exist. Throws if the game has no requests for help.
    UserAllianceHelpData& GetOrInitUserHelpData();
    void AddUserRequest(const Ref<UserAllianceHelpRequest>& request);
    void UndoAddUserRequest(const Ref<UserAllianceHelpRequest>& request);
    /// Removes and returns the player's request with this id. Returns null if there is none.
    Ref<UserAllianceHelpRequest> RemoveUserRequest(int64_t requestId);
    void UndoRemoveUserRequest(const Ref<UserAllianceHelpRequest>& request);
    void RemoveAllianceRequest(int64_t requestId);
    void AddRequestedUpgradableObject(const Ref<AllianceHelpUpgradableObjectInfo>& info);
    void RemoveRequestedUpgradableObject(const Ref<AllianceHelpUpgradableObjectInfo>& info);
    void SetResponsesGiven(int32_t count, std::optional<DateTime> date);

    /// Adds 1 to the number of requests of this type that the player has created today. Returns the step that undoes
    /// this.
    [[nodiscard]] Action<UserEditGuard&> IncrementRequestsCreatedCount(TypeId typeId);

    /// Hides another member's request that the player has just answered. The next refreshes of the alliance may still
    /// contain the request, so it stays hidden until the alliance was refreshed twice.
    void AddTemporaryResponse(int64_t requestId) { _temporaryResponses.TryAdd(requestId, 2); }
    void RemoveTemporaryResponse(int64_t requestId) { _temporaryResponses.Remove(requestId); }
    /// Call this after each refresh of the alliance, even if the refresh has failed. AddTemporaryResponse() hides a
    /// request only for two refreshes, and this function counts them.
    void ProcessTemporaryResponses();

    // The following functions update the player's requests after the work on an object has changed.

    void SceneObjectBoosted(const SceneObject& object);
    void DragonAbilityBoosted(const Ability& ability);
    /// Removes the request for help with an object whose construction or research was cancelled. `objectId` is the type
    /// id for technologies and abilities.
    void ObjectBuyCancelled(int64_t objectId, int32_t typeId, int32_t level);

private:
    /// The requests for help that the client hides because the player has answered them. The server may still send them
    /// as open. The keys are request ids. Each value is the remaining number of refreshes until the request is no
    /// longer hidden.
    Dictionary<int64_t, int32_t> _temporaryResponses = Dictionary<int64_t, int32_t>::New();
};

}
