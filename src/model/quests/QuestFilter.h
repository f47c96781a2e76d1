#pragma once

#include "base/Object.h"

namespace vantrel {

class QuestState;

/// Leaves out open quests that the player can't do in this application.
class IQuestFilter : public Interface {
public:
    virtual bool CanSkip(const QuestState& state) const = 0;
};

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
