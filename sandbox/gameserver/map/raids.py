"""The raid locations around the player's base. New ones open after the player has won others."""

from __future__ import annotations

from typing import Any, Iterator

from ..army.armies import (
    Counts, attack_power, counts_of, counts_without, defence_power, is_future_troop, lost_share, total_counts)
from ..army.strength import Scene, attack_of, defence_of
from ..game import Game
from ..mail.mailbox import report_later
from ..players import others
from ..quests.deeds import open_conditions
from ..records.configuration import UserPrize
from ..records.enums import MarchOrderId, MessageTypeId
from ..records.player import MessageBody
from ..records.quests import QuestState
from ..records.raids import (
    RaidLocation, RaidLocationStoryInfo, RaidLocationStoryTypeStep, RaidLocationType, UserRaidStoryData, UserStoryInfo)
from ..timed_events import TimedEvent, background_event_source
from .pattern import position_near_base

REGULAR_OPEN = 3  # the number of open locations outside of stories
CLOSED_KEPT = 10  # the number of closed locations that the server keeps
ATTACKING, DEFENSIVE, FUTURE_ATTACKING, FUTURE_DEFENSIVE = range(4)  # the `KindId` of location types
# For each raid location, the client shows whether the player's whole army would have few, moderate or heavy losses
# there. Losses are few up to the share FEW_LOSSES of the army, and moderate up to MODERATE_LOSSES.
FEW_LOSSES, MODERATE_LOSSES = 0.1, 0.3


def location_types(game: Game) -> list[RaidLocationType]:
    """Returns all types of raid locations, including those of stories."""
    rules = game.configuration.data
    return [*rules.RaidData.RaidLocationTypes,
            *(kind for story in rules.RaidLocationStoryTypes for kind in story.RaidLocationTypes)]


def type_of(game: Game, type_id: int) -> RaidLocationType:
    return next(kind for kind in location_types(game) if kind.Id == type_id)


def is_defensive(game: Game, location: RaidLocation) -> bool:
    return type_of(game, location.TypeId).KindId in (DEFENSIVE, FUTURE_DEFENSIVE)


def is_future_location(game: Game, type_id: int) -> bool:
    return type_of(game, type_id).KindId >= FUTURE_ATTACKING


def step_of(game: Game, location: RaidLocation) -> RaidLocationStoryTypeStep | None:
    """Returns the step of a story that a location belongs to, or None."""
    place = location.StoryInfo
    story = place and game.configuration.data.RaidLocationStoryTypes.find(StoryId=place.StoryId)
    return story and story.Steps.find(StepId=place.StepId)


def story_prize(game: Game, location: RaidLocation) -> UserPrize | None:
    """Returns the prize for a step of a story, which the player gets in addition to the loot, or None."""
    step = step_of(game, location)
    if step is None:
        return None
    return step.DefensiveLocationBonus if is_defensive(game, location) else step.AttackingLocationBonus


def make_garrison(game: Game, location: RaidLocation) -> None:
    """Puts troops into a raid location. `location.Strength` tells how many come."""
    number = location.Strength
    troops = {str(kind): count for kind, count in others.raid_troops(location.Level, number).items()}
    game.state.Garrisons[str(location.Id)] = {"n": number, "t": troops}


def make_garrisons(game: Game) -> None:
    """Puts troops into the raid locations that the game begins with."""
    for location in game.data.RaidData.Locations if game.data.RaidData else ():
        if str(location.Id) not in game.state.Garrisons:
            make_garrison(game, location)


def raid_garrison(game: Game, location: RaidLocation) -> dict[str, Any]:
    """Returns the troops in a raid location: "n" is the strength with which they came, and "t" has the troops that are
    left by type."""
    return game.state.Garrisons[str(location.Id)]


def remaining_raid_troops(game: Game, location: RaidLocation) -> Counts:
    """Returns the troops that are left in a raid location, without types that no longer exist."""
    there = {int(kind): count for kind, count in raid_garrison(game, location)["t"].items()}
    return {kind: count for kind, count in there.items() if kind in game.configuration.types}


def record_raid_losses(game: Game, location: RaidLocation, fallen: Counts) -> None:
    """Removes fallen troops from a raid location. They are missing in the next battle."""
    survivors = counts_without(remaining_raid_troops(game, location), fallen)
    raid_garrison(game, location)["t"] = {str(kind): count for kind, count in survivors.items()}
    location.ALost += sum(fallen.values())


def update_strengths(game: Game) -> bool:
    """Updates the strength that the client shows for each raid location. It depends on the losses that the player's
    whole army would have there. The player has two separate armies: only troops of the future can fight in locations of
    the future, and only the other troops in other locations. Returns true if any strength has changed."""
    data, has_changed = game.data.RaidData, False
    if data is None:
        return False
    powers = powers_in_raids(game)
    for location in data.Locations:
        if location.Closed:
            continue
        enemies = remaining_raid_troops(game, location)
        attack, defence = powers[is_future_location(game, location.TypeId)]
        if is_defensive(game, location):  # The player defends this location.
            lost = lost_share(defence, attack_power(game, enemies))
        else:
            lost = lost_share(attack, defence_power(game, enemies))
        # 1 to 3 mean few, moderate and heavy losses. 4 means that the enemies beat the army.
        strength = 1 + (lost > FEW_LOSSES) + (lost > MODERATE_LOSSES) + (lost == 1)
        has_changed |= strength != location.Strength
        location.Strength = strength
    return has_changed


def powers_in_raids(game: Game) -> dict[bool, tuple[float, float]]:
    """Returns the attack and the defence that the player's troops have in raids. The key True has those of the troops
    of the future, and False those of all others. Troops that are away count too, so that the enemies don't seem to
    become stronger when the player sends an army. Missiles are no part of the army, so they don't count."""
    own_units = [unit for unit in game.data.WorldData.Units
                 if unit.OwnerUserId == game.user.Id and unit.TroopsPayload is not None
                 and unit.TroopsPayload.Order != MarchOrderId.MissileStrike]
    all_troops = total_counts(counts_of(game.data.TroopsData.Troops),
                              *(counts_of(unit.TroopsPayload.Troops) for unit in own_units))
    powers, scene = {}, Scene(in_raid=True)
    for is_future in (False, True):
        army = {kind: count for kind, count in all_troops.items()
                if count and is_future_troop(game, kind) == is_future}
        powers[is_future] = attack_of(game, army, scene), defence_of(game, army, scene)
    return powers


def close_location(game: Game, location: RaidLocation) -> None:
    """Closes a raid location that the player has won, and opens the next ones. If it was the last open location of a
    step in a story, the step is complete."""
    data, step = game.data.RaidData, location.StoryInfo
    location.Closed = True
    data.LastWonLocationTypeId = location.TypeId
    if is_future_location(game, location.TypeId):
        data.FutureMaxWonLevel = max(data.FutureMaxWonLevel, location.Level)
    else:
        data.MaxWonLevel = max(data.MaxWonLevel, location.Level)
    if step and all(each.Closed for each in data.Locations if each.StoryInfo == step):
        if data.StoryData is None:
            data.StoryData = UserRaidStoryData(StoryInfoById={})
        data.StoryData.StoryInfoById[step.StoryId] = UserStoryInfo(CompletedStep=step.StepId)
    open_next_locations(game)


def completed_step(game: Game, story_id: int) -> int:
    story_data = game.data.RaidData.StoryData
    story = story_data and story_data.StoryInfoById.get(story_id)
    return story.CompletedStep if story else 0


def open_next_locations(game: Game) -> None:
    """Opens new raid locations after a victory, so that some locations are always open. Only the last few closed
    locations stay on the map."""
    data = game.data.RaidData
    for old in [each for each in data.Locations if each.Closed][:-CLOSED_KEPT]:
        remove_location(game, old)
    open_stories(game)
    add_missing_regular_locations(game, data.MaxWonLevel + 1, future=False)
    if game.data.FutureCityData:
        add_missing_regular_locations(game, data.FutureMaxWonLevel + 1, future=True)


def open_stories(game: Game) -> None:
    """Opens the raid locations for the next step of each story, once the player has reached the level where the step
    starts. Also opens the quest about this step."""
    data = game.data.RaidData
    next_level = data.MaxWonLevel + 1
    next_future_level = data.FutureMaxWonLevel + 1 if game.data.FutureCityData else 0
    for story in game.configuration.data.RaidLocationStoryTypes:
        step = next((step for step in story.Steps if step.StepId > completed_step(game, story.StoryId)), None)
        if step is None:
            continue
        kinds = (step.RaidLocationTypeIdAttacking, step.RaidLocationTypeIdDefensive)
        step_info = RaidLocationStoryInfo(StoryId=story.StoryId, StepId=step.StepId)
        is_open = any(location.StoryInfo == step_info for location in data.Locations)
        reached_level = next_future_level if is_future_location(game, kinds[0]) else next_level
        if not is_open and reached_level >= step.StartLevel:
            for kind in kinds:
                add_location(game, kind, step.RaidLocationLevel, step.Strength, step_info)
            is_open = True
        # The quest about a step opens together with the step's locations, even if the player hasn't finished earlier
        # quests.
        quest = is_open and game.world.quest_of_step(step_info.StoryId, step_info.StepId, game.now)
        if quest:
            open_out_of_turn(game, quest)


def open_out_of_turn(game: Game, quest: QuestState) -> None:
    """Opens a quest out of its turn. The quest that follows it opens in the usual order."""
    open_quests = game.data.QuestData.OpenedStates
    if not open_quests.find(QuestId=quest.QuestId):
        open_quests.append(quest)
        game.state.QuestsOpenedEarly.append(quest.QuestId)


def search_raid_locations(game: Game, kind: int, count: int, future: bool) -> None:
    """Adds `count` new raid locations. `kind` is ATTACKING for locations that the player attacks, and DEFENSIVE for
    locations that the player defends. If `future` is true, they are locations of the future."""
    data = game.data.RaidData
    next_level = (data.FutureMaxWonLevel if future else data.MaxWonLevel) + 1
    wanted_kind = kind + FUTURE_ATTACKING if future else kind
    type_ids = [each.Id for each in game.configuration.data.RaidData.RaidLocationTypes if each.KindId == wanted_kind]
    for number in range(count):
        add_regular_location(game, type_ids[number % len(type_ids)], next_level)


@background_event_source
def wanted_raid_locations(game: Game) -> Iterator[TimedEvent]:
    """Yields events that open missing raid locations.

    A quest can ask the player to win at a location of a certain level. If none of this level is open, the player
    couldn't complete the quest. So the event opens one, which is easy to win. It isn't needed if the player has already
    won at this level or a higher one.

    Some players only attack. If the player could only defend all open locations, another event opens one to attack."""
    locations = game.data.RaidData.Locations if game.data.RaidData else ()
    for condition in open_conditions(game) if locations else ():
        wanted = condition.RaidLocation
        level = wanted.MaxDemandedWonLocationLevel if wanted else 0
        if level <= game.data.RaidData.MaxWonLevel:
            continue
        if not any(location.Level == level and not location.Closed and not is_future_location(game, location.TypeId)
                   for location in locations):
            yield game.now, lambda game, now, level=level: add_weak_location(game, level)
    for future in (False, True) if locations else ():
        open_locations = find_open_regular_locations(game, future)
        if open_locations and all(is_defensive(game, location) for location in open_locations):
            yield game.now, lambda game, now, future=future: add_location_to_attack(game, future)


def add_weak_location(game: Game, level: int) -> None:
    kind = game.configuration.data.RaidData.RaidLocationTypes.find(KindId=ATTACKING)
    add_location(game, kind.Id, level, strength=1, step_info=None)
    game.refresh_client()


def add_location_to_attack(game: Game, future: bool) -> None:
    search_raid_locations(game, ATTACKING, 1, future)
    game.refresh_client()


def find_open_regular_locations(game: Game, future: bool) -> list[RaidLocation]:
    """Returns the open locations that belong to no story."""
    return [each for each in game.data.RaidData.Locations
            if not each.StoryInfo and not each.Closed and is_future_location(game, each.TypeId) == future]


def add_missing_regular_locations(game: Game, reached: int, future: bool) -> None:
    kinds = [kind.Id for kind in game.configuration.data.RaidData.RaidLocationTypes
             if (kind.KindId >= FUTURE_ATTACKING) == future]
    while len(find_open_regular_locations(game, future)) < REGULAR_OPEN:
        add_regular_location(game, kinds[game.data.RaidData.NextLocationId % len(kinds)], reached)


def add_regular_location(game: Game, kind: int, reached: int) -> None:
    level = min(reached, game.configuration.data.RaidLevelUpLocationMaxLevel)
    strength = 1 + game.data.RaidData.NextLocationId % 3  # The strengths 1 to 3 take turns.
    add_location(game, kind, level, strength, step_info=None)


def add_location(game: Game, kind: int, level: int, strength: int, step_info: RaidLocationStoryInfo | None) -> None:
    """Adds a raid location with its troops to the map, and reports it to the player. `step_info` is the step of the
    story that it belongs to, or None."""
    data = game.data.RaidData
    if data.NextLocationId == game.user.Id:  # A march to this location would look like one to the player's own base.
        data.NextLocationId += 1
    location = RaidLocation(Id=data.NextLocationId, TypeId=kind, TimeAdded=game.now,
                            MapPos=position_near_base(game), Level=level, Strength=strength)
    if step_info:
        location.StoryInfo = step_info
    data.Locations.append(location)
    make_garrison(game, location)
    data.NextLocationId += 1
    report_later(game, MessageBody(TypeId=MessageTypeId.RaidLocationAdded, Time=location.TimeAdded,
                                   UserIdTo=game.user.Id, RaidLocationId=location.Id))


def remove_location(game: Game, location: RaidLocation) -> None:
    game.data.RaidData.Locations.remove(location)
    game.state.Garrisons.pop(str(location.Id), None)
