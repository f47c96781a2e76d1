/*
 * Gathers the alliance ids requested in a frame into one command, and holds the callbacks until a
 * change of the alliance notes brings theirs.
 */
#include "screens/contacts/MissingNotes.h"

#include <algorithm>

#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/map/GetNotesCmd.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

MissingNotes::MissingNotes() {
    _subscriber.Subscribe(AppModel::AllianceNotes().NotesChanged, {this, &MissingNotes::CallWaiting});
    _subscriber.Subscribe<GlobalEventAppModelStop>("MissingNotes", [this](const auto&) { _waiting.clear(); });
}

void MissingNotes::AwaitAlliance(int64_t id, Action<> whenKnown) {
    const auto self = Service<MissingNotes>();
    // Only the first id schedules the request: if 5 and then 7 are added, 7 finds a count of 1.
    if (self->_wanted.Count() == 0)
        AppViewModel::CallOnNextFrame({self.Get(), &MissingNotes::RequestMissing}, "MissingNotes");
    self->_wanted.Add(id);
    Wait wait{id, std::move(whenKnown)};
    // Both id and callback must match, so different callbacks can wait for the same note.
    if (std::ranges::find(self->_waiting, wait) == self->_waiting.end()) self->_waiting.push_back(std::move(wait));
}

void MissingNotes::RequestMissing() {
    const auto cmd = GetNotesCmd::ForUnknown(nullptr, _wanted);
    // Without an empty list, `AwaitAlliance` would never schedule a request again.
    _wanted = List<int64_t>::New();
    if (cmd) cmd->Execute();
}

/// Calls the callbacks that were waiting for a note that has arrived now.
void MissingNotes::CallWaiting() {
    // Remove the fulfilled entries before the calls, because the callbacks can add new entries.
    std::vector<Wait> fulfilled;
    // The predicate runs exactly once per entry, so copying inside it can't duplicate a callback.
    std::erase_if(_waiting, [&](const Wait& wait) {
        if (!AppModel::AllianceNotes().Contains(wait.Id)) return false;
        fulfilled.push_back(wait);
        return true;
    });
    for (const auto& wait : fulfilled) wait.WhenKnown();
}

}
