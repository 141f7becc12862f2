"""Things that the scenes of the picture libraries are built of, and the camera that takes them.

A scene is run as SCENE.py FOLDER SCALE [NAME...]: it builds one thing after the other and hands it to draw_scene, which
must have been built. Lengths are metres, z = 0 is the ground; who looks at the picture stands at
negative y.
"""
import math
import os
import pathlib
import random
import subprocess
import sys
import tempfile

import numpy as np

folder, scale, wanted = sys.argv[1], float(sys.argv[2]), sys.argv[3:]
program = os.environ.get('DRAW_SCENE', pathlib.Path(__file__).resolve().parents[2] / 'build/bin/draw_scene')

things, materials, light = [], {}, {}


def start(room=False):
    """An empty stage: a garden in the sun, or a room with a window at the left."""
    things.clear()
    materials.clear()
    random.seed(4)
    if room:
        light.update(sun=(-.62, -.42, .66), sun_light=(1.75, 1.70, 1.62), sun_size=.42, sky=(.62, .615, .60), ground=(.34, .30, .26),
                     exposure=.88, room=1)
    else:
        light.update(sun=(-.262, -.587, .766), sun_light=(4.7, 4.32, 3.76), sun_size=.014, sky=(.66, .79, 1.), ground=(.34, .34, .27),
                     exposure=.98, room=0)


def unit(v):
    v = np.asarray(v, float)
    return v / np.maximum(np.linalg.norm(v, axis=-1, keepdims=True), 1e-9)


# ---------- materials: two colours in clouds, or one

def plain(name, color, rough=.6, metal=0, shine=.5, bump=(0, 0), clouds=None, glow=(0, 0, 0)):
    """clouds: light colour, dark colour, clouds to a metre along x, y and z, and where between 0 and 1 they part."""
    if name not in materials:
        bright, dark, size, parts = clouds or (color, color, (0, 0, 0), (.3, .7))
        materials[name] = (len(materials), [*bright, *dark, *size, *parts, rough, metal, shine, 0, *glow, *bump], clouds is not None)
    return name


def clouds(bright, dark, size, parts=(.3, .7)):
    return bright, dark, size, parts


def leaf_material(name, through=.4, rough=.45):
    """Leaves carry their own colours; light also shines through."""
    if name not in materials:
        materials[name] = (len(materials), [1, 1, 1, 1, 1, 1, 0, 0, 0, .3, .7, rough, 0, .45, through, 0, 0, 0, 0, 0], False)
    return name


# ---------- shapes

def turning(angles):
    """The matrix that turns about x, then y, then z."""
    (sx, cx), (sy, cy), (sz, cz) = ((math.sin(a), math.cos(a)) for a in angles)
    x = np.array(((1, 0, 0), (0, cx, -sx), (0, sx, cx)))
    y = np.array(((cy, 0, sy), (0, 1, 0), (-sy, 0, cy)))
    z = np.array(((cz, -sz, 0), (sz, cz, 0), (0, 0, 1)))
    return z @ y @ x


class Thing:
    def __init__(self, corners, faces, material, normals=None, tones=None, at=(0, 0, 0), turn=(0, 0, 0), size=(1, 1, 1)):
        self.own = np.asarray(corners, np.float32)
        self.faces = np.asarray(faces, np.uint32)
        self.material = material
        matrix, size = turning(turn), np.asarray(size, float)
        self.corners = (self.own * size) @ matrix.T + np.asarray(at, float)
        self.normals = np.zeros_like(self.own) if normals is None else unit(np.asarray(normals) / size) @ matrix.T
        self.tones = np.ones_like(self.own) if tones is None else np.asarray(tones, np.float32)
        if materials[material][2]:  # no two boards are the same
            self.own = self.own + np.array([random.uniform(0, 40) for _ in 'xyz'])
            self.tones = self.tones * random.uniform(.87, 1.12)
        things.append(self)


def turned(angle):
    """Turns all that stands on the stage."""
    matrix = turning((0, 0, math.radians(angle)))
    for thing in things:
        thing.corners, thing.normals = thing.corners @ matrix.T, thing.normals @ matrix.T


def mesh(corners, faces, material, at=(0, 0, 0), turn=(0, 0, 0), smooth=True):
    """Faces of any number of corners."""
    corners = np.asarray(corners, float)
    split = np.array([(f[0], f[i], f[i + 1]) for f in faces for i in range(1, len(f) - 1)])
    normals = None
    if smooth:
        normals = np.zeros_like(corners)
        a, b, c = (corners[split[:, i]] for i in range(3))
        flat = np.cross(b - a, c - a)
        for i in range(3):
            np.add.at(normals, split[:, i], flat)
        normals = unit(normals)
    return Thing(corners, split, material, normals, at=at, turn=turn)


def grid(rows, columns, around=False):
    """The triangles between rows of corners."""
    i, j = np.meshgrid(np.arange(rows - 1), np.arange(columns if around else columns - 1), indexing='ij')
    a, b = i * columns + j, i * columns + (j + 1) % columns
    return np.concatenate([np.stack([a, b, b + columns], -1).reshape(-1, 3), np.stack([a, b + columns, a + columns], -1).reshape(-1, 3)])


def box(size, at, material, bevel=.0015, turn=(0, 0, 0), segments=2):
    half = np.asarray(size, float) / 2
    bevel = min(bevel, half.min() * .98)
    corners, normals, faces, count = [], [], [], 0
    bend = [math.tan(math.pi / 4 * i / segments) for i in range(segments, -1, -1)]
    lines = [np.array([-h + bevel - bevel * t for t in bend] + [h - bevel + bevel * t for t in bend[::-1]]) for h in half]
    for axis in range(3):
        u, v = (axis + 1) % 3, (axis + 2) % 3
        for side in (-1, 1):
            p = np.zeros((len(lines[u]), len(lines[v]), 3))
            p[..., axis], p[..., u], p[..., v] = side * half[axis], lines[u][:, None], lines[v][None]
            p = p.reshape(-1, 3)
            inner = np.clip(p, -(half - bevel), half - bevel)
            out = unit(p - inner)
            corners.append(inner + out * bevel)
            normals.append(out)
            faces.append(grid(len(lines[u]), len(lines[v])) + count)
            count += len(p)
    return Thing(np.concatenate(corners), np.concatenate(faces), material, np.concatenate(normals), at=at, turn=turn)


def lathe(profile, at, material, sides=64, sharp=40, basis=None, size=(1, 1, 1), turn=(0, 0, 0)):
    """A profile of (radius, height) that turns about z. Edges sharper than `sharp` degrees stay edges."""
    profile = [p for i, p in enumerate(profile) if i == 0 or p != profile[i - 1]]
    angle = np.arange(sides) * 2 * math.pi / sides
    way = [unit((b[1] - a[1], a[0] - b[0])) for a, b in zip(profile, profile[1:])]  # outwards, then up
    limit = math.cos(math.radians(sharp))
    corners, normals, faces, count = [], [], [], 0
    for i, own in enumerate(way):
        for end, other in ((profile[i], way[i - 1] if i else own), (profile[i + 1], way[i + 1] if i + 1 < len(way) else own)):
            n = unit(own + other) if own @ other > limit else own
            corners.append(np.stack([end[0] * np.cos(angle), end[0] * np.sin(angle), np.full(sides, end[1])], 1))
            normals.append(np.stack([n[0] * np.cos(angle), n[0] * np.sin(angle), np.full(sides, n[1])], 1))
        faces.append(grid(2, sides, True) + count)
        count += 2 * sides
    corners, normals = np.concatenate(corners), np.concatenate(normals)
    thing = Thing(corners, np.concatenate(faces), material, normals, at=at, turn=turn, size=size)
    if basis is not None:
        thing.corners = corners @ basis.T + np.asarray(at)
        thing.normals = normals @ basis.T
    return thing


def rounded(profile, parts=8):
    """More points between those of a profile, on a smooth curve."""
    points = [profile[0]] + list(profile) + [profile[-1]]
    line = []
    for a, b, c, d in zip(points, points[1:], points[2:], points[3:]):
        for i in range(parts):
            t = i / parts
            line.append(tuple(.5 * (2 * q + (r - p) * t + (2 * p - 5 * q + 4 * r - s) * t * t + (3 * q - p - 3 * r + s) * t ** 3)
                              for p, q, r, s in zip(a, b, c, d)))
    return line + [profile[-1]]


def rod(a, b, r, material, end=None, sides=20):
    a, b = np.asarray(a, float), np.asarray(b, float)
    z = unit(b - a)
    x = unit(np.cross((.13, .97, .21), z))
    return lathe([(0, 0), (r, 0), (end or r, float(np.linalg.norm(b - a))), (0, float(np.linalg.norm(b - a)))], a, material, sides,
                 basis=np.stack([x, np.cross(z, x), z], 1))


def noise(x, y, z):
    """Smooth, -1 to 1."""
    def at(i, j, k):
        h = (i * 374761393 + j * 668265263 + k * 2147483647) & 0xffffffff
        h = ((h ^ h >> 13) * 1274126177) & 0xffffffff
        return ((h ^ h >> 16) & 0xffff) / 32767.5 - 1
    i, j, k = math.floor(x), math.floor(y), math.floor(z)
    u, v, w = (t * t * (3 - 2 * t) for t in (x - i, y - j, z - k))
    row = [[at(i, j + b, k + c) * (1 - u) + at(i + 1, j + b, k + c) * u for b in (0, 1)] for c in (0, 1)]
    return (row[0][0] * (1 - v) + row[0][1] * v) * (1 - w) + (row[1][0] * (1 - v) + row[1][1] * v) * w


# ---------- taking the picture

def shoot(name, left, right, height, density, eye=1.5, distance=13, shadow=.85, below=.25, keep_width=False, fine=3):
    """Takes what stands from -left to right on the plane y = 0, `density` pixels a metre, with its shadow."""
    path = os.path.join(folder, 'pictures' if light['room'] else 'Ext/Front', name + '.kvc')
    os.makedirs(os.path.dirname(path), exist_ok=True)
    sizes = np.cumsum([0] + [len(t.corners) for t in things])
    corners = np.concatenate([np.concatenate([t.corners, t.normals, t.tones, t.own], 1) for t in things])
    faces = np.concatenate([np.concatenate([t.faces + start_, np.full((len(t.faces), 1), materials[t.material][0])], 1)
                            for t, start_ in zip(things, sizes)])
    head = [left, right, height, below, density * scale, eye, distance, shadow, *unit(light['sun']), *light['sun_light'],
            light['sun_size'], *light['sky'], *light['ground'], light['exposure']]
    counts = [light['room'], int(keep_width), fine, len(materials), len(corners), len(faces)]
    with tempfile.NamedTemporaryFile(suffix='.scene') as file:
        np.array(head, np.float32).tofile(file)
        np.array(counts, np.int32).tofile(file)
        np.array([m[1] for m in materials.values()], np.float32).tofile(file)
        corners.astype(np.float32).tofile(file)
        faces.astype(np.uint32).tofile(file)
        file.flush()
        subprocess.run([program, file.name, path], check=True)


def run(scenes, **more):
    for build in scenes:
        if not wanted or build.__name__ in wanted:
            start(**more)
            build()
