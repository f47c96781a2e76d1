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
    """A scene whose picture has more pixels: `SHARP` times as many in each direction."""
    def develop(self, color, alpha):
        return color.reshape(int(BAND * SHARP), 2, int(self.width * SHARP), 2, 3).mean((1, 3))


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


def dusk():
    """The background of the title screen: a base at sunset. Its upper part fades into the sky."""
    apart, far = 4.7, 60
    scene = SharpScene(apart, 5, 2 * WIDTH)
    scene.sun, scene.towards_sun = light((255, 176, 112)) * 1.5, np.array([-0.75, 0.35, 0.55])
    scene.sky, scene.dark = light((92, 104, 164)) * 0.95, light((70, 60, 90)) * 0.35
    scene.slab(-far, -far, 2 * far, 2 * far, 0, ground((70, 84, 62), (88, 88, 92), apart))
    scene.fill(base)
    color = scene.pixels() * 0.62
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
    night = 0.88 * np.clip((down - 0.66) / 0.16, 0, 1)  # the buttons are there
    return dithered((color * clear + sky * (1 - clear)) * (1 - night) + light((16, 26, 46)) * night + stars)


def dithered(color):
    """Mixes neighbouring shades, so that there are no visible steps between them."""
    order = np.array([[0, 8, 2, 10], [12, 4, 14, 6], [3, 11, 1, 9], [15, 7, 13, 5]]) / 16
    return developed(color, np.tile(order, (color.shape[0] // 4, color.shape[1] // 4))[..., None])


def developed(color, grain):
    return np.clip(np.floor(np.clip(color, 0, 1) ** (1 / 2.2) * 255 + grain), 0, 255).astype(np.uint8)
