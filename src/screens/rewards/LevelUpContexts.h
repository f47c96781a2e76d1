#pragma once

#include "screens/buildings/PlayerLevelsInfoContext.h"
#include "screens/forms/RewardStates.h"
#include "screens/login/ShareStoryContext.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class Resources;

/// Congratulates the player on a new level and shows the rewards.
class LevelUpContext : public PopupContext<LevelUpState> {
    VANTREL_OBJECT(LevelUpContext)
    Child<ShareStoryContext> Sharing;
    StringProperty Level;
    StringProperty Text;  // the experience that was needed for the level
    Child<ContextList<TrophyItemContext>> Gifts;
    // The features and buildings that the new level unlocks. The popup has room for only a few of them. `MoreFeatures`
    // is the number of all others.
    Child<ContextList<PlayerLevelInfoDetailsItemContext>> OpenedFeatures;
    IntProperty MoreFeatures;

    /// Opens popups that explain unlocked features.
    void OnClosed() override;

protected:
    void Set() override;
};

/// Opens the popup `LevelUpContext` when the player has reached a new level.
class LevelUpManagerContext : public RefreshableContext {
    VANTREL_OBJECT(LevelUpManagerContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Opens a popup when one of the player's generals has reached a new level.
class GeneralLevelUpManagerContext : public RefreshableContext {
    VANTREL_OBJECT(GeneralLevelUpManagerContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Sells the experience that is missing for the next level. If this is more than `ExperienceLimit`, sells only a part.
class PurchaseLevelUpPopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(PurchaseLevelUpPopupContext)
    IntProperty Level, TargetLevel;
    StringProperty Experience;
    // The progress towards the next level, from 0 to 1. `LevelProgress` is the current progress. `LimitProgress` is the
    // progress after one purchase.
    FloatProperty LevelProgress, LimitProgress;
    /// The experience that is missing for the next level.
    LongProperty RequiredExperience;
    IntProperty ExperienceLimit;  // the most experience that the player can buy at once
    BoolProperty LimitIsReached;
    /// The price in gold.
    LongProperty ResourceCount;

    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<Resources> _price;
};

}
