"""The monsters on the map."""
import math

from .paint import shade
from .parts import WHITE
from .solid import plain
from .toys import Workshop

DARK = (40, 32, 34)


class Beast(Workshop):
    melts = 0.1

    def pixels(self):
        self.fit(6)
        return super().pixels()


def picture(draw):
    beast = Beast(480, 345, 1, 0)
    beast.shadow = True
    draw(beast)
    return beast.pixels()


def worm(b, color=(176, 142, 88)):
    """A worm that comes out of the sand, with many teeth."""
    root, way = (-1.15, -0.25), (0.93, 0.34, -0.12)
    bend = lambda t: (root[0] + 1.75 * t, root[1] + 0.5 * t, 2.55 * math.sin(math.pi * (0.05 + 0.7 * t)) ** 0.9)
    for i in range(30):
        x, y, z = bend(i / 29)
        r = 0.64 - 0.09 * math.sin(i * 1.05) ** 2 + 0.012 * max(0, i - 18)
        b.ball((x, y, z), r, plain(color if i % 3 else shade(color, 0.72), 0.4))
        if i % 3 == 0 and i < 28:
            b.tube((x - 0.1, y - 0.05, z + r * 0.8), (x - 0.35, y - 0.12, z + r + 0.32), 0.13, (120, 88, 62), 0.01)
    x, y, z = bend(1)
    at = lambda f, a=0.0, r=0.0: (x + way[0] * f - 0.34 * r * math.cos(a), y + way[1] * f + 0.94 * r * math.cos(a),
                                  z + way[2] * f + r * math.sin(a))
    b.tube(at(0.1), at(0.72), 0.72, plain(color, 0.3), 0.84)
    b.tube(at(0.7), at(0.75), 0.72, (126, 44, 52))
    b.tube(at(0.74), at(0.78), 0.46, DARK)
    for ring, count, size in ((0.72, 14, 0.3), (0.5, 9, 0.22)):
        for i in range(count):
            a = i * 2 * math.pi / count
            b.tube(at(0.72, a, ring), at(0.95, a, ring - size), 0.08, WHITE, 0.008)
    for i in range(12):
        a = i * 2 * math.pi / 12
        b.ball((root[0] + 0.95 * math.cos(a), root[1] + 0.95 * math.sin(a), 0.02), (0.36, 0.36, 0.2),
               plain((170, 148, 106), 0.4))


def scorpion(b, color=(74, 98, 150)):
    """A scorpion that looks towards the lower right. Its sting is above it."""
    plate = lambda by=1.0: plain(shade(color, by), 0.25)
    along = lambda f, s, z: (0.7071 * (f - s), 0.7071 * (f + s), z)
    for i, (f, r) in enumerate(((-0.75, 0.5), (-0.35, 0.62), (0.1, 0.68), (0.5, 0.56))):
        b.ball(along(f, 0, 0.62), (r, r, 0.4), plate(0.86 + 0.1 * (i % 2)))
    for side in (-1, 1):
        for i, f in enumerate((-0.65, -0.2, 0.25)):
            knee, foot = along(f * 1.3, side * 1.15, 0.95), along(f * 1.9, side * 1.75, 0)
            b.tube(along(f, side * 0.4, 0.6), knee, 0.1, plate(0.7), 0.085)
            b.tube(knee, foot, 0.085, plate(0.6), 0.02)
            b.ball(knee, 0.11, plate(0.8))
        elbow, hand = along(1.15, side * 1.05, 0.75), along(1.6, side * 0.72, 0.62)
        b.tube(along(0.6, side * 0.35, 0.6), elbow, 0.13, plate(0.8))
        b.ball(elbow, 0.15, plate(0.9))
        b.ball(hand, (0.36, 0.36, 0.25), plate(1.1))
        for off in (-0.2, 0.22):
            b.tube(along(1.75, side * 0.72 + off, 0.64), along(2.25, side * 0.72 + off * 0.35, 0.6), 0.13, plate(1.1), 0.015)
        b.ball(along(0.95, side * 0.2, 0.86), 0.1, plain((255, 120, 60), 0, 1.8))
    last = along(-0.95, 0, 0.7)
    for i in range(1, 9):
        t = i / 8
        here = along(-1.0 - 0.75 * math.sin(t * 2.6), 0, 0.7 + 2.0 * t)
        here = (here[0] + 0.55 * t * t * 1.2, here[1] + 0.55 * t * t * 1.2, here[2])
        b.tube(last, here, 0.24 - 0.012 * i, plate(0.85 + 0.1 * (i % 2)))
        b.ball(here, 0.26 - 0.012 * i, plate(0.9))
        last = here
    b.tube(last, (last[0] + 0.5, last[1] + 0.5, last[2] - 0.25), 0.17, plain((214, 160, 60), 0.1, 0.2), 0.01)


def golem(b, color=(128, 92, 112)):
    """A stone golem with fire inside."""
    stone = lambda by=1.0: plain(shade(color, by), 0.6)
    along = lambda f, s, z: (0.7071 * (f - s), 0.7071 * (f + s), z)
    glow = plain((255, 130, 50), 0.1, 1.5)
    for side in (-1, 1):
        b.ball(along(0.12, side * 0.55, 0.12), (0.4, 0.4, 0.22), stone(0.75))
        b.tube(along(0, side * 0.5, 0.15), along(0, side * 0.45, 0.95), 0.32, stone(0.85), 0.36)
        b.ball(along(0, side * 1.05, 2.05), (0.58, 0.58, 0.52), stone(1.08))
        b.tube(along(0.05, side * 1.2, 1.9), along(0.35, side * 1.42, 1.15), 0.3, stone(0.9), 0.27)
        b.tube(along(0.35, side * 1.42, 1.15), along(0.85, side * 1.3, 0.72), 0.3, stone(1.0), 0.36)
        b.ball(along(0.95, side * 1.28, 0.66), (0.46, 0.46, 0.42), stone(1.1))
        for i in range(3):
            b.tube(along(-0.2 - i * 0.1, side * (0.9 + i * 0.22), 2.4), along(-0.45 - i * 0.12, side * (1.1 + i * 0.35),
                    3.0 - i * 0.22), 0.14, (214, 196, 160), 0.01)
        b.tube(along(0.15, side * 0.3, 2.75), along(0.3, side * 0.72, 3.3), 0.14, (214, 196, 160), 0.01)
        b.ball(along(0.62, side * 0.16, 2.5), 0.085, glow)
    b.ball(along(0, 0, 1.65), (0.92, 0.92, 0.85), stone())
    b.ball(along(0.2, 0, 2.48), (0.46, 0.46, 0.42), stone(0.95))
    for a, z, r in ((0.0, 1.65, 0.2), (0.42, 1.4, 0.12), (-0.42, 1.4, 0.12), (0.25, 1.98, 0.1), (-0.3, 1.95, 0.1)):
        b.ball(along(0.82 - abs(a) * 0.35, a, z), r, glow)


MONSTERS = {'Monster1': worm, 'Monster2': scorpion, 'Monster3': golem}
