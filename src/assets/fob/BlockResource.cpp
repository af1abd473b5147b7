/*
 * Gives blocks their common start of reading: Deserialize notes the version, then hands over to
 * the class's own DeserializeCore, which here calls the base first so that the trace comes before
 * the body.
 */
#include "assets/fob/BlockResource.h"

#include "assets/fob/FobLoader.h"
#include "assets/fob/FobWriter.h"
#include "engine/base/Common.h"
#include "engine/base/Types.h"

using namespace engine;

namespace Kovrel::Fob {

std::string BlockResource::FullTypeName() const {
    return Replace(ReadableTypeName(typeid(*this).name()), "::", ".");
}
std::string BlockResource::TypeName() const {
    std::string name = FullTypeName();
    // Without a dot rfind gives npos, and npos + 1 is 0, so the whole name is kept.
    return name.substr(name.rfind('.') + 1);
}

void BlockResource::Deserialize(FobReader& reader, int32_t version) {
    m_version = version;
    DeserializeCore(reader);
}
void BlockResource::DeserializeCore(FobReader&) {
    if (FobLoader::IsTraced()) FobLoader::Trace("Deserializing {0} Version={1}", TypeName(), m_version);
}

void NullBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    // The place in the file is shared, so this leads the loader to the next header.
    reader.Skip(reader.RemainingLength());
}

void VersionBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    std::string text = reader.ReadString();
    // "v_2" gives "2"; without '_' the whole text is tried.
    std::string_view number = Trim(std::string_view(text).substr(text.find('_') + 1));
    // ReadInt also takes "," between thousands.
    auto version = number.find(',') == std::string_view::npos ? ReadInt(number) : std::nullopt;
    // A number beyond 32 bits is passed over, and m_version stays as Deserialize set it.
    if (version && *version == int32_t(*version)) m_version = int32_t(*version);
    FobLoader::Trace("Version string={0}, int={1}", text, m_version);
}
void VersionBlock::SerializeCore(FobWriter& writer) const {
    writer.WriteString("v_" + std::to_string(m_version));
}

}  // namespace Kovrel::Fob
