/*
 * Pairs the members of the daily quest types with short string keys. A key identifies a member
 * only within its own type: "r" is `Rareness` in a quest description, but `RefreshesNumberPerDay`
 * in the quest data.
 */
#include "model/config/StaticDailyQuestData.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(DailyQuestType, Object,
    FIELD(Id, "i"),
    FIELD(Name, "n"),
    FIELD(NameLocalized, "l"),
    FIELD(IconUrl, "u"))

VANTREL_TYPE(DailyQuestDescription, Object,
    FIELD(QuestId, "i"),
    FIELD(DailyQuestTypeId, "t"),
    FIELD(Name, "n"),
    FIELD(Kind, "k"),
    FIELD(Rareness, "r"))

VANTREL_TYPE(StaticDailyQuestData, Object,
    FIELD(RefreshesNumberPerDay, "r"),
    FIELD(RefreshDelayHours, "d"),
    FIELD(MaximumClosedQuests, "m"),
    FIELD(DailyQuestTypes, "t"),
    FIELD(QuestDescriptions, "q"),
    FIELD(RefreshLimitByKind, "rl"),
    FIELD(QuestCountBonusByVipLevel, "cl"))

}
