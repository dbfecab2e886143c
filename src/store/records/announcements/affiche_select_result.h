#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// A picture in the text.
struct AffiCheContentFile {
  quint32 fileId = 0;
  quint32 fileSize = 0;

  void fields(auto& f) { f(fileId, fileSize); }
};

// An attachment.
struct AfficheFile {
  quint32 fileId = 0;
  quint32 fileNameLen = 0;
  QString fileName;
  quint32 fileSize = 0;

  void fields(auto& f) { f(fileId, fileNameLen, counted(fileName, fileNameLen), fileSize); }
};

struct AffiCheMsgContent {
  quint32 isNeedReply = 0;
  quint32 recverCount = 0;
  QList<quint32> recverIds;
  quint32 titleLen = 0;
  QString title;
  quint32 htmlContentLen = 0;
  QString htmlContent;  // names its pictures "cid:" and their file id
  quint32 contentLen = 0;
  QString content;
  quint32 contentFileCount = 0;
  QList<AffiCheContentFile> contentFiles;
  quint32 fileCount = 0;
  QList<AfficheFile> files;

  void fields(auto& f) {
    f(isNeedReply, recverCount, counted(recverIds, recverCount), titleLen, counted(title, titleLen),
      htmlContentLen, counted(htmlContent, htmlContentLen), contentLen, counted(content, contentLen),
      contentFileCount, counted(contentFiles, contentFileCount), fileCount, counted(files, fileCount));
  }
};

struct AfficheSelectResultOne {
  enum State : quint32 { kLive = 0, kRemoved = 1 };

  quint32 sid = 0;
  quint32 sendTime = 0;
  quint32 state = kLive;
  quint32 senderId = 0;
  AffiCheMsgContent content;

  void fields(auto& f) {
    f(sid, sendTime, state);
    if (state == kLive) f(senderId, content);
  }
};

// Announcements that were published or removed.
class AfficheSelectResult : public BaseVo<AfficheSelectResult> {
 public:
  quint32 afficheCount = 0;
  QList<AfficheSelectResultOne> results;

  void fields(auto& f) { f(afficheCount, counted(results, afficheCount)); }
};

inline const Received<AfficheSelectResult> receivedAfficheSelectResult{32008};
