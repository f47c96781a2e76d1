"""Tests that records refuse misspelled members, and that dates can be read again."""

import unittest

from gameserver.records.player import UserAccount
from gameserver.times import date_from_text, date_to_text


class RecordsTest(unittest.TestCase):
    def test_a_misspelled_member_is_an_error(self) -> None:
        account = UserAccount(Level=8)
        with self.assertRaises(AttributeError):
            account.Levle = 9
        with self.assertRaises(AttributeError):
            UserAccount(Levle=9)
        self.assertEqual(account.Level, 8)

    def test_dates_can_be_read_again(self) -> None:
        for milliseconds in -62_135_596_800_000, 0, 1_772_366_400_500:  # The first one is the client's empty date.
            self.assertEqual(date_from_text(date_to_text(milliseconds), 0), milliseconds)
