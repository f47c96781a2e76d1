"""The troops. Each picture shows one type on the ground."""
import math

import numpy as np

from . import heroes
from .clay import ball, both, box, join, length, limb
from .paint import shade
from .parts import BLUE, BRICK, CERAMIC, DARK, GOLD, OLIVE, PLASMA, RED, SAND, STEEL, WHITE, Building
from .solid import NOWHERE, Ball, Solid, Tube, plain, ribbed
from .toys import Workshop

BLACK, NIGHT, KHAKI = (46, 48, 52), (98, 112, 134), (198, 168, 116)
LIGHT = (104, 236, 255)  # the light of machines from the future
SHINING = plain((255, 236, 180), 0, 1.2)  # the lamps of vehicles


class Model(Workshop):
    sky, dark = Solid.sky * 1.35, Solid.dark * 1.7  # brighter than buildings, because they are shown on dark cards
    tight = True

    def __init__(self):
        super().__init__(192, 192, 1, 0)
        self.shadow = True

    def pixels(self):
        self.fit()
        return super().pixels()


class Bust(Model):
    """Shows a person from the chest upwards."""
    def fit(self, margin=4):
        super().fit(margin)
        head, larger = self.at(0, 0, 1.4), 1.5
        self.unit *= larger
        self.x += self.width * 0.5 - (self.x + (head[0] - self.x) * larger)
        self.y += self.height * 0.47 - (self.y + (head[1] - self.y) * larger)


class CardPicture(Model):
    """Shows a person from the hips upwards, and everything else as a whole. The person fills the picture, so it needs a
    frame."""
    def fit(self, margin=6):
        super().fit(margin)
        people = [body for body, _, _ in self.bodies if isinstance(body, heroes.Statue)]
        if not people:
            return
        self.shadow = False
        tops = [self.at(*body.spot + (0, 0, (heroes.TOP - heroes.FLOOR) * body.size)) for body in people]
        hips = [self.at(*body.spot + (0, 0, (heroes.HIPS - 0.36 - heroes.FLOOR) * body.size)) for body in people]
        left, top, low = np.mean([x for x, _ in tops]), min(y for _, y in tops), min(y for _, y in hips)
        margin += 12  # the helmets are a little higher than the heads
        larger = (self.height - margin) / (low - top)
        self.unit *= larger
        self.x = self.width * 0.44 + (self.x - left) * larger  # the weapons are on the right
        self.y = margin + (self.y - top) * larger


def frame(x, y, size, turn=0.0):
    """Returns a function that converts positions on a body to positions in the picture. Without `turn`, the body looks
    towards the lower left. A turn of -pi/4 makes it look at the viewer. The parameters of the function are forward, left
    and up."""
    c, s = math.cos(turn), math.sin(turn)
    return lambda f, l, h: (x + (l * c - f * s) * size, y + (f * c + l * s) * size, h * size)


def flame(b, at):
    """A flame that starts at the end of a weapon, swells and ends in points. The bright layers are closer to the viewer,
    so that they cover the darker ones."""
    room = 0.56 if isinstance(b, CardPicture) else 1  # the flame must end within the picture
    start, way = np.array(at(0.5, 0.74, 1.02)), room * (np.array(at(0.66, 1.24, 1.84)) - np.array(at(0.5, 0.74, 1.02)))
    up = np.array([0, 0, 1.0])
    for layer, (long, wide, color, shine) in enumerate(((1.0, 0.2, (240, 92, 30), 1.0), (0.78, 0.145, (255, 158, 44), 1.2),
                                                        (0.52, 0.085, (255, 236, 160), 1.4))):
        for lean, share, thick in ((0, 1, 1), (0.2, 0.8, 0.55), (-0.16, 0.72, 0.5)):
            line, thick = [], thick * room ** 0.5
            for i in range(25):
                part = i / 24
                swell = thick * wide * (0.3 + 2.6 * part) if part < 0.27 else thick * wide * ((1 - part) / 0.73) ** 0.8
                place = start + way * part * long * share + up * (lean * part * part + 0.05 * math.sin(6 * part)) * long
                line.append((place + 0.35 * layer, max(swell, 0.004)))
            for (p, r), (q, s) in zip(line, line[1:]):
                Solid.add(b, Tube(p, q, r, s), plain(color, 0, shine), NOWHERE)
                Solid.add(b, Ball(q, s), plain(color, 0, shine), NOWHERE)


# What the soldiers look like. The colours and the gear depend on the troops.
PEOPLE = {'man': ('fair', 'brown', 'short', 'helmet', 'stubble', 'stern'), 'veteran': ('fair', 'red', 'short', 'helmet', 'full',
                                                                                       'gruff'),
          'woman': ('tan', 'black', 'bun', 'helmet', '', 'proud', True), 'sergeant': ('dark', 'black', 'short', 'helmet',
                                                                                      'moustache', 'stern'),
          'guard': ('brown', 'black', 'short', 'beret', 'goatee', 'stern'), 'sniper': ('tan', 'black', 'bob', 'hood', '',
                                                                                       'stern', True),
          'future': ('fair', 'black', 'bald', '', '', 'calm'), 'masked': ('fair', 'black', 'bald', 'mask', '', 'fierce')}


def man(b, x, y, cloth, size=1.0, person='man', weapon='rifle', helmet=None, pack=None, face='open', glow=None):
    """A soldier. See `heroes.Trooper` for the gear."""
    body = heroes.Statue(heroes.Trooper(*PEOPLE[person], weapon=weapon, face=face, pack=pack, glow=glow, cloth=cloth,
                                        top=helmet),
                         x, y, 0.33 * size, 0.28)
    Solid.add(b, body, body.look, NOWHERE)
    heroes.shadow(b, x, y, 0.33 * size)
    if weapon == 'flame':
        flame(b, frame(x, y, size, -0.5))


def pair(b, cloth, **looks):
    man(b, -0.55, -0.1, cloth, 0.92, 'sergeant', **looks)
    man(b, 0.5, 0.2, cloth, 0.98)


def dog(b, color, is_wild=False):
    """A robot dog with armour. It looks almost at the viewer. Wild dogs look angry."""
    eyes = (255, 72, 48) if is_wild else (96, 226, 255)
    metal, frame, dark, turn = (166, 174, 186), (74, 82, 96), shade(color, 0.66), 0.3
    add = lambda distance, look, centre, radii: b.form(distance, look, centre, radii, turn)
    both_sides = lambda p: np.stack([p[0], np.abs(p[1]), p[2]])

    def mirrored(distance, look, centre, radii):
        """Adds a body on each side."""
        f, left, up = centre
        for side in (-left, left):
            add(lambda p: distance(both_sides(p)), look, (f, side, up), radii)

    # legs
    for f, lean in ((0.42, 0.06), (-0.62, -0.1)):
        mirrored(lambda p, f=f, lean=lean: limb(p, (f, 0.36, 0.66), (f + lean, 0.4, 0.2), 0.13, 0.12), frame, (f, 0.38, 0.42),
                 (0.14, 0.14, 0.3))
        mirrored(lambda p, f=f, lean=lean: limb(p, (f + lean / 2, 0.4, 0.42), (f + lean, 0.4, 0.24), 0.18, 0.2), color,
                 (f + lean, 0.4, 0.34), 0.2)
        mirrored(lambda p, f=f, lean=lean: both(ball(p, (f + lean + 0.1, 0.41, 0.06), (0.3, 0.22, 0.2)), -p[2], 0.03), metal,
                 (f + lean + 0.1, 0.41, 0.08), (0.3, 0.22, 0.14))
        mirrored(lambda p, f=f: ball(p, (f, 0.4, 0.74), (0.3, 0.2, 0.3)), shade(color, 1.08), (f, 0.4, 0.74), (0.3, 0.2, 0.3))
        mirrored(lambda p, f=f: ball(p, (f, 0.6, 0.74), (0.09, 0.05, 0.09)), GOLD, (f, 0.6, 0.74), 0.06)
    # body
    add(lambda p: limb(p, (-0.55, 0, 0.84), (0.4, 0, 0.88), 0.34, 0.38), frame, (-0.08, 0, 0.86), (0.85, 0.36, 0.36))
    for f in (-0.68, -0.28, 0.12):
        add(lambda p, f=f: both(ball(p, (f, 0, 0.86), (0.3, 0.45, 0.43)), 0.78 - p[2], 0.04), color, (f, 0, 1.0), (0.27, 0.4, 0.3))
    add(lambda p: limb(p, (-0.9, 0, 1.0), (-1.2, 0, 1.36), 0.09, 0.06), frame, (-1.05, 0, 1.2), (0.2, 0.08, 0.24))
    add(lambda p: ball(p, (-1.22, 0, 1.4), 0.12), plain(eyes, 0, 1.3), (-1.22, 0, 1.4), 0.12)
    # a collar with a golden tag
    add(lambda p: both(limb(p, (0.4, 0, 1.04), (0.56, 0, 1.2), 0.42), np.abs((p[0] - 0.5) + (p[2] - 1.1)) * 0.7 - 0.09, 0.03), RED,
        (0.48, 0, 1.1), (0.3, 0.42, 0.3))
    add(lambda p: ball(p, (0.86, 0, 0.8), (0.07, 0.13, 0.13)), GOLD, (0.86, 0, 0.8), 0.1)
    # head
    head = (0.66, 0, 1.52)
    add(lambda p: box(p, head, (0.47, 0.56, 0.45), 0.3), metal, head, (0.45, 0.54, 0.44))
    add(lambda p: both(box(p, (0.63, 0, 1.54), (0.5, 0.6, 0.49), 0.32), np.maximum(1.66 - p[2], p[0] - 1.0 + 0 * p[1]), 0.03), color,
        (0.6, 0, 1.8), (0.45, 0.54, 0.2))
    add(lambda p: both(box(p, (0.63, 0, 1.54), (0.53, 0.63, 0.52), 0.32), np.abs(p[1]) - 0.1, 0.02) + 9 * (p[2] < 1.6), dark,
        (0.6, 0, 1.95), (0.4, 0.1, 0.1))
    mirrored(lambda p: ball(p, (0.6, 0.56, 1.42), (0.26, 0.13, 0.26)), color, (0.6, 0.56, 1.42), (0.26, 0.13, 0.26))
    mirrored(lambda p: ball(p, (0.6, 0.68, 1.42), (0.11, 0.05, 0.11)), GOLD, (0.6, 0.68, 1.42), 0.08)
    add(lambda p: box(p, (1.2, 0, 1.31), (0.3, 0.3, 0.19), 0.16), shade(metal, 1.1), (1.2, 0, 1.31), (0.3, 0.28, 0.19))
    add(lambda p: box(p, (1.14, 0, 1.1), (0.28, 0.24, 0.09), 0.07), frame, (1.14, 0, 1.1), (0.28, 0.24, 0.08))
    add(lambda p: ball(p, (1.47, 0, 1.42), (0.1, 0.15, 0.1)), BLACK, (1.47, 0, 1.42), 0.12)
    mirrored(lambda p: ball(p, (1.08, 0.27, 1.62), (0.1, 0.2, 0.2)), (34, 38, 48), (1.08, 0.27, 1.62), (0.1, 0.18, 0.18))
    mirrored(lambda p: ball(p, (1.13, 0.27, 1.62), (0.09, 0.15, 0.15)), plain(shade(eyes, 0.8), 0, 1.0), (1.13, 0.27, 1.62), 0.13)
    mirrored(lambda p: ball(p, (1.19, 0.265, 1.6), (0.06, 0.085, 0.085)), plain(shade(eyes, 1.5), 0, 2.0), (1.19, 0.265, 1.6), 0.07)
    inner = 1.74 if is_wild else 1.845
    mirrored(lambda p: limb(p, (1.13, 0.15, inner), (1.05, 0.42, 1.87), 0.07, 0.06), color, (1.1, 0.3, 1.83), (0.1, 0.2, 0.1))
    # ears
    for thick, wide, out, look in ((0.07, 0.2, 0, color), (0.05, 0.12, 0.06, (236, 150, 70))):
        mirrored(lambda p, thick=thick, wide=wide, out=out: both(
            np.abs(p[0] - 0.5 - out) - thick, join(ball(p, (0.5, 0.4, 1.95), (1, wide, wide)),
                                                   limb(p[1:], (0.4, 1.95), (0.56, 2.36), wide * 0.95, wide * 0.25), 0.03), 0.04),
                 look, (0.5, 0.46, 2.15), (0.1, 0.2, 0.32))


def wheel(b, x, y, r, wide=0.2):
    """A wheel on the visible side of a vehicle."""
    b.tube((x, y - wide, r), (x, y, r), r, (44, 45, 48))
    b.tube((x, y, r), (x, y + 0.015, r), r * 0.55, (138, 142, 146))
    b.tube((x, y, r), (x, y + 0.03, r), r * 0.2, DARK)


def body(b, points, y, wide, look):
    """A body with this outline from the side. The points contain x and z."""
    b.prism([(x, y, z) for x, z in points], (0, wide, 0), look, 0)


def star(b, x, y, z, r):
    """A white star on the visible side of a vehicle."""
    turns = [(i * math.pi / 5, r if i % 2 == 0 else 0.42 * r) for i in range(10)]
    b.face([(x + far * math.sin(turn), y, z + far * math.cos(turn)) for turn, far in turns], WHITE)


def car(b, color, gun=False, lamp=SHINING):
    dark = shade(color, 0.7)
    star(b, 0.1, 0.592, 0.74, 0.14)
    for x in (-0.82, 0.82):
        wheel(b, x, -0.42, 0.33)
        wheel(b, x, 0.66, 0.33)
    body(b, [(-1.35, 0.35), (1.35, 0.35), (1.42, 0.62), (1.3, 0.82), (0.55, 0.9), (-1.35, 0.92)], -0.58, 1.16, color)
    body(b, [(0.5, 0.9), (0.1, 1.32), (-0.8, 1.34), (-1.0, 0.92)], -0.5, 1.0, shade(color, 1.06))
    body(b, [(0.4, 0.95), (0.08, 1.27), (-0.28, 1.28), (-0.28, 0.95)], 0.5, 0.02, (52, 76, 98))
    body(b, [(-0.36, 0.95), (-0.36, 1.28), (-0.76, 1.29), (-0.88, 0.95)], 0.5, 0.02, (52, 76, 98))
    b.face([(0.52, -0.42, 0.92), (0.52, 0.42, 0.92), (0.14, 0.42, 1.3), (0.14, -0.42, 1.3)], (70, 104, 134))
    b.block(1.3, -0.62, 0.16, 1.24, 0.3, 0.16, dark)
    for y in (-0.42, 0.42):
        b.ball((1.38, y, 0.66), 0.085, lamp)
    for x in (-0.82, 0.82):
        body(b, [(x - 0.42, 0.5), (x - 0.3, 0.74), (x + 0.3, 0.74), (x + 0.42, 0.5), (x + 0.3, 0.6), (x - 0.3, 0.6)], 0.5, 0.14,
             dark)
    wheel(b, -1.15, 0.2, 0.3, 0.12)
    if gun:
        b.round(-0.4, 0, 0.3, 1.34, 0.14, dark)
        b.block(-0.55, -0.2, 0.4, 0.4, 1.48, 0.24, color)
        for y in (-0.09, 0.09):
            b.tube((-0.2, y, 1.62), (0.95, y, 1.7), 0.05, BLACK)
    else:
        b.mast(-1.1, -0.4, 0.9, 1.0, BLACK, 0.02)
        b.crates(-0.75, -0.28, (shade(color, 0.6), color), 0.24, 1.34)


def tracks(b, length, y, wide, high, color):
    r = high / 2
    b.block(-length / 2 + r, y, length - high, wide, 0, high, ribbed(BLACK, 0, 0.12, 0.4))
    for x in (-length / 2 + r, length / 2 - r):
        b.tube((x, y, r), (x, y + wide, r), r, ribbed(BLACK, 2, 0.1, 0.4))
    count = round(length / 0.45)
    for i in range(count):
        x = -length / 2 + r + i * (length - high) / (count - 1)
        b.tube((x, y + wide, r * 0.85), (x, y + wide + 0.03, r * 0.85), r * 0.62, shade(color, 0.75))
        b.tube((x, y + wide, r * 0.85), (x, y + wide + 0.05, r * 0.85), r * 0.22, (150, 152, 154))


def tank(b, color, heavy=False, aim=((1.9, 1.14), (1.85, 1.14), (2.05, 1.15)), lamp=SHINING):
    """`aim` says how far forward and how high the gun ends, and where its muzzle begins and ends."""
    long, s = 2.9, 1.12 if heavy else 1.0
    tracks(b, long, -0.95 * s, 0.4, 0.56, color)
    tracks(b, long, 0.55 * s, 0.4, 0.56, color)
    body(b, [(-1.45, 0.35), (1.15, 0.35), (1.5, 0.56), (1.05, 0.8), (-1.4, 0.8)], -0.75 * s, 1.5 * s, color)
    for y in (-1.0 * s, 0.52 * s):
        body(b, [(-1.45, 0.6), (1.35, 0.6), (1.2, 0.68), (-1.45, 0.68)], y, 0.48, shade(color, 0.9))
    b.round(-0.25, 0, 0.62, 0.8, 0.08, shade(color, 0.6))
    top = 1.28
    b.prism([(-1.05, -0.5 * s, 0.88), (0.35, -0.55 * s, 0.88), (0.75, 0, 0.88), (0.35, 0.55 * s, 0.88), (-1.05, 0.5 * s, 0.88)],
            (-0.06, 0, 0.4), shade(color, 1.08))
    b.round(-0.45, 0.18, 0.2, top, 0.12, shade(color, 0.8))
    b.round(-0.45, -0.26, 0.15, top, 0.06, shade(color, 0.7))
    b.tube((-0.45, 0.18, top + 0.2), (0.1, 0.18, top + 0.26), 0.035, BLACK)
    for y in ((-0.18, 0.18) if heavy else (0,)):
        end, start, muzzle = ((x, y, z) for x, z in aim)
        b.tube((0.5, y, 1.06), end, 0.085, shade(color, 0.72), 0.07)
        b.tube(start, muzzle, 0.11, shade(color, 0.5))
    b.mast(-1.0, -0.35, 1.2, 0.8, BLACK, 0.018)
    star(b, -0.12, 0.56 * s, 1.08, 0.15)
    for y in (-0.6, 0.6):
        b.ball((1.2, y * s, 0.76), 0.075, lamp)
    for x in (-0.9, -0.6):
        b.block(x, 0.52 * s, 0.24, 0.12, 0.95, 0.2, shade(color, 0.75))


def gun(b, color, length, up, wide):
    for y in (-0.62, 0.62):
        wheel(b, -0.1, y, 0.36, 0.16)
    for y in (-0.35, 0.35):
        b.tube((-0.2, y * 0.6, 0.4), (-1.6, y * 2, 0.08), 0.08, color)
        b.block(-1.72, y * 2 - 0.12, 0.2, 0.24, 0, 0.14, shade(color, 0.6))
    b.block(-0.45, -0.3, 0.8, 0.6, 0.36, 0.3, color)
    way = (math.cos(up), 0, math.sin(up))
    at = lambda d: tuple(p + w * d for p, w in zip((-0.25, 0, 0.85), way))
    b.tube(at(-0.55), at(0.5), wide * 1.7, shade(color, 0.85))
    b.tube(at(0.5), at(length), wide, shade(color, 0.72), wide * 0.8)
    b.tube(at(length), at(length + 0.22), wide * 1.4, shade(color, 0.5))
    b.prism([(0.3, -0.62, 0.35), (0.3, 0.62, 0.35), (0.1, 0.55, 1.25), (0.1, -0.55, 1.25)], (0.06, 0, 0.02), shade(color, 1.08))


def mortar(b, color):
    b.round(-0.4, 0, 0.5, 0, 0.1, shade(color, 0.6))
    b.tube((-0.4, 0, 0.15), (0.45, 0, 1.55), 0.2, color, 0.18)
    b.tube((0.43, 0, 1.52), (0.5, 0, 1.63), 0.23, shade(color, 0.6))
    for y in (-0.45, 0.45):
        b.tube((0.2, 0, 1.1), (0.75, y, 0.05), 0.045, BLACK)
    for i in range(3):
        x, y = -0.95 + i * 0.3, 0.8
        b.round(x, y, 0.1, 0, 0.32, shade(color, 0.8))
        b.round(x, y, 0.1, 0.32, 0.16, RED, 0.01)


def launcher(b, color, missiles):
    for x in (-1.1, -0.35, 0.9):
        wheel(b, x, -0.4, 0.3)
        wheel(b, x, 0.64, 0.3)
    body(b, [(-1.5, 0.35), (1.4, 0.35), (1.4, 0.6), (-1.5, 0.6)], -0.55, 1.1, shade(color, 0.75))
    body(b, [(0.55, 0.5), (1.45, 0.5), (1.5, 0.85), (1.22, 1.28), (0.55, 1.28)], -0.55, 1.1, color)
    b.face([(1.49, -0.45, 0.87), (1.49, 0.45, 0.87), (1.24, 0.45, 1.26), (1.24, -0.45, 1.26)], (70, 104, 134), 1)
    body(b, [(0.75, 0.85), (1.3, 0.85), (1.12, 1.18), (0.75, 1.18)], 0.55, 0.02, (52, 76, 98))
    if missiles > 1:
        body(b, [(-1.5, 0.75), (0.35, 1.4), (0.22, 1.86), (-1.62, 1.2)], -0.55, 1.1, color)
        for y in (-0.33, 0, 0.33):
            for up in (0.12, 0.34):
                x, z = 0.35 - up * 0.29, 1.4 + up
                b.tube((x - 0.05, y, z - 0.02), (x + 0.04, y, z + 0.012), 0.12, BLACK)
                b.tube((x, y, z), (x + 0.2, y, z + 0.07), 0.08, RED, 0.01)
    else:
        b.tube((-1.5, 0, 0.95), (0.9, 0, 1.7), 0.27, WHITE)
        b.tube((0.9, 0, 1.7), (1.45, 0, 1.87), 0.27, RED, 0.02)
        b.tube((-0.7, 0, 1.2), (-0.55, 0, 1.25), 0.285, BLACK)
        for y in (-0.42, 0.42):
            b.prism([(-1.45, 0, 0.95), (-1.0, 0, 1.1), (-1.45, y * 1.3, 0.95)], (0, 0, 0.05), RED)
        b.tube((-0.6, 0.3, 0.5), (0.1, 0.3, 1.4), 0.06, STEEL)


def rotors(b, color):
    """A drone with four rotors. Its camera looks almost at the viewer."""
    z, turn, frame, trim = 1.0, 0.6, (62, 70, 84), (240, 142, 48)
    add = lambda distance, look, centre, radii: b.form(distance, look, centre, radii, turn)
    ring = lambda p, centre, r, thick: length(length(p[0] - centre[0], p[1] - centre[1]) - r, p[2] - centre[2]) - thick
    for f in (-0.9, 0.86):
        for left in (-1.02, 1.02):
            add(lambda p, f=f, left=left: limb(p, (f * 0.3, left * 0.3, z), (f, left, z + 0.1), 0.17, 0.13), color,
                (f * 0.6, left * 0.6, z), (0.3, 0.3, 0.13))
            add(lambda p, f=f, left=left: limb(p, (f * 0.62, left * 0.62, z + 0.04), (f * 0.7, left * 0.7, z + 0.05), 0.18), trim,
                (f * 0.66, left * 0.66, z + 0.04), 0.15)
            add(lambda p, f=f, left=left: both(length(p[0] - f, p[1] - left) - 0.2, np.abs(p[2] - z - 0.1) - 0.2, 0.06), frame,
                (f, left, z + 0.1), 0.2)
            add(lambda p, f=f, left=left: ring(p, (f, left, z + 0.2), 0.56, 0.085), frame, (f, left, z + 0.2), (0.64, 0.64, 0.08))
            for way in (0.6, 2.17):
                dx, dy = 0.47 * math.cos(way + f), 0.47 * math.sin(way + f)
                add(lambda p, f=f, left=left, dx=dx, dy=dy: both(limb(p[:2], (f - dx, left - dy), (f + dx, left + dy), 0.085),
                                                                 np.abs(p[2] - z - 0.33) - 0.025, 0.02), WHITE, (f, left, z + 0.33), 0.1)
            add(lambda p, f=f, left=left: ball(p, (f, left, z + 0.35), (0.13, 0.13, 0.1)), trim, (f, left, z + 0.35), 0.1)
    # the body with a camera
    add(lambda p: box(p, (0, 0, z + 0.02), (0.66, 0.56, 0.36), 0.3), color, (0, 0, z), (0.64, 0.54, 0.36))
    add(lambda p: both(box(p, (0, 0, z + 0.02), (0.7, 0.6, 0.4), 0.32), np.abs(p[2] - z + 0.02) - 0.07, 0.03), trim, (0, 0, z),
        (0.64, 0.56, 0.1))
    add(lambda p: both(box(p, (0, 0, z + 0.02), (0.7, 0.6, 0.42), 0.32), np.maximum(np.abs(p[1]) - 0.2, z + 0.2 - p[2]), 0.03),
        shade(color, 0.7), (-0.05, 0, z + 0.3), (0.4, 0.2, 0.12))
    eye = lambda f, r, thick: lambda p: both(length(p[1], p[2] - z + 0.02) - r, np.abs(p[0] - f) - thick, 0.05)
    add(eye(0.68, 0.4, 0.13), frame, (0.68, 0, z), (0.14, 0.38, 0.38))
    add(eye(0.8, 0.33, 0.05), WHITE, (0.8, 0, z), (0.05, 0.3, 0.3))
    add(lambda p: ball(p, (0.8, 0, z - 0.02), (0.16, 0.27, 0.27)), plain((24, 70, 110), 0, 0.5), (0.8, 0, z), (0.16, 0.27, 0.27))
    add(lambda p: ball(p, (0.89, 0, z - 0.02), (0.1, 0.15, 0.15)), plain(LIGHT, 0, 1.5), (0.89, 0, z), 0.14)
    add(lambda p: ball(p, (0.95, -0.08, z + 0.1), 0.055), plain(WHITE, 0, 2), (0.95, -0.08, z + 0.1), 0.05)
    add(lambda p: limb(p, (-0.4, 0.3, z + 0.3), (-0.48, 0.34, z + 0.8), 0.035), frame, (-0.44, 0.32, z + 0.6), (0.05, 0.05, 0.25))
    add(lambda p: ball(p, (-0.48, 0.34, z + 0.84), 0.08), plain((255, 80, 56), 0, 2), (-0.48, 0.34, z + 0.84), 0.08)
    for left in (-0.4, 0.4):
        add(lambda p, left=left: limb(p, (-0.35, left, z - 0.58), (0.45, left, z - 0.58), 0.07), frame, (0.05, left, z - 0.58),
            (0.4, 0.07, 0.07))
        for f in (-0.2, 0.3):
            add(lambda p, left=left, f=f: limb(p, (f, left, z - 0.58), (f, left * 0.7, z - 0.25), 0.06), frame,
                (f, left * 0.85, z - 0.42), (0.06, 0.06, 0.16))


def copter(b, color):
    """A short, thick helicopter that flies towards the lower right."""
    z, dark, trim, black = 1.0, shade(color, 0.62), (240, 160, 52), (52, 56, 66)
    b.ball((0.15, 0, z), (0.95, 0.6, 0.58), color)
    b.ball((0.1, 0, z - 0.12), (0.9, 0.615, 0.42), dark)
    b.ball((0.55, 0, z + 0.1), (0.66, 0.52, 0.48), plain((58, 128, 186), 0, 0.12))
    b.ball((0.55, 0, z + 0.1), (0.68, 0.065, 0.5), color)
    b.tube((0.42, 0, z + 0.1), (0.52, 0, z + 0.1), 0.535, color, 0.52)
    # the tail
    b.tube((-0.45, 0, z + 0.12), (-1.75, 0, z + 0.3), 0.36, color, 0.16)
    b.tube((-1.1, 0, z + 0.21), (-1.28, 0, z + 0.235), 0.285, trim, 0.26)
    body(b, [(-1.55, z + 0.25), (-1.95, z + 0.25), (-2.25, z + 1.0), (-1.92, z + 1.0)], -0.08, 0.16, trim)
    b.prism([(-1.5, -0.5, z + 0.26), (-1.5, 0.5, z + 0.26), (-1.8, 0.5, z + 0.3), (-1.8, -0.5, z + 0.3)], (0, 0, 0.09), dark)
    b.tube((-1.95, 0.08, z + 0.66), (-1.95, 0.17, z + 0.66), 0.36, black)
    b.tube((-1.95, 0.16, z + 0.66), (-1.95, 0.19, z + 0.66), 0.28, (150, 160, 172))
    b.tube((-1.95, 0.16, z + 0.66), (-1.95, 0.25, z + 0.66), 0.1, trim)
    # engines and the rotor
    b.ball((-0.2, 0, z + 0.5), (0.62, 0.4, 0.26), dark)
    for y in (-0.3, 0.3):
        b.tube((0.15, y, z + 0.54), (-0.62, y, z + 0.5), 0.17, color, 0.14)
        b.tube((0.15, y, z + 0.54), (0.19, y, z + 0.54), 0.13, black)
        b.tube((-0.6, y, z + 0.5), (-0.75, y, z + 0.5), 0.13, black)
    b.tube((-0.1, 0, z + 0.6), (-0.1, 0, z + 1.0), 0.1, black)
    for i in range(4):
        c, s = math.cos(0.35 + i * math.pi / 2), math.sin(0.35 + i * math.pi / 2)
        for start, end, look in ((0.1, 1.35, black), (1.35, 1.6, trim)):
            b.prism([(far * c - 0.1 - side * s, far * s + side * c, z + 0.98) for far, side in
                     ((start, -0.1), (end, -0.12), (end, 0.12), (start, 0.1))], (0, 0, 0.06), look)
    b.tube((-0.1, 0, z + 0.94), (-0.1, 0, z + 1.1), 0.2, trim, 0.14)
    # weapons, a lamp and skids
    for y in (-0.86, 0.86):
        b.prism([(-0.3, y * 0.5, z - 0.04), (0.2, y * 0.5, z - 0.04), (0.12, y, z - 0.1), (-0.25, y, z - 0.1)], (0, 0, 0.1), color)
        b.tube((-0.4, y, z - 0.2), (0.36, y, z - 0.2), 0.19, dark)
        b.tube((0.34, y, z - 0.2), (0.4, y, z - 0.2), 0.2, WHITE)
        b.tube((0.38, y, z - 0.2), (0.62, y, z - 0.2), 0.14, RED, 0.03)
        b.tube((-0.55, y * 0.55, z - 0.78), (0.75, y * 0.55, z - 0.78), 0.07, black)
        b.ball((0.78, y * 0.55, z - 0.74), 0.08, black)
        for x in (-0.25, 0.4):
            b.tube((x, y * 0.55, z - 0.78), (x, y * 0.4, z - 0.3), 0.06, black)
    b.ball((0.98, 0, z - 0.28), 0.13, plain((255, 236, 180), 0, 1.3))


def jet(b, color, heavy=False):
    """An aircraft that flies towards the lower right."""
    z, s = 1.0, 1.0
    b.tube((-1.6, 0, z), (0.7, 0, z), 0.22, color, 0.22)
    b.tube((0.7, 0, z), (1.75, 0, z - 0.04), 0.22, color, 0.015)
    b.ball((0.55, 0, z + 0.17), (0.5, 0.16, 0.17), (62, 110, 150))
    wide = 1.75 if heavy else 1.35
    for y in (-1, 1):
        b.prism([(0.6, y * 0.15, z), (-0.75, y * wide, z), (-1.25, y * wide, z), (-1.15, y * 0.15, z)], (0, 0, 0.05),
                shade(color, 0.94))
        b.prism([(0.1, y * 0.55, z + 0.055), (0.0, y * 0.68, z + 0.055), (-0.95, y * 0.68, z + 0.055),
                 (-0.95, y * 0.55, z + 0.055)], (0, 0, 0.004), RED)
        b.prism([(-1.1, y * 0.15, z), (-1.6, y * 0.75, z), (-1.9, y * 0.75, z), (-1.7, y * 0.15, z)], (0, 0, 0.04),
                shade(color, 0.9))
        b.prism([(-0.95, y * 0.24, z + 0.1), (-1.5, y * 0.36, z + 0.72), (-1.8, y * 0.36, z + 0.72),
                 (-1.65, y * 0.24, z + 0.1)],
                (0, 0.03, 0), shade(color, 0.82))
        b.block(-0.9, y * 0.32 - 0.13, 1.2, 0.26, z - 0.18, 0.24, shade(color, 0.8))
        b.tube((-1.6, y * 0.16, z - 0.02), (-1.85, y * 0.16, z - 0.02), 0.15, (70, 72, 78), 0.13)
        b.tube((-1.84, y * 0.16, z - 0.02), (-1.87, y * 0.16, z - 0.02), 0.11, plain((255, 170, 80), 0, 1.6))
        for i in range(2 if heavy else 1):
            at = y * (0.95 + 0.4 * i)
            b.tube((-0.9 - 0.1 * i, at, z - 0.1), (-0.1 - 0.3 * i, at, z - 0.1), 0.06, WHITE)
            b.tube((-0.1 - 0.3 * i, at, z - 0.1), (0.08 - 0.3 * i, at, z - 0.1), 0.06, RED, 0.01)


def airship(b, color):
    z = 1.3
    b.ball((0, 0, z), (1.6, 0.56, 0.56), color)
    for x in (-0.8, 0.0, 0.8):
        b.tube((x, 0, z), (x + 0.06, 0, z), 0.575 * math.sqrt(1 - (x / 1.6) ** 2), shade(color, 0.7))
    b.block(-0.45, -0.18, 0.95, 0.36, z - 0.78, 0.24, BLACK)
    for side in (-1, 1):
        b.tube((-0.5, side * 0.72, z - 0.3), (0.05, side * 0.72, z - 0.3), 0.13, shade(color, 0.55))
        b.tube((0.05, side * 0.72, z - 0.3), (0.08, side * 0.72, z - 0.3), 0.26, (170, 176, 182))
        b.tube((-0.2, side * 0.72, z - 0.3), (-0.2, side * 0.4, z - 0.2), 0.04, BLACK)
    for y, up in ((0.7, 0), (-0.7, 0), (0, 0.7)):
        b.prism([(-1.1, 0, z), (-1.6, 0, z), (-1.8, y, z + up), (-1.4, y, z + up)], (0.02, 0.03, 0.03), RED)


def robot(b, color, size=1.0, x=0.0, y=0.0):
    at = frame(x, y, size)
    dark, metal = shade(color, 0.6), (158, 164, 172)
    for side in (-0.26, 0.26):
        b.ball(at(0.08, side, 0.08), (0.18 * size, 0.26 * size, 0.11 * size), dark)
        b.tube(at(0, side, 0.12), at(0.06, side, 0.45), 0.1 * size, metal)
        b.ball(at(0.06, side, 0.46), 0.14 * size, dark)
        b.tube(at(0.06, side, 0.46), at(0, side * 0.85, 0.82), 0.16 * size, color)
        b.ball(at(0, side * 2.15, 1.42), 0.2 * size, color)
        b.tube(at(0, side * 2.2, 1.38), at(0.1, side * 2.35, 1.0), 0.1 * size, metal)
        b.tube(at(0.05, side * 2.35, 1.0), at(0.55, side * 2.3, 0.98), 0.15 * size, color)
        b.tube(at(0.55, side * 2.3, 0.98), at(0.85, side * 2.3, 0.98), 0.06 * size, BLACK)
    b.tube(at(0, 0, 0.78), at(0, 0, 0.95), 0.2 * size, metal)
    b.ball(at(0, 0, 1.2), (0.46 * size, 0.33 * size, 0.36 * size), color)
    b.ball(at(0.3, 0, 1.22), 0.1 * size, plain((255, 120, 60), 0, 1.8))
    b.ball(at(0.05, 0, 1.66), (0.21 * size, 0.2 * size, 0.19 * size), shade(color, 1.1))
    b.ball(at(0.17, 0, 1.68), (0.15 * size, 0.11 * size, 0.045 * size), plain((255, 60, 40), 0, 2))
    b.mast(*at(-0.1, 0.14, 1.8), 0.3 * size, BLACK, 0.02)


def creature(b, color, spikes):
    b.ball((0, 0, 0.75), (0.95, 0.95, 0.78), plain(color, 0.5))
    for a in range(spikes):
        t = a * 2 * math.pi / spikes + 0.3
        root = (0.72 * math.cos(t), 0.72 * math.sin(t), 1.0)
        b.tube(root, (1.15 * math.cos(t), 1.15 * math.sin(t), 1.75), 0.17, shade(color, 0.62), 0.01)
    for a in range(6):
        t = a * math.pi / 3
        b.ball((0.85 * math.cos(t), 0.85 * math.sin(t), 0.16), (0.26, 0.26, 0.2), shade(color, 0.7))
    for x, y in ((0.86, 0.32), (0.32, 0.86)):
        b.ball((x * 0.87, y * 0.87, 1.02), 0.2, plain((250, 236, 170), 0, 0.5))
        b.ball((x * 0.87 + 0.1, y * 0.87 + 0.1, 1.08), 0.1, BLACK)
    for i in range(5):
        part = (i - 2) / 2
        x, y = 0.64 - 0.2 * part, 0.64 + 0.2 * part
        b.tube((x, y, 0.66), (x + 0.06, y + 0.06, 0.46), 0.06, WHITE, 0.005)


def post(b, color, barrels):
    b.round(0, 0, 1.05, 0, 0.28, (146, 148, 146))
    b.round(0, 0, 0.8, 0.28, 0.25, STEEL, 0.66)
    b.dome(0, 0, 0.66, 0.53, color)
    b.ball((0.3, 0.48, 0.86), 0.1, plain((255, 70, 50), 0, 2))
    for i in range(barrels):
        y = (i - (barrels - 1) / 2) * 0.27
        b.tube((0.3, y, 0.82), (1.5, y, 1.05), 0.085, BLACK, 0.07)
        b.tube((1.42, y, 1.035), (1.62, y, 1.075), 0.105, (58, 60, 66))
    for a in range(9):
        t = 0.1 + a * math.pi / 4.5
        b.ball((1.22 * math.cos(t), 1.22 * math.sin(t), 0.1), (0.24, 0.24, 0.14), plain((196, 176, 130), 0.3))


def battery(b, color, missiles):
    post(b, color, 0)
    for i in range(missiles):
        y = (i - (missiles - 1) / 2) * 0.3
        b.tube((-0.35, y, 0.95), (0.75, y, 1.45), 0.14, shade(color, 0.7))
        b.tube((0.7, y, 1.43), (1.0, y, 1.565), 0.09, RED, 0.01)


def column(b, color, load):
    for x in (-1.15, -0.45, 0.95):
        wheel(b, x, -0.4, 0.3)
        wheel(b, x, 0.64, 0.3)
    body(b, [(-1.55, 0.35), (1.45, 0.35), (1.45, 0.58), (-1.55, 0.58)], -0.55, 1.1, BLACK)
    body(b, [(0.6, 0.5), (1.5, 0.5), (1.54, 0.85), (1.28, 1.36), (0.6, 1.36)], -0.55, 1.1, shade(color, 0.92))
    b.face([(1.53, -0.45, 0.88), (1.53, 0.45, 0.88), (1.31, 0.45, 1.33), (1.31, -0.45, 1.33)], (70, 104, 134), 1)
    body(b, [(0.8, 0.9), (1.36, 0.9), (1.17, 1.26), (0.8, 1.26)], 0.55, 0.02, (52, 76, 98))
    if load == 0:
        body(b, [(-1.55, 0.58), (0.5, 0.58), (0.5, 1.55), (-1.55, 1.55)], -0.58, 1.16, ribbed(color, 0, 0.2, 0.12))
    elif load == 1:
        body(b, [(-1.55, 0.58), (0.5, 0.58), (0.5, 0.85), (-1.55, 0.85)], -0.58, 1.16, ribbed(color, 0, 0.2, 0.15))
        b.crates(-1.4, -0.45, ((134, 98, 64), shade(color, 0.8), (134, 98, 64), shade(color, 1.1)), 0.44, 0.85)
    else:
        b.tube((-1.55, 0, 1.1), (0.5, 0, 1.1), 0.52, color)
        for x in (-1.2, -0.5, 0.2):
            b.tube((x, 0, 1.1), (x + 0.08, 0, 1.1), 0.545, shade(color, 0.6))


def missile(b, color, size=1.0):
    b.round(0, 0, 0.85, 0, 0.14, (146, 148, 146))
    r, high = 0.34 * size, 2.5 * size
    b.round(0, 0, r * 0.7, 0.14, 0.15, BLACK, r * 0.9)
    b.round(0, 0, r, 0.28, high * 0.66, color)
    for z in (0.25, 0.5):
        b.round(0, 0, r * 1.03, 0.28 + high * z, 0.08, RED)
    b.round(0, 0, r, 0.28 + high * 0.66, high * 0.32, RED if size > 1 else BLACK, 0.02)
    for a in range(4):
        t = 0.35 + a * math.pi / 2
        c, s = math.cos(t), math.sin(t)
        b.prism([(c * r * 0.9, s * r * 0.9, 0.9), (c * r * 0.9, s * r * 0.9, 0.22), (c * r * 2.1, s * r * 2.1, 0.2),
                 (c * r * 2.1, s * r * 2.1, 0.45)], (0.05 * s, -0.05 * c, 0), RED if size <= 1 else BLACK, 0)


def hover(b, x, y, r, glow):
    """A round engine that keeps a vehicle in the air."""
    b.round(x, y, r, 0.3, 0.16, (66, 62, 92), r * 0.85)
    b.round(x, y, r * 0.82, 0.2, 0.1, plain(glow, 0, 1.6), r * 0.9)
    b.round(x, y, r * 0.5, 0.02, 0.18, plain(glow, 0, 0.7), r * 0.75)


def hover_tank(b, color, glow):
    dark = (66, 62, 92)
    for x in (-0.95, 0.85):
        for y in (-0.72, 0.72):
            hover(b, x, y, 0.36, glow)
    body(b, [(-1.4, 0.5), (1.0, 0.46), (1.62, 0.62), (0.9, 0.86), (-1.2, 0.92)], -0.62, 1.24, color)
    for y in (-1.0, 0.6):
        body(b, [(-1.45, 0.5), (1.25, 0.48), (1.5, 0.6), (1.1, 0.74), (-1.3, 0.78)], y, 0.4, shade(color, 0.86))
        b.tube((-1.1, y + 0.4, 0.64), (1.15, y + 0.4, 0.62), 0.035, plain(glow, 0, 1.6))
    b.ball((-0.3, 0, 0.9), (0.78, 0.58, 0.42), shade(color, 1.1))
    b.ball((-0.02, 0.12, 1.08), (0.4, 0.34, 0.24), dark)
    b.ball((0.28, 0.3, 1.06), (0.12, 0.12, 0.09), plain(glow, 0, 1.8))
    for y in (-0.13, 0.13):
        b.block(0.2, y - 0.055, 1.75, 0.11, 0.98, 0.15, dark)
    b.tube((0.35, 0, 1.05), (1.8, 0, 1.05), 0.075, plain(glow, 0, 1.5))
    b.ball((1.95, 0, 1.05), 0.13, plain(glow, 0, 2))
    for y in (-0.42, 0.42):
        b.prism([(-1.3, y, 0.9), (-0.85, y, 0.9), (-1.25, y, 1.45), (-1.5, y, 1.45)], (0, 0.06, 0), shade(color, 0.8))


def plasma_mortar(b, color, glow):
    dark = (66, 62, 92)
    b.round(0, 0, 0.95, 0.3, 0.2, dark, 0.8)
    for a in range(3):
        t = a * 2 * math.pi / 3 + 0.5
        hover(b, 0.95 * math.cos(t), 0.95 * math.sin(t), 0.34, glow)
    b.ball((-0.1, 0, 0.72), (0.62, 0.62, 0.42), color)
    at = lambda part: (-0.45 + part * 1.25, 0.1 * part, 0.75 + part * 1.2)
    b.tube(at(0), at(1), 0.34, shade(color, 1.08), 0.27)
    for part in (0.3, 0.52, 0.74):
        b.tube(at(part), at(part + 0.07), 0.36, plain(glow, 0, 1.4))
    b.tube(at(0.97), at(1.08), 0.35, dark)
    b.ball(at(1.1), 0.25, plain(glow, 0, 1.9))
    for y in (-0.42, 0.42):
        b.prism([(-0.5, y, 0.6), (0.35, y, 0.6), (0.15, y, 1.25), (-0.15, y, 1.25)], (0, 0.09, 0), shade(color, 0.8))


def orbital_fighter(b, color, glow):
    z, dark = 1.0, (66, 62, 92)
    b.ball((0.1, 0, z), (1.35, 0.36, 0.26), color)
    b.ball((0.6, 0, z + 0.13), (0.5, 0.2, 0.2), plain((56, 50, 92), 0, 0.3))
    for y in (-1, 1):
        b.prism([(0.3, y * 0.25, z), (-0.45, y * 0.25, z), (-0.9, y * 1.35, z + 0.12), (0.75, y * 1.5, z + 0.12)], (0, 0, 0.07),
                shade(color, 0.92))
        b.tube((-1.15, y * 1.4, z + 0.15), (0.95, y * 1.4, z + 0.15), 0.15, dark, 0.06)
        b.tube((-1.3, y * 1.4, z + 0.15), (-1.12, y * 1.4, z + 0.15), 0.12, plain(glow, 0, 2))
        b.tube((0.2, y * 0.4, z + 0.075), (0.6, y * 1.3, z + 0.19), 0.035, plain(glow, 0, 1.6))
        b.prism([(-0.8, y * 0.2, z + 0.15), (-1.35, y * 0.35, z + 0.72), (-1.55, y * 0.35, z + 0.72),
                 (-1.25, y * 0.2, z + 0.1)],
                (0, 0.05, 0), shade(color, 0.8))
    b.tube((-1.2, 0, z), (-1.5, 0, z), 0.24, dark, 0.2)
    b.tube((-1.5, 0, z), (-1.56, 0, z), 0.17, plain(glow, 0, 2))


def ground(b):
    b.dome(0, 0, 1.5, -0.32, plain((112, 104, 82), 0.35), 0.34)


def mine(b, color):
    """A mine against all troops."""
    ground(b)
    b.round(0, 0, 0.95, 0.12, 0.26, color)
    b.round(0, 0, 0.95, 0.38, 0.1, shade(color, 0.8), 0.62)
    for a in range(8):
        c, s = math.cos(a * math.pi / 4 + 0.2), math.sin(a * math.pi / 4 + 0.2)
        b.tube((c * 0.9, s * 0.9, 0.3), (c * 1.16, s * 1.16, 0.42), 0.07, BLACK, 0.03)
    b.round(0, 0, 0.3, 0.46, 0.12, BLACK)
    b.ball((0, 0, 0.62), 0.16, plain((255, 70, 50), 0, 2))


def wire(b, color):
    """Barbed wire against soldiers."""
    ground(b)
    for x in (-1.15, 0, 1.15):
        for side in (-0.5, 0.5):
            b.tube((x, side, 0.05), (x, -side * 0.5, 1.05), 0.06, color)
    turns = [(t / 60 * 2.6 - 1.3, 0.46 * math.cos(t * 0.74), 0.6 + 0.42 * math.sin(t * 0.74)) for t in range(61)]
    for p, q in zip(turns, turns[1:]):
        b.tube(p, q, 0.025, (196, 202, 208))
    for x, y, z in turns[::4]:
        b.tube((x - 0.06, y - 0.05, z - 0.06), (x + 0.06, y + 0.05, z + 0.06), 0.018, BLACK)


def hedgehog(b, color):
    """An obstacle against tanks."""
    ground(b)
    for way in ((1, 0.55, 0), (-0.75, 0.75, 0), (-0.2, -1, 0)):
        x, y, _ = way
        b.tube((-x * 0.85, -y * 0.85, 0.08), (x * 0.7, y * 0.7, 1.6), 0.12, color)
        b.tube((x * 0.62, y * 0.62, 1.5), (x * 0.71, y * 0.71, 1.61), 0.125, WHITE)
    b.ball((-0.03, 0, 0.9), 0.24, shade(color, 0.6))


def jammer(b, color):
    """A jammer that diverts missiles."""
    ground(b)
    b.block(-0.55, -0.45, 1.1, 0.9, 0.1, 0.62, color)
    b.block(-0.4, 0.45, 0.8, 0.03, 0.25, 0.34, BLACK)
    for i, light in enumerate(((255, 70, 50), (255, 190, 70), (110, 230, 120))):
        b.ball((-0.22 + i * 0.22, 0.49, 0.42), 0.055, plain(light, 0, 2))
    Building.dish(b, 0, 0, 0.7, 0.62)


def balloon(b, color):
    """A balloon against aircraft."""
    ground(b)
    b.block(-0.3, -0.25, 0.6, 0.5, 0.1, 0.3, BLACK)
    for x in (-0.5, 0, 0.5):
        b.tube((0, 0, 0.4), (x, 0, 1.5), 0.018, (214, 216, 220))
    b.ball((0, 0, 2.0), (1.0, 0.52, 0.52), color)
    for x in (-0.4, 0.0, 0.4):
        b.tube((x, 0, 2.0), (x + 0.05, 0, 2.0), 0.535 * math.sqrt(1 - x * x), shade(color, 0.7))
    for y, z in ((0.5, 0), (-0.5, 0), (0, 0.5)):
        b.prism([(-0.7, 0, 2.0), (-1.25, 0, 2.0), (-1.35, y, 2.0 + z), (-1.0, y, 2.0 + z)], (0.02, 0.03, 0.03), RED)


def soldier(person='man', by=1.0, **looks):
    return lambda b, color: man(b, 0, 0, shade(color, by), person=person, **looks)


# The drawings of each class of troops. All variants of a type use one drawing in different colours. The standard Elephant
# and the standard Bomber have their own colours, so that they don't look like Battle Tanks and Interceptors.
CLASSES = {
    'Infantry': (OLIVE, [soldier(), lambda b, c: dog(b, shade(c, 1.1)), soldier('man', 0.72, weapon='flame', face='mask', helmet=BRICK),
                         soldier('sniper', 1.08, weapon='sniper', helmet=shade(OLIVE, 0.62))]),
    'Future': (PLASMA, [soldier('future', face='visor', glow=LIGHT), lambda b, c: hover_tank(b, c, LIGHT),
                        lambda b, c: plasma_mortar(b, c, LIGHT), lambda b, c: orbital_fighter(b, c, LIGHT)]),
    'Armoured': (KHAKI, [lambda b, c: car(b, c), lambda b, c: car(b, c, True), lambda b, c: tank(b, c),
                         lambda b, c: tank(b, STEEL if c == KHAKI else shade(c, 0.85), True)]),
    'Artillery': (OLIVE, [mortar, lambda b, c: gun(b, c, 2.3, 0.5, 0.11), lambda b, c: launcher(b, c, 6), lambda b,
                          c: launcher(b, c, 1)]),
    'Air': (STEEL, [rotors, copter, lambda b, c: jet(b, c),
                    lambda b, c: jet(b, OLIVE if c == STEEL else shade(c, 0.7), True)]),
    'Guards': (BLUE, [soldier('guard'), pair, soldier('veteran', weapon='tube', helmet=WHITE),
                      soldier('woman', 0.7, pack=(120, 92, 62))]),
    'Special': (NIGHT, [soldier('masked'), soldier('sniper', weapon='sniper', helmet=RED), lambda b,
                        c: pair(b, c, weapon='tube'),
                        soldier(weapon='flame', face='mask', helmet=GOLD)]),
    'Bred': ((142, 84, 150), [lambda b, c: creature(b, c, 6), lambda b, c: creature(b, shade(c, 0.8), 9), lambda b,
                              c: creature(b, c, 4), lambda b, c: creature(b, shade(c, 1.2), 12)]),
    'Robots': (STEEL, [soldier('veteran', helmet=RED), lambda b, c: robot(b, c, 0.95), lambda b,
                       c: robot(b, shade(c, 0.75), 1.05), lambda b, c: robot(b, BRICK, 1.05),
                       lambda b, c: robot(b, OLIVE, 0.95), lambda b, c: robot(b, BLUE, 1.05), lambda b,
                       c: robot(b, GOLD, 1.05)]),
    'Posts': (OLIVE, [lambda b, c: post(b, c, 1), lambda b, c: post(b, c, 2), lambda b, c: post(b, BLUE, 1), lambda b,
                      c: post(b, BLUE, 2), lambda b, c: post(b, RED, 2), lambda b, c: post(b, RED, 3)]),
    'Missiles': (WHITE, [missile, lambda b, c: missile(b, c, 1.2), lambda b, c: missile(b, NIGHT), lambda b,
                         c: missile(b, NIGHT, 1.2)]),
    'Airships': (STEEL, [airship]),
    'Black': (NIGHT, [copter, lambda b, c: jet(b, c, True)]),
    'Turrets': (STEEL, [lambda b, c, i=i: post(b, shade(c, 1.1 - i * 0.08), 1 + i // 2) for i in range(6)]),
    'Batteries': (STEEL, [lambda b, c, i=i: battery(b, shade(c, 1.1 - i * 0.08), 1 + i // 2) for i in range(6)]),
    'Machines': (SAND, [lambda b, c, i=i: robot(b, shade(c, 1.1 - i * 0.15), 0.95 + i * 0.03) for i in range(5)]),
    'Reds': (RED, [soldier('masked'), pair, soldier('sniper', weapon='sniper'), soldier('veteran', weapon='tube', pack=BLACK),
                   lambda b, c: car(b, c, True), lambda b, c: tank(b, c),
                   copter, lambda b, c: robot(b, c)]),
    'Aliens': ((70, 150, 140), [lambda b, c, i=i: creature(b, shade(c, 1.2 - i * 0.1), 5 + 2 * i) for i in range(5)]),
    'Predators': ((126, 96, 74), [lambda b, c, i=i: dog(b, shade(c, 1.3 - i * 0.13), True) for i in range(6)]),
    'Convoys': ((128, 108, 166), [lambda b, c, i=i: column(b, shade(c, 1.2 - i * 0.1), i % 3) for i in range(6)]),
    'Traps': (OLIVE, [mine, wire, hedgehog, jammer, balloon]),
    'Support': (BLUE, [lambda b, c: column(b, c, 0), lambda b, c: column(b, OLIVE, 1), lambda b, c: column(b, SAND, 0),
                       lambda b,
                       c: column(b, BRICK, 1),
                       lambda b, c: column(b, WHITE, 0), lambda b, c: column(b, NIGHT, 1), lambda b, c: column(b, STEEL, 2),
                       lambda b, c: column(b, GOLD, 0)])}
GILDED, MUTATED = (214, 170, 72), (82, 138, 84)
# The ids of the troops of each class, in the order of `CLASSES`. The third value is a colour for troops that cost gold
# or have mutated.
TROOPS = [('Infantry', range(1, 5), None), ('Armoured', range(5, 9), None), ('Artillery', range(9, 13), None),
          ('Air', range(13, 17), None),
          ('Infantry', range(17, 21), GILDED), ('Armoured', range(21, 25), GILDED), ('Artillery', range(25, 29), GILDED),
          ('Air', range(29, 33), GILDED),
          ('Infantry', range(64, 68), MUTATED), ('Armoured', range(68, 72), MUTATED), ('Artillery', range(72, 76), MUTATED),
          ('Air', range(76, 80), MUTATED),
          ('Guards', range(37, 41), None), ('Guards', range(41, 45), GILDED), ('Guards', range(80, 84), MUTATED),
          ('Special', range(45, 49), None), ('Special', range(49, 53), GILDED), ('Special', range(84, 88), MUTATED),
          ('Bred', (59, 62, 9000, 9003), None), ('Bred', (60, 63, 9001, 9004), GILDED), ('Bred', (61, 99, 9002), MUTATED),
          ('Robots', (33, 34, 35, 36, 88, 89, 90), None), ('Posts', range(53, 59), None), ('Posts', (122, 123, 202), None),
          ('Support', range(91, 99), None),
          ('Missiles', range(9900, 9904), None), ('Traps', range(11000, 11005), None), ('Traps', range(11100, 11105), BRICK),
          ('Future', range(10001, 10005), PLASMA), ('Future', range(10005, 10009), CERAMIC),
          ('Airships', (9090,), None), ('Airships', (9091,), GILDED), ('Airships', (9092,), MUTATED),
          ('Black', (9093, 9094), None),
          ('Bred', range(9024, 9028), (112, 108, 168)), ('Bred', range(9028, 9032), (226, 190, 110)),
          ('Special', (9032,), GOLD),
          ('Missiles', (9033, 9034), SAND), ('Reds', (*range(9018, 9024), 9500, 9501), None),
          ('Aliens', range(9060, 9065), None), ('Predators', (*range(9070, 9075), 9079), None),
          ('Convoys', (9005, 9050, 9051, 9080, 9081, 9082), None), ('Machines', (9006, 9015, 10100, 10101, 10102), None),
          ('Turrets', (9007, 9008, 9009, 9010, 9016, 9037), None), ('Turrets', range(10010, 10014), PLASMA),
          ('Batteries', (9011, 9012, 9013, 9014, 9017, 9038), None), ('Batteries', range(10014, 10018), PLASMA)]
# People who have a larger picture for the cards on which the player trains them.
ON_CARDS = (1, 3, 4, 10001)


def troop(type_id, model=Model):
    kind, ids, color = next(each for each in TROOPS if type_id in each[1])
    usual, looks = CLASSES[kind]
    model = model()
    looks[list(ids).index(type_id)](model, color or usual)
    return model
