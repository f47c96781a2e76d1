"""Checks the world file and the configuration when the server starts, and reports each mistake."""

from __future__ import annotations

from enum import IntEnum
from typing import Any, Iterator, NamedTuple

from .configuration import Configuration
from .content_files import describe
from .fields import Keys, Mistake, enum_value
from .languages import read_texts
from .quests.deeds import REACHED
from .records.content import WorldFile
from .records.enums import BlackMarketItemId, ObjectTypeId
from .records.quests import Quest, QuestCategoryId, QuestCompletion, QuestState
from .world import World

# The kinds of quest conditions that the server can check. Each name is a field of QuestCompletion. For example, a
# condition with the field "ByTroops" asks the player to train troops.
CONDITIONS = {*REACHED, "ByClient", "ByServer", "Daily", "GuaranteedReward", "Tournament"}
# unopened_quests() reports quests that the content opens nowhere, for example after another quest. It leaves out these
# categories, because the server's code opens their quests.
OPENED_BY_SERVER = (
    QuestCategoryId.Achievement, QuestCategoryId.Daily, QuestCategoryId.Gift, QuestCategoryId.VipSupport)
REWARDS = [name for name in Quest.fields if "Bonuses" in name]  # the fields with rewards


class Kind(NamedTuple):
    """A type of things that the content refers to by id."""

    name: str
    names: type[IntEnum]  # which the content can use in place of the numbers
    ids: set[int]


def find_mistakes(world: World) -> list[str]:
    """Returns a sentence for each mistake in the world file and the configuration, and for each text without a German
    translation. The server can start in spite of them."""
    kinds, configuration = find_kinds(world), world.configuration_file
    sentences = [world.describe(mistake) for mistake in (*wrong_ids(world.settings, kinds), *quest_mistakes(world))]
    sentences += [describe([configuration], mistake) for mistake in wrong_ids(configuration.content, kinds)]
    german = read_texts("de")
    texts = dict.fromkeys([*texts_in(world.content.data), *texts_in(world.configuration.data.data),
                           *world["OfferTexts"].values()])
    return sentences + [f"texts/de: There is no German text for {text!r}."
                        for text in texts if text and text not in german]


def texts_in(value: Any) -> Iterator[str]:
    """Yields the texts that players read. In the JSON for the client, each text is an object with the member
    "Value"."""
    if isinstance(value, dict):
        if isinstance(value.get("Value"), str):
            yield value["Value"]
        value = value.values()
    for each in value:
        if isinstance(each, (dict, list)):
            yield from texts_in(each)


def find_kinds(world: World) -> dict[str, Kind]:
    """Returns a table: name of a member that contains ids -> type of the things with these ids. For example, "QuestId"
    contains the id of a quest. wrong_ids() uses this table to find ids of things that don't exist."""
    data, types = world.configuration.data, world.configuration.types
    item = Kind("item", BlackMarketItemId, {item.Id for item in data.BlackMarketData.Items})
    troops = Kind("troop type", ObjectTypeId, {kind.Id for kind in types.values() if kind.TroopsInfo})
    technology_or_building = Kind("building or technology", ObjectTypeId, set(types))
    quest = Kind("quest", IntEnum, {quest.Id for quest in world.quests()})
    return {"BlackMarketItems": item, "BoxesItems": item, "ItemToActivate": item, "ItemsApproved": item,
            "TroopsTypeId": troops, "CountByType": troops, "AffectedTroopsTypeIds": troops,
            "SotId": technology_or_building, "DrawingId": technology_or_building, "QuestId": quest, "NextQuests": quest,
            "AbilityId": Kind("ability", IntEnum, {kind.Id for kind in data.DragonAbilitiesData.AbilityTypes}),
            "TroopsTierId": Kind("tier", IntEnum, {tier.Id for tier in data.TroopsTiersData.TroopsTiers})}


def wrong_ids(value: Any, kinds: dict[str, Kind], keys: Keys = ()) -> Iterator[Mistake]:
    """Yields a mistake for each id of a thing that doesn't exist, and for each list in which an id occurs twice.
    `kinds` is the table from find_kinds(). For example, it says that a member "QuestId" contains the id of a quest.
    `keys` is the path of the value in the content."""
    if isinstance(value, list):
        ids = [member["Id"] for member in value if isinstance(member, dict) and "Id" in member]
        if len(set(ids)) < len(ids):
            repeated = next(each for each in ids if ids.count(each) > 1)
            yield keys, f"The Id {repeated} is twice in this list."
    members = value.items() if isinstance(value, dict) else enumerate(value)
    for key, member in members:
        # A key can be a path into a nested object, such as "Wanted.SotId". `kinds` has only its last name, "SotId".
        kind = kinds.get(key.rpartition(".")[2]) if isinstance(key, str) else None
        if kind:
            for thing_id in ids_in(member):
                # The content can contain a name instead of an id. enum_value() returns the id.
                if enum_value(kind.names, thing_id) not in kind.ids:
                    yield (*keys, key), f"There is no {kind.name} {thing_id}."
        if isinstance(member, (dict, list)):
            yield from wrong_ids(member, kinds, (*keys, key))


def ids_in(value: Any) -> Iterator[str | int]:
    """Yields all ids in a value, which is an id, a list or an object."""
    if isinstance(value, (dict, list)):
        for each in value:
            yield from ids_in(each)
    elif value is not None:
        yield value


def obtainable_quests(content: WorldFile) -> list[tuple[Keys, QuestState]]:
    """Returns all quests that players can get, each with its path in the content. A message about a mistake names this
    path."""
    started = content.Start.User.GameData.QuestData.OpenedStates
    start = "Start", "User", "GameData", "QuestData", "OpenedStates"
    quests: list[tuple[Keys, QuestState]] = [((*start, index), state) for index, state in enumerate(started)]
    quests += [(("NextQuests", str(quest_id)), state) for quest_id, state in content.NextQuests.items()]
    quests += [(("QuestOfEachDay",), content.QuestOfEachDay)] if content.QuestOfEachDay else []
    return quests


def quest_mistakes(world: World) -> Iterator[Mistake]:
    """Yields the mistakes in quests: no reward, a condition that nobody can fulfil, quests that follow each other in a
    circle, and quests that nobody gets."""
    content = world.content
    for keys, state in obtainable_quests(content):
        quest = world.quest(state.QuestId)
        if not quest.Id:
            continue  # wrong_ids() reports that there is no such quest.
        if quest.PrototypeId != state.PrototypeId:
            yield (*keys, "PrototypeId"), f"The PrototypeId of quest {quest.Id} is {quest.PrototypeId}."
        if not has_reward(state, quest):
            yield keys, f"Quest {quest.Id} has no reward."
        if not state.Completions:
            yield keys, f"Nobody can complete quest {quest.Id}, because it has no Completions."
        for index, condition in enumerate(state.Completions):
            for text in condition_mistakes(world.configuration, condition):
                yield (*keys, "Completions", index), text
    # The steps of the tour through the future city have conditions like those of quests.
    for index, step in enumerate(content.FutureCity.Tour if content.FutureCity else ()):
        for text in condition_mistakes(world.configuration, step.Wanted):
            yield ("FutureCity", "Tour", index, "Wanted"), text
    yield from repeated_quests(content)
    yield from unopened_quests(world)


def repeated_quests(content: WorldFile) -> Iterator[Mistake]:
    """Yields a mistake for each quest that follows one of its own followers. Players would get its reward again and
    again. Tournaments may repeat in this way."""
    started = [state.QuestId for state in content.Start.User.GameData.QuestData.OpenedStates]
    checked: set[int] = set()
    for quest_id in [*started, *(quest_id for quest_id, _ in content.NextQuests.items())]:
        chain: list[int] = []
        # Go from this quest to the one that follows it, and so on. Stop at a quest that was checked before, in this
        # chain or an earlier one. Each quest has only one follower, so all quests after it were checked then, too.
        while quest_id not in checked and (next_state := content.NextQuests.get(quest_id)):
            checked.add(quest_id)
            chain.append(quest_id)
            quest_id = next_state.QuestId
            if quest_id in chain and next_state.Completions and not next_state.Completions[0].Tournament:
                last = chain[-1]
                yield ("NextQuests", str(last)), f"Quest {quest_id} comes again, because quest {last} follows it."


def unopened_quests(world: World) -> Iterator[Mistake]:
    """Yields a mistake for each quest that no player ever gets."""
    if len(world.files) == 1:
        return  # Another world file can build on this one and open the quests there.
    opened = {quest_id for file in world.files for quest_id in quest_ids(file.content)}
    for index, quest in enumerate(world.content.Quests):
        if quest.Id not in opened and quest.CategoryId not in OPENED_BY_SERVER:
            yield ("Quests", index), f"Nothing opens quest {quest.Id}. It needs an entry in NextQuests."


def quest_ids(value: Any) -> Iterator[int]:
    """Yields the ids of all quests that the content opens."""
    if isinstance(value, dict) and "QuestId" in value:
        yield value["QuestId"]
    for each in value.values() if isinstance(value, dict) else value:
        if isinstance(each, (dict, list)):
            yield from quest_ids(each)


def has_reward(state: QuestState, quest: Quest) -> bool:
    return bool(state.Bonuses or state.StaticBonuses or state.SelectableBonuses
                or any(quest.data.get(quest.fields[name].wire) for name in REWARDS))


def condition_mistakes(configuration: Configuration, condition: QuestCompletion) -> Iterator[str]:
    """Yields a text for each reason why nobody can fulfil a condition of a quest, for example because a building
    doesn't have so many levels."""
    if not any(getattr(condition, name) for name in CONDITIONS):
        yield f"The server can't complete this. It knows only {', '.join(sorted(CONDITIONS))}."
    for wanted in filter(None, (condition.ByBuilding, condition.ByTechnology)):
        sale = configuration.types[wanted.SotId].SaleableInfo if wanted.SotId in configuration.types else None
        if sale and wanted.Level > len(sale.LevelInfos):
            yield f"{configuration.types[wanted.SotId].Name.Value} has only {len(sale.LevelInfos)} levels."
        if sale and condition.ByBuilding and sale.Limit is not None and wanted.CountRequired > sale.Limit:
            yield f"A player can have only {sale.Limit} of {configuration.types[wanted.SotId].Name.Value}."
    if troops := condition.ByTroops:
        kind = configuration.types.get(troops.TroopsTypeId)
        if kind and kind.SaleableInfo and kind.SaleableInfo.Limit == 0:
            yield f"Nobody can train {kind.Name.Value}."
    if bought := condition.ByBlackMarketItem:
        items = [item for item in configuration.data.BlackMarketData.Items if item.Id in bought.ItemsApproved]
        if not any(item.Price and not item.SaleProhibited for item in items):
            yield "None of these items is sold."
