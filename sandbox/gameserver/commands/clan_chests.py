"""Chests that members of a clan get when others buy something. If a chest has expired, the player only sees what was in
it."""

from __future__ import annotations

from random import choice

from ..errors import CHEST_NOT_FOUND, ITEM_NOT_HELD, Refusal
from ..game import Game
from ..market.item_boxes import chest_data_of, item_type, owned_count, take_copy, take_expired, take_items
from ..quests.rewards import give_prize
from ..records.common import Resources
from ..records.configuration import UserPrize
from ..records.market import (
    ExpiredChestsOutput, GachaChestItem, OpenChestInput, OpenChestOutput, OpenedChests, RemoveChestInput)
from .registry import action

# The possible prizes of a chest. A chest of a higher grade has bigger prizes.
PRIZES = (
    lambda grade: UserPrize(Resources=Resources(Uranium=1500 * grade, Titanite=500 * grade)),
    lambda grade: UserPrize(Resources=Resources(GoldMoney=5 * grade), BlackMarketItems={303: grade}),
    lambda grade: UserPrize(BlackMarketItems={306: grade, 2020: grade}),
)


def is_chest(game: Game, type_id: int) -> bool:
    item = game.configuration.data.BlackMarketData.Items.find(Id=type_id)
    return item is not None and item.GachaChestData is not None


def draw_content(game: Game, type_id: int) -> GachaChestItem:
    chest_data = chest_data_of(game)
    chest_data.LastGachaChestItemId += 1
    grade = item_type(game, type_id).GachaChestData.GachaChestTypeId + 1
    return GachaChestItem(Id=chest_data.LastGachaChestItemId, GachaChestId=type_id, Reward=choice(PRIZES)(grade))


@action("GachaChest.Open", OpenChestInput)
def open_clan_chests(game: Game, sent: OpenChestInput) -> OpenChestOutput:
    """Opens one or all of the chests that the player got from the clan (`GachaChest`), and gives the player their
    random content."""
    if sent.OpenAll:
        count_by_type = {type_id: owned_count(game, type_id)
                         for type_id, _ in game.data.BlackMarketData.BoxesItems.items() if is_chest(game, type_id)}
        opened_types = []  # Several chests can have the same type.
        for type_id, count in count_by_type.items():
            opened_types += [type_id] * count
        if not opened_types:
            raise Refusal(ITEM_NOT_HELD, "There are no chests")
        for type_id, count in count_by_type.items():
            take_items(game, type_id, count)
    else:
        wanted = sent.BmiData  # The chest is an item of the black market.
        if wanted is None or not is_chest(game, wanted.TypeId):
            raise Refusal(ITEM_NOT_HELD, "There is no such chest")
        take_copy(game, wanted)
        opened_types = [wanted.TypeId]
    contents = [draw_content(game, type_id) for type_id in opened_types]
    for content in contents:
        give_prize(game, content.Reward)
    return OpenChestOutput(GachaChestActivationResult=OpenedChests(OpenedChests=contents))


@action("GachaChest.OpenExpiredItems")
def list_expired_chests(game: Game) -> ExpiredChestsOutput:
    taken = take_expired(game, lambda type_id: is_chest(game, type_id))
    expired = chest_data_of(game).ExpiredGachaChests
    for copy in taken:
        expired.append(draw_content(game, copy.TypeId))
    return ExpiredChestsOutput(ExpiredGcItems=list(expired), RemovedBmItems=taken)


@action("GachaChest.Remove", RemoveChestInput)
def remove_expired_chests(game: Game, sent: RemoveChestInput) -> None:
    """Removes one chest or all chests from the list of chests that expired before the player opened them."""
    purchase_data = game.data.ClanPurchaseData
    if sent.RemoveAll:
        if purchase_data:
            purchase_data.ExpiredGachaChests = []
        return
    chest = purchase_data.ExpiredGachaChests.find(Id=sent.ChestId) if purchase_data else None
    if chest is None:
        raise Refusal(CHEST_NOT_FOUND, "Such chest not found")
    purchase_data.ExpiredGachaChests.remove(chest)
