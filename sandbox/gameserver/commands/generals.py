"""The player's generals."""

from __future__ import annotations

from typing import Any

from ..army.limits import check_marches
from ..army.marches import moving_state, unit_settings
from ..army.reports import in_report
from ..configuration import amounts, level_of, no_resources, resources_of
from ..errors import (
    CANNOT_USE_ITEM, GENERAL_IS_ACTIVE, GENERAL_IS_DEAD, GENERAL_NEEDS_MAX_LEVEL, GENERAL_NOT_FOUND,
    GENERAL_OF_MAX_LEVEL, GENERAL_OF_MAX_RANK, INVALID_GENERAL, OBJECT_NOT_FOUND, WRONG_VICTIM_RANK, Refusal)
from ..game import Game
from ..heroes.generals import generals_rules, max_level, record_use_of_generals, train_general
from ..heroes.powers import vip_bonus
from ..market.item_boxes import item_type, take_items
from ..market.prices import round_half_up
from ..notes import user_note
from ..players.others import general as general_of
from ..records.answers import GetGeneralsByUserOutput, ImproveGeneralSkillOutput, PriceOutput
from ..records.belongings import GeneralsSquad, UserGeneralInfo
from ..records.enums import MapObjectTypeId, MarchOrderId, ObjectTypeId
from ..records.heroes import (
    ActivateGeneralInput, AwakenGeneralInput, FeedGeneralInput, GeneralsByUserInput, ImproveGeneralSkillInput,
    RevivalInput, ReviveGeneralInput, SendGeneralToMonsterInput)
from ..records.player import TroopsPayload, Unit
from ..sector.economy import TOPAZES, add_amounts, charge_player
from ..times import MINUTE_MS, SECOND_MS, TICKS_PER_MS
from ..works import clear_death
from .registry import action, query

HIGHEST_RANK = 6
LEAST_REVIVAL_PRICE = 10.0  # in topazes


def find_general(game: Game, general_id: int) -> UserGeneralInfo:
    general = game.data.GeneralsData.GeneralCollection.find(Id=general_id)
    if general is None:
        raise Refusal(GENERAL_NOT_FOUND, "General not found")
    return general


def general_at_home(game: Game, general_id: int) -> UserGeneralInfo:
    """Returns a general who is at home. Refuses the request without headquarters."""
    center = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdGeneralHeadquarters)
    if center is None or not level_of(center):
        raise Refusal(OBJECT_NOT_FOUND, "Need to build general headquarters")
    return available_general(game, general_id)


def available_general(game: Game, general_id: int) -> UserGeneralInfo:
    """Returns a general. Refuses the request if the general is with an army."""
    general = find_general(game, general_id)
    for unit in game.data.WorldData.Units:
        squad = unit.TroopsPayload and unit.TroopsPayload.GeneralsSquad
        if squad and general_id in squad.GeneralIds:
            raise Refusal(GENERAL_NOT_FOUND, "General is away")
    return general


def require_alive(general: UserGeneralInfo) -> UserGeneralInfo:
    if general.DeadUntil is not None:
        raise Refusal(GENERAL_IS_DEAD, "General is dead")
    return general


def require_idle(game: Game, general: UserGeneralInfo) -> UserGeneralInfo:
    if general.Id in game.data.GeneralsData.CurrentActiveGenerals:
        raise Refusal(GENERAL_IS_ACTIVE, "General is active")
    return general


@action("ActivateGeneral", ActivateGeneralInput)
def activate_general(game: Game, sent: ActivateGeneralInput) -> None:
    """Adds a general to the active generals, removes one from them, or replaces one by another. Two active generals
    can't have the same type."""
    active = game.data.GeneralsData.CurrentActiveGenerals
    leaving = sent.GeneralToDeactivate
    if leaving is not None and leaving not in active:
        raise Refusal(GENERAL_NOT_FOUND, "General not found")
    if sent.GeneralToActivate is not None:
        general = require_alive(general_at_home(game, sent.GeneralToActivate))
        if any(find_general(game, each).TypeId == general.TypeId for each in active if each != leaving):
            raise Refusal(INVALID_GENERAL, "Generals of the same types cannot be activated!")
        active.append(general.Id)
    if leaving is not None:
        active.remove(leaving)


@action("BuyNextSlots")
def buy_general_slots(game: Game) -> None:
    generals, rules = game.data.GeneralsData, generals_rules(game)
    if generals.CollectionExtendedTimes >= len(rules.GeneralCollectionSlotPrices):
        raise Refusal(CANNOT_USE_ITEM, "All slots bought")
    charge_player(game, amounts(rules.GeneralCollectionSlotPrices[generals.CollectionExtendedTimes]))
    generals.CollectionExtendedTimes += 1
    generals.CollectionSize += rules.SlotsOpeningCount


def chosen_victims(game: Game, sent: FeedGeneralInput) -> list[UserGeneralInfo]:
    ids = sent.Victims.raw
    if not ids or len(set(ids)) < len(ids) or len(ids) > generals_rules(game).MaxFeedingVictimsCount:
        raise Refusal(INVALID_GENERAL, "Invalid parameters")
    if sent.PredatorId in ids:
        raise Refusal(GENERAL_NOT_FOUND, "General not found")
    return [require_idle(game, general_at_home(game, general_id)) for general_id in ids]


def remove_generals(game: Game, victims: list[UserGeneralInfo]) -> None:
    for victim in victims:
        game.data.GeneralsData.GeneralCollection.remove(victim)


@action("FeedGeneral", FeedGeneralInput)
def feed_general(game: Game, sent: FeedGeneralInput) -> None:
    """Gives a general, the predator, experience. This costs resources, and uses up other generals, the victims. The
    ranks of the victims decide the experience and the price."""
    victims = chosen_victims(game, sent)
    predator = require_alive(general_at_home(game, sent.PredatorId))
    if predator.Level == max_level(game, predator):
        raise Refusal(GENERAL_OF_MAX_LEVEL, "General is already of max level")
    ranks = [generals_rules(game).RankInfos.get(victim.Rank) for victim in victims]
    price = no_resources()
    for rank in ranks:
        price = add_amounts(price, amounts(rank.FeedingPrice))
    charge_player(game, price)
    remove_generals(game, victims)
    train_general(game, predator, sum(rank.ExperienceGained for rank in ranks))


@action("RaiseGeneralInRank", FeedGeneralInput)
def raise_general_in_rank(game: Game, sent: FeedGeneralInput) -> None:
    """Raises the rank of a general, the predator, who must have the highest level and then starts again at level 1.
    This uses up victims: other generals of the same rank, as many as the rank has stars."""
    victims = chosen_victims(game, sent)
    predator = require_alive(general_at_home(game, sent.PredatorId))
    if predator.Level != max_level(game, predator):
        raise Refusal(GENERAL_NEEDS_MAX_LEVEL, "Predator needs to be max level")
    if predator.Rank == HIGHEST_RANK:
        raise Refusal(GENERAL_OF_MAX_RANK, "Upgrate maximum reached")
    if len(victims) < predator.Rank:  # The rank is the number of stars.
        raise Refusal(GENERAL_NOT_FOUND, "General not found")
    if any(require_alive(victim).Rank != predator.Rank for victim in victims):
        raise Refusal(WRONG_VICTIM_RANK, "Invalid parameters")
    remove_generals(game, victims)
    predator.Rank += 1
    predator.Level = 1
    predator.Experience = 0


@action("AwakenGeneral", AwakenGeneralInput)
def awaken_general(game: Game, sent: AwakenGeneralInput) -> None:
    """Awakens a general, the predator, which raises their maximum level. This uses up another general of the same type
    and rarity, the victim."""
    victim = require_idle(game, require_alive(general_at_home(game, sent.VictimId)))
    predator = require_alive(general_at_home(game, sent.PredatorId))
    if predator.AwakeningLevel >= generals_rules(game).MaxAwakeningLevel:
        raise Refusal(CANNOT_USE_ITEM, "Max awakening level reached")
    if predator.Id == victim.Id or (predator.TypeId, predator.Rarity) != (victim.TypeId, victim.Rarity):
        raise Refusal(INVALID_GENERAL, "Invalid rareness or type for awakening")
    remove_generals(game, [victim])
    predator.AwakeningLevel += 1


@action("ImproveGeneralSkill", ImproveGeneralSkillInput)
def improve_general_skill(game: Game, sent: ImproveGeneralSkillInput) -> ImproveGeneralSkillOutput:
    """Raises the lowest skill of a general by one level, and returns all skills. This uses up an item."""
    if not item_type(game, sent.ItemId).GeneralSkillImprovementData:
        raise Refusal(CANNOT_USE_ITEM, "Item type is not correct")
    general = require_alive(general_at_home(game, sent.GeneralId))
    rules = generals_rules(game)
    skill = min(rules.GeneralTypeInfos.get(general.TypeId).SkillTypes,
                key=lambda each: general.SkillLevels.get(each, 0))
    if general.SkillLevels.get(skill, 0) >= rules.MaxSkillPointsCanBeDistributed:
        raise Refusal(CANNOT_USE_ITEM, "All skills improved")
    take_items(game, sent.ItemId, 1)
    general.SkillLevels[skill] = general.SkillLevels.get(skill, 0) + 1
    return ImproveGeneralSkillOutput(SkillLevels=general.SkillLevels)


@action("ReviveGeneral", ReviveGeneralInput)
def revive_general(game: Game, sent: ReviveGeneralInput) -> PriceOutput:
    """Revives a dead general at once. Dead generals live again after some time anyway. The less of this time remains,
    the lower is the price."""
    general = find_general(game, sent.GeneralId)
    if general.DeadUntil is None:
        raise Refusal(INVALID_GENERAL, "General is alive")
    rank = generals_rules(game).RankInfos.get(general.Rank)
    # A general is dead for `FreezingTime`, which is in ticks.
    remaining_part = (general.DeadUntil - game.now) * TICKS_PER_MS / rank.FreezingTime
    price = [round_half_up(amount * remaining_part) for amount in amounts(rank.RevivePrice)]
    price[TOPAZES] = max(price[TOPAZES], LEAST_REVIVAL_PRICE)
    charge_player(game, price)
    clear_death(general)
    return PriceOutput(Price=resources_of(price))


@action("BoostGeneralRevival", RevivalInput)
def revive_sooner(game: Game, sent: RevivalInput) -> None:
    """Uses items that shorten the time until a dead general lives again. If the general is alive, the request isn't
    refused, and the items are used up without effect. The reason: the client may have computed a death that didn't
    happen on the server, and it has already removed the items."""
    general, count = find_general(game, sent.GeneralId), sent.Count or 1
    item = item_type(game, sent.ItemId).GeneralReviveBoostData
    if not item:
        raise Refusal(CANNOT_USE_ITEM, "Item doesn't revive generals.")
    take_items(game, sent.ItemId, count)
    if general.DeadUntil is not None:
        saved_time = int(item.TimeSeconds * SECOND_MS * count)
        general.DeadUntil -= saved_time
        if general.DeadFrom is not None:
            general.DeadFrom -= saved_time
        if general.DeadUntil <= game.now:
            clear_death(general)


@action("SendGeneralToMonster", SendGeneralToMonsterInput)
def attack_monster(game: Game, sent: SendGeneralToMonsterInput) -> Unit:
    """Sends a general to fight a monster on the map. This costs energy. Active generals help the base, so a general who
    leaves it is no longer one of them."""
    world, monsters = game.data.WorldData, game.data.MonstersData
    cost = game.configuration.data.MonsterData.MonsterHitPrice
    monster = monsters.Monsters.find(Id=sent.MonsterId)
    if monster is None or monster.HpLeft <= 0:
        raise Refusal(OBJECT_NOT_FOUND, "Monster not found")
    if monsters.EnergyPoints < cost:
        raise Refusal(CANNOT_USE_ITEM, "Not enough energy to send general")
    general = require_alive(available_general(game, sent.GeneralId))
    saved_percent = vip_bonus(game, "GeneralSpeedBoostToMonster")
    minutes = unit_settings(game).MinutesMovingToMonster * (100 - saved_percent) / 100
    unit = Unit(UnitId=world.LastUnitId + 1, OwnerUserId=game.user.Id, TargetUserId=sent.MonsterId,
                TargetTypeId=MapObjectTypeId.GeneralMonster,
                StateMovingForward=moving_state(game.now, int(minutes * MINUTE_MS)),
                TroopsPayload=TroopsPayload(Order=MarchOrderId.GeneralMonsterAttack, RobResources=False,
                                            GeneralsSquad=GeneralsSquad(GeneralIds=[general.Id])))
    check_marches(game, unit)
    world.LastUnitId = unit.UnitId
    world.Units.append(unit)
    monsters.EnergyPoints -= cost
    record_use_of_generals(game, unit.TroopsPayload.GeneralsSquad, unit.TargetTypeId, MarchOrderId.GeneralMonsterAttack)
    active = game.data.GeneralsData.CurrentActiveGenerals
    if general.Id in active:
        active.remove(general.Id)
    return unit


@action("RefillEnergy")
def buy_energy(game: Game) -> None:
    """Refills the energy for attacks on monsters."""
    rules = game.configuration.data.MonsterData
    charge_player(game, amounts(rules.EnergyRefillPrice))
    game.data.MonstersData.EnergyPoints = rules.MaxEnergyPoints


@query("GetGeneralParameters_User", GeneralsByUserInput)
def generals_of_units(game: Game, sent: GeneralsByUserInput) -> GetGeneralsByUserOutput:
    """Returns the generals who travel with the units on the player's map. `sent.GeneralIdsByUser` contains the players
    whose generals the client needs. A unit has generals of its owner. In a joint attack, it can also have generals of
    the players who support the owner."""

    def generals_in_wire_form(owner: int) -> list[Any]:
        # Each of the other players has only one general on this server, so the ids of the generals in the request
        # aren't needed.
        other_player = user_note(game, owner) if owner in sent.GeneralIdsByUser else None
        return [each.data for each in in_report([general_of(other_player)])] if other_player else []

    found = []
    for unit in game.data.WorldData.Units:
        payload = unit.TroopsPayload
        if payload is None:
            continue
        generals_of_owner = generals_in_wire_form(unit.OwnerUserId) if payload.GeneralsSquad else []
        support = {}
        for squad in payload.SupportGenerals:
            generals_of_ally = generals_in_wire_form(squad.OwnerId)
            if generals_of_ally:
                support[str(squad.OwnerId)] = generals_of_ally
        if generals_of_owner or support:
            # The short names of the members of `GeneralsResultDto` in the client: "i" identifies the unit by its own id
            # ("i"), its owner ("o") and its target ("t"). "r" has the generals of the owner. "s" has the generals of
            # each supporting player.
            found.append({"i": {"i": unit.UnitId, "o": unit.OwnerUserId, "t": unit.TargetUserId},
                          "r": generals_of_owner, "s": support})
    return GetGeneralsByUserOutput(Generals=found)
