"""The other players play too: they march, help, trade, talk, and now and then attack. What they do follows from a
seed, so that a game can be played again."""

from __future__ import annotations

from random import Random
from typing import Any, Callable, Iterator

from ..alliance.alliances import invite_player, note_visit, own_alliance
from ..alliance.city_growth import buy_city_resources, grow, may_build
from ..alliance.flags import lose_own
from ..alliance.joint_attacks import (
    alliance_attacks, enemy_places, free_slot, may_attack, own_attacks, plan, troops_info)
from ..army.armies import Counts, counts_of, stay_at, troops_of
from ..army.journeys import start_return
from ..army.marches import between, go_home, home, is_friend, occupy, travel_time, unit_settings, way
from ..army.speed import speed_of
from ..configuration import resources_of
from ..game import LONGEST_AWAY_MS, Game
from ..heroes.powers import Effect, running_effects
from ..mail.chat_rooms import ALLIANCE_ROOMS, COMMON_ROOM, add_chat_message
from ..mail.mailbox import inform
from ..map.external_buildings import external_slots
from ..map.holdings import holdings, storm
from ..market.item_boxes import item_type, make_chest_data, receive
from ..quests.tournaments import is_for_flags, others_gather, quest_of, running_tournaments
from ..records.alliance import AllianceRequest
from ..records.alliance_help import (
    AllianceHelpData, AllianceHelpObjResourcesInfo, AllianceHelpObjUpgradableObjectInfo, AllianceHelpRequest)
from ..records.belongings import ExternalBuilding, GeneralsSquad
from ..records.cities import AllianceResources
from ..records.enums import AllianceMemberRankId, MarchOrderId, MessageTypeId, ObjectTypeId
from ..records.player import TradingPayload, TroopsPayload, Unit
from ..records.social import LocationNote, UserNote
from ..records.state import Neighbours
from ..sector.economy import MONEY, TITANITE, URANIUM
from ..timed_events import Work, source
from ..times import DAY_MS, HOUR_MS, MINUTE_MS, SECOND_MS, WEEK_MS
from . import others
from .glory import FIRST_MONDAY_MS
from .newcomers import has_begun_here, is_novice, settle_newcomer

FIRST_MS = 2 * MINUTE_MS
CONSULATE_FROM_LEVEL = 3
PAUSE_MINUTES = 8, 30
# Whoever doesn't play can't save his troops either.
ATTACK_PAUSE_MS, AWAY_ATTACK_PAUSE_MS, AWAY_MS = 5 * HOUR_MS, 24 * HOUR_MS, 2 * HOUR_MS
OUTSIDE = 0.25  # of the robbers go there, if the player has anything there
MOST_GUESTS, GUESTS_STAY_HOURS = 60, (24, 48)
REGION = "m.2"
HOSTILE = (MarchOrderId.Robbery, MarchOrderId.Robbery, MarchOrderId.Intelligence, MarchOrderId.MissileStrike)
HELP_WITH_BUILDING, HELP_WITH_RESOURCES = 1, 3
STONE_CHEST, GOLDEN_CHEST = 18000, 18003
MISSILES_FROM_LEVEL = 10
SCOUT, MISSILE = int(ObjectTypeId.InfantryUnit2), 9900

SAYINGS = ("Is anyone attacking the Northern Tower?", "My storage is full again.", "Who's up for an attack tonight?",
           "My scouts found raiders in the west.", "Anyone need titanite?", "Keep your shields up tonight.",
           "I'm new here. What should I build first?", "What do dragons eat, anyway?", "Three raids before breakfast!",
           "My caravans are late again.", "Who plundered me last night? Show yourself!", "Level 5 walls, finally!",
           "Is a second builder worth the gold?", "Who's guarding our flag?", "Just lost all my scouts. Again.")
FLAG_LOST = "{0} captured our flag! Who helps me get it back?"
FLAG_LOST_LETTER = ("{0} captured our alliance's flag. Win a battle at their city to get it back, then station troops in "
                    "our city to protect it.")
# Each answer in the chat and each reply to a message fits a question, an offer and a piece of news alike.
ANSWERS = ("Let me think about it, {0}.", "What do the others think?", "Tell us more, {0}.",
           "I'm in a battle, {0}. Let's talk later.", "Send me a message about it, {0}.")
REPLIES = ("I can't say yet, {0}. My troops are in a battle.", "Let me sleep on it, {0}.",
           "Hard to say, {0}. What would you do?", "I have to ask my alliance first, {0}.")
LETTERS = ("Do you need any troops?", "Your base is looking strong. Nice work!",
           "The settlement in the east is free again.", "I have some spare titanite. Just ask!",
           "Someone is scouting around here. Keep your troops at home tonight.", "Want to attack someone together soon?",
           "My Hospital is full. Maybe I should attack less.")
WARNING = ("Your beginner's protection is over. From now on, others can attack your base. Keep some troops at home or "
           "activate a shield.")

Deed = Callable[[Game, Random, int], bool]


def play(game: Game, seed: int) -> None:
    """Lets the other players act from now on."""
    now = game.data.NormalizationTime
    if game.state.Neighbours is None:
        game.state.Neighbours = Neighbours(Next=now + FIRST_MS)
    game.state.Neighbours.Seed = seed
    # The number of the week whose best players get a reward next.
    game.state.Glory.setdefault("week", (now - FIRST_MONDAY_MS) // WEEK_MS)


def forget_player(game: Game, time: int) -> None:
    """Nobody has done anything about one who was away for longer."""
    state = game.state.Neighbours
    if state is not None:
        state.Next = max(state.Next, time - LONGEST_AWAY_MS)


@source
def deeds_of_others(game: Game) -> Iterator[Work]:
    """Finds what the other players do next: something of their own, an answer in the chat, or a reply to a message."""
    state = game.state.Neighbours
    if state is None:
        return
    yield state.Next, act
    for answer in state.Answers:
        yield answer["t"], lambda game, now, answer=answer: give_answer(game, answer)
    for reply in state.Replies:
        yield reply["t"], lambda game, now, reply=reply: give_reply(game, reply)


def act(game: Game, time: int) -> None:
    """The first thing that somebody can do just now, of all in a random order."""
    state = game.state.Neighbours
    random = Random(f"{state.Seed}/{state.Deeds}")
    state.Deeds += 1
    state.Next = time + random.randint(*PAUSE_MINUTES) * MINUTE_MS
    deeds = [warn, join_players_attack, take_flag, recall_guests] + random.sample(DEEDS, len(DEEDS))
    any(deed(game, random, time) for deed in deeds)
    others_gather(game, random)
    game.raise_revision()


def players(game: Game, are_friends: bool) -> list[UserNote]:
    return [note for note in game.players
            if note.Id != game.user.Id and note.MapPos and is_friend(game, note.Id) == are_friends]


def allies(game: Game) -> list[UserNote]:
    """The other members of the player's alliance; nobody while he is in none."""
    own = game.data.AllianceData.AllianceId
    return [note for note in players(game, True) if own is not None and note.AllianceId == own]


def is_beginner(game: Game) -> bool:
    return is_novice(game, game.data.Account.Level, game.data.CommonData.RegistrationTime)


def march(game: Game, note: UserNote, troops: Counts, time: int, number: int | None = None, **members: Any) -> Unit:
    """Somebody comes to the player."""
    start = note.MapPos.X, note.MapPos.Y
    speed = speed_of(game, troops, unit_settings(game))
    length = between(game, start, home(game), speed, is_friend(game, note.Id), False)
    if number is None:
        number = 100_000 + game.state.Neighbours.Deeds
    unit = Unit(UnitId=number, OwnerUserId=note.Id, TargetUserId=game.user.Id, TargetTypeId=0,
                StateMovingForward=way(time, length), **members)
    game.data.WorldData.Units.append(unit)
    note_visit(game, note.Id, time)
    return unit


def enemies(game: Game) -> list[UserNote]:
    """Who may attack the player: nobody looks for somebody so much weaker."""
    most = game.data.Account.Level + game.configuration.data.NoviceMaxLevelDifference
    return [note for note in players(game, False) if note.Level < most]


def may_be_attacked(game: Game) -> bool:
    """Who has begun here has to have read the warning, or at least has been in the game since it came."""
    state, common = game.state.Neighbours, game.data.CommonData
    is_warned = state.Warned is not None and max(common.LastSignInTime, common.LastActivityTime) > state.Warned
    return not is_beginner(game) and (is_warned or bool(state.Attacked) or not has_begun_here(game))


def some(note: UserNote, share: float) -> Counts:
    return {kind: max(int(number * share), 1) for kind, number in others.base_troops(note).items() if number}


def attack_player(game: Game, random: Random, time: int) -> bool:
    found, state = enemies(game), game.state.Neighbours
    pause = AWAY_ATTACK_PAUSE_MS if game.clock.now() - time > AWAY_MS else ATTACK_PAUSE_MS
    if not may_be_attacked(game) or running_effects(game, Effect.Shield) or not found or time < state.Attacked + pause:
        return False
    state.Attacked = time
    note, share = random.choice(found), random.uniform(0.2, 1.0)
    level = min(note.Level, max(game.data.Account.Level ** 2 // 8, 1))  # He brings no more than the player can stand.
    order = random.choice(HOSTILE if level >= MISSILES_FROM_LEVEL else HOSTILE[:-1])
    troops = {MarchOrderId.Robbery: some(UserNote(Level=level), share), MarchOrderId.Intelligence: {SCOUT: 5 + level},
              MarchOrderId.MissileStrike: {MISSILE: 1 + level // 10}}[order]
    held = holdings(game)
    if order == MarchOrderId.Robbery and held and random.random() < OUTSIDE:
        invade(game, note, random.choice(held), troops, time)
        return True
    march(game, note, troops, time, TroopsPayload=TroopsPayload(
        Order=order, RobResources=order == MarchOrderId.Robbery, Troops=troops_of(troops)))
    return True


def invade(game: Game, note: UserNote, held: ExternalBuilding | LocationNote, troops: Counts, time: int,
           number: int | None = None) -> None:
    """What the player has outside of his base. Only who comes to a building is seen on his way."""
    if isinstance(held, LocationNote):
        return storm(game, note, held, troops, time)
    place = external_slots(game).Slots.find(Id=held.SlotId).Pos
    unit = march(game, note, troops, time, number, TargetExternalSlotId=held.SlotId, TroopsPayload=TroopsPayload(
        Order=MarchOrderId.Attack, RobResources=False, Troops=troops_of(troops), GeneralsSquad=leader(game, note)))
    speed = speed_of(game, troops, unit_settings(game))
    length = between(game, (note.MapPos.X, note.MapPos.Y), (place.X, place.Y), speed, False, False)
    unit.StateMovingForward = way(time, length)


def reinforce(game: Game, random: Random, time: int) -> bool:
    """A friend who has nobody there."""
    here = [unit for unit in game.data.WorldData.Units
            if unit.OwnerUserId != game.user.Id and unit.TroopsPayload is not None]
    number, owners = sum(sum(counts_of(unit.TroopsPayload.Troops).values()) for unit in here), {
        unit.OwnerUserId for unit in here}
    friends = [note for note in players(game, True) if note.Id not in owners]
    if not friends or number >= MOST_GUESTS:
        return False
    send_troops(game, random.choice(friends), time, random.randint(*GUESTS_STAY_HOURS))
    return True


def recall_guests(game: Game, random: Random, time: int) -> bool:
    """Friends don't do without their troops for long."""
    me, until = game.user.Id, game.state.Neighbours.GuestsUntil
    guests = [unit for unit in game.data.WorldData.Units
              if unit.TargetUserId == me != unit.OwnerUserId and unit.StateInTargetSector is not None
              and unit.CooperativeAttackId is None and until.get(str(unit.OwnerUserId), 0) <= time]
    for unit in guests:
        go_home(unit, time, travel_time(
            game, counts_of(unit.TroopsPayload.Troops), unit.OwnerUserId, 0, MarchOrderId.Return))
    return bool(guests)


def send_troops(game: Game, note: UserNote, time: int, hours: int = max(GUESTS_STAY_HOURS),
                number: int | None = None) -> None:
    """They stay for so long."""
    troops = some(note, 0.1)
    if game.state.Neighbours is not None:
        game.state.Neighbours.GuestsUntil[str(note.Id)] = time + hours * HOUR_MS
    march(game, note, troops, time, number, TroopsPayload=TroopsPayload(
        Order=MarchOrderId.Reinforcement, RobResources=False, Troops=troops_of(troops), GeneralsSquad=leader(game, note)))


def leader(game: Game, note: UserNote) -> GeneralsSquad | None:
    """A player's general, unless he is with the player already."""
    is_away = any(unit.OwnerUserId == note.Id and unit.TroopsPayload and unit.TroopsPayload.GeneralsSquad
                  for unit in game.data.WorldData.Units)
    return None if is_away else GeneralsSquad(GeneralIds=[others.general(note).Id])


def trade(game: Game, random: Random, time: int) -> bool:
    """A friend does it once a day at most."""
    sent = game.state.Neighbours.Traded
    friends = [note for note in players(game, True) if time >= sent.get(str(note.Id), 0) + DAY_MS]
    if not friends:
        return False
    goods, note = [0.0] * 9, random.choice(friends)
    goods[random.choice((MONEY, URANIUM, TITANITE))] = random.randint(10, 40) * 50.0
    sent[str(note.Id)] = time
    send_goods(game, note, goods, time)
    return True


def send_goods(game: Game, note: UserNote, goods: list[float], time: int, number: int | None = None) -> None:
    speed = game.configuration.data.CaravanSpeed
    unit = march(game, note, {}, time, number, TradingPayload=TradingPayload(
        Resources=resources_of(goods), NumberOfCaravans=1, CaravanSpeed=speed))
    length = between(game, (note.MapPos.X, note.MapPos.Y), home(game), speed, True, False)
    unit.StateMovingForward = way(time, length)


def may_speak(game: Game, room: str | None, user_id: int) -> bool:
    """The alliance's rooms are for its members, some for certain ranks only, and not for who is banned there."""
    kind = (room or "").rpartition(".")[0]
    number = next((number for number, name in ALLIANCE_ROOMS.items() if name == kind), None)
    if number is None:
        return True
    if game.data.AllianceData.AllianceId is None:
        return False
    data = own_alliance(game).AllianceData
    member = data.MembershipData.Members.find(UserId=user_id)
    rules = data.ChatData.Rooms.get(number) if data.ChatData else None
    if member is None or rules is None:
        return member is not None
    ban = rules.BannedMembers.get(user_id)
    return ((number == COMMON_ROOM or member.RankId in rules.AllowedRanks)
            and (ban is None or ban.BannedUntil <= game.data.NormalizationTime))


def talk(game: Game, random: Random, time: int) -> bool:
    note, own = random.choice(game.players), game.data.AllianceData.AllianceId
    room = f"a.{own}" if own is not None and note.AllianceId == own and random.random() < 0.5 else REGION
    if not may_speak(game, room, note.Id):
        return False
    said = {message.get("m") for message in game.state.Chat.get(room, [])[-(len(SAYINGS) // 2):]}
    text = random.choice([each for each in map(game.translated, SAYINGS) if each not in said])
    add_chat_message(game, room, note.Id, note.SectorName, text, time)
    note_visit(game, note.Id, time)
    return True


def write(game: Game, random: Random, time: int) -> bool:
    """A friend does it once a day at most, and has something else to say than last time."""
    last = {message.Body.UserIdFrom: message.Body for message in game.data.MessageData.Messages
            if message.Body.TypeId == MessageTypeId.UserMessage}
    replying = {reply["u"] for reply in game.state.Neighbours.Replies}
    friends = [note for note in players(game, True)
               if note.Id not in game.data.MessageData.BlackList and note.Id not in replying
               and (note.Id not in last or time >= last[note.Id].Time + DAY_MS)]
    if not friends:
        return False
    friend = random.choice(friends).Id
    text = random.choice([
        each for each in map(game.translated, LETTERS) if friend not in last or each != last[friend].Text])
    inform(game, MessageTypeId.UserMessage, time, UserIdFrom=friend, Text=text)
    note_visit(game, friend, time)
    return True


def warn(game: Game, random: Random, time: int) -> bool:
    """Who has begun here learns that others can attack him from now on."""
    state = game.state.Neighbours
    if is_beginner(game) or state.Warned is not None or state.Attacked or not has_begun_here(game):
        return False
    state.Warned = time
    sender = random.choice(players(game, True) or game.players)
    inform(game, MessageTypeId.UserMessage, time, UserIdFrom=sender.Id, Text=game.translated(WARNING))
    return True


def take_mine(game: Game, random: Random, time: int) -> bool:
    """Somebody else takes a free one, or leaves his."""
    mines = [note for note in game.places if note.MineInfo and note.OccupantUserId != game.user.Id]
    if not mines:
        return False
    note = random.choice(mines)
    holder = note.OccupantUserId
    occupy(note, random.choice([each for each in game.players if each.MapPos]).Id if holder is None else None, time)
    if guest := stay_at(game, -note.Id):
        inform(game, MessageTypeId.TroopsSentBack, time, UserIdFrom=holder or note.OccupantUserId,
               Troops=guest.TroopsPayload.Troops)
        start_return(game, guest, time)
    return True


def join_players_attack(game: Game, random: Random, time: int) -> bool:
    """The player's own joint attack, while there is a place in it."""
    for planned in own_attacks(game):
        free, joined = free_slot(planned), {slot.UserId for slot in planned.Slots}
        friends = [note for note in players(game, True) if note.Id not in joined]
        if free is None or not friends or stay_at(game, game.user.Id, planned.Id) is None:
            continue
        note = random.choice(friends)
        troops = some(note, 0.3)
        unit = march(game, note, troops, time, CooperativeAttackId=planned.Id, TroopsPayload=TroopsPayload(
            Order=MarchOrderId.Reinforcement, RobResources=False, Troops=troops_of(troops)))
        free.UserId, free.TroopsInfo = note.Id, troops_info(game, troops)
        free.TroopsInfo.ArrivalTime = unit.StateMovingForward.ArrivalTime
        return True
    return False


def take_flag(game: Game, random: Random, time: int) -> bool:
    """Another alliance takes that of the player's, once in each tournament, unless he guards it."""
    held, own = game.state.Neighbours, game.data.AllianceData.AllianceId
    begun = next((standing.TournamentStartDate for state, standing in running_tournaments(game)
                  if is_for_flags(quest_of(game, state)) and standing.AllianceId == own), None)
    if begun is None or time < begun + 2 * DAY_MS or held.FlagTaken == begun:
        return False
    held.FlagTaken = begun
    winner = lose_own(game, random)
    leader = next(iter(allies(game)), None)
    if winner is not None and leader is not None:
        text = game.translated(FLAG_LOST).format(winner)
        add_chat_message(game, f"a.{own}", leader.Id, leader.SectorName, text, time)
        text = game.translated(FLAG_LOST_LETTER)
        inform(game, MessageTypeId.UserMessage, time, UserIdFrom=leader.Id, Text=text.format(winner))
    return winner is not None


def plan_attack(game: Game, random: Random, time: int) -> bool:
    """An ally gathers the alliance against others."""
    rules = game.configuration.data.CooperativeAttackData
    leaders = [note for note in allies(game) if may_attack(game, note.Id)]
    places = enemy_places(game)
    if not leaders or not places or alliance_attacks(game):
        return False
    plan(game, random.choice(leaders), random.choice(places), random.choice(rules.AttackSchedulingIntervals.raw[:2]))
    return True


def invite_to_alliance(game: Game, random: Random, time: int) -> bool:
    """The leader of an alliance asks a player who is in none, and can be."""
    if game.data.Account.Level < CONSULATE_FROM_LEVEL:
        return False
    own = game.data.AllianceData
    asked = [note for note in game.alliances if not own.Invitations.find(AllianceId=note.Id)]
    if own.AllianceId is not None or not asked:
        return False
    invite_player(game, random.choice(asked), time)
    return True


def ask_to_join(game: Game, random: Random, time: int) -> bool:
    """Somebody who is in no alliance would like to be in that of the player, who may decide it."""
    if (game.data.AllianceData.RankId or AllianceMemberRankId.Trainee) > AllianceMemberRankId.Deputy:
        return False
    data = game.alliance.AllianceData
    membership = data.MembershipData
    lonely = [note for note in game.players
              if note.AllianceId is None and note.Level >= (membership.RequiredMemberLevel or 0)
              and not membership.RequestsReceived.find(UserId=note.Id)
              and not membership.InvitationsSent.find(UserId=note.Id)]
    if not membership.NewMembersEnabled or len(membership.Members) >= membership.MembersLimit:
        return False
    if not lonely:
        return settle_newcomer(game, random, time)
    membership.RequestsReceived.append(AllianceRequest(UserId=random.choice(lonely).Id, Date=time))
    data.Revision += 1
    return True


def ask_for_help(game: Game, random: Random, time: int) -> bool:
    """Lets an ally ask for help with a building or for resources. Removes requests that have expired."""
    asking, data = allies(game), game.alliance.AllianceData
    if not asking:
        return False
    if data.HelpData is None:
        data.HelpData = AllianceHelpData(NextRequestId=1, Requests=[])
    requests = [each for each in data.HelpData.Requests if each.ValidUntil > time or each.UserId == game.user.Id]
    data.HelpData.Requests = requests
    note = random.choice(asking)
    if any(each.UserId == note.Id for each in requests):
        return False
    wanted = random.choice((
        {"TypeId": HELP_WITH_BUILDING, "UpgradableObjectInfo": AllianceHelpObjUpgradableObjectInfo(
            ObjId=1, KindId=0, TypeId=int(ObjectTypeId.BuildingIdBank), ObjLevel=1 + note.Level // 3)},
        {"TypeId": HELP_WITH_RESOURCES, "ResourcesInfo": AllianceHelpObjResourcesInfo(
            ResourcesRequested=resources_of([0.0, 100.0 * note.Level, *[0.0] * 7]))}))
    data.HelpData.Requests.append(AllianceHelpRequest(
        Id=data.HelpData.NextRequestId, UserId=note.Id, Description="", RequestTime=time,
        ValidUntil=time + random.randint(2, 12) * HOUR_MS, RespondedUserIds=[], **wanted))
    data.HelpData.NextRequestId += 1
    data.Revision += 1
    return True


def grow_city(game: Game, random: Random, time: int) -> bool:
    """The leader spends what the alliance has saved up, where the player may not, or adds to it now and then."""
    own, state = game.data.AllianceData, game.state.Neighbours
    if own.AllianceId is None or may_build(game, game.alliance):
        return False
    members = game.alliance.AllianceData.MembershipData.Members
    leader = members.find(RankId=AllianceMemberRankId.Leader)
    if leader is None or grow(game, leader.UserId):
        return leader is not None
    if not game.alliance.AllianceData.AllianceCityData.AllianceCityId or time < state.Donated + 3 * DAY_MS:
        return False
    state.Donated = time
    bought = random.choice((AllianceResources(Cash=200), AllianceResources(TechPoints=10)))
    buy_city_resources(game, leader.UserId, bought)
    return True


def share_chest(game: Game, random: Random, time: int) -> bool:
    """Somebody of the player's clan has bought something, and each of them gets a chest; once a day at most."""
    clan, state = game.data.ClanData, game.state.Neighbours
    if not clan or not clan.Members or time < state.Bought + DAY_MS:
        return False
    state.Bought = time
    make_chest_data(game)
    receive(game, item_type(game, random.choice((STONE_CHEST, STONE_CHEST, GOLDEN_CHEST))), 1)
    return True


DEEDS: tuple[Deed, ...] = (attack_player, reinforce, trade, talk, write, take_mine, plan_attack, invite_to_alliance,
                           ask_to_join, ask_for_help, grow_city, share_chest)


def choose_text(game: Game, random: Random, texts: tuple[str, ...]) -> str:
    """Returns one of the texts in the player's language, but none of the last three."""
    state = game.state.Neighbours
    chosen = random.choice([text for text in texts if text not in state.LastTexts])
    state.LastTexts = [*state.LastTexts, chosen][-3:]
    return game.translated(chosen).format(game.data.Sector.Name)


def hear(game: Game, room: str | None) -> None:
    """Lets somebody answer soon what the player has said in the chat."""
    state = game.state.Neighbours
    if state is None:
        return
    speakers = [note for note in players(game, True) if may_speak(game, room, note.Id)]
    if not speakers:
        return
    random = Random(f"{state.Seed}/{room}/{state.Deeds}/{len(state.Answers)}")
    note = random.choice(speakers)
    state.Answers.append({
        "t": game.data.NormalizationTime + random.randint(8, 40) * SECOND_MS, "r": room, "u": note.Id,
        "a": note.SectorName, "m": choose_text(game, random, ANSWERS)})


def give_answer(game: Game, answer: dict[str, Any]) -> None:
    game.state.Neighbours.Answers.remove(answer)
    if may_speak(game, answer["r"], answer["u"]):
        add_chat_message(game, answer["r"], answer["u"], answer["a"], answer["m"], answer["t"])
        note_visit(game, answer["u"], answer["t"])


def receive_message(game: Game, user_id: int) -> None:
    """Lets the player who has received a message reply within a minute. They reply once to several messages."""
    state = game.state.Neighbours
    if state is None or any(reply["u"] == user_id for reply in state.Replies):
        return
    time = game.data.NormalizationTime
    random = Random(f"{state.Seed}/{user_id}/{time}")
    state.Replies.append({"t": time + random.randint(15, 50) * SECOND_MS, "u": user_id,
                          "m": choose_text(game, random, REPLIES)})


def give_reply(game: Game, reply: dict[str, Any]) -> None:
    game.state.Neighbours.Replies.remove(reply)
    if reply["u"] in game.data.MessageData.BlackList:
        return
    inform(game, MessageTypeId.UserMessage, reply["t"], UserIdFrom=reply["u"], Text=reply["m"])
    note_visit(game, reply["u"], reply["t"])
    game.raise_revision()
