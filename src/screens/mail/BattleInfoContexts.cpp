#include "screens/mail/BattleInfoContexts.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/MathHelper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticResurrectionData.h"
#include "model/config/TroopsGroupId.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/economy/SpecialAbilityBattleInfo.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/GeneralExtensions.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralReports.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/UserContactData.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/sector/BattleResult.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsTierBattleInfo.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/BattleResultNote.h"
#include "screens/mail/MailHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(GeneralsBattleResultInfo, SimpleContext, "Assets.Mobile.ViewModel.Mail.GeneralsBattleResultInfo",
    FIELD(ShowGeneral), FIELD(Name), FIELD(Level), FIELD(GeneralType), FIELD(Element), FIELD(IsDead),
    FIELD(ElementBonus))
VANTREL_TYPE(BattleSideContext, SimpleContext, nullptr,
    FIELD(Note), FIELD(Troops), FIELD(General), FIELD(Elements), FIELD(Abilities), FIELD(IsWinner),
    FIELD(AttackLosses), FIELD(DefenseLosses), FIELD(ReconLosses))
VANTREL_TYPE(BattleInfoContext, SimpleContext, "Assets.Mobile.ViewModel.Mail.BattleInfoContext", FIELD(Own),
             FIELD(Opponent))
VANTREL_TYPE(IntelligenceBattleResultInfo, SimpleContext, "Assets.Mobile.ViewModel.Mail.IntelligenceBattleResultInfo",
    FIELD(IsVisible), FIELD(IsSuccess), FIELD(ShowResources), FIELD(IsResourcesEmpty), FIELD(Troops), FIELD(Elements),
    FIELD(Resources), FIELD(AvaliableSectorResources), FIELD(ShowFakeArmyEffect))
VANTREL_TYPE(ReinforcementBattleResultContext, SimpleContext,
             "Assets.Mobile.ViewModel.Mail.ReinforcementBattleResultContext", FIELD(Note), FIELD(Troops),
             FIELD(Generals), FIELD(AttackPower), FIELD(DefensePower), FIELD(ReconPower))
VANTREL_TYPE(BattleResultContactsContext, SimpleContext, "Assets.Mobile.ViewModel.Mail.BattleResultContactsContext",
             FIELD(NoteButton), FIELD(NoteButtonVisibility), FIELD(NoteButtonDescription), FIELD(TooltipVisibility),
             METHOD(HideTooltip))

using Counts = Dictionary<int32_t, int64_t>;
static Counts TroopCounts(const Ref<Troops>& troops) { return troops ? troops->CountByType : Counts(); }

static String PowerText(double power) { return FormatHelper::Amount(RoundHalfToEven(power)); }

static String NameOf(GeneralTypeId type) {
    const auto info =
        StaticData::Current()->GeneralsData->GeneralTypeInfos.GetValueOrDefault(static_cast<int32_t>(type));
    return info ? LocalizedText::TextOf(info->VisualData->Name) : String("");
}

/// Shows the strongest general of one side, and whether they died.
void GeneralsBattleResultInfo::Set(const UserReadGuard& user, const BattleResult& result, bool isOwn) {
    const bool isAttacker = MailHelper::IsAttacker(result, AppModel::UserId()) == isOwn;
    const auto element = isAttacker ? result.AttackerElement : result.DefenderElement;
    const auto other = isAttacker ? result.DefenderElement : result.AttackerElement;
    const auto& all = isOwn ? result.GeneralsInitial : result.OponentGeneralsInitial;
    const auto& dead = isOwn ? result.GeneralsLosses : result.OponentGeneralsLosses;
    // Generals for resources are chosen only if there are no others.
    const auto general = all ? all.FindMax([&](const auto& each) {
        const bool fights = !GeneralExtensions::IsResourcesGeneral(each->TypeId);
        return std::tuple(fights, fights ? user.Generals().GetAllSkillsPower(*each) : 0.0);
    })
                             : nullptr;
    ShowGeneral.Set(general != nullptr);
    Name.Set(general ? NameOf(general->TypeId) : String(""));
    Level.Set(general ? general->Level : 0);
    GeneralType.Set(general ? static_cast<int32_t>(general->TypeId) : 0);
    Element.Set(element ? static_cast<int32_t>(*element) : 0);
    IsDead.Set(general && dead && dead.Any([&](const auto& each) { return each->Id == general->Id; }));
    const bool isOfRaid = general && (general->TypeId == GeneralTypeId::RaidLocationAttack ||
                                      general->TypeId == GeneralTypeId::RaidLocationDefence);
    const bool hasBonus = element && !isOfRaid && (!other || GeneralExtensions::CanBeat(*element, *other));
    ElementBonus.Set(hasBonus ? ToInt32((StaticData::Current()->GeneralsData->ElementDominationCoef - 1) * 100) : 0);
}

/// Shows both sides of a battle. If the target was a protected novice, there was no battle.
void BattleInfoContext::Set(const UserReadGuard& user, const Message& message, bool showsWholeAttack) {
    const auto& body = *message.Body;
    if (body.TypeId == MessageTypeId::BattleResult) return SetBattle(user, message, showsWholeAttack);
    if (body.TypeId != MessageTypeId::UserUnderNoviceProtection || !body.UserIdFrom || !body.UserIdTo) return;
    // The troops turned back because the target was a new player.
    BattleResultNote::GetNotes(*body.UserIdTo).Show(user, *Own->Note);
    BattleResultNote::GetNotes(*body.UserIdFrom).Show(user, *Opponent->Note);
    for (const auto& side : {Ref<BattleSideContext>(Own), Ref<BattleSideContext>(Opponent)}) {
        const bool isOwn = side.Get() == &*Own;
        side->IsWinner.Set(!isOwn);
        side->Troops->Set(user, TroopCounts(isOwn ? body.Troops : nullptr), {});
        side->Troops->EmptyText.SetLocalizedValue("forms-battleResultForm-noTroops");
        side->General->ShowGeneral.Set(false);
        side->Elements->Set(*New<GeneralsElementsPresence>());
        side->Abilities->Clear();
        side->AttackLosses.Set("0");
        side->DefenseLosses.Set("0");
        side->ReconLosses.Set("0");
    }
}

using Ranks = Dictionary<int32_t, Ref<IRankInfoProvider>>;

/// Returns the ranks of a side's troops by tier. If `reader` is set, only the troops of this player are included.
/// Otherwise the highest rank among all players is used. If `showsHighest` is true, the highest rank replaces that of
/// the reader.
static Ranks GetRanks(const Dictionary<int64_t, List<Ref<TroopsTierBattleInfo>>>& byUser, std::optional<int64_t> reader,
                      bool showsHighest) {
    auto ranks = Ranks::New();
    if (!byUser) return ranks;
    auto highest = Dictionary<int32_t, int32_t>::New();
    for (const auto& [userId, infos] : byUser)
        for (const auto& info : infos)
            highest.Set(info->TierId, std::max(highest.GetValueOrDefault(info->TierId), info->Level));
    for (const auto& [userId, infos] : byUser) {
        if (reader && userId != *reader) continue;
        for (const auto& info : infos)
            if (const int32_t best = highest[info->TierId]; reader || info->Level == best)
                ranks.Set(info->TierId, New<BattleResultUnitRankInfoProvider>(info, showsHighest ? best : info->Level));
    }
    return ranks;
}

/// The troops before the battle and the losses.
struct SideTroops {
    Ref<Troops> Initial, Losses;
};

/// Returns the player's troops in the battle, or those of the whole attack or city if the player may see them.
static SideTroops GetOwnTroops(const UserReadGuard& user, const BattleResult& result, bool isAttacker,
                               bool showsWholeAttack) {
    const auto or_ = [](const Ref<Troops>& first, const Ref<Troops>& second) { return first ? first : second; };
    const bool isStrike = result.AttackerTroopsOrder == TroopsOrderId::MissileStrike;
    const auto city = result.DefenderUserId < 0 ? AppModel::LocationNotes()[-result.DefenderUserId] : nullptr;
    SideTroops troops;
    if (isAttacker ? showsWholeAttack : city && city->IsCity() && user.Alliance().IsAllianceLead())
        troops = {or_(result.FriendlyTroopsInitial, result.TroopsInitial),
                  or_(result.FriendlyTroopsLosses, result.TroopsLosses)};
    else
        troops = {result.TroopsInitial, or_(result.TroopsLosses, result.FriendlyTroopsLosses)};
    if (isStrike) troops.Initial = nullptr;
    return troops;
}

/// Returns the key of a text for an empty list of troops.
static const char* GetEmptyText(const SideTroops& troops, TroopsOrderId order) {
    const auto& [initial, losses] = troops;
    if (initial && initial->IsEmpty())
        return order == TroopsOrderId::Intelligence ? "forms-commandCenter-no_intelligence"
                                                    : "forms-commandCenter-no_army";
    if (initial || (losses && !losses->IsEmpty())) return "forms-commandCenter-NoTroops";
    return losses ? "forms-commandCenter-no_losses" : "forms-commandCenter-no_army_data";
}

/// Shows the troops and the losses of one side.
static void Show(const UserReadGuard& user, BattleSideContext& side, const SideTroops& troops,
                 const TroopsPowerInfo& losses, const TroopsContext::Params& params) {
    side.Troops->Set(user, TroopCounts(troops.Initial), TroopCounts(troops.Losses), params);
    side.Troops->EmptyText.SetLocalizedValue(GetEmptyText(troops, params.OrderId));
    side.AttackLosses.Set(PowerText(losses.Attack));
    side.DefenseLosses.Set(PowerText(losses.Defence));
    side.ReconLosses.Set(PowerText(losses.Recon));
}

/// Counts the elements of all generals on the player's side.
static Ref<GeneralsElementsPresence> CountElements(const BattleResult& result) {
    if (result.FriendlyElementPresence) return result.FriendlyElementPresence;
    const auto counts = New<GeneralsElementsPresence>();
    if (result.GeneralsInitial)
        for (const auto& general : result.GeneralsInitial)
            ++(general->Element == GeneralElement::Rock    ? counts->Rocks
               : general->Element == GeneralElement::Paper ? counts->Papers
                                                           : counts->Scissors);
    return counts;
}

/// Returns the special abilities that the player's future troops had in the battle.
static List<FutureUnitAbilityContext::Params> GetAbilities(const BattleResult& result) {
    auto abilities = List<FutureUnitAbilityContext::Params>::New();
    if (result.OwnSpecialAbilities)
        for (const auto& ability : result.OwnSpecialAbilities)
            abilities.Add({.AbilityType = ability->SpecialAbilityTypeId,
                           .AbilityActive = ability->AbilityActive,
                           .AbilityAvailable = true,
                           .Value = ability->AbilityPower,
                           .Probability = ability->Probability});
    return abilities;
}

/// Shows both sides of a battle with their troops, losses and generals.
void BattleInfoContext::SetBattle(const UserReadGuard& user, const Message& message, bool showsWholeAttack) {
    const auto& result = *message.Body->BattleResult;
    const auto reader = MailHelper::ReaderOf(message);
    const auto attacker = BattleResultNote::GetAttackerNotes(user, message);
    const auto defender = BattleResultNote::GetDefenderNotes(user, message);
    const bool isAttacker =
        (reader == result.AttackerUserId || MailHelper::IsSupporter(result, user.Id())) && !attacker.IsVirizid();
    (isAttacker ? attacker : defender).Show(user, *Own->Note);
    (isAttacker ? defender : attacker).Show(user, *Opponent->Note);
    Own->IsWinner.Set(isAttacker == result.AttackerWon);
    Opponent->IsWinner.Set(isAttacker != result.AttackerWon);
    Own->Elements->Set(*(showsWholeAttack ? CountElements(result) : New<GeneralsElementsPresence>()));
    Own->General->Set(user, result, true);
    Own->Abilities->Set(GetAbilities(result));
    Opponent->General->Set(user, result, false);

    const auto orderOf = [order = result.AttackerTroopsOrder](bool isAttacker) {
        return isAttacker || order == TroopsOrderId::Intelligence ? order : TroopsOrderId::Reinforcement;
    };
    const auto power = TroopsPower::GetPowerParams(user, result);
    const auto own = GetOwnTroops(user, result, isAttacker, showsWholeAttack);
    Show(user, *Own, own, TroopsPowerInfo::GetTroopsPowerInfo(user, TroopCounts(own.Losses), false, power),
         {.OwnerType = TroopsOwnerType::Own,
          .OrderId = orderOf(isAttacker),
          .Power = power,
          .Ranks = GetRanks(isAttacker ? result.AttackerTroopsTiersInfosByUser : result.DefenderTroopsTiersInfosByUser,
                            user.Id(), showsWholeAttack)});

    // A player who occupies a mine meets only attacking troops, if the server separates attacking and defending troops.
    const auto location = result.SectorUserId < 0 ? AppModel::LocationNotes()[-result.SectorUserId] : nullptr;
    const bool onlyAttacking = reader != result.AttackerUserId &&
                               result.AttackerTroopsOrder == TroopsOrderId::Occupation && location &&
                               location->IsDynamicMine() && Features()->Unit->SeparateDefenseAttackTroops;
    Show(user, *Opponent, {result.OpponentTroopsInitial, result.OpponentTroopsLosses},
         TroopsPowerInfo::GetPureTroopsPowerInfo(user, TroopCounts(result.OpponentTroopsLosses), false),
         {.KindIdTypes = {onlyAttacking ? TroopsKindId::Attacking : TroopsKindId::All},
          .OwnerType = TroopsOwnerType::Foreign,
          .OrderId = orderOf(!isAttacker),
          .Ranks = GetRanks(isAttacker ? result.DefenderTroopsTiersInfosByUser : result.AttackerTroopsTiersInfosByUser,
                            {}, true)});
}

/// Returns true if the player's level is high enough for a hospital.
static bool HasLevelForHospital(const UserReadGuard& user) {
    const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdHospital);
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    return sale && user.Experience().Level() >= sale->RequiredUserLevel.value_or(0);
}

/// Returns true if the hospital can still revive troops from this battle. Robots, missiles and traps can't be revived.
bool BattleInfoContext::CanUseHospital(const UserReadGuard& user, const Message& message) {
    const auto& result = *message.Body->BattleResult;
    const auto& losses = result.TroopsLosses;
    if (!result.TroopsInitial || result.TroopsInitial->IsEmpty() || !losses || losses->IsEmpty() ||
        result.AttackerUserId == -user.Id() || !HasLevelForHospital(user))
        return false;
    using enum TroopsGroupId;
    if (TroopsInfoHelper::CheckTroopsBelongsToGroups(losses, {Robots, FutureRobots, Missile, Traps})) return false;
    const auto days = StaticData::Current()->ResurrectionData->TroopsResurrectionDaysLimit;
    return message.Body->Time.AddDays(days) >= user.Normalization().Time();
}

/// Shows what the scouts have found: resources, troops and generals.
void IntelligenceBattleResultInfo::Set(const UserReadGuard& user, const Message& message) {
    const auto& battle = *message.Body->BattleResult;
    const auto& seen = battle.IntelligenceResult;
    const auto& slot = battle.ExternalSlotResult;
    IsSuccess.Set(battle.AttackerWon);
    IsVisible.Set(battle.AttackerTroopsOrder == TroopsOrderId::Intelligence && (seen || (slot && slot->TroopsInSlot)));
    if (!IsVisible) return;

    const bool isBase = battle.SectorTypeId == MapObjectTypeId::UserOrLocation && battle.SectorUserId >= 0;
    ShowResources.Set(seen && isBase && !slot);
    IsResourcesEmpty.Set(!seen || !seen->Resources || seen->Resources->IsEmpty());
    Resources->Set(seen ? seen->Resources : nullptr);
    const bool canRob =
        seen && battle.AttackerWon && battle.AttackerUserId == user.Id() && Features()->UserContact->Enabled;
    AvaliableSectorResources->Set(canRob ? seen->Unprotected : nullptr);

    const auto reader = MailHelper::ReaderOf(message);
    const bool isOwn = reader == battle.SectorUserId && reader == battle.DefenderUserId;
    const bool isScout = reader == battle.AttackerUserId || MailHelper::IsSupporter(battle, user.Id());
    Troops->Set(
        user,
        TroopCounts(seen && seen->Troops ? seen->Troops
                    : slot               ? slot->TroopsInSlot
                                         : nullptr),
        {.OwnerType = isOwn ? TroopsOwnerType::Own : TroopsOwnerType::Foreign,
         .Ranks = GetRanks(isScout ? battle.DefenderTroopsTiersInfosByUser : battle.AttackerTroopsTiersInfosByUser, {},
                           true)});
    Troops->EmptyText.SetLocalizedValue("forms-battleResultForm-noTroopsDetected");
    Elements->Set(*(seen && seen->ElementsPresence ? seen->ElementsPresence : New<GeneralsElementsPresence>()));

    const auto effects =
        battle.DefenderEffectsByUserId ? battle.DefenderEffectsByUserId.GetValueOrDefault(user.Id()) : nullptr;
    const auto fake =
        effects
            ? effects.FirstOrDefault([](const auto& effect) { return effect->TypeId == EffectTypeId::UserFakeArmy; })
            : nullptr;
    const auto effect = !fake                               ? TroopsEffectType::None
                        : fake->Power && *fake->Power < 100 ? TroopsEffectType::ShrinkArmy
                                                            : TroopsEffectType::FakeArmy;
    ShowFakeArmyEffect.Set(static_cast<int32_t>(effect));
}

/// Shows the reinforcements that have arrived or returned.
void ReinforcementBattleResultContext::Set(const UserReadGuard& user, const Message& message) {
    const auto& body = *message.Body;
    const auto counts = TroopCounts(body.Troops);
    const auto power = body.TypeId == MessageTypeId::TroopsSentBack
                           ? TroopsPowerInfo::GetTroopsPowerInfo(user, counts, false, {})
                           : TroopsPowerInfo::GetPureTroopsPowerInfo(user, counts, false);
    AttackPower.Set(ToInt32(power.Attack));
    DefensePower.Set(ToInt32(power.Defence));
    ReconPower.Set(ToInt32(power.Recon));
    Troops->Set(user, counts, {.OwnerType = TroopsOwnerType::Foreign});

    String names = "";
    if (const auto& info = body.GeneralsMessageInfo; info && info->Generals)
        for (const auto& general : info->Generals) names = names + (names == "" ? "" : ", ") + NameOf(general->TypeId);
    Generals.Set(names);

    const auto sender = body.UserIdFrom ? AppModel::UserNotes()[*body.UserIdFrom] : nullptr;
    Note->Set(user, sender);
    // A tutorial quest asks the player to read the first report of reinforcements.
    if (body.UserIdFrom == 0) QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenAdviser, 1);
}

static int64_t GetTarget(const UserReadGuard& user, const MessageBody& body) {
    if (body.TypeId == MessageTypeId::ReinforcmentArrived) return body.UserIdFrom.value_or(0);
    if (body.TypeId != MessageTypeId::BattleResult) return 0;
    const auto& result = *body.BattleResult;
    return result.SectorUserId == user.Id() ? result.AttackerUserId : result.SectorUserId;
}

/// Returns true if the player can make a note about the opponent.
static bool CanRemember(const UserReadGuard& user, const MessageBody& body, int64_t target) {
    if (body.TypeId == MessageTypeId::ReinforcmentArrived) return target > 0 && body.UserIdTo == user.Id();
    if (body.TypeId != MessageTypeId::BattleResult) return false;
    const auto& result = *body.BattleResult;
    const bool isAttacker = result.AttackerUserId == user.Id();
    if (!isAttacker && result.DefenderUserId != user.Id()) return false;
    if (result.SectorTypeId != MapObjectTypeId::UserOrLocation || result.AttackerAllianceId) return false;
    // The sender of hidden missiles is unknown.
    if (target > 0)
        return result.AttackerTroopsOrder != TroopsOrderId::MissileStrike || !result.HiddenMissileAttack || isAttacker;
    const auto note = AppModel::LocationNotes()[-target];
    return note ? isAttacker && (note->IsCity() || note->IsTower()) : user.Contacts().GetContact(-target) != nullptr;
}

/// Returns true if the opponent was weak, rich or strong. It is then useful to add them to the contacts.
static bool IsWorthRemembering(const UserReadGuard& user, const BattleResult& result) {
    constexpr double Rich = 10'000;
    const bool isAttacker = result.AttackerUserId == user.Id();
    const bool hasLosses = result.FriendlyTroopsLosses && !result.FriendlyTroopsLosses->IsEmpty();
    switch (result.AttackerTroopsOrder) {
    case TroopsOrderId::Attack: return result.ExternalSlotResult && (isAttacker ? !result.AttackerWon : hasLosses);
    case TroopsOrderId::Robbery:
        if (!result.RobberyResult) return false;
        if (!isAttacker) return hasLosses;
        return !result.AttackerWon ||
               (result.RobberyResult->Resources && result.RobberyResult->Resources->Capacity() >= Rich);
    case TroopsOrderId::Intelligence: {
        if (!isAttacker) return true;
        const auto& seen = result.IntelligenceResult;
        if (!result.AttackerWon || !seen || result.ExternalSlotResult) return false;
        const auto& goods = seen->Unprotected && !seen->Unprotected->IsEmpty() ? seen->Unprotected : seen->Resources;
        return goods && goods->Capacity() >= Rich &&
               (!seen->Troops || MathHelper::IsZero(TroopsWrapperReadOnly::GetPureAverageDefenderPower(*seen->Troops)));
    }
    case TroopsOrderId::MissileStrike: return !result.HiddenMissileAttack || isAttacker;
    default: return false;
    }
}

/// Shows the button for a note about the opponent, and suggests it after some battles.
void BattleResultContactsContext::Set(const UserReadGuard& user, const Message& message, bool mayPropose) {
    const auto& body = *message.Body;
    const auto target = GetTarget(user, body);
    NoteButtonVisibility.Set(Features()->UserContact->Enabled && CanRemember(user, body, target));
    if (NoteButtonVisibility) NoteButton->Set(user, target, target < 0);

    const auto& result = body.BattleResult;
    TooltipVisibility.Set(NoteButtonVisibility && result && mayPropose &&
                          !user.Contacts().GetContact(std::abs(target)) && result->SectorUserId >= 0 &&
                          IsWorthRemembering(user, *result));
    if (!TooltipVisibility) return;
    const bool isWeak = result->AttackerWon && result->AttackerUserId == user.Id() &&
                        result->AttackerTroopsOrder != TroopsOrderId::MissileStrike;
    NoteButtonDescription.SetLocalizedValue(isWeak ? "forms-BattleResultForm-ContactsButton-description"
                                                   : "forms-BattleResultForm-ContactsButton-descriptionAttack");
}

}
