"""The soldiers of the title screen. They are the same people as in the portraits, but from head to foot."""
import math

import numpy as np

from . import clay
from .clay import ball, both, box, join, length, limb, mixed, rope, turned
from .faces import ARMY, DARK, GOLD, Head, star
from .paint import shade, smaller
from .solid import Ball, Tube, noise

FLOOR, HIPS, TOP = -4.42, -2.7, 1.95  # the heights of the ground, of the hips and of the helmets of the troops
NECK, LARGER = np.array((0, -0.85, 0))[:, None], 1.25  # the troops have even larger heads, because their pictures are small


class Sunset(clay.Lamps):
    """The sun is low on the left. The red sky behind a soldier makes a bright rim."""
    sun, shine = (-0.62, 0.5, 0.62), (1.78, 1.36, 0.98)
    sky, floor = (0.40, 0.42, 0.62), (0.24, 0.17, 0.17)
    back, rim = (0.8, 0.4, -0.45), (2.9, 1.6, 0.86)


class Spotlight(Sunset):
    """The light on the heroes. A cold light from behind makes them stand out."""
    shine, back, rim = (2.0, 1.47, 1.0), (0.66, 0.12, -0.86), (1.4, 2.5, 4.6)
    warmth = 0.3


class Blaze(clay.Lamps):
    """A fire burns on the left behind the heroes, and the evening sky in front of them is blue."""
    sun, shine = (-0.64, 0.56, 0.54), (1.85, 1.42, 1.02)
    sky, floor, front = (0.27, 0.34, 0.56), (0.24, 0.17, 0.18), (0.22, 0.28, 0.44)
    back, rim, warmth = (-0.85, 0.16, -0.5), (10.0, 3.9, 1.0), 0.3


class BlazeBehind(Blaze):
    """The fire burns behind the hero, who is in front of all others and has more light."""
    back, front = (0.0, 0.4, -0.9), (0.42, 0.4, 0.48)


class BlazeOnRight(Blaze):
    """The fire burns on the right behind the hero."""
    back = 0.85, 0.16, -0.5


class Body(Head):
    """`arms` contains the elbow and the hand of the right and of the left arm. `gear` is a function that returns the
    distances to what the soldier carries."""
    scarf, tails = (70, 116, 190), ()  # the colour of the scarf, and the length, the height and the depth of its ends
    shoulder, arm, has_sleeves = 0.84, 1.0, True  # how far apart the shoulders are, and how thick the arms are

    def dress(self, p):
        return self.body(p, p) | self.gear(p)

    def body(self, p, shaped):
        """Returns the distances to the body and its clothes. `shaped` are the same points relative to an ordinary body. Only
        the arms don't need them."""
        x, y, z = shaped
        s = np.stack([np.abs(x), y, z])
        folds = 0.018 * np.sin(13 * y + 5 * np.sin(2.6 * x + 1)) * np.sin(3.1 * x + 2 * z + 0.6)
        torso = join(ball(shaped, (0, -1.72, 0), (0.82, 0.72, 0.6)), ball(shaped, (0, -2.4, 0), (0.68, 0.5, 0.54)), 0.25)
        cloth = join(torso, ball(s, (0.76, -1.4, -0.02), (0.34, 0.32, 0.34)), 0.14) + folds
        found = {'glove': 9 + 0 * x, 'cuff': 9 + 0 * x}
        for side, (elbow, hand) in zip((-1, 1), self.arms):
            shoulder = np.array((side * self.shoulder, -1.42, -0.02))
            elbow, hand = np.array(elbow), np.array(hand)
            arm = join(limb(p, shoulder, elbow, 0.29 * self.arm, 0.25 * self.arm),
                       limb(p, elbow, hand, 0.25 * self.arm, 0.21 * self.arm), 0.06)
            way = (hand - elbow) / np.linalg.norm(hand - elbow)
            # The cloth is creased at the elbow.
            off = p - elbow[:, None]
            arm = arm + 0.022 * np.sin(24 * (way @ off)) * np.exp(-(length(*off) / 0.36) ** 2)
            if self.has_sleeves:
                cloth = join(cloth, arm, 0.09)
            else:
                muscle = ball(p, shoulder + 0.62 * (elbow - shoulder), 0.34 * self.arm)
                found['arm'] = np.minimum(found.get('arm', 9), join(arm, muscle, 0.12))
                cloth = join(cloth, limb(p, shoulder, shoulder + 0.42 * (elbow - shoulder), 0.36 * self.arm), 0.09)
            found['cuff'] = np.minimum(found['cuff'], limb(p, hand - 0.2 * way, hand - 0.08 * way, 0.25 * self.arm))
            for name, distance in self.hand(p, hand + 0.1 * way, way, side).items():
                found[name] = np.minimum(found.get(name, 9), distance)
        legs = limb(s, (0.32, -2.85, 0), (0.46, -3.42, 0.1), 0.36, 0.31)
        legs = join(legs, limb(s, (0.46, -3.42, 0.1), (0.52, -3.92, 0.0), 0.31, 0.32), 0.08)
        legs = join(legs, ball(shaped, (0, -2.72, 0), (0.7, 0.36, 0.55)), 0.15)
        legs = legs + 0.022 * np.sin(17 * y + 4 * np.sin(4 * s[0])) * np.clip(-y - 2.9, 0, 1)
        found |= {'cloth': cloth, 'trousers': legs}
        boots = join(limb(s, (0.53, -3.9, 0.0), (0.55, -4.15, 0.0), 0.33, 0.29), ball(s, (0.6, -4.2, 0.22), (0.31, 0.25, 0.46)),
                     0.1)
        found['boot'] = both(boots, FLOOR + 0.1 - y, 0.03)
        found['boot'] = np.minimum(found['boot'], limb(s, (0.52, -3.84, 0.0), (0.52, -3.87, 0.0), 0.37))
        found['sole'] = both(boots - 0.03, np.abs(y - FLOOR - 0.06) - 0.06, 0.02)
        found['lace'] = both(boots - 0.025, np.maximum(np.abs((y + 4) % 0.12 - 0.06) - 0.022,
                                                       np.maximum(np.abs(s[0] - 0.57) - 0.12, -z)), 0.01)
        found['pad'] = join(ball(s, (0.48, -3.42, 0.36), (0.22, 0.25, 0.14)), both(legs - 0.03, np.abs(y + 3.42) - 0.06, 0.02),
                            0.03)
        # A vest with straps, pouches and a belt.
        vest = both(torso - 0.1, np.maximum(s[0] - 0.66, np.maximum(y + 1.24 - 0.5 * np.maximum(s[0] - 0.3, 0), -2.5 - y)),
                    0.07)
        found['vest'] = vest + 0.5 * folds
        found['leather'] = both(torso - 0.15, np.maximum(np.abs(s[0] - 0.44) - 0.09, -2.5 - y), 0.03)
        found['leather'] = np.minimum(found['leather'], both(length(x / 0.76, z / 0.62) - 1, np.abs(y + 2.62) - 0.11, 0.04) *
                                      0.62)
        found['metal'] = box(s, (0.44, -1.72, 0.66), (0.12, 0.08, 0.09), 0.03)
        found['gold'] = box(shaped, (0, -2.62, 0.64), (0.17, 0.13, 0.06), 0.03)
        pouches = [((0.2, -2.16, 0.66), (0.155, 0.2, 0.13)), ((0.55, -2.2, 0.55), (0.15, 0.2, 0.13)),
                   ((0.5, -2.8, 0.5), (0.19, 0.2, 0.14)), ((0.78, -2.78, 0.1), (0.13, 0.22, 0.2))]
        found['pouch'] = np.minimum.reduce([box(s, place, half, 0.05) for place, half in pouches])
        found['flap'] = np.minimum.reduce([
            box(s, (a, b + 0.62 * high, c + 0.015), (wide + 0.02, 0.42 * high, deep + 0.02), 0.04)
            for (a, b, c), (wide, high, deep) in pouches])
        found['button'] = np.minimum.reduce([
            ball(s, (a, b + 0.35 * high, c + deep + 0.03), 0.035) for (a, b, c), (_, high, deep) in pouches[:3]])
        # A scarf that blows in the wind.
        collar = ball(shaped, (0, -1.07, 0.04), (0.66, 0.2, 0.58)) + 0.03 * np.sin(8 * np.arctan2(x, z) + 9 * y)
        found['scarf'] = collar
        for long, high, deep in self.tails:
            part = np.clip((x - 0.4) / long, -0.2, 1)
            off = y - high - 0.3 * part - 0.1 * np.sin(6 * part + deep)
            sheet = np.abs(z - deep - 0.12 * np.sin(9 * part + 3 * off)) - 0.03
            end = np.maximum(0.4 - x, x - 0.4 - long)
            tail = both(sheet, np.maximum(np.abs(off) - 0.15 - 0.09 * part, end), 0.02)
            found['scarf'] = np.minimum(found['scarf'], tail * 0.6)
        return found

    def hand(self, p, middle, way, side):
        """Returns the distances to the parts of a hand. `way` is the direction of the lower arm. `side` is -1 for the right
        hand."""
        return {'glove': ball(p, middle, 0.24)}

    def tones(self):
        cloth = self.cloth
        return super().tones() | {
            'glove': ((74, 66, 60), 0.1), 'cuff': (shade(cloth, 0.8), 0.03), 'trousers': (shade(cloth, 0.84), 0.03),
            'boot': ((88, 62, 46), 0.25),
            'sole': ((44, 40, 42), 0.05), 'lace': ((196, 170, 128), 0.05), 'pad': ((62, 66, 72), 0.25),
            'pouch': ((178, 146, 96), 0.04),
            'flap': ((196, 164, 110), 0.04), 'button': ((70, 60, 50), 0.4), 'scarf': (self.scarf, 0.03),
            'vest': (shade(cloth, 0.66), 0.04),
            'pole': (GOLD, 0.6), 'flag': ((38, 84, 178), 0.12), 'gun': (DARK, 0.35), 'wood': ((146, 94, 54), 0.15),
            'pack': ((140, 108, 70), 0.04), 'arm': (self.skin, 0.12),
            'finger': (self.skin, 0.12)}


class Posture:
    """Gives a body its own posture, hands with fingers and a stronger face. `grips` contains what the right
    and the left hand do, see `fingers`, and the direction to the side of the thumb. `large` is the size of the hands.
    `twist` is the angle by which the body is turned. `build` says how wide the body is at the feet, the hips, the waist and
    the shoulders. `sway` is how far the hips are to the side, and `legs` is how long the legs are. `stride` is how far the
    left foot is in front of the right one, `apart` is how much wider the person stands, and `tilt` is the angle of the whole
    person."""
    brows, large, twist = 1.35, 1.3, 0.0
    grips = (('fist', (0, 1, 0)), ('hold', (0, 1, 0)))
    build, sway, legs, stride, apart, tilt = (1, 1, 1, 1), 0.0, 1.0, 0.0, 0.0, 0.0

    def dress(self, p):
        return super().dress(turned(p, (0, 2), self.twist))

    def body(self, p, shaped):
        x, y, z = p
        y = np.where(y < HIPS, HIPS + (y - HIPS) / self.legs, y)
        wide = np.interp(y, (-4.1, -2.9, -2.35, -1.5), self.build)
        aside = self.sway * np.interp(y, (FLOOR, -2.8, -1.4), (0, 1, 0))
        side = np.tanh(3 * (x - aside)) * np.interp(y, (FLOOR, HIPS), (1, 0))
        step, aside = 0.5 * self.stride * side, aside + self.apart * side
        found = super().body(p, np.stack([(x - aside) / wide, y, (z - step) / (0.5 + 0.5 * wide)]))
        return {name: distance * min(1, self.legs, *self.build) for name, distance in found.items()}

    def floor(self):
        """Returns the height of the ground."""
        return HIPS + (FLOOR - HIPS) * self.legs

    def mouth(self, x, y):
        # A closed mouth is wider, so that its smile is visible from afar.
        return super().mouth((0.84 if self.open else 0.7) * x, y)

    def tones(self):
        return super().tones() | {'glove': ((116, 80, 54), 0.15)}

    def hand(self, p, middle, way, side):
        """Returns the distances to the glove and to the bare fingers. The hand is described by its own directions: from the
        wrist to the knuckles, from the back of the hand to the palm, and from the little finger to the thumb."""
        (kind, thumb_side), size = self.grips[side > 0], self.large
        up = np.array(thumb_side, float)
        up /= np.linalg.norm(up)
        ahead = way - (way @ up) * up
        ahead /= np.linalg.norm(ahead)
        axes = np.stack([ahead, -side * np.cross(up, ahead), up])
        draw = lambda p: self.fingers(axes @ (p - middle[:, None]) / size, kind)
        return {name: size * distance for name, distance in clay.within(p, middle, size, draw).items()}

    @staticmethod
    def fingers(p, kind):
        """`kind` is what the hand does: `hold` something, `point` at something, or make a `fist`."""
        palm = join(box(p, (-0.08, -0.12, 0), (0.21, 0.12, 0.27), 0.11), limb(p, (-0.34, -0.04, 0), (-0.1, -0.08, 0), 0.17), 0.1)
        palm = join(palm, ball(p, (-0.12, 0.03, 0.17), (0.17, 0.13, 0.14)), 0.06)  # the ball of the thumb
        bare = 9 + 0 * p[0]
        for i, long in enumerate((0.96, 1.06, 1.0, 0.84)):
            up, r = 0.215 - 0.145 * i, 0.085 if i < 3 else 0.076
            if kind == 'point' and i == 0:
                joints = [(0.12, -0.12, up), (0.42, -0.08, up + 0.02), (0.74, -0.06, up + 0.02)]
            else:
                joints = [(0.12, -0.14, up), (0.12 + 0.17 * long, 0.03, up), (0.17 * long, 0.21, up), (0.0, 0.17, up)]
            palm = join(palm, limb(p, joints[0], np.add(joints[0], np.subtract(joints[1], joints[0]) * 0.5), r + 0.024), 0.02)
            bare = join(bare, rope(p, joints, r, 0.9 * r), 0.008)
        thumb = {'hold': [(-0.14, 0.04, 0.22), (0.0, 0.23, 0.3), (0.19, 0.25, 0.25)],
                 'fist': [(-0.15, 0.08, 0.2), (-0.05, 0.29, 0.17), (0.16, 0.33, 0.02)],
                 'point': [(-0.15, 0.08, 0.2), (-0.02, 0.28, 0.16), (0.17, 0.32, 0.05)]}[kind]
        palm = join(palm, limb(p, thumb[0], np.add(thumb[0], np.subtract(thumb[1], thumb[0]) * 0.45), 0.115), 0.04)
        return {'glove': palm, 'finger': np.minimum(bare, rope(p, thumb, 0.092, 0.085))}

    def paint(self, p):
        x, y, z = p
        a = np.abs(x)
        hollow = np.exp(-((a - 0.62 + 0.3 * (y + 0.5)) / 0.13) ** 2 - ((y + 0.46) / 0.2) ** 2) * (z > 0)
        socket = np.exp(-((a - 0.3) / 0.26) ** 2 - ((y - 0.24) / 0.1) ** 2) * (z > 0.2)
        temple = np.clip((a - 0.66) / 0.4, 0, 1) * (z > -0.2)
        return super().paint(p) * (1 - np.clip(0.14 * hollow + 0.2 * socket + 0.2 * temple, 0, 0.6))[:, None] ** (1, 1.12, 1.16)


def backpack(p):
    return np.minimum(box(p, (0, -1.75, -0.85), (0.66, 0.7, 0.36), 0.15),
                      limb(p, (-0.72, -0.98, -0.9), (0.72, -0.98, -0.9), 0.22))


class Soldier(Posture, Body):
    """A soldier of the title screen or of the troops."""


class Hero(Soldier):
    """A hero of the title screen. `steep` is the angle from which the picture shows the hero from above."""
    steep = 0.45
    brows, bags, iris, raised_iris, has_lips = 1.1, 0.35, 1.08, 0.36, False
    fabric = 'cloth', 'vest', 'trousers', 'scarf', 'pouch', 'flap', 'cuff', 'pack', 'hat'

    def mouth(self, x, y):
        return super().mouth(1.12 * x, y)

    def tones(self):
        found = super().tones()
        matt = {name: (found[name][0], 0.0) for name in (*self.fabric, 'skin', 'arm', 'finger') if name in found}
        return found | matt

    def color(self, world, found):
        color, gloss, soft, glow = super().color(world, found)
        names, near = list(found), np.argmin(np.stack(list(found.values())), 0)
        is_part = lambda *parts: np.isin(near, [names.index(name) for name in parts if name in names])
        x, y, z = world
        # Cloth is woven from coarse threads and is worn in places.
        weave = np.sin(95 * y + 30 * z) * np.sin(95 * x + 40 * z)
        worn = noise(3.2 * x + 1.7 * z, 3.2 * y - z) + 0.5 * noise(9 * x + 5 * z, 9 * y)
        color = color * np.where(is_part(*self.fabric), 0.78 + 0.3 * worn + 0.11 * weave, 1)[:, None]
        is_skin = is_part('skin', 'arm', 'finger')
        spots, pores = noise(5 * x + 3 * z, 5 * y) - 0.5, noise(34 * x + 9 * z, 34 * y - 9 * z) - 0.5
        color = color * np.where(is_skin[:, None], 1 + spots[:, None] * (0.1, 0.24, 0.27) + pores[:, None] * (0.05, 0.09, 0.1), 1)
        is_hair = is_part('hair', 'beard', 'brow')
        if is_hair.any():
            lock = self.locks(self.face(world[:, is_hair]))
            color[is_hair] = (color[is_hair] * 1.15 + 0.008) * (0.5 + lock[:, None] * (1.1, 1.0, 0.9))
            gloss[is_hair] = 0.22 * np.clip(2.2 * lock - 0.8, 0, 1)  # only some hairs shine
        return color, gloss, np.maximum(soft, is_skin), glow

    @staticmethod
    def locks(p):
        """Returns how bright each thin lock of hair is, from 0 to 1. The locks lead away from the crown, and those of a pony
        tail and of a beard lead down."""
        x, y, z = p
        crown = np.array((0.5, 0.8, -0.6)) / math.sqrt(1.25)
        side, front = np.array((0.8, -0.5, 0.0)) / math.sqrt(0.89), np.cross(crown, (0.848, -0.53, 0.0))
        turn = np.arctan2(side @ p, front @ p)
        falls = (x > 1.05) | (y < -0.25)
        across, along = np.where(falls, 16 * x + 9 * z, 13 * turn), np.where(falls, 1.5 * y, 2 * (crown @ p))
        return 0.6 * noise(across, along) + 0.4 * noise(2.7 * across, 1.6 * along)


class Leader(Hero):
    """He holds the flag of the game."""
    scarf, tails = (204, 56, 46), ((1.75, -1.0, -0.55), (1.3, -1.25, -0.75))
    arms = (((-1.5, -0.8, 0.3), (-1.78, 0.3, 0.6)), ((1.72, -1.9, -0.25), (1.88, -1.36, 0.5)))
    grips, stride, tilt = (('point', (0.7, 0.6, 0)), ('hold', (0, 1, 0))), 1.1, -0.05
    pole, low, high, long = 1.78, -0.62, 1.0, 2.6
    build, sway, legs, shoulder, arm = (1.05, 0.96, 0.94, 1.16), 0.1, 1.3, 0.98, 1.06
    phase = 0  # how far the folds of the flag have moved away from the pole; after 2 * pi, the flag looks the same again

    def wave(self, x, y):
        part = (x - self.pole) / self.long
        large = 0.2 * np.sin(8.6 * part + 0.45 * (y - 1) - 0.5 - self.phase) * np.clip(2.6 * part, 0, 1)
        return 0.62 + large + 0.05 * np.sin(17 * part + 2.5 * y - 2 * self.phase)

    def hang(self, x):
        """Returns how much higher the flag is at `x` than at the pole."""
        part = (x - self.pole) / self.long
        return 0.15 * np.sin(8.2 * part + 0.5 - self.phase) * np.clip(2 * part, 0, 1) - 0.1 * part

    def gear(self, p):
        x, y, z = p
        part = (x - self.pole) / self.long
        middle = (self.low + self.high) / 2 + self.hang(x)
        inside = np.maximum(np.abs(y - middle) - (self.high - self.low) / 2, np.abs(part - 0.5) * self.long - self.long / 2)
        pole = np.minimum(limb(p, (self.pole, self.floor(), 0.62), (self.pole, self.high + 0.1, 0.62), 0.065),
                          ball(p, (self.pole, self.high + 0.2, 0.62), 0.14))
        found = {'pole': pole, 'flag': both((np.abs(z - self.wave(x, y)) - 0.03) * 0.55, inside, 0.02)}
        found['pack'] = backpack(p)
        return found

    def color(self, world, found):
        color, gloss, soft, glow = super().color(world, found)
        near = np.argmin(np.stack(list(found.values())), 0)
        here = near == list(found).index('flag')
        color[here] = self.flag(world[:, here], color[here])
        gloss[here] = 0.03
        return color, gloss, soft, glow

    def flag(self, p, cloth):
        """Adds the golden star and the golden edge to the colours of the flag."""
        x, y, _ = p
        part = (x - self.pole) / self.long
        up = y - (self.low + self.high) / 2 - self.hang(x)
        across = (part - 0.5) * self.long
        rim = np.maximum(np.abs(up) - (self.high - self.low) / 2, np.abs(across) - self.long / 2) + 0.14
        gold = np.maximum(np.clip(0.5 - star(across, up, 4 / 9 * (self.high - self.low)) / 0.02, 0, 1), np.clip(0.5 + rim / 0.02, 0, 1))
        return mixed(1.15 * cloth, (255, 194, 56), gold) * (1.08 + 0.36 * np.sin(8.6 * part + 0.45 * (up + 0.7) + 0.9 - self.phase) *
                                                            np.clip(3 * part, 0, 1))[:, None]


class Captain(Leader):
    """The leader as he turns to the beast and points at it. His flag is small."""
    arms = (((-1.6, -0.62, 0.3), (-2.2, 0.1, 0.5)), ((1.62, -1.9, -0.25), (1.72, -1.36, 0.5)))
    glance, twist = 0.1, 0.3
    grips = ('point', (0.8, 0.6, 0)), ('hold', (0, 1, 0))
    pole, low, high, long = 1.62, -0.5, 0.86, 1.85


class Rifleman(Soldier):
    """This soldier holds a rifle in front of the chest."""
    arms = (((-1.3, -2.15, 0.2), (-0.62, -2.3, 0.9)), ((1.25, -2.05, 0.35), (0.62, -1.78, 1.05)))
    grips = (('hold', (2.5, 1, 0.26)), ('hold', (2.5, 1, 0.26)))

    @staticmethod
    def at(share, up=0.0):
        """Returns a point of the rifle, from 0 at its stock to 1 near its muzzle."""
        a, b = np.array((-1.15, -2.5, 0.86)), np.array((1.35, -1.5, 1.12))
        return tuple(a + (b - a) * share + (0, up, 0))

    def gear(self, p):
        at = Rifleman.at
        gun = np.minimum.reduce([limb(p, at(0.22), at(0.68), 0.15), limb(p, at(0.68), at(1.12), 0.06),
                                 limb(p, at(1.05), at(1.16), 0.1),
                                 limb(p, at(0.5, -0.05), at(0.46, -0.5), 0.1), limb(p, at(0.3, 0.24), at(0.58, 0.24), 0.09)])
        wood = np.minimum(limb(p, at(-0.04, -0.05), at(0.2), 0.17, 0.12), limb(p, at(0.6), at(0.86), 0.12))
        return {'gun': gun, 'wood': wood, 'lens': ball(p, at(0.6, 0.24), 0.085)}


def launcher(p, hand, way):
    """A rocket launcher that leans on the shoulder. `hand` is the place where it is held, and `way` is its direction."""
    at = lambda far: tuple(np.array(hand) + far * np.array(way))
    off = p - np.array(hand)[:, None]
    along = np.array(way) @ off
    away = length(*(off - np.array(way)[:, None] * along))
    # The head of the rocket is wide at its lower end and has a point.
    wide = np.interp(along, (1.95, 2.25, 2.55, 3.2, 3.55), (0.16, 0.4, 0.42, 0.16, 0.0))
    rocket = both(away - wide, np.abs(along - 2.77) - 0.84, 0.03) * 0.75
    return {'tube': np.minimum.reduce([limb(p, at(-0.4), at(0.4), 0.14), limb(p, at(0.5), at(1.85), 0.23),
                                       np.maximum(rocket, along - 2.98)]),
            'gun': np.minimum(limb(p, at(-0.62), at(-0.42), 0.24, 0.15), limb(p, at(1.75), at(1.95), 0.27)),
            'wood': both(away - 0.27, np.abs(along - 1.1) - 0.34, 0.04), 'rocket': np.maximum(rocket, 2.98 - along),
            'stripe': both(rocket - 0.025, np.abs(along - 2.4) - 0.07, 0.015)}


class Gunner(Soldier):
    """This soldier carries a rocket launcher over the shoulder."""
    arms = (((-1.42, -1.95, -0.1), (-0.98, -2.44, 0.3)), ((1.8, -2.0, 0.15), (1.58, -1.52, 0.92)))
    grips = (('fist', (-0.1, 1, 0.2)), ('hold', (0.24, 0.68, -0.69)))

    def gear(self, p):
        return launcher(p, (1.58, -1.58, 0.98), (0.24, 0.68, -0.69))

    def tones(self):
        return super().tones() | {'tube': ((96, 108, 70), 0.2), 'rocket': ((206, 62, 46), 0.3), 'stripe': ((240, 190, 70), 0.2)}


# The bodies of troops with these weapons. Those who carry heavy tanks are broad, and snipers are slim.
BUILDS = {'flame': {'build': (1.2, 1.14, 1.1, 1.34), 'shoulder': 1.04, 'arm': 1.25},
          'sniper': {'build': (0.86, 0.92, 0.76, 0.86), 'shoulder': 0.74, 'arm': 0.86, 'sway': 0.12}}


def shadow(scene, x, y, size, floor=0.0, stride=0.0, apart=0.0):
    """Adds the shadow of a person. `size` is the radius of the head. See `Posture` for `stride` and `apart`."""
    for side in (-0.38 - 0.5 * apart, 0.38 + 0.5 * apart):
        step = 0.93 * side * stride
        scene.ghost(Tube((x + (step + side) * size, y + (step - side) * size, floor), (x, y, floor + 1.6 * size), 0.22 * size, 0.4 * size), floor)
    for z, r in ((2.5, 0.8), (4.3, 1)):
        scene.ghost(Ball((x, y, floor + z * size), r * size), floor + (z - r) * size)


class Statue(clay.Figure):
    """A person who stands in a scene. `size` is the radius of the head. Without `turn`, the person looks at the viewer."""
    def __init__(self, person, x, y, size, turn=0.0):
        self.shape, self.spot, self.size = person, np.array((x, y, 0.0)), size
        c, s = math.cos(turn - math.pi / 4), math.sin(turn - math.pi / 4)
        # The rows are the directions to the left of the person, up and forward.
        self.axes = np.array([(c, s, 0), (0, 0, 1), (-s, c, 0)])
        # Finds out how much space the person needs.
        line = np.linspace(-3, 3, 40)
        grid = np.stack(np.meshgrid(line, line * 1.1 - 1.3, line)).reshape(3, -1)
        self.inside = grid[:, clay.nearest(person)(grid) < 0.06]

    def move(self, by):
        self.spot = self.spot + by

    def to_scene(self, p):
        return (p - np.array((0, FLOOR, 0))[:, None]).T @ self.axes * self.size + self.spot

    def to_shape(self, places):
        return super().to_shape(places) + np.reshape((0, FLOOR, 0), (3,) + (1,) * (places.ndim - 1))

    def corners(self):
        places = self.to_scene(self.inside)
        low, high = places.min(0) - 0.05 * self.size, places.max(0) + 0.05 * self.size
        return [np.where(bits, high, low) for bits in np.ndindex(2, 2, 2)]

    def ends(self, ways):
        places = self.to_scene(self.inside)
        return [places[(places @ way * sign).argmax()] for way in ways for sign in (-1, 1)]


class Marksman(Soldier):
    """This soldier holds a long rifle upright beside the head."""
    arms = (((-1.36, -2.1, 0.1), (-0.6, -2.45, 0.72)), ((1.42, -2.0, 0.1), (1.3, -1.5, 0.85)))

    @staticmethod
    def at(share, up=0.0):
        """Returns a point of the rifle, from 0 at its stock to 1 near its muzzle. `up` leads to the telescopic sight."""
        a, b = np.array((1.0, -3.0, 0.95)), np.array((1.92, 1.1, 0.8))
        return tuple(a + (b - a) * share + np.array((0.97, -0.2, 0.1)) * up)

    def gear(self, p):
        at = Marksman.at
        gun = np.minimum.reduce([limb(p, at(0.2), at(0.56), 0.16), limb(p, at(0.56), at(1.05), 0.07),
                                 limb(p, at(0.98), at(1.08), 0.12), limb(p, at(0.26, 0.32), at(0.54, 0.32), 0.14),
                                 limb(p, at(0.4), at(0.4, 0.3), 0.07)])
        wood = np.minimum(limb(p, at(-0.02), at(0.2), 0.2, 0.14), limb(p, at(0.44), at(0.66), 0.14))
        return {'gun': gun, 'wood': wood, 'lens': ball(p, at(0.56, 0.32), 0.13)}


class Trooper(Soldier):
    """A soldier of the troops. `weapon` can be rifle, sniper, tube or flame. `face` can be open, mask or visor. `glow` is
    the colour of the lights on armour from the future."""
    def __init__(self, *looks, weapon='rifle', face='open', pack=None, glow=None, **more):
        super().__init__(*looks, turn=0.0, nod=0.5, nose=1.0 if face == 'open' else 0.2, **more)
        self.weapon, self.cover_of_face, self.pack, self.glow = weapon, face, pack, glow
        self.holder = {'tube': Gunner, 'sniper': Marksman}.get(weapon, Rifleman)
        self.arms = self.holder.arms
        if glow or self.cloth[2] > self.cloth[0]:
            self.scarf = shade(self.cloth, 0.5) if glow else (206, 66, 52)
        self.grips = self.holder.grips
        self.__dict__.update(BUILDS.get(weapon, {}))

    def face(self, p):
        return super().face((p - NECK) / LARGER + NECK)

    def head(self, p):
        found = super().head(p)
        s = np.stack([np.abs(p[0]), p[1], p[2]])
        if self.cover_of_face == 'mask':
            found['mask'] = join(ball(p, (0, -0.06, 0.04), (0.98, 0.98, 0.98)), ball(p, (0, -0.55, 0.6), (0.52, 0.44, 0.46)),
                                 0.1)
            found['strap'] = np.minimum(found.get('strap', 9), limb(s, (0.37, 0.1, 0.8), (0.39, 0.1, 0.94), 0.29))
            found['lens'] = np.minimum(found.get('lens', 9), ball(s, (0.4, 0.1, 1.08), (0.23, 0.23, 0.2)))
            # Two flat filters beside the valve.
            way = np.array((0.6, -0.3, 0.74))
            off = s - np.array((0.36, -0.6, 0.94))[:, None]
            along = way @ off
            away = length(*(off - way[:, None] * along))
            found['filter'] = both(away - 0.21, np.abs(along - 0.04) - 0.13, 0.05)
            found['strap'] = np.minimum.reduce([found['strap'], both(away - 0.235, np.abs(along - 0.02) - 0.045, 0.02),
                                                ball(p, (0, -0.5, 1.04), (0.13, 0.13, 0.1))])
        elif self.cover_of_face == 'visor':
            shell = join(ball(p, (0, 0.06, -0.03), (1.12, 1.1, 1.12)), ball(p, (0, -0.55, 0.3), (0.7, 0.5, 0.76)), 0.12)
            band = np.maximum(np.abs(p[1] - 0.02) - 0.27, 0.12 - p[2])
            found['shell'] = shell
            found['strap'] = both(shell - 0.05, band - 0.06, 0.03)
            found['light'] = both(shell - 0.09, band + 0.03, 0.04)
            found['crest'] = both(np.abs(length(p[1], p[2]) - 1.12) - 0.14, np.maximum(np.abs(p[0]) - 0.1, 0.35 - p[1]), 0.05)
        return {name: distance * LARGER for name, distance in found.items()}

    def gear(self, p):
        found, at = self.holder.gear(self, p) if self.weapon else {}, Rifleman.at
        if self.weapon == 'flame':
            found['metal'] = np.minimum(limb(p, at(0.65), at(1.2), 0.16), limb(p, at(1.14), at(1.22), 0.24))
            s = np.stack([np.abs(p[0]), p[1], p[2]])
            found['tank'] = limb(s, (1.0, -2.3, -0.8), (1.0, -0.9, -0.8), 0.42)
        if self.pack:
            found['pack'] = backpack(p)
        if self.glow:
            s = np.stack([np.abs(p[0]), p[1], p[2]])
            found['shell'] = np.minimum(ball(s, (0.98, -1.28, 0), (0.42, 0.36, 0.42)),
                                        ball(s, (0.3, -1.7, 0.5), (0.36, 0.36, 0.24)))
            found['light'] = np.minimum(ball(p, (0, -1.62, 0.74), 0.14), limb(p, at(0.3), at(0.62), 0.165))
        return found

    def tones(self):
        found = super().tones() | {
            'tube': (shade(self.cloth, 0.7), 0.2), 'rocket': ((206, 62, 46), 0.3), 'stripe': ((240, 190, 70), 0.2),
            'tank': ((196, 56, 44), 0.4),
            'mask': ((66, 72, 78), 0.15), 'filter': ((128, 134, 128), 0.1), 'pack': (self.pack or DARK, 0.05)}
        if self.glow:
            found |= {'shell': (shade(self.cloth, 1.12), 0.4), 'crest': (shade(self.cloth, 0.7), 0.3),
                      'light': (shade(self.glow, 1.25), 0.3)}
            found |= {name: ((96, 92, 128), 0.2) for name in ('wood', 'leather', 'pouch', 'flap', 'boot', 'lace', 'gun', 'glove', 'finger')}
        return found


def seen_from_above(figure, u, v, steep, lamps, distance, far, dimming, fine):
    """Draws a figure without a background. The camera looks down by `steep` radians from this distance. `u` and `v` are the
    positions of the points of the picture. `dimming` keeps bright parts from becoming white. The picture becomes `fine`
    times smaller at the end."""
    c, s = math.cos(steep), math.sin(steep)
    starts = np.stack([u, v * c + distance * s, distance * c - v * s])
    seen, met = clay.show(figure, starts, (0, -s, -c), lamps, far)
    seen = seen / (1 + dimming * seen.max(-1, keepdims=True))
    whole = np.zeros((len(met), 4))
    whole[met, :3], whole[met, 3] = np.clip(seen, 0, 1) ** (1 / 2.2) * 255, 255
    return smaller(whole.reshape(*u.shape, 4), fine)


def figure(person, left, right, low, high, unit, fine=2, steep=0.4, lamps=Spotlight):
    """Draws a person without a background. The first numbers are the limits of the picture in units of the person, and
    `unit` is the number of pixels per unit. `steep` is the angle of the view from above."""
    wide, tall = round((right - left) * unit), round((high - low) * unit)
    u = left + (np.arange(wide * fine) + 0.5) / fine / unit
    v = high - (np.arange(tall * fine) + 0.5) / fine / unit
    u, v = np.meshgrid(u, v)
    floor = person.floor() * math.cos(steep)
    u, v, _ = turned((u, v - floor, 0 * u), (0, 1), person.tilt)
    v = v + floor
    return seen_from_above(person, u, v, steep, lamps, 5, 11, 0.16, fine)


class Builder(Trooper):
    """A builder with a hard hat and a hammer."""
    def __init__(self, *looks):
        super().__init__(*looks, weapon=None, cloth=(76, 112, 172), top=(255, 208, 52))
        self.scarf = (250, 226, 110)
        self.arms = (((-1.42, -1.9, 0.3), (-1.25, -1.25, 0.95)), ((1.4, -1.95, -0.1), (0.98, -2.44, 0.3)))
        self.grips = (('hold', (-0.1, 0.95, 0.15)), ('fist', (0.1, 1, 0.2)))

    def cover(self, p, s, bare, found):
        x, y, z = p
        shell = ball(p, (0, 0.3, -0.08), (1.15, 1.02, 1.15))
        ridge = both(shell - 0.09, s[0] - 0.17, 0.05)
        found['hat'] = both(np.minimum(shell, ridge), 0.42 - y, 0.04)
        found['brim'] = both(length(x / 1.26, (z - 0.1) / 1.36) - 1, np.abs(y - 0.42) - 0.06, 0.04)

    def gear(self, p):
        hand = np.array((-1.25, -1.25, 0.95))
        top = hand + (-0.1, 0.95, 0.15)
        return {'wood': limb(p, tuple(hand - (0, 0.35, 0.05)), tuple(top), 0.1),
                'gun': limb(p, tuple(top - (0.42, 0, 0)), tuple(top + (0.42, 0, 0)), 0.23)}

    def tones(self):
        return super().tones() | {'vest': ((250, 132, 40), 0.05), 'leather': ((250, 240, 150), 0.2),
                                  'brim': (shade(self.top, 0.94), 0.25), 'hat': (self.top, 0.3), 'gun': ((150, 160, 172), 0.4)}


class Scout(Hero):
    """She holds up her rifle. Her other hand is on her hip."""
    arms = (((-1.5, -1.6, -0.2), (-1.62, -1.0, 0.55)), ((1.62, -1.9, -0.15), (1.04, -2.4, 0.22)))
    stride, tilt = -1.0, 0.09
    grips, twist = (('hold', (-0.22, 1, 0)), ('fist', (0.1, 1, 0.2))), -0.15
    hold = 0.64  # the hand is around the wooden part of the rifle, at this share of its length
    build, sway, legs, shoulder, arm = (0.86, 0.94, 0.74, 0.84), 0.16, 1.12, 0.7, 0.82
    brows = 0.9

    def gear(self, p):
        way = np.array((-0.22, 1, 0)) * 3.3
        start = np.array(self.arms[0][1]) + (-0.02, 0.08, 0.09) - self.hold * way
        at = lambda share, front=0.0: tuple(start + way * share + np.array((-0.85, -0.15, 0.5)) * front)
        gun = np.minimum.reduce([
            limb(p, at(0.24), at(0.54), 0.17), limb(p, at(0.24, 0.06), at(0.5, 0.06), 0.15), limb(p, at(0.62), at(1), 0.07),
            limb(p, at(0.95), at(1.03), 0.11), limb(p, at(0.43, 0.1), at(0.39, 0.56), 0.12),
            limb(p, at(0.27, 0.1), at(0.22, 0.4), 0.1), limb(p, at(0.3, -0.3), at(0.5, -0.3), 0.11)])
        wood = np.minimum(limb(p, at(0.0, 0.08), at(0.2), 0.21, 0.14), limb(p, at(0.55), at(0.8), 0.14))
        return {'gun': gun, 'wood': wood, 'lens': ball(p, at(0.52, -0.3), 0.1)}


class Commander(Scout):
    """The scout stands in the hatch of a tank, so only the part above her waist is visible. She aims at the beast."""
    arms = (((-1.3, -2.1, 0.15), (-0.25, -1.75, 0.95)), ((1.45, -1.75, 0.3), (1.05, -0.75, 1.0)))
    glance = -0.14
    grips, tilt, waist = (('hold', (1.5, 1, 0.0)), ('hold', (1.5, 1, 0.0))), 0.0, -2.25

    @staticmethod
    def at(share, up=0.0):
        """Returns a point of the rifle, from 0 at its stock to 1 near its muzzle."""
        a, b = np.array((-0.95, -2.2, 0.95)), np.array((1.95, 0.35, 0.95))
        return tuple(a + (b - a) * share + np.array((-0.4, 0.8, 0)) * up)

    def gear(self, p):
        at = self.at
        gun = np.minimum.reduce([limb(p, at(0.22), at(0.62), 0.15), limb(p, at(0.62), at(1.12), 0.07), limb(p, at(1.05), at(1.16), 0.11),
                                 limb(p, at(0.5, -0.05), at(0.46, -0.5), 0.1), limb(p, at(0.3, 0.24), at(0.55, 0.24), 0.1)])
        wood = np.minimum(limb(p, at(-0.04, -0.05), at(0.2), 0.18, 0.13), limb(p, at(0.6), at(0.84), 0.13))
        return {'gun': gun, 'wood': wood, 'lens': ball(p, at(0.57, 0.24), 0.1)}

    def face(self, p):
        """Returns the mirror image, so that her pony tail is on the side that she doesn't look to."""
        return super().face(p) * np.array((-1, 1, 1))[:, None]

    def floor(self):
        return self.waist

    def dress(self, p):
        hand = 'glove', 'finger', 'cuff', 'gun', 'wood', 'lens'
        return {name: distance if name in hand else np.maximum(distance, self.waist - p[1])
                for name, distance in super().dress(p).items()}


class Bomber(Hero, Gunner):
    """He is large and strong. He raises his fist and carries the rocket launcher over his shoulder."""
    arms = (((-2.05, -1.2, 0.2), (-2.0, -0.1, 0.5)), ((2.15, -2.05, 0.2), (1.62, -1.5, 0.95)))
    grips, twist, has_sleeves, stride, tilt = (('fist', (-1, 0, 0.2)), ('hold', (0.1, 0.69, -0.717))), 0.2, False, 1.0, -0.05
    build, legs, shoulder, arm = (1.24, 1.22, 1.26, 1.34), 0.94, 1.14, 1.3

    def gear(self, p):
        return launcher(p, (1.46, -1.62, 1.0), (0.1, 0.69, -0.717))


class Stormer(Bomber):
    """The gunner as he storms towards the viewer. His hands are low, so that those behind him are visible, and his rocket points
    to the front. His head is small and high, so that his chest is visible."""
    arms = ((-1.95, -2.15, -0.1), (-1.62, -2.85, 0.6)), ((1.8, -2.2, -0.3), (1.6, -2.4, 0.5))
    grips = ('fist', (0.6, 0.1, 0.8)), ('hold', (0.12, -0.16, 0.98))
    build, legs, apart, stride, tilt, arm, large = (1.14, 0.94, 0.86, 1.5), 1.2, 0.3, 1.3, -0.04, 1.2, 1.2
    head_size, raised, steep = 0.8, 0.16, 0.3

    def face(self, p):
        return super().face((p - NECK - np.array((0, self.raised, 0))[:, None]) / self.head_size + NECK)

    def head(self, p):
        return {name: distance * self.head_size for name, distance in super().head(p).items()}

    def gear(self, p):
        way = np.array(self.grips[1][1])
        return launcher(p, np.array((1.6, -2.4, 0.6)) - 1.1 * way, way)


LEADER, CAPTAIN = (kind('fair', 'brown', 'short', 'helmet', 'stubble', 'bold', eyes=(72, 124, 168), cloth=ARMY, turn=turn, lean=-0.05,
                        nod=0.34) for kind, turn in ((Leader, 0.24), (Captain, 1.0)))
SCOUT, COMMANDER = (kind('tan', 'black', 'pony', '', '', 'sly', True, eyes=(92, 140, 74), cloth=cloth, turn=turn, lean=0.06, nod=0.34)
                    for kind, cloth, turn in ((Scout, (122, 124, 84), 0.2), (Commander, (58, 122, 206), -1.0)))
GUNNER, STORMER = (kind('dark', 'black', 'bald', '', 'full', 'roar', wide=1.12, eyes=(96, 58, 36), cloth=(196, 164, 108), turn=-0.12,
                        nod=0.34) for kind in (Bomber, Stormer))
BUILDERS = (Builder('fair', 'brown', 'short', 'helmet', 'moustache', 'happy'),
            Builder('dark', 'black', 'bob', 'helmet', '', 'happy', True))
