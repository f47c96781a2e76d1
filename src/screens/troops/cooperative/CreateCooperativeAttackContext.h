#pragma once

#include "base/TimeSpan.h"
#include "screens/controls/InputControls.h"
#include "screens/troops/sending/TroopsSendingContext.h"

namespace vantrel {

class BlackMarketItem;
class ScheduleCooperativeAttackInput;
enum class BlackMarketItemId : int32_t;

/// What makes a new joint attack stronger: an item that goes with it, or else what works for all of the player's.
class CooperativeAttackBonusContext : public RefreshableContext {
    VANTREL_OBJECT(CooperativeAttackBonusContext)
public:
    BoolProperty HasActiveEffect;
    /// There are others to choose.
    BoolProperty HasOtherBonuses;
    IntProperty BonusPower;  // in percent
    StringProperty EffectDuartion;
    /// The item that goes with it; 0 for none.
    int32_t SimpleItemId = 0;

    /// Of what works for all; absent when that doesn't count.
    std::optional<TimeSpan> EffectTimeLeft(const UserReadGuard& user) const;
    void SetItemsIdAndRefresh(int32_t itemId);
    void ResetBonus() { SetItemsIdAndRefresh(0); }
    void OnGetBonusClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Use(const Ref<const BlackMarketItem>& item);

    List<Ref<const BlackMarketItem>> _bonuses = List<Ref<const BlackMarketItem>>::New();
};

/// Starts a joint attack: the player's troops wait for those of his allies, then all leave together.
class CreateCooperativeAttackContext : public TroopsSendingContext {
    VANTREL_OBJECT(CreateCooperativeAttackContext)
public:
    StringProperty AttackDescription{""};
    IntProperty AttackDescriptionLimit;
    Child<CooperativeAttackBonusContext> AttackBonus;
    // The upkeep of the chosen troops, and what there is room for.
    StringProperty AttackConsumption, SingleConsumption;
    /// How long the allies have.
    Child<DropDownContext> TroopsCollectingDuration;

    void OnClickSendTroops() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshParameters(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                           const Ref<Troops>& bunkerTroops, double consumption) override;

private:
    int32_t CollectingMinutes() const;
    /// The player may no longer attack that. He is told.
    bool CloseIfForbidden(const UserReadGuard& user);
    Ref<ScheduleCooperativeAttackInput> DescribeAttack() const;
    void OnSuccessfulAttackCreation();

};

}
