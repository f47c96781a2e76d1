"""Draws the main resources and locks. They have the same light and material as the prizes, see `prizes.py`."""
import functools
import math

import numpy as np

from .clay import both, box, cut, length, turned
from .faces import star
from .prizes import Coin, Prize, along, show
from .solid import light

LIES = ((1, 2), math.pi / 2)  # turns a coin so that its star is on the upper side


class Credits(Prize):
    """Stacks of coins, and a large coin that leans against them."""
    tones = Coin.tones
    # The values are the size of each coin, its place and the angles by which it is turned.
    coins = ([(0.72, (-0.56 + 0.05 * math.sin(2.3 * i), 0.13 + 0.245 * i, -0.6), ((0, 2), 0.7 * i), LIES) for i in range(7)] +
             [(0.72, (0.74 + 0.05 * math.sin(2.3 * i), 0.13 + 0.245 * i, -0.45), ((0, 2), 0.9 * i), LIES) for i in range(4)] +
             [(1.0, (0.1, 0.86, 0.6), ((0, 1), -0.16), ((1, 2), -0.36), ((0, 2), -0.22))])

    def parts(self, p):
        found = {'coin': np.full(p.shape[1], 9.0), 'star': np.full(p.shape[1], 9.0)}
        for size, spot, *turns in self.coins:
            for name, distance in Coin(*turns).parts((p - np.array(spot)[:, None]) / size).items():
                found[name] = np.minimum(found[name], distance * size)
        return found


class Uranium(Prize):
    """Glowing rods in steel containers. The largest one has the sign for radiation."""
    tones = {'steel': ((136, 150, 176), 0.75), 'rod': ((16, 150, 44), 0.9), 'sign': ((8, 44, 24), 0.3)}
    rods = ((1.0, 0.0, 0.45), (0.74, -0.98, -0.25), (0.74, 0.98, -0.25))

    def parts(self, p):
        found = {name: np.full(p.shape[1], 9.0) for name in self.tones}
        for size, x, z in self.rods:
            q = (p - np.array((x, 0, z))[:, None]) / size
            far, y = length(q[0], q[2]), q[1]
            tube = lambda r, low, high, soft: both(far - r, np.abs(y - (low + high) / 2) - (high - low) / 2, soft)
            rims = np.minimum.reduce([tube(0.74, 0, 0.4, 0.1), tube(0.74, 1.6, 2.0, 0.1), tube(0.4, 1.9, 2.16, 0.08)])
            found['steel'] = np.minimum(found['steel'], rims * size)
            found['rod'] = np.minimum(found['rod'], tube(0.64, 0.2, 1.8, 0.05) * size)
            if size == 1:
                u, v = q[0], y - 1.0
                away, turn = length(u, v), np.arctan2(u, v)
                blade = np.abs((turn + math.pi / 3) % (2 * math.pi / 3) - math.pi / 3) - math.pi / 6
                sign = np.minimum(away - 0.09, np.maximum.reduce([away - 0.44, 0.16 - away, blade * away]))
                found['sign'] = np.maximum.reduce([sign, far - 0.66, -q[2]])
        return found

    def paint(self, name, p, color, glow, here):
        if name == 'rod':
            glow[here] = light((90, 255, 70)) * (0.04 + 0.4 * np.clip(1 - 1.3 * np.abs(p[1] - 0.9), 0, 1) ** 1.5)[:, None]


class Titanite(Prize):
    """Blue crystals with clear facets."""
    tones = {'crystal': ((20, 104, 255), 0.95)}
    # The values are the size of each crystal, its place and how it leans to the right and to the viewer.
    crystals = ((1.0, (0.0, 0.0, 0.0), 0.04, 0.0, 0.2), (0.7, (-0.62, 0.0, 0.18), -0.42, 0.12, 0.5), (0.74, (0.64, 0.0, 0.1), 0.4, 0.05, 0.9),
                (0.46, (-0.22, 0.0, 0.72), -0.2, 0.42, 0.1), (0.42, (0.46, 0.0, 0.68), 0.32, 0.45, 0.7))

    @staticmethod
    def sides(p, crystal):
        """Returns the distances to the planes of all facets."""
        size, spot, right, near, turn = crystal
        x, y, z = along(p, spot, (((0, 1), -right), ((1, 2), near), ((0, 2), turn))) / size
        found = []
        for i in range(6):
            side = x * math.cos(i * math.pi / 3) + z * math.sin(i * math.pi / 3)
            found += [(side - 0.1 * y - 0.4) * 0.995, side * 0.86 + y * 0.51 - 1.34 - 0.05 * (i % 2)]
        return np.stack(found + [-y - 0.1]) * size

    def parts(self, p):
        return {'crystal': np.minimum.reduce([self.sides(p, each).max(0) for each in self.crystals])}

    def paint(self, name, p, color, glow, here):
        every = np.stack([np.sort(self.sides(p, each), 0)[-2:] for each in self.crystals])
        which = every[:, 1].argmin(0)
        facet = np.stack([self.sides(p, each).argmax(0) for each in self.crystals])[which, np.arange(p.shape[1])]
        edge = (every[:, 1] - every[:, 0])[which, np.arange(p.shape[1])]
        tone = np.array((0.05, 0.5, 0.3, 0.95, 0.1, 0.6, 0.35, 0.8, 0.0, 0.4, 0.2, 1.0, 0))[facet][:, None]
        color[here] = light((14, 70, 226)) * (1 - tone) + light((48, 168, 255)) * tone
        bright = np.clip(1 - edge / 0.035, 0, 1)[:, None]
        glow[here] = color[here] * (0.25 + 0.3 * tone) + light((150, 226, 255)) * 0.65 * bright


class Gold(Prize):
    """Three gold bars with a star."""
    tones = {'bar': ((255, 176, 30), 0.8), 'star': ((255, 222, 110), 0.7)}
    bars = ((-0.66, 0.0, 0.0), (0.66, 0.0, 0.0), (0.0, 0.79, 0.0))

    def parts(self, p):
        found = {name: np.full(p.shape[1], 9.0) for name in self.tones}
        q = turned(p, (0, 2), 0.62)
        for spot in self.bars:
            x, y, z = q - np.array(spot)[:, None]
            body = functools.reduce(lambda a, b: both(a, b, 0.07), (
                np.abs(x) * 0.96 + y * 0.28 - 0.61, np.abs(z) * 0.96 + y * 0.28 - 1.02, np.abs(y - 0.39) - 0.39))
            hollow = box((x, y, z), (0, 0.82, 0), (0.31, 0.09, 0.68), 0.04)
            found['bar'] = np.minimum(found['bar'], cut(body, hollow, 0.03))
            found['star'] = np.minimum(found['star'], both(star(x, z, 0.29) * 0.8, np.abs(y - 0.74) - 0.05, 0.02))
        return found


class Padlock(Prize):
    """A closed padlock with a steel hook."""
    tones = {'case': ((255, 170, 32), 0.6), 'hook': ((176, 190, 212), 0.8), 'hole': ((44, 30, 20), 0.2)}
    lifted = 0.0  # how far the hook is pulled out

    def parts(self, p):
        x, y, z = q = turned(p, (0, 2), 0.22)
        up = y - 1.5 - self.lifted
        hook = length(length(x, np.maximum(up, 0)) - 0.6, z) - 0.19
        # The left end of an open hook is above the case.
        hook = both(hook, np.where(x < 0, -0.35 if self.lifted else -0.9, -0.9) - up, 0.04)
        case = cut(box(q, (0, 0.7, 0), (1.06, 0.74, 0.44), 0.16), box(q, (0, 0.7, 0.5), (0.84, 0.52, 0.1), 0.04), 0.04)
        hole = np.minimum(length(x, y - 0.84) - 0.2, both(np.abs(x) - 0.1, np.abs(y - 0.58) - 0.26))
        return {'case': case, 'hook': hook, 'hole': both(hole, np.abs(z - 0.4) - 0.05)}


class OpenPadlock(Padlock):
    lifted = 0.45


@functools.cache
def place(kind):
    """Returns the middle of a resource in the picture, and half of its size."""
    seen = show(kind(), -2.5, 2.5, -1.5, 3.5, 16, 1)[..., 3] > 0
    rows, columns = (np.nonzero(seen.any(axis))[0] / 16 for axis in (1, 0))
    return (columns[0] + columns[-1]) / 2 - 2.5 + 0.03, 3.5 - (rows[0] + rows[-1]) / 2 - 0.03, max(np.ptp(columns), np.ptp(rows)) / 2 + 0.1


def icon(kind):
    @functools.cache
    def draw(size):
        x, y, half = place(kind)
        return show(kind(), x - half, x + half, y - half, y + half, size / 2 / half, 2)
    return draw


CREDITS, URANIUM, TITANITE, GOLD, LOCK, UNLOCKED = (
    icon(kind) for kind in (Credits, Uranium, Titanite, Gold, Padlock, OpenPadlock))
