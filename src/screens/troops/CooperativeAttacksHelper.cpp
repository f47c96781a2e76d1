#include "screens/troops/CooperativeAttacksHelper.h"

#include <algorithm>
#include <cmath>

#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/SessionManager.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectCommands.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/map/LocationNote.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/controls/AllianceEmblemContext.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/TroopsStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/purchase/ReplacementAlertContext.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

static constinit Logger Log("CooperativeAttacksHelper");

using Slots = List<Ref<CooperativeAttackSlot>>;

String CooperativeAttacksHelper::GetCreationAlert(const UserReadGuard& user) {
    if (user.Alliance().HasAlliance() && user.Alliance().DeletionInProgress())
        return Localized("forms-createJointAttack-allianceTerminationInProgress");
    if (user.Alliance().CooperativeAttack().GetAvailableAttacksCount() < 1)
        return Localized("forms-createJointAttack-attacksLimitReached");
    return nullptr;
}

bool CooperativeAttacksHelper::CheckIfUserCanCreateAttack(const UserReadGuard& user) {
    const auto& settings = Features()->Unit->CooperativeAttack;
    const auto& alliance = user.Alliance();
    return settings && settings->Enabled && settings->ScheduledAttackEnabled && alliance.HasAlliance() &&
           alliance.Permissions().HasPermission(AlliancePermissionType::CooperativeAttackInitiation) &&
           !alliance.UserIsTrial();
}

bool CooperativeAttacksHelper::CheckIfCanRemoveAttack(const UserReadGuard& user, int64_t initiatorId) {
    return user.Alliance().UserRankId() == AllianceMemberRankId::Leader || initiatorId == user.Id();
}

bool CooperativeAttacksHelper::SetAllianceEmblem(const LocationNote& location, AllianceEmblemContext& emblem) {
    std::optional<int64_t> allianceId;
    if (location.TowerInfo && location.OccupantAllianceId)
        allianceId = location.OccupantAllianceId;
    else if (location.CityInfo)
        allianceId = location.CityInfo->AllianceId;
    const auto alliance = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    if (alliance) emblem.Set(alliance->Logo, alliance->Id, alliance->Name);
    return alliance != nullptr;
}

/// Adds up the strength and the upkeep of all troops in a joint attack. Also counts their generals by element. Each
/// general has the element rock, paper or scissors.
CooperativeAttacksHelper::CooperativeAttackData CooperativeAttacksHelper::GetCooperativeAttackData(const Slots& slots) {
    CooperativeAttackData sum;
    for (const auto& slot : slots) {
        const auto& troops = slot->TroopsInfo;
        if (!troops) continue;
        sum.Offence += troops->AttackPower;
        sum.Defence += troops->DefencePower;
        sum.Consumption += std::abs(troops->MoneyConsumption);
        if (troops->Element == GeneralElement::Rock) ++sum.Rocks;
        if (troops->Element == GeneralElement::Paper) ++sum.Papers;
        if (troops->Element == GeneralElement::Scissors) ++sum.Scissors;
    }
    return sum;
}

std::optional<CooperativeAttacksHelper::Power> CooperativeAttacksHelper::GetTotalPowerParams(const UserReadGuard& user,
                                                                                             Id initiatorId, Id ownerId,
                                                                                             Id attackId) {
    if (!attackId || !initiatorId) return {};
    const auto& attacks = user.Alliance().CooperativeAttack();
    const auto sumOwnerSlots = [&](const auto& attack) -> Power {
        const auto troops = GetCooperativeAttackData(attack->Slots.Where(
            [&](const Ref<CooperativeAttackSlot>& slot) { return ownerId && slot->UserId == ownerId; }));
        // The bonus increases only the strength in attack, not in defence.
        const double bonusPercent = GetActiveBonus(user, attack->BuffUsed, attack->BuffExpirationTime);
        return {.Attack = troops.Offence * (1 + bonusPercent / 100), .Defence = troops.Defence};
    };
    // The player's own attacks and the attacks of other members are in two lists, so search both.
    const auto ownAttack = *initiatorId == user.Id() ? attacks.FindUserCooperativeAttack(*attackId) : nullptr;
    if (ownAttack) return sumOwnerSlots(ownAttack);
    if (const auto attack = attacks.FindAllianceCooperativeAttack(*initiatorId, *attackId))
        return sumOwnerSlots(attack);
    Log.Error("No cooperative attack data");
    return {};
}

/// Returns no limit if the client doesn't know the attack.
Limit CooperativeAttacksHelper::GetLeftConsumption(const UserReadGuard& user, int64_t initiatorId, int64_t attackId) {
    const auto& attacks = user.Alliance().CooperativeAttack();
    const auto getRemainingUpkeep = [](const auto& attack) {
        return Limit::From(attack->MaxConsumption).Left(std::ceil(GetCooperativeAttackData(attack->Slots).Consumption));
    };
    const auto ownAttack = initiatorId == user.Id() ? attacks.FindUserCooperativeAttack(attackId) : nullptr;
    if (ownAttack) return getRemainingUpkeep(ownAttack);
    const auto attack = attacks.FindAllianceCooperativeAttack(initiatorId, attackId);
    return attack ? getRemainingUpkeep(attack) : Limit();
}

/// In a joint attack, there is one limit for the troops of each player, and one for all troops together. The lower one
/// applies.
Limit CooperativeAttacksHelper::GetConsumptionLimit(const UserReadGuard& user, const TroopsFilterSettings& march) {
    const auto& attackId = march.CooperativeAttackId;
    const bool startsJointAttack = march.IsCooperativeAttack && !attackId;
    if (startsJointAttack) {
        const auto limits = user.Technologies().GetArmySizeLimit();
        return Limit::Stricter(limits.SinglePvpLimit, limits.CooperativeAttackLimit);
    }
    const auto armyLimit = user.Units().GetTroopsLimitConsumption(*march.TargetId, march.MapObjTypeId);
    if (!attackId) return armyLimit;
    // The troops that the player has already sent to this attack count too. Upkeep is stored as a negative amount of
    // money.
    const double sentUpkeep = -user.Units().GetUserUnitsConsumption(*march.TargetId, *attackId)->Money;
    return Limit::Stricter(armyLimit.Left(std::ceil(sentUpkeep)),
                           GetLeftConsumption(user, *march.TargetId, *attackId));
}

Slots CooperativeAttacksHelper::GetSlots(const UserReadGuard& user, int64_t initiatorId, int64_t attackId) {
    const auto& attacks = user.Alliance().CooperativeAttack();
    if (const auto attack = attacks.FindAllianceCooperativeAttack(initiatorId, attackId)) return attack->Slots;
    const auto own = initiatorId == user.Id() ? attacks.FindUserCooperativeAttack(attackId) : nullptr;
    return own ? own->Slots : Slots::New();
}

bool CooperativeAttacksHelper::CheckIfUserInAttack(const UserReadGuard& user, int64_t initiatorId, int64_t attackId) {
    return GetSlots(user, initiatorId, attackId).Any([&](const Ref<CooperativeAttackSlot>& slot) {
        return slot->UserId == user.Id();
    });
}

bool CooperativeAttacksHelper::CheckIfOpenedMeanwhile(const UserReadGuard& user, int64_t initiatorId, int64_t attackId,
                                                      int32_t slotIndex) {
    const auto slots = GetSlots(user, initiatorId, attackId);
    const auto isOpen = [](const Ref<CooperativeAttackSlot>& slot) { return slot->OpenerId.has_value(); };
    if (slots.All(isOpen)) {
        ShowMessage("popup-CooperativeAttackSlotOpenPopup-alert-allSlotsUnlocked");
        return true;
    }
    if (slotIndex == CooperativeAttackRules::AllSlots || !isOpen(slots[slotIndex])) return false;
    ShowMessage("popup-CooperativeAttackSlotOpenPopup-alert-slotUnlocked");
    return true;
}

void CooperativeAttacksHelper::ValidateAndOpenSlot(int64_t initiatorId, int64_t attackId, int32_t slotIndex,
                                                   const Ref<Resources>& unlockPrice) {
    MiniBankHelper::ValidatePurchase(
        {.Price = unlockPrice,
         .OnOkCallback = [=] { AnswerAndOpenSlot(initiatorId, attackId, slotIndex); },
         .DescriptionText = Localized("popup-purchaseConformation-jointAttackSlot", slotIndex + 1)});
}

/// If the player hasn't joined the attack yet, first asks whether to send troops into this slot. After a "Yes", the
/// slot opens when the player sends the troops. After a "No", it opens at once.
void CooperativeAttacksHelper::AnswerAndOpenSlot(int64_t initiatorId, int64_t attackId, int32_t slotIndex) {
    const auto open = [=] {
        const auto user = AppModel::ReadUser();
        if (CheckIfAttackDisappeared(user, initiatorId, attackId) ||
            CheckIfOpenedMeanwhile(user, initiatorId, attackId, slotIndex))
            return;
        New<OpenCooperativeAttackSlotCmd>(initiatorId, attackId, slotIndex)->BlockUi()->Execute();
    };
    if (CheckIfUserInAttack(AppModel::ReadUser(), initiatorId, attackId)) return open();
    const auto join = [=] {
        // The troops gather in the base of the player who started the attack, so this player is the target of their
        // march.
        const auto state = New<TroopsSendingState>(
            TroopsFilterSettings::CooperativeAttack(AppModel::UserId(), initiatorId, {}, attackId,
                                                    TroopsOrderId::Attack, slotIndex),
            TroopsFilterCategories::ThisUserAll);
        TroopsSendingHelper::Open(state);
    };
    Ask(Localized("popup-jointAttack-sendTroopsChecking"), join, open);
}

/// The ids of the initiator and of the joint attack whose end was announced last. Screens show no further message about
/// the end of this attack. If the player ends an attack, it also counts as announced.
static SyncSessionField<std::pair<int64_t, int64_t>>& LastAnnouncedEnd() {
    static const auto lastEnd = SessionManager::TakeSessionField<std::pair<int64_t, int64_t>>();
    return *lastEnd;
}

void CooperativeAttacksHelper::ExpectEnd(int64_t initiatorId, int64_t attackId) {
    LastAnnouncedEnd().Set({initiatorId, attackId});
}

bool CooperativeAttacksHelper::CheckIfAttackDisappeared(const UserReadGuard& user, Id initiatorId, Id attackId) {
    if (!attackId) return false;
    if (!initiatorId) {
        Log.Error("Wrong state. TargetId is null while CooperativeAttackId exist");
        return false;
    }
    const auto& attacks = user.Alliance().CooperativeAttack();
    const auto isStillWaiting = [&](const auto& attack) {
        return attack && attack->DepartureTime >= user.Normalization().Time();
    };
    if (*initiatorId == user.Id() && isStillWaiting(attacks.FindUserCooperativeAttack(*attackId))) return false;
    if (isStillWaiting(attacks.FindAllianceCooperativeAttack(*initiatorId, *attackId))) return false;
    if (LastAnnouncedEnd().Value() != std::pair(*initiatorId, *attackId)) {
        // Remember that the player knows about the end of this attack, so that the next check shows no message.
        ExpectEnd(*initiatorId, *attackId);
        ShowMessage("popup-jointAttack-attackDisappeared");
    }
    return true;
}

std::optional<double> CooperativeAttacksHelper::GetOffenceBonusValue(std::optional<BlackMarketItemId> buff) {
    const auto item = buff ? StaticData::Current()->BlackMarketData->GetType(*buff) : nullptr;
    if (!item) return {};
    if (item->CoopAttackOffenceBonusData) return item->CoopAttackOffenceBonusData->Power;
    const bool isBonus = item->EffectData && item->EffectData->TypeId == EffectTypeId::CooperativeAttackOffenceBonus;
    return isBonus ? item->EffectData->Power : std::nullopt;
}

double CooperativeAttacksHelper::GetActiveBonus(const UserReadGuard& user, std::optional<BlackMarketItemId> buff,
                                                std::optional<DateTime> buffUntil) {
    const bool isExpired = buffUntil && *buffUntil <= user.Normalization().Time();
    return isExpired ? 0 : GetOffenceBonusValue(buff).value_or(0);
}

String CooperativeAttacksHelper::GetBonusText(std::optional<BlackMarketItemId> buff, const String& formatKey,
                                              bool acceptEmptyResult) {
    const auto bonus = GetOffenceBonusValue(buff);
    return !bonus && acceptEmptyResult ? String("") : Localized(formatKey, bonus.value_or(0));
}

/// Returns true if the item makes all attacks stronger for a limited time. Other items make only one attack stronger.
static bool StrengthensAllAttacks(const BlackMarketItem& item) {
    return item.EffectData && item.EffectData->TypeId == EffectTypeId::CooperativeAttackOffenceBonus;
}

List<CooperativeAttacksHelper::Item> CooperativeAttacksHelper::FindBonuses(const UserReadGuard& user, bool withEffects,
                                                                           int32_t activeId) {
    return BuyAndUseItemParamsBuilder::FindItems(user, [&](const BlackMarketItem& item) {
        return (item.CoopAttackOffenceBonusData && item.Id != activeId) ||
               (withEffects && StrengthensAllAttacks(item) && user.BlackMarket().HasItems(item.Id));
    });
}

void CooperativeAttacksHelper::OpenMiniBank(const List<Item>& items, Action<const Item&, const Action<>&> confirm,
                                            Action<const Item&> use) {
    const auto state = New<BuyAndUseItemState>();
    state->Header = Localized("popups-miniBank-jointAttackHeader");
    state->Description = Localized("popups-miniBank-jointAttackDescription");
    state->Items = items;
    state->Confirm = [confirm](const Item& item, const Action<>& useItem) {
        if (!StrengthensAllAttacks(*item)) return confirm(item, useItem);
        // If an item for all attacks is already active, another one of the same kind prolongs it. This is possible only
        // a few times in a row. BeforeUse() checks this before the player pays.
        ItemChecks::BeforeUse(item, /*count=*/1, [=] { confirm(item, useItem); });
    };
    state->Use = std::move(use);
    AppViewModel::Popups()->Open(state);
}

/// An attack can have only one such item, so asks the player before a new item replaces the old one.
void CooperativeAttacksHelper::OpenMiniBankForAttack(int64_t initiatorId, int64_t attackId, const List<Item>& items) {
    const auto confirm = [=](const Item& item, const Action<>& useItem) {
        // An item with `EffectData` strengthens all attacks of the player. ActivateContinuousItem() uses it and asks
        // its own question, so ask nothing here.
        if (item->EffectData) return useItem();
        const auto user = AppModel::ReadUser();
        const auto attack = user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(initiatorId, attackId);
        const bool hasBonus = attack && GetActiveBonus(user, attack->BuffUsed, attack->BuffExpirationTime) > 0;
        const auto replacedItem =
            hasBonus ? StaticData::Current()->BlackMarketData->GetType(*attack->BuffUsed) : nullptr;
        constexpr int32_t OneAttack = 1;
        if (replacedItem)
            ConfirmReplacement(replacedItem, item, OneAttack, useItem);
        else
            useItem();
    };
    OpenMiniBank(items, confirm, [=](const Item& item) {
        if (item->EffectData) return ActivateContinuousItem(item);
        New<ApplyCooperativeAttackBonusCmd>(initiatorId, attackId, BlackMarketItemId{item->Id})->BlockUi()->Execute();
    });
}

CooperativeAttacksHelper::Item CooperativeAttacksHelper::FindActiveBoost(const UserReadGuard& user) {
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
    return effect && effect->ActiveState
               ? StaticData::Current()->BlackMarketData->GetType(effect->ActiveState->BlackMarketItemTypeId)
               : nullptr;
}

/// Returns the item that gives the player's joint attacks the highest bonus, or null if there is none. Each attack can
/// have an item of its own (`BuffUsed`), and `attacks` contains only those that do. `activeItem` strengthens all
/// attacks, and can be null.
static CooperativeAttacksHelper::Item FindStrongestBonus(const List<Ref<UserCooperativeAttack>>& attacks,
                                                         const CooperativeAttacksHelper::Item& activeItem) {
    const auto getPower = [](BlackMarketItemId id) {
        return CooperativeAttacksHelper::GetOffenceBonusValue(id).value_or(0);
    };
    CooperativeAttacksHelper::Item strongest;
    double highestPower = 0;
    for (const auto& attack : attacks) {
        if (getPower(*attack->BuffUsed) <= highestPower) continue;
        highestPower = getPower(*attack->BuffUsed);
        strongest = StaticData::Current()->BlackMarketData->GetType(*attack->BuffUsed);
    }
    const bool isEffectStrongest =
        activeItem && (!strongest || getPower(BlackMarketItemId{activeItem->Id}) > highestPower);
    return isEffectStrongest ? activeItem : strongest;
}

/// If the same item is already active, prolongs it without a question.
void CooperativeAttacksHelper::ActivateContinuousItem(const Item& item, const Action<>& onActivating) {
    const auto user = AppModel::ReadUser();
    const Action<> activate = [=] {
        New<ActivateEffectItemCmd>(item->Id, AppModel::UserId())->BlockUi()->Execute();
        onActivating.SafeInvoke();
    };
    const auto activeItem = FindActiveBoost(user);
    const bool prolongsEffect = activeItem && activeItem->Id == item->Id;
    if (prolongsEffect) {
        const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
        const auto usesInRow = effect->ActiveState->UsageInRow, limit = item->EffectData->ActivationInRowLimit;
        if (!usesInRow || !limit || *usesInRow < *limit) return activate();
        return ShowMessage("popups-alertPopup-prolongProhibited", *limit);
    }
    // The new item replaces the bonuses of all attacks, so ask the player first. The question names only the strongest.
    const auto attacksWithBonus =
        user.Alliance().CooperativeAttack().GetUserCooperativeAttacks().Where([&](const auto& attack) {
            return GetActiveBonus(user, attack->BuffUsed, attack->BuffExpirationTime) > 0;
        });
    if (const auto replacedItem = FindStrongestBonus(attacksWithBonus, activeItem))
        ConfirmReplacement(replacedItem, item, attacksWithBonus.Count(), activate);
    else
        activate();
}

/// The question names the number of attacks if it is higher than 1.
void CooperativeAttacksHelper::ConfirmReplacement(const Item& active, const Item& chosen, int32_t attacks,
                                                  const Action<>& replace) {
    const auto activeName = LocalizedText::TextOf(active->Name), chosenName = LocalizedText::TextOf(chosen->Name);
    const auto question = attacks < 2
                              ? Localized("controls-alertPopup-alreadyHasActiveItem", activeName, chosenName)
                              : Localized("controls-alertPopup-alreadyHasActiveItems", activeName, chosenName, attacks);
    AppViewModel::Alerts()->Open(New<ReplacementAlertState>(question, active, chosen, replace));
}
}
