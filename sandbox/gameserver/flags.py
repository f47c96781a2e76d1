"""The flags of alliances' cities, for which they fight in a tournament."""

from __future__ import annotations

import json
from typing import Any

from .game import Game
from .marches import location_note
from .records.alliance import AllianceTacticsData, TacticsEffectsBonuses
from .records.battles import AllianceCityBattleFlagResult
from .records.cities import AllianceCityCooloffData, AllianceCityFlag, AllianceCityTournamentData, LocationCityData
from .records.quests import Quest, QuestState
from .records.social import LocationNote
from .times import HOUR_MS

PEACE_HOURS = 4
KIND = 100  # of the tournament, as others are about battles or buildings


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


def settings(game: Game) -> dict[str, Any]:
    return json.loads(game.setting("flag_tournament_settings:") or "{}")


def points(game: Game) -> dict[int, int]:
    """Of each alliance with a city: what the flags there are worth, and more as long as its own is among them."""
    share, found = 1 + settings(game).get("o", 0) / 100, {}
    for city in game.places:
        if city.CityInfo and city.CityInfo.AllianceId is not None:
            held = sum(flag.Points for flag in city.CityInfo.TournamentFlags)
            is_kept = any(flag.OwnerCityId == city.Id for flag in city.CityInfo.TournamentFlags)
            found[city.CityInfo.AllianceId] = int(held * share if is_kept else held)
    return found


def send_home(game: Game) -> None:
    """Another tournament begins with each flag in its own city."""
    cities = [city for city in game.places if city.CityInfo]
    flags = [flag for city in cities for flag in city.CityInfo.TournamentFlags]
    for city in cities:
        set_flags(game, city, [flag for flag in flags if flag.OwnerCityId == city.Id])


def reward(game: Game, state: QuestState, quest: Quest, now: int) -> None:
    """The places bring each alliance effects to use for some days."""
    standing, prizes = state.Completions[0].Tournament, list(quest.TournamentAllianceRatingBonuses)
    held = points(game)
    places = sorted(held, key=lambda alliance: -held[alliance])
    if standing.AllianceId in held:
        standing.AllianceRatingPosition = places.index(standing.AllianceId)
        standing.AllianceOverallPoints = held[standing.AllianceId]
    steps = sorted(prizes[0].Items.items(), key=lambda step: step[0]) if prizes else []
    for place, alliance_id in enumerate(places, 1):
        won = next((list(prize) for last, prize in steps if last >= place), [])
        if not won or not won[0].AllianceTacticsBonuses:
            continue
        effects = won[0].AllianceTacticsBonuses
        bonus = TacticsEffectsBonuses(
            TournamentPrototypeId=state.PrototypeId, League=standing.AllianceLeague, BuffsCount=effects.get("b", 0),
            DebuffsCount=effects.get("d", 0), MaxDebuffsNumber=effects.get("p"),
            ExpirationDate=now + int(settings(game).get("d", 0) * HOUR_MS))
        note = next((note for note in game.alliances if note.Id == alliance_id), None)
        if note is not None:
            note.ActiveTacticsBonuses = [bonus]
            note.Revision += 1
        if alliance_id == game.alliance.AllianceId:
            data = game.alliance.AllianceData
            data.TacticsData = data.TacticsData or AllianceTacticsData()
            data.TacticsData.PrototypeIds, data.TacticsData.EffectsBonuses = [state.PrototypeId], [bonus]
            data.Revision += 1
