"""Continues a saved game or starts a new one."""

from __future__ import annotations

import json
import secrets
import sys
from copy import copy
from traceback import print_exc

from .alliance.alliances import make_alliance_records
from .alliance.missions import show_achievements, update_achievement_levels
from .alliance.towers import make_towers
from .alliance.wars import make_history
from .army.lost_troops import heal_next
from .clock import Clock, time_after_pause
from .commands.quests import open_next_quest
from .configuration import amounts
from .content import condition_mistakes
from .controls.padding import make_big
from .daily_limits import reset_former_limits
from .game import BEFORE_UPDATE, Game
from .languages import versions
from .map.raids import location_types, make_garrisons, open_out_of_turn, open_stories
from .market.item_boxes import keep_for_good
from .notes import location_note, target_id, user_note
from .players.neighbours import play
from .quests.deeds import complete_conditions, is_met
from .quests.rewards import add_experience
from .records.common import NO_SKIN
from .records.enums import ObjectTypeId
from .records.player import (
    CitySkinsData, User, UserBlackMarketData, UserClanData, UserContactData, UserGameData, UserGlobalMessageData,
    UserQuestData)
from .records.quests import QuestState
from .records.social import GlobalMessage, LocationNote, UserNote
from .records.state import GameState
from .saving import GameFile, Outdated, Unreadable
from .sector.bonuses import store_bonuses
from .sector.economy import add_resources
from .sign_in.passwords import protected
from .simulation import bring_up_to_date
from .world import World

MOST_UNSAVED = 1000  # more changes than the server can lose if it is killed
# A saved game lists the quests and items that existed when it was saved. All others are new to it. Games that were
# saved by older servers have no such list. Only these quests and items count as new to them.
NEW_TO_OLD_GAMES = {"quests": [84, 88, 210], "items": [900]}


def open_game(world: World, clock: Clock, file: GameFile | None, big: bool) -> tuple[Game, str | None]:
    """Continues the saved game, or starts a new one if there is none. Also returns a word for the player: "restored" if
    the latest save is damaged and an older copy continues, "lost" if all copies are damaged, or None. `big` makes a new
    game as large as after years of play."""
    game, damaged_paths = continue_latest_copy(world, clock, file) if file else (None, [])
    for path in damaged_paths:
        print(f"{path} is damaged and set aside", file=sys.stderr)
        file.set_aside(path)
    if game:
        file.copy_each_day()
        return game, "restored" if damaged_paths else None
    game = Game(world, clock, file, world.new_game(clock.now()))
    game.state.Key = new_key()
    add_missing_records(game)
    if big:
        make_big(game)
    store_bonuses(game)
    return game, "lost" if damaged_paths else None


def continue_latest_copy(world: World, clock: Clock, file: GameFile) -> tuple[Game | None, list[str]]:
    """Continues the latest copy of the saved game that isn't damaged. Returns the game, or None if there is no such
    copy, and the paths of the damaged copies. Raises Unreadable if a file can't be read now, because it may be readable
    later. Raises Outdated if this server has failed to continue a readable copy, and no other copy works."""
    damaged_paths: list[str] = []
    fault = None
    for path in file.versions():
        if fault and path == file.day_copy:
            break  # The newer copies aren't damaged, so this old one must not replace them.
        try:
            state = read_state(file, path)
            game = state and resume_game(world, clock, file, state)
        except Unreadable:
            raise
        except Exception as error:  # Either the saved game or this server has a fault.
            print_exc()
            game, fault = None, error
        if game:
            return game, damaged_paths
        damaged_paths.append(path)
    if fault:
        # The fault may be in this server. The files are kept, so that a corrected server can try again.
        raise Outdated(f"no saved game goes on: {fault!r}")
    return None, damaged_paths


def read_state(file: GameFile, path: str) -> dict | None:
    """Returns the saved state, or None if the file is damaged."""
    try:
        state = json.loads(file.read(path))
    except ValueError:
        return None
    return state if isinstance(state, dict) and "user" in state else None


def start_new_game(game: Game) -> None:
    """Starts a new game in place of the present one."""
    replace_state(game, GameState(game.world.new_game(game.clock.now())))
    game.state.Key = new_key()
    add_missing_records(game)
    store_bonuses(game)


def resume_waiting_game(game: Game, state: GameState) -> None:
    """Continues a waiting game in place of the present one. If that fails, the present game and its clock stay as they
    are."""
    resumed = resume_game(game.world, copy(game.clock), file=None, state=state.data)
    game.clock.set(resumed.clock.now())
    replace_state(game, resumed.state)
    game.start_session()


def replace_state(game: Game, state: GameState) -> None:
    """Replaces the state of the running game by that of another game, because the player changes to that game or starts
    a new one."""
    if game.file is not None:
        game.file.delete_day_copy()
    neighbours = game.state.Neighbours
    game.state = state
    game.replace_user(state.User)
    game.failed.clear()
    # `Neighbours` is None if the server was started with `--alone`, so that the other players do nothing on their own.
    # Otherwise they also act in the new game.
    if neighbours is not None:
        play(game, neighbours.Seed)
    game.save_deed()


def new_key() -> str:
    """Returns a new key, by which the device finds the game again."""
    return secrets.token_hex(16)


def make_player_records(game: Game) -> None:
    """Creates the records of the player's items, allies, skins and contacts, if they are missing."""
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
    show_achievements(game, game.alliance)
    update_achievement_levels(game)
    make_garrisons(game)
    make_towers(game)
    make_history(game)
    game.state.Glory.setdefault("since", game.now)


def resume_game(world: World, clock: Clock, file: GameFile, state: dict) -> Game:
    """Continues a saved game: adapts it to the present content, and computes what has happened since it was saved."""
    game = Game(world, clock, file, state)
    # The time in the game also passes while the server is off. If the command line has set a later time, the game
    # continues at that time.
    clock.set(max(clock.given or 0, time_after_pause(game.state, clock)))
    # If the server was killed, the client may know changes that weren't saved. Its revision is then higher than the
    # saved one, and the server would refuse its requests. So raise the revision by more than the number of lost
    # changes. Then the client gets the whole state.
    game.data.Revision += MOST_UNSAVED
    # An older server may have saved the game. What the saved game lacks is taken from a new game.
    new_game = world.new_game(clock.now())
    if game.state.StoryEnds is None:
        game.state.StoryEnds = ends_of_finished_stories(game, User(new_game["user"]).GameData.QuestData)
    if game.state.Mail:
        game.state.Mail = protected(game.state.Mail)
    known_when_saved, content_when_saved = game.state.Known, game.state.Content
    news_when_saved = game.state.GlobalMessages
    game.state.Known = game.state.Content = None  # add_new_content() replaces them by those of the present content
    add_new_content(state, new_game)
    mark_news_as_unread(game, news_when_saved)
    add_missing_records(game)
    reset_former_limits(game)
    add_missing_slots(game, User(new_game["user"]).GameData.Sector.Slots.raw)
    if game.state.Content != content_when_saved:
        rename_types(game)
        refuse_unknown_things(game)
        # Complete conditions that can't be met any more, for example because a building was withdrawn. Otherwise their
        # quests would stay open forever, and the stories would end.
        complete_conditions(game, lambda condition: any(condition_mistakes(game.configuration, condition)))
        keep_for_good(game)
        empty_stores(game)
        store_bonuses(game)
        add_experience(game, 0)  # The player's experience may now be enough for a higher level.
        if game.session:
            game.state.Session = BEFORE_UPDATE
    bring_up_to_date(game, is_away=True)
    give_new_items_and_quests(game, new_game, known_when_saved)
    continue_stories(game)
    heal_next(game)  # Older versions didn't always start to heal the next troops.
    return game


def add_new_content(state: dict, new_game: dict) -> None:
    """Brings a saved state up to date with the content of the game. Adds the players, alliances and places on the map
    that are new since the game was saved, and the members of the state that an older server didn't save. Replaces the
    news of the world. `state` is the saved state and `new_game` that of a new game, both in wire form."""
    state["globalMessages"] = new_game["globalMessages"]
    for name, value in new_game.items():
        if not state.get(name):  # An older server didn't save this field.
            state[name] = value
        elif name.endswith("Notes"):
            known_ids = {note["i"] for note in state[name]}  # "i" is the short name of the id.
            state[name] += [note for note in value if note["i"] not in known_ids]


def mark_news_as_unread(game: Game, known_news: list[dict]) -> None:
    """Marks the news of the world as unread, except for the messages `known_news`."""
    if game.data.GlobalMessagesData is None:
        game.data.GlobalMessagesData = UserGlobalMessageData()
    known_ids = {GlobalMessage(message).Id for message in known_news}
    for message in map(GlobalMessage, game.state.GlobalMessages):
        if message.Id not in known_ids:
            game.data.GlobalMessagesData.UnreadMessageIds.append(message.Id)


def give_new_items_and_quests(game: Game, new_game: dict, known: dict[str, list[int]] | None) -> None:
    """Gives the player what is new in the game since the last save: items that every player starts with, and quests
    that the player would have by now. Also gives other players their new buildings on the map. `new_game` is the state
    of a new game. `known` has the quests and items that existed when the game was saved. `known` is None if an older
    server saved the game."""
    add_buildings_of_others(game, new_game)
    update_settlements(game, new_game)
    new_data = User(new_game["user"]).GameData
    give_new_items(game, new_data, known)
    open_new_quests(game, new_data, known)
    # There may also be new stories in raid locations. They only begin after the player's first victory in a raid.
    if game.data.RaidData.MaxWonLevel:
        open_stories(game)


def add_buildings_of_others(game: Game, new_game: dict) -> None:
    """Gives other players the buildings on the map that they have in a new game, if they have none."""
    for note in map(UserNote, new_game["userNotes"]):
        saved_note = user_note(game, note.Id)
        if len(note.ExternalSlots) and not len(saved_note.ExternalSlots):
            saved_note.ExternalSlots = note.ExternalSlots
            saved_note.Revision = saved_note.Revision + 1


def update_settlements(game: Game, new_game: dict) -> None:
    """Gives the settlements and towers the same names as in a new game, and the settlements also the same storage
    capacity. Players can rename cities, so these keep their names."""
    for new_note in map(LocationNote, new_game["locationNotes"]):
        note = location_note(game, target_id(new_note.Id))
        if not note.CityInfo and note.Name not in versions(new_note.Name):
            note.Name = new_note.Name
            note.Revision += 1
        if not new_note.MineInfo or not note.MineInfo:
            continue  # In games that an older server saved, a city can have the id of a new mine.
        if note.MineInfo.CollectedResourceLimit != new_note.MineInfo.CollectedResourceLimit:
            note.MineInfo.CollectedResourceLimit = new_note.MineInfo.CollectedResourceLimit
            note.Revision += 1


def give_new_items(game: Game, new_data: UserGameData, known: dict[str, list[int]] | None) -> None:
    """Gives the player the items that every player starts with and that didn't exist when the game was saved."""
    market = game.data.BlackMarketData
    # If an older server saved the game, it isn't known which items existed then. NEW_TO_OLD_GAMES has only one item,
    # which renames the base. If the base already has another name, the player has used this item, and doesn't get it
    # again.
    for type_id, box in new_data.BlackMarketData.BoxesItems.items() if new_data.BlackMarketData else ():
        may_have_used = not known and is_renamed(game, new_data)
        has_item = market.BoxesItems.get(type_id) is not None
        if is_new_since_save(type_id, known, "items") and not has_item and not may_have_used:
            market.BoxesItems[type_id] = box


def open_new_quests(game: Game, new_data: UserGameData, known: dict[str, list[int]] | None) -> None:
    """Opens quests that didn't exist when the game was saved, if the player would have got them by now. These are the
    new ones of the quests that every player starts with, and new quests that come before a quest which the player has
    already reached. For example, if quest B is new between A and C, and the player has reached C, B opens beside C."""
    quests = game.data.QuestData
    # If an older server saved the game, it isn't known which quests existed then. So a quest can count as new although
    # the player has already done it. may_have_done() finds such quests.
    for quest in new_data.QuestData.OpenedStates:
        if is_new_since_save(quest.QuestId, known, "quests") and not may_have_done(game, quest, new_data, known):
            open_out_of_turn(game, quest)
    opened_or_done = {*(state.QuestId for state in quests.OpenedStates), quests.LastQuestId, *game.state.StoryEnds}
    # A quest that was opened out of its turn doesn't prove that the player has reached its place in the story. So these
    # quests are left out.
    opened_or_done.difference_update(game.state.QuestsOpenedEarly)
    for quest in game.world.following_quests(game.now):
        has_reached_later = not opened_or_done.isdisjoint(game.world.quests_after(quest.QuestId))
        is_new = is_new_since_save(quest.QuestId, known, "quests")
        if is_new and has_reached_later and not may_have_done(game, quest, new_data, known):
            open_out_of_turn(game, quest)


def is_new_since_save(thing_id: int, known: dict[str, list[int]] | None, kind: str) -> bool:
    """Returns true if a quest or an item didn't exist when the game was saved. `kind` is "quests" or "items"."""
    return thing_id not in known[kind] if known else thing_id in NEW_TO_OLD_GAMES[kind]


def may_have_done(game: Game, quest: QuestState, new_data: UserGameData, known: dict[str, list[int]] | None) -> bool:
    """Returns true if the player may have had the reward of a new quest already. This is possible only in older saved
    games, because they don't list the quests that existed then."""
    # The condition `ByServer` asks for a certain action of the player. The only such action in a quest is to rename the
    # base. is_met() can't check it, so compare the name.
    return not known and any(is_met(game, condition) or condition.ByServer and is_renamed(game, new_data)
                             for condition in quest.Completions)


def is_renamed(game: Game, new_data: UserGameData) -> bool:
    """Returns true if the player has given the base another name than that of a new game."""
    return game.data.Sector.Name != new_data.Sector.Name


def add_missing_slots(game: Game, slots: list[int]) -> None:
    """Adds the building slots to the base that a new game has and the saved game lacks."""
    open_slots = game.data.Sector.Slots.raw
    game.data.Sector.Slots = [*open_slots, *(slot for slot in slots if slot not in open_slots)]


def ends_of_finished_stories(game: Game, new_quests: UserQuestData) -> list[int]:
    """Returns the last quests of the stories that the player has finished. Older saved games lack this list."""
    quests = game.data.QuestData
    begun = [state.QuestId for state in new_quests.OpenedStates if state.QuestId != new_quests.LastQuestId]
    return [quest_id for quest_id in (*begun, quests.LastQuestId) if quests.OpenedStates.find(QuestId=quest_id) is None]


def continue_stories(game: Game) -> None:
    """Opens the new quests that follow the ends of finished stories. A story without a new quest stays finished."""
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


def refuse_unknown_things(game: Game) -> None:
    """Raises Outdated if the content lacks a type, quest or raid location that the player has. Nothing that players can
    have is ever removed from the content, so a newer server has saved this game. Unknown items are no problem. They
    stay in the saved game, and the client ignores them."""
    data = game.data
    things = [*data.Sector.SectorScene.SceneObjects, *data.TechnologyCenter.ResearchedTechnologies,
              *data.TroopsData.TroopsFactory.Orders]
    types = {thing.TypeId for thing in things} | dict(data.TroopsData.Troops.CountByType.items()).keys()
    quests = {state.QuestId for state in data.QuestData.OpenedStates}
    raids = {location.TypeId for location in data.RaidData.Locations} if data.RaidData else set()
    for name, unknown_ids in (
            ("type", types - game.configuration.types.keys()),
            ("quest", quests - {quest.Id for quest in game.world.quests()}),
            ("type of raid location", raids - {kind.Id for kind in location_types(game)})):
        if unknown_ids:
            raise Outdated(f"this server doesn't know the {name} {min(unknown_ids)}")
