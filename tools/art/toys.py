"""Draws vehicles and machines with round edges, like toys. They are built from the same bodies as buildings, see `solid.py`."""
import copy
import functools

import numpy as np

from . import clay
from .clay import Figure, ball, both, length, polygon
from .solid import NOWHERE, UP, Ball, Face, Solid, plain

ROUND = 0.05  # the width of the rounded edges


class Showroom(clay.Lamps):
    """The light on things. Their colours are strong, because there is little light from behind."""
    shine, sky, floor, rim = (1.85, 1.62, 1.28), (0.34, 0.38, 0.46), (0.2, 0.17, 0.14), (0.3, 0.32, 0.36)


class Plate:
    """A polygon that is moved along `way`."""
    def __init__(self, points, way):
        points, way = np.asarray(points, float), np.asarray(way, float)
        keep = [i for i in range(len(points)) if np.linalg.norm(points[i] - points[i - 1]) > 1e-6]
        points = points[keep]
        normal = np.cross(points[1] - points[0], points[2] - points[0])
        self.normal = normal / (np.linalg.norm(normal) or 1)
        if self.normal @ way < 0:
            self.normal = -self.normal
        self.high, self.way, self.start = self.normal @ way, way, points[0]
        side = (points[1] - points[0]) / np.linalg.norm(points[1] - points[0])
        self.axes = np.stack([side, np.cross(self.normal, side)])
        self.flat = (points - points[0]) @ self.axes.T
        turns = [np.cross(b - a, c - b) for a, b, c in zip(self.flat, np.roll(self.flat, -1, 0), np.roll(self.flat, -2, 0))]
        self.is_convex = min(turns) > -1e-9 or max(turns) < 1e-9
        if sum(turns) < 0:
            self.flat = self.flat[::-1]
        self.soft = min(ROUND, 0.3 * self.high, 0.12 * np.ptp(self.flat, 0).min())

    def distance(self, p):
        off = p - self.start[:, None]
        up = self.normal @ off
        off = off - self.way[:, None] * (up / self.high)
        x, y = self.axes @ off
        if self.is_convex:
            found = functools.reduce(lambda a, b: both(a, b, self.soft), (
                ((x - ax) * (by - ay) - (y - ay) * (bx - ax)) / np.hypot(bx - ax, by - ay)
                for (ax, ay), (bx, by) in zip(self.flat, np.roll(self.flat, -1, 0))))
        else:
            found = polygon(x, y, self.flat)
        return both(found, np.abs(up - self.high / 2) - self.high / 2, self.soft)


def distance_to(body):
    """Returns a function that returns the distance to a body."""
    if isinstance(body, Face):
        return Plate(body.points - 0.008 * body.normal, 0.016 * body.normal).distance
    if isinstance(body, Ball):
        whole = lambda p: ball(p, body.centre, tuple(body.radii))
        return whole if body.above == -np.inf else lambda p: both(whole(p), body.above - p[2], 0.02)
    way = body.b - body.a
    long = np.linalg.norm(way) or 1e-6
    axis, lean = way / long, (body.end - body.radius) / long
    soft = min(0.6 * ROUND, 0.3 * long, 0.4 * max(body.radius, body.end))

    def tube(p):
        off = p - body.a[:, None]
        along = axis @ off
        away = length(*(off - axis[:, None] * along))
        side = (away - body.radius - lean * along) / np.sqrt(1 + lean * lean)
        return both(side, np.abs(along - long / 2) - long / 2, soft)
    return tube


class Toy(Figure):
    """Everything in a scene that has round edges. The values of `pieces` are: the function that returns the distance, the
    material, and a ball around the piece. `order` are the numbers of the axes. [1, 0, 2] shows the mirror image."""
    def __init__(self, pieces, bodies, spot=(0, 0, 0), size=1.0, order=(0, 1, 2), lamps=Showroom):
        self.pieces, self.bodies, self.spot, self.size, self.lamps = pieces, bodies, np.array(spot), size, lamps
        self.axes, self.shape, self.above, self.below = np.eye(3)[[order[i] for i in (1, 2, 0)]], self, 0.05, 0.4

    def parts(self, p):
        p, found = p[[2, 0, 1]], {}
        for i, (distance, _, centre, radius) in enumerate(self.pieces):
            # It is enough to know roughly how far away a piece is if it isn't near.
            far = length(*(p - centre[:, None])) - radius
            near = far < 0.5
            far[near] = distance(p[:, near])
            found[i] = far
        return found

    def color(self, p, found):
        near = np.argmin(np.stack(list(found.values())), 0)
        color, glow, places = np.zeros((len(near), 3)), np.zeros((len(near), 3)), p[[2, 0, 1]].T
        for i in np.unique(near):
            here = near == i
            color[here], glow[here] = self.pieces[i][1](places[here], np.tile(UP, (here.sum(), 1)))
        return color, np.full(len(near), 0.3), np.zeros(len(near)), glow

    def move(self, by):
        pass

    def corners(self):
        return np.array([corner for body in self.bodies for corner in body.corners()])

    def ends(self, ways):
        return [end for body in self.bodies for end in body.ends(ways)]


class Workshop(Solid):
    """Gives round edges to all bodies. With `melts`, neighbouring bodies run into each other over this distance."""
    melts, lamps = 0.0, Showroom

    def __init__(self, *size):
        super().__init__(*size)
        self.pieces = []

    def add(self, body, look, low):
        self.ghost(body, low)
        # `turn` turns the bodies and the whole toy. The toy uses copies of the bodies, so that it isn't turned twice.
        self.keep(distance_to(copy.copy(body)), look, body.corners())

    def keep(self, distance, look, corners):
        corners = np.asarray(corners)
        centre = (corners.min(0) + corners.max(0)) / 2
        self.pieces.append((distance, look if callable(look) else plain(look), centre,
                            np.linalg.norm(corners - centre, axis=1).max()))

    def form(self, distance, look, centre, radii, turn=0.0):
        """Adds a body of any form. `distance` returns the distance to it from points that are given by their positions
        forward, to the left and up. `centre` and `radii` describe a ball that is about as large."""
        c, s = np.cos(turn), np.sin(turn)
        f, left, up = centre
        around = Ball((f * c - left * s, f * s + left * c, up), radii)
        self.ghost(around, up - np.max(radii))
        x, y, z = self.place
        self.keep(lambda p: distance(np.stack([(p[0] - x) * c + (p[1] - y) * s, (p[1] - y) * c - (p[0] - x) * s, p[2] - z])),
                  look, around.corners())

    def prism(self, points, way, look, low=None):
        points, way = np.asarray(points, float), np.asarray(way, float)
        if low is None:
            low = min(points[:, 2].min(), (points + way)[:, 2].min())
        sides = [Face(points), Face(points + way), *(Face([a, b, b + way, a + way]) for a,
                                                     b in zip(points, np.roll(points, -1, 0)))]
        for side in sides:
            self.ghost(side, low)
        points = points + self.place
        self.keep(Plate(points, way).distance, look, np.concatenate([points, points + way]))

    def finish(self):
        """Creates the toy from its pieces."""
        if self.pieces:
            toy = Toy(self.pieces, [body for body, _, _ in self.bodies], lamps=self.lamps)
            toy.melts = self.melts
            self.bodies.append((toy, toy.look, NOWHERE))
            self.pieces = []

    def turn(self, quarters):
        """Turns everything to the left by this number of quarter turns. Call this after all pieces have been added."""
        self.finish()
        way = np.linalg.matrix_power(np.array([(0, 1, 0), (-1, 0, 0), (0, 0, 1)]), quarters)
        for body, _, _ in self.bodies:
            body.turn(way)

    def pixels(self):
        self.finish()
        return super().pixels()
