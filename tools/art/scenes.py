"""The backgrounds of menus and of the title screen. Their left and right edges match, so that they can repeat in wide
windows."""
import math

import numpy as np

from . import buildings
from .parts import Building
from .solid import Solid, light, plain, speckle

WIDTH, HEIGHT, BAND = 540, 960, 96
SHARP = 1.5  # how much larger the picture of the title screen is


class Scene(Building):
    sun, cells = light((140, 170, 226)) * 0.75, 1500
    sky, dark = light((70, 92, 136)) * 0.9, light((60, 60, 80)) * 0.2

    def __init__(self, apart, columns, width=WIDTH):
        """`apart` is the distance between the things in the scene. `columns` is the number of things side by side."""
        Solid.__init__(self, width, HEIGHT, width / (math.sqrt(3) * apart * columns), 0)
        self.x, self.y = width / 2, HEIGHT / 2
        self.apart, self.columns, self.level, self.chimneys = apart, columns, 1, []

    def fill(self, draw):
        """Calls `draw` with a number for each place. The numbers repeat when the picture repeats."""
        deep = math.ceil(HEIGHT / (self.unit * self.apart)) + 3
        for down in range(-deep, deep + 3):
            for across in range(-self.columns - 2, self.columns + 3):
                if (down + across) % 2:
                    continue
                x, y = (down + across) / 2 * self.apart, (down - across) / 2 * self.apart
                self.place = (x, y, 0)
                number = int(speckle(down * 17.3 + across % (2 * self.columns) * 5.71) * 997)
                draw(self, number)
        self.place = (0, 0, 0)

    def pixels(self):
        whole = []
        middle = self.y
        self.height = BAND
        for top in range(0, HEIGHT, BAND):
            self.y = middle - top
            whole.append(super().pixels())
        return np.concatenate(whole)

    def develop(self, color, alpha):
        return color.reshape(BAND, 3, self.width, 3, 3).mean((1, 3))


class SharpScene(Scene):
    """A scene whose picture has more pixels: `SHARP` times as many in each direction. `pixels` also returns the light of lamps
    and windows: red, green and blue follow the colour of each pixel."""
    def edges(self, view, seen, color):
        is_lamp = view.color.any(-1, keepdims=True)  # the glow of people and machines contains the light of the sun
        return np.concatenate([super().edges(view, seen, color), view.glow * is_lamp], -1)

    def develop(self, color, alpha):
        return color.reshape(int(BAND * SHARP), 2, int(self.width * SHARP), 2, -1).mean((1, 3))


def ground(color, streets=None, apart=1.0):
    base = plain(color, 0.3)

    def look(place, normal):
        found, glow = base(place, normal)
        if streets:
            x, y = place[:, 0] / apart, place[:, 1] / apart
            off = np.minimum(np.abs(x - np.floor(x) - 0.5), np.abs(y - np.floor(y) - 0.5))
            on = np.maximum(np.abs(x - np.floor(x) - 0.5), np.abs(y - np.floor(y) - 0.5)) > 0.44
            found = np.where(on[:, None], light(streets), found)
            lamp = on & (np.hypot((x * 4) % 1 - 0.5, (y * 4) % 1 - 0.5) < 0.35)
            glow = np.where(lamp[:, None], light((255, 190, 110)) * 0.12, 0)
        return found, glow
    return look


def base(scene, number):
    kinds = [110, 106, 114, 112, 127, 108, 107, 113, 109, 138, 102, 150, 116, 126, 100, 106]
    scene.level = number % 3
    buildings.BUILDINGS[kinds[number % len(kinds)]](scene)


def menu():
    """The background of menus: deep blue with a soft light at the top and very faint stars. Coloured texts have a contrast
    of more than 4.5 on the lower half. The upper half is a brighter version for areas without text."""
    down, across = np.linspace(0, 1, HEIGHT)[:, None, None], np.linspace(0, 1, WIDTH)[None, :, None]
    glow = np.clip(1 - down / 0.8, 0, 1) ** 1.5 * (0.85 - 0.15 * np.cos(2 * math.pi * across))
    y, x = np.mgrid[:HEIGHT, :WIDTH] + 0.5
    size = WIDTH / 6
    row = np.floor(y / size)
    x, y = (x + row % 2 * size / 2) % size - size / 2, y % size - size / 2
    far, turn = np.hypot(x, y), (np.arctan2(x, -y) / (2 * math.pi / 5) + 0.5) % 1 - 0.5
    edge = 0.27 * size * math.sin(math.pi / 10) / np.sin(math.pi / 10 + np.abs(turn) * 2 * math.pi / 5)
    stars = np.clip(edge - far + 0.5, 0, 1)[..., None]
    versions = ((58, 98, 168), (22, 36, 68), 0.1), ((38, 62, 112), (13, 22, 44), 0.09)
    return np.concatenate([dithered((light(high) * glow + light(low) * (1 - glow)) * (1 + contrast * stars))
                           for high, low, contrast in versions])


def day():
    """The land behind a building on its own page: a sunny sky, and hills with trees that are out of focus."""
    wide, high, horizon = 2 * WIDTH, WIDTH, 0.5
    down, across = np.linspace(0, 1, high)[:, None], np.linspace(0, 2 * math.pi, wide, endpoint=False)[None, :]

    def shades(at, steps):
        return np.stack([np.interp(at, [step for step, _ in steps], [light(c)[part] for _, c in steps]) for part in range(3)], -1)

    def wave(*parts):
        return sum(size * np.sin(count * across + turn) for size, count, turn in parts)

    color = shades(down + 0 * across, ((0, (84, 166, 226)), (0.24, (136, 200, 238)), (horizon, (206, 233, 247))))
    # Each cloud is a row of soft balls on a flat ground.
    chance = np.random.RandomState(5)
    clouds = np.zeros((high, wide))
    for x, y, size in ((0.07, 0.2, 1), (0.3, 0.31, 0.8), (0.44, 0.2, 0.6), (0.72, 0.3, 1), (0.92, 0.38, 0.6)):
        for along in np.linspace(-1, 1, 7):
            ball = size * 0.055 * (1.15 - abs(along)) * chance.uniform(0.8, 1.2)
            aside = np.abs((across / (2 * math.pi) - x - along * size * 0.05 + 0.5) % 1 - 0.5) * wide / high
            far = np.hypot(aside, (down - y + ball * 0.6) * np.where(down > y, 2.2, 1)) / ball
            clouds = np.maximum(clouds, np.clip(1.5 - far, 0, 1))
    soft = np.exp(-900 * (np.fft.fftfreq(high)[:, None] ** 2 + np.fft.rfftfreq(wide)[None, :] ** 2))
    clouds = np.fft.irfft2(np.fft.rfft2(clouds) * soft)
    color += (light((255, 255, 255)) - color) * 0.75 * np.clip(clouds, 0, 1)[..., None]
    # Each range of hills is nearer than the one before, and less blue.
    for top, parts, far, near, blur in (
            (horizon - 0.09, ((0.03, 2, 0.4), (0.016, 5, 2.2)), (132, 184, 204), (150, 200, 186), 0.012),
            (horizon - 0.03, ((0.02, 3, 1.7), (0.008, 7, 0.3)), (116, 178, 130), (130, 186, 100), 0.012),
            (horizon + 0.035, ((0.006, 2, 3.1), (0.004, 5, 1.1)), (152, 200, 92), (84, 144, 56), 0.012)):
        edge = top + wave(*parts)
        cover = np.clip((down - edge) / blur + 0.5, 0, 1)[..., None]
        color += (shades(down - edge, ((0, far), (0.42, near))) - color) * cover * cover * (3 - 2 * cover)
    return dithered(blurred(planted(color), 1.1))


def planted(color):
    """Puts the roofs of a base, trees and bushes on the land of `day`. The further away a thing is, the bluer it is."""
    high, wide = color.shape[:2]
    y, x = np.mgrid[:high, :wide] + 0.5
    haze = light((150, 200, 206))

    def put(cover, paint):
        color[:] += (paint - color) * cover[..., None]

    def ball(at, down, r, tone, far, flat=1.0):
        """A crown, a bush or a dome, which the sun lights from the upper left."""
        right = (x - at + wide / 2) % wide - wide / 2
        u, v = right / r, (y - down) / (r * flat)
        size = np.hypot(u, v)
        lit = np.clip(0.62 - 0.34 * u - 0.5 * v, 0.3, 1.25)[..., None]
        put(np.clip((1 - size) * r / 1.5 + 0.5, 0, 1), (light(tone) * lit) * (1 - far) + haze * far)

    def box(left, top, w, h, tone, far, slope=0.0):
        """A wall or a roof. A roof is narrower at the top by `slope`."""
        right = (x - left - w / 2 + wide / 2) % wide - wide / 2
        inside = np.minimum(w / 2 - slope * np.clip(top + h - y, 0, h) - np.abs(right), np.minimum(y - top, top + h - y))
        lit = np.where(right < w * 0.12, 1.05, 0.78)[..., None]
        put(np.clip(inside + 0.5, 0, 1), (light(tone) * lit) * (1 - far) + haze * far)

    def tree(at, foot, size, far):
        box(at - size * 0.07, foot - size * 0.5, size * 0.14, size * 0.5, (122, 84, 52), far)
        for dx, dy, r in ((-0.24, 0.62, 0.26), (0.26, 0.6, 0.25), (0, 0.88, 0.3), (0.02, 0.64, 0.3)):
            ball(at + dx * size, foot - dy * size, r * size, (96, 168, 62), far)

    def fir(at, foot, size, far):
        for step in range(3):
            wide_at = size * (0.54 - 0.12 * step)
            box(at - wide_at / 2, foot - size * (0.5 + 0.26 * step), wide_at, size * 0.42, (56, 132, 84), far,
                wide_at / 2 / (size * 0.42))

    chance = np.random.RandomState(8)
    for at in range(0, wide, 13):  # the edge of a forest
        (fir if chance.randint(3) else tree)(at + chance.randint(-4, 5), high * 0.525 + chance.randint(-3, 4),
                                             chance.randint(24, 38), 0.42)
    # The base: halls with coloured roofs, tanks and a tower.
    for start in (268, 742):
        foot = high * 0.548
        box(start + 58, foot - 74, 7, 74, (206, 212, 222), 0.2)
        box(start + 50, foot - 86, 23, 15, (84, 132, 206), 0.2)
        box(start + 48, foot - 92, 27, 6, (232, 88, 66), 0.2, 0.6)
        box(start, foot - 30, 54, 30, (226, 224, 214), 0.2)
        box(start - 4, foot - 48, 62, 19, (220, 88, 62), 0.2, 0.55)
        ball(start + 92, foot - 32, 15, (240, 242, 246), 0.2)
        box(start + 77, foot - 32, 30, 32, (232, 234, 240), 0.2)
        box(start + 77, foot - 22, 30, 7, (84, 132, 206), 0.2)
    for at, foot, size in ((40, 0.58, 50), (66, 0.57, 38), (150, 0.6, 62), (254, 0.585, 56), (392, 0.57, 40), (690, 0.57, 46),
                           (836, 0.585, 60), (930, 0.59, 56), (1040, 0.6, 60)):
        tree(at, high * foot, size, 0.08)
    for at, foot, r in ((276, 0.9, 20), (300, 0.925, 15), (806, 0.9, 20), (782, 0.93, 14)):
        ball(at, high * foot, r, (92, 164, 60), 0, 0.8)
    return color


def blurred(color, reach):
    """Returns the colours out of focus. The left edge continues at the right edge."""
    high, wide = color.shape[:2]
    soft = np.exp(-2 * (math.pi * reach) ** 2 * (np.fft.fftfreq(2 * high)[:, None] ** 2 + np.fft.rfftfreq(wide)[None, :] ** 2))
    double = np.concatenate([color, color[::-1]])  # so that the upper edge doesn't mix with the lower one
    return np.fft.irfft2(np.fft.rfft2(double, axes=(0, 1)) * soft[..., None], double.shape[:2], axes=(0, 1))[:high]


def dusk():
    """The background of the title screen: a base at sunset. Its upper part fades into the sky."""
    apart, far = 4.7, 60
    scene = SharpScene(apart, 5, 2 * WIDTH)
    scene.sun, scene.towards_sun = light((255, 176, 112)) * 1.5, np.array([-0.75, 0.35, 0.55])
    scene.sky, scene.dark = light((92, 104, 164)) * 0.95, light((70, 60, 90)) * 0.35
    scene.slab(-far, -far, 2 * far, 2 * far, 0, ground((70, 84, 62), (88, 88, 92), apart))
    scene.fill(base)
    color, lamps = np.split(scene.pixels() * 0.62, 2, -1)
    lamps *= np.clip(8 * lamps.max(-1, keepdims=True) - 0.9, 0, 1)  # only bright lamps shine far
    high, wide = color.shape[:2]
    down = np.linspace(0, 1, high)[:, None, None]
    steps = ((0, (12, 18, 30)), (0.16, (34, 42, 66)), (0.3, (92, 66, 80)), (0.38, (148, 92, 70)), (0.5, (120, 80, 74)),
             (1, (40, 40, 62)))
    sky = np.stack([np.interp(down[:, 0, 0], [at for at, _ in steps], [light(c)[part] for _, c in steps]) for part in range(3)],
                   -1)[:, None]
    clear = np.clip((down - 0.34) / 0.3, 0, 1) ** 1.3 * 0.94
    chance = np.random.RandomState(2)
    stars = np.zeros((high, wide, 1))
    stars[chance.randint(0, high // 4, 150), chance.randint(0, wide, 150)] = chance.uniform(0.05, 0.4, (150, 1))
    # It is darker where the buttons are. The windows still shine there, and they light what is around them. They are weaker
    # behind the text at the lower edge.
    night, weak = 0.84 * np.clip((down - 0.66) / 0.16, 0, 1), 1 - 0.65 * np.clip((down - 0.82) / 0.12, 0, 1)
    shine = sum(spread(lamps, reach) for reach in (5, 14, 30)) * 0.9
    seen = (color * clear + sky * (1 - clear)) * (1 - night) + light((18, 30, 58)) * night
    return dithered(seen + (0.8 * lamps * night + shine * (0.4 + 0.6 * night)) * weak * clear + stars)


def spread(color, reach):
    """Returns the average of the colours within this distance. The left edge continues at the right edge."""
    for axis in (0, 1, 0, 1):
        color = sum(np.roll(color, by, axis) for by in range(-reach, reach + 1)) / (2 * reach + 1)
    return color


def dithered(color):
    """Mixes neighbouring shades, so that there are no visible steps between them."""
    order = np.array([[0, 8, 2, 10], [12, 4, 14, 6], [3, 11, 1, 9], [15, 7, 13, 5]]) / 16
    return developed(color, np.tile(order, (color.shape[0] // 4, color.shape[1] // 4))[..., None])


def developed(color, grain):
    return np.clip(np.floor(np.clip(color, 0, 1) ** (1 / 2.2) * 255 + grain), 0, 255).astype(np.uint8)
