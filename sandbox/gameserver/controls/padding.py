"""Makes the state as large as that of a player who has played for years, for measurements."""

from __future__ import annotations

from ..game import Game
from ..records.enums import ObjectTypeId

TEXT = ("The convoy left the northern gate at dawn and should reach the tower before the storm. "
        "Keep two columns in reserve and send word when the radar shows movement. ")


def make_big(game: Game) -> None:
    """Adds thousands of messages, players and decorations."""
    now = game.clock.now()
    mail = game.data.MessageData
    first = mail.NextMesssageId
    messages = [
        {"h": {"i": number, "v": 1, "r": 1},
         "b": {"t": 10, "a": now - (20_000 - number) * 600_000, "f": 1002, "u": game.user.Id,
               "x": TEXT[number % 80:]}}
        for number in range(first, first + 16_000)]
    mail.data["m"].extend(messages)
    mail.NextMesssageId = first + len(messages)
    counter = mail.MessagesCountByGroup[0]
    counter.Count += len(messages)

    note = game.state.UserNotes[0]
    game.state.UserNotes += [
        {**note, "i": number, "s": f"um{number}", "n": f"Player {number}", "a": f"Base {number}",
         "m": {"x": number % 997, "y": number % 991}}
        for number in range(10_000, 16_000)]

    buildings = game.data.Sector.SectorScene.data["o"]
    first = max(building["i"] for building in buildings) + 1
    buildings += [
        {"i": number, "t": ObjectTypeId.BuildingIdRoad01, "c": {"l": 1}, "bi": {"b": 0},
         "gi": {"x": number % 50, "y": number // 50, "s": 0}}
        for number in range(first, first + 300)]
