/*
 * Passes on the input events that a node receives. Two of the triggers keep a map from event kind
 * to callbacks and call those of the matching kind, one for pointer events and one for drags. The
 * other two keep no callbacks. They take a pointer to a handler method and call it elsewhere,
 * either on a list of nodes through `Pointers::Send` or directly on a single component. Callbacks
 * stay registered while their trigger is disabled, but the list of nodes is emptied then.
 */
#pragma once

#include <map>

#include "engine/input/PointerEvent.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

// These values are the keys of both callback maps. A callback for a drag kind can be registered in
// `UUICustomEventTrigger`, but nothing there calls it. The same holds for pointer kinds in
// `UUIDragEventTrigger`.
VANTREL_ENUM(PointerEventKind, int32_t, PointerEnter = 0, PointerExit = 1, PointerDown = 2, PointerUp = 3,
    PointerClick = 4, Drag = 5, BeginDrag = 13, EndDrag = 14)

/// Reports the pointer events of its node to other objects.
class UUICustomEventTrigger : public Implements<Component, IHandlesPointerEnter, IHandlesPointerExit,
                                                IHandlesPointerDown, IHandlesPointerUp, IHandlesPointerClick> {
    VANTREL_OBJECT(UUICustomEventTrigger)
    void RegisterEventCallback(PointerEventKind kind, const Action<>& callback) { _subscribers[kind] += callback; }
    /// Removes the callback even if it was registered several times.
    void RemoveEventCallback(PointerEventKind kind, const Action<>& callback);
    /// Registers the current callbacks of this trigger in `other` too.
    void SubscribeOther(const Link<UUICustomEventTrigger>& other) const;
    // Drops the callbacks of all kinds, whoever registered them. Copies that `SubscribeOther` has
    // put into another trigger stay there.
    void Clear() { _subscribers.clear(); }

    void OnPointerEnter(PointerEvent&) override { CallSubscribers(PointerEventKind::PointerEnter); }
    void OnPointerExit(PointerEvent&) override { CallSubscribers(PointerEventKind::PointerExit); }
    void OnPointerDown(PointerEvent&) override { CallSubscribers(PointerEventKind::PointerDown); }
    void OnPointerUp(PointerEvent&) override { CallSubscribers(PointerEventKind::PointerUp); }
    void OnPointerClick(PointerEvent& event) override {
        // A click that arrives while the pointer is dragging isn't reported, so that dragging
        // across the node doesn't count as a tap.
        if (!event.dragging) CallSubscribers(PointerEventKind::PointerClick);
    }

protected:
    /// Reports that the pointer has left the node. Otherwise things that are shown only while the pointer is over the
    /// node would stay visible.
    void WhenDisabled() override { CallSubscribers(PointerEventKind::PointerExit); }

private:
    void CallSubscribers(PointerEventKind kind);

    std::map<PointerEventKind, Action<>> _subscribers;
};

/// Reports the drag events of its node to other objects.
class UUIDragEventTrigger : public Implements<Component, IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag> {
    VANTREL_OBJECT(UUIDragEventTrigger)
    using Callback = Action<PointerEvent&>;
    // Registrations add up: a callback registered twice for a kind is held twice.
    void RegisterEventCallback(PointerEventKind kind, const Callback& callback) { _subscribers[kind] += callback; }

    // The subscript creates an empty entry if nobody has registered for this kind, hence
    // `SafeInvoke`. Callbacks get the event itself, not a copy, so their changes to it are visible
    // to whoever sent it.
    void OnBeginDrag(PointerEvent& event) override { _subscribers[PointerEventKind::BeginDrag].SafeInvoke(event); }
    void OnDrag(PointerEvent& event) override { _subscribers[PointerEventKind::Drag].SafeInvoke(event); }
    void OnEndDrag(PointerEvent& event) override { _subscribers[PointerEventKind::EndDrag].SafeInvoke(event); }

private:
    std::map<PointerEventKind, Callback> _subscribers;
};

/// Passes all events of its node to other nodes until it is disabled.
class UUIEventTrigger : public Implements<Component, IHandlesPointerClick, IHandlesSubmit, IHandlesMove,
                                          IHandlesPointerDown, IHandlesPointerUp, IHandlesPointerEnter,
                                          IHandlesPointerExit, IHandlesSelect, IHandlesDeselect> {
    VANTREL_OBJECT(UUIEventTrigger)
    void Subscribe(Link<SceneNode> target) { _targets.push_back(std::move(target)); }

    // Unlike `EventsProvider`, this also passes on clicks with `dragging` set, so the targets must
    // check that themselves.
    void OnPointerClick(PointerEvent& event) override { Pass(&IHandlesPointerClick::OnPointerClick, event); }
    void OnSubmit() override { Pass(&IHandlesSubmit::OnSubmit); }
    void OnMove(MoveEvent& event) override { Pass(&IHandlesMove::OnMove, event); }
    void OnPointerDown(PointerEvent& event) override { Pass(&IHandlesPointerDown::OnPointerDown, event); }
    void OnPointerUp(PointerEvent& event) override { Pass(&IHandlesPointerUp::OnPointerUp, event); }
    void OnPointerEnter(PointerEvent& event) override { Pass(&IHandlesPointerEnter::OnPointerEnter, event); }
    void OnPointerExit(PointerEvent& event) override { Pass(&IHandlesPointerExit::OnPointerExit, event); }
    void OnSelect() override { Pass(&IHandlesSelect::OnSelect); }
    void OnDeselect() override { Pass(&IHandlesDeselect::OnDeselect); }

protected:
    // Whoever needs the events after the trigger is enabled again must call `Subscribe` again.
    void WhenDisabled() override { _targets.clear(); }

private:
    template <class Handler, class... Args>
    void Pass(void (Handler::*method)(Args&...), Args&... args) const;

    // Duplicates aren't filtered out: a node that subscribes twice is sent each event twice.
    std::vector<Link<SceneNode>> _targets;
};

/// Passes the events of its node to one component.
class EventsProvider
    : public Implements<Component, IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag, IHandlesPointerClick,
                        IHandlesPointerDown, IHandlesPointerUp, IHandlesPointerEnter, IHandlesPointerExit> {
    VANTREL_OBJECT(EventsProvider)
    Link<Component> SendToBehaviour;

    void OnBeginDrag(PointerEvent& event) override { Pass(&IHandlesBeginDrag::OnBeginDrag, event); }
    void OnDrag(PointerEvent& event) override { Pass(&IHandlesDrag::OnDrag, event); }
    void OnEndDrag(PointerEvent& event) override { Pass(&IHandlesEndDrag::OnEndDrag, event); }
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) Pass(&IHandlesPointerClick::OnPointerClick, event);
    }
    void OnPointerDown(PointerEvent& event) override { Pass(&IHandlesPointerDown::OnPointerDown, event); }
    void OnPointerUp(PointerEvent& event) override { Pass(&IHandlesPointerUp::OnPointerUp, event); }
    void OnPointerEnter(PointerEvent& event) override { Pass(&IHandlesPointerEnter::OnPointerEnter, event); }
    void OnPointerExit(PointerEvent& event) override { Pass(&IHandlesPointerExit::OnPointerExit, event); }

private:
    template <class Handler>
    void Pass(void (Handler::*method)(PointerEvent&), PointerEvent& event) const {
        // The component gets only the events whose handler interface it implements. For example,
        // if it handles drags but not clicks, `As` finds no click handler and the click is
        // dropped.
        if (const auto handler = SendToBehaviour.As<Handler>()) ((*handler).*method)(event);
    }
};

}
