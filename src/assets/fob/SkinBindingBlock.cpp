#include "assets/fob/SkinBindingBlock.h"

#include "assets/fob/FobWriter.h"
#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

void SkinBindingBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    m_resourceName = reader.ReadString();
    reader.ReadTransform(m_version, skinIniPos, skinIniRot, skinIniScale);
    skinIniMatrix = TRS(skinIniPos, glm::inverse(skinIniRot), skinIniScale);
    const size_t count = reader.Read<uint16_t>();
    reader.Require(count * 29);  // an empty name and a place
    boneNames.resize(count);
    bonePoses.resize(count);
    for (size_t i = 0; i < count; ++i) {
        Vec3 position, scale;
        Quat rotation;
        boneNames[i] = reader.ReadString();
        reader.ReadTransform(m_version, position, rotation, scale);
        if (m_version == 1) rotation = glm::inverse(rotation);
        bonePoses[i] = TRS(position, rotation, scale);
    }
}

void SkinBindingBlock::SerializeCore(FobWriter& writer) const {
    if (boneNames.size() != bonePoses.size()) throw ArgumentError("Each bone needs a pose.", "bonePoses");
    writer.WriteString(m_resourceName);
    writer.WriteTransform(skinIniPos, skinIniRot, skinIniScale);
    writer.WriteCount<uint16_t>(boneNames.size());
    for (size_t i = 0; i < boneNames.size(); ++i) {
        const Mat4& pose = bonePoses[i];
        const Vec3 scale(glm::length(Vec3(pose[0])), glm::length(Vec3(pose[1])), glm::length(Vec3(pose[2])));
        const glm::mat3 turn(Vec3(pose[0]) / scale.x, Vec3(pose[1]) / scale.y, Vec3(pose[2]) / scale.z);
        writer.WriteString(boneNames[i]);
        writer.WriteTransform(Vec3(pose[3]), glm::quat_cast(turn), scale);
    }
}

}  // namespace Kovrel::Fob
