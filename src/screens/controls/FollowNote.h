#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "model/messages/NoteManager.h"
#include "viewmodel/RefreshableContextSubscriber.h"

namespace vantrel {

/// A note is the public data of a player or a place. Refreshes the context that owns `subscriber` when the note with
/// this id is added, changed or removed.
template <class TKey, class TNote>
void FollowNote(RefreshableContextSubscriber& subscriber, const NoteManager<TKey, TNote>& notes,
                std::type_identity_t<TKey> id) {
    subscriber.Enable(notes.NoteChanged, id);
    // `NotesChanged` is raised for all notes and doesn't contain an id. So compare the note with the previous one. The
    // context is refreshed only if this function returns true.
    subscriber.Enable(notes.NotesChanged, [&notes, id, previous = std::make_shared<Ref<const TNote>>(notes[id])] {
        const auto current = notes[id];
        const bool hasChanged = *previous != current;
        *previous = current;
        return hasChanged;
    });
}

}
