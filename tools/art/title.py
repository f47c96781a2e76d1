"""The title screen: the heroes and their vehicles on a platform."""
import math

import numpy as np

from . import heroes, vehicles
from .parts import GOLD, Building
from .solid import light, plain

WIDTH, HEIGHT, BAND = 1080, 1092, 84
RADIUS = 3.42  # of the platform


class Platform(Building):
    sun, towards_sun = light((255, 196, 130)) * 2.1, np.array([-0.6, 0.4, 0.85])
    sky, dark = light((140, 138, 168)) * 1.2, light((120, 92, 92)) * 0.6
    cells = 700

    def __init__(self):
        super().__init__(None)
        self.width, self.height, self.unit, self.x, self.y = WIDTH, BAND, 119, WIDTH / 2, 700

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


# The heroes, their places on the platform, the pixels per unit of their body, and the limits of their pictures in these
# units.
HEROES = {'Leader': (heroes.LEADER, 0.0, 0.1, 102, (-3.2, 4.6, -5.0, 1.8)),
          'Scout': (heroes.SCOUT, 0.76, 2.74, 98, (-2.1, 2.3, -4.8, 1.4)),
          'Gunner': (heroes.GUNNER, 2.9, 0.72, 100, (-2.7, 2.8, -4.6, 2.3))}
STEEP = 0.45  # the angle of the view from above


def hero(name):
    person, _, _, unit, limits = HEROES[name]
    return heroes.figure(person, *limits, unit, 2, STEEP)


def spots():
    """Returns the centre of each hero's picture relative to the centre of the platform's picture. `Controls/Backdrop` uses
    these positions."""
    found = {}
    for name, (person, x, y, unit, (left, right, low, high)) in HEROES.items():
        x, y = Platform().at(x, y)
        # The feet of the person are at this height of the picture.
        floor = person.floor() * math.cos(STEEP)
        found[name] = (round(x + (left + right) / 2 * unit - WIDTH / 2), round(HEIGHT / 2 - y + ((low + high) / 2 - floor) * unit))
    return found


def army():
    """The platform with vehicles and the shadows of the heroes."""
    b = Platform()
    b.round(0, 0, RADIUS - 0.5, -0.75, 0.4, (70, 80, 96), RADIUS - 0.2)
    platform(b, 0.42)
    vehicles.convoy(b)
    for _, x, y, unit, _ in HEROES.values():
        heroes.shadow(b, x, y, unit / b.unit)
    return b.pixels()
