"""The objects on the world map."""
import math

import numpy as np

from . import buildings
from .icons import crystal, watchtower
from .monsters import MONSTERS
from .paint import shade
from .parts import BLUE, BRICK, DARK, GOLD, OLIVE, RED, STEEL, WHITE, WOOD, ring
from .showpiece import Landmark, above_shadow
from .solid import NOWHERE, Solid, plain, ribbed, tiled

GROUND = (214, 186, 134)


def site(b, color=GROUND, r=2.0):
    """The ground below an object, with a darker edge."""
    b.site = r
    b.round(0, 0, r, 0, 0.006, plain(shade(color, 0.66), 0.2))
    b.round(0, 0, r - 0.13, 0.006, 0.002, plain(color, 0.2))


def wall(b, size, walls, roofs):
    """The wall around a base, with cut corners and a gate on each visible side. `size` goes from 1, a fence, to 5."""
    if size == 1:
        for x, y, along in ((-1.7, -1.7, True), (-1.7, -1.7, False), (1.7, -1.7, False), (-1.7, 1.7, True)):
            for i in range(12):
                b.tube((x + i * 0.29 * along, y + i * 0.29 * (not along), 0), (x + i * 0.29 * along, y + i * 0.29 * (not along),
                        0.42), 0.07, WOOD, 0.04)
        return
    high, corners = 0.2 + size * 0.07, buildings.octagon(1.95, 0.62)
    buildings.rim(b, corners, 0.87, 0, high, plain(walls, 0.12))
    buildings.rim(b, [(1.01 * x, 1.01 * y) for x, y in corners], 0.85, high, 0.12, plain(roofs, 0.08))
    for across in (True, False):
        corner = lambda s, out: (s, 1.62 + out) if across else (1.62 + out, s)
        b.block(*corner(-0.42, 0), *((0.84, 0.42) if across else (0.42, 0.84)), 0, high + 0.2, shade(walls, 1.06))
        gate = [(s, 2.05, z) if across else (2.05, s, z) for s, z in ((-0.25, 0), (0.25, 0), (0.25, 0.3), (0.12, 0.42), (-0.12, 0.42),
                                                                      (-0.25, 0.3))]
        b.face(gate, plain((255, 206, 120), 0, 0.7), NOWHERE)


def turrets(b, size, walls, roofs):
    """Round towers with domes at the corners of the wall."""
    high = 0.34 + size * 0.1
    for x, y in ((1.66, -1.66), (-1.66, 1.66), (1.66, 1.66)):  # the building in the middle hides the last corner
        b.round(x, y, 0.4, 0, high, plain(walls, 0.12), 0.36)
        b.round(x, y, 0.46, high, 0.1, shade(walls, 1.1))
        b.dome(x, y, 0.4, high + 0.1, roofs, 0.85)


def base(b, size=3, walls=buildings.COMMAND[0], roofs=buildings.COMMAND[1], has_flag=False):
    """The base of a player: the command centre, as it is in the base. It has a larger star, because it is shown smaller. The
    right tower of the player's own base has no flag, because `Map/Sector` puts a large one there."""
    site(b, r=2.3)
    b.level = size / 2 - 1 if size > 1 else 0
    if size == 1:
        b.unit *= 0.9
    buildings.command(b, walls, roofs, GOLD if size == 5 else None, 0.68, has_flag)


# The colours of walls and roofs. Players can choose one of these looks for their base.
LOOKS = [((106, 114, 126), (62, 68, 78)), ((160, 196, 222), (74, 120, 170)), ((186, 142, 94), (130, 76, 46)),
         ((216, 188, 126), (222, 178, 62)),
         ((236, 242, 246), (150, 186, 214)), ((102, 132, 86), (60, 84, 52)), ((80, 128, 142), (206, 92, 70))]


# The roofs of other players' bases. The names are those of `MapRelation`.
ROOFS = {'None': (138, 142, 150), 'Ally': (66, 158, 74), 'Enemy': (206, 50, 42)}


def city(b, size, walls=WHITE):
    """The city of an alliance. A higher level has a higher tower."""
    site(b, r=2.4)
    roofs = (44, 98, 196) if size < 5 else GOLD
    wall(b, 5, walls, roofs)
    turrets(b, 3 + size * 0.5, walls, roofs)
    for x, y, w in ((-1.25, -1.25, 0.8), (0.5, -1.25, 0.8), (-1.25, 0.5, 0.8)):
        b.block(x, y, w, w, 0, 0.5 + 0.22 * size, (250, 226, 180), 1 + size // 2, lit=0.75)
        b.block(x - 0.05, y - 0.05, w + 0.1, w + 0.1, 0.5 + 0.22 * size, 0.11, (232, 104, 62))
    high = 0.9 + size * 0.5
    b.round(0, 0, 0.72, 0, 0.4, WHITE)
    b.round(0, 0, 0.5, 0.4, high, tiled((104, 164, 226), 0.25), 0.34)
    for i in range(size):
        b.round(0, 0, 0.5 - 0.16 * (i + 0.8) / size + 0.03, 0.4 + high * (i + 0.7) / size, 0.06, plain((255, 214, 130), 0, 0.9))
    b.round(0, 0, 0.46, 0.4 + high, 0.12, WHITE)
    b.dome(0, 0, 0.36, 0.52 + high, GOLD if size > 2 else BLUE)
    b.mast(0, 0, 0.8 + high, 0.4, GOLD)


def watch(b, size):
    """A tower that alliances fight for."""
    site(b, r=1.7)
    high = 0.9 + 0.55 * size
    for i in range(size):
        r = 1.15 - 0.2 * i
        b.round(0, 0, r, i * high / size, high / size, tiled((206, 200, 186), 0.4), r * 0.9)
        b.round(0, 0, r * 0.97, (i + 1) * high / size - 0.1, 0.16, (52, 112, 204))
    b.round(0, 0, 0.62, high, 0.3, (236, 232, 220))
    for x, y in ring(3 + size, 0.55):
        b.tube((x, y, high + 0.3), (x * 0.8, y * 0.8, high + 0.95), 0.05, DARK)
    b.ball((0, 0, high + 0.8), 0.42, plain((90, 196, 255), 0, 0.7))


def tent(b, x, y, r, high, color):
    """A round tent with stripes and an entrance."""
    def stripes(place, normal, paint=plain(color, 0.08), other=plain(shade(color, 0.74), 0.08)):
        found, glow = paint(place, normal)
        turn = np.arctan2(place[:, 1] - y, place[:, 0] - x) / math.pi * 5
        return np.where((turn % 2 < 1)[:, None], found, other(place, normal)[0]), glow

    b.round(x, y, r, 0.03, 0.42 * high, stripes, 0.92 * r)
    b.round(x, y, 1.1 * r, 0.42 * high, 0.58 * high, stripes, 0.04)
    b.round(x + 0.62 * r, y + 0.62 * r, 0.3 * r, 0.03, 0.42 * high, DARK, 0.16 * r)
    b.round(x, y, 1.13 * r, 0.4 * high, 0.07, (250, 206, 110))
    b.ball((x, y, high), 0.09, GOLD)


def camp(b):
    """The camp of robbers."""
    site(b, r=2.1)
    tent(b, -0.55, -0.55, 1.05, 1.75, (206, 62, 48))
    tent(b, 1.15, -0.75, 0.62, 1.0, (214, 150, 84))
    tent(b, -0.8, 1.15, 0.62, 1.0, (214, 150, 84))
    for x, y in ring(7, 0.36):
        b.ball((1.0 + x, 0.95 + y, 0.08), 0.13, (140, 136, 130))
    b.round(1.0, 0.95, 0.27, 0.03, 0.62, plain((255, 150, 40), 0, 1.3), 0.01)
    for x, y in ((-1.9, -0.2), (-1.75, 0.3), (0.1, -1.95), (0.6, -1.85)):
        b.tube((x, y, 0), (x * 1.04, y * 1.04, 0.65), 0.1, WOOD, 0.02)
    b.mast(-0.55, -0.55, 1.7, 1.2, (110, 84, 62), 0.06)
    b.face([(-0.55, -0.55, 2.9), (0.5, -0.65, 2.72), (-0.55, -0.55, 2.3)], (222, 46, 40))


def shelter(b):
    """A shelter where people wait for help."""
    site(b)
    for x, y in ((-1, -1), (0.6, -1), (-1, 0.7)):
        b.block(x - 0.6, y - 0.5, 1.2, 1.0, 0, 0.35, WHITE)
        b.gable(x - 0.65, y - 0.55, 1.3, 1.1, 0.35, 0.6, ribbed((226, 226, 220), 0, 0.4, 0.08))
        buildings.cross_sign(b, x, y + 0.28, 0.66, 0.5, 0.83)
    buildings.truck(b, 0.9, 0.9, WHITE, 1.2)
    b.flag(1.5, 0.2, 0, 1.7, BLUE)


def wreck(b):
    """The wreck of a spaceship. A story continues here."""
    site(b, (182, 146, 108))
    b.ball((-0.2, -0.2, 0.2), (1.5, 1.5, 0.5), plain((112, 134, 186), 0.15))
    b.ball((-0.2, -0.2, 0.6), (0.8, 0.8, 0.62), plain((84, 222, 214), 0.05, 0.4))
    for x, y in ring(10, 1.18):
        b.ball((-0.2 + x, -0.2 + y, 0.5), 0.12, plain((255, 190, 90), 0, 0.9))
    for x, y, z in ((1.3, 0.9, 0.4), (0.6, 1.5, 0.25), (1.6, -0.6, 0.3), (-1.6, 1.0, 0.3)):
        b.prism([(x, y, 0), (x + 0.35, y + 0.1, 0), (x + 0.15, y + 0.2, z)], (0.1, 0.2, 0), STEEL)


def outpost(b):
    """An outpost that the army has left. Others live there now."""
    site(b)
    b.block(-1.3, -1.2, 1.7, 1.0, 0, 0.85, tiled((150, 144, 128), 0.4))
    b.block(0.75, -1.1, 0.8, 0.8, 0, 0.45, BRICK)
    b.round(-0.9, 0.9, 0.42, 0, 1.25, tiled((140, 136, 124), 0.4))
    b.round(-0.9, 0.9, 0.52, 1.25, 0.16, WOOD)
    for x, y, z in ((0.5, 0.35, 0.35), (0.95, 0.5, 0.22), (0.3, 0.75, 0.18), (1.35, 0.2, 0.26)):
        b.block(x, y, 0.34, 0.34, 0, z, (146, 138, 122))
    b.crates(0.7, 1.05)
    b.flag(-0.45, -0.7, 0.85, 1.0, RED)


def ruins(b):
    """The ruins of a destroyed location."""
    site(b, (92, 84, 76))
    for x, y, w, d, z in ((-1.3, -1.2, 1.5, 0.2, 0.75), (-1.3, -1.2, 0.2, 1.0, 0.5), (0.5, -1.0, 0.7, 0.2, 0.4), (-1.1, 0.8, 0.2, 0.7, 0.35),
                          (0.9, 0.3, 0.6, 0.5, 0.16), (-0.4, 0.2, 0.5, 0.4, 0.2)):
        b.block(x, y, w, d, 0, z, tiled((112, 106, 100), 0.4))
    for x, y, z in ((0.2, -0.4, 0.7), (0.9, 1.0, 0.5), (-0.5, 1.1, 0.45)):
        b.tube((x, y, 0), (x + 0.55, y + 0.2, z), 0.07, DARK, 0.04)
    for x, y in ring(5, 0.28):
        b.ball((0.1 + x, 0.2 + y, 0.08), 0.14, (70, 66, 62))


def post(b):
    """A listening post near the wreck."""
    site(b, (182, 146, 108))
    b.block(-1.1, -1.0, 1.3, 1.0, 0, 0.7, OLIVE, 1, lit=0.75)
    b.mast(-0.45, -0.5, 0.7, 1.5)
    b.round(0.85, 0.5, 0.2, 0, 0.55, STEEL)
    b.dome(0.85, 0.5, 0.62, 0.55, WHITE)
    b.crates(-0.7, 0.8)
    b.flag(0.5, -1.2, 0, 1.5, BLUE)


def stranded(b):
    """People from the future who need help."""
    b.round(0, 0, 2.0, 0, 0.03, plain((92, 74, 104), 0.5))
    for x, y, r in ((-0.8, -0.7, 0.8), (0.85, -0.5, 0.6), (-0.5, 0.95, 0.6)):
        b.dome(x, y, r, 0.03, (226, 230, 240))
        b.round(x, y, r + 0.05, 0.03, 0.08, plain((206, 120, 240), 0.1, 0.5))
    b.flag(0.9, 0.8, 0, 1.5, BLUE)


def anchor(b):
    """A machine that keeps the rift open."""
    b.round(0, 0, 2.0, 0, 0.03, plain((92, 74, 104), 0.5))
    for x, y in ring(4, 1.3):
        b.tube((x, y, 0), (x * 0.4, y * 0.4, 2.0), 0.16, STEEL, 0.08)
    b.round(0, 0, 0.6, 0, 0.3, DARK)
    b.ball((0, 0, 1.5), 0.55, plain((206, 120, 240), 0.1, 0.7))


def rift(b):
    """A rift to the future with a nest around it."""
    b.round(0, 0, 2.1, 0, 0.03, plain((92, 74, 104), 0.5))
    for i in range(9):
        a = i * 0.698 + 0.3
        x, y, size = 1.45 * math.cos(a), 1.45 * math.sin(a), 0.5 + i * 5 % 4 * 0.16
        b.tube((x, y, 0), (x * 0.62, y * 0.62, size * 1.7), 0.2 * size + 0.1, plain((96, 58, 118), 0.4), 0.01)
    for x, y, r in ((0.95, 0.6, 0.3), (0.5, 1.05, 0.34), (1.2, -0.3, 0.24), (-0.35, 1.2, 0.24)):
        b.ball((x, y, r * 0.8), (r, r, r * 1.25), plain((206, 120, 240), 0.2, 0.35))
    edge = [(0.78 + 0.09 * math.sin(5 * t) + 0.05 * math.sin(11 * t), t) for t in (i * math.pi / 24 for i in range(48))]
    b.face([(r * math.cos(t) * 0.7071, -r * math.cos(t) * 0.7071, 1.75 + 1.9 * r * math.sin(t)) for r, t in edge],
           buildings.swirl(1.75), NOWHERE)


def convoy(b):
    """A stranded convoy with money."""
    site(b, r=2.2)
    buildings.truck(b, -0.45, -0.95, (232, 84, 56), 2.1)
    buildings.truck(b, -0.25, 0.35, (46, 138, 206), 2.1)
    for i in range(46):
        far, turn = 0.105 * math.sqrt(i), i * 2.39996
        b.round(1.2 + far * math.cos(turn), 0.95 + far * math.sin(turn), 0.16, 0.52 - 0.75 * far + i % 3 * 0.03, 0.07,
                plain(shade((255, 204, 64), 1.05 - i % 3 * 0.1), 0, 0.12))
    b.crates(-1.45, 1.1, ((214, 150, 84), (214, 150, 84), (180, 122, 70)), 0.42)


def crater(b, ore=(140, 186, 228)):
    """A crater with something that has fallen from the sky."""
    site(b, (112, 96, 80), 2.3)
    b.round(0, 0, 1.75, 0, 0.42, plain((128, 108, 86), 0.5), 1.35)
    b.round(0, 0, 1.3, 0.4, 0.03, plain((66, 54, 46), 0.5), 1.25)
    for x, y in ring(14, 1.62, 0.2):
        b.ball((x, y, 0.2), (0.3, 0.3, 0.26), plain((132, 114, 94), 0.6))
    b.ball((0, 0, 0.4), (0.85, 0.85, 0.3), plain(shade(ore, 0.5), 0.7))
    for x, y, size, lean in ((-0.1, -0.1, 0.85, (0.12, -0.12)), (0.5, -0.3, 0.55, (0.3, -0.2)), (-0.4, 0.45, 0.6, (-0.2, 0.25)),
                             (0.4, 0.4, 0.45, (0.2, 0.2)), (-0.6, -0.25, 0.45, (-0.3, -0.1))):
        b.place = (0, 0, 0.45)
        crystal(b, ore, x, y, size, lean, 0.08)
    b.place = (0, 0, 0)
    for x, y in ring(9, 1.05, 0.4):
        b.ball((x, y, 0.44), 0.07, plain((255, 130, 50), 0, 1.2))


def portal(b):
    b.round(0, 0, 1.75, 0, 0.2, STEEL)
    b.round(0, 0, 1.3, 0.2, 0.04, plain((110, 220, 190), 0.1, 0.5))
    for x, y in ring(6, 1.5):
        b.round(x, y, 0.16, 0.2, 0.9, WHITE, 0.08)
        b.ball((x, y, 1.2), 0.13, plain((150, 255, 220), 0, 0.9))


def pit(b, ore, level=0):
    """A mine. Its ground is dark, so that the ore, the roof and the tower stand out in the colour of the resource."""
    site(b, (168, 134, 96), 2.2)
    b.level = level
    b.has_people = False  # Crystals stand in the place of the worker.
    buildings.mine(b, shade(ore, 1.15))
    crystal(b, shade(ore, 1.2), 1.25, 0.95, 0.42, (0.12, 0.05), 0.15)
    crystal(b, shade(ore, 1.2), 0.75, 1.45, 0.3, (-0.1, 0.15), 0.15)


def bare(draw, level=0):
    def on_map(b):
        site(b, r=2.2)
        b.level = level
        draw(b)
    return on_map


# The colours of the resources in the order of `MineKindId`. Mines with biochips have two more pictures for higher levels.
BIOCHIPS = (84, 190, 190)
ORES = ((66, 178, 62), (66, 136, 226), (222, 112, 36), GOLD, (150, 84, 160), BIOCHIPS)
MAP = {
    **{f'Base{size}': lambda b, size=size: base(b, size) for size in range(1, 6)},
    **{f'Base{size}{relation}': lambda b, size=size, roofs=roofs: base(b, size, roofs=roofs, has_flag=True)
       for size in range(1, 6) for relation, roofs in ROOFS.items()},
    **{f'Look{number}': lambda b, looks=looks: base(b, 4, *looks) for number, looks in enumerate(LOOKS)},
    **{f'City{size}': lambda b, size=size: city(b, size) for size in range(1, 5)}, 'CityLook': lambda b: city(b, 5, GOLD),
    'City': lambda b: city(b, 2),
    **{f'Tower{size}': lambda b, size=size: watch(b, size) for size in range(1, 4)}, 'Tower': lambda b: watch(b, 2),
    **MONSTERS, 'Monster': MONSTERS['Monster1'],
    'Infestation': rift, 'Raid': camp, 'RaidDefence': shelter, 'RaidStory': wreck, 'Deposit0': convoy, 'Deposit1': lambda b: crater(b, (110, 190, 96)), 'Deposit2': crater, 'Portal': portal,
    # Raid locations by their type number or by their kind.
    'raid_location_1': camp, 'raid_location_2': outpost, 'raid_location_9': shelter, 'raid_location_destroyed': ruins,
    'raid_location_story_attack': wreck, 'raid_location_story_defense': post, 'f_location_attack': rift, 'f_location_defense': stranded,
    'f_location_story_attack': anchor, 'f_location_story_defense': stranded,
    'OutsideFactory': bare(buildings.factory), 'OutsideTower': bare(watchtower), 'OutsideCamp': bare(buildings.barracks),
    'OutsideStables': bare(buildings.store, 1),
    **{f'OutsidePit{i}': bare(lambda b, ore=ore: buildings.factory(b, ore))
       for i, ore in enumerate((ORES[1], ORES[0], GOLD))},
    'Base': base, 'Own': lambda b: base(b, 4, GOLD), **{f'Mine{i}': lambda b, ore=ore: pit(b, ore) for i, ore in enumerate(ORES)},
    'Mine6': lambda b: pit(b, BIOCHIPS, 1), 'Mine7': lambda b: pit(b, BIOCHIPS, 2)}


# Names that begin like this belong to places that the player can attack. Their pictures are larger than those of other
# places.
LARGE = ('Raid', 'raid_', 'f_location', 'Infestation', 'Deposit')


def fineness(name):
    """Returns how many times more pixels than usual an object's picture has in each direction. Pictures of bases have more
    pixels, because the game shows bases at a large size."""
    return 1.5 if name.startswith(('Base', 'Look')) else 1


def on_map(name):
    if name in MONSTERS or name == 'Monster':
        b = Solid(256, 236, 40, 57)
    else:
        b = Landmark(None, size=fineness(name))
        if name.startswith(LARGE):
            b.unit, b.reach = 38, 2.7
    b.shadow = True
    MAP[name](b)
    y, x = np.mgrid[:b.height, :b.width] + 0.5
    far = np.hypot((x - b.x) / 1.225, (y - b.y) / 0.707) / b.unit - getattr(b, 'site', 2.0)
    return above_shadow(b.pixels(), far / 0.5, 100)
