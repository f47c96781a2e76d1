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

/// Base of the caches of notes: what the client knows of other players, locations, alliances and so on, by the notes'
/// `Key()`. Any thread may use it at any time. A stored note never changes, so whoever got one may keep it; an edit
/// puts a changed copy in its place:
///
///     AppModel::UserNotes().Update(userId, [&](UserNote& note) { note.Level = level; });
///
/// Filters and edits run under the cache's lock: they may ask the cache, but neither wait nor open a guard.
template <class TKey, class TNote>
class NoteManager : public Object {
public:
    using Note = Ref<const TNote>;

    /// Some notes came or were replaced, or one was removed.
    const EventNoExcept<> NotesChanged{"Notes.NotesChanged"};
    /// One note was edited or removed.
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
    /// The first that meets the test; absent when none does.
    template <std::predicate<const Note&> Test>
    Note Find(Test test) const {
        const MonitorLock lock(_lock);
        for (const auto& item : _notes)
            if (test(item.Value)) return item.Value;
        return nullptr;
    }
    /// Absent when there is none.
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
    /// Adds the keys that have no note to a set, which is made when there is a first one.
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

    /// Adds or replaces; from then on nobody changes the note. An absent one does nothing.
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
    /// Replaces the note by a copy that `edit` changed. Without a note it does nothing.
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
    /// False when there was none.
    bool Remove(const TKey& id) {
        {
            const MonitorLock lock(_lock);
            if (!_notes.Remove(id)) return false;
        }
        NoteChanged.Enqueue(id);
        NotesChanged.Enqueue();
        return true;
    }
    /// Raises nothing: the model stops.
    void Clear() {
        {
            const MonitorLock lock(_lock);
            _notes.Clear();
        }
        PostClear();
    }

protected:
    /// Sets what a note doesn't bring along, before anybody else sees it.
    virtual void Complete(TNote&) const {}
    // What a cache does after a change, without the lock.
    virtual void PostUpdate(const TKey&) {}
    virtual void PostUpdate(const List<Ref<TNote>>&) {}
    virtual void PostClear() {}

private:
    mutable Monitor _lock;
    Dictionary<TKey, Note> _notes = Dictionary<TKey, Note>::New();
};

}
