#pragma once

// The game doesn't use this: an event is an `EventNoExcept`.

#include <utility>
#include <vector>

#include "base/Action.h"

namespace vantrel {

/// Subscriptions for one thread, which may be walked while they change: what comes or goes during a scope does so at
/// its end. Of nested scopes the outermost counts.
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
    /// Without those that wait for the end of a scope.
    bool IsEmpty() const noexcept { return _handlers.empty(); }

    void Add(THandler handler) {
        if (_scopes)
            _changes.push_back({std::move(handler), nullptr});
        else
            _handlers.push_back(std::move(handler));
    }
    /// The first that the predicate, which mustn't throw, selects.
    void Remove(Predicate predicate) {
        if (_scopes)
            _changes.push_back({THandler(), std::move(predicate)});
        else
            RemoveNow(predicate);
    }

private:
    struct Change {
        THandler handler;
        Predicate predicate;  // absent: an addition
    };

    void RemoveNow(const Predicate& predicate) {
        for (auto at = _handlers.begin(); at != _handlers.end(); ++at) {
            if (!predicate(*at)) continue;
            [[maybe_unused]] const auto dropped = std::move(*at);  // goes once the list is in order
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
