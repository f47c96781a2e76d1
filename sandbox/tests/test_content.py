"""The server reports mistakes in its content when it starts."""

from __future__ import annotations

import subprocess
import tempfile
import unittest
from pathlib import Path
from unittest.mock import patch

from gameserver import languages
from gameserver.content import find_mistakes
from gameserver.world import World
from tests.client import FOLDER

WORLD, BEGINNER, TYPES = FILES = "world.json", "beginner.json", "configuration.json"
CONDITION = '[{"ByBuilding": {"SotId": "BuildingIdUraniumMine", "Level": 1, "CountRequired": 2, "CountBuilt": -1}}]'
QUEST = '{"Id": 50, "PrototypeId": 1050,'
REWARD = '"Bonuses": {"Resources": {"GoldMoney": 20, "Money": 500}, "Experience": 40}'

# A file, a text in it, the mistake that replaces this text, and the expected report.
MISTAKES = (
    (WORLD, QUEST, QUEST + ' "Nmae": "A new quest",',
     "world.json, Quests[Id 50].Nmae: Quest has no member of this name."),
    (WORLD, QUEST, QUEST + ' "TextSteps": ["A new step"],', "texts/de: There is no German text for 'A new step'."),
    (WORLD, '"Strike force"', '"Shock troops"', "texts/de: There is no German text for 'Shock troops'."),
    (WORLD, QUEST, '{"PrototypeId": 1050,', ": Id is missing."),
    (WORLD, QUEST, '{"Id": 51, "PrototypeId": 1050,',
     "world.json, Quests: In this list, several quests have the id 51."),
    (WORLD, QUEST, '{"Id": 50, "PrototypeId": 1059,',
     "beginner.json, Start.User.GameData.QuestData.OpenedStates[QuestId 50].PrototypeId: "
     "The PrototypeId of quest 50 is 1059."),
    (WORLD, REWARD + "}", REWARD, ": Expecting property name enclosed in double quotes."),
    (WORLD, REWARD, '"Weight": 3', 'world.json: The object that begins with "Id": 50 has the member Weight twice.'),
    (WORLD, REWARD, '"UserRequiredPoints": 1',
     "beginner.json, Start.User.GameData.QuestData.OpenedStates[QuestId 50]: Quest 50 has no reward."),
    (WORLD, REWARD, REWARD.replace("20", '"20"'),
     'world.json, Quests[Id 50].Bonuses.Resources.GoldMoney: This must be a number, not "20".'),
    (WORLD, REWARD, '"Bonuses": {"BlackMarketItems": {"3066": 1}}',
     "world.json, Quests[Id 50].Bonuses.BlackMarketItems: There is no item 3066."),
    (WORLD, REWARD, '"Bonuses": {"BlackMarketItems": {"Boost1Huor": 1}}',
     "world.json, Quests[Id 50].Bonuses.BlackMarketItems.Boost1Huor: BlackMarketItemId has no value Boost1Huor."),
    (WORLD, '"TimeDeadline": "now+7d"', '"TimeDeadline": "in 2 days"',
     'world.json, GiftOfTheWeek.TimeDeadline: This must be a date such as "now+6h", "today+1d" or '
     '"2026-03-01T12:00:00Z", not "in 2 days".'),
    (BEGINNER, '"QuestId": 52, "PrototypeId": 1052', '"QuestId": 520, "PrototypeId": 1052',
     "beginner.json, NextQuests.51.QuestId: There is no quest 520.\n"
     "world.json, Quests[Id 52]: Nothing opens quest 52. It needs an entry in NextQuests."),
    (BEGINNER, '"206": {"QuestId": 209, "PrototypeId": 1088', '"206": {"QuestId": 50, "PrototypeId": 1050',
     "beginner.json, NextQuests.206: Quest 50 comes again, because quest 206 follows it."),
    (BEGINNER, CONDITION, "[]",
     "beginner.json, NextQuests.50: Nobody can complete quest 51, because it has no Completions."),
    (BEGINNER, CONDITION, '[{"ByFirstDeposit": {}}]', "The server can't complete this."),
    (BEGINNER, CONDITION, CONDITION.replace("BuildingIdUraniumMine", "99"),
     "beginner.json, NextQuests.50.Completions[0].ByBuilding.SotId: There is no building or technology 99."),
    (BEGINNER, CONDITION, CONDITION.replace('"Level": 1', '"Level": 11'),
     "beginner.json, NextQuests.50.Completions[0]: Uranium Mine has only 10 levels."),
    (BEGINNER, '"TroopsTypeId": "InfantryUnit1"', '"TroopsTypeId": "BuildingIdBank"',
     "beginner.json, NextQuests.51.Completions[0].ByTroops.TroopsTypeId: There is no troop type BuildingIdBank."),
    (BEGINNER, '"TroopsTypeId": "InfantryUnit1"', '"TroopsTypeId": 92',
     "beginner.json, NextQuests.51.Completions[0]: Nobody can train Command Truck."),
    (BEGINNER, '"ItemsApproved": ["ResourceM1000"]', '"ItemsApproved": ["VipActivator1DayBonus"]',
     "beginner.json, NextQuests.201.Completions[0]: None of these items is sold."),
    (TYPES, '"Price.Uranium": [500, 1200, 3000]', '"Price.Uranium": [500, 1200]',
     "configuration.json, SceneObjectTypes[Id 25001].SaleableInfo.LevelInfos.Price.Titanite: "
     "This list has 3 values, but Price.Uranium has 2."),
    (TYPES, '"AffectedTroopsTypeIds": ["InfantryUnit3"]', '"AffectedTroopsTypeIds": ["99"]',
     "configuration.json, TroopsTiersData.TroopsTiers[Id 2].AffectedTroopsTypeIds: There is no troop type 99."),
    (TYPES, '"Id": "Dust100"', '"Id": "Boost10Minutes"',
     "configuration.json, BlackMarketData.Items: The Id Boost10Minutes is twice in this list."),
)


class ContentTest(unittest.TestCase):
    def setUp(self) -> None:
        self.folder = Path(self.enterContext(tempfile.TemporaryDirectory()))
        self.texts = {name: (Path(FOLDER) / name).read_text("utf-8") for name in FILES}

    def write(self, changed: str, text: str, mistake: str) -> None:
        self.assertIn(text, self.texts[changed])
        for name, content in self.texts.items():
            (self.folder / name).write_text(content.replace(text, mistake, 1) if name == changed else content, "utf-8")

    def test_each_mistake_is_reported_with_its_place(self) -> None:
        for name, text, mistake, report in MISTAKES:
            with self.subTest(mistake):
                self.write(name, text, mistake)
                try:
                    found = "\n".join(find_mistakes(World(str(self.folder / BEGINNER))))
                except ValueError as error:  # The server doesn't start.
                    found = str(error)
                self.assertIn(report, found)
                self.assertEqual(found.count("\n"), report.count("\n"))

    def test_the_server_prints_mistakes_and_starts_if_it_can(self) -> None:
        """The first mistake leads to a quest that doesn't exist, and the second one can't be read."""
        for mistake, can_start in ('"QuestId": 520', True), ('"QuestId": "x"', False):
            self.write(BEGINNER, '"QuestId": 52', mistake)
            server = subprocess.Popen([f"{FOLDER}/server", "--port", "0", "--world", self.folder / BEGINNER],
                                      stdout=subprocess.PIPE, stderr=subprocess.PIPE, text=True)
            with server:
                self.assertEqual(server.stdout.readline().strip().isdigit(), can_start)
                self.assertIn("beginner.json, NextQuests.51.QuestId: ", server.stderr.readline())
                server.terminate()
            self.assertEqual(server.returncode, 0 if can_start else 1)

    def test_translations_can_be_incomplete(self) -> None:
        (self.folder / "xx").write_text("// Buildings\n\nBarracks=Caserne\nBank=\nBunker\nA\\nB=C=D\n", "utf-8")
        with patch.object(languages, "FOLDER", self.folder):
            self.assertEqual(languages.texts_of("xx-XX"), {"Barracks": "Caserne", "A\nB": "C=D"})

    def test_the_content_has_no_mistakes(self) -> None:
        for name in "world", "beginner", "frontier":
            self.assertEqual(find_mistakes(World(f"{FOLDER}/{name}.json")), [])

    def test_the_client_and_the_server_allow_equally_many_daily_quests(self) -> None:
        """The client uses a list for each kind of quests. The server uses the bonus of the VIP level."""
        data = World(f"{FOLDER}/world.json").configuration.data
        bonuses = [level.DailyQuestCountBonus for level in data.VipData.VipLevels]
        self.assertEqual(dict(data.DailyQuestData.QuestCountBonusByVipLevel.items()), {1: bonuses, 2: bonuses})
