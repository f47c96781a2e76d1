// Research and selection of the dragon's abilities.

#include "base/Optional.h"
#include "core/LogManager.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/UserDragonData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

static constinit Logger Log("DragonWrapper");

// Returns null both for an unknown ID and when no abilities configuration is loaded, so callers
// have to check the result.
Ref<const AbilityType> DragonWrapper::GetAbilityType(int32_t typeId) {
    const auto configuration = StaticData::Current()->DragonAbilitiesData;
    return configuration ? configuration->GetAbilityType(typeId) : nullptr;
}

namespace {

/// An event that happens when the research of a dragon's ability ends.
class NEventAbilityFinished : public NEventOf<Ability> {
public:
    using NEventOf::NEventOf;

protected:
    /// Raises the ability's level and notifies the player. The number of abilities that the player can select together
    /// is limited. Abilities with the effect `SlotOpen` raise this limit by 1.
    void PostProcess(UserEditGuard& user, DateTime) override {
        // The level must rise before the selection is updated below, because
        // UpdateSelectedAbilities reads levels to decide which ability replaces another.
        Subject->ConstructionInfo->FinishLevel();
        const auto type = Subject->AbilityType();
        // The research still counts as finished when the type is missing from the configuration.
        // What is skipped is the notification, the extra slot and the update of the selection.
        if (!type) return Log.ErrorFormat("Ability type {0} not found", Subject->TypeId);

        user.Notifications().Enqueue(New<DragonAbilityResearchedNotification>(UserRef(user, Subject)), Time());
        auto& slotCount = user.Dragon().Edit().MaxActiveAbilities;
        const bool opensSlot = type->EffectTypeId == AbilityEffectTypeId::SlotOpen;
        // The configured maximum caps the limit: with a maximum of 3, a limit of 2 grows to 3, and
        // a further SlotOpen level leaves it at 3.
        if (opensSlot && slotCount < Features()->Dragon->MaxActiveAbilitiesCount) ++slotCount;
        user.Dragon().UpdateSelectedAbilities();  // the new level can replace a weaker ability
        user.GlobalEvents().DragonAbilityFinished(*Subject);
        user.Dragon().OnChanged.Enqueue();
    }
};

}

// Offers the next research that is due as an event, or null if there is none. With the dragon
// feature disabled nothing is offered, so finished research isn't applied until the feature is on
// again.
Ref<INEvent> EventSources::Dragon(UserEditGuard& user, DateTime time) {
    if (!user.Dragon().HasData() || !Features()->Dragon->Enabled) return nullptr;
    const auto ability =
        FindNextDueAndTime(user, user.Dragon().Data().Abilities, &ConstructionObjInfo::FinishTimeOf<Ability>, time);
    return ability ? New<NEventAbilityFinished>(ability, time) : nullptr;
}

// Returns null if the player has no abilities yet or doesn't have this one. An ability that is
// found can still be at level 0.
Ref<Ability> DragonWrapper::GetAbility(int32_t typeId) const {
    const auto& abilities = Data().Abilities;
    return abilities ? abilities.FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; }) : nullptr;
}

/// Returns the level of the dragon's ability, or 0 if the player doesn't have it.
static int32_t GetAbilityLevel(const DragonWrapper& dragon, int32_t typeId) {
    const auto ability = dragon.GetAbility(typeId);
    return ability ? ability->Level() : 0;
}

// Looks up the level after the current one, so an ability the player doesn't have is priced from
// the record of level 1. Returns null if there is no next level or it has no price. The clone lets
// the caller change the price without touching the shared configuration.
Ref<AbilityImprovementPrice> DragonWrapper::GetUpgradePrice(const AbilityType& type) const {
    const auto next = type.GetLevelInfo(GetAbilityLevel(*this, type.Id) + 1);
    return next && next->ImprovementPrice ? next->ImprovementPrice->Clone() : nullptr;
}

// A missing price counts as not affordable, so an ability at its last level gives false, not a
// free upgrade.
bool DragonWrapper::IsEnoughResourcesForUpgrade(const AbilityType& type) const {
    const auto price = GetUpgradePrice(type);
    return price && IsEnough(*price);
}

// Applies the player's current research acceleration to the configured seconds. If the
// acceleration changes later, UpdateAbilitiesAcceleration corrects the finish time of research
// already running.
TimeSpan DragonWrapper::GetAbilityImprovementTime(const AbilityTypeLevelInfo& info) const {
    return Accelerate(TimeSpan::FromSeconds(info.ImprovementSeconds),
                      EffectTypeId::DragonAbilitiesResearchAcceleration);
}

// True while the requirement is still unmet, either because the ability is missing or because its
// level is too low.
bool DragonWrapper::IsRequired(const RequiredAbility& required) const {
    const auto ability = GetAbility(required.AbilityTypeId);
    return !ability || ability->Level() < required.RequiredLevel;
}

// Returns the requirements that are still unmet. An empty list means that nothing blocks the
// research, while null means that the type is unknown.
List<Ref<const RequiredAbility>> DragonWrapper::GetRequiredAbilities(int32_t typeId) const {
    const auto type = GetAbilityType(typeId);
    if (!type) return nullptr;
    if (!type->RequiredAbilities) return List<Ref<const RequiredAbility>>::New();
    return type->RequiredAbilities.Where([this](const auto& required) { return IsRequired(*required); });
}

// An unknown type counts as blocked, so that null from GetRequiredAbilities isn't mistaken for
// having no requirements.
bool DragonWrapper::HasRequired(int32_t typeId) const {
    const auto required = GetRequiredAbilities(typeId);
    return !required || required.Count() > 0;
}

bool DragonWrapper::CanResearchAbilityNow() const {
    const auto& abilities = Data().Abilities;
    const auto configuration = StaticData::Current()->DragonAbilitiesData;
    // A single research in progress blocks the others, whatever the player can afford.
    if (!HasData() || !configuration || (abilities && abilities.Any(&Ability::IsInProgress))) return false;
    return configuration->AbilityTypes.Any([this](const auto& type) { return IsEnoughResourcesForUpgrade(*type); });
}

void DragonWrapper::UpdateAbilitiesAcceleration(DateTime time) {
    const auto& data = GameData().DragonData;
    if (!data || !Features()->Dragon->Enabled) return;
    // The old value is needed after the field is overwritten, because the correction below
    // converts finish times from the old acceleration to the new one.
    const double oldAcceleration = data->ResearchAcceleration;
    const double newAcceleration = Owner().Effect().GetPowerEffect(EffectTypeId::DragonAbilitiesResearchAcceleration);
    if (newAcceleration == oldAcceleration) return;
    // Stored even if no research is running. Otherwise the next call would see the same difference
    // again and correct the finish times a second time.
    data->ResearchAcceleration = newAcceleration;
    if (!data->Abilities) return;
    for (const auto& ability : data->Abilities) {
        const auto& construction = ability->ConstructionInfo;
        // Abilities that aren't being researched lack one of these times and have nothing to
        // correct. The check also makes it valid to dereference the finish time below.
        const bool isInResearch =
            construction && construction->ConstructionStartTime && construction->ConstructionFinishTime;
        if (!isInResearch) continue;
        construction->ConstructionFinishTime = ConstructionData::GetCorrectedFinishTime(
            *construction->ConstructionFinishTime, oldAcceleration, newAcceleration, time);
    }
}

// Selected abilities.

bool DragonWrapper::IsActive() const { return Known(Data().ActivationFinishTime) > GameData().NormalizationTime; }

// Returns the IDs without their levels, or null if no selection is stored.
List<int32_t> DragonWrapper::SelectedAbilities() const {
    const auto& selected = Data().SelectedAbilitiesLevelById;
    return selected ? selected.Keys() : nullptr;
}

/// Returns the price for activating these abilities together. `typeIds` can be null. Abilities that the dragon doesn't
/// have cost nothing.
Ref<DragonResources> DragonWrapper::GetActivationPrice(const List<int32_t>& typeIds) const {
    // The result is never null: without a selection or abilities it is an empty price.
    auto price = New<DragonResources>();
    if (!typeIds || !Data().Abilities) return price;
    // Walking through the dragon's abilities instead of `typeIds` means that an ID listed twice is
    // still charged once, and that an ID the dragon lacks is ignored.
    for (const auto& ability : Data().Abilities) {
        if (!typeIds.Contains(ability->TypeId)) continue;
        const auto type = ability->AbilityType();
        const auto levelInfo = type ? type->GetLevelInfo(ability->Level()) : nullptr;
        if (levelInfo && levelInfo->ActivationPrice) price->Add(*levelInfo->ActivationPrice);
    }
    return price;
}

/// Leaves out abilities that have nothing to activate. For example, those of the group `Slot` only let the player
/// select one more ability.
List<Ref<Ability>> DragonWrapper::GetActivatableAbilities(bool checkIfHidden) const {
    const auto& abilities = Data().Abilities;
    if (!abilities) return List<Ref<Ability>>::New();
    return abilities.Where([&](const auto& ability) {
        const auto type = ability->AbilityType();
        // An ability can exist at level 0, before its first level is finished, and then has no
        // effect to activate.
        if (!type || ability->Level() == 0) return false;
        if (type->EffectTypeId == AbilityEffectTypeId::None || type->GroupId == AbilityGroupId::Slot) return false;
        const auto& betterAbilityId = type->HidesByAbilityId;
        // Owning the better ability isn't enough; it needs at least level 1. If ability 5 is
        // hidden by ability 9, then 5 stays in the list while 9 is at level 0 and drops out once 9
        // reaches level 1. Passing false for `checkIfHidden` keeps both.
        const bool isReplaced = checkIfHidden && betterAbilityId && GetAbilityLevel(*this, *betterAbilityId) > 0;
        return !isReplaced;
    });
}

/// Does nothing while the selected abilities are active, because the selection can't change then.
void DragonWrapper::UpdateSelectedAbilities() {
    // Checked before Edit() is called, so the data isn't opened for editing when there is nothing
    // to update.
    if (IsActive() || !SelectedAbilities()) return;
    auto& selectedLevels = Edit().SelectedAbilitiesLevelById;
    for (const int32_t id : selectedLevels.Keys()) {
        const auto type = GetAbilityType(id);
        if (!type || !type->HidesByAbilityId) continue;
        const int32_t betterAbilityId = *type->HidesByAbilityId;
        const int32_t betterAbilityLevel = GetAbilityLevel(*this, betterAbilityId);
        if (betterAbilityLevel == 0) continue;  // not researched
        selectedLevels.Remove(id);
        // The entry takes the better ability's own level, not that of the ability it replaces. For
        // example, if 5 is selected at level 4 and is hidden by 9 at level 1, the entry 5 → 4
        // becomes 9 → 1.
        selectedLevels.Set(betterAbilityId, betterAbilityLevel);
    }
}

}
