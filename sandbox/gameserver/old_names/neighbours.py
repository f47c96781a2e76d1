"""The former name of `players/neighbours.py`."""

from .players.neighbours import play  # noqa: F401
