"""All pictures of the game by name and the templates that use them."""
import math
import re
from functools import partial

import numpy as np

from . import (atlas, buildings, emblems, faces, flags, heroes, icons, land, logo, monsters, prizes, scenery, scenes, showpiece, siege,
               signs, title, town, troops, yards)
from .icons import EQUIPMENT, ELEMENTS, PLACES, REWARDS, SKILLS, Relief, marked
from .paint import RESOURCES, Picture, put, read_png, shade, smaller, spread
from .parts import Building
from .solid import noise, plain

FINER = 400 / 3  # pixels per unit of the world; the usual value is 100
ICON = 144

# The subject of a technology's icon. The first entry whose pattern fits the name is used. It is a picture or a number
# of troops.
SUBJECTS = [
    ('Traps', REWARDS['Shield']), ('Plasma', REWARDS['FuturePlasma']), ('HospitalHealing', icons.CROSS),
    ('FutureTechInfantry', 10001), ('FutureTechArmoured', 10002), ('FutureTechArtillery', 10003), ('FutureTechAir', 10004),
    ('Dust', REWARDS['Dust']), ('Breaking', REWARDS['Worker']), ('DropRate', REWARDS['Topazes']),
    ('DailyQuests', REWARDS['Folder']),
    ('CyberDog', 2), ('Fury', 3), ('Scorpio', 6), ('Elephant', 8), ('Volcano', 11), ('Mars', 12), ('Photon', 15), ('Nike', 16),
    ('MotorizedInfantry', 5), ('Armou?red', 7), ('Artill?ery', 10), ('Aero', 15), ('Air', 14), ('DefensiveTroops', 38),
    ('SpecialForces', 46), ('Incubator', 59), ('Embrasure', 54), ('Quarters', 4), ('Barracks|Infantry', 1),
    ('Marches|ArmySize|Parade|CommandCenter', PLACES['Army']), ('Uranium', REWARDS['Uranium']), ('Titan|Metal', REWARDS['Titanite']),
    ('Credits|Commerce|Financial', REWARDS['Money']), ('Trade|Transport', 91), ('Mining', REWARDS['Worker']),
    ('Perimeter', PLACES['Borders']), ('', REWARDS['Skill'])]
# The effect of the technology. It is shown as a small mark on the icon.
MARKS = [('Probability', REWARDS['Points']), ('ResurrectionPrice', REWARDS['Money']), ('Resurrection', icons.CROSS),
         ('AbilityOff|AbilityDef', REWARDS['Energy']),
         ('Offence|Power', icons.CARTRIDGE), ('Defence$', icons.SHIELD), ('MaxCount|ArmySize|Capacity|Number', icons.PLUS),
         ('Time|Speed', icons.CLOCK), ('Production|Bonus|Resources', icons.MORE)]


def small_troop(type_id, size):
    model = troops.troop(type_id)
    model.width = model.height = size
    return model.pixels()


def troop_on_card(type_id):
    model = troops.troop(type_id, troops.CardPicture)
    model.width = model.height = 300
    return model.pixels()


def enemy(pixels):
    """Gives troops red uniforms. Green and yellow things become red, but skin and wood keep their colours."""
    color = pixels[..., :3] / 255
    strong, weak = color.max(-1), color.min(-1)
    spread = np.maximum(strong - weak, 1e-6)
    red, green, _ = np.moveaxis(color, -1, 0)
    hue = (green - weak) / np.maximum(red - weak, 1e-6)  # 0 is red, 1 is yellow, and higher values are green
    saturation = spread / np.maximum(strong, 1e-6)
    # The shadows of grey vehicles are bluish and must not become red.
    limit = 0.25 if np.median(saturation[pixels[..., 3] == 255]) < 0.12 else 0.1
    share = (np.clip((hue - 0.78) / 0.12, 0, 1) * np.clip((saturation - limit) / 0.12, 0, 1))[..., None]
    bright = (color @ (0.3, 0.59, 0.11))[..., None]
    uniform = np.clip(bright * (1.75, 0.5, 0.42) + 0.05, 0, 1)
    pixels = pixels.copy()
    pixels[..., :3] = np.round(255 * (color * (1 - share) + uniform * share))
    return pixels


def leaving_troop(type_id):
    """Shows troops from behind. Vehicles drive towards the upper right."""
    model = troops.troop(type_id)
    looks_at_viewer = type_id in (4, 13)
    model.turn(2 if looks_at_viewer else 1)
    pixels = model.pixels()
    # The soldier is mirrored, so that the rifle points to the right, as it does in the picture from the front.
    return pixels[:, ::-1] if type_id == 4 else pixels


def marching(draw, *more):
    """Adds a light edge to troops, so that they are visible on the dark ground of the map."""
    pixels = draw(*more).astype(float)
    rim = np.zeros_like(pixels)
    is_solid = np.clip(pixels[..., 3] / 25.5 - 9, 0, 1)  # shadows have no edge
    rim[..., :3], rim[..., 3] = (255, 246, 214), 230 * np.clip(icons.soft(icons.soft(is_solid, 1), 1) * 5, 0, 1)
    put(rim, pixels, 0, 0)
    return np.round(rim).astype(np.uint8)


def technologies():
    ids = re.findall(r'(\w+) = (\d+)', (RESOURCES / '../../src/model/config/TechnologyTypeId.h').read_text())
    # If a technology has been renamed, change the pattern too. Otherwise the technology gets the icon of another subject.
    for word in '|'.join(pattern for pattern, _ in SUBJECTS + MARKS).split('|'):
        assert any(re.search(word, name) for name, _ in ids), f'The name of no technology contains "{word}"'
    for name, number in ids:
        subject = next(thing for word, thing in SUBJECTS if re.search(word, name))
        subject = partial(small_troop, subject) if isinstance(subject, int) else subject
        mark = next((thing for word, thing in MARKS if re.search(word, name)), None)
        yield number, marked(subject, mark) if mark else subject


def calm(pixels):
    """Takes a fifth of the saturation out of strong red and orange and out of purple, so that nothing in the base is as
    bright as the command centre. Gold, blue, green and skin keep their colours."""
    color = pixels[..., :3] / 255
    strong, weak = color.max(-1), color.min(-1)
    spread = np.maximum(strong - weak, 1e-6)
    red, green, blue = np.moveaxis(color, -1, 0)
    saturation, yellow, violet = spread / np.maximum(strong, 1e-6), (green - weak) / spread, (red - weak) / spread
    warm = (red == strong) * np.clip((0.62 - yellow) / 0.12, 0, 1) * np.clip((saturation - 0.6) / 0.15, 0, 1)
    purple = (blue == strong) * np.clip((violet - 0.2) / 0.2, 0, 1) * np.clip((saturation - 0.25) / 0.15, 0, 1)
    share = 0.21 * np.maximum(warm, purple)[..., None]
    pixels = pixels.copy()
    pixels[..., :3] = np.round(255 * (color * (1 - share) + (color @ (0.27, 0.53, 0.1))[..., None] * share))
    return pixels


LOOKS = ('Normal', 'Grown', 'High')  # the looks of a building at different levels; `Sector/Building` chooses one


def fineness(type_id):
    """Returns how many times as wide as usual the picture of a building is."""
    return buildings.SIZES[type_id] * buildings.SHARPER if type_id in buildings.SIZES else 1


def building(type_id, look):
    if look == 'Upgrading':
        b = showpiece.SmallSite(type_id, fineness(type_id))
    else:
        ground = buildings.GROUNDS.get(type_id, buildings.CONCRETE)
        b = showpiece.Landmark(ground, LOOKS.index(look), fineness(type_id))
        b.has_standards = False
        buildings.BUILDINGS[type_id](b)
        if ground:
            buildings.yard(b)
    picture = on_lot(b)
    return showpiece.with_halo(picture) if type_id in buildings.SIZES else calm(picture)


def density(type_id):
    """Returns the number of pixels per unit of the world in the picture of a building. Most buildings don't fill their lots."""
    return FINER * (buildings.SHARPER / 1.07 if type_id in buildings.SIZES else 1 if type_id in buildings.GREAT else 1.06)


def on_lot(b):
    """Returns the picture of a building with a soft shadow around its lot. The shadow is wider on the right."""
    y, x = np.mgrid[:b.height, :b.width] + 0.5
    across, down = (x - b.x) / 0.866 / b.unit, (y - b.y) * 2 / b.unit
    far = [np.maximum(abs(side) - 2, 0) for side in ((down + across) / 2 - 0.1, (down - across) / 2 + 0.1)]
    return showpiece.above_shadow(b.pixels(), np.hypot(*far) / 0.42, 90)


# The other buildings have only one look on their page, because it is rarely open.
IMPORTANT = (101, 102, 103, 104, 105, 106, 108, 109, 110, 111, 112, 113, 114, 115, 116, 118, 124, 126, 127, 138, 144, 149, 150, 152, 1001)


def drawn_as(type_id, look):
    """Returns the number and the look of the building whose large picture is used."""
    first = next(other for other, draw in buildings.BUILDINGS.items() if draw == buildings.BUILDINGS[type_id])
    return first, look if first in IMPORTANT or look == 'Site' else 'Grown'


def large_building(type_id, look):
    """A picture for the page of a building."""
    if look == 'Site':
        return showpiece.LargeSite(type_id).pixels()
    return showpiece.LargeBuilding(type_id, LOOKS.index(look)).pixels()


def flat(width, height, draw, *more):
    picture = Picture(width, height)
    draw(picture, *more)
    return picture.pixels()


def slot():
    """An empty slot: a place of bare earth between four pegs with a cord, and a plus sign in the middle."""
    b = Building(None)
    b.height, b.y = 150, 75
    y, x = np.mgrid[:b.height, :b.width] + 0.5
    across, down = (x - b.x) / 0.866 / b.unit, (y - b.y) * 2 / b.unit
    right, left = (down + across) / 2, (down - across) / 2
    rough = noise(x, 2 * y, scale=0.09) + 0.5 * noise(x + 70, 2 * y, scale=0.3) - 0.75
    inside = 1.62 - np.hypot(np.maximum(abs(right) - 1.2, 0), np.maximum(abs(left) - 1.2, 0)) - 1.2 + 0.22 * rough
    place = np.empty((b.height, b.width, 4))
    place[..., :3] = np.array((194, 164, 104)) * (1 + 0.16 * rough - 0.1 * np.clip(1 - inside / 0.25, 0, 1))[..., None]
    place[..., 3] = 225 * np.clip(inside / 0.14, 0, 1)
    b.shadow = True
    cord, wood, white = plain((240, 226, 186), 0.05), plain((150, 96, 52), 0.1), plain((240, 222, 172), 0.05)
    for side in (-1.56, 1.56):
        for end in (-1.56, 1.56):
            b.round(side, end, 0.075, 0, 0.3, wood)
            b.round(side, end, 0.08, 0.3, 0.06, white)
        b.board(-1.56, side - 0.02, 3.12, 0.04, 0.2, 0.04, cord)
        b.board(side - 0.02, -1.56, 0.04, 3.12, 0.2, 0.04, cord)
    for wide, z, look in ((0.165, 0.004, plain((140, 106, 62), 0.05)), (0.12, 0.008, white)):
        for half in ((0.46 + wide - 0.12, wide), (wide, 0.46 + wide - 0.12)):  # The plus sign is upright on the screen.
            b.face([(u * half[0] + v * half[1], v * half[1] - u * half[0], z) for u, v in ((-1, -1), (1, -1), (1, 1), (-1, 1))], look)
    put(place, b.pixels(), 0, 0)
    return np.clip(place, 0, 255).round().astype(np.uint8)


def map_ring():
    picture = Picture(256, 236, 32, 70)
    scenery.outline(picture)
    return picture.pixels()


# Backgrounds of texts and pictures. Templates change their colours and stretch their middle. The values are: the size
# of the cut corners, the grey of the rim, the grey of each row in the upper part and in the lower part, and the grey of
# the rows between them, which are stretched. Without a grey for the rim, only the upper edge is light. A 'wide' rim is
# light and 5 pixels wide instead of 2.
CARD = (14, None, [206] * 24, [194] * 21 + [160] * 3, [206 - 0.3 * row for row in range(40)])
SURFACES = {
    'Card': (14, 'wide', *CARD[2:]),
    'Bright': (14, 'wide', [255] * 24, CARD[3], [250 - row for row in range(40)]),
    'Count': (9, 255, [254 - row for row in range(14)], [238 - 3 * row for row in range(14)]),
    'Field': (10, 140, [110 + 6 * row for row in range(16)], [206 + 3 * row for row in range(16)]),
    'Bar': (10, None, [255] * 3 + [238 - 2 * row for row in range(13)], [206 - 3 * row for row in range(13)] + [140] * 3),
}


def surface(cut, rim, upper, lower, middle=()):
    rows = [*upper, *middle, *lower]
    height, width = len(rows), 2 * cut + 4
    picture = Picture(width, height)
    for y, grey in enumerate(rows):
        if rim == 'wide':
            edge = 255 - 0.4 * y
        elif rim is None:
            edge = max(grey, 255 - 2 * y)
        else:
            edge = rim if grey > 200 or rim < 200 else grey
        for inset, color in ((0, edge), (5 if rim == 'wide' else 2, grey)):
            if inset <= y < height - inset:
                picture.fill_row(lambda y: inset + max(0, cut - min(y, height - y)), y, (color, color, color))
    return picture.pixels()


def cut_corners(width, height, cut, left, top, right, bottom):
    """Returns how far each pixel is from the edge of a rectangle with cut corners. It is negative outside. The pixels
    are a quarter as large as usual."""
    y, x = (np.mgrid[:height * 4, :width * 4] + 0.5) / 4
    sides = [x - left, right - x], [y - top, bottom - y]
    slanted = [(across + down - cut) / math.sqrt(2) for across in sides[0] for down in sides[1]]
    # The corners are slightly round, because near them several sides count.
    return -np.log(np.sum(np.exp(-np.clip([*sides[0], *sides[1], *slanted], -50, 50)), 0)), y


BUTTON = (36, 100, 18, 16, 31)  # the size of a button, and its edges that are not stretched: left and right, top, bottom


def button():
    """The background of all buttons: a raised plate with a dark outline, a thin light edge at the top and a thick dark edge
    at the bottom. The plate gets smoothly darker towards the bottom. Its dark parts contain less green, because a pure grey
    would make gold and blue look dirty. Templates change the colour and stretch the middle."""
    width, height = BUTTON[:2]
    outline, light, edge, cut = 3, 4, 14, 16
    whole, y = cut_corners(width, height, cut, 0, 0, width, height)
    end = height - outline - edge
    plate, _ = cut_corners(width, height, cut - 2, outline, outline, width - outline, end)
    below_light, _ = cut_corners(width, height, cut - 2, outline, outline + light, width - outline, height + 40)
    colors = np.dstack([np.interp(y, (outline + light, end), tones) for tones in ((246, 216), (238, 196), (246, 220))])
    for part, color in ((below_light < 0, 255), (plate < 0, (112, 104, 128)), (whole < outline, 24)):
        colors[part] = color
    return smaller(np.dstack([colors, 255.0 * (whole > 0)]), 4)


BODY = (32, 112, 16, 40, 24)  # the size of `body`, and its edges: left and right, top, bottom


def body():
    """The background of panels over the base and the map, and of the lower part of cards with a header. Light falls on it from
    above: the upper edge shines, and the lower part is darker. Templates stretch the middle."""
    width, height, _, top, bottom = BODY
    whole, y = cut_corners(width, height, 14, 0, 0, width, height)
    plate, _ = cut_corners(width, height, 13, 2, 4, width - 2, height - 3)
    colors = np.dstack([np.interp(y, (4, top, height - bottom, height), tones)
                        for tones in ((240, 230, 212, 208), (246, 240, 229, 226), (253, 251, 247, 246))])
    rim = np.dstack([np.interp(y, (4, top, height - 6, height - 3), tones)
                     for tones in ((255, 240, 216, 168), (255, 246, 231, 190), (255, 253, 248, 222))])
    colors[plate < 0] = rim[plate < 0]
    return smaller(np.dstack([colors, 255.0 * (whole > 0)]), 4)


def fade():
    """Is clear at the upper edge and white after 120 rows."""
    part = np.clip(np.arange(122) / 120, 0, 1)
    pixels = np.full((122, 4, 4), 255, np.uint8)
    pixels[..., 3] = (255 * part * part * (3 - 2 * part))[:, None]
    return pixels


def dock():
    """The ground of a row of buttons: a bright upper edge, below which it gets darker."""
    rows = [255, 255, 200, *(170 - 62 * np.clip(np.arange(117) / 110, 0, 1) ** 0.7), 108, 108]
    pixels = np.full((len(rows), 4, 4), 255, np.uint8)
    pixels[..., :3] = np.array(rows)[:, None, None]
    return pixels


def rays():
    """Golden light that shines from the middle in all directions, for what is celebrated."""
    size = 400
    y, x = (np.mgrid[:size, :size] + 0.5) / size * 2 - 1
    far, turn = np.hypot(x, y), np.arctan2(y, x)
    beams = np.clip(np.cos(12 * turn) * 1.6 + 0.5 * np.cos(5 * turn + 1) + 0.2, 0, 1)
    near = np.clip(1 - far, 0, 1)
    strength = np.clip(0.9 * beams * near ** 0.9 + near ** 2.2, 0, 1)
    return golden(strength)


def burst():
    """Golden light that shoots up out of a box. Only a soft glow reaches the ground below the box."""
    wide, high, middle = 540, 600, 450
    y, x = np.mgrid[:high, :wide] + 0.5
    x, up = x - wide / 2, middle - y
    far, turn = np.hypot(x, up), np.abs(np.arctan2(x, up))
    beams = np.clip(np.cos(14 * turn) * 1.5 + 0.45, 0, 1) * np.clip((1.75 - turn) / 0.6, 0, 1)
    strength = 0.85 * beams * np.clip(1 - far / middle, 0, 1) ** 0.55 + 0.9 * np.clip(1 - far / 260, 0, 1) ** 1.6
    # Wide screens show the sides of the picture, so the light fades there. It also fades below the box.
    return golden(np.clip(strength, 0, 1) * np.clip((wide / 2 - np.abs(x)) / 110, 0, 1) * np.clip((high - y) / 100, 0, 1))


def golden(strength):
    """Returns golden light of this strength, between 0 and 1. Its weak parts are red, because weak yellow light on a blue
    ground looks grey."""
    tones = np.array([(196, 40, 50), (228, 82, 24), (250, 136, 20), (255, 178, 40), (255, 216, 96)])
    pixels = np.empty((*strength.shape, 4), np.uint8)
    for i in range(3):
        pixels[..., i] = np.interp(strength, (0, 0.12, 0.32, 0.65, 1), tones[:, i])
    pixels[..., 3] = 255 * strength
    return pixels


def glow():
    """Soft light around the middle."""
    size = 128
    y, x = (np.mgrid[:size, :size] + 0.5) / size * 2 - 1
    near = np.clip(1 - np.hypot(x, y), 0, 1)
    pixels = np.full((size, size, 4), 255, np.uint8)
    pixels[..., 3] = 255 * near * near * (3 - 2 * near)
    return pixels


def danger():
    """Light that falls in from all edges. Its middle is clear and can be stretched."""
    wide = 72
    near = np.clip(1 - (np.arange(wide) + 0.5) / wide, 0, 1) ** 2
    side = np.concatenate([near, np.zeros(4), near[::-1]])
    pixels = np.full((2 * wide + 4, 2 * wide + 4, 4), 255, np.uint8)
    pixels[..., 3] = 130 * (1 - np.outer(1 - side, 1 - side))
    return pixels


def glint():
    """A reflection of light on something precious: a star with four thin points."""
    size = 128
    y, x = np.abs((np.mgrid[:size, :size] + 0.5) / size * 2 - 1)
    near = np.clip(1 - np.hypot(x, y), 0, 1)
    points = np.clip(1.15 - np.sqrt(x) - np.sqrt(y), 0, 1) * 4
    pixels = np.full((size, size, 4), 255, np.uint8)
    pixels[..., 3] = 255 * np.clip(points * near + 0.5 * near ** 4, 0, 1)
    return pixels


def halo():
    """A thin ring of light, for what has just been finished."""
    size = 400
    y, x = (np.mgrid[:size, :size] + 0.5) / size * 2 - 1
    far = np.hypot(x, y)
    pixels = np.full((size, size, 4), 255, np.uint8)
    pixels[..., 3] = 255 * np.clip(np.exp(-((far - 0.86) / 0.035) ** 2) + 0.5 * np.exp(-((far - 0.8) / 0.12) ** 2), 0, 1) * (far < 1)
    return pixels


def ribbon(color):
    """A satin ribbon with golden edges, for great titles. Its middle curves upwards, and its ends are folded behind it."""
    width, height, fine = 1064, 200, 3
    y, x = (np.mgrid[:height * fine, :width * fine] + 0.5) / fine
    x = abs(x - width / 2)
    pixels = np.zeros((*x.shape, 4))

    def cover(shape, strength):
        """Puts a shadow of this shape on everything below."""
        put(pixels, np.dstack([np.zeros((*x.shape, 3)), 255 * strength * spread(shape.astype(float), 9, 2)]), 0, 7 * fine)

    def band(shape, top, deep, light):
        """Draws a part of the ribbon, whose upper edge is at `top`. `light` is the brightness of each column."""
        down, cloth = y - top, np.array(color) / 255
        part = down / deep
        satin = np.interp(part, (0, 0.14, 0.3, 0.6, 1), (1.0, 1.34, 1.2, 0.92, 0.62)) * light
        colors = cloth * satin[..., None] + 0.16 * np.clip(satin - 1, 0, 1)[..., None]
        # The edges are round golden cords. Dark lines separate them from the cloth.
        for first in (0, deep - 13):
            cord = (down - first) / 13
            gold = np.dstack([np.interp(cord, (0, 0.12, 0.13, 0.35, 0.6, 0.87, 0.88, 1), tones) for tones in (
                (0.2, 0.2, 0.98, 1, 0.92, 0.6, 0.2, 0.2), (0.11, 0.11, 0.8, 0.93, 0.67, 0.34, 0.11, 0.11),
                (0.07, 0.07, 0.42, 0.66, 0.25, 0.08, 0.07, 0.07))]) * np.minimum(1, 0.25 + 0.75 * light)[..., None]
            colors = np.where(((cord >= 0) & (cord < 1))[..., None], gold, colors)
        pixels[shape] = np.dstack([255 * np.clip(colors, 0, 1), np.full(x.shape, 255)])[shape]

    curve = lambda x: 4 + 18 * (x / 450) ** 2
    end, deep = 450, 134
    front = (x < end) & (y > curve(x)) & (y < curve(x) + deep)
    # The ends hang a little lower and wave.
    low = curve(end) + 28 + 5 * np.sin(np.maximum(x - end, 0) / 24)
    behind = (x > 390) & (y > low) & (y < low + 118) & (x < 528 - 32 * (1 - abs(y - low - 59) / 59))
    cover(behind, 0.4)
    band(behind, low, 118, 0.42 + 0.5 * np.clip((x - end) / 50, 0, 1) - 0.16 * np.clip((x - 500) / 26, 0, 1))
    # The back of the fold is dark.
    fold = (x > 390) & (x < end) & (y > curve(x)) & (y < curve(end) + deep + 14 * (end - x) / 60)
    pixels[fold] = (*shade(color, 0.3), 255)
    cover(front, 0.5)
    band(front, curve(x), deep, np.interp(x, (0, 250, 360, 410, end), (1.08, 1, 0.8, 0.94, 0.66)))
    return smaller(pixels, fine)


def inside(size, cut):
    """Returns how far each pixel is from the edge of a square with cut corners, and the direction to the middle. The
    pixels are a quarter as large as usual."""
    y, x = (np.mgrid[:size * 4, :size * 4] + 0.5) / 4
    slanted = [(a + b - cut) / math.sqrt(2) for a in (x, size - x) for b in (y, size - y)]
    return np.min([x, y, size - x, size - y, *slanted], 0), y / size


def frame():
    """A golden frame for portraits."""
    far, low = inside(40, 12)
    pixels = np.zeros((160, 160, 4))
    for start, end, color, shown in ((0, 1.6, (52, 34, 16), 1), (1.6, 3.4, (255, 232, 160), 1), (3.4, 6.4, (226, 164, 66), 1),
                                     (6.4, 8, (30, 20, 12), 0.75)):
        ring = (far >= start) & (far < end)
        pixels[ring] = (*color, 255 * shown)
    gold = (far >= 1.6) & (far < 6.4)
    pixels[gold, :3] *= (1.04 - 0.34 * low[gold])[:, None]
    return smaller(pixels, 4)


def rings(size, *looks):
    """Draws rings and discs around the middle. Each has an outer and an inner radius, and the colours of its upper and
    lower end."""
    y, x = (np.mgrid[:size * 4, :size * 4] + 0.5) / 4 - size / 2
    far, pixels = np.hypot(x, y), np.zeros((size * 4, size * 4, 4))
    for outer, inner, top, bottom in looks:
        part = np.clip(y / outer / 2 + 0.5, 0, 1)[..., None]
        pixels[(far < outer) & (far >= inner)] = 255
        pixels[..., :3] = np.where(((far < outer) & (far >= inner))[..., None], np.array(top) * (1 - part) + np.array(bottom) * part,
                                   pixels[..., :3])
    return smaller(pixels, 4)


def ring():
    return rings(116, (52.5, 43, (255, 255, 255), (206, 206, 206)), (51, 49.5, (255, 255, 255), (235, 235, 235)))


def corner():
    """A dark plate with a golden edge for the lower right corner of a picture."""
    picture = Picture(48, 40)
    for inset, color in ((0, (228, 172, 78)), (2.5, (18, 28, 42))):
        cut = 12 + inset * 0.4
        picture.fill([(inset, cut), (cut, inset), (48, inset), (48, 28), (36, 40), (inset, 40)], color)
    return picture.pixels()


def gilded(height, cut, edge, top, bottom, fades=None):
    """A blue surface with a golden edge. Its colour changes from `top` to `bottom` within the first `fades` rows."""
    width = 2 * cut + 12
    picture = Picture(width, height)
    for inset, high, low in ((0, (52, 34, 16), (52, 34, 16)), (1.5, (255, 232, 160), (214, 146, 52)),
                             (edge, shade(top, 0.4), shade(bottom, 0.5)), (edge + 1.5, top, bottom)):
        side = lambda y: inset + max(0, cut - 0.4 * inset - min(y - inset, height - inset - y))
        for half in range(round(2 * inset), round(2 * (height - inset))):
            y = half / 2
            part = min(1, (y - inset) / (fades or height - 2 * inset))
            picture.fill_row(side, y, [a + (b - a) * part for a, b in zip(high, low)], 0.5)
    return picture.pixels()


# The values are the height, the size of the cut corners, the width of the edge, the colours, and the rows that fade.
GILDED = {'Prize': (100, 16, 6, (58, 112, 204), (30, 66, 146)),  # a line with a reward that the player can claim
          'Treasure': (480, 24, 7, (50, 86, 152), (24, 40, 80), 430)}  # a popup that shows a reward


RIBBONS = {'Ribbon': (40, 88, 178), 'DefeatRibbon': (150, 46, 42)}


def relief(size, points, color):
    p = Relief(size)
    p.fill(points, color)
    return p.pixels()


def all_pictures():
    """Returns the name of each picture, the function that draws it and the number of its pixels per unit of the
    world. Without this number, the picture is stored as JPEG."""
    for name, looks in SURFACES.items():
        yield f'Surfaces/{name}', partial(surface, *looks), 100
    yield 'Surfaces/Button', button, 100
    yield 'Surfaces/Body', body, 100
    for type_id in buildings.BUILDINGS:
        for look in (*LOOKS, 'Upgrading'):
            yield f'Buildings/{type_id}{look}', partial(building, type_id, look), density(type_id)
        for look in (*LOOKS, 'Site'):
            if drawn_as(type_id, look) == (type_id, look):
                yield f'Buildings/Large/{type_id}{look}', partial(large_building, type_id, look), None
        yield f'Plans/{type_id}', partial(buildings.plan, type_id), FINER
    for name in atlas.MAP:
        yield f'Map/{name}', partial(atlas.on_map, name), FINER * atlas.fineness(name)
    for _, ids, _ in troops.TROOPS:
        for type_id in ids:
            yield f'Troops/{type_id}', partial(small_troop, type_id, 192), 150
            yield f'Troops/{type_id}Enemy', partial(lambda type_id: enemy(small_troop(type_id, 192)), type_id), 150
    for type_id in troops.ON_CARDS:
        yield f'Troops/Cards/{type_id}', partial(troop_on_card, type_id), 150
    for type_id in (4, 6, 7, 8, 11, 12, 13, 14, 15, 93, 98, 9900):  # the troops in `Map/Marching`
        yield f'Troops/{type_id}March', partial(marching, small_troop, type_id, 192), 150
        if type_id != 9900:  # a missile looks the same from both sides
            yield f'Troops/{type_id}Away', partial(marching, leaving_troop, type_id), 150
    for name, thing in REWARDS.items():  # popups show them at this size
        size = 3 if name.removesuffix('Heap') in icons.FINDS else 2
        yield f'Rewards/{name}', partial(thing, size * ICON), 150 * size
    for folder, things in (('Places', PLACES.items()), ('Jobs', icons.JOBS.items()), ('Stats', icons.STATS.items()),
                           ('Equipment', enumerate(EQUIPMENT)), ('Emblems', emblems.EMBLEMS.items()), ('Skills', enumerate(SKILLS)),
                           ('Technologies', technologies())):
        for name, thing in things:
            yield f'{folder}/{name}', partial(thing, ICON), 150
    yield 'Stats/Destroyed', partial(icons.flat(emblems.skull), ICON), 150
    yield 'Rewards/Victory', partial(icons.flat(emblems.victory), 2 * ICON), 300
    yield 'Rewards/Victors', prizes.victors, 100
    yield 'Rewards/VictoryConfetti', prizes.victory_confetti, 100
    yield 'Rewards/Defeat', prizes.defeat, 100
    yield 'Rewards/ChestOpen', prizes.open_chest, 300
    yield 'Rewards/GiftOpen', prizes.open_gift, 300
    for name, thing in ELEMENTS.items():
        yield f'Elements/{name}', partial(thing, 96), 240
    for folder, heads in (('Portraits', faces.PORTRAITS), ('Generals', faces.GENERALS)):
        for name, head in heads.items():
            yield f'{folder}/{name}', head.pixels, 267
    for code in flags.FLAGS:
        yield f'Flags/{code}', partial(flags.country, code), 100
    yield 'Behind/Menu', scenes.menu, 100
    yield 'Behind/Dusk', scenes.dusk, 100
    yield 'Behind/Day', scenes.day, None
    for name, thing in scenery.BUBBLES.items():
        yield f'Bubbles/{name}', thing, 150
    for name, thing in scenery.NOTES.items():
        yield f'Notes/{name}', thing, 236
    for name, thing in scenery.HINTS.items():
        yield f'Hints/{name}', thing, 236
    for name, draw in scenery.SCENERY.items():
        yield f'Scenery/{name}', draw, FINER
    yield 'Scenery/DrillCourse', lambda: calm(yards.drill_course()), FINER
    yield 'Surfaces/Stage', scenery.stage, 100
    yield 'Surfaces/Podium', lambda: showpiece.Podium().pixels(), None
    yield 'Surfaces/PodiumShadow', lambda: showpiece.Podium().shadow_pixels(), 20
    for name, colors in scenery.PLATES.items():
        yield f'Surfaces/{name}', partial(scenery.plate, *colors), 100
    yield 'Surfaces/HostilePlate', scenery.hostile_plate, 100
    for name, looks in GILDED.items():
        yield f'Surfaces/{name}', partial(gilded, *looks), 100
    yield 'Surfaces/Medal', scenery.bubble(None, has_tip=False), 100
    yield 'Surfaces/Frame', frame, 100
    yield 'Surfaces/Ring', ring, 100
    yield 'Surfaces/Corner', corner, 100
    yield 'Surfaces/Fade', fade, 100
    yield 'Surfaces/Dock', dock, 100
    yield 'Surfaces/Rays', rays, 50
    yield 'Surfaces/Burst', burst, 50
    yield 'Surfaces/Confetti', prizes.confetti, 100
    yield 'Surfaces/Eruption', prizes.eruption, None
    yield 'Surfaces/Sparks', prizes.sparks, None
    yield 'Surfaces/Glow', glow, 50
    yield 'Surfaces/Glint', glint, 100
    yield 'Surfaces/Halo', halo, 50
    yield 'Surfaces/Danger', danger, 100
    for name, color in RIBBONS.items():
        yield f'Surfaces/{name}', partial(ribbon, color), None
    yield 'Scenery/Birds', partial(flat, 96, 52, scenery.birds), 100
    yield 'Scenery/Dust', scenery.puff, 100
    yield 'Scenery/Steam', scenery.steam, 100
    yield 'Scenery/Crate', scenery.crate, 100
    for name, color in (('Car', (214, 66, 50)), ('Taxi', (250, 190, 52))):
        yield f'Scenery/{name}', partial(scenery.street_car, color), 75
    yield 'Scenery/Squad', scenery.squad, 75
    for which in range(len(heroes.BUILDERS)):
        yield f'Scenery/Builder{which + 1}', partial(scenery.builder, which), 150
    yield 'Scenery/Army', title.army, 100
    yield 'Scenery/Siege', siege.siege, 100
    for name, draw in title.PICTURES.items():
        yield f'Heroes/{name}', draw, 100
    yield 'Heroes/Guide', prizes.guide, None
    yield 'Logo', logo.logo, 100
    for name, draw in scenery.LANDSCAPE.items():
        yield f'Scenery/{name}', scenery.alone(draw, 384, 300), 100
    yield 'Scenery/Trees', scenery.alone(scenery.trees, 180, 180), 150
    yield 'Scenery/Fire', scenery.smoke, FINER
    yield 'Scenery/Outskirts', partial(town.land, -180, 165, 360, 250, 4.5, 4.5), 100
    # The land behind the base is always visible, so it has more details.
    yield 'Scenery/Behind', partial(town.land, -32, 95, 64, 60, 24, 12), 100
    yield 'Scenery/Ground', partial(town.town, town.MEADOW, 'SlotId'), 100
    yield 'Scenery/Tree', town.tree, town.ACROSS
    yield 'Scenery/FutureGround', partial(town.town, town.DUSKLAND, 'FutureSlotId'), 100
    yield 'Scenery/Cloud', scenery.cloud, 100
    for name, (width, height, draw) in scenery.WEATHER.items():
        yield f'Scenery/{name}', partial(flat, width, height, draw), 100
    yield 'Map/Ground', land.ground, 256
    yield 'Map/Grass', land.meadow, 100
    yield 'Map/Ring', map_ring, FINER
    yield 'Map/Trail', partial(flat, 64, 32, scenery.trail), 18
    for name, rim, color in (('Own', (20, 48, 92), (44, 104, 184)), ('Hostile', (255, 176, 150), (240, 36, 20))):
        yield f'Map/{name}Trail', partial(flat, 64, 38, scenery.road(rim, color)), 18
    for number in range(prizes.WAVE):
        yield f'Scenery/Flag{number}', partial(prizes.waving_flag, number), 300
    yield 'Map/Dust', scenery.dust, 150
    yield 'Map/Dome', scenery.dome, FINER
    yield 'Map/Fire', partial(icons.flat(icons.fire), ICON), 150
    for name, draw in scenery.MARCHES.items():
        yield f'Map/March{name}', draw, 214
    yield 'Dragon/Dragon', partial(monsters.picture, scenery.dragon), 150
    for name, draw in monsters.MONSTERS.items():
        yield f'Dragon/{name}', partial(monsters.picture, draw), 150
    yield 'Slot', slot, FINER
    yield 'Lock', partial(icons.LOCK, ICON), 150
    yield 'Globe', partial(icons.flat(icons.globe), 96), 150
    for name, outlines in signs.SIGNS.items():
        yield f'Signs/{name}', partial(signs.sign, outlines), 150
    yield 'GoldenArrow', signs.pointer, 200
    yield 'Plus', partial(icons.THICK_PLUS, 96), 150
    yield 'Done', partial(icons.flat(icons.done), 96), 150
    yield 'Completed', scenery.bubble(scenery.DONE, scenery.GOLDEN, 54, has_tip=False, ground=(66, 178, 52)), 150
    yield 'Arrow', partial(relief, ICON, [(48, 6), (90, 50), (64, 50), (64, 90), (32, 90), (32, 50), (6, 50)], (143, 214, 148)), 150
    yield 'Pointer', partial(flat, 48, 64, lambda p: p.fill([(8, 4), (40, 4), (24, 60)], (250, 206, 74))), 100
    yield 'White', partial(flat, 4, 4, lambda p: p.fill([(0, 0), (4, 0), (4, 4), (0, 4)], (255, 255, 255))), 100


# Buildings that show more than their level.
KINDS = {'CommandCentre': (110,), 'ClickerBuilding': (103, 105, 121, 122, 123, 506, 507, 822),
         'SpecialBuilding': (101, 112, 114, 116, 118, 127, 138, 150, 152, 156, 202, 803, 804, 805, 806, 807, 812, 814, 850),
         'Headquarters': (1001,)}
# Lamps above buildings: the position to the right, and the height for each look of the building.
USUAL_LAMP = (0.12, (0.5, 0.65, 0.79))
LAMPS = {1001: USUAL_LAMP, 138: (0.5, (0.07, 0.14, 0.21))}

FLAG = (0.21, 0.31)  # how far the middle of `Sector/Flag` is to the right of the foot of its pole, and above it

# In the tutorial, the player finishes the Barracks with a tap on its bubble.
TUTORIAL_HINT = '  - {name: Boost, WizardPopupActiveElement: {RunOnSteps: [1004]}}\n'


def roof(type_id):
    """Returns how high the roof of a building is above the middle of its picture, in the units of its signs."""
    if buildings.BUILDINGS[type_id] == buildings.parade:
        return -58  # The sign of the parade ground is on its star, because the door of the command centre is behind it.
    pixels = read_png((RESOURCES / f'Pictures/Buildings/{type_id}Grown.png').read_bytes())
    height, width = pixels.shape[:2]
    rows = (pixels[:, width * 7 // 16:width * 9 // 16, 3] > 200).sum(1) > width / 32  # Masts are thinner.
    return round((height / 2 - np.argmax(rows)) / density(type_id) * 200)


def above(type_id, look):
    """Returns the moving things above a building: a lamp, smoke above its first chimney, and large flags."""
    if look not in LOOKS:
        return ''
    found = []
    if type_id in LAMPS:
        right, heights = LAMPS[type_id]
        found.append(('Lamp', 'Lamp', right, heights[LOOKS.index(look)]))
    else:
        b = Building(None, LOOKS.index(look), fineness(type_id))
        buildings.BUILDINGS[type_id](b)
        places = [('Smoke', 'Smoke', place, (0, 0)) for place in b.chimneys[:1]]
        places += [('Flag', f'Flag{i + 1}', place, FLAG) for i, place in enumerate(b.standards)]
        for kind, name, place, (right, up) in places:
            x, y = b.at(*place)
            found.append((kind, name, round((x - b.width / 2) / density(type_id) + right, 2),
                          round((b.height / 2 - y) / density(type_id) + up, 2)))
    things = ', '.join(f'{{from: Sector/{kind}, name: {name}, Transform: {{Position: [{right}, {high}, -0.01]}}}}'
                       for kind, name, right, high in found)
    return things and f', children: [{things}]'


def all_templates():
    """Returns the name and the text of each template."""
    for name, (cut, _, upper, lower, *middle) in SURFACES.items():
        width = 2 * cut + 4
        yield f'Surfaces/{name}', (f'Sprite: {{Texture: Pictures/Surfaces/{name}, Rect: [0, 0, {width}, {len(sum(middle, upper + lower))}], '
                                   f'Border: [{width // 2}, {len(lower)}, {width // 2}, {len(upper)}]}}\n')
    for name in scenery.PLATES:
        yield f'Surfaces/{name}', f'Sprite: {{Texture: Pictures/Surfaces/{name}, Rect: [0, 0, 24, 30], Border: [11, 14, 11, 14]}}\n'
    yield 'Surfaces/HostilePlate', 'Sprite: {Texture: Pictures/Surfaces/HostilePlate, Rect: [0, 0, 36, 54], Border: [17, 26, 17, 26]}\n'
    yield 'Surfaces/Prize', 'Sprite: {Texture: Pictures/Surfaces/Prize, Rect: [0, 0, 44, 100], Border: [21, 48, 21, 48]}\n'
    yield 'Surfaces/Treasure', 'Sprite: {Texture: Pictures/Surfaces/Treasure, Rect: [0, 0, 60, 480], Border: [29, 30, 29, 446]}\n'
    yield 'Surfaces/Frame', 'Sprite: {Texture: Pictures/Surfaces/Frame, Rect: [0, 0, 40, 40], Border: [18, 18, 18, 18]}\n'
    yield 'Surfaces/Corner', 'Sprite: {Texture: Pictures/Surfaces/Corner, Rect: [0, 0, 48, 40], Border: [14, 14, 14, 14]}\n'
    width, height, side, top, bottom = BUTTON
    yield 'Surfaces/Button', (f'Sprite: {{Texture: Pictures/Surfaces/Button, Rect: [0, 0, {width}, {height}], '
                              f'Border: [{side}, {bottom}, {side}, {top}]}}\n')
    # The right end of a button, for its price.
    yield 'Surfaces/ButtonEnd', (f'Sprite: {{Texture: Pictures/Surfaces/Button, Rect: [{side}, 0, {width - side}, {height}], '
                                 f'Border: [0, {bottom}, {side - 1}, {top}]}}\n')
    width, height, side, top, bottom = BODY
    yield 'Surfaces/Body', (f'Sprite: {{Texture: Pictures/Surfaces/Body, Rect: [0, 0, {width}, {height}], '
                            f'Border: [{side}, {bottom}, {side}, {top}]}}\n')
    yield 'Surfaces/Fade', 'Sprite: {Texture: Pictures/Surfaces/Fade, Rect: [0, 0, 4, 122], Border: [1, 1, 1, 120]}\n'
    yield 'Surfaces/Dock', 'Sprite: {Texture: Pictures/Surfaces/Dock, Rect: [0, 0, 4, 122], Border: [1, 1, 1, 120]}\n'
    # The backgrounds fit any window, because their left and right edges match.
    for name, middle, sharp in (('Menu', scenes.WIDTH / 2, 1), ('Dusk', scenes.WIDTH, scenes.SHARP)):
        rect = [round(side * sharp) for side in (middle - 854, 0, 1708, 960)]
        yield f'Pictures/Scenes/{name}', f'Sprite: {{Texture: Pictures/Behind/{name}, Rect: {rect}}}\n'
    yield 'Pictures/Scenes/Day', 'Sprite: {Texture: Pictures/Behind/Day, Rect: [-1752, 0, 5124, 810]}\n'
    for type_id in buildings.BUILDINGS:
        kind = next((name for name, ids in KINDS.items() if type_id in ids), 'Building')
        pictures = {look: look for look in (*LOOKS, 'Upgrading')} | {'Broken': 'Normal'}
        yield f'Sector/Buildings/b_{type_id}', f'from: Sector/{kind}\nchildren:\n' + ''.join(
            f'  - {{name: {look}, SpriteRenderer: {{Sprite: Pictures/Buildings/{type_id}{picture}}}'
            f'{above(type_id, look)}}}\n' for look, picture in pictures.items()) + (
            TUTORIAL_HINT if type_id == 112 else '') + (
            f'  - {{name: Details, children: [{{name: Upgrade, RectTransform: {{AnchoredPosition: [0, {roof(type_id) + 42}]}}}}'
            + (f', {{name: Far, children: [{{name: Progress, RectTransform: {{AnchoredPosition: [26, {roof(type_id) + 8}]}}}}]}}'
               if kind == 'SpecialBuilding' else '') + ']}\n')
        for look in (*LOOKS, 'Site'):
            first, shown = drawn_as(type_id, look)
            if (first, shown) != (type_id, look):
                yield f'Pictures/Buildings/Large/{type_id}{look}', (
                    f'Sprite: {{Texture: Pictures/Buildings/Large/{first}{shown}, Rect: [0, 0, 1005, 990]}}\n')
    yield 'Map/Pieces', land.pieces()
    yield 'Sector/Landscape', '# The landscape around the base.\nTransform:\nchildren:\n' + ''.join(
        f'  - {{from: Sector/{"Lake" if kind == "Lake" else "Trees"}, name: {kind}{i}, Transform: {{Position: [{x:.0f}, 0, {z:.0f}]}}, '
        f'SpriteRenderer: {{Sprite: Pictures/Scenery/{kind}, SortingOrder: -6}}}}\n'
        for i, (kind, x, z) in enumerate(scenery.around_the_base()))
    width, height, foot = town.TREE
    yield 'Pictures/Scenes/Tree', (f'Sprite: {{Texture: Pictures/Scenery/Tree, Rect: [0, 0, {width}, {height}], '
                                   f'Pivot: [0.5, {foot / height:.3f}], PixelsPerUnit: {town.ACROSS}}}\n')
    yield 'Sector/Gardens', '# The trees between the streets of the base.\nTransform:\nchildren:\n' + ''.join(
        f'  - {{from: Sector/Tree, name: Tree{i}, Transform: {{Position: [{x:.2f}, 0, {z:.2f}], Scale: [{size}, {size}, 1]}}}}\n'
        for i, (x, z, size) in enumerate(town.trees()))
    kinds = {'Buildings': [f'Buildings/{type_id}Normal' for type_id in buildings.BUILDINGS],
             'Rewards': [f'Rewards/{name}' for name in REWARDS],
             'Troops': [f'Troops/{type_id}' for _, ids, _ in troops.TROOPS for type_id in ids],
             'Technologies': [f'Technologies/{number}' for number, _ in technologies()]}
    kinds['TroopCards'] = [name if int(name[7:]) not in troops.ON_CARDS else f'Troops/Cards/{name[7:]}' for name in kinds['Troops']]
    kinds['Rewards'] += kinds['Troops'] + [f'Map/Look{number}' for number in range(len(atlas.LOOKS))]
    yield 'Config/ContentProvider', 'ContentProvider:\n  Sprites:\n' + ''.join(
        f'    {kind}:\n' + ''.join(f'      - Pictures/{name}\n' for name in names) for kind, names in kinds.items())
