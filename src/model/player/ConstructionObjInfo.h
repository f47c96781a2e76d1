#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"
#include "core/UserEvent.h"

namespace vantrel {

class UserEditGuard;

/// Events about one object that takes time to build, train or research.
class Constructible : public Object {
public:
    const UserEvent<> OnLevelChanged{"Constructable.OnLevelChanged"};
    const UserEvent<> OnConstructionStarted{"Constructable.OnConstructionStarted"};
    const UserEvent<> OnConstructionFinished{"Constructable.OnConstructionFinished"};
    const UserEvent<> OnTypeChanged{"Constructable.OnTypeChanged"};
};

/// The level of an object that is built, trained or researched, and the work in progress.
class ConstructionObjInfo : public Object {
    VANTREL_OBJECT(ConstructionObjInfo)
    int32_t Level = 0;  // 0 if the object isn't built yet
    // Start and end of the current work. Both are null if there is no work. Only the start is set while the client
    // waits for the server to send the finish time. Both are equal if the work takes no time, for example because the
    // player has paid gold to get the level at once.
    std::optional<DateTime> ConstructionStartTime;
    std::optional<DateTime> ConstructionFinishTime;
    bool IsDestruction = false;
    Dictionary<int32_t, double> ConstructionBonusPowerByEffectTypeId;
    bool InstantFinish = false;  // If true, the events of buildings, research and troops don't notify the player.

    bool IsStartingProgress() const noexcept { return ConstructionStartTime && !ConstructionFinishTime; }
    bool IsInProgress() const noexcept {
        return ConstructionStartTime && ConstructionFinishTime && ConstructionStartTime != ConstructionFinishTime;
    }
    void Finish() noexcept { ConstructionStartTime = ConstructionFinishTime = std::nullopt; }
    /// Raises the level by one, ends the work and raises the events.
    void FinishLevel();
    /// Returns the finish time of any object with a `ConstructionInfo`. Returns null if there is no work in progress.
    template <class T>
    static std::optional<DateTime> FinishTimeOf(const T& built) {
        return built.ConstructionInfo ? built.ConstructionInfo->ConstructionFinishTime : std::nullopt;
    }
    /// Returns the remaining time according to the server's clock, or null if there is no finish time.
    std::optional<TimeSpan> LeftTime() const;
    /// Returns the progress in percent. Throws if the calling thread doesn't hold a `UserReadGuard`. Returns null if
    /// there is no work in progress.
    std::optional<int32_t> Progress() const;
    /// Returns the original duration of the work, before it was sped up. If this isn't known, returns the current
    /// duration.
    std::optional<double> OriginalConstructionSeconds() const;
    void SetOriginalConstructionSeconds(std::optional<double> seconds) noexcept {
        _originalConstructionSeconds = seconds;
    }

    /// Returns the events of this object. They are created on the first call.
    const vantrel::Constructible& Constructible() const;

    void Update(UserEditGuard& user, const Ref<ConstructionObjInfo>& other);

private:
    std::optional<double> _originalConstructionSeconds;
    mutable Ref<vantrel::Constructible> _constructible;
};

}
