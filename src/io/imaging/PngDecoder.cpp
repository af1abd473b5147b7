/*
 * Turns a PNG stream into RGBA rows in two passes. ReadChunks walks the file, takes in header,
 * palette and transparency, and only notes where the image data lies. ReadPixels then sizes the
 * buffers and runs the inflater, which pulls bytes through FillInput and pushes results to
 * TakeOutput; that cuts them into rows for TakeRow to unfilter, widen and store. The state of one
 * run lives in Reading, while sizes and pixels land in the decoder, so the passes must run in this
 * order.
 */
#include "io/imaging/PngDecoder.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/gpu/PictureFiles.h"
#include "io/compression/TinyInflater.h"
#include "io/imaging/EndianBinaryReader.h"
#include "io/imaging/Imaging.h"

using engine::FormatError;
using engine::NotSupportedError;

namespace {

// Size in bytes of the pieces going into and coming out of the inflater. A row may be longer than
// a piece or straddle two, which TakeOutput copes with.
constexpr int32_t BufferSize = 32768;

// The four letters as they read little-endian from the file.
constexpr uint32_t TxtToInt(const char (&text)[5]) {
    // "IHDR" gives 0x52444849, as the first letter (0x49) lands in the lowest byte. Being
    // constexpr, the result can serve as a case label.
    return uint32_t(uint8_t(text[0])) | uint32_t(uint8_t(text[1])) << 8 | uint32_t(uint8_t(text[2])) << 16 |
           uint32_t(uint8_t(text[3])) << 24;
}

enum ColorType : uint8_t {
    Greyscale = 0,
    Truecolor = 2,
    IndexedColor = 3,
    GreyscaleWithAlpha = 4,
    TruecolorWithAlpha = 6
};

// Where the data of one IDAT chunk lies: `position` is its first byte after the length and type.
struct Chunk {
    int32_t length;
    int64_t position;
};

}  // namespace

// What is needed while one file is read, and gone afterwards.
class PngDecoder::Reading {
public:
    Reading(PngDecoder& decoder, engine::Stream& stream) : d_(decoder), stream_(stream) {}

    // Moves by computed positions rather than by what was read, so a handler may leave part of its
    // chunk unread. Unknown chunks are passed over, and fewer than 8 bytes at the end count as the
    // end of the file.
    void ReadChunks(const OnHeaderReady& onHeaderReady) {
        EndianBinaryReader reader(stream_);
        const int64_t length = stream_.Length();
        int64_t position = stream_.Position() + 8;
        while (position < length) {
            stream_.SetPosition(position);
            if (length - position < 8) break;
            const int32_t size = reader.ReadInt32BE();
            const uint32_t type = reader.ReadUInt32();
            // A negative length would move the position backwards and could make the loop read the
            // same chunks again.
            if (size < 0) throw FormatError("The PNG file is damaged: a chunk has a negative length.");
            position += 8;
            switch (type) {
                case TxtToInt("IHDR"):
                    ReadHeader(reader, onHeaderReady);
                    // The header has 13 bytes of data and 4 of checksum, whatever length the chunk
                    // states; `continue` leaves out the general step below.
                    position += 13 + 4;
                    continue;
                case TxtToInt("IDAT"):
                    chunks_.push_back({size, position});
                    break;
                case TxtToInt("PLTE"):
                    ReadPalette(size);
                    break;
                case TxtToInt("tRNS"):
                    ReadTransparency(size);
                    break;
                case TxtToInt("IEND"):
                    return;
            }
            // Added in 64 bits, since a length near INT32_MAX plus the 4 checksum bytes would
            // overflow 32.
            position += int64_t(size) + 4;
        }
    }

    void ReadPixels() {
        if (sampleSize_ == 0) throw FormatError("The PNG file has no header.");
        if (chunks_.empty()) throw FormatError("The PNG file has no image data.");
        if (colorModel_ == IndexedColor && palette_.empty()) throw FormatError("The PNG file has no palette.");
        // Rounded up to whole bytes: 10 pixels of 1 bit take (10 + 7) / 8 = 2 bytes.
        const int64_t rowBytes = (int64_t(bitDepth_) * sampleSize_ * d_.SourceWidth + 7) / 8;

        bytesPerRow_ = int32_t(rowBytes);
        // The filters look back by whole bytes, so pixels of less than a byte count as 1; RGBA of
        // 16 bits gives 8.
        bytesPerPixel_ = std::max(1, sampleSize_ * bitDepth_ / 8);
        // Pixels of 3 and 4 bytes are undone right into the picture; the others in a row of their own first.
        direct_ = bitDepth_ == 8 && (colorModel_ == Truecolor || colorModel_ == TruecolorWithAlpha);
        // The row above the first counts as zeros, which `resize` provides in both cases. Indirect
        // rows also get `bytesPerPixel_` zero bytes in front, standing for the pixel left of the
        // first.
        if (direct_)
            noRow_.resize(size_t(d_.SourceWidth) * 4);
        else
            for (auto* row : {&previous_, &current_}) row->resize(size_t(bytesPerPixel_ + bytesPerRow_));
        if (halving_) twoRows_.resize(size_t(d_.SourceWidth) * 8);

        // Without halving, rows are stored at the file's own size even if another is wanted;
        // ResizeBilinear changes that once all have arrived.
        d_.Width = halving_ ? d_.TargetWidth() : d_.SourceWidth;
        d_.Height = halving_ ? d_.TargetHeight() : d_.SourceHeight;
        // In an atlas a row mustn't run over into the next one, nor the topmost row past the end
        // of the buffer. With a stride of 400 and a start at byte 380, a picture 10 pixels wide
        // would end at 420 and is refused.
        if (!atlas_) {
            d_.RowStride = d_.Width * 4;
            d_.tempbuffer.assign(size_t(d_.RowStride) * size_t(d_.Height), 0);
        } else if (d_.bufferStart_ % d_.RowStride + d_.Width * 4 > d_.RowStride ||
                   d_.bufferStart_ + int64_t(d_.Height - 1) * d_.RowStride + d_.Width * 4 >
                       int64_t(d_.tempbuffer.size())) {
            throw engine::ArgumentError("The picture doesn't fit its place in the atlas.");
        }

        InflaterInputStreamState state(FillInput, BufferSize, TakeOutput, BufferSize, this, false);
        state.SkipChecksum();
        // A result of zero or less ends the loop without an error, and the rows that arrived by
        // then are kept.
        while (currentRow_ < d_.SourceHeight && int32_t(state.Step()) > 0) {
        }
        if (scaling_ && !halving_) d_.ResizeBilinear(d_.tempbuffer);
        // From here the result is the whole atlas. This has to wait until the last row is stored,
        // because OutputRow and HalveRows work with the size of the picture itself.
        if (atlas_) {
            d_.Width = d_.RowStride / 4;
            d_.Height = int32_t(d_.tempbuffer.size() / size_t(d_.RowStride));
        }
    }

private:
    void ReadHeader(EndianBinaryReader& reader, const OnHeaderReady& onHeaderReady) {
        // `sampleSize_` stays 0 until a header was read, so it also tells whether there was one.
        if (sampleSize_ != 0) throw FormatError("The PNG file is damaged: it has two headers.");
        const int32_t width = reader.ReadInt32BE(), height = reader.ReadInt32BE();
        bitDepth_ = reader.ReadByte();
        colorModel_ = reader.ReadByte();
        reader.ReadByte();  // the ways of packing and filtering: there is one of each
        reader.ReadByte();
        const uint8_t interlace = reader.ReadByte();

        bool depthKnown = bitDepth_ == 8;
        std::vector<int32_t> bits;
        switch (colorModel_) {
            case Greyscale:
                sampleSize_ = 1;
                break;
            case Truecolor:
                sampleSize_ = 3;
                break;
            case IndexedColor:
                sampleSize_ = 1;
                depthKnown = bitDepth_ == 1 || bitDepth_ == 2 || bitDepth_ == 4 || bitDepth_ == 8;
                // Palette colours have 8 bits a channel, however few bits the indices have.
                bits = {8, 8, 8};
                break;
            case GreyscaleWithAlpha:
                sampleSize_ = 2;
                break;
            case TruecolorWithAlpha:
                sampleSize_ = 4;
                depthKnown = bitDepth_ == 8 || bitDepth_ == 16;
                break;
            default:
                throw NotSupportedError("Not supported color model " + std::to_string(colorModel_));
        }
        if (interlace != 0) throw NotSupportedError("Not supported interlace");
        if (!depthKnown)
            throw NotSupportedError("Not supported bit depth " + std::to_string(bitDepth_) + " of color model " +
                                    std::to_string(colorModel_));
        if (width < 1 || height < 1 || width > engine::LargestPictureSide || height > engine::LargestPictureSide)
            throw NotSupportedError("Not supported size " + std::to_string(width) + " x " + std::to_string(height));

        d_.SourceWidth = width;
        d_.SourceHeight = height;
        if (d_.OutputPowerOfTwo) {
            d_.SetTargetWidth(std::max(1, NextPowerOfTwo(width) / 2));
            d_.SetTargetHeight(std::max(1, NextPowerOfTwo(height) / 2));
        }
        if (bits.empty()) bits.assign(size_t(sampleSize_), bitDepth_);
        // The target size is read again after the callback, so that a size set on the decoder
        // during the call still counts.
        if (onHeaderReady) onHeaderReady(d_.TargetWidth(), d_.TargetHeight(), 1, bits);
        const int32_t w = d_.TargetWidth(), h = d_.TargetHeight();
        // Keeps the byte count of the target, four per pixel, within an int32_t.
        if (w < 1 || h < 1 || int64_t(w) * h > INT32_MAX / 4)
            throw engine::ArgumentError("The target size can't be used.");
        scaling_ = w != width || h != height;
        // Only an exact half on both sides qualifies, such as 512 x 256 to 256 x 128. An odd side
        // can't match, so no row is left without a partner.
        halving_ = d_.ScanlineResizeIfPossible && scaling_ && width == w * 2 && height == h * 2;
        if (atlas_ && scaling_ && !halving_)
            throw NotSupportedError("Not supporting load into atlas if scaling is needed");
    }

    // A short palette is filled up with black, so the table has 256 entries and an index of 8 bits
    // can't reach beyond it. Colours are opaque until a tRNS chunk says otherwise.
    void ReadPalette(int32_t size) {
        uint8_t colors[768] = {};
        ReadSmall(colors, sizeof colors, size);
        palette_.resize(1024);
        for (size_t i = 0; i < 256; i++) {
            memcpy(&palette_[i * 4], colors + i * 3, 3);
            palette_[i * 4 + 3] = 255;
        }
    }

    void ReadTransparency(int32_t size) {
        // Of others it is one colour that counts as clear, which nobody here draws with.
        if (palette_.empty() || colorModel_ != IndexedColor)
            throw FormatError("The PNG file has transparency without a palette.");
        // The chunk may be shorter than the palette: 3 bytes set the alpha of colours 0 to 2, and
        // the rest stay opaque.
        uint8_t alpha[256];
        memset(alpha, 255, sizeof alpha);
        ReadSmall(alpha, sizeof alpha, size);
        for (size_t i = 0; i < 256; i++) palette_[i * 4 + 3] = alpha[i];
    }

    // `size` isn't negative, as ReadChunks has refused that, so the cast keeps its value. The room
    // is compared before anything is read.
    void ReadSmall(uint8_t* to, size_t room, int32_t size) {
        if (size_t(size) > room || stream_.ReadFully(to, size_t(size)) != size_t(size))
            throw FormatError("The PNG file is damaged: its colours don't fit.");
    }

    // Joins the data of all chunks into one piece after the other.
    static int32_t FillInput(void* buffer, int32_t wanted, void* handle, int32_t* written, int32_t* moreInput) {
        auto& self = *static_cast<Reading*>(handle);
        int32_t staged = 0;
        while (staged < wanted && self.chunk_ < self.chunks_.size()) {
            const Chunk& chunk = self.chunks_[self.chunk_];
            // Takes what fits and resumes there on the next call. With chunks of 20000 and 30000
            // bytes, a call for 32768 takes the first and 12768 of the second, leaving 17232. An
            // empty chunk gives 0 and is stepped over below.
            int32_t n = std::min(wanted - staged, chunk.length - self.chunkRead_);
            if (n > 0) {
                self.stream_.SetPosition(chunk.position + self.chunkRead_);
                size_t got = self.stream_.ReadFully(static_cast<uint8_t*>(buffer) + staged, size_t(n));
                staged += int32_t(got);
                self.chunkRead_ += int32_t(got);
                if (int32_t(got) < n) {  // the file is cut off
                    // Counts all chunks as used up, so that the inflater is told no more input
                    // will come.
                    self.chunk_ = self.chunks_.size();
                    break;
                }
            }
            if (self.chunkRead_ == chunk.length) self.chunkRead_ = 0, self.chunk_++;
        }
        *written = staged;
        *moreInput = self.chunk_ < self.chunks_.size();
        return staged > 0;
    }

    // Cuts what was inflated into rows; an incomplete one waits for the next piece.
    static int32_t TakeOutput(const void* buffer, int32_t ready, void* handle) {
        auto& self = *static_cast<Reading*>(handle);
        auto* bytes = static_cast<const uint8_t*>(buffer);
        size_t left = size_t(ready);
        // One byte for the number of the filter goes before the pixels of a row.
        const size_t whole = size_t(self.bytesPerRow_) + 1;
        while (self.currentRow_ < self.d_.SourceHeight && left > 0) {
            const uint8_t* row = bytes;
            size_t taken = whole;
            // Whole rows are used where they lie; only split ones are copied to `rest_`. With rows
            // of 101 bytes, a piece of 250 gives two rows and leaves 48 bytes, to which the next
            // piece adds 53.
            if (!self.rest_.empty() || left < whole) {
                taken = std::min(left, whole - self.rest_.size());
                self.rest_.insert(self.rest_.end(), bytes, bytes + taken);
                row = self.rest_.data();
            }
            bytes += taken;
            left -= taken;
            if (!self.rest_.empty() && self.rest_.size() < whole) break;
            if (row[0] > 4) return 0;  // no such filter: the data is damaged
            self.TakeRow(row[0], row + 1);
            // Not before TakeRow is done, because `row` may point into `rest_`.
            self.rest_.clear();
        }
        return 1;
    }

    void TakeRow(int32_t filter, const uint8_t* row) {
        const int32_t y = currentRow_++;
        const size_t line = size_t(d_.SourceWidth) * 4;
        // When halving, even rows go to the first half of `twoRows_` and odd ones to the second,
        // so the other half holds the row above.
        uint8_t* out = halving_ ? &twoRows_[line * size_t(y % 2)] : OutputRow(y);
        if (direct_) {
            const uint8_t* above = y == 0     ? noRow_.data()
                                   : halving_ ? &twoRows_[line * size_t(1 - y % 2)]
                                              : OutputRow(y - 1);
            ImagingWrapper::PngDefilterToRgba(row, bytesPerPixel_, d_.SourceWidth, above, out, filter);
        } else {
            memcpy(&current_[size_t(bytesPerPixel_)], row, size_t(bytesPerRow_));
            ImagingWrapper::PngDefilter(current_.data(), bytesPerPixel_ + bytesPerRow_, previous_.data(),
                                        bytesPerPixel_, filter);
            ToRgba(&current_[size_t(bytesPerPixel_)], out);
            // The next row's filter needs these unfiltered bytes, not the RGBA made from them.
            std::swap(current_, previous_);
        }
        // An odd row completes a pair: rows 6 and 7 of the file become row 3 of the picture.
        if (halving_ && y % 2 == 1)
            ImagingWrapper::HalveRows(twoRows_.data(), &twoRows_[line], d_.Width, OutputRow(y / 2));
    }

    // `y` counts from the top, memory from the bottom: with 4 rows of 400 bytes and a start at 0,
    // row 0 begins at byte 1200.
    uint8_t* OutputRow(int32_t y) {
        return &d_.tempbuffer[size_t(d_.bufferStart_) + size_t(d_.Height - 1 - y) * size_t(d_.RowStride)];
    }

    // Comes after unfiltering, for rows that aren't direct. RGBA here therefore has 16 bits a
    // channel, and what remains after the first three cases has a palette.
    void ToRgba(const uint8_t* row, uint8_t* rgba) {
        using namespace ImagingWrapper;
        if (colorModel_ == Greyscale) return TransformGrey8_32(row, rgba, bytesPerRow_);
        if (colorModel_ == GreyscaleWithAlpha) return TransformLA16_32(row, rgba, bytesPerRow_);
        if (colorModel_ == TruecolorWithAlpha) return TransformColor32_16bpp_32(row, rgba, bytesPerRow_);
        if (bitDepth_ == 8) return TransformColor8_32(row, rgba, palette_.data(), bytesPerRow_);
        TransformColor8_bpp_32(row, rgba, palette_.data(), bytesPerRow_, d_.SourceWidth, bitDepth_);
    }

    PngDecoder& d_;
    engine::Stream& stream_;
    uint8_t bitDepth_ = 0, colorModel_ = 0;
    int32_t sampleSize_ = 0, bytesPerRow_ = 0, bytesPerPixel_ = 0;
    bool scaling_ = false;  // the target isn't the file's size
    bool halving_ = false;  // it is half of it, and rows shrink while they arrive
    // A buffer that is already filled when reading starts is taken for an atlas. `d_` has to be
    // declared before this member, since it is used to initialise it.
    const bool atlas_ = !d_.tempbuffer.empty();
    bool direct_ = false;
    std::vector<uint8_t> palette_;  // 256 RGBA colours
    std::vector<Chunk> chunks_;
    size_t chunk_ = 0;
    int32_t chunkRead_ = 0, currentRow_ = 0;
    // `rest_` is an unfinished row with its filter byte, `previous_` and `current_` hold the
    // file's own samples, and `twoRows_` holds RGBA at the file's width.
    std::vector<uint8_t> rest_, previous_, current_, noRow_, twoRows_;
};

// Takes over the buffer. Whether the picture fits shows only in ReadPixels, when its size is
// known; a stride of at least 4 keeps the divisions there from dividing by zero.
void PngDecoder::UseAtlas(std::vector<uint8_t> atlas, int32_t rowStride, int32_t bufferStart) {
    if (rowStride < 4 || bufferStart < 0) throw engine::ArgumentError("An atlas has no such place.");
    tempbuffer = std::move(atlas);
    RowStride = rowStride;
    bufferStart_ = bufferStart;
}

void PngDecoder::Decode(std::shared_ptr<engine::Stream> stream, const OnHeaderReady& onHeaderReady) {
    TextureFormat = engine::TextureFormat::RGBA32;
    {
        // The braces free the row buffers before the texture is compressed.
        Reading reading(*this, *stream);
        reading.ReadChunks(onHeaderReady);
        reading.ReadPixels();
    }
    MaxMipLevel = 0;
    bufferStart_ = 0;
    CompressTexture();
}

TextureDecoder::Data PngDecoder::GetStreamingTextureData(int32_t, uint32_t) const {
    throw engine::Error("Operation Unsupported:");
}
