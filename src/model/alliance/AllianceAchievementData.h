/*
 * Holds the progress of the alliance's achievements together with dictionaries that split the
 * contributions by user, while the description of each achievement stays in the static data.
 */
#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceAchievementType;
// The underlying type is given here, so `TypeId` can be stored by value without including the full
// list of types.
enum class AllianceAchievementTypeId : int32_t;

class AllianceAchievement : public Object {
    VANTREL_OBJECT(AllianceAchievement)
    AllianceAchievementTypeId TypeId{};
    int64_t Value = 0;
    int32_t Level = 0;

    Ref<const AllianceAchievementType> Type() const;

private:
    // Null until Type() is first called. It is `mutable` because Type() is const but fills it.
    mutable Ref<const AllianceAchievementType> _type;
};

/// The alliance's achievements, and how much each member has contributed to them.
class AllianceAchievementData : public Object {
    VANTREL_OBJECT(AllianceAchievementData)
    bool AchievementLevelsEnabled = false;
    List<Ref<AllianceAchievement>> Achievements;
    DateTime LastTimeMembersDataCollected;
    Dictionary<int64_t, double> TroopsTrainedByUser;
    Dictionary<int64_t, int64_t> RaidLocationsCompletedByUser;
    Dictionary<int64_t, double> ResourcesRobbedByUser;
    Dictionary<int64_t, int64_t> DailyQuestsCompletedByUser;
    Dictionary<int64_t, int64_t> OpponentLossesPowerPointsByUser;
    Dictionary<int64_t, double> FutureTroopsTrainedByUser;
    Dictionary<int64_t, int64_t> FutureRaidLocationsCompletedByUser;
};

}
