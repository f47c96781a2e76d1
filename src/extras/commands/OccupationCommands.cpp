#include "extras/commands/OccupationCommands.h"

#include "base/Register.h"
#include "model/map/OccupationWrapper.h"
#include "model/map/UserOccupationData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(OccupationInput, Object,
    FIELD(UserId, "u"))

VANTREL_TYPE(OccupationSetInput, OccupationInput,
    FIELD(ResourceTypeId, "r"))

VANTREL_TYPE(OccupationSetOutput, Object,
    FIELD(UserOccupationInfo, "u"))

VANTREL_TYPE(OccupationCollectOutput, Object,
    FIELD(LastCollectionTime, "d"),
    FIELD(CollectionFactor, "f"),
    FIELD(Resources, "r"))

/// Returns the data about the player's occupation of this user's base. Throws if the player doesn't occupy the base.
static Ref<UserOccupationInfo> GetOccupationInfo(const UserReadGuard& user, int64_t userId) {
    const auto info = user.Occupation().GetUserOccupationInfoById(userId);
    if (!info) throw ClientLogicException(ErrorCode::Occupation_UserIsNotOccupied, "User is not occupied");
    return info;
}

/// The player's troops can occupy another player's base. The player then chooses one resource, uranium or titanite, to
/// collect from this base. Checks if the choice is valid: it must differ from the current choice. If the player doesn't
/// collect from this base yet, the limit for the number of such bases must not be reached.
void OccupationSetCmd::Validate(const UserReadGuard& user, const Ref<OccupationSetInput>& input) {
    if (input->ResourceTypeId != ResourceTypeId::Uranium && input->ResourceTypeId != ResourceTypeId::Titanite)
        throw ClientLogicException(ErrorCode::Occupation_WrongResourceTypeIdToCollect,
                                   "Only uranium or titanite can be collected");
    const auto info = user.Occupation().GetUserOccupationInfoById(input->UserId);
    const bool isAlreadyChosen = info && info->ResourceTypeId == input->ResourceTypeId;
    if (isAlreadyChosen)
        throw ClientLogicException(ErrorCode::Occupation_UserIsAlreadyOccupied, "User is already occupied");
    // The limit doesn't apply to the first base, so the player can add one even if the limit is 0.
    const bool isFirst = user.Occupation().UserOccupationInfos().IsNullOrEmpty();
    if (!info && !isFirst && user.Occupation().IsOccupiedUsersLimitReached())
        throw ClientLogicException(ErrorCode::Occupation_OccupiedUsersLimitReached, "Occupied users limit reached");
}

/// Changes which resource the player collects from an occupied base, before the server has answered. If the server
/// refuses, the change is undone. If the player doesn't collect from the base yet, there is nothing to change. Edit()
/// then adds the base after the server's answer.
void OccupationSetCmd::PreEdit(UserEditGuard& user, const Ref<OccupationSetInput>& input) {
    const auto info = user.Occupation().GetUserOccupationInfoById(input->UserId);
    if (!info) return;
    const auto setResourceType = [info](UserEditGuard& user, ResourceTypeId typeId) {
        info->ResourceTypeId = typeId;
        user.Occupation().OnChanged.Enqueue();
    };
    AddUndo(Change(user, info->ResourceTypeId, input->ResourceTypeId, setResourceType));
}

void OccupationSetCmd::Edit(UserEditGuard& user, const Ref<OccupationSetInput>&,
                            const Ref<OccupationSetOutput>& output) {
    user.Occupation().AddOccupiedUser(user, output->UserOccupationInfo);
}

void OccupationRemoveCmd::Validate(const UserReadGuard& user, const Ref<OccupationInput>& input) {
    GetOccupationInfo(user, input->UserId);
}

void OccupationRemoveCmd::PreEdit(UserEditGuard& user, const Ref<OccupationInput>& input) {
    const auto info = GetOccupationInfo(user, input->UserId);
    AddUndo([info](UserEditGuard& user) { user.Occupation().AddOccupiedUser(user, info); });
    user.Occupation().RemoveOccupiedUserById(input->UserId);
}

void OccupationCollectResourcesCmd::Validate(const UserReadGuard& user, const Ref<OccupationInput>& input) {
    const auto info = GetOccupationInfo(user, input->UserId);
    if (!OccupationWrapper::CanCollect(*info))
        throw ClientLogicException(ErrorCode::Occupation_TooEarlyToCollectResources, "Too early to collect resources");
    _expectedResources = user.Occupation().GetCollectable(*info);
}

void OccupationCollectResourcesCmd::PreEdit(UserEditGuard& user, const Ref<OccupationInput>&) {
    user.Resources().Add(*_expectedResources);
    AddUndo([collected = _expectedResources](UserEditGuard& user) { user.Resources().Subtract(*collected); });
}

/// Corrects the player's resources after the server's answer. PreEdit() has already added the amount that the client
/// expected, so this function only adds the difference to the server's amount. Also stores the time of this collection
/// and the new `CollectionFactor`, which is the part of the base's hourly production that the player gets.
void OccupationCollectResourcesCmd::Edit(UserEditGuard& user, const Ref<OccupationInput>& input,
                                         const Ref<OccupationCollectOutput>& output) {
    user.Resources().Add(*(output->Resources - _expectedResources));
    const auto info = GetOccupationInfo(user, input->UserId);
    info->LastCollectionTime = output->LastCollectionTime;
    info->CollectionFactor = output->CollectionFactor;
    user.Occupation().OnUserOccupationStateChanged.Enqueue(info);
    user.Occupation().OnChanged.Enqueue();
}

}
