#pragma once

#include "base/Action.h"
#include "base/List.h"
#include "net/CmdNotifier.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

/// A list that the server sends in pages while the player scrolls:
///
///     GrowingList<Ref<CitySearchItem>> _cities{IsLoading};
///
///     void CitiesContext::LoadPage() {
///         _cities.Load(this, New<CitySearchCmd>(_cities.Count(), PageSize), [this](const Ref<CitySearchCmd>& cmd) {
///             _cities.AddRange(cmd->Response()->Output()->Items);
///             return cmd->Response()->Output()->Items.Count() == PageSize;
///         });
///     }
template <class T>
class GrowingList {
public:
    /// The list sets `isLoading` to true while a page is being loaded, so that the screen can show this. The list keeps
    /// a reference to this property, so both must be members of the same context.
    explicit GrowingList(BoolProperty& isLoading) : _isLoading(isLoading) {}

    const List<T>& Items() const noexcept { return _items; }
    int32_t Count() const { return _items.Count(); }
    bool IsComplete() const noexcept { return _isComplete; }

    void Add(const T& item) { _items.Add(item); }
    void AddRange(const List<T>& items) {
        if (items) _items.AddRange(items);
    }
    template <class Test>
    void Remove(Test isMeant) {
        _items = _items.Where([&](const T& item) { return !isMeant(item); });
    }
    /// Empties the list. If a page is being loaded at the moment, its items won't be added.
    void Clear() {
        ++_generation;
        _items = List<T>::New();
        _isComplete = false;
        _isLoading.Set(false);
    }

    /// Loads the next page. Does nothing if a page is already being loaded or if the list is complete. `take` adds the
    /// items of the page and returns true if there may be more pages. If the command fails, the next call loads the
    /// same page again. `whenOver` is called when the command has succeeded or failed, but not if `Clear` was called in
    /// the meantime.
    template <class Owner, class TCmd, class Take>
    void Load(Owner* owner, const Ref<TCmd>& cmd, Take take, Action<> whenOver = nullptr) {
        if (_isLoading || _isComplete) return;
        _isLoading.Set(true);
        const Ref held(owner);
        // `Clear` changes `_generation`. So if the number is different when the page arrives, the page was requested
        // for the old list and is ignored.
        const auto isWanted = [this, generation = _generation] { return generation == _generation; };
        cmd->Follow(CmdEvent::Ok,
                    [=, this](const Ref<TCmd>& done) {
                        if (!isWanted()) return;
                        const bool hasMore = take(done);
                        if (isWanted()) _isComplete = !hasMore;
                    })
            ->FollowToEnd([this, held, isWanted, whenOver] {
                if (!isWanted()) return;
                _isLoading.Set(false);
                whenOver.SafeInvoke();
            })
            ->Execute();
    }

private:
    BoolProperty& _isLoading;
    List<T> _items = List<T>::New();
    bool _isComplete = false;
    int32_t _generation = 0;
};

}
