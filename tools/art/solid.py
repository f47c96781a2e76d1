"""Draws solid bodies in the light of the sun and the sky. The viewer looks down at an angle. x points to the lower
right, y to the lower left and z up. All points along the direction (1, 1, 1) are at one place in the picture. The
highest one is visible."""
import math

import numpy as np

from .paint import FINE, shade

SUN = np.array([-0.42, 0.5, 0.9])  # the light comes from the left, so shadows fall to the right
SEEN = np.array([1.0, 1.0, 1.0])
UP = np.array([0.0, 0.0, 1.0])
ACROSS = np.array([[1.0, -1.0, 0.0], [0.5, 0.5, -1.0]])  # the directions to the right and down in the picture
FINE_PARTS = FINE * FINE
NOWHERE = math.inf


def light(color):
    """Converts a colour of the screen to an amount of light."""
    return (np.asarray(color, float) / 255) ** 2.2


def noise(*place, scale=1.0):
    """Returns smooth random values from 0 to 1. The result depends only on the position."""
    whole = [np.floor(np.asarray(p) * scale) for p in place]
    part = [np.asarray(p) * scale - w for p, w in zip(place, whole)]
    part = [p * p * (3 - 2 * p) for p in part]
    total = 0
    for corner in range(2 ** len(place)):
        weight, key = 1, 0
        for i, (w, p) in enumerate(zip(whole, part)):
            bit = corner >> i & 1
            weight = weight * (p if bit else 1 - p)
            key = key + (w + bit) * (12.9898, 78.233, 37.719)[i]
        total = total + weight * speckle(key)
    return total


def speckle(key):
    value = np.sin(key) * 43758.5453
    return value - np.floor(value)


class View:
    """The visible points in one direction. Stores the height, the surface normal and the material of each point."""
    def __init__(self, starts, along, to_pixel):
        self.starts, self.along, self.to_pixel = starts, along, to_pixel
        shape = starts.shape[:2]
        self.z = np.full(shape, -9.0)
        self.normal = np.zeros(shape + (3,))
        self.color = np.zeros(shape + (3,))
        self.glow = np.zeros(shape + (3,))

    def window(self, corners):
        """Returns the pixels that a body with these corners can cover."""
        places = np.array([self.to_pixel(c) for c in corners])
        low = np.maximum(np.floor(places.min(0)).astype(int) - 1, 0)
        high = np.maximum(np.ceil(places.max(0)).astype(int) + 2, 0)
        return slice(low[1], high[1]), slice(low[0], high[0])

    def keep(self, at, z, normal, is_there, look):
        is_there = is_there & (z > self.z[at] - 1e-4)
        if not is_there.any():
            return
        self.z[at][is_there] = z[is_there]
        if look is None:
            return
        normal = np.broadcast_to(normal, z.shape + (3,))[is_there]
        place = self.starts[at][is_there] + z[is_there][:, None] * self.along
        color, glow = look(place, normal)
        self.normal[at][is_there] = normal
        self.color[at][is_there] = color
        self.glow[at][is_there] = glow


class Body:
    def ends(self, ways):
        """Returns the points that are farthest along each of these directions, and against them."""
        return self.corners()

    def show(self, view, look):
        at = view.window(self.corners())
        if view.starts[at].size:
            self.meet(view, at, view.starts[at], look)


class Face(Body):
    """A flat polygon."""
    def __init__(self, corners):
        a = self.points = np.asarray(corners, float)
        self.normal = np.cross(a[1] - a[0], a[2] - a[0])
        self.normal /= np.linalg.norm(self.normal) or 1

    def move(self, by):
        self.points = self.points + by

    def turn(self, way):
        self.points, self.normal = self.points @ way.T, self.normal @ way.T

    def corners(self):
        return self.points

    def meet(self, view, at, starts, look):
        facing = self.normal @ view.along
        if abs(facing) < 1e-6:
            return
        normal = self.normal if facing > 0 else -self.normal
        z = (normal @ self.points[0] - starts @ normal) / (normal @ view.along)
        places = np.array([view.to_pixel(c) for c in self.points])
        rows, columns = np.arange(*at[0].indices(view.z.shape[0])) + 0.5, np.arange(*at[1].indices(view.z.shape[1])) + 0.5
        inside = np.zeros(z.shape, bool)
        for (x1, y1), (x2, y2) in zip(places, np.roll(places, -1, 0)):
            if y1 == y2:
                continue
            crossed = (y1 <= rows) != (y2 <= rows)
            inside ^= crossed[:, None] & (columns[None] > (x1 + (rows - y1) * (x2 - x1) / (y2 - y1))[:, None])
        view.keep(at, z, normal, inside, look)


class Tube(Body):
    """A cylinder or a cone between two points. Its ends are flat."""
    def __init__(self, a, b, radius, end=None):
        self.a, self.b = np.asarray(a, float), np.asarray(b, float)
        self.radius, self.end = radius, radius if end is None else end

    def move(self, by):
        self.a, self.b = self.a + by, self.b + by

    def turn(self, way):
        self.a, self.b = self.a @ way.T, self.b @ way.T

    def corners(self):
        axis = (self.b - self.a) / (np.linalg.norm(self.b - self.a) or 1)
        wide = np.sqrt(np.maximum(1 - axis * axis, 0))
        return [p + wide * r * [x, y, z] for p, r in ((self.a, self.radius), (self.b, self.end)) for x in (-1, 1) for y in (-1, 1)
                for z in (-1, 1)]

    def ends(self, ways):
        axis = (self.b - self.a) / (np.linalg.norm(self.b - self.a) or 1)
        across = [way - (way @ axis) * axis for way in ways]
        return [p + sign * r * way / (np.linalg.norm(way) or 1) for p, r in ((self.a, self.radius), (self.b, self.end))
                for way in across for sign in (-1, 1)]

    def meet(self, view, at, starts, look):
        way = self.b - self.a
        length = np.linalg.norm(way) or 1e-6
        axis = way / length
        grows = (self.end - self.radius) / length
        m, d = starts - self.a, view.along
        ms, ds = m @ axis, d @ axis
        # Solves |m + z d|^2 - s^2 = (radius + grows s)^2, with s = ms + z ds.
        a = d @ d - ds * ds * (1 + grows * grows)
        b = m @ d - ms * ds * (1 + grows * grows) - self.radius * grows * ds
        c = (m * m).sum(-1) - ms * ms * (1 + grows * grows) - 2 * self.radius * grows * ms - self.radius ** 2
        if abs(a) > 1e-9:
            root = b * b - a * c
            real = root >= 0
            root = np.sqrt(np.maximum(root, 0))
            for sign in (-1, 1):
                z = (-b + sign * root) / a
                s = ms + z * ds
                place = m + z[..., None] * d
                normal = place - s[..., None] * axis
                size = np.linalg.norm(normal, axis=-1, keepdims=True)
                normal = normal / np.maximum(size, 1e-9) - grows * axis
                normal /= np.linalg.norm(normal, axis=-1, keepdims=True)
                view.keep(at, z, normal, real & (s >= 0) & (s <= length) & (normal @ d > 0), look)
        for centre, radius, normal in ((self.a, self.radius, -axis), (self.b, self.end, axis)):
            if normal @ d > 1e-6 and radius > 0:
                z = ((centre - starts) @ normal) / (normal @ d)
                off = starts + z[..., None] * d - centre
                view.keep(at, z, normal, (off * off).sum(-1) <= radius * radius, look)


class Ball(Body):
    """An ellipsoid with three radii. With `above`, only the part above this height exists."""
    def __init__(self, centre, radii, above=-math.inf):
        self.centre, self.radii, self.above = np.asarray(centre, float), np.asarray(radii, float) * np.ones(3), above

    def move(self, by):
        self.centre, self.above = self.centre + by, self.above + by[2]

    def turn(self, way):
        self.centre, self.radii = self.centre @ way.T, np.abs(self.radii @ way.T)

    def corners(self):
        return [self.centre + self.radii * [x, y, z] for x in (-1, 1) for y in (-1, 1) for z in (-1, 1)]

    def ends(self, ways):
        return [self.centre + sign * self.radii ** 2 * way / np.linalg.norm(self.radii * way) for way in ways for sign in (-1, 1)]

    def meet(self, view, at, starts, look):
        m, d = (starts - self.centre) / self.radii, view.along / self.radii
        a, b, c = d @ d, m @ d, (m * m).sum(-1) - 1
        root = b * b - a * c
        z = (-b + np.sqrt(np.maximum(root, 0))) / a
        normal = (m + z[..., None] * d) / self.radii
        normal /= np.maximum(np.linalg.norm(normal, axis=-1, keepdims=True), 1e-9)
        view.keep(at, z, normal, (root >= 0) & (z >= self.above), look)


def scaled(body, size, order=(0, 1, 2)):
    """Returns a smaller or larger copy of a body. `order` contains the numbers of the axes."""
    to = lambda point: point[..., list(order)] * size
    if isinstance(body, Face):
        return Face(to(body.points))
    if isinstance(body, Tube):
        return Tube(to(body.a), to(body.b), body.radius * size, body.end * size)
    return Ball(to(body.centre), to(body.radii), body.above * size)


def plain(color, grain=0.1, glow=0.0):
    """A material with one slightly worn colour. It is darker near the ground."""
    color, shining = light(color), light(color) * glow

    def look(place, normal):
        x, y, z = place.T
        worn = 1 + grain * (noise(x + z, y - z, scale=7) + noise(x + 2 * z, y, scale=2.3) - 1)
        return color * worn[:, None], shining
    return look


GLASS, LIT = light((70, 92, 112)), light((255, 206, 120))


def windows(color, floors, low, high, apart=0.5, lit=0.6, seed=0):
    """A wall with rows of windows. Some of them are lit."""
    wall = plain(color)

    def look(place, normal):
        found, glow = wall(place, normal)
        x, y, z = place.T
        along = np.where(np.abs(normal[:, 0]) > np.abs(normal[:, 1]), y, x)
        up = (z - low) / (high - low) * floors
        column, row = np.floor(along / apart), np.floor(up)
        across, above = along / apart - column, up - row
        is_wall = np.abs(normal[:, 2]) > 0.5
        pane = (across > 0.2) & (across < 0.8) & (above > 0.28) & (above < 0.78) & ~is_wall
        sill = (above > 0.2) & (above <= 0.28) & (across > 0.16) & (across < 0.84) & ~is_wall
        shines = pane & (speckle(column * 7.1 + row * 3.3 + seed + np.where(np.abs(normal[:, 0]) > 0.5, 5.7, 0)) < lit)
        found = np.where(pane[:, None], GLASS * (0.5 + above[:, None]), found * np.where(sill, 1.35, 1)[:, None])
        return found, np.where(shines[:, None], LIT * (0.55 + 0.5 * above[:, None]), 0)
    return look


def ribbed(color, along=0, apart=0.12, depth=0.28):
    """A material with parallel lines, such as sheet metal or planks."""
    base = plain(color)

    def look(place, normal):
        found, glow = base(place, normal)
        part = place[:, along] / apart
        part -= np.floor(part)
        return found * (1 - depth * (part < 0.3) + depth * 0.4 * (part > 0.75))[:, None], glow
    return look


def tiled(color, apart=0.5, line=0.82):
    """Concrete slabs."""
    base = plain(color, 0.14)

    def look(place, normal):
        found, glow = base(place, normal)
        x, y = place[:, 0] / apart, place[:, 1] / apart
        joint = (np.abs(x - np.round(x)) < 0.035) | (np.abs(y - np.round(y)) < 0.035)
        shift = speckle(np.floor(x) * 3.7 + np.floor(y) * 9.1) * 0.12 + 0.94
        return found * (np.where(joint, line, 1) * shift)[:, None], glow
    return look


class Solid:
    """Draws several bodies. They can be added in any order."""
    sky, sun, dark = light((150, 172, 205)) * 1.05, light((255, 238, 208)) * 1.5, light((110, 96, 84)) * 0.35

    place = (0, 0, 0)  # the position of the next bodies
    towards_sun = SUN
    darkness = 0.62  # how dark shadows on the ground are
    tight = False  # if true, `fit` leaves no space around round bodies
    cells = 260  # the number of cells along each side of the height map, which is used for shadows

    def __init__(self, width, height, unit, floor):
        self.width, self.height, self.unit = width, height, unit
        self.x, self.y = width / 2, height - floor
        self.bodies, self.around = [], None
        self.shadow = False  # if true, shadows are also drawn where there is no ground

    def fit(self, margin=4):
        """Scales the bodies so that they fill the picture."""
        self.unit, self.x, self.y = 1, 0, 0
        places = np.array([self.at(*c) for body, _, _ in self.bodies for c in (body.ends(ACROSS) if self.tight else body.corners())])
        low, high = places.min(0), places.max(0)
        self.unit = min((self.width - 2 * margin) / (high[0] - low[0]), (self.height - 2 * margin) / (high[1] - low[1]))
        self.x, self.y = self.width / 2 - self.unit * (low[0] + high[0]) / 2, self.height / 2 - self.unit * (low[1] + high[1]) / 2

    def at(self, x, y, z=0):
        return (self.x + (x - y) * 0.866 * self.unit, self.y + ((x + y) * 0.5 - z) * self.unit)

    def add(self, body, look, low):
        """`low` is the height at which the body begins. If it is above the ground, light passes below it. With
        `NOWHERE`, the body has no shadow."""
        body.move(self.place)
        self.bodies.append((body, look if callable(look) else plain(look), low))

    def ghost(self, body, low=0):
        """Adds a body that is invisible and only casts a shadow."""
        body.move(self.place)
        self.bodies.append((body, None, low))

    # Functions that add the parts of buildings.
    def face(self, points, look, low=None):
        self.add(Face(points), look, min(p[2] for p in points) if low is None else low)

    def slab(self, x, y, w, d, z, look, low=None):
        self.face([(x, y, z), (x + w, y, z), (x + w, y + d, z), (x, y + d, z)], look, low)

    def prism(self, points, way, look, low=None):
        """A body that is created by moving a polygon along `way`."""
        points, way = np.asarray(points, float), np.asarray(way, float)
        if low is None:
            low = min(points[:, 2].min(), (points + way)[:, 2].min())
        self.face(points, look, low)
        self.face(points + way, look, low)
        for a, b in zip(points, np.roll(points, -1, 0)):
            self.face([a, b, b + way, a + way], look, low)

    def block(self, x, y, w, d, z, h, color, floors=0, roof=None, lit=0.6):
        """A block. With `floors`, it has rows of windows and an edge around its roof."""
        look = windows(color, floors, z, z + h, lit=lit, seed=x * 3 + y * 5 + z) if floors else color
        self.prism([(x, y, z), (x + w, y, z), (x + w, y + d, z), (x, y + d, z)], (0, 0, h), look)
        if floors and min(w, d) > 0.7:
            rim, top = 0.07, z + h
            for a, b, c, e in ((x, y, w, rim), (x, y, rim, d), (x, y + d - rim, w, rim), (x + w - rim, y, rim, d)):
                self.prism([(a, b, top), (a + c, b, top), (a + c, b + e, top), (a, b + e, top)], (0, 0, 0.09), shade(color, 1.1), z)
            self.slab(x + rim, y + rim, w - 2 * rim, d - 2 * rim, top + 0.01, tiled(roof or shade(color, 0.72), 0.4), z)

    def board(self, x, y, w, d, z, h, look):
        """A block without a shadow."""
        self.prism([(x, y, z), (x + w, y, z), (x + w, y + d, z), (x, y + d, z)], (0, 0, h), look, NOWHERE)

    def gable(self, x, y, w, d, z, h, look):
        """A gable roof along the x axis."""
        look = look if callable(look) else ribbed(look)
        self.slab(x, y, w, d, z, look)
        self.face([(x, y, z), (x + w, y, z), (x + w, y + d / 2, z + h), (x, y + d / 2, z + h)], look)
        self.face([(x, y + d, z), (x + w, y + d, z), (x + w, y + d / 2, z + h), (x, y + d / 2, z + h)], look)
        for a in (x, x + w):
            self.face([(a, y, z), (a, y + d, z), (a, y + d / 2, z + h)], look)

    def round(self, x, y, r, z, h, look, top=None):
        # Thin rings around a tower have no shadow.
        self.add(Tube((x, y, z), (x, y, z + h), r, top), look, NOWHERE if z > 0.35 and h < 0.15 else z)

    def dome(self, x, y, r, z, look, high=0.8):
        self.add(Ball((x, y, z), (r, r, r * high), z), look, z)

    def ball(self, centre, radii, look):
        self.add(Ball(centre, radii), look, centre[2] - np.max(radii))

    def tube(self, a, b, r, look, end=None):
        self.add(Tube(a, b, r, end), look, min(a[2], b[2]))

    def mast(self, x, y, z, h, look=(210, 210, 215), r=0.05):
        self.tube((x, y, z), (x, y, z + h), r, look, r * 0.6)

    def lamp(self, x, y, z, color=(255, 90, 70), r=0.08):
        self.add(Ball((x, y, z), r), plain(color, 0, 2.5), z)

    def crates(self, x, y, colors=((134, 98, 64), (116, 128, 82), (134, 98, 64)), size=0.28, z=0.0):
        for i, color in enumerate(colors):
            self.block(x + i % 2 * size * 1.15, y + i // 2 * size * 1.15, size, size, z, size * 0.9, ribbed(color, 2, 0.09))
        self.block(x + size * 0.4, y, size, size, z + size * 0.9, size * 0.9, ribbed(colors[0], 2, 0.09))

    def view(self):
        """Finds the visible point for each pixel."""
        wide, high = self.width * FINE, self.height * FINE
        across = ((np.arange(wide) + 0.5) / FINE - self.x) / (0.866 * self.unit)
        down = ((np.arange(high) + 0.5) / FINE - self.y) / self.unit
        a, b = np.meshgrid(across, down)
        return View(np.stack([b + a / 2, b - a / 2, np.zeros_like(a)], -1), SEEN, lambda p: tuple(FINE * v for v in self.at(*p)))

    def pixels(self):
        view = self.view()
        for body, look, _ in self.bodies:
            if look:
                body.show(view, look)

        seen = view.z > -8
        if self.shadow:
            ground = ~seen
            places = np.where(ground[..., None], view.starts, view.starts + view.z[..., None] * view.along)
            normals = np.where(ground[..., None], UP, view.normal)
            lit = np.ones_like(seen)
        else:
            places, normals, lit = view.starts + view.z[..., None] * view.along, view.normal, seen
        rows, columns = np.nonzero(lit)
        sun, sky = self.shine(places[lit], normals[lit], rows % FINE * FINE + columns % FINE)
        color = np.zeros(lit.shape + (3,))
        upward = 0.62 + 0.38 * normals[lit][:, 2:]
        color[lit] = view.color[lit] * (self.sun * sun[:, None] + self.sky * sky[:, None] * upward + self.dark) + view.glow[lit]
        color = self.edges(view, seen, color)
        alpha = seen.astype(float)
        if self.shadow:
            fallen = np.zeros(lit.shape)
            fallen[lit] = self.darkness * (1 - np.clip((0.62 * sun / (self.towards_sun[2] / np.linalg.norm(self.towards_sun)) + 0.38 * sky),
                                              0, 1))
            rim = lambda count: np.clip(np.minimum(np.arange(count) + 1, count - np.arange(count)) / (0.12 * count), 0, 1)
            fallen *= rim(len(fallen))[:, None] * rim(fallen.shape[1])  # the shadow fades out near the edge of the picture
            covered = self.covered(view, seen)
            alpha = covered + (1 - covered) * fallen
            color *= (covered / np.maximum(alpha, 1e-6))[..., None]
        return self.develop(color, alpha)

    def covered(self, view, seen):
        """Returns the opacity of the bodies at each point."""
        return seen.astype(float)

    def develop(self, color, alpha):
        """Converts light to colours of the screen, and reduces the picture to its final size."""
        color = color / (1 + 0.18 * color.max(-1, keepdims=True))  # very bright areas keep their colour
        return self.reduce(np.clip(color, 0, 1) ** (1 / 2.2) * 255, alpha)

    def reduce(self, shown, alpha):
        """Reduces a picture to its final size."""
        mean = lambda parts: parts.reshape(self.height, FINE, self.width, FINE, -1).mean((1, 3))
        whole = mean(alpha[..., None])
        shown = mean(shown * alpha[..., None]) / np.maximum(whole, 1e-6)
        whole = np.where(whole < 0.012, 0, whole)
        return np.round(np.concatenate([shown * (whole > 0), whole * 255], 2)).astype(np.uint8)

    @staticmethod
    def edges(view, seen, color):
        """Brightens the edges between two sides of a body that face the viewer."""
        for axis in (0, 1):
            turn = (view.normal * np.roll(view.normal, 1, axis)).sum(-1)
            near = np.abs(view.z - np.roll(view.z, 1, axis)) < 0.06
            edge = seen & np.roll(seen, 1, axis) & near & (turn < 0.7)
            color = np.where(edge[..., None], color * 1.25 + 0.012, color)
        return color

    def heights(self):
        """Returns height maps seen from above: the height of bodies that stand on the ground, and the lower and upper
        heights of floating bodies."""
        corners = np.array([c for body, _, _ in self.bodies for c in body.corners()])
        reach = np.abs(corners[:, :2]).max() + 0.05
        cell = 2 * reach / self.cells
        line = -reach + (np.arange(self.cells) + 0.5) * cell
        x, y = np.meshgrid(line, line)
        starts = np.stack([x, y, np.zeros_like(x)], -1)
        to_pixel = lambda p: ((p[0] + reach) / cell, (p[1] + reach) / cell)
        standing, above, below = (View(starts, along, to_pixel) for along in (UP, UP, -UP))
        for body, _, low in self.bodies:
            for view in () if low == NOWHERE else (above, below) if low > 0.35 else (standing,):
                body.show(view, None)
        return reach, cell, standing.z, above.z, np.where(below.z > -8, -below.z, 9)

    def shine(self, places, normals, which):
        """Returns how much light of the sun and of the sky reaches each point. Neighbouring points check different
        directions and share the results."""
        self.around = self.around or self.heights()
        few = 100_000  # so that the processor's cache can hold the points
        parts = [self.shine_on(*(each[i:i + few] for each in (places, normals, which))) for i in range(0, len(places) or 1, few)]
        return tuple(np.concatenate(each) for each in zip(*parts))

    def shine_on(self, places, normals, which):
        reach, cell, standing, above, below = self.around
        places = places + normals * (1.3 * cell)

        def free(ways, far, steps):
            reached = np.ones(len(places), bool)
            for step in range(steps):
                there = places + ways * (far * ((step + 0.6) / steps) ** 1.6)
                column = np.clip(((there[:, 0] + reach) / cell).astype(int), 0, self.cells - 1)
                row = np.clip(((there[:, 1] + reach) / cell).astype(int), 0, self.cells - 1)
                z = there[:, 2]
                reached &= ~((z < standing[row, column]) | ((z < above[row, column]) & (z > below[row, column])))
            return reached

        sun = np.zeros(len(places))
        for turn in range(2):
            angle = (np.arange(FINE_PARTS) * 2 + turn) * 2.39996
            off = 0.09 * np.sqrt((np.arange(FINE_PARTS) * 2 + turn + 0.5) / FINE_PARTS / 2)
            ways = self.towards_sun + np.stack([np.cos(angle) * off, np.sin(angle) * off, 0 * off], -1)
            ways /= np.linalg.norm(ways, axis=-1, keepdims=True)
            ways = ways[which]
            sun += np.maximum((normals * ways).sum(-1), 0) * free(ways, 4.5, 26) / 2
        sky, turns = np.zeros(len(places)), 5
        for turn in range(turns):
            number = np.arange(FINE_PARTS) * turns + turn
            angle, up = number * 2.39996, np.sqrt((number + 0.5) / FINE_PARTS / turns)
            flat = np.sqrt(1 - up * up)
            ways = np.stack([np.cos(angle) * flat, np.sin(angle) * flat, up], -1)[which]
            facing = (normals * ways).sum(-1)
            ways = np.where((facing < 0)[:, None], ways - 2 * facing[:, None] * normals, ways)
            sky += (free(ways, 1.8, 9) & (ways[:, 2] > -0.05)) / turns
        return sun, sky
