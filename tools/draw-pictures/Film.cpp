/*
 * Renders a drawing frame by frame, encodes the frames as H.264 and stores them in an MP4 through
 * FFmpeg's libraries. The encoder is opened before the stream takes its parameters, and the header
 * is written before the first packet. After the last frame the encoder is emptied, the trailer
 * written and the file closed. Only then does the film move from its temporary name to its place.
 */
#include "Film.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include "VectorPicture.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"

using namespace engine;

void WriteFilm(const VectorPicture& drawing, const std::string& path) {
    constexpr int Rate = 30;
    // FFmpeg reports failure with negative numbers; here they become an exception.
    auto check = [&](int result) {
        if (result < 0) throw IoError(path + " can't be written");
    };
    int width = int(drawing.Size().x), height = int(drawing.Size().y);
    // A drawing of 2.5 seconds gives 75 frames, and one that doesn't move still gives one.
    int count = std::max(1, int(drawing.Seconds() * Rate));
    Files::CreateFolders(Files::Folder(path));
    std::string growing = path + ".new";
    av_log_set_level(AV_LOG_ERROR);

    AVFormatContext* made = nullptr;
    // The format is named, since the ending ".new" doesn't tell it.
    check(avformat_alloc_output_context2(&made, nullptr, "mp4", growing.c_str()));
    std::unique_ptr<AVFormatContext, decltype(&avformat_free_context)> file(made, avformat_free_context);
    const AVCodec* codec = avcodec_find_encoder_by_name("libx264");
    if (!codec) throw NotSupportedError("The media library has no encoder for H.264.");
    auto freeCodec = [](AVCodecContext* context) { avcodec_free_context(&context); };
    std::unique_ptr<AVCodecContext, decltype(freeCodec)> encoder(avcodec_alloc_context3(codec), freeCodec);
    encoder->width = width, encoder->height = height;
    encoder->pix_fmt = AV_PIX_FMT_YUV420P;
    encoder->color_range = AVCOL_RANGE_MPEG;
    // One tick is one frame, so a frame's number serves as its time.
    encoder->time_base = {1, Rate};
    encoder->framerate = {Rate, 1};
    encoder->gop_size = Rate * 2;
    // MP4 keeps the codec's headers once for the whole stream. The flag only counts when set
    // before the encoder opens.
    encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    encoder->thread_count = 1;  // the same drawing gives the same file
    av_opt_set(encoder->priv_data, "crf", "21", 0);
    av_opt_set(encoder->priv_data, "profile", "main", 0);
    check(avcodec_open2(encoder.get(), codec, nullptr));
    AVStream* stream = avformat_new_stream(file.get(), nullptr);
    stream->time_base = encoder->time_base;
    // Keeps the library's version out of the file, so that it depends on the drawing alone.
    file->flags |= AVFMT_FLAG_BITEXACT;
    check(avcodec_parameters_from_context(stream->codecpar, encoder.get()));
    check(avio_open(&file->pb, growing.c_str(), AVIO_FLAG_WRITE));
    check(avformat_write_header(file.get(), nullptr));

    auto freeFrame = [](AVFrame* frame) { av_frame_free(&frame); };
    std::unique_ptr<AVFrame, decltype(freeFrame)> frame(av_frame_alloc(), freeFrame);
    frame->width = width, frame->height = height, frame->format = encoder->pix_fmt;
    check(av_frame_get_buffer(frame.get(), 0));
    std::unique_ptr<SwsContext, decltype(&sws_freeContext)> colors(
        sws_getContext(width, height, AV_PIX_FMT_RGBA, width, height, AV_PIX_FMT_YUV420P, SWS_BICUBIC, nullptr, nullptr,
                       nullptr),
        sws_freeContext);
    auto freePacket = [](AVPacket* packet) { av_packet_free(&packet); };
    std::unique_ptr<AVPacket, decltype(freePacket)> packet(av_packet_alloc(), freePacket);
    auto send = [&](const AVFrame* next) {
        check(avcodec_send_frame(encoder.get(), next));
        // The encoder holds frames back, so one frame may yield no packet or several.
        while (avcodec_receive_packet(encoder.get(), packet.get()) == 0) {
            packet->duration = 1;
            // Writing the header may have changed the stream's time base, so the encoder's ticks
            // are converted.
            av_packet_rescale_ts(packet.get(), encoder->time_base, stream->time_base);
            check(av_interleaved_write_frame(file.get(), packet.get()));
        }
    };
    for (int i = 0; i < count; ++i) {
        Picture picture = drawing.Draw(width, height, float(i) / Rate);
        // Starting at the last row with a negative step turns the picture over without a copy.
        const uint8_t* top = &picture.rgba[size_t(height - 1) * size_t(width) * 4];
        int down = -width * 4;  // our rows go up
        // The encoder may still refer to the buffer of an earlier frame, which must not change
        // under it.
        check(av_frame_make_writable(frame.get()));
        sws_scale(colors.get(), &top, &down, 0, height, frame->data, frame->linesize);
        frame->pts = i;
        send(frame.get());
    }
    // No frame means the end: the encoder gives out what it held back.
    send(nullptr);
    check(av_write_trailer(file.get()));
    check(avio_closep(&file->pb));
    Files::Move(growing, path);
}
