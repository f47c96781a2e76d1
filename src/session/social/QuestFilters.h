#pragma once

#include "model/quests/QuestFilter.h"

namespace vantrel {

/// Skips quests that need Facebook if it isn't available.
class MobileQuestFilter : public Implements<Object, IQuestFilter> {
public:
    bool CanSkip(const QuestState& state) const override;
};

class SocialQuestFilter : public Implements<Object, IQuestFilter> {
public:
    bool CanSkip(const QuestState&) const override { return false; }
};

}
