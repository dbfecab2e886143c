#include "service/files/file_proxy.h"

#include "protocol/codec/records/message_ack.h"
#include "transfer/records/file_proxy_connect.h"
#include "transfer/records/file_proxy_connect_ack.h"

namespace {

enum Cmd : quint16 { kUploadAnswer = 26, kClosingAnswer = 28, kDownloadAnswer = 30 };
enum Code : quint32 { kWelcome = 0, kRefused = 1, kTooLarge = 2, kNoFile = 2, kFromTheStart = 3, kGoOn = 4 };

qint64 joined(quint32 high, quint32 low) { return qint64(quint64(high) << 32 | low); }

}  // namespace

void FileProxy::serve(Connection& client) {
  const auto packet = client.readPacket({380});
  FileProxyConnect request;
  if (!packet || packet->isEmpty() || !request.parseWithData(*packet)) return;
  if (request.cmd() == FileProxyConnect::kUpload) takeFile(client, request);
  if (request.cmd() == FileProxyConnect::kDownload) giveFile(client, request);
}

void FileProxy::takeFile(Connection& client, const FileProxyConnect& request) {
  if (!skipReceivers(client, request.mTo)) return;
  const Upload upload{request.mFrom, request.mId, request.mCheckSum,
                      joined(request.mFileSizeHigh, request.mFileSizeLow)};
  const auto reply = [&](quint32 state, qint64 number) {
    FileProxyConnectAck ack;
    ack.setCmd(kUploadAnswer);
    ack.mState = state;
    ack.mFileSizeHigh = quint32(number >> 32);
    ack.mFileSizeLow = quint32(number);
    ack.mType = request.mType;
    return answer(client, ack.toData());
  };
  const StreamFaults faults = this->faults();
  if (faults.answer || !admits(request.mUsername, request.mPassword)) {
    reply(faults.answer.value_or(kRefused), 0);
  } else if (upload.size > faults.largestFile.value_or(upload.size)) {
    reply(kTooLarge, *faults.largestFile);
  } else {
    const qint64 position = positionOf(upload);
    const bool isAsAsked = position == joined(request.mStartFileSizeHigh, request.mStartFileSizeLow);
    if (!reply(isAsAsked       ? kWelcome
               : position == 0 ? kFromTheStart
                               : kGoOn,
               position) ||
        position == upload.size)
      return;
    if (const auto isKept = receive(client, upload, position))
      acknowledge(client, kClosingAnswer, *isKept ? 1 : 0);
  }
}

void FileProxy::giveFile(Connection& client, const FileProxyConnect& request) {
  QFile file(files.path(request.mFrom, request.mId));
  if (const auto code = faults().answer; code || !admits(request.mUsername, request.mPassword)) {
    acknowledge(client, kDownloadAnswer, code.value_or(kRefused));
  } else if (!file.open(QIODevice::ReadOnly)) {
    acknowledge(client, kDownloadAnswer, kNoFile);
  } else if (acknowledge(client, kDownloadAnswer, kWelcome)) {
    send(client, file, std::min(joined(request.mStartFileSizeHigh, request.mStartFileSizeLow), file.size()));
  }
}

bool FileProxy::acknowledge(Connection& client, quint16 cmd, quint32 code) {
  MessageAck ack;
  ack.setCmd(cmd);
  ack.mAck = code;
  return answer(client, ack.toData());
}
