"""Tests that saved games survive problems of the server and the disk, and changes of the content."""

from __future__ import annotations

import json
import os
import subprocess
import tempfile
import time
import unittest
from contextlib import redirect_stderr
from errno import EINVAL
from http.client import HTTPConnection
from io import StringIO
from operator import setitem
from pathlib import Path
from resource import RLIMIT_NOFILE, prlimit
from socket import create_connection
from stat import S_ISDIR
from threading import Thread, Timer
from typing import IO, Any, Callable
from unittest.mock import patch

from gameserver.alliance.city_growth import city_of, found_city
from gameserver.clock import Clock, record_time
from gameserver.commands import COMMANDS
from gameserver.errors import GAME_WAS_UPDATED
from gameserver.market.item_boxes import owned_count
from gameserver.notes import location_note, target_id
from gameserver.opening import open_game, resume_game, resume_waiting_game
from gameserver.records.alliance import AllianceMessageData
from gameserver.records.alliance_help import AllianceHelpTypeCountInfo, UserAllianceHelpData
from gameserver.records.common import MapPos
from gameserver.records.enums import BlackMarketItemId, ObjectTypeId
from gameserver.records.player import BmiBox, User, UserGameData
from gameserver.records.quests import QuestState
from gameserver.records.raids import RaidLocation
from gameserver.records.state import GameState
from gameserver.saving import GameFile, Outdated
from gameserver.times import DAY_MS
from gameserver.world import COMPLETED, IN_PROGRESS, World
from tests.client import FOLDER, Client, Fault, Server, resources


class SavingTest(unittest.TestCase):
    def setUp(self) -> None:
        self.folder = Path(self.enterContext(tempfile.TemporaryDirectory()))
        self.file = self.folder / "game.json"

    def start(self, *arguments: str, errors: IO[str] | None = None) -> Server:
        server = Server("--rate", "0", "--state", str(self.file), *arguments, errors=errors)
        self.addCleanup(server.stop)
        return server

    def played(self, *arguments: str, errors: IO[str] | None = None) -> Server:
        """Starts a server whose player has received 900 gold. Waits until the game is saved."""
        server = self.start(*arguments, errors=errors)
        Client(server).sign_in()
        self.earn(server, 900)
        return server

    def earn(self, server: Server, gold: float) -> None:
        server.control("POST", "give", {"GoldMoney": gold})
        self.wait(lambda: self.saved_gold() == self.gold(server))

    def gold(self, server: Server) -> float:
        return server.control("GET", "state")["GameData"]["Account"]["Resources"]["GoldMoney"]

    def saved_gold(self, file: Path | None = None) -> float:
        return json.loads((file or self.file).read_text())["user"]["g"]["a"]["r"]["g"]

    def wait(self, is_so: Callable[[], bool]) -> None:
        for _ in range(1000):
            try:
                if is_so():
                    return
            except OSError:
                pass  # The file is being replaced.
            time.sleep(0.01)
        self.fail("It never comes so far")

    def test_a_killed_server_goes_on_where_it_was(self) -> None:
        server = self.played()
        gold = self.gold(server)
        server.kill()
        (self.folder / "game.json.4711.new").write_text("what a killed server leaves")
        # This simulates a crash between the two steps of saving.
        self.file.rename(f"{self.file}.new")
        server = self.start()
        self.assertEqual(self.gold(server), gold)
        self.assertEqual(server.stop(), 0)
        self.assertLessEqual({path.name for path in self.folder.iterdir()},
                             {"game.json", "game.json.last", "game.json.lock", "game.json.day"})

    def test_who_plays_goes_on_when_the_last_moment_is_lost(self) -> None:
        server = self.played()
        client = Client(server)
        client.sign_in()
        self.earn(server, 50)
        saved = self.file.read_bytes()
        for name in ("Fort Late", "Fort Later"):
            client.act("SetSectorName", name)
        server.kill()
        self.file.write_bytes(saved)
        client.server = self.start()
        self.assertEqual(client.act("SetSectorName", "Fort Last")["g"]["sd"]["i"], "Fort Last")

    def test_a_damaged_game_gives_way_to_the_last_good_one(self) -> None:
        server = self.played()
        before = self.gold(server)
        server.stop()
        whole = self.file.read_bytes()
        for damage in (b"", whole[:5000], b"[]", b"{}", whole.replace(b'"sd":{', b'"sd":[],"_":{', 1), b"\xff\xfe"):
            with self.subTest(damage[:20]):
                self.file.write_bytes(damage)
                server = self.start()
                self.assertEqual(server.next_word(), "restored")
                self.assertEqual(self.gold(server), before)
                self.assertEqual(server.stop(), 0)
                self.assertEqual(self.saved_gold(), before)
        for path in (self.file, f"{self.file}.last"):  # The daily copy is left.
            Path(path).write_text("nothing")
        server = self.start()
        self.assertEqual(server.next_word(), "restored")
        self.assertEqual(self.gold(server), before)

    def test_a_copy_stays_for_a_day(self) -> None:
        copy = Path(f"{self.file}.day")
        self.played().stop()
        for hours_ago, later_gold in (0, 50), (23, 100), (25, 50), (-25, 50):  # The clock can have been set back.
            with self.subTest(hours_ago):
                if copy.exists():
                    os.utime(copy, (time.time() - hours_ago * 3600,) * 2)
                server = self.start()
                self.earn(server, 50)
                server.stop()
                self.assertEqual(self.saved_gold() - self.saved_gold(copy), later_gold)

    def test_a_new_game_begins_when_none_can_be_read(self) -> None:
        self.played().stop()
        for path in (self.file, f"{self.file}.last"):
            Path(path).write_text("nothing")
        server = self.start()
        self.assertEqual(server.next_word(), "lost")
        Client(server).sign_in()
        server.stop()
        aside = [path.read_text() for path in self.folder.glob("*.damaged")]
        self.assertEqual(aside, ["nothing", "nothing"])

    def test_a_game_that_cant_be_read_now_is_left_alone(self) -> None:
        server = self.played()
        gold = self.gold(server)
        server.stop()
        away = self.file.rename(f"{self.file}.away")
        for goal in (self.file, self.folder / "missing" / "game.json"):
            with self.subTest(goal):
                self.file.symlink_to(goal)
                before = sorted(self.folder.iterdir())
                second = subprocess.run([f"{FOLDER}/server", "--port", "0", "--state", self.file],
                                        capture_output=True, text=True)
                self.assertEqual((second.returncode, second.stdout), (1, "unreadable\n"))
                self.assertEqual(sorted(self.folder.iterdir()), before)
                self.file.unlink()
        away.rename(self.file)
        self.assertEqual(self.gold(self.start()), gold)

    def test_a_game_elsewhere_stays_there(self) -> None:
        there = self.folder / "elsewhere.json"
        self.played().stop()
        self.file.rename(there)
        self.file.symlink_to(there)
        self.earn(self.start(), 50)
        self.assertTrue(self.file.is_symlink())

    def test_other_users_cant_read_a_game(self) -> None:
        old = [self.file, self.folder / "game.json.0.waiting"]  # files of earlier versions
        for path in old:
            path.write_text("{}")
            path.chmod(0o644)
        file = GameFile(str(self.file))
        file.keep_waiting("1", "{}")
        for _ in range(2):
            file.write("{}")
        self.assertEqual({path.name: path.stat().st_mode & 0o777 for path in self.folder.iterdir()}, dict.fromkeys((
            "game.json", "game.json.last", "game.json.lock", "game.json.0.waiting", "game.json.1.waiting"), 0o600))

    def test_a_game_is_saved_where_folders_cant_be_synced(self) -> None:
        def sync(number: int) -> None:
            if S_ISDIR(os.fstat(number).st_mode):
                raise OSError(EINVAL, "Invalid argument")
        with patch("os.fsync", sync):
            GameFile(str(self.file)).write("{}")
        self.assertEqual(self.file.read_text(), "{}")

    def test_a_game_is_saved_where_files_keep_their_own_dates(self) -> None:
        GameFile(str(self.file)).write("{}")
        with patch("os.utime", side_effect=PermissionError):
            GameFile(str(self.file)).write("[]", keeps_date=True)
        self.assertEqual(self.file.read_text(), "[]")

    def test_the_player_learns_that_the_game_of_the_other_world_cant_be_read(self) -> None:
        there = self.file.with_name(f"{self.file.stem}-frontier{self.file.suffix}")
        there.symlink_to(there)
        server = self.start("--frontier")
        self.assertEqual(server.request("POST", "/frontier/auth", {}, b"{}")[0], 500)
        self.assertEqual(server.next_word(), "closed")

    def test_a_game_that_no_version_of_goes_on_waits_for_a_better_server(self) -> None:
        self.played().stop()
        self.start().stop()  # makes the daily copy, which is too old
        text = self.file.read_bytes().replace(b'"sd":{', b'"sd":[],"_":{', 1)
        for path in (self.file, Path(f"{self.file}.last")):
            path.write_bytes(text)
        before = sorted(self.folder.iterdir())
        second = subprocess.run([f"{FOLDER}/server", "--port", "0", "--state", self.file], capture_output=True, text=True)
        self.assertEqual((second.returncode, second.stdout), (1, "outdated\n"))
        self.assertEqual(sorted(self.folder.iterdir()), before)

    def test_a_long_pause_ends_today_and_a_wrong_clock_costs_no_more_than_some_weeks(self) -> None:
        day = 24 * 3600 * 1000
        self.played().stop()
        saved = json.loads(self.file.read_text())

        def passed(**changes: Any) -> float:
            state = saved | {"time": saved["time"] + 365 * day} | changes
            self.file.write_text(json.dumps(state))
            server = subprocess.Popen([f"{FOLDER}/server", "--port", "0", "--state", self.file], stdout=subprocess.PIPE)
            self.assertTrue(server.stdout.readline())
            server.terminate()
            server.communicate()
            return (json.loads(self.file.read_text())["time"] - state["time"]) / day

        machine = saved["machineTime"]
        for away, least, most in (
                (0, 0, 0.1), (3, 3, 3.1), (90, 90, 90.1), (800, 800, 800.1), (6 * 365, 28, 29.1), (-365, 0, 0.1)):
            with self.subTest(away):
                self.assertTrue(least <= passed(machineTime=machine - away * day) <= most)
        # The saved game is too old, because the clock was wrong or not set.
        for noted in (machine, 3 * day):
            self.assertAlmostEqual(passed(time=saved["time"] - 62 * day, machineTime=noted), 62, 0)
        # Three days ago, the clock was right. Then it was two years behind, and now it is right again.
        passed(machineTime=machine + 1000 * day)
        self.assertEqual(json.loads(self.file.read_text())["laterTimes"][0][0], machine + 1000 * day)
        noted = [[machine - 3 * day, saved["time"] + 365 * day], [machine + day, saved["time"] + 366 * day]]
        self.assertAlmostEqual(passed(machineTime=machine - 730 * day, laterTimes=noted), 3, 1)

    def test_the_game_goes_on_in_a_changed_world(self) -> None:
        """The new content has additional parts and other names. First it also lacks some types that the player owns."""
        for name in ("world.json", "beginner.json", "configuration.json"):
            (self.folder / name).write_text((Path(FOLDER) / name).read_text())
        world = str(self.folder / "world.json")
        server = self.played("--world", world)
        client = Client(server)
        client.sign_in()
        gold, state = self.gold(server), server.control("GET", "state")["GameData"]
        server.stop()
        saved = json.loads(self.file.read_text())
        ground = next(each for each in saved["user"]["g"]["sd"]["s"]["o"] if each["t"] == 804)
        ground["t"] = 111  # the old id of this type
        mine = next(each for each in saved["user"]["g"]["sd"]["s"]["o"] if (each["t"], each["c"].get("l")) == (102, 4))
        mine["bi"]["s"] = resources(u=700.0)  # In older versions, the mine had its own storage.
        settlement = next(note for note in saved["locationNotes"] if note["i"] == 2001)
        settlement["n"]["b"] = 2500.0  # It stored less in older versions.
        quests = saved["user"]["g"]["qd"]
        quests["n"] = 58  # The last quest of a story is closed.
        quests["q"] = [quest for quest in quests["q"] if quest["l"] != 1]  # Quest 1 is closed too.
        for name in ("storyEnds", "glory", "war", "garrisons", "towers"):  # Older versions didn't have these members.
            saved.pop(name)
        self.file.write_text(json.dumps(saved))

        def change(name: str, edit: Callable[[Any], None]) -> None:
            content = json.loads((self.folder / name).read_text())
            edit(content)
            (self.folder / name).write_text(json.dumps(content, indent=1))

        building = state["Sector"]["SectorScene"]["SceneObjects"][-1]["TypeId"]
        technology = state["TechnologyCenter"]["ResearchedTechnologies"][-1]["TypeId"]
        note = {"Id": 1999, "SegmentId": 0, "Revision": 1, "SocialId": "um1999", "FullName": "A newcomer", "Level": 2}
        change("world.json", lambda world: world["Start"]["UserNotes"].append(note))
        change("world.json", lambda world: world["Start"]["User"]["GameData"]["Sector"]["Slots"].append(999))
        following = {"QuestId": 88, "PrototypeId": 1078, "Completions": [{"ByTroops": {"TroopsTypeId": 2, "CountRequired": 9}}]}
        change("world.json", lambda world: world["NextQuests"].update({"58": following}))
        news = {"Id": 99, "Type": 1, "Header": "Welcome", "Text": "Welcome"}
        change("world.json", lambda world: world["Start"]["GlobalMessages"].append(news))
        for place_id in (2004, 2010):  # a tower and a city
            change("world.json", lambda world: next(
                place for place in world["Start"]["LocationNotes"] if place["Id"] == place_id).update(Name="New name"))
        removed = [building, technology, "InfantryUnit1"]
        types = (self.folder / "configuration.json").read_text()
        change("configuration.json", lambda content: content.update(SceneObjectTypes=[
            kind for kind in content["SceneObjectTypes"] if kind["Id"] not in removed]))
        # A server that lacks something that the player has is older than the saved game.
        before = self.file.read_bytes()
        older = subprocess.run([f"{FOLDER}/server", "--port", "0", "--state", self.file, "--world", world],
                               capture_output=True, text=True)
        self.assertEqual((older.returncode, older.stdout, self.file.read_bytes()), (1, "outdated\n", before))
        (self.folder / "configuration.json").write_text(types)
        server = client.server = self.start("--world", world)
        self.assertEqual(self.gold(server), gold)
        # The client only gets the new content when the player signs in again.
        for request in (client.refresh, lambda: client.act("SetSectorName", "Fort Late")):
            with self.assertRaises(Fault) as refusal:
                request()
            self.assertEqual(refusal.exception.code, GAME_WAS_UPDATED)
        answer = client.sign_in()
        client.refresh()
        client.call("PostSignIn", None)
        self.assertIn(1999, [note["i"] for note in answer["l"]["o"]])
        self.assertEqual(answer["l"]["u"]["g"]["gm"]["u"], [*state["GlobalMessagesData"]["UnreadMessageIds"], 99])
        self.assertIn((ground["i"], 804), [(each["i"], each["t"]) for each in answer["l"]["u"]["g"]["sd"]["s"]["o"]])
        self.assertEqual(answer["l"]["u"]["g"]["sd"]["t"], [*state["Sector"]["Slots"], 999])
        held = next(each for each in answer["l"]["u"]["g"]["sd"]["s"]["o"] if each["i"] == mine["i"])
        self.assertNotIn("s", held["bi"])
        places = {place["i"]: place for place in client.call("GetLocationNotes", {"i": [2001, 2004, 2010]})}
        self.assertEqual(places[2001]["n"]["b"], 5000)
        self.assertEqual((places[2004]["a"], places[2010]["a"]), ("New name", "Ironhold"))
        quests = server.control("GET", "state")["GameData"]["QuestData"]["OpenedStates"]
        self.assertLessEqual({88, 201}, {quest["QuestId"] for quest in quests})
        server.control("POST", "clock", {"Advance": "3d"})

    def test_counters_of_a_former_day_limit_nothing_today(self) -> None:
        """Older servers kept the counters after midnight, and compared their dates instead."""
        world, now = World(f"{FOLDER}/world.json"), 1_767_614_400_000  # at noon
        for days_ago, kept in (0, 1), (1, 0):
            with self.subTest(days_ago=days_ago):
                game, _ = open_game(world, Clock(now, 0), None, False)
                date = (now // DAY_MS - days_ago) * DAY_MS
                game.data.AllianceData.AllianceHelpData = UserAllianceHelpData(
                    Requests=[], ResponsesGivenCount=5, ResponsesGivenCountActualDate=date,
                    RequestsCountByTypeByDate=[AllianceHelpTypeCountInfo(TypeId=1, Count=5, ActualDate=date)])
                game.alliance.AllianceData.MessageData = AllianceMessageData(
                    LeaderDailyMessagesSent=5, DeputiesDailyMessagesSent=5, MessageSentDate=date)
                record_time(game.state, now)
                game = resume_game(world, Clock(now, 0), None, json.loads(json.dumps(game.state.data)))
                help_data, messages = game.data.AllianceData.AllianceHelpData, game.alliance.AllianceData.MessageData
                self.assertEqual(help_data.ResponsesGivenCount, 5 * kept)
                self.assertEqual([each.Count for each in help_data.RequestsCountByTypeByDate], [5] * kept)
                self.assertEqual((messages.LeaderDailyMessagesSent, messages.DeputiesDailyMessagesSent), (5 * kept,) * 2)

    def test_a_changed_configuration_brings_the_levels_that_now_need_less(self) -> None:
        world, now = World(f"{FOLDER}/world.json"), 1_767_614_400_000
        game, _ = open_game(world, Clock(now, 0), None, False)
        account = game.data.Account
        account.Experience = world.configuration.data.UserLevelData.PointsForLevel.raw[account.Level + 1]
        game.state.Content = "former"
        expected = account.Level + 2, account.Resources.GoldMoney + 2 * 5  # Each level brings 5 gold.
        record_time(game.state, now)
        for _ in range(2):  # The second start must not bring them again.
            game = resume_game(world, Clock(now, 0), None, json.loads(json.dumps(game.state.data)))
            self.assertEqual((game.data.Account.Level, game.data.Account.Resources.GoldMoney), expected)

    def test_a_game_with_unknown_things_comes_from_a_newer_server(self) -> None:
        world, now, unknown_id = World(f"{FOLDER}/world.json"), 1_767_614_400_000, 99999
        additions: dict[str, Callable[[UserGameData], None]] = {
            "type": lambda data: setitem(data.TroopsData.Troops.CountByType, unknown_id, 1),
            "quest": lambda data: data.QuestData.OpenedStates.append(QuestState(QuestId=unknown_id)),
            "type of raid location": lambda data: data.RaidData.Locations.append(RaidLocation(Id=1, TypeId=unknown_id))}
        for name, add in additions.items():
            with self.subTest(name):
                game, _ = open_game(world, Clock(now, 0), None, False)
                add(game.data)
                game.state.Content = "newer"
                record_time(game.state, now)
                with self.assertRaisesRegex(Outdated, f"the {name} {unknown_id}"):
                    resume_game(world, Clock(now, 0), None, game.state.data)

    def test_quests_for_withdrawn_things_count_as_fulfilled(self) -> None:
        world, now = World(f"{FOLDER}/world.json"), 1_767_614_400_000
        game, _ = open_game(world, Clock(now, 0), None, False)
        conditions = [
            {"ByBuilding": {"SotId": "BuildingIdBank", "Level": 1, "CountRequired": 1}},
            {"ByTroops": {"TroopsTypeId": "InfantryUnit3", "CountRequired": 10}},
            {"ByBlackMarketItem": {"ItemsApproved": ["ResourceM1000"], "Action": 0}},
            {"ByTroops": {"TroopsTypeId": "InfantryUnit1", "CountRequired": 10}}]
        game.data.QuestData.OpenedStates = [
            QuestState.parse({"QuestId": 50, "PrototypeId": 1050, "StateId": IN_PROGRESS, "Completions": [each]}, now)
            for each in conditions]
        for type_id in ObjectTypeId.BuildingIdBank, ObjectTypeId.InfantryUnit3:
            world.configuration.types[type_id].SaleableInfo.Limit = 0
        world.configuration.data.BlackMarketData.Items.find(Id=BlackMarketItemId.ResourceM1000).Price = None
        game.state.Content = "former"
        record_time(game.state, now)
        game = resume_game(world, Clock(now, 0), None, game.state.data)
        self.assertEqual([quest.StateId for quest in game.data.QuestData.OpenedStates if quest.QuestId == 50],
                         [COMPLETED, COMPLETED, COMPLETED, IN_PROGRESS])

    def test_items_stay_if_their_type_no_longer_expires(self) -> None:
        """Items of an unknown type stay, too."""
        world, now, unknown_id = World(f"{FOLDER}/world.json"), 1_767_614_400_000, 99999
        game, _ = open_game(world, Clock(now, 0), None, False)
        chest = BlackMarketItemId.StaticBonusPackAllianceMissionStep1
        for type_id in chest, unknown_id:
            game.data.BlackMarketData.BoxesItems[type_id] = BmiBox(Count=2, ExpiryDates=[now - DAY_MS, now + DAY_MS])
        game.state.Content = "former"
        record_time(game.state, now)
        game = resume_game(world, Clock(now, 0), None, game.state.data)
        self.assertEqual((owned_count(game, chest), owned_count(game, unknown_id)), (2, 1))

    def test_a_founded_city_stays_when_the_world_gets_a_new_mine(self) -> None:
        """Older servers gave founded cities the next free id, which the new mine has, too."""
        now = 1_767_614_400_000
        for is_saved_by_older_server in (False, True):
            with self.subTest(is_saved_by_older_server=is_saved_by_older_server):
                world = World(f"{FOLDER}/world.json")
                game, _ = open_game(world, Clock(now, 0), None, False)
                places = world["Start"]["LocationNotes"]
                mine_id = 1 + max(place["Id"] for place in places)
                found_city(game, game.alliance, MapPos(X=3, Y=4))
                if is_saved_by_older_server:
                    game.locations[-1].Id = game.alliance.AllianceData.AllianceCityData.AllianceCityId = mine_id
                record_time(game.state, now)
                places.append(next(place for place in places if place["Id"] == 2001) | {"Id": mine_id})
                game = resume_game(world, Clock(now, 0), None, json.loads(json.dumps(game.state.data)))
                self.assertEqual(city_of(game, game.alliance)[0].MapPos, MapPos(X=3, Y=4))
                mine = location_note(game, target_id(mine_id)).MineInfo
                self.assertEqual(mine is None, is_saved_by_older_server)

    def test_a_waiting_game_goes_on_with_stories(self) -> None:
        """Older servers didn't save which stories had ended."""
        game, _ = open_game(World(f"{FOLDER}/beginner.json"), Clock(), None, False)
        record_time(game.state, game.clock.now())
        waiting = json.loads(json.dumps(game.state.data))
        del waiting["storyEnds"]
        quests = User(waiting["user"]).GameData.QuestData
        quests.LastQuestId, quests.OpenedStates = 72, []
        resume_waiting_game(game, GameState(waiting))
        self.assertIn(44, [quest.QuestId for quest in game.data.QuestData.OpenedStates])

    def test_a_waiting_game_that_doesnt_go_on_leaves_the_clock_alone(self) -> None:
        game, _ = open_game(World(f"{FOLDER}/beginner.json"), Clock(rate=0), None, False)
        now = game.clock.now()
        record_time(game.state, now + 100 * DAY_MS)
        waiting = json.loads(json.dumps(game.state.data))
        del waiting["user"]["g"]["sd"]
        with self.assertRaises(Exception):
            resume_waiting_game(game, GameState(waiting))
        self.assertEqual(game.clock.now(), now)

    def test_a_beginner_gets_what_was_added_since(self) -> None:
        self.played("--beginner").stop()
        saved = json.loads(self.file.read_text())
        data = saved["user"]["g"]
        del saved["known"], data["bm"]["bmi"]["900"]  # Older versions didn't have these members.
        data["ra"]["m"] = 1
        # The player's current quest comes long after the new quests.
        data["qd"]["q"], data["qd"]["n"] = [data["qd"]["q"][0] | {"l": 56, "p": 1056}], 56
        self.file.write_text(json.dumps(saved))
        for _ in range(2):  # The second start must not add them again.
            server = self.start("--beginner")
            state = server.control("GET", "state")["GameData"]
            quests = [quest["QuestId"] for quest in state["QuestData"]["OpenedStates"]]
            self.assertEqual(sorted(quests), [44, 56, 84, 88])
            self.assertEqual(state["BlackMarketData"]["BoxesItems"]["ItemRenameSector"]["Count"], 1)
            server.stop()
        # If the player may already have completed the new quests, the server doesn't add them.
        shaft = next(each for each in data["sd"]["s"]["o"] if each["t"] == 104)
        data["sd"]["s"]["o"].append(shaft | {"i": 999999})
        data["sd"]["i"] = "Rose Hill"
        self.file.write_text(json.dumps(saved))
        state = self.start("--beginner").control("GET", "state")["GameData"]
        self.assertEqual(sorted(quest["QuestId"] for quest in state["QuestData"]["OpenedStates"]), [44, 56])

    def test_troops_are_trained_while_nobody_plays(self) -> None:
        server = self.played()
        server.control("POST", "give", {"Money": 50_000, "Uranium": 50_000, "Titanite": 50_000})
        client = Client(server)
        client.sign_in()
        client.act("Buy", {"o": {"i": -1, "t": 1, "ti": {"c": 300}}, "n": 0})
        counts = [client.state["td"]["r"]["t"]["1"]]
        for time_then in ("today+12h25m", "today+12h50m", "today+24h"):
            server.stop()
            server = self.start("--time", time_then)
            counts.append(Client(server).sign_in()["l"]["u"]["g"]["td"]["r"]["t"]["1"])
        self.assertEqual(counts[2] - counts[1], counts[1] - counts[0])  # A restart doesn't delay the training.
        # 20 troopers were already in training.
        self.assertTrue(counts[0] + 50 < counts[1] < counts[2] < counts[3] == 440, counts)

    def test_whoever_was_away_for_long_can_play_at_once(self) -> None:
        server = self.start("--seed", "1")
        Client(server).sign_in()
        server.control("POST", "clock", {"Advance": "150d"})  # This must end before the client's timeout.

    def test_it_tries_again_until_there_is_room_on_the_disk(self) -> None:
        """The server's log is on the same disk, so its messages fail too."""
        server = self.played(errors=self.enterContext(open("/dev/full", "w")))
        Path(f"{self.file}.new").symlink_to("/dev/full")
        server.control("POST", "give", {"GoldMoney": 100})
        self.assertEqual(server.next_word(), "full")
        self.wait(lambda: self.saved_gold() == self.gold(server))
        self.assertEqual(server.stop(), 0)

    def test_many_connections_dont_stop_the_saving(self) -> None:
        server = self.played()
        connection = HTTPConnection("127.0.0.1", server.port, timeout=10)
        self.addCleanup(connection.close)
        connection.connect()
        prlimit(server.process.pid, RLIMIT_NOFILE, (250, 250))
        for _ in range(300):
            self.enterContext(create_connection(("127.0.0.1", server.port), 10))
        gold = self.saved_gold()
        connection.request("POST", "/control/give", b'{"GoldMoney": 50}')
        connection.getresponse().read()
        self.wait(lambda: self.saved_gold() == gold + 50)

    def test_a_fault_doesnt_end_the_saving(self) -> None:
        game, _ = open_game(World(f"{FOLDER}/world.json"), Clock(), GameFile(str(self.file)), False)
        game.save_in_background()
        game.state.data["fault"] = object()  # can't be saved
        with redirect_stderr(StringIO()) as errors:
            game.save_soon()
            self.wait(lambda: "TypeError" in errors.getvalue())
        del game.state.data["fault"]
        self.wait(self.file.exists)

    def test_a_refresh_saves_the_game_only_after_the_player_has_done_something(self) -> None:
        game, _ = open_game(World(f"{FOLDER}/world.json"), Clock(rate=0), None, False)

        def refresh(**done: Any) -> bool:
            """Returns true if the server wants to save the game after a refresh."""
            with patch.object(game, "save_soon") as save:
                COMMANDS["AutoRefresh"].run(game, {"r": game.data.Revision, "t": 0, "j": 0, "v": 0, "sm": [], **done})
            return save.called

        refresh()  # The first refresh of a new game opens quests.
        self.assertFalse(refresh())
        self.assertTrue(refresh(e=[{"c": 1, "i": 5, "r": resources(u=1.0)}]))  # resources collected from a building

    def test_a_game_is_played_by_one_server_at_a_time(self) -> None:
        server = self.played()
        second = subprocess.run([f"{FOLDER}/server", "--port", "0", "--state", self.file], capture_output=True, text=True)
        self.assertEqual((second.returncode, second.stdout), (1, "used\n"))
        self.earn(server, 50)

    def test_a_starting_server_waits_for_one_that_is_still_saving(self) -> None:
        server = self.played()
        slow_disk = Path(f"{self.file}.new")
        os.mkfifo(slow_disk)  # The server can't write to a pipe before somebody opens it for reading.
        Thread(target=server.stop).start()
        Timer(1, slow_disk.read_bytes).start()
        self.start()

    def test_no_action_succeeds_after_the_last_save(self) -> None:
        server = self.played("--big")
        connection = HTTPConnection("127.0.0.1", server.port, timeout=10)
        self.addCleanup(connection.close)
        connection.request("GET", "/ping")
        connection.getresponse().read()
        slow_disk = Path(f"{self.file}.new")
        os.mkfifo(slow_disk)
        Thread(target=server.stop).start()
        with slow_disk.open("rb") as saved:  # The server waits until this pipe is read.
            connection.request("POST", "/control/give", b'{"GoldMoney": 50}')
            Timer(0.5, saved.read).start()
            with self.assertRaises(ConnectionError):
                connection.getresponse()

    def test_two_computers_dont_overwrite_each_others_progress(self) -> None:
        """They share a folder that is synchronised or has no common locks."""
        server = self.played()
        copy = self.folder / "copy"
        copy.write_bytes(self.file.read_bytes())
        copy.replace(self.file)  # The same content in another file changes nothing.
        self.earn(server, 50)
        gold = self.gold(server)
        other = self.file.read_bytes() + b"\n"  # the other computer's game
        self.file.write_bytes(other)
        for _ in range(2):
            server.control("POST", "give", {"GoldMoney": 50})
        self.assertEqual(server.next_word(), "separate")
        self.assertEqual(server.stop(), 0)
        self.assertEqual(self.file.read_bytes(), other)
        self.assertEqual(self.saved_gold(next(self.folder.glob("*.separate"))), gold + 100)

    def test_the_game_that_was_played_last_has_the_latest_date(self) -> None:
        """Two computers synchronise the folder, which keeps the newest file. The player has played on the other one."""
        self.played().stop()
        date = self.file.stat().st_mtime_ns
        server = self.start()
        client = Client(server)
        client.sign_in()
        client.refresh()
        client.act("RefreshDailyQuests")  # The client sends this request by itself.
        server.stop()
        self.assertEqual(self.file.stat().st_mtime_ns, date)
        server = self.start()
        client = Client(server)
        client.sign_in()
        client.act("SetSectorName", "Fort Late")
        server.stop()
        self.assertGreater(self.file.stat().st_mtime_ns, date)


if __name__ == "__main__":
    unittest.main()
