#pragma once

#include "base/Void.h"
#include "core/DistinctEventQueue.h"

namespace vantrel {

/// An event between view-models. `Enqueue` raises the event, but doesn't call the handlers immediately. The handlers of
/// all raised events run once per frame, after the screens were refreshed. If the event is raised again with equal
/// arguments before that, its handlers still run only once.
///
///     const ViewModelEvent<int32_t> OnTabOpened{"MainScene.OnTabOpened"};
template <class... Args>
class ViewModelEvent {
public:
    using Handler = Action<Args...>;

    explicit ViewModelEvent(const String& tag) : _before(tag), _normal(tag), _after(tag), _root(tag) {
        _root.Subscribe(
            [before = _before, normal = _normal, after = _after](const Void&, const Args&... args) {
                before.Dispatch(args...);
                normal.Dispatch(args...);
                after.Dispatch(args...);
            },
            tag + ".ViewModelEvent.DispatchAll");
    }

    // First all handlers added with `SubscribeBefore` run, then those added with `Subscribe`, then those added with
    // `SubscribeAfter`.
    const ViewModelEvent& SubscribeBefore(Handler handler, String tag = nullptr) const {
        return Add(_before, handler, tag);
    }
    const ViewModelEvent& Subscribe(Handler handler, String tag = nullptr) const { return Add(_normal, handler, tag); }
    const ViewModelEvent& SubscribeAfter(Handler handler, String tag = nullptr) const {
        return Add(_after, handler, tag);
    }
    const ViewModelEvent& UnsubscribeBefore(const Handler& handler) const { return Remove(_before, handler); }
    const ViewModelEvent& Unsubscribe(const Handler& handler) const { return Remove(_normal, handler); }
    const ViewModelEvent& UnsubscribeAfter(const Handler& handler) const { return Remove(_after, handler); }

    void Enqueue(Args... args) const;

private:
    using Event = EventNoExcept<Args...>;
    const ViewModelEvent& Add(const Event& group, Handler& handler, String& tag) const {
        group.Subscribe(std::move(handler), std::move(tag));
        return *this;
    }
    const ViewModelEvent& Remove(const Event& group, const Handler& handler) const {
        group.Unsubscribe(handler);
        return *this;
    }

    Event _before, _normal, _after;
    EventNoExcept<const Void&, Args...> _root;
};

/// The queue of raised `ViewModelEvent`s, whose handlers must still run.
class ViewModelEventQueue : public DistinctEventQueue<const Void&> {
public:
    static ViewModelEventQueue& Current();

    bool IsEmpty() const { return Items.Count() == 0; }
    /// Runs handlers until the time limit and leaves the rest for the next frame. Always returns true. Handlers may use
    /// the player's state, so don't call this while another thread uses it.
    bool Dispatch(TimeSpan timeLimit) override;
};

void EnqueueViewModelEvent(const Ref<PendingEvent<const Void&>>& event);

template <class... Args>
void ViewModelEvent<Args...>::Enqueue(Args... args) const {
    EnqueueViewModelEvent(New<PendingEventOf<const Void&, Args...>>(_root, std::move(args)...));
}

}
