"""Makes the state as large as that of a player who has played for years, for measurements."""

from __future__ import annotations

from ..game import Game
from ..records.enums import ObjectTypeId

TEXT = ("The convoy left the northern gate at dawn and should reach the tower before the storm. "
        "Keep two columns in reserve and send word when the radar shows movement. ")


# The numbers of messages, players and pieces of road that are added to a game. They test the client with a very large
# game.
MESSAGES, PLAYERS, ROADS = 16_000, 6_000, 300
# The ids of the added players begin with this number.
FIRST_PLAYER_ID = 10_000


def make_big(game: Game) -> None:
    """Makes a new game as large as after years of play, so that tests can measure how fast the client handles it. Adds
    thousands of messages and players, and some hundred pieces of road. This code uses the short names of saved
    games."""
    now = game.clock.now()
    mail = game.data.MessageData
    first = mail.NextMessageId
    # "h" is the header of a message: its id, and that it was read. "b" is the body: the type, the time, the sender, the
    # receiver and the text.
    messages = [
        {"h": {"i": number, "v": 1, "r": 1},
         "b": {"t": 10, "a": now - (20_000 - number) * 600_000, "f": 1002, "u": game.user.Id,
               "x": TEXT[number % 80:]}}
        for number in range(first, first + MESSAGES)]
    mail.data["m"].extend(messages)
    mail.NextMessageId = first + len(messages)
    mail.MessagesCountByGroup[0].Count += len(messages)

    # The added players are copies of the first player, with their own id ("i"), names and position ("m").
    note = game.state.UserNotes[0]
    game.state.UserNotes += [
        {**note, "i": number, "s": f"um{number}", "n": f"Player {number}", "a": f"Base {number}",
         "m": {"x": number % 997, "y": number % 991}}
        for number in range(FIRST_PLAYER_ID, FIRST_PLAYER_ID + PLAYERS)]

    # Fills the base with pieces of road. "i" is the id of a piece, "t" its type, "c" its level and "gi" its position.
    buildings = game.data.Sector.SectorScene.data["o"]
    first = max(building["i"] for building in buildings) + 1
    buildings += [
        {"i": number, "t": ObjectTypeId.BuildingIdRoad01, "c": {"l": 1}, "bi": {"b": 0},
         "gi": {"x": number % 50, "y": number // 50, "s": 0}}
        for number in range(first, first + ROADS)]
