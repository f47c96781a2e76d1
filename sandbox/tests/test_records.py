"""A mistake in the name of a record's member raises an error."""

import unittest

from gameserver.records.player import UserAccount


class RecordsTest(unittest.TestCase):
    def test_a_misspelled_member_is_an_error(self) -> None:
        account = UserAccount(Level=8)
        with self.assertRaises(AttributeError):
            account.Levle = 9
        with self.assertRaises(AttributeError):
            UserAccount(Levle=9)
        self.assertEqual(account.Level, 8)
