"""Tests that the other players stay interesting for months."""

from __future__ import annotations

import unittest

import gameserver.commands  # noqa: F401  These modules load all records that a world can contain.
from gameserver.notes import user_note
from gameserver.players.others import defenders, resources_of_player, rob_player
from gameserver.records.enums import ObjectTypeId
from gameserver.sector.economy import TITANITE
from gameserver.simulation import bring_up_to_date
from gameserver.times import DAY_MS
from tests.test_random_requests import ServerHere

ELEPHANT = ObjectTypeId.ArmoredUnit4
STRONGEST = 1002  # This neighbour has level 25.


class NeighboursOfGrownPlayersTest(unittest.TestCase):
    def test_neighbours_are_a_match_for_grown_players_only(self) -> None:
        game = ServerHere().game
        neighbour = user_note(game, STRONGEST)
        for own_level, elephants, titanite in (1, 0, 10_000), (12, 0, 10_000), (20, 51, 16_400), (40, 219, 26_900):
            with self.subTest(own_level):
                game.data.Account.Level = own_level
                self.assertEqual(defenders(game, neighbour).get(ELEPHANT, 0), elephants)
                self.assertEqual(resources_of_player(game, neighbour)[TITANITE], titanite)
        for _ in range(2):  # What was robbed is replaced within a day.
            self.assertEqual(rob_player(game, neighbour, room=100_000)[TITANITE], titanite / 2)
            self.assertEqual(resources_of_player(game, neighbour)[TITANITE], titanite / 2)
            game.clock.set(game.now + DAY_MS)
            bring_up_to_date(game)
