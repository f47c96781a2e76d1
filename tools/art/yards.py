"""The drill course on a cell of the base that has no slot. It stands on the ground like a building."""
import math

from . import heroes
from .paint import shade
from .parts import OLIVE, WHITE
from .showpiece import Landmark
from .solid import NOWHERE, plain
from .troops import PEOPLE


def runner(b, x, y, looks):
    """A soldier who runs to the lower right."""
    trooper = heroes.Trooper(*PEOPLE[looks], cloth=shade(OLIVE, 1.15))
    trooper.stride = 1.4
    statue = heroes.Statue(trooper, x, y, 0.3, -math.pi / 4)
    b.add(statue, statue.look, NOWHERE)
    heroes.shadow(b, x, y, 0.3, 0)


def course(b):
    """Two soldiers run over the obstacles of a drill course."""
    b.slab(-1.8, -1.75, 3.6, 3.5, 0.004, plain((236, 204, 146), 0.12))
    b.block(-0.5, -1.5, 0.22, 1.3, 0, 1.0, plain((226, 98, 10), 0.04))  # a wall to climb over
    b.block(-0.55, -1.55, 0.32, 1.4, 1.0, 0.1, WHITE)
    for x in (-0.1, 1.5):  # hurdles
        for y in (0.3, 1.5):
            b.tube((x, y, 0), (x, y, 0.42), 0.06, WHITE)
        b.tube((x, 0.2, 0.42), (x, 1.6, 0.42), 0.08, (200, 44, 30))
    runner(b, 0.75, -0.85, 'woman')
    runner(b, 0.7, 0.9, 'man')


def drill_course():
    b = Landmark(None)
    b.shadow = True
    course(b)
    return b.pixels()
