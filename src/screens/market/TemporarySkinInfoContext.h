#pragma once

#include "screens/forms/MarketStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// `FormType::TemporarySkinInfoForm`: what a look of the base does that lasts for a while.
class TemporarySkinInfoContext : public FormContext<TemporarySkinInfoState> {
    VANTREL_OBJECT(TemporarySkinInfoContext)
    IntProperty Picture;  // see `GlobalMapSectorsHelper`
    StringProperty DefBonusValue;  // "2.5%"; "" without
    StringProperty Duration;       // "" for somebody else's
    Child<ContextList<TrophyItemContext>> Bonuses;
    BoolProperty IsBuyable;

    void OnOpenOffer();

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    int32_t _typeId = 0;
};

}
