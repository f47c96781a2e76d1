/*
 * Registers the battle report and the smaller results inside it with the type system, by pairing
 * C++ members with the short keys that stand for them in serialized data. There is no battle logic
 * here: the tables only describe how the data is laid out. BattleResult is the root, and it
 * carries the outcomes of a robbery, a scouting mission and a raid under "b", "g" and "c", and the
 * supporters under "j". The keys are a contract with whoever writes or reads the data, so a member
 * can be renamed freely in C++ as long as its key stays the same.
 */
#include "model/army/BattleResult.h"

#include "base/Register.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsTierBattleInfo.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/economy/SpecialAbilityBattleInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralReports.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/RaidLocationType.h"
#include "model/player/Resources.h"
#include "model/quests/TournamentStatistics.h"

namespace vantrel {

// A key has a meaning only inside its own table, so the same letter can stand for different
// members. For example, "t" is TroopsInitial here but Time in BattleResult, where TroopsInitial
// has the key "i". Never copy a key from one table to another by the member's name. Within one
// table each key must stay unique, otherwise two members would compete for the same value. Before
// adding a member, search the whole table, because many keys aren't the initial of their member:
// in BattleResult, "h" is SectorTypeId and "z" is DefenderAllianceId. The quoted full name is
// separate from the C++ class name and doesn't follow when the class is renamed or moved.
VANTREL_TYPE(BattleSupporter, Object, "Assets.Core.Model.Gameplay.Sector.BattleSupporter",
    FIELD(UserId, "i"),
    FIELD(TroopsInitial, "t"),
    FIELD(TroopsLosses, "l"),
    FIELD(AllianceRankId, "r"))

VANTREL_TYPE(GeneralsElementsPresence, Object, "Assets.Core.Model.Gameplay.Sector.GeneralsElementsPresence",
    FIELD(Rocks, "r"),
    FIELD(Papers, "p"),
    FIELD(Scissors, "s"))

VANTREL_TYPE(IntelligenceResult, Object, "Assets.Core.Model.Gameplay.Sector.IntelligenceResult",
    FIELD(Troops, "i"),
    FIELD(Resources, "c"),
    FIELD(ElementsPresence, "g"),
    FIELD(TowerFortificationsLevelByTypeId, "f"),
    FIELD(Unprotected, "u"))

VANTREL_TYPE(RaidResult, Object, "Assets.Core.Model.Gameplay.Sector.RaidResult",
    FIELD(LocationStrengthLeft, "s"),
    FIELD(DrawingParts, "d"),
    FIELD(Kind, "k"),
    FIELD(ResourcesFound, "e"),
    FIELD(ResourcesTaken, "r"),
    FIELD(Troops, "f"),
    FIELD(BlackMarketItems, "i"),
    FIELD(QuestPrototypeId, "q"),
    FIELD(UserLeague, "l"),
    FIELD(QuestBonus, "g"),
    FIELD(SkillPoints, "p"),
    FIELD(AStrength, "a"),
    FIELD(AStrengthTotal, "y"),
    FIELD(StoryId, "x"),
    FIELD(StepId, "t"))

VANTREL_TYPE(RobberyResult, Object, "Assets.Core.Model.Gameplay.Sector.RobberyResult",
    FIELD(Status, "s"),
    FIELD(Resources, "r"),
    FIELD(BonusResources, "b"))

VANTREL_TYPE(BattleResult, Object, "Assets.Core.Model.Gameplay.Sector.BattleResult",
    FIELD(Time, "t"),
    FIELD(SectorUserId, "s"),
    FIELD(SectorTypeId, "h"),
    FIELD(AttackerUserId, "a"),
    FIELD(DefenderUserId, "d"),
    FIELD(AttackerAllianceId, "m"),
    FIELD(AttackerUserAllianceRankId, "q"),
    FIELD(DefenderAllianceId, "z"),
    FIELD(AttackerElement, "ae"),
    FIELD(DefenderElement, "de"),
    FIELD(AttackerTroopsOrder, "o"),
    FIELD(AttackerWon, "w"),
    FIELD(HiddenRecon, "hr"),
    FIELD(HiddenMissileAttack, "sa"),
    FIELD(IsSectorProtection, "sp"),
    FIELD(RefUserId, "r"),
    FIELD(TroopsInitial, "i"),
    FIELD(TroopsLosses, "l"),
    FIELD(GeneralsInitial, "gi"),
    FIELD(GeneralsLosses, "gl"),
    FIELD(FriendlyElementPresence, "ep"),
    FIELD(Experience, "e"),
    FIELD(NewExperience, "u"),
    FIELD(BonusExperience, "be"),
    FIELD(WisdomPoints, "wp"),
    FIELD(BonusWisdomPoints, "bw"),
    FIELD(RatingPoints, "v"),
    FIELD(RatingPointsAttacker, "ra"),
    FIELD(RatingPointsDefender, "rd"),
    FIELD(RatingPointsRobber, "rr"),
    FIELD(RatingPointsOccupant, "ro"),
    FIELD(RatingPointsRaids, "rl"),
    FIELD(RatingPointsAllianceWars, "rw"),
    FIELD(RatingPointsAllianceChallenges, "rc"),
    FIELD(RatingPointsFutureRaids, "fl"),
    FIELD(PvPPoints, "pv"),
    FIELD(Percentage, "pr"),
    FIELD(FriendlyTroopsInitial, "f"),
    FIELD(FriendlyTroopsLosses, "y"),
    FIELD(OpponentTroopsInitial, "n"),
    FIELD(OpponentTroopsLosses, "p"),
    FIELD(OponentGeneralsInitial, "ogi"),
    FIELD(OponentGeneralsLosses, "ogl"),
    FIELD(RobberyResult, "b"),
    FIELD(IntelligenceResult, "g"),
    FIELD(RaidResult, "c"),
    FIELD(AntigenGained, "x"),
    FIELD(Supporters, "j"),
    FIELD(StatisticsByTournament, "ts"),
    FIELD(AttackerEffectsByUserId, "af"),
    FIELD(DefenderEffectsByUserId, "df"),
    FIELD(AllianceCityInfo, "ci"),
    FIELD(DestroyedFortificationLevelByTypeId, "tf"),
    FIELD(AllianceCityFlagResult, "fr"),
    FIELD(ExternalSlotResult, "es"),
    FIELD(AttackerTroopsTiersInfosByUser, "at"),
    FIELD(DefenderTroopsTiersInfosByUser, "dt"),
    FIELD(MonsterResult, "mr"),
    FIELD(OwnSpecialAbilities, "aa"),
    FIELD(EnemiesSpecialAbilities, "ab"))

}
