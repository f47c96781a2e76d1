#pragma once

#include "screens/forms/GeneralsStates.h"
#include "screens/generals/GeneralCardContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

enum class GeneralRank : int32_t;

/// Announces a new general, or an improvement of a general.
class GeneralActivityPopupContext : public PopupContext<GeneralActivityState> {
    VANTREL_OBJECT(GeneralActivityPopupContext)
    StringProperty Title;
    Child<GeneralItemContext> General;
    /// During some events, the player gets this reward when a general reaches the highest level.
    Child<ResourcesContext> Reward;

protected:
    void Set() override;
};

class GeneralSkillLevelUpPopupContext : public PopupContext<GeneralSkillLevelUpState> {
    VANTREL_OBJECT(GeneralSkillLevelUpPopupContext)
    StringProperty GeneralName;
    Child<GeneralSkillContext> Skill;

protected:
    void Set() override;
};

/// Lets the player revive a dead general immediately instead of waiting.
class GeneralBusyPopupContext : public PopupContextRefreshable<GeneralBusyState> {
    VANTREL_OBJECT(GeneralBusyPopupContext)
    Child<GeneralItemContext> General;
    Child<ResourcesContext> Price;
    bool HasReviveItems = false;
    /// True if the shop has an offer with items that revive generals.
    BoolProperty IsAvailableInPack;

    void OnRevive();
    void TryOpenBankOffer();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The reward for generals of one rank. During an event, the player gets it when such a general reaches the highest
/// level.
class GeneralsEventRewardItem : public Context {
    VANTREL_OBJECT(GeneralsEventRewardItem)
    StringProperty Rank;
    Child<ResourcesContext> Reward;

    void Set(const UserReadGuard& user, GeneralRank rank);
};

class GeneralsEventInfoPopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(GeneralsEventInfoPopupContext)
    Child<ContextList<GeneralsEventRewardItem>> Rewards;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// Lets the player refill the energy for fights against monsters immediately instead of waiting.
class RefreshGeneralEnergyPopupContext : public PopupContextRefreshable<RefreshGeneralEnergyState> {
    VANTREL_OBJECT(RefreshGeneralEnergyPopupContext)
    StringProperty Title;  // says whether the energy is sufficient for an attack
    Child<ResourcesContext> Price;
    StringProperty FullRefreshTime;

    void OnRefreshClick();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

}
