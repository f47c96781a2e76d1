#pragma once

#include "screens/forms/GeneralsStates.h"
#include "screens/generals/GeneralCardContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

enum class GeneralRank : int32_t;

/// What has become of a general.
class GeneralActivityPopupContext : public PopupContext<GeneralActivityState> {
    VANTREL_OBJECT(GeneralActivityPopupContext)
    StringProperty Title;
    Child<GeneralItemContext> General;
    /// During an event, for the last level.
    Child<ResourcesContext> Reward;

protected:
    void Set() override;
};

/// One of his skills has grown.
class GeneralSkillLevelUpPopupContext : public PopupContext<GeneralSkillLevelUpState> {
    VANTREL_OBJECT(GeneralSkillLevelUpPopupContext)
    StringProperty GeneralName;
    Child<GeneralSkillContext> Skill;

protected:
    void Set() override;
};

/// Revives a general, until he is alive by himself.
class GeneralBusyPopupContext : public PopupContextRefreshable<GeneralBusyState> {
    VANTREL_OBJECT(GeneralBusyPopupContext)
    Child<GeneralItemContext> General;
    Child<ResourcesContext> Price;
    /// The player has items for it.
    bool HasReviveItems = false;
    /// The bank sells them in an offer.
    BoolProperty IsAvailableInPack;

    void OnRevive();
    void TryOpenBankOffer();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// What a general brings who reaches the last level of his rank during an event.
class GeneralsEventRewardItem : public SimpleContext {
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

/// Refills the energy for monsters, until it is full by itself.
class RefreshGeneralEnergyPopupContext : public PopupContextRefreshable<RefreshGeneralEnergyState> {
    VANTREL_OBJECT(RefreshGeneralEnergyPopupContext)
    StringProperty Title;  // whether there is enough for an attack
    Child<ResourcesContext> Price;
    StringProperty FullRefreshTime;

    void OnRefreshClick();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

}
