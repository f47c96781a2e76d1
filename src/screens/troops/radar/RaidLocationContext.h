#pragma once

#include "model/map/MapPos.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class RaidLocation;
class TroopsSendingState;

/// A raid location that the radar has found for the player. The player either attacks or defends it.
class RaidLocationContext : public RefreshableContext {
    VANTREL_OBJECT(RaidLocationContext)
public:
    VANTREL_NESTED_ENUM(LocationForce, int32_t, None = 0, Low = 1, LowerMiddle = 2, UpperMiddle = 3, High = 4)

    StringProperty Name, Coords, Range, TextureName;
    IntProperty Level;
    BoolProperty IsAttacking, IsFutureLocation;
    /// The strength of the enemies: `Status` is a text, and `Force` is a `LocationForce`.
    StringProperty Status;
    IntProperty Force;
    /// True if troops of the player are on their way to this location.
    BoolProperty IsMarchedTo;
    /// True if the player has won this location.
    BoolProperty Closed;
    /// True if the location belongs to a story. Only such a location shows a reward.
    BoolProperty IsSideMission;
    /// Each location of a story belongs to a step of the story. True if the player has a quest for this step. A tap
    /// then opens the screen of the step.
    BoolProperty CanOpenSideMission;
    Child<ContextList<TrophyItemContext>> RewardCollection;
    /// The enemy's organisation and a description. A tap shows them for a few seconds.
    StringProperty Organisation, Description;
    BoolProperty ShowDescription;

    /// Shows a location. If its type or its strength isn't valid, the previous location stays.
    void Set(const UserReadGuard& user, const Ref<RaidLocation>& location);

    /// Opens the screen that sends troops to the location.
    void Action();
    void OnMoveToMap();
    void OpenSideMission();
    void ShowHideDescription();

protected:
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    Ref<TroopsSendingState> GetSending() const;
    void OpenTroopsSendingForm();

    int64_t _id = 0;
    MapPosStruct _pos;
    int32_t _storyId = 0;
    int32_t _stepId = 0;
    int32_t _shownSeconds = 0;
};

}
