"""Large pictures for rewards, victories and defeats."""
import copy
import math

import numpy as np

from . import clay, faces, heroes, scenes
from .clay import ball, both, box, cut, join, length, turned
from .faces import star
from .paint import Picture, put, shade, smaller
from .solid import light

GOLD, RED, BLUE = (255, 172, 40), (196, 24, 36), (36, 92, 208)
STEEP = 0.42  # the angle of the view from above


class Showcase(clay.Lamps):
    """Bright light from the upper left, and a cool rim on the right."""
    sun, shine = (-0.5, 0.72, 0.62), (1.9, 1.72, 1.42)
    sky, floor = (0.44, 0.44, 0.5), (0.4, 0.22, 0.1)
    back, rim = (0.8, 0.3, -0.5), (0.42, 0.36, 0.4)


def along(p, spot, turns):
    """Returns points relative to a body at `spot`. `turns` contains the axes and the angles by which the body is turned."""
    p = p - np.reshape(spot, (3, 1))
    for axes, angle in turns:
        p = turned(p, axes, -angle)
    return p


class Prize:
    """Something that is drawn alone. `tones` returns the colour and the gloss of each part."""
    def color(self, p, found):
        near = np.argmin(np.stack(list(found.values())), 0)
        color, gloss, glow = np.zeros((p.shape[1], 3)), np.zeros(p.shape[1]), np.zeros((p.shape[1], 3))
        for i, name in enumerate(found):
            here = near == i
            if here.any():
                tone, gloss[here] = self.tones[name]
                color[here] = light(tone)
                self.paint(name, p[:, here], color, glow, here)
        return color, gloss, np.full(p.shape[1], 0.15), glow

    def paint(self, name, p, color, glow, here):
        """Changes the colours of a part."""


def show(prize, left, right, low, high, unit, fine=2, steep=STEEP):
    """Draws a prize without a background. The first numbers are the limits of the picture, and `unit` is the number of pixels
    per unit."""
    wide, tall = round((right - left) * unit), round((high - low) * unit)
    u = left + (np.arange(wide * fine) + 0.5) / fine / unit
    v = high - (np.arange(tall * fine) + 0.5) / fine / unit
    u, v = np.meshgrid(u, v)
    return heroes.seen_from_above(prize, u, v, steep, Showcase, 6, 13, 0.13, fine)


class Coin(Prize):
    """A thick coin with a star."""
    tones = {'coin': ((255, 166, 28), 0.75), 'star': ((255, 206, 80), 0.7)}

    def __init__(self, *turns):
        self.turns = turns

    def parts(self, p):
        x, y, z = along(p, (0, 0, 0), self.turns)
        far = length(x, y)
        body = both(far - 1, np.abs(z) - 0.17, 0.08)
        hollow = np.maximum(far - 0.78, 0.09 - np.abs(z))
        return {'coin': cut(body, hollow, 0.04), 'star': both(star(x, y, 0.62) * 0.8, np.abs(z) - 0.15, 0.04)}


class Gem(Prize):
    """A cut gem."""
    def __init__(self, tone, *turns):
        self.tones, self.turns = {'gem': (tone, 0.95)}, turns

    def parts(self, p):
        x, y, z = along(p, (0, 0, 0), self.turns)
        around = np.round(np.arctan2(z, x) * 4 / math.pi) * math.pi / 4
        side = x * np.cos(around) + z * np.sin(around)
        middle = np.round(np.arctan2(z, x) * 4 / math.pi - 0.5) * math.pi / 4 + math.pi / 8
        other = x * np.cos(middle) + z * np.sin(middle)
        crown = np.maximum(side * 0.66 + y * 0.75 - 0.8, other * 0.8 + y * 0.6 - 0.86)
        return {'gem': np.maximum.reduce([crown, side * 0.78 - y * 0.62 - 0.72, y - 0.52])}

    def paint(self, name, p, color, glow, here):
        x, y, z = along(p, (0, 0, 0), self.turns)
        facet = np.sin(7.1 * np.round(np.arctan2(z, x) * 8 / math.pi) + 3 * (y > 0.12))
        glow[here] = color[here] * (0.45 + 0.4 * facet)[:, None]


def heap(p, spots, size=0.24):
    """Returns the distance to many coins. `spots` contains the place of each coin and how it leans."""
    middles = np.array([spot for spot, _, _ in spots])
    centre, reach = middles.mean(0), np.ptp(middles, 0) / 2 + 2 * size
    found = np.max(np.abs(p - centre[:, None]) - reach[:, None], 0) + size
    around = np.nonzero(found < 2 * size)[0]
    q, nearest = p[:, around], np.full(len(around), 9.0)
    for middle, (_, lean, way) in zip(middles, spots):
        off = q - middle[:, None]
        far = length(*off)
        near = np.nonzero(far < 1.6 * size)[0]
        nearest = np.minimum(nearest, np.where(far < 1.6 * size, 9, far - size))
        if near.size:
            a, b, c = turned(turned(off[:, near], (0, 2), way), (1, 2), lean)
            far = length(a, c)
            rim = 0.012 * np.clip((far - 0.74 * size) / 0.02, 0, 1)
            nearest[near] = np.minimum(nearest[near], both(far - size, np.abs(b) - 0.04 - rim, 0.02))
    found[around] = nearest
    return found


def pile(count, wide, deep, low, high, seed=3):
    """Returns the places of coins that form a hill."""
    chance, spots = np.random.RandomState(seed), []
    for i in range(count):
        far, turn = math.sqrt((i + 0.5) / count), i * 2.39996
        spots.append(((wide * far * math.cos(turn), low + (high - low) * (1 - far * far), deep * far * math.sin(turn)),
                      0.28 * chance.randn(), 6.3 * chance.rand()))
    return spots


YAW = 0.6  # the angle by which gifts are turned


class Treasure(Prize):
    """A gift or a chest. `paint` makes its inside and its coins shine."""
    bottom = 0.6  # the height at which the inside is brightest

    def paint(self, name, p, color, glow, here):
        y = p[1]
        if name == 'inside':
            glow[here] = light((255, 150, 40)) * np.clip(1.3 - 0.9 * (y - self.bottom), 0.15, 1.4)[:, None]
        elif name == 'coins':
            glow[here] = light((255, 160, 30)) * np.clip(0.7 - 1.2 * (y - self.bottom - 0.4), 0.1, 0.7)[:, None]


def wrapping(p):
    """Returns the brightness of the red, green and blue of paper with dots."""
    x, y, z = p
    side = np.where(np.abs(z) > np.abs(x), x, z)
    side, up = np.where(np.abs(y) > 0.2, side, x) * 3.4, np.where(np.abs(y) > 0.2, y, z) * 3.4
    row = np.floor(up)
    dot = length((side + 0.5 * row) % 1 - 0.5, up - row - 0.5)
    dot = np.clip((0.2 - dot) / 0.03, 0, 1)[:, None]
    return (1 + 0.55 * dot) * np.array((1, 1.6, 1.6)) ** dot


def hollowed(body, hollow):
    """Returns the distances to a box and to its lining."""
    return cut(body, hollow, 0.04), np.maximum(body + 0.06, -(hollow - 0.006))


class Gift(Treasure):
    """An open gift with a satin ribbon."""
    tones = {'box': (RED, 0.35), 'inside': ((150, 30, 22), 0.1), 'band': (GOLD, 0.55), 'rim': (GOLD, 0.6),
             'coins': ((255, 168, 30), 0.75), 'seal': (BLUE, 0.5), 'star': ((255, 216, 96), 0.6)}
    coins = pile(40, 0.74, 0.74, 0.95, 1.45)

    def parts(self, p):
        q = turned(p, (0, 2), -YAW)
        x, y, z = q
        hollow = box(q, (0, 1.3, 0), (0.86, 1.0, 0.86), 0.05)
        found = {}
        found['box'], found['inside'] = hollowed(box(q, (0, 0.62, 0), (1.0, 0.62, 1.0), 0.1), hollow)
        band = both(box(q, (0, 0.62, 0), (1.035, 0.64, 1.035), 0.1), np.minimum(np.abs(x), np.abs(z)) - 0.2, 0.02)
        found['band'] = cut(band, hollow - 0.01, 0.02)
        found['rim'] = cut(box(q, (0, 1.19, 0), (1.055, 0.085, 1.055), 0.06), hollow - 0.01, 0.02)
        # A round seal with a star is in front of the ribbon.
        seal = length(x, y - 0.62)
        found['seal'] = both(seal - 0.33, np.abs(z - 1.06) - 0.07, 0.04)
        found['rim'] = np.minimum(found['rim'], length(seal - 0.33, z - 1.1) - 0.05)
        found['star'] = both(star(x, y - 0.62, 0.25) * 0.8, np.abs(z - 1.11) - 0.06, 0.03)
        found['coins'] = heap(q, self.coins)
        return found

    def paint(self, name, p, color, glow, here):
        super().paint(name, p, color, glow, here)
        if name == 'box':
            paper = wrapping(turned(p, (0, 2), -YAW) + np.array((0, 0.5, 0))[:, None])
            color[here] *= paper * np.clip(0.72 + 0.3 * p[1], 0, 1)[:, None]


class Lid(Prize):
    """The lid of a gift, with a bow."""
    tones = {'lid': ((204, 26, 38), 0.4), 'band': (GOLD, 0.55), 'bow': ((255, 180, 44), 0.6)}
    turns = ((0, 1), 0.36), ((1, 2), 0.1), ((0, 2), YAW - 0.25)

    def parts(self, p):
        q = along(p, (0, 0, 0), self.turns)
        hollow = box(q, (0, -0.3, 0), (0.98, 0.36, 0.98), 0.05)
        strip = np.minimum(np.abs(q[0]), np.abs(q[2])) - 0.2
        return {'lid': cut(box(q, (0, 0, 0), (1.1, 0.22, 1.1), 0.1), hollow, 0.03),
                'band': both(cut(box(q, (0, 0, 0), (1.135, 0.25, 1.135), 0.1), hollow, 0.03), strip, 0.02),
                'bow': self.bow(q - np.array((0, 0.24, 0))[:, None])}

    @staticmethod
    def bow(p):
        p = turned(p, (0, 2), 0.5)
        x, y, z = p
        a = np.abs(x)
        # The loops are wide bands, which are pinched at the knot.
        u, v, _ = turned(np.stack([a - 0.62, y - 0.42, z]), (0, 1), -0.42)
        oval = length(u / 0.62, v / (0.36 + 0.1 * np.clip(u, -0.5, 0.5)))
        wide = 0.12 + 0.3 * np.clip((a - 0.1) / 0.6, 0, 1) ** 0.8
        folds = 0.02 * np.sin(z * 17) * np.clip(1 - a / 0.8, 0, 1)
        found = both(np.abs(oval - 1) * 0.4 - 0.045 + folds, np.abs(z) - wide, 0.05) * 0.8
        # The ends hang over the lid.
        for side in (-1, 1):
            s = x * side
            off = z - 0.35 * np.clip(s, 0, 2)
            end = np.maximum(-s, s - 1.15 + 0.5 * np.abs(off))
            sheet = both(np.abs(y - 0.07 - 0.14 * np.sin(3.4 * s)) - 0.03, np.maximum(np.abs(off) - 0.14 - 0.07 * s, end), 0.03)
            found = np.minimum(found, sheet * 0.7)
        return join(found, ball(p, (0, 0.2, 0), (0.24, 0.22, 0.27)), 0.06)

    def paint(self, name, p, color, glow, here):
        if name == 'lid':
            color[here] *= wrapping(along(p, (0, 0, 0), self.turns))
        if name != 'bow':
            under = np.clip((0.1 - along(p, (0, 0, 0), self.turns)[1]) / 0.25, 0, 1)
            glow[here] = light((255, 160, 60)) * (0.4 * under)[:, None]


class Chest(Treasure):
    """An open chest that is so full that coins run over its edge."""
    tones = {'box': ((158, 88, 40), 0.25), 'inside': ((120, 40, 26), 0.1), 'band': (GOLD, 0.6), 'lid': ((172, 96, 44), 0.25),
             'coins': ((255, 168, 30), 0.75), 'star': (BLUE, 0.6)}
    bottom, open = 0.5, 1.92
    coins = (pile(60, 1.12, 0.66, 0.86, 1.4) +
             [((x, y, z), lean, way) for x, y, z, lean, way in (
                 (-0.55, 0.98, 0.86, 0.7, 0.2), (0.15, 0.99, 0.9, 0.6, -0.3), (0.62, 1.0, 0.84, 0.9, 0.1), (1.22, 1.0, 0.3, 0.5, 1.4),
                 (-0.95, 0.06, 1.35, 0.1, 0), (-0.62, 0.1, 1.62, -0.2, 1), (0.85, 0.06, 1.3, 0.1, 2), (1.2, 0.06, 1.12, 0.0, 0),
                 (1.02, 0.16, 1.25, 0.15, 1), (0.55, 0.06, 1.58, 0.0, 3), (-1.25, 0.06, 1.1, 0.05, 2), (-1.08, 0.16, 1.2, -0.12, 1))])

    def parts(self, p):
        q = turned(p, (0, 2), -0.42)
        x, y, z = q
        a = np.abs(x)
        groove = 0.02 * np.clip(1 - np.abs((y + 0.02) % 0.3 - 0.15) / 0.03, 0, 1)
        hollow = box(q, (0, 1.2, 0), (1.1, 0.9, 0.68), 0.05)
        found = {}
        found['box'], found['inside'] = hollowed(box(q, (0, 0.45, 0), (1.24, 0.45, 0.82), 0.06) + groove, hollow)
        straps = np.minimum.reduce([np.abs(a - 0.72) - 0.09, np.maximum(1.16 - a, 0.7 - np.abs(z)), np.abs(y - 0.86) - 0.09, y - 0.1])
        band = cut(both(box(q, (0, 0.46, 0), (1.29, 0.48, 0.87), 0.06), straps, 0.02), hollow - 0.01, 0.02)
        # The lid is half of a cylinder. It hangs on the upper edge at the back.
        _, up, deep = turned(q - np.array((0, 0.93, -0.82))[:, None], (1, 2), self.open)
        deep = deep - 0.82
        far = length(up * 1.12, deep)
        planks = 0.02 * np.clip(1 - np.abs((np.arctan2(up, deep) * 1.9) % 1 - 0.5) / 0.06, 0, 1)
        shell = lambda r, wide: both(both(far - r, a - wide, 0.05), -up, 0.04)
        room = np.maximum(far - 0.7, a - 1.12)
        found['lid'] = cut(shell(0.82, 1.24) + planks, room, 0.03)
        found['inside'] = np.minimum(found['inside'], cut(np.maximum(shell(0.72, 1.16), far - 0.72), room + 0.01, 0.01))
        straps = np.minimum.reduce([np.abs(a - 0.72) - 0.09, np.maximum(1.16 - a, 0.7 - far), up - 0.1])
        band = np.minimum(band, cut(both(shell(0.87, 1.29), straps, 0.02), room - 0.01, 0.02))
        # The lock has a blue star.
        lock = both(length(x, (y - 0.62) * 0.86) - 0.3, np.abs(z - 0.88) - 0.08, 0.04)
        found['band'] = np.minimum(band, lock)
        found['star'] = both(star(x, y - 0.62, 0.2) * 0.8, np.abs(z - 0.94) - 0.06, 0.03)
        found['coins'] = heap(q, self.coins)
        return found


def sprite(prize, size, fine=3):
    """Draws a single coin or gem."""
    return show(prize, -1.12, 1.12, -1.12, 1.12, size / 2.24, fine, 0.1)


GEMS = {'blue': (34, 130, 255), 'green': (36, 196, 84), 'pink': (238, 44, 120), 'violet': (150, 70, 250)}


def scattered(whole, things):
    """Adds coins and gems that fly through the air. The values are the middle, the size, the colour of a gem or None, and the
    angles."""
    for x, y, size, gem, lean, turn, tilt in things:
        turns = ((0, 1), tilt), ((1, 2), lean), ((0, 2), turn)
        drawn = sprite(Gem(GEMS[gem], *turns) if gem else Coin(*turns), size)
        put(whole, drawn, x - size / 2, y - size / 2)


def glare(whole, x, y, r, strong=230, color=(255, 210, 110)):
    """Adds soft light."""
    high, wide = whole.shape[:2]
    v, u = np.mgrid[:high, :wide]
    near = np.clip(1 - np.hypot(u - x, v - y) / r, 0, 1)
    lit = np.zeros_like(whole)
    lit[..., :3], lit[..., 3] = color, strong * near * near * (3 - 2 * near)
    put(whole, lit, 0, 0)


def open_gift():
    """A gift that bursts open. Its lid flies to the side, so that the light and the prizes can rise out of the box."""
    whole, unit, middle = np.zeros((640, 1000, 4)), 160, 500
    glare(whole, middle, 300, 340)
    lid = Lid()
    lid.turns = ((0, 1), 0.85), ((1, 2), 0.15), ((0, 2), YAW - 0.25)
    put(whole, show(lid, -1.8, 1.8, -1.5, 1.8, 130), 0, 40)
    scattered(whole, ((690, 150, 84, None, 0.5, 0.6, 0.3), (800, 90, 70, 'violet', 0.2, 0.3, -0.4), (900, 190, 92, None, 0.3, 0.5, 0.5)))
    put(whole, show(Gift(), -1.6, 1.6, -0.9, 2.0, unit), middle - 1.6 * unit, 176)
    glare(whole, middle, 280, 220, 255, (255, 228, 128))
    scattered(whole, ((600, 236, 104, None, 0.5, 0.5, -0.3), (412, 226, 84, 'blue', 0.1, 0.4, -0.3), (770, 300, 110, None, 0.2, 0.8, -0.5),
                      (850, 430, 70, 'green', 0.1, 0.6, -0.6), (190, 480, 96, None, -0.2, 0.8, 0.2), (95, 410, 64, 'pink', 0.1, 0.2, 0.4)))
    return np.clip(whole, 0, 255).astype(np.uint8)


def open_chest():
    """A chest that is full of coins and gems."""
    unit = 130
    whole = show(Chest(), -2.0, 2.1, -1.15, 3.2, unit).astype(float)
    scattered(whole, ((232, 268, 62, 'blue', 0.1, 0.4, -0.3), (306, 294, 56, 'pink', 0.1, 0.2, 0.35), (168, 298, 52, 'green', 0.2, 0.5, 0.3)))
    return np.clip(whole, 0, 255).astype(np.uint8)


PAPER = ((255, 200, 60), (240, 66, 62), (72, 200, 96), (70, 164, 255), (196, 104, 246), (255, 255, 255), (255, 132, 48))


def confetti(free=(), more=1):
    """Paper and streamers that fly away from the middle. Some pieces are far away, and some are near. `free` contains the
    middles and the radii of circles without paper. `more` is a factor for the number of pieces."""
    picture, chance = Picture(1000, 750), np.random.RandomState(11)
    for count, size, dark in ((64, 0.62, 0.62), (44, 1.0, 0.9), (16, 1.75, 1.0)):
        for i in range(count * more):
            turn, far = math.pi * (1.12 * chance.rand() - 0.06), 0.34 + 0.64 * chance.rand() ** 0.8
            x, y = 500 + 490 * far * math.cos(turn), 420 - 400 * far * math.sin(turn)
            color = shade(PAPER[chance.randint(len(PAPER))], dark)
            way, bend = turn + 0.9 * chance.randn(), 0.3 + 0.7 * chance.rand()
            if any(math.hypot(x - a, y - b) < r for a, b, r in free):
                continue
            if i % 7 == 0:
                streamer(picture, x, y, way, size, color)
            else:
                paper(picture, x, y, way, bend, size, color)
    return picture.pixels()


def paper(picture, x, y, way, bend, size, color):
    """A bent piece of paper. Its halves are lit differently."""
    c, s = math.cos(way), math.sin(way)
    at = lambda a, b: (x + size * (a * c - b * s), y + size * (a * s + b * c))
    for low, high, light_ in ((-1, 0, 1.0), (0, 1, 0.66)):
        rise = lambda part: 5 * bend * (1 - abs(part))
        picture.fill([at(12 * low, -6 * bend - rise(low)), at(12 * high, -6 * bend - rise(high)), at(12 * high, 6 * bend - rise(high)),
                      at(12 * low, 6 * bend - rise(low))], shade(color, light_))


def streamer(picture, x, y, way, size, color):
    """A curled strip, which shows its front and its back in turn."""
    c, s = math.cos(way), math.sin(way)
    line = [(1.05 * i, 9 * math.sin(i * 0.1875)) for i in range(-36, 37)]
    spots = [(x + size * (a * c - b * s), y + size * (a * s + b * c)) for a, b in line]
    wide = 5.5 * size
    for i, (a, b) in enumerate(zip(spots, spots[1:])):
        picture.fill([(a[0] + wide * s, a[1] - wide * c), (b[0] + wide * s, b[1] - wide * c), (b[0] - wide * s, b[1] + wide * c),
                      (a[0] - wide * s, a[1] + wide * c)], shade(color, 1.0 if math.cos(0.1875 * (i - 35.5)) > 0 else 0.62))


def trail(whole, x, y, wide, color, strong=150):
    """Adds the light that something leaves behind on its way from the middle of the lower edge to this point."""
    high, middle = len(whole), whole.shape[1] / 2
    way = math.hypot(middle - x, high - y)
    c, s = (middle - x) / way, (high - y) / way
    long = min(0.6 * way, 90 + 3.4 * wide)
    left, top = (max(0, int(min(a, a + long * b) - wide)) for a, b in ((x, c), (y, s)))
    right, bottom = (int(max(a, a + long * b) + wide) + 1 for a, b in ((x, c), (y, s)))
    v, u = np.mgrid[top:min(bottom, high), left:min(right, whole.shape[1])] + 0.5
    u, v = u - x, v - y
    back, side = (u * c + v * s) / long, np.abs(v * c - u * s)
    rest = np.clip(1 - back, 0, 1) * (back > 0)
    near = np.clip(1 - side / np.maximum(wide * rest ** 0.6, 0.01), 0, 1)
    lit = np.empty((*u.shape, 4))
    lit[..., :3], lit[..., 3] = color, strong * rest ** 1.2 * near * (2 - near)
    put(whole, lit, left, top)


def tone(kind, i):
    return {'coin': (255, 190, 60), 'gem': GEMS[list(GEMS)[i % len(GEMS)]]}.get(kind, PAPER[i % len(PAPER)])


def flying(wide, high, pieces):
    """Draws paper, coins and gems that shoot up from the middle of the lower edge. `pieces` contains the place and the size of each
    piece, what it is, its brightness, and a number that varies its colour and its angles."""
    picture, solid = Picture(wide, high), []
    for x, y, size, kind, dark, i in pieces:
        way, turn = math.atan2(high - y, wide / 2 - x), 0.5 + 0.7 * math.sin(2.4 * i)
        if kind == 'paper':
            paper(picture, x, y, way + turn, 0.8, size / 24, shade(tone(kind, i), dark))
        elif kind == 'streamer':
            streamer(picture, x, y, way, size / 40, shade(tone(kind, i), dark))
        else:
            solid.append((x, y, size, list(GEMS)[i % len(GEMS)] if kind == 'gem' else None, 0.2, turn, 0.6 * math.cos(1.7 * i)))
    whole = picture.pixels().astype(float)
    scattered(whole, solid)
    return np.clip(whole, 0, 255).astype(np.uint8)


# Coins, gems and confetti that fly in front of the prizes. They stay near the edges, where they cover no numbers and no names.
NEAR = ((84, 400, 104, 'coin', 1, 1), (1112, 110, 92, 'coin', 1, 2), (1110, 560, 104, 'coin', 1, 5), (92, 120, 72, 'gem', 1, 1),
        (1120, 350, 70, 'gem', 1, 0), (70, 250, 56, 'paper', 1, 1), (100, 560, 58, 'paper', 1, 3), (1090, 220, 56, 'paper', 1, 2),
        (1100, 460, 54, 'paper', 1, 4))


def arc(side, t):
    """Returns a point of the way on which coins fly from the gift to the prizes, on the left or on the right. It is relative to the
    gift. `t` is between 0 and 1."""
    a, b, c, d = np.array([(0, 0), (500, 40), (620, 380), (400, 700)])
    return ((1 - t) ** 3 * a + 3 * t * (1 - t) ** 2 * b + 3 * t * t * (1 - t) * c + t ** 3 * d) * (side, 1)


def swoosh(whole, side):
    """Adds a bow of light from the middle of the lower edge to the prizes."""
    high, wide = whole.shape[:2]
    v, u = np.mgrid[:high, :wide // 2] + 0.5
    u, v = u + (side > 0) * wide // 2 - wide / 2, high - v
    lit, white = np.zeros(u.shape), np.zeros(u.shape)
    spots = [arc(side, i / 48) for i in range(49)]
    for i, ((x, y), (x2, y2)) in enumerate(zip(spots, spots[1:])):
        along_ = np.clip(((u - x) * (x2 - x) + (v - y) * (y2 - y)) / ((x2 - x) ** 2 + (y2 - y) ** 2), 0, 1)
        part = (i + along_) / 48
        far = np.hypot(u - x - along_ * (x2 - x), v - y - along_ * (y2 - y)) / (12 + 64 * np.sin(math.pi * part ** 0.8))
        strong = np.clip(3 * (1 - part), 0, 1)
        lit = np.maximum(lit, strong * np.clip(1 - far, 0, 1) ** 1.5)
        white = np.maximum(white, strong * np.clip(1 - 3 * far, 0, 1))
    bow = np.empty((*u.shape, 4))
    bow[..., :3] = np.array((255, 176, 40)) + white[..., None] * np.array((0, 66, 150))
    bow[..., 3] = 255 * np.clip(0.85 * lit + 0.3 * white, 0, 1)
    put(whole, bow, (side > 0) * wide // 2, 0)


def eruption():
    """What shoots out of a gift behind the prizes, and the trails of light that it leaves. This includes the trails of `sparks`."""
    wide, high, chance, pieces = 1200, 1020, np.random.RandomState(5), []
    for count, size, dark, low, top in ((26, 16, 0.7, 0.42, 0.98), (22, 26, 0.85, 0.5, 0.98), (9, 44, 1.0, 0.62, 0.8), (17, 36, 1.0, 0.86, 1.0)):
        for i in range(count):
            turn, far = math.pi * (0.05 + 0.9 * (i + chance.rand()) / count), low + (top - low) * chance.rand()
            kind = ('paper', 'coin', 'paper', 'gem', 'paper', 'streamer')[i % 6] if size > 30 else 'paper'
            x, up = 570 * far * math.cos(turn), 980 * far * math.sin(turn) ** 0.8
            piece = 600 + x, high - up, size * (0.85 + 0.4 * chance.rand()), kind, dark, chance.randint(99)
            if up < 860 or abs(x) > 300:  # there can be a text above the prizes
                pieces.append(piece)
    whole, coins = np.zeros((high, wide, 4)), []
    for side in (-1, 1):
        swoosh(whole, side)
        for i, t in enumerate((0.3, 0.4, 0.49, 0.57, 0.66, 0.76, 0.86)):
            x, up = arc(side, t) + (14 * math.sin(5 * i + side), 12 * math.cos(4 * i))
            coins.append((600 + x, high - up, 42 + 46 * t, 'coin', 1, 3 * i + side))
    for x, y, size, kind, dark, i in [*pieces, *((x, y + high - 900, *rest) for x, y, *rest in NEAR)]:
        trail(whole, x, y, 0.42 * size, shade(tone(kind, i), dark), 190 * dark)
    put(whole, flying(wide, high, pieces + coins), 0, 0)
    return np.clip(whole, 0, 255).astype(np.uint8)


def sparks():
    """What shoots out of a gift in front of the prizes."""
    return flying(1200, 900, NEAR)


def merry(person, **changes):
    """Returns the same person, but laughing."""
    person = copy.copy(person)
    person.glance = 0.0
    person.smile, person.open, person.teeth, person.wry, person.raised, person.frown, person.one, person.lids = faces.MOODS['laugh']
    person.__dict__.update(changes)
    return person


def guide():
    """The leader in front of the land. He points to the left, at what a quest is about. The land fits into the upper part of a
    card: it has the same corners, and its lower edge fades."""
    sharp, above, wide, high = 1.5, 100, 990, 186  # the leader's head is above the card
    leader = merry(heroes.CAPTAIN, turn=0.2, twist=0.0, arms=(((-1.75, -1.3, 0.4), (-2.7, -0.9, 0.8)), heroes.CAPTAIN.arms[1]),
                   grips=(('point', (0, 1, 0)), heroes.CAPTAIN.grips[1]))
    y, x = np.mgrid[:round((above + high) * sharp), :round(wide * sharp)] / sharp
    whole = np.zeros((*x.shape, 4))
    land = scenes.day()[282:, 67:67 + x.shape[1]]
    whole[round(above * sharp):] = land[:round(high * sharp)]
    whole[..., 3] *= np.clip((np.minimum(x, wide - x) + y - above - 9) * sharp + 0.5, 0, 1)
    put(whole, heroes.figure(leader, -3.6, 3.7, -2.9, 1.7, 78 * sharp, 2, 0.3, clay.Daylight), 416 * sharp, -28 * sharp)
    fade = np.clip((above + high - y) / 50, 0, 1)
    whole[..., 3] *= fade * fade * (3 - 2 * fade)
    return smaller(whole.repeat(2, 0).repeat(2, 1), 3)  # cards aren't wider than 990 pixels


def victors(fine=2, size=1.0):
    """The heroes of the title screen, who celebrate a victory. A ribbon covers their legs. No hand covers a face."""
    whole = np.zeros((round(480 * size), round(990 * size), 4))
    leader = merry(heroes.LEADER, turn=0.0, lean=0.0, arms=(((-1.75, -0.6, 0.2), (-1.5, 0.7, 0.5)), heroes.LEADER.arms[1]),
                   grips=(('fist', (1, 0, 0.2)), heroes.LEADER.grips[1]))
    scout = merry(heroes.SCOUT, turn=0.2)
    gunner = merry(heroes.GUNNER, turn=-0.25, arms=(((-1.75, -2.3, 0.2), (-1.2, -2.3, 0.6)), ((1.5, -2.1, 0.2), (1.42, -1.05, 0.95))),
                   gear=lambda p: heroes.launcher(p, (1.32, -1.12, 1.0), (0.1, 0.69, -0.717)))
    # The place of each face, the pixels per unit, and the limits of the picture.
    for person, x, y, unit, (left, right, low, high) in (
            (leader, 482, 138, 100, (-3.2, 5.0, -3.4, 1.4)), (scout, 188, 250, 84, (-2.0, 2.4, -2.4, 2.6)),
            (gunner, 812, 262, 84, (-3.2, 1.85, -2.4, 2.8))):
        drawn = heroes.figure(person, left, right, low, high, unit * size, fine, 0.3)
        put(whole, drawn.astype(float), (x + left * unit) * size, (y - high * unit) * size)
    return np.clip(whole, 0, 255).astype(np.uint8)


def victory_confetti():
    """Confetti that leaves the sky behind the heads of the `victors` free."""
    return confetti(((487, 266, 150), (193, 378, 125), (310, 390, 60), (817, 390, 115), (700, 240, 110), (820, 240, 100), (310, 210, 70),
                     (930, 260, 60), (50, 390, 60), (650, 390, 60)), 7)


class Flag(Prize):
    """The flag that the leader holds on the title screen."""
    tones = {'pole': ((226, 180, 66), 0.6), 'flag': ((38, 84, 178), 0.03)}

    def __init__(self, phase):
        self.leader = copy.copy(heroes.CAPTAIN)
        self.leader.phase = phase

    def parts(self, p):
        found = self.leader.gear(p)
        return {name: found[name] for name in self.tones}

    def paint(self, name, p, color, glow, here):
        if name == 'flag':
            color[here] = self.leader.flag(p, color[here])


WAVE = 8  # the number of pictures that show one wave of a flag


def waving_flag(number):
    """The flag on the command centre and above the player's own base on the map. The folds move from picture to picture. In
    the first one, the star is flat, because players who have turned animations off see only this picture."""
    return show(Flag(2 * math.pi * (number / WAVE + 0.5)), 1.47, 3.62, -1.55, 1.2, 90, 2, 0.1)


class Wreck(Prize):
    """What remains after a defeat: a torn flag and a helmet on rubble."""
    tones = {'flag': ((36, 74, 160), 0.1), 'pole': ((206, 156, 70), 0.5), 'helmet': ((104, 116, 62), 0.3), 'brim': ((84, 94, 50), 0.3),
             'star': ((236, 226, 200), 0.2), 'rock': ((116, 104, 104), 0.05), 'strap': ((96, 66, 44), 0.1)}
    lean = -0.3
    stones = [(-1.7, -0.1, 0.2, 0.42, 0.4), (-1.05, -0.15, 0.7, 0.36, 1.2), (1.3, -0.1, 0.5, 0.44, 0.8), (1.95, -0.2, 0.2, 0.34, 0.1),
              (0.5, -0.2, -0.5, 0.62, 0.5), (-0.6, -0.15, -0.4, 0.6, 1.0), (0.6, -0.3, 1.1, 0.3, 0.3), (-2.2, -0.3, 0.5, 0.24, 0.9),
              (1.5, -0.2, -0.3, 0.5, 0.2)]

    def cloth(self, p):
        """Returns the position on the flag: to the left of the pole, upwards from its middle, and in front of it."""
        x, y, z = turned(p - np.array((0.45, 0, -0.35))[:, None], (0, 1), -self.lean)
        far = np.clip(-x, 0, 3)
        return far, y - 2.55 + 0.16 * far * far, z - 0.2 * np.sin(3.4 * far + 0.8 * y) * np.clip(2 * far, 0, 1)

    def parts(self, p):
        x, y, z = p
        far, up, near = self.cloth(p)
        tear = 2.25 - 0.34 * np.abs((up * 1.9 + 0.2) % 1 - 0.5) - 0.22 * np.abs((up * 4.3) % 1 - 0.5) - 0.3 * np.abs(up - 0.2)
        holes = np.minimum.reduce([length((far - a) / 1.3, up - b) - r for a, b, r in ((1.55, -0.28, 0.15), (0.75, 0.42, 0.1), (1.2, 0.1, 0.06))])
        slit = np.maximum(np.abs(up + 0.2 - 0.12 * np.sin(5 * far)) - 0.05 * (far - 1.6), 1.6 - far)
        sheet = np.maximum.reduce([np.abs(near) - 0.035, np.abs(up) - 0.72, far - tear, 0.02 - far, -holes, -slit])
        pole = turned(p - np.array((0.45, 0, -0.35))[:, None], (0, 1), -self.lean)
        found = {'flag': sheet * 0.55,
                 'pole': np.minimum(clay.limb(pole, (0, -0.6, 0), (0, 3.42, 0), 0.07), ball(pole, (0, 3.52, 0), 0.15))}
        q = along(p, (-0.28, 0.42, 0.95), (((0, 1), 0.42), ((1, 2), 0.3)))
        shell = ball(q, (0, 0, 0), (0.86, 0.82, 0.92)) + 0.1 * np.clip(1 - length(q[0] - 0.5, q[1] - 0.55, q[2] - 0.5) / 0.36, 0, 1)
        bowl = both(np.abs(shell + 0.04) - 0.04, -0.06 - q[1], 0.03)
        found['helmet'] = bowl
        found['brim'] = both(np.abs(length(q[0] / 0.93, q[2] / 1.0) - 0.98) - 0.06, np.abs(q[1] + 0.03) - 0.06, 0.03)
        found['star'] = both(both(star(q[0], q[1] - 0.36, 0.26) * 0.8, np.abs(shell) - 0.03, 0.01), -q[2], 0.01)
        found['rock'] = np.minimum.reduce([
            box(turned(turned(p - np.array((a, b, c))[:, None], (0, 2), turn), (0, 1), turn), (0, 0, 0), (r, 0.62 * r, 0.8 * r), 0.06)
            for a, b, c, r, turn in self.stones])
        return found

    def paint(self, name, p, color, glow, here):
        if name == 'flag':
            far, up, _ = self.cloth(p)
            gold = np.maximum(np.clip(0.5 - star(far - 1.05, up, 0.46) / 0.02, 0, 1), np.clip((np.abs(up) - 0.6) / 0.02, 0, 1))
            color[here] = clay.mixed(color[here], (214, 156, 62), gold) * (1 + 0.35 * np.sin(3.4 * far + 1.2))[:, None]
            color[here] *= np.clip(1.9 - 0.75 * far, 0.25, 1)[:, None]  # its end is burnt
            glow[here] = light((255, 96, 20)) * np.clip((far - 1.8) / 0.3, 0, 1)[:, None]


def defeat(unit=88, fine=2):
    """A torn flag on rubble, with glowing sparks."""
    whole = show(Wreck(), -2.8, 2.9, -0.95, 3.6, unit, fine, 0.25).astype(float)
    chance = np.random.RandomState(4)
    sparks = Picture(whole.shape[1], whole.shape[0])
    for _ in range(40):
        x, y, r = whole.shape[1] * chance.rand(), whole.shape[0] * (0.1 + 0.8 * chance.rand()), 1 + 2.6 * chance.rand() ** 2
        sparks.fill([(x - r, y), (x, y - 1.6 * r), (x + r, y), (x, y + 1.6 * r)], (255, 120 + 100 * chance.rand(), 40))
    under = sparks.pixels().astype(float)
    put(under, whole, 0, 0)
    return np.clip(under, 0, 255).astype(np.uint8)
