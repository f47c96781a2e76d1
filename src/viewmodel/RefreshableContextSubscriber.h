#pragma once

#include "core/EventSubscriber.h"

namespace vantrel {

class RefreshableContext;

/// Why a context must be refreshed.
enum class RefreshableMask : uint32_t {
    // Free for the reasons of a screen.
    EventA = 0x1,
    EventB = 0x2,
    EventC = 0x4,
    EventD = 0x8,
    EventE = 0x10,
    EventF = 0x20,
    EventG = 0x40,
    EventH = 0x80,
    CustomEvents = 0x0FFFFFFF,
    EventOnNormalized = 0x10000000,
    EventDefault = 0x20000000,
    MarkAsDirty = 0x40000000,
    FirstRefresh = 0x80000000,
};
constexpr RefreshableMask operator|(RefreshableMask a, RefreshableMask b) {
    return static_cast<RefreshableMask>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}
constexpr bool Has(RefreshableMask mask, RefreshableMask flag) {
    return (static_cast<uint32_t>(mask) & static_cast<uint32_t>(flag)) != 0;
}

/// The events after which a context is refreshed.
class RefreshableContextSubscriber {
public:
    explicit RefreshableContextSubscriber(RefreshableContext& context) noexcept : _context(context) {}

    template <class... Args>
    void Enable(const EventNoExcept<Args...>& event) {
        _subscriber.Subscribe(event, [mark = GetMark()](const Args&...) { mark(); });
    }
    /// Only where the event tells of `what`: a value, or a condition on the arguments.
    template <class... Args, class What>
    void Enable(const EventNoExcept<Args...>& event, What what) {
        _subscriber.Subscribe(event, [mark = GetMark(), what = std::move(what)](const Args&... args) {
            if (IsMeant(what, args...)) mark();
        });
    }
    template <class... Args>
    void Enable(const UserEvent<Args...>& event) {
        _subscriber.Subscribe(event, [mark = GetMark()](const UserReadGuard&, const Args&...) { mark(); });
    }
    template <class... Args, class What>
    void Enable(const UserEvent<Args...>& event, What what) {
        _subscriber.Subscribe(event,
                              [mark = GetMark(), what = std::move(what)](const UserReadGuard&, const Args&... args) {
                                  if (IsMeant(what, args...)) mark();
                              });
    }
    /// A global event: `Subscriber.Enable<GlobalEventLocaleChanged>("ProfileContext")`.
    template <class T>
    void Enable(const String& tag) {
        _subscriber.Subscribe<T>(tag, [mark = GetMark()](const T&) { mark(); });
    }
    template <class T, class Condition>
    void Enable(const String& tag, Condition condition) {
        _subscriber.Subscribe<T>(tag, [mark = GetMark(), condition = std::move(condition)](const T& event) {
            if (condition(event)) mark();
        });
    }

    /// After each normalization of the player's state, for what changes with time.
    void EnableOnNormalized(const UserReadGuard& user);
    void DisableOnNormalized() noexcept;
    /// Whenever a unit comes, leaves or changes its state.
    void EnableForUnits(const UserReadGuard& user);
    /// Whatever makes the player's troops stronger or faster, or has ended.
    void EnableForPower(const UserReadGuard& user);
    void Unsubscribe() noexcept;

private:
    struct Mark {
        Weak<RefreshableContext> Context;
        RefreshableMask Mask;
        void operator()() const;
    };
    Mark GetMark(RefreshableMask mask = RefreshableMask::EventDefault) const;

    template <class What, class... Args>
    static bool IsMeant(const What& what, const Args&... args) {
        if constexpr (std::is_invocable_v<const What&, const Args&...>)
            return what(args...);
        else
            return AreEqual(args..., what);
    }

    RefreshableContext& _context;
    EventSubscriber _subscriber;
    EventSubscriber _onNormalized;
    bool _isOnNormalized = false;
};

}
