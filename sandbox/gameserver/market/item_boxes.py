"""The black-market items that the player has. Each type has a box, and items that expire have a date each."""

from __future__ import annotations

from typing import Callable

from ..errors import ITEM_NOT_HELD, ITEM_TYPE_NOT_FOUND, Refusal
from ..game import Game
from ..records.market import BlackMarketItem, UserBmiData
from ..records.player import BmiBox, UserClanPurchaseData
from ..times import SECOND_MS, TICKS_PER_MS


def item_type(game: Game, type_id: int) -> BlackMarketItem:
    item = game.configuration.data.BlackMarketData.Items.find(Id=type_id)
    if item is None:
        raise Refusal(ITEM_TYPE_NOT_FOUND, "Invalid item type")
    return item


def owned_count(game: Game, type_id: int) -> int:
    box = game.data.BlackMarketData.BoxesItems.get(type_id)
    if box is None:
        return 0
    return len(valid_dates(game, box)) if box.ExpiryDates.raw else box.Count


def add_items(game: Game, item: BlackMarketItem, count: int = 1) -> None:
    """Gives the player copies of an item. If the item expires, each copy has its own expiry date. Items with `PackData`
    aren't kept as items. They are packs of kits, and some levels of buildings cost such kits. So the player gets the
    kits at once."""
    if item.PackData:
        return add_kits(game, item.PackData.Type, item.PackData.ItemCount * count)
    boxes = game.data.BlackMarketData.BoxesItems
    box = boxes.get(item.Id) or BmiBox(Count=0)
    for _ in range(count):
        box.Count += 1
        if item.LifeTime is not None:
            expiry = game.now + item.LifeTime // TICKS_PER_MS
            box.ExpiryDates.append(expiry - expiry % SECOND_MS)
    boxes[item.Id] = box


def add_kits(game: Game, kind: int, count: int) -> None:
    """Adds kits, which some levels of buildings need besides resources."""
    kits = game.data.BlackMarketData.CountByBlackMarketPackType
    kits[kind] = kits.get(kind, 0) + count


def record_lent_items(game: Game, counts: dict[int, int]) -> None:
    """Records items that the player can use only until the subscription's period ends."""
    game.state.Lent = {str(type_id): count for type_id, count in counts.items()}


def take_back_lent_items(game: Game) -> None:
    """Takes back the lent items that the player hasn't used."""
    lent = game.state.Lent
    game.state.Lent = None
    for type_id, count in lent.items():
        take_items(game, int(type_id), min(owned_count(game, int(type_id)), count))


def take_items(game: Game, type_id: int, count: int) -> None:
    """Takes copies of an item from the player, beginning with those that expire first. Refuses the request if the
    player has too few. A subscription lends the player some copies, and takes back the unused ones at the end of its
    period. The player always uses lent copies first, so `Lent` is reduced here."""
    if count < 0 or owned_count(game, type_id) < count:
        raise Refusal(ITEM_NOT_HELD, "There is no item with such id")
    if count < 1:
        return
    lent_counts = game.state.Lent
    if str(type_id) in lent_counts:
        lent_counts[str(type_id)] = max(lent_counts[str(type_id)] - count, 0)
    boxes = game.data.BlackMarketData.BoxesItems
    box = boxes.get(type_id)
    for date in sorted(valid_dates(game, box))[:count]:
        box.ExpiryDates.remove(date)
    box.Count -= count
    if box.Count < 1:
        del boxes[type_id]


def take_copy(game: Game, copy: UserBmiData) -> None:
    """Takes one copy of an item from the player, which the client identifies by its expiry date. Copies that don't
    expire have no date. Refuses the request if this copy has expired."""
    box = game.data.BlackMarketData.BoxesItems.get(copy.TypeId)
    if copy.ExpiryDate is None:
        return take_items(game, copy.TypeId, 1)
    if box is None or copy.ExpiryDate not in valid_dates(game, box):
        raise Refusal(ITEM_NOT_HELD, "There is no such item")
    box.ExpiryDates.remove(copy.ExpiryDate)
    box.Count -= 1
    if box.Count < 1:
        del game.data.BlackMarketData.BoxesItems[copy.TypeId]


def take_expired(game: Game, is_wanted: Callable[[int], bool] = lambda type_id: True) -> list[UserBmiData]:
    """Removes the expired copies of the player's items, and returns them. `is_wanted` chooses the types of items by
    their ids."""
    taken = []
    for type_id, box in game.data.BlackMarketData.BoxesItems.items():
        if not is_wanted(type_id):
            continue
        for date in box.ExpiryDates:
            if date <= game.now:
                taken.append(UserBmiData(TypeId=type_id, ExpiryDate=date))
        box.Count -= len(box.ExpiryDates) - len(valid_dates(game, box))
        if box.ExpiryDates.raw:  # Copies that don't expire have no dates.
            box.ExpiryDates = valid_dates(game, box)
    return taken


def keep_for_good(game: Game) -> None:
    """Removes the expiry dates of the player's items whose type no longer expires."""
    for item in game.configuration.data.BlackMarketData.Items:
        box = game.data.BlackMarketData.BoxesItems.get(item.Id)
        if box and box.ExpiryDates.raw and item.LifeTime is None:
            box.ExpiryDates = []


def valid_dates(game: Game, box: BmiBox) -> list[int]:
    return [date for date in box.ExpiryDates if date > game.now]


def chest_data_of(game: Game) -> UserClanPurchaseData:
    """Returns the record of the chests that the player got from allies. Creates it if the player hasn't got any yet.
    Without this record, the client ignores such chests."""
    if game.data.ClanPurchaseData is None:
        game.data.ClanPurchaseData = UserClanPurchaseData()
    return game.data.ClanPurchaseData
