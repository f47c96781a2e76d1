"""Ratings. All but those of tournaments rank the players by their levels, and the alliances by their influence."""

from __future__ import annotations

from typing import Any

from .. import tournaments
from ..alliances import influence
from ..game import Game
from ..records.envelope import FindAlliancesInput, RatingTopInput, TournamentsRatingsInput
from .notes import own_note
from .registry import query

ALLIANCE_RATINGS = range(10, 16)
INFLUENCE, TERRITORY = 14, 15
# Where the ids of ratings of leagues begin.
ALLIANCE_LEAGUES = 2_000_000_000


def ranking(game: Game, rating_type: int = 1) -> list[dict]:
    if rating_type in ALLIANCE_RATINGS:
        points = influence(game)
    else:
        points = {note["i"]: 12 * note.get("l", 0) ** 2 for note in game.state["userNotes"]}
        points[game.user.Id] = 12 * game.data.Account.Level ** 2
    return [{"u": each, "p": points[each]} for each in sorted(points, key=lambda each: -points[each])]


def standing(game: Game, user_id: int) -> dict[str, Any]:
    """The same in each rating and period. Places count from 0."""
    for place, row in enumerate(ranking(game)):
        if row["u"] == user_id:
            rating = {"o": row["p"], "a": place, "n": row["p"], "e": place, "p": row["p"], "l": place}
            return {key: rating for key in "adrbf"}
    return {}


def prizes(rating_type: int) -> list[dict]:
    """For the first two places."""
    return [{"r": {"g": rating_type * 100}}, {"r": {"g": rating_type * 10}}]


@query("Rating.GetTop", RatingTopInput)
def get_top(game: Game, sent: RatingTopInput) -> dict[str, Any]:
    rows = ranking(game, sent.RatingType)
    ids = [row["u"] for row in rows]
    start = ids.index(sent.EntityId) + 1 if sent.EntityId in ids else 0
    shown = rows[start:start + sent.Count]
    notes, key = ("allianceNotes", "a") if sent.RatingType in ALLIANCE_RATINGS else ("userNotes", "u")
    return {"t": shown, "p": start + 1,
            key: [note for note in game.state[notes] if any(row["u"] == note["i"] for row in shown)]}


@query("Rating.GetUserRatingsWithPosition", int)
def get_user_ratings(game: Game, user_id: int) -> dict[str, Any]:
    return standing(game, user_id)


@query("Rating.GetPrizes", int)
def get_prizes(game: Game, rating_type: int) -> dict[str, Any]:
    return {"t": rating_type, "p": prizes(rating_type)}


@query("Rating.GetPrizes2", list)
def get_all_prizes(game: Game, rating_types: list[int]) -> list[dict]:
    return [{"t": each, "p": prizes(each)} for each in rating_types]


@query("Rating.GetTournamentRatingBonuses", int)
def get_tournament_prizes(game: Game, prototype_id: int) -> dict[str, Any]:
    """The same in each league."""
    return {"lrb": next((quest.get("lrb", []) for quest in game.world.quests() if quest["i"] == prototype_id), [])}


@query("Rating.GetUsersTournamentRating", TournamentsRatingsInput)
def get_tournament_players(game: Game, sent: TournamentsRatingsInput) -> dict[str, Any]:
    rating = str(sent.PrototypeId * 100 + sent.League)
    rows = tournaments.ranking(game, sent.PrototypeId, sent.League)
    return {"t": {rating: {"t": rows[:sent.Count]}}, "u": game.state["userNotes"]}


@query("Rating.GetAllianceUsersTournamentRating", TournamentsRatingsInput)
def get_tournament_members(game: Game, sent: TournamentsRatingsInput) -> dict[str, Any]:
    members = [note for note in [*game.state["userNotes"], own_note(game)] if note.get("x") == sent.AllianceId]
    rating = str(sent.PrototypeId * 1_000_000 + sent.AllianceId)
    return {"t": {rating: {"t": [row for row in tournaments.ranking(game, sent.PrototypeId)
                                 if any(row["u"] == note["i"] for note in members)]}},
            "u": members}


@query("Rating.GetUserGroupsTournamentRating", TournamentsRatingsInput)
def get_group(game: Game, sent: TournamentsRatingsInput) -> dict[str, Any]:
    rows = tournaments.ranking(game, sent.PrototypeId, sent.League)
    return {"t": {str(sent.PrototypeId * 1000 + sent.League): {"t": rows[:sent.Count]}},
            "u": game.state["userNotes"]}


@query("Rating.GetSuperLeagueTournamentRating", TournamentsRatingsInput)
def get_super_league(game: Game, sent: TournamentsRatingsInput) -> dict[str, Any]:
    rows = tournaments.ranking(game, sent.PrototypeId)
    return {"t": {str(sent.PrototypeId * 1000): {"t": rows[:sent.Count]}}, "u": game.state["userNotes"]}


@query("Rating.GetAlliancesTournamentRating", TournamentsRatingsInput)
def get_alliances_league(game: Game, sent: TournamentsRatingsInput) -> dict[str, Any]:
    rating = ALLIANCE_LEAGUES + sent.PrototypeId * 100 + sent.League
    rows = tournaments.alliance_ranking(game, sent.PrototypeId)
    return {"t": {str(rating): {"t": rows[:sent.Count]}}, "a": game.state["allianceNotes"]}


@query("Rating.FindAlliance", dict)
def find_alliance(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    """With its neighbours."""
    rows = ranking(game, INFLUENCE)
    place = next((place for place, row in enumerate(rows) if row["u"] == sent.get("a")), 0)
    start = max(place - sent.get("c", 0), 0)
    top = {"t": rows[start:place + sent.get("c", 0) + 1], "p": start}
    return {"t": {str(INFLUENCE): top, str(TERRITORY): top}, "a": game.state["allianceNotes"]}


@query("Rating.FindAlliances", FindAlliancesInput)
def find_alliances(game: Game, sent: FindAlliancesInput) -> dict[str, Any]:
    """Those with the text in their name, with the places they have among all."""
    wanted, start = (sent.Name or "").lower(), max(sent.IndexFrom, 0)
    notes = {note["i"]: note for note in game.state["allianceNotes"] if wanted in str(note.get("a") or "").lower()
             or sent.WithShortNames and wanted in str(note.get("s") or "").lower()}
    found = [(place, row) for place, row in enumerate(ranking(game, INFLUENCE)) if row["u"] in notes]
    found = found[start:start + max(sent.MaxCount, 0)]
    top = {"t": [row for _, row in found], "p": start, "i": [place for place, _ in found]}
    return {"t": {str(INFLUENCE): top, str(TERRITORY): top}, "a": [notes[row["u"]] for _, row in found]}


@query("Rating.GetNextPageAlliancesInTournamentRating", dict)
def get_tournament_alliances(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    """All are in one league, and fit on a page."""
    return {"t": ranking(game, INFLUENCE) if sent.get("l") == 1 and "a" not in sent else []}


@query("FindAllianceInTournamentByName", dict)
def find_tournament_alliance(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    alliance = game.state["alliance"]
    return {"i": {str(alliance["i"]): 1} if str(sent.get("n")).lower() in str(alliance.get("n") or "").lower() else {}}


@query("Tournament.GetCvCLeaguesDistribution", dict)
def get_leagues(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    return {"n": {"1": 1, "2": 0}}


@query("Rating.GetCvCSummary", dict)
def get_summary(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    alliance = game.state["alliance"]["i"]
    return {"r": [{"u": alliance, "p": 100}], "t": [{"a": alliance, "c": [2, 3], "s": [2, 1]}]} if sent.get("l") == 1 else {"r": []}


@query("GetCvCTournamentTableRecord", dict)
def get_record(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    return {"r": {"a": sent.get("a"), "c": [2, 3], "s": [2, 1]}}
