"""The flags of alliances' cities, for which they fight in a tournament."""

from __future__ import annotations

from .game import Game
from .marches import location_note
from .records.battles import AllianceCityBattleFlagResult
from .records.cities import AllianceCityCooloffData, AllianceCityFlag, AllianceCityTournamentData, LocationCityData
from .records.social import LocationNote
from .times import HOUR_MS

PEACE_HOURS = 4


def set_flags(game: Game, city: LocationNote, flags: list[AllianceCityFlag]) -> None:
    """The player's alliance has them in its own record, too."""
    city.CityInfo.TournamentFlags = flags
    city.Revision += 1
    if city.Id == own_city(game):
        own = LocationCityData(game.state["city"])
        if own.TournamentData is None:
            own.TournamentData = AllianceCityTournamentData()
        own.TournamentData.TournamentFlags = flags


def own_city(game: Game) -> int | None:
    held = game.alliance.AllianceData.AllianceCityData
    return held.AllianceCityId if held else None


def snatch(game: Game, city: LocationNote, time: int) -> AllianceCityBattleFlagResult | None:
    """Who wins at another alliance's city takes its flags home. Gives what the report tells of it."""
    flags, own = list(city.CityInfo.TournamentFlags), location_note(game, -(own_city(game) or 0))
    peace = city.CityInfo.CooloffData
    if own is None or not flags or peace and (peace.NextAttackAvaliableTime or 0) > time:
        return None
    set_flags(game, own, [*own.CityInfo.TournamentFlags, *flags])
    set_flags(game, city, [])
    city.CityInfo.CooloffData = AllianceCityCooloffData(NextAttackAvaliableTime=time + PEACE_HOURS * HOUR_MS)
    return AllianceCityBattleFlagResult(
        AttackerAllianceId=game.alliance.AllianceId, TournamentId=flags[0].TournamentId, FlagsSnatched=flags)
