/*
 * Declares quests that consist of levels with a required value each, together with tutorial and
 * mine bonus settings.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class UserPrize;
/* The fixed underlying type lets StatsQuestType store this enum by value without its list of
   members. */
enum class StatsTypeId : int32_t;

class StatsQuestLevel : public Object {
    VANTREL_OBJECT(StatsQuestLevel)
    String GameCenterId;
    String GooglePlayId;
    int32_t PrototypeId = 0;
    double RequiredValue = 0;
};

class StatsQuestType : public Object {
    VANTREL_OBJECT(StatsQuestType)
    StatsTypeId StatsId{};
    List<Ref<const StatsQuestLevel>> Levels;
};

class StaticQuestData : public Object {
    VANTREL_OBJECT(StaticQuestData)
    List<Ref<const StatsQuestType>> StatsQuestTypes;
    /* Being optional, this can tell a missing count from a configured 0. */
    std::optional<int32_t> TutorialQuestsCount;
    std::optional<int32_t> TutorialQuestMinPrototypeId;
    std::optional<int32_t> TutorialQuestMaxPrototypeId;
    Dictionary<int32_t, Dictionary<int32_t, Ref<const UserPrize>>> DynamicMinesQuestBonus;
};

}
