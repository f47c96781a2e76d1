"""The title screen: the heroes and their tank on a platform."""
import math
from functools import partial

import numpy as np

from . import heroes, siege, vehicles
from .paint import put, spread
from .parts import GOLD, Building
from .solid import light, plain

WIDTH, HEIGHT, BAND = 1080, 672, 84
RADIUS = 3.42  # of the platform


class Platform(Building):
    sun, towards_sun = light((255, 196, 130)) * 2.1, np.array([-0.6, 0.4, 0.85])
    sky, dark = light((140, 138, 168)) * 1.2, light((120, 92, 92)) * 0.6
    cells = 700

    def __init__(self):
        super().__init__(None)
        self.width, self.height, self.unit, self.x, self.y = WIDTH, BAND, 112, WIDTH / 2, 290

    def pixels(self):
        whole, middle = [], self.y
        self.height = BAND
        for top in range(0, HEIGHT, BAND):
            self.y = middle - top
            whole.append(super().pixels())
        self.y = middle
        return np.concatenate(whole)


def deck(place, normal):
    """Metal plates with golden rings. The rim has striped marks."""
    x, y = place[:, 0], place[:, 1]
    far, turn = np.hypot(x, y), np.arctan2(x, y)
    color, _ = plain((112, 124, 142), 0.2)(place, normal)
    around = turn / (2 * math.pi) * 24
    plate = np.where(far > 1.9, np.floor(around), np.floor(around / 2) + 40)
    color = color * (0.94 + 0.12 * (np.sin(plate * 91.7) > 0))[:, None]
    gap = np.minimum(np.abs(around - np.round(around)) * far * 0.26, np.abs(far - 1.9)) < 0.016
    color = np.where((gap & (far > 1.25) & (far < 2.95))[:, None], color * 0.55, color)
    rim, mark = far > 3.1, np.abs(turn * 4 / math.pi - np.round(turn * 4 / math.pi)) < 0.24
    stripe = mark & ((turn * 30 / math.pi + 3 * far) % 1 < 0.5)
    color = np.where(rim[:, None], np.where(stripe[:, None], light((226, 166, 60)), light((66, 74, 90))), color)
    ring = (np.abs(far - 3.06) < 0.04) | (np.abs(far - 1.25) < 0.025)
    return np.where(ring[:, None], light(GOLD), color), 0


def platform(b, thick):
    """A round platform with lamps at its edge."""
    b.round(0, 0, RADIUS, -thick, thick, (92, 104, 122))
    b.round(0, 0, RADIUS + 0.03, -0.12, 0.08, GOLD)
    b.round(0, 0, RADIUS - 0.06, 0, 0.012, deck)
    for i in range(28):
        turn = i * math.pi / 14
        b.ball(((RADIUS + 0.02) * math.cos(turn), (RADIUS + 0.02) * math.sin(turn), 0.15 - thick), 0.055,
               plain((255, 222, 150), 0, 2.2))


# The place and the size of the tank.
TANK = -1.25, 1.5, 1.06
# The heroes, their places in the scene, the pixels per unit of their body, the limits of their pictures in these units, and
# the light on them. Those at the back are smaller.
HEROES = {'Leader': (heroes.CAPTAIN, (1.52, -1.4, 0), 74, (-3.1, 3.7, -5.0, 1.5), heroes.Blaze),
          'Scout': (heroes.COMMANDER, vehicles.hatch(*TANK), 57, (-2.9, 2.9, -3.2, 1.8), heroes.BlazeOnRight),
          'Gunner': (heroes.STORMER, (2.22, 2.04, 0), 98, (-2.85, 3.35, -5.71, 1.29), heroes.BlazeBehind)}
# The directions from the heroes to the mouth of the beast, to the right and down. The lengths are the widths of its light on
# their edges in pixels.
MOUTH = {'Leader': (-21, -8), 'Scout': (12, -8), 'Gunner': (-3, -26)}
CREW = 10, -140, 540, 700  # the left, upper, width and height of the picture of the scout and her tank


def frame(name):
    """Returns the left and upper edge of a hero in the picture of the platform, and the size of the hero."""
    person, place, unit, (left, right, low, high), _ = HEROES[name]
    x, y = Platform().at(*place)
    return (round(x + left * unit), round(y - (high - person.floor() * math.cos(person.steep)) * unit), round((right - left) * unit),
            round((high - low) * unit))


def firelit(draw, way):
    """Adds the light of the beast's fire to the edges that face it. `way` is one of `MOUTH`."""
    def picture():
        whole = draw().astype(float)
        solid, free, steps = np.clip(whole[..., 3] / 85 - 2, 0, 1), 0.0, 26  # shadows have no light
        for step in range(1, steps + 1):
            right, down = (round(far * step / steps) for far in way)
            free = free + (1 - np.roll(solid, (-down, -right), (0, 1))) / steps
        lit = (solid * free ** 1.2)[..., None]
        whole[..., :3] += (255 - whole[..., :3]) * np.minimum(lit * (2.1, 0.86, 0.2), 1)
        return np.round(whole).astype(np.uint8)
    return picture


def hero(name):
    person, _, unit, limits, lamps = HEROES[name]
    return heroes.figure(person, *limits, unit, 2, person.steep, lamps)


def gunner():
    """The hero in front. A soft shadow around him separates him from those behind him."""
    drawn = hero('Gunner').astype(float)
    shadow = 0.62 * np.clip(1.3 * spread(drawn[..., 3:] / 255, 7, 3), 0, 1)
    whole = np.dstack([np.broadcast_to((24.0, 14, 30), (*drawn.shape[:2], 3)), 255 * np.where(shadow < 0.01, 0, shadow)])
    put(whole, drawn, 0, 0)
    return np.round(whole).astype(np.uint8)


def parked():
    """The tank with the shadow of the scout."""
    b, place = Platform(), HEROES['Scout'][1]
    left, top, b.width, b.height = CREW
    b.x, b.y = b.x - left, b.y - top
    vehicles.park(b, *TANK)
    heroes.shadow(b, *place[:2], HEROES['Scout'][2] / b.unit, place[2])
    return Building.pixels(b).astype(float)


def crew():
    """The scout in the hatch of her tank."""
    whole, (left, top, _, _), (x, y, _, _) = parked(), CREW, frame('Scout')
    put(whole, hero('Scout').astype(float), x - left, y - top)
    return np.round(whole).astype(np.uint8)


def spots():
    """Returns the centre of each picture relative to the centre of the platform's picture. `Controls/Backdrop` uses these
    positions."""
    frames = {'Leader': frame('Leader'), 'Scout': CREW, 'Gunner': frame('Gunner')}
    return {name: (round(left + wide / 2 - WIDTH / 2), round(HEIGHT / 2 - top - tall / 2))
            for name, (left, top, wide, tall) in frames.items()}


def army():
    """The platform with the shadows of the heroes and of the tank. The beast holds on to it."""
    b = Platform()
    b.round(0, 0, RADIUS - 0.5, -0.75, 0.4, (70, 80, 96), RADIUS - 0.2)
    platform(b, 0.42)
    vehicles.park(b, *TANK, False)
    for name in ('Leader', 'Gunner'):
        person, (x, y, _), unit, _, _ = HEROES[name]
        heroes.shadow(b, x, y, unit / b.unit, 0, person.stride, person.apart)
    return siege.grip(b.pixels())


PICTURES = {name: firelit(draw, MOUTH[name]) for name, draw in (('Leader', partial(hero, 'Leader')), ('Scout', crew), ('Gunner', gunner))}
