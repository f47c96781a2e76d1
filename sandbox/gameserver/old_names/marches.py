"""The former name of `army/marches.py`."""

from .army.marches import is_deposit  # noqa: F401
