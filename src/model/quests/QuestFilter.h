#pragma once

#include "base/Object.h"

namespace vantrel {

class QuestState;

/// Decides which open quests the client ignores, because the player can't complete them on this device. For example,
/// some quests need Facebook, which isn't always available.
class IQuestFilter : public Interface {
public:
    virtual bool CanSkip(const QuestState& state) const = 0;
};

}
