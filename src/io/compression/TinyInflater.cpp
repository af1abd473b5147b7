#include "io/compression/TinyInflater.h"

#include <zlib.h>

#include <bit>
#include <span>

#include "engine/base/Common.h"

static_assert(std::endian::native == std::endian::little, "packed bits are read in words");

namespace {

constexpr size_t Window = 32768;  // how far back a repetition may reach
constexpr size_t LongestRepetition = 258;

// What a code stands for: bytes, or the least length or distance of a repetition, in the upper half. The lower half has
// the bits of the code with what follows it, then those of the code alone (of bytes: how many they are), then one of
// these marks.
using Entry = uint32_t;
constexpr Entry Literal = 0x8000, Special = 0x4000, Longer = 0x2000, EndOfBlock = 0x1000;

// The meanings of the symbols, to which each block gives codes.
struct Symbols {
    Entry literals[288] = {}, distances[32] = {}, lengths[19] = {};
    constexpr Symbols() {
        for (uint32_t i = 0; i < 256; i++) literals[i] = Literal | i << 16;
        literals[256] = Special | EndOfBlock;
        for (uint32_t i = 0, least = 3; i < 28; i++) {
            const uint32_t more = i < 8 ? 0 : i / 4 - 1;
            literals[257 + i] = least << 16 | more;
            least += 1 << more;
        }
        literals[285] = LongestRepetition << 16;
        literals[286] = literals[287] = distances[30] = distances[31] = Special;
        for (uint32_t i = 0, least = 1; i < 30; i++) {
            const uint32_t more = i < 4 ? 0 : i / 2 - 1;
            distances[i] = least << 16 | more;
            least += 1 << more;
        }
        for (uint32_t i = 0; i < 19; i++) lengths[i] = i << 16;
    }
};
constexpr Symbols Meanings;

// Tells the meaning of the next code from the next `Bits` bits. Those of longer codes lead on to a second table.
template <int MostCodes, int Bits, int Longest = 15>
class Codes {
public:
    // `lengths` has the bits of each symbol's code, 0 for none. False when they don't make a full set of codes.
    bool Set(const uint8_t* lengths, int count, const Entry* meanings) {
        int used[16] = {}, place[17] = {}, sorted[MostCodes];
        for (int i = 0; i < count; i++) used[lengths[i]]++;
        int left = 1 << 15;
        for (int length = 1; length <= 15; length++) {
            left -= used[length] << (15 - length);
            place[length + 1] = place[length] + used[length];
        }
        const int codes = place[16];
        // Only a set of one code may have a gap.
        if (left < 0 || (left > 0 && codes != used[1])) return false;
        if (left > 0) std::fill_n(entries_, 1 << Bits, Special);
        for (int i = 0; i < count; i++)
            if (lengths[i]) sorted[place[lengths[i]]++] = i;

        uint32_t code = 0, second = 1 << Bits;  // the first bit of a code is the lowest
        for (int i = 0; i < codes; i++) {
            const uint32_t length = lengths[sorted[i]];
            const Entry meaning = meanings[sorted[i]];
            const Entry entry = meaning + (meaning & Literal ? 0x100 : length << 8) + length;
            if (length <= Bits) {
                for (uint32_t at = code; at < 1 << Bits; at += 1 << length) entries_[at] = entry;
            } else {
                Entry& first = entries_[code & ((1 << Bits) - 1)];
                if (code >> Bits == 0) first = Special | Longer | second << 16, second += SecondSize;
                for (uint32_t at = code >> Bits; at < SecondSize; at += 1 << (length - Bits))
                    entries_[(first >> 16) + at] = entry;
            }
            uint32_t last = 1u << (length - 1);
            while (code & last) last >>= 1;
            code = last ? (code & (last - 1)) | last : 0;  // one more, counted from the last bit
        }
        return true;
    }
    // Where two codes of bytes fit into the first bits, one look finds both.
    void Pair() {
        for (uint32_t i = (1 << Bits) - 1; i > 0; i--) {
            const Entry one = entries_[i], two = entries_[i >> (one & 63)];
            const Entry both = one + (two & 63) + 0x100 + (two >> 16 << 24);
            // Without a branch, which would often be guessed wrong.
            entries_[i] = bool(one & two & Literal) & ((both & 63) <= Bits) ? both : one;
        }
    }
    Entry First(uint64_t bits) const { return entries_[bits & ((1 << Bits) - 1)]; }
    Entry Second(Entry first, uint64_t bits) const {
        return entries_[(first >> 16) + (bits >> Bits & (SecondSize - 1))];
    }

private:
    static constexpr uint32_t SecondSize = 1 << (Longest - Bits);
    Entry entries_[(1 << Bits) + MostCodes / 2 * SecondSize];
};

// Writes once more what was written `distance` bytes ago, and up to 16 bytes behind it.
inline uint8_t* Repeat(uint8_t* out, size_t distance, size_t length) {
    uint8_t* const end = out + length;
    const uint8_t* from = out - distance;
    // A short pattern doubles until it fills a word.
    for (; distance < 8; distance *= 2) {
        memcpy(out, from, 8);
        out += distance;
    }
    for (; out < end; out += 8, from += 8) memcpy(out, from, 8);
    return end;
}

}  // namespace

// Works on pieces of input and output, but hardly ever at their ends: each has some room to spare.
class InflaterInputStreamState::Inflation {
public:
    Inflation(FillInputBufferCallback fill, int32_t inputSize, void* handle, bool raw)
        : fill_(fill), inputSize_(inputSize), handle_(handle), next_(raw ? Header : Start), checked_(!raw) {}

    // The next bytes; none at the end and where the data is damaged.
    std::span<const uint8_t> Next() {
        if (out_ > Place()) {
            const size_t back = size_t(out_ - Place());
            memmove(inflated_.data(), inflated_.data() + back, Window);
            oldest_ -= std::min(back, size_t(oldest_ - inflated_.data()));
            out_ = Place();
        }
        uint8_t* full = Place() + Window - LongestRepetition;
        while (out_ < full && end_ == TinyInflaterStatus::NeedsMoreInput) {
            Stage();
            bool good = true;
            switch (next_) {
                case Start:
                    good = ReadStart();
                    break;
                case Header:
                    good = ReadHeader();
                    break;
                case Stored:
                    good = CopyStored(full);
                    break;
                case Packed:
                    good = inEnd_ - in_ > Near ? Unpack<false>(full) : Unpack<true>(full);
                    break;
                case Last:
                    if (!checked_)
                        end_ = TinyInflaterStatus::Done;
                    else if (out_ > Place())
                        full = out_;  // the checksum is of all that was handed out
                    else
                        good = ReadChecksum();
                    break;
            }
            if (!good) end_ = TinyInflaterStatus::Failed;
        }
        const std::span piece(Place(), out_);
        if (checked_) checksum_ = uint32_t(adler32(checksum_, piece.data(), uInt(piece.size())));
        return piece;
    }
    TinyInflaterStatus End() const { return end_; }
    void SkipChecksum() { checked_ = false; }

private:
    uint8_t* Place() { return &inflated_[Window]; }

    // While there is more to come, enough is here for any block's header. The word before stays too, since some of it
    // may be in `bits_` and go back.
    void Stage() {
        if (!moreInput_ || inEnd_ - in_ >= Staged) return;
        uint8_t* at = std::copy(in_ - Word, inEnd_, input_.data());
        in_ = &input_[Word];
        while (moreInput_ && at - in_ < Staged) {
            int32_t written = 0, more = 0;
            if (!fill_(at, inputSize_, handle_, &written, &more)) more = 0;
            written = std::clamp(written, 0, inputSize_);
            moreInput_ = more && written > 0;
            at += written;
        }
        inEnd_ = at;
    }

    // Brings at least 56 bits; behind the end they are zeros.
    void Gather() {
        if (inEnd_ - in_ >= 8) return GatherWord(bits_, count_, in_);
        bits_ &= (1ull << count_) - 1;
        for (; count_ < 56; count_ += 8) {
            if (in_ < inEnd_)
                bits_ |= uint64_t(*in_++) << count_;
            else
                beyond_ += 8;
        }
    }
    // Bits above `count` are those of the byte at `in`, and come once more the next time.
    static void GatherWord(uint64_t& bits, uint32_t& count, const uint8_t*& in) {
        uint64_t word;
        memcpy(&word, in, 8);
        bits |= word << count;
        in += (63 - count) >> 3;
        count |= 56;
    }
    uint32_t Take(uint32_t n) {
        if (count_ < n) Gather();
        const uint32_t taken = uint32_t(bits_ & ((1ull << n) - 1));
        Drop(n);
        return taken;
    }
    void Drop(uint32_t n) {
        bits_ >>= n;
        count_ -= n;
    }
    bool Overrun() const { return count_ < beyond_; }
    // On to the next whole byte, which is then at `in_`.
    void Align() {
        in_ -= (count_ - beyond_) / 8;
        bits_ = count_ = beyond_ = 0;
    }

    bool ReadStart() {
        const uint32_t first = Take(8), second = Take(8);
        next_ = Header;
        return !Overrun() && (first & 15) == 8 && first >> 4 <= 7 && (first << 8 | second) % 31 == 0 && !(second & 32);
    }

    bool ReadChecksum() {
        Align();
        if (inEnd_ - in_ < 4) return false;
        const uint32_t sum = uint32_t(in_[0]) << 24 | uint32_t(in_[1]) << 16 | uint32_t(in_[2]) << 8 | in_[3];
        end_ = sum == checksum_ ? TinyInflaterStatus::Done : TinyInflaterStatus::Adler32Mismatch;
        return true;
    }

    bool ReadHeader() {
        lastBlock_ = Take(1);
        const uint32_t kind = Take(2);
        if (Overrun() || kind == 3) return false;
        if (kind == 0) {
            Align();
            if (inEnd_ - in_ < 4) return false;
            stored_ = in_[0] | size_t(in_[1]) << 8;
            const size_t opposite = in_[2] | size_t(in_[3]) << 8;
            in_ += 4;
            next_ = Stored;
            return (stored_ ^ opposite) == 0xffff;
        }
        next_ = Packed;
        uint8_t lengths[320] = {};
        if (kind == 1) {
            std::fill_n(lengths, 288, 8);
            std::fill(lengths + 144, lengths + 256, 9);
            std::fill(lengths + 256, lengths + 280, 7);
            std::fill(lengths + 288, lengths + 320, 5);
            return SetCodes(lengths, 288, 32);
        }
        const int literals = int(Take(5)) + 257, distances = int(Take(5)) + 1, known = int(Take(4)) + 4;
        if (literals > 286 || distances > 30) return false;
        static constexpr uint8_t Order[19] = {16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15};
        for (int i = 0; i < known; i++) lengths[Order[i]] = uint8_t(Take(3));
        Codes<19, 7, 7> codes;
        if (!codes.Set(lengths, 19, Meanings.lengths)) return false;
        // Each is a length, or repeats the last one, or leaves some out.
        std::fill_n(lengths, 19, 0);
        for (int i = 0; i < literals + distances;) {
            if (count_ < 14) Gather();
            const Entry entry = codes.First(bits_);
            if (entry & Special) return false;
            Drop(entry & 63);
            const uint32_t symbol = entry >> 16;
            if (symbol < 16) {
                lengths[i++] = uint8_t(symbol);
                continue;
            }
            const int times = symbol == 16 ? 3 + int(Take(2)) : symbol == 17 ? 3 + int(Take(3)) : 11 + int(Take(7));
            if (i + times > literals + distances || (symbol == 16 && i == 0)) return false;
            std::fill_n(lengths + i, times, symbol == 16 ? lengths[i - 1] : 0);
            i += times;
        }
        return !Overrun() && lengths[256] && SetCodes(lengths, literals, distances);
    }

    bool SetCodes(const uint8_t* lengths, int literals, int distances) {
        if (!literals_.Set(lengths, literals, Meanings.literals)) return false;
        literals_.Pair();
        return distances_.Set(lengths + literals, distances, Meanings.distances);
    }

    void EndBlock() { next_ = lastBlock_ ? Last : Header; }

    bool CopyStored(uint8_t* full) {
        const size_t n = std::min({stored_, size_t(inEnd_ - in_), size_t(full - out_)});
        out_ = std::copy_n(in_, n, out_);
        in_ += n;
        stored_ -= n;
        if (stored_ == 0) EndBlock();
        return n > 0 || stored_ == 0;
    }

    // Unpacks until the room is full, the input is low or the block ends. Near the end of all input each code is
    // checked to lie within it.
    template <bool AtEnd>
    bool Unpack(uint8_t* const full) {
        // Copies, since the compiler can't tell that what is written isn't ours.
        uint64_t bits = bits_;
        uint32_t count = count_;
        const uint8_t *in = in_, *const low = inEnd_ - Near;
        uint8_t* out = out_;
        bool good = true;
        auto gather = [&] {
            if constexpr (AtEnd) {
                bits_ = bits, count_ = count, in_ = in;
                Gather();
                bits = bits_, count = count_, in = in_;
            } else {
                GatherWord(bits, count, in);
            }
        };
        auto drop = [&](Entry entry) {
            bits >>= entry & 63;
            count -= entry & 63;
        };
        auto write = [&](Entry entry) {
            const uint16_t bytes = uint16_t(entry >> 16);
            memcpy(out, &bytes, 2);
            out += entry >> 8 & 3;
        };
        // With what follows the code.
        auto value = [&](Entry entry) {
            return size_t((entry >> 16) + ((bits & ((1ull << (entry & 63)) - 1)) >> (entry >> 8 & 15)));
        };
        while (out < full && (AtEnd || in < low)) {
            gather();
            Entry entry = literals_.First(bits);
            auto writeBytes = [&] {
                if (!(entry & Literal)) return false;
                drop(entry);
                write(entry);
                entry = literals_.First(bits);
                return true;
            };
            if (!AtEnd && writeBytes() && writeBytes()) writeBytes();
            if (entry & Longer) entry = literals_.Second(entry, bits);
            const size_t length = value(entry);
            drop(entry);
            if (AtEnd && count < beyond_) {
                good = false;
                break;
            }
            if (entry & Literal) {
                write(entry);
                continue;
            }
            if (entry & Special) {
                good = entry & EndOfBlock;
                EndBlock();
                break;
            }
            gather();
            entry = distances_.First(bits);
            if (entry & Longer) entry = distances_.Second(entry, bits);
            const size_t distance = value(entry);
            drop(entry);
            if (entry & Special || distance > size_t(out - oldest_) || (AtEnd && count < beyond_)) {
                good = false;
                break;
            }
            out = Repeat(out, distance, length);
        }
        bits_ = bits, count_ = count, in_ = in, out_ = out;
        return good;
    }

    static constexpr ptrdiff_t Word = 8, Staged = 1024, Near = 32;

    const FillInputBufferCallback fill_;
    const int32_t inputSize_;
    void* const handle_;
    std::vector<uint8_t> input_ = std::vector<uint8_t>(size_t(Word + Staged + inputSize_));
    const uint8_t *in_ = &input_[Word], *inEnd_ = in_;
    bool moreInput_ = true;
    uint64_t bits_ = 0;    // the lowest are next
    uint32_t count_ = 0;   // how many
    uint32_t beyond_ = 0;  // how many of them lie behind the end of the input

    // What came before stays in front of the next piece.
    std::vector<uint8_t> inflated_ = std::vector<uint8_t>(2 * Window + 32);
    uint8_t *out_ = Place(), *oldest_ = out_;

    enum { Start, Header, Stored, Packed, Last } next_;
    bool checked_;  // against a checksum at the end
    bool lastBlock_ = false;
    size_t stored_ = 0;
    uint32_t checksum_ = 1;
    TinyInflaterStatus end_ = TinyInflaterStatus::NeedsMoreInput;  // how it ended, once it has
    Codes<288, 11> literals_;
    Codes<32, 9> distances_;
};

const char* NameOf(TinyInflaterStatus status) {
    switch (status) {
        case TinyInflaterStatus::BadParam:
            return "BadParam";
        case TinyInflaterStatus::Adler32Mismatch:
            return "Adler32Mismatch";
        case TinyInflaterStatus::Failed:
            return "Failed";
        case TinyInflaterStatus::Done:
            return "Done";
        case TinyInflaterStatus::NeedsMoreInput:
            return "NeedsMoreInput";
        case TinyInflaterStatus::HasMoreOutput:
            return "HasMoreOutput";
    }
    return "?";
}

InflaterInputStreamState::InflaterInputStreamState(FillInputBufferCallback fill, int32_t inputSize,
                                                   OutputBufferReadyCallback output, int32_t outputSize, void* handle,
                                                   bool raw, LogCallback log)
    : output_(output), outputSize_(outputSize), handle_(handle), log_(log) {
    if (fill && output && inputSize > 0 && outputSize > 0)
        state_ = std::make_unique<Inflation>(fill, inputSize, handle, raw);
}
InflaterInputStreamState::~InflaterInputStreamState() = default;

TinyInflaterStatus InflaterInputStreamState::Step() {
    if (!state_) return TinyInflaterStatus::Failed;
    if (ready_.empty()) ready_ = state_->Next();
    const auto piece = ready_.first(std::min(ready_.size(), size_t(outputSize_)));
    ready_ = ready_.subspan(piece.size());
    if (!piece.empty() && !output_(piece.data(), int32_t(piece.size()), handle_)) Dispose();
    if (!state_) return TinyInflaterStatus::Failed;
    // What could be read comes before the news that the rest can't.
    const TinyInflaterStatus end = state_->End();
    if (ready_.empty() && (piece.empty() || end == TinyInflaterStatus::Done)) {
        if (int32_t(end) < 0 && log_) log_(NameOf(end), handle_);
        return end;
    }
    return TinyInflaterStatus::HasMoreOutput;
}

void InflaterInputStreamState::SkipChecksum() {
    if (state_) state_->SkipChecksum();
}

void InflaterInputStreamState::Dispose() {
    state_ = nullptr;
    ready_ = {};
}
