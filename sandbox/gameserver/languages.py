"""Translations of the texts in rules and quests, from the folder `texts`."""

from __future__ import annotations

from functools import cache
from pathlib import Path
from typing import Any

FOLDER = Path(__file__).parent.parent / "texts"


def texts_of(locale: str) -> dict[str, str]:
    """Returns the translations by their English texts. It is empty for English and for languages without
    translations."""
    return read_texts(locale[:2].lower())


@cache
def read_texts(language: str) -> dict[str, str]:
    """Returns the translations from the file of a language, or an empty dictionary if there is none. Skips lines without
    a translation, and comments, which begin with "//"."""
    file = FOLDER / language
    if not language.isalpha() or not file.is_file():
        return {}
    # In the file, \n stands for a line break.
    lines = [line.replace("\\n", "\n").partition("=") for line in file.read_text("utf-8").splitlines()]
    return {text: translation for text, _, translation in lines if translation and not text.startswith("//")}


def versions(text: str | None) -> set[str | None]:
    """Returns the English text and all its translations."""
    return {text, *(read_texts(file.name).get(text) for file in FOLDER.iterdir())} - {None}


@cache
def originals() -> dict[str, str]:
    """Returns the English texts by their translations into all languages."""
    return {translation: text for file in FOLDER.iterdir() for text, translation in read_texts(file.name).items()}


def translated_copy(value: Any, texts: dict[str, str]) -> Any:
    """Returns a copy of a value in which all texts with a translation are translated."""
    if isinstance(value, str):
        return texts.get(value, value)
    if isinstance(value, dict):
        return {key: translated_copy(each, texts) for key, each in value.items()}
    if isinstance(value, list):
        return [translated_copy(each, texts) for each in value]
    return value
