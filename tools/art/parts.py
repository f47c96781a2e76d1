"""Parts of buildings and troops."""
import math

import numpy as np

from .paint import shade
from .solid import Solid, plain, ribbed, tiled

STEEL, BRICK, SAND, OLIVE, BLUE, WHITE, DARK = ((138, 150, 164), (172, 98, 74), (204, 180, 136), (116, 128, 82),
                                                (78, 116, 172), (216, 218, 214), (78, 82, 90))
GOLD, RED, ASPHALT, GRASS, WOOD = (226, 180, 66), (178, 62, 50), (74, 77, 82), (96, 122, 70), (134, 98, 64)
PLASMA, CERAMIC = (168, 96, 226), (194, 202, 220)  # colours for things from the future
EMERALD = (24, 142, 84)  # the colour behind white crosses


class Building(Solid):
    """A building on a slot of the base. `level` is 0 for a small building, 1 for a larger one and 2 for the largest
    one. `size` enlarges the picture."""
    has_people = True
    has_standards = True  # false if the large flags are pictures of their own, because they wave

    def __init__(self, ground=(126, 128, 120), level=0, size=1.0):
        super().__init__(round(256 * size), round(236 * size), 32 * size, 70 * size)
        self.level = level
        self.chimneys = []  # the tops of the chimneys, from which smoke rises
        self.standards = []  # the places where large flags stand
        if ground:
            self.slab(-2, -2, 4, 4, 0, ground if callable(ground) else tiled(ground))

    def flag(self, x, y, z, h, color):
        self.mast(x, y, z, h)
        top = z + h
        for i, (low, high) in enumerate(((0, 0.03), (0.03, -0.02), (-0.02, 0.04))):
            a, b = x + i * 0.22, x + i * 0.22 + 0.22
            self.face([(a, y - low * 2, top), (b, y - high * 2, top), (b, y - high * 2, top - 0.42), (a, y - low * 2, top - 0.42)],
                      shade(color, 1.1 - i % 2 * 0.2))

    def tree(self, x, y, size=0.3, shift=1.0):
        """A round tree. `shift` makes its leaves brighter or darker."""
        self.tube((x, y, 0), (x, y, size), size * 0.18, WOOD)
        for dx, dy, z, r, by in ((0, 0, 1.5, 0.75, 1), (0.3, -0.2, 1.1, 0.6, 0.9), (-0.3, 0.25, 1.15, 0.6, 0.95)):
            self.ball((x + dx * size, y + dy * size, z * size), r * size, shade((78, 110, 56), by * shift))

    def post(self, x, y, h=0.75):
        """A street lamp."""
        self.mast(x, y, 0, h, DARK, 0.03)
        self.lamp(x, y, h, (255, 214, 140), 0.06)

    def door(self, x, y, w, h=0.45, across=True, color=(70, 62, 56)):
        """A door in the wall that faces the lower left. If `across` is false, the wall faces the lower right."""
        if across:
            self.block(x, y, w, 0.04, 0, h, ribbed(color, 0))
        else:
            self.block(x, y, 0.04, w, 0, h, ribbed(color, 1))

    def dish(self, x, y, z, r, color=WHITE):
        """A dish antenna that points to the sky on the lower left."""
        self.tube((x, y, z), (x, y, z + r), r * 0.13, STEEL)
        way = (-0.1, 0.62, 0.55)
        back = (x, y, z + r)
        for i, (at, wide) in enumerate(((0, 0.25), (0.12, 0.6), (0.26, 0.85), (0.44, 1))):
            if i == 3:
                break
            nearer, wider = ((0.12, 0.6), (0.26, 0.85), (0.44, 1))[i]
            self.tube([b + w * at * r for b, w in zip(back, way)], [b + w * nearer * r for b, w in zip(back, way)], wide * r,
                      shade(color, 0.75 + 0.1 * i), wider * r)
        rim = [b + w * 0.441 * r for b, w in zip(back, way)]
        self.tube(rim, [b + w * 0.46 * r for b, w in zip(back, way)], r * 0.88, shade(color, 0.8), r * 0.88)
        self.tube(rim, [b + w * 1.15 * r for b, w in zip(back, way)], r * 0.04, DARK)
        self.ball([b + w * 1.15 * r for b, w in zip(back, way)], r * 0.1, RED)

    def pipe(self, *points, r=0.07, color=(176, 160, 120)):
        for a, b in zip(points, points[1:]):
            self.tube(a, b, r, color)
            self.ball(b, r * 1.25, color)

    def stripes(self, x, y, w, d, z=0.012):
        """Warning stripes on the ground."""
        def look(place, normal, paint=plain((224, 176, 52)), black=plain((52, 52, 54))):
            found, glow = paint(place, normal)
            other, _ = black(place, normal)
            part = (place[:, 0] + place[:, 1]) / 0.24
            return (found * ((part % 1 < 0.5)[:, None]) + other * ((part % 1 >= 0.5)[:, None])), glow
        self.slab(x, y, w, d, z, look)


def lawn(place, normal, grass=plain((112, 152, 54), 0.2), stone=tiled((176, 168, 146), 0.4)):
    """Grass with a path around it."""
    green, glow = grass(place, normal)
    path, _ = stone(place, normal)
    is_path = np.max(np.abs(place[:, :2]), 1) > 1.84
    return np.where(is_path[:, None], path, green), glow


def ring(count, r, turn=0.0):
    return [(r * math.cos(turn + i * 2 * math.pi / count), r * math.sin(turn + i * 2 * math.pi / count)) for i in range(count)]


def fir(b, x, y, size, shift=1.0):
    b.round(x, y, 0.05 * size, 0, 0.25 * size, WOOD)
    for z, r, h in ((0.16, 0.34, 0.55), (0.46, 0.27, 0.5), (0.75, 0.19, 0.5)):
        b.round(x, y, r * size, z * size, h * size, shade((87, 131, 61), shift), 0.01)
