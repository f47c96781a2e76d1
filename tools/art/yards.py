"""The drill course on a cell of the base that has no slot. It stands on the ground like a building."""
import math

from . import heroes
from .paint import shade
from .parts import OLIVE, WHITE, WOOD
from .showpiece import Landmark, calm
from .solid import NOWHERE, plain, ribbed
from .troops import PEOPLE


def runner(b, x, y, looks):
    """A soldier who runs to the lower right."""
    trooper = heroes.Trooper(*PEOPLE[looks], cloth=shade(OLIVE, 1.15))
    trooper.stride = 1.4
    statue = heroes.Statue(trooper, x, y, 0.2, -math.pi / 4)
    b.add(statue, statue.look, NOWHERE)
    heroes.shadow(b, x, y, 0.2, 0)


def course(b):
    """Soldiers run over the obstacles of a drill course."""
    sand, wood = plain((196, 174, 126), 0.3), ribbed((150, 108, 66), 2, 0.1)
    b.slab(-1.8, -1.75, 3.6, 3.5, 0.004, plain((150, 146, 92), 0.3))
    for y in (-1.5, 0.2):
        b.slab(-1.7, y, 3.4, 1.3, 0.008, sand)
    b.block(-0.35, -1.5, 0.14, 1.3, 0, 0.7, wood)  # a wall to climb over
    for x in (0.75, 1.25):  # hurdles
        for y in (-1.4, -0.3):
            b.tube((x, y, 0), (x, y, 0.3), 0.035, WHITE)
        b.tube((x, -1.4, 0.3), (x, -0.3, 0.3), 0.04, (196, 84, 62))
    for i in range(8):  # tyres
        x, y = -1.45 + i // 2 * 0.34, 0.62 + i % 2 * 0.36
        b.round(x, y, 0.17, 0, 0.1, (58, 60, 62))
        b.round(x, y, 0.09, 0.1, 0.005, plain((150, 130, 92), 0.1))
    for y in (0.3, 1.4):  # a frame with a net
        b.tube((0.85, y, 0), (0.85, y, 1.15), 0.05, WOOD)
    b.tube((0.85, 0.3, 1.15), (0.85, 1.4, 1.15), 0.05, WOOD)
    for i in range(1, 5):
        b.tube((0.85, 0.3 + i * 0.22, 0), (0.85, 0.3 + i * 0.22, 1.15), 0.014, (222, 206, 160))
        b.tube((0.85, 0.3, i * 0.23), (0.85, 1.4, i * 0.23), 0.014, (222, 206, 160))
    for x, y, looks in ((-1.2, -0.85, 'man'), (0.3, -0.85, 'woman'), (-0.6, 0.85, 'sergeant'), (1.45, 0.85, 'man')):
        runner(b, x, y, looks)


def drill_course():
    b = Landmark(None)
    b.shadow = True
    course(b)
    return calm(b.pixels())
