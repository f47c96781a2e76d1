"""The ground of the base and of the map, moving things, and signs above buildings."""
import math
import random

import numpy as np

from . import buildings, heroes
from .buildings import BUILDINGS
from .icons import (CLOCK, CROSS, JOBS, LOCK, PLACES, REWARDS, UNLOCKED, broad_shield, claws, disc, done, field_glass, fire, flat, put,
                    ranks, stroke, trap)
from .land import step
from .paint import Picture, shade, smaller
from .parts import BLUE, BRICK, DARK, GOLD, OLIVE, RED, SAND, STEEL, WHITE, Building, fir
from .solid import NOWHERE, UP, Ball, Face, Solid, Tube, noise, plain, ribbed, scaled, tiled
from .title import platform
from .troops import PEOPLE, SHINING, Model, body, copter, wheel


def trees(b):
    for x, y, size in ((-0.6, -0.6, 1.0), (0.5, -0.9, 0.8), (-0.9, 0.5, 0.85), (0.35, 0.3, 1.1), (1.1, 0.1, 0.6),
                       (-0.1, 1.1, 0.7)):
        b.tree(x, y, size * 0.62, 1.4)


def dragon(b, color=(206, 70, 48)):
    """A young dragon along the x axis. Its large head is on the right."""
    dark, belly, skin = shade(color, 0.62), (246, 200, 126), plain(color, 0.15)
    spine = [(-3.0, 0.5, 0.5, 0.07), (-2.6, 0.2, 0.34, 0.16), (-1.9, -0.05, 0.5, 0.3), (-1.2, -0.1, 0.85, 0.5),
             (-0.45, 0, 1.1, 0.7),
             (0.3, 0, 1.25, 0.72), (0.8, 0, 1.65, 0.52), (1.1, 0, 2.1, 0.42)]
    for (x1, y1, z1, r1), (x2, y2, z2, r2) in zip(spine, spine[1:]):
        b.tube((x1, y1, z1), (x2, y2, z2), r1, skin, r2)
        b.ball((x2, y2, z2), r2, skin)
        b.tube((x2 - 0.05, y2, z2 + r2 * 0.8), (x2 - 0.3, y2, z2 + r2 + 0.34), 0.16, GOLD, 0.01)
    b.tube((-3.0, 0.5, 0.5), (-3.4, 0.75, 0.85), 0.22, GOLD, 0.01)
    for x, z, r in ((-0.1, 0.92, 0.62), (0.32, 1.05, 0.62), (0.7, 1.38, 0.46), (0.98, 1.78, 0.36)):
        b.ball((x + 0.16, 0.12, z), r, belly)
    b.ball((1.5, 0, 2.72), (0.72, 0.62, 0.6), skin)
    b.ball((2.12, 0, 2.5), (0.52, 0.42, 0.34), skin)
    b.ball((2.02, 0, 2.3), (0.46, 0.36, 0.2), belly)
    for y in (-1, 1):
        b.tube((1.2, y * 0.34, 3.1), (0.62, y * 0.62, 3.62), 0.15, SAND, 0.01)
        b.ball((1.86, y * 0.36, 2.98), (0.23, 0.21, 0.25), plain((252, 248, 236), 0, 0.2))
        b.ball((1.99, y * 0.4 + 0.07, 3.01), (0.13, 0.13, 0.16), plain((34, 26, 30), 0))
        for x, side, z in ((1.72, 0.46, 3.26), (1.88, 0.42, 3.25), (2.03, 0.36, 3.2)):
            b.ball((x, y * side, z), (0.13, 0.1, 0.065), dark)
        b.ball((2.56, y * 0.17, 2.62), 0.06, dark)
        b.tube((2.36, y * 0.26, 2.3), (2.4, y * 0.26, 2.08), 0.06, WHITE, 0.005)
        for x in (-0.75, 0.45):
            b.tube((x, y * 0.45, 0.95), (x + 0.12, y * 0.66, 0.4), 0.34, skin, 0.24)
            b.ball((x + 0.22, y * 0.68, 0.16), (0.34, 0.25, 0.17), skin)
            for off in (-0.13, 0.0, 0.13):
                b.tube((x + 0.42, y * 0.68 + off, 0.1), (x + 0.62, y * 0.68 + off, 0.04), 0.065, SAND, 0.01)
        # Wings with fingers and skin between them.
        root, wrist = (0.1, y * 0.4, 1.7), (-0.1, y * 1.15, 3.2)
        tips = [(0.75, y * 2.5, 3.3), (-0.4, y * 2.9, 2.7), (-1.4, y * 2.5, 2.1), (-1.7, y * 1.2, 1.7), (-1.0, y * 0.3, 1.5)]
        b.tube(root, wrist, 0.17, skin, 0.12)
        b.ball(wrist, 0.15, skin)
        for p, q in zip(tips, tips[1:]):
            middle = tuple(0.42 * u + 0.42 * v + 0.16 * w for u, v, w in zip(p, q, wrist))  # the edge of the skin is curved
            b.prism([wrist, p, middle], (0, 0, 0.05), plain((250, 158, 84), 0.1))
            b.prism([wrist, middle, q], (0, 0, 0.05), plain((250, 158, 84), 0.1))
        for tip in tips[:4]:
            b.tube(wrist, tip, 0.1, skin, 0.04)


def scattered(count, far, seed=0.0):
    """Returns positions that are spread evenly over a disc. Those at the back come first."""
    places = [(far * math.sqrt((i + 0.5) / count) * math.cos(i * 2.39996 + seed), far * math.sqrt((i + 0.5) / count) *
               math.sin(i * 2.39996 + seed), i) for i in range(count)]
    return sorted(places, key=lambda place: place[0] + place[1])


def woods(b):
    for x, y, i in scattered(34, 4.2):
        if i % 3:
            fir(b, x, y, 1.15 + i * 7 % 5 * 0.13, 1.15 + i * 3 % 4 * 0.1)
        else:
            b.tree(x, y, 0.55 + i * 5 % 4 * 0.06, 1.4)


def hills(b):
    for x, y, r, h in ((-1.6, -1.4, 2.6, 2.1), (1.3, -0.9, 2.1, 1.5), (-0.5, 1.5, 1.9, 1.1)):
        b.ball((x, y, -0.3), (r, r, h), plain((104, 124, 80), 0.3))
    for x, y, r in ((-1.2, -0.2, 0.3), (0.2, 0.5, 0.2), (2.6, 1.8, 0.3), (-3.2, 1.6, 0.25)):
        b.ball((x, y, 0.1 if r > 0.25 else 0.7), (r, r, r * 0.8), plain((150, 148, 140), 0.6))
    for x, y, i in scattered(9, 4.2, 1.0):
        if math.hypot(x, y) > 2.8:
            fir(b, x, y, 1.1 + i % 3 * 0.15)


def lake(b):
    blob = lambda r, z, look: b.face([((r + 0.5 * math.sin(3 * t + 1)) * math.cos(t), (r + 0.35 * math.sin(2 * t)) *
                                       math.sin(t),
                                       z) for t in (i * math.pi / 30 for i in range(60))], look)
    blob(3.6, 0.01, plain((170, 160, 116), 0.4))
    blob(3.25, 0.02, plain((48, 88, 112), 0.35))
    for x, y, i in scattered(11, 4.6, 2.0):
        if math.hypot(x, y) > 3.7:
            (fir if i % 2 else lambda b, x, y, size: b.tree(x, y, size * 0.5))(b, x, y, 1.15)


def farm(b):
    for x, y, w, d, color in ((-3.6, -3.4, 3.3, 3.0, (176, 158, 88)), (0.1, -3.4, 3.3, 3.0, (112, 132, 74)),
                              (-3.6, 0, 3.3, 3.2, (150, 138, 80))):
        b.slab(x, y, w, d, 0.02, ribbed(color, 0, 0.34, 0.22))
    b.block(0.9, 0.9, 1.5, 1.1, 0, 0.7, (166, 72, 56))
    b.gable(0.8, 0.8, 1.7, 1.3, 0.7, 0.6, (96, 88, 84))
    b.round(0.5, 2.5, 0.32, 0, 1.3, (176, 180, 184))
    b.dome(0.5, 2.5, 0.32, 1.3, (150, 156, 162))
    for x, y in ((2.9, 0.4), (3.0, 2.6), (1.8, 3.2)):
        b.tree(x, y, 0.5)


LANDSCAPE = {'Woods': woods, 'Hills': hills, 'Lake': lake, 'Farm': farm}


def around_the_base():
    """Returns the objects around the base: the type and the position of each. Trees are close together and form
    forests."""
    chance, places = random.Random(11), []
    taken = [(28, 24), (-23, 19), (-30, 12), (-16, 27), (0, 34.4), (0, -34.4)]

    def take(kind, x, z, apart):
        is_free = abs(x) / 46 + abs(z) / 43 > 1 and all(math.hypot(x - a, (z - b) * 0.8) > apart for a, b in taken)
        if is_free:
            taken.append((x, z))
            places.append((kind, x, z))

    for _ in range(6000):
        kind = ('Woods', 'Farm', 'Woods', 'Hills', 'Woods', 'Woods', 'Hills', 'Lake', 'Woods')[len(places) % 9]
        take(kind, chance.uniform(-72, 72), chance.uniform(-64, 78), 16)
    for _, x, z in [place for place in places if place[0] == 'Woods']:
        for turn in range(5):
            angle = chance.uniform(0, 2 * math.pi)
            take('Woods', x + 9 * math.cos(angle), z + 11 * math.sin(angle), 8.5)
    return places


class Scenic(Building):
    """A building that is shown alone and therefore larger."""
    def __init__(self, width, height):
        super().__init__(None)
        self.width, self.height, self.shadow = width, height, True

    def pixels(self):
        self.fit(6)
        return super().pixels()


def alone(draw, width, height):
    def picture():
        scenic = Scenic(width, height)
        draw(scenic)
        return scenic.pixels()
    return picture


def ship(b):
    b.prism([(-1.6, -0.45, 0), (1.2, -0.45, 0), (1.75, 0, 0), (1.2, 0.45, 0), (-1.6, 0.45, 0)], (0, 0, 0.45), (126, 54, 48))
    b.prism([(-1.6, -0.47, 0.36), (1.2, -0.47, 0.36), (1.8, 0, 0.36), (1.2, 0.47, 0.36), (-1.6, 0.47, 0.36)], (0, 0, 0.12),
            WHITE,
            0)
    b.block(-1.45, -0.36, 0.5, 0.72, 0.48, 0.75, WHITE, 2, lit=1)
    b.round(-1.35, 0, 0.12, 1.2, 0.3, RED)
    for i, color in enumerate((BRICK, BLUE, OLIVE, GOLD, STEEL, BRICK)):
        b.block(-0.8 + i % 3 * 0.62, -0.36 if i < 3 else 0.02, 0.56, 0.34, 0.48, 0.3 + i % 2 * 0.3, color)


def pad(b):
    """A landing pad for helicopters, with a blue field and lamps."""
    b.round(0, 0, 1.9, 0, 0.16, (176, 164, 140))
    b.round(0, 0, 1.8, 0.16, 0.02, (244, 232, 204))
    b.round(0, 0, 1.5, 0.18, 0.01, GOLD)
    b.round(0, 0, 1.38, 0.19, 0.01, (44, 92, 170))
    for u, v, w, h in ((-0.72, -0.8, 0.34, 1.6), (0.38, -0.8, 0.34, 1.6), (-0.5, -0.17, 1.0, 0.34)):  # The letter is upright on the screen.
        b.face([((x + y) * 0.7071, (y - x) * 0.7071, 0.206) for x, y in ((u, v), (u + w, v), (u + w, v + h), (u, v + h))], WHITE)
    for turn in range(8):
        x, y = 1.65 * math.cos((turn + 0.5) * math.pi / 4), 1.65 * math.sin((turn + 0.5) * math.pi / 4)
        b.round(x, y, 0.1, 0.18, 0.06, DARK)
        b.lamp(x, y, 0.27, (255, 206, 110), 0.09)


def patrol(b):
    buildings.truck(b, 0, 0, OLIVE, 2)


def on_slot(draw, ground=None):
    def picture():
        b = Building(ground)
        b.shadow = ground is None
        draw(b)
        return b.pixels()
    return picture


SCENERY = {'Harbour': on_slot(buildings.harbour), 'Ship': on_slot(ship), 'Pad': on_slot(pad), 'Patrol': on_slot(patrol),
           'Helicopter': on_slot(lambda b: copter(b, OLIVE))}


STONE, PLANK, POLE, CRANE, GIRDER = (226, 138, 92), (222, 170, 102), (150, 162, 178), (250, 186, 48), (226, 84, 48)


class Skeleton:
    """A body whose upper part, above the height `border`, consists only of steel girders."""
    thick = 0.06

    def __init__(self, body, border):
        self.body, self.border = body, border
        self.corners, self.ends, self.move = body.corners, body.ends, body.move

    def show(self, view, look):
        at = view.window(self.corners())
        if view.starts[at].size:
            self.body.meet(self.Gaps(view, self), at, view.starts[at], look)

    class Gaps:
        """A view that doesn't show what is between the girders."""
        def __init__(self, view, skeleton):
            self.view, self.skeleton = view, skeleton
            self.z, self.along, self.to_pixel = view.z, view.along, view.to_pixel

        def keep(self, at, z, normal, is_there, look):
            places = self.view.starts[at] + z[..., None] * self.along
            low = places[..., 2] <= self.skeleton.border
            self.view.keep(at, z, normal, is_there & (low | self.skeleton.is_girder(places)), look)

    def is_girder(self, places):
        body, thick = self.body, self.thick
        if isinstance(body, Face):
            found = np.zeros(places.shape[:-1], bool)
            for a, b in zip(body.points, np.roll(body.points, -1, 0)):
                way = b - a
                part = np.clip((places - a) @ way / max(way @ way, 1e-9), 0, 1)
                found |= np.linalg.norm(places - a - part[..., None] * way, axis=-1) < 1.4 * thick
            # The girders between the edges begin at a corner, and have about the same distance everywhere.
            longest = max((b - a for a, b in zip(body.points, np.roll(body.points, -1, 0))), key=lambda w: w[:2] @ w[:2])
            length = np.linalg.norm(longest[:2])
            if length < 0.5:
                return found
            along = (places[..., :2] - body.points[:, :2].mean(0)) @ longest[:2] / length + length / 2
            apart = length / round(length / 0.7)
            return found | (np.abs(along - apart * np.round(along / apart)) < thick)
        is_tube = isinstance(body, Tube)
        x, y, z = np.moveaxis(places - (body.a if is_tube else body.centre), -1, 0)
        far, radius = np.hypot(x, y), max(body.radius, body.end) if is_tube else body.radii[0]
        part = math.pi / (5 if radius > 0.8 else 3)
        turn = np.arctan2(y, x) / part + 0.5
        found = (np.abs(turn - np.round(turn)) * part * far < thick) & (far > 0.2)
        if is_tube:
            high = body.b[2] - body.a[2]
            if body.radius != body.end and high < 0.25:  # a low lid, whose rims are parts of their own
                return found
            return found | (far > radius - 2 * thick) & (np.minimum(z, high - z) < 1.4 * thick)
        size = math.hypot(radius, body.radii[2]) / math.sqrt(2)
        part = math.pi / 2 / max(2, round(size * math.pi / 2 / 0.6))
        up = np.arcsin(np.clip(z / body.radii[2], 0, 1)) / part
        return found | (np.abs(up - np.round(up)) * part * size < thick)


def steel(look, border):
    """The material `look`, but with the colour of girders above the height `border`."""
    girder = plain(GIRDER, 0.04)

    def mixed(place, normal):
        color, glow = look(place, normal)
        high = (place[:, 2] > border)[:, None]
        return np.where(high, girder(place, normal)[0], color), np.where(high, 0, glow)
    return mixed


class Site(Building):
    """A half-built building: the lower floors are finished, and steel girders stand above them. Around it are a scaffold,
    a crane and builders."""
    has_people = False  # The people who use the building aren't there yet.
    # The building is smaller while it is built, so that the scaffold has room around it. `edge` is where the scaffold begins.
    shrunk, edge, ground, crane_at = 0.84, 1.54, (176, 158, 124), (-1.72, 1.72)

    def __init__(self, type_id, size=1.0):
        super().__init__(self.ground, 0, size)
        self.head = 0.2 / buildings.SIZES.get(type_id, 1)  # the size of the builders
        self.bodies, ground = [], self.bodies
        BUILDINGS[type_id](self)
        self.bodies, whole = ground, self.bodies
        parts = [(scaled(body, self.shrunk), look and self.smaller(look), low * self.shrunk) for body, look, low in whole]
        main = [body for body, _, low in parts if low != NOWHERE and is_large(body)]
        high = min(2.6, max((np.max(body.ends([UP]), 0)[2] for body in main), default=0.7))
        border = max(0.5, 0.58 * high)
        for body, look, low in parts:
            self.build(body, look, low, border)
        self.scaffold(border)
        self.crane()
        self.materials()

    def smaller(self, look):
        return lambda place, normal: look(place / self.shrunk, normal)

    def build(self, body, look, low, border):
        """Adds a part of the building, as far as it is already built."""
        bottom, top = (f(c[2] for c in body.corners()) for f in (min, max))
        if top > border + 0.02 and is_large(body):
            self.bodies.append((Skeleton(body, border), look and steel(look, border), low))
            # The highest finished floor is below the girders.
            floor = tiled((214, 208, 196), 0.42)
            if isinstance(body, Face) and top - bottom < 1e-6:
                self.face(body.points * (1, 1, 0) + (0, 0, border), floor)
            elif isinstance(body, Tube) and bottom < border:
                self.round(*body.a[:2], body.radius, border - 0.02, 0.02, floor)
        elif bottom < border:
            self.bodies.append((body, look, low))

    def flag(self, x, y, z, h, color):
        """There are no flags before the building is finished."""

    def tree(self, x, y, size=0.3, shift=1.0):
        """Trees are planted last."""

    def thin(self, a, b, r, look):
        """A thin part without a shadow."""
        self.add(Tube(a, b, r), look, NOWHERE)

    def scaffold(self, height):
        """A scaffold along the right side, so that the left side remains visible. A builder stands on it."""
        inner, outer, floors = self.edge, self.edge + 0.4, 1 if height < 1.5 else 2
        top = floors * 0.62
        places = [-1.8 + i * 0.88 for i in range(5)]
        for y in places:
            self.thin((inner, y, 0), (inner, y, top + 0.3), 0.038, POLE)
            self.thin((outer, y, 0), (outer, y, top), 0.038, POLE)
        for floor in range(floors):
            low, high = floor * 0.62, floor * 0.62 + 0.6
            if floor:
                self.thin((outer, places[0], low), (outer, places[-1], low), 0.028, POLE)
            for i, (a, c) in enumerate(zip(places, places[1:])):
                ends = (low, high) if (i + floor) % 2 else (high, low)
                self.thin((outer, a, ends[0]), (outer, c, ends[1]), 0.024, POLE)
        self.block(inner - 0.04, -1.9, outer - inner + 0.08, 3.74, top - 0.06, 0.07, ribbed(PLANK, 0, 0.16, 0.2))
        self.thin((inner, -1.8, top + 0.28), (inner, 1.72, top + 0.28), 0.026, CRANE)
        self.builder(1, inner + 0.2, 0.3, top + 0.01)

    def builder(self, which, x, y, z=0.0):
        person = heroes.Statue(heroes.BUILDERS[which], x, y, self.head)
        person.move((0, 0, z))
        self.add(person, person.look, NOWHERE)
        heroes.shadow(self, x, y, self.head, z)

    def crane(self):
        """A crane in the left corner. Its arm reaches over the building. It has no shadow, which would cover the
        building."""
        x, y, top, wide = *self.crane_at, 4.0, 0.12
        at = lambda far, z: (x + far, y - far, z)  # a point below or above the arm
        self.block(x - 0.26, y - 0.26, 0.52, 0.52, 0, 0.14, (170, 172, 170))
        corners = [(x + a * wide, y + b * wide) for a, b in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
        for (a, b), (c, d) in zip(corners, corners[1:] + corners[:1]):
            self.thin((a, b, 0.1), (a, b, top), 0.036, CRANE)
            for i in range(10):
                low = 0.14 + i * 0.385
                ends = ((a, b), (c, d)) if i % 2 else ((c, d), (a, b))
                self.thin((*ends[0], low), (*ends[1], low + 0.385), 0.022, CRANE)
        # the arm with its ropes
        reach = 2.62
        self.thin(at(-0.42, top), at(reach, top), 0.045, CRANE)
        self.thin(at(0, top + 0.22), at(reach - 0.1, top + 0.22), 0.03, CRANE)
        for i in range(9):
            a = i * 0.28
            self.thin(at(a, top), at(a + 0.14, top + 0.22), 0.02, CRANE)
            self.thin(at(a + 0.14, top + 0.22), at(a + 0.28, top), 0.02, CRANE)
        self.thin(at(0, top), at(0, top + 0.62), 0.05, CRANE)
        for far, up in ((-0.4, 0.04), (reach * 0.7, 0.22)):
            self.thin(at(0, top + 0.6), at(far, top + up), 0.014, DARK)
        # the counterweight and the cabin with its window
        self.board(x - 0.56, y + 0.2, 0.3, 0.3, top - 0.3, 0.36, (128, 136, 150))
        self.board(x - 0.02, y - 0.02, 0.3, 0.3, top - 0.36, 0.34, (240, 242, 240))
        self.board(x + 0.04, y + 0.28, 0.2, 0.01, top - 0.26, 0.18, (70, 132, 178))
        # the hook and its load
        far, low = 2.3, 3.0
        self.thin(at(far, top), at(far, low + 0.42), 0.026, DARK)
        self.board(*at(far - 0.08, 0)[:2], 0.16, 0.16, top - 0.08, 0.1, DARK)
        self.add(Ball(at(far, low + 0.42), 0.07), (214, 64, 48), NOWHERE)
        u, v, _ = at(far, 0)
        for side in (-0.26, 0.26):
            self.thin((u, v, low + 0.4), (u + side, v, low + 0.16), 0.022, DARK)
        self.board(u - 0.4, v - 0.14, 0.8, 0.28, low, 0.16, ribbed(PLANK, 2, 0.08, 0.3))

    def materials(self):
        """Bricks on the ground, and a builder next to them."""
        for x, z in ((-0.9, 0), (-0.6, 0), (-0.9, 0.2)):
            self.block(x, self.edge + 0.08, 0.28, 0.24, z, 0.19, STONE)
        self.builder(0, 0.2, self.edge + 0.16)


def is_large(body):
    """Returns true if a part of a building is so large that it needs girders: a wall, a roof, a round tower or a dome."""
    if isinstance(body, Face):
        return np.ptp(body.points, 0).max() > 0.5
    if isinstance(body, Tube):
        return body.radius > 0.3 and np.allclose(body.a[:2], body.b[:2])
    return isinstance(body, Ball) and body.above > -math.inf and body.radii[0] > 0.3


def smoke():
    """Smoke above a damaged building."""
    picture = np.zeros((256 * 3, 256 * 3, 4))
    y, x = np.mgrid[:768, :768] / 3
    for i, (cx, cy, r) in enumerate(((126, 186, 26), (140, 158, 32), (120, 126, 38), (146, 92, 42), (124, 56, 44))):
        far = np.hypot(x - cx, y - cy) / r + 0.5 * (noise(x + 40 * i, y, scale=0.07) - 0.5) + 0.3 * (noise(x, y + 40 * i,
                scale=0.19) - 0.5)
        alpha = np.clip(1.15 - far, 0, 1) * (0.96 - 0.12 * i)
        grey = (52 + 12 * i + 46 * np.clip((cx - x + cy - y) / r / 2 + 0.3, 0, 1))[..., None] * np.array([1, 0.96, 0.94])
        picture[..., :3] = picture[..., :3] * (1 - alpha[..., None]) + grey * alpha[..., None]
        picture[..., 3] = picture[..., 3] * (1 - alpha) + 255 * alpha
    mean = picture.reshape(256, 3, 256, 3, 4).mean((1, 3))
    mean[..., :3] = np.where(mean[..., 3:] > 0, mean[..., :3] * 255 / np.maximum(mean[..., 3:], 1), 0)
    for x, y, size in ((58, 128, 46), (140, 118, 38), (96, 160, 54)):
        put(mean, flat(fire)(size), x, y)
    return np.clip(mean, 0, 255).astype(np.uint8)


# All signs in the base and on the map are dark. The colour of the rim says what they mean. Golden: something is ready for
# the player or belongs to the player. Green: a friend, or a possible upgrade. Red: an enemy, or something that is broken or
# will be lost. Silver: all others. A hint at what the player could do has a darker rim.
DARK_RIM, SILVER, GOLDEN, GREEN, RED_RIM = (14, 22, 36), (164, 186, 210), (250, 196, 78), (112, 208, 104), (236, 88, 66)
HINT_RIM = (122, 144, 170)
SIGN_BLUE = (40, 64, 102)


def sign_ground(y, height):
    """Returns the colour of a row in a sign. `height` is the height of the sign."""
    return shade(SIGN_BLUE, 1.12 - 0.56 * y / height)


def bubble(draw, rim=GOLDEN, size=60, has_tip=True, ground=None):
    """A sign above a building or a place. `draw` draws its content with positions from 0 to 96. `size` is the size of the
    content. `ground` is the colour behind the content if it isn't dark."""
    def picture():
        p = Picture(96, 102 if has_tip else 81)
        for inset, color in ((0, DARK_RIM), (2.5, rim)):
            if has_tip:
                p.fill([(32 + inset, 70), (64 - inset, 70), (48, 100 - 1.8 * inset)], color)
            disc(p, 48, 40.5, 40.5 - inset, color)
        disc(p, 48, 40.5, 33, shade(rim, 0.5))
        edge = lambda y: 48 - math.sqrt(max(0, 31.5 ** 2 - (y - 40.5) ** 2))
        for y in range(9, 72):
            p.fill_row(edge, y, shade(ground, 1.2 - 0.4 * (y - 9) / 63) if ground else sign_ground(y - 9, 63))
        whole = p.pixels().astype(float)
        if draw:
            put(whole, draw(size), 48 - size / 2, 40.5 - size / 2)
        return whole.astype(np.uint8)
    return picture


def plate(rim, ground=None):
    """A plate for a number or a time. Its middle can be stretched. `ground` is its colour if it isn't dark."""
    picture = Picture(24, 30)
    for inset, color in ((0, DARK_RIM), (1, rim)):
        a, b, right, low = inset, 7 + inset * 0.4, 24 - inset, 30 - inset
        picture.fill([(b, a), (24 - b, a), (right, b), (right, 30 - b), (24 - b, low), (b, low), (a, 30 - b), (a, b)], color)
    edge = lambda y: 4 + max(0, 8.5 - min(y, 30 - y))
    for y in range(4, 26):
        picture.fill_row(edge, y, shade(ground, 1.1 - 0.3 * (y - 4) / 22) if ground else sign_ground(y - 4, 22))
    return picture.pixels()


def hint(draw, part=0.7, rim=HINT_RIM):
    """A sign that only says what the player could do. It is smaller and darker than a bubble with a reward. Its picture is as
    large as that of a bubble, and the tips of both are at the same place. `part` is the size of the sign, if a bubble has the
    size 1."""

    def picture():
        p = Picture(96, 102)
        at = lambda x, y: (48 + (x - 48) * part, 100 + (y - 100) * part)
        for inset, color in ((0, DARK_RIM), (3, rim)):
            p.fill([at(32 + inset, 70), at(64 - inset, 70), at(48, 100 - 1.8 * inset)], color)
            disc(p, *at(48, 40.5), (40.5 - inset) * part, color)
        x, y = at(48, 40.5)
        disc(p, x, y, 33.5 * part, shade(SIGN_BLUE, 0.9))
        whole = p.pixels().astype(float)
        if draw:
            size = round(64 * part)
            put(whole, draw(size), x - size / 2, y - size / 2)
        return whole.astype(np.uint8)
    return picture


# The ground of a plate on the map says who owns the place: blue the player, green a friend, red an enemy. White numbers
# must be readable on it.
OWN_RIM = (112, 172, 255)
PLATES = {'Plate': (SILVER,), 'OwnPlate': ((178, 214, 255), (30, 98, 208)), 'GoodPlate': ((184, 240, 176), (32, 122, 50))}


def hostile_plate():
    """The plate of an enemy. Its sides are pointed, because not everybody can tell its red from the green of friends."""
    picture = Picture(36, 54)
    for inset, color in ((0, DARK_RIM), (1, (255, 196, 180)), (4, None)):
        edge = lambda y: 1.2 * inset + 10 * abs(y - 27) / 27  # with sharper points, two digits would cover the rim
        for y in range(inset, 54 - inset):
            picture.fill_row(edge, y, color or shade((206, 38, 26), 1.1 - 0.3 * (y - 4) / 46))
    return picture.pixels()


BUBBLES = {name: bubble(thing, {'Repair': RED_RIM, 'Alarm': RED_RIM, 'Upgrade': GREEN}.get(name, GOLDEN)) for name, thing in {
    'Uranium': REWARDS['Uranium'], 'Titanite': REWARDS['Titanite'], 'Repair': JOBS['Build'], 'Boost': REWARDS['Energy'],
    'Research': REWARDS['Researcher'], 'Wounded': CROSS, 'Plain': None, 'Alliance': PLACES['Alliance'], 'Gift': REWARDS['Gift'],
    'Ranks': flat(ranks), 'Alarm': CLOCK, 'Upgrade': REWARDS['Production']}.items()}
# The player can collect something. This is the brightest sign.
DONE = flat(lambda p: done(p, (255, 255, 255)))
BUBBLES['Done'] = bubble(DONE, GOLDEN, 54, ground=(66, 178, 52))
NOTES = {name: bubble(thing, SILVER, 62) for name, thing in {
    'Plain': None, 'Alliance': PLACES['Alliance'], 'Time': CLOCK, 'Folder': REWARDS['Folder'], 'Shield': flat(broad_shield),
    'Lock': LOCK, 'Unlocked': UNLOCKED, 'Attack': PLACES['Army'], 'Friend': PLACES['Contacts'], 'Scouts': flat(field_glass),
    'Revenge': PLACES['GoTo']}.items()}
HINTS = {name: hint(thing) for name, thing in {
    'Plain': None, 'Alliance': PLACES['Alliance'], 'Boost': REWARDS['Energy'], 'Research': REWARDS['Researcher'],
    'Ranks': flat(ranks), 'Traps': flat(trap), 'Monster': flat(claws)}.items()}
# The sign of the best upgrade is a bubble. The others look the same, but are much smaller.
HINTS['Upgrade'] = hint(REWARDS['Production'], 0.58, GREEN)


def march_arrow(color):
    return flat(lambda p: p.fill([(48, 8), (82, 80), (48, 62), (14, 80)], color))


MARCHES = {name: bubble(march_arrow(color), color, 54) for name, color in (('Own', OWN_RIM), ('Foreign', SILVER), ('Hostile', RED_RIM))}


def outline(p):
    """The outline around objects on the map. The game colours it."""
    at = lambda r, a: p.at(r * math.cos(a / 24 * math.pi), r * math.sin(a / 24 * math.pi))
    for a in range(48):
        p.fill([at(2.15, a), at(2.15, a + 1), at(1.9, a + 1), at(1.9, a)], (255, 255, 255))


def trail(p):
    """An arrow on the path of a march. The picture repeats along the path, and the game colours it."""
    for rim, color in ((3, (60, 60, 60)), (0, (255, 255, 255))):
        p.fill([(9 - rim * 1.5, 5 - rim), (30 + rim / 2, 5 - rim), (54 + rim * 1.3, 16), (30 + rim / 2, 27 + rim),
                (9 - rim * 1.5, 27 + rim), (27 - rim * 1.5, 16)], color)


def road(rim, color):
    """The path of a march that concerns the player: a coloured band with white arrows. The picture repeats along the
    path."""
    def draw(p):
        for inset, tone in ((0, rim), (3, color)):
            p.fill([(-2, inset), (66, inset), (66, 38 - inset), (-2, 38 - inset)], tone)
        p.fill([(9, 8), (30, 8), (54, 19), (30, 30), (9, 30), (27, 19)], (255, 255, 255))
    return draw


def dust():
    """A cloud of dust behind a vehicle that drives to the right."""
    y, x = np.mgrid[:96 * 2, :160 * 2] / 2
    color, alpha = np.full(x.shape + (3,), 214.0), np.zeros(x.shape)
    for a, b, r, part in ((26, 62, 15, 0.35), (50, 56, 21, 0.5), (76, 60, 24, 0.66), (104, 64, 22, 0.8), (128, 68, 17, 0.9),
                          (62, 72, 15, 0.6), (92, 76, 15, 0.8)):
        far = np.hypot(x - a, y - b) / r
        cover = part * np.clip((1 - far) / 0.3, 0, 1)
        lit = np.clip(0.5 - 0.5 * ((x - a) + 1.6 * (y - b)) / r / 1.9, 0, 1)[..., None]  # the sun is on the upper left
        puff = np.array((188., 162., 120.)) * (1 - lit) + np.array((248., 234., 202.)) * lit
        whole = cover + alpha * (1 - cover)
        color = (puff * cover[..., None] + color * (alpha * (1 - cover))[..., None]) / np.maximum(whole, 1e-6)[..., None]
        alpha = whole
    return smaller(np.concatenate([color, alpha[..., None] * 255], 2), 2)


def dome():
    """A shield. It is brighter near its edge."""
    y, x = np.mgrid[:236 * 2, :256 * 2] / 2
    across, up = (x - 128) / 84, (166 - y) / np.where(y < 166, 83, 42)
    far = np.sqrt(across ** 2 + up ** 2)
    alpha = np.where(far < 1, 0.3 + 0.7 * far ** 5, 0) * 255
    shown = np.concatenate([np.broadcast_to((150., 200., 240.), alpha.shape + (3,)), alpha[..., None]], 2)
    shown[..., :3] += (40 * np.exp(-((across + 0.45) ** 2 + (up - 0.55) ** 2) / 0.05))[..., None]
    mean = shown.reshape(236, 2, 256, 2, 4).mean((1, 3))
    return np.clip(np.where(mean[..., 3:] > 0, mean, 0), 0, 255).astype(np.uint8)


def cloud():
    """The shadow of a cloud, with soft edges."""
    y, x = np.mgrid[:96, :128] + 0.5
    near = sum(np.exp(-((x - a) ** 2 + 1.3 * (y - b) ** 2) / r ** 2) for a, b, r in ((38, 52, 19), (60, 42, 23), (90, 50, 19), (66, 56, 22)))
    shown = np.full((96, 128, 4), (24., 34., 30., 255.))
    shown[..., 3] *= step(near - 0.5, 0.9)
    return np.round(shown).astype(np.uint8)


def rain(p):
    for i in range(40):
        x, y = i * 53 % 128, i * 31 % 104
        stroke(p, (x, y), (x + 6, y + 22), 0.8, (206, 218, 230))


def wave(p):
    """Two strokes with pointed ends, like the waves on the rivers of the map."""
    for x, y, half, high in ((29, 5, 28, 2.4), (42, 14, 20, 1.8)):
        p.fill([(x - half, y), (x - 0.3 * half, y - high), (x + 0.5 * half, y - high), (x + half, y), (x + 0.4 * half, y + high),
                (x - 0.5 * half, y + high)], (226, 242, 248))


WEATHER = {'Rain': (128, 128, rain), 'Wave': (64, 20, wave)}


def crate():
    b = Building(None)
    b.width, b.height = 28, 32
    b.block(-0.5, -0.5, 1, 1, 0, 0.9, ribbed(PLANK, 2, 0.3, 0.35))
    b.fit(1)
    return b.pixels()


def builder(which):
    """A builder who walks around on a construction site."""
    model = Model()
    person = heroes.Statue(heroes.BUILDERS[which], 0, 0, 0.33, 0.1)
    Solid.add(model, person, person.look, NOWHERE)
    heroes.shadow(model, 0, 0, 0.33)
    return model.pixels()


def street_car(color):
    """A car that drives through the base."""
    b, glass = Model(), (64, 96, 126)
    for x in (-0.78, 0.82):
        wheel(b, x, -0.4, 0.31)
        wheel(b, x, 0.62, 0.31)
    body(b, [(-1.32, 0.3), (1.36, 0.3), (1.42, 0.6), (1.28, 0.78), (0.6, 0.88), (-1.28, 0.88)], -0.56, 1.12, color)
    body(b, [(0.55, 0.86), (0.18, 1.34), (-0.78, 1.36), (-1.1, 0.86)], -0.5, 1.0, shade(color, 1.12))
    for outline in ([(0.42, 0.92), (0.14, 1.27), (-0.24, 1.28), (-0.24, 0.92)], [(-0.33, 0.92), (-0.33, 1.28), (-0.73, 1.29), (-0.95, 0.92)]):
        body(b, outline, 0.5, 0.02, glass)
    b.face([(0.57, -0.43, 0.9), (0.57, 0.43, 0.9), (0.22, 0.43, 1.31), (0.22, -0.43, 1.31)], (84, 124, 158))
    b.block(1.34, -0.58, 0.12, 1.16, 0.3, 0.13, (226, 228, 226))
    for y in (-0.4, 0.4):
        b.ball((1.38, y, 0.62), 0.09, SHINING)
    return smaller(b.pixels().astype(float), 2)


def squad():
    """Two soldiers who march to the lower right."""
    model = Model()
    for x, looks in ((-0.65, 'woman'), (0.65, 'man')):
        soldier = heroes.Trooper(*PEOPLE[looks], cloth=shade(BLUE, 1.2))
        soldier.stride = 1.3
        statue = heroes.Statue(soldier, x, 0, 0.33, -math.pi / 4)
        Solid.add(model, statue, statue.look, NOWHERE)
        heroes.shadow(model, x, 0, 0.33)
    return smaller(model.pixels().astype(float), 2)


def stage():
    """The platform that a building or troops stand on when a screen is about them. It has the size that
    `Controls/Stage` needs."""
    b = Building(None)
    b.width, b.height, b.unit, b.x, b.y = 1000, 540, 67.6, 500, 352
    platform(b, 0.3)
    y, x = np.mgrid[:540, :1000] / 2
    light = np.zeros((540, 1000, 4))
    far = np.hypot((x - 250) / 245, (y - 136) / 134)
    rays = 0.8 + 0.2 * np.cos(np.arctan2(y - 290, x - 250) * 22)
    light[..., :3] = (150, 186, 220)
    light[..., 3] = 82 * np.clip(1 - far, 0, 1) ** 1.4 * rays
    put(light, b.pixels(), 0, 0)
    return np.clip(light, 0, 255).astype(np.uint8)


def birds(p):
    for x, y, size in ((20, 26, 1), (40, 16, 0.8), (58, 30, 1.05), (74, 18, 0.75), (34, 42, 0.85), (84, 40, 0.9)):
        for side in (-1, 1):
            p.fill([(x, y), (x + side * 4 * size, y - 3.4 * size), (x + side * 9 * size, y - 1.2 * size),
                    (x + side * 4.4 * size, y - 1.6 * size)], (40, 46, 50))


def steam():
    """A white puff above a chimney. It consists of round lumps with light from the upper left."""
    y, x = np.mgrid[:64, :64] - 31.5
    free, light, total = np.ones((64, 64)), np.zeros((64, 64)), np.full((64, 64), 1e-6)
    for dx, dy, r in ((0, 1, 19), (-12, 4, 12), (12, 5, 12), (-6, -9, 14), (8, -8, 12), (1, 12, 12)):
        far = np.hypot(x - dx, y - dy) / r
        lump = np.clip(1.25 - far, 0, 1)
        free *= 1 - np.clip(1.6 * lump, 0, 1)
        light -= lump ** 3 * (x - dx + 1.4 * (y - dy)) / r
        total += lump ** 3
    shown = np.full((64, 64, 4), 255.0)
    shown[..., :3] = np.array((236, 238, 242)) + (light / total - 0.02 * (x + y) / 2).clip(-1, 1)[..., None] * np.array((20, 18, 14))
    shown[..., 3] = 240 * (1 - free)
    return np.clip(shown, 0, 255).astype(np.uint8)


def puff():
    """A soft puff of smoke."""
    y, x = np.mgrid[:64, :64] - 31.5
    far = np.hypot(x, y) / 30 + 0.3 * (noise(x + 90, y + 90, scale=0.06) - 0.5)
    shown = np.full((64, 64, 4), 236.0)
    shown[..., :3] -= (24 * np.clip((x + y) / 40, 0, 1))[..., None]
    shown[..., 3] = 205 * np.clip(1.05 - far, 0, 1) ** 1.2
    return shown.astype(np.uint8)
