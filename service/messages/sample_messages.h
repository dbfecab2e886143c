#pragma once

#include "service/loopback_service.h"

// Messages of every kind but text, from people without a client.
class SampleMessages {
 public:
  enum Kind { kPicture, kVoice, kFile, kFilm, kPlace };

  // Picture and film are the first of their kinds below the folder.
  SampleMessages(LoopbackService& service, const QString& mediaFolder);
  ~SampleMessages();

  void send(Kind kind, quint32 senderId, quint32 receiverId, quint32 time = ServerTime::now());
  // One of each for the first accounts of the demo.
  void tellHistory();
  // From now on a colleague who is asked for a "照片", "语音", "文件", "视频" or "位置" sends one.
  void teachColleague();

 private:
  void sendAttachment(const QString& tag, const QString& name, const QByteArray& bytes, quint32 senderId,
                      quint32 receiverId, quint32 time);
  void sendPlace(quint32 senderId, quint32 receiverId, quint32 time);

  LoopbackService& service_;
  const QString picturePath_, filmPath_;
  const decltype(PostOffice::onDelivery) reading_;  // the colleague's own
  const QList<Colleague::Line> script_;
  std::vector<Timer> answers_;
};
