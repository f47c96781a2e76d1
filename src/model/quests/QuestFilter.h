#pragma once

#include "base/Object.h"

namespace vantrel {

class QuestState;

/// Leaves out open quests that the player can't do in this application.
class IQuestFilter : public Interface {
public:
    virtual bool CanSkip(const QuestState& state) const = 0;
};

}
