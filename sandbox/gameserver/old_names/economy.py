"""The former name of `sector/economy.py`."""

from .sector.economy import URANIUM, sector_rates  # noqa: F401
