"""Continues a saved game or starts a new one."""

from __future__ import annotations

import json
import secrets
import sys
from traceback import print_exc

from .alliance.alliances import make_alliance_records
from .alliance.towers import make_towers
from .alliance.wars import make_history
from .army.lost_troops import heal_next
from .clock import Clock, time_after_pause
from .commands.quests import open_next_quest
from .commands.skins import NO_SKIN
from .configuration import amounts
from .controls.padding import make_big
from .daily_limits import reset_former_limits
from .game import Game
from .map.raids import make_garrisons, open_beside, open_stories
from .notes import user_note
from .players.neighbours import play
from .quests.deeds import is_met
from .records.enums import ObjectTypeId
from .records.player import (
    CitySkinsData, User, UserBlackMarketData, UserClanData, UserContactData, UserGameData, UserQuestData)
from .records.quests import QuestState
from .records.social import UserNote
from .records.state import GameState
from .saving import GameFile, Outdated, Unreadable
from .sector.bonuses import store_bonuses
from .sector.economy import add_resources
from .simulation import normalize
from .world import World

MOST_UNSAVED = 1000  # Revisions that the client may know although they weren't saved.
# Games that were saved by older servers don't say which quests and items they know. These quests and items are new to
# such games.
UNTOLD = {"quests": [84, 88, 210], "items": [900]}


def open_game(world: World, clock: Clock, file: GameFile | None, big: bool) -> tuple[Game, str | None]:
    """Opens the game. Also returns a word for the player if the saved game was damaged: "restored" or "lost"."""
    bad = []
    fault = None
    game = None
    for path in file.versions() if file else ():
        try:
            state = read_state(file, path)
            game = state and resume_game(world, clock, file, state)
        except Unreadable:
            raise
        except Exception as error:  # Either the saved game or this server has a fault.
            print_exc()
            fault = error
        if game:
            break
        bad.append(path)
    if fault and not game:
        # If no copy of the saved game can be continued, the fault may be in this server. The files are kept, so that a
        # corrected server can try again.
        raise Outdated(f"no saved game goes on: {fault!r}")
    for path in bad:
        print(f"{path} is damaged and set aside", file=sys.stderr)
        file.set_aside(path)
    if game:
        return game, "restored" if bad else None
    game = Game(world, clock, file, world.new_game(clock.now()))
    game.state.Key = new_key()
    add_missing_records(game)
    if big:
        make_big(game)
    store_bonuses(game)
    return game, "lost" if bad else None


def read_state(file: GameFile, path: str) -> dict | None:
    """Returns the saved state, or None if the file is damaged."""
    try:
        state = json.loads(file.read(path))
    except ValueError:
        return None
    return state if isinstance(state, dict) and "user" in state else None


def begin_anew(game: Game) -> None:
    """Starts a new game in place of the present one."""
    replace_state(game, GameState(game.world.new_game(game.clock.now())))
    game.state.Key = new_key()
    add_missing_records(game)
    store_bonuses(game)


def resume_waiting_game(game: Game, state: GameState) -> None:
    """Continues a waiting game in place of the present one."""
    replace_state(game, resume_game(game.world, game.clock, None, state.data).state)
    game.start_session()


def replace_state(game: Game, state: GameState) -> None:
    """Replaces the state of the running game by that of another game."""
    neighbours = game.state.Neighbours
    game.state = state
    game.replace_user(state.User)
    game.failed.clear()
    if neighbours is not None:
        play(game, neighbours.Seed)
    game.save_soon()


def new_key() -> str:
    """Returns a new key, by which the device finds the game again."""
    return secrets.token_hex(16)


def make_player_records(game: Game) -> None:
    """Creates the records of the player's items, allies, skins and contacts, as far as they are missing."""
    data = game.data
    if data.BlackMarketData is None:
        data.BlackMarketData = UserBlackMarketData()
    if data.ClanData is None:
        data.ClanData = UserClanData(Members=[], Invitations=[])
    if data.CitySkinsData is None:
        data.CitySkinsData = CitySkinsData(PurchasedSkinTypeIds=[], CurrentSkinTypeId=NO_SKIN)
    if data.KnownUsersData.ContactData is None:
        data.KnownUsersData.ContactData = UserContactData(ExtensionCells=0, Contacts=[])


def add_missing_records(game: Game) -> None:
    """Creates the records that a game lacks because it is new, an older server saved it, or a test has replaced the
    player's state."""
    make_player_records(game)
    make_alliance_records(game.alliance)
    make_garrisons(game)
    make_towers(game)
    make_history(game)
    game.state.Glory.setdefault("since", game.now)


def resume_game(world: World, clock: Clock, file: GameFile, state: dict) -> Game:
    """Continues a saved game. Adapts it to the present content, and computes what has happened since it was saved."""
    game = Game(world, clock, file, state)
    clock.set(max(clock.given or 0, time_after_pause(game.state, clock)))
    # The client may know later changes than those that were saved. A higher revision makes it load the whole state.
    game.data.Revision += MOST_UNSAVED
    new = world.new_game(clock.now())
    if game.state.StoryEnds is None:
        game.state.StoryEnds = closed_at_first(game, User(new["user"]).GameData.QuestData)
    known = game.state.Known
    game.state.Known = None
    add_new_content(state, new)
    add_missing_records(game)
    reset_former_limits(game)
    open_places(game, new["user"]["g"]["sd"]["t"])
    if game.state.Configuration != world.configuration.hash:
        game.state.Configuration = world.configuration.hash
        rename_types(game)
        forget_unknown(game)
        empty_stores(game)
        store_bonuses(game)
    normalize(game, is_away=True)
    catch_up(game, new, known)
    go_on_with_stories(game)
    heal_next(game)  # Older versions didn't always start to heal the next troops.
    return game


def add_new_content(state: dict, new: dict) -> None:
    """Adds what the world has got since the game was saved."""
    state["globalMessages"] = new["globalMessages"]
    for name, value in new.items():
        if not state.get(name):  # An older server didn't know this member.
            state[name] = value
        elif name.endswith("Notes"):
            known = {note["i"] for note in state[name]}
            state[name] += [note for note in value if note["i"] not in known]


def catch_up(game: Game, new: dict, known: dict[str, list[int]] | None) -> None:
    """Gives the player new items that everybody starts with, and new quests that belong between those that the player
    has done. Other players get new buildings on the map."""
    for note in map(UserNote, new["userNotes"]):
        saved_note = user_note(game, note.Id)
        if len(note.ExternalSlots) and not len(saved_note.ExternalSlots):
            saved_note.ExternalSlots = note.ExternalSlots
            saved_note.Revision = saved_note.Revision + 1
    first = User(new["user"]).GameData
    quests = game.data.QuestData
    market = game.data.BlackMarketData
    for type_id, box in first.BlackMarketData.BoxesItems.items() if first.BlackMarketData else ():
        if (is_new_since_save(type_id, known, "items") and market.BoxesItems.get(type_id) is None
                and (known or not is_renamed(game, first))):
            market.BoxesItems[type_id] = box
    for quest in first.QuestData.OpenedStates:
        if is_new_since_save(quest.QuestId, known, "quests") and not may_have_done(game, quest, first, known):
            open_beside(game, quest)
    reached = {*(state.QuestId for state in quests.OpenedStates), quests.LastQuestId, *game.state.StoryEnds}
    reached.difference_update(game.state.StoryQuests)
    for quest in game.world.following_quests(game.now):
        if (is_new_since_save(quest.QuestId, known, "quests")
                and not reached.isdisjoint(game.world.quests_after(quest.QuestId))
                and not may_have_done(game, quest, first, known)):
            open_beside(game, quest)
    if game.data.RaidData.MaxWonLevel:
        open_stories(game)


def is_new_since_save(thing: int, known: dict[str, list[int]] | None, kind: str) -> bool:
    return thing not in known[kind] if known else thing in UNTOLD[kind]


def may_have_done(game: Game, quest: QuestState, first: UserGameData, known: dict[str, list[int]] | None) -> bool:
    """Returns true if the player may have done a new quest already. Older saved games don't tell which quests they
    knew, and no prize may be paid twice."""
    return not known and any(is_met(game, condition) or condition.ByServer and is_renamed(game, first)
                             for condition in quest.Completions)


def is_renamed(game: Game, first: UserGameData) -> bool:
    return game.data.Sector.Name != first.Sector.Name


def open_places(game: Game, slots: list[int]) -> None:
    """Adds new building slots to the base."""
    open_slots = game.data.Sector.Slots.raw
    game.data.Sector.Slots = [*open_slots, *(slot for slot in slots if slot not in open_slots)]


def closed_at_first(game: Game, first: UserQuestData) -> list[int]:
    """Returns the last quests of the stories that the player has finished, for a saved game that lacks them."""
    quests = game.data.QuestData
    begun = [state.QuestId for state in first.OpenedStates if state.QuestId != first.LastQuestId]
    return [quest_id for quest_id in (*begun, quests.LastQuestId) if quests.OpenedStates.find(QuestId=quest_id) is None]


def go_on_with_stories(game: Game) -> None:
    """Opens new quests that continue finished stories."""
    ends = game.state.StoryEnds
    game.state.StoryEnds = []
    for quest_id in ends:
        open_next_quest(game, quest_id)


def rename_types(game: Game) -> None:
    """Changes the type of the parade ground, which was another type of building in older games."""
    for building in game.data.Sector.SectorScene.SceneObjects:
        if building.TypeId == ObjectTypeId.BuildingIdParade:
            building.TypeId = ObjectTypeId.BuildingLightBarracksBooster


def empty_stores(game: Game) -> None:
    """Gives the player the resources in mines that no longer have a store."""
    for building in game.data.Sector.SectorScene.SceneObjects:
        level = game.configuration.building_level(building)
        info = building.BuildingInfo
        if info and info.LocalStorage and (level is None or level.LocalStorageLimit is None):
            add_resources(game, amounts(info.LocalStorage))
            info.LocalStorage = None


def forget_unknown(game: Game) -> None:
    """Removes objects whose type no longer exists in the configuration."""
    types, data = game.configuration.types, game.data
    for things in (data.Sector.SectorScene.SceneObjects, data.TechnologyCenter.ReasearchedTechnologies,
                   data.TroopsData.TroopsFactory.Orders):
        for thing in things:
            if thing.TypeId not in types:
                things.remove(thing)
    troops = data.TroopsData.Troops.CountByType
    for type_id, _ in troops.items():
        if type_id not in types:
            del troops[type_id]
