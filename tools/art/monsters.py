"""The monsters on the map."""
import math

from .clay import curve
from .paint import shade
from .parts import WHITE
from .solid import plain
from .toys import Workshop

DARK = (40, 32, 34)


class Beast(Workshop):
    melts = 0.1


def picture(draw):
    beast = Beast(480, 345, 1, 0)
    beast.shadow = True
    draw(beast)
    beast.fit(6)
    return beast.pixels()


def worm(b, color=(176, 88, 178)):
    """A fat worm that comes out of the sand. It has large eyes and a few blunt teeth."""
    belly, spike, sand = (252, 208, 138), (255, 186, 62), (226, 190, 128)
    turn = 0.55  # the direction in which it looks
    c, s = math.cos(turn), math.sin(turn)
    head = lambda f, left, up: (0.5 + f * c - left * s, 0.25 + f * s + left * c, 2.0 + up)
    for i, (x, y, z) in enumerate(curve(((-1.0, -0.55, -0.1), (-1.5, -0.8, 1.7), (-0.7, -0.4, 3.2), (0.5, 0.25, 2.0)), 11)):
        r = 0.74 + 0.05 * (i % 2)
        b.ball((x, y, z), r, plain(shade(color, 1 if i % 2 else 0.8), 0.1))
        b.ball((x + 0.24 * c, y + 0.24 * s, z - 0.1), 0.66, plain(belly, 0.1))
        if i % 2 and i < 10:
            out = (-0.75 * c, -0.75 * s, 0.25) if i < 5 else (-0.35 * c, -0.35 * s, 0.7)
            b.tube((x + out[0] * 0.8, y + out[1] * 0.8, z + out[2] * 0.8), (x + out[0] * 1.7, y + out[1] * 1.7, z + out[2] * 1.7), 0.2, spike, 0.03)
    b.ball(head(0.1, 0, 0), (1.02, 1.02, 0.92), plain(color, 0.1))
    b.ball(head(0.62, 0, -0.28), (0.62, 0.62, 0.5), plain((92, 26, 52), 0))
    b.ball(head(0.92, 0, -0.5), (0.3, 0.3, 0.17), plain((244, 112, 120), 0))
    for left, up, long in ((-0.52, 0.02, -0.26), (-0.2, 0.14, -0.3), (0.2, 0.14, -0.3), (0.52, 0.02, -0.26), (-0.36, -0.72, 0.24), (0.36, -0.72, 0.24)):
        f = 1.12 - 0.55 * left * left
        b.tube(head(f, left, up), head(f + 0.04, left, up + long), 0.13, WHITE, 0.05)
    for side in (-1, 1):
        b.ball(head(0.62, side * 0.45, 0.62), (0.34, 0.34, 0.36), plain((255, 250, 236), 0, 0.2))
        b.ball(head(0.88, side * 0.4, 0.64), (0.17, 0.17, 0.2), plain((34, 24, 36), 0))
        b.tube(head(0.86, side * 0.12, 0.86), head(0.7, side * 0.78, 1.1), 0.12, shade(color, 0.6), 0.1)
        b.tube(head(-0.1, side * 0.55, 0.7), head(-0.35, side * 0.95, 1.35), 0.2, spike, 0.03)
    for i in range(11):
        a = i * 2 * math.pi / 11
        b.ball((-1.05 + 1.12 * math.cos(a), -0.6 + 1.12 * math.sin(a), 0.02), (0.44, 0.44, 0.3 + i % 3 * 0.05), plain(sand, 0.3))


def scorpion(b, color=(58, 158, 196)):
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
        b.ball(along(0.86, side * 0.24, 1.02), 0.25, plain((255, 250, 236), 0, 0.2))
        b.ball(along(1.06, side * 0.21, 1.04), 0.13, plain((34, 24, 36), 0))
    last = along(-0.95, 0, 0.7)
    for i in range(1, 9):
        t = i / 8
        here = along(-1.0 - 0.75 * math.sin(t * 2.6), 0, 0.7 + 2.0 * t)
        here = (here[0] + 0.55 * t * t * 1.2, here[1] + 0.55 * t * t * 1.2, here[2])
        b.tube(last, here, 0.24 - 0.012 * i, plate(0.85 + 0.1 * (i % 2)))
        b.ball(here, 0.26 - 0.012 * i, plate(0.9))
        last = here
    b.tube(last, (last[0] + 0.5, last[1] + 0.5, last[2] - 0.25), 0.17, plain((214, 160, 60), 0.1, 0.2), 0.01)


def golem(b, color=(196, 128, 92)):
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
        b.ball(along(0.58, side * 0.19, 2.54), 0.14, glow)
    b.ball(along(0, 0, 1.65), (0.92, 0.92, 0.85), stone())
    b.ball(along(0.2, 0, 2.48), (0.46, 0.46, 0.42), stone(0.95))
    for a, z, r in ((0.0, 1.65, 0.2), (0.42, 1.4, 0.12), (-0.42, 1.4, 0.12), (0.25, 1.98, 0.1), (-0.3, 1.95, 0.1)):
        b.ball(along(0.82 - abs(a) * 0.35, a, z), r, glow)


MONSTERS = {'Monster1': worm, 'Monster2': scorpion, 'Monster3': golem}
