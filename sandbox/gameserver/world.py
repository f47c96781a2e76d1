"""The content of a world: the start of the game, quests, offers and other players."""

from __future__ import annotations

import os
from functools import cached_property
from hashlib import md5
from time import time
from typing import Any

from .army.mutants import with_mutants
from .configuration import Configuration
from .content_files import ContentFile, describe, read_file
from .fields import ContentError, Mistake, Record
from .mail.mail_groups import count_all
from .records.alliance import Alliance
from .records.bundles import VersionedManifest
from .records.cities import LocationCityData
from .records.configuration import StaticData
from .records.content import WorldFile
from .records.enums import ObjectTypeId, TroopsGroupId
from .records.login import BillingSettings, IapProduct, ServerInfo, SubscriptionDto
from .records.player import User, UserGameData
from .records.quests import Quest, QuestState
from .records.social import AllianceNote, ChatMessage, GlobalMessage, LocationNote, UserNote
from .wire import Signatures, to_json


DAY_S = 86_400
LEAGUES = 6  # the number of leagues in tournaments of players
IN_PROGRESS, COMPLETED = 5, 9  # states of a quest and of its conditions
# An alliance war has several rounds, and each round needs a quest. WAR is the id of the quest for the first round, and
# MORE_ROUNDS are those for the others. A single quest isn't enough, because the quest of a round stays open until the
# player takes its reward. The next round may begin before that.
ROUNDS_OF_WAR = 43, 4301, 4302, 4303, 4304
WAR, *MORE_ROUNDS = ROUNDS_OF_WAR

FUTURE_BARRACKS = 812
# Building -> groups of troops that it trains. For each level of the building, the player can order PACK_PER_LEVEL more
# of these troops at once.
PACKS = {ObjectTypeId.BuildingIdBarracks: (TroopsGroupId.Infantry, TroopsGroupId.Infantry2),
         ObjectTypeId.BuildingIdMotorizedInfantryFactory: (TroopsGroupId.Armoured,),
         ObjectTypeId.BuildingIdArtillerySystemsCenter: (TroopsGroupId.Artillery,),
         ObjectTypeId.BuildingIdAirbase: (TroopsGroupId.Aerospace,),
         FUTURE_BARRACKS: (TroopsGroupId.FutureInfantry, TroopsGroupId.FutureArmoured,
                           TroopsGroupId.FutureArtillery, TroopsGroupId.FutureAerospace)}
PACK_PER_LEVEL = 50


def merged(base: Any, changes: Any) -> Any:
    """Returns the base with changes. Objects are merged member by member, and null removes a member. Lists and single
    values are replaced as a whole."""
    if not isinstance(base, dict) or not isinstance(changes, dict):
        return changes
    kept = {name: value for name, value in base.items() if changes.get(name, value) is not None}
    return kept | {name: merged(base.get(name), value) for name, value in changes.items() if value is not None}


def opened(state: dict[str, Any], now: int) -> QuestState:
    """Returns the state of a newly opened quest. `state` has the members that differ from the usual ones."""
    return QuestState.parse({"StateId": IN_PROGRESS, "TimeOpened": "now", **state}, now)


class World:
    def __init__(self, path: str) -> None:
        """Reads the world file and the configuration. Raises ValueError with all mistakes if the content is wrong."""
        self.files: list[ContentFile] = []
        self.settings = self._read(path)
        try:
            self.content = WorldFile.parse(self.settings, 0)
        except ContentError as error:
            raise ValueError("\n".join(map(self.describe, error.mistakes))) from None
        # If a parameter occurs twice, the client and this server use the first one.
        self.settings["SignInParameters"] = [
            *self.settings.get("ChangedSignInParameters", ()), *self.settings["SignInParameters"]]
        self._check_ids()
        self.configuration_file = self._read_configuration(os.path.dirname(path))
        self.configuration = Configuration(self._static_data())
        self.signatures = Signatures(self.settings["RequestSignaturePreSeed"],
                                     self.settings["ResponseSignaturePreSeed"])

    def _read(self, path: str) -> dict[str, Any]:
        """Reads a world file. A file can name another one in `From`, and then contains only its differences from that
        one."""
        file = read_file(path)
        self.files.append(file)
        if "From" not in file.content:
            return file.content
        changes = {name: value for name, value in file.content.items() if name != "From"}
        other_path = os.path.join(os.path.dirname(path), file.content["From"])
        return merged(self._read(other_path), changes)

    def _read_configuration(self, folder: str) -> ContentFile:
        """Reads the configuration, which is in the world file itself or in a file whose name the world file gives."""
        data = self.settings["Configuration"]
        return read_file(os.path.join(folder, data)) if isinstance(data, str) else ContentFile("Configuration", data)

    def _static_data(self) -> StaticData:
        """Returns the configuration as a record, with the types of mutants, which are made from the normal troops.
        Relative dates count from midnight, so the result is the same for the whole day."""
        try:
            data = StaticData.parse(self.configuration_file.content, int(time()) // DAY_S * DAY_S * 1000)
        except ContentError as error:
            raise ValueError("\n".join(describe([self.configuration_file], each) for each in error.mistakes)) from None
        return with_mutants(data)

    def describe(self, mistake: Mistake) -> str:
        """Returns a sentence with the place of a mistake in the world file."""
        return describe(self.files, mistake)

    def __getitem__(self, name: str) -> Any:
        return self.settings[name]

    def change_features(self, added: list[str], left_out: list[str]) -> None:
        """Switches features on and off. The sign-in has a parameter for each feature. Adds the parameters `added`, and
        removes those that start with one of the texts in `left_out`."""
        self.settings["SignInParameters"] = added + [
            parameter for parameter in self.settings["SignInParameters"]
            if not parameter.startswith(tuple(left_out))]
        # Two features also change the configuration. Without "local_storage:", mines have no stores. With
        # "claimed_troops_orders_2_enabled", the player can order only a limited number of troops at once.
        def is_on(feature: str) -> bool:
            return any(parameter.startswith(feature) for parameter in self.settings["SignInParameters"])

        if not is_on("local_storage:"):
            self._leave_out_stores()
        if is_on("claimed_troops_orders_2_enabled"):
            self._limit_packs()

    def _leave_out_stores(self) -> None:
        """Removes the stores of mines, so the player gets their production at once."""
        data = self.configuration.data
        for kind in data.SceneObjectTypes:
            for level in kind.BuildingInfo.LevelInfos if kind.BuildingInfo else ():
                level.LocalStorageLimit = None
        self.configuration = Configuration(data)

    def _limit_packs(self) -> None:
        """Limits how many troops the player can order at once. The limit rises with the level of the building that
        trains them."""
        data = self.configuration.data
        for kind in data.SceneObjectTypes:
            groups = PACKS.get(kind.Id, ())
            for number, level in enumerate(kind.BuildingInfo.LevelInfos if groups else (), 1):
                level.TroopsQueueCountLimit = {group: PACK_PER_LEVEL * number for group in groups}
        self.configuration = Configuration(data)  # computes the JSON and the hash of the changed data

    def remove_mail_limit(self) -> None:
        """Lets the player keep any number of personal messages. A big game starts with more of them than the limit of
        500, so the first new message would delete most of them."""
        data = self.configuration.data
        data.UserMessagesLimit = 0
        self.configuration = Configuration(data)

    def server_info(self) -> ServerInfo:
        return ServerInfo.parse(self.settings["ServerInfo"], 0)

    def quests(self) -> list[Quest]:
        return list(self._quests_by_id.values())

    def quest(self, quest_id: int) -> Quest:
        """Returns the quest with this id, or an empty one if there is none."""
        return self._quests_by_id.get(quest_id) or Quest()

    @cached_property
    def _quests_by_id(self) -> dict[int, Quest]:
        """Returns the quests by their ids. The prizes for places in a tournament are the same in each league."""
        quests = [Quest.parse(quest, 0) for quest in self._quests()]
        for quest in quests:
            if len(quest.TournamentUserRatingToBonuses):
                quest.TournamentUserRatingToBonuses = list(quest.TournamentUserRatingToBonuses) * LEAGUES
        return {quest.Id: quest for quest in quests}

    def _quests(self) -> list[dict[str, Any]]:
        """Returns all quests of the world file, with one for each step of the tour through the city of the future, and
        one for each round of an alliance war."""
        tour = [step["Quest"] | {"CategoryId": "FutureWizard"} for step in self.settings["FutureCity"]["Tour"]]
        war = next(quest for quest in self.settings["Quests"] if quest["Id"] == WAR)
        rounds = [war | {"Id": quest_id, "PrototypeId": war["PrototypeId"] + 10 * number}
                  for number, quest_id in enumerate(MORE_ROUNDS, 1)]
        return self.settings["Quests"] + tour + rounds

    def next_quest(self, quest_id: int | None, now: int) -> QuestState | None:
        """Returns the state of the quest that opens after this one, or None if there is none. When the player opens the
        city of the future, `quest_id` is None, and the result is the first quest of the tour through this city."""
        # Each round of an alliance war has its own quest. The world file describes only the quest of the first round
        # (WAR). The others have the same state, but their own ids.
        if quest_id in MORE_ROUNDS:
            round_of_war = self.next_quest(WAR, now)
            round_of_war.QuestId, round_of_war.PrototypeId = quest_id, self.quest(quest_id).PrototypeId
            return round_of_war
        next_state = self._next_step_of_tour(quest_id) or self.settings.get("NextQuests", {}).get(str(quest_id))
        return opened(next_state, now) if next_state else None

    def _tour(self) -> list[dict[str, Any]]:
        """Returns the states of the quests of the tour through the city of the future, in their order."""
        return [{"QuestId": step["Quest"]["Id"], "PrototypeId": step["Quest"]["PrototypeId"],
                 "Completions": [step["Wanted"]]} for step in self.settings["FutureCity"]["Tour"]]

    def _next_step_of_tour(self, quest_id: int | None) -> dict[str, Any] | None:
        """Returns the state of the quest that follows the quest `quest_id` in the tour through the city of the future,
        or None if there is none. If `quest_id` is None, returns the first quest of the tour."""
        former_id = None
        for state in self._tour():
            if former_id == quest_id:
                return state
            former_id = state["QuestId"]
        return None

    def following_quests(self, now: int) -> list[QuestState]:
        """Returns the states of all quests that open after another one."""
        return [opened(state, now) for state in self.settings.get("NextQuests", {}).values()]

    def all_quests(self, now: int) -> list[QuestState]:
        """Returns the states of all quests that open later."""
        return [*self.following_quests(now), *(opened(state, now) for state in self._tour())]

    def quests_after(self, quest_id: int) -> set[int]:
        """Returns the ids of all quests that follow this one, one after the other."""
        later_ids, next_quests = set(), self.settings.get("NextQuests", {})
        while (state := next_quests.get(str(quest_id))) and state["QuestId"] not in later_ids:
            quest_id = state["QuestId"]
            later_ids.add(quest_id)
        return later_ids

    def quest_of_step(self, story_id: int, step_id: int, now: int) -> QuestState | None:
        """Returns the quest that asks the player to win this step of a raid's story, or None if there is none."""
        for state in self.following_quests(now):
            step = state.Completions[0].RaidLocation
            if step and (step.StoryId, step.StepId) == (story_id, step_id):
                return state
        return None

    def quest_of_each_day(self, now: int) -> QuestState | None:
        """Returns the quest that opens every day and ends at midnight, or None if the world has none."""
        state = self.settings.get("QuestOfEachDay")
        return state and opened(state, now)

    def _check_ids(self) -> None:
        """Raises ValueError if several quests have the same id or prototype. The client would keep only the last quest
        with an id, and find only the first one with a prototype."""
        for member, name in (("Id", "id"), ("PrototypeId", "prototype")):
            ids = [quest[member] for quest in self._quests()]
            repeated = sorted({quest_id for quest_id in ids if ids.count(quest_id) > 1})
            if repeated:
                text = f"In this list, several quests have the {name} {repeated[0]}."
                raise ValueError(self.describe((("Quests",), text)))

    def products(self) -> list[IapProduct]:
        return [IapProduct.parse(product, 0) for product in self.settings["Products"]]

    def subscriptions(self) -> dict[int, SubscriptionDto]:
        return {plan["Id"]: SubscriptionDto.parse(plan, 0) for plan in self.settings["Subscriptions"]}

    def manifest(self, address: str) -> VersionedManifest:
        """Returns the list of the bundles, which are files that the client downloads from this server."""
        manifest = VersionedManifest.parse(self.settings["Manifest"], 0)
        manifest.BundlesUrl = f"http://{address}/bundles"
        return manifest

    def billing(self, address: str) -> BillingSettings:
        """Returns the addresses for payments. They are the same for each store."""
        urls = {name + "Url": f"http://{address}/billing/{name}" for name in (
            "Start", "Process", "CheckSubscription", "StartSubscription",
            "ProcessSubscription")}
        return BillingSettings.parse({"Google": urls, "Apple": urls, "Editor": urls}, 0)

    @property
    def _hash(self) -> str:
        """Returns the hash of the settings and of the configuration as they are in the files. So relative dates such as
        "now+60d" don't change it."""
        return md5(to_json([self.settings, self.configuration_file.content]).encode()).hexdigest()

    def _known(self, first: UserGameData) -> dict[str, list[int]]:
        """Returns the ids of the quests and items that this world has now. The saved game keeps them, so that a later
        server knows which ones are new."""
        begun, market = first.QuestData.OpenedStates, first.BlackMarketData
        return {"quests": [*(state.QuestId for state in begun),
                           *(state["QuestId"] for state in self.settings.get("NextQuests", {}).values())],
                "items": [type_id for type_id, _ in market.BoxesItems.items()] if market else []}

    def new_game(self, now: int) -> dict[str, Any]:
        """Returns the state of a new game, in the form in which games are saved. The world file contains relative dates
        such as "now-2h". `now` is the time from which they count."""
        start = self.settings["Start"]

        def records(name: str, record: type[Record]) -> list[dict]:
            return [record.parse(item, now).data for item in start.get(name, [])]

        user = User.parse(start["User"], now)
        # Rounds the time down, because all events of the game happen at whole seconds.
        user.GameData.NormalizationTime = now // 1000 * 1000
        count_all(user.GameData.MessageData)  # The world file has the first messages, but not their number.
        return {
            "user": user.data,
            "userNotes": records("UserNotes", UserNote),
            "allianceNotes": records("AllianceNotes", AllianceNote),
            "locationNotes": records("LocationNotes", LocationNote),
            "globalMessages": records("GlobalMessages", GlobalMessage),
            "chat": {room: [ChatMessage.parse(message, now).data for message in messages]
                     for room, messages in start.get("Chat", {}).items()},
            "alliance": Alliance.parse(start["Alliance"], now).data,
            "city": LocationCityData.parse(start["AllianceCity"], now).data,
            "storyEnds": [],  # closed quests without a next one
            "known": self._known(user.GameData),
            "configuration": self._hash,  # A later server compares its own hash with this one.
            # The level and the time at which the player begins. The ratings need them.
            "glory": {"startLevel": user.GameData.Account.Level, "since": now},
            # The opponents and the results of the alliance's wars before the player joined the game.
            "war": {name: list(start.get("War", {}).get(name, [])) for name in ("enemies", "results")},
        }
