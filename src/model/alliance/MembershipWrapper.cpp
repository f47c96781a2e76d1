/*
 * Reads and changes the membership data of the player's alliance, which `Data()` looks up again on
 * each call, so this class keeps no copy. Changes to the lists of members, invitations and
 * requests also queue the event of that list, while the plain setters only store their value. When
 * members change, `UpdateNotes()` then brings the cached notes of players in line with the list.
 * Methods that add something and the setters need a loaded alliance, but `Members()`, `Requests()`
 * and `Invitations()` work without one.
 */
#include "model/alliance/MembershipWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {

Ref<AllianceMembershipData> MembershipWrapper::Data() const {
    return Alliance() ? Alliance()->GameData->MembershipData : nullptr;
}

int32_t MembershipWrapper::MembersLimit() const { return Data()->MembersLimit; }
bool MembershipWrapper::NewMembersEnabled() const { return Data()->NewMembersEnabled; }
std::optional<int32_t> MembershipWrapper::RequiredMemberLevel() const { return Data()->RequiredMemberLevel; }
int32_t MembershipWrapper::MobilizersCount() const { return Data()->MobilizersCount; }
int32_t MembershipWrapper::MembersAddedByMobilizersCount() const { return Data()->MembersAddedByMobilizersCount; }
Language MembershipWrapper::Language() const { return Data()->Language; }
// Unlike the lists below, this one is returned as it is stored, so callers must handle null.
List<Ref<MobilizerHistory>> MembershipWrapper::MobilizersHistory() const { return Data()->MobilizersHistory; }

CachedList<AllianceMember, int64_t> MembershipWrapper::Members() const {
    const auto data = Data();
    // The substitute list isn't stored in the data, so a member added to it would be lost. That is
    // why `AddMember()` works on `Data()->Members` instead.
    return data && data->Members ? data->Members : CachedList<AllianceMember, int64_t>::New();
}

List<Ref<AllianceRequest>> MembershipWrapper::Requests() const {
    // `OrEmpty` covers two cases: there is no alliance, or its data has no list.
    return OrEmpty(Data() ? Data()->RequestsReceived : nullptr);
}

List<Ref<AllianceInvitation>> MembershipWrapper::Invitations() const {
    return OrEmpty(Data() ? Data()->InvitationsSent : nullptr);
}

List<int32_t> MembershipWrapper::RanksAllowedToSeeTroopsStats() const {
    return OrEmpty(Data() ? Data()->AllowedToSeeTroopsStats : nullptr);
}

bool MembershipWrapper::IsActiveMember(int64_t userId) const {
    const auto member = GetMember(userId);
    // The list can also contain players who are only invited. Ranks of real members are lower than
    // `Invited`, so the order of the enum's values matters here.
    return member && member->RankId < AllianceMemberRankId::Invited;
}

void MembershipWrapper::AddMember(const Ref<AllianceMember>& member) {
    // Removes an older entry with the same id first, so that the player isn't listed twice. This
    // call also queues `MembersChanged`, which is why this method doesn't do it itself.
    RemoveMember(member->UserId);
    auto& members = Data()->Members;
    // `members` is a reference, so the new list is stored in the alliance's data.
    if (!members) members = CachedList<AllianceMember, int64_t>::New();
    members.Add(member);
    UpdateNotes();
}

void MembershipWrapper::RemoveMember(int64_t userId) {
    auto members = Members();
    if (const auto member = members.Get(userId)) members.Remove(member);
    UpdateNotes();
    // The event is queued even if no member had this id; `AddMember()` relies on that for new
    // members.
    MembersChanged.Enqueue();
}

void MembershipWrapper::AddInvitation(const Ref<AllianceInvitation>& invitation) {
    AddTo(Data()->InvitationsSent, invitation);
    InvitationsChanged.Enqueue();
}

void MembershipWrapper::RemoveInvitation(int64_t userId) {
    RemoveFrom(Data()->InvitationsSent, &AllianceInvitation::UserId, userId);
    InvitationsChanged.Enqueue();
}

void MembershipWrapper::RemoveRequestReceived(int64_t userId) {
    RemoveFrom(Data()->RequestsReceived, &AllianceRequest::UserId, userId);
    RequestsChanged.Enqueue();
}

void MembershipWrapper::RemoveAllRequestReceived() {
    // Null is enough here, because `Requests()` turns it into an empty list.
    Data()->RequestsReceived = nullptr;
    RequestsChanged.Enqueue();
}

/// The public data of each player contains the player's alliance and rank, and can be older than the alliance's list of
/// members.
void MembershipWrapper::UpdateNotes() {
    // Without this check, a list that isn't loaded would look empty in `Members()`, and the notes
    // of all players in this alliance would lose their alliance and rank.
    if (!Data() || !Data()->Members) return;
    const int64_t allianceId = Alliance()->Id;
    auto& notes = AppModel::UserNotes();
    const auto members = Members();
    // Returns the player's rank, or an empty value if the player isn't a member or is only invited.
    const auto getRank = [&](int64_t userId) {
        const auto member = members.Get(userId);
        return member && member->RankId < AllianceMemberRankId::Invited ? std::optional(member->RankId) : std::nullopt;
    };
    const auto outdatedNotes = notes.Get([&](const auto& note) {
        const auto rank = getRank(note->Id);
        if (!rank) return note->AllianceId == allianceId;  // the player has left the alliance
        // For example, in alliance 7, a member whose note says 9 or has an old rank needs an
        // update. A player who isn't a member and whose note says 9 is left alone, because that
        // note doesn't claim membership here.
        return note->AllianceId != allianceId || note->AllianceRankId != rank;
    });
    for (const auto& outdatedNote : outdatedNotes)
        notes.Update(outdatedNote->Id, [&](UserNote& note) {
            note.AllianceRankId = getRank(note.Id);
            // Depends on the rank set just before: players without a rank here lose both values,
            // so a note never keeps an alliance without a rank.
            note.AllianceId = note.AllianceRankId ? std::optional(allianceId) : std::nullopt;
        });
}

void MembershipWrapper::SetNewMembersEnabled(bool enabled) { Data()->NewMembersEnabled = enabled; }
// The stored level is optional, but this setter takes a plain number, so it can't remove the
// requirement.
void MembershipWrapper::SetRequiredMemberLevel(int32_t level) { Data()->RequiredMemberLevel = level; }
void MembershipWrapper::SetMembersLimit(int32_t limit) { Data()->MembersLimit = limit; }
// The type needs its namespace here, because inside the class `Language` means the method.
void MembershipWrapper::SetLanguage(vantrel::Language language) { Data()->Language = language; }
void MembershipWrapper::SetRanksAllowedToSeeTroopsStats(const List<int32_t>& rankIds) {
    Data()->AllowedToSeeTroopsStats = rankIds;
}

}
