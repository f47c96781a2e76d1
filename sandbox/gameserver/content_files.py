"""Reads the JSON files of the content, and finds the place of a mistake in them."""

from __future__ import annotations

import json
import os
from typing import Any, NamedTuple

from .fields import ContentError, Keys, Mistake

LABELS = ("Id", "QuestId", "TypeId", "GroupId", "Name")  # Messages name an object by the first of these that it has.


class ContentFile(NamedTuple):
    name: str
    content: Any


def read_file(path: str) -> ContentFile:
    """Reads a JSON file with content of the game. Raises ValueError if the file isn't JSON, or if an
    object in it has two members with the same name."""
    name = os.path.basename(path)
    with open(path, encoding="utf-8") as file:
        try:
            return ContentFile(name, json.load(file, object_pairs_hook=object_without_repetition))
        except json.JSONDecodeError as error:
            raise ValueError(f"{name}, line {error.lineno}: {error.msg}.") from None
        except ContentError as error:
            _, text = error.mistakes[0]
            raise ValueError(f"{name}: {text}") from None


def object_without_repetition(pairs: list[tuple[str, Any]]) -> dict[str, Any]:
    """Returns an object of a JSON file. Raises ContentError if two of its members have the same name, because Python
    would keep only the last one."""
    content = dict(pairs)
    if len(content) < len(pairs):
        names = [name for name, _ in pairs]
        repeated = next(name for name in names if names.count(name) > 1)
        beginning = json.dumps(dict(pairs[:1]), ensure_ascii=False)[1:40].removesuffix("}")
        raise ContentError(((), f"The object that begins with {beginning} has the member {repeated} twice."))
    return content


def describe(files: list[ContentFile], mistake: Mistake) -> str:
    """Returns a sentence with the mistake and its place: the file, and the path in it. In `files`, a file comes before
    those that it changes."""
    keys, text = mistake
    for file in files:
        if place := find_place(file.content, keys):
            return f"{file.name}, {place}: {text}"
    return f"{files[-1].name}, {'.'.join(map(str, keys))}: {text}"


def find_place(content: Any, keys: Keys) -> str | None:
    """Returns the place of a value in a form that people can read, such as "Quests[Id 51].Bonuses", or None if the
    content doesn't have these keys. Things in lists are named by their id or name, if they have one."""
    place = ""
    for key in keys:
        if isinstance(content, list):
            content = content[int(key)]
            names = [name for name in LABELS if name in content] if isinstance(content, dict) else []
            place += f"[{names[0]} {content[names[0]]}]" if names else f"[{key}]"
        elif isinstance(content, dict) and isinstance(key, str):
            if key not in content:
                return None
            content = content[key]
            place += f".{key}"
        else:
            # Tables are written as one list for each column, see rows_of_columns(). `key` is the number of a row. A row
            # isn't an object in the file, so the remaining keys are only added to the text.
            place += f"[{key}]"
            content = None
    return place.removeprefix(".")
