#pragma once

#include <span>

#include "base/Action.h"
#include "base/Loan.h"
#include "base/String.h"

namespace vantrel {

/// One subscription: what to call, and a text that names it in error records.
struct EventHandler {
    Callback Action;
    String Tag;
};

/// The subscriptions of one event, for use by any number of threads at once and without locks. Whoever raises the event
/// walks the list as it was then; each change makes a new one.
class EventHandlerCollection : public Object {
public:
    /// Never changes, and is never empty.
    class Snapshot : public Lender {
    public:
        ~Snapshot() override;
        bool Lends(const Object& object) const noexcept override;
        std::span<const EventHandler> Handlers() const noexcept {
            return {reinterpret_cast<const EventHandler*>(this + 1), _count};
        }
        /// The event itself may go while it is being raised.
        const String EventTag;

    private:
        friend class EventHandlerCollection;
        explicit Snapshot(const String& tag) noexcept : EventTag(tag) {}
        struct Room {
            size_t count;
        };
        static void* operator new(size_t size, Room room);  // the handlers lie behind

        size_t _count = 0;
    };

    explicit EventHandlerCollection(String eventTag) noexcept : _eventTag(std::move(eventTag)) {}
    ~EventHandlerCollection() override;

    /// For a `Loan`; null when there are no subscriptions.
    const std::atomic<const Snapshot*>& Get() const noexcept { return _handlers; }
    bool IsEmpty() const noexcept { return !_handlers.load(std::memory_order_relaxed); }

    void Add(const EventHandler& handler);
    /// The first one with an equal action.
    void Remove(const Callback& action) { Change(nullptr, &action); }

private:
    void Change(const EventHandler* add, const Callback* remove);
    const Snapshot* Copy(std::span<const EventHandler> handlers, const EventHandler* without,
                         const EventHandler* with) const;

    const String _eventTag;
    std::atomic<const Snapshot*> _handlers{nullptr};  // counted
};

}
