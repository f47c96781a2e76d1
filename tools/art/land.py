"""The ground of the world map. It consists of tiles that fit together in any order. The camera looks down at an angle,
so the things on the ground are drawn leaning back."""
import math

import numpy as np

from .icons import disc
from .paint import Picture, shade
from .parts import fir
from .solid import FINE, Solid, View, noise, plain, ribbed

TILE, SIDE = 256, 4  # the size of a tile in pixels and in units; a tile is as wide as a slot
GRASS, CLOUD, HOLE = (126, 146, 80), (148, 160, 170), (58, 62, 58)
# The direction in which the camera sees the ground. x points to the right and y away from the viewer.
LEAN = np.array([0, -1.19, 1])


class Land(Solid):
    towards_sun = np.array([-0.65, 0.1, 0.9])

    def __init__(self):
        super().__init__(TILE, TILE, TILE / SIDE, 0)

    def at(self, x, y, z=0):
        return (TILE / 2 + x * self.unit, TILE / 2 - (y - LEAN[1] * z) * self.unit)

    def add(self, body, look, low):
        super().add(body, look, low + 0.3 if low > 0.05 else low)  # light can pass below trees

    def view(self):
        line = ((np.arange(TILE * FINE) + 0.5) / FINE - TILE / 2) / self.unit
        x, y = np.meshgrid(line, -line)
        return View(np.stack([x, y, np.zeros_like(x)], -1), LEAN, lambda p: tuple(FINE * v for v in self.at(*p)))

    def pixels(self):
        self.face([(x, y, 0) for x, y in ((-2.2, -2.2), (2.2, -2.2), (2.2, 2.2), (-2.2, 2.2))], grass)
        return super().pixels()


WAVES = [(a, b) for a, b in np.random.RandomState(1).randint(-24, 25, (60, 2)).tolist() if a or b]


def grass(place, normal):
    """The colour of grass. It is equal at opposite edges of a tile, so that tiles fit together."""
    x, y = place[:, 0] * 2 * math.pi / SIDE, place[:, 1] * 2 * math.pi / SIDE
    wave = sum(np.sin(a * x + b * y + a * b) * 0.05 / math.sqrt(abs(a) + abs(b)) for a, b in WAVES)
    color = (np.array(GRASS) / 255) ** 2.2 * 0.78
    return color * (1 + wave)[:, None], np.zeros(3)


def spread(count, reach, apart, seed):
    """Returns random positions that aren't too close to each other or to the edges. The farthest ones come first."""
    chance, found = np.random.RandomState(seed), []
    for _ in range(4000):
        x, y = chance.uniform(-reach, reach - 0.25), chance.uniform(0.1 - reach, reach - 1.05)
        if all(math.hypot(x - a, y - b) > apart for a, b in found):
            found.append((x, y))
        if len(found) == count:
            break
    return sorted(found, key=lambda place: -place[1])


def leafy(b, x, y, size, shift=1.0):
    b.round(x, y, 0.06 * size, 0, 0.3 * size, (92, 70, 50))
    b.ball((x, y, 0.5 * size), (0.32 * size, 0.32 * size, 0.34 * size), plain(shade((84, 116, 58), shift), 0.5))
    b.ball((x - 0.14 * size, y - 0.1 * size, 0.42 * size), 0.22 * size, plain(shade((92, 124, 62), shift), 0.5))


def woods(count, apart, seed):
    """A small wood without straight edges."""
    def draw(b):
        for i, (x, y) in enumerate(spread(count, 1.8, apart, seed)):
            turn = math.atan2(y + 0.45, x + 0.1)
            if math.hypot((x + 0.1) / 1.75, (y + 0.45) / 1.4) > 0.98 + 0.16 * math.sin(3 * turn + seed) + 0.1 * math.sin(5 * turn + 2 * seed):
                continue
            (fir if (i * 7 + seed) % 5 < 3 else leafy)(b, x, y, 0.85 + i * 5 % 4 * 0.09, 0.85 + i * 3 % 4 * 0.1)
    return draw


ABOVE, RIGHT, BELOW, LEFT = 1, 2, 4, 8


def is_inside(x, y, joined):
    """Returns true if a tree can stand here. The open sides of a forest have deep bays, so that they don't look cut."""
    free = 9.0
    for i, (way, far, along) in enumerate(((RIGHT, 1.4 - x, y), (LEFT, x + 1.85, y), (ABOVE, 0.85 - y, x), (BELOW, y + 1.7, x))):
        if joined & way:
            continue
        middle = max(0, 1 - (along / 1.75) ** 2)  # the forest is equally wide where two tiles meet
        bay = 0.15 + middle * (0.55 + 0.55 * math.sin(3.1 * along + 2.1 * i + 1.7 * joined))
        far -= bay
        if far < 0:
            return False
        free = min(free, far) if free == 9.0 else min(free, far, math.hypot(free, far) - 0.45)
    return free >= 0


def forest(joined):
    """A dense wood that goes on in the neighbouring tiles on the sides `joined`. The trees at such a side stand on both
    tiles, and each tile shows its part of them."""
    chance = np.random.RandomState(3)
    upright = [(x, chance.uniform(-0.16, 0.16) + i % 2 * 0.2 - 0.1) for i, x in enumerate(np.arange(-1.6, 0.95, 0.28))]
    level = [(x + row % 2 * 0.17, row * 0.31 - 0.92 + chance.uniform(-0.07, 0.07)) for row in range(4)
             for x in np.arange(-1.6, 1.5, 0.36)]

    def draw(b):
        places = [(shift + SIDE / 2 * side, y) for way, side in ((RIGHT, 1), (LEFT, -1)) if joined & way for y, shift in upright]
        places += [(x, shift + SIDE / 2 * side) for way, side in ((ABOVE, 1), (BELOW, -1)) if joined & way for x, shift in level]
        for x, y in spread(110, 1.85, 0.29, 4 + joined):
            if is_inside(x, y, joined) and all(math.hypot(x - p, y - q) > 0.26 for p, q in places[:40]):
                places.append((x, y))
        for x, y in sorted(places, key=lambda place: -place[1]):
            # The look depends only on the place in the forest, so that a tree is equal on both tiles.
            i = int((x % SIDE) * 97 + (y % SIDE) * 57)
            (fir if i % 5 < 3 else leafy)(b, x, y, 0.85 + i % 4 * 0.08, 0.85 + i % 3 * 0.1)
    return draw


def bushes(count, seed, flowers=()):
    def draw(b):
        for i, (x, y) in enumerate(spread(count, 1.6, 0.6, seed)):
            b.ball((x, y, 0.03), (0.16 + i % 3 * 0.04, 0.13 + i % 3 * 0.04, 0.15), plain((88, 118, 62), 0.5))
        for i, (x, y) in enumerate(spread(26, 1.7, 0.28, seed + 1) if flowers else []):
            b.ball((x, y, 0.03), 0.055, plain(flowers[i % len(flowers)], 0.2))
    return draw


SUN, SHADE, EARTH = (0.22, 0.15, 0.0), (-0.17, -0.13, -0.03), (0.3, -0.06, 0.06)


def meadow(*patches, tufts=0):
    """Grass with patches in the sun, in the shade or of bare earth. Each is a position, a radius and one of the colours
    above. The edges of the tile stay as they are."""
    def look(place, normal):
        x, y = place[:, 0], place[:, 1]
        color, glow = grass(place, normal)
        edge = np.clip((2 - np.maximum(abs(x), abs(y))) / 0.5, 0, 1)
        for a, b, r, shift in patches:
            far = np.hypot(x - a, (y - b) * 1.25) / r + 0.55 * (noise(x + a, y + b, scale=1.4) - 0.5)
            part = np.clip(1.15 - far, 0, 1) * edge
            color = color * (1 + (part * part * (3 - 2 * part))[:, None] * np.array(shift))
        return color, glow

    def draw(b):
        b.face([(x, y, 0.006) for x, y in ((-2, -2), (2, -2), (2, 2), (-2, 2))], look)
        for i, (x, y) in enumerate(spread(tufts, 1.7, 0.45, 31 + tufts) if tufts else []):
            for lean in (-0.07, 0, 0.07):
                b.tube((x, y, 0), (x + lean, y, 0.16 + i % 3 * 0.03), 0.028, shade((104, 132, 62), 1 + i % 3 * 0.1), 0.004)
    return draw


def road(joined):
    """A dirt road to the sides `joined`. It crosses the edges of the tile in their middle."""
    ends = [end for way, end in ((ABOVE, (0, 2)), (RIGHT, (2, 0)), (BELOW, (0, -2)), (LEFT, (-2, 0))) if joined & way]
    bend = 0.4 if joined == ABOVE | BELOW else -0.4

    def at(a, b, part):
        """A point on the way from a to b. The way starts and ends at a right angle to the edges."""
        if a[0] == -b[0] and a[1] == -b[1]:
            side = bend * math.sin(part * math.pi) ** 2
            return a[0] + (b[0] - a[0]) * part + side * (a[0] == 0), a[1] + (b[1] - a[1]) * part + side * (a[1] == 0)
        back = 1 - part
        return tuple(a[i] * back * back + b[i] * part * part for i in (0, 1))
    middle = (0, 0) if len(ends) != 2 else None
    ways = [(end, middle) for end in ends] if middle else [ends]
    line = np.array([at(a, b, i / 40) if middle is None else (a[0] * (1 - i / 40), a[1] * (1 - i / 40)) for a, b in ways for i in range(41)])

    def look(place, normal):
        x, y = place[:, 0], place[:, 1]
        color, glow = grass(place, normal)
        far = np.min(np.hypot(x[:, None] - line[:, 0], y[:, None] - line[:, 1]), 1)
        inside = np.clip((2 - np.maximum(abs(x), abs(y))) / 0.4, 0, 1)
        rough = far + 0.16 * inside * (noise(x, y, scale=5) - 0.5)
        dust = np.clip((0.5 - rough) / 0.1, 0, 1)[:, None]
        ruts = 1 - 0.16 * np.clip(1 - abs(far - 0.2) / 0.09, 0, 1) + 0.1 * inside * (noise(x, y, scale=9) - 0.5)
        earth = (np.array((186, 164, 118)) / 255) ** 2.2 * 0.82 * ruts[:, None]
        edge = 1 - 0.14 * np.clip(1 - abs(rough - 0.56) / 0.14, 0, 1)[:, None]
        return color * edge * (1 - dust) + earth * dust, glow

    def draw(b):
        b.face([(x, y, 0.006) for x, y in ((-2, -2), (2, -2), (2, 2), (-2, 2))], look)
        for i, (x, y) in enumerate(spread(11, 1.7, 0.6, 50 + joined)):
            if np.min(np.hypot(x - line[:, 0], y - line[:, 1])) < 0.85:
                continue
            if i % 4 == 0:
                fir(b, x, y, 0.8)
            elif i % 4 == 1:
                leafy(b, x, y, 0.8)
            else:
                b.ball((x, y, 0.03), (0.16, 0.14, 0.15), plain((88, 118, 62), 0.5))
    return draw


def stones(seed):
    def draw(b):
        for i, (x, y) in enumerate(spread(13, 1.55, 0.5, seed)):
            r = 0.12 + i % 4 * 0.08
            b.ball((x, y, r * 0.2), (r, r * 0.85, r * 0.8), plain(shade((148, 146, 140), 0.9 + i % 3 * 0.08), 0.7))
    return draw


def field(color, has_hay=True):
    def rows(place, normal):
        wave = np.sin(place[:, 0] * 2 * math.pi / 0.32)
        rough = noise(place[:, 0], place[:, 1], scale=5)
        return (np.array(color) / 255) ** 2.2 * (0.72 + 0.2 * wave + 0.2 * rough)[:, None], np.zeros(3)

    def draw(b):
        b.face([(x, y, 0.012) for x, y in ((-1.6, -1.72), (1.5, -1.8), (1.74, -1.55), (1.7, 1.45), (1.45, 1.68), (-1.5, 1.74),
                                           (-1.76, 1.5), (-1.72, -1.5))], rows)
        for i, x in enumerate((-1.55, -1.15, -0.8, -0.2, 0.25)):
            b.ball((x, 1.72, 0.05), (0.2 + i % 2 * 0.06, 0.15, 0.2), plain((84, 114, 60), 0.5))
        if has_hay:
            b.ball((1.2, 1.1, 0.1), (0.22, 0.22, 0.2), plain((186, 164, 92), 0.4))
            b.ball((0.7, 1.25, 0.1), (0.2, 0.2, 0.18), plain((186, 164, 92), 0.4))
        else:  # a farm
            b.block(-1.35, -1.5, 1.15, 0.8, 0, 0.42, (206, 92, 66))
            b.gable(-1.42, -1.57, 1.29, 0.94, 0.42, 0.36, ribbed((116, 104, 100), 0))
            b.round(0.25, -1.15, 0.24, 0, 0.85, (176, 184, 190))
            b.dome(0.25, -1.15, 0.24, 0.85, (206, 212, 216))
    return draw


def pond(turn):
    def blob(b, r, z, look):
        b.face([((r + 0.13 * math.sin(3 * t + 0.4 + turn) + 0.06 * math.sin(5 * t)) * math.cos(t), (0.86 * r + 0.1 * math.sin(2 * t + turn)) *
                 math.sin(t), z)
                for t in (i * math.pi / 24 for i in range(48))], look)

    def water(place, normal):
        near = noise(place[:, 0] * 0.6, place[:, 1] * 2, scale=4)
        color = (np.array((52, 100, 134)) / 255) ** 2.2
        return color * (0.8 + 0.5 * near)[:, None], np.zeros(3)

    def draw(b):
        blob(b, 1.55, 0.01, plain((176, 164, 118), 0.4))
        blob(b, 1.36, 0.02, water)
        for angle in (2.65, -0.4, -2.3):
            leafy(b, 1.62 * math.cos(angle + turn), 1.4 * math.sin(angle + turn), 0.7)
    return draw


def hill(*parts, firs):
    """Each part is a position, a radius and a height. Two rocks lie on the first part."""
    def draw(b):
        for x, y, r, h in parts:
            b.ball((x, y, -0.15), (r, r * 0.9, h), plain(shade(GRASS, 0.96), 0.22))
        x, y, r, h = parts[0]
        for dx, dy, part in ((0.34, -0.3, 0.62), (-0.45, 0.3, 0.45)):
            b.ball((x + dx * r, y + dy * r, part * h), (0.14, 0.12, 0.12), plain((150, 148, 140), 0.5))
        for i, (x, y) in enumerate(firs):
            top = max([0] + [h * math.sqrt(max(0, 1 - ((x - a) / r) ** 2 - ((y - c) / r / 0.9) ** 2)) - 0.2 for a, c, r, h in parts])
            b.place = (0, 0, top)  # the hill's surface
            fir(b, x, y, 0.8 - i % 3 * 0.08)
        b.place = (0, 0, 0)
    return draw


def rock(place, normal):
    """Grey stone with layers, and with grass where it is flat or low."""
    x, y, z = place.T
    layers = 0.88 + 0.12 * np.sin(z * 16 + 2 * noise(x, y, scale=3)) + 0.25 * (noise(x + z, y - z, scale=6) - 0.5)
    stone = (np.array((158, 154, 142)) / 255) ** 2.2 * layers[:, None]
    green, _ = grass(place, normal)
    part = np.clip((0.42 + 0.35 * noise(x, y, scale=2.5) - z) * 5, 0, 1)[:, None]
    return stone * (1 - part) + green * part, np.zeros(3)


def crag(b, x, y, r, h, seed):
    """A rugged mountain of flat faces."""
    chance, sides = np.random.RandomState(seed), 9
    rings = []
    for part, high in ((1, 0), (0.74, 0.3), (0.42, 0.68), (0.16, 0.93)):
        rings.append([(x + r * part * far * math.cos(turn), y + r * 0.85 * part * far * math.sin(turn), h * high * lift)
                      for turn, far, lift in ((i * 2 * math.pi / sides + chance.uniform(-0.2, 0.2), chance.uniform(0.8, 1.15),
                                               chance.uniform(0.75, 1.2)) for i in range(sides))])
    for low, high in zip(rings, rings[1:]):
        for i in range(sides):
            j = (i + 1) % sides
            b.face([low[i], low[j], high[j]], rock, 0)
            b.face([low[i], high[j], high[i]], rock, 0)
    for i in range(sides):
        b.face([rings[-1][i], rings[-1][(i + 1) % sides], (x, y, h)], rock, 0)


def mountain(*parts, firs=()):
    """Each part is a position, a radius, a height and the number of its shape."""
    def draw(b):
        for part in parts:
            crag(b, *part)
        for i, (x, y) in enumerate(firs):
            fir(b, x, y, 0.8 - i % 3 * 0.08)
    return draw


def shore(p, x, y, corner=False):
    """The edge of the clouds. They begin above the tile and, in a corner, also on its right."""
    cloud = CLOUD
    p.fill([(x, y), (x + 64, y), (x + 64, y + 26), (x, y + 26)], cloud)
    puffs = [(5, 8), (19, 11), (33, 8), (46, 11), (59, 8)]
    places = [(a, 26, r) for a, r in puffs if r < 10 or not corner]
    if corner:
        p.fill([(x + 38, y), (x + 64, y), (x + 64, y + 64), (x + 38, y + 64)], cloud)
        places = [(5, 26, 5), (16, 26, 8), (29, 26, 9), (38, 35, 9), (38, 48, 8), (38, 59, 5)]
    for a, b, r in places:
        disc(p, x + a, y + b, min(r, a, 64 - a) if not corner else r, cloud)


WOODED = ((0.9, -0.35), (0.45, -0.4), (1.15, -0.55), (0.7, -0.65), (0.3, -0.75), (-0.6, -0.5), (-0.25, -0.75), (-0.95, -0.8), (-1.25, 0.5))
WHEAT, CLOVER = (160, 146, 84), (104, 132, 72)
ROWS = 8
# The tiles row by row. The first one is empty. The last ones show the clouds beyond the map, a hole in them and their
# edges.
TILES = [lambda b: None, bushes(9, 5), woods(7, 0.8, 8), woods(18, 0.56, 2), woods(60, 0.33, 4), field(WHEAT), stones(3), pond(0),
         mountain((-0.1, -0.1, 1.35, 1.5, 1), (0.95, -0.5, 0.75, 0.7, 2), firs=((-1.2, -1.0), (-0.9, -1.25), (1.4, -1.2)))]
EDGES = [CLOUD, HOLE, shore, lambda p, x, y: shore(p, x, y, True)]
# Variants of the tiles above, so that neighbouring tiles look different.
MORE = [woods(60, 0.33, 7), woods(60, 0.33, 11), woods(20, 0.52, 9), woods(6, 0.8, 5), bushes(6, 12, [(226, 206, 96), (232, 232, 226)]),
        bushes(5, 21, [(206, 112, 118), (232, 232, 226)]), field(CLOVER, False), stones(8), pond(2.2),
        mountain((0.35, 0.0, 1.2, 1.25, 5), (-0.85, -0.35, 0.95, 0.95, 6), firs=((0.9, -1.25), (1.2, -1.05), (0.6, -1.35))),
        hill((-0.3, -0.45, 1.15, 0.65), (0.6, 0.2, 1.05, 0.95), firs=WOODED)]
FORESTS = len(TILES) + len(EDGES) + len(MORE) - 1
MORE += [forest(joined) for joined in range(1, 16)]
MORE += [hill((0.75, 0.55, 0.85, 0.7), (-0.85, -0.55, 0.75, 0.5), firs=((-0.9, 0.7), (-0.5, 0.5), (0.6, -1.0), (1.0, -1.25), *WOODED)),
         mountain((-0.5, 0.1, 1.0, 1.1, 8), (0.7, -0.3, 0.9, 0.75, 9), (0.1, -0.9, 0.6, 0.4, 10), firs=((1.35, 0.4), (1.5, 0.0))),
         mountain((0.6, 0.25, 0.95, 1.2, 12), (-0.5, 0.3, 1.0, 0.8, 13), (0.2, -0.7, 0.7, 0.45, 14),
                  firs=((-1.2, -0.6), (-0.8, -1.1), (-1.45, -1.2), (1.3, -1.0)))]

# Variants of the first tile.
MORE += [meadow((-0.3, 0.2, 1.9, SUN)), meadow((0.3, -0.2, 1.9, SHADE)), meadow((-0.8, 0.6, 1.2, SUN), (0.8, -0.6, 1.2, SHADE), tufts=7),
         meadow((0.6, 0.5, 1.4, SUN), (-0.9, -0.9, 0.9, SHADE), tufts=11), meadow((0.1, 0.1, 1.1, EARTH), (-0.9, 0.9, 1.0, SUN)),
         meadow((-0.6, -0.4, 1.6, SHADE), tufts=5), meadow((0.7, -0.7, 1.5, SUN), (-0.7, 0.7, 1.3, SUN))]

ROADS = len(TILES) + len(EDGES) + len(MORE) - 1
MORE += [road(joined) for joined in range(1, 16)]


def melted(pixels, bare, joined):
    """Lets the tile fade into bare grass at all sides except `joined`, so that shadows and treetops don't end in straight
    lines."""
    near = (np.arange(TILE) + 0.5) / np.array([[10], [24]])  # the first value is for the upper and the lower side
    part = np.ones((TILE, TILE))
    for way, shown in ((ABOVE, near[0][:, None]), (BELOW, near[0][::-1, None]), (LEFT, near[1][None]), (RIGHT, near[1][None, ::-1])):
        if not joined & way:
            part = np.minimum(part, shown)
    part = (part * part * (3 - 2 * part))[..., None]
    return np.round(pixels * part + bare * (1 - part)).astype(np.uint8)


def joined_sides(tile):
    """Returns the sides at which forests and roads go on in the neighbouring tiles."""
    for first in (FORESTS, ROADS):
        if first < tile <= first + 15:
            return tile - first
    return 0


def ground():
    whole = np.zeros((ROWS * TILE, ROWS * TILE, 3), np.uint8)
    bare = None
    for i in range(len(TILES) + len(EDGES) + len(MORE)):
        row, column = (slice(side * TILE, side * TILE + TILE) for side in divmod(i, ROWS))
        edge = EDGES[i - len(TILES)] if len(TILES) <= i < len(TILES) + len(EDGES) else None
        if isinstance(edge, tuple):
            whole[row, column] = edge
            continue
        if not edge:
            b = Land()
            (TILES + EDGES + MORE)[i](b)
            pixels = b.pixels()[..., :3]
            bare = pixels if bare is None else bare
            pixels = melted(pixels, bare, joined_sides(i))
        else:
            picture = Enlarged(TILE, TILE)
            edge(picture, 0, 0)
            over = picture.pixels()
            pixels = np.where(over[..., 3:] > 127, over[..., :3], bare)
        whole[row, column] = pixels
    return whole


class Enlarged(Picture):
    """Draws with positions from 0 to 64 across the tile."""
    def fill(self, points, color):
        super().fill([(x * TILE / 64, y * TILE / 64) for x, y in points], color)
