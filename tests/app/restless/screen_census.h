#pragma once

#include <QMap>
#include <QSet>
#include <QStringList>

// All screens that the sources declare, and which of them have been shown.
class ScreenCensus {
 public:
  ScreenCensus();

  // Notes the screens that stand in a window now, and answers the class of the frontmost.
  QString look();

  QStringList seen() const;
  QStringList unseen() const;
  // The folders of src/ that have screens, none of which has been seen.
  QStringList unseenRooms() const;

 private:
  struct Declaration {
    QString room, base;
  };

  QMap<QString, Declaration> screens_;  // by class
  QSet<QString> seen_;                  // with their base classes
};
