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
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/map/TradingPayload.h"
#include "model/map/Unit.h"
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
    "Assets.Core.Model.Alliances.Help.JuEventAllianceHelpApproveUserRequest",
    FIELD(AllianceRequest, "r"),
    FIELD(PersonalRequestId, "p"))

VANTREL_TYPE(JuEventAllianceHelpRejectUserRequest, JEvent,
    "Assets.Core.Model.Alliances.Help.JuEventAllianceHelpRejectUserRequest",
    FIELD(PersonalRequestId, "p"),
    FIELD(Code, "c"))

VANTREL_TYPE(JuEventAllianceHelpRemoveRequest, JEvent,
    "Assets.Core.Model.Alliances.Help.JuEventAllianceHelpRemoveRequest",
    FIELD(RequestId, "r"),
    FIELD(TowerOccupied, "w"))

VANTREL_TYPE(JuEventAllianceHelpRespondAttackTarget, JEvent,
    "Assets.Core.Model.Alliances.Help.JuEventAllianceHelpRespondAttackTarget",
    FIELD(RequestId, "r"))

VANTREL_TYPE(JuEventAllianceHelpRespondSceneObjectTarget, JEvent,
    "Assets.Core.Model.Alliances.Help.JuEventAllianceHelpRespondSceneObjectTarget",
    FIELD(SceneObjectId, "b"),
    FIELD(UpgradableObjectKindId, "k"),
    FIELD(BoostSeconds, "s"),
    FIELD(RequestId, "r"),
    FIELD(OriginUserId, "o"),
    FIELD(MaxMembersAbleToRespond, "m"))

VANTREL_TYPE(JuEventAllianceHelpRespondDragonAbilityTarget, JEvent,
    "Assets.Core.Model.Alliances.Help.JuEventAllianceHelpRespondDragonAbilityTarget",
    FIELD(AbilityId, "d"),
    FIELD(BoostSeconds, "s"),
    FIELD(RequestId, "r"),
    FIELD(OriginUserId, "o"),
    FIELD(MaxMembersAbleToRespond, "m"))

VANTREL_TYPE(JuEventAllianceHelpConfirmResources, JEvent,
    "Assets.Core.Model.Alliances.Help.JuEventAllianceHelpConfirmResources",
    FIELD(RequestId, "r"),
    FIELD(AllianceId, "a"),
    FIELD(Unit, "n"))

VANTREL_TYPE(JuEventAllianceHelpUpdateResponsesGiven, JEvent,
    "Assets.Core.Model.Alliances.Help.JuEventAllianceHelpUpdateResponsesGiven",
    FIELD(Change, "c"))

namespace {

template <class T>
void Notify(UserEditGuard& user) {
    user.Notifications().Enqueue(New<T>());
}

/// Returns the player's open request for help with this id. Returns null if it doesn't exist or is already completed.
Ref<UserAllianceHelpRequest> FindOpenRequest(const UserEditGuard& user, int64_t requestId) {
    constexpr bool ReturnCompleted = false;
    return user.Alliance().Help().GetUserRequest(requestId, ReturnCompleted);
}

/// Like FindOpenRequest(), but for the id that the client has given to the request before the server approved it.
Ref<UserAllianceHelpRequest> FindOpenRequestByPersonalId(const UserEditGuard& user, int64_t personalRequestId) {
    constexpr bool ReturnCompleted = false;
    return user.Alliance().Help().GetUserRequestByPersonalId(personalRequestId, ReturnCompleted);
}

template <class Test>
void RemoveRequests(UserEditGuard& user, Test test) {
    if (auto requests = user.Alliance().Help().GetUserRequests()) requests.RemoveAll(test);
}

/// Moves the start and the end of the current work to an earlier time. Returns false if there is no work in progress.
bool ShortenWork(const Ref<ConstructionObjInfo>& work, double seconds) {
    if (!work || !work->ConstructionStartTime || !work->ConstructionFinishTime) return false;
    work->ConstructionStartTime = work->ConstructionStartTime->AddSeconds(-seconds);
    work->ConstructionFinishTime = work->ConstructionFinishTime->AddSeconds(-seconds);
    return true;
}

/// Stores that a member has helped. If no more members can help, ends the request now and returns true. Otherwise, the
/// request ends together with the work.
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

/// The server has refused the player's request for help, which the client already shows. Removes the request and shows
/// the reason to the player.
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

/// The server has ended the player's request for help. Removes the request and notifies the player. There is a special
/// message if the request was for an attack on a tower that has a new owner now.
void JuEventAllianceHelpRemoveRequest::Apply(UserEditGuard& user) {
    if (TowerOccupied)
        Notify<AllianceHelpTowerRequestRejectedNotification>(user);
    else
        Notify<AllianceHelpRequestRejectedNotification>(user);
    RemoveRequests(user, [&](const auto& request) { return request->Id == RequestId; });
    user.Alliance().Help().OnChanged.Enqueue();
}

/// A member has joined an attack because the player had asked for help with it. Counts this answer and notifies the
/// player.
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

/// A member has helped with an upgrade, a research or the dismantling of an item. Shortens this work, stores who has
/// helped, and notifies the player. There is another message when no more members can help. Does nothing if the work
/// has already ended.
void JuEventAllianceHelpRespondSceneObjectTarget::Apply(UserEditGuard& user) {
    const auto object = user.Alliance().Help().FindObject(UpgradableObjectKindId, SceneObjectId);
    if (!object || !ShortenWork(object->ConstructionInfo, BoostSeconds)) return;
    auto& help = user.Alliance().Help();
    // The member has already shortened the work. If the request for help isn't found, the work stays shortened, but the
    // help isn't counted.
    const auto request = FindOpenRequest(user, RequestId);
    if (!request)
        return Log.ErrorFormat("Alliance help response ({0}) rejected in target journal event - request is not "
                               "found\r\n  UserId: {1}, ObjId = {2}, BoostSeconds: {3}, RequestId: {4}",
                               UpgradableObjectKindId, user.Id(), SceneObjectId, BoostSeconds, RequestId);
    const bool isFull = AddResponse(*request, OriginUserId, MaxMembersAbleToRespond,
                                    *object->ConstructionInfo->ConstructionFinishTime, Time);
    if (isFull) Notify<AllianceHelpMaxRequestsRespondedNotification>(user);
    Normalizer::Normalize(user, Time);  // the work may be finished now
    Notify<AllianceHelpRequestRespondedNotification>(user);
    help.OnChanged.Enqueue();
    Notify<AllianceHelpUserRequestRespondedNotification>(user);  // no screen shows this one
}

/// A member has helped with the research of an ability of the dragon. Shortens the research, stores who has helped, and
/// notifies the player. Unlike for other work, there is no message when no more members can help. Does nothing if the
/// research has already ended.
void JuEventAllianceHelpRespondDragonAbilityTarget::Apply(UserEditGuard& user) {
    const auto ability = user.Dragon().GetAbility(AbilityId);
    if (!ability || !ShortenWork(ability->ConstructionInfo, BoostSeconds)) return;
    auto& help = user.Alliance().Help();
    // The member has already shortened the research. If the request for help isn't found, the research stays shortened,
    // but the help isn't counted.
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

/// A caravan of another member has brought resources for which the player had asked. Counts them, and removes the
/// request if the player has received everything now.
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

/// The server has changed how often the player has helped others today. Adds `Change`, which can be negative, to
/// today's count. The count starts at 0 each day.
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
