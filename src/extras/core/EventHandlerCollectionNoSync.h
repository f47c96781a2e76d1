#pragma once

// The game's events are `EventNoExcept` instead.

#include <utility>
#include <vector>

#include "base/Action.h"

namespace vantrel {

/// The handlers of an event that is used on a single thread. A handler can add or remove handlers while it runs, which
/// would disturb the loop that calls them. So open a Scope before the loop. The list then changes only when the
/// outermost scope ends.
template <class THandler>
class EventHandlerCollectionNoSync {
public:
    using Predicate = Func<bool(const THandler&)>;

    class Scope {
    public:
        explicit Scope(EventHandlerCollectionNoSync& owner) noexcept : _owner(owner) { ++_owner._scopes; }
        ~Scope() {
            if (--_owner._scopes == 0) _owner.ApplyChanges();
        }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

        const std::vector<THandler>& Handlers() const noexcept { return _owner._handlers; }

    private:
        EventHandlerCollectionNoSync& _owner;
    };

    Scope OpenScope() noexcept { return Scope(*this); }
    /// Returns true if there are no handlers. While a scope is open, new handlers aren't in the list yet and don't
    /// count.
    bool IsEmpty() const noexcept { return _handlers.empty(); }

    void Add(THandler handler) {
        if (_scopes)
            _changes.push_back({std::move(handler), nullptr});
        else
            _handlers.push_back(std::move(handler));
    }
    /// Removes the first handler for which the predicate returns true. The predicate must not throw, because the
    /// destructor of a Scope can call it.
    void Remove(Predicate predicate) {
        if (_scopes)
            _changes.push_back({THandler(), std::move(predicate)});
        else
            RemoveNow(predicate);
    }

private:
    struct Change {
        THandler handler;
        Predicate predicate;  // null if the handler is added
    };

    void RemoveNow(const Predicate& predicate) {
        for (auto at = _handlers.begin(); at != _handlers.end(); ++at) {
            if (!predicate(*at)) continue;
            [[maybe_unused]] const auto dropped = std::move(*at);  // destroyed after the list has been updated
            _handlers.erase(at);
            return;
        }
    }
    void ApplyChanges() {
        for (auto& change : std::exchange(_changes, {})) {
            if (change.predicate)
                RemoveNow(change.predicate);
            else
                _handlers.push_back(std::move(change.handler));
        }
    }

    std::vector<THandler> _handlers;
    std::vector<Change> _changes;
    int _scopes = 0;
};

}
