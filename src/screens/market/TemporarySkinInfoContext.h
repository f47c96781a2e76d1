#pragma once

#include "screens/forms/MarketStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// The screen `FormType::TemporarySkinInfoForm`. It shows a temporary skin, which changes the look of a base and gives
/// bonuses for a limited time.
class TemporarySkinInfoContext : public FormContext<TemporarySkinInfoState> {
    VANTREL_OBJECT(TemporarySkinInfoContext)
    IntProperty Picture;  // index of the picture, see `GlobalMapSectorsHelper`
    StringProperty DefBonusValue;  // for example "2.5%", or ""
    StringProperty Duration;       // "" for the skin of another player
    Child<ContextList<TrophyItemContext>> Bonuses;
    BoolProperty IsBuyable;

    void OnOpenOffer();

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    int32_t _typeId = 0;
};

}
