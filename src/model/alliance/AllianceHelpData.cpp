/*
 * Registers the fields of the alliance help data under short keys and merges newer server data
 * into the player's own copy. An update starts at the player's help data, which passes each
 * request to that request's own update before its remaining fields are overwritten. The request
 * compares old and new helpers first, because copying destroys the difference. Both kinds of
 * request look up their configuration on first use and then keep it.
 */
#include "model/alliance/AllianceHelpData.h"

#include "base/Register.h"
#include "model/alliance/AllianceHelpNotifications.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/config/StaticAllianceData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

// A key has to be unique only within its type: "c" is ConsulateLevel here but ResourcesConfirmed
// in the next type. Look up a key per type, since KindId is "y" here and "k" in
// AllianceHelpUpgradableObjectInfo.
VANTREL_TYPE(AllianceHelpObjUpgradableObjectInfo, Object,
    FIELD(ObjId, "b"),
    FIELD(KindId, "y"),
    FIELD(TypeId, "t"),
    FIELD(ObjLevel, "l"),
    FIELD(IsInventoryItemDestruction, "d"),
    FIELD(ConsulateLevel, "c"))

VANTREL_TYPE(AllianceHelpObjResourcesInfo, Object,
    FIELD(ResourcesRequested, "r"),
    FIELD(ResourcesUnconfirmed, "u"),
    FIELD(ResourcesConfirmed, "c"))

VANTREL_TYPE(AllianceHelpObjAttackInfo, Object,
    FIELD(EntityId, "i"))

VANTREL_TYPE(AllianceHelpTypeCountInfo, Object,
    FIELD(TypeId, "t"),
    FIELD(Count, "c"),
    FIELD(ActualDate, "d"))

VANTREL_TYPE(AllianceHelpUpgradableObjectInfo, Object,
    FIELD(ObjectId, "i"),
    FIELD(KindId, "k"),
    FIELD(Level, "l"),
    FIELD(IsDestruction, "d"))

VANTREL_TYPE(UserAllianceHelpRequest, Object,
    FIELD(Id, "i"),
    FIELD(AllianceId, "l"),
    FIELD(PersonalRequestId, "p"),
    FIELD(TypeId, "t"),
    FIELD(Important, "m"),
    FIELD(Description, "n"),
    FIELD(State, "s"),
    FIELD(RequestTime, "d"),
    FIELD(ValidTill, "v"),
    FIELD(RespondedUserIds, "e"),
    FIELD(ResponsesCount, "c"),
    FIELD(UpgradableObjectInfo, "b"),
    FIELD(ResourcesInfo, "r"),
    FIELD(AttackInfo, "a"))

VANTREL_TYPE(UserAllianceHelpData, Object,
    FIELD(NextPersonalId, "n"),
    FIELD(Requests, "r"),
    FIELD(ResponsesGivenCount, "c"),
    FIELD(ResponsesGivenCountActualDate, "a"),
    FIELD(LastRequestedObjectsLevels, "b"),
    FIELD(RequestsCountByTypeByDate, "t"))

VANTREL_TYPE(AllianceHelpRequest, Object,
    FIELD(Id, "i"),
    FIELD(UserId, "u"),
    FIELD(TypeId, "t"),
    FIELD(Important, "m"),
    FIELD(Description, "n"),
    FIELD(RequestTime, "d"),
    FIELD(ValidUntil, "v"),
    FIELD(ResponsesCount, "c"),
    FIELD(RespondedUserIds, "e"),
    FIELD(UpgradableObjectInfo, "b"),
    FIELD(ResourcesInfo, "r"),
    FIELD(AttackInfo, "a"))

VANTREL_TYPE(AllianceHelpData, Object,
    FIELD(NextRequestId, "n"),
    FIELD(Requests, "r"))

void UserAllianceHelpRequest::Update(UserEditGuard& user, const Ref<UserAllianceHelpRequest>& other) {
    // The list can be null until the first helper is added, which counts as 0.
    const auto countResponses = [](const UserAllianceHelpRequest& request) {
        return request.RespondedUserIds ? request.RespondedUserIds.Count() : 0;
    };
    // This must run before CopyMembers(), after which both counts would be equal. Going from 1
    // helper to 3 queues one notification, not two. A helper already added by a journal event is
    // in both lists, so the player isn't notified again.
    if (countResponses(*other) > countResponses(*this))
        user.Notifications().Enqueue(New<AllianceHelpRequestRespondedNotification>());
    UpdatableUtils::CopyMembers(*this, *other);
}

void UserAllianceHelpData::Update(UserEditGuard& user, const Ref<UserAllianceHelpData>& other) {
    // UpdateAll() merges each request with its new data from the server. This calls UserAllianceHelpRequest::Update(),
    // which notifies the player about new helpers. CopyMembers() copies the other fields, but also replaces `Requests`.
    // So restore the merged list afterwards.
    auto mergedRequests = Requests;
    // Requests are matched by PersonalRequestId because Id stays 0 until approval, so two waiting
    // requests would share it.
    UpdatableUtils::UpdateAll(user, mergedRequests, other->Requests, &UserAllianceHelpRequest::PersonalRequestId);
    UpdatableUtils::CopyMembers(*this, *other);
    Requests = mergedRequests;
}

// TypeId must be set before the first call, because a found configuration is kept in `_type` and
// not looked up again. A null result isn't remembered, so the next call repeats the lookup.
Ref<const AllianceHelpRequestType> UserAllianceHelpRequest::Type() const {
    if (!_type) _type = AllianceHelpWrapper::GetRequestType(TypeId);
    return _type;
}

Ref<const AllianceHelpRequestType> AllianceHelpRequest::Type() const {
    if (!_type) _type = AllianceHelpWrapper::GetRequestType(TypeId);
    return _type;
}

}
