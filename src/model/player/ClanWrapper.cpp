/*
 * Keeps the player's allies and received invitations in the user's game data. Reads accept missing
 * data and leave it as it is, while edits go through ClanData(), which first creates what is
 * missing. Allies and players who are only invited share one list and differ by their State. Each
 * edit enqueues OnChanged.
 */
#include "model/player/ClanWrapper.h"

#include "model/player/UserClanData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(ClanWrapper, ClanData)

static bool IsAlly(const Ref<ClanMember>& member) { return member->State == ClanMemberState::Normal; }

List<Ref<ClanMember>> ClanWrapper::Members() const {
    const auto& data = GameData().ClanData;
    // A list created here isn't stored in the game data, so anything added to it would be lost.
    return data && data->Members ? data->Members : List<Ref<ClanMember>>::New();
}

List<Ref<ClanInvitation>> ClanWrapper::GetInvitations() const {
    const auto& data = GameData().ClanData;
    return data && data->Invitations ? data->Invitations : List<Ref<ClanInvitation>>::New();
}

Ref<ClanMember> ClanWrapper::GetMember(int64_t userId) const {
    return Members().FirstOrDefault([&](const auto& member) { return member->UserId == userId; });
}

List<Ref<ClanMember>> ClanWrapper::GetAllies() const { return Members().Where(IsAlly); }
List<Ref<ClanMember>> ClanWrapper::GetInvitedMembers() const {
    return Members().Where([](const auto& member) { return !IsAlly(member); });
}
List<int64_t> ClanWrapper::GetAlliesIds() const { return GetAllies().Select(&ClanMember::UserId); }
bool ClanWrapper::MemberIsAlly(int64_t userId) const { return GetAlliesIds().Contains(userId); }

UserClanData& ClanWrapper::ClanData() {
    // This has to be a reference, because otherwise the new object wouldn't be stored in the game
    // data.
    auto& data = GameData().ClanData;
    if (!data) data = New<UserClanData>();
    if (!data->Members) data->Members = List<Ref<ClanMember>>::New();
    if (!data->Invitations) data->Invitations = List<Ref<ClanInvitation>>::New();
    return *data;
}

/// Removes and returns the first item for which `test` is true. Returns null if there is none.
template <class T, class Test>
static Ref<T> Remove(List<Ref<T>>& items, Test test) {
    auto item = items.FirstOrDefault(test);
    if (item) items.Remove(item);
    return item;
}

Ref<ClanMember> ClanWrapper::RemoveMember(int64_t memberId) {
    auto member = Remove(ClanData().Members, [&](const auto& each) { return each->UserId == memberId; });
    // Enqueued even if no member had this id. AddMember() relies on this and doesn't enqueue the
    // event itself.
    OnChanged.Enqueue();
    return member;
}

Ref<ClanInvitation> ClanWrapper::RemoveInvitation(int64_t inviterUserId) {
    auto invitation =
        Remove(ClanData().Invitations, [&](const auto& each) { return each->InviterUserId == inviterUserId; });
    OnChanged.Enqueue();
    return invitation;
}

void ClanWrapper::AddMember(const Ref<ClanMember>& member) {
    // If user 7 is listed as invited and is now added as an ally, the old entry is dropped first,
    // so GetMember(7) finds the new one.
    RemoveMember(member->UserId);
    ClanData().Members.Add(member);
}

void ClanWrapper::AddInvitation(const Ref<ClanInvitation>& invitation) {
    ClanData().Invitations.Add(invitation);
    OnChanged.Enqueue();
}

}
