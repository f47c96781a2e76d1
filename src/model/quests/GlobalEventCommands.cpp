/*
 * Takes the reply to the request for announced events and passes its two lists on: the events go
 * to the player's GlobalEventsWrapper, whose earlier list they replace, the notes to
 * AllianceNotes.
 */
#include "model/quests/GlobalEventCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/commands/WaitForUser.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventsWrapper.h"

namespace vantrel {

VANTREL_TYPE(UpcomingGlobalEvents, Object,
    FIELD(GlobalEvents, "g"),
    FIELD(AllianceNotes, "n"))

void RefreshUpcomingGlobalEventsCmd::OnOk(const Ref<UpcomingGlobalEvents>& output) {
    // Without a reply object both receivers keep what they had.
    if (!output) return;
    WaitForUser().GlobalEvents().Update(output->GlobalEvents);
    AppModel::AllianceNotes().Update(output->AllianceNotes);
}

}
