#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "model/messages/NoteManager.h"
#include "viewmodel/RefreshableContextSubscriber.h"

namespace vantrel {

/// Refreshes the context that owns `subscriber` when the note with this id arrives, changes or is removed.
/// `NotesChanged` doesn't say which notes have changed. So this function remembers the note, and refreshes the context
/// only if there is a different note now.
template <class TKey, class TNote>
void FollowNote(RefreshableContextSubscriber& subscriber, const NoteManager<TKey, TNote>& notes,
                std::type_identity_t<TKey> id) {
    subscriber.Enable(notes.NoteChanged, id);
    subscriber.Enable(notes.NotesChanged, [&notes, id, known = std::make_shared<Ref<const TNote>>(notes[id])] {
        const auto current = notes[id];
        const bool hasChanged = *known != current;
        *known = current;
        return hasChanged;
    });
}

}
