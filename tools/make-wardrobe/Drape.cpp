#include "make-wardrobe/Drape.h"

using namespace engine;

namespace wardrobe {

namespace {

constexpr float Turn = 6.2831853f;

Vec2 Flat(Vec3 p) {
    return {p.x, p.z};
}
Vec2 Normalize2(Vec2 v) {
    return v / std::max(1e-6f, glm::length(v));
}

// A side of a triangle, whatever points the picture makes of its ends, and how many triangles have each.
std::pair<int, int> Side(const Shape& shape, size_t triangle, size_t corner) {
    auto at = [&](size_t c) { return shape.source[size_t(shape.triangles[triangle * 3 + c % 3])]; };
    return std::minmax(at(corner), at(corner + 1));
}
std::map<std::pair<int, int>, int> Sides(const Shape& shape, const std::vector<bool>& without = {}) {
    std::map<std::pair<int, int>, int> sides;
    for (size_t t = 0; t < shape.triangles.size() / 3; ++t) {
        for (size_t c = 0; c < 3 && (without.empty() || !without[t]); ++c) ++sides[Side(shape, t, c)];
    }
    return sides;
}

// Where legs cross, step out or lift.
const char* const Steps[] = {"standing01", "standing03", "Harvey_IDunno", "Harvey_StandingFashion1",
                             "Harvey_StandingFashion3"};

}  // namespace

Drape::Drape(const Woman& her) : her_(her), hip_(her.Joint("upperleg01.L").y), knee_(her.Joint("lowerleg01.L").y) {
    const int slices = int((hip_ + 1.5f - her.Ground()) / Slice) + 1;
    std::vector<Points> cuts(static_cast<size_t>(slices));
    const auto& body = her.Data().Body();
    for (auto& face : body.faces) {
        if (face.group != 0) continue;
        for (size_t c = 0; c < 4; ++c) {
            const auto from = size_t(face.points[c]), to = size_t(face.points[(c + 1) % 4]);
            const std::string& bone = her.Bones()[size_t(her.Weights(body, from).bones[0])].name;
            if (bone.ends_with("Hand") || bone.ends_with("Forearm") || bone.ends_with("UpperArm")) continue;
            // Where the edge goes through the slices.
            const Vec3 a = her.Body()[from], b = her.Body()[to];
            for (int s = int(std::ceil((a.y - her.Ground()) / Slice)); s < slices; ++s) {
                const float y = her.Ground() + float(s) * Slice;
                if (s < 0 || y > b.y) break;
                cuts[size_t(s)].push_back(glm::mix(a, b, (y - a.y) / std::max(1e-6f, b.y - a.y)));
            }
        }
    }
    for (auto& cut : cuts) {
        Vec2 low(1e9f), high(-1e9f);
        for (Vec3 p : cut) low = glm::min(low, Flat(p)), high = glm::max(high, Flat(p));
        if (cut.empty()) low = high = Vec2(0);
        const Vec2 middle(0, (low.y + high.y) / 2);
        middles_.push_back(middle);
        // Cloth is straight where she is hollow.
        std::array<float, Around> furthest{};
        auto way = [](int d) { return Vec2(std::sin(Turn * float(d) / Around), std::cos(Turn * float(d) / Around)); };
        for (int d = 0; d < Around; ++d) {
            for (Vec3 p : cut) furthest[size_t(d)] = std::max(furthest[size_t(d)], glm::dot(Flat(p) - middle, way(d)));
        }
        auto& reach = reaches_.emplace_back();
        for (int d = 0; d < Around; ++d) {
            reach[size_t(d)] = 1e9f;
            for (int n = 0; n < Around; ++n) {
                const float facing = glm::dot(way(d), way(n));
                if (facing > .01f) reach[size_t(d)] = std::min(reach[size_t(d)], furthest[size_t(n)] / facing);
            }
        }
    }
    std::set<int> legs;
    for (auto& face : body.faces) {
        for (int point : face.points) {
            const std::string& bone = her.Bones()[size_t(her.BodyWeights()[size_t(point)].bones[0])].name;
            if (face.group == 0 && (bone.ends_with("Thigh") || bone.ends_with("Calf") || bone.ends_with("Pelvis") ||
                                    bone.ends_with("Spine")))
                legs.insert(point);
        }
    }
    for (const char* name : Steps) {
        Step& step = steps_.emplace_back(Step{her.Bend(her.Data().PoseOf(name)), {}});
        for (int i : legs) step.legs.push_back(step.bent(her.Body()[size_t(i)], her.BodyWeights()[size_t(i)]));
    }
}

Vec2 Drape::Middle(float y) const {
    const float at = std::clamp((y - her_.Ground()) / Slice, 0.f, float(middles_.size()) - 1.01f);
    return glm::mix(middles_[size_t(at)], middles_[size_t(at) + 1], at - std::floor(at));
}

float Drape::Reach(float y, float angle) const {
    const float at = std::clamp((y - her_.Ground()) / Slice, 0.f, float(reaches_.size()) - 1.01f);
    const float way = (angle / Turn - std::floor(angle / Turn)) * Around;
    const size_t low = size_t(way) % Around, next = (low + 1) % Around;
    auto on = [&](size_t slice) {
        return glm::mix(reaches_[slice][low], reaches_[slice][next], way - std::floor(way));
    };
    return glm::mix(on(size_t(at)), on(size_t(at) + 1), at - std::floor(at));
}

void Drape::Hang(Shape& shape, float distance, float over) const {
    Unline(shape);
    std::map<int, float> moved;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        Vec3& p = shape.points[i];
        const Vec2 middle = Middle(p.y), off = Flat(p) - middle;
        const float r = glm::length(off), least = Reach(p.y, std::atan2(off.x, off.y)) + distance;
        if (r >= least || r < .01f || p.y > hip_ + .6f) continue;
        // What lies below another layer stays below it.
        const Vec2 out = middle + off * glm::mix(1.f, (.9f * least + .1f * r) / r, Soft(hip_ + .6f, hip_ - .2f, p.y));
        moved[shape.source[i]] = glm::length(out - Flat(p));
        p.x = out.x, p.z = out.y;
    }
    // The sources were fitted to each thigh, so between these they sink in.
    for (size_t i = 0; i < shape.points.size(); ++i) {
        const Vec3 p = shape.points[i];
        float& most = moved[shape.source[i]];
        most = std::max(most, Soft(.75f, .4f, std::abs(p.x)) * Soft(hip_ - .6f, hip_ - 1.2f, p.y));
    }
    Smooth(shape, moved);
    Even(shape);
    Follow(shape);
    Widen(shape);
    for (Vec3& p : shape.points) {
        const Vec2 off = Normalize2(Flat(p) - Middle(p.y)) * over * Soft(hip_ + 1.2f, hip_ - .4f, p.y);
        p.x += off.x, p.z += off.y;
    }
    Finish(shape);
}

// Creases that were drawn out of a hollow lie flat.
void Drape::Smooth(Shape& shape, std::map<int, float>& moved) {
    std::map<int, Vec3> places;
    for (size_t i = 0; i < shape.points.size(); ++i) places[shape.source[i]] = shape.points[i];
    // Points on an edge stay on it.
    const auto sides = Sides(shape);
    std::set<int> edge;
    for (auto& [side, faces] : sides) {
        if (faces == 1) edge.insert({side.first, side.second});
    }
    for (int round = 0; round < 20; ++round) {
        std::map<int, std::pair<Vec3, float>> around;
        for (auto& [side, faces] : sides) {
            for (auto [at, next] : {side, std::pair(side.second, side.first)}) {
                if (faces != 1 && edge.contains(at)) continue;
                auto& [sum, count] = around[at];
                sum += places[next], ++count;
            }
        }
        for (auto& [point, one] : around)
            places[point] = glm::mix(places[point], one.first / one.second, .7f * Clamp01(moved[point] / .2f));
    }
    for (size_t i = 0; i < shape.points.size(); ++i) shape.points[i] = places[shape.source[i]];
}

// The lower edge runs level or slopes in one way, whatever the legs below it do. A slit stays one.
void Drape::Even(Shape& shape) const {
    auto direction = [&](Vec3 p) {
        const Vec2 off = Flat(p) - Middle(p.y);
        return (std::atan2(off.x, off.y) / Turn + 1) * Around;
    };
    auto lowest = [&](int fine) {
        std::vector<float> hem(size_t(Around * fine), 1e9f);
        for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
            for (size_t c = 0; c < 3; ++c) {
                const Vec3 from = shape.points[size_t(shape.triangles[t + c])],
                           to = shape.points[size_t(shape.triangles[t + (c + 1) % 3])];
                for (int k = 0; k < 8 * fine; ++k) {
                    const Vec3 p = glm::mix(from, to, float(k) / float(8 * fine));
                    float& low = hem[size_t(direction(p) * float(fine)) % hem.size()];
                    low = std::min(low, p.y);
                }
            }
        }
        return hem;
    };
    constexpr float Slit = .6f;
    const auto hem = lowest(1);
    std::array<float, Around> cloth, lift;
    std::copy(hem.begin(), hem.end(), cloth.begin());
    float mean = 0, front = 0, left = 0;
    auto level = [&](float way) {
        const float a = Turn * way / Around;
        return mean + front * std::cos(a) + left * std::sin(a);
    };
    for (int round = 0; round < 12; ++round) {
        const auto before = cloth;
        mean = front = left = 0;
        for (int d = 0; d < Around; ++d) {
            const float a = Turn * (float(d) + .5f) / Around, y = before[size_t(d)] / Around;
            mean += y, front += 2 * y * std::cos(a), left += 2 * y * std::sin(a);
        }
        for (int d = 0; d < Around; ++d) {
            lift[size_t(d)] = level(float(d) + .5f) - hem[size_t(d)];
            cloth[size_t(d)] = std::abs(lift[size_t(d)]) > Slit ? level(float(d) + .5f) : hem[size_t(d)];
        }
    }
    for (Vec3& p : shape.points) {
        const float way = direction(p) + Around - .5f;
        const size_t d = size_t(direction(p)) % Around, low = size_t(way) % Around, next = (low + 1) % Around;
        if (std::abs(lift[d]) >= Slit) continue;
        const bool both = std::max(std::abs(lift[low]), std::abs(lift[next])) < Slit;
        const float by = both ? glm::mix(lift[low], lift[next], way - std::floor(way)) : lift[d];
        p.y += by * Soft(hem[d] + 1.6f, hem[d], p.y);
    }
    // What is still ragged is cut off.
    constexpr int Fine = 6;
    const auto edge = lowest(Fine);
    std::vector<float> teeth;
    for (size_t i = 0; i < edge.size(); ++i) {
        const float up = edge[i] - level((float(i) + .5f) / Fine);
        if (std::abs(up) < .3f) teeth.push_back(up);
    }
    if (teeth.empty()) return;
    std::sort(teeth.begin(), teeth.end());
    const float most = teeth[teeth.size() * 98 / 100];
    Cut(shape, [&](Vec3 p) { return p.y - level(direction(p)) - most; });
}

// Only what lies above 0 stays.
void Drape::Cut(Shape& shape, const std::function<float(Vec3)>& above) {
    std::vector<float> heights;
    for (Vec3 p : shape.points) heights.push_back(above(p));
    int sources = *std::max_element(shape.source.begin(), shape.source.end());
    std::map<std::pair<int, int>, int> points, places;  // on the sides that are cut
    auto between = [&](int a, int b) {
        auto [at, fresh] = points.emplace(std::minmax(a, b), int(shape.points.size()));
        if (!fresh) return at->second;
        const size_t from = size_t(at->first.first), to = size_t(at->first.second);
        const float t = heights[from] / (heights[from] - heights[to]);
        auto [place, first] = places.emplace(std::minmax(shape.source[from], shape.source[to]), sources + 1);
        if (first) ++sources;
        shape.points.push_back(glm::mix(shape.points[from], shape.points[to], t));
        shape.normals.push_back(Normalize(glm::mix(shape.normals[from], shape.normals[to], t)));
        shape.uvs.push_back(glm::mix(shape.uvs[from], shape.uvs[to], t));
        shape.weights.push_back(shape.weights[t < .5f ? from : to]);
        shape.source.push_back(place->second);
        return at->second;
    };
    std::vector<int> kept;
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        std::vector<int> left;
        for (size_t c = 0; c < 3; ++c) {
            const int from = shape.triangles[t + c], to = shape.triangles[t + (c + 1) % 3];
            const bool in = heights[size_t(from)] >= 0;
            if (in) left.push_back(from);
            if (in != (heights[size_t(to)] >= 0)) left.push_back(between(from, to));
        }
        for (size_t c = 2; c < left.size(); ++c) kept.insert(kept.end(), {left[0], left[c - 1], left[c]});
    }
    shape.triangles = std::move(kept);
}

// Hems are folded in and some skirts are lined: seen from outside that only shines through.
void Drape::Unline(Shape& shape) const {
    struct Cloth {
        Vec3 a, u, v;
        float out, down;
        bool tight;
    };
    std::vector<Cloth> cloths;
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        auto at = [&](size_t c) { return shape.points[size_t(shape.triangles[t + c])]; };
        const Vec3 a = at(0), u = at(1) - a, v = at(2) - a, mean = a + (u + v) / 3.f;
        const Vec2 off = Flat(mean) - Middle(mean.y);
        const Vec3 normal = Normalize(glm::cross(u, v) * 1e3f);
        cloths.push_back({a, u, v, glm::dot(Flat(normal), Normalize2(off)), -normal.y,
                          mean.y < hip_ + 1 && glm::length(off) < Reach(mean.y, std::atan2(off.x, off.y)) + .5f});
    }
    auto covered = [&](const Cloth& inner) {
        const Vec3 from = inner.a + (inner.u + inner.v) / 3.f;
        const Vec2 off = glm::normalize(Flat(from) - Middle(from.y));
        const Vec3 way(off.x, 0, off.y);
        return std::any_of(cloths.begin(), cloths.end(), [&](const Cloth& outer) {
            if (outer.out < .2f || std::min({0.f, outer.u.y, outer.v.y}) + outer.a.y > from.y ||
                std::max({0.f, outer.u.y, outer.v.y}) + outer.a.y < from.y)
                return false;
            const Vec3 across = glm::cross(way, outer.v), to = from - outer.a, round = glm::cross(to, outer.u);
            const float size = glm::dot(outer.u, across);
            if (std::abs(size) < 1e-9f) return false;
            const float s = glm::dot(to, across) / size, w = glm::dot(way, round) / size;
            const float far = glm::dot(outer.v, round) / size;
            return s >= 0 && w >= 0 && s + w <= 1 && far > -.02f && far < .3f;
        });
    };
    std::vector<bool> gone(cloths.size());
    for (size_t t = 0; t < cloths.size(); ++t) gone[t] = cloths[t].tight && cloths[t].out < -.2f && covered(cloths[t]);
    // What is left of the fold looks down from the edge.
    for (int round = 0; round < 2; ++round) {
        const auto sides = Sides(shape, gone);
        for (size_t t = 0; t < cloths.size(); ++t) {
            bool edge = false;
            for (size_t c = 0; c < 3 && !gone[t]; ++c) edge |= sides.at(Side(shape, t, c)) == 1;
            if (edge && cloths[t].tight && cloths[t].a.y < hip_ - .5f && cloths[t].down > .7f && cloths[t].out < .3f)
                gone[t] = true;
        }
    }
    std::vector<int> kept;
    for (size_t t = 0; t < cloths.size(); ++t) {
        if (!gone[t]) kept.insert(kept.end(), &shape.triangles[t * 3], &shape.triangles[t * 3] + 3);
    }
    shape.triangles = std::move(kept);
}

// One side goes softly over into the other. Where the cloth is tight the band is as narrow as the gap between the legs:
// so it stays before a leg that comes forward.
void Drape::Follow(Shape& shape) const {
    const auto& bones = her_.Bones();
    auto find = [&](const char* name) {
        return int(std::find_if(bones.begin(), bones.end(), [&](auto& one) { return one.name == name; }) -
                   bones.begin());
    };
    const int thighs[] = {find("Bip01 L Thigh"), find("Bip01 R Thigh")};
    const int calves[] = {find("Bip01 L Calf"), find("Bip01 R Calf")};
    // What ends at the knee goes with the thighs alone.
    float hem = knee_;
    for (Vec3 p : shape.points) hem = std::min(hem, p.y);
    const float bend = hem > knee_ - .5f ? knee_ - .5f : knee_;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        const Vec3 p = shape.points[i];
        const Vec2 off = Flat(p) - Middle(p.y);
        const float free = std::max(0.f, glm::length(off) - Reach(p.y, std::atan2(off.x, off.y)) - .2f);
        const float hangs = Soft(hip_ + .5f, hip_ - .9f, p.y),
                    band = .5f + .35f * Soft(hip_ - .5f, hip_ - 2, p.y) + free, left = Soft(-band, band, p.x);
        const float below = Soft(bend + .6f, bend - .6f, p.y);
        std::map<int, float> shares;
        for (int side = 0; side < 2; ++side) {
            const float share = hangs * (side == 0 ? left : 1 - left);
            shares[thighs[side]] += share * (1 - below);
            shares[calves[side]] += share * below;
        }
        for (size_t k = 0; k < 4; ++k) shares[shape.weights[i].bones[k]] += (1 - hangs) * shape.weights[i].weights[k];
        shape.weights[i] = Strongest(shares);
    }
}

// Only what is left of the cloth, with normals of its own.
void Drape::Finish(Shape& shape) {
    std::map<int, Vec3> normals;
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        auto at = [&](size_t c) { return size_t(shape.triangles[t + c]); };
        const Vec3 a = shape.points[at(0)], normal = glm::cross(shape.points[at(1)] - a, shape.points[at(2)] - a);
        for (size_t c = 0; c < 3; ++c) normals[shape.source[at(c)]] += normal;
    }
    Shape kept;
    std::vector<int> place(shape.points.size(), -1);
    for (int corner : shape.triangles) {
        const auto i = size_t(corner);
        if (place[i] < 0) {
            place[i] = int(kept.points.size());
            kept.points.push_back(shape.points[i]);
            kept.normals.push_back(Normalize(normals[shape.source[i]] * 1e3f));
            kept.uvs.push_back(shape.uvs[i]);
            kept.weights.push_back(shape.weights[i]);
            kept.source.push_back(shape.source[i]);
        }
        kept.triangles.push_back(place[i]);
    }
    shape = std::move(kept);
}

// A leg that would come through gets room, as far as the skirt still looks like itself when she stands.
void Drape::Widen(Shape& shape) const {
    constexpr float Most = .27f, Near = .22f, Off = .05f;
    const float top = hip_ + .9f;
    std::vector<std::array<float, Around>> room(reaches_.size());
    auto cell = [&](Vec3 p) {
        const Vec2 off = Flat(p) - Middle(p.y);
        const float slice = std::clamp((p.y - her_.Ground()) / Slice, 0.f, float(room.size()) - 1.01f);
        return Vec2(slice, (std::atan2(off.x, off.y) / Turn + 1) * Around);
    };
    for (auto& step : steps_) {
        for (size_t i = 0; i < shape.points.size(); ++i) {
            const Vec3 p = shape.points[i];
            if (p.y > top) continue;
            const Vec2 off = Normalize2(Flat(p) - Middle(p.y)), at = cell(p);
            const Vec3 bent = step.bent(p, shape.weights[i]);
            const Vec3 out = Normalize((step.bent(p + Vec3(off.x, 0, off.y), shape.weights[i]) - bent) * 1e3f);
            float& wanted = room[size_t(at.x)][size_t(at.y) % Around];
            for (Vec3 leg : step.legs) {
                const Vec3 to = leg - bent;
                const float far = glm::dot(to, out) + Off;
                if (far > wanted && far < .5f && glm::dot(to, to) - far * far < Near * Near) wanted = far;
            }
        }
    }
    // Softly over into what has room enough.
    for (int round = 0; round < 12; ++round) {
        auto before = room;
        for (size_t s = 1; s + 1 < room.size(); ++s) {
            for (size_t d = 0; d < Around; ++d) {
                const float around = (before[s - 1][d] + before[s + 1][d] + before[s][(d + 1) % Around] +
                                      before[s][(d + Around - 1) % Around]) /
                                     4;
                room[s][d] = round < 6 ? std::max(before[s][d], around) : (before[s][d] + around) / 2;
            }
        }
    }
    for (Vec3& p : shape.points) {
        const Vec2 at = cell(p);
        const size_t s = size_t(at.x), d = size_t(at.y) % Around, next = (d + 1) % Around;
        const Vec2 part = at - glm::floor(at);
        const float here = glm::mix(glm::mix(room[s][d], room[s][next], part.y),
                                    glm::mix(room[s + 1][d], room[s + 1][next], part.y), part.x);
        const Vec2 off = Normalize2(Flat(p) - Middle(p.y)) * std::min(Most * Soft(hip_ + .9f, hip_ - .1f, p.y), here);
        p.x += off.x, p.z += off.y;
    }
}

}  // namespace wardrobe
