"""The ground of the base: streets, lots, gardens and the land around them."""
import functools
import math
import re

import numpy as np

from .icons import put
from .paint import RESOURCES
from .parts import WHITE, Building
from .showpiece import Landmark
from .solid import noise, plain

MEADOW, DUSKLAND = (146, 202, 64), (76, 82, 104)  # colours of the ground in the base and in the city of the future
# The colours of lawns between streets. Those of the base are calm, so that the buildings stand out.
LAWNS = {MEADOW: (122, 176, 58), DUSKLAND: (74, 87, 94)}
STREETS = {MEADOW: ((222, 208, 172), (126, 134, 142)), DUSKLAND: ((150, 152, 134), (112, 117, 118))}  # kerbs and streets
HAZE = (206, 218, 204)


def grown(color, x, y, inside=1.0, fine=1.0):
    """Adds grass and stones to plain colours. x and y are the positions of the pixels on the ground of the base, whose
    unit is 1 / 16. `inside` says how strongly they are visible, and `fine` how strongly single tufts are."""
    rough = sum((0.5 + (noise(x + 31 * i, y, scale=size) - 0.5) * strength) * part
                for i, (size, part, strength) in enumerate(((0.012, 0.3, 1), (0.06, 0.35, 1), (0.31, 0.35, fine))))
    shown = color * (1 + 0.1 * inside * (2 * rough - 1))[..., None]
    # Large areas are in the sun, and others are in the shade of clouds.
    sun = inside * (2 * (0.7 * noise(x, y, scale=0.009) + 0.3 * noise(x + 57, y, scale=0.027)) - 1)
    return shown * (1 + sun[..., None] * np.array((0.2, 0.14, 0.04)))


def in_the_sun(color, x, z):
    """Lets the light of the evening fall on the middle of the base, where the command centre stands. The land around it is
    darker, with large areas of different greens. Adds haze to the land far behind the base. x and z are the positions of the
    pixels."""
    away = np.hypot(x, 0.8 * (z - 2))
    near, far = np.exp(-(away / 13) ** 2)[..., None], np.clip((away - 11) / 20, 0, 1)[..., None]
    areas = (2 * noise(x + 90, z + 40, scale=0.075) - 1)[..., None]
    color = color * (0.98 + 0.14 * near * np.array((1, 0.85, 0.4)) - 0.25 * far * np.array((1.25, 1, 0.5)))
    color = color * (1 + areas * (1 - near) * np.array((0.1, 0.03, -0.07)))
    return painted(color, z - FAR, 70, HAZE, 0.6)


# The middle lines of the dirt roads that lead away from the base.
ROADS = [[(3.7, 30.3), (6.4, 32.2), (8.6, 35), (9.5, 39), (7.5, 46), (3.5, 52), (3.5, 60), (9, 69), (11, 80), (4, 96), (-6, 120), (-4, 165)],
         [(7.5, 46), (12, 45), (16, 43.5)]]


def painted(color, room, soft, look, strength=1.0):
    """Returns the ground with the colour `look` where `room` is positive. `soft` is the width of the edge."""
    part = strength * np.clip(room / soft + 0.5, 0, 1)
    return color + part[..., None] * (np.array(look) - color)


def with_roads(color, x, z, is_free=True):
    """Adds the dirt roads to the ground. x and z are the positions of the pixels. There are no roads where `is_free` is
    false."""
    places = np.array(sum(ROADS, []))
    near = np.all([(at > low - 5) & (at < high + 5) for at, low, high in zip((x, z), places.min(0), places.max(0))], 0)
    if not near.all():  # Most of the ground is far from the roads, so this saves much time.
        color = color.copy()
        if near.any():
            color[near] = with_roads(color[near], x[near], z[near], np.broadcast_to(is_free, x.shape)[near])
        return color
    far = np.full(x.shape, 99.0)
    for road in ROADS:
        smooth = []
        for p, q, r, s in zip(*(np.array(points) for points in ([road[0]] + road, road, road[1:], road[2:] + [road[-1]]))):
            smooth += [0.5 * (2 * q + (r - p) * t + (2 * p - 5 * q + 4 * r - s) * t * t + (3 * q - p - 3 * r + s) * t ** 3)
                       for t in np.arange(8) / 8]
        for a, b in zip(smooth, smooth[1:] + [np.array(road[-1])]):
            way = b - a
            part = np.clip(((x - a[0]) * way[0] + (z - a[1]) * way[1]) / (way @ way), 0, 1)
            far = np.minimum(far, np.hypot(x - a[0] - part * way[0], z - a[1] - part * way[1]))
    # The road is a bit wider at some places, but its edges are smooth, like those of the roads on the map.
    far = np.where(is_free, far + 0.3 * (noise(x + 40, z, scale=0.3) - 0.5), 99)
    middle = np.clip(noise(x + 7, z, scale=0.5) * 4 - 1.6, 0, 1)  # Grass grows between the tracks of wheels in some places.
    # The values are the parameters of `painted`.
    for room, soft, look, strength in ((1.9 - far, 0.7, (92, 116, 52), 0.5), (1.44 - far, 0.1, (146, 116, 72), 1),
                                       (1.26 - far, 0.12, (212, 186, 132), 1), (0.2 - abs(far - 0.66), 0.2, (180, 148, 100), 0.7),
                                       (0.2 - far, 0.2, (146, 156, 76), 0.8 * middle)):
        color = painted(color, room, soft, look, strength)
    return color


def meadow_at(x, z):
    """Returns the colour of the grass around the base. Grass of different heights grows farther away."""
    away = np.clip((np.hypot(x, z + 4) - 26) / 24, 0, 1)
    return np.array(MEADOW) * (1 + 0.16 * away * (2 * noise(x + 200, z + 200, scale=0.11) - 1))[..., None]


def land(left, top, wide, high, across, down):
    """The land around the base from above, with `across` and `down` pixels per unit. It continues the grass of `town`."""
    row, column = np.mgrid[:high * down, :wide * across]
    x, z = left + (column + 0.5) / across, top - (row + 0.5) / down
    color = grown(with_roads(meadow_at(x, z), x, z), 512 + 16 * x, 448 - 16 * z, fine=0.5)
    return np.clip(in_the_sun(color, x, z), 0, 255).astype(np.uint8)


# The slots form a grid that is turned by 45 degrees. Positions in it are a, to the upper right, and b, to the lower right.
# Cells are 1 wide. Only the middle row and the middle column are wider, because the command centre is there.
CELL = (3.72, 4.3)  # half of the width and of the height of a cell in units of the scene
EDGES = np.array([-4, -3, -2, -1, 1, 2, 3, 4])
STREET, KERB = 0.046, 0.07  # half of the width of a street without and with its kerbs, in cells
FAR = 70  # the distance behind the base where half of the haze is reached
LEFT, TOP = -32, 37  # the upper left corner of the picture
ACROSS, DOWN = 32, 16  # pixels per unit of the scene. The camera sees the ground at an angle, so it needs fewer rows.


def cells_of(of_slot):
    """Returns the cells of all slots in the town whose node in the template contains `of_slot`. Walls and turrets are
    outside the town."""
    text = (RESOURCES / 'Sector/Sector.yaml').read_text()
    nodes = [node for node in text.split('from: Sector/Slot')[1:] if re.search(r'\b' + of_slot, node)]
    places = [re.search(r'Position: \[([-.\d]+), 0, ([-.\d]+)\]', node) for node in nodes]
    cells = [to_cell(float(place[1]), float(place[2])) for place in places]
    return [cell for cell in cells if max(map(abs, cell)) < EDGES[-1]]


def to_cell(x, z):
    return (x / CELL[0] + z / CELL[1]) / 2, (x / CELL[0] - z / CELL[1]) / 2


def from_street(a, b, cells):
    """Returns the distance to the middle of the next street around one of the cells. It is negative inside cells."""
    half = lambda at: 1 if abs(at) < 0.1 else 0.5
    nearest = np.full(a.shape, 9.0)
    for i, j in cells:
        beside, below = abs(a - i) - half(i), abs(b - j) - half(j)
        outside = np.hypot(np.maximum(beside, 0), np.maximum(below, 0))
        nearest = np.minimum(nearest, np.where(outside > 0, outside, np.maximum(beside, below)))
    return nearest


def with_yards(color, a, b, far, cells):
    """Adds worn earth around the buildings, and their shadows on it. `cells` are the cells with slots. `far` is the distance
    to the next street."""
    beside = np.full(a.shape, 9.0)
    for i, j in cells:
        beside = np.minimum(beside, np.maximum(abs(a - i), abs(b - j)))
    rough = noise(17 * a, 17 * b, scale=0.4) + 0.6 * noise(17 * a + 50, 17 * b, scale=1.3)
    # Free places have grass in the middle.
    around = lambda room: np.where(far < 0, np.minimum(room, beside - 0.39), -1)
    for wide, soft, look, strength in ((0.22, 0.09, (150, 160, 70), 0.7), (0.13, 0.05, (204, 176, 112), 0.85)):
        color = painted(color, around(wide * rough * 1.1 + 0.42 - beside), soft, look, strength)
    return painted(color, around(0.47 - beside), 0.05, (84, 84, 52), 0.45)


def with_marks(color, a, b, near):
    """Adds the joints of the pavements and the white lines on the streets. `near` is the distance to the middle of the next
    street."""
    to_a, to_b = (np.min([abs(at - edge) for edge in EDGES], 0) for at in (a, b))
    along, crossing = np.where(to_a < to_b, b, a), np.maximum(to_a, to_b) < 0.12
    joint = np.where((STREET < near) & (near < KERB) & ~crossing, 0.006 - abs((along * 12) % 1 - 0.5) / 12, -1)
    color = painted(color, joint, 0.006, (150, 138, 112), 0.6)
    return painted(color, np.where(crossing | (abs(along * 5 % 1 - 0.5) > 0.25), -1, 0.006 - near), 0.006, (232, 226, 206), 0.55)


def with_streets(color, a, b, far, meadow, cells):
    """Adds lawns and streets to the ground. `far` is the distance to the next street."""
    near = abs(far)
    color = painted(color, -far - KERB, 0.012, LAWNS[meadow])
    # Grass is darker beside the kerb and around the buildings.
    color = painted(color, 0.16 - near, 0.24, np.array(meadow) * (0.5, 0.62, 0.6), 0.55)
    if meadow == MEADOW:
        color = with_yards(color, a, b, far, cells)
    for wide, look in ((KERB, STREETS[meadow][0]), (STREET, STREETS[meadow][1])):
        color = painted(color, wide - near, 0.012, look)
    return with_marks(color, a, b, near) if meadow == MEADOW else color


def add_tufts(picture, far):
    """Adds tufts and flowers to the grass beside the streets. `far` is the distance to the next street. The middle of the lots
    stays calm, because the signs of free lots are there."""
    height, width = far.shape
    for i, (x, y) in enumerate(np.random.RandomState(8).randint(12, (width - 12, height - 12), (2600, 2))):
        if not (-0.2 < far[y, x] < -0.1 or 0.12 < far[y, x] and (picture[y, x, 1] > 1.2 * picture[y, x, 0])):
            continue
        for dx, high in ((-2, 2), (-1, 4), (0, 5), (1, 3), (2, 4))[i % 2:]:
            picture[y - high:y, x + dx, :3] *= (0.72, 0.8, 0.74)
        for dx, dy in ((-6, -1), (-2, -7), (5, -5), (7, 0))[:i % 4 // 3 * 4]:
            picture[y + dy:y + dy + 2, x + dx:x + dx + 2, :3] = ((255, 244, 214), (255, 214, 92))[i // 4 % 2]


def town(meadow, of_slot):
    """The ground of the base from above, with a street around each slot."""
    height, width = 76 * DOWN, 64 * ACROSS
    row, column = np.mgrid[:height, :width]
    x, z = LEFT + (column + 0.5) / ACROSS, TOP - (row + 0.5) / DOWN
    a, b = to_cell(x, z)
    to_edge = np.minimum(np.minimum(column, width - column) / ACROSS, np.minimum(row, height - row) / DOWN)
    inside = fine = 1.0
    cells = cells_of(of_slot)
    if meadow == MEADOW:
        far = from_street(a, b, cells + PARKS)
        color = with_roads(meadow_at(x, z), x, z, far > STREET)
        fine = np.clip(0.5 + to_edge / 10, 0.5, 1)  # the ground outside of the picture has fewer details
    else:
        far = from_street(a, b, cells)
        color = np.broadcast_to(np.array(meadow, float), a.shape + (3,))
        inside = np.clip(to_edge / 7.5, 0, 1)  # the ground outside of the picture is plain
    whole = np.full(a.shape + (4,), 255.0)
    whole[..., :3] = grown(with_streets(color, a, b, far, meadow, cells), 512 + 16 * x, 448 - 16 * z, inside, fine)
    if meadow == MEADOW:
        whole[..., :3] = in_the_sun(whole[..., :3], x, z)
        add_tufts(whole, far)
    for i, j, draw in gardens() if meadow == MEADOW else []:
        garden, pixels = piece(draw)
        put(whole, pixels, (CELL[0] * (i + j) - LEFT) * ACROSS - garden.x, (TOP - CELL[1] * (i - j)) * DOWN - garden.y)
    return np.clip(whole[..., :3], 0, 255).astype(np.uint8)


UNIT = 29.57  # pixels of the ground per unit of a building; a cell is 4.65 such units wide
TREE = 76, 84, 8  # the width and the height of the picture of a tree, and the height of the lower end of its trunk


class Garden(Building):
    """Things on the ground with their shadows. Trees sway in the wind, so the ground contains only their shadows. Things must
    be low where a building stands behind them, because the building would cut them off."""
    def __init__(self, draw):
        super().__init__(None)
        size = 2 if draw == plaza else 1
        self.width, self.height, self.unit, self.x, self.y, self.shadow = 300 * size, 200 * size, UNIT, 150 * size, 110 * size, True
        self.trees = []  # the position and the size of each
        draw(self)

    def tree(self, x, y, size=0.3, shift=1.0):
        self.trees.append((x, y, size))
        others, self.bodies = self.bodies, []
        super().tree(x, y, size)
        self.bodies = others + [(body, None, low) for body, _, low in self.bodies]


def tree():
    """A tree without a shadow. Its size is 1, and the template makes it smaller."""
    b = Landmark(None)
    b.width, b.height, foot = TREE
    b.unit, b.x, b.y, b.reach = UNIT, b.width / 2, b.height - foot, 0
    b.tree(0, 0, 1)
    return b.pixels()


@functools.cache
def piece(draw):
    """Returns a garden and its picture."""
    garden = Garden(draw)
    return garden, garden.pixels()


def trees():
    """Returns the position of each tree between the streets, and its size."""
    found = []
    for i, j, draw in gardens():
        for x, y, size in Garden(draw).trees:
            found.append((CELL[0] * (i + j) + (x - y) * 0.866 * UNIT / ACROSS, CELL[1] * (i - j) - (x + y) * 0.5 * UNIT / DOWN, size))
    return found


def car(b, x, y, color, along_x=True):
    size = lambda long, wide: (long, wide) if along_x else (wide, long)
    corner = lambda back, side: (x + back, y + side) if along_x else (x + side, y + back)
    b.block(*corner(-0.27, -0.13), *size(0.54, 0.26), 0.04, 0.1, color)
    b.block(*corner(-0.16, -0.11), *size(0.28, 0.22), 0.14, 0.09, (58, 78, 98))
    b.block(*corner(-0.13, -0.1), *size(0.22, 0.2), 0.23, 0.015, color)


@functools.cache
def strip(kind, along_x):
    """Trees, hedges or a car park beside a building in the wide row or column."""
    def draw(b):
        turned = lambda long, wide: (long, wide) if along_x else (wide, long)
        if kind == 'Cars':
            b.slab(*turned(-1.8, -0.45), *turned(3.6, 0.9), 0.006, plain((92, 96, 102), 0.25))
            for i in range(9):
                b.slab(*turned(-1.8 + i * 0.444, -0.4), *turned(0.035, 0.8), 0.01, WHITE)
            for i, color in enumerate(((140, 74, 62), None, (176, 178, 172), (84, 106, 136), None, (160, 140, 90), (106, 116, 82), None)):
                if color:
                    car(b, *turned(-1.58 + i * 0.444, 0.0), color, not along_x)
            return
        if kind == 'Hedges':
            for start in (-1.75, 0.2):
                b.block(*turned(start, -0.2), *turned(1.55, 0.4), 0, 0.24, plain((84, 138, 40), 0.25))
        else:
            for at in (-1.75, 1.75):
                b.tree(*turned(at, 0), 0.38)
    return draw


def plaza(b):
    """The square around the command centre. It is bright and nearly empty, so that the command centre stands out."""
    for half, z, look in ((4.28, 0.004, plain((214, 204, 180), 0.1)), (4.1, 0.006, plain((234, 224, 200), 0.1))):
        b.slab(-half, -half, 2 * half, 2 * half, z, look)
    for x, y in ((-3.84, 3.84), (3.84, -3.84)):
        b.round(x, y, 0.36, 0, 0.1, (214, 204, 180))
        b.round(x, y, 0.3, 0.1, 0.01, plain((104, 142, 62), 0.3))
        b.tree(x, y, 0.28)


def pond(b):
    turns = [i * math.pi / 30 for i in range(60)]
    shape = lambda r, z, look: b.face([((r + 0.14 * math.sin(3 * t + 1)) * math.cos(t), (r + 0.16 * math.sin(2 * t)) * math.sin(t), z)
                                       for t in turns], look)
    shape(1.5, 0.008, plain((166, 170, 116), 0.3))
    shape(1.36, 0.014, plain((84, 140, 160), 0.25))
    shape(0.9, 0.018, plain((74, 126, 150), 0.25))
    for x, y in ((-0.5, 0.4), (-0.3, 0.62), (0.5, -0.3)):
        b.round(x, y, 0.11, 0.02, 0.01, (96, 150, 70))
    for x, y, size in ((1.55, 1.5, 0.36), (-1.5, 1.6, 0.4), (1.65, -1.2, 0.38), (1.1, 1.75, 0.28), (-1.75, -0.2, 0.34),
                       (0.2, -1.75, 0.3)):
        b.tree(x, y, size)
    b.block(1.2, -0.3, 0.5, 0.24, 0.06, 0.05, (150, 108, 70))


def grove(b):
    """Trees around a small meadow."""
    for x, y, size in ((-1.45, -1.5, 0.46), (-0.75, -1.55, 0.34), (-1.5, -0.8, 0.36), (1.5, -1.35, 0.4), (1.05, -1.6, 0.28), (-1.3, 1.5, 0.38),
                       (1.5, 0.85, 0.32), (1.35, 1.5, 0.44), (0.7, 1.45, 0.34)):
        b.tree(x, y, size)


WALL = 0.11  # the distance of the wall around the town from the middle of the outer streets, in cells
GATE = -3  # the position of the dirt road along the upper right wall


def pillar(b, x, y, half, high):
    b.block(x - half, y - half, 2 * half, 2 * half, 0, high, plain((184, 162, 122), 0.2))
    b.block(x - half - 0.05, y - half - 0.05, 2 * half + 0.1, 2 * half + 0.1, high, 0.09, plain((50, 92, 164), 0.05))


@functools.cache
def wall(along_x, gap=0):
    """A part of the low wall around the town, as long as a cell. With a `gap` of -1 or 1, half of a gate is at this end."""
    def draw(b):
        turned = lambda long, wide: (long, wide) if along_x else (wide, long)
        start, long = (-1.2 if gap < 0 else -2.33), (3.53 if gap else 4.66)
        b.block(*turned(start, -0.1), *turned(long, 0.2), 0, 0.28, plain((184, 162, 122), 0.2))
        b.block(*turned(start, -0.13), *turned(long, 0.26), 0.28, 0.06, plain((232, 210, 164), 0.08))
        pillar(b, *turned(0, 0), 0.17, 0.42)
        if gap:
            pillar(b, *turned(1.2 * gap, 0), 0.22, 0.72)
            b.lamp(*turned(1.2 * gap, 0), 0.94, (255, 214, 140), 0.13)
    return draw


def corner(b):
    """A small tower where two walls meet."""
    pillar(b, 0, 0, 0.42, 0.6)


# The cells without slots. The first one is behind the command centre and stays empty. `Sector/Sector` puts a picture of
# `yards.py` on the second one. The last two are beside the first one.
PARKS = [(1.5, -1.5), (-1.5, 3.5), (-3.5, 3.5), (1.5, 0), (0, -1.5)]


def gardens():
    """Returns what stands between the streets, starting at the back: the position in the grid and a drawing."""
    things = [(0, 0, plaza), (*PARKS[2], pond), *((*place, grove) for place in PARKS[3:])]
    for i, at in enumerate((-3.5, -2.5, -1.5, 1.5, 2.5, 3.5)):
        things += [(at, -0.71, strip('Trees', False)), (0.71, at, strip('Trees', True))]
        # Buildings stand behind the gardens on the other sides. These are mostly lawns, so that it is calm around the
        # command centre.
        low = {0: 'Hedges', 5: 'Cars'}.get(i)
        if low:
            things += [(at, 0.71, strip(low, False)), (-0.71, at, strip(low, True))]
    out = EDGES[-1] + WALL
    things += [(i, j, corner) for i in (-out, out) for j in (-out, out)]
    for at in np.arange(-3.5, 4):
        things += [(-out, at, wall(True)), (out, at, wall(True, round(2 * (GATE - at)) if abs(at - GATE) < 1 else 0))]
        things += [(at, side, wall(False)) for side in (-out, out)]
    return sorted(things, key=lambda thing: thing[1] - thing[0])
