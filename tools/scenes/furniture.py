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


if __name__ == '__main__':
    run((sofa, lounge_chair, dining_chair, round_table, sideboard, floor_lamp, dome, cone, paper_ball, fig), room=True)
