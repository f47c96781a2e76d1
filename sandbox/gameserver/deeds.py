"""What fights count for in the player's quests."""

from __future__ import annotations

from typing import Any, Callable

from .game import Game
from .records.enums import MarchOrderId

IN_PROGRESS, COMPLETED = 5, 9
RAIDS_WON = 300006


def fulfil(game: Game, is_met: Callable[[dict[str, Any]], bool]) -> None:
    """Each condition of an open quest that is met by now; a quest is done with its last one."""
    for state in game.data.QuestData.OpenedStates.raw:
        if state.get("s") != IN_PROGRESS:
            continue
        for condition in state.get("c") or ():
            if condition.get("s") != COMPLETED and is_met(condition):
                condition["s"] = COMPLETED
                if all(each.get("s") == COMPLETED for each in state["c"]):
                    state["s"] = COMPLETED


def raid_won(game: Game, location: dict[str, Any]) -> None:
    data = game.data.RaidData

    def is_met(condition: dict[str, Any]) -> bool:
        wanted, periodic = condition.get("o"), condition.get("pq")
        if periodic is not None and periodic["q"]["p"] == RAIDS_WON:
            periodic["b"] = periodic.get("b", 0) + 1
            return periodic["b"] >= periodic["q"]["c"]
        if wanted is None:
            return False
        if "y" in wanted:
            done = data.get("s", {}).get("s", {}).get(str(wanted["y"]), {}).get("s", 0)
            return done >= wanted.get("p", 0)
        return "l" in wanted and location["l"] >= wanted["l"]

    fulfil(game, is_met)


def robbed(game: Game, is_won: bool) -> None:
    def is_met(condition: dict[str, Any]) -> bool:
        battle = condition.get("f")
        if battle is None or battle.get("o") != MarchOrderId.Robbery or (battle.get("s") and not is_won):
            return False
        battle["c"] = battle.get("c", 0) + 1
        return battle["c"] >= battle.get("i", 1)

    fulfil(game, is_met)
