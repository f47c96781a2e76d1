#include "model/alliance/AllianceHelpEvents.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/StaticEvent.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpNotifications.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/Unit.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/map/TradingPayload.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Normalizer.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/CmdErrorMessage.h"
#include "net/FaultDto.h"
#include "services/errors/ErrorManager.h"
#include "services/game/BaseGameCmd.h"

namespace vantrel {

static constinit Logger Log("AllianceHelpEvents");

VANTREL_TYPE(JuEventAllianceHelpApproveUserRequest, JEvent,
    FIELD(AllianceRequest, "r"),
    FIELD(PersonalRequestId, "p"))

VANTREL_TYPE(JuEventAllianceHelpRejectUserRequest, JEvent,
    FIELD(PersonalRequestId, "p"),
    FIELD(Code, "c"))

VANTREL_TYPE(JuEventAllianceHelpRemoveRequest, JEvent,
    FIELD(RequestId, "r"),
    FIELD(TowerOccupied, "w"))

VANTREL_TYPE(JuEventAllianceHelpRespondAttackTarget, JEvent,
    FIELD(RequestId, "r"))

VANTREL_TYPE(JuEventAllianceHelpRespondSceneObjectTarget, JEvent,
    FIELD(SceneObjectId, "b"),
    FIELD(UpgradableObjectKindId, "k"),
    FIELD(BoostSeconds, "s"),
    FIELD(RequestId, "r"),
    FIELD(OriginUserId, "o"),
    FIELD(MaxMembersAbleToRespond, "m"))

VANTREL_TYPE(JuEventAllianceHelpRespondDragonAbilityTarget, JEvent,
    FIELD(AbilityId, "d"),
    FIELD(BoostSeconds, "s"),
    FIELD(RequestId, "r"),
    FIELD(OriginUserId, "o"),
    FIELD(MaxMembersAbleToRespond, "m"))

VANTREL_TYPE(JuEventAllianceHelpConfirmResources, JEvent,
    FIELD(RequestId, "r"),
    FIELD(AllianceId, "a"),
    FIELD(Unit, "n"))

VANTREL_TYPE(JuEventAllianceHelpUpdateResponsesGiven, JEvent,
    FIELD(Change, "c"))

namespace {

template <class T>
void Notify(UserEditGuard& user) {
    user.Notifications().Enqueue(New<T>());
}

/// Returns the player's open request for help with this id. Returns null if it doesn't exist or is already completed.
Ref<UserAllianceHelpRequest> FindOpenRequest(const UserEditGuard& user, int64_t requestId) {
    return user.Alliance().Help().GetUserRequest(requestId, /*returnCompleted=*/false);
}

/// Like FindOpenRequest(), but for the id that the client has given to the request before the server approved it.
Ref<UserAllianceHelpRequest> FindOpenRequestByPersonalId(const UserEditGuard& user, int64_t personalRequestId) {
    return user.Alliance().Help().GetUserRequestByPersonalId(personalRequestId, /*returnCompleted=*/false);
}

template <class Test>
void RemoveRequests(UserEditGuard& user, Test test) {
    if (auto requests = user.Alliance().Help().GetUserRequests()) requests.RemoveAll(test);
}

/// Makes the current work end earlier by this number of seconds. Also moves the start of the work, so that the total
/// time stays the same and the progress bar jumps ahead. Returns false if there is no work in progress.
bool ShortenWork(const Ref<ConstructionObjInfo>& work, double seconds) {
    if (!work || !work->ConstructionStartTime || !work->ConstructionFinishTime) return false;
    work->ConstructionStartTime = work->ConstructionStartTime->AddSeconds(-seconds);
    work->ConstructionFinishTime = work->ConstructionFinishTime->AddSeconds(-seconds);
    return true;
}

/// Stores that a member has helped with some work. The request for help stays open until the work is finished, or until
/// `maxMembers` members have helped. In the second case, the request ends now and the function returns true.
bool AddResponse(UserAllianceHelpRequest& request, int64_t memberId, int32_t maxMembers, DateTime workFinish,
                 DateTime now) {
    if (!request.RespondedUserIds) request.RespondedUserIds = List<int64_t>::New();
    request.RespondedUserIds.Add(memberId);
    ++request.ResponsesCount;
    const bool isFull = request.ResponsesCount >= maxMembers;
    request.ValidTill = isFull ? now : workFinish;
    return isFull;
}

}

/// The server has accepted the player's request for help. Marks it as approved and stores the id that the server has
/// given to it. The other members can see the request from now on.
void JuEventAllianceHelpApproveUserRequest::Apply(UserEditGuard& user) {
    auto& help = user.Alliance().Help();
    const auto request = FindOpenRequestByPersonalId(user, PersonalRequestId);
    if (!request)
        return Log.ErrorFormat(
            "JUEvent - Approving request with PersonalRequestId: {0} for user with id: {1} is not found",
            PersonalRequestId, user.Id());
    request->State = AllianceHelpRequestState::Approved;
    request->Id = AllianceRequest->Id;
    help.OnChanged.Enqueue();
}

/// The client already shows the player's new request for help, but the server has refused it. Removes the request and
/// shows the reason to the player.
void JuEventAllianceHelpRejectUserRequest::Apply(UserEditGuard& user) {
    auto& help = user.Alliance().Help();
    if (!FindOpenRequestByPersonalId(user, PersonalRequestId))
        return Log.ErrorFormat("Rejecting request with PersonalRequestId: {0} for user with id: {1} is not found",
                               PersonalRequestId, user.Id());
    RemoveRequests(user, [&](const auto& request) { return request->PersonalRequestId == PersonalRequestId; });

    const FaultDto fault(Code);
    GlobalEventGameCmdError error;
    error.Message = AppModel::Errors().GetMessage(fault, ErrorSource::GameCommand);
    error.NativePopup = AppModel::Errors().NeedNativePopup(fault, ErrorSource::GameCommand);
    StaticEvent::DispatchEnqueue(error);
    help.OnChanged.Enqueue();
}

/// The server has ended the player's request for help. For example, the alliance should attack a tower, but the tower
/// has a new owner now (`TowerOccupied`). Removes the request from the player's list.
void JuEventAllianceHelpRemoveRequest::Apply(UserEditGuard& user) {
    if (TowerOccupied)
        Notify<AllianceHelpTowerRequestRejectedNotification>(user);
    else
        Notify<AllianceHelpRequestRejectedNotification>(user);
    RemoveRequests(user, [&](const auto& request) { return request->Id == RequestId; });
    user.Alliance().Help().OnChanged.Enqueue();
}

/// The player had asked for help with an attack, and a member has joined it. Adds 1 to the number of members who have
/// answered the request.
void JuEventAllianceHelpRespondAttackTarget::Apply(UserEditGuard& user) {
    auto& help = user.Alliance().Help();
    const auto request = FindOpenRequest(user, RequestId);
    if (!request)
        return Log.ErrorFormat("Alliance help response (attack) rejected in target journal event - request is not "
                               "found\r\n  UserId: {0}, RequestId: {1}", user.Id(), RequestId);
    ++request->ResponsesCount;
    help.OnChanged.Enqueue();
    Notify<AllianceHelpUserRequestRespondedNotification>(user);
}

/// A member has helped with an upgrade, a research or the destruction of an item. Shortens this work, stores who has
/// helped, and notifies the player. Does nothing if the work has already ended.
void JuEventAllianceHelpRespondSceneObjectTarget::Apply(UserEditGuard& user) {
    const auto object = user.Alliance().Help().FindObject(UpgradableObjectKindId, SceneObjectId);
    if (!object || !ShortenWork(object->ConstructionInfo, BoostSeconds)) return;
    auto& help = user.Alliance().Help();
    // The work is shortened even if the player's request for help isn't found. But the request stores who has helped,
    // so without it this help can't be counted.
    const auto request = FindOpenRequest(user, RequestId);
    if (!request)
        return Log.ErrorFormat("Alliance help response ({0}) rejected in target journal event - request is not "
                               "found\r\n  UserId: {1}, ObjId = {2}, BoostSeconds: {3}, RequestId: {4}",
                               UpgradableObjectKindId, user.Id(), SceneObjectId, BoostSeconds, RequestId);
    const bool isFull = AddResponse(*request, OriginUserId, MaxMembersAbleToRespond,
                                    *object->ConstructionInfo->ConstructionFinishTime, Time);
    if (isFull) Notify<AllianceHelpMaxRequestsRespondedNotification>(user);  // not shown by any screen
    Normalizer::Normalize(user, Time);  // the work may be finished now
    Notify<AllianceHelpRequestRespondedNotification>(user);
    help.OnChanged.Enqueue();
    Notify<AllianceHelpUserRequestRespondedNotification>(user);  // not shown by any screen
}

/// A member has helped with the research of an ability of the dragon. Shortens the research, stores who has helped, and
/// notifies the player. Does nothing if the research has already ended.
void JuEventAllianceHelpRespondDragonAbilityTarget::Apply(UserEditGuard& user) {
    const auto ability = user.Dragon().GetAbility(AbilityId);
    if (!ability || !ShortenWork(ability->ConstructionInfo, BoostSeconds)) return;
    auto& help = user.Alliance().Help();
    // The research is shortened even if the player's request for help isn't found. But the request stores who has
    // helped, so without it this help can't be counted.
    const auto request = FindOpenRequest(user, RequestId);
    if (!request)
        return Log.ErrorFormat("Alliance help response (Dragon ability) rejected in target journal event - request is "
                               "not found\r\n  UserId: {0}, ObjId = {1}, BoostSeconds: {2}, RequestId: {3}",
                               user.Id(), AbilityId, BoostSeconds, RequestId);
    AddResponse(*request, OriginUserId, MaxMembersAbleToRespond, *ability->ConstructionInfo->ConstructionFinishTime,
                Time);
    Normalizer::Normalize(user, Time);  // the research may be finished now
    Notify<AllianceHelpRequestRespondedNotification>(user);
    help.OnChanged.Enqueue();
}

/// The player had asked for resources, and a caravan of another member has brought some. Adds them to the amounts that
/// have arrived. Removes the request if everything has arrived now.
void JuEventAllianceHelpConfirmResources::Apply(UserEditGuard& user) {
    const auto& alliance = user.RawGameData()->AllianceData;
    if (!alliance || alliance->AllianceId != AllianceId)
        return Log.ErrorFormat("Alliance help confirming resources failed - user is no longer a member of the alliance"
                               "\r\n  UserId: {0}\r\n AllianceId: {1}\r\n  RequestId: {2}",
                               user.Id(), AllianceId, RequestId);
    Notify<AllianceHelpUserRequestRespondedNotification>(user);
    auto& help = user.Alliance().Help();
    const auto request = FindOpenRequest(user, RequestId);
    if (!request)
        return Log.ErrorFormat("Alliance help confirming resources failed - request is not found\r\n  UserId: {0}\r\n "
                               "AllianceId: {1}\r\n  RequestId: {2}", user.Id(), AllianceId, RequestId);
    auto& resources = *request->ResourcesInfo;
    if (!resources.ResourcesConfirmed) resources.ResourcesConfirmed = New<Resources>();
    resources.ResourcesConfirmed->Add(*Unit->TradingPayload->Resources);
    ++request->ResponsesCount;
    if (resources.ResourcesConfirmed->GreaterOrEquals(*resources.ResourcesRequested)) {
        RemoveRequests(user, [&](const auto& each) { return each->Id == RequestId; });
        Notify<AllianceHelpMaxResourcesRequestRespondedNotification>(user);
    }
    help.OnChanged.Enqueue();
}

/// Counts how often the player has helped others today, because there is a daily limit. The server changes this count
/// by `Change`, which can be negative. The count starts at 0 each day.
void JuEventAllianceHelpUpdateResponsesGiven::Apply(UserEditGuard& user) {
    auto& help = user.Alliance().Help();
    if (const auto data = help.UserHelpData()) {
        if (data->ResponsesGivenCountActualDate != Time.Date()) {
            data->ResponsesGivenCountActualDate = Time.Date();
            data->ResponsesGivenCount = 0;
        }
        data->ResponsesGivenCount = std::max(data->ResponsesGivenCount + Change, 0);
    }
    help.OnChanged.Enqueue();
}

}
