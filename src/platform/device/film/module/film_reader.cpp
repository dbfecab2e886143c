#include "platform/device/film/module/film_reader.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
}

#include <array>
#include <cstring>
#include <QFile>
#include <QScopeGuard>
#include <span>

namespace {

// Files come from anybody. Play lists and their like, which would open other files or addresses, are not
// among these.
constexpr char kFormats[] = "mov,matroska,avi,flv,mpeg,mpegts,asf,rm,mp3,wav,aiff,amr,caf,aac,flac,ogg";
constexpr qint64 kMostPixels = 8192 * 4320;
constexpr int kMostPacketsForAFrame = 2000;
constexpr double kUsualFrameSeconds = 0.04;

int rotationOf(const AVStream* stream) {
  const uint8_t* data = av_stream_get_side_data(stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
  if (!data) return 0;
  std::array<int32_t, 9> matrix;
  std::memcpy(matrix.data(), data, sizeof matrix);
  // Front cameras can mirror what they see. Taken for a turn, that would stand on its head.
  const bool isMirrored = double(matrix[0]) * matrix[4] < double(matrix[1]) * matrix[3];
  if (isMirrored) av_display_matrix_flip(matrix.data(), true, false);
  const double degrees = -av_display_rotation_get(matrix.data());
  return std::isfinite(degrees) ? (qRound(degrees / 90) + 4) % 4 * 90 : 0;
}

// Phones add a track of their own kind to the usual one. It would seem the better of the two.
int soundThatCanBeDecoded(AVFormatContext* file) {
  const AVCodec* decoder = nullptr;
  return av_find_best_stream(file, AVMEDIA_TYPE_AUDIO, -1, -1, &decoder, 0);
}

}  // namespace

FilmReader::FilmReader(const QString& path) {
  AVDictionary* options = nullptr;
  av_dict_set(&options, "format_whitelist", kFormats, 0);
  av_dict_set(&options, "protocol_whitelist", "file", 0);
  const int error =
      avformat_open_input(&file_, ("file:" + QFile::encodeName(path)).constData(), nullptr, &options);
  av_dict_free(&options);
  if (error < 0) return;

  // Looking at the streams decodes a little.
  std::vector<AVDictionary*> limits(file_->nb_streams);
  for (AVDictionary*& limit : limits) av_dict_set_int(&limit, "max_pixels", kMostPixels, 0);
  if (avformat_find_stream_info(file_, limits.data()) < 0) avformat_close_input(&file_);
  for (AVDictionary*& limit : limits) av_dict_free(&limit);
  if (!file_) return;

  const int index = av_find_best_stream(file_, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
  if (index >= 0 && !(file_->streams[index]->disposition & AV_DISPOSITION_ATTACHED_PIC))
    pictures_ = file_->streams[index];
}

FilmReader::~FilmReader() {
  av_frame_free(&frame_);
  av_frame_free(&frameBefore_);
  avcodec_free_context(&decoder_);
  avformat_close_input(&file_);
}

std::optional<FilmFacts> FilmReader::facts() const {
  if (!file_) return std::nullopt;
  // One that begins quietly would seem many times as long.
  const bool isGuessed = file_->duration_estimation_method == AVFMT_DURATION_FROM_BITRATE;
  FilmFacts facts{.duration = isGuessed ? 0 : std::max(0.0, double(file_->duration) / AV_TIME_BASE),
                  .hasSound = soundThatCanBeDecoded(file_) >= 0};
  if (!pictures_) return facts.hasSound ? std::optional(facts) : std::nullopt;

  const AVCodecParameters& codec = *pictures_->codecpar;
  facts.size = {codec.width, codec.height};
  if (facts.size.isEmpty() || codec.format < 0 || qint64(codec.width) * codec.height > kMostPixels)
    return std::nullopt;
  if (const double stretch = av_q2d(av_guess_sample_aspect_ratio(file_, pictures_, nullptr));
      stretch > 0.25 && stretch < 4) {
    facts.size.setWidth(std::max(1, qRound(codec.width * stretch)));
  }
  facts.rotation = rotationOf(pictures_);
  if (facts.rotation % 180 != 0) facts.size.transpose();
  return facts;
}

double FilmReader::findEnd() {
  double end = 0;
  AVPacket* packet = av_packet_alloc();
  while (file_ && packet && av_read_frame(file_, packet) >= 0) {
    if (packet->pts != AV_NOPTS_VALUE) {
      const AVRational unit = file_->streams[packet->stream_index]->time_base;
      end = std::max(end, (double(packet->pts) + double(packet->duration)) * av_q2d(unit));
    }
    av_packet_unref(packet);
  }
  av_packet_free(&packet);
  return std::max(0.0, end - double(startTime()) / AV_TIME_BASE);
}

bool FilmReader::decodePictures(bool usesAllCores) {
  return pictures_ && decode(pictures_, usesAllCores ? 0 : 1);
}

bool FilmReader::decodeSound() {
  const int index = file_ ? soundThatCanBeDecoded(file_) : -1;
  return index >= 0 && decode(file_->streams[index], 1);
}

bool FilmReader::decode(AVStream* stream, int threads) {
  const AVCodec* codec = avcodec_find_decoder(stream->codecpar->codec_id);
  decoder_ = avcodec_alloc_context3(codec);
  frame_ = av_frame_alloc();
  frameBefore_ = av_frame_alloc();
  if (!codec || !decoder_ || !frame_ || !frameBefore_ ||
      avcodec_parameters_to_context(decoder_, stream->codecpar) < 0)
    return false;
  chosen_ = stream;
  for (AVStream* other : std::span(file_->streams, file_->nb_streams)) {
    if (other != stream) other->discard = AVDISCARD_ALL;
  }
  decoder_->max_pixels = kMostPixels;
  decoder_->pkt_timebase = stream->time_base;
  decoder_->thread_count = threads;
  return avcodec_open2(decoder_, codec, nullptr) >= 0;
}

qint64 FilmReader::startTime() const { return file_->start_time == AV_NOPTS_VALUE ? 0 : file_->start_time; }

bool FilmReader::next() {
  AVPacket* packet = av_packet_alloc();
  AVFrame* frame = av_frame_alloc();
  const auto release = qScopeGuard([&] {
    av_frame_free(&frame);
    av_packet_free(&packet);
  });
  for (int count = 0; packet && frame && count < kMostPacketsForAFrame; ++count) {
    const int error = avcodec_receive_frame(decoder_, frame);
    if (error == AVERROR_EOF) break;
    if (error == 0) {
      std::swap(frame_, frameBefore_);
      av_frame_unref(frame_);
      av_frame_move_ref(frame_, frame);
      const qint64 stamp = frame_->best_effort_timestamp;
      time_ = stamp == AV_NOPTS_VALUE
                  ? time_ + kUsualFrameSeconds
                  : double(stamp) * av_q2d(chosen_->time_base) - double(startTime()) / AV_TIME_BASE;
      return true;
    }
    // What is damaged is left out; what can't be read is the end.
    const bool isAtEnd = av_read_frame(file_, packet) < 0;
    if (isAtEnd || packet->stream_index == chosen_->index)
      avcodec_send_packet(decoder_, isAtEnd ? nullptr : packet);
    av_packet_unref(packet);
  }
  return false;
}

void FilmReader::seek(double seconds) {
  const double stamp = (seconds + double(startTime()) / AV_TIME_BASE) / av_q2d(chosen_->time_base);
  if (std::abs(stamp) < 1e18) av_seek_frame(file_, chosen_->index, qint64(stamp), AVSEEK_FLAG_BACKWARD);
  avcodec_flush_buffers(decoder_);
}
