"""Troops and permanent improvements from the black market."""

from __future__ import annotations

from math import ceil
from typing import Any

from ..configuration import amounts, no_resources, resources_of
from ..errors import (
    CONTACTS_LIMIT_REACHED, DRAWINGS_ARE_SOLD_OUT, EXPERIENCE_IS_NOT_SOLD, FULL_CARAVANS, LEADERS_ARE_SOLD_OUT,
    LEVEL_IS_REACHED, LOW_LEVEL_FOR_OFFER, OBJECT_TYPE_NOT_FOUND, TROOPS_ARE_SOLD_OUT, UNKNOWN_CARAVANS_BOOST,
    UNKNOWN_CONTACTS_BOOST, WRONG_TROOPS_COUNT, Refusal)
from ..game import Game
from ..market.prices import in_gold, market_price
from ..quests.rewards import add_drawing_part, add_experience, add_skill_points
from ..records.answers import PriceOutput
from ..records.configuration import SceneObjectType
from ..records.market import BuyOfferInput, ExtraFavoriteUsersBoostType, KindOfBoostInput
from ..records.settings import UserContactSettings
from ..sector.bonuses import update_bonuses
from ..sector.economy import CRYSTALS, charge_player
from ..simulation import add_troops
from .registry import action


@action("BlackMarket.Buy", BuyOfferInput)
def buy_offer(game: Game, sent: BuyOfferInput) -> PriceOutput:
    """Sells troops, or one part of a drawing. `sent.Number` is the number of troops, or the index of the part. Strategy
    troops, which make other troops stronger, have their own daily limit, and the player needs a minimum level for
    them."""
    kind = game.configuration.types.get(sent.TypeId)
    if kind is not None and kind.DrawingInfo:
        return buy_part(game, kind, sent.Number)
    market = game.configuration.data.BlackMarketData
    bought = game.data.BlackMarketData
    offer = market.TroopsTypes.find(TroopsTypeId=sent.TypeId)
    if offer is None or offer.SaleProhibited:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "Not for sale")
    are_strategy_troops = game.configuration.types[sent.TypeId].TroopsInfo.SupportParameters is not None
    if are_strategy_troops and game.data.Account.Level < market.StrategyTroopsMinimalUserLevel:
        raise Refusal(LOW_LEVEL_FOR_OFFER, "Too low user level to buy offer")
    if are_strategy_troops and bought.StrategyTroopsPurchasesCount >= market.StrategyTroopsPurchasesDailyLimit:
        raise Refusal(LEADERS_ARE_SOLD_OUT, "Daily limit of purchased strategy troops is reached")
    if not are_strategy_troops and bought.TroopsPurchasesCount >= market.TroopsPurchasesDailyLimit:
        raise Refusal(TROOPS_ARE_SOLD_OUT, "Daily limit of purchased troops is reached")
    if not offer.MinCount <= sent.Number <= offer.MaxCount:
        raise Refusal(WRONG_TROOPS_COUNT, "Invalid troops count set")
    cost = market_price(offer, sent.Number)
    charge_player(game, cost)
    add_troops(game, sent.TypeId, sent.Number, is_bought=True)
    if are_strategy_troops:
        bought.StrategyTroopsPurchasesCount += 1
    else:
        bought.TroopsPurchasesCount += 1
    return PriceOutput(Price=resources_of(cost))


def buy_part(game: Game, kind: SceneObjectType, part: int) -> PriceOutput:
    """Buys one part of a drawing. Some technologies need all parts of a drawing. The player can buy only a few parts in
    a day."""
    bought = game.data.BlackMarketData
    if not 0 <= part < kind.DrawingInfo.PartsCount:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "Wrong part number")
    if bought.DrawingsPurchasesCount >= game.configuration.data.BlackMarketData.DrawingsPurchasesDailyLimit:
        raise Refusal(DRAWINGS_ARE_SOLD_OUT, "Daily limit of purchased drawings is reached")
    charge_player(game, amounts(kind.DrawingInfo.PricePerPart))
    add_drawing_part(game, kind.Id, part, 1)
    bought.DrawingsPurchasesCount += 1
    return PriceOutput(Price=kind.DrawingInfo.PricePerPart)


@action("BlackMarket.BuyCaravansCapacity", KindOfBoostInput)
def raise_caravan_capacity(game: Game, sent: KindOfBoostInput) -> None:
    """Sells a boost that lets each caravan carry more. Boosts add up until the maximum is reached."""
    boost = game.configuration.data.BlackMarketData.CaravansCapacityBoosts.find(TypeId=sent.BoostId)
    if boost is None:
        raise Refusal(UNKNOWN_CARAVANS_BOOST, "Invalid caravans boost id")
    construction = game.data.ConstructionData
    maximum = game.configuration.data.KnownUsersData.MaxCaravansCapacityBoost
    current_boost = construction.CaravanCapacityPercentBoost
    if current_boost >= maximum:
        raise Refusal(FULL_CARAVANS, "Maximum boost reached")
    charge_player(game, amounts(boost.Price))
    construction.CaravanCapacityPercentBoost = min(current_boost + boost.BoostValue, maximum)
    update_bonuses(game, game.now)


def contacts_boost(game: Game, sent: KindOfBoostInput) -> ExtraFavoriteUsersBoostType:
    boost = game.configuration.data.BlackMarketData.ExtraFavoriteUsersBoosts.find(TypeId=sent.BoostId)
    if boost is None:
        raise Refusal(UNKNOWN_CONTACTS_BOOST, "Invalid BoostId.")
    return boost


@action("BlackMarket.BuyExtraFavoriteUsers", KindOfBoostInput)
def add_room_for_favorites(game: Game, sent: KindOfBoostInput) -> None:
    """Sells places for more favorite players, up to a maximum."""
    boost, data = contacts_boost(game, sent), game.data.KnownUsersData
    bought = data.ExtraFavoriteUsersCount or 0
    maximum = game.configuration.data.KnownUsersData.MaxExtraFavoriteUsersLimit or 0
    if bought >= maximum:
        raise Refusal(CONTACTS_LIMIT_REACHED, "Maximum extra favorite users reached")
    charge_player(game, amounts(boost.Price))
    data.ExtraFavoriteUsersCount = min(bought + boost.BoostValue, maximum)


@action("UserContactManager.BuyExtensionCells", KindOfBoostInput)
def add_contact_cells(game: Game, sent: KindOfBoostInput) -> None:
    """Sells cells, which are places for more players in the list of contacts."""
    boost = contacts_boost(game, sent)
    rules = game.settings("user_contact_settings:", UserContactSettings)
    data = game.data.KnownUsersData.ContactData
    room = rules.MaxCellsLimit - rules.BaseCells - data.ExtensionCells
    if room <= 0:
        raise Refusal(CONTACTS_LIMIT_REACHED, "Max extra favorite users reached.")
    charge_player(game, amounts(boost.Price))
    data.ExtensionCells += min(boost.BoostValue, room)


@action("BlackMarket.BuyExperience", int)
def buy_level(game: Game, level: int) -> dict[str, Any]:
    """Buys the experience that the player lacks for `level`, which must be the next level. The setting
    saleable_experience_max_count limits how much is sold at once. Returns the price in gold as `Item1`, and the
    experience as `Item2`."""
    account = game.data.Account
    thresholds = game.configuration.data.UserLevelData.PointsForLevel.raw

    def setting(name: str) -> float:
        return float(game.setting(f"saleable_experience_{name}:") or 0)

    if account.Level >= min(setting("max_level") or len(thresholds), len(thresholds)):
        raise Refusal(EXPERIENCE_IS_NOT_SOLD, "Saleable experience max level reached")
    if level != account.Level + 1:
        raise Refusal(LEVEL_IS_REACHED, "Level is already reached")
    points = int(min(thresholds[account.Level] - account.Experience, setting("max_count")))
    cost = ceil(max(points * setting("crystal_price"), setting("min_price")) / 10) * 10  # rounded up to tens
    charge_player(game, in_gold(cost))
    add_experience(game, points)
    return {"Item1": cost, "Item2": points}


@action("BlackMarket.BuySkillPoints", int)
def buy_skill_points(game: Game, count: int) -> None:
    """Sells skill points for crystals. Refuses the request if they have no price, because then they aren't for sale."""
    if count < 1:
        raise Refusal(WRONG_TROOPS_COUNT, "Cannot buy this many at once")
    price_of_one = game.configuration.data.BlackMarketData.SkillPointBlackCrystalPrice
    if not price_of_one:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "Not for sale")
    cost = no_resources()
    cost[CRYSTALS] = price_of_one * count
    charge_player(game, cost)
    add_skill_points(game, count)
