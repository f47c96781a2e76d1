"""The ground of the world map. Grass covers all of it. Trees, mountains, roads and rivers are pictures that are larger than a
cell of the map, so that they overlap and nothing is cut at the edges of cells. The camera looks down at an angle, so the
things on the ground are drawn leaning back."""
import functools
import math

import numpy as np

from .icons import disc
from .paint import FINE, Picture, shade, smaller
from .solid import Body, Solid, View, light, noise, plain, ribbed

SIDE, UNIT = 4, 64  # the width of a cell in units, and the pixels of a unit
WIDE = 384  # the width of a picture in pixels; it shows one and a half cells
GRASS, CLOUD, HOLE = (114, 166, 62), (148, 160, 170), (58, 62, 58)
LEAVES, NEEDLES = (104, 156, 66), (88, 142, 74)
TRUNK = (134, 98, 64)
# The direction in which the camera sees the ground. x points to the right and y away from the viewer.
LEAN = np.array([0, -1.19, 1])
# Converts positions of buildings, whose x points to the lower right and whose y points to the lower left, and back.
TURN = np.array([[0.7071, -0.7071, 0], [-0.7071, -0.7071, 0], [0, 0, 1]])


class Land(Solid):
    """Things on the ground, with their shadows. The ground itself is transparent."""
    towards_sun = np.array([-0.65, 0.1, 0.9])
    is_turned = False  # if true, the next bodies have the positions of buildings
    darkness = 0.45
    sky = Solid.sky * 1.25  # the sides away from the sun are bright, so that the land is calmer than the places on it
    foot = 0  # below this height, bodies fade into the ground

    def __init__(self, wide=WIDE):
        super().__init__(wide, wide, UNIT, 0)
        self.shadow = True

    def at(self, x, y, z=0):
        return (self.width / 2 + x * self.unit, self.width / 2 - (y - LEAN[1] * z) * self.unit)

    def add(self, body, look, low):
        look = look if callable(look) else plain(look)
        if self.is_turned:
            for name in ('points', 'normal', 'a', 'b', 'centre'):
                if hasattr(body, name):
                    setattr(body, name, getattr(body, name) @ TURN)
            look = lambda place, normal, own=look: own(place @ TURN, normal @ TURN)
        super().add(body, look, low + 0.3 if low > 0.05 else low)  # light can pass below trees

    def view(self):
        line = ((np.arange(self.width * FINE) + 0.5) / FINE - self.width / 2) / self.unit
        x, y = np.meshgrid(line, -line)
        return View(np.stack([x, y, np.zeros_like(x)], -1), LEAN, lambda p: tuple(FINE * v for v in self.at(*p)))

    def covered(self, view, seen):
        return seen * step(view.z - self.foot / 2, self.foot) if self.foot else super().covered(view, seen)


def step(value, soft):
    """Returns 0 for negative values, 1 for positive ones, and values between them near the border."""
    part = np.clip(value / soft + 0.5, 0, 1)
    return part * part * (3 - 2 * part)


class Flat:
    """Colours on flat ground in the sun. Later colours cover earlier ones."""
    fine = 2

    def __init__(self, wide=WIDE):
        self.wide = wide
        line = ((np.arange(wide * self.fine) + 0.5) / self.fine - wide / 2) / UNIT
        self.x, self.y = (axis.ravel() for axis in np.meshgrid(line, -line))
        self.color, self.alpha = np.zeros((len(self.x), 3)), np.zeros(len(self.x))

    def add(self, part, color):
        """`part` is the opacity at each position."""
        part = np.clip(part, 0, 1)
        self.color = self.color * (1 - part)[:, None] + part[:, None] * light(color) * 0.8
        self.alpha = self.alpha * (1 - part) + part

    def pixels(self, fade=1):
        color = sunlit(self.color / np.maximum(self.alpha, 1e-6)[:, None])
        wide = self.wide * self.fine
        whole = np.concatenate([color, 255 * (self.alpha * fade)[:, None]], 1).reshape(wide, wide, 4)
        return smaller(whole, self.fine)


def sunlit(color):
    """Returns the colour on the screen of flat ground without shadows."""
    up = Land.towards_sun[2] / np.linalg.norm(Land.towards_sun)
    color = color * (Solid.sun * up + Solid.sky + Solid.dark)
    color = color / (1 + 0.18 * color.max(-1, keepdims=True))
    return np.clip(color, 0, 1) ** (1 / 2.2) * 255


def waves(size, longest, shortest, seed):
    """Returns smooth random values from 0 to 1 for a square that repeats in all directions. The lengths are in parts of its
    side."""
    way = np.fft.fftfreq(size, 1 / size)
    far = np.hypot(way[:, None], way[None])
    chosen = (far >= 1 / longest) & (far <= 1 / shortest)
    found = np.fft.ifft2(np.fft.fft2(np.random.RandomState(seed).randn(size, size)) * chosen / np.maximum(far, 1)).real
    return np.clip(0.5 + found / found.std() / 5, 0, 1)


def meadow():
    """Smooth grass that repeats after eight cells. Large areas are darker and cooler, like the shadows of clouds, and others are
    lighter and warmer. There are a few tufts and flowers."""
    size = 1024
    blades = waves(size, 1 / 40, 1 / 160, 1) - 0.5
    color = light(GRASS) * 0.82 * (1 + 0.07 * blades[..., None])
    for seed, longest, amount, soft, shade in ((6, 1, 0.55, 0.3, (0.68, 0.79, 0.82)), (11, 1, 0.6, 0.35, (1.22, 1.09, 0.94)),
                                               (4, 1 / 4, 0.62, 0.4, (0.86, 0.91, 0.88))):
        color = color * (1 + step(waves(size, longest, longest / 6, seed) - amount, soft)[..., None] * (np.array(shade) - 1))
    for i, (x, y) in enumerate(np.random.RandomState(5).randint(0, size, (120, 2))):
        for dx, high in ((-2, 2), (-1, 3), (0, 5), (1, 4), (2, 2))[i % 2:]:  # the blades of a tuft
            color[np.arange(y - high, y) % size, (x + dx) % size] *= (0.7, 0.8, 0.7)
        for dx, dy in ((-5, -2), (-1, -6), (4, -4), (6, 1))[:i % 4 // 2 * 4]:
            color[(y + dy) % size, np.arange(x + dx, x + dx + 2) % size] = light(((255, 246, 220), (255, 218, 104))[i % 2])
    return np.minimum(np.round(sunlit(color) * (255 / np.array(GREEN))), 255).astype(np.uint8)


def over(picture, thing, x, y, shift=1.0):
    """Draws a thing over a picture. Its middle is at this position. `shift` makes it brighter or darker."""
    whole, wide = len(picture), len(thing)
    left, top = round(whole / 2 + x * UNIT - wide / 2), round(whole / 2 - y * UNIT - wide / 2)
    rows, columns = (slice(max(0, at), min(whole, at + wide)) for at in (top, left))
    if rows.start >= rows.stop or columns.start >= columns.stop:
        return
    thing = thing[rows.start - top:rows.stop - top, columns.start - left:columns.stop - left] / 255
    below, part = picture[rows, columns] / 255, thing[..., 3:]
    alpha = part + below[..., 3:] * (1 - part)
    color = np.minimum(thing[..., :3] * shift, 1) * part + below[..., :3] * below[..., 3:] * (1 - part)
    picture[rows, columns] = np.concatenate([color / np.maximum(alpha, 1e-6), alpha], 2) * 255


def empty():
    return np.zeros((WIDE, WIDE, 4))


@functools.cache
def sprite(draw, *more, wide=192):
    """A small thing. It stands at the position (-0.3, -0.7), so that its top and its shadow have enough space."""
    b = Land(wide)
    draw(b, -0.3, -0.7, *more)
    return b.pixels().astype(float)


def leafy(b, x, y, size):
    """A round tree like those of the base."""
    b.round(x, y, 0.075 * size, 0, 0.3 * size, TRUNK)
    for dx, dy, z, r, by in ((0, 0, 0.74, 0.36, 1.08), (-0.2, -0.04, 0.5, 0.3, 0.96), (0.2, -0.08, 0.48, 0.3, 0.92)):
        b.ball((x + dx * size, y + dy * size, z * size), r * size, plain(shade(LEAVES, by), 0.08))


def fir(b, x, y, size):
    """A fir of three cones like those of the base."""
    b.round(x, y, 0.075 * size, 0, 0.25 * size, TRUNK)
    for z, r, h, by in ((0.18, 0.44, 0.9, 0.94), (0.5, 0.33, 0.72, 1), (0.82, 0.23, 0.54, 1.06)):
        b.round(x, y, r * size, z * size, h * size, plain(shade(NEEDLES, by), 0.08), 0.02 * size)


def stone(b, x, y, r):
    b.ball((x, y, 0.2 * r), (r, 0.85 * r, 0.8 * r), plain((186, 182, 174), 0))


def bush(b, x, y, r):
    b.ball((x, y, 0.12), (r, 0.9 * r, r), plain(LEAVES, 0.08))


def reed(b, x, y):
    for lean in (-0.08, -0.02, 0.05):
        b.tube((x + lean, y, 0), (x + 2 * lean, y, 0.26 + lean), 0.026, (112, 140, 64), 0.006)


def trap(b, x, y):
    """Crossed beams that stop tanks."""
    for way in ((0.2, 0.12), (-0.2, 0.12), (0.02, -0.22)):
        b.tube((x - way[0], y - way[1], 0.02), (x + way[0], y + way[1], 0.4), 0.045, (112, 92, 84))


def plant(picture, things):
    """Draws things from back to front. Each one has a position, and then what `sprite` needs."""
    for x, y, draw, *more in sorted(things, key=lambda thing: -thing[1]):
        over(picture, sprite(draw, *more), x + 0.3, y + 0.7, 0.92 + 0.16 * (abs(x * 7.3 + y * 3.1) % 1))


def tree(i, x, y, firs=3, size=1.25):
    """A tree whose kind and size depend on its number. `firs` of 5 trees are firs. `size` is that of the largest trees."""
    return (x, y, fir if i * 7 % 5 < firs else leafy, (0.8, 0.9, 1)[i % 3] * size)


def places(count, apart, seed, wide, high, square=2.0):
    """Returns random positions in a round area with an uneven edge. A larger `square` gives it corners."""
    chance, found = np.random.RandomState(seed), []
    for _ in range(6000):
        x, y = chance.uniform(-wide, wide), chance.uniform(-high, high)
        turn = math.atan2(y, x)
        far = (abs(x / wide) ** square + abs(y / high) ** square) ** (1 / square)
        if far < 0.9 + 0.1 * math.sin(3 * turn + seed) and all(math.hypot(x - a, 1.25 * (y - b)) > apart for a, b in found):
            found.append((x, y))
        if len(found) == count:
            break
    return found


def woods(count, apart, seed, wide, high, firs=3, square=2.0):
    def draw():
        picture = empty()
        plant(picture, [tree(i, x - 0.15, y - 0.7, firs, 1.35) for i, (x, y) in enumerate(places(count, apart, seed, wide, high, square))])
        return picture
    return draw


def thicket(seed, flowers=()):
    """A dense group of bushes, and flowers around it."""
    def draw():
        picture, chance = empty(), np.random.RandomState(seed)
        things = [(x, y - 0.3, bush, (0.4, 0.5, 0.6)[i % 3]) for i, (x, y) in enumerate(places(5, 0.66, seed, 1.1, 0.6))]
        things += [(1.1, -0.9, stone, 0.2), (-1.0, -0.95, stone, 0.12)]
        plant(picture, things)
        return picture
    return draw


def stones(*parts):
    def draw():
        picture = empty()
        plant(picture, [(x, y, stone, r) for x, y, r in parts])
        return picture
    return draw


def oak(b):
    """A large tree that stands alone."""
    b.tube((-0.1, -0.3, 0), (-0.05, -0.3, 0.5), 0.13, (104, 76, 52), 0.09)
    for x, y, z, r in ((0, 0, 0.72, 0.5), (-0.46, -0.1, 0.6, 0.36), (0.46, 0, 0.6, 0.38), (0.05, -0.35, 0.56, 0.4), (0.05, 0.2, 0.95, 0.36)):
        b.ball((x - 0.05, y - 0.2, z), r, plain(shade(LEAVES, 0.9 + 0.14 * z), 0.08))


def battlefield(seed):
    """Craters, burnt ground and tank traps."""
    def draw():
        flat, chance = Flat(), np.random.RandomState(seed)
        rough = 0.5 * (noise(flat.x + seed, flat.y, scale=1.9) - 0.5) + 0.25 * (noise(flat.x, flat.y + seed, scale=5) - 0.5)
        craters = [(x, y, 0.34 + 0.14 * (i % 3)) for i, (x, y) in enumerate(places(3, 1.2, seed, 1.3, 0.9))]
        near = lambda grow: functools.reduce(np.maximum, (grow + r - np.hypot(flat.x - x, 1.1 * (flat.y - y)) for x, y, r in craters))
        flat.add(0.5 * step(near(0.5) + rough, 0.5), (134, 148, 72))
        flat.add(0.9 * step(near(0.16) + 0.2 * rough, 0.1), (204, 182, 132))
        flat.add(step(near(0) + 0.15 * rough, 0.1), (158, 130, 92))
        lower = functools.reduce(np.maximum, (r - 0.08 - np.hypot(flat.x - x + 0.07, 1.1 * (flat.y - y - 0.06)) for x, y, r in craters))
        flat.add(0.85 * step(lower + 0.2 * rough, 0.12), (128, 102, 74))
        picture = flat.pixels().astype(float)
        free = [(x, y) for x, y in places(40, 0.42, seed + 1, 2.1, 1.7) if all(math.hypot(x - a, y - b) > r + 0.25 for a, b, r in craters)]
        plant(picture, [(x, y - 0.1, trap) if i % 3 else (x, y, stone, 0.12) for i, (x, y) in enumerate(free[:5])])
        return picture
    return draw


def solid(draw, foot=0.0):
    """A picture of bodies that `draw` adds."""
    def picture():
        b = Land()
        b.foot = foot
        draw(b)
        return b.pixels().astype(float)
    return picture


ABOVE, RIGHT, BELOW, LEFT = 1, 2, 4, 8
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


def distance(x, y, line):
    """Returns the distance of each position from the nearest point of the line."""
    return np.sqrt(functools.reduce(np.minimum, ((x - a) ** 2 + (y - b) ** 2 for a, b in line)))


def edge(flat):
    """The opacity of a picture that goes on in the neighbouring cells. It ends a bit beyond the edges of its own cell."""
    return np.clip((SIDE / 2 + 0.13 - np.maximum(abs(flat.x), abs(flat.y))) / 0.1, 0, 1)


def inside(x, y):
    """Returns 1 in the cell and 0 at its edges, where it must match its neighbours."""
    return np.clip((2 - np.maximum(abs(x), abs(y))) / 0.5, 0, 1)


def road(joined):
    """A dirt road to the sides `joined`. It ends in the middle of the cell, below the object that stands there."""
    def draw():
        flat, line = Flat(), way(joined, 0.3)
        x, y = flat.x, flat.y
        free = inside(x, y)
        far = distance(x, y, line) + 0.1 * free * (noise(x, y, scale=1.1) - 0.5)
        flat.add(0.5 * step(0.55 - far, 0.22), (98, 116, 54))  # high grass beside the road
        flat.add(step(0.38 - far, 0.07), (152, 134, 88))  # the edge, which is lower than the grass
        flat.add(step(0.32 - far, 0.09), (206, 188, 140))
        flat.add(0.55 * step(0.05 - abs(far - 0.18), 0.1), (170, 146, 100))  # the tracks of wheels
        picture = flat.pixels(edge(flat)).astype(float)
        chance = np.random.RandomState(20 + joined)
        beside = [(x, y) for x, y in chance.uniform(-1.75, 1.75, (90, 2)) if 0.34 < np.min(np.hypot(x - line[:, 0], y - line[:, 1])) < 0.46]
        plant(picture, [(x, y, stone, (0.05, 0.08)[i % 2]) for i, (x, y) in enumerate(beside[:5])])
        return picture
    return draw


def stream(joined):
    """Returns points in the middle of a river and half the width of the water at each of them. All rivers are equally wide
    at the edges of their tiles."""
    parts = np.linspace(0, 1, 41)
    middle = np.sin(parts * math.pi) ** 2
    line = way(joined, -0.27)
    if joined in ENDS:  # a lake
        return line, 0.7 + 0.6 * parts * parts
    if len(line) != len(parts):  # rivers meet
        return line, np.full(len(line), 0.7)
    return line, 0.7 + 0.17 * middle * np.sin(parts * 2 * math.pi + 0.7 * joined)


def river(joined):
    """Water that goes on in the neighbouring tiles on the sides `joined`. Rivers begin and end in lakes."""
    line, wide = stream(joined)
    is_lake = joined in ENDS

    def bank(x, y):
        """Returns the distance to the water. It is negative in the water."""
        far = functools.reduce(np.minimum, (np.hypot(x - a, y - b) - r for (a, b), r in zip(line, wide)))
        if is_lake:
            a, b = np.array(ENDS[joined]) * 0.12
            far = np.minimum(far, np.hypot(x + a, 1.15 * (y + b)) - 1.42)
            far = np.minimum(far, np.hypot(x + 3 * a + b, y + 3 * b - a) - 1.05)
        return far

    def draw():
        flat = Flat()
        x, y = flat.x, flat.y
        free = inside(x, y)
        rough = 0.26 * (noise(x + 3 * joined, y, scale=1.3) - 0.5) + 0.1 * (noise(x, y, scale=4) - 0.5)
        far = bank(x, y) + free * rough
        # Wet grass becomes a flat bank of sand, and the water begins shallow. Some parts of the bank are overgrown.
        sand = 0.35 + free * (np.clip(2.4 * noise(x + 5, y + joined, scale=0.8) - 0.7, 0, 1) - 0.35)
        flat.add(0.7 * step(0.34 - far, 0.7), (98, 126, 58))
        flat.add(0.9 * sand * step(0.14 + 0.1 * sand - far, 0.3), (206, 188, 136))
        flat.add(0.8 * step(0.03 - far, 0.16), (132, 146, 100))
        for start, soft, color in ((-0.04, 0.16, (116, 184, 172)), (-0.16, 0.26, (66, 154, 184)), (-0.42, 0.5, (42, 116, 166))):
            flat.add(step(start - far, soft), color)
        flat.add(0.4 * free * ((noise(x * 1.3, y * 5, scale=2.2) > 0.86) & (far < -0.25)), (186, 224, 232))
        picture = flat.pixels(edge(flat)).astype(float)
        things = []
        for i, (x, y) in enumerate(np.random.RandomState(90 + joined).uniform(-1.75, 1.75, (90, 2))):
            far = bank(x, y)
            if 0.1 < far < 0.34:
                things.append((x, y, reed) if i % 3 else (x, y, stone, (0.08, 0.14)[i % 2]))
            elif 0.4 < far and i % 3 == 0 and x < 1.3:
                things.append(tree(i, x, y, 2, 0.85) if i % 2 else (x, y, bush, 0.22))
        plant(picture, things[:10])
        return picture
    return draw


def crops(color, along, apart=0.21, depth=0.16):
    """Plants in rows along one of the sides of a field."""
    def look(place, normal):
        wave = 0.5 + 0.5 * np.sin(place[:, 1 - along] * 2 * math.pi / apart)
        rough = noise(place[:, 0], place[:, 1], scale=5)
        return (np.array(color) / 255) ** 2.2 * 0.8 * (1 - depth + depth * wave + 0.06 * (rough - 0.5))[:, None], np.zeros(3)
    return look


WHEAT, RAPE, CLOVER, SOIL, VINE = (220, 192, 104), (222, 212, 96), (138, 180, 76), (182, 146, 98), (118, 166, 70)


def field(*colors, farm=False):
    """Four fields with hedges between them. They are tilted like the buildings. With `farm`, a barn and a silo replace the
    last one."""
    def draw(b):
        b.is_turned = True
        b.slab(-1.38, -1.38, 2.76, 2.76, 0.007, plain((134, 172, 74), 0))
        for i, (x, y) in enumerate(((-1.32, -1.32), (0.06, -1.32), (-1.32, 0.06), (0.06, 0.06))[:4 - farm]):
            b.slab(x, y, 1.26, 1.26, 0.012, crops(colors[i], i % 2))
        for i in range(4):
            b.ball((-1.4, -1.1 + i * 0.7, 0.08), 0.22, plain(LEAVES, 0.08))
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
    b.slab(-1.35, -1.35, 2.7, 2.7, 0.008, crops((134, 172, 74), 0, 0.9, 0.12))
    for i in range(9):
        x, y = -0.9 + i // 3 * 0.9, -0.9 + i % 3 * 0.9
        b.round(x, y, 0.06, 0, 0.2, TRUNK)
        b.ball((x, y, 0.42), 0.31, plain(LEAVES, 0.08))
        for dx, dy, z in ((0.2, 0.16, 0.54), (0.24, -0.05, 0.38), (-0.04, 0.26, 0.4)):
            b.ball((x + dx, y + dy, z), 0.06, plain((222, 74, 52), 0, 0.15))
    b.is_turned = False


def pond(b):
    blob = lambda r, z, look: b.face([((r + 0.13 * math.sin(3 * t + 0.4) + 0.06 * math.sin(5 * t)) * math.cos(t),
                                       (0.86 * r + 0.1 * math.sin(2 * t)) * math.sin(t), z) for t in np.linspace(0, 2 * math.pi, 48, False)], look)
    blob(1.55, 0.01, plain((176, 164, 118), 0.4))
    blob(1.4, 0.014, plain((98, 170, 172), 0.1))
    blob(1.3, 0.018, plain((62, 146, 180), 0.1))
    blob(1.0, 0.022, plain((42, 114, 162), 0.1))


class Relief(Body):
    """A landscape of hills or mountains. `height` returns the height at each position."""
    fine = 110  # the number of measured heights per unit

    def __init__(self, half, height):
        """`half` is half the width of the picture in units."""
        self.half = half
        line = np.linspace(-half, half, 2 * half * self.fine)
        self.high = height(*np.meshgrid(line, line))
        down, across = np.gradient(self.high, line[1] - line[0])
        self.normal = np.stack([-across, -down, np.ones_like(across)], -1)
        self.normal /= np.linalg.norm(self.normal, axis=-1, keepdims=True)

    def move(self, by):
        """The landscape has a fixed place in its tile."""

    def corners(self):
        return [(x, y, z) for x in (-self.half, self.half) for y in (-self.half, self.half) for z in (0, self.high.max())]

    def cell(self, x, y):
        last = len(self.high) - 1
        return tuple(np.clip(((v / self.half + 1) / 2 * last + 0.5).astype(int), 0, last) for v in (y, x))

    def height(self, x, y):
        return self.high[self.cell(np.asarray(x), np.asarray(y))]

    def meet(self, view, at, starts, look):
        rows, columns = at
        for row in range(rows.start, min(rows.stop, len(view.z)), 32):  # so that the processor's cache can hold them
            part = slice(row, min(row + 32, rows.stop)), columns
            self.meet_rows(view, part, view.starts[part], look)

    def meet_rows(self, view, at, starts, look):
        place = lambda z: self.cell(starts[..., 0] + z * view.along[0], starts[..., 1] + z * view.along[1])
        above = np.full(starts.shape[:2], self.high.max() + 0.01)
        steps = math.ceil(above[0, 0] / 0.03)
        step, found = above[0, 0] / steps, np.zeros(above.shape, bool)
        for _ in range(steps):  # goes down along the line of sight until it meets the landscape
            found |= above - step <= self.high[place(above - step)]
            above = np.where(found, above, above - step)
        below = above - step
        for _ in range(7):
            middle = (above + below) / 2
            is_below = middle <= self.high[place(middle)]
            above, below = np.where(is_below, above, middle), np.where(is_below, middle, below)
        view.keep(at, below, self.normal[place(below)], found & (below > 0.012), look)


def largest(values, sharp):
    """Returns the largest of these values at each position. `sharp` says how suddenly one follows on the other."""
    return np.maximum(np.log(sum(np.exp(sharp * value) for value in values) / len(values)) / sharp, 0)


def high(size, height, look, foot, things):
    """A picture of hills or mountains that covers `size` cells in each direction. `height` returns the height at each
    position, and `things` returns what stands there."""
    def draw():
        b, body = Land(size * WIDE), Relief(size * 3, height)
        b.foot = foot
        b.add(body, look, 0)
        picture = b.pixels().astype(float)
        plant(picture, [(x, y + 1.19 * max(0, float(body.height(x, y)) - 0.04), *more) for x, y, *more in things(body.height)])
        return picture
    return draw


def hill(*parts, trees):
    """Each part is a position, a radius and a height."""
    def height(x, y):
        near = lambda px, py, r: np.clip(1 - ((x - px) / r / 1.2) ** 2 - ((y - py) / r / 1.02) ** 2, 0, 1)
        return largest([h * near(px, py, r) ** 1.6 for px, py, r, h in parts], 14)

    def look(place, normal):
        rough = noise(place[:, 0], place[:, 1], scale=7) - 0.5
        return light(GRASS) * 0.82 * (1 + 0.1 * rough + 0.22 * step(place[:, 2] - 0.15, 0.3))[:, None], np.zeros(3)

    return high(1, height, look, 0.22, lambda _: [tree(i, x, y, size=0.85) for i, (x, y) in enumerate(trees)])


def mountains(seed, *parts, size=1):
    """Simple mountains like toys, and trees in front of them. Each part is a position, a radius and a height."""
    def slope(x, y, i):
        """Returns how high a mountain is at each position, from 1 at its top to 0 at its foot. It has six flat sides with
        round edges."""
        px, py, r, _ = parts[i]
        turns = 0.35 + 0.5 * ((seed + i) % 2) + np.arange(6) * math.pi / 3
        sides = [((x - px) * math.cos(turn) + (y - py) / 0.8 * math.sin(turn)) / r for turn in turns]
        return 1 - np.log(sum(np.exp(36 * side) for side in sides)) / 36

    def height(x, y):
        return largest([h * np.maximum(slope(x, y, i), -1) for i, (*_, h) in enumerate(parts)], 24)

    def look(place, normal):
        """Light stone, with snow on the tops. The sides away from the sun are cooler."""
        x, y, z = place.T
        lit = step(normal @ (-0.8, -0.2, 0.2) + 0.05, 0.5)[:, None]
        color = light((140, 150, 176)) * (1 - lit) + light((190, 186, 178)) * lit
        snow, highest = np.full(len(x), -1.0), max(h for *_, h in parts)
        for i, (px, py, _, h) in enumerate(parts):
            edge = 0.05 * np.abs((np.arctan2(y - py, x - px) * 9 / math.pi) % 2 - 1)
            snow = np.maximum(snow, np.where(h > 0.7 * highest, slope(x, y, i) - 0.58 - edge, -1))
        part = step(snow, 0.02)[:, None]
        return color * (1 - part) + (light((206, 222, 246)) * (1 - lit) + 0.95 * lit) * part, np.zeros(3)

    def things(_):
        low, left, right = (min(py - 0.8 * r for _, py, r, _ in parts), min(px - r for px, _, r, _ in parts),
                            max(px + r for px, _, r, _ in parts))
        for i in range(3 * size):  # trees on the left and on the right
            far = 0.32 * (i // 2 + 0.5) / size
            x = left + 0.1 + far * (right - left) if i % 2 else right - 0.1 - far * (right - left)
            yield tree(i + seed, x, low + size * (0.28 - 0.9 * far), 3, 0.85)
        yield left + 0.45 * (right - left), low - 0.05, stone, 0.16

    return high(size, height, look, 0.1, things)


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


def clouds(draw):
    """A picture of a cell beyond the map. `draw` gets positions from 0 to 64 across the cell."""
    def picture():
        cell = Enlarged(SIDE * UNIT, SIDE * UNIT)
        draw(cell, 0, 0)
        # The transparent pixels around the cell have its colours, so that there are no dark lines between cells.
        whole = np.pad(cell.pixels(), ((64, 64), (64, 64), (0, 0)), 'edge')
        whole[..., 3] *= np.pad(np.ones((264, 264), np.uint8), 60)
        return whole
    return picture


class Enlarged(Picture):
    """Draws with positions from 0 to 64 across the cell."""
    def fill(self, points, color):
        super().fill([(x * SIDE * UNIT / 64, y * SIDE * UNIT / 64) for x, y in points], color)


def full(color):
    return clouds(lambda p, x, y: p.fill([(0, 0), (64, 0), (64, 64), (0, 64)], color))


# The game multiplies grass by this colour, except in dry regions. It is `Green` in `Map/Ground.yaml`.
GREEN = (201, 246, 244)
# Pictures of one cell.
PICTURES = [
    full(CLOUD), full(HOLE), clouds(shore), clouds(lambda p, x, y: shore(p, x, y, True)),
    # 4: roads, and 19: rivers
    *(road(joined) for joined in range(1, 16)),
    *(river(joined) for joined in range(1, 16)),
    # 34: dense woods, light woods and groups of trees
    *(woods(17, 0.92, seed, 2.1, 1.7, firs, 3.2) for seed, firs in ((3, 3), (8, 2), (13, 3), (21, 1), (34, 2))),
    *(woods(10, 0.86, seed, 1.8, 1.3, firs) for seed, firs in ((5, 3), (6, 2), (7, 4))),
    *(woods(count, 0.8, seed, 1.0, 0.7, firs) for count, seed, firs in ((3, 1, 4), (4, 2, 2), (3, 4, 5))),
    # 45: bushes and a single tree
    thicket(5), thicket(12), solid(oak),
    # 48: fields
    solid(field(WHEAT, CLOVER, SOIL, RAPE)), solid(field(CLOVER, WHEAT, VINE, farm=True)), solid(field(RAPE, SOIL, WHEAT, CLOVER)),
    solid(orchard),
    # 52: rocks, and a pond
    stones((-0.2, 0, 0.5), (0.5, -0.2, 0.34), (0.1, -0.5, 0.2), (-0.85, -0.35, 0.2)), stones((0, 0, 0.3), (0.45, -0.15, 0.18), (-0.4, -0.3, 0.12)),
    solid(pond),
    # 55: mountains and hills
    mountains(3, (-0.3, 0.1, 1.4, 1.6), (0.9, -0.4, 0.9, 0.8)), mountains(4, (0.3, 0.1, 1.4, 1.6), (-0.9, -0.3, 1.0, 0.9)),
    mountains(5, (-0.6, 0, 1.1, 1.2), (0.6, 0.1, 1.25, 1.5)), mountains(6, (0, 0.1, 1.4, 1.7), (-1.0, -0.4, 0.8, 0.7), (1.0, -0.4, 0.8, 0.7)),
    mountains(7, (0.5, 0.1, 1.3, 1.5), (-0.7, -0.1, 1.1, 1.1)),
    hill((-0.5, -0.3, 1.5, 0.8), (0.8, 0.2, 1.35, 1.1), trees=((0.5, 0.3), (0.95, 0.4), (1.3, 0.1), (0.8, -0.1), (-0.6, -0.3), (-0.2, -0.6), (-1.0, -0.5))),
    hill((0.7, 0.3, 1.2, 0.9), (-0.8, -0.5, 1.2, 0.75), trees=((0.6, 0.5), (1.0, 0.3), (0.4, 0.1), (-0.9, -0.3), (-0.5, -0.6))),
    # 62: the traces of battles
    battlefield(2), battlefield(9),
]


# Pictures of four cells. Their numbers begin with 64.
LARGE = [
    mountains(1, (-1.1, 0, 1.9, 2.3), (1.2, 0.2, 1.6, 1.8), (0.1, -0.9, 1.0, 0.8), size=2),
    mountains(2, (0.1, 0.2, 1.9, 2.5), (-1.6, -0.2, 1.3, 1.3), (1.7, -0.3, 1.2, 1.0), size=2),
]
# The part of each picture that isn't empty: its left, upper, right and lower edge. Only these parts are stored. The parts of
# the clouds are squares, because the game rotates them. If a drawing doesn't fit any more, `ground` says what to write here.
PARTS = [
    (56, 56, 328, 328), (56, 56, 328, 328), (56, 56, 328, 328), (56, 56, 328, 328), (144, 56, 240, 232), (144, 144, 328, 240),
    (152, 56, 328, 232), (144, 144, 232, 328), (120, 56, 240, 328), (152, 152, 328, 328), (144, 56, 328, 328),
    (56, 144, 232, 240), (56, 56, 240, 232), (56, 144, 328, 256), (56, 56, 328, 240), (56, 152, 232, 328), (56, 56, 240, 328),
    (56, 144, 328, 328), (56, 56, 328, 328), (56, 56, 328, 328), (48, 24, 328, 320), (48, 8, 328, 336), (56, 56, 328, 328),
    (88, 56, 304, 328), (72, 16, 328, 328), (72, 24, 328, 328), (56, 64, 328, 328), (56, 56, 296, 328), (56, 80, 328, 328),
    (56, 56, 328, 312), (56, 16, 280, 328), (56, 48, 312, 328), (56, 8, 328, 328), (56, 56, 328, 328), (16, 24, 384, 368),
    (24, 8, 384, 368), (24, 0, 384, 368), (24, 24, 384, 368), (32, 16, 384, 360), (16, 24, 336, 336), (48, 56, 352, 352),
    (40, 24, 376, 352), (96, 96, 336, 288), (88, 112, 336, 312), (104, 56, 288, 296), (80, 120, 280, 280), (104, 104, 296, 280),
    (120, 80, 280, 272), (64, 48, 320, 320), (64, 48, 320, 320), (64, 48, 320, 320), (64, 40, 320, 320), (120, 136, 256, 240),
    (152, 160, 240, 224), (88, 104, 304, 280), (72, 64, 312, 304), (64, 64, 312, 304), (80, 72, 328, 296), (72, 64, 312, 304),
    (64, 72, 320, 304), (48, 8, 344, 304), (56, 24, 328, 304), (48, 80, 280, 288), (32, 96, 312, 288), (176, 216, 584, 536),
    (192, 192, 592, 520),
]
LINE, GAP = 1984, 8  # the width of the picture with all parts, and the distance between them


def arranged():
    """Returns the position of each part in the picture with all parts, and the height of this picture. The highest parts come
    first, so that there is little space between the lines."""
    found, x, y, line = {}, 0, 0, 0
    for number in sorted(range(len(PARTS)), key=lambda number: PARTS[number][1] - PARTS[number][3]):
        left, top, right, bottom = PARTS[number]
        if x + right - left > LINE:
            x, y, line = 0, y + line + GAP, 0
        found[number] = x, y
        x, line = x + right - left + GAP, max(line, bottom - top)
    return found, y + line


def ground():
    found, height = arranged()
    whole = np.zeros((height, LINE, 4), np.uint8)
    for number, draw in enumerate(PICTURES + LARGE):
        picture, (left, top, right, bottom), (x, y) = np.round(draw()).astype(np.uint8), PARTS[number], found[number]
        rows, columns = (np.nonzero((picture[..., 3] > 8).any(axis))[0] for axis in (1, 0))
        if columns[0] < left or rows[0] < top or columns[-1] >= right or rows[-1] >= bottom:
            needed = columns[0] // 8 * 8, rows[0] // 8 * 8, columns[-1] // 8 * 8 + 8, rows[-1] // 8 * 8 + 8
            raise ValueError(f'PARTS[{number}] must contain {needed}')
        whole[y:y + bottom - top, x:x + right - left] = picture[top:bottom, left:right]
    return whole


def pieces():
    """Returns the template that says where each part is. The game counts rows from below."""
    found, height = arranged()
    lines = []
    for number, (left, top, right, bottom) in enumerate(PARTS):
        (x, y), middle = found[number], WIDE // 2 if number < len(PICTURES) else WIDE
        lines.append(f'    - {{Part: [{x}, {height - y - bottom + top}, {right - left}, {bottom - top}], '
                     f'Middle: [{middle - left}, {bottom - middle}]}}\n')
    return ('# The pictures of the ground of the map, see `Map/Ground`.\nGlobalMapBuilder:\n  Picture: Pictures/Map/Ground\n'
            '  Pieces:\n' + ''.join(lines))
