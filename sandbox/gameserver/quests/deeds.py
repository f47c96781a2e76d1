"""Conditions of quests. Only the server checks them. Some look at what the player has. Others count what the player has
done since the quest opened. The function that gives the player something also counts it: `collect_screws` for screws,
`add_experience` for experience, and `add_troops` for troops."""

from __future__ import annotations

from enum import IntEnum
from typing import Any, Callable, Iterator

from ..army.armies import counts_of
from ..army.marches import is_deposit
from ..configuration import level_of
from ..game import Game
from ..map.external_buildings import add_screws
from ..notes import location_note
from ..records.battles import BattleResult
from ..records.belongings import UserGeneralInfo
from ..records.enums import MarchOrderId, TroopsKindId
from ..records.player import SceneObject, UserQuestDataFluent
from ..records.quests import (
    QuestCompletion, QuestCompletionByAbility, QuestCompletionByBattle, QuestCompletionByBlackMarketItem,
    QuestCompletionByBuilding, QuestCompletionByDrawingOrTechnology, QuestCompletionByExternalBuilding,
    QuestCompletionByStats, QuestCompletionByTechnology, QuestCompletionByTroops, QuestCompletionByTroopsTier,
    QuestCompletionDynamicMine, QuestCompletionFeature, QuestCompletionGenerals, QuestCompletionGeneralsMonster,
    QuestCompletionPeriodic, QuestCompletionRaidLocation, UserPeriodicQuestStateData)
from ..records.raids import RaidLocation
from ..times import MINUTE_MS
from ..world import COMPLETED, IN_PROGRESS
from .tournaments import MINUTES_PER_POINT, Deed, add_score

SPECIAL_ACTIVE, SPECIAL_COMPLETED, SPECIAL_CLOSED = 10, 15, 20  # the states of a special quest in its pack
# The PrototypeId of a quest for an achievement is this number plus the id of the achievement.
ACHIEVEMENTS = 200_000
# The player gets one point in a tournament for each 10 points of strength of the defeated enemies.
STRENGTH_PER_POINT = 10
POINTS_PER_RAID_LEVEL = 50  # points in a tournament for each level of a raid location that the player has won
BOUGHT = 0  # the action "buy an item" in the condition of a quest
LEVEL, RANK, SKILLS, AWAKENING = 1, 2, 3, 4  # what a quest can ask of a general


class Periodic(IntEnum):
    Buildings = 300000
    Troops = 300001
    Technologies = 300002
    Skills = 300003
    ItemsGround = 300004
    AllianceJoined = 300005
    RaidsWon = 300006
    Experience = 300007
    ItemsUpgraded = 300012
    Screws = 300015
    QuestsClosed = 300023
    ItemsUsed = 300030
    TroopsOrdered = 300033


STATISTICS = {4: "FunctionalBuildingsFinished", 5: "FunctionalBuildingsUpgraded", 6: "DecorBuildingsFinished",
              7: "DefensiveBuildingsFinished", 12: "TechnologiesLearned", 13: "TechnologiesUpgraded",
              14: "InfantryTroopsBuilt", 15: "ArmouredTroopsBuilt", 16: "ArtilleryTroopsBuilt",
              17: "AerospaceTroopsBuilt", 18: "AttackingTroopsBuilt", 19: "DefensiveTroopsBuilt",
              20: "SuccessfulIntelligenceCount", 22: "ClanMembers", 28: "CaravansSent", 32: "SuccessfulAttackCount"}


def open_conditions(game: Game) -> Iterator[QuestCompletion]:
    now = game.now
    for state in game.data.QuestData.OpenedStates:
        if state.StateId == IN_PROGRESS and (state.TimeDeadline is None or state.TimeDeadline >= now):
            yield from (each for each in state.Completions if each.StateId != COMPLETED)


def complete_conditions(game: Game, is_met: Callable[[QuestCompletion], bool]) -> bool:
    """Completes the open conditions of quests for which `is_met` returns true, and the quests whose conditions are all
    complete. Returns true if any condition was completed."""
    met = [condition for condition in open_conditions(game) if is_met(condition)]
    for condition in met:
        condition.StateId = COMPLETED
    for state in game.data.QuestData.OpenedStates if met else ():
        if state.StateId != IN_PROGRESS or not state.Completions:
            continue
        if any(condition.StateId != COMPLETED for condition in state.Completions):
            continue
        state.StateId = COMPLETED
        record_achievement(game, state.PrototypeId)
        # A special quest of a day, week or month belongs to a pack of such quests. The pack has its own entry with the
        # state of each quest, so update this entry, too.
        entry = special_entry(game, state.PeriodicQuestGroupId, state.QuestId)
        if entry is not None:
            entry.QuestStateId = SPECIAL_COMPLETED
    return bool(met)


def special_entry(game: Game, group_id: int | None, quest_id: int) -> UserPeriodicQuestStateData | None:
    periodic_data = game.data.QuestData.PeriodicData
    group = periodic_data and periodic_data.Groups.find(GroupId=group_id)
    return group and group.PeriodicQuestsData.find(QuestId=quest_id)


def record_achievement(game: Game, prototype: int) -> None:
    """Records an achievement, which allows the player to buy its statue."""
    if any(level.PrototypeId == prototype - ACHIEVEMENTS
           for kind in game.configuration.data.QuestData.StatsQuestTypes for level in kind.Levels):
        quests = game.data.QuestData
        completed_ids = quests.FluentData.CompletedQuestIds.raw if quests.FluentData else ()
        quests.FluentData = UserQuestDataFluent(CompletedQuestIds=sorted({*completed_ids, prototype - ACHIEVEMENTS}))
        game.refresh_client()


def has_achieved(game: Game, prototype: int) -> bool:
    fluent_data = game.data.QuestData.FluentData
    return fluent_data is not None and prototype - ACHIEVEMENTS in fluent_data.CompletedQuestIds.raw


def complete_fulfilled_quests(game: Game) -> bool:
    """Completes each condition that the player's state meets. Returns true if there were any."""
    if watch_deposits(game):  # A deposit that the player has left mustn't count as held any more.
        game.refresh_client()
    return complete_conditions(game, lambda condition: is_met(game, condition))


def is_met(game: Game, condition: QuestCompletion) -> bool:
    return any(is_reached(game, wanted) for part, is_reached in REACHED.items() if (wanted := getattr(condition, part)))


def has_buildings(game: Game, wanted: QuestCompletionByBuilding) -> bool:
    return wanted.CountRequired <= (wanted.CountBuilt if wanted.CountBuilt >= 0 else count_buildings(game, wanted))


def count_buildings(game: Game, wanted: QuestCompletionByBuilding) -> int:
    return sum(is_wanted(wanted, building) for building in game.data.Sector.SectorScene.SceneObjects)


def is_wanted(wanted: QuestCompletionByBuilding, building: SceneObject) -> bool:
    return (building.TypeId == wanted.SotId and level_of(building) >= wanted.Level
            and wanted.SlotId in (None, building.GraphicsInfo.SlotId))


def has_technology(game: Game, wanted: QuestCompletionByTechnology) -> bool:
    return any(technology.TypeId == wanted.SotId and level_of(technology) >= wanted.Level
               for technology in game.data.TechnologyCenter.ResearchedTechnologies)


def has_troops(game: Game, wanted: QuestCompletionByTroops) -> bool:
    return wanted.CountRequired <= (wanted.CountBuilt if wanted.CountBuilt >= 0
                                    else game.data.TroopsData.Troops.CountByType.get(wanted.TroopsTypeId, 0))


def has_statistic(game: Game, wanted: QuestCompletionByStats) -> bool:
    name = STATISTICS.get(wanted.StatsTypeId)
    return name is not None and getattr(game.data.StatsData, name) >= wanted.ValueRequired


def has_won(game: Game, wanted: QuestCompletionRaidLocation) -> bool:
    """Returns true if the player has won the wanted step of a story, or a raid location of the wanted level. Earlier
    victories count too."""
    data = game.data.RaidData
    if wanted.StoryId is not None:
        story = data.StoryData and data.StoryData.StoryInfoById.get(wanted.StoryId)
        return (story.CompletedStep if story else 0) >= (wanted.StepId or 0)
    return (0 < (wanted.FutureLocationLevel or 0) <= data.FutureMaxWonLevel
            or 0 < wanted.MaxDemandedWonLocationLevel <= data.MaxWonLevel)


def has_points(game: Game, wanted: QuestCompletionPeriodic) -> bool:
    joined = wanted.QuestData.PrototypeId == Periodic.AllianceJoined and game.data.AllianceData.AllianceId is not None
    return joined or wanted.CurrentPoints >= wanted.QuestData.NeedCollectPoints


def takes_part_in_attack(game: Game, wanted: QuestCompletionByBattle) -> bool:
    """Returns true if the player takes part in a joint attack. Other battles are counted when they take place."""
    return wanted.OrderId == MarchOrderId.Attack and any(
        unit.OwnerUserId == game.user.Id and unit.CooperativeAttackId is not None for unit in game.data.WorldData.Units)


def has_ability(game: Game, wanted: QuestCompletionByAbility) -> bool:
    ability = game.data.DragonData.Abilities.find(TypeId=wanted.AbilityId) if game.data.DragonData else None
    return ability is not None and ability.ConstructionInfo.Level >= wanted.Level


def has_drawing(game: Game, wanted: QuestCompletionByDrawingOrTechnology) -> bool:
    """Returns true if the player has the wanted part of a drawing, or has researched a technology that needs this
    drawing. The research uses up the drawing, so the technology counts, too."""
    drawing = game.data.DrawingArchive.Drawings.find(TypeId=wanted.DrawingId) if game.data.DrawingArchive else None
    if drawing is not None and drawing.DrawingInfo.DrawingParts.raw[wanted.Part] > 0:
        return True
    learned = [technology for technology in game.data.TechnologyCenter.ResearchedTechnologies
               if level_of(technology) > 0]
    for technology in learned:
        required_objects = game.configuration.types[technology.TypeId].SaleableInfo.RequiredObjects
        if any(required.TypeId == wanted.DrawingId for required in required_objects):
            return True
    return False


def has_external_buildings(game: Game, wanted: QuestCompletionByExternalBuilding) -> bool:
    slots_data = game.data.ExternalSlotsData
    buildings = slots_data.BuildingsData.Buildings if slots_data and slots_data.BuildingsData else ()
    fitting = [building for building in buildings
               if (building.TypeId or 0) == wanted.TypeId and building.SlotId is not None
               and building.ConstructionInfo.Level >= wanted.Level]
    return len(fitting) >= wanted.CountRequired


def has_skins(game: Game, wanted: QuestCompletionFeature) -> bool:
    skins = game.data.CitySkinsData
    return skins is not None and len(skins.PurchasedSkinTypeIds) >= wanted.CountRequired


def has_tier_level(game: Game, wanted: QuestCompletionByTroopsTier) -> bool:
    tier = game.data.TroopsData.TiersLevelInfo.get(wanted.TroopsTierId)
    return tier is not None and tier.ConstructionInfo.Level >= wanted.Level


def has_beaten(game: Game, wanted: QuestCompletionGeneralsMonster) -> bool:
    monsters = game.data.MonstersData
    return monsters is not None and monsters.HighestLevelKilled >= wanted.MaxDemandedWonMonsterLevel


def has_general(game: Game, wanted: QuestCompletionGenerals) -> bool:
    """Returns true if one of the player's generals has reached the value that a quest asks for. `wanted.Action` says
    whether this is a level, a rank, the sum of the skills, or an awakening."""
    def value_of(general: UserGeneralInfo) -> int:
        skills = sum(level for _, level in general.SkillLevels.items())
        return {LEVEL: general.Level, RANK: general.Rank, SKILLS: skills,
                AWAKENING: general.AwakeningLevel}.get(wanted.Action, 0)

    generals_data = game.data.GeneralsData
    return generals_data is not None and any(value_of(general) >= wanted.Value
                                             for general in generals_data.GeneralCollection)


def has_mined_deposit(game: Game, wanted: QuestCompletionDynamicMine) -> bool:
    """Returns true if the player has got enough from deposits, or has held one for long enough."""
    if wanted.MinutesToDefend is not None:
        return any(game.now - since >= wanted.MinutesToDefend * MINUTE_MS
                   for _, since in wanted.DefendingStartTimeByLocationId.items())
    return wanted.ResourcesToCollect is not None and (wanted.ResourcesCollected or 0) >= wanted.ResourcesToCollect


def watch_deposits(game: Game) -> bool:
    """Records since when the player has held each deposit. Some quests ask the player to hold a deposit for some time,
    and store these times in their condition `DynamicMine`. Returns true if the player has got or lost a deposit."""
    has_changed = False
    for condition in open_conditions(game):
        wanted = condition.DynamicMine
        if not wanted or wanted.MinutesToDefend is None:
            continue
        former = dict(wanted.DefendingStartTimeByLocationId.items())
        # `OccupationStartTime` is first the time at which the player took the deposit. It moves on when troops take
        # resources home. So a time that is already recorded stays as it is.
        held_since = {note.Id: former.get(note.Id, note.OccupationStartTime) for note in game.locations
                      if is_deposit(note) and note.OccupantUserId == game.user.Id
                      and wanted.ResourceTypeId in (None, note.MineInfo.ResourceTypeId)}
        if held_since != former:
            wanted.DefendingStartTimeByLocationId = held_since
            has_changed = True
    return has_changed


def check_deposit_quests(game: Game) -> None:
    """Checks the quests about held deposits before the player's troops leave one."""
    watch_deposits(game)
    if complete_conditions(game, lambda condition: (
            condition.DynamicMine is not None and has_mined_deposit(game, condition.DynamicMine))):
        game.refresh_client()


def count_mined_resources(game: Game, goods: float) -> None:
    for condition in open_conditions(game):
        if condition.DynamicMine and condition.DynamicMine.ResourcesToCollect is not None:
            condition.DynamicMine.ResourcesCollected = (condition.DynamicMine.ResourcesCollected or 0) + goods


def has_bought(game: Game, wanted: QuestCompletionByBlackMarketItem) -> bool:
    """Returns true if the player has ever bought one of these items. Some of them can be bought only a few times."""
    market = game.data.BlackMarketData
    return wanted.Action == BOUGHT and market is not None and any(
        market.PurchaseCountById.get(item_id, 0) > 0 for item_id in wanted.ItemsApproved)


REACHED: dict[str, Callable[[Game, Any], bool]] = {
    "ByDrawingOrTechnology": has_drawing, "ByAbility": has_ability, "ByExternalBuilding": has_external_buildings,
    "ByFeature": has_skins, "ByTroopsTier": has_tier_level, "GeneralsMonster": has_beaten, "Generals": has_general,
    "DynamicMine": has_mined_deposit, "ByBuilding": has_buildings, "ByTechnology": has_technology,
    "ByTroops": has_troops, "ByStats": has_statistic, "ByBlackMarketItem": has_bought, "RaidLocation": has_won,
    "Periodic": has_points, "ByBattle": takes_part_in_attack}


def add_quest_points(game: Game, kind: Periodic, points: int, item: int | None = None) -> None:
    """Gives points to special quests of this kind. `item` is the type of a used item, because some quests count only
    certain items."""
    for condition in open_conditions(game):
        if condition.Periodic is None or condition.Periodic.QuestData.PrototypeId != kind:
            continue
        counted_items = (condition.Periodic.QuestData.Filter or {}).get("bi")  # the types of items that count
        if counted_items is None or item in counted_items:
            condition.Periodic.CurrentPoints += points


def collect_screws(game: Game, screws: float) -> None:
    """Gives the player screws. All of them count for quests, even those that don't fit into the store."""
    add_screws(game, screws)
    add_quest_points(game, Periodic.Screws, int(screws))


def count_closed_special_quest(game: Game, group_id: int) -> None:
    """Counts a closed special quest for the quest that asks the player to close all quests of the day, week or
    month."""
    for condition in open_conditions(game):
        wanted = condition.Periodic and condition.Periodic.QuestData
        if wanted and wanted.PrototypeId == Periodic.QuestsClosed and group_id in (wanted.Filter or {}).get(
                "z", [group_id]):
            condition.Periodic.CurrentPoints += 1


def count_work(game: Game, thing: SceneObject, deed: Deed) -> None:
    """Counts a finished construction or research for tournaments. Longer work counts more."""
    level = game.configuration.saleable_level(thing.TypeId, level_of(thing))
    add_score(game, deed, level.ConstructionSeconds / 60 / MINUTES_PER_POINT if level else 0)


def count_technology_for_quests(game: Game, technology: SceneObject) -> None:
    add_quest_points(game, Periodic.Technologies, 1)
    count_work(game, technology, Deed.Technologies)


def count_building_for_quests(game: Game, building: SceneObject) -> None:
    """Counts a building that has reached a new level for quests and tournaments."""
    add_quest_points(game, Periodic.Buildings, 1)
    count_work(game, building, Deed.Buildings)
    for condition in open_conditions(game):
        wanted = condition.ByBuilding
        if wanted and wanted.CountBuilt >= 0 and is_wanted(wanted, building):
            wanted.CountBuilt += 1


def base_power(game: Game, type_id: int) -> float:
    """Returns the strength of a soldier without technologies."""
    info = game.configuration.types[type_id].TroopsInfo
    if not info.LevelInfos or info.KindId > TroopsKindId.Recon:
        return 0.0
    level = info.LevelInfos[0]
    return level.AttackPoints if info.KindId == TroopsKindId.Attacking else level.DefencePoints


def count_new_troops(game: Game, type_id: int, number: int) -> None:
    """Counts troops that the player has trained or bought for quests and tournaments."""
    add_quest_points(game, Periodic.Troops, number)
    add_score(game, Deed.Troops, number * base_power(game, type_id), is_rounded=True)
    for condition in open_conditions(game):
        wanted = condition.ByTroops
        if wanted and wanted.CountBuilt >= 0 and wanted.TroopsTypeId == type_id:
            wanted.CountBuilt += number


def count_won_raid(game: Game, location: RaidLocation, report: BattleResult) -> None:
    """Counts a won battle at a raid location for quests, tournaments and the alliance."""
    add_quest_points(game, Periodic.RaidsWon, 1)
    add_score(game, Deed.Raids, POINTS_PER_RAID_LEVEL * location.Level, report=report)
    membership = game.data.AllianceData
    if membership.AllianceId is not None:
        membership.RaidLocationsCompleted += 1

    def asks_for_this_level(condition: QuestCompletion) -> bool:
        wanted = condition.RaidLocation
        return wanted is not None and 0 < wanted.MaxDemandedWonLocationLevel <= location.Level

    complete_conditions(game, asks_for_this_level)
    complete_fulfilled_quests(game)  # such as quests about a step of a story


def asks_for_joint_attack(condition: QuestCompletion) -> bool:
    return condition.ByBattle is not None and condition.ByBattle.OrderId == MarchOrderId.Attack


def count_destroyed_troops(game: Game, report: BattleResult) -> None:
    """Counts a battle of the player for tournaments, if it was against another player's troops. The strength of the
    enemy's fallen troops decides the points. Battles at towers also count for the tournament about towers
    (`Massacre`)."""
    is_against_player = report.SectorUserId and not report.RaidResult
    if is_against_player:
        fallen = counts_of(report.OpponentTroopsLosses)
        points = sum(number * base_power(game, kind) for kind, number in fallen.items()) / STRENGTH_PER_POINT
        add_score(game, Deed.Battles, points, is_rounded=True, report=report)
        location = location_note(game, report.SectorUserId)
        if location and location.TowerInfo:
            add_score(game, Deed.Massacre, points, is_rounded=True, report=report)


def count_robbery(game: Game, is_won: bool) -> None:
    """Counts a robbery that the player has committed, for the quests that ask for robberies. Some quests count only
    successful ones."""

    def count_and_check(condition: QuestCompletion) -> bool:
        battle = condition.ByBattle
        if battle is None or battle.OrderId != MarchOrderId.Robbery or (battle.SuccessfulOnly and not is_won):
            return False
        battle.RobberyCount += 1
        # `InitialRobberyCount` is how many robberies the quest asks for.
        wanted_count = 1 if battle.InitialRobberyCount is None else battle.InitialRobberyCount
        return battle.RobberyCount >= wanted_count

    complete_conditions(game, count_and_check)
