"""Military yards on the cells of the base that have no slots. They stand on the ground like buildings."""
import math

from . import heroes, troops, vehicles
from .clay import Daylight
from .paint import shade
from .parts import BLUE, OLIVE, WHITE, WOOD
from .showpiece import Landmark
from .solid import NOWHERE, Tube, plain, ribbed, tiled
from .troops import KHAKI, PEOPLE

CLOTH, TENT = shade(OLIVE, 1.15), (142, 150, 96)


def soldier(b, x, y, looks, z=0.0, stride=0.0):
    """A soldier who looks at the viewer. With `stride`, he runs to the lower right."""
    trooper = heroes.Trooper(*PEOPLE[looks], cloth=CLOTH)
    trooper.stride = stride
    statue = heroes.Statue(trooper, x, y, 0.2, -math.pi / 4 if stride else 0)
    statue.move((0, 0, z))
    b.add(statue, statue.look, NOWHERE)
    heroes.shadow(b, x, y, 0.2, z)


def parked(b, draw, x, y, size, color, order=(0, 1, 2)):
    vehicles.park(b, draw, x, y, size, order, color, shade(color, 0.8), ())
    b.bodies[-1][0].lamps = Daylight


def sandbags(b, places):
    for i, (x, y) in enumerate(places):
        for layer in range(2):
            b.ball((x, y, 0.08 + 0.15 * layer), (0.18, 0.18, 0.11), ((176, 152, 108), (194, 170, 124))[(layer + i) % 2])


def tank_park(b):
    """Three tanks in a row on concrete."""
    b.slab(-1.8, -1.8, 3.6, 3.6, 0.006, tiled((146, 146, 132), 0.6))
    for i in range(4):
        b.slab(-1.5, -1.74 + i * 1.14, 2.9, 0.05, 0.012, plain((206, 196, 150), 0.1))
    for i in range(3):
        parked(b, lambda model: troops.tank(model, OLIVE), -0.25, -1.14 + i * 1.14, 0.48, OLIVE)
    for x, y, color in ((-1.62, -1.55, OLIVE), (-1.62, -1.25, OLIVE), (-1.62, 1.5, (150, 112, 70))):
        b.round(x, y, 0.12, 0, 0.32, color)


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
        soldier(b, x, y, looks, 0, 1.4)


def camp(b):
    """Soldiers around a fire between their tents."""
    b.round(0, 0, 1.75, 0, 0.006, plain((164, 148, 104), 0.35))
    for x, y in ((-1.0, -1.1), (0.75, -1.2), (-1.2, 0.75)):
        b.gable(x - 0.55, y - 0.46, 1.1, 0.92, 0.01, 0.75, ribbed(TENT, 0, 0.25, 0.1))
    b.round(0.15, 0.15, 0.26, 0, 0.06, (120, 114, 104))
    b.ball((0.15, 0.15, 0.16), (0.15, 0.15, 0.24), plain((255, 160, 60), 0.1, 1.2))
    soldier(b, -0.45, 0.45, 'woman')
    soldier(b, 0.75, -0.3, 'man')
    b.crates(1.1, 0.6)
    b.flag(-0.2, 1.5, 0, 1.3, BLUE)


def post(b):
    """A watchtower with sandbags and a car."""
    b.round(0, 0, 1.7, 0, 0.006, plain((164, 152, 112), 0.35))
    for x in (-1.15, -0.35):
        for y in (-1.15, -0.35):
            b.tube((x, y, 0), (x * 0.95 - 0.04, y * 0.95 - 0.04, 1.5), 0.055, WOOD)
    b.block(-1.3, -1.3, 1.1, 1.1, 1.25, 0.08, ribbed((160, 118, 74), 0))
    soldier(b, -0.66, -0.66, 'sergeant', 1.33)
    for x, y, w, d in ((-1.3, -0.25, 1.1, 0.05), (-0.25, -1.3, 0.05, 1.1)):
        b.block(x, y, w, d, 1.33, 0.26, ribbed(TENT, 2, 0.09))
    b.tube((-0.3, -1.2, 1.33), (-0.3, -1.2, 1.85), 0.04, WOOD)  # a searchlight
    b.tube((-0.36, -1.2, 1.9), (-0.12, -1.05, 1.85), 0.13, shade(OLIVE, 0.7), 0.17)
    b.add(Tube((-0.12, -1.05, 1.85), (-0.1, -1.04, 1.846), 0.14), plain((255, 226, 160), 0, 1.2), NOWHERE)
    b.flag(-1.25, -0.3, 1.33, 1.2, BLUE)
    sandbags(b, [(1.5 * math.cos(t), 1.5 * math.sin(t)) for t in (i * 0.21 - 0.75 for i in range(15)) if abs(t - 0.785) > 0.3])
    parked(b, lambda model: troops.car(model, KHAKI, True), 0.55, 0.1, 0.5, KHAKI)


def yard(draw):
    b = Landmark(None)
    b.shadow = True
    draw(b)
    return b.pixels()


YARDS = {'TankPark': tank_park, 'DrillCourse': course, 'Camp': camp, 'GuardPost': post}
