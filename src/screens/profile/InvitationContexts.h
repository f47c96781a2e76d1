#pragma once

#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

enum class AchievementTypeId : int32_t;

/// What the player gets for friends who came so far, and how many have.
class ViralityInfoBlockContext : public SimpleContext {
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
    int32_t _levelToRead = 1;
};

/// Another game, with a reward for those who try it.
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

/// Leads there from other screens.
class CrossPromoButtonContext : public RefreshableContext {
    VANTREL_OBJECT(CrossPromoButtonContext)
    BoolProperty IsActive;

    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// What invitations bring, and a link to send.
class ViralityInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(ViralityInfoTabContext)
public:
    /// On a screen of its own there is room for more text.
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
