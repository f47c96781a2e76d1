"""The content bundles. Each is a folder in sandbox/bundles, which is packed when the client asks for it."""

from __future__ import annotations

from io import BytesIO
from pathlib import Path
from zipfile import ZIP_DEFLATED, ZipFile

from .records.bundles import VersionedManifest

FOLDER = Path(__file__).parent.parent / "bundles"
PICTURES = Path(__file__).parent.parent / "pictures"
SUFFIX = "linux"


def find_bundle(manifest: VersionedManifest, path: str) -> bytes | None:
    """Returns a bundle that the manifest names, or None."""
    for bundle in manifest.Bundles:
        if path == f"{bundle.Version}/{bundle.Name}.{SUFFIX}.zip":
            return pack(FOLDER / bundle.Name)
    return None


def find_picture(name: str) -> bytes | None:
    """Returns a picture that the news show, or None if there is no such file."""
    file = next((each for each in PICTURES.iterdir() if each.name == name), None)
    return file.read_bytes() if file else None


def pack(folder: Path) -> bytes:
    archive = BytesIO()
    with ZipFile(archive, "w", ZIP_DEFLATED) as bundle:
        for file in sorted(folder.rglob("*")):
            if file.is_file():
                bundle.write(file, file.relative_to(folder))
    return archive.getvalue()
