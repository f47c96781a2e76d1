#pragma once

#include "model/map/MapPos.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class RaidLocation;
class TroopsSendingState;

/// A target that the radar has found for the player: one to attack, or one to defend.
class RaidLocationContext : public RefreshableContext {
    VANTREL_OBJECT(RaidLocationContext)
public:
    VANTREL_NESTED_ENUM(LocationForce, int32_t, None = 0, Low = 1, LowerMiddle = 2, UpperMiddle = 3, High = 4)

    StringProperty Name, Coords, Range, TextureName;
    IntProperty Level;
    BoolProperty IsAttacking, IsFutureLocation;
    /// How strong it is, in words; the number is a `LocationForce`.
    StringProperty Status;
    IntProperty Force;
    /// Troops of the player are on their way there.
    BoolProperty IsMarchedTo;
    /// It is won; there is nobody left.
    BoolProperty Closed;
    /// It belongs to a story, which has a reward.
    BoolProperty IsSideMission;
    /// The player has come to that step.
    BoolProperty CanOpenSideMission;
    Child<ContextList<TrophyItemContext>> RewardCollection;
    /// Who is there, and what it is about; shown for a while.
    StringProperty Organisation, Description;
    BoolProperty ShowDescription;

    /// One whose strength nobody knows how to tell stays as it is.
    void Set(const UserReadGuard& user, const Ref<RaidLocation>& location);

    /// Sends troops there.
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
