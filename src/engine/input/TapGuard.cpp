#include "engine/input/TapGuard.h"

#include <algorithm>
#include <cmath>

#include "core/TimeCore.h"
#include "engine/input/Pointers.h"

namespace vantrel {

namespace {

// All times are in seconds.

/// The number of seconds after a tap in which an answer of the server can still change what is at that place.
constexpr float AnswerTime = 5;
/// Impatient players tap again within this time.
constexpr float ImpatienceTime = 0.6f;
/// If a player still taps after this time, they have seen what is on the screen now.
constexpr float SeenTime = 1.5f;
/// If a frame takes longer than this, for example because it opens a screen, the player hasn't seen anything new during
/// the rest of it.
constexpr float FrameTime = 0.1f;
/// Taps within this distance are meant for the same thing, in pixels.
constexpr float SamePlace = 30;

/// Returns for how many seconds taps are ignored after the change. The less the player expects the change, the longer
/// it takes to notice it.
constexpr float IgnoringTime(TapGuard::Change change) noexcept {
    switch (change) {
        case TapGuard::Change::Requested: return 0.3f;  // the player has opened or closed something
        case TapGuard::Change::Unasked: return 0.8f;    // something has opened or closed by itself
        case TapGuard::Change::Offer: return 1.5f;      // a careless tap could buy something
    }
    return 0;
}

struct State {
    float ignoresAllUntil = 0;
    struct {
        Link<SceneNode> node;
        Vector2 position;
        float time = -AnswerTime;
        /// The node that is now at the position of the last tap.
        Link<SceneNode> currentNode;
        /// The time at which `currentNode` has appeared at this position.
        float appearedAt = -SeenTime;
        /// The last time at which something changed here that the player can't have seen yet.
        float lastUnseenChange = -ImpatienceTime;
    } lastTap;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

float Now() noexcept { return EngineFrame::Current().UnscaledTime; }

Link<SceneNode> TappableAt(Vector2 position) {
    return Pointers::FindHandler<IHandlesPointerClick>(Pointers::HitAt(position).node);
}

}

void TapGuard::OnScreenChange(Change change) noexcept {
    auto& until = GetState().ignoresAllUntil;
    until = std::max(until, Now() + IgnoringTime(change));
}

/// Ignores taps on a button for a moment, because the player may still mean what it did before.
void TapGuard::OnNewEffect(const Link<SceneNode>& button) {
    auto& last = GetState().lastTap;
    // Do nothing if the player hasn't just tapped this button, or the node that was at its position before.
    if (Now() - last.time >= AnswerTime || (last.node != button && last.currentNode != button)) return;
    // From now on, the button counts as a new node that has replaced the tapped one.
    last.node = nullptr;
    last.currentNode = button;
    last.lastUnseenChange = Now();
    // The button looks almost the same but may now cost something. With an infinite `appearedAt`, taps are accepted
    // again only after a pause, which shows that the player has seen the change.
    last.appearedAt = INFINITY;
}

bool TapGuard::Ignores(Vector2 position) {
    if (Now() < GetState().ignoresAllUntil) return true;
    const auto& last = GetState().lastTap;
    // Also ignore a tap at the position of the last one if something else has appeared there and the player can't have
    // seen it yet.
    return Now() - last.lastUnseenChange < ImpatienceTime && Now() - last.appearedAt < SeenTime &&
           (position - last.position).Length() <= SamePlace && TappableAt(position) != last.node;
}

bool TapGuard::Accept(Vector2 position) {
    if (!Ignores(position)) return true;
    GetState().lastTap.lastUnseenChange = Now();  // a third tap is also meant for the old thing
    return false;
}

void TapGuard::OnTapped(const Link<SceneNode>& node, Vector2 position) {
    GetState().lastTap = {node, position, Now(), node, Now(), Now()};
}

void TapGuard::OnMoved() {
    // A player who drags or scrolls has seen what is on the screen, so forget the last tap. This isn't certain right
    // after a change, so remember the tap then.
    auto& last = GetState().lastTap;
    if (Now() - last.lastUnseenChange >= ImpatienceTime) last.time = Now() - AnswerTime;
}

/// Called in each frame. Notices when something else appears at the place of the last tap, so that `Ignores` can ignore
/// taps that are still meant for the old thing.
void TapGuard::OnFrame() {
    auto& last = GetState().lastTap;
    // During a long frame, the player sees nothing new. Add its excess length to all stored times, so that it counts as
    // a short frame.
    const float stalled = std::max(0.0f, EngineFrame::Current().UnscaledDeltaTime - FrameTime);
    GetState().ignoresAllUntil += stalled;
    last.time += stalled;
    last.appearedAt += stalled;
    last.lastUnseenChange += stalled;
    // The player may still tap at the same place while waiting for an answer. Notice when something else appears there.
    if (!Pointers::IsEnabled() || Now() - last.time >= AnswerTime) return;
    const auto currentNode = TappableAt(last.position);
    if (currentNode == last.currentNode) return;
    last.currentNode = currentNode;
    // If the tapped node itself has come back, further taps on it are meant for it. Otherwise, something else has
    // appeared now.
    if (currentNode != last.node) last.appearedAt = last.lastUnseenChange = Now();
}

void TapGuard::Clear() { GetState() = {}; }

}
