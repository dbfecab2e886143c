#include "platform/device/film/module/film_reader.h"

#include "platform/device/film/module/frame_scaler.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
}

#include <QFile>
#include <QScopeGuard>

namespace {

// Files come from anybody. Play lists and their like, which would open other files or addresses, are not
// among these.
constexpr char kFormats[] = "mov,matroska,avi,flv,mpeg,mpegts,asf,rm,mp3,wav,aiff,amr,caf,aac,flac,ogg";
constexpr qint64 kMostPixels = 8192 * 4320;
constexpr int kMostPacketsForAPicture = 2000;

int rotationOf(const AVStream* stream) {
  const uint8_t* matrix = av_stream_get_side_data(stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
  const double degrees = matrix ? -av_display_rotation_get(reinterpret_cast<const int32_t*>(matrix)) : 0;
  return std::isfinite(degrees) ? (qRound(degrees / 90) + 4) % 4 * 90 : 0;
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

FilmReader::~FilmReader() { avformat_close_input(&file_); }

std::optional<FilmFacts> FilmReader::facts() const {
  if (!file_) return std::nullopt;
  FilmFacts facts{.duration = std::max(0.0, double(file_->duration) / AV_TIME_BASE),
                  .hasSound = av_find_best_stream(file_, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0) >= 0};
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

QImage FilmReader::firstPicture(const std::function<QSize(const QSize&)>& sizeFor) {
  const auto known = facts();
  const AVCodec* codec = known && pictures_ ? avcodec_find_decoder(pictures_->codecpar->codec_id) : nullptr;
  if (!codec) return {};
  AVCodecContext* decoder = avcodec_alloc_context3(codec);
  AVPacket* packet = av_packet_alloc();
  AVFrame* frame = av_frame_alloc();
  const auto release = qScopeGuard([&] {
    av_frame_free(&frame);
    av_packet_free(&packet);
    avcodec_free_context(&decoder);
  });
  if (!decoder || !packet || !frame || avcodec_parameters_to_context(decoder, pictures_->codecpar) < 0)
    return {};
  decoder->max_pixels = kMostPixels;
  if (avcodec_open2(decoder, codec, nullptr) < 0) return {};

  bool isAtEnd = false;
  for (int count = 0; count < kMostPacketsForAPicture && !isAtEnd; ++count) {
    isAtEnd = av_read_frame(file_, packet) < 0;
    if (isAtEnd || packet->stream_index == pictures_->index)
      avcodec_send_packet(decoder, isAtEnd ? nullptr : packet);
    av_packet_unref(packet);
    if (avcodec_receive_frame(decoder, frame) == 0)
      return FrameScaler().scaled(*frame, sizeFor(known->size), known->rotation);
  }
  return {};
}
