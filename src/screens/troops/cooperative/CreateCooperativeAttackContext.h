#pragma once

#include "base/TimeSpan.h"
#include "screens/controls/InputControls.h"
#include "screens/troops/sending/TroopsSendingContext.h"

namespace vantrel {

class BlackMarketItem;
class ScheduleCooperativeAttackInput;
enum class BlackMarketItemId : int32_t;

/// The bonus for a new joint attack. There are two kinds of items that give a bonus. The first kind strengthens only
/// one attack. The second kind strengthens all joint attacks of the player for a limited time, and is called an effect.
/// An attack can have only one bonus, so an item of the first kind replaces the effect for this attack.
class CooperativeAttackBonusContext : public RefreshableContext {
    VANTREL_OBJECT(CooperativeAttackBonusContext)
public:
    BoolProperty HasActiveEffect;  // true for both kinds of bonuses
    /// True if the player can select another bonus.
    BoolProperty HasOtherBonuses;
    IntProperty BonusPower;  // in percent
    StringProperty EffectDuration;
    /// The id of the item that strengthens only this attack. 0 if the player has selected none.
    int32_t SimpleItemId = 0;

    /// Returns the remaining time of the effect that strengthens all attacks. Returns null if there is no such effect,
    /// or if the player has selected an item for this attack instead.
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

    List<Ref<const BlackMarketItem>> _otherBonuses = List<Ref<const BlackMarketItem>>::New();
};

/// The screen where the player starts a joint attack. The player's troops wait until the allies have sent theirs. Then
/// all troops leave together.
class CreateCooperativeAttackContext : public TroopsSendingContext {
    VANTREL_OBJECT(CreateCooperativeAttackContext)
public:
    StringProperty AttackDescription{""};
    IntProperty AttackDescriptionLimit;
    Child<CooperativeAttackBonusContext> AttackBonus;
    // The upkeep of the selected troops, together with its limit. `AttackConsumption` has the limit for the troops of
    // all members, and `SingleConsumption` has the limit for the player's own troops.
    StringProperty AttackConsumption, SingleConsumption;
    /// The time that the allies have for sending their troops.
    Child<DropDownContext> TroopsCollectingDuration;

    void OnClickSendTroops() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshParameters(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                           const Ref<Troops>& bunkerTroops, double consumption) override;

private:
    int32_t CollectingMinutes() const;
    /// If the player may no longer attack the target, informs the player, closes the screen and returns true.
    bool CloseIfForbidden(const UserReadGuard& user);
    Ref<ScheduleCooperativeAttackInput> DescribeAttack() const;
    void OnSuccessfulAttackCreation();

};

}
