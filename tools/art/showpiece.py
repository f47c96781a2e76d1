"""Draws a building for the page about it, where it is almost as wide as the screen. Everything is finer than in `solid.py`:
the shadows are soft, the edges are round and shine, and people have faces. The building stands on the round platform of
`Controls/BuildingStage`, so it has no ground of its own, or a round one."""
import math

import numpy as np

from . import heroes
from .buildings import BUILDINGS, GROUNDS
from .paint import put, shade, spread
from .parts import GOLD, OLIVE, Building
from .scenery import Site
from .solid import NOWHERE, SEEN, UP, Tube, View, light, plain, speckle
from .title import platform
from .troops import PEOPLE

UNIT = 125.6  # pixels per unit of length
# Each pixel is the average of these places in it. They are in different rows and columns, so that all edges become smooth.
PLACES = ((0.125, 0.625), (0.375, 0.125), (0.625, 0.875), (0.875, 0.375))
SUN, SUNS, SKIES = np.array([-0.5, 0.62, 1.0]), 20, 48  # the direction of the sun, and the numbers of lights in the sun and the sky
PAD = 2.82  # the radius of the ground, which ends at the golden ring of the platform


class Map:
    """The heights of all points that one light reaches. `way` is the direction to the light. The heights are the sums of values
    for each row and each column, so this is much faster than a `View`."""
    def __init__(self, bodies, way, cells):
        self.along = along = way / way[2]
        corners = [np.asarray(body.corners()) for body in bodies]
        flat = [points[:, :2] - points[:, 2:] * along[:2] for points in corners]
        low = np.min([points.min(0) for points in flat], 0) - 0.05
        self.cell = (np.max([points.max(0) for points in flat], 0) + 0.05 - low) / cells
        self.low, self.cells = low, cells
        self.z = np.full((cells, cells), -9, np.float32)
        lines = [(low[i] + (np.arange(cells) + 0.5) * self.cell[i]).astype(np.float32) for i in (0, 1)]
        for body, points in zip(bodies, flat):
            start = np.maximum((points.min(0) - low) / self.cell - 1, 0).astype(int)
            end = ((points.max(0) - low) / self.cell + 2).astype(int)
            x, y = lines[0][start[0]:end[0]], lines[1][start[1]:end[1], None]
            at = self.z[start[1]:end[1], start[0]:end[0]]
            with np.errstate(invalid='ignore'):
                for z, is_there in getattr(self, type(body).__name__.lower())(body, x, y):
                    np.copyto(at, z, where=is_there & (z > at))

    def face(self, body, x, y):
        steep = body.normal @ self.along
        if abs(steep) < 1e-6:
            return
        z = ((body.normal @ body.points[0] - body.normal[0] * x) - body.normal[1] * y) / steep
        inside, rows = np.zeros(z.shape, bool), y[:, 0]
        places = body.points[:, :2] - body.points[:, 2:] * self.along[:2]
        for (x1, y1), (x2, y2) in zip(places, np.roll(places, -1, 0)):
            crossed = (y1 <= rows) != (y2 <= rows)
            if crossed.any():
                inside[crossed] ^= x > (x1 + (rows[crossed] - y1) * (x2 - x1) / (y2 - y1))[:, None]
        yield z, inside

    def ball(self, body, x, y):
        (cx, cy, cz), (rx, ry, rz), d = body.centre, body.radii, self.along / body.radii
        u, v, w = (x - cx) / rx, (y - cy) / ry, -cz / rz
        a, b = d @ d, (u * d[0] + w * d[2]) + v * d[1]
        z = (-b + np.sqrt(b * b - a * ((u * u + w * w - 1) + v * v))) / a
        yield z, z >= body.above

    def tube(self, body, x, y):
        way, d = body.b - body.a, self.along
        length = np.linalg.norm(way) or 1e-6
        axis, grows = way / length, (body.end - body.radius) / length
        u, v, w, ds = x - body.a[0], y - body.a[1], -body.a[2], d @ axis
        ms, more = (u * axis[0] + w * axis[2]) + v * axis[1], 1 + grows * grows
        a = d @ d - ds * ds * more
        b = ((u * d[0] + w * d[2] - body.radius * grows * ds) + v * d[1]) - ms * (ds * more)
        c = ((u * u + w * w - body.radius ** 2) + v * v) - ms * (ms * more + 2 * body.radius * grows)
        if a > 1e-9:
            z = (-b + np.sqrt(b * b - a * c)) / a
            s = ms + z * ds
            yield z, (s >= 0) & (s <= length)
        centre, radius = (body.b, body.end) if ds > 0 else (body.a, body.radius)
        if abs(ds) > 1e-6 and radius > 0:
            z = (centre @ axis - x * axis[0] - y * axis[1]) / ds
            off = (x + z * d[0] - centre[0], y + z * d[1] - centre[1], z - centre[2])
            yield z, sum(part * part for part in off) <= radius * radius

    def skeleton(self, body, x, y):
        for z, is_there in getattr(self, type(body.body).__name__.lower())(body.body, x, y):
            if self.cells <= 300:  # girders hardly cover the sky
                yield z, is_there & (z <= body.border)
                continue
            places = np.stack([x + z * self.along[0], y + z * self.along[1], z], -1)
            yield z, is_there & ((z <= body.border) | body.is_girder(places))

    def reaches(self, places):
        """Returns which of these points the light reaches."""
        column, row = (((places[:, i] - places[:, 2] * self.along[i] - self.low[i]) / self.cell[i]).astype(int) for i in (0, 1))
        is_near = (column >= 0) & (row >= 0) & (column < self.cells) & (row < self.cells)
        high = self.z[np.clip(row, 0, self.cells - 1), np.clip(column, 0, self.cells - 1)]
        return ~is_near | (places[:, 2] + 0.012 > high)


class Sight(View):
    """Stores which body is visible at each point. The materials are needed only for these."""
    def __init__(self, starts, to_pixel, part, unit):
        self.starts, self.along, self.to_pixel, self.part, self.unit = starts, SEEN, to_pixel, part, unit
        self.z, self.normal, self.glow = np.full(starts.shape[:2], -9.0), *np.zeros((2, *starts.shape), np.float32)
        self.which = np.full(starts.shape[:2], -1)

    def keep(self, at, z, normal, is_there, look):
        is_there = is_there & (z > self.z[at] - 1e-4)
        if is_there.any():
            self.z[at][is_there] = z[is_there]
            self.normal[at][is_there] = np.broadcast_to(normal, z.shape + (3,))[is_there]
            self.which[at][is_there] = look


class Person(heroes.Statue):
    """A person in a picture. Each kind of person is drawn only once and then copied, because this takes long."""
    drawn = {}

    def __init__(self, which, is_soldier, x, y, z, size):
        self.kind = which, is_soldier, size
        person = heroes.Trooper(*PEOPLE[('man', 'woman')[which]], cloth=shade(OLIVE, 1.2)) if is_soldier else heroes.BUILDERS[which]
        super().__init__(person, x, y, size, 0.15 * (1 - 2 * which))
        self.move((0, 0, z))

    def align(self, b):
        """Moves the person to a whole number of pixels."""
        right, down = (round(place) - place for place in b.at(*self.spot))
        self.move(np.array((down / b.unit + right / b.unit / 1.732, down / b.unit - right / b.unit / 1.732, 0)))

    def show(self, view, number):
        column, row = (round(place) for place in view.to_pixel(self.spot))
        key = *self.kind, view.part, view.unit
        if key not in self.drawn:
            rows, columns = view.window(self.corners())
            alone = Sight(view.starts[rows, columns], None, view.part, view.unit)
            self.meet(alone, (slice(None), slice(None)), alone.starts, 0)
            there = alone.which == 0
            alone.glow[there] = self.look(alone.starts[there] + alone.z[there][:, None] * SEEN, UP)[1]
            self.drawn[key] = rows.start - row, columns.start - column, alone.z - self.spot[2], there, alone.glow
        down, right, z, there, glow = self.drawn[key]
        at = slice(row + down, row + down + len(z)), slice(column + right, column + right + len(z[0]))
        view.keep(at, z + self.spot[2], UP, there, number)
        view.glow[at] = np.where((view.which[at] == number)[..., None], glow, view.glow[at])


def spiral(count):
    """Returns `count` evenly spread numbers from 0 to 1, and a direction for each. Neighbours have very different directions."""
    number = np.arange(count)
    return (number + 0.5) / count, np.cos(number * 2.39996), np.sin(number * 2.39996)


class Showpiece:
    """A `Building` with this base class is drawn finely."""
    halo = 5, 14  # how far the light of lamps reaches, in pixels
    cells = 800, 300  # the sizes of the maps for light from the sun and from the sky
    reach = 3.2  # the radius of the ground on which shadows are visible
    sun, sky, floor, rim = (light(color).astype(np.float32) * bright for color, bright in (
        ((255, 226, 184), 2.0), ((150, 168, 214), 1.0), ((214, 150, 104), 0.36), ((255, 196, 128), 1.1)))

    def person(self, x, y, size=1.0, is_soldier=False, z=0.0, which=None):
        """Adds a person with a face."""
        size, which = round(0.175 * size, 2), round(7 * x + 5 * y) % 2 if which is None else which
        self.add(Person(which, is_soldier, x, y, z, size), plain((0, 0, 0)), NOWHERE)
        heroes.shadow(self, x, y, size, z)

    def pixels(self):
        bodies = [body for body, _, low in self.bodies if low != NOWHERE]
        part, x, y = spiral(SUNS)
        suns = SUN + 0.085 * np.stack([np.sqrt(part) * x, np.sqrt(part) * y, 0 * x], -1)
        part, x, y = spiral(SKIES)
        up = 0.3 + 0.7 * part  # light from near the horizon would need much larger maps
        flat = np.sqrt(1 - up * up)
        skies = np.stack([x * flat, y * flat, up], -1)
        self.suns = [(way.astype(np.float32), Map(bodies, way, self.cells[0])) for way in suns / np.linalg.norm(suns, axis=1, keepdims=True)]
        large = [body for body in bodies if np.ptp(body.corners(), 0).max() > 0.25]  # small ones hardly cover the sky
        self.skies = [(way.astype(np.float32), Map(large, way, self.cells[1])) for way in skies]
        for body, _, _ in self.bodies:
            if isinstance(body, Person):
                body.align(self)
        # The rows above this one are empty.
        self.top = max(0, int(min(self.at(*corner)[1] for body, _, _ in self.bodies for corner in body.corners())) - 30)
        parts = [self.part(i, *place) for i, place in enumerate(PLACES)]
        found = self.develop(*(sum(each) / len(PLACES) for each in zip(*parts)))
        return np.concatenate([np.zeros((self.top, self.width, 4), np.uint8), found])

    def part(self, number, right, down):
        """Draws the picture as it is at one place in each pixel. Returns the colours, the light of lamps and the opacity.
        Each place gets light from other points of the sun and the sky."""
        a, b = np.meshgrid((np.arange(self.width) + right - self.x) / (0.866 * self.unit),
                           (np.arange(self.top, self.height) + down - self.y) / self.unit)

        def to_pixel(place):
            x, y = self.at(*place)
            return x - right + 0.5, y - down + 0.5 - self.top
        view = Sight(np.stack([b + a / 2, b - a / 2, np.zeros_like(a)], -1), to_pixel, number, self.unit)
        for i, (body, look, _) in enumerate(self.bodies):
            if look:
                body.show(view, i)
        seen, far = view.which >= 0, np.hypot(view.starts[..., 0], view.starts[..., 1])
        view.z[~seen], view.normal[~seen] = 0, (0, 0, 1)
        lit = seen | (far < self.reach)
        flat, which = view.normal[lit], view.which[lit]
        places = (view.starts[lit] + view.z[lit][:, None] * SEEN).astype(np.float32)
        order = np.argsort(which, kind='stable')
        color, glow = np.zeros((2, *places.shape), np.float32)
        for here in np.split(order, np.nonzero(np.diff(which[order]))[0] + 1):
            body, look, _ = self.bodies[which[here[0]]]
            if which[here[0]] < 0:
                continue
            if isinstance(body, Person):
                glow[here] = view.glow[lit][here]
            else:
                color[here], glow[here] = look(places[here], flat[here])
        normals = self.rounded(view, seen)[lit]
        places += flat * 0.018
        suns, skies = (lights[number::len(PLACES)] for lights in (self.suns, self.skies))
        sun = sum(np.maximum(normals @ way, 0) * reached.reaches(places) for way, reached in suns) / len(suns)
        strengths = [np.maximum(normals @ way, 0) for way, _ in skies]
        sky = sum(strength * reached.reaches(places) for strength, (_, reached) in zip(strengths, skies)) / np.maximum(sum(strengths), 1e-6)
        up, eye = normals[:, 2:], (SEEN / np.linalg.norm(SEEN)).astype(np.float32)
        has_light = color.max(-1, keepdims=True) == 0  # the colours of people already contain the light
        lamps = np.where(has_light, 0, glow)
        # Edges and round bodies shine, and the light from behind makes their rims bright.
        half = (eye + SUN / np.linalg.norm(SUN)).astype(np.float32)
        gloss = np.clip(normals @ (half / np.linalg.norm(half)), 0, 1) ** 36 * (sun > 0) * 0.16
        edge = np.clip(1 - normals @ eye, 0, 1) ** 3 * sky * np.clip(0.35 + up[:, 0], 0, 1) * np.clip(1.5 - 1.5 * up[:, 0], 0, 1)
        shine = gloss[:, None] * self.sun + edge[:, None] * self.rim * (0.25 + color)
        color = color * (self.sun * sun[:, None] + sky[:, None] * (self.sky * (0.6 + 0.4 * up) + self.floor * (1 - up)))
        color += glow + np.where(has_light, 0, shine)
        color /= 1 + 0.18 * color.max(-1, keepdims=True)  # very bright areas keep their colour
        # The shadow on the platform is black and transparent.
        fallen = 0.8 * (1 - np.clip(0.6 * sun / (SUN[2] / np.linalg.norm(SUN)) + 0.4 * sky, 0, 1)) * np.clip((self.reach - far[lit]) / 0.3, 0, 1)
        opacity = np.where(seen[lit], 1, fallen)[:, None]
        found = [np.zeros(seen.shape + (count,), np.float32) for count in (3, 3, 1)]
        for whole, values in zip(found, (np.clip(color, 0, 1) ** (1 / 2.2) * seen[lit][:, None], lamps, opacity)):
            whole[lit] = values
        return found

    @staticmethod
    def rounded(view, seen):
        """Returns the directions of the surfaces. They change smoothly at the edges of a body, as if these were round."""
        total = view.normal.copy()
        for down, right in ((0, 1), (0, -1), (1, 0), (-1, 0)):
            shifted = lambda values: np.roll(values, (down, right), (0, 1))
            is_near = (np.abs(shifted(view.z) - view.z) < 0.05) & seen & shifted(seen)
            total += np.where(is_near[..., None], shifted(view.normal), view.normal)
        return total / np.maximum(np.linalg.norm(total, axis=-1, keepdims=True), 1e-6)

    def develop(self, shown, lamps, alpha):
        """Adds the glow around lamps and windows, and converts the picture to colours of the screen."""
        lamps = np.clip(lamps - 0.45, 0, 1.5)
        halo = 0.7 * np.clip(sum(spread(lamps, far) for far in self.halo) / 2, 0, 1) ** (1 / 1.5)
        halo *= np.clip(np.minimum(np.arange(self.width), np.arange(self.width)[::-1]) / 14, 0, 1)[:, None]
        shown = shown + halo * (1 - shown)
        alpha = np.maximum(alpha, halo.max(-1, keepdims=True))
        alpha = np.where(alpha < 0.012, 0, alpha)
        # Transparent pixels get the colours around them. Otherwise, the compression would darken the edges.
        filled, known = np.zeros_like(shown), np.zeros_like(alpha)
        for far in (2, 8, 40, 200):
            near = spread(alpha, far, 1)
            filled, known = np.where(known < 0.02, spread(shown, far, 1) / np.maximum(near, 1e-6), filled), np.maximum(known, near)
        color = np.where(alpha > 0.05, shown / np.maximum(alpha, 1e-6), filled)
        return np.round(np.concatenate([np.clip(color, 0, 1), alpha], 2) * 255).astype(np.uint8)


class Frame(Showpiece):
    """The size of all pictures for `Controls/BuildingStage`. The middle of the ground is at the same place in each."""
    def frame(self, unit):
        self.width, self.height, self.unit, self.x, self.y = 1005, 990, unit, 502.5, 652

    def shrink(self):
        """Draws high buildings smaller, because the title of the page is above them."""
        top = min(self.at(*corner)[1] for body, _, _ in self.bodies for corner in body.corners())
        self.unit *= min(1, math.floor(14 * (self.y - 75) / (self.y - top)) / 14)

    def stripes(self, x, y, w, d, z=0.012):
        """Leaves out stripes at the edge of the slot, where streets begin in the base."""
        if max(x, y) < 1.5:
            super().stripes(x, y, w, d, z)

    def slab(self, x, y, w, d, z, look, low=None):
        """Leaves out streets and square grounds."""
        if z > 0.03 or max(w, d) < 3.4 or 0.5 < min(w, d) < 3.4:
            super().slab(x, y, w, d, z, look, low)


class LargeBuilding(Frame, Building):
    """A building on its page. At least one person stands near it."""
    def __init__(self, type_id, level):
        super().__init__(None, level)
        self.frame(UNIT)
        BUILDINGS[type_id](self)
        if type_id in SIGNS:
            SIGNS[type_id](self)
        self.shrink()
        pad(self, GROUNDS.get(type_id), PAD * UNIT / self.unit)
        if not any(isinstance(body, Person) for body, _, _ in self.bodies):
            self.person(0.95, 2.3, 1, type_id in MILITARY)


def above_shadow(picture, far, dark):
    """Returns the picture with a soft shadow below it. `far` is 0 where the shadow is as dark as `dark`, and 1 where it ends."""
    part = np.clip(1 - far, 0, 1)
    whole = np.dstack([np.zeros((*far.shape, 3)), dark * part * part * (3 - 2 * part)])
    put(whole, picture, 0, 0)
    return np.round(whole).astype(np.uint8)


def with_halo(picture):
    """Returns the picture with warm light around the upper part of the building."""
    shape = (picture[..., 3:] > 200).astype(float)
    down = np.linspace(0, 1, len(picture))[:, None, None]
    light = 0.5 * np.clip(2.2 * spread(shape, 22, 3), 0, 1) * np.clip(1.7 - 2.2 * down, 0, 1)
    whole = np.dstack([np.broadcast_to((255.0, 214, 110), (*picture.shape[:2], 3)), 255 * np.where(light < 0.03, 0, light)])
    put(whole, picture, 0, 0)
    whole[whole[..., 3] == 0] = 0
    return np.round(whole).astype(np.uint8)


class Landmark(Showpiece, Building):
    """A building in the base. The sunny sides are warm, and the others are blue."""
    halo, cells = (1, 4), (400, 160)
    sun, sky, floor = (light(color).astype(np.float32) * bright for color, bright in (
        ((255, 228, 172), 2.7), ((132, 160, 226), 0.86), ((214, 160, 104), 0.3)))

    def pixels(self):
        found = super().pixels()
        # PNG files are much smaller with fewer colours. Nobody sees the difference, because no value changes by more than 1.
        found[..., :3] = found[..., :3] // 3 * 3 + (found[..., :3] < 255)
        # Nearly invisible shadows are left out, so that the game draws the picture faster.
        found[..., 3] = np.clip((found[..., 3] - 10.0) * 255 / 245, 0, 255)
        found[found[..., 3] < 8, :3] = 0
        return found


class SmallSite(Landmark, Site):
    """A construction site in the base. Only one builder belongs to the picture, because others walk in front of it."""
    def builder(self, which, x, y, z=0.0):
        if z == 0:
            super().builder(which, x, y)


class LargeSite(Frame, Site):
    """A construction site. There is more room around it than in the base."""
    shrunk, edge, ground, crane_at = 0.96, 1.76, None, (-1.98, 1.3)

    def builder(self, which, x, y, z=0.0):
        self.person(x, y, 1.1, False, z, which)

    def __init__(self, type_id):
        super().__init__(type_id)
        self.frame(UNIT)
        self.shrink()


class Podium(Frame, Building):
    """The platform without a building."""
    def __init__(self):
        super().__init__(None)
        self.frame(117.5)
        platform(self, 0.4)
        self.round(0, 0, 3.44, -0.42, 0.05, GOLD)

    def shadow_pixels(self):
        """The soft shadow below the platform. The picture has a fifth of the size, and 50 more pixels on each side."""
        opacity = np.pad(self.pixels()[..., 3] / 255, 50)
        far = np.hypot(np.fft.fftfreq(opacity.shape[0])[:, None], np.fft.rfftfreq(opacity.shape[1])[None, :])
        soft = np.fft.irfft2(np.fft.rfft2(np.roll(opacity, 26, 0)) * np.exp(-1500 * far ** 2), opacity.shape)[2::5, 2::5]
        return np.concatenate([np.full((*soft.shape, 3), (8, 26, 14)), 204 * np.clip(soft, 0, 1)[..., None]], -1).astype(np.uint8)


def rounds(color, joint, apart):
    """Stones in circles."""
    stone = plain(color, 0.12)

    def look(place, normal):
        found, glow = stone(place, normal)
        far, turn = np.hypot(place[:, 0], place[:, 1]), np.arctan2(place[:, 1], place[:, 0]) / (2 * np.pi)
        row = np.floor(far / apart)
        count = np.maximum(np.floor(2 * np.pi * (row + 0.5) / 1.5), 1)
        column = turn * count + 0.5 * (row % 2)
        line = np.minimum(np.abs(far / apart - np.round(far / apart)) * apart, np.abs(column - np.round(column)) * far * 2 * np.pi / count)
        tone = 0.94 + 0.12 * speckle(row * 3.7 + np.floor(column) % count * 9.1)
        return found * np.where(line < 0.012, joint, tone)[:, None], glow
    return look


def garden(place, normal, grass=plain((112, 158, 62), 0.25), path=rounds((214, 200, 170), 0.7, 0.3)):
    """A round lawn with a path around it."""
    far = np.hypot(place[:, 0], place[:, 1])
    green, glow = grass(place, normal)
    stripe = np.where((place[:, 0] - place[:, 1]) / 0.5 % 2 < 1, 0.92, 1.08)
    stone, _ = path(place, normal)
    color = np.where((far > 2.4)[:, None], stone, green * stripe[:, None])
    return color * np.where(np.abs(far - 2.4) < 0.02, 0.6, 1)[:, None], glow


def pad(b, ground, radius):
    """The round ground that the building stands on, with lamps and bushes at its edge. The place in front stays free."""
    if callable(ground):
        look, has_bushes = garden, True
    else:
        look, has_bushes = ground and rounds(ground, 0.78, 0.34), bool(ground)
    if look:
        b.add(Tube((0, 0, -0.02), (0, 0, 0.002), radius), look, NOWHERE)
    for x, y in ((2.3, -1.0), (-1.0, 2.3)):
        b.post(x, y, 0.9)
    if has_bushes:
        for i, (along, size) in enumerate(((0.1, 0.2), (0.42, 0.15), (-0.35, 0.16))):
            for x, y in ((2.2, along), (along, 2.2)):
                b.ball((x, y, size * 0.6), (size, size, size * 0.9), shade((84, 132, 54), 1 - 0.08 * i))


def sign(b, x, y, r, turn, z, color, shapes, ink):
    """A round sign on a tank with this place and radius. `shapes` are polygons with points to the right and up."""
    c, s = np.cos(turn), np.sin(turn)
    at = lambda out, side, up: (x + (r + out) * c + side * s, y + (r + out) * s - side * c, z + up)
    for out, size, look in ((0.03, 0.3, (250, 248, 240)), (0.05, 0.255, color)):
        b.add(Tube(at(-0.1, 0, 0), at(out, 0, 0), size), look, NOWHERE)
    for shape in shapes:
        b.face([at(0.062, side, up) for side, up in shape], plain(ink, 0), NOWHERE)


def store_signs(b):
    """The signs for uranium and titanite."""
    ray = lambda far, turn: (far * np.sin(turn), far * np.cos(turn))
    blades = [[ray(0.065, t - 0.5), *(ray(0.205, t - 0.5 + i / 6) for i in range(7)), ray(0.065, t + 0.5)]
              for t in (np.pi / 3, np.pi, -np.pi / 3)]
    dot = [ray(0.042, i / 2) for i in range(12)]
    crystal = [[(0, 0.21), (0.07, 0.1), (0.05, -0.15), (-0.05, -0.15), (-0.07, 0.1)], [(0.1, 0.06), (0.17, -0.04), (0.12, -0.15), (0.07, -0.15)],
               [(-0.1, 0.06), (-0.07, -0.15), (-0.12, -0.15), (-0.17, -0.04)]]
    high = 0.57 + 0.17 * b.level
    sign(b, -0.98, 0.98, 0.76, 0.62, high, (255, 206, 60), [*blades, dot], (44, 44, 50))
    sign(b, 0.98, -0.98, 0.76, 0.95, high, (46, 96, 176), crystal, (196, 236, 255))


SIGNS = {108: store_signs}
# A soldier stands in front of these buildings, and a worker in front of the others.
MILITARY = {110, 111, 112, 113, 115, 116, 118, 121, 122, 123, 138, 150, 201, 202, 803, 804, 805, 806, 807, 812, 822, 1001}
