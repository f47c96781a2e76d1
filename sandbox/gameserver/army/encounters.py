"""Handles the arrival of the player's armies and caravans. Only the server can compute the result, so each arrival
raises the revision, and the client gets the whole state with its next request."""

from __future__ import annotations

from math import hypot
from typing import Any

from ..alliance.city_growth import record_city_level
from ..alliance.flags import capture_flags
from ..alliance.help_given import record_help
from ..alliance.joint_attacks import cancel_attacks_on
from ..alliance.towers import add_antigen, tower_of
from ..configuration import amounts, no_resources, resources_of
from ..game import Game
from ..heroes.finds import find_in_raid, find_scroll
from ..heroes.generals import fight_monster
from ..heroes.powers import Effect, effect_bonus, general_power
from ..mail.chat_rooms import announce_taken_tower
from ..mail.mailbox import notify_player
from ..map import raids
from ..market.item_boxes import item_type
from ..notes import held_towers, is_location, location_note, target_id, user_note
from ..players import acquaintances, others, outposts
from ..players.newcomers import is_protected
from ..players.sayings import RAID_WON, praise_player
from ..quests.deeds import count_robbery, count_won_raid
from ..quests.rewards import add_experience, reward_raid_levels
from ..quests.tournaments import fights_for_flags
from ..records.battles import (
    SUCCESS, AllianceCityBattleInfo, BattleResult, ExternalSlotResult, IntelligenceResult, LightEffectItem, RaidResult,
    RobberyResult)
from ..records.belongings import UserGeneralInfo
from ..records.common import MapPos, Resources
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId, TargetObjectTypeId
from ..records.player import MessageInventoryItemData, Troops, Unit
from ..records.raids import RaidLocation
from ..records.social import LocationNote, UserNote
from ..sector.economy import MONEY, PLASMA, TITANITE, URANIUM, add_amounts
from ..times import HOUR_MS
from .abilities import Ability, ability_power
from .armies import (
    Counts, attack_power, copy_of_troops, counts_of, counts_without, defence_power, losses_in_battle, own_capacity,
    record_losses, total_counts, troops_of)
from .flows import received_balance, record_exchange
from .marches import (
    go_home, is_friend, load_goods, raid_location, send_survivors_home, set_occupant, stay_at_target, unit_settings)
from .missiles import strike_with_missiles
from .ranks import gain_battle_experience
from .reports import in_report, send_report
from .strength import PAPER, ROCK, SCISSORS, Scene, advantage, attack_of, defence_of, defence_under, scene_of
from .visitors import receive_visitor

RAID_EXPERIENCE = 5  # for each level and strength of a raid location
RAID_LOOT = 120.0  # of each resource, for each level and strength of a raid location
MORE_LOOT_LEVEL = 8  # Above this level, the loot of raid locations grows faster, because the battles cost more troops.
ROBBERS_SKILLS = {TITANITE: 12, URANIUM: 13, MONEY: 14}  # the skills of generals that raise the loot
FUTURE_LOOT = 15.0  # plasma for each level and strength of a raid location
FALLEN_FOR_ANTIGEN = 10  # So many fallen troops of both sides bring one antigen.
ELEMENT_NAMES = {ROCK: "r", PAPER: "p", SCISSORS: "s"}  # the short names of the elements in battle reports
PEACEFUL = (MarchOrderId.Reinforcement, MarchOrderId.Return)  # the orders of troops that neither attack nor scout


def resolve_arrival(game: Game, unit: Unit, time: int) -> None:
    """Handles the arrival of a unit at its target, such as a battle or a delivery. Units of other players arrive only
    at the player's base. Units that arrive anywhere else belong to the player."""
    if unit.TargetTypeId == MapObjectTypeId.UserOrLocation:  # The unit may bring help that an ally has asked for.
        record_help(game, unit)
    if unit.TargetUserId == game.user.Id and unit.TargetTypeId == MapObjectTypeId.UserOrLocation:
        receive_visitor(game, unit, time)
    elif unit.TradingPayload is not None:  # The caravan leaves its goods with the other player and returns empty.
        notify_player(game, MessageTypeId.ResourcesArrived, time, UserIdFrom=game.user.Id, UserIdTo=unit.TargetUserId,
                      Resources=unit.TradingPayload.Resources)
        unit.TradingPayload.Resources = unit.TradingPayload.DrawingPart = None
        go_home(unit, time)
    elif unit.TargetTypeId == MapObjectTypeId.RaidLocation:
        arrive_at_raid_location(game, unit, time)
    elif unit.TargetTypeId == MapObjectTypeId.GeneralMonster:
        fight_monster(game, unit, time)
    elif unit.TroopsPayload.Order == MarchOrderId.MissileStrike:
        arrive_with_missiles(game, unit, time)
    elif is_location(unit.TargetUserId):
        arrive_at_location(game, unit, time)
    elif unit.TargetExternalSlotId is not None:
        arrive_at_outpost(game, unit, time)
    else:
        arrive_at_player(game, unit, time)
    game.refresh_client()


def army_of(unit: Unit) -> Counts:
    """Returns the troops of a unit and those of other members in a joint attack."""
    support = [counts_of(each.Troops) for each in unit.TroopsPayload.SupportTroops]
    return total_counts(counts_of(unit.TroopsPayload.Troops), *support)


def fight(game: Game, unit: Unit, enemy: Counts, place: TargetObjectTypeId, attacks: bool = True,
          enemy_walls: float = 0.0, enemy_general: UserGeneralInfo | None = None) -> BattleResult:
    """Lets the player's unit fight, removes the fallen troops, and returns the report. `attacks` is false if the player
    defends a raid location. `enemy_walls` is the bonus in percent from the enemy's buildings."""
    own_troops = counts_of(unit.TroopsPayload.Troops)
    friends = total_counts(*(counts_of(each.Troops) for each in unit.TroopsPayload.SupportTroops))
    scene = scene_of(game, unit)
    general = scene.generals[0] if scene.generals and not scene.in_raid else None
    scene = scene._replace(advantage=advantage(game, general, enemy_general))
    own_power = power_of_unit(game, unit, friends, scene, attacks)
    abilities = unit.SpecialAbilities
    enemy_power = (defence_power if attacks else attack_power)(game, enemy)
    if enemy_general:
        enemy_power = defence_under(game, enemy, enemy_general, advantage(game, enemy_general, general))
    enemy_power *= 1 + enemy_walls / 100 * (1 - ability_power(abilities, Ability.WeakerWalls))
    is_won = own_power > enemy_power
    lost = losses_in_battle(own_troops, own_power, enemy_power)
    enemy_lost = losses_in_battle(enemy, enemy_power, own_power)
    joined = {each.OwnerUserId: counts_of(each.Troops) for each in unit.TroopsPayload.SupportTroops}
    joined_lost = {user: losses_in_battle(counts, own_power, enemy_power) for user, counts in joined.items()}
    if enemy or not is_won:  # Nobody falls if the player wins at a place without troops.
        unit.TroopsPayload.Troops = troops_of(counts_without(own_troops, lost))
        for each in unit.TroopsPayload.SupportTroops:
            each.Troops = troops_of(counts_without(joined[each.OwnerUserId], joined_lost[each.OwnerUserId]))
        record_losses(game, lost, place, attacks, place != TargetObjectTypeId.RaidLocation)
    me, other = game.user.Id, unit.TargetUserId
    report = BattleResult(
        Time=game.now, SectorUserId=other, SectorTypeId=unit.TargetTypeId,
        AttackerUserId=me if attacks else other, DefenderUserId=other if attacks else me,
        AttackerTroopsOrder=unit.TroopsPayload.Order if attacks else MarchOrderId.Attack, AttackerWon=is_won == attacks,
        TroopsInitial=troops_of(own_troops), TroopsLosses=troops_of(lost), OpponentTroopsInitial=troops_of(enemy),
        OpponentTroopsLosses=troops_of(enemy_lost), OwnSpecialAbilities=list(abilities) or None,
        GeneralsInitial=in_report(scene.generals), AttackerElement=general and general.Element)
    if joined:
        report.Supporters = [{"i": user, "t": troops_of(counts).data, "l": troops_of(joined_lost[user]).data}
                             for user, counts in joined.items()]
        report.FriendlyTroopsInitial = troops_of(total_counts(own_troops, friends))
        report.FriendlyTroopsLosses = troops_of(total_counts(lost, *joined_lost.values()))
    if enemy_general:
        report.OpponentGeneralsInitial = in_report([enemy_general])
        report.DefenderElement = enemy_general.Element
    gain_battle_experience(game, report, own_troops, enemy_lost, attacks)
    return report


def gather_antigen(game: Game, report: BattleResult, place: MapPos) -> None:
    """Gives antigen to the nearest tower of the player's alliance after a battle. The number of fallen troops on both
    sides decides the amount. Antigen is a resource that only towers have."""
    own_alliance_id = game.data.AllianceData.AllianceId
    fallen_troops = total_counts(counts_of(report.TroopsLosses), counts_of(report.OpponentTroopsLosses))
    towers = held_towers(game, own_alliance_id)
    gained = sum(fallen_troops.values()) // FALLEN_FOR_ANTIGEN
    if own_alliance_id is None or not towers or not gained:
        return
    nearest = min(towers, key=lambda tower: hypot(tower.MapPos.X - place.X, tower.MapPos.Y - place.Y))
    add_antigen(game, tower_of(game, nearest), gained)
    report.AntigenGained = gained


def power_of_unit(game: Game, unit: Unit, friends: Counts, scene: Scene, attacks: bool) -> float:
    """Returns the strength of the player's unit in an attack or a defence. `friends` are the troops of other members
    who take part in a joint attack."""
    power = (attack_of if attacks else defence_of)(game, counts_of(unit.TroopsPayload.Troops), scene)
    power += (attack_power if attacks else defence_power)(game, friends)
    return power * (1 + joint_bonus(game, unit) / 100)


def joint_bonus(game: Game, unit: Unit) -> float:
    """Returns the bonus in percent from an item for joint attacks."""
    items = [item_type(game, item) for item in unit.UsedBlackMarketItems]
    powers = [(item.CoopAttackOffenceBonusData or item.EffectData).Power for item in items
              if item.CoopAttackOffenceBonusData or item.EffectData and item.EffectData.TypeId == Effect.JointAttacks]
    return next(iter(powers), 0)


def arrive_at_raid_location(game: Game, unit: Unit, time: int) -> None:
    """Lets the player's unit fight at a raid location. The player attacks some locations, and defends others against an
    attack. A victory closes the location, and brings loot, experience and sometimes items. If the location is gone or
    already closed, the unit returns without a battle."""
    location = raid_location(game, unit.TargetUserId)
    if location is None or location.Closed:
        return go_home(unit, time)
    player_attacks = not raids.is_defensive(game, location)
    report = fight(game, unit, raids.remaining_raid_troops(game, location), TargetObjectTypeId.RaidLocation,
                   player_attacks)
    # The loot and the experience grow with the level of the location and with its first strength ("n"). Lost battles
    # lower the present strength, but not the loot.
    worth = location.Level * raids.raid_garrison(game, location)["n"]
    raids.record_raid_losses(game, location, counts_of(report.OpponentTroopsLosses))
    location.Attacked += 1
    result = RaidResult(LocationStrengthLeft=location.Strength, Kind=raids.type_of(game, location.TypeId).KindId)
    found_items = []
    player_won = report.AttackerWon == player_attacks  # If the player defends the location, the attacker is the enemy.
    if player_won:
        result.LocationStrengthLeft = 0
        take_raid_loot(game, unit, location, worth, result)
        report.Experience = int(RAID_EXPERIENCE * worth * (1 + effect_bonus(game, Effect.BattleExperience) / 100))
        found_items = win_raid(game, location, report, time)
    if location.StoryInfo:
        result.StoryId = location.StoryInfo.StoryId
        result.StepId = location.StoryInfo.StepId
    report.RaidResult = result
    send_report(game, report, found_items)
    send_survivors_home(game, unit, time)


def win_raid(game: Game, location: RaidLocation, report: BattleResult, time: int) -> list[MessageInventoryItemData]:
    """Closes a raid location that the player has won. If the player has never won at such a high level before, the
    player gets skill points. Each fifth level also brings a letter from a friend. The player can find items and a
    scroll at the location, and gets the experience that is in the report. Returns the found items for the hero, because
    the report shows them."""
    level_before = game.data.RaidData.MaxWonLevel
    raids.close_location(game, location)
    reward_raid_levels(game, game.data.RaidData.MaxWonLevel - level_before)
    praise_player(game, RAID_WON, level_before, game.data.RaidData.MaxWonLevel)
    found_items = find_in_raid(game, location, time)
    find_scroll(game, location, time)
    count_won_raid(game, location, report)
    add_experience(game, report.Experience)
    return found_items


def take_raid_loot(game: Game, unit: Unit, location: RaidLocation, worth: int, result: RaidResult) -> None:
    """Loads the resources of a defeated raid location, as far as the player's troops can carry them. `worth` is the
    level of the location times its first strength. If the location belongs to a story, the troops also bring home the
    prize of the story. This prize doesn't need any of their capacity. The report `result` shows the found and the taken
    resources."""
    loot_factor = worth * max(location.Level, MORE_LOOT_LEVEL) // MORE_LOOT_LEVEL
    found = no_resources()
    for kind in (MONEY, URANIUM, TITANITE):
        found[kind] = RAID_LOOT * loot_factor
    if raids.is_future_location(game, location.TypeId):
        found[PLASMA] = FUTURE_LOOT * loot_factor
    share = min(1.0, own_capacity(game, counts_of(unit.TroopsPayload.Troops)) / sum(found))
    prize = raids.story_prize(game, location)
    taken = add_amounts([float(int(amount * share)) for amount in found],
                        amounts(prize.Resources if prize and prize.Resources else Resources()))
    load_goods(unit, taken)
    result.ResourcesFound, result.ResourcesTaken = resources_of(found), resources_of(taken)


def arrive_at_location(game: Game, unit: Unit, time: int) -> None:
    """Handles the arrival of the player's unit at a mine, a tower or a city. All troops stay if the player or the
    player's alliance holds the location. Reinforcements also stay at a friend's mine. At all other locations,
    reinforcements return home, scouts report what they see, and other troops attack."""
    location = location_note(game, unit.TargetUserId)
    order = unit.TroopsPayload.Order
    own_alliance_id = game.data.AllianceData.AllianceId
    if location is None:
        return go_home(unit, time)
    is_mine = location.MineInfo is not None
    if is_mine:
        is_own = location.OccupantUserId == game.user.Id
    else:
        is_own = own_alliance_id is not None and location.OccupantAllianceId == own_alliance_id
    may_stay = is_own or (order == MarchOrderId.Reinforcement and is_mine and location.OccupantUserId is not None
                          and is_friend(game, location.OccupantUserId))
    if is_own or order in PEACEFUL:
        return stay_at_target(game, unit) if may_stay else go_home(unit, time)
    if order == MarchOrderId.Intelligence:
        return report_scouting(game, unit, others.defenders(game, location), time, location.OccupantUserId)
    attack_place(game, unit, location, time)


def type_of_place(location: LocationNote) -> TargetObjectTypeId:
    if location.MineInfo:
        return TargetObjectTypeId.Mine
    return TargetObjectTypeId.AllianceCity if location.CityInfo else TargetObjectTypeId.Tower


def attack_place(game: Game, unit: Unit, location: LocationNote, time: int) -> None:
    """Lets the player's unit attack a mine, a tower or a city. After a victory, a tower belongs to the player's
    alliance, and a city can lose a level and its flags. A mine belongs to the player if the order was to occupy it.
    Otherwise the mine becomes free. Only troops that occupy a mine stay there. All others return home."""
    is_mine = location.MineInfo is not None
    report = fight(game, unit, others.defenders(game, location), type_of_place(location),
                   enemy_walls=others.defence_bonus_of(location))
    is_taken = report.AttackerWon and not location.CityInfo  # Nobody can take another alliance's city.
    others.record_fallen_defenders(game, report, is_taken)  # A place that was taken gets new defenders at once.
    report.DefenderUserId = location.OccupantUserId or unit.TargetUserId
    report.DefenderAllianceId = location.OccupantAllianceId
    gather_antigen(game, report, location.MapPos)
    if location.CityInfo:
        report.AllianceCityInfo = lower_city_level(game, location, time, report.AttackerWon)
        if report.AttackerWon and fights_for_flags(game):
            report.AllianceCityFlagResult = capture_flags(game, location, time)
    send_report(game, report)
    if not is_mine:  # The list of the player's interactions has no mines.
        acquaintances.record_interaction(game, unit.TargetUserId, acquaintances.ATTACKED, report)
    if report.AttackerWon and is_mine and unit.TroopsPayload.Order == MarchOrderId.Occupation:
        set_occupant(location, game.user.Id, time)
        game.state.Collected.pop(str(location.Id), None)  # The new owner hasn't collected resources here yet.
        return stay_at_target(game, unit)
    if report.AttackerWon and is_mine:
        set_occupant(location, owner=None, time=time)
    elif report.AttackerWon and location.TowerInfo:
        hand_over_tower(game, location, time)
    send_survivors_home(game, unit, time)


def hand_over_tower(game: Game, location: LocationNote, time: int) -> None:
    """Gives a tower to the player's alliance, which has conquered it. Planned joint attacks on this tower are
    cancelled."""
    own_alliance_id = game.data.AllianceData.AllianceId
    announce_taken_tower(game, location, own_alliance_id, location.OccupantAllianceId)
    location.OccupantAllianceId = own_alliance_id
    location.OccupationStartTime = time
    location.Revision += 1
    cancel_attacks_on(game, target_id(location.Id))


def lower_city_level(game: Game, location: LocationNote, time: int, is_won: bool) -> AllianceCityBattleInfo:
    """Lowers the level of a city after a battle that the player has won. The city keeps its level if it can't fall any
    further, or if it has lost a level a short time ago. Returns what the report says about the city."""
    city, rules = location.CityInfo, game.configuration.data.AllianceCityData
    pause = rules.DowngradeBlockingPeriodHours * HOUR_MS
    last_loss = city.LastDowngradeTime
    lowest_level = rules.CityLevelInfos[city.Level - 1].MinDowngradeLevel
    loses_level = is_won and city.Level > lowest_level and (last_loss is None or time - last_loss > pause)
    if loses_level:
        record_city_level(game, location)
        city.Level -= 1
        city.LastDowngradeTime = time
        location.Revision += 1
        city_data = game.alliance.AllianceData.AllianceCityData
        if city_data is not None and game.data.AllianceData.AllianceId == game.alliance.AllianceId:
            # Counts the victory, because the alliance's own city needs victories over other cities for some levels.
            city_data.EnemyDowngrades[city.Level] = city_data.EnemyDowngrades.get(city.Level, 0) + 1
            game.alliance.AllianceData.Revision += 1
    return AllianceCityBattleInfo(CityId=location.Id, Downgraded=loses_level, NewLevel=city.Level)


def arrive_at_player(game: Game, unit: Unit, time: int) -> None:
    """Handles the arrival of the player's unit at another player's base. Reinforcements stay there, scouts report what
    they see, and other troops attack. Scouts and attackers turn back if the other player is a beginner or has a
    shield."""
    other_player, order = user_note(game, unit.TargetUserId), unit.TroopsPayload.Order
    # An effect can raise the loot of a march by a factor, which was stored when the march departed.
    loot_factor_of_effect = game.state.MoreLoot.pop(str(unit.UnitId), 1.0)
    if other_player is None:
        return go_home(unit, time)
    if order in PEACEFUL:
        is_joint = unit.CooperativeAttackId is not None
        kind = MessageTypeId.CooperativeAttackIsArrivedToSlot if is_joint else MessageTypeId.ReinforcementArrived
        notify_player(game, kind, time, UserIdFrom=game.user.Id, UserIdTo=other_player.Id,
                      Troops=copy_of_troops(unit.TroopsPayload.Troops))
        return stay_at_target(game, unit)
    # The player may not attack beginners, so troops on the way to a beginner turn back. Exception: beginners who were
    # already the player's enemies when the troops left aren't protected.
    if is_protected(game, other_player, unit.StateMovingForward.DepartureTime):
        return turn_back_from_beginner(game, unit, time)
    if shield := others.shield_against(other_player, order, time):
        report_shield(game, unit, time, shield)
        return go_home(unit, time)
    if order == MarchOrderId.Intelligence:
        return report_scouting(game, unit, others.defenders(game, other_player), time, other_player.Id,
                               others.resources_of_player(game, other_player),
                               others.general(other_player))
    attack_base(game, unit, other_player, time, loot_factor_of_effect)


def attack_base(game: Game, unit: Unit, enemy: UserNote, time: int, loot_factor_of_effect: float) -> None:
    """Lets the player's unit attack another player's base. If it wins, it robs or occupies the base, as its order says.
    After a victory, an occupying unit stays there. All other units return home."""
    order = unit.TroopsPayload.Order
    report = fight(game, unit, others.defenders(game, enemy), TargetObjectTypeId.Sector,
                   enemy_walls=others.defence_bonus_of(enemy), enemy_general=others.general(enemy))
    others.record_fallen_defenders(game, report)  # The enemy needs time to replace the fallen troops.
    gather_antigen(game, report, enemy.MapPos)
    if order == MarchOrderId.Robbery:
        # The player can rob only a few times a day. After that, `RobResources` is false, and the troops bring nothing
        # home. Joint attacks have no such limit.
        may_rob = unit.TroopsPayload.RobResources or unit.CooperativeAttackId is not None
        loot = take_loot(game, unit, enemy, loot_factor_of_effect) if report.AttackerWon and may_rob else no_resources()
        report.RobberyResult = RobberyResult(Status=SUCCESS, Resources=resources_of(loot))
        count_robbery(game, report.AttackerWon)
        if report.AttackerWon:
            enemy.LastSectorRobberyDate = time
            enemy.Revision += 1
    send_report(game, report)
    acquaintances.record_interaction(game, enemy.Id, acquaintances.ATTACKED, report)
    if report.AttackerWon and order == MarchOrderId.Occupation:
        return stay_at_target(game, unit)
    send_survivors_home(game, unit, time)


def take_loot(game: Game, unit: Unit, enemy: UserNote, loot_factor_of_effect: float) -> list[float]:
    """Loads the resources that the player's unit robs from another player, and returns them. The loot has three limits:
    what the unit can carry, what the player can rob in a day, and what the player can take from the same enemy within
    some days. Bonuses then raise the loot, even above these limits. One of these bonuses comes from an effect,
    `loot_factor_of_effect`."""
    limit = min(own_capacity(game, army_of(unit)), loot_left(game, enemy.Id))
    robbed_resources = others.rob_player(game, enemy, limit, unit.TroopsPayload.PrioritizedRobberyResourceType)
    # Troops with the ability BunkerRobbery also take resources that the enemy has hidden in the bunker. The power of
    # this ability is the amount that they can take.
    from_bunker = min(ability_power(unit.SpecialAbilities, Ability.BunkerRobbery), limit - sum(robbed_resources))
    loot = no_resources()
    for kind in others.LOOT:
        found = robbed_resources[kind] + int(from_bunker / len(others.LOOT))
        loot[kind] = float(int(found * loot_factor_of_effect * loot_factor(game, unit, kind)))
    load_goods(unit, loot)
    count_loot(game, enemy.Id, sum(loot))
    return loot


def loot_factor(game: Game, unit: Unit, kind: int) -> float:
    """Returns the factor by which generals raise the loot of this resource."""
    return 1 + sum(general_power(game, general, ROBBERS_SKILLS[kind])
                   for general in scene_of(game, unit).generals) / 100


def report_without_battle(game: Game, unit: Unit, time: int, **members: Any) -> BattleResult:
    """Returns a report about the player's unit at a target where nobody has fought. By default, the player hasn't won.
    `members` are the members of the report that differ from this."""
    return BattleResult(**{
        "Time": time, "SectorUserId": unit.TargetUserId, "SectorTypeId": unit.TargetTypeId,
        "AttackerUserId": game.user.Id, "DefenderUserId": unit.TargetUserId,
        "AttackerTroopsOrder": unit.TroopsPayload.Order, "AttackerWon": False,
        "TroopsInitial": copy_of_troops(unit.TroopsPayload.Troops), "TroopsLosses": Troops(),
        "OpponentTroopsInitial": Troops(), "OpponentTroopsLosses": Troops(), **members})


def report_shield(game: Game, unit: Unit, time: int, shield: LightEffectItem) -> None:
    """Reports that another player's shield has stopped the player's troops."""
    send_report(game, report_without_battle(game, unit, time, DefenderEffectsByUserId={unit.TargetUserId: [shield]}))


def arrive_with_missiles(game: Game, unit: Unit, time: int) -> None:
    """Lets the player's missiles hit a base, unless it has a shield."""
    other_player = user_note(game, unit.TargetUserId)
    if shield := other_player and others.shield_against(other_player, unit.TroopsPayload.Order, time):
        report_shield(game, unit, time, shield)
        game.data.WorldData.Units.remove(unit)
    else:
        send_report(game, strike_with_missiles(game, unit, time))


def turn_back_from_beginner(game: Game, unit: Unit, time: int) -> None:
    """Sends the player's troops home because their target is a beginner. The player may not attack beginners, and gets
    a message about this."""
    report = report_without_battle(game, unit, time)
    notify_player(game, MessageTypeId.UserUnderNoviceProtection, time, UserIdFrom=unit.TargetUserId,
                  Troops=copy_of_troops(unit.TroopsPayload.Troops), BattleResult=report)
    go_home(unit, time)


def arrive_at_outpost(game: Game, unit: Unit, time: int) -> None:
    """Handles the arrival of the player's unit at an outpost, which is another player's building on the map.
    Reinforcements stay there, scouts report what they see, and other troops attack. If the attack succeeds, the
    building breaks, and the troops bring home screws, the currency for such buildings. If the building is already
    broken, attackers return without a battle. If it no longer exists, all troops return."""
    owner = user_note(game, unit.TargetUserId)
    slot = outposts.outpost(game, unit.TargetUserId, unit.TargetExternalSlotId)
    if slot is None:
        return go_home(unit, time)
    if unit.TroopsPayload.Order in PEACEFUL:
        return stay_at_target(game, unit)
    building = slot.BuildingInfo
    result = ExternalSlotResult(SlotId=slot.SlotId, BuildingTypeId=building.BuildingTypeId, Level=building.Level)
    if unit.TroopsPayload.Order == MarchOrderId.Intelligence:
        return report_scouting(game, unit, outposts.outpost_guards(slot), time, owner.Id, building=result)
    if building.IsBroken:
        notify_player(game, MessageTypeId.ExternalBuildingIsBroken, time, UserIdFrom=owner.Id,
                      ExternalBuildingInfo=building)
        return go_home(unit, time)
    report = fight(game, unit, outposts.outpost_guards(slot), TargetObjectTypeId.Sector)
    report.ExternalSlotResult = result
    if report.AttackerWon:
        unit.TroopsPayload.Screws = result.ScrewsForDestruction = outposts.screws_for_destruction(game, owner, slot)
        outposts.break_outpost(game, owner, slot, time)
    send_report(game, report)
    acquaintances.record_interaction(game, owner.Id, acquaintances.ATTACKED, report)
    send_survivors_home(game, unit, time)


def loot_left(game: Game, player: int) -> float:
    """Returns how many resources the player can still rob from another player. There is a limit for a day, and one for
    each player in some days."""
    daily_limit = unit_settings(game).UserDailyRobberyLimit
    limit_for_player = game.configuration.data.KnownUsersData.UserResourcesFlowLimit
    return max(min(daily_limit - game.data.WorldData.ResourcesRobbed,
                   limit_for_player - received_balance(game, player)), 0.0)


def count_loot(game: Game, player: int, amount: float) -> None:
    """Counts robbed resources for the limits and for the alliance."""
    world = game.data.WorldData
    if game.data.AllianceData.AllianceId is not None:
        game.data.AllianceData.ResourcesRobbed += amount
    world.ResourcesRobbed += amount
    world.LastResourcesRobbedDate = game.now
    record_exchange(game, player, amount)


def report_scouting(game: Game, unit: Unit, seen: Counts, time: int, holder: int | None,
                    goods: list[float] | None = None, general: UserGeneralInfo | None = None,
                    building: ExternalSlotResult | None = None) -> None:
    """Reports to the player what their scouts have seen, and sends the scouts home. The player's scouts never fall.
    `holder` is the player who holds the target. `goods`, `general` and `building` describe the target's resources, its
    general, and the building on the map that was scouted. Also adds the scouting to the player's list of interactions
    with others, unless the target is a mine."""
    found = IntelligenceResult(Troops=troops_of(seen))
    if goods is not None:
        found.Resources, found.Unprotected = resources_of(goods), resources_of(others.resources_outside_bunker(goods))
    if general:
        found.ElementsPresence = {ELEMENT_NAMES[general.Element]: 1}
    report = report_without_battle(game, unit, time, DefenderUserId=holder or unit.TargetUserId, AttackerWon=True,
                                   IntelligenceResult=found, ExternalSlotResult=building)
    place = location_note(game, unit.TargetUserId)
    if place is not None:
        report.DefenderAllianceId = place.OccupantAllianceId
    if place is not None and place.CityInfo:
        report.AllianceCityInfo = AllianceCityBattleInfo(CityId=place.Id, NewLevel=place.CityInfo.Level)
    send_report(game, report)
    if place is None or place.MineInfo is None:
        acquaintances.record_interaction(game, unit.TargetUserId, acquaintances.SCOUTED, report)
    go_home(unit, time)
