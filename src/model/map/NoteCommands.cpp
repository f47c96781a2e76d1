/*
 * Requests the notes of locations or occupied users by their IDs, and passes the replies to the
 * matching caches in `AppModel`.
 */
#include "model/map/NoteCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/map/AskedNotes.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/OccupiedUserNoteManager.h"

namespace vantrel {

VANTREL_TYPE(GetLocationNotesInput, Object,
    FIELD(LocationIds, "i"))

VANTREL_TYPE(OccupiedUserGetNotesInput, Object,
    FIELD(UserIds, "u"))

VANTREL_TYPE(OccupiedUserGetNotesOutput, Object,
    FIELD(Notes, "o"))

GetLocationNotesCmd::GetLocationNotesCmd(const List<int64_t>& locationIds)
    : GameCmd("GetLocationNotes",
              MakeInput<GetLocationNotesInput>([&](auto& input) { input.LocationIds = locationIds; })) {}

void GetLocationNotesCmd::OnOk(const List<Ref<LocationNote>>& notes) { AppModel::LocationNotes().Update(notes); }

OccupiedUserGetNotesCmd::OccupiedUserGetNotesCmd(const List<int64_t>& userIds)
    : GameCmd("Occupation.GetUsers",
              MakeInput<OccupiedUserGetNotesInput>([&](auto& input) { input.UserIds = userIds; })) {}

void OccupiedUserGetNotesCmd::OnOk(const Ref<OccupiedUserGetNotesOutput>& output) {
    // The IDs come from the request and not from the reply, and this runs before the null check.
    // So users that the server left out are also reported as answered, even if there is no output
    // at all. In that case, the cache stays as it was.
    Service<AskedNotes>()->OccupiedUsers.Answered(Request()->Dto->UserIds);
    if (output) AppModel::OccupiedUserNotes().Update(output->Notes);
}

}
