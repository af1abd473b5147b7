// Plays the scores of the game's sounds into files:
//
//   make-sounds content/sounds/sounds.xml build/sounds          NormalButton.ogg, BackgroundMusic.ogg, ...
//
// It ends with a list of how long and how loud they are.
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <cstdio>

#include "Synthesizer.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"

using namespace engine;

namespace {

// FFmpeg reports failure by negative numbers; here they become an exception that names the file.
void Check(int result, const std::string& path) {
    if (result < 0) throw IoError(path + " can't be written");
}

// Encodes into a file beside the target and moves it there only when it is complete, so a failure
// on the way leaves whatever was at `path` untouched.
void WriteOgg(const Recording& recording, const std::string& path) {
    Files::CreateFolders(Files::Folder(path));
    std::string growing = path + ".new";
    AVFormatContext* made = nullptr;
    // The format is named outright, because the ending ".new" says nothing about it.
    Check(avformat_alloc_output_context2(&made, nullptr, "ogg", growing.c_str()), path);
    std::unique_ptr<AVFormatContext, decltype(&avformat_free_context)> file(made, avformat_free_context);
    const AVCodec* codec = avcodec_find_encoder_by_name("libvorbis");
    if (!codec) throw NotSupportedError("The media library has no encoder for Ogg Vorbis.");
    auto freeCodec = [](AVCodecContext* context) { avcodec_free_context(&context); };
    std::unique_ptr<AVCodecContext, decltype(freeCodec)> encoder(avcodec_alloc_context3(codec), freeCodec);
    encoder->sample_rate = Recording::Rate;
    // Planar floats: one plane for each side, which is how Recording holds its samples.
    encoder->sample_fmt = AV_SAMPLE_FMT_FLTP;
    av_channel_layout_default(&encoder->ch_layout, 2);
    // The first flag asks for a constant quality, set in the next line, instead of a bit rate. The
    // second puts the codec's headers into its context, from where they are copied to the stream.
    encoder->flags |= AV_CODEC_FLAG_QSCALE | AV_CODEC_FLAG_GLOBAL_HEADER;
    encoder->global_quality = FF_QP2LAMBDA * 4;
    // One tick is one sample, so a frame's time is simply the index of its first sample.
    encoder->time_base = {1, Recording::Rate};
    Check(avcodec_open2(encoder.get(), codec, nullptr), path);
    AVStream* stream = avformat_new_stream(file.get(), nullptr);
    stream->time_base = encoder->time_base;
    file->flags |= AVFMT_FLAG_BITEXACT;  // the same score gives the same file
    // Must follow avcodec_open2, which fills in the headers that are copied here.
    Check(avcodec_parameters_from_context(stream->codecpar, encoder.get()), path);
    Check(avio_open(&file->pb, growing.c_str(), AVIO_FLAG_WRITE), path);
    Check(avformat_write_header(file.get(), nullptr), path);

    auto freePacket = [](AVPacket* packet) { av_packet_free(&packet); };
    auto freeFrame = [](AVFrame* frame) { av_frame_free(&frame); };
    std::unique_ptr<AVPacket, decltype(freePacket)> packet(av_packet_alloc(), freePacket);
    // A frame may yield no packet or several, so the encoder is emptied after each one. Writing
    // the header may have changed the stream's time base, hence the rescaling. The muxer takes
    // over the packet's data and leaves the packet blank for the next round.
    auto send = [&](AVFrame* frame) {
        Check(avcodec_send_frame(encoder.get(), frame), path);
        while (avcodec_receive_packet(encoder.get(), packet.get()) == 0) {
            av_packet_rescale_ts(packet.get(), encoder->time_base, stream->time_base);
            Check(av_interleaved_write_frame(file.get(), packet.get()), path);
        }
    };
    // With a step of 1024, 2500 samples go out as 1024, 1024 and 452. The fallback matters because
    // a step of 0 would never end the loop.
    size_t count = recording.sides[0].size(), step = size_t(encoder->frame_size > 0 ? encoder->frame_size : 1024);
    for (size_t at = 0; at < count; at += step) {
        std::unique_ptr<AVFrame, decltype(freeFrame)> frame(av_frame_alloc(), freeFrame);
        frame->nb_samples = int(std::min(step, count - at));
        frame->format = encoder->sample_fmt;
        frame->sample_rate = encoder->sample_rate;
        frame->pts = int64_t(at);
        av_channel_layout_copy(&frame->ch_layout, &encoder->ch_layout);
        // Sizes the planes from the sample count, format and channels, so those must be set
        // before.
        Check(av_frame_get_buffer(frame.get(), 0), path);
        for (size_t side = 0; side < 2; ++side) {
            std::copy_n(&recording.sides[side][at], frame->nb_samples, reinterpret_cast<float*>(frame->data[side]));
        }
        send(frame.get());
    }
    // No frame means the end: the encoder gives out what it still holds, which must be written
    // before the trailer.
    send(nullptr);
    Check(av_write_trailer(file.get()), path);
    // Closed before the move, so that everything buffered is in the file when it gets its final
    // name.
    Check(avio_closep(&file->pb), path);
    Files::Move(growing, path);
}

}  // namespace

int main(int count, char** words) {
    // The program's own name counts as a word too. Wrong usage ends with 2, a failure with 1.
    if (count != 3) {
        fprintf(stderr, "make-sounds <sounds.xml> <folder>\n");
        return 2;
    }
    try {
        av_log_set_level(AV_LOG_ERROR);
        XmlDocument document = XmlDocument::Open(words[1]);
        Synthesizer synthesizer(document);
        for (const XmlElement& sound : document.root.children) {
            // The synthesizer has already taken the chords and instruments from the same list.
            if (sound.name != "sound") continue;
            Recording recording = synthesizer.Play(sound);
            float peak = 0;
            for (auto& side : recording.sides) {
                for (float sample : side) peak = std::max(peak, std::abs(sample));
            }
            WriteOgg(recording, Files::Join(words[2], recording.name + ".ogg"));
            if (!isatty(1)) continue;  // a build that plays them all has other news
            // Level holds peaks to 0.85, which shows here as 85 %.
            printf("%-24s %5.2f s   peak %4.0f %%\n", recording.name.c_str(),
                   double(recording.sides[0].size()) / Recording::Rate, double(peak) * 100);
        }
        return 0;
    } catch (const std::exception& failure) {
        fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}
