"""Accounts, saved games that wait, and the second world."""
