#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Achievement;
class ReadAchievementDto;
enum class AchievementTypeId : int32_t;

class AchievementsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnAchievementsChanged{"Achievements.OnAchievementsChanged"};

    /// The levels that the player reached, as they are stored.
    List<Ref<Achievement>> GetAchievementsByType(AchievementTypeId typeId) const;
    List<Ref<Achievement>> GetAchievementsWithPrizes(AchievementTypeId typeId) const;
    /// 0 before the first.
    int32_t GetAchievementLevel(AchievementTypeId typeId) const;
    /// What the player has done for it so far.
    double GetPoints(AchievementTypeId typeId) const;
};

class AchievementsWrapper : public AchievementsWrapperReadOnly {
public:
    using AchievementsWrapperReadOnly::AchievementsWrapperReadOnly;

    void MarkAchievementAsRead(Achievement& achievement);
    // What the server hasn't been told yet: taken out for a request, given back when that failed, and laid over a state
    // that just came. Absent when that is nothing.
    List<Ref<ReadAchievementDto>> PurgeReadAchievements();
    void UndoPurgeReadAchievements(const List<Ref<ReadAchievementDto>>& marks) { _read.AddRange(marks); }
    void ApplyReadAchievements();

private:
    List<Ref<ReadAchievementDto>> _read = List<Ref<ReadAchievementDto>>::New();
};

}
