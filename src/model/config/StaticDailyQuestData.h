/*
 * Holds the configuration of daily quests: limits, refresh rules, the quest types and the quests
 * themselves. A quest names its type with the number in `DailyQuestTypeId`, not with a reference,
 * so code that needs both must match them by id.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class LocalizedText;

VANTREL_ENUM(DailyQuestKind, int32_t, Daily = 1, Alliance = 2, Vip = 3)

VANTREL_ENUM(DailyQuestRareness, int32_t, Basic = 1, Common = 2, Uncommon = 3, Rare = 4, Epic = 5)

class DailyQuestType : public Object {
    VANTREL_OBJECT(DailyQuestType)
    int32_t Id = 0;
    String Name;
    Ref<const LocalizedText> NameLocalized;
    String IconUrl;
};

class DailyQuestDescription : public Object {
    VANTREL_OBJECT(DailyQuestDescription)
    int32_t QuestId = 0;
    int32_t DailyQuestTypeId = 0;
    Ref<const LocalizedText> Name;
    /* `{}` gives 0, which is no named kind, because the enum starts at 1. The same is true for the
       rareness below. */
    DailyQuestKind Kind{};
    DailyQuestRareness Rareness{};
};

class StaticDailyQuestData : public Object {
    VANTREL_OBJECT(StaticDailyQuestData)
    int32_t RefreshesNumberPerDay = 0;
    double RefreshDelayHours = 0;
    int32_t MaximumClosedQuests = 0;
    List<Ref<const DailyQuestType>> DailyQuestTypes;
    List<Ref<const DailyQuestDescription>> QuestDescriptions;
    Dictionary<int32_t, int32_t> RefreshLimitByKind;
    Dictionary<int32_t, List<int32_t>> QuestCountBonusByVipLevel;
};

}
