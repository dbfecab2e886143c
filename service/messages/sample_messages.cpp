#include "service/messages/sample_messages.h"

#include "platform/base/files.h"
#include "store/records/messages/location_send_vo.h"
#include "store/records/sync/message_kind.h"
#include "utilities/amr_codec.h"

#include <cmath>
#include <QDirIterator>
#include <QtEndian>

namespace {

constexpr int kVoiceSeconds = 4;

const struct {
  const char* word;
  SampleMessages::Kind kind;
} kWishes[] = {{"照片", SampleMessages::kPicture},
               {"语音", SampleMessages::kVoice},
               {"文件", SampleMessages::kFile},
               {"视频", SampleMessages::kFilm},
               {"位置", SampleMessages::kPlace}};

QString firstFile(const QString& folder, const QString& pattern) {
  QStringList paths;
  for (QDirIterator found(folder, {pattern}, QDir::Files, QDirIterator::Subdirectories); found.hasNext();) {
    paths.append(found.next());
  }
  paths.sort();
  return paths.value(0);
}

// Somebody hums a few notes.
QByteArray voiceNote() {
  constexpr int kRate = 8000, kNote = kRate / 2;
  constexpr double kTune[2 * kVoiceSeconds] = {262, 294, 330, 392, 330, 294, 330, 262};
  QByteArray samples(2 * kRate * kVoiceSeconds, '\0');
  for (int i = 0; i < kRate * kVoiceSeconds; ++i) {
    const double angle = 2 * M_PI * kTune[i / kNote] * i / kRate;
    const double swell = std::sqrt(std::sin(M_PI * (i % kNote) / kNote));
    qToLittleEndian(qint16(7000 * swell * (std::sin(angle) + std::sin(2 * angle) / 3)),
                    samples.data() + 2 * i);
  }
  return amr::encodeWaveToAmr(samples);
}

}  // namespace

SampleMessages::SampleMessages(LoopbackService& service, const QString& mediaFolder)
    : service_(service),
      picturePath_(firstFile(mediaFolder, "*.jpg")),
      filmPath_(firstFile(mediaFolder, "*.mp4")),
      reading_(service.im.post().onDelivery),
      script_(service.colleague.script) {}

SampleMessages::~SampleMessages() {
  service_.im.post().onDelivery = reading_;
  service_.colleague.script = script_;
}

void SampleMessages::send(Kind kind, quint32 senderId, quint32 receiverId, quint32 time) {
  if (kind == kPlace) return sendPlace(senderId, receiverId, time);
  if (kind == kVoice) {
    const QString tag = "[\\INSAUDIOID:%1][" + QString::number(kVoiceSeconds) + ']';
    return sendAttachment(tag, "voice", voiceNote(), senderId, receiverId, time);
  }
  if (kind == kFile) {
    const QByteArray text =
        "秋游安排\n\n08:30 公司楼下集合\n10:00 环湖徒步，约八公里\n12:30 午餐\n17:00 返程\n";
    service_.sendFile(senderId, receiverId, "秋游安排.txt", text, time);
    return;
  }
  const QString& path = kind == kFilm ? filmPath_ : picturePath_;
  const auto bytes = path.isEmpty() ? std::nullopt : files::read(path);
  if (!bytes) return;
  if (kind == kPicture) return sendAttachment("[\\INSPICID:%1]", "photo", *bytes, senderId, receiverId, time);
  service_.sendFile(senderId, receiverId, QFileInfo(filmPath_).fileName(), *bytes, time);
}

void SampleMessages::sendAttachment(const QString& tag, const QString& name, const QByteArray& bytes,
                                    quint32 senderId, quint32 receiverId, quint32 time) {
  BaseChatSendVo text;
  text.type = 1;
  text.recverIds = {receiverId};
  text.files = {service_.offerAttachment(senderId, name, bytes)};
  text.context = tag.arg(text.files.first().attachId);
  service_.im.chat().sendText(senderId, text, time);
}

void SampleMessages::sendPlace(quint32 senderId, quint32 receiverId, quint32 time) {
  LocationSendVo place;
  place.senderId = senderId;
  place.type = 1;
  place.flags = {receiverId};
  place.jingdu = "120.141200";
  place.weidu = "30.258700";
  place.scale = "15.000000";
  place.remark = "西湖区北山街 游客中心";
  place.countFields();
  PostOffice& post = service_.im.post();
  post.deliver(receiverId, {message_kind::kLocation, senderId},
               {245, place.toData(), false, post.nextId(), post.nextId(), time, senderId});
}

void SampleMessages::tellHistory() {
  const auto idOf = [this](const QString& account) {
    return service_.organisation.personWithAccount(account + '@' + Organisation::kDomain)->id;
  };
  for (const char* receiver : {"chenmo", "linyue"}) {
    quint32 time = ServerTime::now() - 20 * 60;
    for (const Kind kind : {kFile, kFilm, kPlace, kPicture, kVoice}) {
      send(kind, idOf("xiaran"), idOf(receiver), time += 20);
    }
  }
}

void SampleMessages::teachColleague() {
  Colleague& colleague = service_.colleague;
  for (const auto& wish : kWishes) colleague.script.prepend({wish.word, "好的，这就发给你。"});
  colleague.script.prepend({"[\\INSPICID:", "图片收到了，很清楚。"});
  colleague.script.prepend({"[\\INSAUDIOID:", "听到了，稍后回复你。"});
  service_.im.post().onDelivery = [this](quint32 personId, const Conversation& conversation,
                                         const Post& post) {
    reading_(personId, conversation, post);
    BaseChatSendVo text;
    if (conversation.kind != message_kind::kSingleChat || post.cmd != 74 || !text.parseWithData(post.content))
      return;
    if (service_.im.hasClient(personId) || !service_.im.hasClient(text.senderId)) return;
    std::erase_if(answers_, [](const Timer& answer) { return !answer.isRunning(); });
    for (const auto& wish : kWishes) {
      if (!text.context.contains(wish.word)) continue;
      answers_.push_back(
          Timer::once(service_.colleague.thinkingTime + 1,
                      [this, wish, personId, to = text.senderId] { send(wish.kind, personId, to); }));
    }
  };
}
