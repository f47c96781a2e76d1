#pragma once

#include "core/EventSubscriber.h"

namespace vantrel {

class RefreshableContext;

/// The reasons why a context needs a refresh.
enum class RefreshableMask : uint32_t {
    // `EventA` to `EventH` are free for contexts that must know which of their events was raised. No context uses them
    // at present.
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
        _subscriber.Subscribe(event, MakeRequest());
    }
    /// Refreshes only after some of the events. If `what` is a value, the argument of the event must equal it. For
    /// example, if `what` is the id of a building, events about other buildings are ignored. If `what` is a function,
    /// it gets the arguments and returns true if a refresh is necessary.
    template <class... Args, class What>
    void Enable(const EventNoExcept<Args...>& event, What what) {
        _subscriber.Subscribe(event, [requestRefresh = MakeRequest(), what = std::move(what)](const Args&... args) {
            if (IsMeant(what, args...)) requestRefresh();
        });
    }
    template <class... Args>
    void Enable(const UserEvent<Args...>& event) {
        _subscriber.Subscribe(event, MakeRequest());
    }
    template <class... Args, class What>
    void Enable(const UserEvent<Args...>& event, What what) {
        _subscriber.Subscribe(
            event, [requestRefresh = MakeRequest(), what = std::move(what)](const UserReadGuard&, const Args&... args) {
                if (IsMeant(what, args...)) requestRefresh();
            });
    }
    /// Subscribes to a global event: `Subscriber.Enable<GlobalEventLocaleChanged>("ProfileContext")`. `tag` names the
    /// subscriber in the log.
    template <class T>
    void Enable(const String& tag) {
        _subscriber.Subscribe<T>(tag, MakeRequest());
    }
    template <class T, class Condition>
    void Enable(const String& tag, Condition condition) {
        _subscriber.Subscribe<T>(tag,
                                 [requestRefresh = MakeRequest(), condition = std::move(condition)](const T& event) {
                                     if (condition(event)) requestRefresh();
                                 });
    }

    /// Refreshes each time the model has brought the player's state up to the current time ("normalized" it). Use this
    /// for data that changes with time.
    void EnableOnNormalized(const UserReadGuard& user);
    void DisableOnNormalized() noexcept;
    /// Refreshes when a unit arrives, leaves or changes its state.
    void EnableForUnits(const UserReadGuard& user);
    /// Refreshes when the strength or speed of the player's troops may change: when boosts, the VIP status, the
    /// generals, technologies, the alliance's city or its tactics change.
    void EnableForPower(const UserReadGuard& user);
    void Unsubscribe() noexcept;

private:
    struct RefreshRequest {
        Weak<RefreshableContext> Context;
        RefreshableMask Mask;
        /// Can be subscribed to any event, because it ignores the arguments.
        void operator()(const auto&...) const { Send(); }
        void Send() const;
    };
    RefreshRequest MakeRequest(RefreshableMask mask = RefreshableMask::EventDefault) const;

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
