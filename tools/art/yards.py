"""The drill course on a cell of the base that has no slot. It stands on the ground like a building."""
import math

from . import heroes
from .paint import shade
from .parts import OLIVE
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
    """Two soldiers run past a huge target."""
    b.slab(-1.8, -1.75, 3.6, 3.5, 0.004, plain((236, 204, 146), 0.12))
    for i, r in enumerate((1.15, 0.88, 0.6, 0.32)):  # a huge target that faces the viewer
        b.tube((-0.9 + 0.04 * i,) * 2 + (1.3,), (-0.82 + 0.04 * i,) * 2 + (1.3,), r, plain(((206, 32, 26), (244, 238, 224))[i % 2], 0.02, 0.1))
    runner(b, 1.1, -0.75, 'woman')
    runner(b, 0.2, 1.1, 'man')


def drill_course():
    b = Landmark(None)
    b.shadow = True
    course(b)
    return b.pixels()
