"""Skins of the player's base, permanent and temporary ones."""

from __future__ import annotations

from math import ceil

from ..configuration import amounts
from ..errors import CANNOT_USE_ITEM, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..heroes.powers import start_effect
from ..quests.events import skin_discount
from ..records.common import NO_SKIN
from ..records.market import ActivateTemporarySkinInput, ActivateTemporarySkinOutput, SectorSkinType
from ..sector.bonuses import update_bonuses
from ..sector.economy import charge_player
from .effects import FROM_TEMPORARY_SKIN
from .registry import action, refreshing_action


def skin_type(game: Game, type_id: int) -> SectorSkinType:
    kind = game.configuration.data.SectorSkinTypes.find(Id=type_id)
    if kind is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such skin")
    return kind


@action("BuyCitySkin", int)
def buy_skin(game: Game, type_id: int) -> None:
    kind, skins_data = skin_type(game, type_id), game.data.CitySkinsData
    if kind.Price is None or type_id in skins_data.PurchasedSkinTypeIds:
        raise Refusal(CANNOT_USE_ITEM, "This skin is not for sale")
    charge_player(game, [float(ceil(amount * (100 - skin_discount(game)) / 100)) for amount in amounts(kind.Price)])
    skins_data.PurchasedSkinTypeIds.append(type_id)


@action("SelectCitySkin", int)
def select_skin(game: Game, type_id: int) -> None:
    skins_data = game.data.CitySkinsData
    if type_id != NO_SKIN and type_id not in skins_data.PurchasedSkinTypeIds:
        raise Refusal(CANNOT_USE_ITEM, "The player does not have this skin")
    skins_data.CurrentSkinTypeId = type_id


@refreshing_action("TemporarySkinManager.ActivateTempSkin", ActivateTemporarySkinInput)
def activate_temporary_skin(game: Game, sent: ActivateTemporarySkinInput) -> ActivateTemporarySkinOutput:
    """Uses up one of the player's temporary skins. It changes the look of the base and starts effects. The player's
    ordinary skin returns when the temporary one ends. Only one temporary skin can be active."""
    temporary = game.data.CitySkinsData.TemporarySectorSkinData
    box = temporary and temporary.SkinBoxes.get(sent.SkinTemplateId)
    if not box or temporary.CurrentActiveSkin:
        raise Refusal(CANNOT_USE_ITEM, "Temp skin not found")
    box.Count -= 1
    if not box.Count:
        del temporary.SkinBoxes[sent.SkinTemplateId]
    skin = temporary.CurrentActiveSkin = box.Skin
    temporary.LastActivationTime = game.now
    temporary.PreviousActiveOrdinarySkinId = game.data.CitySkinsData.CurrentSkinTypeId
    game.data.CitySkinsData.CurrentSkinTypeId = NO_SKIN  # The base has no ordinary skin for now.
    started = [start_effect(game, info, skin.SkinEffectInfo.TimeSeconds, FROM_TEMPORARY_SKIN)
               for info in [skin.SkinEffectInfo, *skin.AdditionalEffectInfos]]
    update_bonuses(game, game.now)
    return ActivateTemporarySkinOutput(ActivatedEffects=started)
