#pragma once

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Achievement;
class ReadAchievementDto;

class AchievementsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnAchievementsChanged{"Achievements.OnAchievementsChanged"};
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
