"""The emblems of alliances: shields, banners and the signs on them. They are white, because the game colours them."""
import math

from .icons import disc, flat, star_at, stroke
from .paint import shade
from .parts import GOLD, STEEL

PALE = (240, 240, 240)


def curved(points, bends):
    """Returns a curve through the points. Each number in `bends` says how much a part is bent. 0 is straight."""
    found = []
    for (x1, y1), (x2, y2), bend in zip(points, points[1:] + points[:1], bends):
        for i in range(10):
            t = i / 10
            off = bend * 4 * t * (1 - t)
            found.append((x1 + (x2 - x1) * t + (y2 - y1) * off, y1 + (y2 - y1) * t - (x2 - x1) * off))
    return found


def shape(points):
    """Returns a drawing of a shield or banner with a rim. One half of it is brighter."""
    middle = (48, sum(y for _, y in points) / len(points))

    def draw(p):
        p.fill(points, PALE)
        inner = lambda part: [(middle[0] + (x - middle[0]) * part, middle[1] + (y - middle[1]) * part) for x, y in points]
        p.fill(inner(0.86), shade(PALE, 0.66))
        p.fill(inner(0.82), shade(PALE, 0.84))
        p.fill([(min(x, 48), y) for x, y in inner(0.82)], shade(PALE, 0.92), True)
    return draw


circle = lambda r, count=40: [(48 + r * math.sin(a * 2 * math.pi / count), 48 - r * math.cos(a * 2 * math.pi / count))
                              for a in range(count)]
SHAPES = [
    curved([(8, 8), (88, 8), (88, 44), (48, 92), (8, 44)], (0, 0, 0.16, 0.16, 0)), circle(44), [(48, 4), (92, 48), (48, 92),
            (4, 48)],
    curved([(10, 14), (48, 6), (86, 14), (76, 62), (48, 92), (20, 62)], (0.08, 0.08, 0.06, 0.1, 0.1, 0.06)),
    [(12, 5), (84, 5), (84, 92), (48, 74), (12, 92)], [(26, 8), (70, 8), (92, 48), (70, 88), (26, 88), (4, 48)],
    curved([(10, 10), (86, 10), (86, 74), (48, 92), (10, 74)], (0, 0, 0, 0.05, 0.05))]


def spikes(p, count, r, inner, turn=0.0):
    p.fill([(48 + q * math.sin(turn + a * math.pi / count), 48 - q * math.cos(turn + a * math.pi / count))
            for a in range(2 * count) for q in [r if a % 2 == 0 else inner]], PALE)


def sun(p):
    spikes(p, 12, 42, 25)
    disc(p, 48, 48, 21, PALE)


def moon(p):
    p.fill([(44 + 38 * math.cos(t), 48 + 38 * math.sin(t)) for t in [0.75 + i * (2 * math.pi - 1.5) / 30 for i in range(31)]] +
           [(58 + 29 * math.cos(t), 48 + 29 * math.sin(t)) for t in [2 * math.pi - 1.05 - i * (2 * math.pi - 2.1) / 30
                                                                     for i in range(31)]], PALE)


def castle(p):
    p.fill([(20, 12), (32, 12), (32, 22), (42, 22), (42, 12), (54, 12), (54, 22), (64, 22), (64, 12), (76, 12), (76, 36), (66, 42),
            (66, 70), (78, 78), (78, 88), (18, 88), (18, 78), (30, 70), (30, 42), (20, 36)], PALE)
    p.fill([(43, 88), (43, 68), (48, 62), (53, 68), (53, 88)], shade(PALE, 0.35))


def horse(p):
    p.fill(curved([(30, 88), (32, 62), (44, 46), (30, 50), (20, 56), (12, 48), (26, 30), (40, 16), (44, 6), (52, 14), (72, 28),
                   (82, 56), (80, 88)],
                  (0.1, 0.1, 0, 0, 0, 0, 0, 0, 0, 0.1, 0.1, 0, 0)), PALE)
    disc(p, 37, 30, 3.2, shade(PALE, 0.3))


def queen(p):
    p.fill([(14, 30), (30, 56), (32, 18), (46, 52), (48, 10), (50, 52), (64, 18), (66, 56), (82, 30), (74, 76), (22, 76)], PALE)
    p.fill([(22, 79), (74, 79), (74, 88), (22, 88)], PALE)
    for x, y in ((14, 28), (32, 16), (48, 9), (64, 16), (82, 28)):
        disc(p, x, y, 5, PALE)


def swords(p):
    for a in (1, -1):
        at = lambda x, y: (48 + a * (x - 48), y)
        p.fill([at(80, 8), at(84, 18), at(38, 68), at(28, 58)], PALE)
        stroke(p, at(22, 52), at(44, 74), 7, shade(PALE, 0.8))
        stroke(p, at(14, 84), at(30, 68), 8, PALE)


def pennant(p):
    p.fill([(22, 6), (30, 6), (30, 90), (22, 90)], PALE)
    p.fill(curved([(33, 10), (84, 18), (66, 34), (84, 52), (33, 56)], (0.08, 0, 0, -0.08, 0)), PALE)


def anchor(p):
    disc(p, 48, 16, 11, PALE)
    disc(p, 48, 16, 5, shade(PALE, 0.3))
    stroke(p, (48, 24), (48, 84), 9, PALE)
    stroke(p, (28, 36), (68, 36), 8, PALE)
    p.fill([(48 + 36 * math.cos(t), 50 + 38 * math.sin(t)) for t in [0.12 + i * (math.pi - 0.24) / 20 for i in range(21)]] +
           [(48 + 26 * math.cos(t), 48 + 28 * math.sin(t)) for t in [math.pi - 0.12 - i * (math.pi - 0.24) / 20
                                                                     for i in range(21)]], PALE)
    for x, a in ((12, 1), (84, -1)):
        p.fill([(x - 8 * a, 58), (x, 40), (x + 16 * a, 56)], PALE)


def skull(p):
    p.fill(curved([(14, 42), (48, 6), (82, 42), (76, 62), (66, 66), (66, 86), (30, 86), (30, 66), (20, 62)],
                  (0.22, 0.22, 0.05, 0, 0, 0, 0, 0, 0.05)), PALE)
    for x in (33, 63):
        disc(p, x, 44, 9.5, shade(PALE, 0.25))
    p.fill([(48, 52), (54, 64), (42, 64)], shade(PALE, 0.25))
    for x in (40, 48, 56):
        stroke(p, (x, 74), (x, 87), 2.4, shade(PALE, 0.3))


def cog(p):
    for a in range(8):
        stroke(p, (48, 48), (48 + 42 * math.cos(a * math.pi / 4), 48 + 42 * math.sin(a * math.pi / 4)), 15, PALE)
    disc(p, 48, 48, 31, PALE)
    disc(p, 48, 48, 13, shade(PALE, 0.3))


def diamond(p):
    p.fill([(48, 6), (82, 48), (48, 90), (14, 48)], PALE)
    p.fill([(48, 6), (48, 90), (14, 48)], shade(PALE, 0.84), True)


# The order must be that of the texts `controls-emblem-logo0`, `controls-emblem-logo1` and so on.
SIGNS = [lambda p: spikes(p, 5, 43, 18), sun, moon, castle, horse, queen, swords, pennant, anchor, skull, cog, diamond,
         lambda p: spikes(p, 4, 44, 13)]
EMBLEMS = {**{f'Shape{i}': flat(shape(points)) for i, points in enumerate(SHAPES)}, **{f'Sign{i}': flat(sign) for i,
        sign in enumerate(SIGNS)}}


def leaf(p, x, y, angle, size, color):
    c, s = math.cos(angle), math.sin(angle)
    at = lambda f, l: (x + f * c - l * s, y + f * s + l * c)
    half = [(0, 0), (0.3, 0.2), (0.65, 0.2), (1, 0)]
    p.fill([at(f * size, l * size) for f, l in half] + [at(f * size, -l * size) for f, l in reversed(half[1:-1])], color)


def blade(p, a, b, wide, color):
    length = math.dist(a, b)
    dx, dy = (b[0] - a[0]) / length, (b[1] - a[1]) / length
    at = lambda f, l: (a[0] + f * dx - l * dy, a[1] + f * dy + l * dx)
    p.fill([at(0.18 * length, wide), at(0.9 * length, wide * 0.8), b, at(0.9 * length, -wide * 0.8), at(0.18 * length, -wide)],
           color)
    p.fill([at(0.18 * length, 0), at(0.9 * length, 0), b, at(0.9 * length, -wide * 0.8), at(0.18 * length, -wide)],
           shade(color, 0.82), True)
    p.fill([at(0.13 * length, 4 * wide), at(0.18 * length, 4 * wide), at(0.18 * length, -4 * wide), at(0.13 * length, -4 * wide)],
           GOLD)
    stroke(p, a, at(0.14 * length, 0), 2 * wide, (112, 74, 50))
    disc(p, *a, 1.5 * wide, GOLD)


SHIELD = curved([(26, 24), (48, 18), (70, 24), (68, 52), (48, 76), (28, 52)], (0.06, 0.06, 0.04, 0.1, 0.1, 0.04))


def arms(p, color):
    p.fill(SHIELD, (214, 176, 84) if color != STEEL else (120, 124, 130))
    inner = [(48 + (x - 48) * 0.84, 47 + (y - 47) * 0.84) for x, y in SHIELD]
    p.fill(inner, color)
    p.fill([(max(x, 48), y) for x, y in inner], shade(color, 0.78), True)


def victory(p):
    for side in (-1, 1):
        for i in range(11):
            t = math.pi / 2 + side * (0.22 + i * 0.235)
            x, y = 48 + 39 * math.cos(t), 49 + 39 * math.sin(t)
            for lean, color in ((0.55, (190, 146, 52)), (-0.5, (232, 190, 84))):
                leaf(p, x, y, t + side * (math.pi / 2 + lean * 0.9), 13 - 0.3 * i, color)
    blade(p, (20, 80), (78, 12), 3.2, (214, 222, 230))
    blade(p, (76, 80), (18, 12), 3.2, (214, 222, 230))
    arms(p, (64, 108, 160))
    p.fill(star_at(48, 45, 15, 6.3), (250, 210, 96))
    p.fill([(22, 84), (74, 84), (82, 95), (66, 92), (30, 92), (14, 95)], (176, 54, 48))
