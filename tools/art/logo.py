"""The logo of the game: golden letters with bevelled edges, a star and wings."""
import numpy as np

from .clay import polygon
from .faces import star
from .paint import smaller
from .solid import light

WIDTH, HEIGHT, FINE = 960, 330, 2

# The outlines of the letters. x is relative to the left edge of the letter, and y points up. The second value is the width.
V = [(0, 1), (0.31, 1), (0.475, 0.42), (0.64, 1), (0.95, 1), (0.63, 0), (0.32, 0)]
A = [(x, 1 - y) for x, y in V]
A_BAR = [(0.2, 0.16), (0.28, 0.37), (0.67, 0.37), (0.75, 0.16)]
N = [(0, 0), (0, 1), (0.27, 1), (0.53, 0.5), (0.53, 1), (0.8, 1), (0.8, 0), (0.55, 0), (0.27, 0.54), (0.27, 0)]
T = [(0, 1), (0.8, 1), (0.8, 0.73), (0.54, 0.73), (0.54, 0), (0.26, 0), (0.26, 0.73), (0, 0.73)]
R = [(0, 0), (0, 1), (0.6, 1), (0.78, 0.84), (0.78, 0.5), (0.64, 0.37), (0.83, 0), (0.52, 0), (0.37, 0.33), (0.27, 0.33),
     (0.27, 0)]
R_HOLE = [(0.27, 0.56), (0.27, 0.77), (0.47, 0.77), (0.51, 0.73), (0.51, 0.6), (0.47, 0.56)]
E = [(0, 0), (0, 1), (0.72, 1), (0.64, 0.76), (0.27, 0.76), (0.27, 0.62), (0.6, 0.62), (0.54, 0.4), (0.27, 0.4), (0.27, 0.25),
     (0.66, 0.25), (0.74, 0)]
L = [(0, 0), (0, 1), (0.27, 1), (0.27, 0.26), (0.62, 0.26), (0.72, 0)]


def letters(x, y):
    """Returns the distance to the letters. They get larger towards both ends of the word."""
    grown = 1 + 0.11 * np.abs(x / 2.95) ** 1.6
    y = (y - 0.5) / grown + 0.5
    found, at = np.full(x.shape, 9.0), -2.94
    for outline, hole, near in ((V, None, -0.13), (A, None, 0.0), (N, None, 0.05), (T, None, 0.05), (R, R_HOLE, 0.06),
                                (E, None, 0.06), (L, None, 0)):
        each = polygon(x, y, [(px + at, py) for px, py in outline])
        if hole:
            each = np.maximum(each, -polygon(x, y, [(px + at, py) for px, py in hole]))
        if outline is A:
            each = np.minimum(each, polygon(x, y, [(px + at, py) for px, py in A_BAR]))
        found = np.minimum(found, each)
        at += max(px for px, _ in outline) + near
    return found * grown


def bevelled(distance, step, deep, wide):
    """Returns the slope of an edge that is `wide` and of the flat face behind it."""
    high = deep * np.sqrt(np.clip(1 - np.clip(1 + distance / wide, 0, 1) ** 2, 0, 1))
    dy, dx = np.gradient(high, step)
    normal = np.stack([-dx, dy, np.ones_like(dx)], -1)
    return normal / np.linalg.norm(normal, axis=-1, keepdims=True)


def logo():
    unit = WIDTH / 6.5
    x = (np.arange(WIDTH * FINE) + 0.5) / FINE / unit - 3.25
    y = 1.78 - (np.arange(HEIGHT * FINE) + 0.5) / FINE / unit
    x, y = np.meshgrid(x, y)
    step = 1 / unit / FINE
    whole = np.zeros(x.shape + (4,))

    def paint(distance, color, soft=0.008, strength=1.0):
        share = np.clip(0.5 - distance / soft, 0, 1)[..., None] * strength
        alpha = share + whole[..., 3:] * (1 - share)
        whole[..., :3] = (color * share + whole[..., :3] * whole[..., 3:] * (1 - share)) / np.maximum(alpha, 1e-6)
        whole[..., 3:] = alpha

    sun = np.array((-0.45, 0.7, 0.55)) / np.linalg.norm((-0.45, 0.7, 0.55))

    def metal(distance, high, low, deep=0.1, wide=0.07):
        """Shining metal, whose colour changes from top to bottom."""
        normal = bevelled(distance, step, deep, wide)
        facing = np.clip(normal @ sun, 0, 1)
        part = np.clip(y, 0, 1)[..., None]
        base = light(high) * part + light(low) * (1 - part)
        shine = facing ** 14
        return base * (0.28 + 1.15 * facing)[..., None] + light((255, 250, 220)) * (0.55 * shine *
                                                                                    (distance > -wide))[..., None]

    text = letters(x, y)
    lower = lambda down: np.roll(text, round(down / step), 0)
    paint(lower(0.12) - 0.1, light((0, 0, 0)), 0.2, 0.55)  # the shadow
    wings(x, y, paint, metal)
    for down in np.arange(0.13, 0, -0.012):
        paint(lower(down) - 0.05, light((70, 34, 14)) * (0.6 + 2 * (0.13 - down)))
    paint(text - 0.055, light((46, 22, 12)))
    gold = metal(text, (255, 226, 120), (236, 140, 30))
    # The sky is reflected in the upper half of the letters.
    gold = gold + light((255, 240, 190)) * (0.35 * np.clip((y - 0.53 - 0.05 * np.sin(x * 2)) / 0.01, 0, 1) *
                                            np.clip(1.25 - y, 0, 1) * (text < -0.055))[..., None]
    paint(text, gold)
    whole[..., :3] = np.clip(whole[..., :3], 0, 1) ** (1 / 2.2)
    return smaller(whole * 255, FINE)


def wings(x, y, paint, metal):
    """A star on a shield above the letters, between two wings."""
    a, up = np.abs(x), y - 1.3
    for i, (long, high) in enumerate(((1.5, 0.3), (1.3, 0.13), (1.06, -0.03))):
        tip, root = np.array((long, high + 0.1)), np.array((0.2, high * 0.45 - 0.05))
        feather = polygon(a, up, [(root[0], root[1] + 0.08), (tip[0], tip[1]), (tip[0] - 0.12, tip[1] - 0.1),
                                  (root[0], root[1] - 0.07)])
        paint(feather - 0.035, light((30, 22, 24)))
        paint(feather, metal(feather, (236, 242, 250), (150, 168, 196), 0.08, 0.05))
    shield = polygon(x, up, [(-0.36, 0.34), (0, 0.42), (0.36, 0.34), (0.33, -0.12), (0, -0.42), (-0.33, -0.12)])
    paint(shield - 0.045, light((46, 22, 12)))
    paint(shield, metal(shield, (255, 214, 110), (226, 140, 40), 0.1, 0.06))
    paint(shield + 0.07, metal(shield + 0.07, (66, 128, 222), (34, 74, 160), 0.05, 0.05))
    badge = star(x, up - 0.02, 0.25)
    paint(badge - 0.02, light((30, 30, 60)))
    paint(badge, metal(badge, (255, 236, 150), (250, 180, 60), 0.1, 0.07))
