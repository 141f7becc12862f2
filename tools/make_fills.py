#!/usr/bin/env python3
"""Draws the pictures with which areas are tiled: two-coloured patterns in assets/パターン and materials in
assets/テクスチャ. Every picture joins itself on all sides. Patterns are black and white: black takes the first colour
that the user chooses, white the second."""
import math
import pathlib
import random
import struct
import sys
import zlib

DOTS_PER_METRE = 5906  # 150 dpi


def save(path, width, height, pixel, colours):
    """pixel(x, y) gives a grey value, or red, green and blue."""
    channels = 3 if colours else 1
    rows = bytearray()
    for y in range(height):
        rows.append(0)
        for x in range(width):
            value = pixel(x, y)
            rows += bytes(min(255, max(0, round(v))) for v in (value if colours else (value,)))

    def chunk(name, data):
        return struct.pack(">I", len(data)) + name + data + struct.pack(">I", zlib.crc32(name + data))

    header = struct.pack(">IIBBBBB", width, height, 8, 2 if channels == 3 else 0, 0, 0, 0)
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_bytes(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", header) +
                     chunk(b"pHYs", struct.pack(">IIB", DOTS_PER_METRE, DOTS_PER_METRE, 1)) +
                     chunk(b"IDAT", zlib.compress(bytes(rows), 9)) + chunk(b"IEND", b""))


# ---- Patterns: black where the function says so

def stripes(period, width, angle=0):
    return lambda x, y: ((x if angle == 90 else y if angle == 0 else x + y if angle == 45 else x - y) % period) < width


def either(*parts):
    return lambda x, y: any(part(x, y) for part in parts)


def dots(period, radius, staggered=True):
    def inside(x, y):
        row = y // period
        x += period // 2 if staggered and row % 2 else 0
        return (x % period - period / 2 + .5) ** 2 + (y % period - period / 2 + .5) ** 2 < radius ** 2
    return inside


def bricks(width, height):
    return lambda x, y: y % height == 0 or (x + (width // 2 if y // height % 2 else 0)) % width == 0


def waves(period, width):
    return lambda x, y: (y + 3 * math.sin(2 * math.pi * x / 32)) % period < width


PATTERNS = {  # name: (size, function)
    "横縞": (16, stripes(8, 3)),
    "縦縞": (16, stripes(8, 3, 90)),
    "斜線": (16, stripes(8, 2, 45)),
    "逆斜線": (16, stripes(8, 2, -45)),
    "格子": (16, either(stripes(16, 2), stripes(16, 2, 90))),
    "斜格子": (16, either(stripes(16, 2, 45), stripes(16, 2, -45))),
    "市松": (32, lambda x, y: (x // 16 + y // 16) % 2 == 0),
    "水玉": (32, dots(16, 4.5)),
    "細点": (16, dots(8, 1.6)),
    "煉瓦": (32, bricks(32, 16)),
    "波": (32, waves(16, 3)),
    "網点": (8, dots(4, 1.3, False)),
}


# ---- Textures

class Noise:
    """Smooth values from 0 to 1 that repeat after size pixels."""

    def __init__(self, size, seed):
        self.size, self.random = size, random.Random(seed)
        self.grids = {}

    def layer(self, x, y, nx, ny):
        if (nx, ny) not in self.grids:
            self.grids[nx, ny] = [[self.random.random() for _ in range(nx)] for _ in range(ny)]
        grid = self.grids[nx, ny]
        fx, fy = x * nx / self.size, y * ny / self.size
        ix, iy = int(fx), int(fy)
        tx, ty = fx - ix, fy - iy
        tx, ty = tx * tx * (3 - 2 * tx), ty * ty * (3 - 2 * ty)
        a, b = grid[iy % ny], grid[(iy + 1) % ny]
        top = a[ix % nx] + (a[(ix + 1) % nx] - a[ix % nx]) * tx
        low = b[ix % nx] + (b[(ix + 1) % nx] - b[ix % nx]) * tx
        return top + (low - top) * ty

    def sum(self, x, y, nx, ny, layers):
        total = weight = 0
        for i in range(layers):
            total += self.layer(x, y, nx << i, ny << i) / (1 << i)
            weight += 1 / (1 << i)
        return total / weight


def mix(a, b, t):
    t = min(1, max(0, t))
    return [p + (q - p) * t for p, q in zip(a, b)]


def wood(light, dark, seed):
    noise = Noise(256, seed)

    def pixel(x, y):
        grain = noise.sum(x, y, 2, 6, 3) * 14 + y * 4 / 256
        ring = 0.5 + 0.5 * math.sin(2 * math.pi * grain)
        fibre = noise.layer(x, y, 8, 128)
        return mix(light, dark, 0.55 * ring ** 2 + 0.35 * fibre)
    return pixel


def marble(x, y, noise=Noise(256, 5)):
    turbulence = abs(noise.sum(x, y, 3, 3, 5) - 0.5) * 2
    fine = noise.sum(x, y, 8, 8, 3)
    return mix((178, 180, 186), (246, 245, 242), turbulence * 6 + fine * 0.3)


def tiles(x, y, noise=Noise(256, 7)):
    if x % 64 < 2 or y % 64 < 2:
        return 186, 184, 178
    tone = (x // 64 * 7 + y // 64 * 13) % 5
    edge = 6 if x % 64 < 4 or y % 64 < 4 else 0
    return [c + tone * 2 + edge + noise.layer(x, y, 32, 32) * 4 for c in (226, 218, 204)]


def brick_wall(x, y, noise=Noise(256, 9)):
    row = y // 32
    across = (x + (32 if row % 2 else 0)) % 256
    rough = noise.sum(x, y, 32, 32, 3)
    if y % 32 < 3 or across % 64 < 3:
        return [c + rough * 20 for c in (190, 184, 174)]
    tone = (across // 64 * 5 + row * 3) % 7
    return mix((166, 84, 62), (130, 58, 44), tone / 9 + rough * 0.5)


def lawn(x, y, noise=Noise(256, 11)):
    return mix((74, 118, 48), (150, 186, 92), noise.layer(x, y, 96, 128) * 0.7 + noise.sum(x, y, 6, 6, 3) * 0.5)


def tatami(x, y, noise=Noise(256, 13)):
    rib = 0.5 + 0.5 * math.cos(2 * math.pi * y / 4)
    seam = 0.35 if x % 32 < 2 else 0
    return mix((206, 200, 140), (158, 156, 94), 0.45 * rib + seam + 0.4 * noise.layer(x, y, 16, 64))


def cloth(x, y, noise=Noise(256, 15)):
    over = (x // 4 + y // 4) % 2
    thread = math.sin(math.pi * ((x if over else y) % 4 + 0.5) / 4)
    return mix((176, 164, 146), (226, 217, 201), thread * 0.8 + noise.layer(x, y, 64, 64) * 0.3)


def concrete(x, y, noise=Noise(256, 17)):
    pit = 0.35 if noise.layer(x, y, 64, 64) > 0.93 else 0
    return mix((196, 196, 193), (162, 163, 162), noise.sum(x, y, 4, 4, 5) * 1.3 - 0.2 + pit)


TEXTURES = {
    "木目(明)": wood((226, 190, 140), (186, 140, 90), 1),
    "木目(濃)": wood((132, 86, 54), (78, 46, 28), 2),
    "大理石": marble,
    "タイル": tiles,
    "レンガ": brick_wall,
    "芝生": lawn,
    "畳": tatami,
    "布": cloth,
    "コンクリート": concrete,
}


def main(assets):
    for name, (size, black) in PATTERNS.items():
        save(assets / "パターン" / f"{name}.png", size, size, lambda x, y: 0 if black(x, y) else 255, False)
    for name, pixel in TEXTURES.items():
        save(assets / "テクスチャ" / f"{name}.png", 256, 256, pixel, True)


if __name__ == "__main__":
    main(pathlib.Path(sys.argv[1]) if len(sys.argv) > 1 else pathlib.Path(__file__).parent.parent / "assets")
