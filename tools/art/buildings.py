"""The buildings of the base."""
import functools
import math

import numpy as np

from . import heroes
from .paint import shade
from .parts import (ASPHALT, BLUE, BRICK, CERAMIC, DARK, EMERALD, GOLD, GRASS, OLIVE, PLASMA, RED, SAND, STEEL, WHITE, WOOD,
                    Building, lawn, ring)
from .solid import NOWHERE, Ball, Tube, light, noise, plain, ribbed, speckle, tiled


def yard(b):
    """Things around the building. There are more of them at higher levels."""
    if b.level > 0:
        for x, y in ((-1.85, 1.85), (1.85, -1.85)):
            b.post(x, y)
    if b.level > 1:
        b.slab(-1.98, -1.98, 3.96, 0.07, 0.01, GOLD)
        b.slab(-1.98, 1.91, 3.96, 0.07, 0.01, GOLD)
        b.slab(-1.98, -1.98, 0.07, 3.96, 0.01, GOLD)
        b.slab(1.91, -1.98, 0.07, 3.96, 0.01, GOLD)


def tapered(b, corners, low, high, narrow, look, top=None):
    """A body with sloping walls. `corners` is its ground plan, and the roof is `narrow` times as wide."""
    lower = [(x, y, low) for x, y in corners]
    upper = [(x * narrow, y * narrow, high) for x, y in corners]
    for i in range(len(corners)):
        j = (i + 1) % len(corners)
        b.face([lower[i], lower[j], upper[j], upper[i]], look, low)
    b.face(upper, top or look, low)


def star_shape(r, notch):
    """Returns how far the corners of a star are to the right and up. `notch` is the distance of the inner ones."""
    return [((r, notch)[i % 2] * math.sin(i * math.pi / 5), (r, notch)[i % 2] * math.cos(i * math.pi / 5)) for i in range(10)]


def star(b, x, y, z, r, across=True, look=plain(GOLD, 0, 0.7)):
    """A star on a wall that faces the lower left. If `across` is false, the wall faces the lower right."""
    b.face([(x + s, y, z + up) if across else (x, y - s, z + up) for s, up in star_shape(r, 0.42 * r)], look, NOWHERE)


def glass(place, normal):
    """Blue windows between narrow frames, around a tower."""
    turn = np.arctan2(place[:, 1], place[:, 0]) / math.pi * 10
    is_frame = (turn % 1 < 0.14)[:, None]
    blue = light((96, 176, 232)) * (0.55 + 0.5 * np.clip(normal[:, 1:2], 0, 1))
    return np.where(is_frame, light((58, 76, 104)), blue), np.where(is_frame, 0, blue * 0.35)


def octagon(r, cut):
    """Returns the corners of a square whose corners are cut off. The remaining sides are `cut` times as long."""
    s = r * cut
    return [(r, -s), (r, s), (s, r), (-s, r), (-r, s), (-r, -s), (-s, -r), (s, -r)]


FRONT = 0.7071  # the part of x and of y in a direction to the viewer or across the picture


def porthole(color, count, low, high, floors=1):
    """A round wall with windows. `low` is the lower edge of the lowest ones, and `high` is the upper edge of the highest
    ones."""
    wall = plain(color)

    def look(place, normal):
        found, glow = wall(place, normal)
        turn, up = np.arctan2(normal[:, 1], normal[:, 0]) / (2 * math.pi) * count, (place[:, 2] - low) / (high - low)
        column, across = np.floor(turn), abs(turn % 1 - 0.5)
        if floors > 1:
            floor = np.clip(np.floor(up * floors), 0, floors - 1)
            column, up = column + 3 * floor, (up * floors - floor) * 1.3 - 0.15

        def inside(wide, more):
            top = 0.7 + more + 0.3 * np.sqrt(np.maximum(0, 1 - (across / wide) ** 2))  # The upper end of a window is round.
            return (across < wide) & (up > -more) & (up < top) & (normal[:, 2] < 0.5)
        pane, shines = inside(0.24, 0), column * 7 % 10 < 7
        found = np.where(inside(0.33, 0.1)[:, None], light((250, 240, 216)), found)
        found = np.where(pane[:, None], light((64, 108, 148)) * (0.5 + 0.7 * np.clip(up, 0, 1))[:, None], found)
        return found, np.where((pane & shines)[:, None], light((255, 206, 120)) * 0.75, glow)
    return look


def medal(b, at, r, look=plain(GOLD, 0, 0.5), inner=(44, 92, 182)):
    """A golden disc with a star that faces the viewer. `at` is its middle."""
    x, y, z = at
    for out, size, color in ((0, r, look), (0.05, 0.78 * r, inner)):
        b.add(Tube((x + out, y + out, z), (x + out + 0.08, y + out + 0.08, z), size), color, NOWHERE)
    b.prism([(x + 0.14 + s * FRONT, y + 0.14 - s * FRONT, z + up) for s, up in star_shape(0.66 * r, 0.29 * r)], (0.05, 0.05, 0), look,
            NOWHERE)


def rim(b, corners, narrow, z, h, look):
    """A low wall around a roof."""
    for (x, y), (u, v) in zip(corners, corners[1:] + corners[:1]):
        b.prism([(x, y, z), (u, v, z), (u * narrow, v * narrow, z), (x * narrow, y * narrow, z)], (0, 0, h), look)


def masonry(color, high=0.13, long=0.3):
    """A wall of large stones."""
    stone = plain(color, 0.08)

    def look(place, normal):
        found, glow = stone(place, normal)
        row = np.floor(place[:, 2] / high)
        along = (normal[:, 0] * place[:, 1] - normal[:, 1] * place[:, 0]) / long + row % 2 / 2
        joint = (place[:, 2] / high - row < 0.1) | (along % 1 < 0.045)
        shift = 0.93 + 0.12 * speckle(np.floor(along) * 3.7 + row * 9.1)
        return found * np.where(np.abs(normal[:, 2]) > 0.5, 1, np.where(joint, 0.74, shift))[:, None], glow
    return look


def sheets(color, wide=0.17):
    """A roof of metal sheets, whose seams lead down."""
    metal = plain(color, 0.06)

    def look(place, normal):
        found, glow = metal(place, normal)
        flat = normal[:, :2] / np.maximum(np.linalg.norm(normal[:, :2], axis=1, keepdims=True), 1e-6)
        along = (flat[:, 0] * place[:, 1] - flat[:, 1] * place[:, 0]) / wide + 0.5
        seam = np.select([along % 1 < 0.1, along % 1 < 0.2], [0.55, 1.5], 1)
        return found * (seam * (0.9 + 0.2 * speckle(np.floor(along) * 5.3)))[:, None], glow
    return look


def ribs(color, count):
    """A dome with golden ribs."""
    cover, gold = plain(color, 0.05), light(GOLD) * 1.25

    def look(place, normal):
        found, glow = cover(place, normal)
        turn = np.arctan2(place[:, 1], place[:, 0]) / (2 * math.pi) * count
        is_rib = np.abs(turn - np.round(turn)) * np.hypot(place[:, 0], place[:, 1]) < 0.035 * count / 10
        return np.where(is_rib[:, None], gold, found), glow
    return look


COMMAND = (255, 232, 180), (40, 104, 222)  # the colours of the walls and of the roofs of the command centre


def arch(wide, tall, low=0.0):
    """Returns the corners of a door with a round upper end. `wide` is half of its width."""
    return [(wide, low), *((wide * math.cos(i * math.pi / 10), tall - wide + wide * math.sin(i * math.pi / 10)) for i in range(11)),
            (-wide, low)]


class Wall:
    """Adds things to a wall of a building. `way` is the direction that the wall faces, and `out` is its distance from the
    middle of the building. Places on the wall are given by how far they are to the right and up. Doors and flags have the
    colour `cloth`."""
    def __init__(self, b, way, out, cloth=COMMAND[1]):
        self.b, self.out, self.cloth, (x, y) = b, out, cloth, way
        self.at = lambda side, up, out=0.0: (x * (self.out + out) + y * side, y * (self.out + out) - x * side, up)
        self.forward = lambda far: (x * far, y * far, 0)

    def box(self, side, wide, low, high, start, end, look):
        """`wide` is half of the width. The box reaches from `start` to `end` in front of the wall."""
        self.b.prism([self.at(side - wide, low, start), self.at(side + wide, low, start), self.at(side + wide, low, end),
                      self.at(side - wide, low, end)], (0, 0, high - low), look, low)

    def shape(self, points, out, look, thick=0.0, side=0.0, up=0.0):
        places = [self.at(side + s, up + z, out) for s, z in points]
        if thick:
            self.b.prism(places, self.forward(thick), look, up)
        else:
            self.b.face(places, look, NOWHERE)

    def frame(self, wide, tall, edge, thick, look, side=0.0, up=0.0):
        """The frame of a door or a window, which stands out from the wall."""
        self.shape(arch(wide + edge, tall + edge) + arch(wide, tall)[::-1], 0, look, thick, side, up)

    def window(self, side, up, wide, tall, edge=0.025):
        warm = lambda glow: plain((255, 196, 104), 0, glow)
        self.frame(wide, tall, edge, 0.035, plain((255, 246, 222), 0.04), side, up)
        self.shape(arch(wide, tall), 0.004, warm(0.62), 0, side, up)
        self.shape(arch(wide * 0.8, tall * 0.55), 0.006, warm(0.95), 0, side, up)
        for points in ([(-0.009, 0), (0.009, 0), (0.009, tall), (-0.009, tall)],
                       [(-wide, tall * 0.55), (wide, tall * 0.55), (wide, tall * 0.55 + 0.018), (-wide, tall * 0.55 + 0.018)]):
            self.shape(points, 0.008, plain((92, 66, 50), 0), 0, side, up)

    def gate(self, wide, tall, thick, up=0.0):
        """Two doors in a deep golden frame, with a window above them."""
        leaf, border = tall - wide, 0.04
        self.frame(wide, tall, 0.05, thick, plain(GOLD, 0.06, 0.06), 0, up)
        self.frame(wide + 0.05, tall + 0.05, 0.07, thick * 0.6, plain((250, 236, 206), 0.05), 0, up)
        self.shape(arch(wide, tall), 0.004, plain((255, 198, 104), 0, 0.95), 0, 0, up)
        for turn in (0.25, 0.5, 0.75):
            s, z = math.cos(turn * math.pi), math.sin(turn * math.pi)
            self.shape([(-0.01 * z, leaf + 0.01 * s), (0.01 * z, leaf - 0.01 * s), (wide * s + 0.01 * z, leaf + wide * z - 0.01 * s),
                        (wide * s - 0.01 * z, leaf + wide * z + 0.01 * s)], 0.008, plain((84, 58, 44), 0), 0, 0, up)
        for side in (-1, 1):
            box = lambda inner, outer, low, high: [(side * inner, low), (side * outer, low), (side * outer, high), (side * inner, high)]
            self.shape(box(0.008, wide, 0, leaf), 0.01, plain(shade(self.cloth, 0.7), 0.06), 0.025, 0, up)
            for low, high in ((0.08, 0.44), (0.54, 0.92)):
                self.shape(box(border, wide - border * 0.8, leaf * low, leaf * high), 0.037, plain(shade(self.cloth, 0.47), 0.05), 0, 0, up)
                self.shape(box(border * 1.5, wide - border * 1.3, leaf * low + 0.02, leaf * high), 0.039, plain(self.cloth, 0.05), 0, 0, up)
            self.b.add(Ball(self.at(side * 0.03, up + leaf * 0.49, 0.05), 0.022), plain(GOLD, 0, 0.4), NOWHERE)
        self.shape([(-wide, leaf), (wide, leaf), (wide, leaf + 0.03), (-wide, leaf + 0.03)], 0.01, plain(GOLD, 0, 0.1), 0.04, 0, up)

    def banner(self, side, top, low, wide):
        """A long flag with golden edges and a star."""
        shape = lambda w, cut: [(-w, top), (w, top), (w, low + cut), (0, low - 0.08 + cut), (-w, low + cut)]
        self.shape(shape(wide, 0), 0.03, plain(GOLD, 0.05, 0.1), 0.015, side)
        self.shape(shape(wide * 0.78, 0.035), 0.047, plain(shade(self.cloth, 0.86), 0.12), 0, side)
        middle = top - 0.42 * (top - low)
        self.shape([(s, middle + z) for s, z in star_shape(wide * 0.62, wide * 0.27)], 0.049, plain((255, 214, 96), 0, 0.35), 0, side)
        self.b.add(Tube(self.at(side - wide * 1.25, top, 0.04), self.at(side + wide * 1.25, top, 0.04), 0.022), plain(GOLD, 0, 0.2), top)

    def lantern(self, side, up):
        self.box(side, 0.018, up - 0.07, up - 0.045, 0, 0.08, DARK)
        self.b.add(Ball(self.at(side, up, 0.07), 0.042), plain((255, 214, 140), 0, 2.2), NOWHERE)


def great_star(b, z, r):
    """A golden star with sharp edges that faces the viewer."""
    shape = [(s * FRONT, -s * FRONT, z + up) for s, up in star_shape(r, 0.44 * r)]
    for out in (0.24, -0.24):
        for i, (p, q) in enumerate(zip(shape, shape[1:] + shape[:1])):
            look = ((255, 226, 122), (236, 164, 40))[i % 2] if out > 0 else GOLD
            b.face([p, q, (out * r, out * r, z)], plain(look, 0, 0.28), NOWHERE)


def standard(b, x, y, z, h, color):
    """A flag with a golden edge and a golden star, like the one that the leader holds."""
    b.standards.append((x, y, z))
    if not b.has_standards:
        return
    b.flag(x, y, z, h, GOLD)
    top, near = z + h - 0.065, lambda part: y + 0.025 + np.interp(part, (0, 0.22, 0.44, 0.66), (0, -0.06, 0.04, -0.08))
    for i, (a, c) in enumerate(((0.06, 0.22), (0.22, 0.44), (0.44, 0.61))):
        b.face([(x + a, near(a), top), (x + c, near(c), top), (x + c, near(c), top - 0.29), (x + a, near(a), top - 0.29)],
               plain(shade(color, 1.1 - i % 2 * 0.2), 0.05), NOWHERE)
    b.face([(x + 0.33 + s, y + 0.08, top - 0.15 + up) for s, up in star_shape(0.14, 0.06)], plain((255, 214, 96), 0, 0.35), NOWHERE)


def command(b, stone=COMMAND[0], blue=COMMAND[1], tips=None, star=0.5, has_flag=True, terrace=1.99):
    """The command centre: a fortress with a control tower. It is larger than all other buildings. On the map, players have
    it in other colours than `stone` and `blue`. `tips` is the colour of the towers at its corners, and `star` is the size of
    its star. With `has_flag`, there is a flag on the right tower too. `terrace` is half of the width of the ground."""
    navy, up = shade(blue, 0.9), b.level
    pale, gold = plain((255, 246, 212), 0.05), plain(GOLD, 0.06, 0.08)
    wall, roof = masonry(stone), sheets(blue)
    ways = ((0, 1), (1, 0))  # the sides that face the lower left and the lower right
    b.face([(x, y, 0.012) for x, y in octagon(terrace, 0.62)], plain(GOLD, 0.1))
    b.face([(x, y, 0.016) for x, y in octagon(terrace - 0.05, 0.62)], tiled((198, 184, 156), 0.3, 0.8))
    # the fortress, with a roof that one can walk on
    high, r = 0.86 + 0.08 * up, 1.58
    body = octagon(r, 0.5)
    tapered(b, octagon(r + 0.07, 0.5), 0, 0.1, 0.985, plain((176, 158, 132), 0.1))
    tapered(b, body, 0.1, high, 1, wall, tiled((190, 176, 150), 0.25, 0.8))
    tapered(b, octagon(r + 0.03, 0.5), high - 0.17, high - 0.05, 1, plain(navy, 0.08))
    tapered(b, octagon(r + 0.05, 0.5), high - 0.05, high - 0.015, 1, gold, tiled((190, 176, 150), 0.25, 0.8))
    rim(b, octagon(r + 0.04, 0.5), 0.93, high - 0.015, 0.12, pale)
    for way in ways:
        side = Wall(b, way, r, blue)
        side.box(0, 0.29, 0, high + 0.1, 0, 0.13, wall)
        side.box(0, 0.33, high + 0.1, high + 0.15, -0.1, 0.17, gold)
        side.box(0, 0.31, high + 0.15, high + 0.22, -0.1, 0.15, plain(navy, 0.08))
        door = Wall(b, way, r + 0.13, blue)
        door.gate(0.17, 0.5, 0.09)
        door.shape([(s, high - 0.08 + z) for s, z in star_shape(0.13, 0.056)], 0, plain((255, 206, 84), 0, 0.4), 0.03)
        for at in (-0.44, 0.44):
            side.banner(at, high - 0.06, 0.28, 0.13)
    # watchtowers at the corners
    for x, y in (body[0], body[3], body[1], body[2]):
        rise = high + 0.14
        b.round(x, y, 0.23, 0, 0.1, (176, 158, 132))
        b.tube((x, y, 0.1), (x, y, rise), 0.2, pale, 0.18)
        b.round(x, y, 0.215, high - 0.17, 0.12, navy)
        b.tube((x, y, rise), (x, y, rise + 0.05), 0.2, gold, 0.25)
        b.tube((x, y, rise + 0.05), (x, y, rise + 0.24), 0.21, plain((255, 196, 104), 0, 0.7), 0.23)
        for i, j in ring(12, 1, 0.13):
            b.tube((x + 0.215 * i, y + 0.215 * j, rise + 0.05), (x + 0.235 * i, y + 0.235 * j, rise + 0.24), 0.014, DARK)
        b.tube((x, y, rise + 0.24), (x, y, rise + 0.28), 0.285, gold)
        b.tube((x, y, rise + 0.28), (x, y, rise + 0.38), 0.27, plain(tips or blue, 0.06), 0.12)
        if x * y < 0 and (has_flag or x < y):
            standard(b, x, y, rise + 0.36, 0.72, blue)
    # the main gate, which faces the viewer, with steps and a medal
    out = r * 1.5 * FRONT
    front = Wall(b, (FRONT, FRONT), out)
    for i in range(4):
        front.box(0, 0.42, 0, 0.04 * (i + 1), 0, 0.58 - 0.08 * i, plain(((226, 208, 174), (208, 188, 154))[i % 2], 0.05))
        front.box(0, 0.2, 0.04 * (i + 1), 0.04 * (i + 1) + 0.006, 0, 0.582 - 0.08 * i, plain(shade(blue, 0.84), 0.08))
    front.box(0, 0.4, 0, high + 0.12, 0, 0.2, wall)
    front.box(0, 0.44, high + 0.12, high + 0.17, -0.1, 0.24, gold)
    front.box(0, 0.42, high + 0.17, high + 0.24, -0.1, 0.22, plain(navy, 0.08))
    gate = Wall(b, (FRONT, FRONT), out + 0.2, blue)
    gate.gate(0.21, 0.56, 0.1, 0.16)
    for at in (-0.34, 0.34):
        gate.lantern(at, 0.56)
    medal(b, ((out + 0.16) * FRONT, (out + 0.16) * FRONT, high + 0.2), 0.29, inner=navy)
    # the hall with high windows
    hall, top = 1.12, high + 0.6 + 0.12 * up
    tapered(b, octagon(hall, 0.5), high, top, 1, wall)
    tapered(b, octagon(hall + 0.05, 0.5), high, high + 0.09, 0.99, plain((190, 172, 146), 0.1))
    for way, out, places in (*((way, hall, (-0.39, -0.13, 0.13, 0.39)) for way in ways), ((FRONT, FRONT), hall * 1.5 * FRONT, (-0.25, 0, 0.25))):
        side, apart = Wall(b, way, out), places[1] - places[0]
        for at in places:
            side.window(at, high + 0.17, 0.07, top - high - 0.25)
        for i in range(len(places) + 1):
            side.box(places[0] + (i - 0.5) * apart, 0.028, high, top, 0, 0.05, pale)
    for wide, low, tall, look in ((0.07, top, 0.05, gold), (0.12, top + 0.05, 0.07, pale), (0.17, top + 0.12, 0.04, gold)):
        tapered(b, octagon(hall + wide, 0.5), low, low + tall, 1, look)
    eaves, ridge, narrow = top + 0.16, top + 0.54, 0.42
    tapered(b, octagon(hall + 0.15, 0.5), eaves, ridge, narrow, roof, gold)
    for x, y in octagon(hall + 0.15, 0.5):
        b.tube((x, y, eaves), (x * narrow, y * narrow, ridge), 0.028, plain(GOLD, 0, 0.15))
    for way, out in (*((way, 1.02) for way in ways), ((FRONT, FRONT), 1.06)):  # windows in the roof
        side, low = Wall(b, way, out), eaves + 0.1
        side.box(0, 0.13, low, low + 0.24, -0.4, 0, pale)
        side.shape([(-0.17, 0.22), (0.17, 0.22), (0, 0.34)], -0.45, plain(shade(blue, 0.68), 0.06), 0.48, 0, low)
        side.window(0, low + 0.05, 0.06, 0.17)
    # the control tower
    rise = ridge + 0.16 + 0.06 * up
    b.round(0, 0, 0.5, ridge, 0.07, gold)
    b.tube((0, 0, ridge), (0, 0, rise), 0.44, pale, 0.42)
    for body, look in ((Tube((0, 0, rise), (0, 0, rise + 0.06), 0.5, 0.58), gold),
                       (Tube((0, 0, rise + 0.06), (0, 0, rise + 0.44), 0.53, 0.6), glass),
                       (Tube((0, 0, rise + 0.44), (0, 0, rise + 0.5), 0.67), pale),
                       (Tube((0, 0, rise + 0.5), (0, 0, rise + 0.54), 0.69), gold),
                       (Tube((0, 0, rise + 0.54), (0, 0, rise + 0.68), 0.65, 0.2), ribs(blue, 8))):
        b.add(body, look, rise)
    b.round(0, 0, 0.16, rise + 0.67, 0.1, gold)
    great_star(b, rise + 0.66 + star, star)
    if up:
        for x, y in ((-0.42, 1.36), (1.36, -0.42)):  # guns on the walls
            b.round(x, y, 0.13, high, 0.1, STEEL, 0.11)
            b.dome(x, y, 0.11, high + 0.1, navy)
            b.tube((x + 0.03, y + 0.03, high + 0.16), (x + 0.27, y + 0.27, high + 0.24), 0.026, DARK)


def headquarters(b):
    """The headquarters of the generals: a round tower with a huge medal."""
    up, cream, teal = 0.3 * b.level, (238, 226, 198), (46, 146, 142)
    top = 2.7 + 2 * up
    b.round(0, 0, 1.8, 0, 0.12, (176, 168, 148))
    for x, y in ((-1.05, 0.85), (0.85, -1.05)):  # the wings
        b.round(x, y, 0.82, 0.12, 1.0 + up, porthole(cream, 10, 0.4, 0.95 + up))
        b.round(x, y, 0.9, 1.12 + up, 0.12, GOLD)
        b.dome(x, y, 0.86, 1.24 + up, teal, 0.62)
    b.round(0, 0, 1.2, 0.12, top - 0.75, porthole(cream, 14, top - 1.5, top - 0.85), 1.08)
    b.round(0, 0, 1.24, top - 0.63, 0.16, GOLD)
    b.dome(0, 0, 1.16, top - 0.47, teal, 0.62)
    b.mast(0.3, -0.3, top, 0.9)
    b.lamp(0.3, -0.3, top + 0.9)
    # the medal on its ribbon
    place = lambda s, z, out=0: (0.92 + out + s * FRONT, 0.92 + out - s * FRONT, z)
    for start, end, color in ((-0.5, -0.3, (214, 60, 48)), (-0.3, -0.1, WHITE), (-0.1, 0.1, (52, 108, 190)), (0.1, 0.3, WHITE),
                              (0.3, 0.5, (214, 60, 48))):
        b.face([place(start, top - 0.6), place(end, top - 0.6), place(end * 0.7, 1.3, 0.06), place(start * 0.7, 1.3, 0.06)],
               plain(color, 0.05, 0.12), NOWHERE)
    medal(b, place(0, 0.98, 0.06), 0.72)
    if b.level > 0:
        b.flag(-1.75, 1.75, 0, 1.6, BLUE)
    if b.level > 1:
        b.flag(1.2, -1.75, 0, 1.6, GOLD)


def helmet(place, normal):
    """Spots of different greens with a golden star."""
    x, y, z = normal.T
    spots = noise(x + 3, y + 3, z + 3, scale=2.6)
    color = np.where((spots > 0.6)[:, None], light((98, 128, 56)), light((132, 160, 72)))
    color = np.where((spots < 0.36)[:, None], light((164, 180, 96)), color)
    across, up = (x - y) * FRONT, (2 * z - x - y) / math.sqrt(6) - 0.08
    far, turn = np.hypot(across, up), np.arctan2(across, up)
    turn = abs((turn + math.pi / 5) % (2 * math.pi / 5) - math.pi / 5)
    a, c = far * np.cos(turn), far * np.sin(turn)

    def star(r):
        s, t = 0.45 * r * math.cos(math.pi / 5), 0.45 * r * math.sin(math.pi / 5)
        return ((s - r) * c - t * (a - r) > 0)[:, None]
    color = np.where(star(0.6), light((66, 86, 36)), color)
    return np.where(star(0.48), light((255, 206, 84)), color), np.where(star(0.48), light(GOLD) * 0.3, 0)


def barracks(b):
    """A round house whose roof is a huge helmet."""
    x, y, high, r = -0.25, -0.25, 0.95 + 0.2 * b.level, 1.3
    b.round(x, y, r + 0.14, 0, 0.1, (176, 166, 142))
    b.round(x, y, r, 0.1, high, porthole((232, 208, 158), 14, 0.32, high - 0.08))
    b.round(x, y, r + 0.32, high - 0.04, 0.1, (92, 116, 50), r + 0.26)
    b.round(x, y, r + 0.26, high + 0.06, 0.14, (158, 182, 94), r + 0.14)
    b.add(Ball((x, y, high + 0.2), (r + 0.14, r + 0.14, 1.35), high + 0.2), helmet, high)
    b.add(Tube((x, y, high + 0.2), (x, y, high + 0.3), r + 0.17), (82, 102, 44), NOWHERE)
    for side in (-1, 1):  # the straps
        for start, end, wide, look in ((0.1, -0.62, 0.1, (122, 82, 50)), (-0.3, -0.44, 0.14, GOLD)):
            at = (x + side * (r + 0.16) * FRONT, y - side * (r + 0.16) * FRONT)
            b.add(Tube((*at, high + start), (*at, high + end), wide), look, NOWHERE)
    b.flag(1.7, -1.75, 0, 1.9, BLUE)
    for i in range(1 + (b.level > 0)):
        worker(b, -1.1 + i * 0.9, 1.62, 1.6, shade(OLIVE, 1.15), OLIVE, SAND)


def house(b, x, y, w, d, h, color, across, along):
    """A block with a few large windows. `across` is their number in the wall that faces the lower left, and `along` the
    number in the wall that faces the lower right."""
    b.block(x, y, w, d, 0, h, color)
    for way, out, start, long, count in (((0, 1), y + d, x, w, across), ((1, 0), x + w, -y - d, d, along)):
        for i in range(count):
            Wall(b, way, out).window(start + long * (i + 0.5) / count, 0.3, 0.22, h - 0.5, 0.07)


def quarters(b):
    """A long house with an orange roof, where the soldiers live."""
    high = 0.95 + 0.35 * b.level
    house(b, -1.6, -1.5, 3.0, 2.3, high, (255, 236, 202), 3, 2)
    b.block(-1.85, -1.8, 3.5, 2.9, high, 0.1, (255, 246, 226))
    b.gable(-1.85, -1.8, 3.5, 2.9, high + 0.1, 1.2, ribbed((226, 98, 10), 2, 0.2, 0.2))
    for x, y in ((-1.4, 1.6), (1.7, 1.6)):
        b.tree(x, y, 0.4)


def chimney(b, x, y, r, h):
    b.round(x, y, r, 0, h, (172, 122, 100), r * 0.78)
    for z in (0.7, 0.85):
        b.round(x, y, r * (1 - 0.22 * z) + 0.012, h * z, h * 0.07, WHITE)
    b.round(x, y, r * 0.6, h - 0.01, 0.02, (34, 32, 32))
    b.chimneys.append((x, y, h))


def factory(b, color=BRICK):
    wide = 2.9 if b.level else 2.6
    for i in range(1 + (b.level > 0) + (b.level > 1)):
        chimney(b, -1.5 + i * 0.7, -1.55, 0.24, 2.5 + 0.25 * b.level - i * 0.3)
    b.block(-1.7, -1.15, 3.3, wide, 0, 0.95, color, 1, lit=0.8)
    for i in range(3):
        x = -1.7 + i * 1.1
        for points, look in (([(x, -1.15, 0.97), (x + 1.1, -1.15, 0.97), (x, -1.15, 1.5)], shade(color, 0.9)),
                             ([(x, wide - 1.15, 0.97), (x + 1.1, wide - 1.15, 0.97), (x, wide - 1.15, 1.5)], shade(color, 0.9)),
                             ([(x, -1.15, 1.5), (x + 1.1, -1.15, 0.97), (x + 1.1, wide - 1.15, 0.97), (x, wide - 1.15, 1.5)],
                              ribbed(STEEL, 1, 0.2))):
            b.face(points, look)
        # windows in the roof, which faces the lower right
        for start, end in ((0.2, 0.47), (0.58, 0.85)):
            b.face([(x + 1.1 * part, -1.15 + along * wide, 1.515 - 0.53 * part)
                    for part, along in ((0.3, start), (0.75, start), (0.75, end), (0.3, end))], plain((72, 124, 158), 0, 0.06))
    front = wide - 1.15
    b.block(-1.74, -1.19, 3.38, wide + 0.08, 0.9, 0.09, GOLD)
    b.block(-0.5, front, 1.1, 0.05, 0, 0.68, GOLD)
    b.door(-0.4, front + 0.02, 0.9, 0.6, color=(84, 96, 112))
    b.stripes(-0.45, front + 0.1, 1.0, 0.14)
    b.pipe((1.75, -0.9, 0), (1.75, -0.9, 0.72), (1.75, 0.3, 0.72), (1.75, 0.3, 0), r=0.085, color=(236, 176, 64))
    valve(b, 1.75, -0.3, 0.76)
    bright = tuple(min(255, round(part * 1.25)) for part in color)
    for y in (0.95, 1.25):
        barrel(b, 1.8, y, bright)
    worker(b, 1.8, 0.62)


def vault(b, x, y, w, d, wall, color, front):
    """A hall with a round roof along the y axis. `wall` is the height of its walls."""
    steps, middle, r = 14, x + w / 2, w / 2 + 0.08
    arc = lambda far, at: [(middle - far * math.cos(math.pi * i / steps), at, wall + far * 0.72 * math.sin(math.pi * i / steps))
                           for i in range(steps + 1)]
    b.block(x, y, w, d, 0, wall, front)
    roof = ribbed(color, 1, 0.35, 0.12)
    for (p, q), (s, t) in zip(zip(arc(r, y - 0.06), arc(r, y - 0.06)[1:]), zip(arc(r, y + d + 0.06), arc(r, y + d + 0.06)[1:])):
        b.face([p, q, t, s], roof)
    b.face(arc(r, y + d + 0.06), shade(color, 1.25))
    b.face(arc(r - 0.14, y + d + 0.07), front)
    b.face(arc(r - 0.42, y + d + 0.08), plain((255, 214, 130), 0, 0.5), NOWHERE)


def steelworks(b):
    """A hall with a round roof, and a huge vessel from which glowing metal flows."""
    hot, dark, yellow = plain((255, 146, 36), 0.05, 1.0), (70, 84, 108), (240, 176, 52)
    chimney(b, -1.5, -1.55, 0.28, 2.5 + 0.25 * b.level)
    if b.level:
        chimney(b, -0.75, -1.6, 0.24, 2.2 + 0.25 * b.level)
    vault(b, -1.8, -1.15, 1.7, 2.75, 0.6 + 0.2 * b.level, (64, 80, 112), (214, 214, 210))
    b.door(-1.35, 1.6, 0.8, 0.55, color=(84, 96, 112))
    # the vessel between its supports
    x, y, z = 0.95, -0.45, 1.25 + 0.12 * b.level
    for side in (-0.95, 0.95):
        b.block(x + side - 0.12, y - 0.3, 0.24, 0.6, 0, z, yellow)
        b.tube((x + side - 0.16, y, z), (x + side + 0.16, y, z), 0.26, dark)
    b.ball((x, y, z), 0.82, dark)
    b.tube((x, y, z), (x, y + 0.75, z + 0.42), 0.78, (96, 112, 140), 0.5)
    b.tube((x, y + 0.68, z + 0.38), (x, y + 0.82, z + 0.46), 0.6, yellow)
    # The metal flows into a basin when people work here.
    b.round(x, y + 1.45, 0.66, 0, 0.3, dark)
    if b.has_people:
        b.add(Tube((x, y + 0.82, z + 0.46), (x, y + 0.84, z + 0.472), 0.46), hot, NOWHERE)
        path = [(x, y + 0.86, z + 0.24), (x, y + 1.1, z + 0.1), (x, y + 1.25, z - 0.3), (x, y + 1.3, 0.3)]
        for a, c in zip(path, path[1:]):
            b.add(Tube(a, c, 0.15), hot, NOWHERE)
            b.add(Ball(c, 0.15), hot, NOWHERE)
        b.add(Tube((x, y + 1.45, 0.3), (x, y + 1.45, 0.31), 0.54), hot, NOWHERE)
    for i in range(3):
        b.block(-0.05, 1.72 - i * 0.05, 0.5, 0.2, i * 0.12, 0.11, plain((150, 196, 236), 0.1, 0.1))
    worker(b, 1.75, 0.45)


def cog(b, at, r, look=plain(GOLD, 0, 0.55), inner=plain((66, 78, 98))):
    """A huge cogwheel that faces the viewer. `at` is its middle."""
    x, y, z = at
    points = [(far * r * math.sin(turn * math.pi / 5), far * r * math.cos(turn * math.pi / 5)) for i in range(10)
              for far, turn in ((0.8, i - 0.3), (1, i - 0.18), (1, i + 0.18), (0.8, i + 0.3))]
    b.prism([(x + s * FRONT, y - s * FRONT, z + up) for s, up in points], (0.18, 0.18, 0), look, NOWHERE)
    b.add(Tube((x + 0.18, y + 0.18, z), (x + 0.2, y + 0.2, z), 0.5 * r), inner, NOWHERE)


def motors(b):
    """A factory for cars: a hall with a round red roof, a huge cogwheel, and a car that leaves."""
    wall = 0.6 + 0.15 * b.level
    for i in range(1 + (b.level > 0)):
        chimney(b, -1.45 + i * 0.75, -1.6, 0.28, 2.6 + 0.25 * b.level - i * 0.3)
    vault(b, -1.7, -1.2, 3.3, 2.4, wall, (190, 30, 26), (255, 232, 196))
    b.door(-0.75, 1.2, 1.4, 0.62 + 0.15 * b.level, color=(60, 70, 88))
    cog(b, (0.1, 0.5, wall + 1.75), 1.0)
    jeep(b, 0.0, 1.8, 1.25)


def jeep(b, x, y, size, color=(104, 142, 70)):
    """A car that drives to the lower left."""
    part = lambda side, along, w, d, z, h, look: b.block(x + (side - w / 2) * size, y + (along - d / 2) * size, w * size, d * size,
                                                         z * size, h * size, look)
    for side in (-0.27, 0.27):
        for along in (-0.34, 0.34):
            b.tube((x + (side - 0.07) * size, y + along * size, 0.15 * size), (x + (side + 0.07) * size, y + along * size, 0.15 * size),
                   0.16 * size, (44, 44, 48))
    part(0, 0, 0.56, 1.15, 0.16, 0.24, color)
    part(0, -0.18, 0.5, 0.6, 0.4, 0.24, plain((70, 110, 146)))
    part(0, -0.18, 0.54, 0.64, 0.62, 0.06, shade(color, 1.15))
    for side in (-0.18, 0.18):
        b.add(Ball((x + side * size, y + 0.58 * size, 0.3 * size), 0.07 * size), plain((255, 236, 170), 0, 0.8), NOWHERE)


def enrichment(b):
    """A factory for uranium: a huge cooling tower, and tanks that shine green."""
    green, yellow, up = (104, 206, 78), (246, 184, 54), 0.25 * b.level
    chimney(b, -1.5, -1.55, 0.24, 2.5 + up)
    # the cooling tower is narrow in the middle
    x, y, high = 0.55, -0.55, 2.3 + up
    wide = lambda part: 0.82 + 1.15 * (part - 0.68) ** 2
    for i in range(10):
        color = yellow if i == 8 else (226, 228, 222)
        # The upper part casts no shadow. It is wider than the middle of the tower, so its shadow would make the middle black.
        b.add(Tube((x, y, high * i / 10), (x, y, high * (i + 1) / 10), wide(i / 10), wide((i + 1) / 10)), plain(color, 0.05),
              0 if i < 6 else NOWHERE)
    b.add(Tube((x, y, high), (x, y, high + 0.01), wide(1) - 0.1), (70, 82, 88), NOWHERE)
    vault(b, -1.8, -0.9, 1.3, 2.5, 0.55 + 0.5 * up, (92, 158, 92), (232, 220, 190))
    b.door(-1.5, 1.6, 0.7, 0.5, color=(84, 96, 112))
    for x, y in ((0.35, 1.3), (1.35, 1.1)):
        b.round(x, y, 0.44, 0, 0.14, STEEL)
        b.round(x, y, 0.36, 0.14, 0.7, plain(green, 0.05, 0.45))
        b.round(x, y, 0.42, 0.5, 0.08, yellow)
        b.dome(x, y, 0.42, 0.84, STEEL, 0.6)
    worker(b, 1.0, 1.75)


def armour(b):
    factory(b, OLIVE)
    vehicle(b, 0.7, 1.86 if b.level else 1.7, OLIVE)


def vehicle(b, x, y, color):
    b.block(x - 0.4, y - 0.18, 0.8, 0.36, 0.03, 0.14, (50, 52, 54))
    b.block(x - 0.36, y - 0.14, 0.72, 0.28, 0.12, 0.13, color)
    b.block(x - 0.2, y - 0.1, 0.34, 0.22, 0.25, 0.12, shade(color, 1.1))
    b.tube((x + 0.1, y, 0.31), (x + 0.55, y, 0.34), 0.025, DARK)


def artillery(b):
    """A hall with a green roof, and large guns in front of it."""
    high = 0.9 + 0.3 * b.level
    house(b, -1.7, -1.7, 3.2, 1.3, high, (255, 236, 202), 3, 1)
    b.gable(-1.85, -1.85, 3.5, 1.6, high, 0.65, ribbed((82, 120, 36), 2, 0.2, 0.2))
    for x in (-0.95, 0.85):
        b.round(x, 0.65, 0.62, 0, 0.16, (146, 148, 140))
        b.block(x - 0.34, 0.35, 0.68, 0.6, 0.16, 0.36, (98, 146, 48))
        b.tube((x, 0.65, 0.5), (x, 1.55, 1.2), 0.14, shade(OLIVE, 0.6), 0.1)
        b.tube((x, 1.5, 1.16), (x, 1.64, 1.27), 0.17, DARK)


def hangar(b, x, y, w, d, r, color):
    """A hangar with a round roof along the y axis."""
    steps = 12
    for i in range(steps):
        a, c = math.pi * i / steps, math.pi * (i + 1) / steps
        points = [(x + w / 2 - w / 2 * math.cos(t), r * math.sin(t)) for t in (a, c)]
        b.face([(points[0][0], y, points[0][1]), (points[1][0], y, points[1][1]), (points[1][0], y + d, points[1][1]),
                (points[0][0], y + d, points[0][1])],
               ribbed(color, 1, 0.2))
    arc = [(x + w / 2 - w / 2 * math.cos(math.pi * i / steps), y + d, r * math.sin(math.pi * i / steps)) for i in range(steps + 1)]
    b.face(arc, shade(color, 0.8))
    b.face([(p[0] * 0.8 + (x + w / 2) * 0.2, p[1] + 0.01, p[2] * 0.8) for p in arc], plain((46, 52, 60)))


def plane(b, x, y, z, size, color, along=(0, 1)):
    """An aircraft. `along` is the direction of its nose."""
    ax, ay = along
    at = lambda f, s, h=0: (x + (f * ax - s * ay) * size, y + (f * ay + s * ax) * size, z + h * size)
    b.tube(at(-0.8, 0), at(0.5, 0), 0.11 * size, color)
    b.tube(at(0.5, 0), at(1.0, 0), 0.11 * size, color, 0.01)
    b.ball(at(0.4, 0, 0.09), (0.1 * size, 0.16 * size, 0.08 * size), (70, 120, 170))
    for s in (-1, 1):
        b.prism([at(0.25, 0.08 * s), at(-0.35, 0.85 * s), at(-0.6, 0.85 * s), at(-0.45, 0.08 * s)], (0, 0, 0.035 * size),
                shade(color, 0.92))
        b.prism([at(-0.6, 0.08 * s), at(-0.85, 0.38 * s), at(-0.98, 0.38 * s), at(-0.9, 0.08 * s)], (0, 0, 0.03 * size),
                shade(color, 0.92))
        b.prism([at(-0.5, 0.1 * s, 0.05), at(-0.85, 0.16 * s, 0.4), at(-0.98, 0.16 * s, 0.4), at(-0.85, 0.1 * s, 0.05)],
                ((0.02 * size), (0.02 * size), 0), shade(color, 0.85))


def airbase(b):
    b.slab(0.1, -1.95, 1.6, 3.9, 0.012, plain(ASPHALT, 0.2))
    for y in range(6):
        b.slab(0.86, -1.8 + y * 0.65, 0.08, 0.35, 0.02, WHITE)
    hangar(b, -1.8, -1.8, 1.7, 1.7, 0.85, (30, 138, 176))
    if b.level:
        hangar(b, -1.8, 0.1, 1.7, 1.6, 0.85, (30, 138, 176))
    plane(b, 0.9, 0.6, 0.16, 0.75, (186, 194, 204), (0, 1))
    high = 1.3 + 0.5 * b.level
    b.block(-0.15, -1.85, 0.45, 0.45, 0, high, WHITE)
    b.block(-0.25, -1.95, 0.65, 0.65, high, 0.35, BLUE, 1, lit=1)
    b.mast(0.1, -1.6, high + 0.4, 0.5)
    if b.level > 1:
        plane(b, 0.9, -1.0, 0.16, 0.75, (186, 194, 204), (0, 1))


def rocket(b, x, y, z, h, r, color=WHITE, tip=RED):
    b.round(x, y, r, z, h * 0.72, color)
    b.round(x, y, r * 1.03, z + h * 0.2, h * 0.06, DARK)
    b.round(x, y, r, z + h * 0.72, h * 0.28, tip, 0.01)
    for dx, dy in ring(4, r * 1.7, 0.4):
        b.prism([(x, y, z + h * 0.3), (x, y, z), (x + dx, y + dy, z)], (0.03, 0.03, 0), tip)


def space(b):
    b.round(0.55, 0.5, 1.25, 0, 0.14, (120, 124, 126))
    b.stripes(-0.1, 0.3, 1.3, 0.14, 0.145)
    for i, (x, y) in enumerate(((0.55, 0.5), (-1.2, 1.3), (1.3, -1.3))[:1 + b.level]):
        rocket(b, x, y, 0.15 * (i == 0), 2.5 - 0.9 * (i > 0), 0.3 - 0.1 * (i > 0))
    for z in range(6):
        b.block(-0.25, -0.3, 0.4, 0.4, 0.14 + z * 0.42, 0.06, (190, 84, 60))
    for x, y in ((-0.25, -0.3), (0.1, -0.3), (-0.25, 0.05), (0.1, 0.05)):
        b.block(x, y, 0.05, 0.05, 0, 2.6, (190, 84, 60))
    b.block(-1.8, -1.8, 1.6, 1.3, 0, 0.75 + 0.3 * b.level, STEEL, 1 + b.level)
    b.dish(-1.2, -1.3, 0.75 + 0.3 * b.level, 0.4)


def heap(b, x, y, r, color):
    for i, (dx, dy) in enumerate([(0, 0)] + ring(6, 0.6) + ring(9, 0.95, 0.3)):
        size = r * (0.62 if i == 0 else 0.4 if i < 7 else 0.24)
        b.ball((x + dx * r, y + dy * r, size * 0.35), size, plain(shade(color, 0.85 + i * 5 % 4 * 0.1), 0.45))


def mine(b, ore):
    """A hut, a tower above the shaft, and a large heap of ore."""
    top, yellow = 2.3 + 0.3 * b.level, (236, 170, 40)
    for x in (-1.35, -0.25):
        for y in (-1.35, -0.25):
            b.tube((x, y, 0), (-0.8 + (x + 0.8) * 0.35, -0.8 + (y + 0.8) * 0.35, top), 0.085, yellow)
    for z in (0.9, 1.7):
        r = 0.55 * (1 - 0.65 * z / top)
        for a, c in (((r, -r), (r, r)), ((r, r), (-r, r))):
            b.tube((-0.8 + a[0], -0.8 + a[1], z), (-0.8 + c[0], -0.8 + c[1], z), 0.05, yellow)
    b.tube((-0.8, -1.12, top), (-0.8, -0.48, top), 0.42, ore)
    b.round(-0.8, -0.8, 0.5, 0, 0.06, (72, 68, 66))
    high = 0.75 + 0.25 * b.level
    b.block(-1.7, 0.3, 1.6, 1.4, 0, high, (255, 236, 202))
    b.door(-1.2, 1.7, 0.6, 0.5, color=(84, 96, 112))
    b.block(-1.85, 0.15, 1.9, 1.7, high, 0.1, (255, 246, 226))
    pointed(b, -1.85, 0.1, 1.8, high + 0.1, 0.65, ribbed(shade(ore, 0.8), 2, 0.2, 0.2), ore)
    heap(b, 0.95, -0.55, 0.95 + 0.12 * b.level, ore)
    worker(b, 1.2, 1.25, 1.5)


def awning(b, x, y, wide, z, color, across=True):
    """A striped awning above the windows of a shop."""
    def look(place, normal):
        is_white = place[:, 0 if across else 1] / 0.2 % 1 < 0.5
        return np.where(is_white[:, None], light((250, 246, 236)), light(color)), 0 * place
    out = lambda along, far, up: (x + along, y + far, z + up) if across else (x + far, y + along, z + up)
    b.face([out(0, 0, 0.16), out(wide, 0, 0.16), out(wide, 0.3, 0), out(0, 0.3, 0)], look, NOWHERE)
    b.face([out(0, 0.3, 0), out(wide, 0.3, 0), out(wide, 0.3, -0.07), out(0, 0.3, -0.07)], look, NOWHERE)


def pointed(b, x, y, w, z, h, look, edge):
    """A roof with four equal sides. Its edges have the colour `edge`."""
    corners, top = [(x, y, z), (x + w, y, z), (x + w, y + w, z), (x, y + w, z)], (x + w / 2, y + w / 2, z + h)
    b.slab(x, y, w, w, z, look)
    for a, c in zip(corners, corners[1:] + corners[:1]):
        b.face([a, c, top], look)
        b.tube(a, top, 0.06, edge)


def dormer(b, way, out, side, low, red):
    """A window with its own small gable on a roof. `way` is the direction that it faces, and `out` is its distance from the
    middle."""
    front, cream = Wall(b, way, out), (255, 244, 218)
    shape = lambda wide, z, peak: [(-wide, low + z), (wide, low + z), (wide, low + 0.5), (0, low + peak), (-wide, low + 0.5)]
    front.shape(shape(0.34, 0, 0.8), -1, plain(cream, 0.05), 1, side)
    for end in (-1, 1):
        front.shape([(0, low + 0.78), (end * 0.46, low + 0.4), (end * 0.46, low + 0.5), (0, low + 0.9)], -1, red, 1.12, side)
    front.window(side, low + 0.12, 0.15, 0.42, 0.05)


def estate(b):
    """A large house with a steep red roof, dormers, a porch and a garden."""
    high, red = 0.95 + 0.4 * b.level, plain((206, 52, 28), 0.1)
    house(b, -1.45, -1.45, 2.6, 2.6, high, (255, 236, 202), 3, 2)
    b.block(-1.52, -1.52, 2.74, 2.74, 0, 0.16, (176, 158, 132))
    b.block(-1.8, -1.8, 3.3, 3.3, high, 0.1, (255, 246, 226))
    b.block(-1.35, 0.1, 0.42, 0.42, high, 1.5, (214, 150, 116))
    b.block(-1.42, 0.03, 0.56, 0.56, high + 1.5, 0.12, (255, 246, 226))
    pointed(b, -1.8, -1.8, 3.3, high + 0.1, 1.4, ribbed((192, 24, 12), 2, 0.2, 0.2), (214, 70, 44))
    for way in ((0, 1), (1, 0)):
        dormer(b, way, 1.0, -0.15 if way[1] else 0.15, high + 0.42, red)
    # the porch with a path to the street
    b.slab(-0.45, 1.15, 0.6, 0.8, 0.012, tiled((226, 210, 172), 0.2, 0.8))
    b.block(-0.5, 1.15, 0.7, 0.4, 0, 0.1, (226, 210, 172))
    Wall(b, (0, 1), 1.16).shape(arch(0.2, 0.68), 0.03, plain((44, 92, 170), 0.06), 0.03, -0.15, 0.1)
    b.block(-0.56, 1.12, 0.82, 0.46, 0.86, 0.08, red)
    for x in (-0.48, 0.18):
        b.mast(x, 1.52, 0.1, 0.76, WHITE, 0.035)
    # the garden
    for x, y, w, d in ((-1.8, 1.62, 1.2, 0.2), (0.35, 1.62, 1.45, 0.2), (1.6, -1.75, 0.2, 3.4)):
        b.block(x, y, w, d, 0, 0.24, plain((84, 138, 40), 0.25))
    b.tree(1.42, 1.36, 0.34)
    for i in range(5):
        b.ball((1.36, -1.3 + 0.42 * i, 0.09), 0.09, ((255, 214, 92), (255, 250, 236), (240, 120, 130))[i % 3])


def tower(b):
    b.block(-1.4, -1.4, 2.8, 2.8, 0, 0.55, (170, 174, 176), 1)
    top = 0.55
    for i in range(2 + b.level):
        size = 1.8 - 0.35 * i
        b.block(-size / 2, -size / 2, size, size, top, 1.0 - 0.1 * i, BLUE if i % 2 == 0 else (96, 140, 176), 3, lit=0.75)
        top += 1.0 - 0.1 * i
    b.mast(0, 0, top, 0.6)
    b.lamp(0, 0, top + 0.6)
    b.tree(1.7, 1.7)
    b.tree(-1.7, 1.7)


def barrel(b, x, y, color, z=0.0):
    if not b.has_people:
        return  # Barrels are filled when people work in the building.
    b.round(x, y, 0.13, z, 0.32, color)
    for up in (0.07, 0.22):
        b.add(Tube((x, y, z + up), (x, y, z + up + 0.035), 0.142), shade(color, 0.6), NOWHERE)
    b.add(Tube((x, y, z + 0.31), (x, y, z + 0.33), 0.1), shade(color, 1.25), NOWHERE)


def worker(b, x, y, size=1.0, color=(238, 146, 46), helmet=(250, 206, 66), trousers=(84, 106, 156)):
    """A worker or a soldier, who looks at the viewer."""
    if not b.has_people:
        return
    if hasattr(b, 'person'):  # a `Showpiece`
        return b.person(x, y, size, helmet == OLIVE)
    which = round(11 * x + 7 * y)
    person = soldier(which % 3, color, helmet) if helmet == OLIVE else heroes.BUILDERS[which % 2]
    statue = heroes.Statue(person, x, y, 0.2)
    b.add(statue, statue.look, NOWHERE)
    heroes.shadow(b, x, y, 0.2)


@functools.cache
def soldier(which, cloth, helmet):
    from .troops import PEOPLE
    return heroes.Trooper(*PEOPLE[('man', 'woman', 'sergeant')[which]], cloth=cloth, top=helmet)


def ladder(b, x, y, r, turn, high):
    """A ladder on a round tank."""
    c, s = math.cos(turn), math.sin(turn)
    at = lambda side, z: (x + (r + 0.07) * c - side * s, y + (r + 0.07) * s + side * c, z)
    for side in (-0.1, 0.1):
        b.tube(at(side, 0), at(side, high + 0.14), 0.026, GOLD)
    for i in range(int(high / 0.13)):
        b.add(Tube(at(-0.1, 0.1 + i * 0.13), at(0.1, 0.1 + i * 0.13), 0.02), GOLD, NOWHERE)


def tank(b, x, y, r, high, color, turn=0.35, other=None):
    """A tank for resources. Its colours show what it contains."""
    b.round(x, y, r + 0.07, 0, 0.1, (108, 114, 122))
    b.round(x, y, r, 0.1, high - 0.1, ribbed((226, 228, 226), 2, 0.3, 0.08))
    for low, up, look in ((0.2, 0.42, color), (0.5, 0.72, other)) if other else ((0.36, 0.62, color), (0.7, 0.76, color),
                                                                                 (0.22, 0.28, color)):
        b.add(Tube((x, y, high * low), (x, y, high * up), r + 0.012), plain(look, 0.05, 0.08), NOWHERE)
    b.dome(x, y, r, high, (206, 212, 216) if other else color, 0.42)
    b.add(Tube((x, y, high - 0.05), (x, y, high + 0.03), r + 0.045), (92, 100, 112), NOWHERE)
    b.round(x, y, 0.17, high + 0.26 * r, 0.2, (196, 202, 208), 0.14)
    b.add(Ball((x, y, high + 0.26 * r + 0.2), 0.1), (226, 86, 60), NOWHERE)
    for i in range(12):  # a railing
        c, s = math.cos(i * math.pi / 6), math.sin(i * math.pi / 6)
        d, t = math.cos((i + 1) * math.pi / 6), math.sin((i + 1) * math.pi / 6)
        b.add(Tube((x + r * c, y + r * s, high), (x + r * c, y + r * s, high + 0.17), 0.018), GOLD, NOWHERE)
        b.add(Tube((x + r * c, y + r * s, high + 0.17), (x + r * d, y + r * t, high + 0.17), 0.018), GOLD, NOWHERE)
    ladder(b, x, y, r, turn, high)


def valve(b, x, y, z):
    """A red wheel on a pipe."""
    b.tube((x, y, z), (x, y, z + 0.2), 0.03, STEEL)
    b.add(Tube((x, y, z + 0.2), (x, y, z + 0.24), 0.13), RED, NOWHERE)


def store(b):
    """Tanks for uranium (green) and titanite (blue)."""
    green, blue, high = (92, 164, 78), (64, 134, 200), 1.0 + 0.35 * b.level
    b.slab(-1.9, -0.2, 3.8, 0.4, 0.012, plain((92, 96, 104), 0.2))
    b.slab(-0.2, -1.9, 0.4, 3.8, 0.012, plain((92, 96, 104), 0.2))
    tank(b, -0.98, -0.98, 0.76, high + 0.1, green, 0.8, blue)
    tank(b, 0.98, -0.98, 0.76, high, blue, 0.3)
    tank(b, -0.98, 0.98, 0.76, high, green, 1.25)
    # There is room for goods and for a worker in front.
    if b.level > 1:
        tank(b, 0.8, 0.8, 0.5, 0.7, GOLD, 0.8)
    else:
        b.crates(0.45, 0.45, (WOOD, (82, 132, 178), (178, 128, 70), WOOD), 0.42)
    pipe = (236, 176, 64)
    b.pipe((-0.98, -0.3, 0.22), (-0.98, 0.3, 0.22), r=0.08, color=pipe)
    b.pipe((-0.3, -0.98, 0.22), (0.3, -0.98, 0.22), r=0.08, color=pipe)
    b.pipe((-0.3, 1.2, 0.2), (0.12, 1.2, 0.2), (0.12, 1.2, 0), r=0.08, color=pipe)
    b.pipe((1.2, -0.3, 0.2), (1.2, 0.12, 0.2), (1.2, 0.12, 0), r=0.08, color=pipe)
    valve(b, -0.08, 1.2, 0.24)
    valve(b, 1.2, -0.08, 0.24)
    for x, y, color in ((0.4, 1.75, green), (0.7, 1.75, green), (0.55, 1.5, green), (1.75, 0.4, blue), (1.75, 0.7, blue),
                        (1.5, 0.55, blue)):
        barrel(b, x, y, color)
    worker(b, 1.1, 1.62)
    b.stripes(1.2, 1.75, 0.7, 0.14)


def bank(b):
    for i in range(3):
        b.block(-1.7 + i * 0.1, -1.7 + i * 0.1, 3.4 - i * 0.2, 3.4 - i * 0.2, i * 0.1, 0.1, (206, 200, 186))
    high = 0.95 + 0.3 * b.level
    b.block(-1.1, -1.1, 2.2, 2.2, 0.3, high, (214, 202, 172), 1, lit=0.4)
    for i in range(4):
        for x, y in ((-1.25 + i * 0.83, 1.25), (1.25, -1.25 + i * 0.83)):
            b.round(x, y, 0.17, 0.3, high, (255, 246, 226), 0.14)
    b.block(-1.45, -1.45, 2.9, 2.9, 0.3 + high, 0.16, (222, 214, 192))
    if b.level < 2:
        b.gable(-1.55, -1.55, 3.1, 3.1, 0.46 + high, 0.95, ribbed((222, 146, 14), 0, 0.3, 0.2))
        medal(b, (0.2, 0.2, 2.0 + high), 0.95, plain((255, 206, 70), 0, 0.5), (214, 116, 10))
    else:
        b.round(0, 0, 0.95, 0.46 + high, 0.3, WHITE)
        b.dome(0, 0, 0.9, 0.76 + high, GOLD)
        b.mast(0, 0, 1.45 + high, 0.4, GOLD)


def research(b):
    """An observatory with a huge telescope."""
    high, white, violet, yellow = 0.8 + 0.35 * b.level, (240, 240, 232), (132, 96, 208), (246, 184, 54)
    b.round(0, 0, 1.75, 0, 0.1, (164, 170, 172))
    b.round(0, 0, 1.62, 0.1, high, porthole(white, 18, 0.3, high, 1 + b.level), 1.56)
    b.round(0, 0, 1.7, high + 0.08, 0.14, yellow)
    low, r = high + 0.22, 1.42
    b.round(0, 0, r + 0.06, low, 0.16, (176, 186, 196))
    b.dome(0, 0, r, low + 0.16, violet, 0.86)
    # The telescope looks out of a gap in the dome.
    way = np.array((-0.1, 0.72, 0.85))
    way /= np.linalg.norm(way)
    side, start = np.cross(way, (0, 0, 1.0)), np.array((0, 0, low + 0.25))
    side /= np.linalg.norm(side)
    at = lambda far: start + way * far
    for first, last, wide, end, look in ((0.9, 1.46, 0.66, 0.6, (66, 48, 112)), (1.0, 1.95, 0.42, 0.42, white), (1.5, 1.66, 0.47, 0.47, yellow),
                                         (1.95, 2.5, 0.5, 0.54, white), (2.42, 2.56, 0.6, 0.6, yellow),
                                         (2.56, 2.57, 0.48, 0.48, plain((110, 200, 244), 0, 0.35))):
        b.add(Tube(at(first), at(last), wide, end), look, NOWHERE)
    if b.level:
        b.round(-1.5, 1.5, 0.34, 0, high + 0.5, (84, 178, 178))
        b.dome(-1.5, 1.5, 0.34, high + 0.5, white)


def senate(b):
    high = 0.8 + 0.25 * b.level
    b.block(-1.75, -1.75, 3.5, 3.5, 0, 0.15, (206, 200, 186))
    b.block(-1.45, -1.45, 2.9, 2.9, 0.15, high, WHITE, 1 + (b.level > 1), lit=0.4)
    for i in range(6):
        b.round(-1.4 + i * 0.56, 1.58, 0.085, 0.15, high, WHITE)
        b.round(1.58, -1.4 + i * 0.56, 0.085, 0.15, high, WHITE)
    b.block(-1.65, -1.65, 3.3, 3.3, 0.15 + high, 0.12, (226, 222, 212))
    b.round(0, 0, 1.0, 0.27 + high, 0.45, WHITE)
    for x, y in ring(16, 1.02):
        b.round(x, y, 0.05, 0.27 + high, 0.45, (196, 196, 190))
    b.dome(0, 0, 0.98, 0.72 + high, (104, 158, 138) if b.level < 2 else GOLD)
    b.round(0, 0, 0.14, 1.45 + high, 0.22, WHITE)
    b.mast(0, 0, 1.65 + high, 0.35, GOLD)
    b.flag(-1.8, 1.85, 0, 1.3, BLUE)


def globe(place, normal):
    """The earth: blue seas and green land."""
    x, y, z = normal.T
    land = noise(x + 5.2, y + 3.1, z + 7.4, scale=2.1) + 0.25 * noise(x + 1, y + 2, z + 3, scale=6)
    color = np.where((land > 0.66)[:, None], light((112, 182, 72)), light((44, 132, 214)))
    color = np.where((abs(land - 0.66) < 0.02)[:, None], light((240, 224, 168)), color)
    return color, color * 0.12


def consulate(b):
    """A round house with columns, a strong roof and a large globe."""
    high, white = 0.95 + 0.35 * b.level, (255, 242, 216)
    b.round(0, 0, 1.75, 0, 0.12, (224, 210, 180))
    b.round(0, 0, 1.1, 0.12, high + 0.08, porthole(shade(white, 0.94), 10, 0.3, high))
    for x, y in ring(10, 1.4, 0.16):
        b.round(x, y, 0.16, 0.12, high + 0.08, white, 0.13)
    b.round(0, 0, 1.64, 0.2 + high, 0.15, white)
    top = 0.35 + high
    b.round(0, 0, 1.76, top, 0.56, ribbed((172, 22, 74), 2, 0.19, 0.2), 0.78)
    b.round(0, 0, 0.78, top + 0.56, 0.12, GOLD, 0.55)
    b.add(Ball((0, 0, top + 1.42), 0.95), globe, NOWHERE)
    # This disc behind the globe looks like a ring around it.
    b.add(Tube((-0.3, -0.3, top + 1.12), (-0.24, -0.24, top + 1.18), 1.1), plain(GOLD, 0, 0.2), NOWHERE)


def radar(b):
    """A round station that carries a huge dish."""
    high, blue, white = 0.6 + 0.3 * b.level, (52, 108, 190), (232, 234, 230)
    b.round(0, 0, 1.68, 0, 0.12, (148, 152, 152))
    b.round(0, 0, 1.5, 0.12, high, porthole(white, 16, 0.24, high), 1.42)
    b.round(0, 0, 1.55, high, 0.16, blue)
    b.round(0, 0, 1.44, high + 0.16, 0.02, tiled((150, 164, 178), 0.4))
    low, at = high + 0.18, -0.35
    b.round(at, at, 0.78, low, 0.2, (240, 170, 52))
    b.round(at, at, 0.62, low + 0.2, 0.7, white, 0.36)
    # the dish: its rim, its hollow inner side and the receiver
    way, r = np.array((-0.12, 0.7, 0.66)), 1.42
    way /= np.linalg.norm(way)
    back = np.array((at, at, low + 1.05))
    for start, end, wide, wider in ((0, 0.14, 0.3, 0.7), (0.14, 0.3, 0.7, 0.92), (0.3, 0.48, 0.92, 1)):
        b.add(Tube(back + way * start * r, back + way * end * r, wide * r, wider * r), shade(white, 0.9), NOWHERE)
    middle = back + way * 0.48 * r
    right = np.cross(way, (0, 0, 1.0))
    right /= np.linalg.norm(right)
    above = np.cross(right, way)
    # The darker rings lie lower, so that the inside looks hollow.
    for i, (size, color) in enumerate(((1.03, (236, 100, 52)), (0.9, (136, 160, 188)), (0.8, (164, 184, 206)), (0.66, (188, 202, 216)),
                                       (0.48, (206, 214, 222)))):
        start = middle - above * 0.09 * max(0, i - 1) + way * 0.006 * i
        b.add(Tube(start, start + way * 0.07, size * r), plain(color, 0, 0.12), NOWHERE)
    front = middle + way * 0.85
    for turn in range(3):
        side = right * math.cos(turn * 2.094 - 0.52) + above * math.sin(turn * 2.094 - 0.52)
        b.add(Tube(middle + side * 0.94 * r, front, 0.04), (104, 116, 132), NOWHERE)
    b.add(Tube(front - way * 0.12, front + way * 0.14, 0.15, 0.2), blue, NOWHERE)
    b.add(Ball(front + way * 0.16, 0.2), plain((236, 72, 48), 0, 0.25), NOWHERE)
    b.mast(1.2, -1.2, 0, high + 1.2)
    b.lamp(1.2, -1.2, high + 1.2)
    if b.level:
        b.dome(1.62, 0.9, 0.4, 0, white, 1.3)
    if b.level > 1:
        b.dome(0.9, 1.62, 0.4, 0, white, 1.3)


def gate_of_trade(b):
    """A few containers beside a road, and a huge crane above it."""
    teal, red, yellow = (20, 164, 170), (232, 70, 46), (255, 184, 28)
    b.slab(-1.95, -0.55, 3.9, 1.1, 0.012, plain(ASPHALT, 0.2))
    box = lambda x, y, z, color: b.block(x, y, 1.7, 0.9, z, 0.72, ribbed(color, 0, 0.24, 0.2))
    for floor in range(1 + (b.level > 0)):
        box(-1.8, -1.75, floor * 0.73, teal)
    for floor in range(1 + (b.level > 1)):
        box(0.1, -1.75, floor * 0.73, teal)
    box(-1.8, 0.95, 0, teal)
    truck(b, 0.75, 0.05, (56, 126, 206), 1.5)
    high = 2.4 + 0.15 * b.level
    for y in (-0.72, 0.72):
        for x in (-1.65, 1.65):
            b.tube((x, y, 0), (x, y, high), 0.15, yellow)
        b.add(Tube((-1.95, y, high), (1.95, y, high), 0.18), yellow, NOWHERE)
    b.board(-0.95, -0.85, 1.0, 1.7, high + 0.1, 0.34, yellow)
    for x in (-1.0, 0.1):
        b.add(Tube((x, 0, high), (x, 0, high - 0.6), 0.035), DARK, NOWHERE)
    b.board(-1.3, -0.45, 1.7, 0.9, high - 1.25, 0.72, ribbed(red, 0, 0.24, 0.2))


def truck(b, x, y, color, size=1.0):
    b.block(x - 0.55 * size, y - 0.2 * size, 0.75 * size, 0.4 * size, 0.13 * size, 0.42 * size, ribbed(color, 0, 0.1 * size, 0.15))
    b.block(x + 0.24 * size, y - 0.18 * size, 0.28 * size, 0.36 * size, 0.1 * size, 0.34 * size, WHITE)
    b.block(x + 0.42 * size, y - 0.15 * size, 0.11 * size, 0.3 * size, 0.26 * size, 0.13 * size, (60, 90, 120))
    for dx in (-0.4, -0.15, 0.36):
        b.tube((x + dx * size, y - 0.21 * size, 0.09 * size), (x + dx * size, y + 0.21 * size, 0.09 * size), 0.09 * size,
               (42, 42, 44))


def transport(b):
    b.block(-1.8, -1.8, 3.5, 1.5, 0, 0.8 + 0.3 * b.level, (232, 222, 200), 1 + (b.level > 1), (222, 146, 14))
    for i in range(3):
        b.door(-1.5 + i * 1.1, -0.3, 0.7, 0.55, color=(200, 150, 60))
        if i <= b.level + 1:
            truck(b, -1.1 + i * 1.1, 0.7, (BRICK, BLUE, OLIVE)[i])
    b.slab(-1.95, 0.2, 3.9, 1.0, 0.012, plain(ASPHALT, 0.2))
    b.crates(1.1, 1.45)


def parcel(b, x, y, z, size, color, ribbon=RED):
    b.block(x - size / 2, y - size / 2, size, size, z, size * 0.8, color)
    b.block(x - size * 0.09, y - size * 0.52, size * 0.18, size * 1.04, z, size * 0.83, ribbon)
    b.block(x - size * 0.52, y - size * 0.09, size * 1.04, size * 0.18, z, size * 0.83, ribbon)


def logistics(b):
    """Halls from which parcels leave on a conveyor belt."""
    for i in range(1 + (b.level > 0)):
        hangar(b, -1.85 + i * 1.85, -1.85, 1.75, 1.9, 0.95, BLUE if i == 0 else GOLD)
    b.block(-1.25, 0, 0.55, 1.75, 0, 0.3, DARK)
    b.block(-1.25, 1.2, 2.9, 0.55, 0, 0.3, DARK)
    for x, y, color, ribbon in ((-0.97, 0.35, WHITE, RED), (-0.97, 1.0, SAND, BLUE), (-0.3, 1.47, WHITE, GOLD),
                                (0.45, 1.47, SAND, RED), (1.2, 1.47, WHITE, BLUE)):
        parcel(b, x, y, 0.3, 0.4, color, ribbon)
    parcel(b, 0.7, 0.55, 0, 0.75 if b.level < 2 else 0.95, RED, GOLD)
    if b.level == 0:
        b.tree(1.2, -1.1, 0.36)
        parcel(b, 0.5, -0.9, 0, 0.5, SAND, RED)


def parade(b):
    """A flat square with a star, where a few soldiers stand beside a flag. It is low, so that the door of the command centre
    behind it stays visible."""
    stone, pale = (186, 172, 146), (226, 216, 192)
    b.slab(-1.9, -1.9, 3.8, 3.8, 0.01, plain(pale, 0.08))
    b.slab(-1.72, -1.72, 3.44, 3.44, 0.014, tiled(stone, 0.86))
    for r, z, color in ((1.14, 0.018, pale), (1.04, 0.022, stone)):
        b.add(Tube((-0.25, -0.25, 0), (-0.25, -0.25, z), r), plain(color, 0.06), NOWHERE)
    # The star lies on the ground. One of its points shows the way to the command centre.
    b.face([(-0.25 + (s - up) * FRONT, -0.25 - (s + up) * FRONT, 0.026) for s, up in star_shape(0.9, 0.38)], plain(pale, 0.04), NOWHERE)
    for x, y in ((-1.35, 1.5), (1.5, -1.35))[:1 + (b.level > 1)]:
        b.flag(x, y, 0, 1.9, BLUE)
    for side in (-0.65, 0, 0.65) if b.level else (-0.4, 0.4):
        worker(b, 1.1 + side, 1.1 - side, 1.25, shade(OLIVE, 1.15), OLIVE, SAND)


def bunker(b, hill=(116, 152, 64), roof=(92, 124, 160)):
    """A hill with a huge round door of steel, and a small dome on top."""
    stone, yellow = (206, 198, 178), (246, 184, 54)
    high = 1.3 + 0.12 * b.level
    b.add(Ball((-0.25, -0.25, 0), (1.75, 1.75, high), 0), plain(hill, 0.45), 0)
    # The entrance faces the viewer. Each part is farther out than the one before.
    place = lambda out, z: (0.3 + out * FRONT, 0.3 + out * FRONT, z)
    for start, end, wide, look in ((0, 1.05, 1.12, stone), (1.05, 1.1, 0.98, yellow), (1.1, 1.14, 0.86, (62, 74, 92)),
                                   (1.14, 1.3, 0.78, (112, 136, 164)), (1.3, 1.34, 0.5, (150, 172, 196))):
        b.add(Tube(place(start, 0.78), place(end, 0.78), wide), plain(look, 0.08, 0.12), NOWHERE)
    for i in range(10):  # bolts
        turn = i * math.pi / 5
        x, y, z = place(1.3, 0.78 + 0.64 * math.cos(turn))
        b.add(Ball((x + 0.64 * math.sin(turn) * FRONT, y - 0.64 * math.sin(turn) * FRONT, z), 0.07), yellow, NOWHERE)
    for i in range(3):  # the wheel that opens the door
        turn = i * math.pi / 3
        side, up = 0.44 * math.sin(turn), 0.44 * math.cos(turn)
        x, y, z = place(1.44, 0.78)
        b.add(Tube((x + side * FRONT, y - side * FRONT, z + up), (x - side * FRONT, y + side * FRONT, z - up), 0.06), RED, NOWHERE)
    b.add(Ball(place(1.44, 0.78), 0.14), yellow, NOWHERE)
    b.round(-0.7, -0.7, 0.4, high - 0.25, 0.4, STEEL)
    b.dome(-0.7, -0.7, 0.46, high + 0.15, roof, 0.6)
    b.mast(-1.35, 0.2, 0.5, 1.5)
    b.lamp(-1.35, 0.2, 2.0)
    if b.level:
        b.tube((-0.55, -0.55, high + 0.3), (0.1, -0.1, high + 0.42), 0.07, DARK)
    if b.level > 1:
        for x, y in ring(10, 1.85, 0.3)[2:]:
            b.block(x - 0.1, y - 0.1, 0.2, 0.2, 0, 0.22, stone)


def turret(b, color=(98, 146, 48)):
    b.round(0, 0, 1.0, 0, 0.3, (146, 148, 146))
    b.round(0, 0, 0.95, 0.3, 0.35, STEEL, 0.85)
    b.dome(0, 0, 0.8, 0.65, color)
    for i in range(1 + b.level):
        s = (i - b.level / 2) * 0.32
        b.tube((0.35 - s * 0.7, 0.35 + s * 0.7, 1.0), (1.35 - s * 0.7, 1.35 + s * 0.7, 1.26), 0.11, DARK, 0.085)
        b.tube((1.25 - s * 0.7, 1.25 + s * 0.7, 1.234), (1.42 - s * 0.7, 1.42 + s * 0.7, 1.278), 0.13, (50, 52, 56))
    rim(b, ring(8, 1.85, math.pi / 8), 0.8, 0, 0.42, plain((214, 184, 130), 0.05))  # a low wall
    b.add(Tube((0, 0, 0.3), (0, 0, 0.38), 1.1), GOLD, NOWHERE)


def rockets(b):
    b.round(0, 0, 1.0, 0, 0.3, (146, 148, 146))
    b.round(0, 0, 0.55, 0.3, 0.3, STEEL)
    b.prism([(-0.6, -0.5, 0.6), (0.6, -0.5, 0.6), (0.6, 0.5, 0.95), (-0.6, 0.5, 0.95)], (0, -0.15, 0.42), OLIVE)
    for i in range(3 + b.level):
        x = -0.45 + i * 0.9 / (2 + b.level)
        b.tube((x, 0.3, 1.05), (x, 0.85, 1.24), 0.11, WHITE)
        b.tube((x, 0.85, 1.24), (x, 1.05, 1.31), 0.11, RED, 0.01)


def detector(b):
    b.round(0, 0, 1.35, 0, 0.1, (118, 124, 132))
    b.add(Tube((0, 0, 0.1), (0, 0, 0.115), 1.25), (96, 190, 200), NOWHERE)
    b.add(Tube((0, 0, 0.115), (0, 0, 0.13), 1.15), (92, 98, 108), NOWHERE)
    for x, y in ring(3, 1.0, 0.8):
        b.tube((x, y, 0.1), (x * 0.2, y * 0.2, 1.1), 0.07, WHITE)
        b.round(x, y, 0.16, 0.1, 0.14, GOLD)
    for x, y in ((-1.45, 0.95), (0.95, -1.45)):
        b.block(x, y, 0.5, 0.5, 0, 0.55, (72, 112, 156))
        b.lamp(x + 0.25, y + 0.25, 0.58, (120, 230, 140), 0.06)
    b.crates(0.95, 1.05, (WOOD, OLIVE), 0.3)
    b.round(0, 0, 0.6, 0, 0.3, (146, 148, 146))
    b.round(0, 0, 0.22, 0.3, 1.3 + 0.3 * b.level, STEEL, 0.12)
    b.round(0, 0, 0.42, 1.6 + 0.3 * b.level, 0.12, DARK)
    b.ball((0, 0, 2.0 + 0.3 * b.level), 0.34, plain((96, 190, 200), 0.05, 0.35))


def wall(b):
    b.block(-2, -0.3, 4, 0.6, 0, 0.95 + 0.25 * b.level, tiled((150, 156, 162), 0.5))
    for i in range(7):
        b.block(-2 + i * 0.6, -0.3, 0.36, 0.6, 0.95 + 0.25 * b.level, 0.2, (164, 170, 176))


def wall_tower(b):
    high = 1.7 + 0.35 * b.level
    b.round(0, 0, 0.95, 0, high, tiled((150, 156, 162), 0.5), 0.85)
    b.round(0, 0, 1.05, high, 0.3, (164, 170, 176))
    for x, y in ring(10, 0.95):
        b.block(x - 0.13, y - 0.13, 0.26, 0.26, high + 0.3, 0.2, (164, 170, 176))
    b.lamp(0, 0, high + 0.5, (255, 214, 140), 0.12)


def gate(b):
    high = 1.5 + 0.3 * b.level
    for x in (-2, 1.0):
        b.block(x, -0.5, 1.0, 1.0, 0, high, tiled((150, 156, 162), 0.5))
        for dx, dy in ((0, 0), (0.7, 0), (0, 0.7), (0.7, 0.7)):
            b.block(x + dx, -0.5 + dy, 0.3, 0.3, high, 0.2, (164, 170, 176))
    b.block(-1, -0.2, 2, 0.4, 0, 1.0, ribbed((92, 100, 110), 0, 0.25))
    b.stripes(-1, 0.5, 2, 0.25)
    b.block(-1, -0.3, 2, 0.6, 1.0, 0.3, (164, 170, 176))


def road(b):
    b.slab(-2, -0.8, 4, 1.6, 0.01, plain(ASPHALT, 0.2))
    for i in range(4):
        b.slab(-1.85 + i, -0.04, 0.6, 0.08, 0.02, WHITE)


def statue(b):
    """A statue of a soldier with a banner. There are lamps around it."""
    stone, bronze = tiled((196, 190, 176), 0.45), shade(GOLD, 0.92)
    b.slab(-1.7, -1.7, 3.4, 3.4, 0.01, tiled(SAND, 0.6))
    b.block(-1.15, -1.15, 2.3, 2.3, 0, 0.18, stone)
    b.block(-0.9, -0.9, 1.8, 1.8, 0.18, 0.18, stone)
    b.block(-0.55, -0.55, 1.1, 1.1, 0.36, 0.95, stone)
    b.block(-0.65, -0.65, 1.3, 1.3, 1.31, 0.12, stone)
    for side in (-0.16, 0.16):
        b.tube((side, -side, 1.43), (side * 0.7, -side * 0.7, 2.1), 0.12, bronze)
    b.ball((0, 0, 2.42), (0.27, 0.27, 0.42), bronze)
    b.ball((0, 0, 2.96), 0.16, bronze)
    b.dome(0, 0, 0.2, 2.98, bronze)
    b.tube((-0.26, 0.26, 2.68), (-0.3, 0.34, 2.1), 0.09, bronze)
    b.tube((0.24, -0.24, 2.68), (0.42, -0.42, 3.1), 0.09, bronze)
    b.flag(0.42, -0.42, 1.9, 2.1, RED)
    for x, y in ((1.45, 1.45), (-1.45, 1.45), (1.45, -1.45)):
        b.post(x, y)


def cross_sign(b, x, y, z, size, slope=0.0):
    """A white cross on a green disc, which is painted on the ground or on a roof. `slope` is the angle of the roof."""
    at = lambda u, v: (x + u * size, y + v * size * math.cos(slope), z - v * size * math.sin(slope))
    green = lambda place, normal: (0 * place, light(EMERALD))  # This colour ignores the sun, which would make it pale.
    b.face([at(0.72 * math.cos(turn * math.pi / 12), 0.72 * math.sin(turn * math.pi / 12)) for turn in range(24)], green, NOWHERE)
    for u, v in ((0.5, 0.17), (0.17, 0.5)):
        b.face([at(-u, -v), at(u, -v), at(u, v), at(-u, v)], plain(WHITE, 0, 0.25), NOWHERE)


def hospital(b):
    """A round house with a large white cross on a green disc, and a place for helicopters."""
    high, white = 1.15 + 0.4 * b.level, (246, 244, 238)
    b.round(-0.35, -0.35, 1.5, 0, 0.1, (176, 176, 168))
    b.round(-0.35, -0.35, 1.36, 0.1, high, porthole(white, 14, 0.3, high, 1 + b.level))
    b.round(-0.35, -0.35, 1.46, high + 0.06, 0.16, EMERALD)
    b.dome(-0.35, -0.35, 1.34, high + 0.22, white, 0.42)
    at = lambda out, side, up: (-0.3 + out + side * FRONT, -0.3 + out - side * FRONT, high + 1.55 + up)
    for out, size, look in ((0, 0.9, white), (0.05, 0.8, plain(EMERALD, 0, 0.5))):
        b.add(Tube(at(out, 0, 0), at(out + 0.08, 0, 0), size), look, NOWHERE)
    # The cross consists of small squares, because construction sites show large parts as girders.
    half, square = 0.2, ((-1, -1), (1, -1), (1, 1), (-1, 1))
    for side, up in ((0, 0), (-2, 0), (2, 0), (0, -2), (0, 2)):
        b.face([at(0.14, (side + u) * half, (up + v) * half) for u, v in square], plain(white, 0, 0.9), NOWHERE)
    b.round(1.15, 1.15, 0.66, 0, 0.05, (112, 116, 120))
    cross_sign(b, 1.15, 1.15, 0.06, 0.7)
    if b.level:
        copter(b, 1.15, 1.15, 0.25, 0.5, WHITE)


def copter(b, x, y, z, size, color):
    at = lambda f, s, h=0: (x + (f + s) * 0.7 * size, y + (f - s) * 0.7 * size, z + h * size)
    b.ball(at(0.1, 0, 0.1), (0.38 * size, 0.38 * size, 0.27 * size), color)
    b.ball(at(0.32, 0, 0.12), (0.22 * size, 0.22 * size, 0.18 * size), (60, 96, 130))
    b.tube(at(-0.2, 0, 0.16), at(-1.2, 0, 0.28), 0.1 * size, color, 0.04 * size)
    b.tube(at(-1.2, 0.02, 0.2), at(-1.28, 0.02, 0.6), 0.06 * size, color)
    b.tube(at(0, 0, 0.3), at(0, 0, 0.5), 0.04 * size, DARK)
    for s in (-0.28, 0.28):
        b.tube(at(-0.4, s, -0.22), at(0.5, s, -0.22), 0.035 * size, DARK)
    for a in (0.5, 2.07, 3.64, 5.21):
        tip = at(1.15 * math.cos(a), 1.15 * math.sin(a), 0.5)
        b.tube(at(0, 0, 0.5), tip, 0.035 * size, (70, 72, 76))


def laboratory(b, fluid=(64, 206, 150), bubbles=(200, 255, 226), roof=(64, 132, 200)):
    """A round house and a huge flask."""
    high, white = 0.85 + 0.3 * b.level, (238, 238, 230)
    b.round(-0.75, -0.6, 1.12, 0, 0.1, (164, 168, 168))
    b.round(-0.75, -0.6, 1.02, 0.1, high, porthole(white, 12, 0.3, high))
    b.round(-0.75, -0.6, 1.1, high + 0.1, 0.12, roof)
    b.dome(-0.75, -0.6, 1.0, high + 0.22, white, 0.55)
    b.round(-0.75, -0.6, 0.3, high + 0.72, 0.12, roof)
    # the flask: its liquid, its glass and its neck
    x, y, liquid = 0.75, 0.75, plain(fluid, 0.05, 0.3)
    glass = plain((186, 226, 236), 0, 0.15)
    b.round(x, y, 1.06, 0, 0.14, (92, 106, 124))
    b.round(x, y, 0.92, 0.14, 0.2, liquid, 0.98)
    for low, tall, wide, top, look in ((0.34, 0.75, 0.98, 0.62, liquid), (1.09, 0.42, 0.62, 0.34, glass), (1.51, 0.5, 0.3, 0.3, glass)):
        b.add(Tube((x, y, low), (x, y, low + tall), wide, top), look, NOWHERE)
    b.add(Tube((x, y, 2.0), (x, y, 2.14), 0.4), WHITE, NOWHERE)
    b.add(Tube((x, y, 2.14), (x, y, 2.15), 0.26), (70, 130, 140), NOWHERE)
    for side, up, r in ((-0.3, 0.5, 0.13), (0.22, 0.72, 0.1), (0.02, 0.98, 0.08), (0.36, 0.4, 0.07)):  # bubbles
        out = (0.98 - 0.48 * (up - 0.34)) * FRONT - 0.06
        b.add(Ball((x + out + side * FRONT, y + out - side * FRONT, up), r), plain(bubbles, 0, 0.35), NOWHERE)
    b.pipe((0.1, -0.6, 0.5), (0.75, -0.6, 0.5), (0.75, 0, 0.5), r=0.09, color=(246, 184, 54))
    if b.level:
        tank(b, 1.3, -1.2, 0.45, 0.7 + 0.2 * b.level, roof)


def academy(b):
    """A brick school with two wings and a clock tower."""
    high, roof = 0.85 + 0.35 * b.level, (20, 130, 124)
    b.slab(-0.55, -0.2, 2.3, 1.9, 0.01, GRASS)
    b.slab(0.45, -0.2, 0.35, 2.1, 0.012, SAND)
    for x, y, w, d in ((-1.75, -1.75, 3.5, 1.2), (-1.75, -0.55, 1.1, 2.2)):
        b.block(x, y, w, d, 0, high, BRICK, 1 + b.level)
        b.block(x - 0.05, y - 0.05, w + 0.1, d + 0.1, high, 0.07, WHITE)
        b.gable(x - 0.05, y - 0.05, w + 0.1, d + 0.1, high + 0.07, 0.5, roof)
    b.block(0.25, -1.0, 0.75, 0.75, 0, high + 1.0, BRICK)
    b.block(0.2, -1.05, 0.85, 0.85, high + 1.0, 0.08, WHITE)
    b.block(0.5, -0.25, 0.26, 0.03, high + 0.6, 0.26, plain(WHITE, 0, 0.5))
    b.block(1.0, -0.75, 0.03, 0.26, high + 0.6, 0.26, plain(WHITE, 0, 0.5))
    b.dome(0.62, -0.62, 0.38, high + 1.08, GOLD if b.level > 1 else (104, 158, 138))
    b.mast(0.62, -0.62, high + 1.45, 0.35, GOLD)
    b.door(0.45, -0.25, 0.35, 0.45)
    b.flag(1.7, 1.75, 0, 1.5, BLUE)


def lair(b):
    rock = plain((112, 100, 92), 0.6)
    for x, y, r, h in ((-1.2, -1.1, 0.8, 2.7), (0.3, -1.4, 0.6, 2.1), (-1.5, 0.4, 0.5, 1.6), (1.3, -1.2, 0.5, 1.3),
                       (-1.2, 1.5, 0.4, 0.8)):
        b.round(x, y, r, 0, h, rock, 0.08)
        b.ball((x, y, 0), (r * 1.2, r * 1.2, h * 0.35), rock)
    b.round(0.4, 0.5, 1.05, 0, 0.3, plain((140, 108, 72), 0.6), 0.9)
    b.round(0.4, 0.5, 0.8, 0.3, 0.02, plain((88, 70, 52), 0.5))
    for x, y, c in ((0.2, 0.3, RED), (0.65, 0.35, (206, 150, 70)), (0.4, 0.75, RED)):
        b.ball((x, y, 0.5), (0.2, 0.2, 0.3), plain(c, 0.4, 0.12))


def plasma_store(b):
    for x, y in ((-0.95, -0.95), (0.95, -0.95), (-0.95, 0.95), (0.95, 0.95)):
        h = 0.9 + 0.3 * b.level
        b.round(x, y, 0.7, 0, 0.3, CERAMIC)
        b.round(x, y, 0.56, 0.3, h, plain(PLASMA, 0.1, 0.55))
        for i in range(3):
            b.round(x, y, 0.6, 0.3 + (i + 0.5) * h / 3, 0.06, CERAMIC)
        b.dome(x, y, 0.7, 0.3 + h, CERAMIC, 0.5)


def accelerator(b):
    b.round(0, 0, 1.8, 0, 0.35, CERAMIC)
    for i in range(24):
        a, c = i * math.pi / 12, (i + 1) * math.pi / 12
        b.tube((1.4 * math.cos(a), 1.4 * math.sin(a), 0.42), (1.4 * math.cos(c), 1.4 * math.sin(c), 0.42), 0.14,
               plain(PLASMA, 0, 0.5) if i % 4 else CERAMIC)
    b.round(0, 0, 0.75, 0.35, 1.4 + 0.3 * b.level, CERAMIC, 0.42)
    b.ball((0, 0, 2.1 + 0.3 * b.level), 0.5, plain(PLASMA, 0.05, 0.7))


def arcology(b):
    for x, y, r, h in ((-0.9, -0.9, 0.72, 2.6), (0.95, -0.7, 0.62, 1.9), (-0.7, 0.95, 0.6, 1.5), (0.9, 0.95, 0.5, 0.9)):
        h *= 1 + 0.15 * b.level
        b.round(x, y, r, 0, h, CERAMIC, r * 0.8)
        for i in range(int(h / 0.35)):
            z = 0.25 + i * 0.35
            b.round(x, y, r * (1 - 0.2 * z / h) + 0.012, z, 0.1, plain((120, 200, 230), 0, 0.5))
        b.dome(x, y, r * 0.8, h, (96, 160, 200))
        b.tree(x * 0.2 + 0.1, y * 1.7, 0.2)


def swirl(centre):
    """An upright portal to another time."""
    def look(place, normal):
        across, up = (place[:, 0] - place[:, 1]) * 0.7071, place[:, 2] - centre
        far = np.hypot(across, up)
        wave = 0.5 + 0.5 * np.sin(np.arctan2(up, across) * 3 + far * 9)
        color = light((96, 48, 150)) * (0.3 + wave[:, None])
        return color * 0.3, color * 1.2 + light((226, 200, 255)) * np.maximum(0, 1 - far / 0.75)[:, None] ** 2
    return look


def time_gate(b):
    b.round(0, 0, 1.9, 0, 0.2, CERAMIC)
    b.round(0, 0, 1.5, 0.2, 0.04, plain(PLASMA, 0.1, 0.15))
    centre, r = 1.75, 1.35
    side = lambda a, q: (q * math.cos(a) * 0.7071, -q * math.cos(a) * 0.7071, centre + q * math.sin(a))
    for i in range(28):
        a, c = i * math.pi / 14, (i + 1) * math.pi / 14
        b.tube(side(a, r), side(c, r), 0.2, CERAMIC if i % 7 else plain(PLASMA, 0, 0.9))
    b.face([side(i * math.pi / 12, r) for i in range(24)], swirl(centre))


def plasma_turret(b):
    turret(b, CERAMIC)
    b.ball((0, 0, 1.25), 0.3, plain(PLASMA, 0, 0.7))


def guard(b, color, size):
    """A robot that defends the base."""
    from .troops import robot
    b.round(0, 0, 1.6, 0, 0.12, (146, 148, 146))
    robot(b, color, size)


def harbour(b):
    """A pier in a bay."""
    bay = lambda r, z, look: b.face([((r + 0.25 * math.sin(3 * t + 1) + 0.12 * math.sin(5 * t)) * math.cos(t),
                                      (r + 0.2 * math.sin(2 * t)) * math.sin(t), z)
                                     for t in (i * math.pi / 30 for i in range(60))], look)
    bay(2.35, 0.0, plain((170, 160, 116), 0.4))
    bay(2.2, 0.015, plain((52, 94, 120), 0.35))
    b.block(-2, -1.9, 3.9, 1.0, 0, 0.3, tiled(SAND))
    b.block(-1.7, -1.8, 1.2, 0.7, 0.3, 0.6, BRICK, 1)
    for y in (-1.6, -1.1):
        b.block(1.0, y, 0.09, 0.09, 0.3, 1.9, GOLD)
    b.block(0.95, -1.7, 0.2, 2.1, 2.1, 0.14, GOLD)
    b.tube((1.05, 0.2, 2.1), (1.05, 0.2, 1.2), 0.015, DARK)
    b.block(0.85, 0.05, 0.4, 0.3, 0.95, 0.25, BLUE)
    for x in (-1.4, -0.4, 0.6, 1.6):
        b.round(x, -0.98, 0.06, 0.3, 0.14, DARK)


# The drawings by building type. 0 is used for all types that aren't listed.
BUILDINGS = {
    0: tower, 100: senate, 101: consulate, 102: lambda b: mine(b, (66, 178, 62)), 103: enrichment,
    104: lambda b: mine(b, (66, 136, 226)), 105: steelworks, 106: estate, 107: tower, 108: store, 109: bank,
    110: lambda b: command(b, terrace=1.8), 111: parade, 112: barracks, 113: quarters, 114: motors, 115: armour, 116: artillery, 118: airbase,
    119: space, 121: detector, 122: turret, 123: rockets, 124: gate_of_trade, 126: transport, 127: research, 138: radar,
    144: academy, 149: laboratory, 150: bunker,
    151: lambda b: laboratory(b, (238, 84, 168), (255, 212, 238), (138, 84, 204)), 152: hospital, 156: hospital, 200: wall,
    201: wall_tower, 202: gate, 500: road, 506: lambda b: guard(b, OLIVE, 1.45),
    507: lambda b: guard(b, BRICK, 1.7), 801: statue,
    803: lambda b: bunker(b, (142, 146, 152), (214, 58, 48)), 804: parade, 805: barracks, 806: armour, 807: airbase,
    810: lambda b: mine(b, PLASMA), 811: plasma_store, 812: barracks, 813: accelerator, 814: time_gate, 817: arcology,
    822: plasma_turret, 850: logistics, 1000: lair, 1001: headquarters}
CONCRETE, PAVING = (134, 142, 150), (186, 176, 154)
# What is around a building. For other buildings, this is concrete.
GROUNDS = {**dict.fromkeys((0, 101, 106, 107, 112, 113, 127, 144, 150, 152, 156, 801, 803, 805), lawn),
           **dict.fromkeys((100, 109, 111, 804), PAVING), 110: None}
# Buildings that are larger than their slot.
SIZES = {110: 2.4}
SHARPER = 1.25  # how many times as many pixels they have

# The type ids of the buildings that fill their lots: the most important ones, and those of the future city. All others are
# slightly smaller.
GREAT = 110, 112, 127, 1001, *range(810, 824)

CHALK = (214, 226, 150)  # the colour of lines on empty slots


def plan(type_id):
    """The only building that can stand on an empty slot. It is pale, and one can see the grass through it."""
    b = Building(None)
    b.has_people = False
    BUILDINGS[type_id](b)
    pixels = b.pixels()
    bright = pixels[..., :3].max(-1, keepdims=True) / 255
    return np.dstack([np.array((250, 252, 206)) * (0.25 + 0.75 * bright), pixels[..., 3] * 0.62]).round().astype(np.uint8)
