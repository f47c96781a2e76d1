#include "model/player/ConstructionObjInfo.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/player/Normalizer.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static constinit Logger Log("ConstructionObjInfo");

VANTREL_TYPE(ConstructionObjInfo, Object,
    FIELD(Level, "l"),
    FIELD(ConstructionStartTime, "s"),
    FIELD(ConstructionFinishTime, "f"),
    FIELD(_originalConstructionSeconds, "o"),
    FIELD(IsDestruction, "d"),
    FIELD(ConstructionBonusPowerByEffectTypeId, "e"),
    HIDDEN(InstantFinish))

std::optional<TimeSpan> ConstructionObjInfo::LeftTime() const {
    if (!ConstructionFinishTime) return std::nullopt;
    if (ConstructionStartTime == ConstructionFinishTime) return TimeSpan();
    return std::max(*ConstructionFinishTime - AppModel::ServerTime().UtcNow(), TimeSpan());
}

std::optional<int32_t> ConstructionObjInfo::Progress() const {
    if (!ConstructionStartTime || !ConstructionFinishTime) return std::nullopt;
    const auto* user = UserReadGuard::Current();
    if (!user) throw InvalidOperationException("The player's state isn't being read");
    const DateTime now = user->RawGameData()->NormalizationTime;
    const DateTime finish = *ConstructionFinishTime;
    // `InstantFinish` is true if the player has paid to finish the work at once. Then it is no error if the finish time
    // is already in the past.
    if (InstantFinish || now <= finish) {
        const double totalSeconds = (finish - *ConstructionStartTime).TotalSeconds();
        return totalSeconds ? ToInt32(100 * (1 - (finish - now).TotalSeconds() / totalSeconds)) : 100;
    }
    // The finish time is in the past, but the object still has its old level. This is normal in the mode `Light`: while
    // the client waits for the server's answer to an action of the player, it finishes no work. In the mode `Full`, the
    // work should already be finished, so this is an error.
    if (Normalizer::Mode() == NormalizationMode::Full) Log.Error("Construction finish time < NormalizationTime");
    return 100;
}

std::optional<double> ConstructionObjInfo::OriginalConstructionSeconds() const {
    if (_originalConstructionSeconds) return _originalConstructionSeconds;
    if (!ConstructionStartTime || !ConstructionFinishTime) return std::nullopt;
    return (*ConstructionFinishTime - *ConstructionStartTime).TotalSeconds();
}

const vantrel::Constructible& ConstructionObjInfo::Constructible() const {
    if (!_constructible) _constructible = New<vantrel::Constructible>();
    return *_constructible;
}

void ConstructionObjInfo::FinishLevel() {
    ++Level;
    Finish();
    Constructible().OnLevelChanged.Enqueue();
    Constructible().OnConstructionFinished.Enqueue();
}

/// Replaces the data by a newer version from the server, and notifies the screens that show this object.
void ConstructionObjInfo::Update(UserEditGuard&, const Ref<ConstructionObjInfo>& other) {
    if (!other) return;
    if (_constructible) {  // contains the events, and is null until the first screen needs them
        if (Level != other->Level) _constructible->OnLevelChanged.Enqueue();
        if (ConstructionStartTime != other->ConstructionStartTime ||
            ConstructionFinishTime != other->ConstructionFinishTime) {
            // `OnConstructionStarted` is also raised if the work was already running and only its times have changed.
            // The screens then show the new times.
            if (other->ConstructionStartTime)
                _constructible->OnConstructionStarted.Enqueue();
            else
                _constructible->OnConstructionFinished.Enqueue();
        }
    }
    Level = other->Level;
    ConstructionStartTime = other->ConstructionStartTime;
    ConstructionFinishTime = other->ConstructionFinishTime;
    IsDestruction = other->IsDestruction;
    ConstructionBonusPowerByEffectTypeId = other->ConstructionBonusPowerByEffectTypeId;
}

/// In the undo step, Update() notifies the screens and restores most members. CopyMembers() restores the others, for
/// example `InstantFinish`.
UndoStep Keep(ConstructionObjInfo& work) {
    const auto before = New<ConstructionObjInfo>();
    UpdatableUtils::CopyMembers(*before, work);
    return [work = Ref(&work), before](UserEditGuard& user) {
        work->Update(user, before);
        UpdatableUtils::CopyMembers(*work, *before);
    };
}
}
