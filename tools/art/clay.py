"""Draws smooth figures by ray marching. A figure is described by the distance of any point to its parts. x points to the
right, y points up and z points to the viewer."""
import functools

import numpy as np

from .solid import SEEN, SUN, UP, Body, light


BLOCK = 8  # the number of rays along each side of a block
CHUNK = 8192  # the number of points whose distances are calculated at once


def length(x, y, z=0.0):
    return np.sqrt(x * x + y * y + z * z)


def ball(p, centre, radii):
    """Returns the approximate distance to an ellipsoid."""
    x, y, z = (p[i] - centre[i] for i in range(3))
    a, b, c = (radii,) * 3 if np.isscalar(radii) else radii
    near = length(x / a, y / b, z / c)
    steep = length(x / a ** 2, y / b ** 2, z / c ** 2)
    return near * (near - 1) / np.maximum(steep, 1e-6)


def limb(p, a, b, r, end=None):
    """Returns the distance to a rod with round ends. `end` is its radius at `b`."""
    end = r if end is None else end
    way = [b[i] - a[i] for i in range(len(a))]
    off = [p[i] - a[i] for i in range(len(a))]
    part = np.clip(sum(o * w for o, w in zip(off, way)) / sum(w * w for w in way), 0, 1)
    return length(*(o - w * part for o, w in zip(off, way))) - (r + (end - r) * part)


def rope(p, points, r, end=None):
    """Returns the distance to a rod that leads through these points. It also works with flat points."""
    end, found = r if end is None else end, 9.0
    for i, (a, b) in enumerate(zip(points, points[1:])):
        radius = lambda j: r + (end - r) * j / (len(points) - 1)
        found = np.minimum(found, limb(p, a, b, radius(i), radius(i + 1)))
    return found


def curve(points, count=8):
    """Returns points on a smooth line through the first and the last of these points."""
    points = [np.asarray(each, float) for each in points]
    found = []
    for i in range(count + 1):
        line = points
        while len(line) > 1:
            line = [a + (b - a) * i / count for a, b in zip(line, line[1:])]
        found.append(line[0])
    return found


def polygon(x, y, points):
    """Returns the distance to a flat polygon. It is negative inside."""
    found, inside = np.full(x.shape, np.inf), np.zeros(x.shape, bool)
    for (ax, ay), (bx, by) in zip(points, np.roll(points, -1, 0)):
        dx, dy = bx - ax, by - ay
        part = np.clip(((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy), 0, 1)
        found = np.minimum(found, length(x - ax - part * dx, y - ay - part * dy))
        if ay != by:
            inside ^= ((ay <= y) != (by <= y)) & (x < ax + (y - ay) * dx / dy)
    return np.where(inside, -found, found)


def box(p, centre, half, soft=0.05):
    x, y, z = (np.abs(p[i] - centre[i]) - half[i] + soft for i in range(3))
    return length(np.maximum(x, 0), np.maximum(y, 0), np.maximum(z, 0)) + np.minimum(np.maximum(np.maximum(x, y), z), 0) - soft


def join(a, b, soft):
    """Returns the distance to two bodies that melt into each other."""
    part = np.clip(0.5 + 0.5 * (b - a) / soft, 0, 1)
    return b + (a - b) * part - soft * part * (1 - part)


def both(a, b, soft=0.02):
    """Returns the distance to what two bodies have in common."""
    return -join(-a, -b, soft)


def cut(a, b, soft=0.02):
    """Returns the distance to the body `a` without `b`."""
    return -join(-a, b, soft)


def turned(p, axes, angle):
    """Turns points around an axis. `axes` are the numbers of the other two axes."""
    c, s = np.cos(angle), np.sin(angle)
    a, b = axes
    found = [p[0], p[1], p[2]]
    found[a], found[b] = p[a] * c - p[b] * s, p[a] * s + p[b] * c
    return np.stack(found)


class Lamps:
    """The light on a figure: the direction and the colour of the sun, the light of the sky, and the light from behind."""
    sun, shine = (-0.5, 0.62, 0.6), (1.62, 1.46, 1.24)
    sky, floor = (0.5, 0.56, 0.66), (0.2, 0.17, 0.15)
    back, rim = (0.75, 0.35, -0.5), (0.75, 0.95, 1.25)
    front = (0.0, 0.0, 0.0)  # the light from the direction of the viewer
    warmth = 0.14  # how red the skin is at the edge of the shadow


class Daylight(Lamps):
    """The light on the troops."""
    shine, sky, floor, rim = (1.5, 1.33, 1.08), (0.54, 0.6, 0.72), (0.26, 0.24, 0.2), (0.85, 0.95, 1.1)


def approach(distance, starts, way, wide, far):
    """Returns how far all rays around each of these can go before they are near the figure. `wide` is the distance to
    the rays that are farthest from it."""
    reached, open_ = np.zeros(starts.shape[1]), np.arange(starts.shape[1])
    for _ in range(70):
        step = distance(starts[:, open_] + way[:, None] * reached[open_]) - wide
        reached[open_] += np.maximum(step, 0) * 0.85
        open_ = open_[(step > 0.01) & (reached[open_] < far)]
        if not open_.size:
            break
    return reached


def meet(distance, starts, way, far):
    """Returns how far each point of a picture is from the figure, and for which points the figure is visible. `way` is the
    direction in which the viewer looks."""
    # Blocks of rays go most of the way together.
    _, high, across = starts.shape
    rows, columns = (np.minimum(np.arange(0, size, BLOCK) + BLOCK // 2, size - 1) for size in (high, across))
    wide = BLOCK * 0.75 * np.linalg.norm(starts[:, 0, 1] - starts[:, 0, 0])
    near = approach(distance, starts[:, rows[:, None], columns].reshape(3, -1), way, wide, far).reshape(len(rows), -1)
    reached = np.repeat(np.repeat(near, BLOCK, 0), BLOCK, 1)[:high, :across].ravel()
    starts = starts.reshape(3, -1)
    met, open_ = np.zeros(len(reached), bool), np.nonzero(reached < far)[0]
    for _ in range(70):
        if not open_.size:
            break
        step = distance(starts[:, open_] + way[:, None] * reached[open_])
        reached[open_] += step * 0.85
        hit = step < 0.0025
        met[open_[hit]] = True
        open_ = open_[~hit & (reached[open_] < far)]
    if open_.size:
        met[open_[distance(starts[:, open_] + way[:, None] * reached[open_]) < 0.03]] = True
    return reached, met


def nearest(figure):
    """Returns the function for the distance to a figure. The parts of a figure with `melts` run into each other."""
    if getattr(figure, 'melts', 0):
        whole = lambda p: functools.reduce(lambda a, b: join(a, b, figure.melts), figure.parts(p).values())
    else:
        whole = lambda p: np.minimum.reduce(list(figure.parts(p).values()))
    # Few points at a time fit into the cache of the processor.
    return lambda p: np.concatenate([whole(p[:, i:i + CHUNK]) for i in range(0, max(p.shape[1], 1), CHUNK)])


def within(p, centre, radius, draw):
    """Returns the distances to parts that lie inside a ball. `draw` returns them by name. It is only called for points near
    the ball, which saves time."""
    far = length(*(p - np.array(centre, float)[:, None])) - radius
    near = far < 0.3
    found = draw(p[:, near])
    result = {}
    for name, distance in found.items():
        result[name] = far.copy()
        result[name][near] = distance
    return result


def show(figure, starts, way, lamps=Lamps, far=6.0):
    """Draws a figure. `starts` are the points of a picture in front of it. Returns the light from each point that is part
    of the figure, and which points these are."""
    way = np.asarray(way, float)
    reached, met = meet(nearest(figure), starts, way, far)
    return shine(figure, starts.reshape(3, -1)[:, met] + way[:, None] * reached[met], way, lamps), met


def shine(figure, p, way, lamps):
    """Returns the light from these points of a figure. `figure.parts` returns the distance to each part, and
    `figure.color` returns the colours, the gloss, how much light passes through, and the light of lamps."""
    distance = nearest(figure)
    color, gloss, soft, glow = figure.color(p, figure.parts(p))
    e = 0.005
    normal = np.stack([distance(p + np.array(d)[:, None] * e) - distance(p - np.array(d)[:, None] * e)
                       for d in ((1, 0, 0), (0, 1, 0), (0, 0, 1))])
    normal /= np.maximum(np.linalg.norm(normal, axis=0), 1e-6)
    sun, back = (np.array(w) / np.linalg.norm(w) for w in (lamps.sun, lamps.back))
    sky = np.ones(p.shape[1])
    for reach, weight in ((0.05, 0.9), (0.12, 0.8), (0.25, 0.55), (0.45, 0.35)):
        sky -= (reach - distance(p + normal * reach)) * weight
    sky = np.clip(sky, 0.15, 1)
    free, t = np.ones(p.shape[1]), np.full(p.shape[1], 0.05)
    for _ in range(16):
        near = distance(p + normal * 0.02 + sun[:, None] * t)
        free = np.minimum(free, 7 * near / t)
        t += np.clip(near, 0.03, 0.25)
    free = np.clip(free, 0, 1)
    facing = normal.T @ sun
    wrapped = np.clip((facing + 0.25 * soft) / (1 + 0.25 * soft), 0, 1)
    lit = (wrapped * (0.2 * soft + (1 - 0.2 * soft) * free))[:, None] * np.array(lamps.shine)
    lit += (soft * np.exp(-((facing - 0.02) / 0.22) ** 2) * lamps.warmth)[:, None] * np.array([1, 0.28, 0.16])
    up = 0.5 + 0.5 * normal[1]
    lit += (sky * up)[:, None] * np.array(lamps.sky) + (sky * (1 - up))[:, None] * np.array(lamps.floor)
    lit += (np.clip(-normal.T @ way, 0, 1) * sky)[:, None] * np.array(lamps.front)
    edge = np.clip(1 + normal.T @ way, 0, 1) ** 2 * np.clip(normal.T @ back + 0.3, 0, 1) * sky
    lit += (np.clip(normal.T @ back, 0, 1) * sky * 0.5)[:, None] * np.array(lamps.rim)
    half = sun - way
    half /= np.linalg.norm(half)
    shine = np.clip(normal.T @ half, 0, 1) ** np.where(gloss > 0.6, 80, 22) * gloss * free
    return glow + color * lit + shine[:, None] * np.array(lamps.shine) + (edge *
                                                                          (0.55 - 0.2 * soft))[:, None] * np.array(lamps.rim)


def mixed(color, other, share):
    """Paints `other` over a colour."""
    share = np.clip(share, 0, 1)[:, None]
    return color * (1 - share) + light(other) * share


class Figure(Body):
    """A figure `shape` that stands in a scene at `spot`. The rows of `axes` are its directions to the left, up and
    forward."""
    lamps, above, below = Daylight, 0, 0
    behind = 0.2, -0.9, 0.45  # the direction of the light from behind, in the scene

    def turn(self, way):
        self.spot, self.axes = self.spot @ way.T, self.axes @ way.T

    def to_shape(self, places):
        return np.moveaxis((places - self.spot) @ self.axes.T / self.size, -1, 0)

    def meet(self, view, at, starts, look):
        top = max(c[2] for c in self.corners()) + self.above
        way = -view.along @ self.axes.T
        speed = np.linalg.norm(way)
        reached, met = meet(nearest(self.shape), self.to_shape(starts + top * view.along), way / speed,
                            (top + self.below) * speed / self.size)
        z = top - reached * self.size / speed
        view.keep(at, z.reshape(starts.shape[:2]), UP, met.reshape(starts.shape[:2]), look)

    def look(self, places, normal):
        """The material of the figure. It contains the light."""
        lamps, way = self.lamps(), -SEEN @ self.axes.T
        lamps.sun, lamps.back = SUN @ self.axes.T, np.array(self.behind) @ self.axes.T
        return np.zeros((len(places), 3)), shine(self.shape, self.to_shape(places), way / np.linalg.norm(way), lamps)
