#pragma once

#include "model/quests/QuestFilter.h"

namespace vantrel {

/// Makes the game ignore quests that need Facebook, such as inviting a friend, if Facebook isn't available on the
/// device.
class MobileQuestFilter : public Implements<Object, IQuestFilter> {
public:
    bool CanSkip(const QuestState& state) const override;
};

}
