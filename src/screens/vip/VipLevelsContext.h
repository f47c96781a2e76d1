#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/VipStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Something that a VIP level brings.
class VipStatusBonusItemContext : public SimpleContext {
    VANTREL_OBJECT(VipStatusBonusItemContext)
public:
    struct Params {
        const char* Picture;
        const char* Explanation;  // key of a text
        String Counter;           // "" for what is there or not
    };
    StringProperty Picture, Explanation, BonusCounter;

    static List<Params> GetAll(const VipLevelInfo& level);
    void Set(const Params& params);
};

/// A level in the list. A tap shows what it brings.
class VipStatusLevelItemContext : public SimpleContext {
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
    StringProperty NotEnoughPoints;  // "" when there are enough
    BoolProperty ShowBonuses;
    Child<ContextList<VipStatusBonusItemContext>> Bonuses;

    void Set(const Params& params);
    void OnItemClickHandler() { _onClick(Level); }

private:
    Action<int32_t> _onClick;
};

/// All VIP levels.
class VipStatusExplanationContext : public FormContext<VipStatusExplanationState> {
    VANTREL_OBJECT(VipStatusExplanationContext)
    Child<ContextList<VipStatusLevelItemContext>> VipStatusLevels;
    IntProperty ScrollToIndex{-1};  // to the open level
    TriggerProperty Trigger;        // once more
    BoolProperty VipStatusActive, CanActivate;
    Child<CountdownTimerContext> StatusActivationTime;

    void GetPointsHandler();
    void ActivateStatusHandler();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Or closes it when it is open.
    void OpenLevel(int32_t level);
    void ShowOpenLevel();

    int32_t _openLevel = 0;
};

/// Congratulates on a new VIP level.
class VipLevelUpContext : public PopupContext<VipLevelUpState> {
    VANTREL_OBJECT(VipLevelUpContext)
    StringProperty LevelText, Text;
    Child<ContextList<VipStatusBonusItemContext>> Bonuses;

    void OnClose() { Close(true); }
    void ExplanationVipStatusCurrentLevelClickHandler();

protected:
    void Set() override;
};

}
