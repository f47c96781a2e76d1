"""The former name of `heroes/finds.py`."""

from .heroes.finds import is_gone  # noqa: F401
