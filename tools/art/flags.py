"""The flags of countries by country code. Each flag consists of several pieces on top of each other. `h` means
horizontal stripes and `v` means vertical stripes. A number after a colon makes a stripe wider. Positions and sizes are
in percent of the height. All flags are 1.5 times as wide as high."""
import math

import numpy as np

from .icons import disc, stroke
from .paint import Picture

COLORS = {'r': (206, 32, 44), 'd': (150, 24, 36), 'w': (246, 246, 244), 'b': (20, 60, 140), 'n': (14, 32, 88), 's': (88, 164, 222),
          'g': (20, 136, 70),
          'e': (0, 92, 58), 'y': (252, 208, 32), 'o': (242, 130, 32), 'k': (22, 22, 24), 'p': (110, 50, 110), 't': (0, 150, 150),
          'm': (110, 24, 50), 'q': (160, 120, 70)}

FLAGS = {
    'AD': 'v b y r; box 66 36 18 26 q',
    'AE': 'h g w k; bar 0 38 r',
    'AF': 'v k r g; ring 75 50 15 w',
    'AG': 'h k s w; tri 0 0 0 100 75 100 r; tri 150 0 150 100 75 100 r; sun 75 34 16 y',
    'AL': 'h r; eagle 75 50 34 k',
    'AM': 'h r b o',
    'AO': 'h r k; star 78 46 13 y; arc 75 50 22 y',
    'AR': 'h s w s; sun 75 50 11 y',
    'AT': 'h r w r',
    'AU': 'h n; jack 75 50; star 37 75 13 w; south w',
    'AZ': 'h s r g; moon 72 50 14 w r; star 87 50 7 w',
    'BA': 'h b; tri 40 0 130 0 130 100 y; star 36 10 6 w; star 56 35 6 w; star 76 60 6 w; star 96 85 6 w',
    'BB': 'v b y b; trident 75 50 k',
    'BD': 'h e; disc 68 50 28 r',
    'BE': 'v k y r',
    'BF': 'h r g; star 75 50 16 y',
    'BG': 'h w g r',
    'BH': 'h r; saw 45 w 5',
    'BI': 'h g; tri 0 0 150 0 75 50 r; tri 0 100 150 100 75 50 r; saltire w 10; disc 75 50 24 w; star 75 39 7 r; '
          'star 65 57 7 r; star 85 57 7 r',
    'BJ': 'h y r; bar 0 60 g',
    'BN': 'h y; band 0 18 150 66 w 16; band 0 34 150 82 k 16; disc 75 50 14 r',
    'BO': 'h r y g',
    'BR': 'h g; diamond 75 50 62 38 y; disc 75 50 21 b; stroke 55 46 95 54 4 w',
    'BS': 'h s y s; hoist 55 k',
    'BT': 'h o; tri 0 0 150 0 0 100 y; band 30 80 120 20 w 12',
    'BW': 'h s; rect 0 36 150 28 w; rect 0 41 150 18 k',
    'BY': 'h r:2 g; rect 0 0 16 100 w; dots 8 r',
    'BZ': 'h b; rect 0 0 150 9 r; rect 0 91 150 9 r; disc 75 50 28 w; disc 75 50 18 g',
    'CA': 'h r; rect 38 0 74 100 w; maple 75 50 r',
    'CD': 'h s; band 0 100 150 0 y 30; band 0 100 150 0 r 20; star 22 22 17 y',
    'CF': 'h b w g y; rect 66 0 18 100 r; star 22 12 9 y',
    'CG': 'h g; tri 150 0 150 100 0 100 r; band 0 100 150 0 y 34',
    'CH': 'h r; rect 66 20 18 60 w; rect 45 41 60 18 w',
    'CI': 'v o w g',
    'CL': 'h w r; rect 0 0 50 50 b; star 25 25 14 w',
    'CM': 'v g r y; star 75 50 14 y',
    'CN': 'h r; star 25 27 18 y; star 50 10 6 y; star 60 20 6 y; star 60 35 6 y; star 50 45 6 y',
    'CO': 'h y:2 b r',
    'CR': 'h b w r:2 w b',
    'CU': 'h b w b w b; hoist 75 r; star 25 50 16 w',
    'CV': 'h b:6 w r w b:3; ring 56 62 17 y',
    'CY': 'h w; disc 75 42 20 o; stroke 55 72 75 80 4 g; stroke 95 72 75 80 4 g',
    'CZ': 'h w r; hoist 75 b',
    'DE': 'h k r y',
    'DJ': 'h s g; hoist 80 w; star 26 50 13 r',
    'DK': 'h r; nordic 54 w 14',
    'DM': 'h g; nordic 75 y 22; nordic 75 k 14; nordic 75 w 7; disc 75 50 22 r; disc 75 50 9 g',
    'DO': 'quarters b r r b; rect 65 0 20 100 w; rect 0 40 150 20 w; disc 75 50 7 g',
    'DZ': 'v g w; moon 72 50 24 r w; star 85 50 12 r',
    'EC': 'h y:2 b r; disc 75 46 16 q; disc 75 46 10 s',
    'EE': 'h b k w',
    'EG': 'h r w k; eagle 75 50 13 q',
    'ER': 'h g b; tri 0 0 0 100 150 50 r; ring 40 50 17 y',
    'ES': 'h r y:2 r; rect 38 38 15 22 d; rect 41 34 9 5 o',
    'ET': 'h g y r; disc 75 50 26 b; star 75 50 19 y',
    'FI': 'h w; nordic 54 b 26',
    'FJ': 'h s; jack 75 50; rect 98 34 26 32 w; rect 98 34 26 9 r',
    'FM': 'h s; star 75 24 9 w; star 75 76 9 w; star 49 50 9 w; star 101 50 9 w',
    'FR': 'v b w r',
    'GA': 'h g y b',
    'GB': 'jack 150 100',
    'GD': 'h r; tri 10 10 140 10 75 50 y; tri 10 90 140 90 75 50 y; tri 10 10 10 90 75 50 g; tri 140 10 140 90 75 50 g; '
          'disc 75 50 15 r; star 75 50 12 y',
    'GE': 'h w; nordic 75 r 18; plus 37 21 r; plus 113 21 r; plus 37 79 r; plus 113 79 r',
    'GH': 'h r y g; star 75 50 16 k',
    'GL': 'h w r; half 58 50 30 r w',
    'GM': 'h r:6 w b:4 w g:6',
    'GN': 'v r y g',
    'GQ': 'h g w r; hoist 38 s; disc 75 50 9 g',
    'GR': 'h b w b w b w b w b; rect 0 0 56 55.5 b; rect 22.5 0 11 55.5 w; rect 0 22 56 11 w',
    'GT': 'v s w s; disc 75 50 11 g; disc 75 50 6 w',
    'GW': 'h y g; rect 0 0 50 100 r; star 25 50 15 k',
    'GY': 'h g; tri 0 0 0 100 150 50 w; tri 0 5 0 95 142 50 y; tri 0 0 0 100 75 50 k; tri 0 5 0 95 68 50 r',
    'HK': 'h r; petals 75 50 26 w',
    'HN': 'h t w t; star 75 50 6 t; star 55 42 6 t; star 95 42 6 t; star 55 58 6 t; star 95 58 6 t',
    'HR': 'h r w b; rect 62 26 26 34 r; rect 62 26 9 9 w; rect 79 26 9 9 w; rect 71 35 8 9 w; rect 62 44 9 9 w; rect 79 44 9 9 w',
    'HT': 'h b r; rect 52 32 46 36 w; disc 75 52 10 g',
    'HU': 'h r w g',
    'ID': 'h r w',
    'IE': 'v g w o',
    'IL': 'h w; rect 0 10 150 14 b; rect 0 76 150 14 b; hexagram 75 50 17 b',
    'IN': 'h o w g; ring 75 50 12 b',
    'IQ': 'h r w k; rect 48 46 14 8 g; rect 68 46 14 8 g; rect 88 46 14 8 g',
    'IR': 'h g w r; disc 75 50 10 r; disc 75 50 6 w; rect 74 40 2 20 r',
    'IS': 'h b; nordic 54 w 22; nordic 54 r 11',
    'IT': 'v g w r',
    'JM': 'h g; tri 0 0 0 100 75 50 k; tri 150 0 150 100 75 50 k; saltire y 16',
    'JO': 'h k w g; hoist 75 r; star 24 50 9 w',
    'JP': 'h w; disc 75 50 30 r',
    'KE': 'h k r:1.4 g; rect 0 31 150 4 w; rect 0 65 150 4 w; oval 75 50 13 30 r; oval 75 50 5 24 w',
    'KG': 'h r; sun 75 50 22 y; disc 75 50 9 r',
    'KH': 'h b r:2 b; rect 50 52 50 8 w; tri 54 52 66 52 60 36 w; tri 66 52 84 52 75 28 w; tri 84 52 96 52 90 36 w',
    'KI': 'h r b; sun 75 40 20 y; rect 0 50 150 10 w; rect 0 66 150 7 w; rect 0 82 150 7 w',
    'KM': 'h y w r b; hoist 75 g; moon 24 50 15 w g',
    'KN': 'h g; tri 150 0 150 100 0 100 r; band 0 100 150 0 y 44; band 0 100 150 0 k 34; star 48 66 11 w; star 102 34 11 w',
    'KP': 'h b:2 w:0.5 r:5 w:0.5 b:2; disc 50 50 22 w; star 50 50 20 r',
    'KR': 'h w; half 75 50 25 r b; bars 33 24 k; bars 117 76 k; bars 117 24 k; bars 33 76 k',
    'KW': 'h g w r; tri 0 0 38 33 0 100 k; tri 38 33 38 67 0 100 k',
    'KZ': 'h t; sun 75 44 20 y; arc 75 50 32 y',
    'LA': 'h r b:2 r; disc 75 50 20 w',
    'LB': 'h r w:2 r; tri 55 66 95 66 75 30 g',
    'LC': 'h s; tri 45 82 105 82 75 16 w; tri 50 82 100 82 75 28 k; tri 45 82 105 82 75 52 y',
    'LI': 'h b r; oval 36 30 14 8 y',
    'LK': 'h y; rect 6 8 20 84 g; rect 28 8 20 84 o; rect 54 8 90 84 d; lion 99 50 y',
    'LR': 'h r w r w r w r w r w r; rect 0 0 50 45 b; star 25 23 15 w',
    'LS': 'h b w:1.4 g; tri 60 60 90 60 75 36 k',
    'LT': 'h y g r',
    'LU': 'h r w s',
    'LV': 'h d:2 w d:2',
    'LY': 'h r k:2 g; moon 72 50 13 w k; star 84 50 7 w',
    'MA': 'h r; pentagram 75 50 24 e',
    'MC': 'h r w',
    'MD': 'v b y r; eagle 75 50 17 q',
    'ME': 'h y; rect 5 5 140 90 r; eagle 75 50 28 y',
    'MG': 'h r g; rect 0 0 50 100 w',
    'MH': 'h b; band 0 96 150 16 o 9; band 0 88 150 6 w 7; star 30 26 19 w',
    'MK': 'h r; rays 75 50 y; disc 75 50 20 r; disc 75 50 16 y',
    'ML': 'v g y r',
    'MM': 'h y g r; star 75 50 32 w',
    'MN': 'v r b r; rect 19 44 12 34 y; disc 25 34 7 y',
    'MO': 'h e; petals 75 48 20 w; star 75 16 7 y',
    'MR': 'h r g:5 r; moon 75 42 24 y g; star 75 36 9 y',
    'MT': 'v w r; plus 20 20 q',
    'MU': 'h r b y g',
    'MV': 'h r; rect 25 22 100 56 g; moon 78 50 18 w g',
    'MW': 'h k r g; sun 75 30 15 r',
    'MX': 'v g w r; eagle 75 50 14 q',
    'MY': 'h r w r w r w r w r w r w r w; rect 0 0 75 57 n; moon 30 29 18 y n; star 48 29 13 y',
    'MZ': 'h t:4 w k:4 w y:4; hoist 60 r; star 20 50 15 y',
    'NA': 'h b; tri 150 0 150 100 0 100 g; band 0 100 150 0 w 42; band 0 100 150 0 r 30; sun 28 28 14 y',
    'NE': 'h o w g; disc 75 50 12 o',
    'NG': 'v g w g',
    'NI': 'h s w s; tri 63 58 87 58 75 38 g',
    'NL': 'h r w b',
    'NO': 'h r; nordic 54 w 24; nordic 54 b 12',
    'NP': 'h w; tri 20 4 20 52 92 52 b; tri 20 40 20 96 92 96 b; tri 25 14 25 48 80 48 r; tri 25 52 25 91 80 91 r; '
          'rect 25 46 30 8 r; disc 42 38 7 w; sun 42 74 9 w',
    'NR': 'h b; rect 0 46 150 8 y; star 38 72 14 w',
    'NZ': 'h n; jack 75 50; star 112 20 8 r; star 96 45 8 r; star 128 42 8 r; star 112 78 9 r',
    'OM': 'h w r g; rect 0 0 38 100 r; disc 19 17 9 w',
    'PA': 'quarters w r b w; star 37 25 12 b; star 113 75 12 r',
    'PE': 'v r w r',
    'PG': 'h k; tri 0 0 150 0 150 100 r; star 36 60 9 w; star 26 78 7 w; star 50 78 7 w; bird 108 34 y',
    'PH': 'h b r; hoist 86 w; sun 28 50 15 y; star 9 12 6 y; star 9 88 6 y; star 72 50 6 y',
    'PK': 'h e; rect 0 0 38 100 w; moon 94 50 26 w e; star 106 36 10 w',
    'PL': 'h w r',
    'PR': 'h r w r w r; hoist 80 b; star 26 50 16 w',
    'PS': 'h k w g; hoist 52 r',
    'PT': 'h r; rect 0 0 60 100 g; disc 60 50 19 y; rect 51 39 18 20 r; rect 55 43 10 12 w',
    'PW': 'h s; disc 66 50 27 y',
    'PY': 'h r w b; ring 75 50 11 g',
    'QA': 'h m; saw 48 w 9',
    'RO': 'v b y r',
    'RS': 'h r b w; eagle 55 46 20 w; rect 50 42 10 12 r',
    'RU': 'h w b r',
    'RW': 'h s:2 y g; sun 122 24 12 y',
    'SA': 'h e; stroke 45 68 105 68 4 w; rect 40 34 70 6 w; rect 46 43 58 5 w; rect 44 51 62 5 w',
    'SB': 'h b; tri 150 0 150 100 0 100 g; band 0 100 150 0 y 9; star 20 16 7 w; star 46 16 7 w; star 33 28 7 w; '
          'star 20 40 7 w; star 46 40 7 w',
    'SC': 'h g; tri 0 100 0 0 50 0 b; tri 0 100 50 0 100 0 y; tri 0 100 100 0 150 0 r; tri 0 100 150 0 150 33 r; '
          'tri 0 100 150 33 150 67 w',
    'SD': 'h r w k; hoist 50 g',
    'SE': 'h b; nordic 54 y 20',
    'SG': 'h r w; moon 30 25 16 w r; star 44 18 5 w; star 52 28 5 w; star 40 32 5 w',
    'SI': 'h w b r; rect 28 16 20 26 b; tri 30 36 46 36 38 22 w',
    'SK': 'h w b r; rect 28 26 36 46 w; rect 31 28 30 42 r; rect 44 32 4 32 w; rect 38 38 16 4 w; rect 36 46 20 4 w; '
          'rect 31 62 30 8 b',
    'SL': 'h g w s',
    'SM': 'h w s; oval 75 50 11 14 y; disc 75 50 7 g',
    'SN': 'v g y r; star 75 50 13 g',
    'SO': 'h s; star 75 50 22 w',
    'SR': 'h g:2 w r:4 w g:2; star 75 50 18 y',
    'SS': 'h k:4 w r:4 w g:4; hoist 68 b; star 24 50 15 y',
    'ST': 'h g y:1.4 g; hoist 38 r; star 72 50 12 k; star 114 50 12 k',
    'SV': 'h b w b; disc 75 50 11 g; disc 75 50 6 y',
    'SY': 'h g w k; star 40 50 11 r; star 75 50 11 r; star 110 50 11 r',
    'SZ': 'h b:3 y r:8 y b:3; oval 75 50 34 13 k; oval 75 50 20 11 w',
    'TD': 'v b y r',
    'TG': 'h g y g y g; rect 0 0 60 60 r; star 30 30 17 w',
    'TH': 'h r w b:2 w r',
    'TJ': 'h r w:1.4 g; star 75 42 6 y; rect 66 50 18 8 y',
    'TL': 'h r; tri 0 0 0 100 75 50 y; tri 0 0 0 100 50 50 k; star 18 50 13 w',
    'TM': 'h g; rect 22 0 26 100 d; dots 35 y; moon 74 28 14 w g; star 88 20 4 w; star 92 32 4 w',
    'TN': 'h r; disc 75 50 28 w; moon 73 50 20 r w; star 82 50 11 r',
    'TO': 'h r; rect 0 0 62 50 w; plus 31 25 r',
    'TR': 'h r; moon 58 50 26 w r; star 88 50 12 w',
    'TT': 'h r; band 18 0 132 100 w 36; band 18 0 132 100 k 25',
    'TV': 'h s; jack 75 50; star 96 72 7 y; star 112 50 7 y; star 128 28 7 y; star 132 68 7 y',
    'TW': 'h r; rect 0 0 75 50 n; sun 37 25 16 w',
    'TZ': 'h g; tri 150 0 150 100 0 100 s; band 0 100 150 0 y 42; band 0 100 150 0 k 30',
    'UA': 'h b y',
    'UG': 'h k y r k y r; disc 75 50 17 w; bird 75 50 k',
    'US': 'h r w r w r w r w r w r w r; rect 0 0 62 54 n; spangled w',
    'UY': 'h w b w b w b w b w; rect 0 0 50 55 w; sun 25 27 15 y',
    'UZ': 'h s:6 r:0.5 w:6 r:0.5 g:6; moon 20 16 11 w s; star 40 10 4 w; star 52 10 4 w; star 40 22 4 w; star 52 22 4 w',
    'VA': 'v y w; disc 113 50 15 q; disc 113 50 9 w',
    'VC': 'v b y:1.6 g; diamond 66 40 7 12 g; diamond 84 40 7 12 g; diamond 75 62 7 12 g',
    'VE': 'h y b r; arc 75 64 22 w',
    'VN': 'h r; star 75 50 28 y',
    'VU': 'h r g; rect 0 42 150 16 k; rect 0 47 150 6 y; hoist 66 k; ring 22 50 10 y',
    'WS': 'h r; rect 0 0 75 50 n; star 37 10 6 w; star 37 40 7 w; star 26 24 5 w; star 48 22 5 w',
    'XK': 'h b; diamond 75 58 22 22 y; star 47 24 5 w; star 58 18 5 w; star 69 15 5 w; star 81 15 5 w; star 92 18 5 w; '
          'star 103 24 5 w',
    'YE': 'h r w k',
    'ZA': 'h r b; rect 0 33 150 34 w; tri 0 -6 0 106 88 50 w; rect 0 40 150 20 g; band -20 -13 75 50 g 20; '
          'band -20 113 75 50 g 20; hoist 52 y; tri 0 14 0 86 40 50 k',
    'ZM': 'h g; rect 100 44 16 56 r; rect 116 44 17 56 k; rect 133 44 17 56 o; bird 124 26 o',
    'ZW': 'h g y r k r y g; hoist 62 w; star 20 50 15 r; bird 20 50 y'}


class Cloth:
    """Draws with positions and sizes in percent of the height."""
    def __init__(self, height):
        self.picture, self.scale = Picture(height * 3 // 2, height), height / 100

    def fill(self, points, color):
        self.picture.fill([(x * self.scale, y * self.scale) for x, y in points], color)

    def rect(self, x, y, w, h, c):
        self.fill([(x, y), (x + w, y), (x + w, y + h), (x, y + h)], c)

    def stripes(self, parts, upwards):
        parts = [(part.split(':') + ['1'])[:2] for part in parts]
        size, at, whole = sum(float(count) for _, count in parts), 0, 150 if upwards else 100
        for color, count in parts:
            wide = float(count) * whole / size
            self.rect(*((at, 0, wide, 100) if upwards else (0, at, 150, wide)), COLORS[color])
            at += wide

    def star(self, x, y, r, c, points=5, inner=0.4):
        self.fill([(x + q * math.sin(a * math.pi / points), y - q * math.cos(a * math.pi / points)) for a in range(2 * points)
                   for q in [r if a % 2 == 0 else r * inner]], c)

    def jack(self, w, h):
        inside = lambda points: [(min(max(x, 0), w), min(max(y, 0), h)) for x, y in points]
        self.rect(0, 0, w, h, COLORS['n'])
        u = h / 10
        for color, wide in (('w', 1.25 * u), ('r', 0.5 * u)):
            for a, b in (((0, 0), (w, h)), ((0, h), (w, 0))):
                down = b[1] > a[1]
                self.fill(inside([(a[0] - wide, a[1]), (a[0] + wide, a[1]), (b[0] + wide, b[1]), (b[0] - wide, b[1])]) if down else
                          inside([(a[0] - wide, a[1]), (b[0] - wide, b[1]), (b[0] + wide, b[1]), (a[0] + wide, a[1])]),
                          COLORS[color])
        for color, wide in (('w', 3.2 * u), ('r', 1.9 * u)):
            self.rect(w / 2 - wide / 2, 0, wide, h, COLORS[color])
            self.rect(0, h / 2 - wide / 2, w, wide, COLORS[color])

    def draw(self, piece):
        kind, *values = piece.split()
        c = next((COLORS[v] for v in reversed(values) if v in COLORS), None)
        n = [float(v) for v in values if v.split(':')[0] not in COLORS]
        if kind in 'hv':
            self.stripes(values, kind == 'v')
        elif kind == 'bar':
            self.rect(n[0], 0, n[1], 100, c)
        elif kind == 'rect':
            self.rect(*n, c)
        elif kind == 'box':
            self.rect(n[0], n[1], n[2], n[3], c)
        elif kind == 'quarters':
            for i, color in enumerate(values):
                self.rect(i % 2 * 75, i // 2 * 50, 75, 50, COLORS[color])
        elif kind == 'tri':
            self.fill([(n[0], n[1]), (n[2], n[3]), (n[4], n[5])], c)
        elif kind == 'hoist':
            self.fill([(0, 0), (n[0], 50), (0, 100)], c)
        elif kind == 'disc':
            disc(self, *n, c)
        elif kind == 'oval':
            self.fill([(n[0] + n[2] * math.cos(a / 16 * math.pi), n[1] + n[3] * math.sin(a / 16 * math.pi)) for a in range(32)], c)
        elif kind == 'diamond':
            self.fill([(n[0] - n[2], n[1]), (n[0], n[1] - n[3]), (n[0] + n[2], n[1]), (n[0], n[1] + n[3])], c)
        elif kind in ('star', 'pentagram'):
            self.star(*n, c)
        elif kind == 'hexagram':
            for turn in (0, math.pi):
                points = [(n[0] + n[2] * math.sin(turn + a * 2 * math.pi / 3), n[1] - n[2] * math.cos(turn + a * 2 * math.pi / 3))
                          for a in range(3)]
                for a, b in zip(points, points[1:] + points[:1]):
                    stroke(self, a, b, 3, c)
        elif kind == 'sun':
            self.star(*n, c, 12, 0.72)
        elif kind == 'rays':
            for a in range(8):
                t = a * math.pi / 4
                self.fill([(75, 50), (75 + 92 * math.cos(t - 0.11), 50 + 92 * math.sin(t - 0.11)), (75 + 92 * math.cos(t + 0.11),
                        50 + 92 * math.sin(t + 0.11))], c)
        elif kind == 'petals':
            for a in range(5):
                t = a * 2 * math.pi / 5 - math.pi / 2
                disc(self, n[0] + n[2] * 0.58 * math.cos(t), n[1] + n[2] * 0.58 * math.sin(t), n[2] * 0.36, c)
        elif kind in ('ring', 'arc'):
            for a in range(24 if kind == 'ring' else 12):
                t, u = a * math.pi / 12 + (kind == 'arc') * (math.pi if piece.split()[0] == 'arc' and n[1] > 60 else 0), (a +
                        1) * math.pi / 12
                u = t + math.pi / 12
                stroke(self, (n[0] + n[2] * math.cos(t), n[1] + n[2] * math.sin(t)),
                       (n[0] + n[2] * math.cos(u), n[1] + n[2] * math.sin(u)), max(3, n[2] / 5), c)
        elif kind == 'moon':
            disc(self, n[0], n[1], n[2], COLORS[values[3]])
            disc(self, n[0] + n[2] * 0.3, n[1], n[2] * 0.8, COLORS[values[4]])
        elif kind == 'half':
            disc(self, n[0], n[1], n[2], COLORS[values[3]])
            self.fill([(n[0] + n[2] * math.cos(a / 16 * math.pi), n[1] + n[2] * math.sin(a / 16 * math.pi)) for a in range(17)],
                      COLORS[values[4]])
            if values[3] == 'r' and values[4] == 'b':
                disc(self, n[0] - n[2] / 2, n[1], n[2] / 2, COLORS['r'])
                disc(self, n[0] + n[2] / 2, n[1], n[2] / 2, COLORS['b'])
        elif kind == 'nordic':
            self.rect(n[0] - n[1] / 2, 0, n[1], 100, c)
            self.rect(0, 50 - n[1] / 2, 150, n[1], c)
        elif kind == 'plus':
            self.rect(n[0] - 10, n[1] - 3, 20, 6, c)
            self.rect(n[0] - 3, n[1] - 10, 6, 20, c)
        elif kind == 'saltire':
            stroke(self, (0, 0), (150, 100), n[0], c)
            stroke(self, (0, 100), (150, 0), n[0], c)
        elif kind in ('band', 'stroke'):
            stroke(self, (n[0], n[1]), (n[2], n[3]), n[4], c)
        elif kind == 'saw':
            count = int(n[1])
            self.rect(0, 0, n[0] - 10, 100, c)
            for i in range(count):
                self.fill([(n[0] - 11, i * 100 / count), (n[0] + 8, (i + 0.5) * 100 / count), (n[0] - 11, (i + 1) * 100 / count)],
                          c)
        elif kind == 'dots':
            for y in range(8, 100, 12):
                self.fill([(n[0] - 5, y), (n[0], y - 5), (n[0] + 5, y), (n[0], y + 5)], c)
        elif kind == 'bars':
            for y in (-7, 0, 7):
                self.rect(n[0] - 9, n[1] + y - 2, 18, 4, c)
        elif kind == 'jack':
            self.jack(*n)
        elif kind == 'south':
            for x, y, r in ((112, 18, 7), (97, 44, 7), (128, 38, 7), (112, 82, 7), (119, 54, 4)):
                self.star(x, y, r, c, 7, 0.5)
        elif kind == 'spangled':
            for row in range(7):
                for column in range(6 - row % 2):
                    disc(self, 6.5 + column * 10 + row % 2 * 5, 7 + row * 6.7, 2, c)
        elif kind == 'maple':
            half = [(0, -34), (6, -22), (13, -25), (10, -7), (19, -15), (21, -10), (31, -12), (27, -2), (31, 2), (15, 14), (17, 20),
                    (2, 17), (2, 32)]
            self.fill([(n[0] + x, n[1] + y) for x, y in half] + [(n[0] - x, n[1] + y) for x, y in reversed(half)], c)
        elif kind in ('eagle', 'bird', 'lion', 'trident'):
            size = n[2] / 30 if len(n) > 2 else 0.6
            half = {'trident': [(0, -28), (5, -18), (3, 4), (14, 2), (18, -20), (22, 0), (18, 12), (3, 14), (3, 30)],
                    'lion': [(0, -30), (14, -26), (12, -10), (26, -18), (20, 4), (26, 28), (14, 28), (10, 12), (6, 28),
                             (0, 28)]}.get(
                kind, [(0, -22), (5, -30), (9, -22), (7, -14), (18, -20), (30, -26), (28, -8), (22, 4), (12, 8), (14, 20), (6, 16),
                       (5, 30)])
            self.fill([(n[0] + x * size, n[1] + y * size) for x, y in half] + [(n[0] - x * size, n[1] + y * size) for x,
                    y in reversed(half)], c)
        else:
            raise ValueError(piece)


def country(code, height=72):
    cloth = Cloth(height)
    for piece in FLAGS[code].split(';'):
        cloth.draw(piece.strip())
    pixels = cloth.picture.pixels().astype(float)
    y, x = np.mgrid[:height, :height * 3 // 2]
    folds = 1 + 0.09 * np.sin(x / height * 6.2 + y / height * 0.9) - 0.05 * y / height
    edge = np.minimum(np.minimum(x, height * 3 // 2 - 1 - x), np.minimum(y, height - 1 - y))
    pixels[..., :3] = np.clip(pixels[..., :3] * (folds * np.where(edge < 2, 0.62, 1))[..., None], 0, 255)
    pixels[..., 3] = 255
    return pixels.astype(np.uint8)
