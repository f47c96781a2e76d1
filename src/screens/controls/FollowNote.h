#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "model/messages/NoteManager.h"
#include "viewmodel/RefreshableContextSubscriber.h"

namespace vantrel {

/// Refreshes the context that owns `subscriber` when `getNote` returns another note than before. `notesChanged` is
/// raised for all notes and doesn't contain an id, so the notes are compared after each event.
template <class GetNote>
void FollowResult(RefreshableContextSubscriber& subscriber, const EventNoExcept<>& notesChanged, GetNote getNote) {
    // The context is refreshed only if this function returns true.
    subscriber.Enable(notesChanged, [getNote, previous = std::make_shared<decltype(getNote())>(getNote())] {
        const auto current = getNote();
        const bool hasChanged = *previous != current;
        *previous = current;
        return hasChanged;
    });
}

/// A note is the public data of a player or a place. Refreshes the context that owns `subscriber` when the note with
/// this id is added, changed or removed.
template <class TKey, class TNote>
void FollowNote(RefreshableContextSubscriber& subscriber, const NoteManager<TKey, TNote>& notes,
                std::type_identity_t<TKey> id) {
    subscriber.Enable(notes.NoteChanged, id);
    FollowResult(subscriber, notes.NotesChanged, [&notes, id] { return notes[id]; });
}

}
