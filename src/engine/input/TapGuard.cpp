#include "engine/input/TapGuard.h"

#include <algorithm>
#include <cmath>

#include "core/TimeCore.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"

namespace vantrel {

namespace {

// All times are in seconds.

/// After a tap, an answer of the server can change what is on the screen. `TapGuard` watches the place of the tap for
/// this time.
constexpr float AnswerTime = 5;
/// If nothing happens after a tap, impatient players tap again within this time.
constexpr float ImpatienceTime = 0.6f;
/// When something new has appeared on the screen, the player has seen it after this time.
constexpr float SeenTime = 1.5f;
/// The longest usual time of a frame. A frame can take longer, for example because it opens a screen. The picture
/// stands still then, so the additional time doesn't count as time in which the player could notice a change.
constexpr float FrameTime = 0.1f;
/// A screen can close when the player uses one of its buttons. For this time, taps at the place of the button may still
/// be meant for the button.
constexpr float LeftButtonTime = 3;
/// If the player doesn't touch the screen for this time, this counts as a pause.
constexpr float PauseTime = 2;

/// Returns for how many seconds taps are ignored after the change. The less the player expects the change, the longer
/// it takes to notice it.
constexpr float IgnoringTime(TapGuard::Change change) noexcept {
    switch (change) {
    case TapGuard::Change::Requested: return 0.3f;  // the player has opened or closed something
    case TapGuard::Change::Left:                    // a screen has closed because the player has used its button
    case TapGuard::Change::Unasked: return 0.8f;    // something has opened or closed by itself
    case TapGuard::Change::Risky: return 1.5f;      // a careless tap could buy something
    }
    return 0;
}

struct State {
    float ignoresAllUntil = 0;
    float lastTouch = -PauseTime;
    struct {
        Link<SceneNode> node;
        Vector2 position;
        float time = -AnswerTime;
        /// The node that is now at `position`.
        Link<SceneNode> currentNode;
        /// The time at which `currentNode` appeared at `position`.
        float appearedAt = -SeenTime;
        /// The last time at which the node at `position` changed or a tap was ignored. A tap within `ImpatienceTime`
        /// after it can still be meant for the old node.
        float lastUnseenChange = -ImpatienceTime;
        /// Until this time, taps at `position` are ignored if another node is there now.
        float ignoresUntil = 0;
    } lastTap;
    struct {
        Link<SceneNode> list;
        /// The name of the button that has moved the rows.
        String buttonName;
        float ignoresUntil = 0;
    } movedRows;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

float Now() noexcept { return EngineFrame::Current().UnscaledTime; }

Link<SceneNode> TappableAt(Vector2 position) {
    return Pointers::FindHandler<IHandlesPointerClick>(Pointers::HitAt(position).node);
}

/// Returns the list that scrolls when the player drags this node, or null if there is none.
Link<SceneNode> FindList(const Link<SceneNode>& node) { return Pointers::FindHandler<IHandlesDrag>(node); }

}

void TapGuard::OnScreenChange(Change change) noexcept {
    auto& until = GetState().ignoresAllUntil;
    until = std::max(until, Now() + IgnoringTime(change));
    // Any other change shows something new, for example a popup. The player must be able to use it soon, also at the
    // place of the button that has closed a screen before.
    auto& last = GetState().lastTap;
    const bool hasUsedButton = change == Change::Left && Now() - last.time < AnswerTime;
    last.ignoresUntil = hasUsedButton ? Now() + LeftButtonTime : 0;
}

void TapGuard::OnNewEffect(const Link<SceneNode>& button) {
    auto& last = GetState().lastTap;
    // Do nothing if the last tap was long ago or at another place. `last.node` is the tapped node, and
    // `last.currentNode` is the node that is there now.
    if (Now() - last.time >= AnswerTime || (last.node != button && last.currentNode != button)) return;
    // From now on, the button counts as a new node that has replaced the tapped one.
    last.node = nullptr;
    last.currentNode = button;
    last.lastUnseenChange = Now();
    // The button looks almost the same but may now cost something. The player may not notice this, no matter how much
    // time passes. So `appearedAt` is infinite, and `Ignores` ignores all taps until the player pauses for
    // `ImpatienceTime`.
    last.appearedAt = INFINITY;
}

void TapGuard::OnRowsMoved(const Link<SceneNode>& button) {
    GetState().movedRows = {FindList(button), button->Name(), Now() + IgnoringTime(Change::Unasked)};
}

/// Returns true if the rows of a list have just moved, and the tap would hit another kind of button than the one that
/// has moved them. For example, a player who quickly claims two rewards may hit the button "Go" of the next row. The
/// same button in another row has the same name. It is accepted, because the player wants to tap such a button.
static bool IsMeantForOldRow(Vector2 position) {
    const auto& moved = GetState().movedRows;
    if (!moved.list || Now() >= moved.ignoresUntil) return false;
    const auto node = TappableAt(position);
    return node && node->Name() != moved.buttonName && FindList(node) == moved.list;
}

bool TapGuard::Ignores(Vector2 position) {
    if (IgnoresAll() || IsMeantForOldRow(position)) return true;
    const auto& last = GetState().lastTap;
    // Also ignore a quick further tap at the same place if it would hit another node than the last tap. The player
    // can't have seen this node yet.
    const bool isUnseen = Now() - last.lastUnseenChange < ImpatienceTime && Now() - last.appearedAt < SeenTime;
    return (isUnseen || Now() < last.ignoresUntil) && (position - last.position).Length() <= Pointers::Slip() &&
           TappableAt(position) != last.node;
}

bool TapGuard::IgnoresAll() { return Now() < GetState().ignoresAllUntil; }
bool TapGuard::HasPlayerPaused() { return Now() - GetState().lastTouch >= PauseTime; }

bool TapGuard::Accept(Vector2 position) {
    if (!Ignores(position)) return true;
    GetState().lastTap.lastUnseenChange = Now();  // a third tap is also meant for the old thing
    return false;
}

void TapGuard::OnTapped(const Link<SceneNode>& node, Vector2 position) {
    GetState().lastTap = {node, position, Now(), node, Now(), Now()};
}

void TapGuard::OnMoved() {
    // A player who drags or scrolls has seen what is on the screen. So stop watching the place of the last tap by
    // making the tap older than `AnswerTime`. But right after a change, the player may not have seen the change yet.
    // Then continue to watch.
    auto& last = GetState().lastTap;
    if (Now() - last.lastUnseenChange < ImpatienceTime) return;
    last.time = Now() - AnswerTime;
    last.ignoresUntil = 0;
}

/// Called in each frame. Notices when something else appears at the place of the last tap, so that `Ignores` can ignore
/// taps that are still meant for the old thing.
void TapGuard::OnFrame() {
    auto& last = GetState().lastTap;
    // During a long frame, the player sees nothing new, so only its first `FrameTime` seconds may count. Move all
    // stored times forward by the rest.
    const float stalled = std::max(0.0f, EngineFrame::Current().UnscaledDeltaTime - FrameTime);
    GetState().ignoresAllUntil += stalled;
    GetState().movedRows.ignoresUntil += stalled;
    last.time += stalled;
    last.appearedAt += stalled;
    last.lastUnseenChange += stalled;
    last.ignoresUntil += stalled;
    const bool isTouching = !Input::Touches().empty() || Input::Wheel() != Vector2();
    GetState().lastTouch = isTouching ? Now() : GetState().lastTouch + stalled;
    // The player may still tap at the same place while waiting for an answer. Notice when something else appears there.
    if (!Pointers::IsEnabled() || Now() - last.time >= AnswerTime) return;
    const auto currentNode = TappableAt(last.position);
    if (currentNode == last.currentNode) return;
    last.currentNode = currentNode;
    // The tapped node itself can come back, for example after a popup has covered it. Further taps are meant for it.
    // Any other node is new to the player.
    if (currentNode != last.node) last.appearedAt = last.lastUnseenChange = Now();
}

void TapGuard::Clear() { GetState() = {}; }

}
