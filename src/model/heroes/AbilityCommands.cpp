#include "model/heroes/AbilityCommands.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/map/UserNoteManager.h"
#include "model/market/SessionChestCommands.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ImproveAbilityInput, Object,
    FIELD(AbilityTypeId, "i"),
    FIELD(Instant, "b"))

VANTREL_TYPE(ImproveAbilityOutput, Object, FIELD(Ability, "s"))

VANTREL_TYPE(CancelImproveAbilityInput, Object, FIELD(AbilityTypeId, "a"))

VANTREL_TYPE(CancelImproveAbilityOutput, Object,
    FIELD(CompensationOld, "c"),
    FIELD(Compensation, "o"))

VANTREL_TYPE(SaveAbilitiesInput, Object, FIELD(AbilitiesIds, "i"))

VANTREL_TYPE(ActivateAbilitiesOutput, Object,
    FIELD(Effects, "s"),
    FIELD(Troops, "t"),
    FIELD(Resources, "r"))

/// Returns the type of a dragon's ability. Throws if it doesn't exist.
static Ref<const AbilityType> RequireType(int32_t typeId) {
    auto type = DragonWrapper::GetAbilityType(typeId);
    if (!type) throw ClientLogicException(ErrorCode::Generic_InvalidObjectType, "Invalid ability type");
    return type;
}

/// Call this before the times of a research change. Returns an undo step that restores its old start and end.
static Action<UserEditGuard&> KeepResearch(const Ref<ConstructionObjInfo>& construction) {
    return [restoreTimes = Keep(*construction)](UserEditGuard& user) {
        restoreTimes(user);
        user.Dragon().OnChanged.Enqueue();
    };
}

static void RemoveAbility(UserEditGuard& user, int32_t typeId) {
    user.Dragon().Edit().Abilities.RemoveAll([&](const auto& each) { return each->TypeId == typeId; });
    user.Dragon().OnChanged.Enqueue();
}

/// Creates a command that researches the next level of a dragon's ability. If `instant` is true, the player buys the
/// level instead and gets it at once.
ImproveAbilityCmd::ImproveAbilityCmd(int32_t abilityTypeId, bool instant)
    : UserEditCmd("Dragon.ImproveAbility", MakeInput<ImproveAbilityInput>([&](auto& input) {
                      input.AbilityTypeId = abilityTypeId;
                      input.Instant = instant;
                  })) {}

/// Returns true if the dragon is researching one of these abilities. `abilities` can be null.
static bool IsAnyInResearch(const List<Ref<Ability>>& abilities) {
    return abilities && abilities.Any([](const auto& each) {
        return each->ConstructionInfo && each->ConstructionInfo->ConstructionStartTime;
    });
}

/// Checks if the player can start the research of an ability's next level, or buy this level at once. Only one research
/// runs at a time, but the player can buy a level during another research.
void ImproveAbilityCmd::Validate(const UserReadGuard& user, const Ref<ImproveAbilityInput>& input) {
    const auto& dragon = user.Dragon();
    if (input->Instant && !Features()->Dragon->InstantImprovementEnabled)
        throw ClientLogicException("InstantImprovement is disabled");
    if (!input->Instant && IsAnyInResearch(dragon.Data().Abilities))
        throw ClientLogicException(ErrorCode::DragonAbility_AbilityImprovementInProgress,
                                   "Ability improvement already in progress");
    const auto abilityType = RequireType(input->AbilityTypeId);
    _ability = dragon.GetAbility(abilityType->Id);
    _oldLevel = _ability ? _ability->Level() : 0;
    if (_oldLevel >= abilityType->LevelsCount())
        throw ClientLogicException(ErrorCode::DragonAbility_MaximumLevelReached, "Ability maximum level reached");
    _price = input->Instant ? user.Shop().GetInstantAbilityPrice(*abilityType, _oldLevel + 1)
                            : dragon.GetUpgradePrice(*abilityType);
    if (!_price || !dragon.IsEnough(*_price))
        throw ClientLogicException(ErrorCode::DragonAbility_NotEnoughAbilityPoints,
                                   "Not enough dragon points to improve Ability");
    // The first level of an ability can require other abilities. HasRequired() returns true if one of them is missing.
    const bool isOtherAbilityMissing = !_ability && dragon.HasRequired(abilityType->Id);
    if (isOtherAbilityMissing)
        throw ClientLogicException(ErrorCode::DragonAbility_RequiredAbilityMissing, "Required ability missing");
}

/// Takes the price and starts the research before the server has answered. If the player buys the level, the research
/// takes no time, so the level rises with the next update of the player's state.
void ImproveAbilityCmd::PreEdit(UserEditGuard& user, const Ref<ImproveAbilityInput>& input) {
    auto& dragon = user.Dragon();
    dragon.SubtractResources(*_price);
    AddUndo([price = _price](UserEditGuard& user) { user.Dragon().AddResources(*price); });
    if (!_ability) {
        // The player has never researched this ability, so the dragon gets it with level 0.
        _ability = New<Ability>();
        _ability->TypeId = input->AbilityTypeId;
        dragon.Edit().Abilities.Add(_ability);
        AddUndo([typeId = _ability->TypeId](UserEditGuard& user) { RemoveAbility(user, typeId); });
    }
    auto& construction = _ability->ConstructionInfo;
    if (!construction) construction = New<ConstructionObjInfo>();
    AddUndo(KeepResearch(construction));
    const DateTime start = user.Normalization().Time();
    const auto nextLevelInfo = DragonWrapper::GetAbilityType(input->AbilityTypeId)->GetLevelInfo(_oldLevel + 1);
    construction->ConstructionStartTime = start;
    construction->ConstructionFinishTime =
        input->Instant ? start : Normalizer::NormalizeTime(start + dragon.GetAbilityImprovementTime(*nextLevelInfo));
    dragon.OnChanged.Enqueue();
}

/// Stores the finish time that the server has calculated for the research.
void ImproveAbilityCmd::Edit(UserEditGuard& user, const Ref<ImproveAbilityInput>&,
                             const Ref<ImproveAbilityOutput>& output) {
    if (!output->Ability) return;
    _ability->Update(user, output->Ability);
    user.Dragon().OnChanged.Enqueue();
}

void ImproveAbilityCmd::Finish(UserEditGuard&, const Ref<ImproveAbilityInput>& input,
                               const Ref<ImproveAbilityOutput>&) {
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::DragonAbility, _price->Resources,
                                                    input->AbilityTypeId);
}

bool ImproveAbilityCmd::Undo(UserEditGuard&, const Ref<ImproveAbilityInput>&) {
    // The undo steps restore the price and the times of the research, but not the level. If the research has already
    // finished, the level is too high now. Then return true to request the complete state from the server.
    return _ability->Level() != _oldLevel;
}

CancelImproveAbilityCmd::CancelImproveAbilityCmd(int32_t abilityTypeId)
    : UserEditCmd("Dragon.CancelImproveAbility",
                  MakeInput<CancelImproveAbilityInput>([&](auto& input) { input.AbilityTypeId = abilityTypeId; })) {}

/// Checks if the research of an ability can be cancelled. This is possible only shortly after its start.
void CancelImproveAbilityCmd::Validate(const UserReadGuard& user, const Ref<CancelImproveAbilityInput>& input) {
    RequireType(input->AbilityTypeId);
    _ability = user.Dragon().GetAbility(input->AbilityTypeId);
    if (!_ability) throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Object not found");
    const auto& construction = _ability->ConstructionInfo;
    if (!construction || !construction->ConstructionStartTime)
        throw ClientLogicException(ErrorCode::DragonAbility_AbilityImprovementNotInProgress,
                                   "Ability improvement not in progress");
    const TimeSpan timeSinceStart = user.Normalization().Time() - *construction->ConstructionStartTime;
    if (timeSinceStart.TotalMinutes() >= Features()->Dragon->AbilityCancellationPeriodInMinutes)
        throw ClientLogicException(ErrorCode::Cancel_CancellationPeriodIsOver, "Cancellation period is over");
}

/// Stops the research before the server has answered. If this was the research of the first level, also removes the
/// ability, because its level is still 0.
void CancelImproveAbilityCmd::PreEdit(UserEditGuard& user, const Ref<CancelImproveAbilityInput>& input) {
    if (_ability->Level() > 0) {
        AddUndo(KeepResearch(_ability->ConstructionInfo));
        _ability->ConstructionInfo->Finish();  // only removes the times of the research and doesn't raise the level
        user.Dragon().OnChanged.Enqueue();
        return;
    }
    RemoveAbility(user, input->AbilityTypeId);
    AddUndo([ability = _ability](UserEditGuard& user) {
        user.Dragon().Edit().Abilities.Add(ability);
        user.Dragon().OnChanged.Enqueue();
    });
}

/// Gives the player back what the research has cost, as the server has calculated it. Also removes the request for help
/// with the research.
void CancelImproveAbilityCmd::Edit(UserEditGuard& user, const Ref<CancelImproveAbilityInput>& input,
                                   const Ref<CancelImproveAbilityOutput>& output) {
    // The server sends the compensation in two fields, so add both. `CompensationOld` only contains dragon points.
    // `Compensation` can contain everything that a research costs.
    user.Dragon().Edit().DragonPoints += output->CompensationOld;
    if (output->Compensation) user.Dragon().AddResources(*output->Compensation);
    const int64_t objectId = _ability->TypeId;  // abilities have no id of their own
    user.Alliance().Help().ObjectBuyCancelled(objectId, _ability->TypeId, _ability->Level());
    user.Dragon().OnChanged.Enqueue();
}

/// The player selects some of the dragon's abilities, and then activates them together. Throws if these are too many
/// abilities, or too many of the group `Vip`. Also throws while an earlier activation still works, because the player
/// can't change or activate the selection until it ends.
static void RequireSelectable(const UserReadGuard& user, const List<int32_t>& typeIds) {
    const auto settings = Features()->Dragon;
    const int32_t vipAbilityCount = typeIds.Count([](int32_t id) {
        const auto type = DragonWrapper::GetAbilityType(id);
        return type && type->GroupId == AbilityGroupId::Vip;
    });
    if (vipAbilityCount > settings->MaxActiveVipAbilitiesCount)
        throw ClientLogicException(ErrorCode::DragonActivation_ActiveVipAbilitiesLimitReached,
                                   "Active vip abilities limit reached");
    if (settings->ActiveAbilitiesLimitEnabled && typeIds.Count() > user.Dragon().Data().MaxActiveAbilities)
        throw ClientLogicException(ErrorCode::DragonActivation_ActiveAbilitiesLimitReached,
                                   "Active abilities limit reached");
    if (user.Dragon().IsActive())
        throw ClientLogicException(ErrorCode::DragonActivation_AlreadyActivated,
                                   "User can not activate abilities while ability expiration time did not pass");
}

SaveAbilitiesCmd::SaveAbilitiesCmd(const List<int32_t>& abilitiesIds)
    : UserEditCmd("Dragon.SaveAbilities",
                  MakeInput<SaveAbilitiesInput>([&](auto& input) { input.AbilitiesIds = abilitiesIds; })) {}

void SaveAbilitiesCmd::Validate(const UserReadGuard& user, const Ref<SaveAbilitiesInput>& input) {
    RequireSelectable(user, input->AbilitiesIds);
}

/// Stores the selected abilities before the server has answered.
void SaveAbilitiesCmd::PreEdit(UserEditGuard& user, const Ref<SaveAbilitiesInput>& input) {
    const auto setSelected = [](UserEditGuard& user, const Dictionary<int32_t, int32_t>& levels) {
        user.Dragon().Edit().SelectedAbilitiesLevelById = levels;
        user.Dragon().OnChanged.Enqueue();
    };
    // `SelectedAbilitiesLevelById` contains the level of each selected ability. The levels are only set when the player
    // activates the abilities. Nobody reads them before, so store the ids in their place.
    const auto selectedAbilities = input->AbilitiesIds.ToDictionary([](int32_t id) { return id; });
    AddUndo(Change(user, user.Dragon().Data().SelectedAbilitiesLevelById, selectedAbilities, setSelected));
}

static TimeSpan ActivePeriod() { return TimeSpan::FromHours(Features()->Dragon->AbilityExpirationTimeInHours); }

/// Returns how many times the player has activated the dragon's abilities today.
static int32_t CountActivationsOfToday(const UserReadGuard& user) {
    const auto& data = user.Dragon().Data();
    const DateTime today = user.Normalization().Time().Date();
    const bool isCountFromEarlierDay = data.ActivationFinishTime && *data.ActivationFinishTime - ActivePeriod() < today;
    return isCountFromEarlierDay ? 0 : data.TodayActivationCount;
}

/// Checks if the player can activate the dragon's selected abilities, which then work for a limited time. Each
/// activation costs resources of the dragon, and the number of activations per day is limited.
void ActivateAbilitiesCmd::Validate(const UserReadGuard& user) {
    const auto selected = user.Dragon().SelectedAbilities();
    RequireSelectable(user, selected ? selected : List<int32_t>::New());
    _price = user.Dragon().GetActivationPrice(selected);
    if (!user.Dragon().IsEnough(*_price))
        throw ClientLogicException(ErrorCode::DragonActivation_NotEnoughResources,
                                   "Not enough resources to activate dragon ability");
    if (const int32_t limit = Features()->Dragon->MaxActivationPerDay; CountActivationsOfToday(user) >= limit)
        throw ClientLogicException(ErrorCode::DragonActivation_ActivationPerDayLimitReached,
                                   Format("User can not activate ability more than {0} times per day", limit));
}

/// Adds the resources or troops that the player gets at once when the ability is activated. Adds nothing for abilities
/// that work as effects, because the server creates the effects.
static void AddBonus(const Ability& ability, Resources& resources, Troops& troops) {
    const auto type = ability.AbilityType();
    const auto levelInfo = type ? type->GetLevelInfo(ability.Level()) : nullptr;
    const auto bonus = levelInfo ? levelInfo->Bonus : nullptr;
    if (!bonus) return;
    switch (type->EffectTypeId) {
    case AbilityEffectTypeId::TroopsInstantly:
        if (bonus->Troops) troops.AddTroops(*bonus->Troops);
        break;
    case AbilityEffectTypeId::MoneyInstantly: resources.Money += bonus->EffectValue; break;
    case AbilityEffectTypeId::TitaniteInstantly: resources.Titanite += bonus->EffectValue; break;
    case AbilityEffectTypeId::UraniumInstantly: resources.Uranium += bonus->EffectValue; break;
    default: break;
    }
}

/// Gives the player the resources and troops that activated abilities bring at once. Both can be null. Returns the undo
/// step.
static Action<UserEditGuard&> GiveBonus(UserEditGuard& user, const Ref<Resources>& resources,
                                        const Ref<Troops>& troops) {
    if (resources) user.Resources().Add(*resources);
    const auto addedTroops = troops ? user.Troops().AddTroops(*troops, Features()->HideTroopsToBunker) : nullptr;
    return [resources, addedTroops](UserEditGuard& user) {
        if (resources) user.Resources().Subtract(*resources);
        if (addedTroops) user.Troops().RemoveTroops(*addedTroops);
    };
}

/// Stores the present level of each selected ability, because screens show these levels while the abilities are active.
/// Some abilities give the player resources or troops at once. Adds these to `resources` and `troops`.
static void ActivateSelected(UserDragonData& data, Resources& resources, Troops& troops) {
    if (!data.SelectedAbilitiesLevelById) return;
    auto levels = data.SelectedAbilitiesLevelById.Clone();
    for (const auto& ability : data.Abilities) {
        if (!levels.ContainsKey(ability->TypeId)) continue;
        levels.Set(ability->TypeId, ability->Level());
        AddBonus(*ability, resources, troops);
    }
    data.SelectedAbilitiesLevelById = levels;
}

/// Activates the dragon's selected abilities before the server has answered. Takes the price, starts the time in which
/// the abilities work, and gives the player the troops and resources that some abilities bring at once.
void ActivateAbilitiesCmd::PreEdit(UserEditGuard& user) {
    auto& data = user.Dragon().Edit();
    AddUndo([price = _price, count = data.TodayActivationCount, finish = data.ActivationFinishTime,
            selected = data.SelectedAbilitiesLevelById](UserEditGuard& user) {
        auto& data = user.Dragon().Edit();
        data.Resources->Add(*price);
        data.TodayActivationCount = count;
        data.ActivationFinishTime = finish;
        data.SelectedAbilitiesLevelById = selected;
        user.Dragon().OnChanged.Enqueue();
    });
    data.Resources->Subtract(*_price);
    data.TodayActivationCount = CountActivationsOfToday(user) + 1;
    data.ActivationFinishTime = user.Normalization().Time() + ActivePeriod();

    const auto resources = New<Resources>();
    const auto troops = New<Troops>();
    ActivateSelected(data, *resources, *troops);
    _freeStorageBefore = RewardRoom(user);
    // Edit() also calls `_takeBonusBack`, to replace the expected bonus by the bonus that the server has sent.
    _takeBonusBack = GiveBonus(user, resources, troops);
    AddUndo(_takeBonusBack);
    user.Dragon().OnChanged.Enqueue();
}

/// Called when the server has accepted the activation. PreEdit() has given the player the troops and resources that the
/// client expected. Replaces them by those from the server. Then adds the effects that the server has created for the
/// abilities. An effect can speed up running constructions or research, so their finish times are updated too.
void ActivateAbilitiesCmd::Edit(UserEditGuard& user, const Ref<ActivateAbilitiesOutput>& output) {
    _takeBonusBack(user);
    GiveBonus(user, output->Resources, output->Troops);
    if (output->Effects)
        for (const auto& effect : output->Effects) user.Effect().AddOrMergeEffect(effect);
    // Other players can see the effects too, so they are also part of the player's public data.
    AppModel::UserNotes().Update(user.Id(), user.Effect().EffectItems());
    user.Effect().UpdateDependents(user, user.Normalization().Time());
}

/// Shows the player the resources and troops that the abilities have brought at once.
void ActivateAbilitiesCmd::Finish(UserEditGuard& user, const Ref<ActivateAbilitiesOutput>& output) {
    const auto bonus = New<UserPrize>();
    bonus->Resources = output->Resources;
    bonus->Troops = output->Troops;
    if (!bonus->IsEmpty())
        user.Notifications().Enqueue(New<SessionChestReceivedNotification>(bonus, _freeStorageBefore));
}

}
