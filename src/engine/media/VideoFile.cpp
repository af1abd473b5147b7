/*
 * Decodes the video stream of a local file with FFmpeg and gives out RGBA pictures by time. The
 * decoder stays one picture ahead: next waits for its time while shown is the last one that was
 * due. PictureAt swaps the two and reads on until next lies in the future, then converts what is
 * shown. Open must succeed before anything else is used, and Rewind brings the decoder back to the
 * state Open left.
 */
#include "engine/media/VideoFile.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/imgutils.h>
#include <libswscale/swscale.h>
}

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

namespace engine {

struct VideoFile::Decoder {
    std::string path;
    AVFormatContext* file = nullptr;
    AVCodecContext* codec = nullptr;
    SwsContext* scaler = nullptr;
    AVPacket* packet = av_packet_alloc();
    // Both frames are allocated once and only trade places.
    AVFrame *shown = av_frame_alloc(), *next = av_frame_alloc();
    int stream = -1;
    bool hasNext = false, drained = false;
    // end is where the picture read last stops being shown, and asked is the last second PictureAt
    // was given. The 1 / 30 holds when the file names no usable rate.
    double nextTime = 0, frameSeconds = 1.0 / 30, end = 0, asked = 0;
    std::vector<uint8_t> rows;

    // These calls accept null, so a decoder whose Open threw halfway is cleaned up as well.
    ~Decoder() {
        av_frame_free(&shown);
        av_frame_free(&next);
        av_packet_free(&packet);
        sws_freeContext(scaler);
        avcodec_free_context(&codec);
        avformat_close_input(&file);
    }

    // Results of zero or more pass through, since some calls return a value such as a stream
    // index.
    int Check(int result) const {
        if (result >= 0) return result;
        char reason[AV_ERROR_MAX_STRING_SIZE];
        av_strerror(result, reason, sizeof reason);
        throw FormatError(path + " can't be played: " + reason);
    }

    void Open() {
        av_log_set_level(AV_LOG_QUIET);  // what matters comes back as an error
        // Films come from a server. One that is really a list of further addresses must not make us fetch them.
        AVDictionary* options = nullptr;
        av_dict_set(&options, "protocol_whitelist", "file", 0);
        av_dict_set(&options, "format_whitelist", "mov,mp4,m4a,3gp,3g2,mj2,matroska,webm,avi,yuv4mpegpipe", 0);
        // Without the prefix a file name like a:b.mp4 would be read as protocol "a".
        int result = avformat_open_input(&file, ("file:" + path).c_str(), nullptr, &options);
        // The dictionary still holds the options that weren't used, and Check may throw, so it is
        // freed first.
        av_dict_free(&options);
        Check(result);
        Check(avformat_find_stream_info(file, nullptr));
        const AVCodec* kind = nullptr;
        // Gives the index of the stream and sets kind to a decoder for it.
        stream = Check(av_find_best_stream(file, AVMEDIA_TYPE_VIDEO, -1, -1, &kind, 0));
        codec = avcodec_alloc_context3(kind);
        Check(avcodec_parameters_to_context(codec, file->streams[stream]->codecpar));
        // Larger pictures are refused by the decoder. The limit is 16777216 pixels; 3840 x 2160
        // needs 8294400.
        codec->max_pixels = 4096 * 4096;
        codec->thread_count = 2;
        Check(avcodec_open2(codec, kind, nullptr));
        AVRational rate = av_guess_frame_rate(file, file->streams[stream], nullptr);
        // A rate of 25/1 turns into 1/25, which is 0.04 seconds for each picture.
        if (rate.num > 0 && rate.den > 0) frameSeconds = av_q2d(av_inv_q(rate));
        ReadNext();
    }

    // In units of the stream's time base. Streams may begin at a time other than zero, and
    // ReadNext subtracts this so that film time begins at 0.
    int64_t Start() const {
        int64_t start = file->streams[stream]->start_time;
        return start == AV_NOPTS_VALUE ? 0 : start;
    }

    // Asks the decoder for a picture and feeds it packets until it has one. One packet needn't
    // yield one picture. At the end of the film hasNext stays false.
    void ReadNext() {
        hasNext = false;
        while (true) {
            int result = avcodec_receive_frame(codec, next);
            if (result == AVERROR_EOF) return;
            if (result != AVERROR(EAGAIN)) {
                Check(result);
                break;
            }
            result = drained ? AVERROR_EOF : av_read_frame(file, packet);
            if (result == AVERROR_EOF) {
                drained = true;
                // An empty packet tells the decoder that no more will come, and it then hands out
                // the pictures it still holds back.
                Check(avcodec_send_packet(codec, nullptr));
                continue;
            }
            Check(result);
            // Packets of other streams, such as sound, are read and dropped.
            result = packet->stream_index == stream ? avcodec_send_packet(codec, packet) : 0;
            // Released before Check, which may throw, and before the packet is filled again.
            av_packet_unref(packet);
            Check(result);
        }
        // A picture without a timestamp follows right after the one before. With start 1000, time
        // base 1/1000 and timestamp 1500 the time is 0.5, and at 25 pictures a second end becomes
        // 0.54.
        nextTime = next->best_effort_timestamp == AV_NOPTS_VALUE
                       ? end
                       : double(next->best_effort_timestamp - Start()) * av_q2d(file->streams[stream]->time_base);
        end = nextTime + frameSeconds;
        hasNext = true;
    }

    void Convert(VideoPicture& picture) {
        // Returns the same scaler while size and format stay the same and makes a new one when
        // they change in mid-film.
        scaler = sws_getCachedContext(scaler, shown->width, shown->height, AVPixelFormat(shown->format), shown->width,
                                      shown->height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
        if (!scaler) throw FormatError(path + " can't be played: unknown colours");
        picture.width = shown->width;
        picture.height = shown->height;
        // The library writes in blocks and may pass the end of a row, so it gets rows with room.
        size_t row = size_t(picture.width) * 4, stride = (row + 127) / 64 * 64;
        // A picture 100 wide has rows of 400 bytes and a stride of 527 / 64 * 64 = 512. Each row
        // thus has at least 64 bytes to spare, and the last one gets 64 more.
        rows.resize(stride * size_t(picture.height) + 64);
        uint8_t* planes[] = {rows.data()};
        int strides[] = {int(stride)};
        sws_scale(scaler, shown->data, shown->linesize, 0, shown->height, planes, strides);
        picture.rgba.resize(row * size_t(picture.height));
        for (int y = 0; y < picture.height; ++y) {
            // Turns the picture upside down and leaves the padding out: with height 3, row 0 goes
            // to row 2.
            memcpy(picture.rgba.data() + row * size_t(picture.height - 1 - y), rows.data() + stride * size_t(y), row);
        }
    }
};

VideoFile::VideoFile(const std::string& path) : decoder_(std::make_unique<Decoder>()) {
    decoder_->path = path;
    decoder_->Open();
}
VideoFile::~VideoFile() = default;

// Pictures that are already late are decoded but not converted. At 25 a second, a step from before
// the first picture to 0.1 passes 0, 0.04 and 0.08, and only the last is written. When none is
// due, picture is left as it was.
bool VideoFile::PictureAt(double second, VideoPicture& picture) {
    Decoder& film = *decoder_;
    bool changed = false;
    while (film.hasNext && film.nextTime <= second) {
        std::swap(film.shown, film.next);
        changed = true;
        film.ReadNext();
    }
    film.asked = second;
    if (changed) film.Convert(picture);
    return changed;
}

bool VideoFile::Ended() const {
    return !decoder_->hasNext && decoder_->asked >= decoder_->end;
}

// Seeks to a key frame at or before the start. The flush drops old pictures and ends the draining
// state, without which the decoder would take no packets.
void VideoFile::Rewind() {
    Decoder& film = *decoder_;
    film.Check(av_seek_frame(film.file, film.stream, film.Start(), AVSEEK_FLAG_BACKWARD));
    avcodec_flush_buffers(film.codec);
    film.drained = false;
    film.end = film.asked = 0;
    film.ReadNext();
}

}  // namespace engine
