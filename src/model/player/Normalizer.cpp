#include "model/player/Normalizer.h"

#include "base/AtomicRef.h"
#include "base/Exception.h"
#include "core/AppModel.h"
#include "model/commands/UserEditCmdQueue.h"
#include "model/player/UserEditGuard.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

namespace {

constinit AtomicRef<INormalizer> engine;

thread_local int32_t depth = 0;  // events can call Normalize() again

/// Returns the normalizer, which advances the player's state in time. Creates it on the first call.
Ref<INormalizer> Engine() {
    if (auto current = engine.Load()) return current;
    Normalizer::Replace(UsualNormalizer());
    return engine.Load();
}

}

Ref<INormalizer> Normalizer::Replace(Ref<INormalizer> other) {
    auto before = engine.Load();
    engine.Store(std::move(other));
    return before;
}

void Normalizer::SetMode(UserEditGuard& user, NormalizationMode mode, bool restore) {
    if (mode == _mode) return;
    if (mode == NormalizationMode::Light) Engine()->Save(user);
    _mode = mode;  // only after Save() has succeeded, because Restore() needs its data
    if (mode == NormalizationMode::Full && restore) Engine()->Restore(user);
}

bool Normalizer::IsNormalizing() noexcept { return depth > 0; }

DateTime Normalizer::Normalize(UserEditGuard& user) { return Normalize(user, AppModel::ServerTime().UtcNow()); }

/// Advances the player's state to this time, and returns the time that was reached. Commands that are started meanwhile
/// wait in a queue until the state is complete. An event can call this function again, so only the outermost call
/// starts the waiting commands at its end.
DateTime Normalizer::Normalize(UserEditGuard& user, DateTime time) {
    struct Nesting {
        Nesting() { ++depth; }
        ~Nesting() {
            if (--depth == 0) AppModel::UserEditCmdQueue().OnNormalized();
        }
    };
    const Nesting nesting;
    return Engine()->Normalize(user, time, _mode);
}

}
