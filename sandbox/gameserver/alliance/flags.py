"""The flags in the cities of alliances. In some tournaments, the alliances take them from each other."""

from __future__ import annotations

from random import Random
from typing import Iterator

from ..army.armies import unit_staying_at
from ..fields import Items
from ..game import Game
from ..notes import alliance_note, location_note, target_id
from ..records.alliance import AllianceTacticsData, AllianceTacticsEffect, TacticsEffectsBonuses
from ..records.battles import AllianceCityBattleFlagResult
from ..records.cities import (
    AllianceCityCooloffData, AllianceCityFlag, AllianceCityFlagLocation, AllianceCityTournamentData)
from ..records.configuration import AllianceTacticsBonuses
from ..records.quests import Quest, QuestCompletionTournament, QuestState
from ..records.settings import AllianceCityFlagSettings
from ..records.social import AllianceNote, LocationNote
from ..timed_events import TimedEvent, background_event_source
from ..times import HOUR_MS
from .wars import prizes_of

PEACE_HOURS = 4  # how long a city that has lost its flags is safe
LEAGUE, VALUE = 1, 10.0  # All flags have the same league and value.
KIND = 100  # the type of statistics that marks a tournament for flags


def set_flags(game: Game, city: LocationNote, flags: list[AllianceCityFlag]) -> None:
    """Changes which flags are in an alliance's city. For the city of the player's alliance, this also changes the
    record that only its members get."""
    city.CityInfo.TournamentFlags = flags
    city.Revision += 1
    if city.Id == id_of_own_city(game):
        own_city_data = game.state.City
        if own_city_data.TournamentData is None:
            own_city_data.TournamentData = AllianceCityTournamentData()
        own_city_data.TournamentData.TournamentFlags = flags
    update_flag_places(game)


def update_flag_places(game: Game) -> None:
    """Updates the list that says which other cities have flags of the player's alliance now."""
    own_city_id = id_of_own_city(game)
    flag_locations = []
    for city in cities_by_alliance(game).values():
        own_flags = [flag for flag in city.CityInfo.TournamentFlags if flag.OwnerCityId == own_city_id]
        if city.Id != own_city_id:
            flag_locations += [AllianceCityFlagLocation(
                TournamentId=flag.TournamentId, CurrentLocationCityId=city.Id,
                CurrentLocationAllianceId=city.CityInfo.AllianceId) for flag in own_flags]
    tournament_data = game.state.City.TournamentData if own_city_id else None
    if tournament_data is not None:
        tournament_data.TournamentFlagsLocations = flag_locations


def id_of_own_city(game: Game) -> int | None:
    city_data = game.alliance.AllianceData.AllianceCityData
    return city_data.AllianceCityId if city_data else None


def own_city_note(game: Game) -> LocationNote | None:
    """Returns the city of the player's alliance as everybody sees it, or None if the alliance has no city."""
    city_id = id_of_own_city(game)
    return location_note(game, target_id(city_id)) if city_id else None


def can_take_flags(city: LocationNote, own_city_location: LocationNote, time: int) -> bool:
    """Returns true if the player's alliance can take the flags of another city now. After a city has lost its flags,
    nobody can take new flags from it for some hours. Exception: if the city has the flag of the player's own alliance,
    the player's alliance can take all flags at any time."""
    if any(flag.OwnerCityId == own_city_location.Id for flag in city.CityInfo.TournamentFlags):
        return True
    cooloff = city.CityInfo.CooloffData
    return cooloff is None or (cooloff.NextAttackAvailableTime or 0) <= time


def capture_flags(game: Game, city: LocationNote, time: int) -> AllianceCityBattleFlagResult | None:
    """Takes all flags from another alliance's city to the city of the player's alliance. After that, nobody can take
    flags from the other city for some hours. Returns the result for the battle report, or None if no flags were
    taken."""
    flags = list(city.CityInfo.TournamentFlags)
    own_city_location = own_city_note(game)
    if own_city_location is None or not flags:
        return None
    if not can_take_flags(city, own_city_location, time):
        return None
    set_flags(game, own_city_location, [*own_city_location.CityInfo.TournamentFlags, *flags])
    set_flags(game, city, flags=[])
    city.CityInfo.CooloffData = AllianceCityCooloffData(NextAttackAvailableTime=time + PEACE_HOURS * HOUR_MS)
    return AllianceCityBattleFlagResult(
        AttackerAllianceId=game.alliance.AllianceId, TournamentId=flags[0].TournamentId, FlagsSnatched=flags)


def lose_own_flag(game: Game, random: Random) -> str | None:
    """In a tournament for flags, alliances take the flags from each other's cities. Moves the flag of the player's
    alliance from its city to the city of another alliance, which is chosen at random. Returns the name of this
    alliance. Returns None if the flag stays where it is: if troops of the player guard the city, if another alliance
    already has the flag, or if no other alliance has a city."""
    own_city_location = own_city_note(game)
    other_cities = [city for alliance_id, city in cities_by_alliance(game).items()
                    if alliance_id != game.alliance.AllianceId]
    if own_city_location is None or not has_own_flag(own_city_location) or not other_cities:
        return None
    if unit_staying_at(game, target_id(own_city_location.Id)) is not None:
        return None
    city = random.choice(other_cities)
    flags = list(own_city_location.CityInfo.TournamentFlags)
    lost = [flag for flag in flags if flag.OwnerCityId == own_city_location.Id]
    set_flags(game, own_city_location, [flag for flag in flags if flag.OwnerCityId != own_city_location.Id])
    set_flags(game, city, [*city.CityInfo.TournamentFlags, *lost])
    winner = alliance_note(game, city.CityInfo.AllianceId)
    return winner.Name if winner else None


def flag_tournament_settings(game: Game) -> AllianceCityFlagSettings:
    return game.settings("flag_tournament_settings:", AllianceCityFlagSettings)


def has_own_flag(city: LocationNote) -> bool:
    """Returns true if an alliance's own flag is in its city."""
    return any(flag.OwnerCityId == city.Id for flag in city.CityInfo.TournamentFlags)


def cities_by_alliance(game: Game) -> dict[int, LocationNote]:
    """Returns the city of each alliance by the id of the alliance."""
    return {city.CityInfo.AllianceId: city for city in game.locations
            if city.CityInfo and city.CityInfo.AllianceId is not None}


def flag_points(game: Game) -> dict[int, int]:
    """Returns the points of each alliance with a city. The flags in its city give the points. An alliance that has its
    own flag gets a bonus."""
    share = 1 + flag_tournament_settings(game).OwnFlagKeepingBonusPercent / 100
    return {alliance_id: int(sum(flag.Points for flag in city.CityInfo.TournamentFlags)
                             * (share if has_own_flag(city) else 1))
            for alliance_id, city in cities_by_alliance(game).items()}


def reset_flags(game: Game, prototype_id: int) -> None:
    """Puts the flag of each alliance back into its city, because another tournament begins."""
    for alliance_id, city in cities_by_alliance(game).items():
        city.CityInfo.TournamentIdToLeague[prototype_id] = LEAGUE
        set_flags(game, city, [AllianceCityFlag(OwnerAllianceId=alliance_id, OwnerCityId=city.Id, League=LEAGUE,
                                                TournamentId=prototype_id, Points=VALUE)])


def alliances_by_points(points: dict[int, int]) -> list[int]:
    """Returns the ids of the alliances, with the best one first."""
    return sorted(points, key=lambda alliance_id: -points[alliance_id])


def update_place_by_flags(game: Game, standing: QuestCompletionTournament) -> bool:
    """Updates the place and the points of an alliance in a tournament for flags. `standing` has the result that the
    player sees. Usually this is the result of the player's present alliance. But only alliances with a city take part.
    If the player has left the alliance, or the new alliance has no city, `standing` continues to show the former
    alliance. Returns true if something has changed."""
    points, own_alliance_id = flag_points(game), game.data.AllianceData.AllianceId
    alliance_id = own_alliance_id if own_alliance_id in points else standing.AllianceId
    if alliance_id not in points:
        return False
    place = alliances_by_points(points).index(alliance_id)
    new_standing = alliance_id, place, points[alliance_id]
    has_changed = new_standing != (standing.AllianceId, standing.AllianceRatingPosition, standing.AllianceOverallPoints)
    standing.AllianceId, standing.AllianceRatingPosition, standing.AllianceOverallPoints = new_standing
    return has_changed


def reward_alliances(game: Game, state: QuestState, quest: Quest, now: int) -> None:
    """Ends a tournament for flags. Records the final result of the player's alliance in `state`. As a prize, each
    alliance may use some tactics effects: buffs, which help the alliance itself, and debuffs, which harm others. Their
    number depends on the alliance's place. An alliance without points wins none. An alliance whose own flag is in its
    city may use additional buffs."""
    standing, points = state.Completions[0].Tournament, flag_points(game)
    for place, alliance_id in enumerate(alliances_by_points(points)):
        has_kept_flag = has_own_flag(cities_by_alliance(game)[alliance_id])
        if alliance_id == standing.AllianceId:
            standing.AllianceRatingPosition = place
            standing.AllianceOverallPoints = points[alliance_id]
            standing.AllianceOverallTag = int(has_kept_flag)  # The client shows whether the alliance has kept its flag.
        prizes = [prize for scale in quest.TournamentAllianceRatingBonuses for prize in prizes_of(scale, place)]
        won_effects = prizes[0].AllianceTacticsBonuses if prizes and points[alliance_id] > 0 else None
        won_effects = won_effects or AllianceTacticsBonuses()
        own_flag_bonuses = flag_tournament_settings(game).KeepingOwnFlagBonuses
        extra_buffs = own_flag_bonuses.BuffsCount if has_kept_flag and own_flag_bonuses else 0
        grant_tactics(game, alliance_id, TacticsEffectsBonuses(
            TournamentPrototypeId=state.PrototypeId, League=standing.AllianceLeague,
            BuffsCount=won_effects.BuffsCount + extra_buffs, DebuffsCount=won_effects.DebuffsCount,
            MaxDebuffsNumber=won_effects.MaxDebuffsNumber,
            ExpirationDate=now + int(flag_tournament_settings(game).BonusesDurationHours * HOUR_MS)))


@background_event_source
def tactics_ends(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which effects of tactics expire. They are removed then, because the number of effects is
    limited."""
    for alliance in game.alliances:
        ends = [effect.ToTime for effect in alliance.ActiveTacticsEffects if effect.ToTime is not None]
        if ends:
            yield min(ends), lambda game, now, alliance=alliance: end_tactics_effects(game, alliance, now)


def end_tactics_effects(game: Game, alliance: AllianceNote, now: int) -> None:
    """Removes the expired tactics effects from an alliance. For the player's alliance, this also changes the record
    that only its members get."""

    def lasting(effects: Items) -> list[AllianceTacticsEffect]:
        return [effect for effect in effects if effect.ToTime is None or effect.ToTime > now]

    alliance.ActiveTacticsEffects = lasting(alliance.ActiveTacticsEffects)
    alliance.Revision += 1
    alliance_data = game.alliance.AllianceData
    if alliance.Id == game.alliance.AllianceId and alliance_data.TacticsData:
        alliance_data.TacticsData.ActiveEffects = lasting(alliance_data.TacticsData.ActiveEffects)
        alliance_data.Revision += 1


def grant_tactics(game: Game, alliance_id: int, bonus: TacticsEffectsBonuses) -> None:
    """Gives an alliance a tactics bonus, which it has won in a tournament. The bonus says how many tactics effects the
    alliance may use. It replaces the former bonus. For the player's alliance, this also changes the record that only
    its members get."""
    alliance = alliance_note(game, alliance_id)
    if alliance is not None:
        alliance.ActiveTacticsBonuses = [bonus]
        alliance.Revision += 1
    if alliance_id == game.alliance.AllianceId:
        data = game.alliance.AllianceData
        data.TacticsData = data.TacticsData or AllianceTacticsData()
        data.TacticsData.PrototypeIds = [bonus.TournamentPrototypeId]
        data.TacticsData.EffectsBonuses = [bonus]
        data.Revision += 1
