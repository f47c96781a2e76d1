"""The actions of the other players: they march, help, trade, chat and sometimes attack. A seed decides what they do, so
a test can repeat a game."""

from __future__ import annotations

from random import Random
from typing import Any, Callable, Iterator

from ..alliance.alliances import add_member, invite_player, own_alliance, record_activity
from ..alliance.city_growth import buy_city_resources, found_city, start_affordable_upgrade
from ..alliance.flags import lose_own_flag
from ..alliance.joint_attacks import (
    alliance_attacks, enemy_places, free_slot, may_start_attack, own_attacks, plan_joint_attack, remaining_upkeep,
    troops_info)
from ..army.armies import Counts, counts_of, guests_at_base, total_counts, troops_of, unit_staying_at, upkeep
from ..army.journeys import start_return
from ..army.marches import (
    base_position, go_home, is_deposit, is_friend, moving_state, set_occupant, travel_time, unit_settings, way_time)
from ..army.speed import speed_of
from ..configuration import no_resources, resources_of
from ..game import LONGEST_AWAY_MS, Game
from ..heroes.powers import Effect, running_effects
from ..mail.chat_rooms import ALLIANCE_ROOMS, COMMON_ROOM, add_chat_message
from ..mail.mailbox import notify_player
from ..map.external_buildings import external_slots
from ..map.holdings import attack_location, holdings
from ..map.pattern import position_near_base
from ..market.item_boxes import add_items, chest_data_of, item_type
from ..notes import alliance_note, held_towers, target_id
from ..quests.tournaments import is_for_flags, let_members_gather_points, quest_of, running_tournaments
from ..records.alliance import AllianceRequest
from ..records.alliance_help import (
    AllianceHelpData, AllianceHelpObjAttackInfo, AllianceHelpObjResourcesInfo, AllianceHelpObjUpgradableObjectInfo,
    AllianceHelpRequest)
from ..records.belongings import ExternalBuilding, GeneralsSquad
from ..records.cities import AllianceResources
from ..records.enums import AllianceMemberRankId, MapObjectTypeId, MarchOrderId, MessageTypeId, ObjectTypeId
from ..records.player import TradingPayload, TroopsPayload, Unit
from ..records.social import LocationNote, UserNote
from ..records.state import Neighbours
from ..sector.bonuses import building_sum
from ..sector.economy import MONEY, TITANITE, URANIUM
from ..timed_events import TimedEvent, event_source
from ..times import DAY_MS, HOUR_MS, MINUTE_MS, SECOND_MS, WEEK_MS
from . import others, sayings
from .glory import FIRST_MONDAY_MS
from .newcomers import has_begun_here, is_novice, is_protected, settle_newcomer

FIRST_MS = 2 * MINUTE_MS  # the time from the start of the game to the first action
FIRST_UNIT_ID = 100_000  # the ids of the other players' units begin here
CONSULATE_FROM_LEVEL = 3  # the level at which the player can build the consulate, where allies answer requests
PAUSE_MINUTES = 8, 30  # the shortest and the longest time between two actions
# The number of actions between two texts in the chat, and between two letters to the player. There are about 76 actions
# a day.
DEEDS_PER_CHAT_TEXT, DEEDS_PER_LETTER = 40, 150
# The shortest time between two attacks on the player. It is longer after the player has been away for AWAY_MS, because
# the player can't protect the troops then.
ATTACK_PAUSE_MS, AWAY_ATTACK_PAUSE_MS, AWAY_MS = 5 * HOUR_MS, 24 * HOUR_MS, 2 * HOUR_MS
PEACE_AT_TOWERS_MS = 2 * WEEK_MS  # Nobody attacks the alliance's towers so soon after the player's registration.
# Robbers can bring one Elephant to the player's base, and another one for each group of this many troops there.
TROOPS_FOR_AN_ELEPHANT = 15
SHARE_OUTSIDE_BASE = 0.25  # the share of attacks that go to the player's buildings and mines on the map
HELPERS_WITHOUT_SENATE = 2  # how many friends can have troops at the player's base; the Senate allows more
GUESTS_STAY_HOURS = 72, 168  # the shortest and the longest time that friends' troops stay
CARAVANS_A_DAY = 2  # how many friends send the player a caravan in a day
# If the player's rank is too low to accept new members, others join the alliance until it has this many members.
MEMBERS_WITHOUT_PLAYERS_HELP = 8
REFUSED_MS = 4 * WEEK_MS  # Declined and removed players don't ask to join again for this time.
REGION = "m.2"  # the chat room of the region
# The orders of attacks on the player. One of them is chosen at random. Robberies are twice in the list, so they are the
# most frequent.
HOSTILE_ORDERS = (MarchOrderId.Robbery, MarchOrderId.Robbery, MarchOrderId.Intelligence, MarchOrderId.MissileStrike)
# types of requests for help
HELP_WITH_BUILDING, HELP_WITH_TROOPS, HELP_WITH_RESOURCES, HELP_WITH_REVENGE = 1, 2, 3, 4
STONE_CHEST, GOLDEN_CHEST = 18000, 18003  # items that the player gets when other members buy something
MISSILES_FROM_LEVEL = 10
SCOUT, MISSILE = int(ObjectTypeId.InfantryUnit2), 9900

Deed = Callable[[Game, Random, int], bool]


def play(game: Game, seed: int) -> None:
    """Lets the other players act from now on."""
    now = game.now
    if game.state.Neighbours is None:
        game.state.Neighbours = Neighbours(Next=now + FIRST_MS)
    game.state.Neighbours.Seed = seed
    # The best players of each week get a reward. "week" is the number of the next week to be rewarded. Week 0 began on
    # the first Monday of 1970.
    game.state.Glory.setdefault("week", (now - FIRST_MONDAY_MS) // WEEK_MS)


def skip_deeds_of_others(game: Game, time: int) -> None:
    """Skips the actions of the other players while the player was away for a long time."""
    state = game.state.Neighbours
    if state is not None:
        state.Next = max(state.Next, time - LONGEST_AWAY_MS)


@event_source
def deeds_of_others(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which other players do something next: a random action, an answer in the chat, a reply to the
    player's message, or an announced attack on a tower."""
    state = game.state.Neighbours
    if state is None:
        return
    yield state.Next, let_somebody_act
    for answer in state.Answers:
        yield answer["t"], lambda game, now, answer=answer: give_answer(game, answer)
    for reply in state.Replies:
        yield reply["t"], lambda game, now, reply=reply: give_reply(game, reply)
    if state.TowerAttack:
        yield state.TowerAttack["t"], attack_tower


def let_somebody_act(game: Game, time: int) -> None:
    """Lets one of the other players do something. Tries the possible actions until one succeeds. Urgent actions come
    first, and the others follow in a random order. Sometimes a player also writes to the chat or to the player. During
    an alliance war, another player also earns points for their alliance each time."""
    state = game.state.Neighbours
    random = Random(f"{state.Seed}/{state.Deeds}")
    state.Deeds += 1
    state.Next = time + random.randint(*PAUSE_MINUTES) * MINUTE_MS
    urgent_deeds = [warn_player, join_players_attack, take_flag, recall_guests, announce_tower_attack]
    for deed in urgent_deeds + random.sample(DEEDS, len(DEEDS)):
        has_succeeded = deed(game, random, time)
        if has_succeeded:
            break
    talk_in_chat(game, random, time)
    write_letter(game, random, time)
    let_members_gather_points(game, random)
    game.refresh_client()


def players(game: Game, are_friends: bool) -> list[UserNote]:
    """Returns the player's friends on the map, or if `are_friends` is false, all other players on the map."""
    return [note for note in game.players
            if note.Id != game.user.Id and note.MapPos and is_friend(game, note.Id) == are_friends]


def allies(game: Game) -> list[UserNote]:
    """Returns the other members of the player's alliance."""
    own_alliance_id = game.data.AllianceData.AllianceId
    return [note for note in players(game, are_friends=True)
            if own_alliance_id is not None and note.AllianceId == own_alliance_id]


def ally_with_news(game: Game) -> UserNote | None:
    """Returns the member of the alliance who tells the player news. Never returns a blocked one, because the client
    hides their messages. Returns None if there is nobody else."""
    return next((note for note in allies(game) if note.Id not in game.data.MessageData.BlackList), None)


def is_beginner(game: Game) -> bool:
    return is_novice(game, game.data.Account.Level, game.data.CommonData.RegistrationTime)


def time_to_base(game: Game, note: UserNote, troops: Counts) -> int:
    """Returns how long another player's troops march to the player's base. Friends travel faster than enemies."""
    speed = speed_of(game, troops, unit_settings(game))
    return way_time(game, (note.MapPos.X, note.MapPos.Y), base_position(game), speed, is_friend(game, note.Id))


def start_march(game: Game, note: UserNote, troops: Counts, time: int, unit_id: int | None = None,
                travel_ms: int | None = None, **members: Any) -> Unit:
    """Starts a march of another player to the player's base or to one of the player's buildings on the map, and returns
    its unit. If `unit_id` is None, the unit gets a new id. If `travel_ms` is None, it is calculated for the way to the
    base."""
    if travel_ms is None:
        travel_ms = time_to_base(game, note, troops)
    if unit_id is None:
        unit_id = FIRST_UNIT_ID + game.state.Neighbours.Deeds
    unit = Unit(UnitId=unit_id, OwnerUserId=note.Id, TargetUserId=game.user.Id,
                TargetTypeId=MapObjectTypeId.UserOrLocation,
                StateMovingForward=moving_state(time, travel_ms), **members)
    game.data.WorldData.Units.append(unit)
    record_activity(game, note.Id, time)
    return unit


def enemies(game: Game) -> list[UserNote]:
    """Returns the players who may attack the player. Much stronger players don't attack. Players who have asked to join
    the player's alliance don't attack either."""
    most = game.data.Account.Level + game.configuration.data.NoviceMaxLevelDifference
    requests = game.alliance.AllianceData.MembershipData.RequestsReceived
    return [note for note in players(game, are_friends=False)
            if note.Level < most and not requests.find(UserId=note.Id)]


def may_be_attacked(game: Game) -> bool:
    """Returns true if others may attack the player. Beginners are protected until they have seen a warning."""
    state, common = game.state.Neighbours, game.data.CommonData
    is_warned = state.Warned is not None and max(common.LastSignInTime, common.LastActivityTime) > state.Warned
    return not is_beginner(game) and (is_warned or bool(state.Attacked) or not has_begun_here(game))


def part_of(troops: Counts, share: float) -> Counts:
    return {kind: max(int(number * share), 1) for kind, number in troops.items()}


def attack_player(game: Game, random: Random, time: int) -> bool:
    """Lets an enemy rob the player, send scouts (`Intelligence`) or fire missiles. In place of the base, some enemies
    attack the player's buildings and mines on the map. Returns false if the player has no enemies, has a shield, is a
    beginner or was attacked a short time ago."""
    possible_enemies = enemies(game)
    state = game.state.Neighbours
    # If `time` is hours ago, the server is computing what happened while the player was away. Then there are fewer
    # attacks.
    pause = AWAY_ATTACK_PAUSE_MS if game.clock.now() - time > AWAY_MS else ATTACK_PAUSE_MS
    is_safe = not may_be_attacked(game) or bool(running_effects(game, Effect.Shield))
    if is_safe or not possible_enemies or time < state.Attacked + pause:
        return False
    state.Attacked = time
    enemy = random.choice(possible_enemies)
    share_of_troops = random.uniform(0.2, 1.0)
    # The attack must not be too strong for the player, so the enemy sends the troops of a lower level.
    own_level = game.data.Account.Level
    level = max(min(enemy.Level, own_level * 4 // 5, own_level ** 2 // 8), 1)
    # Enemies of a low level don't fire missiles. So the last order in the list, a missile strike, is left out for them.
    order = random.choice(HOSTILE_ORDERS if level >= MISSILES_FROM_LEVEL else HOSTILE_ORDERS[:-1])
    if order == MarchOrderId.Robbery:
        troops = part_of(others.base_troops(game, UserNote(Level=level)), share_of_troops)
        if others.ELEPHANT in troops:  # Too many Elephants would ruin a player with few troops at home.
            troops_at_home = sum(counts_of(game.data.TroopsData.Troops).values())
            troops[others.ELEPHANT] = min(troops[others.ELEPHANT], 1 + troops_at_home // TROOPS_FOR_AN_ELEPHANT)
    elif order == MarchOrderId.Intelligence:
        troops = {SCOUT: 5 + level}
    else:
        troops = {MISSILE: 1 + level // 10}
    places = holdings(game)
    if order == MarchOrderId.Robbery and places and random.random() < SHARE_OUTSIDE_BASE:
        troops.pop(others.ELEPHANT, None)  # Elephants would defeat almost any garrison.
        invade(game, enemy, random.choice(places), troops, time)
        return True
    start_march(game, enemy, troops, time, TroopsPayload=TroopsPayload(
        Order=order, RobResources=order == MarchOrderId.Robbery, Troops=troops_of(troops)))
    return True


def invade(game: Game, note: UserNote, target: ExternalBuilding | LocationNote, troops: Counts, time: int,
           unit_id: int | None = None) -> None:
    """Lets another player attack one of the places that holdings() returns. Attackers of a building march there, so the
    player sees them coming. Attacks on mines, towers and cities take place at once, without a march."""
    if isinstance(target, LocationNote):
        return attack_location(game, note, target, troops, time)
    position = external_slots(game).Slots.find(Id=target.SlotId).Pos
    payload = TroopsPayload(Order=MarchOrderId.Attack, RobResources=False, Troops=troops_of(troops),
                            GeneralsSquad=squad_of(game, note))
    speed = speed_of(game, troops, unit_settings(game))
    travel_ms = way_time(game, (note.MapPos.X, note.MapPos.Y), (position.X, position.Y), speed, is_fast=False)
    start_march(game, note, troops, time, unit_id, travel_ms, TargetExternalSlotId=target.SlotId, TroopsPayload=payload)


def rivals(game: Game) -> list[UserNote]:
    """Returns the members of other alliances who aren't the player's friends."""
    return [note for note in players(game, are_friends=False) if note.AllianceId is not None]


def announce_tower_attack(game: Game, random: Random, time: int) -> bool:
    """Lets a rival announce an attack on one of the alliance's towers by letter. The attack takes place a day later.
    This happens once a week, but not in the player's first weeks. Returns false at any other time, and if the alliance
    has no tower or no rival."""
    state, own_alliance_id = game.state.Neighbours, game.data.AllianceData.AllianceId
    first_time = game.data.CommonData.RegistrationTime + PEACE_AT_TOWERS_MS
    if own_alliance_id is None or time < max(state.TowerAttackAnnounced + WEEK_MS, first_time):
        return False
    towers = held_towers(game, own_alliance_id)
    possible_enemies = [note for note in rivals(game) if note.Id not in game.data.MessageData.BlackList]
    if not towers or not possible_enemies:
        return False
    tower, enemy = random.choice(towers), random.choice(possible_enemies)
    state.TowerAttackAnnounced = time
    # The keys are the time of the attack, the location id of the tower, the user id of the enemy, and how many troops
    # attack for each guard of the tower.
    state.TowerAttack = {"t": time + DAY_MS, "l": tower.Id, "u": enemy.Id, "s": random.uniform(0.5, 2.0)}
    text = sayings.next_text(game, sayings.TOWER_THREATS).format(game.translated(tower.Name))
    notify_player(game, MessageTypeId.UserMessage, time, UserIdFrom=enemy.Id, Text=text)
    return True


def attack_tower(game: Game, time: int) -> None:
    """Carries out the announced attack on a tower. An ally tells the result in the alliance's chat. Nothing happens if
    the player's alliance doesn't hold the tower any more, or if the enemy isn't a rival any more."""
    state, own_alliance_id = game.state.Neighbours, game.data.AllianceData.AllianceId
    attack, state.TowerAttack = state.TowerAttack, None
    tower = next((note for note in held_towers(game, own_alliance_id) if note.Id == attack["l"]), None)
    enemy = next((note for note in rivals(game) if note.Id == attack["u"]), None)
    if own_alliance_id is None or tower is None or enemy is None:
        return
    attack_location(game, enemy, tower, part_of(others.location_guards(game, tower), attack["s"]), time)
    ally = ally_with_news(game)
    if ally is not None:
        text = sayings.TOWER_HELD if tower.OccupantAllianceId == own_alliance_id else sayings.TOWER_LOST
        text = game.translated(text).format(game.translated(tower.Name), alliance_note(game, enemy.AllianceId).Name)
        add_chat_message(game, f"a.{own_alliance_id}", ally.Id, ally.SectorName, text, time)
    game.refresh_client()


def send_reinforcements(game: Game, random: Random, time: int) -> bool:
    """Sends a friend's troops to the player for some hours. Returns false if each friend already has troops at the
    player's base, or if the Senate allows no more friends there."""
    owner_ids = {unit.OwnerUserId for unit in game.data.WorldData.Units if unit.TroopsPayload is not None}
    friends = players(game, are_friends=True)
    possible_helpers = [note for note in friends if note.Id not in owner_ids]
    most_helpers = max(building_sum(game, "NumberOfAllies"), HELPERS_WITHOUT_SENATE)
    if not possible_helpers or len(friends) - len(possible_helpers) >= most_helpers:
        return False
    send_troops(game, random.choice(possible_helpers), time, random.randint(*GUESTS_STAY_HOURS))
    return True


def recall_guests(game: Game, random: Random, time: int) -> bool:
    """Sends home the friends' troops whose time at the player's base is over. Returns false if there are none."""
    end_by_owner = game.state.Neighbours.GuestsUntil
    # Troops for a joint attack stay until it departs.
    leaving = [unit for unit in guests_at_base(game)
               if unit.CooperativeAttackId is None and end_by_owner.get(str(unit.OwnerUserId), 0) <= time]
    for unit in leaving:
        go_home(unit, time, travel_time(
            game, counts_of(unit.TroopsPayload.Troops), unit.OwnerUserId, MarchOrderId.Return))
    return bool(leaving)


def send_troops(game: Game, note: UserNote, time: int, hours: int = max(GUESTS_STAY_HOURS),
                unit_id: int | None = None) -> None:
    """Sends a part of another player's troops to the player's base for some hours. If `unit_id` is None, the unit gets
    a new id."""
    troops = part_of(others.base_troops(game, note), 0.1)
    if game.has_other_players:
        game.state.Neighbours.GuestsUntil[str(note.Id)] = time + hours * HOUR_MS
    start_march(game, note, troops, time, unit_id, TroopsPayload=TroopsPayload(
        Order=MarchOrderId.Reinforcement, RobResources=False, Troops=troops_of(troops),
        GeneralsSquad=squad_of(game, note)))


def squad_of(game: Game, note: UserNote) -> GeneralsSquad | None:
    """Returns another player's general for a march, or None if the general is already with the player."""
    is_away = any(unit.TroopsPayload and (unit.OwnerUserId == note.Id and unit.TroopsPayload.GeneralsSquad
                                          or unit.TroopsPayload.SupportGenerals.find(OwnerId=note.Id))
                  for unit in game.data.WorldData.Units)
    return None if is_away else GeneralsSquad(GeneralIds=[others.general(note).Id])


def trade_with_player(game: Game, random: Random, time: int) -> bool:
    """Sends a caravan from a friend to the player. A friend sends only one caravan in a day, and only CARAVANS_A_DAY
    friends send one. Otherwise, the player would get too much. Returns false if no friend can send a caravan."""
    last_time_by_friend = game.state.Neighbours.Traded
    sent_today = {user_id for user_id, last_time in last_time_by_friend.items() if time < last_time + DAY_MS}
    friends = [friend for friend in players(game, are_friends=True) if str(friend.Id) not in sent_today]
    if not friends or len(sent_today) >= CARAVANS_A_DAY:
        return False
    goods, friend = no_resources(), random.choice(friends)
    goods[random.choice((MONEY, URANIUM, TITANITE))] = random.randint(10, 40) * 50.0
    last_time_by_friend[str(friend.Id)] = time
    send_goods(game, friend, goods, time)
    return True


def send_goods(game: Game, note: UserNote, goods: list[float], time: int, unit_id: int | None = None) -> None:
    speed = game.configuration.data.CaravanSpeed
    travel_ms = way_time(game, (note.MapPos.X, note.MapPos.Y), base_position(game), speed, is_fast=True)
    start_march(game, note, {}, time, unit_id, travel_ms, TradingPayload=TradingPayload(
        Resources=resources_of(goods), NumberOfCaravans=1, CaravanSpeed=speed))


def may_speak(game: Game, room: str | None, user_id: int) -> bool:
    """Returns true if a player may write in a chat room. Everybody may write in the public rooms. The alliance's rooms
    are only for members whose rank allows it and who aren't banned."""
    # For example, "z.Main.7" is a room of the alliance with the id 7. Its type in ALLIANCE_ROOMS is "z.Main".
    room_type = (room or "").rpartition(".")[0]
    room_number = next((room_number for room_number, name in ALLIANCE_ROOMS.items() if name == room_type), None)
    if room_number is None:  # This isn't a room of the alliance.
        return True
    if game.data.AllianceData.AllianceId is None:
        return False
    data = own_alliance(game).AllianceData
    member = data.MembershipData.Members.find(UserId=user_id)
    rules = data.ChatData.Rooms.get(room_number) if data.ChatData else None
    if member is None or rules is None:
        return member is not None  # A room without rules is open to all members.
    ban = rules.BannedMembers.get(user_id)
    return ((room_number == COMMON_ROOM or member.RankId in rules.AllowedRanks)
            and (ban is None or ban.BannedUntil <= game.now))


def talk_in_chat(game: Game, random: Random, time: int) -> None:
    """Lets another player write the next text to the chat of the region or of the alliance, if it is time for one."""
    if game.state.Neighbours.Deeds % DEEDS_PER_CHAT_TEXT != 1:
        return
    note, own_alliance_id = random.choice(game.players), game.data.AllianceData.AllianceId
    is_ally = own_alliance_id is not None and note.AllianceId == own_alliance_id
    room = f"a.{own_alliance_id}"
    if not is_ally or random.random() < 0.5 or not may_speak(game, room, note.Id):
        room = REGION
    add_chat_message(game, room, note.Id, note.SectorName, sayings.next_text(game, sayings.CHATTER), time)
    record_activity(game, note.Id, time)


def write_letter(game: Game, random: Random, time: int) -> None:
    """Lets a friend write the next letter to the player, if it is time for one."""
    is_time = game.state.Neighbours.Deeds % DEEDS_PER_LETTER == DEEDS_PER_LETTER // 2
    friends = sayings.possible_writers(game, time) if is_time else []
    if not friends:
        return
    friend = random.choice(friends).Id
    notify_player(game, MessageTypeId.UserMessage, time, UserIdFrom=friend,
                  Text=sayings.next_text(game, sayings.LETTERS))
    record_activity(game, friend, time)


def warn_player(game: Game, random: Random, time: int) -> bool:
    """Warns the player that others can attack from now on. This happens once, when the protection for beginners ends,
    and only if the player began this game at the first level and hasn't been attacked yet. Returns false at any other
    time."""
    state = game.state.Neighbours
    if is_beginner(game) or state.Warned is not None or state.Attacked or not has_begun_here(game):
        return False
    state.Warned = time
    sender = random.choice(players(game, are_friends=True) or game.players)
    notify_player(game, MessageTypeId.UserMessage, time, UserIdFrom=sender.Id, Text=game.translated(sayings.WARNING))
    return True


def take_mine(game: Game, random: Random, time: int) -> bool:
    """Changes the holder of a random mine that the player doesn't hold. If the mine is free, another player takes it.
    Otherwise its holder leaves it. The player's troops may be there as guests to defend the mine for its holder. Then
    they are sent home. Returns false if there is no such mine."""
    free_deposits = [note.Id for note in game.locations if is_deposit(note) and note.OccupantUserId is None]
    # The player's own mines are left out, because the player loses them only in battles. The last free deposit is left
    # out too, so that the player always finds one.
    mines = [note for note in game.locations
             if note.MineInfo and note.OccupantUserId != game.user.Id and [note.Id] != free_deposits]
    if not mines:
        return False
    note = random.choice(mines)
    former_holder = note.OccupantUserId
    new_holder = None
    if former_holder is None:
        new_holder = random.choice([each for each in game.players if each.MapPos]).Id
    set_occupant(note, new_holder, time)
    if guest := unit_staying_at(game, target_id(note.Id)):
        notify_player(game, MessageTypeId.TroopsSentBack, time, UserIdFrom=former_holder or note.OccupantUserId,
                      Troops=guest.TroopsPayload.Troops)
        start_return(game, guest, time)
    return True


def join_players_attack(game: Game, random: Random, time: int) -> bool:
    """Lets an ally send troops to a joint attack of the player. The attack must have a free slot, and the player's own
    troops must already wait for it. The ally also brings a tenth as many troops as the player, if the attack's limit
    allows it. Returns false if nobody can join in time."""
    for planned in own_attacks(game):
        slot = free_slot(planned)
        member_ids = {each.UserId for each in planned.Slots}
        possible_helpers = [note for note in allies(game) if note.Id not in member_ids]
        waiting_unit = unit_staying_at(game, game.user.Id, planned.Id)
        if slot is None or not possible_helpers or waiting_unit is None:
            continue
        note = random.choice(possible_helpers)
        troops = part_of(others.base_troops(game, note), 0.3)
        more_troops = total_counts(troops, part_of(counts_of(waiting_unit.TroopsPayload.Troops), 0.1))
        limit = remaining_upkeep(planned)
        if limit is None or upkeep(game, more_troops) <= limit:
            troops = more_troops
        if time + time_to_base(game, note, troops) > planned.DepartureTime:
            continue
        unit = start_march(game, note, troops, time, CooperativeAttackId=planned.Id, TroopsPayload=TroopsPayload(
            Order=MarchOrderId.Reinforcement, RobResources=False, Troops=troops_of(troops),
            GeneralsSquad=squad_of(game, note)))
        slot.UserId = note.Id
        slot.TroopsInfo = troops_info(game, troops)
        if unit.TroopsPayload.GeneralsSquad:
            slot.TroopsInfo.Element = others.general(note).Element
        slot.TroopsInfo.ArrivalTime = unit.StateMovingForward.ArrivalTime
        return True
    return False


def take_flag(game: Game, random: Random, time: int) -> bool:
    """Lets another alliance take the flag of the player's alliance. There is one attempt in each tournament, on its
    third day or later. The attempt fails if the player's troops guard the flag. Returns true if the flag was taken."""
    neighbours, own_alliance_id = game.state.Neighbours, game.data.AllianceData.AllianceId
    tournament_start = next((standing.TournamentStartDate for state, standing in running_tournaments(game)
                             if is_for_flags(quest_of(game, state)) and standing.AllianceId == own_alliance_id), None)
    if tournament_start is None or time < tournament_start + 2 * DAY_MS or neighbours.FlagTaken == tournament_start:
        return False
    neighbours.FlagTaken = tournament_start  # Failed attempts are recorded, too.
    winner = lose_own_flag(game, random)
    leader = ally_with_news(game)
    if winner is not None and leader is not None:
        text = sayings.next_text(game, sayings.FLAG_LOST).format(winner)
        add_chat_message(game, f"a.{own_alliance_id}", leader.Id, leader.SectorName, text, time)
        text = game.translated(sayings.FLAG_LOST_LETTER).format(winner)
        if all(message.Body.Text != text for message in game.data.MessageData.Messages):
            notify_player(game, MessageTypeId.UserMessage, time, UserIdFrom=leader.Id, Text=text)
    return winner is not None


def plan_attack(game: Game, random: Random, time: int) -> bool:
    """Lets a member of the player's alliance plan a joint attack on a tower or city. Returns false if the alliance
    already has one."""
    rules = game.configuration.data.CooperativeAttackData
    leaders = [note for note in allies(game) if may_start_attack(game, note.Id)]
    places = enemy_places(game)
    if not leaders or not places or alliance_attacks(game):
        return False
    shortest_delays = rules.AttackSchedulingIntervals.raw[:2]  # in minutes
    plan_joint_attack(game, random.choice(leaders), random.choice(places), random.choice(shortest_delays))
    return True


def invite_to_alliance(game: Game, random: Random, time: int) -> bool:
    """Lets the leader of an alliance invite the player, who must have reached the level for it. Returns false if the
    player is in an alliance, or has invitations from all of them."""
    if game.data.Account.Level < CONSULATE_FROM_LEVEL:
        return False
    membership = game.data.AllianceData
    alliances = [note for note in game.alliances if not membership.Invitations.find(AllianceId=note.Id)]
    if membership.AllianceId is not None or not alliances:
        return False
    invite_player(game, random.choice(alliances), time)
    return True


def accepts_members(game: Game) -> bool:
    """Returns true if the player's rank allows the player to accept requests to join the alliance. Higher ranks have
    lower numbers."""
    return (game.data.AllianceData.RankId or AllianceMemberRankId.Trainee) <= AllianceMemberRankId.Deputy


def ask_to_join(game: Game, random: Random, time: int) -> bool:
    """Lets another player ask to join the player's alliance. If the player's rank doesn't allow the player to accept
    requests, the other player joins at once, but only while the alliance is small. If nobody is left who could ask, a
    new player joins the game instead. Returns false if nobody asks or joins."""
    if game.data.AllianceData.AllianceId is None:
        return False
    data = game.alliance.AllianceData
    membership = data.MembershipData
    candidates = [note for note in game.players
                  if note.AllianceId is None and note.Level >= (membership.RequiredMemberLevel or 0)
                  and time >= game.state.Refused.get(str(note.Id), 0) + REFUSED_MS
                  and not membership.RequestsReceived.find(UserId=note.Id)
                  and not membership.InvitationsSent.find(UserId=note.Id)]
    most_members = membership.MembersLimit
    if not accepts_members(game):
        most_members = min(most_members, MEMBERS_WITHOUT_PLAYERS_HELP)
    if not membership.NewMembersEnabled or len(membership.Members) >= most_members:
        return False
    if not candidates:
        return settle_newcomer(game, random, time)
    candidate = random.choice(candidates)
    if not accepts_members(game):
        add_member(game, game.alliance, candidate.Id)
        return True
    membership.RequestsReceived.append(AllianceRequest(UserId=candidate.Id, Date=time))
    data.Revision += 1
    return True


def ask_for_help(game: Game, random: Random, time: int) -> bool:
    """Lets a member of the alliance ask the others for help with a building, for resources, for troops or for revenge
    on an enemy. Also removes the expired requests of other members. Returns false if nobody asks."""
    members, data = allies(game), game.alliance.AllianceData
    if not members:
        return False
    if data.HelpData is None:
        data.HelpData = AllianceHelpData(NextRequestId=1, Requests=[])
    requests = [each for each in data.HelpData.Requests if each.ValidUntil > time or each.UserId == game.user.Id]
    data.HelpData.Requests = requests
    asker = random.choice(members)
    if any(each.UserId == asker.Id for each in requests):
        return False
    money = no_resources()
    money[MONEY] = 100.0 * asker.Level
    # The client shows the level after this one, and the Bank has only ten levels.
    level = min(1 + asker.Level // 3, 9)
    kinds = [
        {"TypeId": HELP_WITH_BUILDING, "UpgradableObjectInfo": AllianceHelpObjUpgradableObjectInfo(
            ObjId=1, KindId=0, TypeId=int(ObjectTypeId.BuildingIdBank), ObjLevel=level)},
        {"TypeId": HELP_WITH_RESOURCES, "ResourcesInfo": AllianceHelpObjResourcesInfo(
            ResourcesRequested=resources_of(money))},
        {"TypeId": HELP_WITH_TROOPS, "Description": game.translated(sayings.TROOPS_WANTED)}]
    # Nobody asks for revenge on a beginner, because the player can't attack beginners.
    if possible_targets := [note.Id for note in enemies(game) if not is_protected(game, note, time)]:
        kinds.append({"TypeId": HELP_WITH_REVENGE, "Description": game.translated(sayings.REVENGE_WANTED),
                      "AttackInfo": AllianceHelpObjAttackInfo(EntityId=random.choice(possible_targets))})
    data.HelpData.Requests.append(AllianceHelpRequest(
        Id=data.HelpData.NextRequestId, UserId=asker.Id, RequestTime=time,
        ValidUntil=time + random.randint(2, 12) * HOUR_MS, RespondedUserIds=[],
        **{"Description": ""} | random.choice(kinds)))
    data.HelpData.NextRequestId += 1
    data.Revision += 1
    return True


def grow_city(game: Game, random: Random, time: int) -> bool:
    """Lets the leader of the player's alliance upgrade the city. If no upgrade is possible, the leader buys resources
    for the city, at most every three days. If there is no city, the leader founds one as soon as the player has been a
    member for two weeks. Nothing happens if the player is the leader. Returns false if nothing happens."""
    membership, state = game.data.AllianceData, game.state.Neighbours
    if membership.AllianceId is None or membership.RankId == AllianceMemberRankId.Leader:
        return False
    members = game.alliance.AllianceData.MembershipData.Members
    leader = members.find(RankId=AllianceMemberRankId.Leader)
    if leader is None:
        return False
    if not game.alliance.AllianceData.AllianceCityData.AllianceCityId:
        if time < (membership.JoinDate or 0) + 2 * WEEK_MS:
            return False
        found_city(game, game.alliance, position_near_base(game))
        if leader.UserId not in game.data.MessageData.BlackList:
            notify_player(game, MessageTypeId.UserMessage, time, UserIdFrom=leader.UserId,
                          Text=game.translated(sayings.CITY_FOUNDED))
        return True
    if start_affordable_upgrade(game, leader.UserId):
        return True
    if time < state.Donated + 3 * DAY_MS:
        return False
    state.Donated = time
    bought = random.choice((AllianceResources(Cash=200), AllianceResources(TechPoints=10)))
    buy_city_resources(game, leader.UserId, bought)
    return True


def share_chest(game: Game, random: Random, time: int) -> bool:
    """Gives the player a chest, because another member of the alliance has bought something. Returns false if there is
    no other member, or if the player got a chest less than a day ago."""
    state = game.state.Neighbours
    if not allies(game) or time < state.Bought + DAY_MS:
        return False
    state.Bought = time
    chest_data_of(game)  # creates the record without which the client ignores the chest
    add_items(game, item_type(game, random.choice((STONE_CHEST, STONE_CHEST, GOLDEN_CHEST))), 1)
    return True


def rest(game: Game, random: Random, time: int) -> bool:
    """Does nothing, but counts as an action. Without it, mines would change hands more often."""
    return True


DEEDS: tuple[Deed, ...] = (attack_player, send_reinforcements, trade_with_player, rest, take_mine, plan_attack,
                           invite_to_alliance, ask_to_join, ask_for_help, grow_city, share_chest)


def plan_chat_answer(game: Game, room: str | None, text: str) -> None:
    """Plans another player's answer to the player's chat message `text`, some seconds later. If no friend can write in
    this room, another player answers. For example, beginners have no friends yet."""
    state = game.state.Neighbours
    if state is None:
        return
    friends, others_on_map = ([note for note in players(game, are_friends) if may_speak(game, room, note.Id)]
                              for are_friends in (True, False))
    speakers = friends or others_on_map
    if not speakers:
        return
    random = Random(f"{state.Seed}/{room}/{state.Deeds}/{len(state.Answers)}")
    speaker = random.choice(speakers)
    # The keys are the time, the room, the user id and name of the speaker, and the text.
    state.Answers.append({
        "t": game.now + random.randint(8, 40) * SECOND_MS, "r": room, "u": speaker.Id,
        "a": speaker.SectorName, "m": sayings.answer(game, speaker.Id, text)})


def give_answer(game: Game, answer: dict[str, Any]) -> None:
    game.state.Neighbours.Answers.remove(answer)
    if may_speak(game, answer["r"], answer["u"]):
        add_chat_message(game, answer["r"], answer["u"], answer["a"], answer["m"], answer["t"])
        record_activity(game, answer["u"], answer["t"])


def plan_reply(game: Game, user_id: int, text: str | None) -> None:
    """Plans another player's reply to the player's message `text`, within a minute. Several messages get only one
    reply, which answers the last one."""
    state = game.state.Neighbours
    if state is None:
        return
    time = game.now
    state.Replies = [reply for reply in state.Replies if reply["u"] != user_id]
    random = Random(f"{state.Seed}/{user_id}/{time}")
    # The keys are the time, the user id of the sender, and the text.
    state.Replies.append({"t": time + random.randint(15, 50) * SECOND_MS, "u": user_id,
                          "m": sayings.answer(game, user_id, text)})


def give_reply(game: Game, reply: dict[str, Any]) -> None:
    game.state.Neighbours.Replies.remove(reply)
    if reply["u"] in game.data.MessageData.BlackList:
        return
    notify_player(game, MessageTypeId.UserMessage, reply["t"], UserIdFrom=reply["u"], Text=reply["m"])
    record_activity(game, reply["u"], reply["t"])
    game.refresh_client()
