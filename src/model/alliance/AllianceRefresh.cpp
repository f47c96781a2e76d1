#include "base/HashSet.h"
#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTowerData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/alliance/LocationCityData.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/commands/AllianceEnvelope.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatManager.h"
#include "model/player/User.h"

namespace vantrel {

static void AddAll(HashSet<int64_t>& ids, const auto& records, auto getId) {
    if (!records) return;
    for (const auto& record : records) ids.Add(std::invoke(getId, record));
}

/// Returns the ids of the players whose names the alliance's screens show: members, invited players, players who want
/// to join, and players who have paid for the city.
List<int64_t> AllianceWrapper::GetKnownUserIds(const Ref<AllianceGameData>& data) {
    auto ids = HashSet<int64_t>::New();
    if (!data) return ids.ToList();
    if (const auto& membership = data->MembershipData) {
        AddAll(ids, membership->Members, &AllianceMember::UserId);
        AddAll(ids, membership->InvitationsSent, &AllianceInvitation::UserId);
        AddAll(ids, membership->RequestsReceived, &AllianceRequest::UserId);
    }
    const auto& city = data->AllianceCityData;
    if (city && city->ResourcesHistory && city->ResourcesHistory->Items)
        for (const auto& item : city->ResourcesHistory->Items) {
            if (item->ResourcesBuy) ids.Add(item->ResourcesBuy->UserId);
            if (item->CityUpgrade) ids.Add(item->CityUpgrade->UserId);
        }
    return ids.ToList();
}

List<int64_t> AllianceWrapper::GetKnownAllianceIds() const {
    auto ids = HashSet<int64_t>::New();
    AddAll(ids, GetKnownAlliances(), &KnownAlliance::AllianceId);
    AddAll(ids, GetKnownAllianceRequests(), &KnownAllianceRequest::FromAllianceId);
    return ids.ToList();
}

/// Returns the ids of the locations that the alliance's screens show: its towers, its city, and the targets of its
/// joint attacks.
List<int64_t> AllianceWrapper::GetKnownLocationIds(const Ref<AllianceGameData>& data) {
    auto ids = List<int64_t>::New();
    if (!data) return ids;
    if (data->TowerData && data->TowerData->OccupiedTowerIds) ids.AddRange(data->TowerData->OccupiedTowerIds);
    if (data->AllianceCityData && data->AllianceCityData->AllianceCityId)
        ids.Add(*data->AllianceCityData->AllianceCityId);
    if (data->CooperativeAttackData && data->CooperativeAttackData->Attacks)
        for (const auto& attack : data->CooperativeAttackData->Attacks) {
            // The target is a player if the id is positive, and a location if it is negative.
            const bool isTargetLocation = attack->TargetSectorId < 0;
            if (isTargetLocation) ids.Add(-attack->TargetSectorId);
        }
    return ids;
}

void AllianceWrapper::Update(UserEditGuard& user, const AllianceResponseDto& received) {
    if (!Alliance()) return;
    Alliance()->GameData->Update(user, received.AllianceGameData);
    UpdateKnownAllianceData(received.KnownAllianceData);
    AppModel::Chat().UpdateAllianceRoomIds();
}

void AllianceWrapper::UpdateKnownAllianceData(const Ref<KnownAllianceData>& received) {
    if (!received) return;
    auto& knownData = Alliance()->GameData->KnownAllianceData;
    if (!knownData) knownData = New<KnownAllianceData>();
    knownData->Proposal = received->Proposal;
    const auto member = CurrentMember();
    if (member && member->CanMakeDiplomaticDecision) {
        knownData->KnownAllianceRequests = received->KnownAllianceRequests;
        knownData->KnownAlliances = received->KnownAlliances;
        return;
    }
    knownData->KnownAllianceRequests = List<Ref<KnownAllianceRequest>>::New();
    knownData->KnownAlliances = List<Ref<KnownAlliance>>::New();
    if (!received->KnownAlliances) return;
    for (const auto& known : received->KnownAlliances) {
        if (!known->ActiveState) continue;
        // The player may only see active relations, so remove the proposals to start or to end a relation.
        known->InitiatingState = nullptr;
        known->TerminatingState = nullptr;
        knownData->KnownAlliances.Add(known);
    }
}

/// Most players and alliances are requested only if they aren't cached yet. Locations must be up to date, so they are
/// requested each time. So are the alliances that have captured each other's flags in a tournament.
void AllianceWrapper::LoadNotes() {
    Membership().UpdateNotes();  // the cached ranks of the members can be outdated
    const auto& allianceNotes = AppModel::AllianceNotes();
    HashSet<int64_t> userIds;
    AppModel::UserNotes().GetUnknown(userIds, GetKnownUserIds(Data()));
    auto allianceIds = HashSet<int64_t>::New(), locationIds = HashSet<int64_t>::New();
    for (const int64_t id : GetKnownLocationIds(Data())) {
        const auto note = AppModel::LocationNotes()[id];
        // The screens also show which alliance owns a location. If the public data of this alliance isn't cached,
        // request only this data now. The next call of LoadNotes() then requests the location.
        const bool isOwnerUnknown =
            note && note->OccupantAllianceId && !allianceNotes.Contains(*note->OccupantAllianceId);
        if (isOwnerUnknown)
            allianceIds.Add(*note->OccupantAllianceId);
        else
            locationIds.Add(id);
    }
    allianceNotes.GetUnknown(allianceIds, GetKnownAllianceIds());
    if (const auto tournament = City().TournamentData()) {
        AddAll(allianceIds, tournament->TournamentFlags, &AllianceCityFlag::OwnerAllianceId);
        AddAll(allianceIds, tournament->TournamentFlagsLocations, &AllianceCityFlagLocation::CurrentLocationAllianceId);
    }
    // GetUnknown() creates the set `userIds` only if some players aren't cached.
    if (!userIds && allianceIds.Count() == 0 && locationIds.Count() == 0) return;
    New<GetNotesCmd>(userIds ? userIds.ToList() : List<int64_t>::New(), allianceIds.ToList(), locationIds.ToList())
        ->DisableErrorPopup()  // the player hasn't triggered this request
        ->Execute();
}

}
