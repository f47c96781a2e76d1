"""Tests that each module of the server can be imported first."""

import ast
import unittest
from graphlib import CycleError, TopologicalSorter
from importlib.util import resolve_name
from pathlib import Path
from typing import Iterator

from tests.client import FOLDER


def module_name(path: Path) -> str:
    return ".".join(path.relative_to(FOLDER).with_suffix("").parts).removesuffix(".__init__")


PATHS = {module_name(path): path for path in Path(FOLDER, "gameserver").rglob("*.py")}


def imported_modules(name: str) -> Iterator[str]:
    """Yields the modules that the module `name` imports. This includes imports that only its type hints need."""
    package = name if PATHS[name].stem == "__init__" else name.rpartition(".")[0]
    for node in ast.walk(ast.parse(PATHS[name].read_text(encoding="utf-8"))):
        if not isinstance(node, ast.ImportFrom) or not node.level:
            continue
        source = resolve_name("." * node.level + (node.module or ""), package)
        for target in {f"{source}.{each.name}" if f"{source}.{each.name}" in PATHS else source for each in node.names}:
            yield target
            folder = target.rpartition(".")[0]  # Python imports the folder of a module before the module.
            if not f"{name}.".startswith(f"{folder}."):
                yield folder


class ImportsTest(unittest.TestCase):
    def test_no_modules_import_each_other(self) -> None:
        try:
            TopologicalSorter({name: set(imported_modules(name)) for name in PATHS}).prepare()
        except CycleError as error:
            self.fail(f"These modules import each other: {' -> '.join(error.args[1])}")
