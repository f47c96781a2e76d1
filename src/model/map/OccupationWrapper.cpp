/*
 * Keeps the list of bases that the player occupies and calculates what they yield. An amount
 * combines two sources: the occupation entry with its times and factor, and the cached note with
 * the level of the base's owner. LoadNotes() requests notes that the cache lacks, so it has to run
 * after the list has grown. Amounts grow with server time, so RefreshCollected() must be called
 * repeatedly to keep the values stored in the entries current.
 */
#include "model/map/OccupationWrapper.h"

#include <algorithm>

#include "base/HashSet.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/map/AskedNotes.h"
#include "model/map/NoteCommands.h"
#include "model/map/OccupiedUserNoteManager.h"
#include "model/map/UserOccupationData.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(OccupationWrapper, OccupationData)

/// Returns for how many hours the occupied base has produced resources for the player since the last collection. If the
/// player hasn't collected yet, returns the hours since the production began. It begins `CollectionStartDelayHours`
/// after the start of the occupation.
static double GetCollectingHours(const UserOccupationInfo& info) {
    // If the occupation started at 10:00 and the delay is 2 hours, the result at 15:00 is 3. After
    // a collection at 14:00 it is 1, because the delay no longer matters.
    const DateTime from = info.LastCollectionTime.value_or(
        info.OccupationStartTime.AddHours(Features()->Occupation->CollectionStartDelayHours));
    return (AppModel::ServerTime().UtcNow() - from).TotalHours();
}

// For an owner of level 20 and a factor of 0.75, this is (5 * 20 + 100) * 0.75 = 150, provided
// that the hourly limit is at least 200.
static double GetResourcesPerHour(const UserOccupationInfo& info) {
    const auto note = AppModel::OccupiedUserNotes()[info.UserId];
    return note ? OccupiedUserNoteManager::GetCollectingResourcesPerHour(note->Level, info.CollectionFactor) : 0;
}

bool OccupationWrapper::HasData() const { return GameData().OccupationData != nullptr; }

List<Ref<UserOccupationInfo>> OccupationWrapper::UserOccupationInfos() const {
    const auto& data = GameData().OccupationData;
    // The substitute list isn't attached to the player's data, so entries added to it would be
    // lost. AddOccupiedUser() therefore creates the stored list itself.
    return data && data->UserOccupationInfos ? data->UserOccupationInfos : List<Ref<UserOccupationInfo>>::New();
}

bool OccupationWrapper::IsOccupiedUsersLimitReached() const {
    return UserOccupationInfos().Count() >= Features()->Occupation->MaximumOccupiedUsers;
}

Ref<UserOccupationInfo> OccupationWrapper::GetUserOccupationInfoById(int64_t userId) const {
    return UserOccupationInfos().FirstOrDefault([&](const auto& info) { return info->UserId == userId; });
}

Ref<UserOccupationInfo> OccupationWrapper::GetOwnOccupationInfo() const {
    const auto& data = GameData().OccupationData;
    return data ? data->OwnOccupationInfo : nullptr;
}

double OccupationWrapper::GetProductionPerHour(int64_t userId) const {
    const auto info = GetUserOccupationInfoById(userId);
    return info ? GetResourcesPerHour(*info) : 0;
}

double OccupationWrapper::GetMaxCollectionCount(int64_t userId) const {
    // The period is in hours. With 150 per hour and a period of 8, the maximum is 1200.
    return GetProductionPerHour(userId) * Features()->Occupation->MaximumCollectionPeriod;
}

double OccupationWrapper::GetRobberyValue(int64_t userId) const {
    const auto note = AppModel::OccupiedUserNotes()[userId];
    // A note without a last visit gives 0 too, because the factor can't be calculated. The result
    // isn't rounded, unlike that of OccupiedUserNoteManager::GetRobberyValue().
    if (!note || !note->LastVisitDate) return 0;
    return OccupiedUserNoteManager::GetCollectingResourcesPerHour(
        note->Level, OccupiedUserNoteManager::GetCollectingFactor(*note->LastVisitDate));
}

bool OccupationWrapper::CanCollect(const UserOccupationInfo& info) {
    // This doesn't depend on the owner's note, so it can be true while GetCollectable() still
    // gives 0 because the note isn't loaded.
    return info.State == OccupationState::Collecting &&
           GetCollectingHours(info) >= Features()->Occupation->MinimumCollectionPeriod;
}

Ref<Resources> OccupationWrapper::GetCollectable(const UserOccupationInfo& info) const {
    if (info.State != OccupationState::Collecting) return New<Resources>();
    // The hours are capped, so with 150 per hour and a maximum period of 8, both 8 and 10 hours
    // give 1200. The minimum period isn't checked here, only in CanCollect().
    return Resources::FromType(info.ResourceTypeId,
                               GetResourcesPerHour(info) *
                                   std::min(Features()->Occupation->MaximumCollectionPeriod, GetCollectingHours(info)));
}

void OccupationWrapper::AddOccupiedUser(UserEditGuard& user, const Ref<UserOccupationInfo>& info) {
    // A known base keeps its entry, so its owner's id is already in the list and no note has to be
    // requested.
    if (const auto knownInfo = GetUserOccupationInfoById(info->UserId)) return knownInfo->Update(user, info);
    auto& data = GameData().OccupationData;
    if (!data) data = New<UserOccupationData>();
    if (!data->UserOccupationInfos) data->UserOccupationInfos = List<Ref<UserOccupationInfo>>::New();
    data->UserOccupationInfos.Add(info);
    // Must follow Add(), because LoadNotes() takes the ids from the stored list.
    LoadNotes();
    OnChanged.Enqueue();
}

void OccupationWrapper::RemoveOccupiedUserById(int64_t userId) {
    UserOccupationInfos().RemoveAll([&](const auto& info) { return info->UserId == userId; });
    // Raised even if no entry had this id.
    OnChanged.Enqueue();
}

void OccupationWrapper::LoadNotes() {
    if (!Features()->Occupation->Enabled) return;
    HashSet<int64_t> unknownIds;
    AppModel::OccupiedUserNotes().GetUnknown(unknownIds, UserOccupationInfos().Select(&UserOccupationInfo::UserId));
    const auto idsToRequest = Service<AskedNotes>()->OccupiedUsers.SelectForRequest(unknownIds);
    if (idsToRequest.Count() > 0) New<OccupiedUserGetNotesCmd>(idsToRequest)->DisableErrorPopup()->Execute();
}

/// Notifies the screens only about bases for which something has changed.
void OccupationWrapper::RefreshCollected() {
    for (const auto& info : UserOccupationInfos()) {
        const auto collected = GetCollectable(*info);
        const bool canBeCollected = CanCollect(*info);
        // Compares with the values of the previous refresh, so they may be overwritten only after
        // this check. The event follows the assignments, so its handlers find the new values in
        // the entry.
        if (info->CanBeCollected == canBeCollected && collected->Equals(info->ResourcesCollected)) continue;
        info->CanBeCollected = canBeCollected;
        info->ResourcesCollected = collected;
        OnUserOccupationStateChanged.Enqueue(info);
    }
}

}
