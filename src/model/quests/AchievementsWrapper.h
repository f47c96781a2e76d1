#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Achievement;
class ReadAchievementDto;
enum class AchievementTypeId : int32_t;

class AchievementsWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnAchievementsChanged{"Achievements.OnAchievementsChanged"};

    /// Returns the levels of this achievement that the player has reached.
    List<Ref<Achievement>> GetAchievementsByType(AchievementTypeId typeId) const;
    List<Ref<Achievement>> GetAchievementsWithPrizes(AchievementTypeId typeId) const;
    /// Returns the highest level of this achievement that the player has reached, or 0 if there is none.
    int32_t GetAchievementLevel(AchievementTypeId typeId) const;
    double GetPoints(AchievementTypeId typeId) const;

    void MarkAchievementAsRead(Achievement& achievement);
    // `IsRead` is true if the player has seen an achievement. The client stores which achievements the player has seen,
    // and sends this to the server with the next request. PurgeReadAchievements() removes and returns the stored
    // entries for the request, or returns null if there are none. If the request fails, UndoPurgeReadAchievements()
    // stores them again. ApplyReadAchievements() marks the achievements as read after the server has sent a new state,
    // because the server may not have received the entries yet.
    List<Ref<ReadAchievementDto>> PurgeReadAchievements();
    void UndoPurgeReadAchievements(const List<Ref<ReadAchievementDto>>& marks) { _readMarks.AddRange(marks); }
    void ApplyReadAchievements();

private:
    List<Ref<ReadAchievementDto>> _readMarks = List<Ref<ReadAchievementDto>>::New();
};

}
