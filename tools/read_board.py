#!/usr/bin/env python3
"""Reads boards (.dmt, .tmt, .tmd, .dms) and object files (.pof) without any code of the suite.

    read_board.py FILE...          pages, objects, tags as JSON
    read_board.py --profile FILE   the default attributes of the board as text
    read_board.py --values FILE    where the numbers stand that decide nothing about the structure: place, form, bytes

It knows the stored form of every class from its own tables, so that a test can hold the editor's files against it.
A class that stands in none is read as a shape that keeps what is its own in tags.
"""
import json
import re
import struct
import sys


class Damaged(Exception):
    pass


class Archive:
    def __init__(self, data):
        self.data, self.at, self.version = data, 0, 1000
        self.entries = [None]  # index 1 is the first: class names and objects
        self.time_size = None  # bytes of a date format; found out at the first text box
        self.depth = 0
        self.values = []  # place, form and size of each number or run of bytes that only means something

    def left(self):
        return len(self.data) - self.at

    def raw(self, size):
        """Bytes that decide nothing about what follows."""
        self.values.append((self.at, "r", size))
        return self.take(size)

    def take(self, size):
        if size < 0 or size > self.left():
            raise Damaged(f"{size} bytes wanted at {self.at}, {self.left()} left")
        self.at += size
        return self.data[self.at - size:self.at]

    def get(self, form):
        at = self.at
        for count, letter in re.findall(r"(\d*)([a-zA-Z])", form):
            for _ in range(int(count or 1)):
                self.values.append((at, letter, struct.calcsize("<" + letter)))
                at += struct.calcsize("<" + letter)
        return self.size(form)

    def size(self, form):
        """Numbers that decide how the file goes on: counts, lengths, marks."""
        values = struct.unpack("<" + form, self.take(struct.calcsize("<" + form)))
        return values[0] if len(values) == 1 else values

    def length(self):
        n = self.size("B")
        if n == 255:
            n = self.size("H")
            if n == 0xFFFF:
                n = self.size("I")
        return n

    def str(self):
        if self.data[self.at:self.at + 3] == b"\xff\xfe\xff":
            self.at += 3
            return self.take(self.length() * 2).decode("utf-16-le")
        return self.take(self.length()).decode("cp932", "replace")

    def blob(self):
        return self.take(self.size("I"))

    def count(self):
        n = self.size("H")
        n = self.size("I") if n == 0xFFFF else n
        if n > self.left():
            raise Damaged(f"count {n} at {self.at}")
        return n

    def tags(self):
        found = {}
        for _ in range(max(0, self.size("i"))):
            tag, size = self.size("iI")
            found.setdefault(tag, self.raw(size))
        return found

    def obj(self):
        """The next object: its class name and fields; None for null."""
        tag = self.size("H")
        if tag == 0:
            return None
        if tag == 0xFFFF:
            schema, size = self.size("HH")
            name = self.take(size).decode("ascii", "replace")
            if schema or not re.fullmatch(r"C[A-Za-z0-9]+", name):
                raise Damaged(f"class {name!r} schema {schema} at {self.at}")
            self.entries.append(name)
        else:
            new, index = tag & 0x8000, tag & 0x7FFF
            if tag == 0x7FFF:
                index = self.size("I")
                new, index = index & 0x80000000, index & 0x7FFFFFFF
            if not 0 < index < len(self.entries):
                raise Damaged(f"index {index} at {self.at}")
            if not new:
                return self.entries[index]
            name = self.entries[index]
        place = len(self.entries)
        self.entries.append(None)
        result = self.record(name)
        self.entries[place] = result
        return result

    def record(self, name):
        result = {"class": name}
        if name in ("CConnectObj", "CMeasureLine") and self.version < 800:
            return result
        self.depth += 1
        if self.depth > 32:
            raise Damaged("nested too deep")
        for part in RECORDS.get(name, RECORDS["CDrawRect"]):
            part(self, result)
        self.depth -= 1
        return result

    def list(self):
        return [self.obj() for _ in range(self.count())]


# --- records by value

def text(ar):
    """Characters and lines."""
    chars = ""
    for _ in range(ar.size("H")):
        code = ar.get("I")
        ar.str()
        ar.get("HIIIdIId")
        if code >= 0x1000000:
            chars += chr(code - 0x1000000)
        else:
            chars += bytes([code >> 8, code & 255] if code > 255 else [code]).decode("cp932", "replace")
    ar.raw(14 * ar.size("H"))
    return chars


def strings(ar, form="I"):
    return [ar.str() for _ in range(ar.size(form))]


def guide_info(ar):
    v = ar.version
    if v >= 517:
        ar.get("i"), ar.str(), ar.str(), ar.str()
    if v >= 519:
        ar.str()
    if v >= 525:
        ar.get("iii")
    values = strings(ar, "i")
    keys = strings(ar, "i") if v >= 522 else []
    if v >= 524:
        strings(ar, "i")
    return dict(zip(keys, values))


def measure(ar):
    ar.get("if"), ar.raw(76)
    return ar.raw(40 * ar.size("H"))


def member_frame(ar, owner):
    ar.get("i"), ar.raw(80)
    if ar.size("i") == 1:
        return ar.record("CTextGuideBox" if owner == "CTextGuideBox" else "CImageGuideBox")


def time_setting(ar):
    """The date format has no fixed length in older programs' files: what follows tells it."""
    def fits(size):
        end = ar.at + size
        if end + 44 > len(ar.data):
            return False
        wrap, valign, halign, direction, *margins = struct.unpack_from("<IHHI4d", ar.data, end)
        return (wrap < 2 and valign < 3 and halign < 3 and direction < 3
                and all(m == 0 or 0.01 <= m <= 1000 for m in margins))
    if ar.time_size is None:
        ar.time_size = 4
        if ar.version >= 800 and not fits(4):
            ar.time_size = next((size for size in [0, 2, *range(6, 66, 2)] if fits(size)), 4)
    ar.raw(ar.time_size)


# --- own records of the classes

def draw_obj(ar, o):
    v = ar.version
    ar.get("H")
    if v >= 532:
        ar.get("H")
    o["rect"] = list(ar.get("4i"))
    o["kind"], _, o["id"], o["line"] = ar.get("4H")
    o["width"], _, _ = ar.get("dHH")
    o["lineColor"] = struct.unpack("<4I", ar.raw(16))[3]
    o["fill"] = ar.get("H")
    o["fillColor"] = struct.unpack("<3I", ar.raw(12))[1]
    ar.get("HHiHi")
    for since in (430, 431):
        if v >= since:
            ar.raw(14)
            if v >= 503:
                ar.get("i")
    if v >= 490:
        o["angle"], o["slantX"], o["slantY"] = ar.get("3d")
        ar.get("3i"), ar.raw(80)
        if v >= 516:
            ar.get("i")
        o["fillType"] = ar.get("i")
        ar.str(), ar.str()
        o["group"] = ar.get("5i")[4]
    if v >= 500:
        ar.get("d"), ar.raw(42)
    if v >= 511:
        ar.get("ii")
    for field, since in (("shown", 515), ("transparency", 520), ("printable", 537), ("second", 544)):
        if v >= since:
            o[field] = ar.get("i")
    if v >= 534:
        o["tagText"] = ar.str()
        o["links"] = [(link["class"], link["target"]) for link in ar.list() if link]
    if v >= 526:
        o["template"] = strings(ar)
    if v >= 542:
        ar.get("i")
    if v >= 604 or (v >= 603 and o["kind"] == 40):
        measure(ar)
    if v >= 605:
        ar.raw(4 * ar.size("I"))
    if v >= 606:
        ar.get("I"), ar.str()
    if v >= 800:
        o["tags"] = ar.tags()


def draw_rect(ar, o):
    v = ar.version
    ar.get("ii")
    if v >= 490:
        ar.get("4iHii")
        if o["kind"] in (6, 40):
            ar.raw(9 * ar.size("H"))
        ar.get("4d")
    if v >= 500:
        ar.get("ii")
    if v >= 538:
        ar.get("3d")
    if v >= 801:
        o["text"] = text(ar)


def draw_poly(ar, o):
    kind, points, _ = ar.size("3H")
    ar.raw(9 * ar.size("H") if kind == 20 else 8 * points)


def draw_shape(ar, o):
    if ar.size("HH")[1]:
        ar.get("HH4i")
        points, pairs, _ = ar.size("3H")
        ar.raw(4 * (points + pairs))


def draw_glyph(ar, o):
    ar.get("H"), ar.raw(60), ar.get("i")
    if ar.version >= 500:
        ar.get("i")
    ar.get("II"), ar.raw(32)
    o["text"] = ar.str()
    ar.get("6i")


def draw_grid(ar, o):
    ar.get("4i")
    ar.raw(4 * ar.size("i")), ar.raw(4 * ar.size("i"))
    ar.get("6i"), ar.raw(40 + 120)


def connect(ar, o):
    ar.get("7i"), ar.raw(12 * ar.size("I")), ar.raw(80)


def measure_line(ar, o):
    ar.get("3di"), ar.raw(28 * ar.size("I"))


def ole(ar, o):
    ar.get("ii"), ar.obj()
    if ar.version >= 491:
        ar.get("4i")


def ole_item(ar, o):
    mark = ar.data.find(b"\xd0\xcf\x11\xe0\xa1\xb1\x1a\xe1", ar.at, ar.at + 72)
    if mark < 0:
        raise Damaged("no compound document")
    ar.at = mark - 4
    ar.blob()


def layout(ar, o):
    ar.get("H"), ar.raw(70)


def image(ar, o):
    v = ar.version
    o["path"] = ar.str()
    ar.raw(32)
    if v >= 490:
        ar.get("i")
    if v >= 492:
        ar.get("5i")
    texture = ar.size("i") if v >= 490 else 0
    if texture > 0:
        ar.get("3i"), ar.raw(texture)
    linked = ar.size("H")
    if v >= 607:
        ar.get("i")
    if linked:
        if v >= 451:
            ar.get("i")
    elif ar.size("H") == 0x4D42:
        if v < 460:
            raise Damaged("bitmaps of the oldest boards are not read here")
        o["picture"] = len(ar.blob())
    else:
        ar.blob()
    if v >= 420:
        ar.get("HI")
    if v >= 450:
        ar.get("HHii")
    if v >= 500:
        o["effects"] = [effect["class"] for effect in ar.list()]
    if v >= 470:
        ar.raw(412)
    if v >= 502:
        ar.get("dii")
    if v >= 504:
        ar.get("4i")
    if v >= 508:
        ar.get("i")
    if v >= 530:
        ar.get("4iH"), ar.str()
    if v >= 601:
        ar.get("i"), ar.str(), ar.get("ii")
    if v >= 602:
        ar.str()
    if v >= 603:
        ar.get("i")
        for _ in range(ar.size("i")):
            ar.str(), ar.get("ii")
    if v >= 801:
        ar.get("i"), ar.blob()


def dxf(ar, o):
    ar.raw(8 + 40 + 4)


def frame_image(ar, o):
    o["inner"] = ar.obj()


def part(ar, o):
    v = ar.version
    o["product"] = [ar.str(), ar.str(), ar.str()]
    ar.get("3H")
    if v >= 430 or v == 410:
        [ar.str() for _ in range(7)], ar.get("H")
    if v >= 491:
        ar.get("H"), ar.str()
    if v >= 509:
        for _ in range(3):
            ar.str(), ar.get("H")


def mp(ar, o):
    if ar.version >= 512:
        ar.get("H"), ar.str(), ar.get("H"), ar.str()
    if ar.version >= 514:
        ar.str()


def image_balloon(ar, o):
    v = ar.version
    ar.raw(8 * ar.size("i")), ar.get("idiI")
    if v >= 515:
        ar.get("i")
    if v >= 524:
        ar.get("i")
    if v >= 513:
        o["info"] = guide_info(ar)


def image_guide_box(ar, o):
    v = ar.version
    ar.get("ii")
    if v >= 523:
        ar.get("ii5d")
    if v >= 527:
        ar.get("d")
    if v >= 528:
        ar.get("i")
    if v >= 547 and ar.size("i") == 1:
        member_frame(ar, o["class"])
        ar.get("i")
        for _ in range(ar.count()):
            member_entry(ar, o["class"])


def member_entry(ar, owner):
    """An entry of a combination: an object of its own class, whose frame is of the owner's."""
    tag = ar.size("H")
    if tag == 0xFFFF:
        ar.size("H")
        name = ar.take(ar.size("H")).decode("ascii")
        if name != "CImageGuideBoxObj":
            raise Damaged(name)
        ar.entries.append(name)
    elif ar.entries[tag & 0x7FFF] != "CImageGuideBoxObj":
        raise Damaged("member of a combination")
    ar.entries.append({"class": "CImageGuideBoxObj"})
    member_frame(ar, owner)


def image_group(ar, o):
    ar.get("di")


def text_guide_box(ar, o):
    o["box"] = inner = {"class": "CDrawEdit"}
    draw_obj(ar, inner), layout(ar, inner), edit(ar, inner)


def metafile(ar, o):
    if "picture" in o:  # not linked: the embedded picture stood in the image's record
        ar.get("dd")
        o["emf"] = len(ar.blob())
    if ar.version >= 521:
        ar.raw(16 * ar.size("I"))


def edit(ar, o):
    v = ar.version
    ar.raw(152), ar.get("H")
    o["text"] = ar.str()
    ar.str(), ar.str(), ar.get("HhH")
    o["file"] = ar.str()
    ar.get("H")
    if v >= 491:
        ar.get("HH")
    if v >= 500:
        ar.get("H")
        time_setting(ar)
    if v >= 800:
        ar.get("IHHI4d")
    if v >= 609:
        o["text"] = text(ar) or o["text"]


def balloon(ar, o):
    if ar.version >= 500:
        ar.raw(8 * ar.size("I"))


def callout(ar, o):
    if ar.version >= 500:
        ar.get("i")


def callout3(ar, o):
    callout(ar, o), callout(ar, o)


def button(ar, o):
    o["action"] = ar.get("Id")[0]
    if ar.version >= 539:
        ar.get("Id")
    if ar.version >= 541:
        ar.get("dd")


def image_button(ar, o):
    v = ar.version
    if v >= 545:
        ar.str()
    if v >= 606:
        ar.get("I")
    o["parts"] = [ar.record("CDrawImage"), ar.record("CMetaObj")]
    if v >= 606:
        o["parts"].append(ar.record("CDrawEdit"))
    if v >= 608:
        o["parts"].append(ar.record("CImageGroup"))
    elif v >= 544:
        o["parts"].append(ar.record("CDrawGroup"))


def media(ar, o):
    ar.str()
    if ar.version >= 537:
        ar.get("3i"), ar.str()
    if ar.version >= 540:
        o["media"] = len(ar.blob())


def link(ar, o):
    o["target"] = ar.str()


def fields(form, *gates):
    """An effect: s texts, b blobs, other letters numbers; gates add fields from a version on."""
    def read(ar, _):
        for since, letters in ((0, form), *gates):
            if ar.version >= since:
                for letter in letters:
                    ar.str() if letter == "s" else ar.blob() if letter == "b" else ar.get(letter)
    return [read]


LAYOUT = [draw_obj, layout]
IMAGE = LAYOUT + [image]
MP = IMAGE + [part, mp]
FRAME = MP + [image_balloon, image_guide_box]
EDIT = LAYOUT + [edit]
PLAN = fields("i" * 10, (506, "iii"), (509, "i"), (529, "iiii"))
RECORDS = {
    "CDrawObj": [draw_obj], "CDrawRect": [draw_obj, draw_rect], "CHousingObj": [draw_obj, draw_rect],
    "CDrawGrid": [draw_obj, draw_rect, draw_grid], "CTotalTable": [draw_obj, draw_rect, draw_grid],
    "CListTable": [draw_obj, draw_rect, draw_grid], "CDrawGroup": [draw_obj], "CDrawCombine": [draw_obj],
    "CDrawPoly": [draw_obj, draw_poly], "CMeasurePoly": [draw_obj, draw_poly], "CDrawShape": [draw_obj, draw_shape],
    "CDrawGlyph": [draw_obj, draw_glyph], "CConnectObj": [draw_obj, connect],
    "CMeasureLine": [draw_obj, measure_line], "CDrawOleObj": [draw_obj, ole], "CDrawItem": [ole_item],
    "CDrawLayout": LAYOUT, "CDrawImage": IMAGE, "CDrawDxf": IMAGE + [dxf], "CFrameImage": IMAGE + [frame_image],
    "CDrawPart": IMAGE + [part], "CDrawMP": MP, "CImageBalloon": MP + [image_balloon], "CImageGuideBox": FRAME,
    "CImageGroup": FRAME + [image_group], "CTextGuideBox": FRAME + [text_guide_box],
    "CMetaObj": MP + [image_balloon, metafile], "CDrawEdit": EDIT, "CDrawBalloon": EDIT + [balloon],
    **{f"CDrawGuideBox{n}": EDIT + [balloon, callout3 if n == 3 else callout] for n in ("", 2, 3, 4, 5, 6)},
    "CHyperLinkBtnObj": [draw_obj, button], "CHyperLinkImgBtn": [draw_obj, button, image_button],
    "CMMediaObj": [draw_obj, media], "CSoundObj": [draw_obj, media], "CMovieObj": [draw_obj, media],
    **{name: [link] for name in ("CHyperLink", "CAppLink", "CWebLink", "CPageLink")},
    "CEffect": [], "CGrayscale": [],
    **{name: fields("i") for name in ("CConvertColor", "CBrightness", "CContrast", "CNoise", "CSharpen", "CSepia",
                                      "CRecollect")},
    "CEdge": fields("ii"), "CMonotone": fields("ii"), "CBrightnessContrast": fields("ii"), "CHsb": fields("iii"),
    "CRgb": fields("iii"), "CDim": fields("iiis"), "CUnderlay": fields("iiis"), "CUnderlayOld": fields("iiib"),
    "CPictorial": fields("iiii", (500, "ii"), (505, "s")), "CIllust": fields("i" * 10), "CWPers": fields("i" * 10),
    "CPers": fields("i" * 11), "CPlan2": fields("i" * 14), "CWPlan2": fields("i" * 14),
    "CHandWritting": PLAN, "CPlan": PLAN, "CWPlan": PLAN,
    "CPhotoFrame": fields("siIiIIisIIsiiiii"), "CComlay": fields("ssi" + "i" * 8),
}


# --- whole files

def page(ar):
    v, p = ar.version, {}
    if v >= 1000:
        p["tags"] = ar.tags()
    if v >= 603:
        ar.raw(44)
    if v >= 510:
        ar.blob()
    if v >= 518:
        ar.raw(52)
    p["color"] = ar.get("I")
    if v >= 507:
        ar.str(), ar.str()
    if v >= 490:
        ar.get("ii")
        p["background"] = len(ar.blob())
    p["name"] = ar.str() if v >= 500 else ""
    _, p["dpi"], _, p["orientation"] = ar.get("4H")
    ar.get("4i")
    p["paperName"] = ar.str()
    p["paper"] = list(ar.get("ii"))
    if v >= 450:
        ar.get("H")
    p["back"] = ar.str()
    ar.str(), ar.str(), ar.get("ii")
    [ar.str() for _ in range(9)]
    ar.get("HI"), ar.get("3H"), ar.raw(8), ar.get("I3H"), ar.raw(16), ar.get("HH")
    [ar.str() for _ in range(4)]
    ar.get("4H")
    ar.raw(152 * (9 if v >= 509 else 6 if v >= 491 else 5 if v >= 430 or v == 410 else 4) + 52 + 44 + 70)
    ar.get("3H")
    p["cover"], p["masterUsed"] = ar.get("ii") if v >= 534 else (0, 0)
    p["master"] = ar.get("i") if v >= 535 else 0
    if v >= 536:
        ar.get("iiI")
    if v >= 537:
        ar.str(), ar.get("5i")
    if v >= 538:
        ar.get("i"), ar.blob()
    if v >= 601:
        ar.get("i")
    p["objects"] = ar.list()
    return p


def board(data):
    ar = Archive(data)
    b = {"pages": [], "values": ar.values}
    try:
        if data[:1] == b"\x18" and data[1:25] == b"ZARNO_OBJECT_FILE VER1.0":
            ar.take(25), ar.blob()
            b["dpi"], ar.version = ar.get("I"), ar.size("H")
            b["version"], b["objects"] = ar.version, ar.list()
            return b
        if ar.take(23) != b"Serialize Version Exist":
            raise Damaged("no signature")
        v = b["version"] = ar.version = ar.size("H")
        ar.get("HH")
        strings(ar, "H")
        if v >= 470:
            ar.blob(), ar.blob()
        if v >= 604:
            ar.blob()
        if v >= 470:
            ar.raw(52)
        if v >= 601:
            ar.blob(), ar.blob()
        if v >= 543:
            ar.get("ii")
        if v >= 546:
            ar.list()
        if v >= 601:
            ar.raw(44)
        if v >= 606:
            for _ in range(ar.size("I")):
                ar.str(), ar.blob()
            b["profile"] = ar.blob()
        pages = ar.size("I") if v >= 500 else 1
        for _ in range(pages):
            b["pages"].append(page(ar))
        b["left"] = ar.left()
    except (Damaged, struct.error, UnicodeDecodeError, IndexError, TypeError) as fault:
        b["fault"], b["at"] = str(fault), ar.at
    return b


def plain(value):
    if isinstance(value, bytes):
        return len(value)
    raise TypeError(type(value))


def main(arguments):
    options = [a for a in arguments if a.startswith("--")]
    failed = False
    for path in (a for a in arguments if a not in options):
        with open(path, "rb") as file:
            found = board(file.read())
        values = found.pop("values")
        failed |= "fault" in found
        if "--profile" in options:
            block = found.get("profile", b"")
            utf8 = block.startswith(b"\xef\xbb\xbf")
            print(block.decode("utf-8-sig" if utf8 else "cp932", "replace"))
        elif "--values" in options:
            for value in values:
                print(*value)
        else:
            print(json.dumps(found, ensure_ascii=False, indent=1, default=plain))
    return 1 if failed else 0


if __name__ == "__main__":
    sys.exit(main(sys.argv[1:]))
