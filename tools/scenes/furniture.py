#!/usr/bin/env python3
"""Furniture, lamps and house plants for photographs of rooms, in soft light from a window at the left."""
import os
import sys

sys.path.append(os.path.dirname(os.path.abspath(__file__)))
from studio import *  # noqa: F403


def take(name, left, right, height, density, **more):
    shoot(name, left, right, height, density, eye=1.25, distance=6.5, shadow=.62, **more)


def oak(long='x'):
    size = {'x': (1.5, 22, 22), 'z': (22, 22, 1.5), 'y': (22, 1.5, 22)}[long]
    return plain('oak' + long, (.5, .35, .2), .42, clouds=clouds((.60, .405, .235), (.45, .275, .145), size))


def walnut(long='x'):
    size = {'x': (1.5, 20, 20), 'z': (20, 20, 1.5), 'y': (20, 1.5, 20)}[long]
    return plain('walnut' + long, (.2, .12, .07), .42, clouds=clouds((.27, .155, .088), (.15, .080, .043), size))


def cloth(name, bright, dark):
    return plain(name, bright, .95, shine=.25, bump=(420, .10), clouds=clouds(bright, dark, (6, 6, 6)))


def black():
    return plain('black', (.020, .021, .023), .42)


def brass():
    return plain('brass', (.70, .50, .25), .28, 1)


def cushion(size, at, turn, material, n=8, round_=.36, wrinkle=.014, seed=0, parts=54, waist=.008):
    w, h, t = size
    corners, faces = [], []
    for side in (1, -1):
        for i in range(parts + 1):
            for j in range(parts + 1):
                u, v = math.sin((2 * i / parts - 1) * math.pi / 2), math.sin((2 * j / parts - 1) * math.pi / 2)
                full = max(0, 1 - abs(u) ** n) ** round_ * max(0, 1 - abs(v) ** n) ** round_
                x, y = w / 2 * u * (1 - waist * (1 - v * v)), h / 2 * v * (1 - waist * (1 - u * u))
                fold = noise(x * 5 + seed * 3.1, y * 5 + seed, side * .7 + 9) * wrinkle * full
                corners.append((x, y, side * t / 2 * full + fold))
    m = (parts + 1) ** 2
    for side, base in ((1, 0), (-1, m)):
        for i in range(parts):
            for j in range(parts):
                a = base + i * (parts + 1) + j
                quad = (a, a + parts + 1, a + parts + 2, a + 1)
                faces.append(quad if side > 0 else quad[::-1])
    return mesh(corners, faces, material, at, turn)


def sofa():
    linen = cloth('linen', (.62, .565, .485), (.53, .48, .41))
    box((2.12, .84, .13), (0, 0, .235), linen, .03, segments=5)
    box((2.12, .16, .50), (0, .37, .50), linen, .06, (math.radians(-4), 0, 0), 7)
    for s in (-1, 1):
        box((.15, .88, .40), (s * 1.07, 0, .40), linen, .06, segments=7)
        cushion((.985, .78, .24), (s * .495, -.06, .405), (0, 0, 0), linen, 9, seed=s + 3)
        cushion((.96, .50, .22), (s * .485, .215, .71), (math.radians(77), 0, 0), linen, 6, .42, .018, s + 7)
        for y in (-.34, .34):
            rod((s * .96, y, .18), (s * .985, y * 1.05, 0), .019, oak('z'), .012)
    cushion((.45, .45, .16), (-.76, .00, .70), (math.radians(68), math.radians(4), math.radians(15)),
            cloth('ochre', (.62, .37, .13), (.53, .30, .09)), 4, .5, .012, 11, waist=.09)
    cushion((.42, .42, .15), (-.45, -.08, .68), (math.radians(64), math.radians(-7), math.radians(-5)),
            cloth('cream', (.84, .81, .75), (.76, .72, .66)), 4, .5, .012, 12, waist=.09)
    turned(-14)
    take('家具/ソファ', 1.35, 1.6, 1.0, 420)


def lounge_chair():
    wood, wool = oak('z'), cloth('sage', (.30, .345, .285), (.24, .28, .225))
    for s in (-1, 1):
        rod((s * .32, -.34, .56), (s * .33, -.37, 0), .017, wood, .012)
        rod((s * .32, .26, .56), (s * .34, .42, 0), .017, wood, .012)
        box((.055, .70, .024), (s * .32, -.02, .575), oak('y'), .010, (math.radians(3), 0, 0), 5)
        rod((s * .30, -.32, .285), (s * .30, .33, .22), .014, wood)
        rod((s * .27, .18, .22), (s * .27, .50, .92), .016, wood, .012)
    for y, z in ((-.32, .285), (.30, .225)):
        rod((-.31, y, z), (.31, y, z), .013, wood)
    for i in range(5):
        t = .3 + i * .16
        rod((-.27, .18 + .32 * t, .22 + .70 * t), (.27, .18 + .32 * t, .22 + .70 * t), .010, wood)
    cushion((.57, .60, .15), (0, -.03, .345), (math.radians(-5), 0, 0), wool, 8, .4, .010, 3)
    cushion((.56, .56, .14), (0, .265, .655), (math.radians(65.5), 0, 0), wool, 8, .4, .010, 4)
    turned(-32)
    take('家具/ラウンジチェア', .62, .85, 1.02, 700)


def dining_chair():
    wood = oak('z')
    for s in (-1, 1):
        rod((s * .20, -.18, .44), (s * .235, -.225, 0), .0165, wood, .011)
        rod((s * .185, .19, .44), (s * .22, .245, 0), .0165, wood, .011)
        rod((s * .185, .19, .44), (s * .205, .265, .72), .0145, wood, .012)
        rod((s * .222, -.205, .20), (s * .207, .222, .20), .009, wood)
    for y, z, w in ((-.19, .405, .19), (.195, .405, .18)):
        rod((-w, y, z), (w, y, z), .012, wood)
    n, corners, faces = 72, [], []  # a bent rest
    for i in range(n + 1):
        a = math.radians(-62 + 124 * i / n)
        for r, z in ((.245, .66), (.262, .66), (.276, .765), (.259, .765)):
            corners.append((r * math.sin(a) * 1.0, .045 + r * math.cos(a) * .92, z))
    for i in range(n):
        for k in range(4):
            a, b = i * 4 + k, i * 4 + (k + 1) % 4
            faces.append((a, b, b + 4, a + 4))
    faces += [(3, 2, 1, 0), tuple(n * 4 + k for k in range(4))]
    mesh(corners, faces, oak('x'), smooth=False)
    cushion((.46, .44, .055), (0, 0, .45), (0, 0, 0), cloth('char', (.125, .13, .135), (.095, .10, .105)), 7, .32, .004, 5)
    turned(-34)
    take('家具/ダイニングチェア', .42, .62, .84, 850)


def round_table():
    lathe([(0, 0), (.52, 0), (.545, .010), (.55, .019), (.545, .026), (.54, .028), (0, .028)], (0, 0, .692), oak('x'), 128)
    for a in (45, 135, 225, 315):
        c, s = math.cos(math.radians(a + 8)), math.sin(math.radians(a + 8))
        rod((.34 * c, .34 * s, .69), (.44 * c, .44 * s, 0), .024, oak('z'), .014)
    lathe([(0, 0), (.045, 0), (.062, .03), (.066, .07), (.05, .12), (.024, .15), (.022, .175), (.028, .185), (.024, .185), (.018, .17), (.02, .15), (0, .1)],
          (.04, .05, .72), plain('ceramic', (.80, .78, .74), .35))
    rng, twig, bud = random.Random(4), plain('twig', (.25, .17, .09), .8), plain('bud', (.84, .79, .68), .8)
    for i in range(9):
        a, r, z = rng.uniform(0, 6.28), rng.uniform(.04, .15), rng.uniform(.22, .38)
        p, q = np.array((.04, .05, .89)), np.array((.04 + r * math.cos(a), .05 + r * math.sin(a), .89 + z))
        rod(p, q, .0018, twig, .001, 6)
        for k in range(7):
            at = p + (q - p) * (.4 + .1 * k) + (rng.uniform(-.012, .012), rng.uniform(-.012, .012), 0)
            lathe([(0, -.012), (.006, -.005), (.007, .003), (0, .012)], at, bud, 8)
    take('家具/丸テーブル', .66, .85, 1.32, 620)


def sideboard():
    w, h, d = 1.6, .56, .42
    box((w, d, .024), (0, 0, .16 + h), oak('x'), .003)
    box((w, d, .024), (0, 0, .16), oak('x'), .003)
    for x in (-w / 2 + .012, w / 2 - .012):
        box((.024, d, h), (x, 0, .16 + h / 2), oak('z'), .003)
    box((w - .05, d - .06, h - .02), (0, .02, .16 + h / 2), plain('inside', (.05, .035, .022), .8))
    for i in range(62):  # doors of thin slats
        x = -w / 2 + .036 + i * (w - .072) / 61
        if abs(x) < .004:
            continue
        box((.0165, .020, h - .040), (x, -d / 2 + .016, .16 + h / 2), oak('z'), .003)
    for x in (-.66, .66):
        for y in (-.14, .14):
            box((.022, .022, .15), (x, y, .075), black(), .002)
        box((.022, .30, .018), (x, 0, .14), black())
    lathe([(0, 0), (.06, 0), (.095, .05), (.10, .11), (.07, .18), (.035, .215), (.038, .235), (.030, .235), (.026, .21), (0, .12)], (-.52, .02, .172 + h),
          plain('clay', (.42, .25, .17), .75, bump=(30, .2)))
    for i, (x, c) in enumerate(((.34, (.13, .21, .25)), (.35, (.62, .56, .47)), (.33, (.80, .78, .73)))):
        box((.28 - i * .02, .20, .024), (x, 0, .186 + h + i * .025), plain(f'book{i}', c, .7), .003, (0, 0, .1 - i * .12))
    turned(-12)
    take('家具/サイドボード', .95, 1.15, 1.02, 560)


def floor_lamp():
    shade = plain('paper', (.90, .84, .72), .9, bump=(160, .12), glow=(.62, .47, .29))
    lathe([(.155, 0), (.205, -.27)], (0, 0, 1.56), shade, 96)
    for r, z in ((.155, 1.56), (.205, 1.29)):
        lathe([(r - .003, -.004), (r + .002, -.004), (r + .002, .004), (r - .003, .004)], (0, 0, z), cloth('rim', (.8, .75, .66), (.74, .69, .6)), 96)
    for a in (90, 210, 330):
        c, s = math.cos(math.radians(a + 15)), math.sin(math.radians(a + 15))
        rod((.035 * c, .035 * s, 1.24), (.27 * c, .27 * s, 0), .015, oak('z'), .010)
    lathe([(0, 0), (.050, 0), (.050, .03), (0, .03)], (0, 0, 1.215), black())
    rod((0, 0, 1.24), (0, 0, 1.45), .009, brass())
    take('照明/フロアランプ', .38, .55, 1.62, 560)


def pendant(name, profile, outside, inside, height, width):
    """Hangs from the picture's upper edge."""
    z, profile = 1.5, rounded(profile)
    lathe(profile, (0, 0, z), outside, 128)
    lathe([(max(r - .004, .001), h - .003) for r, h in profile], (0, 0, z), inside, 128)
    top = profile[0][1]
    lathe([(0, .075), (.013, .075), (.021, .062), (.023, 0), (0, 0)], (0, 0, z + top), brass())
    rod((0, 0, z + top + .07), (0, 0, 3), .0032, black())
    bulb = plain('bulb', (1, 1, 1), glow=(6, 4.6, 2.8))
    lathe([(.0005 + .036 * math.sin(i * math.pi / 16), -.036 * math.cos(i * math.pi / 16)) for i in range(17)], (0, 0, z + top * .38), bulb)
    shoot('照明/' + name, width, width, z + height, 1500 / (2 * width + .5), eye=1.42, distance=5, shadow=0, below=-(z - .06))


def dome():
    pendant('ペンダント 黒', [(.030, .235), (.034, .224), (.075, .214), (.125, .192), (.172, .156), (.206, .108), (.226, .056), (.232, 0)],
            black(), plain('inner', (.9, .80, .62), .6, glow=(1.5, 1.12, .64)), .62, .26)


def cone():
    pendant('ペンダント 真鍮', [(.028, .20), (.034, .19), (.060, .13), (.105, .055), (.150, 0)], plain('satin', (.72, .53, .29), .32, 1),
            plain('inner', (.9, .80, .62), .6, glow=(1.5, 1.12, .64)), .60, .18)


def paper_ball():
    paper = plain('washi', (.92, .88, .80), .95, bump=(24, .12), glow=(.55, .44, .30))
    r, z, profile = .30, 1.5, []
    for i in range(1, 180):  # ribs of bamboo under the paper
        a = math.pi * i / 180
        k = 1 - .006 * abs(math.sin(a * 17))
        profile.append((r * k * math.sin(a) + .0005, r * .86 * k * math.cos(a)))
    lathe(profile, (0, 0, z + r), paper, 128, 180)
    rod((0, 0, z + r * 1.8), (0, 0, 3), .0032, black())
    shoot('照明/和紙のあかり', .36, .36, z + 1.0, 1150, eye=1.6, distance=5, shadow=0, below=-(z - .02))


def fig():
    """A fiddle-leaf fig in a white pot."""
    rng = random.Random(3)
    lathe([(0, .0), (.130, .0), (.140, .010), (.172, .31), (.177, .33), (.163, .33), (.157, .30), (0, .29)], (0, 0, 0), plain('pot', (.80, .785, .75), .5), 96)
    lathe([(0, .296), (.158, .296)], (0, 0, 0), plain('soil', (.05, .035, .025), 1))
    leaf = plain('fig', (.05, .13, .04), .34, clouds=clouds((.115, .250, .060), (.065, .165, .040), (3, 3, 3)))
    bark = plain('stem', (.17, .13, .085), .8, bump=(60, .3))
    for s, (x, y, top, count) in enumerate(((-.05, .02, 1.62, 30), (.06, -.02, 1.30, 23), (.01, .06, 1.02, 16))):
        root, tip = np.array((x * .6, y * .6, .29)), np.array((x * 3.4, y * 3, top))
        bend = np.array((rng.uniform(-.05, .05), 0, 0))
        points = [root + (tip - root) * (t / 12) + bend * math.sin(math.pi * t / 12) for t in range(13)]
        for a, b in zip(points, points[1:]):
            rod(a, b, .0105, bark, .0098, 12)
        for q in range(count):
            t = .32 + .68 * q / (count - 1)
            at = root + (tip - root) * t + bend * math.sin(math.pi * t)
            yaw, pitch = q * 2.4 + s, rng.uniform(.15, .60) + .75 * (t > .95)
            length, width = rng.uniform(.24, .33) * (1 - .25 * t), rng.uniform(.15, .19) * (1 - .2 * t)
            corners, faces, n, m = [], [], 16, 8
            for i in range(n + 1):
                u = i / n
                w = width * (math.sin(math.pi * min(1, u ** .62)) ** .75) * (.74 + .36 * u) if 0 < u < 1 else .004
                for j in range(m + 1):
                    v = 2 * j / m - 1
                    corners.append((.03 + length * u, v * w / 2, -.42 * length * u * u + abs(v) * w * .13 +
                                    .007 * math.sin(u * 21 + s) * abs(v)))
            for i in range(n):
                for j in range(m):
                    a = i * (m + 1) + j
                    faces.append((a, a + m + 1, a + m + 2, a + 1))
            mesh(corners, faces, leaf, at, (rng.uniform(-.95, .95), -pitch, yaw))
    take('観葉植物/カシワバゴム', .55, .75, 1.85, 520)


def drape(width, front, back, top, drop, thick, material, seed=0, parts=150):
    """Cloth over a bed: it hangs down at both sides and at the foot, in folds."""
    round_, sheets, faces = .07, ([], []), []
    across = np.linspace(-width / 2 - drop, width / 2 + drop, parts + 1)
    along = np.linspace(front - drop, back, parts + 1)
    for i, a in enumerate(across):
        for j, b in enumerate(along):
            p = np.array((min(max(a, round_ - width / 2), width / 2 - round_), max(b, front + round_)))
            over = np.array((a, b)) - p
            e = float(np.hypot(*over))
            n = over / e if e > 1e-9 else np.zeros(2)
            bend = min(e / round_, math.pi / 2)
            hangs = max(0, e - round_ * math.pi / 2)
            out = np.array((*(n * math.sin(bend)), math.cos(bend)))
            at = np.array((*(p + n * round_ * math.sin(bend)), max(.24, top - round_ * (1 - math.cos(bend)) - hangs)))
            wave = math.sin(15 * (a * abs(n[1]) + b * abs(n[0])) + 2.2 * noise(a * 2, b * 2, seed))
            fold = .009 * (1 + wave) * min(1, hangs / .20) * max(0, 1 - 3 * abs(n[0] * n[1]))
            fold += (.018 * noise(a * 3.1, b * 2.3, seed + .5) + .006 * noise(a * 9, b * 7, seed + 3.5)) * (1 - .6 * min(1, hangs / .1))
            u, v = 2 * i / parts - 1, 2 * j / parts - 1
            full = max(0, 1 - abs(u) ** 40) ** .4 * max(0, 1 - abs(v) ** 40) ** .4
            sheets[0].append(at + out * (fold + thick / 2 * full))
            sheets[1].append(at + out * (fold - thick / 2 * full))
    m = (parts + 1) ** 2
    for side in (0, 1):
        for i in range(parts):
            for j in range(parts):
                a = side * m + i * (parts + 1) + j
                quad = (a, a + parts + 1, a + parts + 2, a + 1)
                faces.append(quad if side == 0 else quad[::-1])
    return mesh(sheets[0] + sheets[1], faces, material)


def bed():
    linen, white = cloth('linen', (.50, .455, .39), (.43, .39, .33)), cloth('white', (.80, .79, .76), (.74, .73, .70))
    for i in range(6):
        box((.288, .10, .74), (-.71 + i * .284, 1.06, .66), linen, .045, segments=7)
    box((1.72, 2.06, .13), (0, 0, .225), oak('y'), .008)
    box((1.72, .03, .13), (0, -1.04, .225), oak('x'), .008)
    for x in (-.72, .72):
        for y in (-.86, .90):
            rod((x, y, .17), (x, y, 0), .028, oak('z'), .020)
    box((1.60, 1.98, .24), (0, 0, .40), white, .06, segments=7)
    drape(1.62, -.99, .42, .565, .335, .045, cloth('duvet', (.82, .80, .755), (.76, .74, .695)), 2)
    drape(1.675, -1.018, -.42, .598, .235, .014, cloth('throw', (.30, .345, .285), (.235, .28, .225)), 2)
    for s in (-1, 1):
        cushion((.72, .50, .19), (s * .39, .84, .73), (math.radians(66), 0, math.radians(s * -2)), white, 6, .45, .016, s + 4, waist=.05)
        cushion((.68, .46, .18), (s * .38, .66, .69), (math.radians(52), 0, math.radians(s * 3)),
                cloth('pale', (.66, .635, .58), (.60, .575, .52)), 6, .45, .016, s + 8, waist=.05)
    cushion((.56, .32, .15), (.04, .47, .66), (math.radians(48), 0, math.radians(-4)), cloth('ochre', (.62, .37, .13), (.53, .30, .09)),
            5, .5, .010, 12, waist=.06)
    turned(-36)
    take('家具/ベッド', 1.85, 1.95, 1.16, 400, below=.5)


def pot(r, height, material):
    lathe([(0, 0), (r * .78, 0), (r * .82, .010), (r, height - .02), (r * 1.02, height), (r * .94, height), (r * .91, height - .03), (0, height - .04)],
          (0, 0, 0), material, 96)
    lathe([(0, height - .034), (r * .915, height - .034)], (0, 0, 0), plain('soil', (.05, .035, .025), 1))


def frame(way, up=(0, 0, 1)):
    """Along a leaf, across it, and out of its face."""
    way = unit(way)
    side = unit(np.cross(up, way))
    return way, side, np.cross(way, side)


def monstera():
    rng = random.Random(8)
    pot(.17, .30, plain('stone', (.33, .32, .30), .8, bump=(60, .15)))
    leaf = plain('monstera', (.05, .13, .04), .30, clouds=clouds((.085, .205, .055), (.050, .140, .038), (4, 4, 4)))
    stalk = plain('stalk', (.13, .22, .07), .5)
    n, m = 60, 44
    for q in range(17):
        yaw, t = q * 2.4, q / 16
        length, lean = rng.uniform(.30, .40) * (1 - .25 * t), .62 - .45 * t
        high = .42 + .62 * t + rng.uniform(-.05, .05)
        out = np.array((math.cos(yaw), math.sin(yaw), 0))
        root, tip = np.array((0, 0, .27)) + out * .03, np.array((0, 0, .27 + high)) + out * (lean * .75)
        line = [root + (tip - root) * s + np.array((0, 0, 1)) * .16 * math.sin(math.pi * s) * lean for s in np.linspace(0, 1, 11)]
        for a, b in zip(line, line[1:]):
            rod(a, b, .0065, stalk, .006, 10)
        droop = rng.uniform(.25, .8)
        way, side, face = frame(out * math.cos(droop) - np.array((0, 0, math.sin(droop))) + np.array((rng.uniform(-.25, .25), rng.uniform(-.25, .25), 0)))
        corners, faces = [], []
        for i in range(n + 1):
            u = i / n
            w = .56 * math.sin(math.pi * u ** .62) ** .98 if 0 < u < 1 else .002
            for j in range(m + 1):
                v = 2 * j / m - 1
                back = -.26 * abs(v) ** .9 * (1 - u) ** 2.5  # two lobes beside the stalk
                x = length * (u + back + .10 * abs(v) * math.sin(math.pi * u))  # along the veins
                z = length * (.16 * abs(v) * w - .38 * u * u + .012 * math.sin(u * 34 + abs(v) * 3) * abs(v))
                corners.append(tip + way * x + side * (v * w * length) + face * z)
        for i in range(n):
            for j in range(m):
                v = abs(2 * (j + .5) / m - 1)
                if 9 < i < 54 and i % 8 in (0, 1) and v > .44 + .14 * math.sin(i * 1.7 + q) + .05 * (i % 8):
                    continue  # the leaf is split between its veins
                a = i * (m + 1) + j
                faces.append((a, a + m + 1, a + m + 2, a + 1))
        mesh(corners, faces, leaf)
    take('観葉植物/モンステラ', .68, .88, 1.42, 620)


def sansevieria():
    rng = random.Random(5)
    pot(.125, .22, plain('pot', (.80, .785, .75), .5))
    blade = plain('blade', (.10, .17, .08), .38, clouds=clouds((.150, .225, .115), (.042, .095, .042), (5, 5, 34), (.35, .62)))
    rim = plain('rim', (.52, .50, .19), .4)
    n, m = 40, 8
    for q in range(19):
        yaw, r = q * 2.4, .014 + .068 * math.sqrt(q / 19)
        high, wide = rng.uniform(.52, .84) * (1.08 - 3.4 * r), rng.uniform(.050, .066)
        foot = np.array((r * math.cos(yaw), r * math.sin(yaw), .18))
        lean, twist = rng.uniform(.05, .15) + r, rng.uniform(-.9, .9)
        face = yaw + rng.uniform(-.8, .8)
        rows = []
        for i in range(n + 1):
            t = i / n
            w = wide * min(1, .62 + 1.3 * t) * max(0, 1 - t ** 5) ** .8 + .0006
            a = face + twist * t
            side, out = np.array((-math.sin(a), math.cos(a), 0)), np.array((math.cos(a), math.sin(a), 0))
            middle = foot + np.array((math.cos(yaw), math.sin(yaw), 0)) * lean * high * t ** 1.5 + np.array((0, 0, high * t))
            wave = .004 * math.sin(t * 19 + q)
            rows.append([middle + side * (v * w / 2) + out * (.26 * w * (1 - v * v) + wave * v) for v in (-1, -.84, -.5, -.2, 0, .2, .5, .84, 1)])
        corners = np.array(rows).reshape(-1, 3)
        quads = [(i * (m + 1) + j, (i + 1) * (m + 1) + j, (i + 1) * (m + 1) + j + 1, i * (m + 1) + j + 1) for i in range(n) for j in range(m)]
        mesh(corners, [f for k, f in enumerate(quads) if k % m not in (0, m - 1)], blade)
        mesh(corners, [f for k, f in enumerate(quads) if k % m in (0, m - 1)], rim)
    take('観葉植物/サンスベリア', .34, .48, 1.06, 900)


def palm():
    """An areca palm: long feathers that bow over."""
    rng = random.Random(12)
    pot(.19, .32, plain('basket', (.46, .34, .20), .9, bump=(90, .5), clouds=clouds((.50, .37, .22), (.36, .25, .14), (3, 3, 60))))
    green = plain('feather', (.12, .24, .05), .42, clouds=clouds((.165, .295, .065), (.095, .205, .045), (3, 3, 3)))
    cane = plain('cane', (.34, .36, .12), .45)
    for q in range(21):
        yaw, t = q * 2.4 + rng.uniform(-.2, .2), q / 20
        out = np.array((math.cos(yaw), math.sin(yaw), 0))
        high, reach = rng.uniform(.78, 1.12) + .44 * t, rng.uniform(.48, .74) * (1.08 - .58 * t)
        root = np.array((0, 0, .28)) + out * rng.uniform(.02, .10)
        line = [root + np.array((0, 0, 1)) * high * (1.36 * s - .52 * s ** 3) + out * reach * s ** 1.9 for s in np.linspace(0, 1, 27)]
        for i, (a, b) in enumerate(zip(line, line[1:])):
            rod(a, b, .0075 * (1 - i / 30), cane, .0075 * (1 - (i + 1) / 30), 8)
        corners, faces = [], []
        for k in range(58):
            s = .40 + .60 * (k // 2 + .5) / 29
            i = min(int(s * 26), 25)
            at = line[i] + (line[i + 1] - line[i]) * (s * 26 - i)
            way, side, up = frame(line[i + 1] - line[i])
            side = side * (1 if k % 2 else -1)
            long = .30 * math.sin(math.pi * min(1, (s - .40) / .60 * .86 + .16)) ** .7 * rng.uniform(.88, 1.08)
            aim = unit(side * .86 + way * .62 + up * .30)
            flat = unit(np.cross(aim, up))
            first = len(corners)
            for j in range(7):
                r = j / 6
                w = .0095 * math.sin(math.pi * (r * .90 + .07)) ** .8
                p = at + aim * long * r - np.array((0, 0, 1)) * long * .34 * r * r
                corners += [p - flat * w, p + up * .004, p + flat * w]
            for j in range(6):
                a = first + 3 * j
                faces += [(a, a + 3, a + 4, a + 1), (a + 1, a + 4, a + 5, a + 2)]
        mesh(corners, faces, green)
    take('観葉植物/アレカヤシ', .88, 1.08, 1.86, 520)


if __name__ == '__main__':
    run((sofa, lounge_chair, dining_chair, round_table, sideboard, bed, floor_lamp, dome, cone, paper_ball, fig, monstera, sansevieria, palm),
        room=True)
