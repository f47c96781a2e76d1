#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/generals/GeneralsHelper.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class UserMonster;

/// A row for a monster that generals can fight.
class MonsterLocationContext : public Context {
    VANTREL_OBJECT(MonsterLocationContext)
    StringProperty Name;
    IntProperty Level, HpLeft, HpMax, HitPrice;
    DoubleProperty Life;
    Child<MonsterAvatarContext> Avatar;

    void Set(const Ref<UserMonster>& monster);
    void OnSendGeneral() { GeneralsHelper::SendGeneralOnMonster(_id, /*fromGlobalMap=*/false); }

private:
    int64_t _id = 0;
};

/// Shows an effect that gives generals more experience for a limited time.
class GeneralsXPBoostContext : public RefreshableContext {
    VANTREL_OBJECT(GeneralsXPBoostContext)
    /// The additional experience in percent, or 0 if no effect is active.
    DoubleProperty GeneralXpBoost;
    StringProperty BoostEffectDuration;

    void OnGetBonusClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The tab with monsters that generals can fight. Each fight costs energy, which refills over time.
class MonsterTabContext : public RefreshableContext {
    VANTREL_OBJECT(MonsterTabContext)
    Child<ContextList<MonsterLocationContext>> Items;
    Child<DropDownContext> DropDownMenu;
    IntProperty CurrentEnergyPoints, MaxEnergyPoints;
    Child<ResourcesContext> EnergyRefillPrice;
    BoolProperty IsEnergyFull;
    /// True if the energy is above its normal limit. Items can cause this.
    BoolProperty IsEnergyAboveMaximum;
    /// The number of the player's items that refill energy.
    IntProperty RefillItemsCount;
    /// If true, the button for refilling energy with items stays visible after the last item was used. Otherwise the
    /// button for paying would take its place, and the player could tap it by mistake.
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
