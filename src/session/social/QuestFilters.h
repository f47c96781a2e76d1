#pragma once

#include "model/quests/QuestFilter.h"

namespace vantrel {

/// Without those that need the social network as long as that isn't there.
class MobileQuestFilter : public Implements<Object, IQuestFilter> {
public:
    bool CanSkip(const QuestState& state) const override;
};

class SocialQuestFilter : public Implements<Object, IQuestFilter> {
public:
    bool CanSkip(const QuestState&) const override { return false; }
};

}
