#include "assets/efa/archive/EfaWriter.h"

#include "engine/base/Errors.h"

namespace Kovrel::Efa {

void EfaWriter::Add(const std::string& name, const std::vector<uint8_t>& content) {
    const bool png = name.ends_with(".png");
    if (!png && !name.ends_with(".fob") && !name.ends_with(".pvr")) {
        throw engine::ArgumentError("An archive takes .fob, .png and .pvr files, not " + name + ".", "name");
    }
    zip_.Add(name, content, png);  // PNG files are packed already
}

void EfaWriter::AddDefinition(std::string_view xml) {
    zip_.Add("definition.fop", {xml.begin(), xml.end()});
}

}  // namespace Kovrel::Efa
