"""Turns flat drawings into things with thick, round edges. Their light is the same as on the prizes, see `prizes.py`."""
import functools

import numpy as np

from .clay import both, length, polygon, turned
from .prizes import Prize, show
from .solid import light

UNIT = 40  # the size of a drawing is 96
TURNED = 0.3  # the angle by which things are turned, so that their sides are visible


class Carved(Prize):
    """The pieces of a drawing as thick plates. A piece that covers others is thicker than they are."""
    def __init__(self, draw):
        self.pieces = []
        draw(self)

    def fill(self, points, color, flat=False):
        points = (np.asarray(points, float) - 48) / UNIT * (1, -1)
        low, high = points.min(0), points.max(0)
        thick = max([0.16] + [piece[4] + 0.07 for piece in self.pieces if (piece[1] < high).all() and (low < piece[2]).all()])
        self.pieces.append((points, low, high, color, thick))

    def parts(self, p):
        x, y, z = turned(p, (0, 2), TURNED)
        found = {}
        for i, (points, low, high, _, thick) in enumerate(self.pieces):
            middle, half = (low + high) / 2, (high - low) / 2
            away = length(np.maximum(np.abs(x - middle[0]) - half[0], 0), np.maximum(np.abs(y - middle[1]) - half[1], 0))
            near = away < 0.2
            away[near] = (length(x[near] - middle[0], y[near] - middle[1]) - half[0] if len(points) == 40 else
                          polygon(x[near], y[near], points))
            found[i] = both(away, np.abs(z) - thick, min(0.11, 0.5 * half.min()))
        return found

    def color(self, p, found):
        near = np.argmin(np.stack(list(found.values())), 0)
        tones = np.array([light(np.clip(piece[3][:3], 0, 255)) for piece in self.pieces])[near]
        down = np.clip(0.5 - p[1] / 2, 0, 1)[:, None]
        return tones * (1.12 - 0.35 * down), np.full(p.shape[1], 0.65), np.full(p.shape[1], 0.15), tones * 0.08


def carved(draw):
    """Returns the function that draws an icon of any size. `draw` is a flat drawing."""
    @functools.cache
    def icon(size):
        half = 1.24
        return show(Carved(draw), -half, half, -half, half, size / 2 / half, 2, 0.22)
    return icon
