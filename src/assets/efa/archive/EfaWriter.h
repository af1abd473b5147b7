// Packs an archive of the avatar, for the makers of the wardrobe and for tests.
//
//   FileStream file("Avatar/dress.efa", FileMode::Create);
//   EfaWriter archive(file);
//   archive.Add("dress.fob", fob.Bytes());
//   archive.Add("cloth.png", png);
//   archive.AddDefinition("<asset parentNode=\"Bip01 Head\"/>");
//   archive.Finish();
#pragma once

#include <string_view>

#include "io/compression/ZipArchive.h"

namespace Kovrel::Efa {

class EfaWriter {
public:
    explicit EfaWriter(engine::Stream& to) : zip_(to) {}

    // A character file (".fob") or a picture (".png", ".pvr"). Throws ArgumentError for names that no reader looks at,
    // and for pictures that would end the reading.
    void Add(const std::string& name, const std::vector<uint8_t>& content);
    void AddDefinition(std::string_view xml);
    void Finish() { zip_.Finish(); }

private:
    ZipWriter zip_;
};

}  // namespace Kovrel::Efa
