#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"
#include "core/UserEvent.h"

namespace vantrel {

class UserEditGuard;

/// What happens to one thing that takes time to build, train or research.
class Constructable : public Object {
public:
    const UserEvent<> OnLevelChanged{"Constructable.OnLevelChanged"};
    const UserEvent<> OnConstructionStarted{"Constructable.OnConstructionStarted"};
    const UserEvent<> OnConstructionFinished{"Constructable.OnConstructionFinished"};
    const UserEvent<> OnTypeChanged{"Constructable.OnTypeChanged"};
};

/// Level and running work of anything that is built, trained or researched over time.
class ConstructionObjInfo : public Object {
    VANTREL_OBJECT(ConstructionObjInfo)
    int32_t Level = 0;  // 0: not built yet
    // Work runs between the two. Without a finish it waits for the server to name one; when they are equal it is done.
    std::optional<DateTime> ConstructionStartTime;
    std::optional<DateTime> ConstructionFinishTime;
    bool IsDestruction = false;
    Dictionary<int32_t, double> ConstructionBonusPowerByEffectTypeId;
    bool InstantFinish = false;  // the client has finished it at once

    bool IsStartingProgress() const noexcept { return ConstructionStartTime && !ConstructionFinishTime; }
    bool IsInProgress() const noexcept {
        return ConstructionStartTime && ConstructionFinishTime && ConstructionStartTime != ConstructionFinishTime;
    }
    void Finish() noexcept { ConstructionStartTime = ConstructionFinishTime = std::nullopt; }
    /// It has reached the next level, and its subscribers hear of it.
    void FinishLevel();
    /// Of whatever is built; absent also when it has no such record.
    template <class T>
    static std::optional<DateTime> FinishTimeOf(const T& built) {
        return built.ConstructionInfo ? built.ConstructionInfo->ConstructionFinishTime : std::nullopt;
    }
    /// By the server's clock; absent without a finish.
    std::optional<TimeSpan> LeftTime() const;
    /// In whole percent, at the time up to which the state is advanced. Needs a guard.
    std::optional<int32_t> Progress() const;
    /// The work's full length, which stays when it is speeded up, where that is recorded.
    std::optional<double> OriginalConstructionSeconds() const;
    void SetOriginalConstructionSeconds(std::optional<double> seconds) noexcept {
        _originalConstructionSeconds = seconds;
    }

    /// Made on first use, and the same from then on.
    const vantrel::Constructable& Constructable() const;

    void Update(UserEditGuard& user, const Ref<ConstructionObjInfo>& other);

private:
    std::optional<double> _originalConstructionSeconds;
    mutable Ref<vantrel::Constructable> _constructable;
};

}
