/*
 * Computes tangents and normals for meshes, cuts their triangles into smaller ones and smooths
 * their points. Subdivision runs through Refinement, which copies the channels of a mesh, appends
 * mixed points, collects new triangles and writes everything back in Finish. Normals and smoothing
 * match points by place instead of index, because a point on a texture seam exists several times
 * with different indices. The smoothing filters return new point lists and leave their input as it
 * was.
 */
#include "character/import/MeshHelper.h"

#include "engine/base/Common.h"
#include "engine/base/OrderedMap.h"

using namespace engine;

namespace Kovrel::Efa {

void MeshHelper::calculateMeshTangents(Mesh& mesh) {
    auto points = mesh.Vertices(), normals = mesh.Normals();
    auto uv = mesh.Uv();
    auto triangles = mesh.Triangles();
    size_t count = points.size();
    // Without a normal and a texture coordinate for each point the mesh stays as it is.
    if (normals.size() != count || uv.size() != count) return;
    Points along(count, Vec3(0)), across(count, Vec3(0));
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        size_t corner[3] = {size_t(triangles[i]), size_t(triangles[i + 1]), size_t(triangles[i + 2])};
        Vec3 p = points[corner[1]] - points[corner[0]], q = points[corner[2]] - points[corner[0]];
        Vec2 s = uv[corner[1]] - uv[corner[0]], t = uv[corner[2]] - uv[corner[0]];
        // Twice the signed area on the texture. With s = (1, 0) and t = (0, 1) it is 1, and sdir
        // and tdir below become p and q themselves; a mirrored layout makes it negative.
        float area = s.x * t.y - t.x * s.y;
        if (area == 0) continue;  // no direction on the texture
        Vec3 sdir = (p * t.y - q * s.y) / area, tdir = (q * s.x - p * t.x) / area;
        // Triangles that share a point add up there, so its tangent follows their common
        // direction.
        for (size_t c : corner) along[c] += sdir, across[c] += tdir;
    }
    std::vector<Vec4> tangents(count);
    for (size_t i = 0; i < count; ++i) {
        Vec3 n = normals[i], t = along[i];
        OrthoNormalize(n, t);
        // The fourth component tells on which side the second texture axis lies: -1 where the
        // texture is mirrored, else 1.
        tangents[i] = Vec4(t, glm::dot(glm::cross(n, t), across[i]) < 0 ? -1.f : 1.f);
    }
    mesh.SetTangents(std::move(tangents));
}

namespace {

// One pass over a mesh that gets new points on its edges.
class Refinement {
public:
    explicit Refinement(const Mesh& mesh)
        : points_(mesh.Vertices()),
          normals_(mesh.Normals()),
          colors_(mesh.Colors()),
          uv_(mesh.Uv()),
          uv2_(mesh.Uv2()),
          uv3_(mesh.Uv3()) {}

    // Both triangles of an edge share what is made on it.
    int Middle(int a, int b) {
        // With equal winding the neighbour walks the same edge backwards: what is 3 to 8 here is 8
        // to 3 there. The reversed key is tried first, then OnEdge tries this one.
        if (int* known = made_.Find(Key(b, a))) return *known;
        return OnEdge(a, b, {a, b});
    }
    // Mixing a twice and b once gives a third: from 0 to 3 that is 1. The direction counts here,
    // as Third(b, a) is the other point of the edge.
    int Third(int a, int b) { return OnEdge(a, b, {a, b, a}); }  // of the way from a to b
    // Not remembered in made_, since the inside of a triangle is shared with no other.
    int Centre(int a, int b, int c) { return Mix({a, b, c}); }

    void Triangle(int a, int b, int c) { triangles_.insert(triangles_.end(), {a, b, c}); }

    // The channels are moved out, so a Refinement is spent after this.
    void Finish(Mesh& mesh) {
        mesh.SetVertices(std::move(points_));
        if (!normals_.empty()) mesh.SetNormals(std::move(normals_));
        if (!colors_.empty()) mesh.SetColors(std::move(colors_));
        if (!uv_.empty()) mesh.SetUv(std::move(uv_));
        if (!uv2_.empty()) mesh.SetUv2(std::move(uv2_));
        if (!uv3_.empty()) mesh.SetUv3(std::move(uv3_));
        mesh.SetTriangles(std::move(triangles_));
    }

private:
    // The cast to 32 bits first keeps the sign of b from spilling into the half that holds a.
    static uint64_t Key(int a, int b) { return uint64_t(uint32_t(a)) << 32 | uint32_t(b); }
    int OnEdge(int a, int b, std::initializer_list<int> corners) {
        if (int* known = made_.Find(Key(a, b))) return *known;
        int index = Mix(corners);
        made_.Set(Key(a, b), index);
        return index;
    }
    int Mix(std::initializer_list<int> corners) {
        float share = 1.f / float(corners.size());
        auto mean = [&](auto& channel) {
            // A channel that the mesh lacks stays empty, and Finish then leaves it out.
            if (channel.empty()) return;
            auto sum = channel[size_t(*corners.begin())] * share;
            for (auto at = corners.begin() + 1; at != corners.end(); ++at) sum += channel[size_t(*at)] * share;
            channel.push_back(sum);
        };
        mean(points_), mean(normals_), mean(uv_), mean(uv2_), mean(uv3_);
        // Dividing by the share turns the mean back into the sum, so that Normalize gets a longer
        // vector to work on.
        if (!normals_.empty()) normals_.back() = Normalize(normals_.back() / share);
        if (!colors_.empty()) {
            Color sum(0, 0, 0, 0);
            for (int corner : corners) {
                const Color& c = colors_[size_t(corner)];
                sum = {sum.r + c.r * share, sum.g + c.g * share, sum.b + c.b * share, sum.a + c.a * share};
            }
            colors_.push_back(sum);
        }
        return int(points_.size()) - 1;
    }

    MeshHelper::Points points_, normals_;
    std::vector<Color> colors_;
    std::vector<Vec2> uv_, uv2_, uv3_;
    MeshHelper::Indices triangles_;
    OrderedMap<uint64_t, int> made_;
};

}  // namespace

void MeshHelper::Subdivide4(Mesh& mesh) {
    Refinement finer(mesh);
    auto triangles = mesh.Triangles();
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        int i1 = triangles[i], i2 = triangles[i + 1], i3 = triangles[i + 2];
        int a = finer.Middle(i1, i2), b = finer.Middle(i2, i3), c = finer.Middle(i3, i1);
        // Three corners and the middle, in the winding of the old triangle. A lone triangle 0, 1,
        // 2 gets the points 3, 4, 5 and becomes (0, 3, 5), (1, 4, 3), (2, 5, 4) and (3, 4, 5).
        finer.Triangle(i1, a, c), finer.Triangle(i2, b, a), finer.Triangle(i3, c, b), finer.Triangle(a, b, c);
    }
    finer.Finish(mesh);
}

void MeshHelper::Subdivide9(Mesh& mesh) {
    Refinement finer(mesh);
    auto triangles = mesh.Triangles();
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        int i1 = triangles[i], i2 = triangles[i + 1], i3 = triangles[i + 2];
        int a1 = finer.Third(i1, i2), a2 = finer.Third(i2, i1), b1 = finer.Third(i2, i3), b2 = finer.Third(i3, i2),
            c1 = finer.Third(i3, i1), c2 = finer.Third(i1, i3), d = finer.Centre(i1, i2, i3);
        // Three triangles at the corners, then six around the centre d; the index order keeps the
        // old winding.
        finer.Triangle(i1, a1, c2), finer.Triangle(i2, b1, a2), finer.Triangle(i3, c1, b2);
        finer.Triangle(d, a1, a2), finer.Triangle(d, b1, b2), finer.Triangle(d, c1, c2);
        finer.Triangle(d, c2, a1), finer.Triangle(d, a2, b1), finer.Triangle(d, b2, c1);
    }
    finer.Finish(mesh);
}

void MeshHelper::Subdivide(Mesh& mesh, int level) {
    while (level > 1) {
        for (; level % 3 == 0; level /= 3) Subdivide9(mesh);
        for (; level % 2 == 0; level /= 2) Subdivide4(mesh);
        // Here neither 2 nor 3 divides the level, so one more makes it even. Level 5 becomes 6,
        // one cut by three and one by two; 7 becomes 8, three cuts by two. Levels of 1 and less
        // change nothing.
        if (level > 3) ++level;
    }
}

// Snaps to a grid: 0.123456 and 0.123459 both become 12346 and count as one place.
MeshHelper::VertexKey::VertexKey(const Vec3& place)
    : x_(int64_t(RoundHalfToEven(place.x * Tolerance))),
      y_(int64_t(RoundHalfToEven(place.y * Tolerance))),
      z_(int64_t(RoundHalfToEven(place.z * Tolerance))) {}

size_t MeshHelper::VertexKey::Hash::operator()(const VertexKey& key) const {
    // Unsigned arithmetic lets negative coordinates and large products wrap without undefined
    // behaviour.
    uint64_t all = uint64_t(key.x_) * 7 ^ uint64_t(key.y_) * 13 ^ uint64_t(key.z_) * 27;
    return uint32_t(all) ^ uint32_t(all >> 32);
}

void MeshHelper::RecalculateNormals(Mesh& mesh, float angle) {
    auto triangles = mesh.GetTriangles(0);
    auto points = mesh.Vertices();
    float threshold = angle * 0.0174532924f;
    // A point that none of these triangles uses keeps the zero normal.
    Points faces(triangles.size() / 3), normals(points.size(), Vec3(0));
    std::unordered_map<VertexKey, VertexEntry, VertexKey::Hash> places(points.size());
    for (size_t k = 0; k < faces.size(); ++k) {
        const int32_t* corner = &triangles[k * 3];
        const Vec3& p = points[size_t(corner[0])];
        // However small it is: Normalize would take it for nothing.
        const Vec3 way = glm::cross(points[size_t(corner[1])] - p, points[size_t(corner[2])] - p);
        const float length = glm::length(way);
        // A triangle without area gets a zero normal and so adds nothing to the sums below.
        faces[k] = length > 0 ? way / length : Vec3(0);
        for (int i = 0; i < 3; ++i) places[VertexKey(points[size_t(corner[i])])].Add(corner[i], int(k));
    }
    for (auto& [place, entry] : places) {
        for (size_t i = 0; i < entry.VertexIndex.size(); ++i) {
            const Vec3& own = faces[size_t(entry.TriangleIndex[i])];
            Vec3 sum(0);
            for (size_t j = 0; j < entry.VertexIndex.size(); ++j) {
                const Vec3& other = faces[size_t(entry.TriangleIndex[j])];
                // Corners with the same index are smoothed whatever the angle. The clamp keeps
                // rounding from pushing acos out of its range, but also makes the smallest angle
                // about 0.26 degrees, so a lower threshold parts even flat neighbours that have
                // separate points.
                bool smooth = entry.VertexIndex[j] == entry.VertexIndex[i] ||
                              std::acos(std::clamp(glm::dot(own, other), -0.99999f, 0.99999f)) <= threshold;
                if (smooth) sum += other;
            }
            normals[size_t(entry.VertexIndex[i])] = Normalize(sum);
        }
    }
    mesh.SetNormals(std::move(normals));
}

static bool SamePlace(const Vec3& a, const Vec3& b) {
    return NearlyEqual(a.x, b.x) && NearlyEqual(a.y, b.y) && NearlyEqual(a.z, b.z);
}

bool MeshHelper::isVertexExist(const Points& adjacentV, const Vec3& v) {
    return std::any_of(adjacentV.begin(), adjacentV.end(), [&](const Vec3& one) { return SamePlace(one, v); });
}

MeshHelper::Indices MeshHelper::findAdjacentNeighborIndexes(const Points& v, const Indices& t, const Vec3& vertex) {
    Indices neighbours;
    Points places;
    // One flag per triangle, so that it counts once even if several copies of the vertex lead to
    // it.
    std::vector<bool> taken(t.size() / 3);
    auto add = [&](int32_t index) {
        if (isVertexExist(places, v[size_t(index)])) return;
        places.push_back(v[size_t(index)]);
        neighbours.push_back(index);
    };
    for (size_t i = 0; i < v.size(); ++i) {
        if (!SamePlace(v[i], vertex)) continue;
        for (size_t k = 0; k < taken.size(); ++k) {
            const int32_t* corner = &t[k * 3];
            int at = -1;  // the last one counts
            for (int c = 0; c < 3; ++c) {
                if (corner[c] == int32_t(i)) at = c;
            }
            if (taken[k] || at < 0) continue;
            taken[k] = true;
            // The two other corners: 1 and 2 for at 0, 0 and 2 for at 1, 0 and 1 for at 2.
            add(corner[at == 0 ? 1 : 0]);
            add(corner[at == 2 ? 1 : 2]);
        }
    }
    return neighbours;
}

MeshHelper::Points MeshHelper::findAdjacentNeighbors(const Points& v, const Indices& t, const Vec3& vertex) {
    Points neighbours;
    for (int32_t index : findAdjacentNeighborIndexes(v, t, vertex)) neighbours.push_back(v[size_t(index)]);
    return neighbours;
}

// A point without triangles stays where it is.
MeshHelper::Points MeshHelper::laplacianFilter(const Points& sv, const Indices& t) {
    Points smoothed(sv.size());
    for (size_t i = 0; i < sv.size(); ++i) {
        // Neighbours are read from sv and not from smoothed, so the order of the points does not
        // matter.
        Points neighbours = findAdjacentNeighbors(sv, t, sv[i]);
        Vec3 sum(0);
        for (const Vec3& one : neighbours) sum += one;
        smoothed[i] = neighbours.empty() ? sv[i] : sum / float(neighbours.size());
    }
    return smoothed;
}

MeshHelper::Points MeshHelper::hcFilter(const Points& sv, const Points& pv, const Indices& t, float alpha, float beta) {
    Points smoothed = laplacianFilter(sv, t), moved(sv.size());
    // How far smoothing took each point from a blend of sv and pv: alpha 1 compares with sv alone,
    // 0 with pv alone. pv needs at least as many points as sv. The next loop reads this at the
    // neighbours, so it must be complete first.
    for (size_t i = 0; i < sv.size(); ++i) moved[i] = smoothed[i] - (sv[i] * alpha + pv[i] * (1 - alpha));
    for (size_t i = 0; i < sv.size(); ++i) {
        Indices neighbours = findAdjacentNeighborIndexes(sv, t, sv[i]);
        if (neighbours.empty()) continue;
        Vec3 sum(0);
        for (int32_t index : neighbours) sum += moved[size_t(index)];
        // Takes back beta of the point's own shift and the rest from the mean shift of its
        // neighbours. With beta 0.5 and four neighbours, each of them weighs 0.125. With alpha 0
        // and beta 1 the point lands on pv again.
        smoothed[i] -= moved[i] * beta + sum * ((1 - beta) / float(neighbours.size()));
    }
    return smoothed;
}

}  // namespace Kovrel::Efa
