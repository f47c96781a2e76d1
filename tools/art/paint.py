"""Flat drawings made of polygons with smooth edges. Also reads and writes picture files."""
import math
import pathlib
import struct
import zlib

import numpy as np

RESOURCES = pathlib.Path(__file__).parent.parent.parent / 'data/Resources'
FINE = 3  # each pixel is the average of FINE * FINE smaller ones


def shade(color, by):
    return tuple(c * by for c in color)


def smaller(pixels, fine):
    """Reduces a picture with opacity. Each pixel becomes the average of `fine` * `fine` pixels."""
    height, width = (size // fine for size in pixels.shape[:2])
    parts = pixels.reshape(height, fine, width, fine, 4)
    alpha = parts[..., 3:].mean((1, 3))
    color = (parts[..., :3] * parts[..., 3:]).mean((1, 3)) / np.maximum(alpha, 1e-6)
    return np.round(np.concatenate([color, alpha], 2).clip(0, 255)).astype(np.uint8)


def png(pixels, density=100):
    """Returns the content of a PNG file. `pixels` contains rows of red, green, blue and optionally opacity. `density`
    is the number of pixels per unit of the world."""
    height, width, parts = pixels.shape
    # Smooth pictures become smaller if only the differences to the pixel on the left or above are stored.
    ways = []
    whole = pixels.astype(np.int16)
    for number in range(3):
        other = np.zeros_like(whole)
        if number == 1:
            other[:, 1:] = whole[:, :-1]
        elif number == 2:
            other[1:] = whole[:-1]
        way = np.full((height, 1 + width * parts), number, np.uint8)
        way[:, 1:] = ((whole - other) & 255).reshape(height, -1)
        ways.append(zlib.compress(way.tobytes(), 9))
    chunk = lambda kind, data: struct.pack('>I', len(data)) + kind + data + struct.pack('>I', zlib.crc32(kind + data))
    return (b'\x89PNG\r\n\x1a\n' + chunk(b'IHDR', struct.pack('>IIBBBBB', width, height, 8, 6 if parts == 4 else 2, 0, 0, 0)) +
            chunk(b'pHYs', struct.pack('>IIB', round(density), round(density), 1)) + chunk(b'IDAT', min(ways, key=len)) +
            chunk(b'IEND', b''))


def read_png(data):
    """Reads a PNG file that was written by `png`."""
    width, height = struct.unpack('>II', data[16:24])
    parts, packed, at = 4 if data[25] == 6 else 3, b'', 8
    while at < len(data):
        size = struct.unpack('>I', data[at:at + 4])[0]
        if data[at + 4:at + 8] == b'IDAT':
            packed += data[at + 8:at + 8 + size]
        at += size + 12
    rows = np.frombuffer(zlib.decompress(packed), np.uint8).reshape(height, -1)
    pixels = rows[:, 1:].reshape(height, width, parts)
    return pixels if rows[0, 0] == 0 else np.add.accumulate(pixels, 1 if rows[0, 0] == 1 else 0, dtype=np.uint8)


class Picture:
    def __init__(self, width, height, unit=1, floor=0):
        """`unit` is the number of pixels per unit of length. `floor` is the distance between the origin and the lower
        edge."""
        self.width, self.height, self.unit = width, height, unit
        self.x, self.y = width / 2, height - floor
        self.fine = np.zeros((height * FINE, width * FINE, 4), np.uint8)

    def at(self, x, y, z=0):
        """Converts a point of the world to pixels. x points to the lower right, y to the lower left and z up."""
        return (self.x + (x - y) * 0.866 * self.unit, self.y + ((x + y) * 0.5 - z) * self.unit)

    def fill(self, points, color):
        points = [(x * FINE, y * FINE) for x, y in points]
        pixel = [min(255, max(0, round(c))) for c in color] + [255]
        top, bottom = (f(y for _, y in points) for f in (min, max))
        for row in range(max(0, math.floor(top)), min(self.height * FINE, math.ceil(bottom))):
            y, crossings = row + 0.5, []
            for (x1, y1), (x2, y2) in zip(points, points[1:] + points[:1]):
                if (y1 <= y) != (y2 <= y):
                    crossings.append(x1 + (y - y1) * (x2 - x1) / (y2 - y1))
            crossings.sort()
            for start, end in zip(crossings[::2], crossings[1::2]):
                start, end = max(0, round(start)), min(self.width * FINE, round(end))
                if end > start:
                    self.fine[row, start:end] = pixel

    def fill_row(self, edge, y, color, height=1):
        """Fills one row of a symmetric shape whose rows have different colours. `edge` returns the distance between the
        shape and the sides of the picture at a height."""
        low = y + height
        self.fill([(edge(y), y), (self.width - edge(y), y), (self.width - edge(low), low), (edge(low), low)], color)

    def pixels(self):
        parts = self.fine.reshape(self.height, FINE, self.width, FINE, 4).astype(np.int32).sum((1, 3))
        count = parts[..., 3:] // 255
        return np.where(count > 0, np.concatenate([parts[..., :3] // np.maximum(count, 1), parts[..., 3:] // FINE ** 2], 2),
                        0).astype(np.uint8)
