/*
 * Holds the outcome of a battle as plain data, without methods that check or combine the fields.
 * `BattleResult` is the root: it carries the two sides, their troops and generals and the points
 * gained, and refers to smaller objects for details such as intelligence, a raid or a robbery.
 * Troops and generals come in pairs, the initial state and the losses, for several groups of
 * participants. Many fields are optional or references that can be null, so code that reads a
 * report has to test them first.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

class AllianceCityBattleFlagResult;
class AllianceCityBattleInfo;
class DrawingPart;
class ExternalSlotResult;
class GeneralsMonsterResult;
class LightEffectItem;
class Resources;
class SpecialAbilityBattleInfo;
class TournamentStatistics;
class Troops;
class TroopsTierBattleInfo;
class UserVantrelDataGeneral;
// These enums can be members by value although their values aren't known here, because the
// underlying type fixes their size. The definitions must use the same type, or the code doesn't
// compile.
enum class AllianceMemberRankId : int32_t;
enum class GeneralElement : int32_t;
enum class MapObjectTypeId : int32_t;
enum class RaidLocationKindId : int32_t;
enum class TroopsOrderId : int32_t;

// `Success` is 0, so `RobberyStatus{}` is `Success` too. A new `RobberyResult` therefore reads as
// successful until its status is set.
VANTREL_ENUM(RobberyStatus, int32_t, Success = 0)

class BattleSupporter : public Object {
    VANTREL_OBJECT(BattleSupporter)
    int64_t UserId = 0;
    Ref<Troops> TroopsInitial;
    Ref<Troops> TroopsLosses;
    // Empty means that there is no rank, which differs from a rank with the value 0.
    std::optional<AllianceMemberRankId> AllianceRankId;
};

/// The number of generals with each element. The element of a general is rock, paper or scissors. As in the game of
/// this name, each element beats one of the others.
class GeneralsElementsPresence : public Object {
    VANTREL_OBJECT(GeneralsElementsPresence)
    int32_t Rocks = 0;
    int32_t Papers = 0;
    int32_t Scissors = 0;
};

class IntelligenceResult : public Object {
    VANTREL_OBJECT(IntelligenceResult)
    Ref<vantrel::Troops> Troops;
    // The type is qualified because the member has the same name. Inside this class, plain
    // `Resources` means the member. `RaidResult` has no such member, so it can use the short name.
    Ref<vantrel::Resources> Resources;
    Ref<GeneralsElementsPresence> ElementsPresence;
    Dictionary<int32_t, int32_t> TowerFortificationsLevelByTypeId;
    Ref<vantrel::Resources> Unprotected;
};

class RaidResult : public Object {
    VANTREL_OBJECT(RaidResult)
    int32_t LocationStrengthLeft = 0;
    // The parts can't be changed through these references, unlike the other objects in this
    // result.
    List<Ref<const DrawingPart>> DrawingParts;
    RaidLocationKindId Kind{};
    Ref<Resources> ResourcesFound;
    Ref<Resources> ResourcesTaken;
    Ref<vantrel::Troops> Troops;
    Dictionary<int32_t, int32_t> BlackMarketItems;
    int32_t QuestPrototypeId = 0;
    int32_t UserLeague = 0;
    int64_t QuestBonus = 0;
    std::optional<int32_t> SkillPoints;
    double AStrength = 0;
    double AStrengthTotal = 0;
    std::optional<int32_t> StoryId;
    std::optional<int32_t> StepId;
};

class RobberyResult : public Object {
    VANTREL_OBJECT(RobberyResult)
    RobberyStatus Status{};
    Ref<vantrel::Resources> Resources;
    Ref<vantrel::Resources> BonusResources;
};

/// The result of a battle. The server sends each participant their own report.
class BattleResult : public Object {
    VANTREL_OBJECT(BattleResult)
    DateTime Time;
    int64_t SectorUserId = 0;  // owner of the place where the battle took place
    MapObjectTypeId SectorTypeId{};
    int64_t AttackerUserId = 0;
    int64_t DefenderUserId = 0;
    // An empty value stands for no alliance. The user IDs above aren't optional and start at 0
    // instead.
    std::optional<int64_t> AttackerAllianceId;
    std::optional<AllianceMemberRankId> AttackerUserAllianceRankId;
    std::optional<int64_t> DefenderAllianceId;
    std::optional<GeneralElement> AttackerElement;
    std::optional<GeneralElement> DefenderElement;
    TroopsOrderId AttackerTroopsOrder{};
    bool AttackerWon = false;
    bool HiddenRecon = false;
    bool HiddenMissileAttack = false;
    bool IsSectorProtection = false;
    int64_t RefUserId = 0;
    Ref<Troops> TroopsInitial;  // troops of the player who receives the report
    Ref<Troops> TroopsLosses;
    List<Ref<UserVantrelDataGeneral>> GeneralsInitial;
    List<Ref<UserVantrelDataGeneral>> GeneralsLosses;
    Ref<GeneralsElementsPresence> FriendlyElementPresence;
    int64_t Experience = 0;
    int64_t NewExperience = 0;
    int64_t BonusExperience = 0;
    std::optional<int64_t> WisdomPoints;
    std::optional<int64_t> BonusWisdomPoints;
    // The rating points are independent numbers. Nothing in this class keeps this one equal to the
    // sum of the more specific ones below, so don't calculate one from the others.
    int64_t RatingPoints = 0;
    int64_t RatingPointsAttacker = 0;
    int64_t RatingPointsDefender = 0;
    int64_t RatingPointsRobber = 0;
    int64_t RatingPointsOccupant = 0;
    int64_t RatingPointsRaids = 0;
    int64_t RatingPointsAllianceWars = 0;
    int64_t RatingPointsAllianceChallenges = 0;
    int64_t RatingPointsFutureRaids = 0;
    int64_t PvPPoints = 0;
    int64_t Percentage = 0;
    Ref<Troops> FriendlyTroopsInitial;
    Ref<Troops> FriendlyTroopsLosses;
    Ref<Troops> OpponentTroopsInitial;
    Ref<Troops> OpponentTroopsLosses;
    List<Ref<UserVantrelDataGeneral>> OpponentGeneralsInitial;
    List<Ref<UserVantrelDataGeneral>> OpponentGeneralsLosses;
    Ref<vantrel::RobberyResult> RobberyResult;
    Ref<vantrel::IntelligenceResult> IntelligenceResult;
    Ref<vantrel::RaidResult> RaidResult;
    std::optional<double> AntigenGained;
    List<Ref<BattleSupporter>> Supporters;
    List<Ref<TournamentStatistics>> StatisticsByTournament;
    Dictionary<int64_t, List<Ref<LightEffectItem>>> AttackerEffectsByUserId;
    Dictionary<int64_t, List<Ref<LightEffectItem>>> DefenderEffectsByUserId;
    Ref<AllianceCityBattleInfo> AllianceCityInfo;
    Dictionary<int32_t, int32_t> DestroyedFortificationLevelByTypeId;
    Ref<AllianceCityBattleFlagResult> AllianceCityFlagResult;
    Ref<vantrel::ExternalSlotResult> ExternalSlotResult;
    Dictionary<int64_t, List<Ref<TroopsTierBattleInfo>>> AttackerTroopsTiersInfosByUser;
    Dictionary<int64_t, List<Ref<TroopsTierBattleInfo>>> DefenderTroopsTiersInfosByUser;
    Ref<GeneralsMonsterResult> MonsterResult;
    List<Ref<SpecialAbilityBattleInfo>> OwnSpecialAbilities;
    // For the enemies there are only numbers, while the player's own abilities come as objects
    // with details.
    List<int32_t> EnemiesSpecialAbilities;
};

}
