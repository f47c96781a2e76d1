"""The monsters on the map. They belong to the same species as the beast of the title screen, see `siege.py`."""
import numpy as np

from . import clay, siege
from .clay import ball, curve, join, limb, rope, turned
from .solid import NOWHERE, Ball, Solid

FLOOR = -2.25  # the height of the ground below the middle of the head
UPWARD, LARGER = 0.5, 1.3  # the monsters look up at the viewer, and their heads are larger than that of the beast


class Glow(clay.Lamps):
    """Daylight on a monster. The warm light from behind is the same as on the beast of the title screen."""
    shine, sky, floor = (1.75, 1.45, 1.2), (0.5, 0.46, 0.66), (0.5, 0.24, 0.16)
    rim, front = (3.6, 1.7, 0.7), (0.24, 0.2, 0.24)


class Monster(siege.Giant):
    """A small beast that leans on its fists."""
    @staticmethod
    def to_head(p):
        return turned(p - np.array((0, 0.1, 0.25))[:, None], (1, 2), UPWARD) / LARGER

    def parts(self, p):
        found = {name: distance * LARGER for name, distance in self.head(self.to_head(p)).items()}
        s = np.stack([np.abs(p[0]), p[1], p[2]])
        hide = join(ball(p, (0, -1.0, -1.0), (1.3, 1.15, 1.0)), ball(s, (1.3, -0.72, -0.55), (0.74, 0.7, 0.68)), 0.3)
        hide = join(hide, limb(s, (1.5, -0.9, -0.35), (2.0, -1.45, 0.1), 0.5, 0.4), 0.15)
        hide = join(hide, limb(s, (2.0, -1.4, 0.1), (1.72, -1.95, 0.75), 0.42, 0.34), 0.1)
        claw = 9 + 0 * p[0]
        for off in (-0.36, 0.0, 0.36):
            knuckle, tip = (1.72 + off, -1.92, 1.05 - 0.2 * abs(off)), (1.72 + 1.25 * off, -2.05, 1.4 - 0.2 * abs(off))
            hide = join(hide, limb(s, (1.72 + 0.6 * off, -1.9, 0.75), knuckle, 0.22, 0.21), 0.06)
            claw = np.minimum(claw, rope(s, curve([knuckle, np.add(tip, (0, 0.2, 0)), np.add(tip, (0, -0.12, 0.22))], 4), 0.17, 0.01))
        spikes = [limb(s, a, b, r, 0.01) for a, b, r in (
            ((1.5, -0.3, -0.7), (1.95, 0.55, -1.0), 0.24), ((1.85, -0.65, -0.5), (2.6, -0.15, -0.75), 0.2),
            ((2.2, -1.3, 0.0), (2.85, -1.1, -0.25), 0.18), ((0.7, 0.0, -1.2), (0.9, 0.9, -1.7), 0.22))]
        found['hide'] = join(found['hide'], hide, 0.1)
        found['horn'] = np.minimum.reduce([found['horn'], *spikes])
        found['claw'] = claw
        return found

    def color(self, world, found):
        return super().color(self.to_head(world), found)


class Violet(Monster):
    """It has the colours and the horns of the beast. The horns rise more, because the viewer sees them from above."""
    horns = (0.55, 0.75, -0.1), (1.55, 0.6, -0.3), (2.55, 1.2, -0.2), (1.85, 2.1, -0.1)


class Blue(Monster):
    """Its horns point up."""
    horns, thick = ((0.5, 0.75, -0.1), (1.3, 0.9, -0.5), (1.5, 1.7, -0.4), (1.05, 2.5, 0.3)), 0.32
    tones = siege.Giant.tones | {'hide': (48, 84, 112), 'horn': (226, 214, 190), 'claw': (60, 66, 84)}


class Red(Monster):
    """Its horns are rolled up like those of a ram."""
    horns, thick = ((0.5, 0.8, -0.2), (2.3, 1.6, -0.7), (2.5, -0.9, -0.3), (1.25, -0.45, 0.75)), 0.4
    tones = siege.Giant.tones | {'hide': (132, 58, 44), 'horn': (92, 76, 78), 'claw': (60, 46, 48)}


class Standing(clay.Figure):
    """A monster that stands in a scene and looks at the viewer."""
    lamps, size = Glow, 0.72

    def __init__(self, shape):
        self.shape, self.spot = shape, np.array((0, 0, -FLOOR * self.size))
        c = np.sqrt(0.5)
        self.axes = np.array([(c, -c, 0), (0, 0, 1), (c, c, 0)])

    def move(self, by):
        self.spot = self.spot + by

    def corners(self):
        places = np.array([(x, y, z) for x in (-2.95, 2.95) for y in (FLOOR, 3) for z in (-2, 1.7)])
        return list(places @ self.axes * self.size + self.spot)


def monster(kind):
    def draw(b):
        body = Standing(kind())
        for x, y, z, r in ((0, -1.0, -1.0, 1.2), (-1.8, -1.5, 0.3, 0.6), (1.8, -1.5, 0.3, 0.6)):
            b.ghost(Ball(np.array((x, y, z)) @ body.axes * body.size + body.spot, r * body.size), 0)
        b.bodies.append((body, body.look, NOWHERE))
        b.site = 1.6  # the radius of its shadow on the map
    return draw


def picture(draw):
    beast = Solid(480, 345, 1, 0)
    beast.shadow = True
    draw(beast)
    beast.fit(6)
    return beast.pixels()


MONSTERS = {'Monster1': monster(Violet), 'Monster2': monster(Blue), 'Monster3': monster(Red)}
