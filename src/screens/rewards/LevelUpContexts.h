#pragma once

#include "screens/buildings/PlayerLevelsInfoContext.h"
#include "screens/forms/RewardStates.h"
#include "screens/login/ShareStoryContext.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class Resources;

/// Congratulates on a new level, and shows what the player gets with it.
class LevelUpContext : public PopupContext<LevelUpState> {
    VANTREL_OBJECT(LevelUpContext)
    Child<ShareStoryContext> Sharing;
    StringProperty Level;
    StringProperty Text;  // the experience that the level took
    Child<ContextList<TrophyItemContext>> Gifts;
    // What he may have or build from now on, and how many don't fit.
    Child<ContextList<PlayerLevelInfoDetailsItemContext>> OpenedFeatures;
    IntProperty MoreFeatures;

    /// Goes on to what he has unlocked.
    void OnClosed() override;

protected:
    void Set() override;
};

/// Opens that popup when the player has reached a new level.
class LevelUpManagerContext : public RefreshableContext {
    VANTREL_OBJECT(LevelUpManagerContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The same for the player's generals.
class GeneralLevelUpManagerContext : public RefreshableContext {
    VANTREL_OBJECT(GeneralLevelUpManagerContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Sells the experience up to the next level, or as much of it as can be bought at once.
class PurchaseLevelUpPopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(PurchaseLevelUpPopupContext)
    IntProperty Level, TargetLevel;
    StringProperty Experience;
    // How far the player is, and how far he gets with what he buys.
    FloatProperty LevelProgress, LimitProgress;
    /// Up to the next level.
    LongProperty RequiredExperience;
    IntProperty ExperienceLimit;
    BoolProperty LimitIsReached;
    /// In gold.
    LongProperty ResourceCount;

    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<Resources> _price;
};

}
