"""How many members play each day, what they get for it, and their missions."""

from __future__ import annotations

from typing import Iterator

from ..alliances import note_visits, own_alliance
from ..errors import OBJECT_NOT_FOUND, UNKNOWN, Refusal
from ..game import Game
from ..missions import own_view
from ..records.alliance import GiveAllianceActivityBonusInput, UserAllianceMissionStateInput
from ..records.configuration import UserPrize
from ..rewards import give_prize
from ..times import DAY_MS
from ..works import Work, source
from .registry import action, query

DAYS_KEPT = 30


@source
def days(game: Game) -> Iterator[Work]:
    """At midnight a day is closed, and the next one begins."""
    if game.data.AllianceData.AllianceId is None:
        return
    activity = own_alliance(game).AllianceData.ActivityData
    if activity and activity["h"]:
        yield activity["h"][-1]["d"] + DAY_MS, next_day


def next_day(game: Game, now: int) -> None:
    note_visits(game, now)
    alliance = own_alliance(game).AllianceData
    history, size = alliance.ActivityData["h"], len(alliance.MembershipData.Members)
    history[-1].update(c=1, s=size)
    history.append({"d": history[-1]["d"] + DAY_MS, "s": size, "a": 0, "c": 0})
    del history[:-DAYS_KEPT]
    alliance.Revision += 1


@action("AllianceActivityManager.GiveBonus", GiveAllianceActivityBonusInput)
def give_bonus(game: Game, sent: GiveAllianceActivityBonusInput) -> None:
    """That of yesterday, once."""
    activity, day = own_alliance(game).AllianceData.ActivityData, sent.BonusFromDay and sent.BonusFromDay.data
    yesterday = game.data.NormalizationTime // DAY_MS * DAY_MS - DAY_MS
    if not day or day["d"] != yesterday or not activity or day not in activity["h"]:
        raise Refusal(OBJECT_NOT_FOUND, "No active awards found.")
    own = game.data.AllianceData.ActivityData or {}
    if own.get("b", {}).get("d", 0) >= yesterday:
        raise Refusal(UNKNOWN, "Reward has already been claimed.")
    earned = [bonus for bonus in game.configuration.data.AllianceActivity["b"]
              if bonus["a"] <= day["a"] and bonus["s"] <= day["s"]]
    if not earned:
        raise Refusal(OBJECT_NOT_FOUND, "No active awards found.")
    give_prize(game, UserPrize(max(earned, key=lambda bonus: (bonus["a"], bonus["s"]))["p"]))
    game.data.AllianceData.ActivityData = {"b": day}


@query("AllianceMission.SetUserAllianceMissionState", UserAllianceMissionStateInput)
def note_mission(game: Game, sent: UserAllianceMissionStateInput) -> None:
    own_view(game, sent.AllianceId, sent.MissionId)["s"] = sent.State
