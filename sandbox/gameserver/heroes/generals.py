"""The experience of generals and their fights against monsters."""

from __future__ import annotations

from copy import deepcopy
from random import Random
from typing import Any

from ..army.marches import go_home
from ..configuration import amounts
from ..game import Game
from ..mail.mailbox import add_mail
from ..map.pattern import position_near_base
from ..records.answers import GeneralReward
from ..records.battles import BattleResult, GeneralsMonsterResult
from ..records.belonging_types import GeneralLevelInfo, StaticGeneralsData
from ..records.belongings import GeneralsSquad, UserGeneralInfo, UserMonster
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId
from ..records.player import Message, MessageBody, Unit
from ..sector.economy import add_resources
from ..times import DAY_MS, HOUR_MS, TICKS_PER_MS, event_start
from .powers import Effect, effect_bonus

CRITICAL = 2  # the factor of a critical hit
EVENT_MS = 4 * DAY_MS  # how long the event for generals lasts
# The client suggests the general whom the player sent last for the same task. These numbers are the tasks ("usage
# types"). Monsters and raid locations have their own tasks, because any general can go there. For players, mines and
# towers, the type of the general decides, because each type is made for one kind of target. So the tables have pairs:
# type of the general -> usage type.
MONSTER, RAID, RAID_HELP = 1, 2, 3
USAGE_IN_ATTACKS = {1001: 12, 3001: 4, 4001: 10, 5001: 11, 6001: 8, 8001: 6, 15000: 12}
USAGE_IN_REINFORCEMENTS = {2001: 13, 3001: 5, 5001: 11, 7001: 9, 9001: 7}


def generals_rules(game: Game) -> StaticGeneralsData:
    return game.configuration.data.GeneralsData


def levels_of(game: Game, general: UserGeneralInfo) -> dict[int, GeneralLevelInfo]:
    """Returns the levels that a general can reach in the present rank: number of the level -> its record."""
    group = generals_rules(game).GeneralsTypesGroups.get(general.TypeId)
    return dict(generals_rules(game).Power.get(group).get(general.Rarity).get(general.Rank).items())


def max_level(game: Game, general: UserGeneralInfo) -> int:
    return sum(general.AwakeningLevel > 0 or not level.NeedsAwakening for level in levels_of(game, general).values())


def train_general(game: Game, general: UserGeneralInfo, experience: float) -> None:
    """Gives a general experience, which can raise the general's level. A general of the highest level gets none. If the
    general reaches the highest level during the event for generals, the player gets resources."""
    highest_level, levels = max_level(game, general), levels_of(game, general)
    if general.Level >= highest_level:
        return
    general.Experience += experience
    while general.Level < highest_level:
        needed = levels[general.Level].GeneralExperienceNeededForNextLevel
        if general.Experience < needed:
            return
        general.Experience -= needed
        general.Level += 1
    general.Experience = 0  # A general of the highest level keeps no experience.
    if game.state.GeneralsEvent:
        add_resources(game, amounts(generals_rules(game).RankInfos.get(general.Rank).MaxLevelReward))


def update_generals_event(game: Game, now: int) -> list[dict[str, Any]]:
    """Starts or ends the event in which generals bring topazes for the last level of a rank. Returns the event for the
    client. The client learns of it only when the player signs in."""
    start = event_start(game.state.Glory["since"], EVENT_MS, now)
    generals_data = game.data.GeneralsData
    is_on = start <= now and generals_data is not None and len(generals_data.CompletedWizardPrototypes) > 0
    game.state.GeneralsEvent = is_on
    return [{"i": 2, "s": 1, "c": 6, "d": {"s": start, "f": start + EVENT_MS}, "ge": {}}] if is_on else []


def record_use_of_generals(game: Game, squad: GeneralsSquad | None, target_type: int, order: int) -> None:
    """Records which generals the player has sent, separately for each usage type, such as raids or help for other
    players. The next time, the client offers the same generals first."""
    generals_data, is_help = game.data.GeneralsData, order == MarchOrderId.Reinforcement
    for general_id in squad.GeneralIds if squad else ():
        kind = generals_data.GeneralCollection.find(Id=general_id).TypeId
        if target_type == MapObjectTypeId.GeneralMonster:
            usage_type = MONSTER
        elif target_type == MapObjectTypeId.RaidLocation:
            usage_type = RAID_HELP if is_help else RAID
        else:
            # The usage type depends on the general's type. Types that aren't made for such marches aren't in the table,
            # and the client doesn't remember them.
            usage_type = (USAGE_IN_REINFORCEMENTS if is_help else USAGE_IN_ATTACKS).get(kind)
        if usage_type is None or generals_data.LastUsedGeneralsByUsageType.get(usage_type) == general_id:
            continue
        generals_data.LastUsedGeneralsByUsageType[usage_type] = general_id
        if usage_type != MONSTER:
            game.refresh_client()  # The client itself records only attacks on monsters.


def regain_energy(game: Game, start: int, end: int) -> None:
    """Restores energy for attacks on monsters."""
    monsters_data, rules = game.data.MonstersData, game.configuration.data.MonsterData
    if monsters_data and monsters_data.EnergyPoints < rules.MaxEnergyPoints:
        monsters_data.EnergyPoints = min(monsters_data.EnergyPoints + rules.EnergyPerHour * ((end - start) / HOUR_MS),
                                         float(rules.MaxEnergyPoints))


def fight_monster(game: Game, unit: Unit, time: int) -> None:
    """Lets a general hit a monster once. The general gets experience for the damage. If the monster dies, a stronger
    one replaces it. If it survives, the general needs some time to recover. The player gets a report. If the monster is
    already dead when the general arrives, the general only returns home."""
    monster = game.data.MonstersData.Monsters.find(Id=unit.TargetUserId)
    general = game.data.GeneralsData.GeneralCollection.find(Id=unit.TroopsPayload.GeneralsSquad.GeneralIds[0])
    go_home(unit, time)
    if monster is None or monster.HpLeft <= 0 or general is None:
        return
    health_before = monster.HpLeft
    monster_level = game.configuration.data.MonsterData.LevelInfos[monster.Level - 1]
    general_level = levels_of(game, general)[general.Level]
    general_before = deepcopy(general.data)  # The report shows the general's values from before the fight.
    is_critical = Random(f"{game.seed}/critical/{unit.UnitId}").random() * 100 < general_level.CritChance
    monster.HpLeft = max(health_before - general_level.AttackPower * (CRITICAL if is_critical else 1), 0)
    is_dead = monster.HpLeft == 0
    gained = monster_level.GeneralExperience * (health_before - monster.HpLeft) / monster_level.MonsterHitPoints
    gained *= 1 + effect_bonus(game, Effect.GeneralExperience) / 100
    train_general(game, general, gained)
    if is_dead:
        replace_monster(game, monster)
    else:
        # The general counts as dead while recovering from the fight. `FreezingTime` is how long this takes.
        general.OriginalDeadFrom = general.DeadFrom = time
        general.DeadUntil = time + generals_rules(game).RankInfos.get(general.Rank).FreezingTime // TICKS_PER_MS
    send_monster_report(game, time, GeneralsMonsterResult(
        General=UserGeneralInfo(general_before), IsCrit=is_critical, MonsterId=monster.Id,
        MonsterType=monster.MonsterTypeId, MonsterLevel=monster.Level, MonsterHpInitial=health_before,
        MonsterHpLeft=monster.HpLeft,
        Reward=GeneralReward(ExperienceGained=gained)))


def send_monster_report(game: Game, time: int, result: GeneralsMonsterResult) -> None:
    """Sends the player a report about a general's fight against a monster."""
    report = BattleResult(
        Time=time, SectorUserId=result.MonsterId, SectorTypeId=MapObjectTypeId.GeneralMonster,
        AttackerUserId=game.user.Id, DefenderUserId=0, AttackerTroopsOrder=MarchOrderId.GeneralMonsterAttack,
        AttackerWon=result.MonsterHpLeft == 0, MonsterResult=result)
    add_mail(game, Message(Body=MessageBody(TypeId=MessageTypeId.BattleResult, Time=time, BattleResult=report)))


def replace_monster(game: Game, monster: UserMonster) -> None:
    """Adds a stronger monster after one was killed. The dead monster stays on the map until the general is home."""
    monsters_data = game.data.MonstersData
    monsters_data.HighestLevelKilled = max(monsters_data.HighestLevelKilled, monster.Level)
    add_monster(game, min(monster.Level + 1, len(game.configuration.data.MonsterData.LevelInfos)))


def add_monster(game: Game, level: int) -> None:
    """Puts a monster of this level on the map, which the player's generals can fight."""
    monsters_data, rules = game.data.MonstersData, game.configuration.data.MonsterData
    monsters_data.LastMonsterId += 1
    monsters_data.Monsters.append(UserMonster(
        Id=monsters_data.LastMonsterId, Level=level, HpLeft=rules.LevelInfos[level - 1].MonsterHitPoints,
        Position=position_near_base(game),
        MonsterTypeId=1 + monsters_data.LastMonsterId % len(rules.MonsterTypes)))
