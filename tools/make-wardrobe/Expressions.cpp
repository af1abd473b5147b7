// Poses and expressions of the avatar as files.

#include "engine/base/Errors.h"
#include "make-wardrobe/Avatar.h"

using namespace engine;

namespace wardrobe {

namespace {

// About y, z and x, in degrees.
Quat Turned(float turn, float lean, float nod) {
    return glm::angleAxis(glm::radians(turn), Vec3(0, 1, 0)) * glm::angleAxis(glm::radians(lean), Vec3(0, 0, 1)) *
           glm::angleAxis(glm::radians(nod), Vec3(1, 0, 0));
}

void Turn(Package::Pose& pose, const std::string& bone, Quat by) {
    auto [at, _] = pose.emplace(bone, Quat(1, 0, 0, 0));
    at->second = by * at->second;
}

// Turns one of her bones as `by` says, by the bone of the package that it follows.
void TurnUntil(const Woman& her, Package::Pose& pose, size_t bone, const std::function<Quat(const Woman::Bent&)>& by) {
    const auto& [name, parent, source, joint, rest] = her.Bones()[bone];
    // The bone above is only known nearly.
    for (int round = 0; round < 8; ++round) {
        const Woman::Bent bent = her.Bend(pose);
        const Quat above = bent.turns[size_t(parent)];
        Turn(pose, her.Data().Bones()[size_t(source)].name, glm::inverse(above) * by(bent) * above);
    }
}

// Brings her hand to a place, turned so. Of all places where the elbow can be then it takes the one nearest to `elbow`.
void Reach(const Woman& her, Package::Pose& pose, bool left, Vec3 elbow, Vec3 to, Quat turned) {
    const std::string side = left ? "Bip01 L " : "Bip01 R ";
    const size_t arm = her.Find(side + "UpperArm"), fore = her.Find(side + "Forearm"), hand = her.Find(side + "Hand");
    const Woman::Bent before = her.Bend(pose);
    const Vec3 from = before.to[arm], line = to - from, way = glm::normalize(line);
    const float upper = glm::length(before.to[fore] - from), lower = glm::length(before.to[hand] - before.to[fore]),
                far = glm::length(line);
    const float along = std::clamp((far * far + upper * upper - lower * lower) / (2 * far), -upper, upper);
    Vec3 off = elbow - from;
    off = glm::normalize(off - way * glm::dot(off, way)) * std::sqrt(upper * upper - along * along);
    const Vec3 place = from + way * along + off;
    auto aim = [](Vec3 now, Vec3 then) { return Quat(glm::normalize(now), glm::normalize(then)); };
    TurnUntil(her, pose, arm,
              [&](const Woman::Bent& now) { return aim(now.to[fore] - now.to[arm], place - now.to[arm]); });
    TurnUntil(her, pose, fore,
              [&](const Woman::Bent& now) { return aim(now.to[hand] - now.to[fore], to - now.to[fore]); });
    TurnUntil(her, pose, hand, [&](const Woman::Bent& now) { return turned * glm::inverse(now.turns[hand]); });
}

// Shoulders that are drawn up look like pads, and so do those whose elbow is drawn in before her; one that is drawn
// back has a sharp fold at the armpit. The shoulder sinks and comes forward, the elbow comes out, and the hand stays.
void EaseArm(const Woman& her, Package::Pose& pose, bool left) {
    constexpr float Collar = 1.05f, Low = -.98f, Out = .45f, Under = .5f;
    const std::string side = left ? "Bip01 L " : "Bip01 R ", clavicle = left ? "clavicle.L" : "clavicle.R";
    const size_t shoulder = her.Find(side + "UpperArm"), elbow = her.Find(side + "Forearm"),
                 hand = her.Find(side + "Hand"), neck = her.Find("Bip01 Neck");
    const float out = left ? 1 : -1;
    const Woman::Bent before = her.Bend(pose);
    const Quat upright = glm::inverse(before.turns[her.Find("Bip01 Spine2")]);
    if ((upright * (before.to[elbow] - before.to[shoulder])).y > -.7f) return;  // raised
    const Vec3 stands = upright * (before.to[shoulder] - before.to[neck]);
    const float high = stands.y - Low, behind = before.from[shoulder].z - before.from[neck].z - stands.z;
    auto angle = [](float off) { return glm::degrees(std::asin(off / Collar)); };
    if (high > .15f) Turn(pose, clavicle, Turned(0, -out * angle(high), 0));
    if (behind > 0) Turn(pose, clavicle, Turned(-out * angle(behind), 0, 0));
    // Where the elbow can be: on a ring about the line from the shoulder to the hand.
    const Vec3 from = her.Bend(pose).to[shoulder], line = before.to[hand] - from, way = glm::normalize(line);
    const float upper = glm::length(before.to[elbow] - before.to[shoulder]), far = glm::length(line);
    const float fore = glm::length(before.to[hand] - before.to[elbow]);
    const float along = std::clamp((far * far + upper * upper - fore * fore) / (2 * far), -upper, upper);
    Vec3 off = before.to[elbow] - from;
    off = glm::normalize(off - way * glm::dot(off, way)) * std::sqrt(upper * upper - along * along);
    const Quat swing = glm::angleAxis(glm::radians(out * 2), way);
    const bool bent = before.to[hand].y > before.to[elbow].y;
    for (int i = 0; i < 35 && bent && out * (way * along + off).x < Out; ++i) {
        const Vec3 next = swing * off;
        if ((way * along + next).y > -Under) break;
        off = next;
    }
    Reach(her, pose, left, from + way * along + off, before.to[hand], before.turns[hand]);
}

// How far from its middle the fullest skirt reaches at a height.
float SkirtReach(float height) {
    constexpr float Waist = 2.3f, Hem = -3.6f;
    return height > Waist || height < Hem ? 0 : 1.35f + .43f * (Waist - height);
}

// The middle of a skirt at a height, on one side of her: it goes with that leg, and forward with either.
Vec3 SkirtMiddle(const Woman& her, const Woman::Bent& bent, bool left, float height) {
    Vec3 hips(0), moved(0);
    for (bool side : {true, false}) {
        const size_t thigh = her.Find(side ? "Bip01 L Thigh" : "Bip01 R Thigh"),
                     calf = her.Find(side ? "Bip01 L Calf" : "Bip01 R Calf");
        const Vec3 leg = bent.from[calf] - bent.from[thigh], now = bent.to[calf] - bent.to[thigh];
        hips += bent.to[thigh] * .5f;
        if (side == left) moved.x = (now.x - leg.x) / -leg.y;
        moved.z = std::max(moved.z, (now.z - leg.z) / -leg.y);
    }
    return hips + moved * std::max(0.f, hips.y - height);
}

// A hand that hangs beside her stays out of a full skirt, and not behind her, where a bag has no room: her arm swings
// there as it is.
void FreeHand(const Woman& her, Package::Pose& pose, bool left) {
    constexpr float Hip = 1.2f, Thick = .2f, Before = .8f;
    const std::string side = left ? "Bip01 L " : "Bip01 R ";
    const size_t shoulder = her.Find(side + "UpperArm"), hand = her.Find(side + "Hand");
    const Woman::Bent before = her.Bend(pose);
    if (before.to[hand].y > Hip) return;  // raised, or on her hip
    const Vec3 from = before.to[shoulder],
               hips = (before.to[her.Find("Bip01 L Thigh")] + before.to[her.Find("Bip01 R Thigh")]) * .5f;
    const Vec3 palm = before.to[hand] + before.turns[hand] * (her.Palm(left) - before.from[hand]) - from;
    const float back = std::max(0.f, hips.z + Before - from.z - palm.z);
    const Quat forward = glm::angleAxis(-std::asin(back / glm::length(palm)), Vec3(1, 0, 0));
    const Vec3 away = glm::normalize((from + forward * palm - hips) * Vec3(1, 0, 1));
    Quat swing = forward;
    for (int angle = 0; angle < 30; ++angle) {
        swing = glm::angleAxis(glm::radians(float(angle)), glm::cross(Vec3(0, -1, 0), away)) * forward;
        const Vec3 to = from + swing * palm;
        if (glm::length(Vec2(to.x - hips.x, to.z - hips.z)) > SkirtReach(to.y) + Thick) break;
    }
    TurnUntil(her, pose, shoulder, [&](const Woman::Bent& now) {
        return swing * before.turns[shoulder] * glm::inverse(now.turns[shoulder]);
    });
}

// A foot that came to stand in the other one steps aside, as far as the widest shoes need. It lies flat on the floor,
// or stands on its toes.
void PlaceFeet(const Woman& her, Package::Pose& pose) {
    constexpr float Wide = 1.5f, Long = 3, Sloping = 2.2f;
    const std::array<size_t, 2> feet = {her.Find("Bip01 L Foot"), her.Find("Bip01 R Foot")};
    const Woman::Bent before = her.Bend(pose);
    const Vec3 apart = before.to[feet[0]] - before.to[feet[1]];
    const bool inside = std::abs(apart.x) < Wide && std::abs(apart.z) < Long, crossed = apart.x < -.3f;
    for (size_t side = 0; side < 2; ++side) {
        const size_t foot = feet[side];
        if (inside) {
            const float aside = ((crossed ? -Wide : Wide) - apart.x) / 2 * (side == 0 ? 1.f : -1.f);
            // Crossed thighs would tear a tight skirt if they went further.
            const std::string joint = std::string(side == 0 ? "Bip01 L " : "Bip01 R ") + (crossed ? "Calf" : "Thigh");
            const size_t from = her.Find(joint);
            const Quat out = glm::angleAxis(std::asin(aside / (before.to[from].y - before.to[foot].y)), Vec3(0, 0, 1));
            TurnUntil(her, pose, from,
                      [&](const Woman::Bent& now) { return out * before.turns[from] * glm::inverse(now.turns[from]); });
            TurnUntil(her, pose, foot,
                      [&](const Woman::Bent& now) { return before.turns[foot] * glm::inverse(now.turns[foot]); });
        }
        const float above = before.to[foot].y - before.to[feet[1 - side]].y;
        if (above > .6f || (before.turns[foot] * Vec3(0, 1, 0)).y < .99f) continue;
        const Vec3 up = glm::angleAxis(above > .25f ? std::asin(above / Sloping) : 0, Vec3(1, 0, 0)) * Vec3(0, 1, 0);
        TurnUntil(her, pose, foot, [&](const Woman::Bent& now) { return Quat(now.turns[foot] * Vec3(0, 1, 0), up); });
    }
}

// How far forward her face and the hair beside it reach, from the joint of the head.
float FaceReach(Vec3 at) {
    constexpr float Face = 1.15f, Chin = -.75f, Hair = .5f, Widest = 1.2f;
    const float aside = std::abs(at.x);
    if (at.y < Chin && aside < Hair) return -1;
    return Face - .2f * Soft(.2f, .6f, aside) - .6f * Soft(Widest, 2, aside);
}

// A hand beside her face touches it, or the hair there, with its fingertips, and one sees all of it.
void HoldToFace(const Woman& her, Package::Pose& pose, bool left, Vec2 fingertip) {
    constexpr float Lean = 25, Inward = 60;
    const std::string side = left ? "Bip01 L " : "Bip01 R ", end = left ? ".L" : ".R";
    const float out = left ? 1 : -1;
    const size_t hand = her.Find(side + "Hand");
    const Woman::Bent before = her.Bend(pose);
    const Vec3 joint = before.from[hand];
    // Along the fingers, across the palm, and where the palm looks.
    auto axes = [](Vec3 fingers, Vec3 palm) {
        fingers = glm::normalize(fingers);
        const Vec3 across = glm::normalize(glm::cross(palm, fingers));
        return glm::quat_cast(glm::mat3(fingers, across, glm::cross(fingers, across)));
    };
    const Vec3 tip = her.Relaxed("finger3-3" + end) - joint;
    const Vec3 palm = out * glm::cross(tip, her.Relaxed("finger2-1" + end) - her.Relaxed("finger5-1" + end));
    const Quat turned = axes(Turned(0, -out * Lean, 0) * Vec3(0, 1, 0), Turned(out * Inward, 0, 0) * Vec3(0, 0, -1)) *
                        glm::inverse(axes(tip, palm));
    Vec3 place = Vec3(out * fingertip.x, fingertip.y, 0) - turned * tip;
    const int thumb = her.Data().Bone("finger1-1" + end);
    float inside = -9;
    for (size_t i = 0; i < her.Body().size(); ++i) {
        const auto& weights = her.Data().Body().weights[i];
        const bool finger = std::ranges::none_of(
            weights, [&](auto& weight) { return weight.first >= thumb && weight.first < thumb + 3; });
        if (her.BodyWeights()[i].bones[0] != int(hand) || !finger) continue;
        const Vec3 at = place + turned * (her.Body()[i] - joint);
        inside = std::max(inside, FaceReach(at) - at.z);
    }
    place.z += inside;
    const Quat head = before.turns[Woman::Head];
    Reach(her, pose, left, before.to[her.Find(side + "Forearm")], before.to[Woman::Head] + head * place, head * turned);
}

// Her left hand lies in her neck, below every hat, as the right one does in another pose.
void LayInNeck(const Woman& her, Package::Pose& pose) {
    const Woman::Bent like = her.Bend(her.Data().PoseOf("Harvey_selfie1")), now = her.Bend(pose);
    const Quat upright = glm::inverse(like.turns[Woman::Head]), head = now.turns[Woman::Head];
    auto place = [&](const char* bone) {
        const Vec3 off = upright * (like.to[her.Find(bone)] - like.to[Woman::Head]);
        return now.to[Woman::Head] + head * (off * Vec3(-1, 1, 1));
    };
    auto turned = [&](const std::string& bone) {
        Quat turn = upright * like.turns[her.Find("Bip01 R " + bone)];
        turn.y = -turn.y, turn.z = -turn.z;
        return head * turn;
    };
    for (const std::string bone : {"UpperArm", "Forearm"}) {
        const size_t left = her.Find("Bip01 L " + bone);
        TurnUntil(her, pose, left,
                  [&](const Woman::Bent& bent) { return turned(bone) * glm::inverse(bent.turns[left]); });
    }
    Reach(her, pose, true, place("Bip01 R Forearm"), place("Bip01 R Hand"), turned("Hand"));
}

// How a bag hangs: from where, and how it is turned.
struct Carried {
    Vec3 from{0};
    Quat turned{1, 0, 0, 0};

    Vec3 operator()(Vec3 point) const { return from + turned * point; }
    Vec3 Back(Vec3 point) const { return glm::inverse(turned) * (point - from); }
};
struct Box {
    Vec3 middle, half;
};

// How much of it is seen past the fullest skirt.
float SeenPastSkirt(const Carried& bag, const Box& box, const std::function<Vec3(float)>& middle) {
    constexpr int Steps = 5;
    int seen = 0;
    for (int i = 0; i < Steps * Steps; ++i) {
        const Vec3 place = Vec3(0, i / Steps, i % Steps) * 2.f / float(Steps - 1) - Vec3(0, 1, 1);
        const Vec3 at = bag(box.middle + box.half * place), p = at - middle(at.y);
        const float wide = SkirtReach(at.y);
        seen += std::abs(p.x) > wide || p.z > std::sqrt(wide * wide - p.x * p.x);
    }
    return float(seen) / (Steps * Steps);
}

// She holds it in a lowered hand or has it on her wrist; from a raised hand it slides to the elbow. It hangs straight
// down beside her and shows as much of its front as her legs allow, or leans on what is in its way. A full skirt pushes
// all but its handle aside: that is the second way.
std::pair<Carried, Carried> Carry(const Woman& her, const Woman::Bent& bent, const Points& body, bool left) {
    const size_t hand = her.Find(left ? "Bip01 L Hand" : "Bip01 R Hand");
    const Vec3 wrist = bent.to[hand], elbow = bent.to[size_t(her.Bones()[hand].parent)];
    std::vector<Vec3> places = {wrist + bent.turns[hand] * (her.Palm(left) - bent.from[hand]),
                                glm::mix(wrist, elbow, .1f), glm::mix(wrist, elbow, .25f)};
    // The handle goes behind her arm: before it, nothing would hold the bag.
    if (wrist.y > elbow.y - .4f) places = {glm::mix(elbow, wrist, .15f) + Vec3(0, .15f, -.35f)};
    // They hold the largest ones; only clutches are made for her right hand.
    std::vector<Box> boxes = {{{0, -3.2f, 0}, {.45f, 2, 1.75f}}, {{0, -1.95f, 0}, {.65f, 1, 1.35f}}};
    if (!left) boxes = {{{0, -1.5f, 0}, {.3f, .65f, 1.2f}}};
    auto inside = [&](const Carried& bag) {
        return float(std::count_if(body.begin(), body.end(), [&](Vec3 p) {
            const Vec3 at = bag.Back(p);
            return std::any_of(boxes.begin(), boxes.end(), [&](const Box& box) {
                return glm::all(glm::lessThan(glm::abs(at - box.middle), box.half));
            });
        }));
    };
    const float out = left ? 1 : -1;
    const float slides = left ? .3f : 3;  // no hand fits through short handles
    Carried hangs{places[0]};
    float least = 1e9f, angle = 0;
    auto consider = [&](size_t place, int turn, int lean, int way) {
        const float about = glm::radians(float(turn)), to = glm::radians(float(way));
        const Quat leans = glm::angleAxis(glm::radians(float(lean)),
                                          glm::cross(Vec3(0, -1, 0), {out * std::cos(to), 0, std::sin(to)}));
        const Carried bag{places[place], leans * glm::angleAxis(-out * about, Vec3(0, 1, 0))};
        const float cost = slides * float(place) + 3 * (1 - std::sin(about)) + .3f * float(lean) + inside(bag);
        if (cost < least) hangs = bag, least = cost, angle = -out * about;
    };
    for (size_t place = 0; place < places.size(); ++place) {
        for (int turn = 0; turn <= 90; turn += 10) {
            consider(place, turn, 0, 0);
            for (int lean = 5; lean <= 30; lean += 5) {
                for (int way : {0, 45, 90}) consider(place, turn, lean, way);
            }
        }
    }
    auto middle = [&](float height) { return SkirtMiddle(her, bent, left, height); };
    Carried pushed = hangs;
    least = 1e9f;
    for (int way = 0; way <= 90; way += 15) {
        for (int far = 0; far <= 24; ++far) {
            const float to = glm::radians(float(way)), aside = .1f * float(far);
            const Carried bag{hangs.from + Vec3(out * std::cos(to), 0, std::sin(to)) * aside,
                              glm::angleAxis(angle, Vec3(0, 1, 0))};
            const float cost = aside * aside + 24 * (1 - SeenPastSkirt(bag, boxes[0], middle)) + inside(bag);
            if (cost < least) pushed = bag, least = cost;
        }
    }
    return {hangs, pushed};
}

}  // namespace

void Avatar::WritePose(const std::string& path, const std::string& name) const {
    Package::Pose pose = her_.Data().PoseOf(name);
    auto turn = [&](const char* bone, Quat by) { Turn(pose, bone, by); };
    // Who only stands there turns her shoulders a little and her face to the player.
    if ((name.starts_with("standing0") && name != "standing05") || name == "akimbo01") {
        turn("spine03", Turned(-3, 0, 0)), turn("spine01", Turned(-3, 0, 0));
        turn("neck02", Turned(4.8f, -1.6f, 0)), turn("head", Turned(7.2f, -2.4f, 1.5f));
    }
    // On her hip, her hand would be in a bag that hangs there: her arm hangs too, as in another pose.
    if (name == "standing04") {
        const Package::Pose& hangs = her_.Data().PoseOf("standing02");
        for (const char* bone : {"clavicle.L", "shoulder01.L", "upperarm01.L", "upperarm02.L", "lowerarm01.L",
                                 "lowerarm02.L", "wrist.L"}) {
            pose.erase(bone);
            if (auto turn = hangs.find(bone); turn != hangs.end()) pose.insert(*turn);
        }
    }
    for (bool left : {true, false}) EaseArm(her_, pose, left), FreeHand(her_, pose, left);
    // Hands on her hips lie on what she wears there.
    for (bool left : {true, false}) {
        if (name != "akimbo01") break;
        const Woman::Bent bent = her_.Bend(pose);
        const size_t hand = her_.Find(left ? "Bip01 L Hand" : "Bip01 R Hand");
        Reach(her_, pose, left, bent.to[size_t(her_.Bones()[hand].parent)],
              bent.to[hand] + Vec3(left ? .45f : -.45f, 0, .2f), bent.turns[hand]);
    }
    if (name == "Harvey_FashionCloseup1") {
        for (bool left : {true, false}) HoldToFace(her_, pose, left, {.9f, -.08f});
    }
    if (name == "Harvey_FashionCloseup2") HoldToFace(her_, pose, false, {1.15f, .1f});  // to her hair
    if (name == "Harvey_StandingFashion1") LayInNeck(her_, pose);
    PlaceFeet(her_, pose);
    const Woman::Stance stance = her_.Pose(pose);
    std::vector<std::tuple<std::string, Quat, std::optional<Vec3>>> bones;
    for (size_t k = 1; k < her_.Bones().size(); ++k) {
        const std::string& bone = her_.Bones()[k].name;
        if (bone.find("Toe") != std::string::npos) continue;  // heels move these
        bones.emplace_back(bone, stance.turns[k], k == 1 ? std::optional(stance.pelvis) : std::nullopt);
    }
    const Woman::Bent bent = her_.Bend(pose);
    Points body;
    for (const char* part : {"body", "UpperLimbs", "LowerLimbs"}) {
        for (int i : Part(part).source) body.push_back(bent(her_.Body()[size_t(i)], her_.BodyWeights()[size_t(i)]));
    }
    for (bool left : {true, false}) {
        const size_t hand = her_.Find(left ? "Bip01 L Hand" : "Bip01 R Hand");
        auto [hangs, pushed] = Carry(her_, bent, body, left);
        // A hand on her hip holds the handle there.
        for (Carried* bag : {&hangs, &pushed}) {
            if (name == "akimbo01") bag->from += left ? Vec3(0, .35f, -.4f) : Vec3(-.3f, .3f, -.15f);
        }
        const Quat back = glm::inverse(Mirror(bent.turns[hand]) * her_.Bones()[hand].rest);
        auto put = [&](const char* bone, const Carried& bag) {
            bones.emplace_back(bone, back * Mirror(bag.turned), back * Mirror(bag.from - bent.to[hand]) * .1f);
        };
        put(Figure::BagBoneNames[left ? 0 : 2], pushed);
        put(Figure::BagBoneNames[left ? 1 : 3], hangs);
    }
    // Her eyes stay on the player as far as they can.
    const Vec3 looks = bent.turns[Woman::Head] * Vec3(0, 0, 1);
    const float aside = glm::degrees(std::atan2(looks.x, looks.z)), up = glm::degrees(std::asin(looks.y));
    const float back = std::clamp(-.65f * aside, -13.f, 13.f) * Soft(60, 35, std::abs(aside));
    const Quat eyes = Mirror(Turned(back, 0, std::clamp(.5f * up, -7.f, 7.f)));
    for (const char* eye : {"Dummy_Leye", "Dummy_Reye"}) bones.emplace_back(eye, eyes, std::nullopt);
    wardrobe::WritePose(path, bones);
}

namespace {

struct Amount {
    const char* unit;
    float share;
};
// What her face does, beyond how it is at rest.
const std::map<std::string, std::vector<Amount>>& Expressions() {
    static const std::map<std::string, std::vector<Amount>> all = {
        {"neutral", {}},
        {"smile", {{"mouth-corner-puller", .24f}, {"eye-left-slit", .10f}, {"eye-right-slit", .10f}}},
        {"open smile",
         {{"mouth-corner-puller", .38f},
          {"mouth-part-later", .45f},
          {"eye-left-slit", .16f},
          {"eye-right-slit", .16f}}},
        {"laugh",
         {{"mouth-corner-puller", .6f},
          {"mouth-open", .1f},
          {"mouth-part-later", .5f},
          {"eye-left-closure", .8f},
          {"eye-right-closure", .8f},
          {"eye-left-slit", 1.6f},
          {"eye-right-slit", 1.6f}}},
        {"wink",
         {{"eye-left-closure", .8f},
          {"eye-left-slit", 1.6f},
          {"mouth-corner-puller", .2f},
          {"eyebrows-right-up", .2f}}},
        {"surprise",
         {{"eyebrows-left-up", 2.6f},
          {"eyebrows-right-up", 2.6f},
          {"eye-left-opened-up", 1.2f},
          {"eye-right-opened-up", 1.2f},
          {"mouth-open", .25f},
          {"mouth-part-later", .3f},
          {"mouth-pursing", 1.1f},
          {"mouth-corner-puller", -.3f}}},
        {"kiss",
         {{"mouth-pursing", 1},
          {"mouth-protusion", .1f},
          {"mouth-open", -.15f},
          {"eye-left-closure", .8f},
          {"eye-right-closure", .8f},
          {"eye-left-slit", 1.6f},
          {"eye-right-slit", 1.6f}}},
        {"sad", {{"mouth-depression", 1.1f}, {"eyebrows-left-inner-up", 3.4f}, {"eyebrows-right-inner-up", 3.4f}}},
        {"angry",
         {{"eyebrows-left-down", 2.4f},
          {"eyebrows-right-down", 2.4f},
          {"mouth-compression", .45f},
          {"mouth-depression", .7f},
          {"nose-compression", .25f}}},
    };
    return all;
}

// Solves six equations; a bone that hardly moves anything stays where it is.
std::array<double, 6> Solve(std::array<std::array<double, 7>, 6> m) {
    for (size_t c = 0; c < 6; ++c) {
        size_t best = c;
        for (size_t r = c + 1; r < 6; ++r) {
            if (std::abs(m[r][c]) > std::abs(m[best][c])) best = r;
        }
        std::swap(m[c], m[best]);
        if (std::abs(m[c][c]) < 1e-9) return {};
        for (size_t r = 0; r < 6; ++r) {
            const double by = m[r][c] / m[c][c];
            for (size_t k = c; k < 7 && r != c; ++k) m[r][k] -= by * m[c][k];
        }
    }
    std::array<double, 6> x;
    for (size_t c = 0; c < 6; ++c) x[c] = m[c][6] / m[c][c];
    return x;
}

}  // namespace

// The shapes of the package say where the skin goes; the bones are turned and moved until it gets there.
void Avatar::WriteExpression(const std::string& path, const std::string& name) const {
    auto found = Expressions().find(name);
    if (found == Expressions().end()) throw ArgumentError("She doesn't know how to look " + name);
    Points moves(her_.Body().size(), Vec3(0));
    for (auto& [unit, share] : found->second) {
        const Points one = her_.Data().Target(std::string("expression/units/caucasian/") + unit);
        // Her eyes are larger than those that the shapes were made for.
        const float more = std::string_view(unit).starts_with("eye-") ? share * 1.3f : share;
        for (size_t i = 0; i < moves.size(); ++i) moves[i] += one[i] * more;
    }
    std::set<size_t> skin;
    for (int source : Part("head").source) skin.insert(size_t(source));
    const size_t bones = faceBones_.size();
    std::vector<Quat> turns(bones, Quat(1, 0, 0, 0));
    Points shifts(bones, Vec3(0)), joints;
    for (int bone : faceBones_) joints.push_back(her_.Joint(her_.Data().Bones()[size_t(bone)].name));
    std::vector<BoneWeight> weights(her_.Body().size());
    for (size_t i : skin) weights[i] = FaceWeights(i);
    auto stands = [&](size_t i) {
        const Vec3 p = her_.Body()[i];
        Vec3 sum(0);
        for (size_t k = 0; k < 4; ++k) {
            const int bone = weights[i].bones[k] - FirstFaceBone;
            sum += weights[i].weights[k] * (bone < 0 ? p
                                                     : turns[size_t(bone)] * (p - joints[size_t(bone)]) +
                                                           joints[size_t(bone)] + shifts[size_t(bone)]);
        }
        return sum;
    };
    for (int round = 0; round < 25; ++round) {
        std::vector<std::array<std::array<double, 7>, 6>> equations(bones);
        for (size_t i : skin) {
            const Vec3 p = her_.Body()[i];
            const Vec3 missing = p + moves[i] - stands(i);
            for (size_t k = 0; k < 4; ++k) {
                const int bone = weights[i].bones[k] - FirstFaceBone;
                const float w = weights[i].weights[k];
                if (bone < 0 || w == 0) continue;
                const Vec3 arm = turns[size_t(bone)] * (p - joints[size_t(bone)]);
                // How x, y and z of the point follow the bone's turn (about x, y, z) and shift.
                const double rows[3][6] = {
                    {0, arm.z, -arm.y, 1, 0, 0}, {-arm.z, 0, arm.x, 0, 1, 0}, {arm.y, -arm.x, 0, 0, 0, 1}};
                auto& m = equations[size_t(bone)];
                for (int axis = 0; axis < 3; ++axis) {
                    for (size_t r = 0; r < 6; ++r) {
                        for (size_t c = 0; c < 6; ++c) m[r][c] += double(w * w) * rows[axis][r] * rows[axis][c];
                        m[r][6] += double(w) * rows[axis][r] * double(missing[axis]);
                    }
                }
            }
        }
        for (size_t b = 0; b < bones; ++b) {
            for (size_t r = 0; r < 6; ++r) equations[b][r][r] += r < 3 ? .02 : .05;
            const auto x = Solve(equations[b]);
            const Vec3 turn = Vec3(x[0], x[1], x[2]) * .6f;
            const float angle = glm::length(turn);
            if (angle > 1e-6f) turns[b] = glm::normalize(glm::angleAxis(std::min(angle, .3f), turn / angle) * turns[b]);
            shifts[b] += Vec3(x[3], x[4], x[5]) * .6f;
        }
        if (name == "wink") continue;
        // Both sides do the same. The first bones lie in the middle, the others come in pairs.
        auto other = [](Quat turn) {
            turn.y = -turn.y, turn.z = -turn.z;
            return turn;
        };
        for (size_t b = 0; b < bones; ++b) {
            const size_t twin = b < 3 ? b : b + 1;
            const Quat turn = glm::normalize(glm::slerp(turns[b], other(turns[twin]), .5f));
            const Vec3 shift = (shifts[b] + shifts[twin] * Vec3(-1, 1, 1)) * .5f;
            turns[b] = turn, turns[twin] = other(turn);
            shifts[b] = shift, shifts[twin] = shift * Vec3(-1, 1, 1);
            if (b >= 3) ++b;
        }
    }
    std::vector<std::tuple<std::string, Quat, std::optional<Vec3>>> keys;
    const Vec3 head = her_.Bones()[Woman::Head].joint;
    for (size_t b = 0; b < bones; ++b) {
        const Vec3 place = Mirror(joints[b] + shifts[b] - head) * .1f / HeadScale;
        keys.emplace_back("Face " + her_.Data().Bones()[size_t(faceBones_[b])].name, Mirror(turns[b]), place);
    }
    // The lashes turn with the middle of the lid's edge.
    const Vec3 edge = front_.UpperLid()[front_.UpperLid().size() / 2];
    for (bool left : {true, false}) {
        const Vec3 root = edge * Vec3(left ? 1 : -1, 1, 1), hinge = LidHinge(left);
        const size_t near = *std::ranges::min_element(skin, {}, [&](size_t i) {
            const Vec3 off = her_.Body()[i] - root;
            return glm::dot(off, off);
        });
        const Vec3 from = root - hinge, to = from + stands(near) - her_.Body()[near];
        const Quat turn = glm::angleAxis(std::atan2(from.y, from.z) - std::atan2(to.y, to.z), Vec3(1, 0, 0));
        keys.emplace_back(LashBoneNames[left ? 0 : 1], Mirror(turn),
                          Mirror(hinge + to - turn * from - head) * .1f / HeadScale);
    }
    // Only a laughing mouth shows her teeth.
    const bool open = name == "open smile" || name == "laugh";
    const Vec3 mouth = Vec3(0, front_.MouthCorner().y, her_.Eye().z) - (open ? TeethAway : Vec3(0));
    keys.emplace_back("UpperTooth", Quat(1, 0, 0, 0), Mirror(mouth - head) * .1f / HeadScale);
    wardrobe::WritePose(path, keys);
}

}  // namespace wardrobe
