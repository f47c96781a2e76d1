"""Tests that the server's content contains the ids that the client uses. `MISSING` lists the exceptions."""

from __future__ import annotations

import re
import unittest
from typing import Iterator

from gameserver.records.enums import SlotKindId
from gameserver.world import World
from tests.client import FOLDER
from tests.test_methods import SOURCES

# The headers that define the ids.
HEADERS = {"TechnologyTypeId": "model/config/TechnologyTypeId.h", "TroopsTypeId": "model/army/TroopsTypeId.h",
           "BuildingTypeId": "model/config/BuildingTypeId.h", "BlackMarketItemId": "model/market/BlackMarketItemId.h",
           "QuestId": "model/quests/QuestIds.h"}

# Ids that the content doesn't contain, as patterns of their names, with the reason.
MISSING = {
    "TechnologyTypeId": {
        "each defence has one tier": "EmbrasureSystems.*",
        "training in the barracks allows larger armies": "TechId.*ArmySize",
        "ends of a range, or named where what depends on it is listed": "FutureTech.*|CommandCenter",
        "troops that aren't trained here": "IncubatorTroops.|Airbase",
    },
    "TroopsTypeId": {
        "others are trained in their place": ".*(Gold|Mutant|Exclusive)|(Early)?Incubator.*|SpecialForces.*|CyborgUnit1|StrategyUnit1",
        "there is one strength of missiles": "SectorMissile|.*MissileStrong",
        "nobody fights with them: enemies of other worlds, guards of towers, machines": "RedUnit.|TowerGuard.|RobotExtractorRig",
        "stands for an enemy in a picture": "ArtilleryUnit4",
    },
    "BuildingTypeId": {
        "the quarters raise the rank of troops": "Building(Light|Heavy|Tank).*Booster",
        "another building does the same": "BuildingIdMainHospital|BuildingId.*Ore|BuildingIdExtractorRig|BuildingIdRobot23",
        "belongs to a feature without screens": "BuildingIdCyborgLaboratory|BuildingIdRepairingRobot",
    },
    "BlackMarketItemId": {
        "others of their kind are for sale": "EffectUser.*|Additional(Construction|Inventory|Researcher).*|TemporarySectorSkin.*|"
                                             "InventoryChest.*|ResourceC.*|VipActivator.*|GeneralXPBoost100PScroll4H",
        "goes with stages of VIP that aren't there": "ResetDailyQuestVip.*",
        "one queue is enough for the troops of the future": "AdditionalFutureUnitQueue",
        "ends of a range": "ItemUpgradeTechnology2Pack500|Gem2ChestsLvl3To5",
    },
    "QuestId": {
        "ends of a range, or taken out of the game": "Min.*|DailyQuestsOpener|FinishAllTutorial",
        "steps of the tutorials of other worlds": "Build.*|Buy.*|Choose.*|Change.*|Last.*|Fortification1|UpgradeKeep.*|"
                                                  ".*Dragon.*|LearnDefence.*|GemCraft.*|OpenChest.*|SelectWisdom.*|Watch.*",
        "of phones and social networks": "Create(Facebook|Orvandi).*|Enter.*|BindAccount|Fb.*|Virality.*|Promotion.*",
        "what they ask for is asked for by other quests": "Rob.*|Raid.*|Kill.*|Upgrade.*|Distribute.*|.*General.*|"
                                                          ".*AllianceCity.*|.*Alliance.*",
    },
}


def ids_of(kind: str) -> dict[str, int]:
    text = (SOURCES / HEADERS[kind]).read_text("utf-8")
    return {name: int(number) for name, number in re.findall(r"(\w+) = (-?\d+)", text)}


def named(kind: str) -> Iterator[str]:
    """Yields the names of these ids that other files of the client use."""
    ids = ids_of(kind)
    for path in (*SOURCES.rglob("*.cpp"), *SOURCES.rglob("*.h")):
        text = path.read_text("utf-8")
        if path != SOURCES / HEADERS[kind] and kind in text:
            words = re.findall(r"\w+" if f"using enum {kind};" in text else rf"{kind}::(\w+)", text)
            yield from (word for word in words if word in ids)


class IdsTest(unittest.TestCase):
    def test_what_the_client_names_is_there(self) -> None:
        worlds = [World(f"{FOLDER}/{name}.json") for name in ("world", "beginner")]
        types, market = worlds[0].configuration.types, worlds[0].configuration.data.BlackMarketData
        there = dict.fromkeys(HEADERS, types.keys()) | {
            "BlackMarketItemId": {item.Id for item in market.Items},
            "QuestId": {quest.PrototypeId for world in worlds for quest in world.quests()}}
        for kind, reasons in MISSING.items():
            ids, used = ids_of(kind), set(named(kind))
            lacking = {name for name in used if ids[name] not in there[kind]}
            with self.subTest(kind):
                by_reason = {reason: {name for name in lacking if re.fullmatch(names, name)} for reason, names in reasons.items()}
                self.assertEqual(sorted(lacking - set().union(*by_reason.values())), [])
                self.assertEqual([reason for reason, names in by_reason.items() if not names], [], "These are there by now")

    def test_all_buildings_have_a_place(self) -> None:
        """The player can't remove a building to make room for another one."""
        data = World(f"{FOLDER}/world.json").configuration.data
        for kind in (SlotKindId.Standard, SlotKindId.FutureStandard):
            places = sum(slot.KindId == kind for slot in data.SlotData.Slots)
            self.assertEqual(places, sum(each.SaleableInfo.Limit for each in data.SceneObjectTypes
                                         if each.BuildingInfo and each.BuildingInfo.SlotKind == kind))

    def test_each_level_brings_something(self) -> None:
        """A longer repair isn't enough, and neither are values that the game doesn't use."""
        no_use = ("RepairSeconds", "ExperienceBonus", "CaravanQuantity")
        for kind in World(f"{FOLDER}/world.json").configuration.types.values():
            for info in (kind.BuildingInfo, kind.TechnologyInfo):
                levels = [{wire: value for wire, value in level.data.items()
                           if wire not in {level.fields[name].wire for name in no_use if name in level.fields}}
                          for level in (info.LevelInfos if info else ())]
                with self.subTest(kind.Name):
                    self.assertFalse(any(one == better for one, better in zip(levels, levels[1:])))

    def test_what_helps_a_kind_of_troops_helps_all_of_them(self) -> None:
        """For example, screens say that a hero helps "infantry". This must include mutants."""
        known = World(f"{FOLDER}/world.json").configuration
        groups = {id: kind.TroopsInfo.GroupId for id, kind in known.types.items() if kind.TroopsInfo}
        heroes = [(hero.Name.Value, getattr(hero, name)) for hero in known.data.CharacterData.Characters
                  for name in ("TroopsAttackBonus", "TroopsDefBonus", "TroopsMoveSpeedBonus")]
        outside = [(kind.Name.Value, getattr(level.TroopsBonus, name)) for kind in known.data.ExternalSlotsData.BuildingTypes
                   for level in kind.LevelInfos if level.TroopsBonus for name in level.TroopsBonus.fields]
        gems = [(kind.Name.Value, kind.GemInfo.AffectedTypes) for kind in known.types.values()
                if kind.GemInfo and kind.GemInfo.LevelInfos[0].Bonus.AttackBonus]  # The other gems help only defenders.
        for name, helped in (*heroes, *outside, *gems):
            meant = {groups[id] for id in groups if id in helped}
            with self.subTest(name):
                self.assertEqual([id for id, group in groups.items() if group in meant and id not in helped], [])
