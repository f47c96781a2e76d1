"""Flat drawings made of polygons with smooth edges. Also reads and writes picture files."""
import ctypes
import functools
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


def put(under, over, x, y):
    """Puts one picture on another one. (x, y) is the position of its upper left corner."""
    x, y = round(x), round(y)
    top, left = max(0, -y), max(0, -x)
    over = over[top:len(under) - y, left:under.shape[1] - x].astype(float)
    part = under[y + top:y + top + len(over), x + left:x + left + over.shape[1]]
    a, b = over[..., 3:] / 255, part[..., 3:] / 255
    alpha = a + b * (1 - a)
    color = (over[..., :3] * a + part[..., :3] * b * (1 - a)) / np.maximum(alpha, 1e-6)
    part[...] = np.concatenate([color, alpha * 255], 2)


def spread(values, radius, turns=2):
    """Makes a picture softer."""
    for axis in (0, 1):
        for _ in range(turns):
            total = np.cumsum(np.concatenate([np.repeat(np.take(values, [0], axis), radius + 1, axis), values,
                                              np.repeat(np.take(values, [-1], axis), radius, axis)], axis), axis)
            count, size = values.shape[axis], 2 * radius + 1
            values = (np.take(total, np.arange(size, size + count), axis) - np.take(total, np.arange(count), axis)) / size
    return values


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


@functools.cache
def jpeg_library():
    found = ctypes.CDLL('libturbojpeg.so.0')
    for name in ('tjInitCompress', 'tjInitDecompress'):
        getattr(found, name).restype = ctypes.c_void_p
    return found


def jpeg(pixels, quality=81):
    """Returns the content of a JPEG file for a picture with opacity. Its lower half contains the opacity: 0 is transparent, and
    128 is opaque, because dark values need less space. Such a file is much smaller than a PNG file if the picture is large
    and has many colours."""
    height, width = pixels.shape[:2]
    opacity = np.repeat((pixels[..., 3:] / 255 * 128).astype(np.uint8), 3, 2)
    both = np.ascontiguousarray(np.concatenate([pixels[..., :3], opacity]))
    library, data, size = jpeg_library(), ctypes.c_void_p(), ctypes.c_ulong()
    writer = ctypes.c_void_p(library.tjInitCompress())
    rgb, half_color, exact = 0, 2, 4096
    if library.tjCompress2(writer, both.ctypes.data_as(ctypes.c_void_p), width, 0, 2 * height, rgb, ctypes.byref(data), ctypes.byref(size),
                           half_color, quality, exact):
        raise RuntimeError('the picture could not be written as JPEG')
    found = ctypes.string_at(data, size.value)
    library.tjFree(data)
    library.tjDestroy(writer)
    return found


def read_jpeg(data):
    """Reads a file that was written by `jpeg`."""
    library, width, height = jpeg_library(), ctypes.c_int(), ctypes.c_int()
    reader = ctypes.c_void_p(library.tjInitDecompress())
    other = [ctypes.byref(ctypes.c_int()) for _ in range(2)]
    library.tjDecompressHeader3(reader, data, ctypes.c_ulong(len(data)), ctypes.byref(width), ctypes.byref(height), *other)
    both = np.zeros((height.value, width.value, 3), np.uint8)
    library.tjDecompress2(reader, data, ctypes.c_ulong(len(data)), both.ctypes.data_as(ctypes.c_void_p), width, 0, height, 0, 4096)
    library.tjDestroy(reader)
    color, opacity = np.split(both, 2)
    return np.concatenate([color, np.clip((opacity[..., :1].astype(int) - 3) * 255 // 122, 0, 255).astype(np.uint8)], 2)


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
