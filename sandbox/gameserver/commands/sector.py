"""How the player's base is called and shown."""

from __future__ import annotations

from ..errors import INVALID_SECTOR_NAME, OBJECT_NOT_FOUND, UNKNOWN, Refusal
from ..game import Game
from ..records.envelope import AvatarInput, BuildingIdInput, CheckNameOutput, CountryInput
from .registry import action, query

LONGEST_NAME = 28


@query("CheckUserNameNotTaken", str)
def check_name(game: Game, name: str) -> CheckNameOutput:
    taken = any(note.get("a") == name for note in game.state["userNotes"]
                if note["i"] != game.user.Id)
    return CheckNameOutput(InvalidName=not name.strip(), Taken=taken,
                           AlternativeNames=[f"{name} {number}" for number in (2, 3)]
                           if taken else [])


@action("SetSectorName", str)
def set_name(game: Game, name: str) -> None:
    if not name.strip():
        raise Refusal(INVALID_SECTOR_NAME, "Invalid sector name")
    game.data.Sector.Name = name[:LONGEST_NAME]


@action("SetAvatar", AvatarInput)
def set_avatar(game: Game, sent: AvatarInput) -> None:
    game.data.Sector.Avatar = sent.AvatarId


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
