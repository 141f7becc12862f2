#!/usr/bin/env python3
"""Fences, walls and gate posts for photographs of houses. Long ones run out of the picture at both sides."""
import os
import sys

sys.path.append(os.path.dirname(os.path.abspath(__file__)))
from studio import *  # noqa: F403

reach = 4.8  # metres to each side; the picture shows 4.5


def cedar():
    return plain('cedar', (.3, .2, .1), .62, clouds=clouds((.30, .170, .092), (.185, .098, .050), (1.6, 24, 24)))


def upright_cedar():
    return plain('upright', (.3, .2, .1), .62, clouds=clouds((.29, .165, .090), (.18, .095, .048), (24, 24, 1.6)))


def dark_metal():
    return plain('dark', (.030, .032, .035), .42, .3)


def posts(step, size, height, material, y=.045):
    count = int(2 * reach / step)
    for i in range(count + 1):
        box((size, size, height), (-step * count / 2 + i * step, y, height / 2), material, .004)


def strip(name, height, below=.1, **more):
    shoot(name, 4.5, 4.5, height, 178, below=below, keep_width=True, **more)


def board_fence():
    posts(1.8, .06, 1.5, dark_metal())
    for row in range(11):
        for i in range(-3, 3):
            box((1.794, .022, .112), (i * 1.8 + .9, 0, .16 + row * .126), cedar(), .004, (0, 0, random.uniform(-.0006, .0006)))
    strip('フェンス/板塀', 1.6)


def slats():
    rng = random.Random(5)
    for i in range(int(2 * reach / .085)):
        box((.038, .058, 1.62), (-reach + i * .085, 0, .86 + rng.uniform(-.001, .001)), upright_cedar(), .003)
    for z in (.25, 1.45):
        box((2 * reach, .03, .045), (0, .046, z), dark_metal())
    strip('フェンス/木の縦格子', 1.75)


def bars():
    metal = dark_metal()
    posts(2, .05, 1.2, metal, 0)
    for i in range(int(2 * reach / .1)):
        box((.016, .028, 1.02), (-reach + i * .1 + .05, 0, .61), metal)
    for z in (.1, 1.14):
        box((2 * reach, .034, .038), (0, 0, z), metal, .003)
    box((2 * reach, .12, .06), (0, .0, .02), plain('kerb', (.42, .41, .39), .9, bump=(30, .3)), .006)
    strip('フェンス/縦格子', 1.25)


def pickets():
    white = plain('white', (.62, .61, .585), .5, bump=(9, .08))
    posts(1.84, .09, 1.02, white, .06)
    for i in range(int(2 * reach / .115)):
        x = -reach + i * .115
        w, h, t = .037, .92, .011
        side = [(-w, .08), (w, .08), (w, h - .035), (0, h + .012), (-w, h - .035)]
        corners = [(a, -t, z) for a, z in side] + [(a, t, z) for a, z in side]
        faces = [(0, 1, 2, 3, 4), (9, 8, 7, 6, 5)] + [(i, i + 5, (i + 1) % 5 + 5, (i + 1) % 5) for i in range(5)]
        mesh(corners, faces, white, (x, 0, 0), smooth=False)
    for z in (.26, .70):
        box((2 * reach, .028, .07), (0, .026, z), white, .004)
    strip('フェンス/白い柵', 1.1)


def bamboo():
    rng = random.Random(7)
    cane = plain('cane', (.4, .35, .2), .38, clouds=clouds((.52, .42, .215), (.36, .285, .135), (6, 6, 1.2)))
    rope = plain('rope', (.022, .018, .015), .9)
    step = .044
    for i in range(int(2 * reach / step)):
        x, r = -reach + i * step, .0215 * rng.uniform(.93, 1.04)
        profile, z, node = [(0, 0)], .05, rng.uniform(.05, .35)
        while z < 1.52:
            end = min(1.52, z + node)
            profile += [(r * .97, z + .012), (r, (z + end) / 2), (r * .97, end - .012), (r * 1.09, end - .004), (r * 1.09, end + .002)]
            z, node = end + .004, rng.uniform(.28, .36)
        profile.append((0, 1.53 + rng.uniform(-.004, .004)))
        lathe(profile, (x, 0, 0), cane, 14)
    for z in (.28, .68, 1.08, 1.46):
        for front in (-.036, .036):
            rod((-reach, front, z), (reach, front, z), .021, cane, sides=14)
        for i in range(int(2 * reach / .36)):
            x = -reach + .1 + i * .36 + (.18 if z in (.68, 1.46) else 0)
            for turn in (-.5, .5):
                box((.007, .016, .062), (x, -.058, z), rope, .002, (0, turn, 0))
            box((.016, .014, .014), (x, -.064, z), rope, .003)
    strip('フェンス/竹垣', 1.62)


def plaster():
    return plain('plaster', (.47, .445, .40), .95, bump=(38, .28))


def plaster_wall():
    box((2 * reach, .16, 1.5), (0, 0, .75), plaster(), .006)
    box((2 * reach, .22, .045), (0, 0, 1.52), dark_metal(), .004)
    box((2 * reach, .19, .09), (0, -.005, .045), plain('foot', (.26, .25, .24), .9, bump=(30, .3)), .004)
    for i in range(-2, 3):  # slits with slats of wood
        x = i * 1.9 + .35
        box((.42, .17, .62), (x, -.001, .86), plain('slit', (.02, .02, .02), 1))
        for k in range(5):
            box((.034, .05, .62), (x - .16 + k * .08, -.075, .86), upright_cedar(), .002)
    strip('門・塀/塗り壁', 1.62)


def stone_wall():
    """Split stones in courses; every one has its own face."""
    rng = random.Random(11)
    kinds = [plain(f'stone{i}', c, .92, bump=(16, .5), clouds=clouds(c, tuple(x * .66 for x in c), (9, 9, 9)))
             for i, c in enumerate(((.44, .40, .34), (.37, .345, .31), (.50, .465, .40), (.33, .31, .285)))]
    z = 0.0
    while z < .95:
        h = rng.choice((.09, .12, .15))
        x = -reach - rng.uniform(0, .3)
        while x < reach:
            w = rng.uniform(.18, .58)
            n, m = 10, 5
            corners, shift = [], rng.uniform(0, 99)
            for j in range(m + 1):
                for i in range(n + 1):
                    u, v = i / n, j / m
                    edge = min(1, min(u * w, (1 - u) * w, v * h, (1 - v) * h) / .014)
                    out = edge * (.035 + .022 * noise(u * w * 9 + shift, v * h * 14, shift))
                    corners.append((u * (w - .008), -.11 - out, v * (h - .008)))
            faces = [(j * (n + 1) + i, j * (n + 1) + i + 1, (j + 1) * (n + 1) + i + 1, (j + 1) * (n + 1) + i)
                     for j in range(m) for i in range(n)]
            mesh(corners, faces, rng.choice(kinds), (x, 0, z))
            x += w
        z += h
    box((2 * reach, .21, z), (0, 0, z / 2), plain('joint', (.12, .11, .10), 1))
    box((2 * reach, .34, .06), (0, -.02, z + .03), kinds[0], .01)
    strip('門・塀/石積み', z + .12)


def gate_post():
    """A wall with name plate, letter box, bell and lamp, and a screen of slats beside it."""
    metal = dark_metal()
    box((1.15, .18, 1.62), (-.18, 0, .81), plaster(), .008)
    box((1.19, .23, .035), (-.18, 0, 1.637), metal, .004)
    box((.38, .05, .13), (-.42, -.10, 1.30), plain('plate', (.50, .48, .45), .35, .6), .004)
    box((.40, .09, .145), (.13, -.115, .98), metal, .008)
    box((.30, .004, .012), (.13, -.162, 1.015), plain('slot', (.002, .002, .002), .6))
    box((.10, .035, .16), (-.42, -.105, 1.02), metal, .006)
    lathe([(0, 0), (.017, 0), (.017, .006), (0, .006)], (-.42, -.123, .985), plain('bell', (.5, .5, .5), .3, .8), turn=(math.pi / 2, 0, 0))
    box((.09, .10, .20), (.17, -.12, 1.40), metal, .005)
    box((.066, .085, .13), (.17, -.131, 1.385), plain('glow', (1, .9, .7), .5, glow=(.95, .70, .38)), .004)
    for i in range(7):
        box((.045, .09, 1.9), (.52 + i * .105, .02, .95), upright_cedar(), .003)
    box((2.12, .40, .05), (.21, 0, .012), plain('base', (.34, .33, .31), .9, bump=(25, .3)), .008)
    shoot('門・塀/門柱', 1.1, 2.0, 2.0, 400, below=.2)


if __name__ == '__main__':
    run((board_fence, slats, bars, pickets, bamboo, plaster_wall, stone_wall, gate_post))
