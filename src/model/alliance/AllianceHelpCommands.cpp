#include "model/alliance/AllianceHelpCommands.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpNotifications.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/EditAlliance.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UndoStep.h"
#include "model/player/UserGameData.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(AddAllianceHelpRequestInput, Object,
    FIELD(TypeId, "t"),
    FIELD(Important, "p"),
    FIELD(Description, "s"),
    FIELD(DurationIndex, "n"),
    FIELD(DurationMinutes, "m"),
    FIELD(UpgradableObjectId, "b"),
    FIELD(ResourcesRequested, "r"),
    FIELD(AttackEntityId, "e"),
    FIELD(UnitId, "u"),
    FIELD(OwnerUserId, "o"),
    FIELD(TargetUserId, "g"))

VANTREL_TYPE(RemoveRequestAllianceHelpInput, Object,
    FIELD(RequestId, "r"))

VANTREL_TYPE(RespondAllianceHelpInput, Object,
    FIELD(TargetUserId, "u"),
    FIELD(RequestId, "r"))

VANTREL_TYPE(RespondAllAllianceHelpInput, Object,
    FIELD(RequestTypeIds, "t"))

using RequestType = AllianceHelpRequestTypeId;
using Kind = UpgradableObjectKindId;

/// Creates the input for a new request for help. `fillDetails` sets the fields that only this type of request needs.
template <class FillDetails>
static Ref<AddAllianceHelpRequestInput> MakeRequestInput(RequestType typeId, bool important, const String& description,
                                                         FillDetails fillDetails) {
    return MakeInput<AddAllianceHelpRequestInput>([&](auto& input) {
        input.TypeId = typeId;
        input.Important = important;
        input.Description = description;
        fillDetails(input);
    });
}

static void CheckMember(const UserReadGuard& user, const char* message) {
    if (!user.Alliance().UserInAlliance())
        throw ClientLogicException(ErrorCode::Alliance_UserIsNotAllianceMember, message);
}

/// Throws if the player isn't a full member of an alliance, or already has too many open requests of this type. If
/// `RequestCountLimitedByWorkers` is set, the maximum depends on the player's workers. The command doesn't check it
/// then, because the screens have already done so with CanCreateNewRequest().
void BaseAddRequestAllianceHelpCmd::Validate(const UserReadGuard& user, const Input& input) {
    const auto& help = user.Alliance().Help();
    CheckMember(user, "User is not member of alliance");
    // CheckMember() also accepts players who are only invited.
    if (user.Alliance().UserRankId() == AllianceMemberRankId::Invited)
        throw ClientLogicException(ErrorCode::Alliance_UserIsNotAllianceMember, "User is not member of alliance");
    const auto type = help.GetRequestType(input->TypeId);
    if (!type) throw ClientLogicException(ErrorCode::AllianceHelp_RequestTypeIsNotFound, "Request type is not found");
    if (!Features()->AllianceHelp->RequestCountLimitedByWorkers &&
        help.GetUserRequestsCount(input->TypeId) >= type->MaxSimultaneousRequestsCount)
        throw ClientLogicException(ErrorCode::AllianceHelp_LimitOfSimultaneousRequestsReached,
                                   "Limit for simultaneous requests of the same type has been reached");
}

/// Adds the new request to the player's list before the server has answered. The client gives it a `PersonalRequestId`.
/// The server gives it the final `Id` later, when it approves the request. BuildRequest() adds the data that only this
/// type of request needs.
void BaseAddRequestAllianceHelpCmd::PreEdit(UserEditGuard& user, const Input& input) {
    auto& help = user.Alliance().Help();
    const auto request = New<UserAllianceHelpRequest>();
    request->AllianceId = *user.Alliance().UserAllianceId();
    request->PersonalRequestId = help.GetOrInitUserHelpData().NextPersonalId;
    request->TypeId = input->TypeId;
    request->Important = input->Important;
    request->Description = input->Description;
    request->State = AllianceHelpRequestState::Created;
    request->RequestTime = user.Normalization().Time();
    request->RespondedUserIds = List<int64_t>::New();
    BuildRequest(user, *input, *request);
    help.AddUserRequest(request);
    help.OnChanged.Enqueue();
    AddUndo([request](UserEditGuard& user) {
        user.Alliance().Help().UndoAddUserRequest(request);
        user.Alliance().Help().OnChanged.Enqueue();
    });
}

void BaseAddRequestAllianceHelpCmd::Finish(UserEditGuard& user, const Input& input) {
    user.Notifications().Enqueue(New<AllianceHelpRequestNotification>(input->TypeId, /*isCompleted=*/false));
}

void TimedAllianceHelpRequestCmd::Validate(const UserReadGuard& user, const Input& input) {
    BaseAddRequestAllianceHelpCmd::Validate(user, input);
    const auto type = user.Alliance().Help().GetRequestType(input->TypeId);
    const int32_t durationCount = type->DurationHours ? type->DurationHours.Count() : 0;
    if (!input->DurationIndex || *input->DurationIndex < 0 || *input->DurationIndex >= durationCount)
        throw ClientLogicException(ErrorCode::AllianceHelp_WrongDurationIndex, "Wrong duration index passed");
}

void TimedAllianceHelpRequestCmd::BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                                               UserAllianceHelpRequest& request) {
    const double hours = user.Alliance().Help().GetRequestType(input.TypeId)->DurationHours[*input.DurationIndex];
    request.ValidTill = user.Normalization().Time().AddHours(hours);
}

AddReinforcementAllianceHelpRequestCmd::AddReinforcementAllianceHelpRequestCmd(int32_t durationIndex, bool important,
                                                                               const String& description)
    : TimedAllianceHelpRequestCmd(MakeRequestInput(RequestType::Reinforcement, important, description,
                                                   [&](auto& input) { input.DurationIndex = durationIndex; })) {}

/// Creates the command that asks the other members to attack a target together with the player. `attackEntityId` is the
/// id of the player to attack, or the negative id of a tower or city. The list `DurationHours` of the request type
/// contains how many hours a request can stay open. `durationIndex` selects one of these times.
AddAttackRequestAllianceHelpCmd::AddAttackRequestAllianceHelpCmd(AllianceHelpRequestTypeId typeId,
                                                                 int64_t attackEntityId, int32_t durationIndex,
                                                                 bool important, const String& description)
    : TimedAllianceHelpRequestCmd(MakeRequestInput(typeId, important, description, [&](auto& input) {
          input.DurationIndex = durationIndex;
          input.AttackEntityId = attackEntityId;
      })) {}

/// Checks if the player can ask the alliance to join an attack. This is possible only a few times a day.
void AddAttackRequestAllianceHelpCmd::Validate(const UserReadGuard& user, const Input& input) {
    BaseAddRequestAllianceHelpCmd::Validate(user, input);
    if (user.Alliance().Help().CheckAttackRequestsLimitReached())
        throw ClientLogicException(ErrorCode::AllianceHelp_MaximumAttackRequestsCountForTodayReached,
                                   "Maximum attack requests count for today reached");
    TimedAllianceHelpRequestCmd::Validate(user, input);
}

void AddAttackRequestAllianceHelpCmd::PreEdit(UserEditGuard& user, const Input& input) {
    TimedAllianceHelpRequestCmd::PreEdit(user, input);
    AddUndo(user.Alliance().Help().IncrementRequestsCreatedCount(input->TypeId));
}

void AddAttackRequestAllianceHelpCmd::BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                                                   UserAllianceHelpRequest& request) {
    TimedAllianceHelpRequestCmd::BuildRequest(user, input, request);
    request.AttackInfo = New<AllianceHelpObjAttackInfo>();
    request.AttackInfo->EntityId = *input.AttackEntityId;
}

/// Creates the command that asks the other members for resources. The list `DurationHours` of the request type contains
/// how many hours a request can stay open. `durationIndex` selects one of these times.
AddResourcesRequestAllianceHelpCmd::AddResourcesRequestAllianceHelpCmd(const Ref<Resources>& resources,
                                                                       int32_t durationIndex, bool important,
                                                                       const String& description)
    : TimedAllianceHelpRequestCmd(MakeRequestInput(RequestType::Resources, important, description, [&](auto& input) {
          input.DurationIndex = durationIndex;
          input.ResourcesRequested = resources;
      })) {}

/// Checks if the player can ask the alliance for these amounts of resources. GetResourceRequestLimit() returns the
/// maximum, which depends on how much the player's storage can hold.
void AddResourcesRequestAllianceHelpCmd::Validate(const UserReadGuard& user, const Input& input) {
    BaseAddRequestAllianceHelpCmd::Validate(user, input);
    if (input->ResourcesRequested->IsEmpty())
        throw ClientLogicException(ErrorCode::AllianceHelp_ResourcesShouldBePositive,
                                   "Can not create resources request");
    if (!user.Alliance().Help().GetResourceRequestLimit()->GreaterOrEquals(*input->ResourcesRequested))
        throw ClientLogicException(ErrorCode::AllianceHelp_TooMuchResourcesRequested, "Too much resources requested");
    TimedAllianceHelpRequestCmd::Validate(user, input);
}

/// Adds the requested resources to the new request. Members have sent nothing yet, so the amounts of sent and arrived
/// resources are empty.
void AddResourcesRequestAllianceHelpCmd::BuildRequest(const UserReadGuard& user,
                                                      const AddAllianceHelpRequestInput& input,
                                                      UserAllianceHelpRequest& request) {
    TimedAllianceHelpRequestCmd::BuildRequest(user, input, request);
    request.ResourcesInfo = New<AllianceHelpObjResourcesInfo>();
    request.ResourcesInfo->ResourcesRequested = input.ResourcesRequested->Clone();
    request.ResourcesInfo->ResourcesUnconfirmed = New<Resources>();  // sent by members, but not arrived yet
    request.ResourcesInfo->ResourcesConfirmed = New<Resources>();    // arrived
}

AddSceneObjectRequestAllianceHelpCmd::AddSceneObjectRequestAllianceHelpCmd(int64_t objectId, bool important,
                                                                           const String& description,
                                                                           AllianceHelpRequestTypeId typeId)
    : BaseAddRequestAllianceHelpCmd(MakeRequestInput(typeId, important, description,
                                                     [&](auto& input) { input.UpgradableObjectId = objectId; })) {}

AddDragonAbilityAllianceHelpRequestCmd::AddDragonAbilityAllianceHelpRequestCmd(int32_t abilityTypeId, bool important,
                                                                               const String& description)
    : AddSceneObjectRequestAllianceHelpCmd(abilityTypeId, important, description, RequestType::DragonAbility) {}

static constexpr Kind NoObjectKind{-1};
/// Returns the kind of object that the alliance should help with, for example a building. Returns `NoObjectKind` for
/// other requests, for example for resources.
static Kind GetObjectKind(RequestType typeId) {
    switch (typeId) {
    case RequestType::Buildings: return Kind::Building;
    case RequestType::Technologies: return Kind::Technology;
    case RequestType::InventoryItemDismantling:
    case RequestType::InventoryItemUpgrade: return Kind::InventoryItem;
    case RequestType::DragonAbility: return Kind::DragonAbility;
    default: return NoObjectKind;
    }
}

static Ref<SceneObject> FindConsulate(const UserReadGuard& user) {
    return user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdConsulate, /*minLevel=*/1);
}

/// Finds the object that the alliance should help with, and stores its kind, its type and the work in progress. Throws
/// if there is no such work.
void AddSceneObjectRequestAllianceHelpCmd::FindWork(const UserReadGuard& user,
                                                    const AddAllianceHelpRequestInput& input) {
    const int64_t id = *input.UpgradableObjectId;
    _kindId = GetObjectKind(input.TypeId);
    // FindObject() finds only buildings, technologies and items. Abilities of the dragon are stored elsewhere. So at
    // least one of `ability` and `object` is null.
    const bool isAbility = _kindId == Kind::DragonAbility;
    const auto ability = isAbility ? user.Dragon().GetAbility(ToInt32(id)) : nullptr;
    const auto object = user.Alliance().Help().FindObject(_kindId, id);
    if (!ability && !object)
        throw ClientLogicException(ErrorCode::AllianceHelp_ObjectNotFound,
                                   isAbility ? "Dragon Ability not found" : "Object is not found");
    _typeId = ability ? ability->TypeId : object->TypeId;
    _work = ability ? ability->ConstructionInfo : object->ConstructionInfo;
    if (!_work || !_work->ConstructionStartTime || !_work->ConstructionFinishTime)
        throw ClientLogicException(
            ErrorCode::AllianceHelp_ObjectIsNotUnderConstruction,
            isAbility ? "Dragon Ability is not under construction" : "Object is not under construction");
}

/// Checks if the player can ask the alliance to speed up the work on an object: its upgrade, its research or its
/// dismantling. Only items can be dismantled. The player can ask only once for each level of an object. The player also
/// needs a consulate: the higher its level, the more members can help.
void AddSceneObjectRequestAllianceHelpCmd::Validate(const UserReadGuard& user, const Input& input) {
    BaseAddRequestAllianceHelpCmd::Validate(user, input);
    FindWork(user, *input);
    if (!FindConsulate(user))
        throw ClientLogicException(ErrorCode::AllianceHelp_ConsulateIsRequiredToCreateRequest,
                                   "It's impossible to add request without a consulate");
    if (user.Alliance().Help().WasLevelRequested(*input->UpgradableObjectId, _kindId, _work->Level))
        throw ClientLogicException(ErrorCode::AllianceHelp_CanNotCreateRequestForTheSameObjectLevelAgain,
                                   "Can not create request for the same object level again");
    if (input->TypeId == RequestType::InventoryItemUpgrade && _work->IsDestruction)
        throw ClientLogicException("Inventory item is not upgrading now.");
    if (input->TypeId == RequestType::InventoryItemDismantling && !_work->IsDestruction)
        throw ClientLogicException("Inventory item is not powdering now.");
}

/// Describes the object in the new request, so that the other members see what they help with. The request ends when
/// the work on the object is finished.
void AddSceneObjectRequestAllianceHelpCmd::BuildRequest(const UserReadGuard& user,
                                                        const AddAllianceHelpRequestInput& input,
                                                        UserAllianceHelpRequest& request) {
    const auto info = New<AllianceHelpObjUpgradableObjectInfo>();
    info->ObjId = *input.UpgradableObjectId;
    info->KindId = _kindId;
    info->TypeId = _typeId;
    info->ObjLevel = _work->Level;
    if (_kindId == Kind::InventoryItem) info->IsInventoryItemDestruction = _work->IsDestruction;
    info->ConsulateLevel = FindConsulate(user)->Level();
    request.UpgradableObjectInfo = info;
    request.ValidTill = _work->ConstructionFinishTime;
}

/// Adds the request. Also stores the level of the object, because the player can ask for help only once for each level.
void AddSceneObjectRequestAllianceHelpCmd::PreEdit(UserEditGuard& user, const Input& input) {
    BaseAddRequestAllianceHelpCmd::PreEdit(user, input);
    auto& help = user.Alliance().Help();
    // If the player has asked for help with this object before, there is already an entry, and only its level changes.
    if (const auto knownEntry = help.FindRequestedUpgradableObject(*input->UpgradableObjectId, _kindId)) {
        AddUndo(Change(*knownEntry, &AllianceHelpUpgradableObjectInfo::Level, _work->Level));
        return;
    }
    const auto newEntry = New<AllianceHelpUpgradableObjectInfo>();
    newEntry->ObjectId = *input->UpgradableObjectId;
    newEntry->KindId = _kindId;
    newEntry->Level = _work->Level;
    if (_kindId == Kind::InventoryItem) newEntry->IsDestruction = _work->IsDestruction;
    help.AddRequestedUpgradableObject(newEntry);
    AddUndo([newEntry](UserEditGuard& user) { user.Alliance().Help().RemoveRequestedUpgradableObject(newEntry); });
}

/// Checks if the player can close this request for help, which removes it from the player's list. Only completed
/// requests can be closed. RemoveRequestAllianceHelpCmd removes open ones.
void CloseRequestAllianceHelpCmd::Validate(const UserReadGuard& user, const int64_t& requestId) {
    const auto& help = user.Alliance().Help();
    CheckMember(user, "User is not a member of alliance");
    if (help.GetUserRequests().IsNull())
        throw ClientLogicException(ErrorCode::AllianceHelp_RequestIsNotFound, "No requests");
    const auto request = help.GetUserRequest(requestId, /*returnCompleted=*/true);
    if (!request)
        throw ClientLogicException(ErrorCode::AllianceHelp_RequestIsNotFound, "Request specified doesn't exist");
    if (request->State < AllianceHelpRequestState::Completed)
        throw ClientLogicException(ErrorCode::AllianceHelp_RequestIsNotCompletedYet, "Request is not completed yet");
}

/// Removes the completed request from the player's list before the server has answered.
void CloseRequestAllianceHelpCmd::PreEdit(UserEditGuard& user, const int64_t& requestId) {
    auto& help = user.Alliance().Help();
    _request = help.RemoveUserRequest(requestId);  // Finish() needs its type for the notification
    help.OnChanged.Enqueue();
    AddUndo([request = _request](UserEditGuard& user) {
        user.Alliance().Help().UndoRemoveUserRequest(request);
        user.Alliance().Help().OnChanged.Enqueue();
    });
}

void CloseRequestAllianceHelpCmd::Finish(UserEditGuard& user, const int64_t&) {
    user.Notifications().Enqueue(New<AllianceHelpRequestNotification>(_request->TypeId, /*isCompleted=*/true));
}

/// Returns the player's own request with this id, or null if the request belongs to another member.
static Ref<UserAllianceHelpRequest> FindOwnRequest(int64_t requestId) {
    return AppModel::ReadUser().Alliance().Help().GetUserRequest(requestId, /*returnCompleted=*/true);
}

RemoveRequestAllianceHelpCmd::RemoveRequestAllianceHelpCmd(int64_t requestId)
    : AllianceCmd("AllianceHelp.RemoveAllianceRequest",
                  MakeInput<RemoveRequestAllianceHelpInput>([&](auto& input) { input.RequestId = requestId; })),
      _ownRequest(FindOwnRequest(requestId)) {}

/// Called after the server has removed the request. The client stores the player's requests twice: in the player's own
/// list, and in the data of the alliance. This function only removes the request from the player's list. Requests of
/// other members aren't in this list, so there is nothing to do for them.
void RemoveRequestAllianceHelpCmd::OnOkFull() {
    if (!_ownRequest) return;
    auto user = WaitForUser();
    user.Alliance().Help().RemoveUserRequest(_ownRequest->Id);
    user.Alliance().Help().OnChanged.Enqueue();
    // `isCompleted` selects the text for closed requests.
    user.Notifications().Enqueue(New<AllianceHelpRequestNotification>(_ownRequest->TypeId, /*isCompleted=*/true));
}

void RemoveRequestAllianceHelpCmd::OnOkPartial() {
    OnOkFull();
    EditAlliance([&](UserEditGuard& user) {
        user.Alliance().Help().RemoveAllianceRequest(Request()->Value->RequestId);
        user.Alliance().Help().OnChanged.Enqueue();
    });
}

RespondAllianceHelpCmd::RespondAllianceHelpCmd(int64_t targetUserId, int64_t requestId)
    : UserEditCmd("AllianceHelp.Respond", MakeInput<RespondAllianceHelpInput>([&](auto& input) {
                      input.TargetUserId = targetUserId;
                      input.RequestId = requestId;
                  })) {}

/// Checks if the player can help another member. This is possible only a limited number of times a day.
void RespondAllianceHelpCmd::Validate(const UserReadGuard& user, const Ref<RespondAllianceHelpInput>& input) {
    if (input->TargetUserId == user.Id()) throw ClientLogicException("User can not respond to himself");
    if (user.Alliance().Help().CheckResponsesGivenLimitReached())
        throw ClientLogicException(ErrorCode::AllianceHelp_ResponsesLimitPerDayReached,
                                   "Responses limit per day reached");
}

/// Counts this help towards the player's limit for today, before the server has answered. AddTemporaryResponse() hides
/// the other member's request. Otherwise it could appear again, because the next refreshes of the alliance may still
/// contain it.
void RespondAllianceHelpCmd::PreEdit(UserEditGuard& user, const Ref<RespondAllianceHelpInput>& input) {
    auto& help = user.Alliance().Help();
    const DateTime today = user.Normalization().Time().Date();
    const auto oldDate = help.ResponsesGivenActualDate();
    const int32_t oldCount = help.ResponsesGivenCount();
    help.SetResponsesGiven(oldDate == today ? oldCount + 1 : 1, today);
    help.AddTemporaryResponse(input->RequestId);
    help.OnChanged.Enqueue();
    AddUndo([oldDate, oldCount, requestId = input->RequestId](UserEditGuard& user) {
        auto& help = user.Alliance().Help();
        help.SetResponsesGiven(oldCount, oldDate);
        help.RemoveTemporaryResponse(requestId);
        help.OnChanged.Enqueue();
    });
}

RespondAllAllianceHelpCmd::RespondAllAllianceHelpCmd(const List<AllianceHelpRequestTypeId>& typeIds)
    : UserEditCmd("AllianceHelp.RespondAllRequests", MakeInput<RespondAllAllianceHelpInput>([&](auto& input) {
                      if (typeIds)
                          input.RequestTypeIds =
                              typeIds.Select([](auto typeId) { return static_cast<int32_t>(typeId); });
                  })) {}

/// Checks if the player can still help other members today. Also stores how many requests the player can still answer
/// today, because Finish() needs this number.
void RespondAllAllianceHelpCmd::Validate(const UserReadGuard& user, const Ref<RespondAllAllianceHelpInput>& input) {
    const auto& help = user.Alliance().Help();
    if (input->RequestTypeIds.IsNullOrEmpty()) throw ClientLogicException("Request type list is empty");
    if (help.CheckResponsesGivenLimitReached())
        throw ClientLogicException(ErrorCode::AllianceHelp_ResponsesAvailableAreOutForToday,
                                   "Responses available are out for today");
    CheckMember(user, "User is not a member of alliance");
    // `ResponsesGivenCount` is the number of answers on the day `ResponsesGivenActualDate`. It doesn't count if this
    // was an earlier day.
    const bool hasRespondedToday = help.ResponsesGivenActualDate() == user.Normalization().Time().Date();
    const int32_t givenToday = hasRespondedToday ? help.ResponsesGivenCount() : 0;
    _responsesAvailable = StaticData::Current()->AllianceData->AllianceHelpMaxResponsesPerUserPerDayCount - givenToday;
}

/// Hides the requests that the player has just answered with one tap. The server has chosen the oldest ones, up to the
/// player's limit for today. The next refreshes of the alliance may still contain them, so AddTemporaryResponse() hides
/// them for a while.
void RespondAllAllianceHelpCmd::Finish(UserEditGuard& user, const Ref<RespondAllAllianceHelpInput>& input) {
    auto& help = user.Alliance().Help();
    const auto answeredRequests =
        input->RequestTypeIds
            .SelectMany([&](int32_t typeId) { return help.GetAllianceRequestsByTypeId(RequestType(typeId)); })
            .OrderBy([](const auto& request) { return request->RequestTime; })
            .Take(_responsesAvailable);
    for (const auto& request : answeredRequests) help.AddTemporaryResponse(request->Id);
    help.OnChanged.Enqueue();
}

}
