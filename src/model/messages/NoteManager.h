#pragma once

#include <concepts>
#include <cstdint>
#include <utility>

#include "base/Clone.h"
#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "base/List.h"
#include "base/Object.h"
#include "core/EventNoExcept.h"
#include "system/Monitor.h"

namespace vantrel {

/// Base class of the caches for public data of other players, locations, alliances and so on. Such data is called a
/// note. The cache finds a note by its `Key()`. Thread-safe. A note in the cache never changes, so callers can keep it.
/// An update replaces the note by a changed copy:
///
///     AppModel::UserNotes().Update(userId, [&](UserNote& note) { note.Level = level; });
///
/// Filters and updates run under the cache's lock. They can read the cache, but they must not open a guard for the
/// player's state: another thread may hold this guard and wait for the cache's lock, so both threads would wait
/// forever.
template <class TKey, class TNote>
class NoteManager : public Object {
public:
    using Note = Ref<const TNote>;

    /// Raised after public data of players or places was added to the cache, replaced or removed. Update() with an id
    /// doesn't raise this event, but `NoteChanged`.
    const EventNoExcept<> NotesChanged{"Notes.NotesChanged"};
    /// Raised after the note with this id was changed by Update() with an id, or removed.
    const EventNoExcept<TKey> NoteChanged{"Notes.NoteChanged"};

    List<Note> Get() const {
        const MonitorLock lock(_lock);
        return _notes.Values();
    }
    template <std::predicate<const Note&> Filter>
    List<Note> Get(Filter filter) const {
        auto found = List<Note>::New();
        const MonitorLock lock(_lock);
        for (const auto& item : _notes)
            if (filter(item.Value)) found.Add(item.Value);
        return found;
    }
    /// Returns a note from the cache that passes `test`, or null if there is none. A note is the public data of a
    /// player or a place.
    template <std::predicate<const Note&> Test>
    Note Find(Test test) const {
        const MonitorLock lock(_lock);
        for (const auto& item : _notes)
            if (test(item.Value)) return item.Value;
        return nullptr;
    }
    /// Returns the cached public data with this id, or null if there is none.
    Note operator[](const TKey& id) const {
        const MonitorLock lock(_lock);
        return _notes.GetValueOrDefault(id);
    }
    bool Contains(const TKey& id) const {
        const MonitorLock lock(_lock);
        return _notes.ContainsKey(id);
    }
    int32_t Count() const {
        const MonitorLock lock(_lock);
        return _notes.Count();
    }
    /// Adds the keys whose notes aren't in the cache to `unknown`, so that the caller can request these notes from the
    /// server. If `unknown` is null and such keys exist, creates the set.
    template <class Keys>
    void GetUnknown(HashSet<TKey>& unknown, const Keys& keys) const {
        if (!keys) return;
        const MonitorLock lock(_lock);
        for (const TKey& key : keys) {
            if (_notes.ContainsKey(key)) continue;
            if (!unknown) unknown = HashSet<TKey>::New();
            unknown.Add(key);
        }
    }

    /// Stores new public data in the cache. The caller must not change `note` afterwards. Does nothing if `note` is
    /// null.
    void Update(const Ref<TNote>& note) {
        if (!note) return;
        Complete(*note);
        {
            const MonitorLock lock(_lock);
            _notes.Set(note->Key(), note);
        }
        NotesChanged.Enqueue();
        PostUpdate(note->Key());
    }
    void Update(const List<Ref<TNote>>& notes) {
        if (notes.IsNullOrEmpty()) return;
        for (const auto& note : notes) Complete(*note);
        {
            const MonitorLock lock(_lock);
            for (const auto& note : notes) _notes.Set(note->Key(), note);
        }
        NotesChanged.Enqueue();
        PostUpdate(notes);
    }
    /// Replaces the cached public data with this id by a copy that `edit` has changed. Does nothing if there is none.
    template <std::invocable<TNote&> Edit>
    void Update(const TKey& id, Edit edit) {
        {
            const MonitorLock lock(_lock);
            const Note held = _notes.GetValueOrDefault(id);
            if (!held) return;
            const auto copy = Clone(held);
            edit(*copy);
            Complete(*copy);
            _notes.Set(id, copy);
        }
        NoteChanged.Enqueue(id);
        PostUpdate(id);
    }
    /// Removes the public data with this id from the cache. Returns false if there is none.
    bool Remove(const TKey& id) {
        {
            const MonitorLock lock(_lock);
            if (!_notes.Remove(id)) return false;
        }
        NoteChanged.Enqueue(id);
        NotesChanged.Enqueue();
        return true;
    }
    /// Removes all data from the cache without raising events. Called when the model stops.
    void Clear() {
        {
            const MonitorLock lock(_lock);
            _notes.Clear();
        }
        PostClear();
    }

protected:
    /// Sets members that the server doesn't send, for example the owner's id in each outpost of a player. Also cleans
    /// the names that players have chosen. Called before the note is stored in the cache.
    virtual void Complete(TNote&) const {}
    // Called after public data in the cache has changed. The cache's lock is released before the call.
    virtual void PostUpdate(const TKey&) {}
    virtual void PostUpdate(const List<Ref<TNote>>&) {}
    virtual void PostClear() {}

private:
    mutable Monitor _lock;
    Dictionary<TKey, Note> _notes = Dictionary<TKey, Note>::New();
};

}
