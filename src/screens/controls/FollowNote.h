#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "model/messages/NoteManager.h"
#include "viewmodel/RefreshableContextSubscriber.h"

namespace vantrel {

/// Refreshes a context when that note is edited, replaced or removed, or has come. The caches name a note only where it
/// alone was edited or removed; otherwise mostly others' notes have come.
template <class TKey, class TNote>
void FollowNote(RefreshableContextSubscriber& subscriber, const NoteManager<TKey, TNote>& notes,
                std::type_identity_t<TKey> id) {
    subscriber.Enable(notes.NoteChanged, id);
    subscriber.Enable(notes.NotesChanged, [&notes, id, known = std::make_shared<Ref<const TNote>>(notes[id])] {
        const auto now = notes[id];
        return std::exchange(*known, now) != now;
    });
}

}
