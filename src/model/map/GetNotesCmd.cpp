#include "model/map/GetNotesCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/commands/ResponseStep.h"
#include "model/map/AskedNotes.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(GetNotesInput, Object,
    FIELD(UserIds, "u"),
    FIELD(AllianceIds, "a"),
    FIELD(LocationIds, "l"),
    FIELD(WithOccupants, "o"),
    FIELD(WithAllianceOwners, "w"),
    FIELD(WithAllMatchingAlliances, "m"))

VANTREL_TYPE(GetNotesOutput, Object,
    FIELD(UserNotes, "u"),
    FIELD(AllianceNotes, "a"),
    FIELD(LocationNotes, "l"))

/// Creates the input of the request. Each flag asks the server for additional data. For example, `withOccupants` asks
/// for the data of the players who occupy the locations.
static Ref<GetNotesInput> MakeNotesInput(const List<int64_t>& userIds, const List<int64_t>& allianceIds,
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
    : GameCmd("UserNoteManager.GetNotes", MakeNotesInput(userIds, allianceIds, locationIds, withOccupants,
                                                         withAllianceOwners, withAllMatchingAlliances)) {}

Ref<GetNotesCmd> GetNotesCmd::ForUnknown(const List<int64_t>& userIds, const List<int64_t>& allianceIds,
                                         const List<int64_t>& locationIds) {
    HashSet<int64_t> unknownUsers, unknownAlliances, unknownLocations;
    AppModel::UserNotes().GetUnknown(unknownUsers, userIds);
    AppModel::AllianceNotes().GetUnknown(unknownAlliances, allianceIds);
    AppModel::LocationNotes().GetUnknown(unknownLocations, locationIds);
    const auto requestedIds = Service<AskedNotes>();
    const auto userIdsToRequest = requestedIds->Users.SelectForRequest(unknownUsers);
    const auto allianceIdsToRequest = requestedIds->Alliances.SelectForRequest(unknownAlliances);
    const auto locationIdsToRequest = requestedIds->Locations.SelectForRequest(unknownLocations);
    if (userIdsToRequest.Count() + allianceIdsToRequest.Count() + locationIdsToRequest.Count() == 0) return nullptr;
    // Screens can do without the data, so a failed request shows no error to the player.
    return New<GetNotesCmd>(userIdsToRequest, allianceIdsToRequest, locationIdsToRequest)->DisableErrorPopup();
}

Ref<GetNotesCmd> GetNotesCmd::ForUnknown(const UserReadGuard& user) {
    const auto& known = user.KnownUsers();
    return ForUnknown(known.GetKnownUserIds(), known.GetKnownAllianceIds(), known.GetKnownLocationIds());
}

/// Stores the loaded data in the caches. Remembers for which ids the server has answered, so that the client doesn't
/// request them again. This also applies to ids that the server doesn't know.
void GetNotesCmd::OnOk(const Ref<GetNotesOutput>& notes) {
    const auto requestedIds = Service<AskedNotes>();
    const auto& input = *Request()->Dto;
    requestedIds->Users.Answered(input.UserIds);
    requestedIds->Alliances.Answered(input.AllianceIds);
    requestedIds->Locations.Answered(input.LocationIds);
    if (!notes) return;
    AppModel::UserNotes().Update(notes->UserNotes);
    AppModel::AllianceNotes().Update(notes->AllianceNotes);
    AppModel::LocationNotes().Update(notes->LocationNotes);
}

// After each response, load the public data of the players, alliances and locations that the player's state mentions.
VANTREL_RESPONSE_STEP(KnownNotes, [](UserEditGuard& user, const Ref<ResponseDto>&) {
    if (const auto cmd = GetNotesCmd::ForUnknown(user)) cmd->Execute();
})

}
