"""The tank of the title screen. It has been in use for a while: it carries gear, and its paint is worn and dusty."""
import math

import numpy as np

from . import heroes, troops
from .paint import shade
from .parts import RED
from .solid import NOWHERE, light, noise, scaled
from .toys import Toy

RUBBER, IRON, CANVAS, STRAP, CAN = (44, 45, 48), (92, 94, 98), (204, 190, 150), (74, 52, 36), (70, 112, 156)
GREEN, LEAVES = (84, 144, 74), (56, 106, 66)  # the evening sun makes its paint look warmer
DUST = light((176, 140, 100))
HATCH = -0.3  # how far the hatch is in front of the middle of the tank


class Evening(heroes.Sunset):
    """The light on the tank. The fire on its left side is strong."""
    shine, rim = (1.6, 1.22, 0.9), (5.5, 2.4, 0.8)


class Worn(Toy):
    """A vehicle with patches of another colour, seams between its plates, dust and worn edges. `paint` is its colour, and
    `patch` that of the patches. `seams` contains the axis, the place and the beginning of each seam."""
    paint, patch, seams = GREEN, GREEN, ()
    behind = -0.95, 0.05, 0.3  # there is the fire

    def color(self, p, found):
        color, gloss, soft, glow = super().color(p, found)
        f, left, up = p[[2, 0, 1]]
        base, patch = light(self.paint), light(self.patch)
        bright = color.sum(1) / base.sum()
        is_painted = np.abs(color - base * bright[:, None]).sum(1) < 0.04 * base.sum()
        spots = noise(f * 1.5 + 4, left * 1.5 + 7, up * 1.5) + 0.35 * noise(f * 4, left * 4, up * 4 + 3)
        share = np.clip((spots - 0.72) / 0.03, 0, 1) * is_painted
        color = color * (1 - share[:, None]) + patch * (bright * share)[:, None]
        for axis, at, start in self.seams:
            seam = (np.abs((f, left)[axis] - at) < 0.011) & (f > start) & is_painted
            color[seam] *= 0.42
        # The distance to the vehicle grows on all sides of an edge. It shrinks on all sides of a corner between two plates.
        e, parts = 0.028, lambda at: np.minimum.reduce(list(self.parts(at).values()))
        around = sum(parts(p + sign * e * way[:, None]) for way in np.eye(3) for sign in (1, -1)) / e
        rough = noise(f * 9, left * 9, up * 9)
        edge = np.clip(around - 0.34, 0, 0.5) * (0.7 + 0.9 * rough) * is_painted
        color = color * (1 + 1.5 * edge[:, None]) + 0.16 * edge[:, None]
        dirt = np.clip(-around * 0.7, 0, 0.55)
        color = color * (1 - dirt[:, None])
        dust = np.clip((0.6 - up) * 0.25, 0, 0.1) * (0.55 + 0.7 * rough) * (glow.sum(1) == 0)
        return color * (1 - dust[:, None]) + DUST * 0.7 * dust[:, None], gloss, soft, glow


def roll(b, a, c, r, color=CANVAS):
    """A rolled canvas between two points, with two straps."""
    a, c = np.array(a), np.array(c)
    b.tube(a, c, r, color)
    for part in (0.22, 0.78):
        middle, half = a + (c - a) * part, (c - a) / np.linalg.norm(c - a) * 0.035
        b.tube(middle - half, middle + half, r * 1.12, STRAP)


def can(b, x, y, z, color=CAN):
    """A fuel can with a cap."""
    along, across = 0.2, 0.13
    b.block(x, y, along, across, z, 0.28, color)
    b.block(x + along * 0.25, y + across * 0.25, along * 0.5, across * 0.5, z + 0.28, 0.05, shade(color, 0.6))


def ring(b, x, y, z):
    """A rubber ring around a lamp at the front of a vehicle."""
    r, count = 0.115, 8
    points = [(x, y + r * math.cos(turn), z + r * math.sin(turn)) for turn in np.arange(count + 1) * 2 * math.pi / count]
    for a, c in zip(points, points[1:]):
        b.tube(a, c, 0.024, RUBBER)


def tank(b):
    far = lambda d: (0.5 + d * math.cos(0.55), 1.06 + d * math.sin(0.55))
    troops.tank(b, GREEN, aim=[far(1.75), far(1.7), far(1.9)])
    at = lambda d, y=0.0: (far(d)[0], y, far(d)[1])
    b.tube(at(1.9), at(1.92), 0.066, RUBBER)
    b.tube(at(0.1), at(0.34), 0.17, shade(GREEN, 0.9), 0.13)
    b.tube(at(0.86), at(1.12), 0.105, shade(GREEN, 0.9))
    for d in (1.28, 1.38):
        b.tube(at(d), at(d + 0.045), 0.088, (232, 224, 200))
    # spare links of the tracks on the sloping plate in front
    slope = lambda s, up: (1.5 - 0.45 * s + 0.47 * up, 0.56 + 0.24 * s + 0.88 * up)
    for i in range(4):
        troops.body(b, [slope(0.3, 0), slope(0.3, 0.07), slope(0.72, 0.07), slope(0.72, 0)], -0.42 + i * 0.22, 0.18, IRON)
        troops.body(b, [slope(0.42, 0), slope(0.42, 0.12), slope(0.6, 0.12), slope(0.6, 0)], -0.36 + i * 0.22, 0.06, RUBBER)
    for y in (-0.6, 0.6):
        ring(b, 1.24, y, 0.77)
    for y in (-0.4, 0.4):
        b.tube((1.36, y - 0.06, 0.47), (1.52, y - 0.06, 0.44), 0.035, RED)
        b.tube((1.36, y + 0.06, 0.47), (1.52, y + 0.06, 0.44), 0.035, RED)
        b.tube((1.52, y - 0.08, 0.44), (1.52, y + 0.08, 0.44), 0.04, RED)
    # gear above the tracks
    for y in (-0.78, 0.78):
        roll(b, (0.28, y, 0.79), (0.92, y, 0.79), 0.1)
        b.block(-0.36, y - 0.16, 0.5, 0.32, 0.68, 0.2, shade(GREEN, 0.82))
        can(b, -0.64, y - 0.1, 0.68)
        can(b, -0.92, y - 0.1, 0.68, RED if y > 0 else CAN)
    # smoke launchers, the frame of the hatch, and baggage behind the turret
    for y in (-1, 1):
        for i in range(3):
            x, side, z = 0.5 - i * 0.13, y * (0.42 + 0.11 * i), 1.13
            b.tube((x, side, z), (x + 0.15, side + y * 0.08, z + 0.09), 0.052, IRON)
            b.tube((x + 0.15, side + y * 0.08, z + 0.09), (x + 0.156, side + y * 0.083, z + 0.094), 0.036, RUBBER)
    # An open hatch for the commander.
    b.round(HATCH, 0, 0.36, 1.26, 0.18, shade(GREEN, 0.92))
    b.round(HATCH, 0, 0.31, 1.44, 0.02, (26, 26, 30))
    b.tube((-0.77, 0, 1.6), (-0.83, 0, 1.62), 0.32, shade(GREEN, 0.85))
    for y in (-0.1, 0.12):
        b.block(0.14, y - 0.06, 0.1, 0.14, 1.28, 0.07, RUBBER)
    roll(b, (-1.2, -0.5, 1.32), (-1.2, 0.5, 1.32), 0.13)
    b.block(-1.32, -0.46, 0.26, 0.92, 0.95, 0.26, shade(CANVAS, 0.8))


def hatch(x, y, size):
    """Returns the middle of the tank's open hatch."""
    return x, y + HATCH * size, 1.46 * size


def park(scene, x, y, size, is_visible=True):
    """Puts the tank into a scene, or only its shadow. It looks towards the lower left."""
    model, spot, order = troops.Model(), np.array((x, y, 0.0)), (1, 0, 2)  # the mirror image
    tank(model)
    bodies = []
    for body, _, low in model.bodies:
        bodies.append(scaled(body, size, order))
        bodies[-1].move(spot)
        scene.ghost(bodies[-1], low * size)
    if is_visible:
        toy = Worn(model.pieces, bodies, spot, size, order, Evening)
        toy.paint, toy.patch, toy.seams = GREEN, LEAVES, [(0, -0.72, -9), (0, 0.98, -9), (1, 0.0, 1.0)]
        scene.bodies.append((toy, toy.look, NOWHERE))
