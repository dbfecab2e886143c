#pragma once

#include <QStringList>

class DongTai;
class DongTaiComment;
class ObjectId;

// The user's posts and comments on their way to the server. A post leaves behind the last of its pictures.
// What could not leave, or has waited in vain for its answer, has failed: it stays until the user deletes it
// or the server turns out to have it. Main thread.
class FeedOutbox {
 public:
  // Once, at launch.
  static void prepare();

  struct Draft {
    qint64 authorId = 0;
    qint64 sourceId = 0;  // the post quoted, and its author
    qint64 sourceContactid = 0;
    QString atIds;
    QString content;
    qint16 recvType = 0;
    QString recvDeptIds;
    QString position;  // "longitude|latitude|place"
    QStringList data;  // "path|width|height" for each picture
  };
  // The post as it waits for the server; null when it could not be stored.
  static DongTai* sendDongtai(const Draft& draft);

  // Whether the server is still to answer something that the user has just written or liked.
  static bool isSending();
  static bool hasFailed(const DongTai& post);
  static bool hasFailed(const DongTaiComment& comment);
  // Its request has ended without an answer.
  static void giveUpComment(const ObjectId& id);
};
