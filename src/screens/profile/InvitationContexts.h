#pragma once

#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

enum class AchievementTypeId : int32_t;

/// Shows how many invited friends have reached a goal, for example level 15, and the player's reward for this.
class ViralityInfoBlockContext : public Context {
    VANTREL_OBJECT(ViralityInfoBlockContext)
public:
    struct State {
        AchievementTypeId TypeId;
        String Title;
        String PromoText;
        String TargetText;
        int32_t Quantity;
    };
    StringProperty BlockTitle, PromoText, TargetText, RewardButtonText;
    IntProperty FriendsQuantity;
    BoolProperty CanGetReward;
    Child<ContextList<TrophyItemContext>> Reward;

    void Set(const UserReadGuard& user, const State& state);
    void OnGetRewardClick();

private:
    AchievementTypeId _typeId{};
    int32_t _levelToClaim = 1;  // the level whose reward the player collects next
};

/// A popup that advertises another game. Players who try it get a reward.
class CrossPromoPopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(CrossPromoPopupContext)
public:
    BoolProperty IsActive;
    StringProperty ImageUrl, Text;
    Child<ContextList<TrophyItemContext>> Rewards;

    void OnClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// A button on other screens that opens `CrossPromoPopupContext`.
class CrossPromoButtonContext : public RefreshableContext {
    VANTREL_OBJECT(CrossPromoButtonContext)
    BoolProperty IsActive;

    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The tab that explains the rewards for inviting friends, with buttons for collecting them.
class ViralityInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(ViralityInfoTabContext)
public:
    /// `isForm` is true on the screen for inviting friends, which has room for long titles. It is false in the
    /// settings.
    explicit ViralityInfoTabContext(bool isForm) : _isForm(isForm) {}
    ViralityInfoTabContext() = default;

    Child<ViralityInfoBlockContext> FirstInfoBlock, SecondInfoBlock;
    Child<CrossPromoButtonContext> CrossPromo;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    const bool _isForm = false;
};

}
