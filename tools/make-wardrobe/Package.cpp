/*
 * Reads a human model, its bones, shapes and poses, and the pieces that go with it from a folder
 * of JSON and binary files. The constructor parses the body, the bones, the names of the shapes
 * and the poses once, and the lookups by name work on what it filled. The moves of a shape are
 * read from disk at each call to Target, which needs the number that the constructor gave the
 * name. Pieces are read when first asked for and then kept behind a lock. Bones go by their place
 * in one list, and parents and weights use the same numbers.
 */
#include "make-wardrobe/Package.h"

#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

using namespace engine;

namespace wardrobe {

namespace {

// Poses that go too far for her: no skirt follows a knee that is lifted to the hip, and a hand hid her face.
struct Less {
    // The pose has to match in full, but bones is only a part of a bone's name, so leg0 catches
    // every bone with that in it. share is how much of the turn is left.
    const char *pose, *bones;
    float share;
};
constexpr Less Lessened[] = {{"Harvey_StandingFashion1", "leg0", .5f},
                             {"Harvey_StandingFashion2", "lowerarm01.L", .8f}};

using Json = nlohmann::json;

Json Parse(const std::string& path) {
    return Json::parse(Files::ReadText(path));
}

// Takes both [[x, y, z], ...] and a flat x, y, z, ..., told apart by the first entry. An
// incomplete triple at the end of a flat list is dropped.
std::vector<Vec3> Triples(const Json& list) {
    std::vector<Vec3> all;
    if (!list.empty() && list[0].is_array()) {
        for (auto& one : list) all.emplace_back(one[0], one[1], one[2]);
    } else {
        for (size_t i = 0; i + 2 < list.size(); i += 3) all.emplace_back(list[i], list[i + 1], list[i + 2]);
    }
    return all;
}

// Each face begins with flags that say what follows: four corners or three, a material, places in the texture...
void ReadFaces(const Json& list, SourceMesh& mesh) {
    for (size_t i = 0; i < list.size();) {
        // The length of a face depends on its flags, and the parts must be read in this order, or
        // all later faces would start at the wrong number. Flags 11 = 1 + 2 + 8 mean 1 + 4 + 1 + 4
        // = 10 numbers: the flags, four corners, a material and four places.
        int flags = list[i++];
        const int corners = flags & 1 ? 4 : 3;
        SourceMesh::Face face{};
        for (int c = 0; c < corners; ++c) face.points[size_t(c)] = list[i++];
        if (flags & 2) face.group = list[i++];
        if (flags & 4) ++i;
        if (flags & 8) {
            for (int c = 0; c < corners; ++c) face.uvs[size_t(c)] = list[i++];
        }
        // Nothing here uses these parts, but the index has to pass them: one number for the face
        // or one for each corner.
        if (flags & 16) ++i;
        if (flags & 32) i += size_t(corners);
        if (flags & 64) ++i;
        if (flags & 128) i += size_t(corners);
        // A triangle repeats its last corner, so that every face has four.
        if (corners == 3) face.points[3] = face.points[2], face.uvs[3] = face.uvs[2];
        mesh.faces.push_back(face);
    }
}

}  // namespace

Package::Package(std::string folder) : folder_(std::move(folder)) {
    const std::string path = folder_ + "/public/data/models/human_full_size.json";
    if (!Files::Exists(path)) throw IoError("The data package isn't in " + folder_);
    Json model = Parse(path);
    body_.points = Triples(model["vertices"]);
    auto& uvs = model["uvs"][0];
    for (size_t i = 0; i + 1 < uvs.size(); i += 2) body_.uvs.emplace_back(uvs[i], uvs[i + 1]);
    ReadFaces(model["faces"], body_);
    // The nodes stand twice, once for the head of a bone and once for the bone.
    for (size_t k = 0; k < model["bones"].size() / 2; ++k) {
        // Node 2k is the head and 2k + 1 the bone. The head's parent is the bone node of another
        // pair, so parent 5 means bone (5 - 1) / 2 = 2.
        auto& node = model["bones"][2 * k];
        struct Bone bone {
            model["bones"][2 * k + 1]["name"], (int(node["parent"]) - 1) / 2, {}
        };
        if (int(node["parent"]) < 0) bone.parent = -1;
        bone.joint = model["metadata"]["joint_pos_idxs"][bone.name + "____head"].get<std::vector<int>>();
        bones_.push_back(std::move(bone));
    }
    auto& bones = model["skinIndices"];
    auto& weights = model["skinWeights"];
    body_.weights.resize(body_.points.size());
    for (size_t i = 0; i < bones.size(); ++i) {
        // Four entries belong to each point, and both nodes of a pair halve to the same bone:
        // entry 9 is for point 2, and node 7 is bone 3. Shares of zero are left out.
        if (float share = weights[i]; share > 0) body_.weights[i / 4].emplace_back(int(bones[i]) / 2, share);
    }

    Json list = Parse(folder_ + "/src/json/targets/target-list.json")["targets"];
    std::vector<std::string> names;
    for (auto& [name, _] : list.items()) names.push_back(name);
    // The place in this order is the number of the shape's row in targets.bin. Sort before the
    // ending is cut off: a-b.target comes before a.target, but a comes before a-b.
    std::sort(names.begin(), names.end());
    for (size_t i = 0; i < names.size(); ++i) {
        std::string_view name = names[i];  // data/targets/nose/nose-hump-morehump.target
        name.remove_prefix(std::string_view("data/targets/").size());
        name.remove_suffix(std::string_view(".target").size());
        targets_[std::string(name)] = int(i);
    }
    const Json poses = Parse(folder_ + "/src/json/poses/poses.json");
    for (auto& [name, turns] : poses.items()) {
        for (auto& [bone, q] : turns.items()) {
            Quat turn;
            // The file has w last, while the constructor of Quat takes it first.
            turn.x = q[0], turn.y = q[1], turn.z = q[2], turn.w = q[3];
            for (auto& less : Lessened) {
                // Goes only part of the way from no turn to the full one: a share of .5 makes 30
                // degrees of 60.
                if (name == less.pose && bone.find(less.bones) != bone.npos)
                    turn = glm::slerp(Quat(1, 0, 0, 0), turn, less.share);
            }
            poses_[name][bone] = turn;
        }
    }
}

int Package::Bone(std::string_view name) const {
    for (size_t i = 0; i < bones_.size(); ++i) {
        if (bones_[i].name == name) return int(i);
    }
    throw ArgumentError("No such bone: " + std::string(name));
}

// The reference points into the package and mustn't outlive it.
const Package::Pose& Package::PoseOf(const std::string& name) const {
    auto found = poses_.find(name);
    if (found == poses_.end()) throw ArgumentError("The data package has no pose " + name);
    return found->second;
}

// Rows are equally long, three 16-bit numbers for each point of the body: with 10 points a row has
// 60 bytes, and shape 3 begins at byte 180. Numbers are in thousandths, so 1500 is a move of 1.5.
// A row that can't be read in full throws.
Points Package::Target(const std::string& name) const {
    auto found = targets_.find(name);
    if (found == targets_.end()) throw ArgumentError("The data package has no shape " + name);
    std::vector<int16_t> row(body_.points.size() * 3);
    const auto size = std::streamsize(row.size() * sizeof(int16_t));
    std::ifstream file(folder_ + "/public/data/targets/targets.bin", std::ios::binary);
    file.seekg(found->second * size);
    file.read(reinterpret_cast<char*>(row.data()), size);
    if (!file) throw IoError("The shapes of the data package are cut off");
    Points moves(body_.points.size());
    for (size_t i = 0; i < moves.size(); ++i) moves[i] = Vec3(row[3 * i], row[3 * i + 1], row[3 * i + 2]) * 0.001f;
    return moves;
}

void Package::EachTarget(const std::string& beginning, const std::function<void(const std::string&)>& call) const {
    // The names are in order, so those with the same beginning stand together and the first other
    // name ends the walk. An empty beginning visits all.
    for (auto at = targets_.lower_bound(beginning); at != targets_.end() && at->first.starts_with(beginning); ++at)
        call(at->first);
}

SourceMesh Package::Read(const std::string& name) const {
    const std::string folder = folder_ + "/public/data/proxies/" + name;
    Json file = Parse(folder + "/" + Files::Name(name) + ".json");
    SourceMesh mesh;
    auto refs = file["ref_vIdxs"];
    auto shares = Triples(file["weights"]), offsets = Triples(file["offsets"]);
    // A piece gets no points of its own here, only three point numbers, their shares and an offset
    // for each. The three lists have to be equally long.
    for (size_t i = 0; i < refs.size(); ++i)
        mesh.fittings.push_back({{refs[i][0], refs[i][1], refs[i][2]}, shares[i], offsets[i]});
    auto& uvs = file["uvs"][0];
    for (size_t i = 0; i + 1 < uvs.size(); i += 2) mesh.uvs.emplace_back(uvs[i], uvs[i + 1]);
    ReadFaces(file["faces"], mesh);
    // Unlike the body, a piece says itself how many entries belong to a point.
    const size_t stride = file["influencesPerVertex"];
    auto& bones = file["skinIndices"];
    auto& weights = file["skinWeights"];
    mesh.weights.resize(mesh.fittings.size());
    for (size_t i = 0; i < bones.size() && i / stride < mesh.weights.size(); ++i) {
        if (float share = weights[i]; share > 0) mesh.weights[i / stride].emplace_back(int(bones[i]) / 2, share);
    }
    auto& materials = file["materials"];
    if (!materials.empty() && materials[0].contains("mapDiffuse"))
        mesh.texture = folder + "/" + std::string(materials[0]["mapDiffuse"]);
    auto& license = file["metadata"]["license"];
    // Without a license object, author and license aren't set; a missing key gives an empty text.
    if (license.is_object()) {
        mesh.author = license.value("author", "");
        mesh.license = license.value("license", "");
    }
    return mesh;
}

std::shared_ptr<const SourceMesh> Package::Piece(const std::string& name) const {
    {
        std::lock_guard hold(lock_);
        if (auto found = pieces_.find(name); found != pieces_.end()) return found->second;
    }
    // Read without the lock, so that one slow file doesn't hold up other threads. Two threads may
    // then read the same piece, but emplace keeps the first and both get that one.
    auto piece = std::make_shared<const SourceMesh>(Read(name));
    std::lock_guard hold(lock_);
    return pieces_.emplace(name, piece).first->second;
}

}  // namespace wardrobe
