#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/VipStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A bonus of a VIP level.
class VipStatusBonusItemContext : public Context {
    VANTREL_OBJECT(VipStatusBonusItemContext)
public:
    struct Params {
        const char* Picture;
        const char* Explanation;  // key of a localized text
        String Counter;           // "" if the bonus has no amount
    };
    StringProperty Picture, Explanation, BonusCounter;

    static List<Params> GetAll(const VipLevelInfo& level);
    void Set(const Params& params);
};

/// A row for a VIP level. A tap shows its bonuses.
class VipStatusLevelItemContext : public Context {
    VANTREL_OBJECT(VipStatusLevelItemContext)
public:
    struct Params {
        Ref<const VipLevelInfo> Level;
        int32_t CurrentLevel;
        int32_t Points;
        Action<int32_t> OnClick;
    };
    IntProperty Level;
    BoolProperty CurrentLevel, AchievedLevel;
    StringProperty LevelWithPoints;
    StringProperty NotEnoughPoints;  // "" if the player has enough points
    BoolProperty ShowBonuses;
    Child<ContextList<VipStatusBonusItemContext>> Bonuses;

    void Set(const Params& params);
    void OnItemClickHandler() { _onClick(Level); }

private:
    Action<int32_t> _onClick;
};

/// The screen with all VIP levels.
class VipStatusExplanationContext : public FormContext<VipStatusExplanationState> {
    VANTREL_OBJECT(VipStatusExplanationContext)
    Child<ContextList<VipStatusLevelItemContext>> VipStatusLevels;
    IntProperty ScrollToIndex{-1};  // index of the expanded level
    TriggerProperty Trigger;        // scrolls there again
    BoolProperty VipStatusActive, CanActivate, MaxLevelAchieved;
    Child<CountdownTimerContext> StatusActivationTime;

    void GetPointsHandler();
    void ActivateStatusHandler();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Expands a level. If it is already expanded, collapses it.
    void OpenLevel(int32_t level);
    void ShowOpenLevel();

    int32_t _openLevel = 0;
};

/// Congratulates the player on a new VIP level.
class VipLevelUpContext : public PopupContext<VipLevelUpState> {
    VANTREL_OBJECT(VipLevelUpContext)
    StringProperty LevelText, Text;
    Child<ContextList<VipStatusBonusItemContext>> Bonuses;

    void OnClose() { CloseImmediately(); }
    void ExplanationVipStatusCurrentLevelClickHandler();

protected:
    void Set() override;
};

}
