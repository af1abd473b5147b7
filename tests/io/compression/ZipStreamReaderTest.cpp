/*
 * Turns a finished archive into what a pipe would deliver and reads it forwards twice, once
 * reading the first entry and once stepping over it, since both ways must find where its data
 * ends.
 */
#include "io/compression/ZipStreamReader.h"

#include "io/compression/ZipArchive.h"
#include "support/Testing.h"

using namespace engine;
using Bytes = std::vector<uint8_t>;

// Programs that pack into a pipe know an entry's sizes only afterwards, and write them behind it.
TEST(ZipStreamReader, FindsTheEndOfEntriesWithoutSizes) {
    const Bytes first(200000, 'a'), second{'b', 'c'};
    MemoryStream file;
    ZipWriter writer(file);
    writer.Add("first", first);
    const size_t end = file.Bytes().size();
    writer.Add("second", second, true);
    writer.Finish();

    Bytes bytes = file.Bytes();
    // Bytes 14 to 25 of the local header hold checksum and both sizes. They move behind the data,
    // and bit 3 of the flags at byte 6 says so.
    const Bytes sizes(bytes.begin() + 14, bytes.begin() + 26);
    std::fill(bytes.begin() + 14, bytes.begin() + 26, uint8_t(0));
    bytes[6] |= 8;
    bytes.insert(bytes.begin() + std::ptrdiff_t(end), sizes.begin(), sizes.end());

    for (bool readFirst : {true, false}) {
        MemoryStream stream(bytes);
        ZipStreamReader zip(stream);
        ASSERT_TRUE(zip.Next());
        EXPECT_EQ(zip.Name(), "first");
        if (readFirst) {
            EXPECT_EQ(zip.Read(), first);
        }
        ASSERT_TRUE(zip.Next());
        EXPECT_EQ(zip.Read(), second);
        EXPECT_FALSE(zip.Next());
    }
}
