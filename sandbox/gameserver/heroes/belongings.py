"""Records that the player has from the start, because the client can't create them."""

from __future__ import annotations

from ..configuration import level_of
from ..game import Game
from ..market.item_boxes import add_items, item_type
from ..records.belongings import (
    ExternalBuildingsData, ExternalSlotsData, UserGemData, UserGeneralsData, UserInventoryData, UserInventorySlot,
    UserMonstersData)
from ..records.dragon import DragonResources, Hit, UserDragonData
from ..records.enums import BlackMarketItemId, ObjectTypeId
from ..records.login import UnitSettings
from ..records.settings import DragonSettings

HITS = ((20, 6), (0, 0), (40, 14), (20, 6), (20, 6))  # the damage and the points of each hit on the dragon's monster
USUAL_DRAGON = DragonSettings(
    MaxActiveAbilitiesCount=6, MaxHits=6, MaxFightsPerDay=100, HitsRefreshTimeInHours=3,
    AbilityExpirationTimeInHours=1, MonsterMaxHealth=100,
    MonsterLastHitPowerFactor=0.75, RenamePrice=50, HitsRefreshPrice=300,
    DragonPointInstantImprovementPriceFactor=0.25)
FIRST_SCREWS = 10  # enough for one building; the factory for screws needs none
FIRST_JADE = 6  # Jade is a resource for the dragon's abilities. Daily quests bring more.
STORAGE, TEMPORARY = 1, 2  # types of inventory slots
INTRODUCTION = 350_000  # the quest that introduces generals


def add_missing_belongings(game: Game) -> None:
    """Creates the missing records of generals, monsters, gems, the dragon, the hero's inventory and buildings on the
    map. New games and older saved games lack some of them."""
    data, rules = game.data, game.configuration.data
    if data.GeneralsData is None:
        data.GeneralsData = UserGeneralsData(
            CollectionSize=rules.GeneralsData.MinCollectionSize, GeneralCollection=[], CurrentActiveGenerals=[])
    open_generals(game)  # only if the generals' headquarters is already built
    if data.MonstersData is None:
        data.MonstersData = UserMonstersData(Monsters=[], EnergyPoints=rules.MonsterData.MaxEnergyPoints)
    if data.GemData is None:
        settings = game.settings("us:", UnitSettings)
        data.GemData = UserGemData(NextObjectId=1, Gems=[], ActiveGems=[], ActiveGemsCount=settings.InitialGemCount,
                                   ActivatedSlots=settings.InitialGemSlots)
    if data.DragonData is None:
        data.DragonData = UserDragonData(
            DragonPoints=0, Resources=DragonResources(Jade=FIRST_JADE, Ruby=0, Opal=0), MonsterId=1,
            HitsCount=dragon_settings(game).MaxHits,
            MonsterHitsList=new_hits(), MonsterMaxHealth=dragon_settings(game).MonsterMaxHealth, Abilities=[],
            MaxActiveAbilities=1)
    if data.InventoryData is None:
        data.InventoryData = new_inventory(game)
    if data.ExternalSlotsData is None:
        data.ExternalSlotsData = ExternalSlotsData(
            NextSlotId=1, Slots=[],
            BuildingsData=ExternalBuildingsData(Screws=FIRST_SCREWS, NextBuildingId=1, Buildings=[]))


def open_generals(game: Game) -> None:
    """Marks the introduction of the generals as finished when their headquarters is built. The client waits for this.
    Also gives the player a scroll, because a beginner hasn't enough gold for the first general."""
    generals_data = game.data.GeneralsData
    built = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdGeneralHeadquarters)
    if generals_data and built and level_of(built) and INTRODUCTION not in generals_data.CompletedWizardPrototypes:
        generals_data.CompletedWizardPrototypes.append(INTRODUCTION)
        add_items(game, item_type(game, BlackMarketItemId.GeneralDropScrollTier1))
        game.refresh_client()


def dragon_settings(game: Game) -> DragonSettings:
    return DragonSettings(USUAL_DRAGON.data | game.settings("ds:", DragonSettings).data)


def new_hits(size: float = 1) -> list[Hit]:
    """Returns the hits that the dragon can make against the next monster. Against a larger monster, the hits are
    harder."""
    return [Hit(Damage=damage * size, Points=points * size) for damage, points in HITS]


def select_better_abilities(game: Game) -> None:
    """If the dragon has learned a better ability than a selected one, selects the better one instead. While abilities
    are active, the selection stays."""
    dragon = game.data.DragonData
    if not dragon or (dragon.ActivationFinishTime or 0) > game.now:
        return
    levels = {ability.TypeId: ability.ConstructionInfo.Level for ability in dragon.Abilities}
    chosen = dragon.SelectedAbilitiesLevelById
    for type_id, _ in list(chosen.items()):
        kind = game.configuration.data.DragonAbilitiesData.AbilityTypes.find(Id=type_id)
        better_id = kind.HidesByAbilityId if kind else None  # None if no better ability replaces this one
        has_learned_better = bool(levels.get(better_id))
        if has_learned_better:
            del chosen[type_id]
            chosen[better_id] = levels[better_id]


def new_inventory(game: Game) -> UserInventoryData:
    """Returns an empty inventory. Slots that have a price are locked."""
    slots = list(game.configuration.data.InventoryData.InventorySlots)
    return UserInventoryData(
        NextInventoryItemId=1, InventoryItemsById={}, SealedItemDataById={},
        InventorySlotsById={slot.Id: UserInventorySlot(Id=slot.Id, Locked=slot.Price is not None) for slot in slots},
        LastUnlockedSlotId=max(slot.Id for slot in slots if slot.Kind == STORAGE and slot.Price is None))
