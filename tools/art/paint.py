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


def few_colors(pixels, count=256):
    """Returns a picture with opacity that has only `count` colours. The difference is hardly visible, but the file is only a
    third as large."""
    height, width = pixels.shape[:2]
    flat = pixels.reshape(-1, 4).astype(int)
    flat[flat[:, 3] == 0] = 0

    def similar(flat):
        """Groups similar colours. Returns the group of each pixel, the sizes of the groups, and their average colours."""
        _, which, often = np.unique((flat >> 2) @ (1 << 18, 1 << 12, 1 << 6, 1), return_inverse=True, return_counts=True)
        colors = np.stack([np.bincount(which, part) / often for part in flat.T], 1)
        colors[:, :3] *= colors[:, 3:] / 255  # the colours of transparent pixels matter less
        return which, often, colors

    # Divide the colours where they differ most. The average of each part is one of the new colours.
    _, often, colors = similar(flat)
    weight = np.sqrt(often)
    spread = lambda part: np.ptp(colors[part], 0).max() * weight[part].sum() ** 0.5
    parts = [(0, np.arange(len(often)))]
    while len(parts) < min(count, len(often)):
        _, part = parts.pop(max(range(len(parts)), key=lambda i: parts[i][0]))
        part = part[np.argsort(colors[part, np.ptp(colors[part], 0).argmax()], kind='stable')]
        total = np.cumsum(weight[part])
        middle = min(np.searchsorted(total, total[-1] / 2) + 1, len(part) - 1)
        parts += [(spread(half), half) for half in (part[:middle], part[middle:])]
    chosen = np.stack([np.average(colors[part], 0, weight[part]) for _, part in parts])
    nearest = lambda colors: ((chosen ** 2).sum(1) - 2 * colors @ chosen.T).argmin(1)
    for _ in range(6):
        near = nearest(colors)
        total = np.maximum(np.bincount(near, weight, len(chosen)), 1e-6)
        chosen = np.stack([np.bincount(near, weight * part, len(chosen)) / total for part in colors.T], 1)
    # Mix neighbouring colours in a fine pattern, so that there are no visible steps between them.
    order = np.array([[0, 8, 2, 10], [12, 4, 14, 6], [3, 11, 1, 9], [15, 7, 13, 5]]) / 2 - 3.75
    rows, columns = np.indices((height, width)) % 4
    is_solid = flat[:, 3:] == 255
    flat[:, :3] = np.clip(np.round(flat[:, :3] + order[rows, columns].reshape(-1, 1) * is_solid), 0, 255)
    which, _, colors = similar(flat)
    near = nearest(colors)
    chosen[:, :3] *= 255 / np.maximum(chosen[:, 3:], 1)
    return np.round(chosen.clip(0, 255)).astype(np.uint8)[near][which].reshape(pixels.shape)


def png(pixels, density=100):
    """Returns the content of a PNG file. `pixels` contains rows of red, green, blue and optionally opacity. `density`
    is the number of pixels per unit of the world."""
    height, width, parts = pixels.shape
    chunk = lambda kind, data: struct.pack('>I', len(data)) + kind + data + struct.pack('>I', zlib.crc32(kind + data))

    def packed(pixels, way=0):
        rows = np.full((height, 1 + pixels[0].size), way, np.uint8)
        rows[:, 1:] = pixels.reshape(height, -1)
        return chunk(b'IDAT', zlib.compress(rows.tobytes(), 9))

    # Smooth pictures become smaller if only the differences to the pixel on the left or above are stored.
    left, above = pixels.copy(), pixels.copy()
    left[:, 1:] -= pixels[:, :-1]
    above[1:] -= pixels[:-1]
    kind, data = 6 if parts == 4 else 2, min((packed(rows, way) for way, rows in enumerate((pixels, left, above))), key=len)
    if parts == 4:
        # Pictures with few colours contain a list of them.
        colors, numbers = np.unique(np.ascontiguousarray(pixels).view('>u4'), return_inverse=True)
        if len(colors) <= 256:
            colors = colors.astype('>u4').view(np.uint8).reshape(-1, 4)
            listed = (chunk(b'PLTE', colors[:, :3].tobytes()) + chunk(b'tRNS', colors[:, 3].tobytes()) +
                      packed(numbers.astype(np.uint8).reshape(height, width)))
            kind, data = min((kind, data), (3, listed), key=lambda each: len(each[1]))
    return (b'\x89PNG\r\n\x1a\n' + chunk(b'IHDR', struct.pack('>IIBBBBB', width, height, 8, kind, 0, 0, 0)) +
            chunk(b'pHYs', struct.pack('>IIB', round(density), round(density), 1)) + data + chunk(b'IEND', b''))


def read_png(data):
    """Reads a PNG file that was written by `png`."""
    width, height = struct.unpack('>II', data[16:24])
    chunks, at = {}, 8
    while at < len(data):
        size = struct.unpack('>I', data[at:at + 4])[0]
        chunks[data[at + 4:at + 8]] = np.frombuffer(data[at + 8:at + 8 + size], np.uint8)
        at += size + 12
    rows = np.frombuffer(zlib.decompress(chunks[b'IDAT']), np.uint8).reshape(height, -1)
    if b'PLTE' in chunks:
        return np.concatenate([chunks[b'PLTE'].reshape(-1, 3), chunks[b'tRNS'][:, None]], 1)[rows[:, 1:]]
    pixels = rows[:, 1:].reshape(height, width, -1)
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
