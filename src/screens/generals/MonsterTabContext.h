#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/generals/GeneralsHelper.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class UserMonster;

/// A monster that can be fought.
class MonsterLocationContext : public SimpleContext {
    VANTREL_OBJECT(MonsterLocationContext)
    StringProperty Name;
    IntProperty Level, HpLeft, HpMax, HitPrice;
    DoubleProperty Life;
    Child<MonsterAvatarContext> Avatar;

    void Set(const Ref<UserMonster>& monster);
    void OnSendGeneral() { GeneralsHelper::SendGeneralOnMonster(_id, false); }

private:
    int64_t _id = 0;
};

/// Generals learn more for a while.
class GeneralsXPBoostContext : public RefreshableContext {
    VANTREL_OBJECT(GeneralsXPBoostContext)
    /// In percent; 0 without one.
    DoubleProperty GeneralXpBooct;
    StringProperty BoostEffectDuration;

    void OnGetBonusClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Monsters that generals can fight, for energy that comes back.
class MonsterTabContext : public RefreshableContext {
    VANTREL_OBJECT(MonsterTabContext)
    Child<ContextList<MonsterLocationContext>> Items;
    Child<DropDownContext> DropDownMenu;
    IntProperty CurrentEnergyPoints, MaxEnergyPoints;
    Child<ResourcesContext> EnergyRefillPrice;
    BoolProperty IsEnergyFull;
    /// Items can bring more than there is room for.
    BoolProperty IsEnergyAboveMaximum;
    /// Items of the player's that refill it.
    IntProperty RefillItemsCount;
    /// Their button keeps its place once there were some: the next tap isn't meant to pay.
    BoolProperty KeepsRefillItems;
    StringProperty NextEnergyPointTime;
    Child<GeneralsXPBoostContext> XpBoost;

    void OnRefill();
    void OnRefillByItem();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

}
