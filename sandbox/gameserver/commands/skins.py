"""Looks of the player's base: those that are bought for good, and those that last for a while."""

from __future__ import annotations

from typing import Any

from ..configuration import amounts
from ..economy import charge
from ..errors import CANNOT_USE_ITEM, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..records.market import SectorSkinType
from ..records.player import CitySkinsData, EffectData
from ..times import SECOND_MS, TICKS_PER_MS
from .heroes import ACTIVE
from .registry import action, refreshing_action

NO_SKIN = -1
FROM_TEMPORARY_SKIN = 4


def skins(game: Game) -> CitySkinsData:
    if game.data.CitySkinsData is None:
        game.data.CitySkinsData = CitySkinsData(PurchasedSkinTypeIds=[], CurrentSkinTypeId=NO_SKIN)
    return game.data.CitySkinsData


def skin_type(game: Game, type_id: int) -> SectorSkinType:
    kind = game.configuration.data.SectorSkinTypes.find(Id=type_id)
    if kind is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such skin")
    return kind


@action("BuyCitySkin", int)
def buy(game: Game, type_id: int) -> None:
    kind, own = skin_type(game, type_id), skins(game)
    if kind.Price is None or type_id in own.PurchasedSkinTypeIds:
        raise Refusal(CANNOT_USE_ITEM, "This skin is not for sale")
    charge(game, amounts(kind.Price))
    own.PurchasedSkinTypeIds.append(type_id)


@action("SelectCitySkin", int)
def select(game: Game, type_id: int) -> None:
    own = skins(game)
    if type_id != NO_SKIN and type_id not in own.PurchasedSkinTypeIds:
        raise Refusal(CANNOT_USE_ITEM, "The player does not have this skin")
    own.CurrentSkinTypeId = type_id


@refreshing_action("TemporarySkinManager.ActivateTempSkin", dict)
def activate(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    temporary = skins(game).TemporarySectorSkinData
    box = temporary and (temporary.get("s") or {}).get(str(sent.get("i")))
    if not box or temporary.get("c"):
        raise Refusal(CANNOT_USE_ITEM, "Temp skin not found")
    box["c"] -= 1
    if not box["c"]:
        del temporary["s"][str(sent["i"])]
    skin, now = box["s"], game.data.NormalizationTime
    temporary.update(c=skin, a=now, o=skins(game).CurrentSkinTypeId)
    if game.data.EffectData is None:
        game.data.EffectData = EffectData(NextObjectId=1)
    data, effects = game.data.EffectData, []
    for info in [skin["c"], *skin.get("e", [])]:
        length = int(skin["c"]["d"] * SECOND_MS)
        effects.append({"o": game.user.Id, "z": game.user.Id, "t": info["e"], "s": FROM_TEMPORARY_SKIN, "a": {
            "s": ACTIVE, "i": data.NextObjectId, "d": now + length, "v": info.get("p"), "c": 0,
            "l": length * TICKS_PER_MS}})
        data.NextObjectId += 1
        data.EffectItems.append(effects[-1])
    return {"e": effects}
