"""The name, the look and the size of the player's base."""

from __future__ import annotations

from itertools import count, islice

from ..configuration import amounts
from ..errors import (
    EXTENSION_NOT_FOUND, INVALID_AVATAR, INVALID_SECTOR_NAME, NO_ITEM_TO_RENAME, OBJECT_NOT_FOUND,
    OBJECT_TYPE_NOT_FOUND, SLOT_IS_BOUGHT, UNKNOWN, Refusal)
from ..game import Game
from ..market.item_boxes import item_type, owned_count, take_items
from ..market.prices import item_price
from ..notes import user_note
from ..players.others import equipment
from ..quests.deeds import complete_conditions
from ..records.answers import UserGameDataOutput
from ..records.belongings import UserCharacterData
from ..records.common import Resources
from ..records.configuration import SectorExtension, SectorSlotExtension
from ..records.envelope import (
    AvatarInput, BuildingIdInput, CharacterInput, CheckNameOutput, CountryInput, RenameInput, VisitInput)
from ..records.player import UserGameData
from ..sector.bonuses import update_bonuses
from ..sector.economy import charge_player
from .registry import action, query

LONGEST_NAME = 28
CHANGED_NAME = 1  # the code of this action in the condition of a quest
LONGEST_NAME_FOR_ITEM = 15
FORBIDDEN_CHARACTERS = {"#", "№"}

# The ids of the black-market items that pay for changes of the player's name, picture and character.
RENAMING = 900
CHANGING_AVATAR = 901
CHOOSING_CHARACTER = 902


@query("CheckUserNameNotTaken", str)
def check_name(game: Game, name: str) -> CheckNameOutput:
    names = {other_player.SectorName for other_player in game.players if other_player.Id != game.user.Id}
    others = (f"{name[:LONGEST_NAME_FOR_ITEM - 1 - len(str(number))].rstrip()} {number}" for number in count(2))
    return CheckNameOutput(InvalidName=not name.strip(), Taken=name in names,
                           AlternativeNames=islice((each for each in others if each not in names), 2)
                           if name in names else [])


@action("SetSectorName", str)
def set_name(game: Game, name: str) -> None:
    if not name.strip():
        raise Refusal(INVALID_SECTOR_NAME, "Invalid sector name")
    game.data.Sector.Name = name[:LONGEST_NAME]


@action("SetSectorNameForItem", RenameInput)
def set_name_for_item(game: Game, sent: RenameInput) -> None:
    """Changes the name of the player's base (`Sector`). The player pays with an item, or buys one. Completes a quest
    that asks for a new name."""
    name = sent.Name or ""
    if not name.strip() or len(name) > LONGEST_NAME_FOR_ITEM or set(name) & FORBIDDEN_CHARACTERS:
        raise Refusal(INVALID_SECTOR_NAME, "Invalid sector name")
    pay_with_item(game, RENAMING, sent.BuyBlackMarketItem)
    game.data.Sector.Name = name
    if complete_conditions(game, lambda wanted: wanted.ByServer is not None and wanted.ByServer.Code == CHANGED_NAME):
        game.refresh_client()


@action("SetAvatar", AvatarInput)
def set_avatar(game: Game, sent: AvatarInput) -> None:
    avatars = [str(avatar.Index) for avatar in game.configuration.data.AvatarInfosData]
    if sent.AvatarId not in avatars:
        raise Refusal(INVALID_AVATAR, "Invalid avatar")
    pay_with_item(game, CHANGING_AVATAR, sent.BuyBlackMarketItem)
    game.data.Sector.Avatar = sent.AvatarId


def pay_with_item(game: Game, type_id: int, buy: bool) -> None:
    """Uses an item that the player has, or buys it."""
    if buy:
        charge_player(game, item_price(item_type(game, type_id)))
    elif owned_count(game, type_id) < 1:
        raise Refusal(NO_ITEM_TO_RENAME, "User dont have item to rename sector")
    else:
        take_items(game, type_id, 1)


@action("SetRaceAndGender", int)
def set_character(game: Game, character_id: int) -> None:
    change_character(game, character_id, replaces_deleted_avatar=False)


@action("SetRaceAndGenderEx", CharacterInput)
def set_character_and_avatar(game: Game, sent: CharacterInput) -> None:
    change_character(game, sent.CharacterId, bool(sent.ChangeAvatarIfDeleted))


def change_character(game: Game, character_id: int, replaces_deleted_avatar: bool) -> None:
    """Changes the player's character, which gives the player bonuses. This uses up an item. Each avatar is for some
    characters. If the player's avatar isn't for the new character, another one replaces it."""
    if game.configuration.data.CharacterData.Characters.find(Id=character_id) is None:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "There is no such character")
    take_items(game, CHOOSING_CHARACTER, 1)
    game.data.CharacterData = UserCharacterData(TypeId=character_id)
    update_bonuses(game, game.now)

    avatars = game.configuration.data.AvatarInfosData
    avatar = game.data.Sector.Avatar
    # An avatar without a list of characters is for all characters. Like the client, prefer an avatar that lists the new
    # character.
    fitting_avatars = [str(each.Index) for each in avatars if character_id in (each.CharacterIds or [])]
    fitting_avatars += [str(each.Index) for each in avatars if not each.CharacterIds]
    # The player's avatar may be a picture that the game no longer has. The request says whether to replace it then.
    is_deleted = all(str(each.Index) != avatar for each in avatars)
    can_replace = replaces_deleted_avatar or not is_deleted
    if avatar not in fitting_avatars and can_replace:
        game.data.Sector.Avatar = fitting_avatars[0]


@query("VisitUser3", VisitInput)
def visit(game: Game, sent: VisitInput) -> UserGameDataOutput:
    """Returns what the player sees of another player's base (`Sector`). The server doesn't know its buildings, so the
    player sees the same buildings as in their own base."""
    other_player = user_note(game, sent.UserId)
    if other_player is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such player")
    sector = type(game.data.Sector)(dict(game.data.Sector.data), Name=other_player.SectorName)
    shown = UserGameData(Sector=sector, InventoryData=equipment(game, other_player))
    return UserGameDataOutput(UserId=other_player.Id, GameData=shown)


@action("SetCountryCode", CountryInput)
def set_country(game: Game, sent: CountryInput) -> None:
    codes = [country.Code for country in game.configuration.data.CountryInfosData]
    wanted = sent.Code and next(
        (code for code in codes if code.lower() == sent.Code.lower()), None)
    if sent.Code and wanted is None:
        raise Refusal(UNKNOWN, "Country with this code does not exist")
    game.data.Sector.CountryCode = wanted


@action("SceneManager.ResetBuildingCompleted", BuildingIdInput)
def reset_completed(game: Game, sent: BuildingIdInput) -> None:
    building = game.data.Sector.SectorScene.SceneObjects.find(Id=sent.BuildingId)
    if building is None:
        raise Refusal(OBJECT_NOT_FOUND, "Building with such id not found.")
    building.GraphicsInfo.ShowCompleted = False


@action("BuyExtension", SectorExtension)
def buy_extension(game: Game, sent: SectorExtension) -> Resources:
    """Makes the player's base (`Sector`) larger. The request names an extension by its size and price."""
    wanted = next((row for row in game.configuration.data.Extensions
                   if row.SideLength == sent.SideLength
                   and amounts(row.Price) == amounts(sent.Price)), None)
    if wanted is None:
        raise Refusal(EXTENSION_NOT_FOUND, "Could not find extension")
    charge_player(game, amounts(wanted.Price))
    scene = game.data.Sector.SectorScene
    scene.SizeX = scene.SizeY = wanted.SideLength
    return wanted.Price


@action("BuySlotExtension", SectorSlotExtension)
def buy_building_slots(game: Game, sent: SectorSlotExtension) -> Resources:
    """Buys a pack of slots for buildings. The price depends only on how many packs the player has bought before, and
    not on the pack."""
    sector, rules = game.data.Sector, game.configuration.data
    wanted = set(sent.SlotIds.raw)
    if not any(set(row.SlotIds.raw) == wanted for row in rules.SectorSlotExtensions):
        raise Refusal(EXTENSION_NOT_FOUND, "Could not find extension.")
    if wanted & set(sector.Slots.raw):
        raise Refusal(SLOT_IS_BOUGHT, "One or more slots from pack is bought already.")
    price = rules.SlotExtensionPrices[sector.TotalBoughtExtensionPacks].Resources
    charge_player(game, amounts(price))
    sector.TotalBoughtExtensionPacks += 1
    sector.Slots = [*sector.Slots, *sent.SlotIds]
    return price
