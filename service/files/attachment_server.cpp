#include "service/files/attachment_server.h"

#include "platform/base/picture_reader.h"
#include "platform/device/photos/picture_file.h"
#include "protocol/codec/records/message_ack.h"
#include "transfer/records/message_attach_login.h"
#include "transfer/records/message_attach_recv_ack.h"
#include "transfer/records/message_attach_recv_request.h"
#include "transfer/records/message_attach_send_ack.h"
#include "transfer/records/message_attach_send_request.h"

#include <QBuffer>

namespace {

constexpr quint16 kThumb = 2;
constexpr int kThumbSide = 200;

// What is small already, or no picture, is its own thumbnail.
QByteArray thumbnailOf(const QByteArray& file) {
  const QSize size = PictureReader(file).size();
  if (std::max(size.width(), size.height()) <= kThumbSide) return file;
  const QImage picture = picture_file::decode(file, {kThumbSide, kThumbSide});
  QBuffer thumbnail;
  if (!picture.save(&thumbnail, picture.hasAlphaChannel() ? "PNG" : "JPEG", 85)) return file;
  return thumbnail.data();
}

}  // namespace

void AttachmentServer::serve(Connection& client) {
  if (!logIn(client)) return;
  for (;;) {
    const auto packet = client.readPacket({60, 68});
    if (!packet || packet->isEmpty()) return;
    if (!(packet->size() == 68 ? takeFile(client, *packet) : giveFile(client, *packet))) return;
  }
}

bool AttachmentServer::logIn(Connection& client) {
  // Its header tells 312 or 316 bytes. It has 316, and 320 when it ends with the client's system.
  const auto packet = client.read(316);
  MessageAttachLogin login;
  login.contextIdentifier = kWServerContext;
  if (!packet || !login.parseWithData(*packet) || login.cmd() != MessageAttachLogin::kCmd) return false;
  const bool isWelcome = admits(login.userName, login.password);
  if (!acknowledge(client, isWelcome ? 0 : 1) || !isWelcome) return false;
  // The system is a small number, and no request begins with a length of 0.
  const auto next = client.peek(2);
  return next && (*next != QByteArray(2, 0) || client.read(4));
}

bool AttachmentServer::takeFile(Connection& client, const QByteArray& packet) {
  MessageAttachSendRequest request;
  if (!request.parseWithData(packet) || !skipReceivers(client, request.toCount)) return false;
  const Upload upload{request.fromId, request.fileId, request.checkSum, request.fileSize};
  const StreamFaults faults = this->faults();

  using Ack = MessageAttachSendAck;
  Ack ack;
  ack.setCmd(Ack::kCmd);
  if (faults.answer) {
    ack.state = *faults.answer;
    return answer(client, ack.toData());
  }
  if (upload.size > faults.largestFile.value_or(upload.size)) {
    ack.state = Ack::kTooLarge;
    ack.startFileOffset = quint32(*faults.largestFile);
    return answer(client, ack.toData());
  }
  const qint64 position = positionOf(upload);
  ack.startFileOffset = quint32(position);
  ack.state = position == upload.size               ? Ack::kHasIt
              : position == request.startFileOffset ? Ack::kAccepted
              : position == 0                       ? Ack::kFromTheStart
                                                    : Ack::kGoOn;
  if (!answer(client, ack.toData())) return false;
  if (ack.state == Ack::kHasIt) return true;
  const auto isKept = receive(client, upload, position);
  return isKept && acknowledge(client, *isKept ? 0 : 1);
}

bool AttachmentServer::giveFile(Connection& client, const QByteArray& packet) {
  MessageAttachRecvRequest request;
  if (!request.parseWithData(packet)) return false;
  using Ack = MessageAttachRecvAck;
  Ack ack;
  ack.setCmd(Ack::kCmd);
  // Asked first: a file that is put on the shelf between the two questions must not count as unknown.
  const bool isArriving = files.isArriving(request.fromId, request.fileId);
  QFile whole(files.path(request.fromId, request.fileId));
  if (const auto code = faults().answer; code || !whole.open(QIODevice::ReadOnly)) {
    ack.state = code.value_or(isArriving ? Ack::kNotNow : Ack::kNoFile);
    return answer(client, ack.toData());
  }
  QBuffer thumbnail;
  if (request.type == kThumb) {
    thumbnail.setData(thumbnailOf(whole.readAll()));
    thumbnail.open(QIODevice::ReadOnly);
  }
  QIODevice& file = thumbnail.isOpen() ? static_cast<QIODevice&>(thumbnail) : whole;
  const bool canGoOn = request.startFileOffset <= file.size();
  ack.state = canGoOn ? Ack::kFollows : Ack::kFollowsFromElsewhere;
  ack.fileSize = quint32(file.size());
  ack.startFileOffset = canGoOn ? request.startFileOffset : 0;
  return answer(client, ack.toData()) && send(client, file, ack.startFileOffset);
}

bool AttachmentServer::acknowledge(Connection& client, quint32 code) {
  MessageAck ack;
  ack.setCmd(MessageAttachLogin::kAnswerCmd);
  ack.mAck = code;
  return answer(client, ack.toData());
}
