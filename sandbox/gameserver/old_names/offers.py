"""The former name of `controls/offers.py`."""

from .controls.offers import offers  # noqa: F401
