#pragma once

#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Congratulates on a new level, and shows what it gave.
class LevelUpContext : public PopupContext<LevelUpState> {
    VANTREL_OBJECT(LevelUpContext)
    StringProperty Level;
    StringProperty Text;  // the experience that the level took
    Child<ContextList<TrophyItemContext>> Gifts;

    void ClosePopup() override;

protected:
    void Set() override;
};

}
