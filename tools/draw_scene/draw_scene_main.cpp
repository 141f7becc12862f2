// Takes a picture of a scene that the scripts in tools/scenes have built: a thing with a clear ground and the shadow
// that it throws.
//   draw_scene SCENE PICTURE
//
// Light comes from many directions: some for the sun or a window, many for the sky, a few for what the ground throws
// back. For each, a map of the depth that it reaches tells what lies in its shade. So there is soft light, but no
// grain, and a tree of a hundred thousand triangles takes seconds.
#include "imaging/Picture.h"

#include <QFile>
#include <QGuiApplication>
#include <QtConcurrentMap>

#include <array>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <numeric>

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// x goes to the right, y away from the camera and z up; the ground is z = 0. Colours and light use
// the same type with red, green and blue in x, y and z, which is why the product of two is taken
// part by part.
struct Vec
{
    float x = 0, y = 0, z = 0;
    Vec operator+(Vec o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vec operator-(Vec o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vec operator*(Vec o) const { return {x * o.x, y * o.y, z * o.z}; }
    Vec operator*(float f) const { return {x * f, y * f, z * f}; }
    Vec &operator+=(Vec o) { return *this = *this + o; }
};
float dot(Vec a, Vec b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
Vec cross(Vec a, Vec b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
Vec unit(Vec v)
{
    const float length = std::sqrt(dot(v, v));
    // A vector without length becomes "up", so nothing is divided by 0.
    return length > 0 ? v * (1 / length) : Vec{0, 0, 1};
}
Vec mix(Vec a, Vec b, float part)
{
    return a + (b - a) * part;
}
// A soft step from 0 to 1 with level ends: step(0, 10, 2.5) is 0.16 and step(0, 10, 5) is 0.5.
// With `from` above `to` it falls instead of rising. The two must differ.
float step(float from, float to, float value)
{
    const float t = std::clamp((value - from) / (to - from), 0.f, 1.f);
    return t * t * (3 - 2 * t);
}

// --- What the scripts write, as it stands in the file

struct Head
{
    // Head and the three structs after it are read as raw bytes, so the order and size of their
    // members are the file's format. Each part has four bytes, which leaves no gaps between them.
    // A change here needs the same change in what writes the file.
    float left, right, height, below; // metres of the plane y = 0
    float density;                    // pixels a metre
    float eye, distance;              // the camera stands at (middle, -distance, eye)
    float shadow;                     // how much of it is drawn, 0 to 1
    Vec sun, sunLight;                // the way to it
    float sunSize;                    // radians
    Vec sky, ground;
    float exposure;
    qint32 room, keepWidth, fine; // room: reflections show a window; fine: samples along a pixel's side
    qint32 materials, corners, triangles;
};
struct Material
{
    Vec light, dark, size; // two colours in clouds; size: how many to a metre
    float from, to;        // where the dark and the light one are full
    // `through` is the share of light that passes to the other side, and the lit side loses as
    // much. `rough` widens and dims reflections; `metal` turns them to the thing's own colour and
    // takes away its plain light.
    float rough, metal, shine, through;
    Vec glow;
    // bumpSize scales the clouds that tilt the normal, `bump` says how strongly; 0 leaves the
    // surface even.
    float bumpSize, bump;
};
struct Corner
{
    Vec at, normal, tone, own; // a normal of 0: the face is flat; own: the place on the thing
};
struct Triangle
{
    // Places in the lists of corners and materials, counted from 0. They are used as they stand,
    // so they must lie within those lists.
    quint32 corner[3], material;
};

struct Scene
{
    Head head;
    std::vector<Material> materials;
    std::vector<Corner> corners;
    std::vector<Triangle> triangles;
};

bool read(const QString &path, Scene &scene)
{
    QFile file(path);
    // True only if as many bytes came as were asked for, so a file that ends early is refused.
    const auto fill = [&](void *to, qint64 bytes) { return file.read(static_cast<char *>(to), bytes) == bytes; };
    if (!file.open(QIODevice::ReadOnly) || !fill(&scene.head, sizeof(Head)))
        return false;
    // The head has to be read first, as its counts give the lists the size by which they are
    // filled.
    scene.materials.resize(size_t(scene.head.materials));
    scene.corners.resize(size_t(scene.head.corners));
    scene.triangles.resize(size_t(scene.head.triangles));
    return fill(scene.materials.data(), qint64(scene.materials.size() * sizeof(Material))) &&
           fill(scene.corners.data(), qint64(scene.corners.size() * sizeof(Corner))) &&
           fill(scene.triangles.data(), qint64(scene.triangles.size() * sizeof(Triangle)));
}

// --- Clouds

float random(int x, int y, int z)
{
    // A mix of the three numbers that depends on nothing else, so a place has the same value in
    // each thread and each run. The arithmetic is unsigned and may wrap. 24 bits are kept because
    // a float holds them exactly.
    quint32 h = quint32(x) * 0x85EBCA77u ^ quint32(y) * 0xC2B2AE3Du ^ quint32(z) * 0x27D4EB2Fu;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    return float((h ^ h >> 15) & 0xffffff) / 0xffffff;
}

float smooth(Vec p) // 0 to 1
{
    // floor and not a plain cast, which would round towards 0: -0.5 belongs to cell -1 and lies
    // half way through it.
    const int x = int(std::floor(p.x)), y = int(std::floor(p.y)), z = int(std::floor(p.z));
    // Level at both ends, so that no creases show where two cells meet.
    const auto ease = [](float t) { return t * t * (3 - 2 * t); };
    const float u = ease(p.x - x), v = ease(p.y - y), w = ease(p.z - z);
    const auto edge = [&](int dy, int dz) {
        return std::lerp(random(x, y + dy, z + dz), random(x + 1, y + dy, z + dz), u);
    };
    return std::lerp(std::lerp(edge(0, 0), edge(1, 0), v), std::lerp(edge(0, 1), edge(1, 1), v), w);
}

float cloud(Vec p, int octaves)
{
    float sum = 0, part = 0.5f, whole = 0;
    // Each round adds finer and weaker clouds: three rounds weigh 0.5, 0.275 and 0.151. Dividing
    // by their sum, 0.926, keeps the result between 0 and 1. The shift keeps the grids of the
    // rounds from sharing a corner at the origin. At least one round is needed, or 0 would be
    // divided by 0.
    for (int i = 0; i < octaves; ++i, part *= 0.55f, p = p * 2.03f + Vec{11.3f, 7.1f, 3.7f}) {
        sum += part * smooth(p);
        whole += part;
    }
    return sum / whole;
}

// --- Filling triangles. What has the largest depth is seen.

struct Point
{
    // A corner after projection: x and y in pixels of the map or picture, and a depth that is
    // larger the nearer it is to the light or the camera.
    float x, y, depth;
};

// Calls `put` for the pixels whose middle lies in the triangle, with the depth there. Rows are
// kept to `top` up to but without `bottom`, so that several threads can share a picture.
template <class Put>
void fillTriangle(const Point &a, const Point &b, const Point &c, int width, int top, int bottom, Put put)
{
    // Twice the area, with a sign for the turning direction. A triangle seen edge-on has none and
    // covers nothing.
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    if (area == 0)
        return;
    // Middles of pixels lie at .5: a triangle from y 2.2 to 4.8 gets the rows 2 to 4, as 2.5 and
    // 4.5 are inside.
    const int y0 = std::max(top, int(std::ceil(std::min({a.y, b.y, c.y}) - 0.5f)));
    const int y1 = std::min(bottom - 1, int(std::floor(std::max({a.y, b.y, c.y}) - 0.5f)));
    const int x0 = std::max(0, int(std::ceil(std::min({a.x, b.x, c.x}) - 0.5f)));
    const int x1 = std::min(width - 1, int(std::floor(std::max({a.x, b.x, c.x}) - 0.5f)));
    // The sign makes triangles of both turning directions fill alike.
    const float sign = area > 0 ? 1.f : -1.f, share = 1 / std::abs(area);
    for (int y = y0; y <= y1; ++y)
        for (int x = x0; x <= x1; ++x) {
            const float px = x + 0.5f, py = y + 0.5f;
            // u, v and w are twice the areas that the point makes with the sides opposite a, b and
            // c. Times `share` they add up to 1 and weigh the three depths. A point on a side has
            // 0 there and still counts, so neighbours leave no gap; where both fill a pixel, the
            // depth test of the caller decides.
            const float u = sign * ((c.x - b.x) * (py - b.y) - (c.y - b.y) * (px - b.x));
            const float v = sign * ((a.x - c.x) * (py - c.y) - (a.y - c.y) * (px - c.x));
            const float w = sign * ((b.x - a.x) * (py - a.y) - (b.y - a.y) * (px - a.x));
            if (u >= 0 && v >= 0 && w >= 0)
                put(x, y, (u * a.depth + v * b.depth + w * c.depth) * share);
        }
}

// Returns when the work is done for all numbers. The calls run side by side in any order, so each
// may write only to what belongs to its number.
template <class Work>
void inParallel(int count, const Work &work)
{
    QList<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    QtConcurrent::blockingMap(numbers, [&](int i) { work(i); });
}

// --- Light

enum class From { Sun, Sky, Ground };
struct Light
{
    // `way` points from the scene to the light, not the way that the light travels.
    Vec way, color;
    From from;
};

std::vector<Light> lightsOf(const Head &head)
{
    std::vector<Light> lights;
    // The golden angle, about 137.5 degrees. Points that turn by it one after the other spread
    // evenly, without arms or rings.
    const float golden = pi * (3 - std::sqrt(5.f));
    // A large sun throws wide soft shadows, in which 9 directions would show as separate edges.
    const int suns = head.sunSize > 0.1f ? 40 : 9, skies = 56, grounds = 10;
    // Two directions at right angles to the sun, for the disc around it. The helper vector leans a
    // little, so that a sun straight above still gives a usable cross product. `head.sun` has to
    // have length 1.
    const Vec side = unit(cross(head.sun, {0.1f, 0.2f, 1})), up = cross(side, head.sun);
    for (int i = 0; i < suns; ++i) {
        // The root spreads the points evenly over the disc's area rather than crowding them in the
        // middle: of 9, the first lies at 0.24 of the radius and the last at 0.97.
        const float r = head.sunSize * std::sqrt((i + 0.5f) / suns), a = i * golden;
        lights.push_back({unit(head.sun + side * (r * std::cos(a)) + up * (r * std::sin(a))),
                          head.sunLight * (1.f / suns), From::Sun});
    }
    for (const bool above : {true, false}) {
        const int count = above ? skies : grounds;
        for (int i = 0; i < count; ++i) {
            // Equal steps in height cut a half sphere into equal areas, so each direction stands
            // for the same part of it, 2 pi / count. For the 56 of the sky this is 0.112.
            const float z = (i + 0.5f) / count, r = std::sqrt(1 - z * z), a = i * golden;
            const Vec way{r * std::cos(a), r * std::sin(a), above ? z : -z};
            // The sky is brighter around the sun.
            const Vec color = above ? head.sky * (0.8f + 0.5f * std::max(0.f, dot(way, head.sun))) : head.ground;
            lights.push_back({way, color * (2 * pi / count), above ? From::Sky : From::Ground});
        }
    }
    return lights;
}

// How far a direction of light reaches, seen along it.
class Shade
{
public:
    // Cells along each side of the map. With two bytes a cell one map takes 2 MB.
    static constexpr int side = 1024;

    Shade(const Scene &scene, const Light &light) : m_light(light), m_depth(size_t(side) * side, 0)
    {
        // The helper must not run along the light, or the cross product would vanish. So x takes
        // the place of z when the light comes from nearly straight above or below.
        m_right = unit(cross(light.way, std::abs(light.way.z) > 0.9f ? Vec{1, 0, 0} : Vec{0, 0, 1}));
        m_up = cross(m_right, light.way);
        std::vector<Point> points(scene.corners.size());
        float x0 = 1e9f, x1 = -1e9f, y0 = 1e9f, y1 = -1e9f, near = -1e9f;
        // Depth grows towards the light: m_far is the smallest one found, `near` the largest.
        m_far = 1e9f;
        for (size_t i = 0; i < points.size(); ++i) {
            const Vec p = scene.corners[i].at;
            points[i] = {dot(p, m_right), dot(p, m_up), dot(p, light.way)};
            x0 = std::min(x0, points[i].x);
            x1 = std::max(x1, points[i].x);
            y0 = std::min(y0, points[i].y);
            y1 = std::max(y1, points[i].y);
            m_far = std::min(m_far, points[i].depth);
            near = std::max(near, points[i].depth);
        }
        // Spreads the depths over 0 to 65000, which fits into 16 bits. The lower bound of 0.01
        // here and below keeps flat scenes from a division by 0.
        m_steps = 65000 / std::max(0.01f, near - m_far);
        m_x = x0;
        m_y = y0;
        // With the 1 that is added to each place, a free cell stays at either side of the map.
        m_scaleX = (side - 2) / std::max(0.01f, x1 - x0);
        m_scaleY = (side - 2) / std::max(0.01f, y1 - y0);
        // A surface must not shade itself through the coarseness of the map, so 1.6 cells and 1.5
        // mm are granted. For a scene 2 m wide a cell is 1 / 511 m, which makes about 4.6 mm in
        // all.
        m_bias = 1.6f / std::min(m_scaleX, m_scaleY) + 0.0015f;
        for (Point &p : points)
            p = {(p.x - m_x) * m_scaleX + 1, (p.y - m_y) * m_scaleY + 1, (p.depth - m_far) * m_steps};
        for (const Triangle &t : scene.triangles)
            if (const Vec glow = scene.materials[t.material].glow;
                glow.x + glow.y + glow.z < 3) // a lamp darkens nothing
                fillTriangle(points[t.corner[0]], points[t.corner[1]], points[t.corner[2]], side, 0, side,
                             [&](int x, int y, float depth) {
                                 // At least 1 is stored, as 0 means that nothing lies in this
                                 // direction. The largest depth wins: the surface nearest to the
                                 // light.
                                 quint16 &reached = m_depth[size_t(y) * side + x];
                                 reached = std::max(reached, quint16(std::clamp(depth, 1.f, 65535.f)));
                             });
    }

    const Light &light() const { return m_light; }
    bool reaches(Vec p) const
    {
        // Has to be the same mapping as the one for the corners in the constructor.
        const float x = (dot(p, m_right) - m_x) * m_scaleX + 1, y = (dot(p, m_up) - m_y) * m_scaleY + 1;
        // Beyond the map there is no thing that could throw a shadow, as on ground far away.
        if (x < 0 || y < 0 || x >= side || y >= side)
            return true;
        const quint16 blocked = m_depth[size_t(y) * side + size_t(x)]; // 0: by nothing
        // Lit if the place lies as near to the light as the surface stored there, or at most
        // m_bias behind it.
        return !blocked || (dot(p, m_light.way) + m_bias - m_far) * m_steps >= blocked;
    }

private:
    Light m_light;
    Vec m_right, m_up;
    float m_x = 0, m_y = 0, m_scaleX = 1, m_scaleY = 1, m_bias = 0, m_far = 0, m_steps = 1;
    std::vector<quint16> m_depth; // small, so that it stays near the processor
};

// --- What the camera sees

struct Spot
{
    // One sample of a pixel in the picture, on the thing or, with noTriangle, on the ground.
    // look() makes it, lit() adds light to it and developed() turns it into colour or shadow.
    int column;
    quint32 triangle;
    Vec at, normal, color;
    Vec light;               // what reaches it, also through a leaf
    float sun = 0, open = 0; // shares of the sun and the sky that it sees
};
constexpr quint32 noTriangle = ~0u;

// Each value becomes the mean of those around it; `lines` lines lie `next` apart, their values `step` apart.
void soften(std::vector<float> &values, int lines, int length, int next, int step, int reach)
{
    // With running sums the cost does not grow with `reach`. They are made before the first value
    // is overwritten, so the line can be changed in place.
    inParallel(lines, [&](int line) {
        std::vector<float> old(size_t(length) + 1, 0); // sums up to each place
        float *first = values.data() + size_t(line) * next;
        for (int i = 0; i < length; ++i)
            old[size_t(i) + 1] = old[size_t(i)] + first[size_t(i) * step];
        // What lies beyond the ends counts as 0, for the sum is divided by the full width even
        // there. With a reach of 1 the values 3, 6, 9 become 3, 6, 5.
        for (int i = 0; i < length; ++i)
            first[size_t(i) * step] = (old[size_t(std::min(length, i + reach + 1))] -
                                       old[size_t(std::max(0, i - reach))]) /
                                      float(2 * reach + 1);
    });
}

class Camera
{
public:
    explicit Camera(const Scene &scene) : m_scene(scene), m_head(scene.head)
    {
        m_density = m_head.density * m_head.fine;
        // Rounded to whole pixels before it is multiplied, so that each pixel has its full fine x
        // fine samples.
        m_width = int((m_head.left + m_head.right) * m_head.density) * m_head.fine;
        m_height = int((m_head.height + m_head.below) * m_head.density) * m_head.fine;
        // Above the middle between the left and the right edge, which need not be x = 0.
        m_eye = {(m_head.right - m_head.left) / 2, -m_head.distance, m_head.eye};
    }

    QImage take()
    {
        // Has to come first: it makes the spots that the light is added to.
        look();
        const std::vector<Light> lights = lightsOf(m_head);
        // Only eight maps exist at a time, about 16 MB. First the maps are built side by side,
        // then the rows are lit, each by one thread, so no two threads add to the same spot.
        const int batch = 8;
        Vec openSky;
        for (size_t first = 0; first < lights.size(); first += batch) {
            std::vector<std::unique_ptr<Shade>> shades(std::min<size_t>(batch, lights.size() - first));
            inParallel(int(shades.size()),
                       [&](int i) { shades[size_t(i)] = std::make_unique<Shade>(m_scene, lights[first + size_t(i)]); });
            inParallel(int(m_rows.size()), [&](int row) {
                for (const auto &shade : shades)
                    lit(row, *shade);
            });
            // What level ground under a free sky would get, the measure for how dark a shadow is.
            // Light from below adds nothing.
            for (const auto &shade : shades)
                openSky += shade->light().color * std::max(0.f, shade->light().way.z);
        }
        return developed(openSky);
    }

private:
    Vec wayTo(int x, int y) const // to a pixel's place on the plane y = 0
    {
        // Not of length 1: from the eye, once this vector leads exactly to the plane. Along it the
        // place where z is 0 can be found by a simple division.
        return Vec{(x + 0.5f) / m_density - m_head.left, 0, m_head.height - (y + 0.5f) / m_density} - m_eye;
    }

    void look()
    {
        std::vector<Point> points(m_scene.corners.size());
        for (size_t i = 0; i < points.size(); ++i) {
            const Vec p = m_scene.corners[i].at - m_eye;
            // 1 on the plane y = 0 and larger in front of it: at a distance of 4, a point 2 m from
            // the camera gets 2. Being one over the distance, it runs evenly across the picture,
            // as fillTriangle needs. The bound keeps points at or behind the camera from dividing
            // by 0 or less.
            const float near = m_head.distance / std::max(0.1f, p.y);
            points[i] = {(m_eye.x + p.x * near + m_head.left) * m_density,
                         (m_head.height - m_eye.z - p.z * near) * m_density, near};
        }
        std::vector<quint32> seen(size_t(m_width) * m_height, noTriangle);
        std::vector<float> depth(seen.size(), 0);
        constexpr int bands = 24;
        // Each band goes through all triangles but fills only its own rows, so threads don't meet
        // in a pixel and need no lock.
        inParallel(bands, [&](int band) {
            const int top = m_height * band / bands, bottom = m_height * (band + 1) / bands;
            for (size_t i = 0; i < m_scene.triangles.size(); ++i) {
                const Triangle &t = m_scene.triangles[i];
                fillTriangle(points[t.corner[0]], points[t.corner[1]], points[t.corner[2]], m_width, top, bottom,
                             [&](int x, int y, float near) {
                                 const size_t pixel = size_t(y) * m_width + x;
                                 if (near > depth[pixel]) {
                                     depth[pixel] = near;
                                     seen[pixel] = quint32(i);
                                 }
                             });
            }
        });
        // All points of a pixel say how much of it is covered, three of them which colour it has, one how dark the
        // ground is.
        const int fine = m_head.fine, width = m_width / fine, height = m_height / fine;
        m_rows.resize(size_t(height));
        m_cover.resize(size_t(width) * height);
        inParallel(height, [&](int row) {
            for (int column = 0; column < width; ++column) {
                int covered = 0, colors = 0;
                bool ground = false;
                for (int i = 0; i < fine * fine; ++i) {
                    // Takes each sample of the pixel once, in an order in which the first ones lie
                    // apart: with fine = 3 these are (0, 0), (1, 2) and (2, 1).
                    const int x = column * fine + i % fine, y = row * fine + (i / fine + 2 * (i % fine)) % fine;
                    const quint32 triangle = seen[size_t(y) * m_width + x];
                    const Vec way = wayTo(x, y);
                    if (triangle != noTriangle) {
                        ++covered;
                        // The first three samples give a colour where they hit the thing. If none
                        // did, the next one that hits does, so a pixel that is covered at all has
                        // a colour.
                        if (i < 3 || !colors) {
                            m_rows[size_t(row)].push_back(spotOn(column, triangle, way));
                            ++colors;
                        }
                    } else if (!ground && m_head.shadow > 0 && way.z < -1e-4f) {
                        // The way looks down here, so it meets the ground: with the eye at height
                        // 2 and a way that falls by 0.5, after 4 times its length. One such spot
                        // for each pixel is enough, as the shadow is softened later.
                        ground = true;
                        m_rows[size_t(row)].push_back(
                            {column, noTriangle, m_eye + way * (m_eye.z / -way.z), {0, 0, 1}, {}, {}});
                    }
                }
                // With fine = 3 and five samples on the thing this is 5 / 9 = 0.56.
                m_cover[size_t(row) * width + column] = float(covered) / float(fine * fine);
            }
        });
    }

    Spot spotOn(int column, quint32 triangle, Vec way) const
    {
        const Triangle &t = m_scene.triangles[triangle];
        const Corner &a = m_scene.corners[t.corner[0]], &b = m_scene.corners[t.corner[1]],
                     &c = m_scene.corners[t.corner[2]];
        // Meets the line of sight with the triangle, by the method of Möller and Trumbore. u and v
        // are the weights of b and c, and a has the rest.
        const Vec ab = b.at - a.at, ac = c.at - a.at, p = cross(way, ac), from = m_eye - a.at, q = cross(from, ab);
        const float share = dot(ab, p);
        // Held within 0 and 1 against rounding at the borders. A triangle seen edge-on gives a
        // share of 0 and then takes the values of corner a.
        const float u = share ? std::clamp(dot(from, p) / share, 0.f, 1.f) : 0;
        const float v = share ? std::clamp(dot(way, q) / share, 0.f, 1.f) : 0;
        const auto between = [&](Vec Corner::*part) { return a.*part * (1 - u - v) + b.*part * u + c.*part * v; };
        Vec face = cross(ab, ac), normal = between(&Corner::normal);
        // Triangles have no back: the normal is turned to the camera from whichever side it looks.
        face = dot(face, way) > 0 ? face * -1 : face; // the side that is seen
        // A normal of 0 in the file comes out near 0 here too, and the face's own takes its place.
        normal = dot(normal, normal) < 0.01f ? unit(face) : unit(normal);
        normal = dot(normal, face) < 0 ? normal * -1 : normal;
        const Material &m = m_scene.materials[t.material];
        const Vec own = between(&Corner::own);
        Vec color = m.light;
        // A size of 0 in all directions means one plain colour without clouds.
        if (m.size.x + m.size.y + m.size.z > 0)
            color = mix(m.dark, m.light, step(m.from, m.to, cloud(own * m.size, 6)));
        if (m.bump > 0) {
            const Vec place = own * m.bumpSize;
            const float here = cloud(place, 3);
            constexpr float near = 0.35f;
            // How the clouds rise along x, y and z, by the difference to a place a little further
            // on.
            const Vec slope{cloud(place + Vec{near, 0, 0}, 3) - here, cloud(place + Vec{0, near, 0}, 3) - here,
                            cloud(place + Vec{0, 0, near}, 3) - here};
            // The part of the slope along the normal is taken out first, so that the rest only
            // tilts it, away from where the clouds rise.
            normal = unit(normal - (slope - normal * dot(slope, normal)) * (m.bump / near));
        }
        return {column, triangle, between(&Corner::at), normal, color * between(&Corner::tone), {}};
    }

    void lit(int row, const Shade &shade)
    {
        const Light &light = shade.light();
        // Sums over the three colours, so that spot.sun comes out as a share: with 9 directions of
        // the sun and 3 of them blocked it is 0.67.
        const float strength = dot(light.color, {1, 1, 1}), sun = dot(m_head.sunLight, {1, 1, 1});
        for (Spot &spot : m_rows[size_t(row)]) {
            const float through = spot.triangle == noTriangle ? 0 : materialOf(spot).through;
            const float facing = dot(spot.normal, light.way);
            // The cheap test stands first and spares the look into the map. On the lit side the
            // place is lifted by 2 mm from its surface, which would otherwise shade itself; light
            // from behind is tested at the place itself.
            if ((facing <= 0 && through <= 0) || !shade.reaches(spot.at + spot.normal * (facing > 0 ? 0.002f : 0)))
                continue;
            if (facing > 0)
                spot.light += light.color * (facing * (1 - through));
            else // green light comes through a leaf
                spot.light += light.color * Vec{1.25f, 1.35f, 0.6f} * (-facing * through);
            // The sun is also counted when it comes through from behind, the sky and the ground
            // only from the front.
            if (light.from == From::Sun)
                spot.sun += strength / sun;
            else if (facing > 0)
                spot.open += facing * strength;
        }
    }

    const Material &materialOf(const Spot &spot) const
    {
        return m_scene.materials[m_scene.triangles[spot.triangle].material];
    }

    // What a mirror would show in this direction.
    Vec around(Vec way, float rough) const
    {
        // Half the width of the blend at the horizon: narrow at 0.08 for a polished thing, 0.98
        // for a wholly rough one.
        const float soft = 0.08f + 0.9f * rough;
        const Vec above = m_head.sky * 0.95f, below = m_head.ground * 0.8f;
        Vec seen = mix(below, above, step(-soft, soft, way.z));
        if (m_head.room) { // a window at the left, and a second one far behind the camera
            // Bright where the way comes close to the window's direction. From polished to rough
            // the edge begins at 0.80 down to 0.30, so the patch grows wide and soft while the
            // last factor dims it.
            const float window = step(0.80f - 0.5f * rough, 0.93f, dot(way, unit({-0.86f, -0.42f, 0.28f})));
            const float other = step(0.90f - 0.4f * rough, 0.97f, dot(way, unit({0.55f, -0.80f, 0.25f})));
            seen += Vec{1, 0.98f, 0.95f} * ((3.4f * window + 1.1f * other) * (1 - 0.65f * rough));
        } else { // bright haze above the horizon
            // step() runs backwards here: full at a height of 0.1 and falling to 0 at a distance
            // of 0.5 from it, or 0.9 for a rough thing.
            seen += Vec{1, 1, 1} * (0.5f * step(0.5f + 0.4f * rough, 0, std::abs(way.z - 0.1f)) * (1 - 0.5f * rough));
        }
        return seen;
    }

    Vec shaded(const Spot &spot) const
    {
        const Material &m = materialOf(spot);
        const Vec way = unit(spot.at - m_eye);
        // Light that neighbours pass on.
        const Vec passed = spot.color * spot.light * 0.22f;
        Vec seen = spot.color * (spot.light + passed) * ((1 - m.metal) / pi);
        // 1 where the surface looks straight at the camera, 0 at its rim.
        const float facing = std::clamp(-dot(way, spot.normal), 0.f, 1.f);
        // Surfaces mirror more at a flat angle: with `facing` at 0.2 it is 0.8 to the fifth, 0.33,
        // at 1 nothing. Roughness weakens it.
        const float rim = std::pow(1 - facing, 5.f) * (1 - m.rough);
        // About what an upright face would get that sees half the sky and half the ground.
        // Measured by it, `open` dims reflections in hollows, where neighbours stand before the
        // sky.
        const float full = dot(m_head.sky + m_head.ground, {1, 1, 1}) * pi * 0.5f;
        const float open = std::clamp(spot.open / std::max(0.01f, full), 0.f, 1.f);
        const Vec mirror = way + spot.normal * (2 * facing);
        // Shine is 0.08 of white from the front and rises towards the rim. Metal takes its own
        // colour in its place.
        const Vec strength = mix(Vec{1, 1, 1} * (0.08f * m.shine + 0.9f * rim * m.shine), spot.color, m.metal);
        seen += strength * around(unit(mirror), m.rough) * (open * (m.metal > 0.5f ? 1 : 1 - 0.7f * m.rough));
        // The exponent of the sun's glint: 32 for a roughness of 0.5. Below 0.08 it grows no
        // further, or the glint would become too small to be hit by a sample.
        const float sharp = 2 / std::pow(std::max(0.08f, m.rough), 4.f);
        const float half = std::max(0.f, dot(spot.normal, unit(m_head.sun - way)));
        // The factor with sharp + 8 makes a small glint brighter than a wide one, so that both
        // give back about as much light. spot.sun below takes it away in the shade.
        const float spark = std::pow(half, sharp) * (sharp + 8) / (8 * pi) *
                            std::max(0.f, dot(spot.normal, m_head.sun));
        seen += strength * m_head.sunLight * (spark * spot.sun * (m_head.room ? 0.3f : 0.5f));
        return seen + m.glow;
    }

    static float toned(float v) // soft at both ends
    {
        v = std::max(0.f, v);
        // A curve like that of film: it bends bright values instead of cutting them off. With the
        // power after it 0 stays 0 and 1 becomes about 0.91.
        const float film = v * (2.51f * v + 0.03f) / (v * (2.43f * v + 0.59f) + 0.14f);
        return std::pow(std::clamp(film, 0.f, 1.f), 1 / 2.2f);
    }

    QImage developed(Vec openSky)
    {
        const int fine = m_head.fine, width = m_width / fine, height = m_height / fine;
        std::vector<std::array<float, 6>> sums(size_t(width) * height); // colour and shadow, each with its count
        const float full = dot(openSky, {1, 1, 1});
        inParallel(height, [&](int y) {
            for (const Spot &spot : m_rows[size_t(y)]) {
                auto &sum = sums[size_t(y) * width + spot.column];
                if (spot.triangle == noTriangle) {
                    // 0 on ground that gets all light, 1 where none arrives.
                    sum[4] += 1 - dot(spot.light, {1, 1, 1}) / full;
                    sum[5] += 1;
                    continue;
                }
                const Vec color = shaded(spot) * m_head.exposure;
                // Toned before the mean is taken, so that one glaring sample can't turn the whole
                // pixel white.
                sum[0] += toned(color.x);
                sum[1] += toned(color.y);
                sum[2] += toned(color.z);
                sum[3] += 1;
            }
        });
        // Shadow and count are softened alike and divided only afterwards. So pixels without a
        // sample of the ground, and the loss at the picture's edges, don't brighten the shadow.
        std::vector<float> dark(sums.size()), count(sums.size());
        for (size_t i = 0; i < sums.size(); ++i) {
            dark[i] = sums[i][4];
            count[i] = sums[i][5];
        }
        // 16 mm in a room and 4 mm outside, in pixels: at 500 pixels a metre 8 and 2, but at least
        // 1.
        const int reach = std::max(1, int((m_head.room ? 0.016f : 0.004f) * m_head.density));
        // Three rounds of plain means come close to a bell curve, without the boxy look of a
        // single one.
        for (int round = 0; round < 3; ++round)
            for (std::vector<float> *values : {&dark, &count}) {
                soften(*values, height, width, width, 1, reach);
                soften(*values, width, height, 1, width, reach);
            }
        const auto shadow = [&](int x, int y) {
            const size_t at = size_t(y) * width + x;
            // What a thing takes from the light far around it is not drawn, and nothing is cut off at the picture's
            // edge.
            const float faint = m_head.room ? 0.12f : 0.05f, fade = 0.1f * width;
            // With keepWidth the sides don't fade the shadow, only the lower edge does. Otherwise
            // the nearest of the left, right and lower edges counts: in a picture 500 wide the
            // fade is 50, and 25 pixels from an edge half the shadow is left.
            const float edge = std::min(m_head.keepWidth ? fade : float(std::min(x, width - 1 - x)),
                                        float(height - 1 - y));
            // Takes `faint` off and stretches the rest, so that full dark stays 1: in a room 0.56
            // becomes 0.44 / 0.88 = 0.5. Where no ground was seen nearby there is no shadow.
            return count[at] > 1e-4f
                       ? step(0, fade, edge) * std::max(0.f, dark[at] / count[at] - faint) / (1 - faint) * m_head.shadow
                       : 0;
        };
        QImage image(width, height, QImage::Format_ARGB32);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const auto &sum = sums[size_t(y) * width + x];
                const float cover = m_cover[size_t(y) * width + x];
                // The shadow lies behind the thing and fills what it leaves free: a cover of 0.6
                // and a shadow of 0.5 give 0.2 more, 0.8 in all.
                const float shade = cover < 1 ? shadow(x, y) * (1 - cover) : 0, alpha = cover + shade;
                const auto channel = [&](int i, int black) {
                    // Thing and shadow are mixed by their shares and divided by alpha, as this
                    // format keeps colours that are not multiplied by it. Without any alpha the
                    // pixel is 0 throughout, by which spread() knows it.
                    const float own = sum[3] > 0 ? sum[size_t(i)] / sum[3] * 255 : 0;
                    return alpha > 0 ? int((own * cover + black * shade) / alpha + 0.5f) : 0;
                };
                reinterpret_cast<QRgb *>(image.scanLine(y))[x] = qRgba(channel(0, 22), channel(1, 26), channel(2, 32),
                                                                       int(std::min(1.f, alpha) * 255 + 0.5f));
            }
        return image;
    }

    // References, so the scene has to outlive the camera.
    const Scene &m_scene;
    const Head &m_head;
    Vec m_eye;
    float m_density;
    int m_width, m_height;
    std::vector<std::vector<Spot>> m_rows; // of the picture
    std::vector<float> m_cover;            // of each pixel
};

QImage cropped(const QImage &image, bool keepWidth)
{
    // Starts inside out, so that the first pixel found sets all four edges. An alpha of 7 or less
    // counts as empty, and faint ends of a shadow don't widen the picture.
    int left = image.width(), right = -1, top = image.height(), bottom = -1;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (qAlpha(image.pixel(x, y)) > 7) {
                left = std::min(left, x);
                right = std::max(right, x);
                top = std::min(top, y);
                bottom = y;
            }
    return keepWidth ? image.copy(0, top, image.width(), bottom - top + 1)
                     : image.copy(left, top, right - left + 1, bottom - top + 1);
}

// Colours run on where nothing is seen: packing and scaling then make no rim.
QImage spread(const QImage &image)
{
    // Multiplied by alpha, empty pixels weigh nothing when it is scaled, so their black does not
    // darken the colours that run out.
    QImage around = image.convertToFormat(QImage::Format_ARGB32_Premultiplied), made = image;
    // From near to far: the first rounds fill the pixels next to the thing with the colours
    // closest to them, the later and coarser ones reach further out.
    for (const int part : {3, 8, 24, 80}) {
        // Making it small and then large again is a quick way to blur it.
        const QImage small = around.scaled(std::max(1, image.width() / part), std::max(1, image.height() / part),
                                           Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        const QImage soft = small.scaled(image.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                                .convertToFormat(QImage::Format_ARGB32);
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x) {
                QRgb &pixel = reinterpret_cast<QRgb *>(made.scanLine(y))[x];
                // Fills only pixels that still are 0 throughout, and keeps their alpha at 0, so
                // nothing new becomes visible. A blurred alpha of 8 or less is passed over, as too
                // little of the colour is left in it.
                if (qAlpha(pixel) == 0 && (pixel & 0xffffff) == 0 && qAlpha(soft.pixel(x, y)) > 8)
                    pixel = soft.pixel(x, y) & 0xffffff;
            }
    }
    return made;
}

} // namespace

int main(int argc, char **argv)
{
    // Has to be set before the application object is made, which chooses its platform by it.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication app(argc, argv);
    Scene scene;
    // Ends with 2 for a wrong call or a scene that can't be read, and with 1 below if the picture
    // can't be saved.
    if (argc != 3 || !read(app.arguments()[1], scene))
        return std::fprintf(stderr, "draw_scene SCENE PICTURE\n"), 2;
    // Cut to size first, so that the colours are spread only over what is kept.
    const QImage image = spread(cropped(Camera(scene).take(), scene.head.keepWidth));
    if (const auto saved = picture::save(image, app.arguments()[2], {.quality = 90}); !saved)
        return std::fprintf(stderr, "%s\n", qPrintable(saved.error().text)), 1;
    std::printf("%s: %d x %d\n", argv[2], image.width(), image.height());
    return 0;
}
