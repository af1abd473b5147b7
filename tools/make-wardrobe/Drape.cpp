#include "make-wardrobe/Drape.h"

#include <numeric>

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

// A side of a triangle, whatever points the picture makes of its ends.
std::pair<int, int> Side(const Shape& shape, size_t triangle, size_t corner) {
    auto at = [&](size_t c) { return shape.source[size_t(shape.triangles[triangle * 3 + c % 3])]; };
    return std::minmax(at(corner), at(corner + 1));
}
// All that she can stand in; the first ones cross, lift or spread the legs.
const char* const Steps[] = {"standing01",
                             "standing03",
                             "Harvey_IDunno",
                             "Harvey_StandingFashion1",
                             "Harvey_StandingFashion3",
                             "Harvey_StandingFashion2",
                             "Harvey_FashionCloseup2",
                             "standing02",
                             "standing04",
                             "standing05",
                             "akimbo01",
                             "Harvey_FashionCloseup1",
                             "Harvey_selfie1"};
constexpr size_t Wide = 7;

}  // namespace

std::map<std::pair<int, int>, int> Sides(const Shape& shape, const std::vector<bool>& without) {
    std::map<std::pair<int, int>, int> sides;
    for (size_t t = 0; t < shape.triangles.size() / 3; ++t) {
        for (size_t c = 0; c < 3 && (without.empty() || !without[t]); ++c) ++sides[Side(shape, t, c)];
    }
    return sides;
}

Outline::Outline(const Woman& her, const Points& points) : from_(her.Ground() - 1) {
    const int slices = int((her.Joint("upperleg01.L").y + 1.5f - from_) / Slice) + 1;
    std::vector<Points> cuts(static_cast<size_t>(slices));
    for (auto& face : her.Data().Body().faces) {
        if (face.group != 0) continue;
        for (size_t c = 0; c < 4; ++c) {
            const auto from = size_t(face.points[c]), to = size_t(face.points[(c + 1) % 4]);
            if (her.OfArm(from) > .5f) continue;
            // Where the edge goes through the slices.
            const Vec3 a = points[from], b = points[to];
            for (int s = std::max(0, int(std::ceil((a.y - from_) / Slice))); s < slices; ++s) {
                const float y = from_ + float(s) * Slice;
                if (y > b.y) break;
                cuts[size_t(s)].push_back(glm::mix(a, b, (y - a.y) / std::max(1e-6f, b.y - a.y)));
            }
        }
    }
    for (auto& cut : cuts) {
        Vec2 low(1e9f), high(-1e9f);
        for (Vec3 p : cut) low = glm::min(low, Flat(p)), high = glm::max(high, Flat(p));
        if (cut.empty()) low = high = middles_.empty() ? Vec2(0) : middles_.back();
        const Vec2 middle = (low + high) * .5f;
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
}

Vec2 Outline::Middle(float y) const {
    const float at = std::clamp((y - from_) / Slice, 0.f, float(middles_.size()) - 1.01f);
    return glm::mix(middles_[size_t(at)], middles_[size_t(at) + 1], at - std::floor(at));
}

float Outline::Reach(float y, float angle) const {
    const float at = std::clamp((y - from_) / Slice, 0.f, float(reaches_.size()) - 1.01f);
    const float way = (angle / Turn - std::floor(angle / Turn)) * Around;
    const size_t low = size_t(way) % Around, next = (low + 1) % Around;
    auto on = [&](size_t slice) {
        return glm::mix(reaches_[slice][low], reaches_[slice][next], way - std::floor(way));
    };
    return glm::mix(on(size_t(at)), on(size_t(at) + 1), at - std::floor(at));
}

Drape::Drape(const Woman& her)
    : her_(her), hip_(her.Joint("upperleg01.L").y), knee_(her.Joint("lowerleg01.L").y), rest_(her, her.Body()) {
    const auto& bones = her.Bones();
    const char* const names[] = {"Bip01 Pelvis", "Bip01 L Thigh", "Bip01 R Thigh", "Bip01 L Calf", "Bip01 R Calf"};
    for (size_t i = 0; i < bones_.size(); ++i) bones_[i] = int(her.Find(names[i]));
    std::set<int> legs;
    for (auto& face : her.Data().Body().faces) {
        for (int point : face.points) {
            const std::string& bone = bones[size_t(her.BodyWeights()[size_t(point)].bones[0])].name;
            if (face.group == 0 && (bone.ends_with("Thigh") || bone.ends_with("Calf") || bone.ends_with("Pelvis") ||
                                    bone.ends_with("Spine")))
                legs.insert(point);
        }
    }
    for (const char* name : Steps) {
        const Woman::Bent bent = her.Bend(her.Data().PoseOf(name));
        Points body, near;
        for (size_t i = 0; i < her.Body().size(); ++i) body.push_back(bent(her.Body()[i], her.BodyWeights()[i]));
        for (int i : legs) {
            const auto at = size_t(i);
            const float boot = .12f * Soft(knee_ + .3f, knee_ - .3f, her.Body()[at].y);
            near.push_back(bent(her.Body()[at] + her.Normals()[at] * boot, her.BodyWeights()[at]));
        }
        std::ranges::sort(near, {}, &Vec3::y);
        steps_.push_back({bent, near, Outline(her, body)});
    }
}

void Drape::Hang(Shape& shape, float distance, float over) const {
    Unline(shape);
    std::map<int, float> moved;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        Vec3& p = shape.points[i];
        const Vec2 middle = rest_.Middle(p.y), off = Flat(p) - middle;
        const float r = glm::length(off), least = rest_.Reach(p.y, std::atan2(off.x, off.y)) + distance;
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
        // What belongs there can also stand out, as a fin over her seat. The middle of a coat has buttons.
        const Vec2 off = Flat(p) - rest_.Middle(p.y);
        const float out = glm::length(off) - rest_.Reach(p.y, std::atan2(off.x, off.y)) - distance;
        if (over == 0 && p.y < hip_ + 1) most = std::max(most, Soft(.15f, .1f, std::abs(p.x)) * Soft(.05f, .15f, out));
    }
    Smooth(shape, moved);
    Even(shape);
    if (over == 0) Finish(shape);  // what was cut off has no say in how the rest moves; it holds the fronts of a coat
    Settle(shape, over > 0 ? .15f : 0);
    for (Vec3& p : shape.points) {
        const Vec2 off = Normalize2(Flat(p) - rest_.Middle(p.y)) * over * Soft(hip_ + 1.2f, hip_ - .4f, p.y);
        p.x += off.x, p.z += off.y;
    }
    Finish(shape);
}

void Drape::Cover(Shape& shape, float distance) const {
    for (Vec3& p : shape.points) {
        const Vec2 middle = rest_.Middle(p.y), off = Flat(p) - middle;
        const float r = glm::length(off), least = rest_.Reach(p.y, std::atan2(off.x, off.y)) + distance;
        if (r >= least || r < .01f) continue;
        const Vec2 out = middle + off * glm::mix(1.f, least / r, Soft(hip_ + 1.4f, hip_ + .8f, p.y));
        p.x = out.x, p.z = out.y;
    }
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
        for (auto& [point, one] : around) {
            // There and back again: corners would shrink.
            const float part = !edge.contains(point) ? .7f : round % 2 == 0 ? .5f : -.53f;
            places[point] = glm::mix(places[point], one.first / one.second, part * Clamp01(moved[point] / .2f));
        }
    }
    for (size_t i = 0; i < shape.points.size(); ++i) shape.points[i] = places[shape.source[i]];
}

// The lower edge runs level or slopes in one way, whatever the legs below it do. A slit stays one.
void Drape::Even(Shape& shape) const {
    auto direction = [&](Vec3 p) {
        const Vec2 off = Flat(p) - rest_.Middle(p.y);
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
    // What is still ragged is cut off, and the last of the fold with it: it would hang out like teeth.
    constexpr float Fold = .12f;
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
    std::vector<float> heights;
    for (Vec3 p : shape.points) heights.push_back(p.y - level(direction(p)) - most - Fold);
    Cut(shape, heights);
}

// Only what lies above 0 stays.
void Drape::Cut(Shape& shape, std::vector<float> heights) {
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
        const Vec2 off = Flat(mean) - rest_.Middle(mean.y);
        const Vec3 normal = Normalize(glm::cross(u, v) * 1e3f);
        cloths.push_back({a, u, v, glm::dot(Flat(normal), Normalize2(off)), -normal.y,
                          mean.y < hip_ + 1 && glm::length(off) < rest_.Reach(mean.y, std::atan2(off.x, off.y)) + .5f});
    }
    auto covered = [&](const Cloth& inner) {
        const Vec3 from = inner.a + (inner.u + inner.v) / 3.f;
        const Vec2 off = glm::normalize(Flat(from) - rest_.Middle(from.y));
        const Vec3 way(off.x, 0, off.y);
        return std::any_of(cloths.begin(), cloths.end(), [&](const Cloth& outer) {
            if (outer.out < .2f || std::min({0.f, outer.u.y, outer.v.y}) + outer.a.y > from.y ||
                std::max({0.f, outer.u.y, outer.v.y}) + outer.a.y < from.y)
                return false;
            const auto far = Meet(from, way, outer.a, outer.u, outer.v);
            return far && *far > -.02f && *far < .3f;
        });
    };
    std::vector<bool> gone(cloths.size());
    for (size_t t = 0; t < cloths.size(); ++t) gone[t] = cloths[t].tight && cloths[t].out < -.2f && covered(cloths[t]);
    // One among what stays is a crease: without it there would be a hole.
    const auto stays = Sides(shape, gone);
    for (size_t t = 0; t < cloths.size(); ++t)
        gone[t] = gone[t] && !(stays.contains(Side(shape, t, 0)) && stays.contains(Side(shape, t, 1)) &&
                               stays.contains(Side(shape, t, 2)));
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

// One side goes softly over into the other: so the hem stays level.
void Drape::Follow(Shape& shape) const {
    // What ends at the knee goes with the thighs alone.
    float hem = knee_;
    for (Vec3 p : shape.points) hem = std::min(hem, p.y);
    const float bend = hem > knee_ - .5f ? knee_ - .5f : knee_;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        const Vec3 p = shape.points[i];
        const Vec2 off = Flat(p) - rest_.Middle(p.y);
        const float free = std::max(0.f, glm::length(off) - rest_.Reach(p.y, std::atan2(off.x, off.y)) - .2f);
        const float hangs = Soft(hip_ + .5f, hip_ - .9f, p.y), low = Soft(hip_ - .5f, hip_ - 2, p.y);
        const float band = 1.3f + .7f * low + free, left = Soft(-band, band, p.x);
        const float below = Soft(bend + .6f, bend - .6f, p.y);
        std::map<int, float> shares;
        for (size_t side = 0; side < 2; ++side) {
            const float share = hangs * (side == 0 ? left : 1 - left);
            shares[bones_[1 + side]] += share * (1 - below);
            shares[bones_[3 + side]] += share * below;
        }
        for (size_t k = 0; k < 4; ++k) shares[shape.weights[i].bones[k]] += (1 - hangs) * shape.weights[i].weights[k];
        shape.weights[i] = Strongest(shares);
    }
}

Drape::Net::Net(const Shape& shape) {
    std::map<int, size_t> known;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        auto [at, fresh] = known.emplace(shape.source[i], first.size());
        if (fresh) first.push_back(i);
        knot.push_back(at->second);
    }
    near.resize(first.size());
    for (auto& [side, _] : Sides(shape)) {
        const size_t a = known.at(side.first), b = known.at(side.second);
        near[a].push_back(b), near[b].push_back(a);
    }
}

void Drape::Net::Average(std::vector<Shares>& shares, int rounds, const std::function<bool(size_t)>& free) const {
    for (int round = 0; round < rounds; ++round) {
        const auto before = shares;
        for (size_t i = 0; i < shares.size(); ++i) {
            for (size_t b = 0; b < shares[i].size() && !near[i].empty() && free(i); ++b) {
                float sum = 0;
                for (size_t n : near[i]) sum += before[n][b];
                shares[i][b] = .5f * before[i][b] + .5f * sum / float(near[i].size());
            }
        }
    }
}

// Where a leg still comes through, the cloth goes along with it.
void Drape::Yield(Shape& shape, bool wide, float below) const {
    const float reach = wide ? 2.5f : 1;
    const int smooth = wide ? 18 : 1;
    const Net net(shape);
    const auto& first = net.first;
    std::vector<Shares> shares;
    for (size_t i : first) {
        Shares& own = shares.emplace_back();
        for (size_t k = 0; k < 4; ++k) {
            for (size_t b = 0; b < bones_.size(); ++b)
                own[b] += shape.weights[i].bones[k] == bones_[b] ? shape.weights[i].weights[k] : 0;
        }
    }
    auto free = [&](Vec3 p) { return Soft(hip_ - .4f, hip_ - 1.6f, p.y); };
    constexpr int Rounds = 10;
    for (int round = 0; round < Rounds; ++round) {
        for (size_t i = 0; i < first.size(); ++i) {
            const Vec3 p = shape.points[first[i]];
            if (free(p) == 0) continue;
            std::vector<Wish> wishes;
            const BoneWeight weight = shape.weights[first[i]];
            for (size_t s = 0; s < Wide; ++s) {
                const Leg leg = Through(steps_[s], p, weight, reach, below);
                wishes.push_back(Wished(steps_[s], p, leg.cloth + leg.out * leg.far, leg.far > 0 ? 16.f : 1.f, bones_));
            }
            const Shares before = shares[i];
            const Shares now = Granted(wishes, before, before, .05f);
            for (size_t b = 0; b < now.size(); ++b) shares[i][b] = glm::mix(before[b], now[b], free(p));
        }
        net.Average(shares, smooth + (round + 1 == Rounds), [&](size_t i) { return free(shape.points[first[i]]) > 0; });
        // The hem of a coat runs softly from one leg to the other.
        if (below > 0) net.Average(shares, 18, [&](size_t i) { return shape.points[first[i]].y < knee_ + 1; });
        for (size_t i = 0; i < first.size() && wide; ++i) Raise(shares[i], shape.points[first[i]].y);
        for (size_t i = 0; i < shape.points.size(); ++i) {
            if (free(shape.points[i]) == 0) continue;
            std::map<int, float> own;
            const Shares& now = shares[net.knot[i]];
            for (size_t b = 0; b < bones_.size(); ++b) own[bones_[b]] = now[b];
            shape.weights[i] = Strongest(own);
        }
    }
}

// Where cloth lies on cloth both move as one, or the lower one comes through: the fronts of a coat, hems.
void Drape::MoveAsOne(Shape& shape, float below) {
    constexpr float Near = .35f;
    const auto before = shape.weights;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        if (shape.points[i].y > below) continue;
        std::map<int, float> shares;
        for (size_t k = 0; k < shape.points.size(); ++k) {
            const Vec3 off = shape.points[k] - shape.points[i];
            const float near = 1 - glm::dot(off, off) / (Near * Near);
            for (size_t b = 0; b < 4 && near > 0; ++b) shares[before[k].bones[b]] += near * before[k].weights[b];
        }
        shape.weights[i] = Strongest(shares);
    }
}

// The hem of a tight skirt stays as level as it can without letting a leg through.
void Drape::Settle(Shape& shape, float below) const {
    const auto shares = Settled(shape, false);
    Follow(shape);
    Blend(shape, shares, [&](Vec3 p) { return .7f * Soft(hip_ + .5f, hip_ - .5f, p.y); });
    Yield(shape, false, below);
    MoveAsOne(shape, hip_ - 1.1f);
    for (int round = 0; round < 3; ++round)
        Widen(
            shape,
            {.most = .2f, .rounds = 12, .kept = .9f, .reach = .5f, .from = .35f, .below = below + .03f * float(round)});
}

void Drape::SmoothArmpits(Shape& shape) const {
    const Vec3 pit = her_.Joint("upperarm01.L") + Vec3(-.1f, -.5f, .2f);
    std::map<int, float> creased;
    for (size_t i = 0; i < shape.points.size(); ++i) {
        const Vec3 p = shape.points[i], left(std::abs(p.x), p.y, p.z);
        creased[shape.source[i]] = .05f * Soft(.9f, .4f, glm::length(left - pit));
    }
    Smooth(shape, creased);
}

// At a raised shoulder thick cloth would sink into what is worn below it.
void Drape::LiftShoulders(Shape& shape, bool sleeves) const {
    constexpr float Near = 1.3f;
    const Net net(shape);
    for (const std::string side : {"L", "R"}) {
        const Limbs bones = {int(her_.Find("Bip01 Spine1")), int(her_.Find("Bip01 Spine2")),
                             int(her_.Find("Bip01 " + side + " Clavicle")),
                             int(her_.Find("Bip01 " + side + " UpperArm")),
                             int(her_.Find("Bip01 " + side + " Forearm"))};
        const Vec3 shoulder = her_.Joint("upperarm01." + side);
        std::vector<size_t> skin;
        for (size_t i = 0; i < her_.Body().size(); ++i) {
            if (glm::length(her_.Body()[i] - shoulder) < 2 && her_.Normals()[i] != Vec3(0)) skin.push_back(i);
        }
        std::vector<Shares> shares;
        for (size_t i : net.first) {
            const Vec3 p = shape.points[i];
            Shares& own = shares.emplace_back();
            for (size_t k = 0; k < 4; ++k) {
                for (size_t b = 0; b < bones.size(); ++b)
                    own[b] += shape.weights[i].bones[k] == bones[b] ? shape.weights[i].weights[k] : 0;
            }
            if (glm::length(p - shoulder) > Near) continue;
            own[1] += 1 - std::accumulate(own.begin(), own.end(), 0.f);  // the neck's
            const size_t at =
                *std::ranges::min_element(skin, {}, [&](size_t s) { return glm::length(her_.Body()[s] - p); });
            const Vec3 on = her_.Body()[at], off = p - on;
            std::vector<Wish> wishes;
            for (auto& step : steps_) {
                const BoneWeight& weight = her_.BodyWeights()[at];
                const Vec3 from = step.bent(on, weight),
                           way = Normalize((step.bent(on + off * .01f, weight) - from) * 1e5f);
                const float lacks = glm::length(off) - glm::dot(step.bent(p, shape.weights[i]) - from, way);
                wishes.push_back(
                    Wished(step, p, from + way * (glm::length(off) + .05f), 1 + 40 * Soft(.02f, .12f, lacks), bones));
            }
            own = Granted(wishes, own, own, .05f);
            // Below her arm an armhole stays at her side.
            const float held = sleeves ? 0 : Soft(shoulder.y - .2f, shoulder.y - .6f, p.y);
            own[1] += held * (own[3] + own[4]);
            own[3] *= 1 - held, own[4] *= 1 - held;
        }
        net.Average(shares, 1, [&](size_t i) { return glm::length(shape.points[net.first[i]] - shoulder) < Near; });
        for (size_t i = 0; i < shape.points.size(); ++i) {
            const float part = Soft(Near, Near - .3f, glm::length(shape.points[i] - shoulder));
            std::map<int, float> all;
            for (size_t k = 0; k < 4; ++k) all[shape.weights[i].bones[k]] += (1 - part) * shape.weights[i].weights[k];
            for (size_t b = 0; b < bones.size(); ++b) all[bones[b]] += part * shares[net.knot[i]][b];
            if (part > 0) shape.weights[i] = Strongest(all);
        }
    }
}

Drape::Wish Drape::Wished(const Step& step, Vec3 p, Vec3 to, float weight, const Limbs& bones) const {
    Wish wish{to, weight, {}};
    for (size_t b = 0; b < bones.size(); ++b) {
        const auto bone = size_t(bones[b]);
        wish.by[b] = step.bent.to[bone] + step.bent.turns[bone] * (p - step.bent.from[bone]);
    }
    return wish;
}

// Shares go from one bone to another as long as that brings the point nearer.
Drape::Shares Drape::Granted(const std::vector<Wish>& wishes, Shares own, const Shares& liked, float pull) {
    for (int round = 0; round < 60; ++round) {
        for (size_t a = 0; a < own.size(); ++a) {
            for (size_t b = a + 1; b < own.size(); ++b) {
                float gain = pull * (liked[a] - own[a] - liked[b] + own[b]), size = 2 * pull;
                for (auto& wish : wishes) {
                    Vec3 lacks = wish.to;
                    for (size_t k = 0; k < own.size(); ++k) lacks -= own[k] * wish.by[k];
                    const Vec3 way = wish.by[a] - wish.by[b];
                    gain += wish.weight * glm::dot(lacks, way), size += wish.weight * glm::dot(way, way);
                }
                const float share = std::clamp(gain / size, -own[a], own[b]);
                own[a] += share, own[b] -= share;
            }
        }
    }
    return own;
}

void Drape::Raise(Shares& shares, float y) const {
    const float most = Soft(knee_ + 2.4f, knee_ - .6f, y), calves = shares[3] + shares[4];
    const float kept = calves > most ? most / calves : 1;
    for (size_t thigh : {1, 2}) {
        shares[thigh] += (1 - kept) * shares[thigh + 2];
        shares[thigh + 2] *= kept;
    }
}

std::vector<Drape::Shares> Drape::Settled(const Shape& shape, bool wide) const {
    const Net net(shape);
    const Vec3 joint = her_.Bones()[size_t(bones_[0])].joint;
    const float waist = hip_ + 1.2f;
    const Vec2 top = rest_.Middle(waist);
    std::vector<Shares> shares;
    for (size_t i : net.first) {
        const Vec3 p = shape.points[i];
        const Vec2 axis = wide ? Axis(p.y) : rest_.Middle(p.y), off = Flat(p) - axis;
        std::vector<Wish> wishes;
        for (size_t s = 0; s < steps_.size(); ++s) {
            const Step& step = steps_[s];
            const auto pelvis = size_t(bones_[0]);
            auto held = [&](Vec3 point) { return step.bent.to[pelvis] + step.bent.turns[pelvis] * (point - joint); };
            const float y = step.bent.to[pelvis].y + p.y - joint.y;
            const Vec2 way = Normalize2(Flat(step.bent.turns[pelvis] * Vec3(off.x, 0, off.y)));
            const Vec2 legs = step.outline.Middle(y);
            const Vec2 from = wide ? glm::mix(Flat(held({top.x, waist, top.y})), legs, .35f) : legs;
            const float own = glm::length(off);
            float far = own;
            for (int k = 0; k < 60; ++k) {
                const Vec2 now = from + way * far - legs;
                if (glm::length(now) >= step.outline.Reach(y, std::atan2(now.x, now.y)) + .3f) break;
                far += .04f;
            }
            const Vec2 to = from + way * far;
            wishes.push_back(Wished(step, p, {to.x, y, to.y}, 1 + 30 * Soft(0, .5f, far - own), bones_));
        }
        const Shares liked{.5f, .25f, .25f, 0, 0};
        shares.push_back(Granted(wishes, liked, liked, .005f));
    }
    net.Average(shares, 80, [](size_t) { return true; });
    for (size_t i = 0; i < shares.size() && wide; ++i) Raise(shares[i], shape.points[net.first[i]].y);
    std::vector<Shares> all;
    for (size_t knot : net.knot) all.push_back(shares[knot]);
    return all;
}

void Drape::Blend(Shape& shape, const std::vector<Shares>& by, const std::function<float(Vec3)>& part) const {
    for (size_t i = 0; i < shape.points.size(); ++i) {
        const float t = part(shape.points[i]);
        std::map<int, float> shares;
        for (size_t b = 0; b < bones_.size(); ++b) shares[bones_[b]] += t * by[i][b];
        for (size_t k = 0; k < 4; ++k) shares[shape.weights[i].bones[k]] += (1 - t) * shape.weights[i].weights[k];
        shape.weights[i] = Strongest(shares);
    }
}

void Drape::Finish(Shape& shape) {
    std::map<int, Vec3> normals;
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        auto at = [&](size_t c) { return size_t(shape.triangles[t + c]); };
        const Vec3 a = shape.points[at(0)], normal = glm::cross(shape.points[at(1)] - a, shape.points[at(2)] - a);
        for (size_t c = 0; c < 3; ++c) normals[shape.source[at(c)]] += normal;
    }
    for (size_t i = 0; i < shape.points.size(); ++i) shape.normals[i] = Normalize(normals[shape.source[i]] * 1e3f);
    DropUnused(shape);
}

void Drape::DropUnused(Shape& shape) {
    Shape kept;
    std::vector<int> place(shape.points.size(), -1);
    for (int corner : shape.triangles) {
        const auto i = size_t(corner);
        if (place[i] < 0) {
            place[i] = int(kept.points.size());
            kept.points.push_back(shape.points[i]);
            kept.normals.push_back(shape.normals[i]);
            kept.uvs.push_back(shape.uvs[i]);
            kept.weights.push_back(shape.weights[i]);
            kept.source.push_back(shape.source[i]);
        }
        kept.triangles.push_back(place[i]);
    }
    shape = std::move(kept);
}

Drape::Leg Drape::Through(const Step& step, Vec3 p, const BoneWeight& weight, float reach, float below) const {
    constexpr float Near = .22f;
    const Vec2 off = Normalize2(Flat(p) - rest_.Middle(p.y));
    const Vec3 bent = step.bent(p, weight);
    const Vec3 out = Normalize((step.bent(p + Vec3(off.x, 0, off.y), weight) - bent) * 1e3f);
    float most = 0;
    const float around = Near + reach * std::abs(out.y);
    auto leg = std::ranges::lower_bound(step.legs, bent.y - around, {}, &Vec3::y);
    for (; leg != step.legs.end() && leg->y < bent.y + around; ++leg) {
        const Vec3 to = *leg - bent;
        const float far = glm::dot(to, out) + .05f + below;
        if (far > most && far < reach && glm::dot(to, to) - far * far < Near * Near) most = far;
    }
    return {bent, out, most};
}

// A leg that would come through gets room, as far as the skirt still looks like itself when she stands.
void Drape::Widen(Shape& shape, Room how) const {
    const float top = hip_ + .9f;
    std::vector<std::array<float, Around>> room(rest_.Slices());
    auto cell = [&](Vec3 p) {
        const Vec2 off = Flat(p) - rest_.Middle(p.y);
        const float slice = std::clamp((p.y - her_.Ground()) / Slice, 0.f, float(room.size()) - 1.01f);
        return Vec2(slice, (std::atan2(off.x, off.y) / Turn + 1) * Around);
    };
    for (size_t i = 0; i < shape.points.size(); ++i) {
        const Vec3 p = shape.points[i];
        if (p.y > top) continue;
        const Vec2 at = cell(p);
        float& wanted = room[size_t(at.x)][size_t(at.y) % Around];
        for (size_t s = 0; s < Wide; ++s)
            wanted = std::max(wanted, Through(steps_[s], p, shape.weights[i], how.reach, how.below).far);
    }
    // Softly over into what has room enough.
    for (int round = 0; round < how.rounds; ++round) {
        auto before = room;
        for (size_t s = 1; s + 1 < room.size(); ++s) {
            for (size_t d = 0; d < Around; ++d) {
                const float around = (before[s - 1][d] + before[s + 1][d] + before[s][(d + 1) % Around] +
                                      before[s][(d + Around - 1) % Around]) /
                                     4;
                room[s][d] = round < how.rounds / 2 ? std::max(before[s][d], around) : (before[s][d] + around) / 2;
            }
        }
    }
    for (size_t s = room.size() - 1; s-- > 0;) {
        for (size_t d = 0; d < Around; ++d) room[s][d] = std::max(room[s][d], how.kept * room[s + 1][d]);
    }
    for (Vec3& p : shape.points) {
        const Vec2 at = cell(p);
        const size_t s = size_t(at.x), d = size_t(at.y) % Around, next = (d + 1) % Around;
        const Vec2 part = at - glm::floor(at);
        const float here = glm::mix(glm::mix(room[s][d], room[s][next], part.y),
                                    glm::mix(room[s + 1][d], room[s + 1][next], part.y), part.x);
        const Vec2 off = Normalize2(Flat(p) - rest_.Middle(p.y)) * std::min(how.most, here) *
                         Soft(hip_ + how.from, hip_ + how.from - 1, p.y);
        p.x += off.x, p.z += off.y;
    }
}

Shape Drape::Sew(const Skirt& skirt, const std::function<float(float)>& waist) const {
    constexpr int Columns = 144;
    Shape shape;
    // Away from her at that height, seen from the axis.
    auto on = [&](float y, float angle) {
        const Vec2 way(std::sin(angle), std::cos(angle)), off = Axis(y) - rest_.Middle(y);
        return rest_.Reach(y, angle) - glm::dot(off, way);
    };
    for (int r = 0; r <= skirt.rows; ++r) {
        const float t = std::pow(float(r) / float(skirt.rows), 1.25f), y = glm::mix(skirt.top, skirt.hem, t);
        const float f = Clamp01((skirt.yoke - y) / (skirt.yoke - skirt.hem));
        std::vector<float> round;
        float mean = 0;
        for (int c = 0; c <= Columns; ++c) {
            const float a = Turn * (float(c) / Columns - .5f), at = std::max(y, std::min(skirt.yoke, skirt.top));
            round.push_back(waist ? waist(a) : on(at, a) + skirt.off);
            mean += round.back() / (Columns + 1);
        }
        for (int c = 0; c <= Columns; ++c) {
            const float a = Turn * (float(c) / Columns - .5f);
            const float q = float(skirt.folds) * a + 1.1f * std::sin(2 * a + .7f) + .8f * std::sin(3 * a + 2.1f);
            const float fold = 1.6f * std::pow(.5f + .5f * std::cos(q), 1.35f) - .72f;
            float far = glm::mix(round[size_t(c)], mean, Soft(0, .55f, f));
            far += skirt.flare * ((1 + skirt.bell) * f - skirt.bell * f * f) + skirt.deep * fold * Soft(0, .9f, f);
            far += skirt.gathers * std::cos(3 * q + 1.7f * std::sin(2 * a)) * Soft(0, .08f, f) * Soft(.75f, .1f, f);
            far = std::max(far, (waist && r == 0 ? 0 : on(y, a)) + skirt.off);
            const Vec2 place = Axis(y) + far * Vec2(std::sin(a), std::cos(a));
            shape.points.emplace_back(place.x, y + .18f * skirt.deep * fold * t * t, place.y);
            shape.normals.emplace_back(std::sin(a), 0, std::cos(a));
            // Most of the picture is for the front.
            const float side = std::abs(a) / Turn * 4;  // 1 at her sides
            const float across = side < 1 ? .35f * side : .35f + .145f * (side - 1);
            shape.uvs.emplace_back(.5f + (a < 0 ? -across : across),
                                   .99f - .98f * (skirt.top - y) / (skirt.top - skirt.hem));
            shape.source.push_back(r * Columns + c % Columns);
            shape.weights.push_back({{bones_[0], 0, 0, 0}, {1, 0, 0, 0}});
            if (r == 0 || c == 0) continue;
            const int d = r * (Columns + 1) + c, b = d - Columns - 1;
            shape.triangles.insert(shape.triangles.end(), {d - 1, d, b, d - 1, b, b - 1});
        }
    }
    return shape;
}

void Drape::Tuck(Shape& shape) const {
    for (Vec3& p : shape.points) {
        const Vec2 middle = rest_.Middle(p.y), off = Flat(p) - middle;
        const float r = glm::length(off), close = rest_.Reach(p.y, std::atan2(off.x, off.y)) + .05f;
        if (r <= close) continue;
        const Vec2 in = middle + off * glm::mix(1.f, close / r, .7f * Soft(knee_ - 1, knee_ + 1.3f, p.y));
        p.x = in.x, p.z = in.y;
    }
    // A raised knee lifts it no further than the coat.
    Shape tight = shape;
    Settle(tight, 0);
    for (size_t i = 0; i < shape.points.size(); ++i) {
        const float part = Soft(knee_ - 1, knee_ + 1.3f, shape.points[i].y);
        std::map<int, float> shares;
        for (size_t k = 0; k < 4; ++k) {
            shares[shape.weights[i].bones[k]] += (1 - part) * shape.weights[i].weights[k];
            shares[tight.weights[i].bones[k]] += part * tight.weights[i].weights[k];
        }
        shape.weights[i] = Strongest(shares);
    }
    Finish(shape);
}

Vec2 Drape::Spread(const Skirt& skirt, Vec3 p) const {
    const Vec2 off = Flat(p) - Axis(p.y);
    const float a = skirt.cone * std::atan2(off.x, off.y), far = 1.15f / skirt.cone + 1.06f * (skirt.top - p.y);
    return far * Vec2(std::sin(a), -std::cos(a));
}

void Drape::Hang(Shape& shape, const Skirt& skirt) const {
    const float from = hip_ + skirt.fades;
    Blend(shape, Settled(shape, true), [&](Vec3 p) { return Soft(from, from - 1.2f, p.y); });
    Yield(shape, true, 0);
    Widen(shape, {.most = .7f, .rounds = 40, .kept = .985f, .reach = 2.5f, .from = .9f, .below = 0});
    Widen(shape, {.most = .3f, .rounds = 16, .kept = .97f, .reach = 2.5f, .from = -1.5f, .below = .08f});
    Finish(shape);
}

}  // namespace wardrobe
