/*
 * Reads and changes the data behind alliance help: the player's own requests, the requests of
 * other members, and the counters that the daily limits rely on. Reads of the player's data go
 * through `UserHelpData()`, which gives null while the feature is off, so the getters then return
 * empty lists, zeros or nulls. Changes to the player's data mostly go through
 * `GetOrInitUserHelpData()`, which creates what is absent but throws while the feature is off.
 * Several changes have a matching undo, as a separate method or as a returned `UndoStep`. The last
 * methods keep requests in step with the work they are about when it is shortened or cancelled.
 */
#include "model/alliance/AllianceHelpWrapper.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UndoStep.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static bool IsFeatureOn() {
    // Absent settings count as a disabled feature.
    const auto features = Features();
    return features && features->AllianceHelp->Enabled;
}

bool AllianceHelpWrapper::IsEnabled() const { return Alliance() && IsFeatureOn(); }

// Doesn't require the player to be in an alliance, only that the feature is on. So the counters
// can be read without an alliance, while `GetUserRequests()` adds that condition for the requests.
Ref<UserAllianceHelpData> AllianceHelpWrapper::UserHelpData() const {
    const auto& alliance = GameData().AllianceData;
    return IsFeatureOn() && alliance ? alliance->AllianceHelpData : nullptr;
}

// Can return null, so callers wrap the result in `OrEmpty` before they search it.
List<Ref<UserAllianceHelpRequest>> AllianceHelpWrapper::GetUserRequests() const {
    const auto data = Alliance() ? UserHelpData() : nullptr;
    return data ? data->Requests : nullptr;
}

// Relies on the order of the enum: each state declared before `Completed` is open, and `Completed`
// and all states after it are closed. A new state must be placed on the correct side.
static bool IsOpen(const Ref<UserAllianceHelpRequest>& request) {
    return request->State < AllianceHelpRequestState::Completed;
}

List<Ref<UserAllianceHelpRequest>> AllianceHelpWrapper::GetUserRequestsByTypeId(TypeId typeId,
                                                                                bool returnCompleted) const {
    return OrEmpty(GetUserRequests()).Where([&](const auto& request) {
        return request->TypeId == typeId && (returnCompleted || IsOpen(request));
    });
}

Ref<UserAllianceHelpRequest> AllianceHelpWrapper::GetUserRequest(int64_t requestId, bool returnCompleted) const {
    return OrEmpty(GetUserRequests()).FirstOrDefault([&](const auto& request) {
        return request->Id == requestId && (returnCompleted || IsOpen(request));
    });
}

Ref<UserAllianceHelpRequest> AllianceHelpWrapper::GetUserRequestByPersonalId(int64_t personalRequestId,
                                                                             bool returnCompleted) const {
    return OrEmpty(GetUserRequests()).FirstOrDefault([&](const auto& request) {
        return request->PersonalRequestId == personalRequestId && (returnCompleted || IsOpen(request));
    });
}

// Technologies are matched by type id and other kinds by object id, so `id` must be chosen to suit
// `kindId`. Closed requests are found too, because the state isn't checked.
Ref<UserAllianceHelpRequest> AllianceHelpWrapper::GetUserRequestById(int64_t id, UpgradableObjectKindId kindId) const {
    return OrEmpty(GetUserRequests()).FirstOrDefault([&](const auto& request) {
        const auto& object = request->UpgradableObjectInfo;
        return object && object->KindId == kindId &&
               (kindId == UpgradableObjectKindId::Technology ? object->TypeId : object->ObjId) == id;
    });
}

// Closed requests are ignored, so a completed one doesn't stop the player from asking again. The
// check for a level that was already requested is separate, in `WasLevelRequested()`.
bool AllianceHelpWrapper::HasActiveRequest(int64_t objectId, TypeId typeId, UpgradableObjectKindId kindId) const {
    return GetUserRequestsByTypeId(typeId, /*returnCompleted=*/false).Any([&](const auto& request) {
        const auto& object = request->UpgradableObjectInfo;
        return object && object->ObjId == objectId && object->KindId == kindId;
    });
}

// Requests without an expiry time are left out, and so are those that expire exactly now. The
// player's own requests are skipped because they are kept in `GetUserRequests()`, and
// `GetAttackRequestsCount()` adds the two lists together.
List<Ref<AllianceHelpRequest>> AllianceHelpWrapper::GetAllianceRequests() const {
    const auto data = IsEnabled() ? Alliance()->GameData->HelpData : nullptr;
    return OrEmpty(data ? data->Requests : nullptr).Where([&](const auto& request) {
        return request->ValidUntil && *request->ValidUntil > GameData().NormalizationTime &&
               request->UserId != User().Id;
    });
}

// Returns only requests that the player can still answer. An answer is known either from
// `RespondedUserIds` or from `_temporaryResponses`, which hides a request before that list
// includes the player.
List<Ref<AllianceHelpRequest>> AllianceHelpWrapper::GetAllianceRequestsByTypeId(TypeId typeId) const {
    return GetAllianceRequests().Where([&](const auto& request) {
        return request->TypeId == typeId && !_temporaryResponses.ContainsKey(request->Id) &&
               !(request->RespondedUserIds && request->RespondedUserIds.Contains(User().Id));
    });
}

// `IsLimitReached()` compares this number with the limit, so a request frees its place as soon as
// it is completed.
int32_t AllianceHelpWrapper::GetUserRequestsCount(TypeId typeId) const {
    return GetUserRequestsByTypeId(typeId, /*returnCompleted=*/false).Count();
}

// The list is built once, on the first call, so the returned reference stays valid.
// `SceneObjectBoosted()` uses the same list, so a type added here also affects which requests get
// a new end time there.
const List<AllianceHelpRequestTypeId>& AllianceHelpWrapper::AllowedRespondAllRequestTypes() {
    using enum AllianceHelpRequestTypeId;
    static const List<TypeId> types{Buildings, Technologies, InventoryItemDismantling, InventoryItemUpgrade,
                                    DragonAbility};
    return types;
}

int32_t AllianceHelpWrapper::GetDevelopmentRequestsCount() const {
    return AllowedRespondAllRequestTypes().Sum([&](TypeId typeId) { return GetAllianceRequestsCount(typeId); });
}

// The id is compared exactly as requests store it, so the caller must already have made the id of
// a tower or city negative.
int32_t AllianceHelpWrapper::GetAttackRequestsCount(int64_t id) const {
    const auto isForTarget = [&](const auto& request) {
        return request->AttackInfo && request->AttackInfo->EntityId == id;
    };
    return GetAllianceRequests().Count(isForTarget) + OrEmpty(GetUserRequests()).Count(isForTarget);
}

// This is the stored number, even if it is from an earlier day. Compare
// `ResponsesGivenActualDate()` with the current day before using it, as
// `CheckResponsesGivenLimitReached()` does.
int32_t AllianceHelpWrapper::ResponsesGivenCount() const {
    return UserHelpData() ? UserHelpData()->ResponsesGivenCount : 0;
}

std::optional<DateTime> AllianceHelpWrapper::ResponsesGivenActualDate() const {
    return UserHelpData() ? UserHelpData()->ResponsesGivenCountActualDate : std::nullopt;
}

/// Returns the counter for requests of this type, or null if the player has never created such a request.
static Ref<AllianceHelpTypeCountInfo> FindCount(const Ref<UserAllianceHelpData>& data,
                                                AllianceHelpRequestTypeId typeId) {
    if (!data || !data->RequestsCountByTypeByDate) return nullptr;
    return data->RequestsCountByTypeByDate.FirstOrDefault([&](const auto& count) { return count->TypeId == typeId; });
}

// The day changes at midnight UTC by the server's time, so the clock and time zone of the device
// don't affect the daily counters.
static DateTime Today() { return AppModel::ServerTime().UtcNow().Date(); }

// A counter isn't reset at midnight; an old date simply makes it count as 0. For example, a count
// of 3 dated yesterday gives 0 today.
int32_t AllianceHelpWrapper::GetActualRequestsCreatedCount(TypeId typeId) const {
    const auto count = FindCount(UserHelpData(), typeId);
    return count && count->ActualDate == Today() ? count->Count : 0;
}

// Abilities of the dragon aren't scene objects, so `DragonAbility` gives null, and callers must
// handle that.
Ref<SceneObject> AllianceHelpWrapper::FindObject(UpgradableObjectKindId kindId, int64_t id) const {
    const auto hasId = [&](const auto& object) { return object->Key() == id; };
    switch (kindId) {
    case UpgradableObjectKindId::Building: return Owner().Sector().GetBuilding(id);
    case UpgradableObjectKindId::Technology: return Owner().Technologies().Get().FirstOrDefault(hasId);
    case UpgradableObjectKindId::InventoryItem: return Owner().Inventory().Items().FirstOrDefault(hasId);
    default: return nullptr;
    }
}

Ref<AllianceHelpUpgradableObjectInfo> AllianceHelpWrapper::FindRequestedUpgradableObject(
    int64_t objectId, UpgradableObjectKindId kindId) const {
    return OrEmpty(UserHelpData() ? UserHelpData()->LastRequestedObjectsLevels : nullptr)
        .FirstOrDefault([&](const auto& info) { return info->ObjectId == objectId && info->KindId == kindId; });
}

// Drops only the requests. The daily counters, `NextPersonalId` and the levels already requested
// stay, so clearing doesn't give the player new attempts.
void AllianceHelpWrapper::Clear() {
    BaseAllianceWrapper::Clear();
    if (const auto data = UserHelpData()) data->Requests = nullptr;
    _temporaryResponses.Clear();
}

// `AllianceData` must exist, because it isn't created here. `data` has to be a reference, so that
// the new object is stored in the game data and not just in a local variable.
UserAllianceHelpData& AllianceHelpWrapper::GetOrInitUserHelpData() {
    if (!IsFeatureOn()) throw InvalidOperationException("Alliance help disabled");
    auto& data = GameData().AllianceData->AllianceHelpData;
    if (!data) data = New<UserAllianceHelpData>();
    if (!data->Requests) data->Requests = List<Ref<UserAllianceHelpRequest>>::New();
    return *data;
}

// Moves the counter of personal ids on, but doesn't give the request an id. The caller must set
// `PersonalRequestId`.
void AllianceHelpWrapper::AddUserRequest(const Ref<UserAllianceHelpRequest>& request) {
    auto& data = GetOrInitUserHelpData();
    ++data.NextPersonalId;
    AddTo(data.Requests, request);
}

// Steps the counter back by one instead of restoring a saved value. If it was 7, adding makes it 8
// and the undo makes it 7 again.
void AllianceHelpWrapper::UndoAddUserRequest(const Ref<UserAllianceHelpRequest>& request) {
    auto& data = GetOrInitUserHelpData();
    --data.NextPersonalId;
    if (data.Requests) data.Requests.Remove(request);
}

// Returns the removed request, which `UndoRemoveUserRequest()` needs to put it back.
Ref<UserAllianceHelpRequest> AllianceHelpWrapper::RemoveUserRequest(int64_t requestId) {
    auto requests = GetUserRequests();
    return RemoveFrom(requests, &UserAllianceHelpRequest::Id, requestId);
}

// `AddUserRequest()` would be wrong here: it would also advance `NextPersonalId`, which the
// removal didn't change.
void AllianceHelpWrapper::UndoRemoveUserRequest(const Ref<UserAllianceHelpRequest>& request) {
    AddTo(GetOrInitUserHelpData().Requests, request);
}

void AllianceHelpWrapper::RemoveAllianceRequest(int64_t requestId) {
    if (const auto data = IsEnabled() ? Alliance()->GameData->HelpData : nullptr)
        RemoveFrom(data->Requests, &AllianceHelpRequest::Id, requestId);
}

void AllianceHelpWrapper::AddRequestedUpgradableObject(const Ref<AllianceHelpUpgradableObjectInfo>& info) {
    AddTo(GetOrInitUserHelpData().LastRequestedObjectsLevels, info);
}

void AllianceHelpWrapper::RemoveRequestedUpgradableObject(const Ref<AllianceHelpUpgradableObjectInfo>& info) {
    if (auto& levels = GetOrInitUserHelpData().LastRequestedObjectsLevels) levels.Remove(info);
}

// The count and the date must change together, because the date tells for which day the count is
// valid.
void AllianceHelpWrapper::SetResponsesGiven(int32_t count, std::optional<DateTime> date) {
    auto& data = GetOrInitUserHelpData();
    data.ResponsesGivenCount = count;
    data.ResponsesGivenCountActualDate = date;
}

// Adds one to today's counter for this type. A counter of 4 dated yesterday becomes 1 dated today,
// and the undo brings back both the 4 and the old date. That is why the old values are kept before
// anything is written.
UndoStep AllianceHelpWrapper::IncrementRequestsCreatedCount(TypeId typeId) {
    auto& counts = GetOrInitUserHelpData().RequestsCountByTypeByDate;
    if (!counts) counts = List<Ref<AllianceHelpTypeCountInfo>>::New();
    const int32_t createdToday = GetActualRequestsCreatedCount(typeId);  // 0 if the counter is from an earlier day
    auto count = FindCount(UserHelpData(), typeId);
    UndoStep undo;
    if (count) {
        undo = Keep(*count);  // the undo restores the old values
    } else {
        count = New<AllianceHelpTypeCountInfo>();
        count->TypeId = typeId;
        undo = Put(counts, count);  // adds the new counter to the list, and the undo removes it
    }
    count->Count = createdToday + 1;
    count->ActualDate = Today();
    OnChanged.Enqueue();
    return undo;
}

// Each entry holds the number of refreshes for which a request stays hidden. With 2, the first
// call leaves 1 and the second removes the entry. After that, `GetAllianceRequestsByTypeId()`
// hides the request only if `RespondedUserIds` contains the player.
void AllianceHelpWrapper::ProcessTemporaryResponses() {
    for (const int64_t id : _temporaryResponses.Keys()) {
        const auto remainingRefreshes = --_temporaryResponses[id];
        if (remainingRefreshes <= 0) _temporaryResponses.Remove(id);
    }
}

/// Called when the player has shortened the work on an object. A request for help with this work ends together with the
/// work, so the request now ends earlier too.
void AllianceHelpWrapper::SceneObjectBoosted(const SceneObject& object) {
    const auto finishTime = ConstructionObjInfo::FinishTimeOf(object);
    // Without a finish time there is nothing to copy, so the requests keep their current end.
    if (!finishTime || !IsEnabled()) return;
    for (const auto& request : OrEmpty(GetUserRequests())) {
        const auto& info = request->UpgradableObjectInfo;
        // AllowedRespondAllRequestTypes() returns the types of requests that ask to speed up work. Other requests, for
        // example for resources, aren't about an object.
        const auto& workRequestTypes = AllowedRespondAllRequestTypes();
        // The level must match too, so a request left from another level of the same object keeps
        // its own end time.
        const bool isForObject = workRequestTypes.Contains(request->TypeId) && info &&
                                 info->ObjId == object.Key() && info->TypeId == object.TypeId &&
                                 info->ObjLevel == object.Level();
        if (!isForObject) continue;
        // An item can be upgraded or destroyed. Change the request only if it is about the work that was shortened.
        if (info->KindId != UpgradableObjectKindId::InventoryItem ||
            info->IsInventoryItemDestruction == object.ConstructionInfo->IsDestruction)
            request->ValidTill = finishTime;
    }
}

/// Called when the player has shortened the research of a dragon's ability. A request for help with the research ends
/// together with the research, so the request now ends earlier too.
void AllianceHelpWrapper::DragonAbilityBoosted(const Ability& ability) {
    const auto finishTime = ConstructionObjInfo::FinishTimeOf(ability);
    if (!finishTime || !IsEnabled()) return;
    for (const auto& request : OrEmpty(GetUserRequests())) {
        const auto& info = request->UpgradableObjectInfo;
        // An ability is identified by its type id alone, without `ObjId`. The level comes from the
        // research in progress.
        const bool isForAbility = info && info->KindId == UpgradableObjectKindId::DragonAbility &&
                                  info->TypeId == ability.TypeId && info->ObjLevel == ability.ConstructionInfo->Level;
        if (isForAbility) request->ValidTill = finishTime;
    }
}

// Removes the player's requests for the cancelled work, whether open or closed. Requests without
// an object, or for another level, stay. The entry in `LastRequestedObjectsLevels` isn't touched
// here; `RemoveRequestedUpgradableObject()` does that.
void AllianceHelpWrapper::ObjectBuyCancelled(int64_t objectId, int32_t typeId, int32_t level) {
    if (!IsEnabled() || !Owner().Alliance().IsActive()) return;
    auto requests = OrEmpty(GetUserRequests());
    requests.RemoveAll([&](const auto& request) {
        const auto& info = request->UpgradableObjectInfo;
        return info && info->ObjId == objectId && info->TypeId == typeId && info->ObjLevel == level;
    });
}

}
