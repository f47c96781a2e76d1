#include "screens/dragon/DragonBonusContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/army/Troops.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/ShowMessage.h"
#include "screens/dragon/DragonHelpers.h"
#include "screens/forms/FeatureStates.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

static constinit Logger Log("DragonBonusListItemContext");

VANTREL_TYPE(DragonBonusListItemContext, Context,
    FIELD(AbilityState), FIELD(AbilityId), FIELD(Name), FIELD(IsVip), FIELD(Level), FIELD(EffectTypeId),
    FIELD(BonusValue), METHOD(OnOpenAbility))
VANTREL_TYPE(DragonBonusSelectionListItemContext, DragonBonusListItemContext,
    FIELD(TroopName), FIELD(ActivationPrice), FIELD(IsSelected), FIELD(IsLocked), METHOD(OnSelectCallback))

/// Returns true if this effect gives a number of slots, troops or resources. All other effects are percentages.
static bool IsAmount(AbilityEffectTypeId effect) {
    using enum AbilityEffectTypeId;
    return effect == SlotOpen || effect == TroopsInstantly || effect == MoneyInstantly || effect == TitaniteInstantly ||
           effect == UraniumInstantly;
}

/// Shows an ability with its bonus, or a slot that is empty or locked.
void DragonBonusListItemContext::Set(const UserReadGuard& user, const State& state) {
    const auto ability = state.IsLocked ? nullptr : user.Dragon().GetAbility(state.TypeId);
    auto abilityState = ability ? DragonAbilityState::Selected : DragonAbilityState::Empty;
    if (state.IsLocked) abilityState = DragonAbilityState::Locked;
    AbilityState.Set(abilityState);
    const auto type = ability ? ability->AbilityType() : nullptr;
    if (ability && !type) Log.ErrorFormat("There is no type of the dragon's ability {0}", state.TypeId);
    AbilityId.Set(type ? type->Id : 0);
    IsVip.Set(type && type->GroupId == AbilityGroupId::Vip);
    EffectTypeId.Set(type ? static_cast<int32_t>(type->EffectTypeId) : 0);
    if (!type) {
        Name.Set("");
        Level.Set(0);
        BonusValue.Set("");
        BonusTroopId = 0;
        return;
    }
    Name.Set(LocalizedText::TextOf(type->Name));
    Level.Set(state.Level.value_or(ability->Level()));
    ShowBonus(*type);
}

/// Shows the bonus that the ability gives at the level `Level`. It is a percentage, an amount of resources, or a number
/// of slots or troops.
void DragonBonusListItemContext::ShowBonus(const AbilityType& type) {
    const auto info = type.GetLevelInfo(Level);
    const auto bonus = info ? info->Bonus : nullptr;
    if (type.EffectTypeId != AbilityEffectTypeId::TroopsInstantly) {
        BonusTroopId = 0;
        BonusValue.SetFormat(IsAmount(type.EffectTypeId) ? "+{0}" : "+{0}%", bonus ? bonus->EffectValue : 0);
        return;
    }
    // The effect `TroopsInstantly` gives the player troops of one type, so the list contains only one pair of type and
    // count.
    const auto troops = bonus && bonus->Troops ? bonus->Troops->CountByType.FirstOrDefault() : Troops::Counts::Pair();
    BonusTroopId = troops.Key;
    BonusValue.SetFormat("+{0}", troops.Value);
}

/// Opens the ability in this slot. If the slot is empty, opens the selection of abilities. While the dragon is active,
/// the selection can't change, so shows a message instead.
void DragonBonusListItemContext::OnOpenAbility() {
    if (AbilityId > 0) return AppViewModel::Forms()->Open(New<DragonAbilityInfoState>(AbilityId));
    // The dragon unlocks slots by learning abilities, so open the tree of abilities.
    if (AbilityState == DragonAbilityState::Locked) return DragonHelpers::OpenDragon(DragonTab::AbilitiesTree);
    if (AppModel::ReadUser().Dragon().IsActive()) return ShowMessage("forms-dragonInfo-chooseLater");
    DragonHelpers::OpenSelectAbilitiesForm();
}

void DragonBonusSelectionListItemContext::Set(const UserReadGuard& user, const State& state) {
    DragonBonusListItemContext::Set(user, state);
    const auto troop = BonusTroopId > 0 ? StaticData::GetObjectType(BonusTroopId) : nullptr;
    TroopName.Set(troop ? LocalizedText::TextOf(troop->Name) : String(""));
    ActivationPrice->Set(user.Dragon().GetActivationPrice({state.TypeId}));
}

}
