"""The ground of the world map. It consists of tiles that fit together in any order. The camera looks down at an angle,
so the things on the ground are drawn leaning back."""
import functools
import math

import numpy as np

from .icons import disc
from .paint import Picture, shade
from .parts import fir
from .solid import FINE, NOWHERE, Ball, Body, Solid, View, noise, plain, ribbed

TILE, SIDE = 256, 4  # the size of a tile in pixels and in units; a tile is as wide as a slot
GRASS, CLOUD, HOLE = (136, 164, 76), (148, 160, 170), (58, 62, 58)
# The direction in which the camera sees the ground. x points to the right and y away from the viewer.
LEAN = np.array([0, -1.19, 1])
# Converts positions of buildings, whose x points to the lower right and whose y points to the lower left, and back.
TURN = np.array([[0.7071, -0.7071, 0], [-0.7071, -0.7071, 0], [0, 0, 1]])


class Land(Solid):
    towards_sun = np.array([-0.65, 0.1, 0.9])
    is_turned = False  # if true, the next bodies have the positions of buildings

    def __init__(self, seed=0):
        """`seed` selects the patches in the grass. 0 means that there are none."""
        super().__init__(TILE, TILE, TILE / SIDE, 0)
        self.seed = seed

    def at(self, x, y, z=0):
        return (TILE / 2 + x * self.unit, TILE / 2 - (y - LEAN[1] * z) * self.unit)

    def add(self, body, look, low):
        look = look if callable(look) else plain(look)
        if self.is_turned:
            for name in ('points', 'normal', 'a', 'b', 'centre'):
                if hasattr(body, name):
                    setattr(body, name, getattr(body, name) @ TURN)
            look = lambda place, normal, own=look: own(place @ TURN, normal @ TURN)
        super().add(body, look, low + 0.3 if low > 0.05 else low)  # light can pass below trees

    def view(self):
        line = ((np.arange(TILE * FINE) + 0.5) / FINE - TILE / 2) / self.unit
        x, y = np.meshgrid(line, -line)
        return View(np.stack([x, y, np.zeros_like(x)], -1), LEAN, lambda p: tuple(FINE * v for v in self.at(*p)))

    def pixels(self):
        self.face([(x, y, 0) for x, y in ((-2.2, -2.2), (2.2, -2.2), (2.2, 2.2), (-2.2, 2.2))],
                  lambda place, normal: grass(place, normal, self.seed))
        return super().pixels()


WAVES = [(a, b) for a, b in np.random.RandomState(1).randint(-24, 25, (60, 2)).tolist() if a or b]


def step(value, soft):
    """Returns 0 for negative values, 1 for positive ones, and values between them near the border."""
    part = np.clip(value / soft + 0.5, 0, 1)
    return part * part * (3 - 2 * part)


def grass(place, normal, seed=0):
    """The colour of grass. It is equal at the edges of all tiles, so that they fit together. With a `seed`, patches of short
    and of high grass grow inside the tile."""
    x, y = place[:, 0], place[:, 1]
    a, b = x * 2 * math.pi / SIDE, y * 2 * math.pi / SIDE
    blades = sum(np.sin(p * a + q * b + p * q) * 0.03 / math.sqrt(abs(p) + abs(q)) for p, q in WAVES)
    color = (np.array(GRASS) / 255) ** 2.2 * 0.82 * (1 + blades)[:, None]
    if seed:
        high = 0.7 * noise(x + 9 * seed, y, scale=0.7) + 0.3 * noise(x, y + 9 * seed, scale=2.3) - 0.5
        far = (abs(x) ** 2.6 + abs(y) ** 2.6) ** (1 / 2.6) + 0.7 * (noise(x + 3 * seed, y, scale=1.6) - 0.5)
        edge = 0.5 * np.clip((far - 1.25) / 0.6, 0, 1) + np.clip((far - 1.7) / 0.3, 0, 1)
        color = color * (1 + 0.2 * step(-high - edge - 0.06, 0.04)[:, None] * np.array((1.25, 1, 0.3)))
        color = color * (1 - 0.2 * step(high - edge - 0.06, 0.04)[:, None] * np.array((1.3, 0.9, 0.8)))
    return color, np.zeros(3)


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
    b.ball((x, y, 0.5 * size), (0.32 * size, 0.32 * size, 0.34 * size), plain(shade((96, 134, 56), shift), 0.5))
    b.ball((x - 0.14 * size, y - 0.1 * size, 0.42 * size), 0.22 * size, plain(shade((106, 146, 60), shift), 0.5))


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


def thicket(seed, flowers=()):
    """A dense group of bushes, and flowers around it."""
    def draw(b):
        chance = np.random.RandomState(seed)
        lean = chance.uniform(-0.6, 0.6)
        for i in range(13):
            far, turn = 0.32 * math.sqrt(i), i * 2.39996 + seed
            x, y = far * math.cos(turn), 0.55 * far * math.sin(turn) + lean * far * math.cos(turn) * 0.5 - 0.2
            size = 0.4 - 0.06 * far - 0.07 * chance.rand()
            b.ball((x, y, 0.12), (size, size * 0.9, size), plain(shade((88, 126, 56), 0.84 + 0.07 * (i % 5)), 0.45))
        b.ball((0.95, -0.75, 0.04), (0.24, 0.2, 0.2), plain((158, 154, 144), 0.6))
        for i, (x, y) in enumerate(spread(60, 1.6, 0.14, seed + 1)):
            if flowers and 1.1 < math.hypot(x, 1.4 * (y + 0.2)) < 1.75 and x < 0.6:
                b.ball((x, y, 0.04), 0.065, plain(flowers[i % len(flowers)], 0.2))
    return draw


WHOLE = [(x, y, 0.006) for x, y in ((-2.1, -2.1), (2.1, -2.1), (2.1, 2.1), (-2.1, 2.1))]  # a bit more than a tile


def inside(place):
    """Returns 1 in the tile and 0 at its edges, where it must match its neighbours."""
    return np.clip((2 - np.maximum(abs(place[:, 0]), abs(place[:, 1]))) / 0.5, 0, 1)


def oak(b):
    """A large tree that stands alone."""
    b.tube((-0.1, -0.3, 0), (-0.05, -0.3, 0.5), 0.13, (104, 76, 52), 0.09)
    for x, y, z, r in ((0, 0, 0.72, 0.5), (-0.46, -0.1, 0.6, 0.36), (0.46, 0, 0.6, 0.38), (0.05, -0.35, 0.56, 0.4), (0.05, 0.2, 0.95, 0.36)):
        b.ball((x - 0.05, y - 0.2, z), r, plain(shade((96, 138, 58), 0.86 + 0.2 * z), 0.45))


def boulders(b):
    """Large rocks."""
    for x, y, r in ((-0.3, 0.1, 0.5), (0.35, -0.1, 0.34), (0, -0.5, 0.2), (-0.85, -0.25, 0.2)):
        b.ball((x, y, 0.1 * r), (r, 0.85 * r, 0.85 * r), plain(shade((160, 156, 146), 0.95 + r / 5), 0.6))


ENDS = {ABOVE: (0, 2), RIGHT: (2, 0), BELOW: (0, -2), LEFT: (-2, 0)}


def way(joined, bend):
    """Returns points in the middle of a road or a river to the sides `joined`. It crosses the edges of the tile in their
    middle and at a right angle. `bend` says how far it winds."""
    ends = [end for side, end in ENDS.items() if joined & side]
    parts = np.arange(41)[:, None] / 40
    if len(ends) != 2:
        return np.concatenate([np.array(end) * (1 - parts) for end in ends])
    a, b = np.array(ends)
    if (a == -b).all():
        across = np.array([a[0] == 0, a[1] == 0])
        return a + (b - a) * parts + bend * np.sin(parts * math.pi) ** 2 * np.sin(parts * math.pi * 2 + 0.9) * 1.3 * across
    return a * (1 - parts) ** 2 + b * parts ** 2


def around(joined):
    """Returns points in the middle of a road that leads around the object on the tile."""
    ends, far = [end for side, end in ENDS.items() if joined & side], 1.66
    turns = sorted(math.atan2(y, x) % (2 * math.pi) for x, y in ends)
    if len(ends) == 1:
        return np.array(ends) * np.linspace(0.8, 1, 9)[:, None]
    if len(ends) == 2:  # the shorter way, or the one in front of the object
        start, end = turns if turns[1] - turns[0] <= math.pi else (turns[1], turns[0] + 2 * math.pi)
        if joined == LEFT | RIGHT:
            start, end = math.pi, 2 * math.pi
    else:
        start, end = 0, 2 * math.pi
    arc = [(far * math.cos(turn), far * math.sin(turn)) for turn in np.linspace(start, end, 90)]
    stubs = [np.array([end]) * np.linspace(0.83, 1, 9)[:, None] for end in ends]
    if len(ends) > 2:
        return np.concatenate([arc, *stubs])
    first, last = sorted(stubs, key=lambda stub: math.hypot(stub[0][0] - arc[0][0], stub[0][1] - arc[0][1]))
    line = np.concatenate([first[::-1], arc, last])
    for _ in range(40):  # rounds the corners
        line[3:-3] = (line[2:-4] + line[3:-3] + line[4:-2]) / 3
    return line


def distance(x, y, line):
    """Returns the distance of each position from the nearest point of the line."""
    return np.sqrt(functools.reduce(np.minimum, ((x - a) ** 2 + (y - b) ** 2 for a, b in line)))


def mix(color, part, other):
    """Mixes `part` of another colour, which is one of the screen, into the light `color`."""
    return color + np.clip(part, 0, 1)[:, None] * ((np.array(other) / 255) ** 2.2 * 0.8 - color)


def verge(b, line, seed, apart):
    """A group of trees beside a road or a river."""
    places = [(x, y) for x, y in spread(60, 1.6, 0.2, seed)
              if x < 1 and np.min(np.hypot(x - line[:, 0], y - line[:, 1])) > apart]  # the shadow must end within the tile
    if not places:
        return
    middle = places[seed % len(places)]
    near = sorted(places, key=lambda place: math.hypot(place[0] - middle[0], place[1] - middle[1]))[:3 + seed % 3]
    for i, (x, y) in enumerate(sorted(near, key=lambda place: -place[1])):
        (fir if (i + seed) % 3 else leafy)(b, x, y, 0.95 - i % 2 * 0.15)


def road(joined, is_around=False):
    """A dirt road to the sides `joined`. With `is_around`, it leads around the object that stands there."""
    line = around(joined) if is_around else way(joined, 0.3)
    wide = 0.32 if is_around else 0.4

    def look(place, normal):
        x, y = place[:, 0], place[:, 1]
        color, glow = grass(place, normal, joined)
        free = inside(place)
        half = wide + (0.4 - wide) * (1 - free)
        # The road is a bit wider at some places, but its edges are smooth.
        far = distance(x, y, line) + 0.09 * free * (noise(x, y, scale=1.1) - 0.5)
        color = mix(color, 0.5 * step(half + 0.17 - far, 0.2), (92, 112, 52))  # high grass beside the road
        color = mix(color, step(half + 0.03 - far, 0.06), (160, 138, 86))  # the edge, which is lower than the grass
        color = mix(color, step(half - 0.05 - far, 0.08), (208, 188, 134))
        color = mix(color, 0.6 * step(0.05 - abs(far - 0.55 * half), 0.1), (172, 146, 96))  # the tracks of wheels
        return color * (1 + 0.07 * free * (noise(x, y, scale=6) - 0.5))[:, None], glow

    def draw(b):
        b.face(WHOLE, look)
        for i, (x, y) in enumerate(spread(60, 1.75, 0.16, 20 + joined)):  # stones at the edge
            if -0.02 < np.min(np.hypot(x - line[:, 0], y - line[:, 1])) - wide < 0.1 and i % 2:
                r = 0.05 + i % 3 * 0.02
                b.ball((x, y, 0.01), (r, r, r), plain((186, 178, 160), 0.4))
        if not is_around and joined not in (ABOVE | BELOW, LEFT | RIGHT):
            # Straight roads have no trees, because players would notice that each tile of the road has the same trees.
            verge(b, line, 50 + joined, 0.8)
    return draw


SPRINGS = {RIGHT: (-0.5, -0.75), BELOW: (-0.1, -0.7)}  # the positions of the pools where rivers begin


def stream(joined):
    """Returns points in the middle of a river and half the width of the water at each of them. All rivers are equally wide
    at the edges of their tiles."""
    parts = np.linspace(0, 1, 41)
    middle = np.sin(parts * math.pi) ** 2
    if joined in SPRINGS:  # the river leaves a pool below a mountain
        end, pool = np.array(ENDS[joined]), np.array(SPRINGS[joined])
        bend = np.array((0.4, -0.75) if joined == RIGHT else (0.25, -1.3))
        line = end * ((1 - parts) ** 2)[:, None] + np.outer(2 * parts * (1 - parts), bend) + np.outer(parts ** 2, pool)
        return line, 0.7 - 0.2 * middle
    line = way(joined, -0.27)
    if joined in ENDS:  # a lake
        return line, 0.7 + 0.6 * parts * parts
    if len(line) != len(parts):  # rivers meet
        return line, np.full(len(line), 0.7)
    return line, 0.7 + 0.17 * middle * np.sin(parts * 2 * math.pi + 0.7 * joined)


def river(joined):
    """Water that goes on in the neighbouring tiles on the sides `joined`. It begins below a waterfall and ends in a lake."""
    line, wide = stream(joined)
    is_spring, is_lake = joined in SPRINGS, joined in (LEFT, ABOVE)

    def bank(x, y):
        """Returns the distance to the water. It is negative in the water."""
        far = functools.reduce(np.minimum, (np.hypot(x - a, y - b) - r for (a, b), r in zip(line, wide)))
        if is_lake:
            far = np.minimum(far, np.hypot(x - 0.1, y + 0.1) - 1.34)
            far = np.minimum(far, np.hypot(x - 0.5, y + 0.55) - 0.98)
        return far

    def look(place, normal):
        x, y = place[:, 0], place[:, 1]
        color, glow = grass(place, normal, joined)
        free = inside(place)
        rough = (0.12 if is_spring else 0.24) * (noise(x + 3 * joined, y, scale=1.3) - 0.5) + 0.07 * (noise(x, y, scale=4) - 0.5)
        far = bank(x, y) + free * rough
        # Some parts of the bank are flat and sandy, the others are overgrown.
        sand = free * np.clip(3 * noise(x + 5, y + joined, scale=0.9) - 1.6, 0, 1) * (not is_spring)
        color = mix(color, 0.75 * np.clip((0.34 - far) / 0.4, 0, 1), (104, 128, 60))
        color = mix(color, sand * np.clip((0.24 - far) / 0.14, 0, 1), (204, 184, 132))
        for edge, soft, look_there in ((0.05, 0.14, (112, 122, 76)), (0, 0.1, (98, 170, 172)), (-0.1, 0.22, (62, 146, 180)),
                                       (-0.36, 0.36, (42, 114, 162))):
            color = mix(color, (edge - far) / soft + 0.5, look_there)
        waves = (noise(x * 1.3, y * 5, scale=2.2) > 0.8) & (far < -0.15)
        return mix(color, 0.45 * waves * free, (186, 224, 232)), glow

    def draw(b):
        b.face(WHOLE, look)
        if not is_lake and not is_spring:
            verge(b, line, 70 + joined, 1.15)
        for i, (x, y) in enumerate(spread(26, 1.6, 0.3, 90 + joined)):
            far = bank(x, y)
            if 0.02 < far < 0.3 and i % 3:
                for lean in (-0.08, -0.02, 0.05):  # reed
                    b.tube((x + lean, y, 0), (x + 2 * lean, y, 0.24 + lean), 0.026, (112, 140, 64), 0.006)
            elif 0.02 < far < 0.3:
                b.ball((x, y, 0.02), 0.08 + i % 4 * 0.03, plain((150, 150, 142), 0.5))
            elif far < -0.25 and i % 3 == 0:
                b.round(x, y, 0.09, 0.01, 0.01, (112, 164, 72))
        if is_spring:
            waterfall(b, *SPRINGS[joined], bank)
    return draw


def waterfall(b, x, y, bank):
    """A mountain from which water falls into a pool at this position. `bank` returns the distance to the water."""
    parts = (x, y + 1.2, 1.2, 1.13, 4), (x + 0.85, y + 1.05, 0.8, 0.7, 2), (x - 0.65, y + 1.0, 0.7, 0.6, 7)
    stone = rock(b.seed, 1.13)

    def look(place, normal):
        color, glow = stone(place, normal)
        across, up = place[:, 0] - x - 0.04 * np.sin(7 * place[:, 2]), place[:, 2]
        in_front = (place[:, 1] < y + 1.15) & (up < 0.78)
        half = 0.2 - 0.09 * up
        color = mix(color, 0.6 * in_front * step(half + 0.05 - abs(across), 0.06), (104, 100, 104))  # wet stone
        foam = 0.5 + 0.5 * np.sin(across * 62 + 3 * noise(across * 9, up * 2.5, scale=1))
        water = np.array((122, 192, 224)) + foam[:, None] * (112, 56, 28)
        falls = (in_front * step(half - abs(across), 0.04))[:, None]
        return color * (1 - falls) + falls * (water / 255) ** 2.2 * 0.95, glow

    height = relief(b, parts, look, 6)
    for i in range(9):
        turn = i * 2.4
        px, py = x + 0.08 * math.sqrt(i) * math.cos(turn) * 1.5, y + 0.42 + 0.05 * math.sqrt(i) * math.sin(turn)
        b.add(Ball((px, py, 0.03), (0.1, 0.08, 0.07)), plain((236, 246, 250), 0, 0.1), NOWHERE)
    for dx, dy, r in ((-0.62, 0.35, 0.17), (0.58, 0.42, 0.2), (-0.85, 0.1, 0.1), (0.8, 0.2, 0.09)):
        b.ball((x + dx, y + dy, 0.3 * r), (r, 0.9 * r, 0.85 * r), plain((176, 164, 148), 0.4))
    for px, py in ((x - 1.15, y + 0.35), (x - 0.9, y - 0.75), (x + 1.15, y + 0.55), (x + 1.4, y + 0.35)):
        if bank(px, py) > 0.2 and px > -1.65:
            on_top(b, height, fir, px, py, 0.75)


def stones(seed):
    def draw(b):
        for i, (x, y) in enumerate(spread(13, 1.55, 0.5, seed)):
            r = 0.12 + i % 4 * 0.08
            b.ball((x, y, r * 0.2), (r, r * 0.85, r * 0.8), plain(shade((148, 146, 140), 0.9 + i % 3 * 0.08), 0.7))
    return draw


def crops(color, along, apart=0.16, depth=0.3):
    """Plants in rows along one of the sides of a field."""
    def look(place, normal):
        wave = 0.5 + 0.5 * np.sin(place[:, 1 - along] * 2 * math.pi / apart)
        rough = noise(place[:, 0], place[:, 1], scale=5)
        return (np.array(color) / 255) ** 2.2 * 0.8 * (1 - depth + depth * wave + 0.24 * (rough - 0.5))[:, None], np.zeros(3)
    return look


WHEAT, RAPE, CLOVER, SOIL, VINE = (214, 178, 84), (222, 204, 70), (122, 158, 68), (146, 108, 72), (104, 140, 62)


def field(*colors, farm=False):
    """Four fields with hedges between them. They are tilted like the buildings. With `farm`, a barn and a silo replace the
    last one."""
    def draw(b):
        b.is_turned = True
        b.slab(-1.38, -1.38, 2.76, 2.76, 0.007, plain((112, 130, 64), 0.4))
        for i, (x, y) in enumerate(((-1.32, -1.32), (0.06, -1.32), (-1.32, 0.06), (0.06, 0.06))[:4 - farm]):
            b.slab(x, y, 1.26, 1.26, 0.012, crops(colors[i], i % 2))
        for i in range(9):
            at = -1.3 + i * 0.31
            b.ball((at, 0, 0.05), (0.1, 0.1, 0.11), plain((78, 110, 52), 0.5))
            if i % 2:
                b.ball((-1.4, at, 0.05), (0.13, 0.13, 0.15), plain((78, 110, 52), 0.5))
        if farm:
            b.slab(0.06, 0.06, 1.26, 1.26, 0.012, plain((186, 164, 118), 0.3))
            b.block(0.2, 0.2, 0.85, 0.55, 0, 0.34, (196, 76, 58))
            b.gable(0.14, 0.14, 0.97, 0.67, 0.34, 0.3, ribbed((126, 116, 112), 0))
            b.round(0.35, 1.05, 0.17, 0, 0.62, (206, 210, 212))
            b.dome(0.35, 1.05, 0.17, 0.62, (224, 228, 230))
        else:
            for x, y in ((0.5, -1.0), (0.85, -0.7)):
                b.ball((x, y, 0.08), (0.14, 0.14, 0.13), plain((224, 190, 96), 0.4))
        b.is_turned = False
    return draw


def orchard(b):
    """Fruit trees in rows."""
    b.is_turned = True
    b.slab(-1.35, -1.35, 2.7, 2.7, 0.008, crops((126, 152, 70), 0, 0.45, 0.2))
    for i in range(25):
        x, y = -1.1 + i // 5 * 0.55, -1.1 + i % 5 * 0.55
        b.round(x, y, 0.03, 0, 0.15, (96, 74, 52))
        b.ball((x, y, 0.27), 0.18, plain((98, 142, 58), 0.4))
        for dx, dy, z in ((0.1, 0.1, 0.34), (0.13, -0.04, 0.25), (-0.03, 0.14, 0.24)):
            b.ball((x + dx, y + dy, z), 0.035, plain((222, 74, 52), 0.1, 0.15))
    b.is_turned = False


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


class Relief(Body):
    """A landscape of hills or mountains that merge into each other and into the ground. Each part has a position, a radius,
    a height and the number of its shape. With `sides`, the parts are pyramids with soft edges, otherwise they are round."""
    fine = 800  # the number of measured heights along each side of the tile

    def __init__(self, parts, sides=0):
        line = np.linspace(-2.2, 2.2, self.fine)
        x, y = np.meshgrid(line, line)
        rough = 0.12 * (noise(x, y, scale=2.3) - 0.5) + 0.05 * (noise(x + 9, y, scale=5.5) - 0.5) if sides else 0
        total = 0
        for px, py, r, h, shape in parts:
            a, b = (x - px) / r, (y - py) / r / 0.85
            if sides:
                chance = np.random.RandomState(shape)
                turns = (np.arange(sides) + chance.uniform(-0.22, 0.22, sides) + chance.rand()) * 2 * math.pi / sides
                steep = chance.uniform(0.9, 1.2, sides)
                far = np.log(sum(np.exp(24 * k * (a * math.cos(t) + b * math.sin(t))) for t, k in zip(turns, steep)) / sides) / 24
                turn = np.arctan2(b, a)
                turn = turn + 0.9 * far * (noise(x + shape, y, scale=1.7) - 0.5)
                creases = 0.14 * np.abs(np.sin(1.5 * turn + shape + far)) + 0.08 * np.abs(np.sin(3.5 * turn + 2 * shape - 2 * far))
                near = np.clip(1.06 - far - rough - creases * np.clip(2.5 * far, 0, 1), 0, 1.1) ** 1.2
            else:
                near = np.clip(1 - a * a - b * b, 0, 1) ** 1.6
            total = total + np.exp(14 * h * near)
        self.high = np.log(total / len(parts)) / 14
        down, across = np.gradient(self.high, line[1] - line[0])
        self.normal = np.stack([-across, -down, np.ones_like(x)], -1)
        self.normal /= np.linalg.norm(self.normal, axis=-1, keepdims=True)

    def move(self, by):
        """The landscape has a fixed place in its tile."""

    def corners(self):
        return [(x, y, z) for x in (-2.2, 2.2) for y in (-2.2, 2.2) for z in (0, self.high.max())]

    def cell(self, x, y):
        return tuple(np.clip(((v + 2.2) / 4.4 * (self.fine - 1) + 0.5).astype(int), 0, self.fine - 1) for v in (y, x))

    def height(self, x, y):
        return self.high[self.cell(np.asarray(x), np.asarray(y))]

    def meet(self, view, at, starts, look):
        place = lambda z: self.cell(starts[..., 0] + z * view.along[0], starts[..., 1] + z * view.along[1])
        above = np.full(starts.shape[:2], self.high.max() + 0.01)
        step, found = above[0, 0] / 60, np.zeros(above.shape, bool)
        for _ in range(60):  # goes down along the line of sight until it meets the landscape
            found |= above - step <= self.high[place(above - step)]
            above = np.where(found, above, above - step)
        below = above - step
        for _ in range(7):
            middle = (above + below) / 2
            is_below = middle <= self.high[place(middle)]
            above, below = np.where(is_below, above, middle), np.where(is_below, middle, below)
        view.keep(at, below, self.normal[place(below)], found & (below > 0.012), look)


def relief(b, parts, look, sides=0):
    """Adds hills or mountains. Returns a function that returns their height at a position."""
    body = Relief(parts, sides)
    b.add(body, look, 0)
    return body.height


def on_top(b, height, draw, x, y, *more):
    b.place = (0, 0, max(0, float(height(x, y)) - 0.03))
    draw(b, x, y, *more)
    b.place = (0, 0, 0)


def hill(*parts, firs):
    """Each part is a position, a radius and a height. Two rocks lie on the first part."""
    def draw(b):
        def look(place, normal):
            color, glow = grass(place, normal, b.seed)
            return color * (1 + 0.25 * step(place[:, 2] - 0.15, 0.3))[:, None], glow

        height = relief(b, [(x, y, 1.2 * r, h, 0) for x, y, r, h in parts], look)
        x, y, r, _ = parts[0]
        for dx, dy in ((0.34, -0.3), (-0.45, 0.3)):
            on_top(b, height, lambda b, x, y: b.ball((x, y, 0.04), (0.14, 0.12, 0.12), plain((150, 148, 140), 0.5)), x + dx * r, y + dy * r)
        for i, (x, y) in enumerate(firs):
            on_top(b, height, fir, x, y, 0.8 - i % 3 * 0.08)
    return draw


def rock(seed, top):
    """Light stone with soft layers. Snow lies on high mountains, and grass grows at their foot. `top` is the height of the
    highest one."""
    def look(place, normal):
        x, y, z = place.T
        wavy = noise(x, y, scale=2.2)
        layers = 0.95 + 0.07 * np.sin(z * 13 + 3 * wavy) + 0.1 * (noise(x + z, y - z, scale=3) - 0.5)
        lit = step(normal @ (-0.8, -0.25, 0.3) + 0.05, 0.9)[:, None]  # the sides away from the sun are darker and cooler
        stone = (np.array((122, 122, 126)) * (1 - lit) + np.array((196, 190, 168)) * lit) / 255
        stone = stone ** 2.2 * (layers * (0.86 + 0.2 * np.clip(z / 0.8, 0, 1)))[:, None]
        snow = step(z - max(0.62 * top, 0.72) - 0.3 * (noise(x + 5, y, scale=4.5) - 0.5) - 0.25 * (0.7 - normal[:, 2]), 0.06)[:, None]
        stone = stone * (1 - snow) + snow * (0.9 * lit + (1 - lit) * np.array((0.56, 0.66, 0.8)))
        green, glow = grass(place, normal, seed)
        part = step(0.1 + 0.2 * wavy + 0.25 * (normal[:, 2] - 0.75) - z, 0.07)[:, None]
        return stone * (1 - part) + green * part, glow
    return look


def mountain(*parts, firs=()):
    """Each part is a position, a radius, a height and the number of its shape."""
    def draw(b):
        height = relief(b, parts, rock(b.seed, max(part[3] for part in parts)), 6)
        for x, y, r, _, shape in parts:  # rocks at the foot
            for i in range(3):
                turn, size = -0.5 - i * 0.8 - shape % 3 * 0.25, 0.07 + (i + shape) % 3 * 0.03
                px, py = x + 0.95 * r * math.cos(turn), y + 0.85 * r * math.sin(turn)
                if height(px, py) < 0.1:
                    b.ball((px, py, 0.3 * size), (size, 0.9 * size, 0.85 * size), plain((176, 164, 148), 0.4))
        for i, (x, y) in enumerate(firs):
            on_top(b, height, fir, x, y, 0.8 - i % 3 * 0.08)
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
ROWS = 10
# The game multiplies the ground by this colour, except in dry regions. It is `Green` in `Map/Ground.yaml`.
GREEN = (201, 246, 244)
# The tiles row by row. The first one is empty. The last ones show the clouds beyond the map, a hole in them and their
# edges.
TILES = [lambda b: None, thicket(5), woods(7, 0.8, 8), woods(18, 0.56, 2), woods(60, 0.33, 4), field(WHEAT, CLOVER, SOIL, RAPE), stones(3), pond(0),
         mountain((-0.15, -0.3, 1.5, 1.66, 1), (0.95, -0.6, 0.85, 0.85, 2), firs=((-1.3, -1.1), (-0.95, -1.4), (1.45, -1.35)))]
EDGES = [CLOUD, HOLE, shore, lambda p, x, y: shore(p, x, y, True)]
# Variants of the tiles above, so that neighbouring tiles look different.
MORE = [woods(60, 0.33, 7), woods(60, 0.33, 11), woods(20, 0.52, 9), woods(6, 0.8, 5), thicket(12, [(246, 214, 84), (240, 240, 232)]),
        thicket(21, [(226, 110, 120), (240, 240, 232)]), field(CLOVER, WHEAT, VINE, farm=True), stones(8), pond(2.2),
        mountain((0.3, -0.2, 1.3, 1.6, 5), (-0.8, -0.45, 1.0, 1.1, 6), firs=((0.9, -1.4), (1.25, -1.2), (0.55, -1.55))),
        hill((-0.3, -0.45, 1.15, 0.65), (0.6, 0.2, 1.05, 0.95), firs=WOODED)]
FORESTS = len(TILES) + len(EDGES) + len(MORE) - 1
MORE += [forest(joined) for joined in range(1, 16)]
MORE += [hill((0.75, 0.55, 0.85, 0.7), (-0.85, -0.55, 0.75, 0.5), firs=((-0.9, 0.7), (-0.5, 0.5), (0.6, -1.0), (1.0, -1.25), *WOODED)),
         mountain((-0.45, -0.1, 1.3, 1.55, 8), (0.75, -0.4, 1.0, 1.0, 9), firs=((-1.3, -1.15), (0.05, -1.5), (0.4, -1.35))),
         mountain((0.5, 0.1, 1.2, 1.45, 12), (-0.65, 0.1, 1.1, 1.1, 13), (0.1, -0.65, 0.8, 0.6, 14),
                  firs=((-1.2, -0.6), (-0.8, -1.1), (-1.45, -1.2), (1.3, -1.0)))]

# Variants of the first tile. Those without things differ in the patches in their grass, see `Land.seed`.
MORE += [lambda b: None] * 5 + [oak, boulders]

ROADS = len(TILES) + len(EDGES) + len(MORE) - 1
MORE += [road(joined) for joined in range(1, 16)]
AROUND = ROADS + 15
MORE += [road(joined, True) for joined in range(1, 16)]
RIVERS = AROUND + 15
MORE += [river(joined) for joined in range(1, 16)]
MORE += [orchard, field(RAPE, SOIL, WHEAT, CLOVER)]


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
    for first in (FORESTS, ROADS, AROUND, RIVERS):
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
            b = Land(i)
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
    return np.minimum(np.round(whole * (255 / np.array(GREEN))), 255).astype(np.uint8)


class Enlarged(Picture):
    """Draws with positions from 0 to 64 across the tile."""
    def fill(self, points, color):
        super().fill([(x * TILE / 64, y * TILE / 64) for x, y in points], color)
