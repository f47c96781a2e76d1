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
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/UnitLimits.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectCommands.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/map/LocationNote.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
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
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("CooperativeAttacksHelper");

using Slots = List<Ref<CooperativeAttackSlot>>;

/// Returns why the player can't start a joint attack now, or null if they can.
String CooperativeAttacksHelper::GetCreationAlert(const UserReadGuard& user) {
    if (user.Alliance().HasAlliance() && user.Alliance().DeletionInProgress())
        return Localized("forms-createJointAttack-allianceTerminationInProgress");
    if (user.Alliance().CooperativeAttack().GetAvailableAttacksCount() < 1)
        return Localized("forms-createJointAttack-attacksLimitReached",
                         StaticData::Current()->CooperativeAttackData->DailyCooperativeAttacks);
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

/// Shows the emblem of the alliance that holds a tower or an alliance city. Returns false if this alliance isn't known.
bool CooperativeAttacksHelper::SetAllianceEmblem(const LocationNote& location, AllianceEmblemContext& emblem) {
    const auto id = location.TowerInfo && location.OccupantAllianceId ? location.OccupantAllianceId
                    : location.CityInfo                               ? location.CityInfo->AllianceId
                                                                      : std::nullopt;
    const auto note = id ? AppModel::AllianceNotes()[*id] : nullptr;
    if (note) emblem.Set(note->Logo, note->Id, note->Name);
    return note != nullptr;
}

/// Adds up the strength, the upkeep and the generals' elements of all troops in a joint attack.
CooperativeAttacksHelper::CooperativeAttackData CooperativeAttacksHelper::GetCooperativeAttackData(const Slots& slots) {
    CooperativeAttackData sum;
    for (const auto& slot : slots) {
        const auto& troops = slot->TroopsInfo;
        if (!troops) continue;
        sum.Offense += troops->AttackPower;
        sum.Defense += troops->DefensePower;
        sum.Consumption += std::abs(troops->MoneyConsumption);
        if (troops->Element == GeneralElement::Rock) ++sum.Rocks;
        if (troops->Element == GeneralElement::Paper) ++sum.Papers;
        if (troops->Element == GeneralElement::Scissors) ++sum.Scissors;
    }
    return sum;
}

/// Returns the power of the troops that one player sent to a joint attack, with the attack's bonus.
std::optional<CooperativeAttacksHelper::Power> CooperativeAttacksHelper::GetTotalPowerParams(const UserReadGuard& user,
                                                                                             Id initiatorId, Id ownerId,
                                                                                             Id attackId) {
    if (!attackId || !initiatorId) return {};
    const auto& attacks = user.Alliance().CooperativeAttack();
    const auto sum = [&](const auto& attack) -> Power {
        const auto data = GetCooperativeAttackData(attack->Slots.Where(
            [&](const Ref<CooperativeAttackSlot>& slot) { return ownerId && slot->UserId == ownerId; }));
        return {data.Offense * (1 + GetOffenseBonusValue(attack->BuffUsed).value_or(0) / 100), data.Defense};
    };
    if (const auto own = *initiatorId == user.Id() ? attacks.FindUserCooperativeAttack(*attackId) : nullptr)
        return sum(own);
    if (const auto attack = attacks.FindAllianceCooperativeAttack(*initiatorId, *attackId)) return sum(attack);
    Log.Error("No cooperative attack data");
    return {};
}

/// Returns how much upkeep the troops may still have that join a joint attack.
Limit CooperativeAttacksHelper::GetLeftConsumption(const UserReadGuard& user, int64_t initiatorId, int64_t attackId) {
    const auto& attacks = user.Alliance().CooperativeAttack();
    const auto left = [](const auto& attack) {
        return Limit::From(attack->MaxConsuption).Left(std::ceil(GetCooperativeAttackData(attack->Slots).Consumption));
    };
    if (const auto own = initiatorId == user.Id() ? attacks.FindUserCooperativeAttack(attackId) : nullptr)
        return left(own);
    const auto attack = attacks.FindAllianceCooperativeAttack(initiatorId, attackId);
    return attack ? left(attack) : Limit();
}

/// Returns how much upkeep the troops of a new march may have.
Limit CooperativeAttacksHelper::GetConsumptionLimit(const UserReadGuard& user, const TroopsFilterSettings& march) {
    const auto& attackId = march.CooperativeAttackId;
    if (march.IsCooperativeAttack && !attackId) {
        // Players who start a joint attack are limited twice: by the size of the attack and by that of their own army.
        const auto limits = user.Technologies().GetArmySizeLimit();
        return Limit::Stricter(limits.SinglePvpLimit, limits.CooperativeAttackLimit);
    }
    const auto limit = user.Units().GetTroopsLimitConsumption(*march.TargetId, march.MapObjTypeId);
    if (!attackId) return limit;
    const double sent = -user.Units().GetUserUnitsConsumption(*march.TargetId, *attackId)->Money;
    return Limit::Stricter(limit.Left(std::ceil(sent)), GetLeftConsumption(user, *march.TargetId, *attackId));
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

/// Tells the player if an ally has already opened this slot of the joint attack. Returns true in this case.
bool CooperativeAttacksHelper::CheckIfOpenedMeanwhile(const UserReadGuard& user, int64_t initiatorId, int64_t attackId,
                                                      int32_t slotIndex) {
    const auto slots = GetSlots(user, initiatorId, attackId);
    const auto isOpen = [](const Ref<CooperativeAttackSlot>& slot) { return slot->OpenerId.has_value(); };
    const bool areAllOpen = slots.All(isOpen);
    if (!areAllOpen && (slotIndex == CooperativeAttackRules::AllSlots || !isOpen(slots[slotIndex]))) return false;
    ShowMessage(areAllOpen ? "popup-CooperativeAttackSlotOpenPopup-alert-allSlotsUnlocked"
                    : "popup-CooperativeAttackSlotOpenPopup-alert-slotUnlocked");
    return true;
}

void CooperativeAttacksHelper::ValidateAndOpenSlot(int64_t initiatorId, int64_t attackId, int32_t slotIndex,
                                                   const Ref<Resources>& unlockPrice) {
    MiniBankHelper::ValidatePurchase({.Price = unlockPrice, .OnOkCallback = [=] {
                                          AnswerAndOpenSlot(initiatorId, attackId, slotIndex);
                                      }});
}

/// Opens a slot of an ally's joint attack. A player who hasn't joined the attack is first asked to send troops.
void CooperativeAttacksHelper::AnswerAndOpenSlot(int64_t initiatorId, int64_t attackId, int32_t slotIndex) {
    const auto open = [=] {
        const auto user = AppModel::ReadUserOrUseCurrent();
        if (CheckIfAttackDisappeared(user, initiatorId, attackId) ||
            CheckIfOpenedMeanwhile(user, initiatorId, attackId, slotIndex))
            return;
        New<OpenCooperativeAttackSlotCmd>(initiatorId, attackId, slotIndex)->BlockUi()->Execute();
    };
    if (CheckIfUserInAttack(AppModel::ReadUserOrUseCurrent(), initiatorId, attackId)) return open();
    const auto join = [=] {
        // The troops gather in the base of the player who started the attack.
        const auto state = New<TroopsSendingState>(
            TroopsFilterSettings::CooperativeAttack(AppModel::UserId(), initiatorId, {}, attackId,
                                                    TroopsOrderId::Attack, slotIndex),
            TroopsFilterCategories::ThisUserAll);
        TroopsSendingHelper::Open(state);
    };
    Ask(Localized("popup-jointAttack-sendTroopsChecking"), join, open);
}

/// The last joint attack whose end the player has been told about.
static SyncSessionField<std::pair<int64_t, int64_t>>& Told() {
    static const auto told = SessionManager::TakeSessionField<std::pair<int64_t, int64_t>>();
    return *told;
}

void CooperativeAttacksHelper::ExpectEnd(int64_t initiatorId, int64_t attackId) { Told().Set({initiatorId, attackId}); }

/// Returns true if a joint attack has left or was cancelled, and tells the player so once.
bool CooperativeAttacksHelper::CheckIfAttackDisappeared(const UserReadGuard& user, Id initiatorId, Id attackId) {
    if (!attackId) return false;
    if (!initiatorId) {
        Log.Error("Wrong state. TargetId is null while CooperativeAttackId exist");
        return false;
    }
    const auto& attacks = user.Alliance().CooperativeAttack();
    const auto isThere = [&](const auto& attack) {
        return attack && attack->DepartureTime >= user.Normalization().Time();
    };
    if (*initiatorId == user.Id() && isThere(attacks.FindUserCooperativeAttack(*attackId))) return false;
    if (isThere(attacks.FindAllianceCooperativeAttack(*initiatorId, *attackId))) return false;
    if (Told().Value() != std::pair(*initiatorId, *attackId)) {
        ExpectEnd(*initiatorId, *attackId);
        ShowMessage("popup-jointAttack-attackDisappeared");
    }
    return true;
}

std::optional<double> CooperativeAttacksHelper::GetOffenseBonusValue(std::optional<BlackMarketItemId> buff) {
    const auto item = buff ? StaticData::Current()->BlackMarketData->GetType(*buff) : nullptr;
    if (!item) return {};
    if (item->CoopAttackOffenceBonusData) return item->CoopAttackOffenceBonusData->Power;
    const bool isBonus = item->EffectData && item->EffectData->TypeId == EffectTypeId::CooperativeAttackOffenceBonus;
    return isBonus ? item->EffectData->Power : std::nullopt;
}

String CooperativeAttacksHelper::GetBonusText(std::optional<BlackMarketItemId> buff, const String& formatKey,
                                              bool acceptEmptyResult) {
    const auto bonus = GetOffenseBonusValue(buff);
    return !bonus && acceptEmptyResult ? String("") : Localized(formatKey, bonus.value_or(0));
}

static bool IsContinuous(const BlackMarketItem& item) {
    return item.EffectData && item.EffectData->TypeId == EffectTypeId::CooperativeAttackOffenceBonus;
}

List<CooperativeAttacksHelper::Item> CooperativeAttacksHelper::FindBonuses(const UserReadGuard& user, bool withEffects,
                                                                           int32_t activeId) {
    return BuyAndUseItemParamsBuilder::FindItems(user, [&](const BlackMarketItem& item) {
        return (item.CoopAttackOffenceBonusData && item.Id != activeId) ||
               (withEffects && IsContinuous(item) && user.BlackMarket().HasItems(item.Id));
    });
}

/// Offers the items that strengthen a joint attack, to buy or to use.
void CooperativeAttacksHelper::OpenMiniBank(const List<Item>& items, Action<const Item&, const Action<>&> confirm,
                                            Action<const Item&> use) {
    const auto state = New<BuyAndUseItemState>();
    state->Header = Localized("popups-miniBank-jointAttackHeader");
    state->Description = Localized("popups-miniBank-jointAttackDescription");
    state->Items = items;
    state->Confirm = [confirm](const Item& item, const Action<>& goOn) {
        if (!IsContinuous(*item)) return confirm(item, goOn);
        // The effect may have reached its longest time. Check this before the player pays.
        ItemChecks::BeforeUse(item, 1, [=] { confirm(item, goOn); });
    };
    state->Use = std::move(use);
    AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state);
}

/// Offers bonus items for a joint attack that is gathering its troops.
void CooperativeAttacksHelper::OpenMiniBankForAttack(int64_t initiatorId, int64_t attackId, const List<Item>& items) {
    const auto confirm = [=](const Item& item, const Action<>& goOn) {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto attack =
            item->EffectData ? nullptr
                             : user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(initiatorId, attackId);
        const auto active =
            attack && attack->BuffUsed ? StaticData::Current()->BlackMarketData->GetType(*attack->BuffUsed) : nullptr;
        active ? ConfirmReplacement(active, item, 1, goOn) : goOn();
    };
    OpenMiniBank(items, confirm, [=](const Item& item) {
        if (item->EffectData) return UseContinuousItem(item);
        New<ApplyCooperativeAttackBonusCmd>(initiatorId, attackId, BlackMarketItemId{item->Id})->BlockUi()->Execute();
    });
}

CooperativeAttacksHelper::Item CooperativeAttacksHelper::FindActiveBoost(const UserReadGuard& user) {
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
    return effect && effect->ActiveState
               ? StaticData::Current()->BlackMarketData->GetType(effect->ActiveState->BlackMarketItemTypeId)
               : nullptr;
}

void CooperativeAttacksHelper::UseContinuousItem(const Item& item) {
    if (AppModel::ReadUserOrUseCurrent().Alliance().Permissions().HasPermission(
            AlliancePermissionType::CooperativeAttackInitiation))
        return ActivateContinuousItem(item);
    Ask(Localized("items-increaseJointAttackPowerItem-noPermissionUse"), [item] { ActivateContinuousItem(item); });
}

/// Activates an item that strengthens all joint attacks of the player for some time. Asks first if it replaces other
/// bonuses.
void CooperativeAttacksHelper::ActivateContinuousItem(const Item& item, const Action<>& onActivating) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const Action<> activate = [=] {
        New<ActivateEffectItemCmd>(item->Id, AppModel::UserId())->BlockUi()->Execute();
        onActivating.SafeInvoke();
    };
    const auto running = FindActiveBoost(user);
    if (running && running->Id == item->Id) {
        // The item prolongs the running effect.
        const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
        const auto used = effect->ActiveState->UsageInRow, limit = item->EffectData->ActivationInRowLimit;
        if (!used || !limit || *used < *limit) return activate();
        return ShowMessage("popups-alertPopup-prolongProhibited", *limit);
    }
    // Name the strongest of the bonuses that will be replaced. This may be the bonus of a single attack.
    int32_t attacks = 0;
    Item replaced;
    double power = 0;
    for (const auto& attack : user.Alliance().CooperativeAttack().GetUserCooperativeAttacks()) {
        if (!attack->BuffUsed) continue;
        ++attacks;
        const double other = GetOffenseBonusValue(attack->BuffUsed).value_or(0);
        if (other <= power) continue;
        power = other;
        replaced = StaticData::Current()->BlackMarketData->GetType(*attack->BuffUsed);
    }
    if (running && (!replaced || GetOffenseBonusValue(BlackMarketItemId{running->Id}).value_or(0) > power))
        replaced = running;
    replaced ? ConfirmReplacement(replaced, item, attacks, activate) : activate();
}

/// Asks whether the chosen bonus item shall replace the active one.
void CooperativeAttacksHelper::ConfirmReplacement(const Item& active, const Item& chosen, int32_t attacks,
                                                  const Action<>& replace) {
    const auto activeName = LocalizedText::TextOf(active->Name), chosenName = LocalizedText::TextOf(chosen->Name);
    const auto question = attacks < 2
                              ? Localized("controls-alertPopup-alreadyHasActiveItem", activeName, chosenName)
                              : Localized("controls-alertPopup-alreadyHasActiveItems", activeName, chosenName, attacks);
    AppViewModel::Alerts()->Open(PopupType::ReplacementAlertPopup,
                                 New<ReplacementAlertState>(question, active, chosen, replace));
}
}
