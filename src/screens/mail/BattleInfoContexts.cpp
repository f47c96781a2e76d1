#include "screens/mail/BattleInfoContexts.h"

#include <algorithm>
#include <optional>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/MathHelper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/BattleResult.h"
#include "model/army/Troops.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTierBattleInfo.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticHospitalData.h"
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
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/AdviserTypeId.h"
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
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/BattleResultNote.h"
#include "screens/mail/MailHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(GeneralsBattleResultInfo, Context,
    FIELD(ShowGeneral), FIELD(Name), FIELD(Level), FIELD(GeneralType), FIELD(Element), FIELD(IsDead),
    FIELD(ElementBonus))
VANTREL_TYPE(BattleSideContext, Context,
    FIELD(Note), FIELD(Troops), FIELD(General), FIELD(Elements), FIELD(Abilities), FIELD(Allies), FIELD(IsDestroyed),
    FIELD(AttackLosses), FIELD(DefenceLosses), FIELD(ReconLosses), FIELD(HasLosses), FIELD(Survivors))
VANTREL_TYPE(BattleInfoContext, Context, FIELD(Own), FIELD(Opponent), FIELD(AreSurvivorsKnown), FIELD(OwnPart))
VANTREL_TYPE(IntelligenceBattleResultInfo, Context,
    FIELD(IsVisible), FIELD(IsSuccess), FIELD(ShowResources), FIELD(IsResourcesEmpty), FIELD(Troops), FIELD(Elements),
    FIELD(Resources), FIELD(AvailableSectorResources), FIELD(ShowFakeArmyEffect))
VANTREL_TYPE(ReinforcementBattleResultContext, Context,
    FIELD(Note), FIELD(Troops), FIELD(Generals), FIELD(AttackPower), FIELD(DefencePower), FIELD(ReconPower))
VANTREL_TYPE(BattleResultContactsContext, Context,
             FIELD(NoteButton), FIELD(HasContacts), FIELD(NoteButtonVisibility), FIELD(NoteButtonDescription),
             FIELD(TooltipVisibility), METHOD(HideTooltip))

using Counts = Dictionary<int32_t, int64_t>;
static Counts TroopCounts(const Ref<Troops>& troops) { return troops ? troops->CountByType : Counts(); }

static String LostPowerText(double power) {
    const double rounded = RoundHalfToEven(power);
    return rounded > 0 ? FormatHelper::Amount(rounded) : String("");
}

static String NameOf(GeneralTypeId type) {
    const auto info =
        StaticData::Current()->GeneralsData->GeneralTypeInfos.GetValueOrDefault(static_cast<int32_t>(type));
    return info ? LocalizedText::TextOf(info->VisualData->Name) : String("");
}

/// Returns the bonus in percent that one side of a battle had because of its element. There are three elements: rock,
/// paper and scissors. A side gets the bonus if its `element` beats `otherElement`, the element of the other side.
/// `strongest` is the strongest general of the side with `element`, or null.
static int32_t GetElementBonus(std::optional<GeneralElement> element, std::optional<GeneralElement> otherElement,
                               const Ref<UserVantrelDataGeneral>& strongest) {
    // The element of a general who specialises in raid locations never brings a bonus.
    const bool isOfRaidLocation = strongest && (strongest->TypeId == GeneralTypeId::RaidLocationAttack ||
                                                strongest->TypeId == GeneralTypeId::RaidLocationDefence);
    if (!element || isOfRaidLocation) return 0;
    // Any element beats a side that has no element.
    const bool hasBonus = !otherElement || GeneralExtensions::CanBeat(*element, *otherElement);
    const double bonus = StaticData::Current()->GeneralsData->ElementDominationFactor - 1;  // the factor is above 1
    return hasBonus ? ToInt32(bonus * 100) : 0;
}

/// Shows the strongest general of one side, whether the general died, and the bonus that this side had because its
/// element beat the other side's element. `isOwn` selects the player's side.
void GeneralsBattleResultInfo::Set(const UserReadGuard& user, const BattleResult& result, bool isOwn) {
    const bool hasPlayerAttacked = MailHelper::IsAttacker(result, AppModel::UserId());
    const bool isAttacker = isOwn ? hasPlayerAttacked : !hasPlayerAttacked;
    const auto element = isAttacker ? result.AttackerElement : result.DefenderElement;
    const auto otherElement = isAttacker ? result.DefenderElement : result.AttackerElement;
    const auto& generals = isOwn ? result.GeneralsInitial : result.OpponentGeneralsInitial;
    const auto& deadGenerals = isOwn ? result.GeneralsLosses : result.OpponentGeneralsLosses;
    // Generals who only increase resources are shown only if the side had no others.
    const auto getStrength = [&](const auto& general) {
        const bool isFighter = !GeneralExtensions::IsResourcesGeneral(general->TypeId);
        return std::tuple(isFighter, isFighter ? user.Generals().GetAllSkillsPower(*general) : 0.0);
    };
    const auto strongest = generals ? generals.FindMax(getStrength) : nullptr;
    ShowGeneral.Set(strongest != nullptr);
    Name.Set(strongest ? NameOf(strongest->TypeId) : String(""));
    Level.Set(strongest ? strongest->Level : 0);
    GeneralType.Set(strongest ? static_cast<int32_t>(strongest->TypeId) : 0);
    Element.Set(element ? static_cast<int32_t>(*element) : 0);
    IsDead.Set(strongest && deadGenerals &&
               deadGenerals.Any([&](const auto& dead) { return dead->Id == strongest->Id; }));

    ElementBonus.Set(GetElementBonus(element, otherElement, strongest));
}

/// Shows both sides of a battle. New players are protected, so troops that attack them turn back without a battle. The
/// report about such an attack shows the attacker as the losing side, but without losses.
void BattleInfoContext::Set(const UserReadGuard& user, const Message& message, bool showsWholeAttack) {
    const auto& body = *message.Body;
    if (body.TypeId == MessageTypeId::BattleResult) return SetBattle(user, message, showsWholeAttack);
    if (body.TypeId != MessageTypeId::UserUnderNoviceProtection || !body.UserIdFrom || !body.UserIdTo) return;
    // Only the attacker receives this report. So `UserIdTo` is the attacker, and `UserIdFrom` is the protected player.
    BattleResultNote::GetNotes(*body.UserIdTo).Show(user, *Own->Note);
    BattleResultNote::GetNotes(*body.UserIdFrom).Show(user, *Opponent->Note);
    Own->Troops->Set(user, TroopCounts(body.Troops), {});
    Opponent->Troops->Set(user, TroopCounts(nullptr), {});
    for (const auto& side : {Ref<BattleSideContext>(Own), Ref<BattleSideContext>(Opponent)}) {
        side->Troops->EmptyText.SetLocalizedValue("forms-battleResultForm-noTroops");
        side->General->ShowGeneral.Set(false);
        side->General->IsDead.Set(false);
        side->Elements->Set(*New<GeneralsElementsPresence>());
        side->Abilities->Clear();
        side->Allies.Set("");
        side->IsDestroyed.Set(false);
        side->AttackLosses.Set("");
        side->DefenceLosses.Set("");
        side->ReconLosses.Set("");
        side->HasLosses.Set(false);
    }
    AreSurvivorsKnown.Set(false);
}

using Ranks = Dictionary<int32_t, Ref<IRankInfoProvider>>;

/// The ranks that the troops of each player on one side of a battle had. The keys are the ids of the players. All troop
/// types of a tier have the same rank, so there is one rank (`Level`) for each tier.
using TiersByUser = Dictionary<int64_t, List<Ref<TroopsTierBattleInfo>>>;

/// Returns the highest rank (`Level`) that any player of a side had for each tier. The keys are the ids of the tiers.
static Dictionary<int32_t, int32_t> GetHighestLevels(const TiersByUser& byUser) {
    auto levels = Dictionary<int32_t, int32_t>::New();
    for (const auto& [userId, tiers] : byUser)
        for (const auto& tier : tiers)
            levels.Set(tier->TierId, std::max(levels.GetValueOrDefault(tier->TierId), tier->Level));
    return levels;
}

/// Returns the ranks for a list that contains the troops of all players of one side. Such a list can show only one rank
/// for each tier, so it shows the highest. `byUser` can be null.
static Ranks GetHighestRanks(const TiersByUser& byUser) {
    auto ranks = Ranks::New();
    if (!byUser) return ranks;
    const auto highestLevels = GetHighestLevels(byUser);
    for (const auto& [userId, tiers] : byUser)
        for (const auto& tier : tiers)
            if (tier->Level == highestLevels[tier->TierId])
                ranks.Set(tier->TierId, New<BattleResultUnitRankInfoProvider>(tier, tier->Level));
    return ranks;
}

/// Returns the ranks for the list of the player's troops. Set `showsHighest` to true if the list also contains the
/// troops of the player's allies. It then shows the highest rank that any of these players had for the tier. `byUser`
/// can be null.
static Ranks GetOwnRanks(const UserReadGuard& user, const TiersByUser& byUser, bool showsHighest) {
    auto ranks = Ranks::New();
    const auto ownTiers = byUser ? byUser.GetValueOrDefault(user.Id()) : nullptr;
    if (!ownTiers) return ranks;
    const auto highestLevels = GetHighestLevels(byUser);
    for (const auto& tier : ownTiers) {
        const int32_t level = showsHighest ? highestLevels[tier->TierId] : tier->Level;
        ranks.Set(tier->TierId, New<BattleResultUnitRankInfoProvider>(tier, level));
    }
    return ranks;
}

/// The troops of one side before a battle, and the losses of this side.
struct SideTroops {
    Ref<Troops> Initial, Losses;
};

/// Returns the troops of the player's side with their losses. Usually these are only the player's own troops. There are
/// two exceptions. If `showsWholeAttack` is true, attackers see the troops of all players who took part in the attack.
/// And if an alliance's city was attacked, the leader of the alliance sees all its defenders.
static SideTroops GetOwnTroops(const UserReadGuard& user, const BattleResult& result, bool isAttacker,
                               bool showsWholeAttack) {
    // The lists that begin with `Friendly` contain the troops of the whole side, and the others only the player's own
    // troops. Some reports contain only one of the two. Then use this one.
    const auto firstKnown = [](const Ref<Troops>& wanted, const Ref<Troops>& other) { return wanted ? wanted : other; };
    const auto city = AppModel::LocationNotes().GetByTargetId(result.DefenderUserId);
    const bool showsWholeSide =
        isAttacker ? showsWholeAttack : city && city->IsCity() && user.Alliance().IsAllianceLead();
    SideTroops troops;
    if (showsWholeSide)
        troops = {firstKnown(result.FriendlyTroopsInitial, result.TroopsInitial),
                  firstKnown(result.FriendlyTroopsLosses, result.TroopsLosses)};
    else
        troops = {result.TroopsInitial, firstKnown(result.TroopsLosses, result.FriendlyTroopsLosses)};
    // A report about a missile strike shows only losses.
    if (result.AttackerTroopsOrder == TroopsOrderId::MissileStrike) troops.Initial = nullptr;
    return troops;
}

/// Returns the key of the text that replaces an empty list of troops. It distinguishes a side without troops from a
/// side whose troops are unknown. `order` is the order of this side's troops.
static const char* GetEmptyText(const SideTroops& troops, TroopsOrderId order) {
    const bool areTroopsKnown = troops.Initial != nullptr;
    if (areTroopsKnown && troops.Initial->IsEmpty())
        return order == TroopsOrderId::Intelligence ? "forms-commandCenter-no_intelligence"
                                                    : "forms-commandCenter-no_army";
    // This side had troops, but the list hides all of them. BattleInfoContext::SetBattle() hides defensive troops after
    // some attacks on mines.
    const bool hasLosses = troops.Losses && !troops.Losses->IsEmpty();
    if (areTroopsKnown || hasLosses) return "forms-commandCenter-NoTroops";
    return troops.Losses ? "forms-commandCenter-no_losses" : "forms-commandCenter-no_army_data";
}

/// Shows the troops of one side, and the power of its lost troops.
static void Show(const UserReadGuard& user, BattleSideContext& side, const SideTroops& troops,
                 const TroopsPowerInfo& losses, const TroopsContext::Params& params) {
    side.Troops->Set(user, TroopCounts(troops.Initial), TroopCounts(troops.Losses), params);
    side.Troops->EmptyText.SetLocalizedValue(GetEmptyText(troops, params.OrderId));
    side.IsDestroyed.Set(troops.Initial && troops.Losses && !troops.Initial->IsEmpty() &&
                         troops.Losses->GetAllTroopsCount() >= troops.Initial->GetAllTroopsCount());
    side.AttackLosses.Set(LostPowerText(losses.Attack));
    side.DefenceLosses.Set(LostPowerText(losses.Defence));
    side.ReconLosses.Set(LostPowerText(losses.Recon));
    side.HasLosses.Set(side.AttackLosses.Value() != "" || side.DefenceLosses.Value() != "" ||
                       side.ReconLosses.Value() != "");
}

/// Returns how many troops of a side have survived, or nothing if the report doesn't contain this.
static std::optional<int64_t> CountSurvivors(const SideTroops& troops) {
    if (!troops.Initial || !troops.Losses) return std::nullopt;
    return std::max<int64_t>(troops.Initial->GetAllTroopsCount() - troops.Losses->GetAllTroopsCount(), 0);
}

/// Returns a text about the troops that allies had sent to defend the player, or "" if there were none. `own` contains
/// the troops that the screen lists on the player's side. All other troops there belong to allies.
static String DescribeAllies(const BattleResult& result, const SideTroops& own) {
    const auto count = [](const Ref<Troops>& troops) { return troops ? troops->GetAllTroopsCount() : 0; };
    const auto allies = own.Initial ? count(result.FriendlyTroopsInitial) - count(own.Initial) : 0;
    if (allies <= 0) return "";
    const auto fallen = std::max<int64_t>(count(result.FriendlyTroopsLosses) - count(result.TroopsLosses), 0);
    return Localized("forms-battleResultForm-allies", FormatHelper::Amount(static_cast<double>(allies)),
                     FormatHelper::Amount(static_cast<double>(fallen)));
}

/// Returns how many generals of each element fought on the player's side.
static Ref<GeneralsElementsPresence> CountElements(const BattleResult& result) {
    if (result.FriendlyElementPresence) return result.FriendlyElementPresence;
    const auto counts = New<GeneralsElementsPresence>();
    if (!result.GeneralsInitial) return counts;
    for (const auto& general : result.GeneralsInitial) {
        switch (general->Element) {
        case GeneralElement::Rock: ++counts->Rocks; break;
        case GeneralElement::Paper: ++counts->Papers; break;
        default: ++counts->Scissors; break;
        }
    }
    return counts;
}

/// Returns the special abilities of the player's troops, and whether they were used in the battle.
static List<FutureUnitAbilityContext::Params> GetAbilities(const BattleResult& result) {
    auto abilities = List<FutureUnitAbilityContext::Params>::New();
    if (!result.OwnSpecialAbilities) return abilities;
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
    Own->Elements->Set(*(showsWholeAttack ? CountElements(result) : New<GeneralsElementsPresence>()));
    Own->General->Set(user, result, true);
    Own->Abilities->Set(GetAbilities(result));
    Opponent->General->Set(user, result, false);

    // Each list shows the power that its troops had in this battle. The order of the troops selects this power:
    // attackers use their attack power, and defenders (`Reinforcement`) their defence power. In a reconnaissance
    // (`Intelligence`), both sides use their reconnaissance power.
    const auto orderOf = [order = result.AttackerTroopsOrder](bool isAttacker) {
        return isAttacker || order == TroopsOrderId::Intelligence ? order : TroopsOrderId::Reinforcement;
    };
    const auto power = TroopsPower::GetPowerParams(user, result);
    const auto own = GetOwnTroops(user, result, isAttacker, showsWholeAttack);
    // Strategic troops increase the power of other troops. Reports show the power without this bonus.
    Show(user, *Own, own,
         TroopsPowerInfo::GetTroopsPowerInfo(user, TroopCounts(own.Losses), /*isStrategyBonusIncluded=*/false, power),
         {.OwnerType = TroopsOwnerType::Own,
          .OrderId = orderOf(isAttacker),
          .Power = power,
          .Ranks = GetOwnRanks(
              user, isAttacker ? result.AttackerTroopsTiersInfosByUser : result.DefenderTroopsTiersInfosByUser,
              showsWholeAttack)});

    Own->Allies.Set(isAttacker ? String("") : DescribeAllies(result, own));
    if (Own->Allies.Value() != "") Own->Troops->EmptyText.SetLocalizedValue("forms-battleResultForm-noOwnTroops");

    // On some servers (`SeparateDefenceAttackTroops`), defensive troops have no power in an attack. So if the opponent
    // has attacked a mine to occupy it, hide the opponent's defensive troops.
    const auto location = AppModel::LocationNotes().GetByTargetId(result.SectorUserId);
    const bool onlyAttacking = reader != result.AttackerUserId &&
                               result.AttackerTroopsOrder == TroopsOrderId::Occupation && location &&
                               location->IsDynamicMine() && Features()->Unit->SeparateDefenceAttackTroops;
    const SideTroops opponent = {result.OpponentTroopsInitial, result.OpponentTroopsLosses};
    Show(user, *Opponent, opponent,
         TroopsPowerInfo::GetPureTroopsPowerInfo(user, TroopCounts(result.OpponentTroopsLosses),
                                                 /*isStrategyBonusIncluded=*/false),
         {.KindIdTypes = {onlyAttacking ? TroopsKindId::Attacking : TroopsKindId::All},
          .OwnerType = TroopsOwnerType::Foreign,
          .OrderId = orderOf(!isAttacker),
          .Ranks = GetHighestRanks(isAttacker ? result.DefenderTroopsTiersInfosByUser
                                              : result.AttackerTroopsTiersInfosByUser)});

    // The opponent's troops are those of the whole side. If the report shows only a part of the player's side, a
    // comparison would be wrong.
    const auto& side = result.FriendlyTroopsInitial;
    const bool isWholeSide =
        !side || (own.Initial && own.Initial->GetAllTroopsCount() == side->GetAllTroopsCount());
    const auto ownSurvivors = CountSurvivors(own), otherSurvivors = CountSurvivors(opponent);
    AreSurvivorsKnown.Set(isWholeSide && ownSurvivors && otherSurvivors && *ownSurvivors + *otherSurvivors > 0);
    if (!AreSurvivorsKnown) return;
    Own->Survivors.Set(FormatHelper::Amount(static_cast<double>(*ownSurvivors)));
    Opponent->Survivors.Set(FormatHelper::Amount(static_cast<double>(*otherSurvivors)));
    OwnPart.Set(static_cast<float>(*ownSurvivors) / static_cast<float>(*ownSurvivors + *otherSurvivors));
}

/// Returns true if the player's level is high enough for a hospital.
static bool HasLevelForHospital(const UserReadGuard& user) {
    const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdHospital);
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    return sale && user.Experience().Level() >= sale->RequiredUserLevel.value_or(0);
}

/// The hospital can't revive robots, missiles and traps, so the player must have lost other troops, too. Some days
/// after the battle, it can't revive any troops.
bool BattleInfoContext::CanUseHospital(const UserReadGuard& user, const Message& message) {
    const auto& result = *message.Body->BattleResult;
    const auto& losses = result.TroopsLosses;
    if (!result.TroopsInitial || result.TroopsInitial->IsEmpty() || !losses || losses->IsEmpty()) return false;
    // The first attack on a new player's base is part of the tutorial. Its attacker has the player's id, but negative.
    const bool isStagedAttack = result.AttackerUserId == -user.Id();
    if (isStagedAttack || !HasLevelForHospital(user)) return false;
    using enum TroopsGroupId;
    const bool isNothingRevivable =
        TroopsInfoHelper::CheckTroopsBelongsToGroups(losses, {Robots, FutureRobots, Missile, Traps});
    if (isNothingRevivable) return false;
    const auto days = StaticData::Current()->HospitalData->TroopsResurrectionDaysLimit;
    return message.Body->Time.AddDays(days) >= user.Normalization().Time();
}

/// Returns the effect that made the player's army look larger or smaller to the enemy's scouts. Returns `None` if there
/// was no such effect.
static IntelligenceBattleResultInfo::TroopsEffectType GetFakeArmyEffect(const UserReadGuard& user,
                                                                       const BattleResult& battle) {
    using enum IntelligenceBattleResultInfo::TroopsEffectType;
    const auto effects =
        battle.DefenderEffectsByUserId ? battle.DefenderEffectsByUserId.GetValueOrDefault(user.Id()) : nullptr;
    if (!effects) return None;
    const auto effect =
        effects.FirstOrDefault([](const auto& each) { return each->TypeId == EffectTypeId::UserFakeArmy; });
    if (!effect) return None;
    constexpr double RealSize = 100;  // in percent
    return effect->Power && *effect->Power < RealSize ? ShrinkArmy : FakeArmy;
}

/// Shows what the scouts have found: resources, troops and generals.
void IntelligenceBattleResultInfo::Set(const UserReadGuard& user, const Message& message) {
    const auto& battle = *message.Body->BattleResult;
    const auto& seen = battle.IntelligenceResult;
    const auto& slot = battle.ExternalSlotResult;
    IsSuccess.Set(battle.AttackerWon);
    // The result is in `seen`, or in `slot` if the scouts have explored an outpost.
    IsVisible.Set(battle.AttackerTroopsOrder == TroopsOrderId::Intelligence && (seen || (slot && slot->TroopsInSlot)));
    if (!IsVisible) return;

    const bool isBase = battle.SectorTypeId == MapObjectTypeId::UserOrLocation && battle.SectorUserId >= 0;
    ShowResources.Set(seen && isBase && !slot);
    IsResourcesEmpty.Set(!seen || !seen->Resources || seen->Resources->IsEmpty());
    Resources->Set(seen ? seen->Resources : nullptr);
    // After a successful reconnaissance, the attacker also sees how many of these resources a robbery could bring. This
    // is possible only on servers where players can save contacts (`UserContact`).
    const bool seesLoot =
        seen && battle.AttackerWon && battle.AttackerUserId == user.Id() && Features()->UserContact->Enabled;
    AvailableSectorResources->Set(seesLoot ? seen->Unprotected : nullptr);
    ShowTroops(user, message);
    Elements->Set(*(seen && seen->ElementsPresence ? seen->ElementsPresence : New<GeneralsElementsPresence>()));
    ShowFakeArmyEffect.Set(GetFakeArmyEffect(user, battle));
}

/// Shows the troops that the scouts have found. If they were in an outpost, `ExternalSlotResult` contains them.
void IntelligenceBattleResultInfo::ShowTroops(const UserReadGuard& user, const Message& message) {
    const auto& battle = *message.Body->BattleResult;
    const auto& seen = battle.IntelligenceResult;
    const auto& slot = battle.ExternalSlotResult;
    const auto reader = MailHelper::ReaderOf(message);
    const bool isOwn = reader == battle.SectorUserId && reader == battle.DefenderUserId;
    auto troops = seen ? seen->Troops : nullptr;
    if (!troops && slot) troops = slot->TroopsInSlot;
    Troops->Set(user, TroopCounts(troops),
                {.OwnerType = isOwn ? TroopsOwnerType::Own : TroopsOwnerType::Foreign,
                 .Ranks = GetHighestRanks(battle.DefenderTroopsTiersInfosByUser)});
    Troops->EmptyText.SetLocalizedValue("forms-battleResultForm-noTroopsDetected");
}

/// A tutorial quest asks the player to read about the first reinforcements. Completes it if `body` is their report. The
/// game itself has sent these reinforcements, so the sender's id is 0.
static void CompleteReinforcementsQuest(const UserReadGuard& user, const MessageBody& body) {
    const bool isSentByGame = body.UserIdFrom == 0;
    if (isSentByGame)
        QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenAdviser,
                                             static_cast<int32_t>(AdviserTypeId::Vantrel));
}

/// Shows the reinforcements that have arrived or returned: the troops with their power, the generals and the other
/// player.
void ReinforcementBattleResultContext::Set(const UserReadGuard& user, const Message& message) {
    const auto& body = *message.Body;
    const auto counts = TroopCounts(body.Troops);
    // Calculate the power of returned troops with the player's bonuses, because the troops belong to the player.
    // Reinforcements belong to other players, whose bonuses are unknown.
    const auto power = body.TypeId == MessageTypeId::TroopsSentBack
                           ? TroopsPowerInfo::GetTroopsPowerInfo(user, counts, /*isStrategyBonusIncluded=*/false, {})
                           : TroopsPowerInfo::GetPureTroopsPowerInfo(user, counts, /*isStrategyBonusIncluded=*/false);
    AttackPower.Set(ToInt32(power.Attack));
    DefencePower.Set(ToInt32(power.Defence));
    ReconPower.Set(ToInt32(power.Recon));
    Troops->Set(user, counts, {.OwnerType = TroopsOwnerType::Foreign});

    String names = "";
    if (const auto& info = body.GeneralsMessageInfo; info && info->Generals)
        for (const auto& general : info->Generals) names = names + (names == "" ? "" : ", ") + NameOf(general->TypeId);
    Generals.Set(names);

    const auto otherId = body.UserIdFrom == user.Id() ? body.UserIdTo : body.UserIdFrom;
    Note->Set(user, otherId ? AppModel::UserNotes()[*otherId] : nullptr);
    CompleteReinforcementsQuest(user, body);
}

/// Returns the id of the opponent, or of the player who has sent reinforcements. The id is positive for players,
/// negative for mines, towers and cities, and 0 if the report has neither.
static int64_t GetTarget(const UserReadGuard& user, const MessageBody& body) {
    if (body.TypeId == MessageTypeId::ReinforcementArrived) return body.UserIdFrom.value_or(0);
    if (body.TypeId != MessageTypeId::BattleResult) return 0;
    const auto& result = *body.BattleResult;
    return result.SectorUserId == user.Id() ? result.AttackerUserId : result.SectorUserId;
}

/// Returns true if the player can save the opponent as a contact. `target` is the result of GetTarget().
static bool CanRemember(const UserReadGuard& user, const MessageBody& body, int64_t target) {
    const bool isPlayer = target > 0;
    if (body.TypeId == MessageTypeId::ReinforcementArrived) return isPlayer && body.UserIdTo == user.Id();
    if (body.TypeId != MessageTypeId::BattleResult) return false;
    const auto& result = *body.BattleResult;
    const bool isAttacker = result.AttackerUserId == user.Id();
    if (!isAttacker && result.DefenderUserId != user.Id()) return false;
    // The player can save contacts only for players, cities and towers, but not for raid locations. Reports that
    // contain the attacker's alliance never have the button.
    if (result.SectorTypeId != MapObjectTypeId::UserOrLocation || result.AttackerAllianceId) return false;
    // The victim of hidden missiles doesn't know who has sent them, so the victim can't save the sender.
    if (isPlayer)
        return result.AttackerTroopsOrder != TroopsOrderId::MissileStrike || !result.HiddenMissileAttack || isAttacker;
    // Only attackers can save a city or a tower. Without `location`, it is unknown whether the target is a city or a
    // tower. Then show the button only if the target was already saved, so that the player can edit the contact.
    const auto location = AppModel::LocationNotes().GetByTargetId(target);
    return location ? isAttacker && (location->IsCity() || location->IsTower())
                    : user.Contacts().GetContact(-target) != nullptr;
}

/// Returns true if the game should suggest saving the opponent as a contact. It suggests this for targets with many
/// resources, and for enemies who have defeated the player, caused losses or explored the base. It also suggests this
/// after a missile strike.
static bool IsWorthRemembering(const UserReadGuard& user, const BattleResult& result) {
    constexpr double RichResources = 10'000;  // a target with so many resources is worth a robbery
    const bool isAttacker = result.AttackerUserId == user.Id();
    const bool hasLosses = result.FriendlyTroopsLosses && !result.FriendlyTroopsLosses->IsEmpty();
    switch (result.AttackerTroopsOrder) {
    case TroopsOrderId::Attack:
        // Players attack outposts, towers and cities with this order. Suggest saving the opponent only after a battle
        // for an outpost.
        if (!result.ExternalSlotResult) return false;
        return isAttacker ? !result.AttackerWon : hasLosses;
    case TroopsOrderId::Robbery: {
        if (!result.RobberyResult) return false;
        if (!isAttacker) return hasLosses;
        const auto& loot = result.RobberyResult->Resources;
        return !result.AttackerWon || (loot && loot->Capacity() >= RichResources);
    }
    case TroopsOrderId::Intelligence: {
        if (!isAttacker) return true;
        const auto& seen = result.IntelligenceResult;
        if (!result.AttackerWon || !seen || result.ExternalSlotResult) return false;
        // `Unprotected` are the resources that attackers could steal. If the report doesn't contain them, use all
        // resources.
        const auto& loot = seen->Unprotected && !seen->Unprotected->IsEmpty() ? seen->Unprotected : seen->Resources;
        const bool isRich = loot && loot->Capacity() >= RichResources;
        if (!isRich) return false;
        // A rich base is only an easy target if nobody defends it.
        return !seen->Troops || MathHelper::IsZero(TroopsWrapper::GetPureAverageDefenderPower(*seen->Troops));
    }
    case TroopsOrderId::MissileStrike:  // the victim of hidden missiles doesn't know the enemy
        return !result.HiddenMissileAttack || isAttacker;
    default: return false;
    }
}

/// Shows the button that saves the opponent as a contact. After some battles, a hint beside the button suggests this.
void BattleResultContactsContext::Set(const UserReadGuard& user, const Message& message, bool mayPropose) {
    const auto& body = *message.Body;
    const auto target = GetTarget(user, body);
    const bool isLocation = target < 0;
    HasContacts.Set(Features()->UserContact->Enabled);
    NoteButtonVisibility.Set(HasContacts && CanRemember(user, body, target));
    if (NoteButtonVisibility) NoteButton->Set(user, target, isLocation);

    const auto& result = body.BattleResult;
    const auto contactId = std::abs(target);  // contacts contain the positive ids of places
    const auto hasNote = [&] { return user.Contacts().GetContact(contactId) != nullptr; };
    const auto isInBase = [&] { return result->SectorUserId >= 0; };
    TooltipVisibility.Set(NoteButtonVisibility && result && mayPropose && !hasNote() && isInBase() &&
                          IsWorthRemembering(user, *result));
    if (!TooltipVisibility) return;
    const bool isRichTarget = result->AttackerWon && result->AttackerUserId == user.Id() &&
                              result->AttackerTroopsOrder != TroopsOrderId::MissileStrike;
    NoteButtonDescription.SetLocalizedValue(isRichTarget ? "forms-BattleResultForm-ContactsButton-description"
                                                         : "forms-BattleResultForm-ContactsButton-descriptionAttack");
}

}
