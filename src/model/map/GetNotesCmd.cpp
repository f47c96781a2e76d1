#include "model/map/GetNotesCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/AppModelOf.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/commands/ResponseStep.h"
#include "model/map/AskedNotes.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(GetNotesInput, Object, "Assets.Core.Model.Gameplay.Map.GetNotesCmd.Input",
    FIELD(UserIds, "u"),
    FIELD(AllianceIds, "a"),
    FIELD(LocationIds, "l"),
    FIELD(WithOccupants, "o"),
    FIELD(WithAllianceOwners, "w"),
    FIELD(WithAllMatchingAlliances, "m"))

VANTREL_TYPE(GetNotesOutput, Object, "Assets.Core.Model.Gameplay.Map.GetNotesCmd.Output",
    FIELD(UserNotes, "u"),
    FIELD(AllianceNotes, "a"),
    FIELD(LocationNotes, "l"))

static Ref<GetNotesInput> Input(const List<int64_t>& userIds, const List<int64_t>& allianceIds,
                                const List<int64_t>& locationIds, bool withOccupants, bool withAllianceOwners,
                                bool withAllMatchingAlliances) {
    const auto input = New<GetNotesInput>();
    input->UserIds = userIds;
    input->AllianceIds = allianceIds;
    input->LocationIds = locationIds;
    input->WithOccupants = withOccupants;
    input->WithAllianceOwners = withAllianceOwners;
    input->WithAllMatchingAlliances = withAllMatchingAlliances;
    return input;
}

GetNotesCmd::GetNotesCmd(const List<int64_t>& userIds, const List<int64_t>& allianceIds,
                         const List<int64_t>& locationIds, bool withOccupants, bool withAllianceOwners,
                         bool withAllMatchingAlliances)
    : GameCmd("UserNoteManager.GetNotes", Input(userIds, allianceIds, locationIds, withOccupants, withAllianceOwners,
                                                withAllMatchingAlliances)) {}

Ref<GetNotesCmd> GetNotesCmd::ForUnknown(const List<int64_t>& userIds, const List<int64_t>& allianceIds,
                                         const List<int64_t>& locationIds) {
    HashSet<int64_t> users, alliances, locations;
    AppModel::UserNotes().GetUnknown(users, userIds);
    AppModel::AllianceNotes().GetUnknown(alliances, allianceIds);
    AppModel::LocationNotes().GetUnknown(locations, locationIds);
    const auto asked = AppModelOf<AskedNotes>::Impl();
    const auto newUsers = asked->Users.Take(users), newAlliances = asked->Alliances.Take(alliances),
               newLocations = asked->Locations.Take(locations);
    if (newUsers.Count() + newAlliances.Count() + newLocations.Count() == 0) return nullptr;
    return New<GetNotesCmd>(newUsers, newAlliances, newLocations, false, true, true)->DisableErrorPopup();
}

Ref<GetNotesCmd> GetNotesCmd::ForUnknown(const UserReadGuard& user) {
    const auto& known = user.KnownUsers();
    return ForUnknown(known.GetKnownUserIds(), known.GetKnownAllianceIds(), known.GetKnownLocationIds());
}

void GetNotesCmd::OnOk(const Ref<GetNotesOutput>& notes) {
    const auto asked = AppModelOf<AskedNotes>::Impl();
    const auto& input = *Request()->Dto;
    asked->Users.Answered(input.UserIds);
    asked->Alliances.Answered(input.AllianceIds);
    asked->Locations.Answered(input.LocationIds);
    if (!notes) return;
    AppModel::UserNotes().Update(notes->UserNotes);
    AppModel::AllianceNotes().Update(notes->AllianceNotes);
    AppModel::LocationNotes().Update(notes->LocationNotes);
}

VANTREL_RESPONSE_STEP(KnownNotes, [](UserEditGuard& user, const Ref<ResponseDto>&) {
    if (const auto cmd = GetNotesCmd::ForUnknown(user)) cmd->Execute();
})

}
