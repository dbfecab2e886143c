#pragma once

#include <QList>
#include <QString>

// A part of a message's text that is stored as a message of its own: a file, by its marker, or what is
// written around the files. Markers are "[\INSPICID:12]" for a picture, "[\INSAUDIOID:12][5]" for a voice
// note of five seconds, "[\INSVIDEOID:12][0]" for a video.
struct ChatContext {
  QString context;
  quint32 fileId = 0;   // 0: text
  quint32 thirdId = 0;  // a second number behind the marker of a voice note or video

  // The written text first, then the files.
  static QList<ChatContext> arrayWithContext(const QString& context, const QList<quint32>& fileIds);
  // As messages arrive: the files first, then the written text. Without mentions, blanks at the start and
  // behind a marker are lost; with them every character keeps its place.
  static QList<ChatContext> splitReceived(const QString& context, const QList<quint32>& fileIds,
                                          bool hasMentions);
};
