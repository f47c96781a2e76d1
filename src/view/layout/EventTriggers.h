/*
 * Four independent components take input events from their node and hand them to someone else. The
 * two that store callbacks look them up by `PointerEventKind`, so their subscribers don't need to
 * implement an input interface. The other two call the matching interface method on their targets,
 * either on a list of nodes or on a single component. They differ in how they treat a click after
 * a drag and in what remains after they are disabled, so they can't be exchanged freely.
 */
#pragma once

#include <map>

#include "engine/input/PointerEvent.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

// The numbers are explicit and jump from 5 to 13, so a kind added in between doesn't shift
// `BeginDrag` or `EndDrag`.
VANTREL_ENUM(PointerEventKind, int32_t, PointerEnter = 0, PointerExit = 1, PointerDown = 2, PointerUp = 3,
    PointerClick = 4, Drag = 5, BeginDrag = 13, EndDrag = 14)

/// Reports the pointer events of its node to other objects.
class UUICustomEventTrigger : public Implements<Component, ITakesPointerEnter, ITakesPointerExit, ITakesPointerDown,
                                                ITakesPointerUp, ITakesPointerClick> {
    VANTREL_OBJECT(UUICustomEventTrigger)
    void RegisterEventCallback(PointerEventKind kind, const Action<>& callback) { _subscribers[kind] += callback; }
    /// Removes the callback even if it was registered several times.
    void RemoveEventCallback(PointerEventKind kind, const Action<>& callback);
    /// From now on, `other` also calls the current callbacks of this trigger.
    void SubscribeOther(const Link<UUICustomEventTrigger>& other) const;
    void Clear() { _subscribers.clear(); }

    void OnPointerEnter(PointerEvent&) override { Tell(PointerEventKind::PointerEnter); }
    void OnPointerExit(PointerEvent&) override { Tell(PointerEventKind::PointerExit); }
    void OnPointerDown(PointerEvent&) override { Tell(PointerEventKind::PointerDown); }
    void OnPointerUp(PointerEvent&) override { Tell(PointerEventKind::PointerUp); }
    // After a drag, subscribers still get the down and the up, but no click. So they can't count
    // on a click following each up.
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) Tell(PointerEventKind::PointerClick);
    }

protected:
    /// Without this event, things that are shown while the pointer is over the node would stay visible.
    void WhenDisabled() override { Tell(PointerEventKind::PointerExit); }

private:
    // Disabling the component also goes through here, whether or not the pointer is over the node.
    // So callbacks for `PointerExit` must cope with an exit that had no enter before it.
    void Tell(PointerEventKind kind);

    std::map<PointerEventKind, Action<>> _subscribers;
};

/// Reports the drag events of its node to other objects.
class UUIDragEventTrigger : public Implements<Component, ITakesBeginDrag, ITakesDrag, ITakesEndDrag> {
    VANTREL_OBJECT(UUIDragEventTrigger)
    using Callback = Action<PointerEvent&>;
    // Only `BeginDrag`, `Drag` and `EndDrag` are ever looked up here. A callback for another kind
    // is stored but never called.
    void RegisterEventCallback(PointerEventKind kind, const Callback& callback) { _subscribers[kind] += callback; }

    // If nobody has registered for this kind, `operator[]` first inserts an empty callback. So
    // `SafeInvoke` can meet an empty one here and in the two methods below.
    void OnBeginDrag(PointerEvent& event) override { _subscribers[PointerEventKind::BeginDrag].SafeInvoke(event); }
    void OnDrag(PointerEvent& event) override { _subscribers[PointerEventKind::Drag].SafeInvoke(event); }
    void OnEndDrag(PointerEvent& event) override { _subscribers[PointerEventKind::EndDrag].SafeInvoke(event); }

private:
    // Disabling the component doesn't clear this map, so the callbacks still apply when it is
    // enabled again.
    std::map<PointerEventKind, Callback> _subscribers;
};

/// Passes all events of its node to other nodes until it is disabled.
class UUIEventTrigger : public Implements<Component, ITakesPointerClick, ITakesSubmit, ITakesMove, ITakesPointerDown,
                                          ITakesPointerUp, ITakesPointerEnter, ITakesPointerExit, ITakesSelect,
                                          ITakesDeselect> {
    VANTREL_OBJECT(UUIEventTrigger)
    void Subscribe(Link<SceneNode> target) { _targets.push_back(std::move(target)); }

    // Clicks are passed on even after a drag. A target that wants only real taps must check
    // `event.dragging` itself.
    void OnPointerClick(PointerEvent& event) override { Pass(&ITakesPointerClick::OnPointerClick, event); }
    void OnSubmit() override { Pass(&ITakesSubmit::OnSubmit); }
    void OnMove(MoveEvent& event) override { Pass(&ITakesMove::OnMove, event); }
    void OnPointerDown(PointerEvent& event) override { Pass(&ITakesPointerDown::OnPointerDown, event); }
    void OnPointerUp(PointerEvent& event) override { Pass(&ITakesPointerUp::OnPointerUp, event); }
    void OnPointerEnter(PointerEvent& event) override { Pass(&ITakesPointerEnter::OnPointerEnter, event); }
    void OnPointerExit(PointerEvent& event) override { Pass(&ITakesPointerExit::OnPointerExit, event); }
    void OnSelect() override { Pass(&ITakesSelect::OnSelect); }
    void OnDeselect() override { Pass(&ITakesDeselect::OnDeselect); }

protected:
    // The targets get no exit event at this point, and they must be subscribed again after the
    // component is enabled.
    void WhenDisabled() override { _targets.clear(); }

private:
    // Both template parameters follow from the method pointer. For example, `&ITakesMove::OnMove`
    // gives `Taker` = `ITakesMove` and `Args` = `MoveEvent`, while `&ITakesSelect::OnSelect`
    // leaves `Args` empty.
    template <class Taker, class... Args>
    void Pass(void (Taker::*method)(Args&...), Args&... args) const;

    // `Subscribe` doesn't look for duplicates, so a node that is subscribed twice has two entries.
    std::vector<Link<SceneNode>> _targets;
};

/// Passes the events of its node to one component.
class EventsProvider : public Implements<Component, ITakesBeginDrag, ITakesDrag, ITakesEndDrag, ITakesPointerClick,
                                         ITakesPointerDown, ITakesPointerUp, ITakesPointerEnter, ITakesPointerExit> {
    VANTREL_OBJECT(EventsProvider)
    Link<Component> SendToBehaviour;

    void OnBeginDrag(PointerEvent& event) override { Pass(&ITakesBeginDrag::OnBeginDrag, event); }
    void OnDrag(PointerEvent& event) override { Pass(&ITakesDrag::OnDrag, event); }
    void OnEndDrag(PointerEvent& event) override { Pass(&ITakesEndDrag::OnEndDrag, event); }
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) Pass(&ITakesPointerClick::OnPointerClick, event);
    }
    void OnPointerDown(PointerEvent& event) override { Pass(&ITakesPointerDown::OnPointerDown, event); }
    void OnPointerUp(PointerEvent& event) override { Pass(&ITakesPointerUp::OnPointerUp, event); }
    void OnPointerEnter(PointerEvent& event) override { Pass(&ITakesPointerEnter::OnPointerEnter, event); }
    void OnPointerExit(PointerEvent& event) override { Pass(&ITakesPointerExit::OnPointerExit, event); }

private:
    template <class Taker>
    void Pass(void (Taker::*method)(PointerEvent&), PointerEvent& event) const {
        // The cast is repeated for each event, so `SendToBehaviour` can be replaced at any time.
        // Events whose interface the component lacks are dropped: one that implements only
        // `ITakesDrag` gets `OnDrag`, but neither the begin nor the end.
        if (const auto taker = SendToBehaviour.As<Taker>()) ((*taker).*method)(event);
    }
};

}
